#include "app/AppViewFactory.h"
#include "app/modelview/ProjectWindow.h"
#include "storage/project/IOCommunicationData.h"

// One row per kind of view. A kind without a row is in no menu, and its stored views are kept but not listed.

namespace {

// The camera must know the model's bounding box by now.
void ApplyInputViewpoint(const TIOCommunicationData& Record, TPlotWorld& PlotWorld)
{
    if (const auto& Port = Record.ViewPort2D)
        PlotWorld.SetViewPort2D(Port->TopLeft, Port->BottomRight);
    if (const auto& Camera = Record.Camera3D)
        PlotWorld.Set3DCamera(Camera->CameraPos, Camera->LookAtPoint, Camera->ViewUpVector,
                              Camera->FieldOfView);
}

std::unique_ptr<TProjectDocument> CreateModelDocument(TOutputProjectManager& Project,
                                                      const TViewRequest& Request)
{
    auto Document = TProjectDocument::CreateEmpty(Project);
    if (Request.InputRecord)
        ApplyInputViewpoint(*Request.InputRecord, Document->PlotWorld());
    return Document;
}

constexpr TViewKindRow Rows[] = {
    StorableView<TProjectDocument, TProjectWindow, CreateModelDocument>(TViewKind::Model),
};

} // namespace

std::span<const TViewKindRow> ViewKinds()
{
    return Rows;
}
