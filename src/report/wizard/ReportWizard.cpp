/*
 * Runs the report generator as a wizard: its pages gather the folder, the steps and the nodes to
 * write, and the last page counts the result and exports it. Execute prepares the project and
 * opens the dialog; Next leads through the pages and finally calls Run, which connects the
 * report's callbacks to the window and leaves the writing to Write. The report is written in the
 * thread of the window, so events are handled in between, and a cancellation travels as a flag in
 * FRootNode that the writer asks for.
 */
#include "report/wizard/ReportWizard.h"

#include "core/text/Translate.h"
#include "platform/Deletion.h"
#include "project/OutputProjectManager.h"
#include "project/views/StoredViewList.h"
#include "report/ReportBuilderBuilder.h"
#include "report/ReportFolder.h"
#include "report/wizard/ReportDialogs.h"
#include "widgets/FormPosition.h"
#include "widgets/MessageBoxes.h"
#include "widgets/Pictures.h"
#include "widgets/PushButtons.h"
#include "widgets/WaitCursor.h"
#include "windows/OutputViewList.h"
#include "windows/steps/SelectSteps.h"
#include "windows/storedviews/ViewStorer.h"

#include <QApplication>
#include <QDir>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QProgressBar>
#include <QRadioButton>
#include <QScopeGuard>
#include <QStackedWidget>

namespace {

constexpr int MaxLinesInBox = 14;

QString Title()
{
    return TranslateText("Report generator");
}

QString DirectoryError()
{
    return TranslateText(
        "Output was not able to create the report directory. Perhaps an invalid path was specified?");
}

// Returns the reason if Work throws; empty otherwise.
QString FailureOf(const std::function<void()>& Work)
{
    // bad_alloc derives from std::exception and so has to be caught first. An error without text
    // gets one, because an empty result stands for success.
    try {
        Work();
        return {};
    } catch (const std::bad_alloc&) {
        return TranslateText("Not enough memory for this report.");
    } catch (const std::exception& Error) {
        return *Error.what() ? QString::fromUtf8(Error.what()) : TranslateText("Error");
    }
}

void ShowOutcome(const TReportResultData& Report, bool IsComplete, bool IsDocument)
{
    QStringList Problems = Report.Problems;
    Problems.removeDuplicates();
    // Chosen before the notes below join the list: chapters without results and the folder of a
    // complete report are no reason for a warning.
    const auto Show = Problems.isEmpty() ? ShowInfoMessage : ShowWarningMessage;
    if (IsComplete && Report.ChaptersWithoutResults > 0)
        Problems += TranslateFormat("Images and tables left out because their phase has no such results: %d",
                                    Report.ChaptersWithoutResults);
    if (IsComplete) {
        const QString Folder = QDir::toNativeSeparators(Report.ReportDirectory());
        Problems.prepend(
            IsDocument ? TranslateFormat("The document is being made. It will be in the folder %s", Folder)
                       : TranslateFormat("The report is complete. It is in the folder %s", Folder));
    }
    // With 15 lines or more, the dialog that scrolls takes over. A stopped run without problems
    // has no line and shows nothing.
    if (Problems.size() > MaxLinesInBox)
        TReportOutcomeDialog(Problems.join('\n'), TopAppWindow()).exec();
    else if (!Problems.isEmpty())
        Show(Problems.join('\n'), Title());
}

} // namespace

void TfrmReportGen::Execute(TOutputViewList& Views, QWidget* Owner)
{
    const TKeepViewsOpen KeepOpen;
    TOutputProjectManager& Project = Views.ProjectManager();
    if (!ReadPhaseResults(Owner, Project, TStepNotes::LastOfPhases)) // they decide what the report can have
        return;
    TViewStorer::FollowFile(Project);
    // In place before the loop saves the views, so that temporary ones are removed however the
    // method ends.
    const auto RemoveViews = qScopeGuard([&] { Project.StoredViewList().RemoveTemporaryViews(); });
    for (TFrmMDIViewBase* View : Views.Views())
        View->SaveView(true);
    TfrmReportGen(Owner, Project).exec();
}

TfrmReportGen::TfrmReportGen(QWidget* Owner, TOutputProjectManager& ProjectManager,
                             QString ReportGenApplication)
    : QDialog(Owner), FProjectManager(ProjectManager), FReportGenApplication(std::move(ReportGenApplication)),
      FRootNode(TReportBuilderBuilder::Build(ProjectManager)), FPages(new QStackedWidget)
{
    // The pages must be added in the order of TPage, because Page() converts the index of the
    // stack and ShowPage uses the page as an index.
    FPages->addWidget(CreateSetupPage());
    FPages->addWidget(CreatePhasesPage());
    CreateTreePages();
    FPages->addWidget(CreateSavedViewsPage());
    FPages->addWidget(CreateCurvesPage());
    FPages->addWidget(CreateExportPage());

    auto* Buttons = new QHBoxLayout;
    Buttons->addStretch();
    FPrevious = AddPushButton(*Buttons, "btnPrevious", TranslateText("&Previous"),
                              [this] { ShowPage(NeighborPage(-1)); });
    FPrevious->setIcon(SvkIcon("page-previous"));
    FNext = AddPushButton(*Buttons, "btnNext", {}, [this] { Next(); });
    Buttons->addSpacing(fontMetrics().height());
    FClose = AddPushButton(*Buttons, "btnCancel", TranslateText("Close"), [this] { reject(); });

    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(FPages, 1);
    Layout->addLayout(Buttons);
    FNext->setDefault(true);
    SetStartSize(*this, 125, 36);
    RestoreFormPosition(*this);
    RecallChoices();
    ShowPage(tsSetup);
}

void TfrmReportGen::done(int Result)
{
    // accept(), reject() and the close button of the window end here. During a run they just set
    // the cancel flag; the dialog stays, because Run still works with its members.
    if (FRunningExport)
        return FRootNode->SetCancel(true);
    KeepChoices();
    SaveFormPosition(*this);
    QDialog::done(Result);
}

// --- Navigation

TfrmReportGen::TPage TfrmReportGen::Page() const
{
    return TPage(FPages->currentIndex());
}

TfrmReportGen::TPage TfrmReportGen::NeighborPage(int Direction) const
{
    // Skips the pages of absent branches. With neither saved views nor charts, Next on Structures
    // leads to Results, and Previous leads back. The search stays in range because Previous is
    // disabled on the first page and the last one exports.
    int Target = Page() + Direction;
    while ((Target == tsSavedViews && !FRootNode->SavedViewsRoot) ||
           (Target == tsCurves && !FRootNode->CurvesRoot))
        Target += Direction;
    return TPage(Target);
}

void TfrmReportGen::ShowPage(TPage Target)
{
    const bool IsLast = Target == tsExport;
    // Comes before the button is enabled, as the totals decide whether there is anything to
    // export.
    if (IsLast)
        CountReport();
    FPrevious->setEnabled(Target != tsSetup);
    FNext->setText(IsLast ? TranslateText("&Export") : TranslateText("&Next"));
    FNext->setIcon(SvkIcon(IsLast ? "export" : "page-next"));
    FNext->setLayoutDirection(IsLast ? Qt::LeftToRight : Qt::RightToLeft); // the side of the icon
    FNext->setEnabled(!IsLast || !FTotals.IsEmpty());
    FPages->setCurrentIndex(Target);

    const QString Titles[] = {
        TranslateText("Setup"),  TranslateText("Phases"),     TranslateText("General information"),
        TranslateText("Model"),  TranslateText("Structures"), TranslateText("Saved views"),
        TranslateText("Charts"), TranslateText("Results")};
    // Skipped pages are counted, so the number may jump, as from [5/8] to [8/8].
    setWindowTitle(Title() + " - " + Titles[Target] +
                   QString(" [%1/%2]").arg(Target + 1).arg(FPages->count()));
}

void TfrmReportGen::Next()
{
    // Leaving Setup needs a usable folder first and then an answer about a report in it; if the
    // folder fails, the second question is not asked.
    if (Page() == tsExport) {
        if (SettleEarlierReport()) // that of a run that was stopped
            Run();
    } else if (Page() != tsSetup || (CreateReportDirectory(true) && SettleEarlierReport())) {
        ShowPage(NeighborPage(1));
    }
}

bool TfrmReportGen::CreateReportDirectory(bool IsTest)
{
    if (FDirectory->text().trimmed().isEmpty()) {
        ShowWarningMessage(TranslateText("Please specify a directory."), Title());
        FDirectory->setFocus();
        return false;
    }
    const bool IsUsable = CreateReportFolder(FDirectory->text(), IsTest);
    if (!IsUsable)
        ShowErrorMessage(DirectoryError(), Title());
    return IsUsable;
}

// Two reports in one folder would mix: old pictures beside new tables.
bool TfrmReportGen::SettleEarlierReport()
{
    const QString Folder = FDirectory->text();
    // Asked once per folder: after a replacement is agreed to, FReplacedReport equals the text
    // until another folder is entered. A document needs no answer, since its chapters go to a
    // folder made for the generator.
    if (FDocumentMode->isChecked() || Folder == FReplacedReport || FilesOfReports(Folder).isEmpty())
        return true;
    QMessageBox Question(QMessageBox::Question, Title(),
                         TranslateFormat("The folder %s holds a report already.", Folder),
                         QMessageBox::NoButton, this);
    Question.setTextFormat(Qt::PlainText);
    const auto* Replace = Question.addButton(TranslateText("&Replace it"), QMessageBox::AcceptRole);
    const auto* UseOther = Question.addButton(TranslateText("&New folder"), QMessageBox::AcceptRole);
    Question.addButton(TranslateText("Cancel"), QMessageBox::RejectRole);
    Question.exec();
    // Both choices have AcceptRole, so the button itself is compared. Escape counts as Cancel.
    if (Question.clickedButton() == Replace)
        FReplacedReport = Folder;
    else if (Question.clickedButton() == UseOther)
        FDirectory->setText(QDir::toNativeSeparators(UnusedReportFolder(Folder)));
    else
        return false;
    return true;
}

void TfrmReportGen::CountReport()
{
    // The nodes count by their own flags, so the boxes have to reach them first.
    ApplyToNodes();
    // If the counting throws, the totals stay empty and ShowPage leaves Export disabled.
    FTotals = {};
    const QString Failure = FailureOf([this] {
        const TWaitCursor Wait;
        const int StepCount = int(FSelectedSteps.size());
        FTotals = {FRootNode->GetNrRows(StepCount), FRootNode->GetNrImages(StepCount)};
    });
    FNrPhases->setText(QString::number(FSelectedSteps.size())); // without any, most chapters stay empty
    FNrRows->setText(QString::number(FTotals.RowsToGo()));
    FNrImages->setText(QString::number(FTotals.ImagesToGo()));
    if (!Failure.isEmpty())
        ShowErrorMessage(Failure, Title());
}

// --- The run

void TfrmReportGen::Run()
{
    // Constructed before the directory is created, because afterwards a new folder could not be
    // told from one that was there already. A run that is not completed removes the new ones if
    // they are empty.
    const TNewFolders NewFolders(FDirectory->text());
    if (!CreateReportDirectory(false))
        return;
    TReportResultData Report;
    Report.Steps = FSelectedSteps;
    // Handles a click on Cancel while the report is being written; false then tells the writer to
    // stop.
    Report.OnWorking = [this] {
        QApplication::processEvents();
        return !FRootNode->Cancel();
    };
    Report.OnProgress = [this](std::int64_t NrRows, std::int64_t NrImages) {
        FToGo.Advance(NrRows, NrImages);
        ShowProgress();
    };
    Report.OnConfirmOverwrite = [this](const QString& FileName) {
        TConfirmOverwriteFile Dialog(FileName, this);
        Dialog.exec();
        return TReportResultData::TOverwriteAnswer{Dialog.Action(), Dialog.ApplyToAll()};
    };

    bool IsComplete = false;
    SetRunning(true);
    const QString Failure = FailureOf([&] { IsComplete = Write(Report); });
    // Has to precede accept() below, which done() would otherwise take for a cancellation.
    // FailureOf catches what Write throws, so that this line is reached.
    SetRunning(false);
    if (!IsComplete) // perhaps before the first chapter
        NewFolders.RemoveEmpty();
    if (!Failure.isEmpty())
        ShowErrorMessage(Failure, Title());
    ShowOutcome(Report, IsComplete, FDocumentMode->isChecked());
    if (IsComplete)
        accept();
}

bool TfrmReportGen::Write(TReportResultData& Report)
{
    Report.SetReportDirectory(FDirectory->text());
    if (!FDocumentMode->isChecked()) {
        Report.SetWorkingDirectory(FDirectory->text());
        if (FReplacedReport == FDirectory->text())
            Report.ReplacedFiles = FilesOfReports(Report.ReportDirectory());
        // Declared outside the block below because the folder must last until FinishReportFolder
        // has run.
        std::optional<TTemporaryFolder> Beside; // the former report, which stays until this one is complete
        if (!Report.ReplacedFiles.isEmpty()) {
            const QString Stem = Report.ReportDirectory() + ".report-";
            // Has to precede emplace, as the new folder bears the same stem.
            TTemporaryFolder::DeleteLeftovers(Stem);
            Beside.emplace(Stem);
            if (!Beside->IsValid())
                throw EReportFile(DirectoryError());
            Report.SetWorkingDirectory(Beside->Path());
        }
        bool IsComplete = false;
        // Caught here and thrown again below, so that FinishReportFolder runs after a failure,
        // too, with IsComplete false.
        const QString Failure =
            FailureOf([&] { IsComplete = WriteReport(FProjectManager, *FRootNode, Report, rtExport); });
        FinishReportFolder(Report, IsComplete); // the next report replaces what a failed one has written
        if (!Failure.isEmpty())
            throw ESvkException(Failure);
        return IsComplete;
    }

    const auto Folder = CreateGeneratorFolder();
    if (!Folder->IsValid())
        throw EReportFile(DirectoryError());
    Report.SetWorkingDirectory(Folder->Path());
    // After a cancellation, the document has the chapters written so far.
    const bool IsComplete = WriteReport(FProjectManager, *FRootNode, Report, rtRTF);
    StartReportGenerator(FReportGenApplication, Report, FProjectManager.ProjectName(),
                         FProjectManager.ProjectData().Title);
    // Comes after the start, which may throw: the folder of a generator that did not start is not
    // kept.
    Folder->Keep();
    return IsComplete;
}

void TfrmReportGen::SetRunning(bool Value)
{
    FRunningExport = Value;
    // Cleared at both ends of a run, as a flag left over would stop the next one at once.
    FRootNode->SetCancel(false);
    FClose->setText(Value ? TranslateText("Cancel") : TranslateText("Close"));
    // ShowProgress handles events, so a click on Next could otherwise start a second run within
    // the first.
    FPrevious->setEnabled(!Value);
    FNext->setEnabled(!Value);
    FProgressPanel->setVisible(Value);
    // OnProgress counts this down from the totals that CountReport found.
    FToGo = FTotals;
    if (Value)
        ShowProgress();
}

// Handles events, so that the Cancel button works.
void TfrmReportGen::ShowProgress()
{
    FRowsToGo->setText(QString::number(FToGo.RowsToGo()));
    FImagesToGo->setText(QString::number(FToGo.ImagesToGo()));
    FProgress->setValue(FToGo.PercentDone());
    QApplication::processEvents();
}
