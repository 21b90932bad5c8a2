#include "tools/measure/DistanceTool.h"

#include "core/text/Translate.h"
#include "documents/VisualizationData.h"
#include "project/OutputProjectManager.h"
#include "tools/PickedPlace.h"
#include "tools/ToolOverlay.h"
#include "tools/measure/DistanceInfo.h"
#include "windows/InformationTitle.h"
#include "windows/MDIViewBase.h"

namespace {

// A node, or a stress point of active soil or of a structure.
bool CanBeMeasured(const TDataModel& Model, const T3DElemSide& Item)
{
    return Item.Side == esNode || (Item.Side == esStressPoint &&
                                   (Model.GetStressPoint(Item.Elem) ||
                                    TStructureStressPoint::Find(Model.Mesh, Model.Structures, Item.Elem)));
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
    FDistancePoint1.reset();
    DoCameraChanged();
}

void TManipulatorDistanceMes::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    const TPickedPlace Place =
        Button == mmbLeft ? TPickedPlace::At(Document(), Mouse.Position) : TPickedPlace();
    if (!Place.Material || !CanBeMeasured(Document().DataModel(), Place.Material->ElemSide)) {
        TManipulatorPanRotate::MouseDown(Button, Mouse);
        return;
    }
    TManipulatorPanRotate::MouseDown(mmbNone, Mouse);
    if (const auto First = std::exchange(FDistancePoint1, {})) {
        InvalidateOverlay();
        const TKeepViewsOpen KeepOpen; // loading handles events
        ShowMeasurement(*First, Place.Material->ElemSide);
        DoFinished();
    } else {
        FDistancePoint1 = Place.Material->ElemSide;
        FWorldStartPoint = FMousePoint = *Place.Drawn;
    }
}

void TManipulatorDistanceMes::MouseMove(const TMouseState& Mouse)
{
    TManipulatorPanRotate::MouseMove(Mouse);
    if (!FDistancePoint1 || FMouseButton != mmbNone)
        return; // nothing is picked while the camera moves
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
    DoFinished();
}

void TManipulatorDistanceMes::Paint()
{
    if (FDistancePoint1)
        AddToolPipe(Document().PlotData(), FWorldStartPoint, FMousePoint,
                    ToTColor(Document().ProjectManager().ColorManager().Color(clDistanceMeasurement)));
}

void TManipulatorDistanceMes::ShowMeasurement(const T3DElemSide& Point1, const T3DElemSide& Point2)
{
    TOutputProjectManager& Project = Document().ProjectManager();
    const TDataModel& Model = Project.DataModel();
    TWantedResults Wanted(Project);
    const bool ShowsResults =
        (Model.CallType == catCalculationResults || Model.CallType == catPreviewIntermediateResults) &&
        Wanted.Set({ctUtot});
    const auto DistPointOf = [&](const T3DElemSide& Item) {
        return FillDistPoint(Project.ResultData(), Item.Side == esNode ? nspNode : nspStressPoint, Item.Elem);
    };
    auto Root = TDistanceMeasurementsInfoBuilder::Build(Model.GenInfo, Project.PrintContext(),
                                                        DistPointOf(Point1), DistPointOf(Point2),
                                                        {.ShowResults = ShowsResults,
                                                         .UpdatedMesh = Model.CalcInfo.UpdatedMesh,
                                                         .ModelSize = Model.Mesh.Bounds().Diagonal(),
                                                         .Step = Project.GetPhaseStepDescription()});
    NewInformationTree(&FOwner, Project, std::move(Root))->show();
}
