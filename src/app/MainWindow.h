#pragma once

#include "app/AppViewFactory.h"
#include "app/Busy.h"
#include "app/CurveWindows.h"
#include "app/ProjectManagerList.h"
#include "app/bars/ViewBars.h"
#include "app/opening/InputProgramLink.h"
#include "app/opening/ProjectOpener.h"
#include "widgets/Commands.h"
#include "windows/ViewHost.h"

#include <QMainWindow>
#include <QOffscreenSurface>

#include <map>
#include <optional>

class QSessionManager;
class TframeCustomTabs;
class TFrmOutputProjectManagerDialog;
class TRecentFilesMenu;
class TStepsBar;
class TUnitsSelector;

// The window that holds all others: the open projects, their views, and the menus and tool bars that follow
// the active view. It connects its parts and does little itself; MainWindowMenus.cpp declares its commands.
class TKnvOutMainForm : public QMainWindow, public TViewHost
{
    Q_OBJECT
public:
    explicit TKnvOutMainForm(std::span<const TViewKindRow> Kinds = ViewKinds());
    ~TKnvOutMainForm() override;

    // Opens what the command line names, and tells the input program that this one is ready.
    void HandleStartupMessage(const QStringList& Arguments);
    // "OPENPROJECT file catCalculationResults 7", "ACTIVEPROJECT.ADDMODELVIEW", "ACTIVEVIEW." with a command
    // of the view. A command that succeeds leaves Result unchanged.
    Q_INVOKABLE void HandleCommand(const QString& Command, QString& Result);

    TProjectManagerList& Projects() { return FProjects; }
    TOpenProject* ActiveProject() const; // null without a view
    TFrmMDIViewBase* ActiveView() const;
    // A project that reports to this window; it is neither initialized nor in the list yet.
    std::unique_ptr<TOpenProject> CreateProject(const TProjectRequest& Request);
    // Of the active project. Step is -1 for a phase: its last step, or its preview.
    void ChangeStep(int Step, int Phase);
    void CloseAllProjects();

    TProjectOpener& Opener() { return FOpener; }
    TInputProgramLink& InputProgram() { return FInputProgram; }
    TProblemBoxes& ProblemBoxes() { return FProblemBoxes; }

    QMainWindow& MainForm() override { return *this; }
    TViewArea& ViewArea() override { return *FViewArea; }
    TViewFactory& ViewFactory() override { return FViewFactory; }
    TOutputViewList& ViewList(const TOutputProjectManager& Project) override;
    QAction* Command(THostCommand Command) const override;

protected:
    void changeEvent(QEvent* Event) override;
    void closeEvent(QCloseEvent* Event) override;
    void dragEnterEvent(QDragEnterEvent* Event) override;
    void dropEvent(QDropEvent* Event) override;

private:
    void CreateViewArea();
    QMenu* CreateFileMenu();
    QMenu* CreateViewMenu();
    QMenu* CreateWindowMenu();
    QMenu* CreateHelpMenu();
    void CreateViewCommands();
    void CreateOutputCommands();
    void CreateCurveCommands();
    void CreateToolBars();
    void ShowProjectManager();

    // After any change of projects or views.
    void OnUpdateMainForm();
    // Another view is active, or it shows another step.
    void OnActiveFormChanged();
    // The strip with the way back to the input program.
    void SetupCustomTabs(const TOpenProject* Project);
    void UpdateMRUList(const TProjectManager& Project);
    // The user logs off, which ends the program.
    void SaveForLogOff(QSessionManager& Session);

    TProblemBoxes FProblemBoxes;
    TProjectManagerList FProjects;
    TEventLink FProjectsUpdated;
    TAppViewFactory FViewFactory;
    TProjectOpener FOpener{*this};
    TInputProgramLink FInputProgram{*this};
    TCurveWindows FCurveWindows{*this};

    TCommands FCommands{*this};
    std::map<THostCommand, QAction*> FHostCommands;
    std::unique_ptr<TMergedMenus> FMenus;
    TRecentFilesMenu* FReopen;
    TUnitsSelector* FUnitsSelector;
    QMenu* FWindowMenu = nullptr;
    TStepsBar* FStepsBar;
    std::optional<TViewBars> FViewBars;
    TframeCustomTabs* FCustomTabs;
    TViewArea* FViewArea;
    TFrmOutputProjectManagerDialog* FProjectManagerDialog = nullptr;
    std::unique_ptr<QOffscreenSurface> FCheckedSurface;
};
