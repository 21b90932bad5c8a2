/*
 * Binds two accessors by property name to one soil and checks that they convert between display
 * and stored units, and that they notice when a change of model or a cleared list takes their
 * property away.
 */
#include "materials/MaterialPropertyAccess.h"

#include "materials/MaterialList.h"
#include "materials/soil/SoilMaterial.h"

#include <gtest/gtest.h>

TEST(MaterialPropertyAccess, ConvertsUnitsAndFollowsItsSet)
{
    TSvkMaterialList List;
    auto& Soil = List.CreateMaterial<TMatSoil>();
    Soil.SetSoilModel(smvHardeningSoil);
    const TUnitConverter& Units = List.PresentationUnitConverter();
    TMaterialPropertyAccess Stiffness(Soil, "E50ref", Units), Model(Soil, "SoilModel", Units);

    ASSERT_TRUE(Stiffness.LoadValue(30.0));
    EXPECT_EQ(Soil.Value(ppE50Ref), 30000);
    EXPECT_EQ(Stiffness.CompareValue(30.0), 0);
    // Text is refused for a numeric property, even when it reads as a number.
    EXPECT_FALSE(Stiffness.LoadValue(QString("30")));

    ASSERT_TRUE(Model.LoadValue(QString("Modified Cam-Clay")));
    EXPECT_EQ(Soil.SoilModel(), smvModifiedCamClay);
    EXPECT_FALSE(Stiffness.Exists());
    EXPECT_TRUE(Model.Exists());
    List.Clear();
    EXPECT_FALSE(Model.Exists());
}
