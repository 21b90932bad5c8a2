#pragma once

#include "selftest/TestRun.h"

#include <QDialog>
#include <QElapsedTimer>

#include <map>

class QCheckBox;
class QLabel;
class QPlainTextEdit;
class QProgressBar;
class QTreeWidget;
class QTreeWidgetItem;

// Shows a tree of tests, runs the checked ones, and shows result, time and message of each.
class TTestRunnerForm : public QDialog, private TTestListener
{
    Q_OBJECT
public:
    // The suite must outlive the window.
    TTestRunnerForm(QWidget* Parent, const TTestSuite& Suite);

    void done(int Result) override;

private:
    // In ascending order of importance: a suite shows the last that any of its tests has.
    enum class TOutcome { NotRun, Passed, Failed, Error };

    QTreeWidgetItem* CreateItem(const TTestSuite& Suite);
    void Run();
    void Record(const TSelfTest& Test, TOutcome Outcome, const QString& Message = {},
                const QString& Details = {});
    void ShowOutcome(QTreeWidgetItem& Item, TOutcome Outcome);
    void ShowSummary();
    void ShowDetails();
    int Count(TOutcome Outcome) const;
    int ProblemCount() const { return Count(TOutcome::Failed) + Count(TOutcome::Error); }

    void TestingStarts() override;
    bool ShouldRunTest(const TSelfTest& Test) override;
    void StartTest(const TSelfTest& Test) override;
    void AddSuccess(const TSelfTest& Test) override;
    void AddFailure(const TTestFailure& Failure) override;
    void AddError(const TTestFailure& Error) override;
    void EndTest(const TSelfTest& Test) override;

    const TTestSuite& FSuite;
    std::map<const TSelfTest*, QTreeWidgetItem*> FItems;
    QElapsedTimer FTime; // of the running test
    bool FIsRunning = false;
    QTreeWidget* FTree;
    QPlainTextEdit* FDetails;
    QProgressBar* FProgress;
    QLabel* FSummary;
    QCheckBox* FBreakOnFailures;
};
