/*
 * Checks how materials are picked from one mixed list, by a number counted from 1 within their
 * kind, and how the model value of a soil decides its type and its families. The first test keeps
 * adding to a single list, so its later checks depend on what was created before them.
 */
#include "model/MaterialLookup.h"

#include "materials/StructureMaterials.h"
#include "materials/soil/SoilMaterial.h"

#include <gtest/gtest.h>

TEST(MaterialLookup, MaterialsByNumberAndKind)
{
    const auto List = MakeObject<TSvkMaterialList>();
    const auto& First = List->CreateMaterial<TMatSoil>();
    List->CreateMaterial<TMatPlate3D>();
    const auto& Wall = List->CreateMaterial<TMatWall>();
    const auto& Second = List->CreateMaterial<TMatSoil>();
    const auto& Anchor = List->CreateMaterial<TMatAnchor3D>();
    EXPECT_EQ(GetSoilMaterial(*List, 0), nullptr);
    EXPECT_EQ(GetSoilMaterial(*List, 1), &First);
    EXPECT_EQ(GetSoilMaterial(*List, 2), &Second);
    EXPECT_EQ(GetSoilMaterial(*List, 3), nullptr);
    // The plate takes number 1, so plates and walls share one sequence, in which the soil before
    // them does not count.
    EXPECT_EQ(GetStructureMaterialByNumber(*List, fsWall, 2), &Wall);
    // Interfaces take their material from the soils, so number 2 is the second soil.
    EXPECT_EQ(GetStructureMaterialByNumber(*List, fsInterface, 2), &Second);
    EXPECT_EQ(GetStructureMaterialByNumber(*List, fsWell, 1), nullptr);
    // Without springs a point support is described by an anchor.
    EXPECT_EQ(GetStructureMaterialByNumber(*List, fsPointSupport, 1), &Anchor);
    // The anchor is found by number but not counted, and it gives way once a spring exists.
    EXPECT_EQ(GetStructureMaterialCount(*List, fsPointSupport), 0);
    const auto& Spring = List->CreateMaterial<TMatSpring>();
    EXPECT_EQ(GetStructureMaterialByNumber(*List, fsPointSupport, 1), &Spring);

    SetDefaultStructureMaterialColors(*List, [](int Index) { return QColor(Index, 0, 0); });
    // Wall and Anchor stand at positions 2 and 4 of the list, counted from 0; both receive that
    // position plus 22.
    EXPECT_EQ(Wall.Color(), QColor(24, 0, 0));
    EXPECT_EQ(Anchor.Color(), QColor(26, 0, 0));
}

TEST(MaterialLookup, FamiliesOfSoilModels)
{
    const struct
    {
        TSoilModelValue Model;
        TSoilModelType Type;
        bool IsIsotropic, IsSoftening, IsCamClay;
    } Cases[] = {
        {smvNone, smNone, false, false, false},
        {smvMohrCoulomb, smMohrCoulomb, false, false, false},
        {smvHSSmall, smHSSmall, true, true, false},
        {smvSoftSoil, smSoftSoil, true, false, true},
        {smvAnisotropicShearStrength, smAnisotropicShearStrength, false, true, false},
        {smvSekiguchiOhta, smSekiguchiOhta, true, false, false},
        {smvUserDefined, smUserDefined, false, true, false},
    };
    const auto Soil = MakeObject<TMatSoil>();
    for (const auto& Case : Cases) {
        Soil->SetSoilModel(Case.Model);
        EXPECT_EQ(GetMaterialSoilModelType(Soil.get()), Case.Type) << Case.Model;
        EXPECT_EQ(MaterialIsIsotropic(Soil.get()), Case.IsIsotropic) << Case.Model;
        EXPECT_EQ(MaterialIsSoftening(Soil.get()), Case.IsSoftening) << Case.Model;
        EXPECT_EQ(MaterialIsCamClay(Soil.get()), Case.IsCamClay) << Case.Model;
    }
    // An unknown model value throws, while a missing material gets a fixed answer.
    Soil->SetSoilModel(77);
    EXPECT_THROW(GetMaterialSoilModelType(Soil.get()), EMaterialLookup);
    EXPECT_EQ(GetMaterialInitialVoidRatio(nullptr), 1e100);
    EXPECT_TRUE(IsStructureMaterialElastic(nullptr));
}
