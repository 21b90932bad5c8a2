#pragma once

#include "app/ProjectRequest.h"
#include "loading/projects/ProjectManager.h"
#include "storage/project/OutputCommunicator.h"
#include "widgets/Commands.h"
#include "widgets/MergedMenus.h"

#include <QMainWindow>

class TframeCustomTabs;
class TFrmMDIViewBase;
class TRecentFilesMenu;
class TStepsBar;
class TUnitsSelector;
class TViewArea;

// A project that the user works on. It closes with its last view.
struct TOpenProject
{
    std::unique_ptr<TProjectManager> Manager;
    bool ByInputProgram = false;
    QString InputLink;
    bool IgnoreMissingIntermediateResults = false; // the user has been asked
};

// The window that holds all others: the open projects, their views, and the menus and tool bars that follow
// the active view.
class TKnvOutMainForm : public QMainWindow
{
    Q_OBJECT
public:
    TKnvOutMainForm();
    ~TKnvOutMainForm() override;

    // Opens what the command line names; without a project there the user chooses.
    void HandleStartupMessage(const QStringList& Arguments);

    // Tells the user when the project can't be opened; then nothing has changed and the answer is null.
    TOpenProject* LoadProject(const TProjectRequest& Request);
    void OpenRecentFile(const QString& Entry);
    void OpenDroppedFiles(const QStringList& FileNames);
    void OpenFromInputProgram(const TIOCommunicationData& Data);
    void SelectProjectFile();
    void AddModelView(TOpenProject& Project);
    // With its views, at once: not for their own event handlers.
    void RemoveProject(const TOpenProject* Project);
    void CloseAllProjects();
    // Step is -1 in previews, which show a phase.
    void ChangeStep(int Step, int Phase);

    std::span<const std::unique_ptr<TOpenProject>> Projects() const { return FProjects; }
    TOpenProject* ActiveProject() const; // null without a view
    TFrmMDIViewBase* ActiveView() const;

protected:
    void closeEvent(QCloseEvent* Event) override;
    void dragEnterEvent(QDragEnterEvent* Event) override;
    void dropEvent(QDropEvent* Event) override;

private:
    void CreateMenus();
    void CreateViewArea();

    // After any change of projects or views.
    void OnUpdateMainForm();
    // Another view is active, or it shows another step.
    void OnActiveFormChanged();

    // The strip with the way back to the input program.
    void SetupCustomTabs(const TOpenProject* Project);
    void ReturnToInputProgram();

    void CheckIntermediateResults();
    void HandleChangeStepError(TChangeStepErrorType Error, TOpenProject& Project);
    void ChooseWorkDirectory();

    std::vector<std::unique_ptr<TOpenProject>> FProjects;
    QString FWorkDirectory;
    QString FCurrentWorkDirectory; // where the open dialog starts

    TCommands FCommands{*this};
    std::unique_ptr<TMergedMenus> FMenus;
    TRecentFilesMenu* FReopen;
    TUnitsSelector* FUnitsSelector;
    QMenu* FWindowMenu;
    TStepsBar* FStepsBar;
    TframeCustomTabs* FCustomTabs;
    TViewArea* FViews;
    std::unique_ptr<TOutputCommunicator> FCommunicator;
};
