/*
 * Checks what force documents tell the user in words: the legend in a printed PDF, the list of
 * hidden forces, and the labels and title of a plot. Each test opens a sample project, builds a
 * document on it, sets flags or visibilities, and reads the resulting text back. The plot is
 * filled by UpdateScene, so a change of visibility reaches labels and title only after another
 * call.
 */
#include "ModelView.h"
#include "documents/PlotOutput.h"
#include "documents/forces/VisualizationDataForces.h"
#include "documents/forces/VisualizationDataSoilStructureForces.h"
#include "forces/BodyForces.h"
#include "printing/PdfPrintJob.h"
#include "support/PdfText.h"

#include <gmock/gmock.h>

namespace {

// The model is some tens of metres high, and its moments are some ten thousands.
TEST(ForceDocuments, ThePrintedLegendHasTheScaleOfTheDiagram)
{
    const auto Project = Open(skFooting);
    TVisualizationDataSoilStructureForces Document(*Project, nullptr, nullptr);
    Document.Initialize();
    Document.AddCenterLine(std::array<TSvkPoint, 2>{{{24, -2, 0}, {26, -16, 0}}});
    Document.PlotWorld().SetDrawingSize(400, 300);

    const QTemporaryDir Folder;
    TPdfPrintJob Job(Folder.filePath("plot.pdf"));
    PlotToPrinter(Document, Job, {});
    // The job has to be finished before the PDF is read back.
    Job.Finish();
    EXPECT_THAT(PdfPages(Folder.filePath("plot.pdf")).value(0).toStdString(), testing::HasSubstr("[*10"));
}

// "Out of balance" counts them all.
TEST(ForceDocuments, TheTitleNamesTheForcesThatTheUserHides)
{
    const auto Project = Open(skFooting);
    TVisualizationDataForces Document(*Project, nullptr);
    Document.Initialize();
    Document.UpdateScene();
    // Nothing is left out at first, so the names found below come from the two flags removed here.
    EXPECT_TRUE(Document.LeftOut().isEmpty());
    TFlagManager& Flags = Document.DisplayManager().FlagManager();
    Flags.RemoveGeometryFlag(gfGravityForce);
    Flags.RemoveGeometryFlag(gfWaterPressureForce);
    EXPECT_EQ(Document.LeftOut().join('|'), "Hidden: Gravity force, Water pressure");
    // The flag for water pressure stays removed, yet the force leaves the list because these two
    // flags show it in another way. Gravity has no such substitute here and remains.
    Flags.AddGeometryFlag(gfForcesAsEquivalentForces);
    Flags.AddGeometryFlag(gfForcesWaterPressureForce);
    EXPECT_EQ(Document.LeftOut().join('|'), "Hidden: Gravity force");
}

// The tunnel and the ragged edge of the body have many short stretches.
TEST(ForceDocuments, ManyResultantsKeepTheirLargestLabelsApart)
{
    const auto Project = Open(skTunnel);
    TVisualizationDataForces Document(*Project, nullptr);
    Document.DisplayManager().FlagManager().SetForceFlags(ForceFlags() -
                                                          TGeometryFlagSet{gfForcesTotalStress});
    const TMesh& Mesh = Project->DataModel().Mesh;
    std::vector<std::uint8_t> IsShown(Mesh.ElementCount());
    // Elements count by their centre, so the cut at X = 24 follows element edges instead of a
    // straight line.
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        IsShown[Element] = Mesh.Element(Element).CenterPoint().X < 24;
    Document.VisibilityManager().Visibilities.SetStates(TEntityKind::SoilElem, IsShown);
    Document.Initialize();
    Document.UpdateScene();
    // With few stretches the labels would stay apart by themselves and the test would prove
    // nothing.
    ASSERT_GT(Document.Forces().Stretches.size(), 10u);

    const auto& Labels = Document.PlotData().Layer(layerTopMost).Records<TPlotRecText>();
    ASSERT_GT(Labels.size(), 5u);
    // The weight points down, so a Force.Y of -5000 needs a first label between 4990 and 5010.
    EXPECT_NEAR(Labels[0].Text.toDouble(), -Document.Forces()[TForceKind::Weight].Force.Y, 10);
    for (auto A = Labels.begin(); A != Labels.end(); ++A)
        for (auto B = Labels.begin(); B != A; ++B)
            EXPECT_GT(TSvkPoint::Distance(A->Position, B->Position), 1);

    EXPECT_THAT(Document.DetermineTitleText()[0].toStdString(), testing::HasSubstr("scaled up"));
    // With no soil shown there is nothing to scale, and the first title line must be the plain
    // title again.
    std::ranges::fill(IsShown, 0);
    Document.VisibilityManager().Visibilities.SetStates(TEntityKind::SoilElem, IsShown);
    Document.UpdateScene();
    EXPECT_EQ(Document.DetermineTitleText()[0], Document.DisplayManager().GetTitle());
}

} // namespace
