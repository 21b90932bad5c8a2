/*
 * Checks the text that the information builders make of sample projects whose dimensions and
 * settings are known. A test opens a sample, overwrites some fields of its model in memory and
 * looks for fragments in the text. The builder runs anew for each expectation, so a change of
 * phase, unit or project type between two of them has to show in the next text.
 */
#include "tables/info/InfoBuilders.h"
#include "model/phases/PhaseDataSorvFlow.h"
#include "support/ResultTables.h"

#include <QDir>

#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::Not;

namespace {

// "Caption|value|unit" per line, with markup.
template <typename TBuilder> std::string TextOf(TTabulatedSample& Sample)
{
    // Tabs part a caption from its value and unit. Carriage returns go, so that an expected
    // fragment can span lines with a plain newline.
    return TBuilder::Build(Sample.Project)->ToString().replace('\t', '|').remove('\r').toStdString();
}

} // namespace

TEST(InfoBuilders, AreasAreOfTheActiveSoilAndVolumesOfAllSoil)
{
    TTabulatedSample Flat(skFooting);
    EXPECT_THAT(TextOf<TAreaVolumeInfoBuilder>(Flat), HasSubstr("Cluster 2|0.000|m^2#")); // excavated
    ASSERT_EQ(Flat.Project.SetPhase(0), ceNone);
    EXPECT_THAT(TextOf<TAreaVolumeInfoBuilder>(Flat),
                testing::AllOf(HasSubstr("Min_y#|-20.00|m"), HasSubstr("Total|960.0|m^2#"),
                               HasSubstr("Cluster 6|384.0|m^2#"))); // 48 m by 20 m, and by 8 m
    Flat.Model().GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
    EXPECT_THAT(TextOf<TAreaVolumeInfoBuilder>(Flat), HasSubstr("Total|960.0*10^6#|mm^2#"));

    for (const TSampleKind Kind : {skBlock, skWedges}) {
        TTabulatedSample Solid(Kind);
        // Both solids fill 48 x 20 x 24 m = 23040 m^3.
        EXPECT_THAT(TextOf<TAreaVolumeInfoBuilder>(Solid), HasSubstr("Total|23.04*10^3#|m^3#"));
        Solid.Model().GenInfo.ProjectType = ptSorvik3DKanvo;
        Solid.Model().Clusters[1].ID = 2;
        EXPECT_THAT(TextOf<TAreaVolumeInfoBuilder>(Solid), HasSubstr("Cluster 3/2|"));
    }
}

TEST(InfoBuilders, GeneralInformationNamesTheModelAndItsElementSize)
{
    TTabulatedSample Flat(skSlope);
    // The expected size of 0.5 m is the root of the area per element: 960 m^2 / 3840 = 0.25 m^2.
    Flat.Model().GenInfo.NrSoilElements = 3840;
    const std::string Folder =
        QDir::toNativeSeparators(QFileInfo(SampleFile(skSlope)).path() + '/').toStdString();
    EXPECT_THAT(TextOf<TProjectInfoBuilder>(Flat),
                testing::AllOf(HasSubstr("Filename|Canal.Q2DX\nDirectory|" + Folder + "\n"),
                               HasSubstr("Model|Plane strain\nElements|6-Noded"),
                               HasSubstr("Average elem. size|0.5000 m"), HasSubstr("closed-form")));

    TTabulatedSample Solid(skBlock);
    // In 3D the size is the cube root of the volume per element. The element count comes from the
    // mesh, so the expected number is computed here instead of written out.
    const QString Size = FloatToMarkupText(4, std::cbrt(48. * 20 * 24 / Solid.Model().Mesh.ElementCount()));
    EXPECT_THAT(TextOf<TProjectInfoBuilder>(Solid), testing::AllOf(HasSubstr("Gravity|1.0 G (-Z direction)"),
                                                                   HasSubstr("size|" + Size.toStdString())));
}

TEST(InfoBuilders, CalculationInformationDependsOnPhaseAndKind)
{
    TTabulatedSample Sample(skFooting);
    TCalcInfo& Info = Sample.Model().CalcInfo;
    // FacPre scales M_LoadB, 3 * 0.5 = 1.500, but neither its sum of 7 nor M_sf with 3.
    Info.FacPre = 0.5, Info.MLoadB = 3, Info.SMLoadB = 7, Info.MSf = 3, Info.SMSf = 1.25, Info.PPMax = 25000;
    EXPECT_THAT(TextOf<TCalcInfoBuilder>(Sample),
                testing::AllOf(HasSubstr("M_LoadB#|1.500|@S#M_LoadB#|7.000"),
                               HasSubstr("M_sf#|3.000|@S#M_sf#|1.250"), HasSubstr("Max#|25.00*10^3# kN/m^2#"),
                               HasSubstr("Updated mesh|False\nSolver type|"),
                               HasSubstr("Step|" + std::to_string(Sample.Drawn.LastStep()) + " of ")));
    ASSERT_EQ(Sample.Project.SetPhase(0), ceNone);
    EXPECT_THAT(TextOf<TCalcInfoBuilder>(Sample),
                Not(testing::AnyOf(HasSubstr("Updated mesh"), HasSubstr("Solver"))));
}

TEST(InfoBuilders, FlowInformationIsOfTheLoadedPhaseAndHasTimesOnlyWhenTransient)
{
    TTabulatedSample Sample(skDewatering);
    Sample.Model().GenInfo.ProjectType = ptSorvik2DFlow;
    auto& Phases = const_cast<TPhaseDataList&>(Sample.Project.PhaseList());
    auto& Phase = static_cast<TPhaseDataSorvFlow&>(Phases.Add(std::make_unique<TPhaseDataSorvFlow>()));
    // Count already includes the new phase, so its ID is one more than the length of the list. A
    // lookup that takes the ID for a position would miss it.
    Phase.Parameters.ID = Phases.Count() + 1; // others were deleted
    Phase.ParameterStrings.Desc = "Inserted";
    Phase.GWFParameters = {.TimeInterval = 2.5, .TolError = 0.01};
    EXPECT_THAT(TextOf<TCalcInfoBuilder>(Sample), HasSubstr("Calculation type|N/A"));

    // Up to here the loaded step is of another phase, and the new one has no influence on the
    // text. What counts is the ID in the loaded step, not the last place in the list.
    Sample.Model().LoadedStep.Phase = Phase.ID();
    EXPECT_THAT(TextOf<TCalcInfoBuilder>(Sample),
                testing::AllOf(HasSubstr("Phase number|" + std::to_string(Phase.ID()) + "\n"),
                               HasSubstr("Phase|Inserted"), HasSubstr("Time interval|2.500|day"),
                               HasSubstr("Tolerated error|1.000E-002")));
    // TimeInterval is still 2.5, so the line goes because of the steady state and not because a
    // value is lacking.
    Phase.GWFParameters.SteadyStateCalc = true;
    EXPECT_THAT(TextOf<TCalcInfoBuilder>(Sample), Not(HasSubstr("|day")));
}

TEST(InfoBuilders, ConnectionsListTheirFreedomsByKind)
{
    TTabulatedSample Quay(skPiles);
    EXPECT_THAT(
        TextOf<TConnectionsInfoBuilder>(Quay),
        testing::AllOf(HasSubstr("Beam-plate connections|Axis 1|Axis 2|Axis 3\nConnection 1\n"
                                 "Translation freedom|Fixed|Fixed|Fixed\nRotation freedom|Fixed|Free|Free\n"),
                       HasSubstr("Plate-plate connections|Axis 1|Axis 2|Axis 3\nConnection 1\n")));
    TTabulatedSample Tunnel(skTunnel); // its hinges are no connections
    EXPECT_EQ(TConnectionsInfoBuilder::Build(Tunnel.Project)->ChildCount(), 0);
}
