/*
 * Draws a 3D model view in two stages: DrawSurface puts down the soil or its iso-surfaces, and
 * DoDrawPlot adds results, points, structures and borders. Both switch on the plot type, so a type
 * with contour lines gets its faces in the first stage and its lines in the second. They share the
 * outer faces, cached by OuterFaces, and the future FWaterLevel, which DrawSurface starts and
 * DoDrawPlot takes over. Derived views can override OuterFaces to show other faces with the same
 * drawing code. The selection methods follow the same face rules, so highlights land on faces that
 * are on display.
 */
#include "builders/model3d/VisualizationModel3D.h"

#include "builders/drawers/Overlays.h"
#include "builders/drawers/Points.h"
#include "builders/drawers/ScanLines.h"
#include "builders/drawers/Selections.h"
#include "builders/drawers/Structures.h"
#include "builders/glyphs/ResultGlyphs.h"
#include "builders/glyphs/ResultGrid.h"
#include "builders/glyphs/ShownNodes.h"
#include "builders/model3d/ConnectionBuilders.h"
#include "builders/model3d/IsoSurfaces.h"
#include "builders/model3d/SoilFaceDrawer.h"
#include "builders/model3d/SurfaceNodes.h"
#include "catalogue/PlotTypeFacts.h"
#include "core/program/ScopedTimer.h"
#include "project/OutputProjectManager.h"

namespace {

// Shared by DrawShrunkElements and DrawResults, so that contour lines lie on the same shrunk faces
// as the fill.
constexpr TSoilFaceDrawer::TOptions ShrunkFaces{.IsShrunk = true};

// The faces of the clusters in which the quantity does not apply.
void DrawSkippedFaces(const TPlotContext& Context, const TSoilFaceDrawer& Faces, bool Transparent)
{
    // An empty colour stands for a face that is not drawn in this pass, which leaves the elements
    // with results to the shading.
    Faces.DrawFaces(Transparent, [&](int Element) {
        return Context.IsElementSkipped(Element) ? std::optional(Context.MaterialColor(Element))
                                                 : std::nullopt;
    });
}

void DrawInterfacePlasticPoints(const TPlotContext& Context)
{
    const TStressPointDrawer Drawer(Context, Context.Color(clStressPoint3D));
    // Disabled interfaces are passed over, as are those that the work plane filter does not
    // accept.
    for (const TStructure& Interface : Context.DataModel.Structures.Items(fsInterface))
        if (Interface.Enabled && TWorkplaneFilter(Context).HasStructure(Interface))
            for (int Local = 0; Local < Interface.NrStressPoints(); ++Local)
                Drawer.DrawStressPoint(
                    TStructureStressPoint(Context.Mesh, Context.DataModel.Structures, Interface, Local));
}

void DrawLinesAndTexts(const TSoilFaceDrawer& Faces)
{
    Faces.DrawInnerEdges();
    Faces.DrawOutlines();
    Faces.DrawInfoTexts();
}

} // namespace

// ---- The soil ----

const TSoilFaces& TVisualizationModel3D::OuterFaces(const TPlotContext& Context)
{
    const TDisplayManager& Display = Context.DisplayManager;
    const TOuterFaceRules Rules = OuterFaceRulesOf(Display);
    const auto Revision = [&](TEntityKind Kind) { return Context.VisibilityManager.Leaves(Kind).Revision(); };
    // The faces are searched again only when part of this key differs from the last call. Whatever
    // else FindOuterFaces comes to depend on must join the key, or a view would keep showing old
    // faces.
    return FOuterFaces.Get({Context.ResultData.Revision(), Revision(TEntityKind::SoilElem),
                            Revision(TEntityKind::Structure), Display.IsConnectivityPlot(), Rules},
                           [&] { return FindOuterFaces(Context, Rules); });
}

// A plot that is cut by the legend has a surface whose shape depends on the range, so it follows
// the legend in any case. For a plot that merely shades the soil the base class decides.
bool TVisualizationModel3D::SurfaceFollowsLegend() const
{
    const TPlotType PlotType = DisplayManager().PlotType();
    return Is(PlotType, TPlotTrait::IsCutByLegend) ||
           (Is(PlotType, TPlotTrait::ShadesSoil) && TVisualizationBase::SurfaceFollowsLegend());
}

void TVisualizationModel3D::DrawSurface(const TPlotContext& Context)
{
    // The water level takes as long as the soil and the structures, so it is found beside them.
    std::future<void> WaterLevel;
    // The task holds a reference to the project manager, which must outlive it. Its result is not
    // passed on through the future, which only tells when the work is done.
    if (ShowsPhreaticLevel(Context))
        WaterLevel = std::async([&Project = ProjectManager()] { Project.PhreaticSurface(); });
    DrawSoilSurface(Context);
    // Stored after the soil is drawn, for DoDrawPlot to pick up. If a future from an earlier
    // DrawSurface is still held, replacing it waits for a task that std::async has started.
    FWaterLevel = std::move(WaterLevel);
}

void TVisualizationModel3D::DrawSoilSurface(const TPlotContext& Context)
{
    switch (Context.DisplayManager.PlotType()) {
    case ptContourLines:
    case ptColorContourLines:
    case ptShadings:
    case ptGradient:
    case ptGradientWithLines:
        return DrawContouredSoil(Context, OuterFaces(Context));
    case ptFilterShading:
        // These faces are found on every draw and do not go through the cache in OuterFaces.
        return DrawContouredSoil(
            Context, FindOuterFacesBelowCutoff(Context, OuterFaceRulesOf(Context.DisplayManager)));
    case ptIsoAreas:
        return DrawIsoSurfaces(Context);
    case ptSingleIsoArea:
        return DrawSingleIsoSurface(Context);
    // The four types differ only inside DrawShrunkElements, and the two with contour lines get
    // those later, in DrawResults.
    case ptShrinkShading:
    case ptShrinkContourLines:
    case ptShrinkColorContourLines:
    case ptSoilFill:
        return DrawShrunkElements(Context);
    // These plots get no soil surface at all, not even outlines.
    case ptStressPointColoring:
    case ptStressPointLabels:
    case ptNodeLabels:
        return;
    default:
        return DrawSoil(Context);
    }
}

void TVisualizationModel3D::DrawSoil(const TPlotContext& Context)
{
    const TScopedTimer Timer(QStringLiteral("DrawSoil"));
    const TDisplayManager& Display = Context.DisplayManager;
    const TSoilFaceDrawer Faces(Context, OuterFaces(Context), {});
    // Filled faces would cover what is shown inside the soil, so such plots get the outlines
    // alone, without inner edges and texts.
    if (Is(Display.PlotType(), TPlotTrait::IsInsideSoil) || Display.DisplayType().HasPlasticPoints()) {
        Faces.DrawOutlines();
        return;
    }
    if (Context.Shows(gfMaterials))
        Faces.DrawMaterialFaces(Display.SoilTransparent());
    DrawLinesAndTexts(Faces);
}

void TVisualizationModel3D::DrawContouredSoil(const TPlotContext& Context, const TSoilFaces& OuterFaces)
{
    const TDisplayManager& Display = Context.DisplayManager;
    const TSoilFaceDrawer Faces(Context, OuterFaces, {});
    if (Context.Shows(gfMaterials)) {
        // Shading needs a usable range. Without one the faces fall back to their material colours,
        // so the soil does not vanish from the plot.
        if (Is(Display.PlotType(), TPlotTrait::ShadesSoil) && Context.Legend.HasValidRange(true)) {
            DrawShadedFaces(Context, Faces);
            // Completes the shading: elements in which the quantity does not apply get their
            // material colour.
            DrawSkippedFaces(Context, Faces, Display.SoilTransparent());
        } else {
            Faces.DrawMaterialFaces(Display.SoilTransparent());
        }
    }
    DrawLinesAndTexts(Faces);
}

void TVisualizationModel3D::DrawShadedFaces(const TPlotContext& Context, const TSoilFaceDrawer& Faces)
{
    // One shading record is made per level of detail, each with the contour surface of that same
    // level.
    for (const TSurfaceDetail Detail : Faces.Details()) {
        // Must stay a reference: the record belongs to the plot, and the lines below fill it in
        // place.
        TPlotRecContourTris& Shading = AddShading(Faces.IsTwoSided());
        Shading.Detail = Detail;
        PutBehindStructures(Shading);
        DrawShading(Context, Faces.ContourSurface(Detail), Shading);
    }
}

void TVisualizationModel3D::DrawShrunkElements(const TPlotContext& Context)
{
    const TDisplayManager& Display = Context.DisplayManager;
    // Shrinking opens gaps between the elements, so faces inside the soil come into view and the
    // outer faces would not be enough.
    const TSoilFaces AllFaces = FindAllFaces(Context);
    const TSoilFaceDrawer Faces(Context, AllFaces, ShrunkFaces);
    const bool HasRange = Context.Legend.HasValidRange(true);
    if (HasRange && Display.PlotType() == ptShrinkShading) {
        DrawShadedFaces(Context, Faces);
        // Shrunk faces take their transparency from ContourTransparent, where the unshrunk surface
        // uses SoilTransparent.
        DrawSkippedFaces(Context, Faces, Display.ContourTransparent());
    } else if (HasRange && Display.PlotType() == ptSoilFill) {
        const TResultQuery Quantity = Context.DisplayedQuantity();
        // Here an element has a single value and so one flat colour, unlike the shading above,
        // which varies over a face.
        Faces.DrawFaces(Display.ContourTransparent(), [&](int Element) {
            const TCluster& Cluster = Context.DataModel.ClusterOf(Context.Mesh.Element(Element));
            return Context.Legend.GetValueColor(Quantity.Value(TResultEntity::SoilElement(Element)),
                                                ToTColor(Cluster.SoilMatColor()));
        });
    } else {
        // Reached by the shrunk contour line types even with a valid range, since their values are
        // shown by lines, and by all four types without one.
        Faces.DrawMaterialFaces(Display.ContourTransparent());
    }
    Faces.DrawInfoTexts();
}

// ---- Everything else ----

void TVisualizationModel3D::DoDrawPlot(const TPlotContext& Context)
{
    PlotOutputSettings().IsCrossSecDisplayed = true;
    StoreResultGridStep(DisplayManager(), Context.Mesh);
    Context.PlotData.AddStressPointCollection(layerGeo);
    Context.PlotData.AddNodeCollection(layerGeo);
    std::future<void> WaterLevel;
    // Takes over the task started in DrawSurface, so FWaterLevel is empty again afterwards. The
    // returned future stands for work that may go on while the rest of the plot is drawn.
    if (ShowsPhreaticLevel(Context))
        WaterLevel = DrawPhreaticLevel(Context, OuterFaces(Context), std::move(FWaterLevel));

    DrawResults(Context);
    DrawPoints(Context);
    DrawModelStructures(Context);
    DrawClusterBorders(Context);
    DrawFrames(Context);
    // The future is empty when no water level is shown, and get may not be called on an empty one.
    // Waiting here keeps the work from outlasting the call, and get passes on an exception thrown
    // in it.
    if (WaterLevel.valid())
        WaterLevel.get();
}

void TVisualizationModel3D::DrawResults(const TPlotContext& Context)
{
    const auto DrawLines = [&](const TSoilFaces& Faces, const TSoilFaceDrawer::TOptions& Options,
                               TContourLineKind Kind, TPlotRecScanline* ScanLine = nullptr) {
        // Lines need a valid range. On the unshrunk surface they also need the materials to be
        // shown, whereas shrunk faces are drawn regardless of that flag.
        if (Context.Legend.HasValidRange(true) && (Options.IsShrunk || Context.Shows(gfMaterials)))
            DrawContourLines(Context, TSoilFaceDrawer(Context, Faces, Options).ContourSurface(), Kind,
                             ScanLine);
    };
    using enum TContourLineKind;
    switch (Context.DisplayManager.PlotType()) {
    case ptContourLines:
        // FillMinMaxScanLine is evaluated as an argument, so it runs even when DrawLines goes on
        // to draw nothing.
        return DrawLines(OuterFaces(Context), {}, Plain, FillMinMaxScanLine(Context));
    case ptColorContourLines:
        return DrawLines(OuterFaces(Context), {}, Colored, FillMinMaxScanLine(Context));
    case ptGradientWithLines:
        return DrawLines(OuterFaces(Context), {}, IsoValue);
    case ptShrinkContourLines:
        return DrawLines(FindAllFaces(Context), ShrunkFaces, Plain);
    case ptShrinkColorContourLines:
        return DrawLines(FindAllFaces(Context), ShrunkFaces, Colored);
    default:
        // Also reached by plots that are complete after DrawSurface, such as ptShadings;
        // DrawResultGlyphs has to cope with those types.
        return DrawResultGlyphs(Context);
    }
}

void TVisualizationModel3D::DrawPoints(const TPlotContext& Context)
{
    const TDisplayManager& Display = Context.DisplayManager;
    const bool ShowsNodes = !DrawsOwnNodes(Display.PlotType()) && IsAnyVisible(Context, TEntityKind::Node);
    const bool ShowsStressPoints = !DrawsOwnStressPoints(Display.PlotType());
    // Building the nodes walks over all outer faces, so it is done only if something below reads
    // them. A new user of Nodes must be added to this condition, or it gets an empty set, in which
    // Find returns null and nothing is drawn.
    const bool NeedsNodes = ShowsNodes || Context.Shows(gfFixities) || ShowsBoundaryConditionNodes(Context) ||
                            (ShowsStressPoints && IsAnyVisible(Context, TEntityKind::StressPoint));
    // The lambda limits the timer to the building of the list, so the drawing below is not
    // counted.
    const TSurfaceNodes Nodes = [&] {
        const TScopedTimer Timer(QStringLiteral("BuildNodeList"));
        return NeedsNodes ? TSurfaceNodes(Context, OuterFaces(Context)) : TSurfaceNodes();
    }();

    if (Context.Shows(gfFixities))
        DrawFixities3D(Context, Nodes);
    if (ShowsNodes)
        DrawSoilNodes(Context, Nodes);
    DrawStructureNodes(Context);
    DrawBoundaryConditionNodes(Context, Nodes);
    if (ShowsStressPoints)
        DrawEdgeStressPoints(Context, Nodes);
    // Independent of ShowsStressPoints: the points of interfaces belong to structures and are not
    // covered by the drawing of soil points above.
    if (Display.DisplayType().HasPlasticPoints())
        DrawInterfacePlasticPoints(Context);
}

// A plot of plastic points has those inside the soil too.
void TVisualizationModel3D::DrawEdgeStressPoints(const TPlotContext& Context, const TSurfaceNodes& Nodes)
{
    const TScopedTimer Timer(QStringLiteral("DrawEdgeStressPoints"));
    const TStressPointDrawer Drawer(Context, Context.Color(clStressPoint3D));
    const bool ShowsAll = Context.DisplayManager.DisplayType().HasPlasticPoints();
    std::vector<TStressPoint> Points;
    // With plastic points Points stays empty here, since the drawer handles the soil on its own.
    // Otherwise it receives the points near the surface, provided any stress point is visible.
    if (ShowsAll)
        Drawer.DrawSoilPlasticPoints();
    else if (IsAnyVisible(Context, TEntityKind::StressPoint))
        Points = FindEdgeStressPoints(Context, Nodes);

    // Selected points are added even if their element is hidden, as long as it is active. With
    // ShowsAll a point counts as drawn when its element is shown; otherwise it is looked up in
    // Points, which also stops a point from being added twice.
    for (const TStressPoint& Point : ProjectManager().GetSelectedStressPoints()) {
        const bool IsDrawn = ShowsAll ? Context.IsElementShown(Point.ElementIndex())
                                      : std::ranges::find(Points, Point) != Points.end();
        if (!IsDrawn && Context.Mesh.IsActive(Point.ElementIndex()))
            Points.push_back(Point);
    }
    for (const TStressPoint& Point : Points)
        Drawer.DrawStressPoint(Point);
}

void TVisualizationModel3D::DrawModelStructures(const TPlotContext& Context)
{
    const TScopedTimer Timer(QStringLiteral("DrawStructures"));
    DrawStructures(Context);
    if (ShowsLoads(Context.DataModel.CallType))
        DrawStructureConnections(Context);
    DrawLineStructuresOfType(Context, fsWell);
    DrawLineStructuresOfType(Context, fsDrain);
    DrawAreaStructuresOfType(Context, fsSurfaceDrain);
}

void TVisualizationModel3D::DrawClusterBorders(const TPlotContext& Context)
{
    DrawClusterBorders3D(Context);
}

// ---- The layers above the model ----

void TVisualizationModel3D::DrawCrossSections(const TPlotContext& Context)
{
    DrawOpenCuts(Context);
}

// An explosion puts a node on a cluster border in several places.
void TVisualizationModel3D::DrawSelectedNodes(const TPlotContext& Context)
{
    const std::vector<TSelectedNode> Selected = SelectedNodes(Context);
    // Without an explosion a node has one position and the base class is enough. An empty
    // selection leaves early too, which saves building the surface nodes.
    if (!Context.DisplayManager.DoExplode() || Selected.empty()) {
        TVisualizationBase::DrawSelectedNodes(Context);
        return;
    }
    // Built again because the nodes in DrawPoints are local to that call.
    const TSurfaceNodes Nodes(Context, OuterFaces(Context));
    const TColor Color = Context.Color(clSelectedObjects);
    for (const TSelectedNode& Node : Selected) {
        // A surface node is marked once per cluster, at the place where that cluster has moved to.
        // A node inside the soil has no entry and is marked once, without element or normal.
        if (const TNodeData* Data = Nodes.Find(Node.Node))
            for (const auto& [Element, Normal] : Data->SoilNodeNormalList)
                DrawSelectedNode(Context, Node, layerSelection, Color, Element, &Normal);
        else
            DrawSelectedNode(Context, Node, layerSelection, Color);
    }
}

void TVisualizationModel3D::DrawSelectedSoilElement(const TPlotContext& Context, const TSoilElem& Element,
                                                    TPlotRecLayer Layer, TColor Color)
{
    if (!Context.IsElementShown(Element.Index()))
        return;
    const TElementTraits& Type = Element.Type();
    // Side numbers start at FirstSide, not at zero: with a FirstSide of 1 and a SideCount of 4 the
    // loop visits 1 to 4. The rules are those of OuterFaces, so sides hidden against a neighbour
    // are not marked.
    for (int Side = Type.FirstSide; Side < Type.FirstSide + Type.SideCount; ++Side)
        if (IsOuterFace(Context, {Element.Index(), Side}, OuterFaceRulesOf(Context.DisplayManager)))
            DrawSelectedSoilElementSide(Context, {Element.Index(), Side}, Layer, Color);
}

void TVisualizationModel3D::DrawSelectedSoilElementSide(const TPlotContext& Context,
                                                        const TSoilElemSide& Face, TPlotRecLayer Layer,
                                                        TColor Color)
{
    if (!Context.Shows(gfMaterials))
        return;
    // The drawer gets no faces, as it is needed only for Place, which yields the shape of the side
    // and the positions of its nodes. Using it keeps the highlight on the face as drawn.
    const auto [Shape, At] = TSoilFaceDrawer(Context, {}, {}).Place(Face);
    for (const TFaceNodes& Corners : Shape->Faces)
        Context.PlotData.AddSelectedTriangle(At[Corners[0]], At[Corners[1]], At[Corners[2]], false, false,
                                             Layer, Color);
}
