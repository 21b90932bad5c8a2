#include "materials/MaterialCases.h"

#include "core/objects/ObjectManager.h"
#include "core/program/Toggles.h"
#include "materials/MaterialClient.h"
#include "materials/MaterialList.h"
#include "materials/StructureMaterials.h"
#include "materials/soil/HardeningSoilCheck.h"
#include "materials/soil/SoilMaterial.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {
// A project with one design approach, and soils in kN, m and day.
class MaterialCases : public testing::Test
{
protected:
    void SetUp() override
    {
        InitOutputMaterialClient(true, true);
        GetMaterialClient().ProjectMaterialCases.AddNew({"Approach 1", false, &FCases});
    }
    void TearDown() override { InitOutputMaterialClient(true, true); }

    TMatSoil& Sand(TSoilModelValue Model)
    {
        auto& Result = FList.CreateMaterial<TMatSoil>();
        Result.SetSoilModel(Model);
        for (const auto& [Kind, Value] : {std::pair(ppPhi, 35.0),
                                          {ppE50Ref, 3e4},
                                          {ppEOedRef, 3e4},
                                          {ppEUrRef, 9e4},
                                          {ppGammaUnsat, 18.0},
                                          {ppGammaSat, 20.0}})
            Result.SetParameterValue(Kind, Value);
        return Result;
    }

    TDefaultLoadCases FCases;
    TSvkMaterialList FList;
};
} // namespace

TEST_F(MaterialCases, GiveMaterialsTheirFactors)
{
    auto& Soil = Sand(smvMohrCoulomb);
    TLoadCase& Case = FCases.CreateLoadCase("Ultimate", Soil);
    EXPECT_EQ(Case.Factors().size(), 13u); // whatever may carry one
    EXPECT_TRUE(Case.MatchesWith(Soil, 0));
    Case.SetFactor(ppPhi, 1.25);
    EXPECT_FALSE(Case.MatchesWith(Soil, 0));
    Case.CopyToMaterial(Soil, 0);
    EXPECT_TRUE(Case.MatchesWith(Soil, 0));
    EXPECT_EQ(Soil.LoadCaseFactor(ppPhi, 0), 1.25);
    EXPECT_EQ(FCases.GetLoadCaseByUniqueID(Soil.LoadCaseRef(0)), &Case);
    Soil.SetDrainage(dsUndrainedA);
    EXPECT_FALSE(Case.IsFor(Soil));

    FCases.CreateLoadCase("ultimate", TMatAnchor2D::StaticClass());
    FCases.AddNewCaption("Service");
    EXPECT_EQ(FCases.GetLoadCaseCaptions(), QStringList({"Service", "Ultimate"}));
    EXPECT_EQ(FCases.GetLoadCaseByMaterial("ULTIMATE", Soil), &Case);
    EXPECT_EQ(FCases.FilterLoadCases(TMatSoil::StaticClass(), smvMohrCoulomb, dsDrained),
              QStringList("Ultimate"));
}

TEST_F(MaterialCases, ChangedValueAsksForTheOriginalFactor)
{
    auto& Soil = Sand(smvMohrCoulomb);
    FCases.CreateLoadCase("Ultimate", Soil).SetFactor(ppCRef, 1.4);
    FCases.GetLoadCaseFactors("Ultimate", 0, Soil);
    EXPECT_EQ(Soil.LoadCaseFactor(ppCRef, 0), 1.4);
    Soil.SetLoadCaseFactor(ppCRef, 0, 2);
    QStringList Questions;
    GetMaterialClient().Confirm = [&](const QString& Question, const QString&) {
        Questions << Question;
        return Questions.size() > 1;
    };
    Soil.SetParameterValue(ppCRef, 10);
    EXPECT_NEAR(Soil.GetLoadCaseParameterValue(ppCRef, 0), 5, 1e-12);
    Soil.SetParameterValue(ppCRef, 14);
    EXPECT_NEAR(Soil.GetLoadCaseParameterValue(ppCRef, 0), 10, 1e-12);
    Soil.SetParameterValue(ppCRef, 28);
    EXPECT_EQ(Questions,
              QStringList(2, "Standard value has changed, use original factor 1.400 instead of 2.000?"));
}

// A new soil model takes the project's case of the same caption, and its values only when a switch says so.
TEST_F(MaterialCases, StayWhenTheSoilModelChanges)
{
    auto& Soil = Sand(smvHardeningSoil);
    FCases.CreateLoadCase("Ultimate", Soil).CopyToMaterial(Soil, 0);
    TLoadCase& Other = FCases.CreateLoadCase("Ultimate", smvHSSmall, dsDrained);
    Other.SetFactor(ppPhi, 1.3);
    OverrideToggle("MATERIALS_COPY_VALUE_ON_MODEL_CHANGE", true);
    Soil.SetSoilModel(smvHSSmall);
    EXPECT_EQ(Soil.LoadCaseRef(0), Other.UniqueID().AsText());
    EXPECT_EQ(Soil.LoadCaseFactor(ppPhi, 0), 1.3);
    EXPECT_NEAR(Soil.GetParameterValue(ppE50Ref), 3e4, 1e-6);
    OverrideToggle("MATERIALS_COPY_VALUE_ON_MODEL_CHANGE", std::nullopt);
    Soil.SetSoilModel(smvHardeningSoil);
    EXPECT_EQ(Soil.GetParameterValue(ppE50Ref), 0);
}

TEST_F(MaterialCases, DesignValuesOfHardeningSoilFitEachOther)
{
    auto& Soil = Sand(smvHardeningSoil);
    TLoadCase& Case = FCases.CreateLoadCase("Ultimate", Soil);
    Case.SetFactor(ppPhi, 1.05);
    Case.CopyToMaterial(Soil, 0);
    const auto IndexOf = [&](TMatPropKind Kind) {
        return std::size_t(Soil.GetParameter(Kind)->IndexInArray());
    };
    TUnitConverter Units = FList.PresentationUnitConverter();
    auto Values = Soil.SaveToArrayOfDoubles(100, Units, 0);
    const double Phi = std::asin(Values[IndexOf(ppPhi)]) * 180 / M_PI;
    EXPECT_NEAR(std::tan(Phi * M_PI / 180), std::tan(35 * M_PI / 180) / 1.05, 1e-9);
    double Ratio = Values[IndexOf(ppKFac)];
    const auto Test = SimulateHardeningSoil({.K0nc = Soil.Value(ppK0Nc), .Phi = Phi, .Eur = 9e4, .E50 = 3e4},
                                            Values[IndexOf(ppM)], Ratio);
    EXPECT_NEAR(Test.K0, Soil.Value(ppK0Nc), 1e-4);

    // A friction that makes the given K0nc impossible.
    Case.SetFactor(ppPhi, 4);
    Case.CopyToMaterial(Soil, 0);
    QString Message;
    EXPECT_FALSE(Soil.CheckDesignValues(0, [&](const auto& Event) {
        EXPECT_EQ(Event.Parameter, ppK0Nc);
        Message = Event.Text;
        return true;
    }));
    EXPECT_TRUE(Message.startsWith("Design approach: Approach 1\nMaterial case: Ultimate\n\nThe resulting"))
        << Message.toStdString();
}

TEST(MaterialUndo, BringsBackASoilWithItsModel)
{
    InitOutputMaterialClient(true, true);
    TSvkObjectManager Manager;
    TSvkMaterialList List(&Manager);
    auto& Soil = List.CreateMaterial<TMatSoil>();
    Soil.SetSoilModel(smvMohrCoulomb);
    Soil.SetParameterValue(ppERef, 3e4);
    EXPECT_EQ(Manager.GetUndoName(0), "Set SoilMat_1.Eref to \"30.00E3\"");
    const int Steps = Manager.UndoCount();
    Soil.SetSoilModel(smvSoftSoil);
    EXPECT_EQ(Manager.UndoCount(), Steps + 1);
    EXPECT_FALSE(Soil.GetParameter(ppERef));
    EXPECT_FALSE(Soil.GetParameter(ppNull)); // comments belong to no kind
    Manager.Undo();
    EXPECT_NEAR(Soil.GetParameterValue(ppERef), 3e4, 1e-9);
    Soil.SetParameterValue(ppNu, 0.25);
    EXPECT_NEAR(Soil.GetParameterValue(ppGRef), 1.2e4, 1e-9);

    // What isn't offered is refused while editing; files may have it.
    EXPECT_THROW(Soil.SetSoilModel(50), EMaterial);
    EXPECT_THROW(Soil.SetSoilModel(101), EMaterial);
    Soil.SetSoilModel(smvJointedRock);
    EXPECT_THROW(Soil.SetDrainage(dsUndrainedA), EMaterial);
    Manager.LockRevert();
    EXPECT_NO_THROW(Soil.SetDrainage(dsUndrainedA));
    Manager.UnlockRevert();
    EXPECT_NO_THROW(Soil.SetDrainage(dsUndrainedA)); // nothing changes
}

// A copy has the values of sets of another class, too, but keeps its own place in files.
TEST(MaterialCopy, TakesWhatBothHave)
{
    InitOutputMaterialClient(true, true);
    TSvkMaterialList List;
    auto& Plate = List.CreateMaterial<TMatPlate2D>();
    Plate.SetIdentification("Wall");
    Plate.SetComments("Steel");
    Plate.SetParameterValue(ppNu, 0.2);
    auto& Slab = List.CreateMaterial<TMatPlate3D>();
    Slab.Assign(Plate);
    EXPECT_EQ(Slab.Identification(), "Wall");
    EXPECT_EQ(Slab.Comments(), "Steel");
    EXPECT_EQ(Slab.GetParameter(ppD)->IndexInArray(), -1);
    const auto Copy = Plate.CreateCopy();
    EXPECT_EQ(Copy->Value(ppNu), 0.2);
    EXPECT_NE(Copy->UniqueID(), Plate.UniqueID());
}
