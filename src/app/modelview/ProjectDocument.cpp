/*
 * Holds the camera of a model view and stores it as XML. The constructor picks the camera that
 * suits the model and fits it to the mesh; loading or cloning then replaces that start position.
 * The loaded element is kept whole, so that saving can return the parts this class does not
 * interpret.
 */
#include "app/modelview/ProjectDocument.h"

#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"

namespace {

std::unique_ptr<TPlotWorld> MakeCamera(const TGenInfo& Info)
{
    // The upward axis matters only in space, so flat models are sorted out first.
    if (!Info.Is3D)
        return std::make_unique<TPlotWorld2D>();
    if (Info.IsYUP)
        return std::make_unique<TPlotWorldGimbleLock>();
    return std::make_unique<TPlotWorldGimbleLockZTop>();
}

} // namespace

TProjectDocument::TProjectDocument(TOutputProjectManager& ProjectManager)
    : TVisualizationDataBase(ProjectManager), FPlotWorld(MakeCamera(ProjectManager.DataModel().GenInfo))
{
    UpdatePlotSettings();
    FPlotWorld->ResetZoom();
}

void TProjectDocument::UpdatePlotSettings()
{
    const TBox Bounds = ProjectManager().DataModel().Mesh.Bounds();
    FPlotWorld->SetBoundingBox(Bounds);
    FPlotWorld->SetMeshDiag(Bounds.Diagonal());
}

QString TProjectDocument::GetDescription() const
{
    return TranslateText("Materials");
}

void TProjectDocument::SaveToXML(QXmlStreamWriter& Writer) const
{
    FPlotWorld->SaveToXML(Writer);
    // The old camera element is left out because the current one has just been written; otherwise
    // each save would add another.
    for (const TXmlNode& Element : FStored.Children())
        if (!Element.IsNamed(u"PlotWorld"))
            Element.WriteTo(Writer);
}

void TProjectDocument::LoadFromXML(const TXmlNode& Root)
{
    FStored = Root;
    FPlotWorld->LoadFromXML(Root);
}

std::unique_ptr<TVisualizationDataBase> TProjectDocument::Clone() const
{
    auto Copy = CreateEmpty(ProjectManager());
    Copy->FPlotWorld->Assign(*FPlotWorld);
    Copy->FStored = FStored;
    return Copy;
}
