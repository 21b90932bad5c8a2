/*
 * Opens the information windows: tables, trees and material sets. A table window starts with
 * reading the calculation info that its document needs; the document is then filled and handed to
 * the window, or dropped in favour of a warning when it has no rows. ShowInformationWindow also
 * receives a function that yields the means to open the same window again for a given project and
 * owner. The public functions mostly pick the document or builder type for the templates.
 */
#include "tableviews/InformationWindows.h"

#include "core/text/Translate.h"
#include "materials/MaterialClient.h"
#include "matviews/windows/OutputMaterials.h"
#include "matviews/windows/OutputMultiMaterials.h"
#include "project/OutputProjectManager.h"
#include "tables/info/InfoBuilders.h"
#include "tables/model/ActiveStructuresTable.h"
#include "tables/model/InputTables.h"
#include "tables/model/LoadTables.h"
#include "tables/model/StepTables.h"
#include "tableviews/ModelTableWindow.h"
#include "widgets/MessageBoxes.h"
#include "widgets/WaitCursor.h"
#include "windows/InformationTitle.h"
#include "windows/steps/SelectSteps.h"

namespace {

// The calculation info that is shown; nullopt for other windows.
template <typename TDocument> constexpr std::optional<TStepNotes> NeededNotes;
template <> constexpr std::optional NeededNotes<TTableDataStepResultsAll>(TStepNotes::All);
// The last step of each phase is enough for this table and the next, unlike the table per step.
template <> constexpr std::optional NeededNotes<TTableDataPhaseResultsAll>(TStepNotes::LastOfPhases);
template <> constexpr std::optional NeededNotes<TTableDataActiveStructures>(TStepNotes::LastOfPhases);

// Returns null if the user cancelled.
template <typename TDocument>
std::unique_ptr<TTabelDataModel> CreateTables(TOutputProjectManager& Project, QWidget* Owner)
{
    // Reading comes before the document is made, since Initialize() fills the tables. It also
    // comes before the wait cursor, because the user can still cancel here.
    if (const auto Notes = NeededNotes<TDocument>; Notes && !ReadPhaseResults(Owner, Project, *Notes))
        return nullptr;
    // It lives until the function returns and so covers both the construction and the filling.
    const TWaitCursor Wait;
    auto Document = std::make_unique<TDocument>(Project);
    Document->Initialize();
    return Document;
}

template <typename TDocument> void ShowTables(TOutputProjectManager& Project, QWidget* Owner)
{
    // Null means that the user cancelled, so nothing opens and no message follows.
    if (auto Document = CreateTables<TDocument>(Project, Owner))
        ShowInformationWindow(new TFrmModelTable(Owner, std::move(Document)),
                              [] { return ShowTables<TDocument>; });
}

// Returns false if there are none.
template <typename TDocument> bool ShowTablesWithRows(TOutputProjectManager& Project, QWidget* Owner)
{
    auto Document = CreateTables<TDocument>(Project, Owner);
    // A cancelled read counts as success. With false, ShowTablesOrWarn would claim that there is
    // nothing to show, which is not known.
    if (!Document)
        return true;
    // This is tested before a window exists, so an empty document simply ends with its unique_ptr.
    if (!Document->HasData())
        return false;
    // What is passed on is the function without the warning: if it finds no rows later, it opens
    // nothing and says nothing.
    ShowInformationWindow(new TFrmModelTable(Owner, std::move(Document)),
                          [] { return ShowTablesWithRows<TDocument>; });
    return true;
}

template <typename TDocument>
void ShowTablesOrWarn(TOutputProjectManager& Project, QWidget* Owner, const QString& Warning,
                      const QString& Caption)
{
    if (!ShowTablesWithRows<TDocument>(Project, Owner))
        ShowWarningMessage(Warning, Caption);
}

template <typename TBuilder> void ShowTree(TOutputProjectManager& Project, QWidget* Owner)
{
    using enum TInformationTitle::TSubject;
    // The project information also depends on the files, the other trees on the loaded step alone.
    // The tree is built once, at opening, and the subject tells the window what it depends on.
    constexpr auto Subject = std::is_same_v<TBuilder, TProjectInfoBuilder> ? LoadedStepAndFiles : LoadedStep;
    ShowInformationWindow(NewInformationTree(Owner, Project, TBuilder::Build(Project), Subject),
                          [] { return ShowTree<TBuilder>; });
}

} // namespace

void ShowInputNodes(TOutputProjectManager& Project, QWidget* Owner)
{
    ShowTables<TTableDataInputNodes>(Project, Owner);
}

void ShowNodeFixities(TOutputProjectManager& Project, QWidget* Owner)
{
    ShowTables<TTableDataNodeFixities>(Project, Owner);
}

void ShowClusterVolumes(TOutputProjectManager& Project, QWidget* Owner)
{
    ShowTables<TTableDataClusterVolumes>(Project, Owner);
}

void ShowPhaseResults(TOutputProjectManager& Project, QWidget* Owner)
{
    ShowTables<TTableDataPhaseResultsAll>(Project, Owner);
}

void ShowStepResults(TOutputProjectManager& Project, QWidget* Owner)
{
    ShowTables<TTableDataStepResultsAll>(Project, Owner);
}

void ShowStepInfo(TOutputProjectManager& Project, QWidget* Owner)
{
    ShowTables<TTableDataStepInfo>(Project, Owner);
}

void ShowLoadInformation(TOutputProjectManager& Project, QWidget* Owner)
{
    ShowTablesOrWarn<TTableDataLoads>(Project, Owner, TranslateText("There is no load information to show"),
                                      TranslateText("Load information"));
}

void ShowWaterLoads(TOutputProjectManager& Project, QWidget* Owner)
{
    ShowTablesOrWarn<TTableDataWaterLoads>(Project, Owner,
                                           TranslateText("There is no water load information to show"),
                                           TranslateText("Water load information"));
}

void ShowPrescribedDisplacements(TOutputProjectManager& Project, QWidget* Owner)
{
    ShowTablesOrWarn<TTableDataDisplacements>(
        Project, Owner, TranslateText("There is no prescribed displacement information to show"),
        TranslateText("Prescribed displacement information"));
}

void ShowActiveStructures(TOutputProjectManager& Project, QWidget* Owner)
{
    const QString Warning = TranslateText("There are no structures to show"),
                  Caption = TranslateText("Structures per phase");
    // Both branches use the same texts, so the user gets the same message whether the project has
    // no structures or the table turns out to have no rows.
    if (Project.DataModel().Structures.IDCount() == 0) // no need to read the steps
        ShowWarningMessage(Warning, Caption);
    else
        ShowTablesOrWarn<TTableDataActiveStructures>(Project, Owner, Warning, Caption);
}

void ShowGeneralInformation(TOutputProjectManager& Project, QWidget* Owner)
{
    ShowTree<TProjectInfoBuilder>(Project, Owner);
}

void ShowCalculationInformation(TOutputProjectManager& Project, QWidget* Owner)
{
    ShowTree<TCalcInfoBuilder>(Project, Owner);
}

void ShowVolumeInformation(TOutputProjectManager& Project, QWidget* Owner)
{
    ShowTree<TAreaVolumeInfoBuilder>(Project, Owner);
}

void ShowConnectionsInformation(TOutputProjectManager& Project, QWidget* Owner)
{
    ShowTree<TConnectionsInfoBuilder>(Project, Owner);
}

void PrepareMaterialClient(const TOutputProjectManager& Project)
{
    const TDataModel& Model = Project.DataModel();
    // The client is shared and keeps its settings between calls. That is why every setting below
    // is assigned each time and not just switched on: after a 2D project both flow flags are true,
    // and for the next project that is not 2D they must return to false.
    TMaterialClient& Client = GetMaterialClient();
    Client.SetIs3D(Model.GenInfo.Is3D);
    Client.VerticalAxis = Model.GenInfo.IsYUP ? caYAxis : caZAxis;
    Client.AllowFlow = Client.AllowFlowLinearUserDefined = Project.ProjectDir().Is2D();
}

void ShowMaterialInformation(TOutputProjectManager& Project, TMaterialWindowKind Kind, QWidget* Owner)
{
    // This has to precede the window, which lists material properties.
    PrepareMaterialClient(Project);
    TDataModel& Model = Project.DataModel();
    // The window follows the phase.
    const auto PhaseName = [&Project] {
        // The phase is looked up at each call, so a change of phase shows. A phase that is not
        // found gives an empty name.
        const TPhaseData* Phase = Project.PhaseList().GetPhase(Project.Phase());
        return Phase ? Phase->Description() : QString();
    };
    // The window uses this after the function has returned, so PhaseName is captured by value.
    // Project is captured by reference and has to outlive the window.
    const auto SetUpPage = [&Project, PhaseName](TPrintJob& Job) {
        QStringList Output{TranslateText("Materials"), PhaseName()};
        // Without a phase name the output is "Materials" and not "Materials, " with a loose comma.
        // With a phase called "Excavation" it is "Materials, Excavation".
        Output.removeAll(QString());
        return Project.PrintContext().TablePageSetup({.Output = Output.join(", "), .ShowStep = false})(Job);
    };
    const TMaterialWindowOptions Options{.ProjectUnits = Model.GenInfo.StorageUnits,
                                         .PageSetup = SetUpPage,
                                         .ProjectName = [&Project] { return Project.Caption(); },
                                         .PhaseName = PhaseName,
                                         .OnRenamed = &Project.OnTitlesOutdated};
    TMaterialSetsWindow* Window = nullptr;
    if (Kind == TMaterialWindowKind::OneSet)
        Window = new TfrmOutputMaterials(*Model.Materials, Options, Owner);
    else
        Window = new TfrmOutputMultiMaterials(*Model.Materials, Options, Owner);
    // The outer function reads the choice when it is called, not now, so it gets what the user has
    // selected by then. The inner one holds a copy and no longer needs Window.
    ShowInformationWindow(Window, [Window, Kind] {
        return [Kind, Choice = Window->Choice()](TOutputProjectManager& Other, QWidget* NewOwner) {
            ShowMaterialInformation(Other, Kind, NewOwner);
            // Qt appends a new child at the end of its parent's list, so the last direct child of
            // this type is the window that the previous line opened.
            NewOwner->findChildren<TMaterialSetsWindow*>(Qt::FindDirectChildrenOnly).back()->Choose(Choice);
        };
    });
}
