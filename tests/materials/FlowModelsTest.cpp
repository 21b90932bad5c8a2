#include "materials/soil/FlowModels.h"

#include "materials/MaterialClient.h"
#include "materials/MaterialList.h"
#include "materials/soil/SoilMaterial.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {
TMatSoil& AddSoil(TSvkMaterialList& List)
{
    auto& Soil = List.CreateMaterial<TMatSoil>();
    Soil.SetSoilModel(smvMohrCoulomb);
    return Soil;
}
} // namespace

// The typical texture of each class lies in that class: fails when clay and silt are swapped.
TEST(FlowModels, DefaultTexturesAreOfTheirOwnClass)
{
    InitOutputMaterialClient(true, true);
    TSvkMaterialList List;
    auto& Soil = AddSoil(List);
    const auto Texture = [&] {
        return TSoilTexture{Soil.Value(ppSoilRatioSmall), Soil.Value(ppSoilRatioMedium)};
    };
    for (int Type = fstCoarse; Type < fstOrganic; ++Type) {
        Soil.SetValue(ppSoilTypeFlow, Type);
        EXPECT_EQ(StandardSoilType(Texture()), Type);
    }
    Soil.SetValue(ppDataSetFlow, fdsUsda);
    for (int Type = usdastSand; Type <= usdastClay; ++Type) {
        Soil.SetValue(ppUsdaSoilType, Type);
        EXPECT_EQ(UsdaSoilType(Texture()), Type);
        EXPECT_EQ(Soil.Value(ppGn), UsdaFlowRecord(TUsdaSoilType(Type)).Gn);
    }
    Soil.SetValue(ppSoilRatioMedium, 40);
    Soil.SetValue(ppSoilRatioSmall, 70);
    EXPECT_EQ(Soil.Value(ppSoilRatioMedium), 30);
}

TEST(FlowModels, CornersOfTheTriangleHaveRoundTextures)
{
    const double Height = 50 * std::sqrt(3);
    const auto Clay = TFlowTriangle::TextureAt(50, 0), Sand = TFlowTriangle::TextureAt(0, Height);
    ASSERT_TRUE(Clay && Sand);
    EXPECT_NEAR(Clay->Clay, 100, 1e-9);
    EXPECT_NEAR(Sand->Sand(), 100, 1e-9);
    EXPECT_FALSE(TFlowTriangle::TextureAt(50, -1));
    const auto Points = TFlowTriangle::GetTrianglePoints({10, 20}, 2);
    ASSERT_EQ(Points.size(), 38u);
    EXPECT_EQ(Points[4], QPoint(150, 89));
}

TEST(FlowModels, StoredCodesChooseDataSetAndSoil)
{
    InitOutputMaterialClient(true, true);
    const struct
    {
        int Code;
        TFlowDataSet DataSet;
        TMatPropKind TypeKind;
        int Type, Layer;
        int Written;
    } Cases[] = {{153, fdsHypres, ppSoilTypeFlow, fstFine, ipulUpper, 153},
                 {517, fdsStaring, ppStaringUpperSoilType, sustSandB6, ipulUpper, 517},
                 {308, fdsStaring, ppStaringLowerSoilType, slstSandO3, ipulLower, 308},
                 {400, fdsUserDefined, ppUDModelFlow, udfmVanGenuchten, ipulLower, 400},
                 {250, fdsStandard, ppSoilTypeFlow, fstFine, ipulLower, 3},
                 {199, fdsStandard, ppSoilTypeFlow, fstFine, ipulUpper, 3},
                 {999, fdsStandard, ppSoilTypeFlow, fstFine, ipulLower, 3}};
    TSvkMaterialList List;
    for (const auto& [Code, DataSet, TypeKind, Type, Layer, Written] : Cases) {
        SCOPED_TRACE(Code);
        auto& Soil = AddSoil(List);
        std::vector<double> Values(118);
        Values[117] = Code;
        Soil.LoadFromArrayOfDoubles(Values, {});
        EXPECT_EQ(Soil.Choice(ppDataSetFlow), DataSet);
        EXPECT_EQ(Soil.Choice(TypeKind), Type);
        EXPECT_EQ(Soil.Choice(ppLowerUpper), Layer);
        EXPECT_EQ(Soil.SaveToArrayOfDoubles(118, {})[117], Written);
    }
}
