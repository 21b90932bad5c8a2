#include "tableviews/ProjectTables.h"

#include "core/text/Translate.h"
#include "materials/MaterialClient.h"
#include "matviews/windows/OutputMaterials.h"
#include "matviews/windows/OutputMultiMaterials.h"
#include "project/OutputProjectManager.h"

TProjectTables::TProjectTables(QWidget& OwnerForm, TOutputProjectManager& ProjectManager)
    : FOwnerForm(OwnerForm), FProjectManager(ProjectManager), FCommands(OwnerForm)
{
}

void TProjectTables::FillModelMenus(QMenu& ParentMenu)
{
    const auto AddMaterials = [&](const QString& Name, const QString& Text, TMaterialWindowKind Kind) {
        FCommands.Add(ParentMenu, {.Name = Name, .Text = Text, .Icon = "result-table", .Run = [this, Kind] {
                                       ShowMaterialInformation(FProjectManager, Kind, &FOwnerForm);
                                   }});
    };
    AddMaterials("mnuMaterialsAllCases", TranslateText("Material information (all load cases)"),
                 TMaterialWindowKind::OneSet);
    AddMaterials("mnuMaterialsCurrentCase", TranslateText("Material information (current load case)"),
                 TMaterialWindowKind::SideBySide);
}

void ShowMaterialInformation(TOutputProjectManager& Project, TMaterialWindowKind Kind, QWidget* Owner)
{
    TDataModel& Model = Project.DataModel();
    // Another project may have been loaded since.
    TMaterialClient& Client = GetMaterialClient();
    Client.SetIs3D(Model.GenInfo.Is3D);
    Client.VerticalAxis = Model.GenInfo.IsYUP ? caYAxis : caZAxis;
    Client.AllowFlow = Client.AllowFlowLinearUserDefined = Project.ProjectDir().Is2D();
    const TMaterialWindowOptions Options{.ProjectUnits = Model.GenInfo.StorageUnits,
                                         .PageSetup = Project.PrintContext().TablePageSetup(
                                             {.Output = TranslateText("Materials"), .ShowStep = false}),
                                         .PrintTitle = Project.PrintContext().Description};
    if (Kind == TMaterialWindowKind::OneSet)
        (new TfrmOutputMaterials(*Model.Materials, Options, Owner))->show();
    else
        (new TfrmOutputMultiMaterials(*Model.Materials, Options, Owner))->show();
}
