/*
 * Checks the facts a project is described by: its units and element type, the kind of calculation
 * of a step, and its phases with their names, status, order and step files. The unit tests work on
 * a TGenInfo alone. Those of the phases fill a TPhaseDataList through AddPhase and ask it for
 * phases and steps, and the last one lays a folder of step files beside such a list and builds
 * TPhaseResults from both.
 */
#include "model/phases/GenInfo.h"
#include "model/phases/PhaseResults.h"
#include "support/ProjectFolder.h"

#include <QBuffer>

#include <gtest/gtest.h>

// --- Units

TEST(GenInfo, UnitTextsAndFactorsFollowTheDimension)
{
    // Quantities per metre of depth lose a length in 2D only. A point force there goes from kN/m
    // to N/mm, 1e3 / 1e3 = 1, but elsewhere from kN to N, 1e3. A discharge per metre becomes 1e9 /
    // 1e3 / 86400 = 1e6 / 86400. Acceleration and dynamic time are in seconds already, so no 86400
    // enters.
    const struct
    {
        TUnitType UnitType;
        const char* In2D;
        const char* Axisymmetric;
        const char* In3D;
        // From kN, m, day to N, mm, s.
        double Factor2D, FactorAxisymmetric, Factor3D;
    } Cases[] = {
        {utStress, "N/mm^2#", "N/mm^2#", "N/mm^2#", 1e-3, 1e-3, 1e-3},
        {utAcceleration, "mm/s^2#", "mm/s^2#", "mm/s^2#", 1e3, 1e3, 1e3},
        {utPlaneMoment, "Nmm/mm", "Nmm/mm", "Nmm/mm", 1e3, 1e3, 1e3},
        {utFlowField, "mm/s", "mm/s", "mm/s", 1e3 / 86400, 1e3 / 86400, 1e3 / 86400},
        {utArea, "mm^2#", "mm^2#", "mm^2#", 1e6, 1e6, 1e6},
        {utPointForce, "N/mm", "N/rad", "N", 1, 1e3, 1e3},
        {utGlobalLinearForce, "N/mm/mm", "N/mm/rad", "N/mm", 1e-3, 1, 1},
        {utTotalDischarge, "mm^3#/s/mm", "mm^3#/s/rad", "mm^3#/s", 1e6 / 86400, 1e9 / 86400, 1e9 / 86400},
        {utTemperaturePerLength, "Nmm/mm^2#/s", "Nmm/mm^2#/s", "Nmm/mm^2#/s", 1. / 86400, 1. / 86400,
         1. / 86400},
        {utVapourflux, "kg/mm^2#s", "kg/mm^2#s", "kg/mm^2#s", 1e-6 / 86400, 1e-6 / 86400, 1e-6 / 86400},
        {utAngle, "°", "°", "°", 1, 1, 1},
        {utDynamicTime, "s", "s", "s", 1, 1, 1},
        {utStrain, "", "", "", 1, 1, 1},
    };
    TGenInfo GenInfo;
    GenInfo.PresentationUnits.SetProjectUnit(unForce, "N");
    GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
    GenInfo.PresentationUnits.SetProjectUnit(unTime, "s");
    for (const auto& Case : Cases) {
        // The quotient makes the tolerance relative, as the factors range from about 1e-11 to 1e6.
        const auto Expect = [&](const char* Text, double Factor) {
            EXPECT_EQ(GenInfo.UnitTypeToString(Case.UnitType), Text);
            EXPECT_NEAR(GenInfo.GetConversionFactor(Case.UnitType) / Factor, 1, 1e-12) << Text;
        };
        GenInfo.Is3D = false;
        GenInfo.AnalysisType = atPlaneStrain;
        Expect(Case.In2D, Case.Factor2D);
        GenInfo.AnalysisType = atAxisymmetric;
        Expect(Case.Axisymmetric, Case.FactorAxisymmetric);
        // AnalysisType is still axisymmetric here; in 3D it must not matter.
        GenInfo.Is3D = true;
        Expect(Case.In3D, Case.Factor3D);
    }
    EXPECT_EQ(GenInfo.UnitTypeToString(TUnitType(200)), "");
}

TEST(GenInfo, ProjectUnitsAreFirstOnDisplay)
{
    TGenInfo GenInfo;
    // A blank name leaves the unit as it is, and an unknown one throws and leaves it too. The
    // factor stays 1 although the force is in lbf, because values are shown in the project's own
    // units unless a presentation unit is set.
    GenInfo.SetUnitL(" ");
    GenInfo.SetUnitF("lbf");
    EXPECT_EQ(GenInfo.UnitL(), "m");
    EXPECT_EQ(GenInfo.UnitTypeToString(utStress), "lbf/m^2#");
    EXPECT_EQ(GenInfo.GetConversionFactor(utStress), 1);
    EXPECT_THROW(GenInfo.SetUnitT("fortnight"), EUnitConverter);
    EXPECT_EQ(GenInfo.UnitT(), "day");
}

TEST(GenInfo, UnitsBySymbols)
{
    // Case, underscores and the closing # don't matter. The texts are symbols of dimensions, not
    // units, so kN is undefined.
    const std::pair<const char*, TUnitType> Cases[] = {
        {"F/L^2#", utStress},          {"f_/_l^2", utStress},  {"L", utDistance},
        {"L/s^2", utAcceleration},     {"DEG", utAngle},       {"°", utAngle},
        {"L^3/T/L", utTotalDischarge}, {"F/L", utLinearForce}, {"temp", utTemperature},
        {"kN", utUndefined},           {"", utUndefined},      {"M/L^2T", utUndefined},
    };
    for (const auto& [Text, UnitType] : Cases)
        EXPECT_EQ(TGenInfo::GetUnitTypeFromString(Text), UnitType) << Text;
}

TEST(GenInfo, ElementTypeOfTheInputFile)
{
    TGenInfo GenInfo;
    // The number of nodes alone doesn't tell the element: 15 is a triangle in 2D and a prism in
    // 3D.
    GenInfo.NrNodesPerElement = 15;
    EXPECT_EQ(GenInfo.SoilElemType(), set2DTriangle15Nodes);
    GenInfo.Is3D = true;
    EXPECT_EQ(GenInfo.SoilElemType(), set3DPrism15Nodes);
    for (const int Unknown : {7, 6}) { // 6 only in 2D
        GenInfo.NrNodesPerElement = Unknown;
        EXPECT_THROW(GenInfo.SoilElemType(), EGenInfo);
    }
}

// --- Step information

TEST(CalcInfo, KindOfCalculation)
{
    // Is3D decides first, then the phase type for dynamics: type 4 is dynamic even in cmFlow. For
    // the others the mode counts as well, so type 2 has three different results.
    const struct
    {
        bool Is3D;
        int PhaseType;
        TCalculationMode Mode;
        TTestableCalculationType Expected;
    } Cases[] = {
        {true, 4, cmClassic, tctOther},
        {false, 4, cmFlow, tct2DDynamics},
        {false, 10, cmAdvanced, tct2DDynamics},
        {false, 2, cmClassic, tct2DClassicEPP},
        {false, 1, cmClassic, tct2DClassic},
        {false, 2, cmFlow, tct2DFlow},
        {false, 13, cmAdvanced, tct2DAdvancedTPP},
        {false, 2, cmAdvanced, tct2DAdvanced},
    };
    for (const auto& Case : Cases) {
        TCalcInfo CalcInfo;
        CalcInfo.CalculationTypeFromPhase = Case.PhaseType;
        CalcInfo.SetCalcMode2D(Case.Mode);
        EXPECT_EQ(CalcInfo.TestableCalculationType(Case.Is3D), Case.Expected)
            << Case.PhaseType << ' ' << Case.Mode;
    }
    // The cutoff is filled in before the mode is set, as setting the mode must leave its value of
    // 5 alone.
    TCalcInfo Classic;
    Classic.UseTensionCutoff = true;
    Classic.TensionCutoffValue = 5;
    Classic.SetCalcMode2D(cmClassic);
    EXPECT_EQ(Classic.TensionCutoffValue, 5);
    EXPECT_TRUE(Classic.UseCavitationCutoff);
}

// --- Phases

namespace {
// The list owns the phase; the reference returned is for changing what the arguments don't cover.
// HasResults is on unless the caller turns it off.
TPhaseData& AddPhase(TPhaseDataList& List, int ID, int StartPhase, int FirstStep = 0, int LastStep = 0)
{
    TPhaseData& Phase = List.Add(std::make_unique<TPhaseData>());
    Phase.Parameters.ID = ID;
    Phase.Parameters.StartPhase = StartPhase;
    Phase.FirstStep = FirstStep;
    Phase.LastStep = LastStep;
    Phase.HasResults = true;
    return Phase;
}
} // namespace

TEST(PhaseData, RecordOfThePhaseFiles)
{
    QByteArray Record(948, '\0');
    // Replaces as many bytes as it is given, so the record keeps its 948 bytes. Numbers have their
    // lowest byte first: e803 is 0x03e8, or 1000.
    const auto Put = [&](int Offset, const QByteArray& Bytes) {
        Record.replace(Offset, Bytes.size(), Bytes);
    };
    Put(0, QByteArray::fromHex("07000000"));                   // ID 7
    Put(10, QByteArray::fromHex("e803"));                      // LastWStep 1000
    Put(16, QByteArray::fromHex("01"));                        // MarkedForCalc
    Put(36, QByteArray::fromHex("ffffffff"));                  // StartPhase -1
    Put(47, QByteArray::fromHex("fe"));                        // GWFError -2
    Put(208 + 7 * 8, QByteArray::fromHex("000000000000f83f")); // IncMultipliers[7] 1.5
    Put(688 + 4 * 4, QByteArray::fromHex("01000000"));         // IControl[4]
    // The last byte of the record, which shows that the fields reach exactly to its end.
    Put(947, QByteArray::fromHex("01"));                       // BControl[19]

    const auto Read = [](const QByteArray& Bytes) {
        return TPhaseParameters::FromRecord(
            std::as_bytes(std::span(Bytes.constData(), std::size_t(Bytes.size()))));
    };
    TPhaseData Phase;
    Phase.Parameters = Read(Record);
    EXPECT_EQ(Phase.ID(), 7);
    EXPECT_EQ(Phase.Parameters.LastWStep, 1000);
    EXPECT_TRUE(Phase.Parameters.MarkedForCalc);
    EXPECT_EQ(Phase.Parameters.StartPhase, -1);
    EXPECT_EQ(Phase.Parameters.GWFError, -2);
    EXPECT_EQ(Phase.Parameters.IncMultipliers[7], 1.5);
    EXPECT_FALSE(Phase.ResetDisp());
    EXPECT_TRUE(Phase.Parameters.BControl[19]);

    // A record that is a single byte short is refused as a whole, not read in part.
    EXPECT_THROW(Read(Record.chopped(1)), EPhaseData);
    EXPECT_THROW(Read({}), EPhaseData);
}

TEST(PhaseData, NamesOfPhaseAndSteps)
{
    TPhaseData Phase;
    EXPECT_EQ(Phase.Description(), "Initial");
    Phase.Parameters.ID = 3;
    EXPECT_EQ(Phase.Description(), "Phase 3");
    Phase.ParameterStrings.Desc = "Excavation";
    EXPECT_EQ(Phase.Description(), "Excavation");

    // 65535 at either end means that there are no steps, yet numbers above it are valid: 65534 to
    // 70000 are 70000 - 65534 + 1 = 4467 steps. A reversed or negative range is empty too.
    const struct
    {
        int First, Last, Count;
        const char* FirstName;
    } Ranges[] = {{1, 12, 12, "1"},
                  {5, 4, 0, "N/A"},
                  {65535, 65535, 0, "N/A"},
                  {1, 65535, 0, "N/A"},
                  {65534, 70000, 4467, "65534"},
                  {-9, 3, 0, "N/A"}};
    for (const auto& Range : Ranges) {
        Phase.FirstStep = Range.First;
        Phase.LastStep = Range.Last;
        EXPECT_EQ(Phase.NrSteps(), Range.Count);
        EXPECT_EQ(Phase.FirstStepName(), Range.FirstName);
    }

    const std::pair<int, const char*> Types[] = {{0, "Groundwater"},     {301, "Plastic"}, {203, "Safety"},
                                                 {208, "Ultimate time"}, {14, "N/A"},      {-1, "N/A"}};
    for (const auto& [Number, Name] : Types)
        EXPECT_EQ(TPhaseData::CalculationTypeName(Number), Name) << Number;
    EXPECT_EQ(TPhaseData::PorePressureTypeName(1), "Steady state groundwater flow");
    EXPECT_EQ(TPhaseData::PorePressureTypeName(-1), "N/A");

    // Numbers are padded to three digits and grow longer from 1000 on; a negative one gets an
    // extension without digits.
    const std::pair<int, const char*> Extensions[] = {
        {-1, ".XXX"}, {0, ".000"}, {999, ".999"}, {1000, ".1000"}};
    for (const auto& [Step, Extension] : Extensions)
        EXPECT_EQ(TPhaseDataList::DetermineExtensionFromStepNumber(Step), Extension);
}

TEST(PhaseData, StatusAndIdentity)
{
    TPhaseData Phase;
    // The error is there from the start, but it shows only once the phase has steps, and a mark
    // for calculation hides it again.
    Phase.Parameters.Error = 5;
    EXPECT_EQ(Phase.CalcStatus(), 3); // the initial phase without steps
    Phase.LastStep = 4;
    EXPECT_EQ(Phase.CalcStatus(), 2);
    Phase.Parameters.MarkedForCalc = true;
    EXPECT_EQ(Phase.CalcStatus(), 1);

    TPhaseData Other;
    // Only Parameters is copied, so the two phases also differ in LastStep. Neither that nor
    // GWFDefined or a total multiplier makes another phase of it, whereas the log does.
    Other.Parameters = Phase.Parameters;
    Other.Parameters.GWFDefined = true;
    Other.Parameters.TotalMultipliers[3] = 2;
    EXPECT_TRUE(Phase.IsIdenticalTo(Other));
    Other.ParameterStrings.Log = "OK";
    EXPECT_FALSE(Phase.IsIdenticalTo(Other));
}

TEST(PhaseData, PreviewPictureIsDecodedWhenAskedFor)
{
    TPhaseData Phase;
    EXPECT_TRUE(Phase.PreviewGraphic().isNull());
    Phase.PreviewPicture = "no picture";
    EXPECT_TRUE(Phase.PreviewGraphic().isNull());
    QImage Picture(2, 1, QImage::Format_RGB32);
    Picture.fill(Qt::green);
    // The buffer writes straight into PreviewPicture, so the old text has to be cleared before the
    // picture is saved. The two null answers above must not stick: the same phase now yields its
    // picture.
    QBuffer Buffer(&Phase.PreviewPicture);
    Phase.PreviewPicture.clear();
    Picture.save(&Buffer, "BMP");
    EXPECT_EQ(Phase.PreviewGraphic().size(), QSize(2, 1));
}

TEST(PhaseDataList, FindsPhasesAndOrdersTheirTree)
{
    TPhaseDataList List;
    AddPhase(List, 0, -1, 0, 0);
    AddPhase(List, 1, 0, 1, 5);
    AddPhase(List, 2, 0, 6, 8).HasResults = false;
    AddPhase(List, 3, 1, 9, 12).HasPreviewData = true;
    // Two that start from each other belong to no tree.
    AddPhase(List, 8, 9);
    AddPhase(List, 9, 8);
    // Indices follow the tree from here on: each phase is followed by those that start from it, so
    // 3 comes right after 1 and before 2. Phases 8 and 9 can't be reached from the initial phase
    // and are put at the end instead of getting lost or causing an endless loop.
    List.CreateOrdering();
    std::vector<int> Order;
    for (int Index = 0; Index < List.Count(); ++Index)
        Order.push_back(List[Index].ID());
    EXPECT_EQ(Order, (std::vector{0, 1, 3, 2, 8, 9}));

    // A negative ID stands for the first phase, while an unknown one gives null.
    EXPECT_EQ(List.GetPhase(-5), &List[0]);
    EXPECT_EQ(List.GetPhase(4), nullptr);
    EXPECT_EQ(List.GetIndexOfPhase(3), 2);
    EXPECT_EQ(List.DeterminePhaseIDOfStep(7), 2);
    EXPECT_EQ(List.DeterminePhaseIDOfStep(99), -1);
    EXPECT_EQ(List.DetermineLastStepOfPhase(1), 5);
    EXPECT_EQ(List.GetLastPhaseIDWithResults(), 9);
    EXPECT_EQ(List.GetLastPhaseIDForPreview(), 3);
    // Phase 2 stands behind phase 3 in the tree, yet step 10 is the last.
    EXPECT_EQ(List.LastOf(std::vector<TStep>{{9, 3}, {10, 3}, {6, 2}}), (TStep{10, 3}));
    EXPECT_EQ(List.LastOf({}), std::nullopt);
}

TEST(PhaseDataList, StepsAreThoseWithAFile)
{
    const TProjectFolder Folder(
        {"Dam.Q2D", "Dam.Q2DAT/data.000", "Dam.Q2DAT/data.002", "Dam.Q2DAT/DATA.004", "Dam.Q2DAT/data.1000"});
    const TProjectDir ProjectDir(Folder("Dam.Q2D"));
    TPhaseDataList List;
    // Phase 1 may have steps 1 to 3 but has a file for 2 only, and phase 2 keeps 4 and 1000 out of
    // 4 to 1200; the capitals of DATA.004 don't matter. Phase 5 claims no step at all, because its
    // LastStep is 65535.
    AddPhase(List, 0, -1, 0, 0);
    AddPhase(List, 1, 0, 1, 3).Parameters.CalcType = 4;
    AddPhase(List, 2, 1, 4, 1200);
    AddPhase(List, 5, 2, 0, 65535);
    EXPECT_EQ(List.GetExistingStepsList(ProjectDir), (std::vector<TStep>{{0, 0}, {2, 1}, {4, 2}, {1000, 2}}));

    TPhaseResults Results(List, ProjectDir, TStepNotes::All);
    EXPECT_EQ(Results.Steps.size(), 4u);
    EXPECT_EQ(Results.LastStep()->StepNr, 1000);
    EXPECT_EQ(Results.GetStepResults(3), nullptr);
    // A phase without steps still has a result, with -1 as its step number.
    const TPhaseResult* Empty = Results.GetPhaseResult(5);
    ASSERT_TRUE(Empty);
    EXPECT_EQ(Empty->StepNr(), -1);
    // Carries the CalcType of each phase over to its steps, and so has to run before the 4 is
    // expected below.
    Results.FixCalcInfo();
    const TStepResult* Step = Results.GetStepResults(2);
    ASSERT_TRUE(Step);
    EXPECT_EQ(Step->CalcInfo.CalculationTypeFromPhase, 4);
    EXPECT_EQ(Step->PhaseNr(), 1);
    // Step 2 is the last one of phase 1 that has a file, although LastStep is 3. Step 4 is
    // followed by 1000 in its phase.
    EXPECT_TRUE(Step->IsPhaseStep());
    EXPECT_FALSE(Results.GetStepResults(4)->IsPhaseStep());
}
