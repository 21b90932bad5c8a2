/*
 * Gives tests a list of material sets with helpers that create a set in it, fill it and return a
 * reference for further changes.
 */
#pragma once

#include "materials/MaterialList.h"
#include "materials/StructureMaterials.h"
#include "materials/soil/SoilMaterial.h"

#include <gtest/gtest.h>

// A material list, in kN, m and day, that tests fill as they need it.
class TSetsTest : public testing::Test
{
protected:
    template <typename T> T& Add(const QString& Name)
    {
        auto& Set = List->CreateMaterial<T>();
        Set.SetIdentification(Name);
        return Set;
    }
    TMatSoil& AddSoil(const QString& Name, int Model = smvMohrCoulomb)
    {
        auto& Soil = Add<TMatSoil>(Name);
        Soil.SetSoilModel(Model);
        return Soil;
    }
    TMatSoil& AddUserSoil(const QString& Name, const QString& Library, const QString& Model)
    {
        auto& Soil = AddSoil(Name, smvUserDefined);
        Soil.SetText(ppUserDLLName, Library);
        Soil.SetText(ppUserModel, Model);
        return Soil;
    }
    // Its curve is (0, 0), (3.1, 54), (12.9, 90.9) in m and kN.
    TMatSpring& AddSpring(const QString& Name)
    {
        auto& Spring = Add<TMatSpring>(Name);
        Spring.SetValue(ppIsLinear, 0);
        // Two columns, given row by row. Forces are stored in N, so 54 kN is written as 54e3.
        Spring.SetTable(ppXYListNu, {2, {0, 0, 3.1, 54e3, 12.9, 90.9e3}});
        return Spring;
    }
    // Takes the sets from the list anew, so call it again after sets were added or cleared.
    TSvkMaterialListFilter All() const { return MaterialsOfType<TSvkMaterial>(*List); }

    // Has to stand before Units, whose initial value is asked from the list.
    std::unique_ptr<TSvkMaterialList> List = std::make_unique<TSvkMaterialList>();
    TUnitConverter Units = List->PresentationUnitConverter();
};
