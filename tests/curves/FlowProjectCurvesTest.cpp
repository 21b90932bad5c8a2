/*
 * Reads curves from a sample of a flow project stored by an older version and checks them against
 * a closed-form solution. One curve plots ctQx at a sand stress point against time; the others
 * take each quantity offered for that point. All are read in one call, so they share one list of
 * steps.
 */
#include "core/program/Toggles.h"
#include "curves/CurveQuantities.h"
#include "curves/CurveReader.h"
#include "curves/CurveVariables.h"
#include "loading/projects/ProjectManager.h"
#include "samples/ClosedForm.h"
#include "samples/OlderProjects.h"
#include "support/ProjectFolder.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(FlowProjectCurves, OfferOnlyWhatHasValuesAndFollowTheFlowTime)
{
    const TProjectFolder Folder;
    const auto& Sample = *std::ranges::find(OlderSamples, ptSorvik2DFlow, &TOlderSampleInfo::ProjectType);
    const TSampleModel Drawn(Sample.Drawing);
    TProjectManager Project(WriteOlderSampleProject(Folder(""), Sample), catCalculationResults);
    OverrideToggle("OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS", true);
    const bool IsOpen = Project.InitializeProject(Drawn.LastStep());
    // Reset before the assertion, because a failing ASSERT_TRUE returns at once and would leave
    // the override active for later tests.
    OverrideToggle("OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS", {});
    ASSERT_TRUE(IsOpen);

    const TMesh& Mesh = Project.DataModel().Mesh;
    const auto Point = Mesh.Element(Mesh.ElementsOfCluster(scSand)[0]).StressPoint(0);
    const TCurvePoint Place = TNodeStressPoint(Point).ToCurvePoint();
    std::vector<TCurve> Curves{{TCurveSource::Of(*FindCurveVariable("Time")), TCurveSource::Of(Place, ctQx)}};
    for (const TOfferedQuantity& Offer : OfferedQuantities(Project, Place))
        Curves.push_back({.Y = TCurveSource::Of(Place, Offer.Quantity)});
    // More than three curves means at least three offered quantities besides the ctQx curve.
    ASSERT_GT(Curves.size(), 3u);

    const TCurveValues Values = TCurveReader(Project).Read(Curves);
    // Steps count from 0, hence the one extra entry.
    ASSERT_EQ(std::ssize(Values.Steps), Drawn.HighestStep() + 1);
    for (std::size_t Index = 0; Index < Values.Steps.size(); ++Index) {
        const int Step = Values.Steps[Index];
        const TClosedForm Exact(Drawn, Step);
        EXPECT_DOUBLE_EQ(Values.Curves[0].X[Index], Exact.TotalDays()) << Step;
        EXPECT_NEAR(Values.Curves[0].Y[Index], Exact.GroundwaterFlow(Point.Coord()).X, 1e-9) << Step;
    }
    for (std::size_t Index = 1; Index < Curves.size(); ++Index)
        EXPECT_FALSE(std::isnan(Values.Curves[Index].Y.back())) << Curves[Index].Y.Identifier.toStdString();
}
