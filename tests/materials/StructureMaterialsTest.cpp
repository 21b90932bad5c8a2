/*
 * Checks structural materials and the list that owns them. The parameterised tests load sets from
 * arrays of numbers and run once per pair of force and length units; the expected relations hold
 * in consistent units, so a conversion applied twice or left out makes a run fail. The plain tests
 * cover numbering, colours, filtering and the tidying of names.
 */
#include "materials/StructureMaterials.h"

#include "core/objects/ClassRegistry.h"
#include "materials/MaterialClient.h"
#include "materials/MaterialColors.h"
#include "materials/MaterialList.h"
#include "storage/settings/Persisters.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {
// Relations between values hold in any choice of units.
class StructureMaterials : public testing::TestWithParam<std::pair<const char*, const char*>>
{
protected:
    void SetUp() override
    {
        InitOutputMaterialClient(true, false);
        FUnits.SetProjectUnit(unForce, QString::fromLatin1(GetParam().first));
        FUnits.SetProjectUnit(unLength, QString::fromLatin1(GetParam().second));
        // Both units have to be set before this copy, so that the list shows values in the units
        // in which Read loads them.
        FList.CopyPresentationUnitsFrom(FUnits);
    }
    template <typename T> T& Read(std::initializer_list<double> Values)
    {
        T& Material = FList.CreateMaterial<T>();
        Material.LoadFromArrayOfDoubles({Values.begin(), Values.size()}, FUnits);
        return Material;
    }

    TUnitConverter FUnits;
    TSvkMaterialList FList;
};
INSTANTIATE_TEST_SUITE_P(Units, StructureMaterials,
                         testing::Values(std::pair("kN", "m"), std::pair("N", "mm"), std::pair("lbf", "ft")));
} // namespace

TEST_P(StructureMaterials, PlateDerivesItsStiffness)
{
    // G, nu, d, w, Mp, Np, damping, and nothing for the second direction
    const auto& Elastic = Read<TMatPlate2D>({1000, 0.25, 0.2, 5, 1e15, 1e10, 0, 0, 0, 0});
    // E = 2G (1 + nu) = 2500, so EA = 2500 * 0.2 = 500. The strengths of 1e15 and 1e10 count as no
    // limit, which makes the plate elastic and hides Mp.
    EXPECT_NEAR(Elastic.GetParameterValue(ppEAy), 500, 1e-9);
    EXPECT_NEAR(Elastic.GetParameterValue(ppEI), 2500 * 0.008 / 12, 1e-9);
    EXPECT_EQ(Elastic.Elasticity(), esElastic);
    EXPECT_FALSE(Elastic.GetParameter(ppMp)->Visible());

    auto& Plastic = Read<TMatPlate2D>({1000, 0.25, 0.2, 5, 80, 200, 0, 0, 0, 0});
    EXPECT_EQ(Plastic.Elasticity(), esElastoPlastic);
    EXPECT_TRUE(Plastic.GetParameter(ppNp)->Visible());
    EXPECT_NEAR(Plastic.GetParameterValue(ppNp2), 200, 1e-9);
    // Back from the stiffness to the thickness.
    Plastic.SetParameterValue(ppEI, 500 * 0.3 * 0.3 / 12);
    // EA stays 500, so the thickness is sqrt(12 EI / EA) = 0.3, and G follows from E = 500 / 0.3.
    EXPECT_NEAR(Plastic.GetParameterValue(ppD), 0.3, 1e-12);
    EXPECT_NEAR(Plastic.GetParameterValue(ppGRef), 500 / 2.5 / 0.3, 1e-9);
}

TEST_P(StructureMaterials, AnchorAndPileRowDeriveTheirValues)
{
    // EA per length, maximum tension, spacing, maximum compression
    auto& Anchor = Read<TMatAnchor2D>({2000, 300, 2, 100});
    EXPECT_NEAR(Anchor.GetParameterValue(ppEA), 4000, 1e-9);
    Anchor.SetValue(ppElasticity, esElastoPlastic);
    Anchor.SetParameterValue(ppMaxTens, 600);
    EXPECT_NEAR(Anchor.GetParameterValue(ppMaxTensPerLength), 300, 1e-9);

    auto& Row = FList.CreateMaterial<TMatEmbeddedPile2D>();
    Row.SetParameterValue(ppLSpacing, 2);
    Row.SetParameterValue(ppDiameter, 0.5);
    // The factor depends on spacing over diameter, here 2 / 0.5 = 4, to the power -0.75. A spacing
    // of zero would make that infinite; the result is 0 instead.
    EXPECT_NEAR(Row.Value(ppAxialSkinStiffnessFactor), 2.5 * std::pow(4, -0.75), 1e-9);
    EXPECT_NEAR(Row.Value(ppPileBaseStiffnessfactor), 25 * std::pow(4, -0.75), 1e-9);
    Row.SetParameterValue(ppLSpacing, 0);
    EXPECT_EQ(Row.Value(ppAxialSkinStiffnessFactor), 0);
}

TEST(MaterialList, NumbersAndColoursItsSets)
{
    TSvkMaterialList List;
    const QColor First = List.CreateMaterial<TMatPlate2D>().Color(),
                 Second = List.CreateMaterial<TMatPlate2D>().Color();
    EXPECT_EQ(First, QColor(0x00, 0x00, 0xFF));
    EXPECT_EQ(Second, QColor(0x35, 0x35, 0xFF));
    // Colours are counted per class, so the first 3D plate starts at the same blue again.
    EXPECT_EQ(List.CreateMaterial<TMatPlate3D>().Color(), First);
    List.MarkMatIndexAsUsed(10);
    EXPECT_EQ(List.CreateMaterial<TMatWall>().MatIndex(), 11);
    // Without the flag the class has to match exactly; with it the wall counts as a 3D plate too.
    // SortedMaterials puts the four sets into three entries, one per class.
    EXPECT_EQ(FilterMaterials(List, {&TMatPlate3D::StaticClass()}).size(), 1u);
    EXPECT_EQ(FilterMaterials(List, {&TMatPlate3D::StaticClass()}, true).size(), 2u);
    EXPECT_EQ(SortedMaterials(List).size(), 3u);
    EXPECT_EQ(FindDefaultColor(QStringLiteral("navy")), QColor(0, 0, 128));
    RegisterMaterialClasses();
    EXPECT_EQ(TSvkObjectClassRegistry::GetClassByTypeName("WallMat"), &TMatWall::StaticClass());
    THierarchicStorage Node("Sets");
    EXPECT_THROW(THierarchicPersisters::PersistObject(List, Node), EHierarchicStorage)
        << "a stored set would lose its parameters";
}

TEST(StructureMaterials, NamesAndCommentsAreOneTrimmedLine)
{
    TSvkMaterialList List;
    auto& Plate = List.CreateMaterial<TMatPlate2D>();
    Plate.SetIdentification("  Sheet\tpile   ");
    // A carriage return with its line feed becomes one space, not two.
    Plate.SetComments("first\r\nsecond\nthird ");
    EXPECT_EQ(Plate.Identification(), "Sheet pile");
    EXPECT_EQ(Plate.Comments(), "first second third");
}
