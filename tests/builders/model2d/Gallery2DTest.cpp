/*
 * Draws a table of plots on each 2D sample and checks that a plot with values differs from the
 * bare mesh and that nothing reaches far beyond the model. One view goes through the whole table,
 * so what a plot switches on has to be switched off before the next one. The comparison is made
 * between rendered images, not between records.
 */
#include "tests/builders/model2d/View2D.h"

// Every plot type on every 2D sample. To look at the pictures, name a folder in SORVIK_GALLERY; all three
// element types are drawn then.

namespace {

// The quantity is one that the plot type can show; some types occur twice, with different
// quantities. The ctNone of the plastic points is not used, since they have an entry of their own.
const struct
{
    TPlotType PlotType;
    TContourType Quantity;
} Plots[] = {
    {ptShadings, ctUy},
    {ptContourLines, ctUtot},
    {ptColorContourLines, ctSigyyE},
    {ptGradient, ctSigxy},
    {ptGradientWithLines, ctUtot},
    {ptSoilFill, ctQualityMesh},
    {ptNodeArrows, ctUtot},
    {ptStressPointArrows, ctFlowField},
    {ptPrincipalDirections, ctPrincipalEffectiveStress},
    {ptPrincipalDirectionsNoColour, ctSigmaEffective1},
    {ptCenterPrincipalDirections, ctPActive},
    {ptCenterPrincipalDirectionsNoColour, ctTotPrincipalStrain},
    {ptStressPointColoring, ctSigxxE},
    {ptNodeLabels, ctUx},
    {ptStressPointLabels, ctSigyyE},
    {ptGridArrows, ctUtot},
    {ptGridPrincipalBoxes, ctPrincipalTotalStress},
    {ptGridPrincipalBoxesNoColour, ctSigmaEffective1},
    {ptGridGradientBoxes, ctSigyyE},
    {ptGridGradientGlyphs, ctUtot},
    {ptGridDirGlyphs, ctUtot},
    {ptGridDirGlyphs, ctPrincipalEffectiveStress},
    {ptPlasticPoints, ctNone},
};

void DrawAllPlots(const TSampleKindInfo& Sample, int NodesPerElement, const QString& Folder)
{
    TView2D View(Sample.Kind, NodesPerElement);
    const QSize Size = Folder.isEmpty() ? QSize(300, 200) : QSize(1400, 900);
    // Renders the current state and checks the extent of the scene, so each call is a test in
    // itself even if no file is saved.
    const auto Picture = [&](const QString& Name) {
        const QImage Image = View.Picture(Size);
        if (!Folder.isEmpty())
            Image.save(QString("%1/%2%3-%4.png").arg(Folder, Sample.Keyword).arg(NodesPerElement).arg(Name));
        // Nothing lies far outside the model, where it would shrink the picture.
        EXPECT_LT(View.Scene.BoundingBox().Diagonal(), 1.5 * View.Mesh.Bounds().Diagonal())
            << qPrintable(Name);
        return Image;
    };

    View.Show(riDeformedMesh);
    Picture("deformed");
    for (const auto& [PlotType, Quantity] : Plots) {
        const QString Name = IdentifierOf(PlotType) + '-' + IdentifierOf(Quantity);
        // Labels go to visible points, so the matching class is switched on first.
        if (PlotType == ptNodeLabels || PlotType == ptStressPointLabels)
            View.Visibility.AutomaticStates.SetStateByClass(PlotType == ptNodeLabels
                                                                ? TEntityClass::NodeGroupEntity
                                                                : TEntityClass::StressPointGroupEntity,
                                                            true);
        View.Show(PlotType == ptPlasticPoints ? PlasticPointsEntry() : EntryOf(Quantity), PlotType);
        // Has to be read before the connectivity plot replaces the current one. Plots without a
        // value range and plastic points are exempt from the comparison, as they may have nothing
        // to add to the mesh.
        const bool HasValues = View.Display.HasMinMax() && PlotType != ptPlasticPoints;
        const QImage Plot = Picture(Name);
        // Hides nodes and stress points again. Left on, they would appear in the reference picture
        // and in the plots that follow.
        for (const TEntityClass Class : {TEntityClass::NodeGroupEntity, TEntityClass::StressPointGroupEntity})
            View.Visibility.Visibilities.SetStateByClass(Class, false);

        View.Show(riConnectivityPlot);
        // The reference is drawn at the same size and without the result, so equal images mean
        // that the plot type added nothing.
        if (HasValues) {
            EXPECT_NE(Plot, View.Picture(Size)) << qPrintable(Name) << " shows only the mesh";
        }
    }
    Picture("connectivity");
    // Switches on every geometry flag and then takes away the three that write numbers, so that
    // all remaining overlays are drawn together in one picture.
    for (int Flag = 0; Flag < GeometryFlagCount; ++Flag)
        View.Flags.Include(TGeometryFlag(Flag));
    View.Flags = View.Flags - TGeometryFlagSet{gfGroupIds, gfChainNumbers, gfElementNumbers};
    View.Display.FlagManager().SetViewFlags({vfAxes, vfModelContour, vfLegend});
    View.Rebuild();
    Picture("flags");
}

TEST(Gallery2D, EveryPlotTypeDrawsSomethingWithinTheModel)
{
    const QString Folder = qEnvironmentVariable("SORVIK_GALLERY");
    // Without a folder each sample runs once, with its own element type. With a folder, the types
    // with 3, 6 and 15 nodes all run. 3D samples are skipped in both cases.
    for (const TSampleKindInfo& Sample : SampleKinds)
        for (const int Nodes : {3, 6, 15})
            if (!Sample.Is3D && (Nodes == Sample.NodesPerElement || !Folder.isEmpty())) {
                SCOPED_TRACE(std::string(Sample.Keyword) + std::to_string(Nodes));
                DrawAllPlots(Sample, Nodes, Folder);
            }
}

} // namespace
