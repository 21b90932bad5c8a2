/*
 * Two clicks on nodes or stress points are turned into an information window about the distance
 * between them. A press is resolved to a picked place and then to a point of the model; the first
 * point waits in FDistancePoint1 and starts the rubber band, the second takes it out again, opens
 * the window and finishes the tool. The window gets a callback that keeps both points as XML, so
 * that the same measurement can be looked up in a project handed over later. A press without a
 * usable point goes to the camera tool of the base class.
 */
#include "tools/measure/DistanceTool.h"

#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "documents/VisualizationData.h"
#include "model/LostPlaces.h"
#include "project/OutputProjectManager.h"
#include "storage/project/XmlListFile.h"
#include "tools/PickedPlace.h"
#include "tools/ToolOverlay.h"
#include "tools/measure/DistanceInfo.h"
#include "widgets/MessageBoxes.h"
#include "windows/InformationTitle.h"
#include "windows/MDIViewBase.h"

namespace {

// Not valid for other items, and for a stress point of inactive soil.
TNodeStressPoint PointOf(const TDataModel& Model, const T3DElemSide& Item)
{
    if (Item.Side == esNode)
        return Model.Mesh.Node(Model.Mesh.FindNode(Item.Elem));
    if (Item.Side != esStressPoint)
        return {};
    // Soil is asked first; the structures are searched only if it has no stress point under this
    // number.
    if (const TStressPoint InSoil = Model.GetStressPoint(Item.Elem))
        return InSoil;
    return TStructureStressPoint::Find(Model.Mesh, Model.Structures, Item.Elem);
}

TDistPoint DistPointOf(const TResultData& Results, const TNodeStressPoint& Point)
{
    // A stress point of a structure is identified by its GlobalID, any other point by its own ID.
    const TStructureStressPoint& OfStructure = Point.StructureStressPoint();
    return FillDistPoint(Results, Point.IsNodeKind() ? nspNode : nspStressPoint,
                         OfStructure ? OfStructure.GlobalID() : Point.ID());
}

void ShowDistance(TOutputProjectManager& Project, QWidget* Owner, const TNodeStressPoint& Point1,
                  const TNodeStressPoint& Point2)
{
    const TDataModel& Model = Project.DataModel();
    // This precedes building the tree, because DistPointOf reads the result data. The call type is
    // tested first, so ctUtot is requested only in a view of results; if either test fails, the
    // tree is limited to the undeformed values.
    TWantedResults Wanted(Project);
    const bool ShowsResults =
        (Model.CallType == catCalculationResults || Model.CallType == catPreviewIntermediateResults) &&
        Wanted.Set({ctUtot});
    auto Root = TDistanceMeasurementsInfoBuilder::Build(Model.GenInfo, Project.PrintContext(),
                                                        DistPointOf(Project.ResultData(), Point1),
                                                        DistPointOf(Project.ResultData(), Point2),
                                                        {.ShowResults = ShowsResults,
                                                         .UpdatedMesh = Model.CalcInfo.UpdatedMesh,
                                                         .ModelSize = Model.Mesh.Bounds().Diagonal(),
                                                         .Step = Project.GetPhaseStepDescription()});
    // The outer callback still uses this project and copies of the points. The inner one that it
    // returns captures nothing but the two XML texts, so it depends neither on this project nor on
    // its mesh.
    ShowInformationWindow(NewInformationTree(Owner, Project, std::move(Root)), [&Project, Point1, Point2] {
        const TModelPlaces Places = Project.Places();
        return [Xml1 = Point1.ToXmlItem(Places),
                Xml2 = Point2.ToXmlItem(Places)](TOutputProjectManager& Other, QWidget* NewOwner) {
            const TModelPlaces Places = Other.Places();
            const auto Find = [&](const QByteArray& Xml) {
                TNodeStressPoint Point;
                // The text passes through WithLengthsIn with the unit of length of Other before it
                // is parsed, since the two projects can differ in unit.
                Point.LoadFromXML(TXmlNode::Parse(WithLengthsIn(Places.UnitOfLength(), Xml)), Places);
                return Point;
            };
            // Both points are looked up before either is tested, so the count of lost places in
            // the message can cover both.
            if (const TNodeStressPoint Now1 = Find(Xml1), Now2 = Find(Xml2); Now1.Valid() && Now2.Valid())
                ShowDistance(Other, NewOwner, Now1, Now2);
            else
                ShowInfoMessage(LostPlacesMessage(Places.LostCount()), TranslateText("Distance measurement"));
        };
    });
}

} // namespace

TManipulatorDistanceMes::TManipulatorDistanceMes(TVisualizationData& VisualizationData, QWidget& Owner)
    : TManipulatorPanRotate(VisualizationData), FOwner(Owner)
{
}

QString TManipulatorDistanceMes::HintDescription() const
{
    return TranslateText("Distance measurement");
}

void TManipulatorDistanceMes::Activate()
{
    TManipulatorPanRotate::Activate();
    SetCursor(IconName());
}

void TManipulatorDistanceMes::DeActivate()
{
    TManipulatorPanRotate::DeActivate();
    // Drops a measurement of which only the first point was clicked. The redraw comes after it, so
    // that Paint no longer adds the rubber band.
    FDistancePoint1.reset();
    DoCameraChanged();
}

void TManipulatorDistanceMes::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    // Any button but the left one yields an empty place, hence an invalid point, and so ends up in
    // the camera branch below.
    const TPickedPlace Place =
        Button == mmbLeft ? TPickedPlace::At(Document(), Mouse.Position) : TPickedPlace();
    const TNodeStressPoint Point =
        Place.Material ? PointOf(Document().DataModel(), Place.Material->ElemSide) : TNodeStressPoint();
    if (!Point.Valid()) {
        TManipulatorPanRotate::MouseDown(Button, Mouse);
        return;
    }
    // The base class still sees the press, but with no button, so a click on a point starts no
    // camera move.
    TManipulatorPanRotate::MouseDown(mmbNone, Mouse);
    // The first point is moved out of the field before the window is made. Mouse moves and paints
    // that arrive during loading then find no measurement in progress, and a further press would
    // start a new one.
    if (const auto First = std::exchange(FDistancePoint1, {})) {
        InvalidateOverlay();
        const TKeepViewsOpen KeepOpen; // loading handles events
        ShowDistance(Document().ProjectManager(), &FOwner, *First, Point);
        DoFinished();
    } else {
        FDistancePoint1 = Point;
        // Both ends start at the clicked place, so the band has no length until the mouse moves.
        // Drawn must be set here, as it is for a place that gave a valid point.
        FWorldStartPoint = FMousePoint = *Place.Drawn;
    }
}

void TManipulatorDistanceMes::MouseMove(const TMouseState& Mouse)
{
    TManipulatorPanRotate::MouseMove(Mouse);
    if (!FDistancePoint1 || FMouseButton != mmbNone)
        return; // nothing is picked while the camera moves
    // Where nothing is under the mouse, the band keeps its last end.
    FMousePoint = TPickedPlace::At(Document(), Mouse.Position).Drawn.value_or(FMousePoint);
    DoCameraChanged();
}

void TManipulatorDistanceMes::MouseUp(const TMouseState& Mouse)
{
    TManipulatorPanRotate::MouseUp(Mouse);
    SetCursor(IconName());
}

void TManipulatorDistanceMes::MouseDoubleClick(TManMouseButton, const TMouseState&)
{
    // Finishes the tool whether or not a first point is waiting.
    DoFinished();
}

void TManipulatorDistanceMes::Paint()
{
    if (FDistancePoint1)
        AddToolPipe(Document().PlotData(), FWorldStartPoint, FMousePoint,
                    ToTColor(Document().ProjectManager().ColorManager().Color(clDistanceMeasurement)));
}
