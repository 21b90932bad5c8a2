/*
 * Takes one view through a long series of plots and switches and expects each picture to differ
 * from the one before, so a setting without visible effect fails. For each plot the test shows it,
 * sets the legend and calls Draw, which rebuilds the scene, fits the camera and compares. The
 * order of the steps matters: flags, explode factor and legend settings stay in force for later
 * pictures, and the fixture carries the last picture along.
 */
#include "tests/builders/model3d/View3D.h"

#include <QPainter>

#include <gtest/gtest.h>

// Draws every plot type of every 3D sample. To look at the pictures, name a folder in SORVIK_GALLERY.

namespace {

struct TPlot
{
    TContourType Quantity;
    TPlotType PlotType;
};

constexpr int PlasticPointsEntry = 121;

// Each entry is compared with its neighbour, so two plots that look alike must not stand next to
// each other.
constexpr TPlot Plots[] = {
    {ctUtot, ptNodeArrows},
    {ctUtot, ptContourLines},
    {ctUtot, ptColorContourLines},
    {ctUtot, ptShadings},
    {ctUtot, ptIsoAreas},
    {ctSigyyE, ptGradient},
    {ctSigyyE, ptGradientWithLines},
    {ctUtot, ptSingleIsoArea},
    {ctPActive, ptShadings},
    {ctUtot, ptShrinkShading},
    {ctUtot, ptShrinkContourLines},
    {ctUtot, ptShrinkColorContourLines},
    {ctVolume, ptSoilFill},
    {ctQualityMesh, ptFilterShading},
    {ctSigyyE, ptStressPointColoring},
    {ctSigyyE, ptStressPointLabels},
    {ctUtot, ptNodeLabels},
    {ctFlowField, ptStressPointArrows},
    {ctPrincipalEffectiveStress, ptPrincipalDirections},
    {ctPrincipalEffectiveStress, ptPrincipalDirectionsNoColour},
    {ctPrincipalEffectiveStress, ptCenterPrincipalDirections},
    {ctPrincipalEffectiveStress, ptCenterPrincipalDirectionsNoColour},
    {ctPrincipalEffectiveStress, ptGridPrincipalBoxes},
    {ctPrincipalEffectiveStress, ptGridPrincipalBoxesNoColour},
    {ctUtot, ptGridGradientBoxes},
    {ctUtot, ptGridArrows},
    {ctUtot, ptGridGradientGlyphs},
    {ctUtot, ptGridDirGlyphs},
    {ctPrincipalEffectiveStress, ptGridDirGlyphs},
};

class Gallery3D : public testing::TestWithParam<std::pair<TSampleKind, int>>
{
protected:
    // Expects the picture to differ from the one before.
    void Draw(const QString& Name)
    {
        View.Rebuild();
        const QString Folder = qEnvironmentVariable("SORVIK_GALLERY");
        const QSize Size = Folder.isEmpty() ? QSize(240, 180) : QSize(1000, 750);
        // The size is set before the zoom is reset, so that the zoom fits the picture about to be
        // drawn. Both sizes have the ratio 4 : 3.
        View.Camera->SetDrawingSize(Size.width(), Size.height());
        View.Camera->ResetZoom();
        const QImage Picture = View.Renderer.Picture(Size, {.Quality = rqNormal});
        // The exchange stores the new picture and returns the former one. The first call compares
        // with an empty image, so there any picture passes.
        EXPECT_TRUE(Picture != std::exchange(Last, Picture)) << Name.toStdString();
        // With 10 nodes, the third picture of a sample is named by its keyword, then 10-03- and
        // the plot's name. The count goes up only when pictures are saved.
        if (!Folder.isEmpty())
            Picture.save(QStringLiteral("%1/%2%3-%4-%5.png")
                             .arg(Folder, InfoOf(GetParam().first).Keyword)
                             .arg(GetParam().second)
                             .arg(++Count, 2, 10, QChar('0'))
                             .arg(Name));
    }

    TView3D View{GetParam().first, GetParam().second};
    QImage Last;
    int Count = 0;
};

TEST_P(Gallery3D, EveryPlotTypeAndSwitchGivesAnotherPicture)
{
    for (const auto& [Quantity, PlotType] : Plots) {
        View.ShowPoints(PlotType == ptNodeLabels || PlotType == ptStressPointLabels);
        View.Show(Quantity, PlotType);
        const TDisplayedRange& Range = View.Display.DisplayedRange();
        // The range belongs to the plot just shown, so this has to follow Show, and Draw rebuilds
        // with the new value. For a range from 0 to 10 the single surface lies at 2, other plots
        // get 5.
        View.Legend.SetIsoValue(PlotType == ptSingleIsoArea ? Range.MaxValue / 5
                                                            : (Range.MinValue + Range.MaxValue) / 2);
        Draw(IdentifierOf(PlotType));
    }
    View.Show(*ReportCatalogue().FindID(PlasticPointsEntry));
    Draw("plastic");
    View.Show(riConnectivityPlot);
    Draw("connectivity");
    View.Show(riDeformedMesh);
    Draw("deformed");
    View.Flags = View.Flags | TGeometryFlagSet{gfElementDeformationContours,
                                               gfFixities,
                                               gfElementNumbers,
                                               gfClosedBoundary,
                                               gfSeepageBoundary,
                                               gfHeadBoundary,
                                               gfHinge};
    Draw("flags");
    // Some of the flags go again before the model is pulled apart. The element numbers stay until
    // the cluster is hidden.
    View.Flags =
        View.Flags - TGeometryFlagSet{gfFixities, gfClosedBoundary, gfSeepageBoundary, gfHeadBoundary};
    View.ShowPoints(true);
    View.Display.ExplodeFactor = 1.5;
    Draw("exploded");
    View.ShowPoints(false);
    View.Show(ctUtot);
    View.Display.ExplodeFactor = 0.7;
    Draw("imploded");
    // Back to 1, so that the next picture differs through the hidden cluster and the missing
    // numbers and not through displaced parts.
    View.Display.ExplodeFactor = 1;
    // Hides the cluster where the shown quantity is largest. MaxElement counts from one, ClusterOf
    // from zero.
    View.ShowCluster(View.Mesh.ClusterOf(View.Display.DisplayedRange().MaxElement - 1), false);
    View.Flags.Exclude(gfElementNumbers);
    Draw("hidden");
    View.Legend.SetLogarithmic(true);
    Draw("logarithmic");
    View.Display.SetContourTransparent(true);
    Draw("transparent");
}

INSTANTIATE_TEST_SUITE_P(Samples, Gallery3D,
                         testing::Values(std::pair{skBlock, 10}, std::pair{skBlock, 4},
                                         std::pair{skWedges, 15}, std::pair{skPiles, 10},
                                         std::pair{skHeatPipes, 15}),
                         [](const auto& Info) {
                             // The node count is part of the name because the block occurs twice,
                             // with 10 and with 4 nodes, and test names have to be unique.
                             return InfoOf(Info.param.first).Name + std::to_string(Info.param.second);
                         });

} // namespace
