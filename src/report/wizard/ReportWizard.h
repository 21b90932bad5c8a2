#pragma once

#include "report/ReportGenerator.h"
#include "report/ReportRun.h"

#include <QDialog>

#include <array>

class QCheckBox;
class QLabel;
class QLineEdit;
class QListWidget;
class QProgressBar;
class QRadioButton;
class QStackedWidget;
class TFrameSelectSteps;
class TOutputViewList;
class TReportTreePage;

// The wizard that composes a report page by page, and writes it. It closes when a report is complete; after a
// cancellation or a failure it stays open. ReportWizardPages.cpp lays out its pages.
class TfrmReportGen : public QDialog
{
    Q_OBJECT
public:
    // Runs the wizard for a project. Its open views are offered among the stored ones.
    static void Execute(TOutputViewList& Views, QWidget* Owner);

    // Without a generator program, only separate files can be written.
    TfrmReportGen(QWidget* Owner, TOutputProjectManager& ProjectManager,
                  QString ReportGenApplication = FindReportGenerator());

    // During a run, closing the window only cancels the run.
    void done(int Result) override;

private:
    enum TPage { tsSetup, tsPhases, tsInput, tsModel, tsStructures, tsSavedViews, tsCurves, tsExport };

    QWidget* CreateSetupPage();
    QWidget* CreatePhasesPage();
    void CreateTreePages();
    QWidget* CreateSavedViewsPage();
    QWidget* CreateCurvesPage();
    QWidget* CreateExportPage();
    void SelectDirectory();

    // --- Navigation
    TPage Page() const;
    // The nearest page in this direction (1 or -1) that has something to choose.
    TPage NeighborPage(int Direction) const;
    void ShowPage(TPage Target);
    void Next();
    [[nodiscard]] bool CreateReportDirectory(bool IsTest);
    // Whether to go on.
    [[nodiscard]] bool SettleEarlierReport();
    void ApplyToNodes();
    // Those of the last time, while the project is open.
    void RecallChoices();
    void KeepChoices() const;
    void CountReport();

    // --- The run
    void Run();
    // Returns whether the report is complete.
    [[nodiscard]] bool Write(TReportResultData& Report);
    void SetRunning(bool Value);
    void ShowProgress();

    TOutputProjectManager& FProjectManager;
    const QString FReportGenApplication;
    const std::unique_ptr<TRootReportBuilderNode> FRootNode;
    QString FReplacedReport; // the folder whose earlier report the user gives up
    std::vector<int> FSelectedSteps;
    TReportProgress FTotals, FToGo;
    bool FRunningExport = false;

    QStackedWidget* FPages;
    QLineEdit* FDirectory;
    QRadioButton* FDocumentMode;
    TFrameSelectSteps* FFrameSelectSteps;
    std::array<TReportTreePage*, 3> FTreePages;
    QListWidget *FViews, *FCurves;
    QCheckBox* FCurveTables;
    QLabel *FNrPhases, *FNrRows, *FNrImages, *FRowsToGo, *FImagesToGo;
    QWidget* FProgressPanel;
    QProgressBar* FProgress;
    QPushButton *FPrevious, *FNext, *FClose;
};
