/*
 * Builds a dialog around a tree with one item per suite and test, and is itself the listener of
 * the runs it starts. Run passes the form to RunTests; TestingStarts clears old results,
 * ShouldRunTest filters, StartTest starts the clock, and an Add method hands the result to Record,
 * which writes it to the test's item and the suites above. Counts, suite totals and details are
 * read back from that item data. Tests run on the window's own thread, so EndTest lets it repaint
 * between them.
 */
#include "selftest/TestRunnerForm.h"

#include "core/text/LocalNumber.h"
#include "core/text/Translate.h"
#include "widgets/FormPosition.h"
#include "widgets/PushButtons.h"

#include <QApplication>
#include <QCheckBox>
#include <QHeaderView>
#include <QLabel>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QScopedValueRollback>
#include <QSplitter>
#include <QTreeWidget>

namespace {

enum TColumn { colTest, colResult, colTime, colMessage };
// All three are stored in colTest, whichever column shows the value. An item without them reads as
// 0, which is TOutcome::NotRun and no time.
enum TRole { OutcomeRole = Qt::UserRole, MillisecondsRole, DetailsRole };

bool IsChecked(const QTreeWidgetItem& Item)
{
    return Item.checkState(colTest) == Qt::Checked;
}

} // namespace

TTestRunnerForm::TTestRunnerForm(QWidget* Parent, const TTestSuite& Suite)
    : QDialog(Parent), FSuite(Suite), FTree(new QTreeWidget), FDetails(new QPlainTextEdit),
      FProgress(new QProgressBar), FSummary(new QLabel),
      FBreakOnFailures(new QCheckBox(TranslateText("&Break on failures")))
{
    setWindowTitle(TranslateText("Run tests"));
    FTree->setObjectName("TestTree");
    FDetails->setObjectName("memDetails");
    FSummary->setObjectName("lblSummary");
    FBreakOnFailures->setObjectName("cbBreakOnFailures");

    FTree->setHeaderLabels({TranslateText("Test"), TranslateText("Result"), TranslateText("Time [ms]"),
                            TranslateText("Message")});
    FTree->setUniformRowHeights(true);
    FTree->addTopLevelItem(CreateItem(Suite));
    // The width is measured with all items open, so that deeply nested names count too;
    // expandToDepth then closes the lower levels again.
    FTree->expandAll();
    FTree->resizeColumnToContents(colTest);
    FTree->expandToDepth(1);
    connect(FTree, &QTreeWidget::currentItemChanged, this, &TTestRunnerForm::ShowDetails);
    FDetails->setReadOnly(true);
    FDetails->setTabChangesFocus(true);
    FProgress->setValue(0);

    auto* Splitter = new QSplitter(Qt::Vertical);
    Splitter->addWidget(FTree);
    Splitter->addWidget(FDetails);
    Splitter->setSizes({400, 100});
    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(Splitter, 1);
    Layout->addWidget(FProgress);
    auto* Buttons = new QHBoxLayout;
    Layout->addLayout(Buttons);
    Buttons->addWidget(FSummary, 1);
    Buttons->addWidget(FBreakOnFailures);
    AddPushButton(*Buttons, "btnRun", TranslateText("&Run"), [this] { Run(); })->setDefault(true);
    AddPushButton(*Buttons, "btnClose", TranslateText("&Close"), [this] { reject(); });

    ShowSummary();
    resize(860, 600);
    RestoreFormPosition(*this);
}

// Recursive. The addresses of the tests become the keys of FItems, so the suite must stay in
// place. Suites get no entry, which keeps them out of the counts.
QTreeWidgetItem* TTestRunnerForm::CreateItem(const TTestSuite& Suite)
{
    const auto NewItem = [](const QString& Name) {
        auto* Item = new QTreeWidgetItem(QStringList(Name));
        // A suite takes its check state from its children and passes a click on to them.
        Item->setFlags(Item->flags() | Qt::ItemIsAutoTristate);
        Item->setCheckState(colTest, Qt::Checked);
        Item->setTextAlignment(colTime, Qt::AlignRight | Qt::AlignVCenter);
        return Item;
    };
    QTreeWidgetItem* Item = NewItem(Suite.Name);
    for (const TSelfTest& Test : Suite.Tests)
        Item->addChild(FItems[&Test] = NewItem(Test.Name));
    for (const TTestSuite& Child : Suite.Suites)
        Item->addChild(CreateItem(Child));
    return Item;
}

// Closing is refused during a run: EndTest processes events, and RunTests still uses this form as
// a listener.
void TTestRunnerForm::done(int Result)
{
    if (FIsRunning)
        return;
    SaveFormPosition(*this);
    QDialog::done(Result);
}

// --- A run

void TTestRunnerForm::Run()
{
    const QScopedValueRollback Running(FIsRunning, true);
    TOuputTestListener Listener;
    RunTests(FSuite, std::array<TTestListener*, 2>{this, &Listener});
    // The current item can get new details while staying current, in which case no signal has
    // refreshed the box.
    ShowDetails();
}

void TTestRunnerForm::TestingStarts()
{
    for (QTreeWidgetItemIterator Item(FTree); *Item; ++Item) {
        ShowOutcome(**Item, TOutcome::NotRun);
        for (const TColumn Column : {colTime, colMessage})
            (*Item)->setText(Column, {});
        // Record adds to the stored time and takes the maximum with the stored outcome, so
        // leftovers would be carried into the new run.
        for (const TRole Role : {MillisecondsRole, DetailsRole})
            (*Item)->setData(colTest, Role, {});
    }
    const auto Checked =
        std::ranges::count_if(FItems, [](const auto& Test) { return IsChecked(*Test.second); });
    // A range of 0 to 0 would turn the bar into a busy indicator, hence at least 1.
    FProgress->setRange(0, std::max(int(Checked), 1));
    FProgress->setValue(0);
    ShowSummary();
}

// With the box checked, the first problem makes ProblemCount 1, and the tests after it are
// refused.
bool TTestRunnerForm::ShouldRunTest(const TSelfTest& Test)
{
    return IsChecked(*FItems.at(&Test)) && !(FBreakOnFailures->isChecked() && ProblemCount() > 0);
}

void TTestRunnerForm::StartTest(const TSelfTest&)
{
    FTime.start();
}

void TTestRunnerForm::AddSuccess(const TSelfTest& Test)
{
    Record(Test, TOutcome::Passed);
}

void TTestRunnerForm::AddFailure(const TTestFailure& Failure)
{
    Record(Failure.Test, TOutcome::Failed, Failure.Message);
}

void TTestRunnerForm::AddError(const TTestFailure& Error)
{
    Record(Error.Test, TOutcome::Error, Error.ExceptionName + ": " + Error.Message, Error.StackTrace);
}

void TTestRunnerForm::EndTest(const TSelfTest&)
{
    FProgress->setValue(FProgress->value() + 1);
    ShowSummary();
    // Repaints the window. Clicks and keys stay queued, so the check marks can't change here
    // halfway through a run.
    QApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}

// --- Showing the results

void TTestRunnerForm::Record(const TSelfTest& Test, TOutcome Outcome, const QString& Message,
                             const QString& Details)
{
    // Read first, so that updating the tree is not counted as test time.
    const double Milliseconds = double(FTime.nsecsElapsed()) / 1e6;
    QTreeWidgetItem* Own = FItems.at(&Test);
    // The row has one line, so line breaks become spaces; DetailsRole keeps the message as it was.
    Own->setText(colMessage, Message.simplified());
    Own->setData(colTest, DetailsRole, (Message + '\n' + Details).trimmed());
    // Climbs from the test to the root. A suite that has Failed and now gets Passed keeps Failed,
    // the greater value. Times are summed unrounded: three tests of 0.04 ms each show 0.0, their
    // suite 0.1.
    for (QTreeWidgetItem* Item = Own; Item; Item = Item->parent()) {
        ShowOutcome(*Item, std::max(Outcome, TOutcome(Item->data(colTest, OutcomeRole).toInt())));
        const double Total = Item->data(colTest, MillisecondsRole).toDouble() + Milliseconds;
        Item->setData(colTest, MillisecondsRole, Total);
        Item->setText(colTime, FormatFixed(Total, 1));
        if (Outcome != TOutcome::Passed)
            Item->setExpanded(true);
    }
    // True only for the first problem of a run. Making it current also shows its details, which
    // are already stored by now.
    if (Outcome != TOutcome::Passed && ProblemCount() == 1)
        FTree->setCurrentItem(Own, colTest, QItemSelectionModel::Clear); // a selection would hide its colour
}

void TTestRunnerForm::ShowOutcome(QTreeWidgetItem& Item, TOutcome Outcome)
{
    // Indexed by TOutcome, so the order must match the enum.
    const QString Texts[] = {{}, TranslateText("Passed"), TranslateText("Failed"), TranslateText("Error")};
    const bool IsDark = palette().color(QPalette::Base).lightness() < 128;
    const QColor Green(IsDark ? 0x66CC66 : 0x007A1F), Red(IsDark ? 0xFF6666 : 0xCC0000);
    const bool IsProblem = Outcome > TOutcome::Passed;
    Item.setData(colTest, OutcomeRole, int(Outcome));
    Item.setText(colResult, Texts[int(Outcome)]);
    Item.setForeground(colResult, IsProblem ? Red : Green);
    // An empty QVariant brings back the default colour, which removes the red of an earlier run.
    for (const TColumn Column : {colTest, colMessage})
        Item.setData(Column, Qt::ForegroundRole, IsProblem ? QVariant(QBrush(Red)) : QVariant());
}

int TTestRunnerForm::Count(TOutcome Outcome) const
{
    return int(std::ranges::count(FItems, int(Outcome), [](const auto& Test) {
        return Test.second->data(colTest, OutcomeRole).toInt();
    }));
}

// The first number includes unchecked and skipped tests, so it can exceed the sum of the others.
void TTestRunnerForm::ShowSummary()
{
    FSummary->setText(TranslateFormat("Tests: %d, passed: %d, failures: %d, errors: %d", FItems.size(),
                                      Count(TOutcome::Passed), Count(TOutcome::Failed),
                                      Count(TOutcome::Error)));
}

void TTestRunnerForm::ShowDetails()
{
    const QTreeWidgetItem* Item = FTree->currentItem();
    FDetails->setPlainText(Item ? Item->data(colTest, DetailsRole).toString() : QString());
}
