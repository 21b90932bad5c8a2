/*
 * Finds what is drawn at a pixel, turns it into candidate curve points and puts them behind menu
 * actions. One list feeds both entries: it is first narrowed to the structure types on show if the
 * view selects points of structures, and later, for the chart, to the points that suit the
 * displayed quantity. The actions keep copies of their points and check the view again when they
 * are triggered.
 */
#include "views/window/CurvePointItems.h"

#include "builders/HitData.h"
#include "core/text/Translate.h"
#include "curves/CurvesManager.h"
#include "project/OutputProjectManager.h"
#include "tools/PickedPlace.h"
#include "views/window/FrmVisualization.h"
#include "widgets/Pictures.h"
#include "windows/ViewFactory.h"
#include "windows/ViewHost.h"

namespace {

// The curve points that the picked item can stand for.
std::vector<TNodeStressPoint> CurvePointsOf(const TDataModel& Model, const THitData& Hit)
{
    // A picked stress point stands for itself alone, so the node of the hit is not looked at.
    if (Hit.StressPoint)
        return {Hit.StressPoint};
    if (Hit.StructureStressPoint)
        return {Hit.StructureStressPoint};

    std::vector<TNodeStressPoint> Points;
    if (!Hit.Node)
        return Points;
    // One node can give several points: a soil node that two structures of suitable types use
    // gives three, the soil point first.
    if (Hit.Node.IsSoilNode())
        Points.emplace_back(Hit.Node, Hit.SoilElem);
    for (const int ID : Model.Structures.GetStructuresUsingNode(Hit.Node.Index()))
        if (const TStructure& User = *Model.Structures.Find(ID);
            CurvePointStructureTypes.Has(User.StructureType()))
            Points.emplace_back(Hit.Node, User);
    return Points;
}

bool IsOfKind(const TNodeStressPoint& Point, const TModelComponentSet& Kinds)
{
    // Soil points fail the first test, which also keeps the structure type from being asked of a
    // point that has none.
    return Point.IsStructureKind() && Kinds.Has(StructureTypeToElementType(Point.StructureType()));
}

QString CaptionOf(const TNodeStressPoint& Point)
{
    return Point.IsStructureKind() ? TranslateFormat("Node %d of %s %d", Point.ID(),
                                                     ::CaptionOf(Point.StructureType()), Point.StructureID())
                                   : TranslateFormat("Node %d of Soil", Point.ID());
}

void AddItem(TFrmVisualization& View, QMenu& Popup, const TCommand& Look,
             const std::vector<TNodeStressPoint>& Points,
             const std::function<void(const TNodeStressPoint&)>& Run)
{
    if (Points.empty())
        return;
    // Run and Point are captured by value because the action outlives this call. Readiness is
    // tested on triggering, since loading may have begun while the menu was open.
    const auto Runner = [&](const TNodeStressPoint& Point) {
        return [&View, Run, Point] {
            if (View.IsModelReady() && Point.Valid())
                Run(Point);
        };
    };
    // A lone soil node or stress point becomes a plain item. A lone structure node still gets a
    // submenu, whose caption tells which structure it belongs to.
    if (Points.size() == 1 && Points.front().NSPType() != nspStructureNode) {
        Popup.addAction(SvkIcon(Look.Icon), Look.Text, &View, Runner(Points.front()))
            ->setObjectName(Look.Name);
        return;
    }
    QMenu* Menu = Popup.addMenu(SvkIcon(Look.Icon), Look.Text);
    Menu->menuAction()->setObjectName(Look.Name);
    for (const TNodeStressPoint& Point : Points)
        Menu->addAction(CaptionOf(Point), &View, Runner(Point));
}

} // namespace

void AddCurvePointItems(TFrmVisualization& View, QMenu& Popup, const QPoint& Pixel)
{
    const TDataModel& Model = View.Document().DataModel();
    if (Model.CallType != catCalculationResults && Model.CallType != catPreviewIntermediateResults)
        return;
    const TPickedPlace Place = TPickedPlace::At(View.Document(), Pixel);
    if (!Place.Item)
        return;
    std::vector<TNodeStressPoint> Points = CurvePointsOf(Model, Place.Hit(View.Document()));
    if (View.CurvePointSelectionMode() == nsmPostCalcStructures)
        std::erase_if(Points, [&](const TNodeStressPoint& Point) {
            return !IsOfKind(Point, View.DisplayManager()->StructureTypes);
        });

    TCurvesManager& Curves = View.ProjectManager().CurvesManager();
    Popup.addSeparator();
    AddItem(
        View, Popup,
        {.Name = "mnuUseinCurves", .Text = TranslateText("Select for curves"), .Icon = "tool-curve-points"},
        Points, [&Curves](const TNodeStressPoint& Point) { Curves.NodeStressPointList().Add(Point); });

    if (!View.Host().ViewFactory().Offers(TViewKind::Chart))
        return;
    // The quantity of the deformed mesh is the total displacement.
    const TContourType Quantity = View.DisplayManager()->Quantity();
    const TResultParameter Parameter = View.DisplayManager()->Parameter;
    const bool IsSmoothed = View.DisplayManager()->IsSmoothed();
    // Narrowed only after the first entry was added, so points that cannot be charted can still be
    // selected for curves. If none remains, AddItem adds nothing.
    std::erase_if(Points, [&](const TNodeStressPoint& Point) {
        return !Curves.CanCreateChartForDisplayType(Quantity, Point.NSPType());
    });
    // Quantity, parameter and smoothing are copied, so the chart shows what was displayed when the
    // menu opened.
    AddItem(View, Popup, {.Name = "mnuCreateChart", .Text = TranslateText("Create chart"), .Icon = "curves"},
            Points, [=, &Curves](const TNodeStressPoint& Point) {
                Curves.CreateChartFromDisplaytype(Point, Quantity, Parameter, IsSmoothed);
            });
}
