#include "materials/MaterialFileReader.h"

#include "materials/MaterialClient.h"
#include "materials/StructureMaterials.h"
#include "materials/soil/SoilMaterial.h"
#include "samples/MaterialsWriter.h"
#include "storage/blocks/BinaryFile.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {
using TValues = std::initializer_list<std::pair<TMatPropKind, double>>;

// Values in kN, m and day.
template <typename T> T& AddSet(TSvkMaterialList& List, const char* Name, TValues Values)
{
    T& Material = List.CreateMaterial<T>();
    Material.SetIdentification(QString::fromUtf8(Name));
    Material.SetComments(QStringLiteral("About %1").arg(QString::fromUtf8(Name)));
    for (const auto& [Kind, Value] : Values)
        Material.SetParameterValue(Kind, Value);
    return Material;
}

TMatSoil& AddSoil(TSvkMaterialList& List, const char* Name, TSoilModelValue Model, TDrainageSetting Drainage,
                  TValues Values)
{
    TMatSoil& Soil = List.CreateMaterial<TMatSoil>();
    Soil.SetIdentification(QString::fromUtf8(Name));
    Soil.SetSoilModel(Model);
    Soil.SetDrainage(Drainage);
    for (const auto& [Kind, Value] : Values)
        Soil.SetParameterValue(Kind, Value);
    return Soil;
}

// Everything that a window shows of a set.
void ExpectSame(const TSvkMaterial& Read, const TSvkMaterial& Written)
{
    SCOPED_TRACE(Written.Identification().toStdString());
    EXPECT_EQ(&Read.Class(), &Written.Class());
    EXPECT_EQ(Read.UniqueID(), Written.UniqueID());
    EXPECT_EQ(Read.Name(), Written.Name());
    ASSERT_EQ(Read.Properties().size(), Written.Properties().size());
    for (std::size_t Index = 0; Index < Read.Properties().size(); ++Index) {
        const TMatProperty &A = Read.Properties()[Index], &B = Written.Properties()[Index];
        SCOPED_TRACE(B.Description().toStdString());
        EXPECT_EQ(A.Caption(), B.Caption());
        EXPECT_EQ(A.Text(), B.Text());
        EXPECT_EQ(A.Visible(), B.Visible());
        EXPECT_EQ(A.Editable(), B.Editable());
        EXPECT_NEAR(A.Value(), B.Value(), 1e-9 * std::abs(B.Value()) + 1e-12);
        if (B.Visible()) {
            EXPECT_THAT(A.Table().Cells, testing::Pointwise(testing::DoubleNear(1e-9), B.Table().Cells));
        }
    }
}

class MaterialFileReader : public testing::Test
{
protected:
    void SetUp() override { InitOutputMaterialClient(true, false); }

    // Through a file of either form.
    void ExpectRoundTrip()
    {
        TBinaryFile File;
        WriteMaterials(Written, File);
        const TProjectFolder Folder;
        File.SaveAsBinary(Folder("binary.M01"));
        File.SaveAsText(Folder("text.M01"));
        for (const char* Name : {"binary.M01", "text.M01"}) {
            TSvkMaterialList Read;
            TMaterialFileReader(Folder(QString::fromLatin1(Name)))
                .Read(Read, true, {frsDontReadGUIDs, frsExpandLoadCases});
            ASSERT_EQ(Read.Count(), Written.Count());
            const auto A = SortedMaterials(Read), B = SortedMaterials(Written);
            for (std::size_t Index = 0; Index < A.size(); ++Index)
                ExpectSame(*A[Index], *B[Index]);
        }
    }

    TSvkMaterialList Written;
};
} // namespace

TEST_F(MaterialFileReader, SetsOf2DProjectComeBackAsTheyWere)
{
    AddSoil(Written, "Säänd", smvMohrCoulomb, dsDrained,
            {{ppGammaUnsat, 17},
             {ppGammaSat, 20},
             {ppERef, 3e4},
             {ppNu, 0.3},
             {ppCRef, 1},
             {ppPhi, 32},
             {ppPsi, 2},
             {ppInterfaceStrength, sevManual},
             {ppRInter, 0.67}});
    AddSoil(Written, "Clay", smvMohrCoulomb, dsUndrainedB,
            {{ppGammaUnsat, 15},
             {ppGammaSat, 16},
             {ppERef, 4e3},
             {ppNu, 0.35},
             {ppCRef, 30},
             {ppUndrainedBehaviour, ubManual},
             {ppSkemptonB, 0.9}});
    AddSoil(Written, "Stiff clay", smvMohrCoulomb, dsUndrainedC,
            {{ppGammaUnsat, 18}, {ppERef, 5e4}, {ppNu, 0.49}, {ppCRef, 80}});
    AddSoil(Written, "Concrete", smvLinearElastic, dsNonPorous,
            {{ppGammaUnsat, 24}, {ppERef, 3e7}, {ppNu, 0.15}});
    AddSoil(Written, "Dense sand", smvHardeningSoil, dsDrained,
            {{ppGammaUnsat, 17},
             {ppGammaSat, 20},
             {ppE50Ref, 3e4},
             {ppEOedRef, 3e4},
             {ppEUrRef, 9e4},
             {ppPhi, 35},
             {ppK0Nc, 0.45},
             {ppOCR, 2}});
    AddSoil(
        Written, "Peat", smvSoftSoilCreep, dsUndrainedA,
        {{ppLambdaModified, 0.1}, {ppKappaModified, 0.02}, {ppMuModified, 0.005}, {ppPhi, 23}, {ppCRef, 2}});
    TMatSoil& Rock = AddSoil(Written, "Rock", smvJointedRock, dsDrained, {{ppNumberOfPlanes, 2}});
    Rock.SetParameterValue(ppERef, 1e6, 1);
    Rock.SetParameterValue(ppNu, 0.2, 1);
    Rock.SetParameterValue(ppPhi, 30, 1);
    Rock.SetParameterValue(ppPhi, 20, 2);
    AddSet<TMatPlate2D>(Written, "Wall",
                        {{ppEAy, 1.2e7},
                         {ppEI, 1.2e5},
                         {ppNu, 0.15},
                         {ppW2d, 8.3},
                         {ppMp, 500},
                         {ppNp, 1e4},
                         {ppIsEndBearing, 1}});
    AddSet<TMatGeoGrid>(Written, "Grid", {{ppEA1, 2000}, {ppNp1, 80}});
    AddSet<TMatAnchor2D>(Written, "Strut", {{ppLSpacing, 3}, {ppEA, 2e6}});
    AddSet<TMatAnchor2D>(Written, "Tie",
                         {{ppLSpacing, 2.5},
                          {ppEA, 5e5},
                          {ppElasticity, esElstPlstcWithResidualStrength},
                          {ppMaxTens, 900},
                          {ppMaxComp, 100},
                          {ppAnchrResidualTens, 300},
                          {ppAnchrResidualComp, 50}});
    AddSet<TMatEmbeddedPile2D>(
        Written, "Row",
        {{ppE, 3e7}, {ppDiameter, 0.6}, {ppLSpacing, 2}, {ppTtop, 100}, {ppTbottom, 200}, {ppFmax, 800}});
    ExpectRoundTrip();
}

TEST_F(MaterialFileReader, SetsOf3DProjectComeBackAsTheyWere)
{
    InitOutputMaterialClient(false, true);
    AddSoil(Written, "Till", smvHSSmall, dsDrained,
            {{ppE50Ref, 3e4}, {ppPhi, 33}, {ppG0ref, 1.2e5}, {ppGamma07, 1e-4}});
    AddSet<TMatPlate3D>(
        Written, "Slab",
        {{ppIsIsotropic, 1}, {ppD, 0.4}, {ppW3d, 24}, {ppNuxx, 0.2}, {ppExx, 3e7}, {ppRayleighAlpha, 0.1}});
    TMatBeam& Beam = AddSet<TMatBeam>(
        Written, "Waling",
        {{ppA, 0.01}, {ppE, 2.1e8}, {ppIyy, 3e-4}, {ppIzz, 2e-4}, {ppW3d, 78}, {ppIsLinear, 0}});
    Beam.SetTable(ppXYListMYYKappa, {2, {-0.01, -90, 0, 0, 0.01, 90, 0.02, 95}});
    AddSet<TMatSpring>(Written, "Spring", {{ppEAL, 4000}});
    AddSet<TMatAnchor3D>(Written, "Strut", {{ppEA, 2e6}});
    AddSet<TMatGroundAnchor>(Written, "Anchor",
                             {{ppElasticity, esElastoPlastic},
                              {ppEAAnchor, 1e5},
                              {ppFmaxAnchor, 600},
                              {ppE, 3e6},
                              {ppD, 0.2},
                              {ppTtop, 150}});
    TMatEmbeddedPile& Pile = AddSet<TMatEmbeddedPile>(Written, "Tube",
                                                      {{ppE, 2.1e8},
                                                       {ppPredefinedPileType, pptCircularTube},
                                                       {ppDiameter, 0.9},
                                                       {ppThickness, 0.02},
                                                       {ppSkinResistance, ipsrMultiLinear},
                                                       {ppFmax, 2000}});
    Pile.SetTable(ppXYListMultiLinear, {2, {0, 100, 12, 300}});
    AddSet<TMatEmbeddedPile>(
        Written, "Square",
        {{ppE, 3e7}, {ppPredefinedPileType, pptMassiveSquarePile}, {ppWidth, 0.4}, {ppTtop, 90}});
    ExpectRoundTrip();
}

// Files have ground anchors among those of other types or, older ones, alone; their sections lie behind the
// piles'.
TEST_F(MaterialFileReader, GroundAnchorsAreFoundInBothForms)
{
    InitOutputMaterialClient(false, true);
    AddSet<TMatEmbeddedPile>(Written, "Pile", {{ppE, 3e7}, {ppDiameter, 1}});
    for (const double Force : {600, 700})
        AddSet<TMatGroundAnchor>(Written, "Anchor",
                                 {{ppElasticity, esElastoPlastic},
                                  {ppEAAnchor, 1e5},
                                  {ppFmaxAnchor, Force},
                                  {ppE, 1000 * Force},
                                  {ppD, 0.2}});
    TBinaryFile File;
    WriteMaterials(Written, File);
    const auto ExpectAnchors = [&] {
        TSvkMaterialList Read;
        TMaterialFileReader({}).Read(File, Read, true);
        ASSERT_EQ(Read.Count(), 3);
        for (const int Index : {1, 2})
            ExpectSame(*SortedMaterials(Read)[std::size_t(Index) - 1], *Written.GetMaterial(Index));
    };
    ExpectAnchors();
    File.Delete("ANCHTYP", btByte);
    ExpectAnchors();
}

TEST_F(MaterialFileReader, CurvesAreShownInAnyUnits)
{
    TBinaryFile File;
    auto& Units = File.Add<TTextBlock>("UNITS__");
    for (const char* Unit : {"mm", "kN", "s"})
        Units.Add(QString::fromLatin1(Unit));
    File.Add<TByteBlock>("FSSUP1N").AddStringToValues(QStringLiteral("Spring"));
    File.Add<TIntegerBlock>("FSSUP1P").Append(std::initializer_list<int>{1, 1, 0, 0, 2});
    // EA/L and the normal, then displacements and forces
    File.Add<TDoubleBlock>("FSSUP1P").Append(std::initializer_list<double>{0, 0, 1, 0, 0, 0, 20, 50});
    TSvkMaterialList Read;
    TMaterialFileReader({}).Read(File, Read, true);
    const TMatProperty& Curve = *Read.GetMaterial(0)->GetParameter(ppXYListNu);
    EXPECT_THAT(Curve.Table().Cells, testing::ElementsAre(0, 0, 0.02, 50000));
    // On display: m and kN.
    EXPECT_THAT(Curve.PresentationTable(Read.PresentationUnitConverter()).Cells,
                testing::ElementsAre(0, 0, 0.02, 50));
}

TEST_F(MaterialFileReader, MaterialCasesAreFactorsOrSetsOfTheirOwn)
{
    TBinaryFile File;
    File.Add<TIntegerBlock>("LOADCAN").Add(2);
    File.Add<TByteBlock>("GEOTNAM").AddStringToValues(QStringLiteral("Grid"));
    const double Values[] = {500, 500, 250, 0, 60, 60, 500, 500, 250, 0, 40, 40, 500, 500, 250, 0, 30, 30};
    File.Add<TDoubleBlock>("GEOTEXT").Append(Values);

    TSvkMaterialList Folded;
    TMaterialFileReader({}).Read(File, Folded, true);
    ASSERT_EQ(Folded.Count(), 1);
    const TSvkMaterial& Grid = *Folded.GetMaterial(0);
    EXPECT_EQ(Grid.Value(ppNp1), 60);
    EXPECT_NEAR(*Grid.LoadCaseFactor(ppNp1, 0), 1.5, 1e-12);
    EXPECT_NEAR(*Grid.LoadCaseFactor(ppNp2, 1), 2, 1e-12);
    EXPECT_EQ(GetMaterialClient().ProjectMaterialCases.NumberActive(), 2);

    TSvkMaterialList Expanded;
    TMaterialFileReader({}).Read(File, Expanded, true, {frsExpandLoadCases});
    ASSERT_EQ(Expanded.Count(), 3);
    EXPECT_EQ(Expanded.GetMaterial(2)->Value(ppNp1), 30);
    EXPECT_EQ(Expanded.GetMaterial(2)->Identification(), "Grid");

    // Without a strength there is none to divide.
    for (const int Index : {4, 5})
        for (const auto& [Case, Limit] : {std::pair{0, 1e10}, {1, 1e10 / 1.5}, {2, 5e9}})
            File.SetDblValue("GEOTEXT", 6 * Case + Index, Limit);
    TSvkMaterialList Elastic;
    TMaterialFileReader({}).Read(File, Elastic, true, {frsExpandLoadCases});
    for (int Case = 0; Case < 3; ++Case)
        EXPECT_EQ(Elastic.GetMaterial(Case)->Choice(ppElasticity), esElastic);
}

// Names, colours and extra values are stored once for all material cases of a set.
TEST_F(MaterialFileReader, SetsOfMaterialCasesAreIdentifiedByTheirBase)
{
    AddSoil(Written, "Sand", smvMohrCoulomb, dsDrained, {{ppERef, 3e4}, {ppNu, 0.3}});
    AddSoil(Written, "Own model", smvUserDefined, dsDrained, {});
    Written.GetMaterial(1)->SetText(ppUserDLLName, QStringLiteral("Own.dll"));
    AddSet<TMatAnchor2D>(Written, "Tie",
                         {{ppLSpacing, 2},
                          {ppEA, 5e5},
                          {ppElasticity, esElstPlstcWithResidualStrength},
                          {ppMaxTens, 900},
                          {ppMaxComp, 100},
                          {ppAnchrResidualTens, 300},
                          {ppAnchrResidualComp, 50}});
    TBinaryFile File;
    WriteMaterials(Written, File);
    // The same values once more, for one material case.
    File.SetIntValue("LOADCAN", 0, 1);
    const auto Repeat = [](auto& Block, std::size_t Times, std::size_t Length) {
        const std::vector Values(Block.Values().begin(), Block.Values().end());
        Block.Clear();
        for (std::size_t First = 0; First < Values.size(); First += Length)
            for (std::size_t Time = 0; Time < Times; ++Time)
                Block.Append(std::span(Values).subspan(First, Length));
    };
    Repeat(*File.Find<TIntegerBlock>("PROLAYS"), 2, 2);
    Repeat(*File.Find<TIntegerBlock>("PROLAYD"), 2, 2);
    Repeat(*File.Find<TDoubleBlock>("PROLAYS"), 2, 2);
    Repeat(*File.Find<TDoubleBlock>("ANCHORS"), 2, 5);

    TSvkMaterialList Read;
    TMaterialFileReader({}).Read(File, Read, true, {frsDontReadGUIDs, frsExpandLoadCases});
    ASSERT_EQ(Read.Count(), 6);
    for (int Index = 0; Index < Read.Count(); ++Index) {
        SCOPED_TRACE(Index);
        const TSvkMaterial& Set = *Read.GetMaterial(Index);
        const TSvkMaterial& Base = *Written.GetMaterial(Index < 4 ? Index % 2 : 2);
        EXPECT_EQ(Set.Identification(), Base.Identification());
        EXPECT_EQ(Set.Comments(), Base.Comments());
        EXPECT_EQ(Set.Color(), Base.Color());
        EXPECT_EQ(Set.Text(ppUserDLLName), Base.Text(ppUserDLLName));
        EXPECT_NEAR(Set.GetParameterValue(ppAnchrResidualTens), Base.GetParameterValue(ppAnchrResidualTens),
                    1e-9);
    }
}

// What is damaged costs what it says, not the project.
TEST_F(MaterialFileReader, DamagedBlocksLeaveTheRest)
{
    AddSoil(Written, "Sand", smvMohrCoulomb, dsDrained, {{ppERef, 3e4}, {ppNu, 0.3}});
    AddSet<TMatAnchor2D>(Written, "Tie", {{ppLSpacing, 2}, {ppEA, 5e5}});
    AddSet<TMatSpring>(Written, "Spring", {{ppEAL, 4000}});
    AddSet<TMatEmbeddedPile>(Written, "Pile", {{ppE, 3e7}, {ppDiameter, 1}});
    AddSet<TMatEmbeddedPile2D>(Written, "Row", {{ppE, 3e7}, {ppDiameter, 1}});
    constexpr int Huge = std::numeric_limits<int>::max();
    const std::function<void(TBinaryFile&)> Damages[] = {
        [](TBinaryFile& File) { File.SetIntValue("LOADCAN", 0, -1); },
        [](TBinaryFile& File) { File.SetIntValue("LOADCAN", 0, Huge); },
        [](TBinaryFile& File) { File.SetIntValue("PROLAYD", 0, 77); },
        [](TBinaryFile& File) { File.SetDblValue("ANCHXVL", 0, 9); },
        [](TBinaryFile& File) { File.SetDblValue("PROLAYS", 117, 250); },
        [](TBinaryFile& File) { File.SetDblValue("PROLAYS", 117, std::nan("")); },
        [](TBinaryFile& File) { File.SetIntValue("FSSUP1P", 0, Huge); },
        [](TBinaryFile& File) { File.SetIntValue("FSSUP1P", 1, Huge); },
        [](TBinaryFile& File) { File.SetIntValue("FSSUP1P", 4, Huge); },
        [](TBinaryFile& File) { File.SetIntValue("FSEPILP", 0, Huge); },
        [](TBinaryFile& File) { File.SetIntValue("FSEPILP", 7, Huge); },
        [](TBinaryFile& File) { File.SetIntValue("EMBEAMN", 2, -Huge); },
        [](TBinaryFile& File) { File.Delete("SOILNAM", btByte); },
        [](TBinaryFile& File) {
            File.Find<TTextBlock>("GUIDS__")->SetStringValue(1, QStringLiteral("{broken"));
        },
        [](TBinaryFile& File) { File.Delete("PROLAYS", btDouble); }};
    for (std::size_t Damage = 0; Damage < std::size(Damages); ++Damage) {
        SCOPED_TRACE(Damage);
        TBinaryFile File;
        WriteMaterials(Written, File);
        Damages[Damage](File);
        TSvkMaterialList Read;
        EXPECT_NO_THROW(TMaterialFileReader({}).Read(File, Read, true, {frsExpandLoadCases}));
        EXPECT_LE(Read.Count(), Written.Count());
        ASSERT_GE(Read.Count(), 3);
        EXPECT_EQ(Read.GetMaterial(1)->Identification(), "Tie");
    }

    TBinaryFile File;
    WriteMaterials(Written, File);
    File.Find<TByteBlock>("ANCHTYP")->SetValue(0, 3);
    TSvkMaterialList Read;
    EXPECT_THROW(TMaterialFileReader({}).Read(File, Read, true), EMaterial);
}

TEST_F(MaterialFileReader, RepeatedUniqueIDStaysWithItsFirstSet)
{
    for (const char* Name : {"A", "B", "C"})
        AddSet<TMatSpring>(Written, Name, {{ppEAL, 1}});
    TBinaryFile File;
    WriteMaterials(Written, File);
    auto& IDs = *File.Find<TTextBlock>("GUIDS__");
    IDs.SetStringValue(1, IDs.GetStringValue(0));
    TSvkMaterialList Read;
    TMaterialFileReader({}).Read(File, Read, true);
    EXPECT_EQ(Read.GetMaterial(0)->UniqueID(), Written.GetMaterial(0)->UniqueID());
    EXPECT_NE(Read.GetMaterial(1)->UniqueID(), Written.GetMaterial(1)->UniqueID());
    EXPECT_EQ(Read.GetMaterial(2)->UniqueID(), Written.GetMaterial(2)->UniqueID());
}
