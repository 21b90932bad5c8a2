/*
 * Drives the real main window through a project and collects the texts of the dialogs that appear.
 * UseWindows opens the file, its stored views and several commands, changes the step and adds user
 * work, then closes the projects. TReader answers from a timer, because a modal dialog holds up
 * the code that opened it while its own event loop still runs timers. Settle between the actions
 * gives queued events time to be handled.
 */
#include "fuzz/damage/UsedWindows.h"

#include "app/MainWindow.h"
#include "fuzz/damage/UsedProject.h"
#include "project/views/StoredViewList.h"

#include <QLabel>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QProgressDialog>
#include <QTest>
#include <QTimer>

namespace {

// Reads and closes the dialogs that come up while it exists.
class TReader
{
public:
    TReader()
    {
        FTimer.callOnTimeout([this] { Look(); });
        FTimer.start(10);
    }
    QStringList Texts;

private:
    void Look()
    {
        QWidget* Window = QApplication::activeModalWidget();
        // A progress dialog belongs to running work and is left alone. The mark keeps a dialog
        // that is still closing from being read twice at the next tick.
        if (!Window || qobject_cast<QProgressDialog*>(Window) || Window->property("IsRead").toBool())
            return;
        Window->setProperty("IsRead", true);
        if (const auto* Box = qobject_cast<QMessageBox*>(Window))
            Texts += Box->windowTitle() + ": " + Box->text();
        else if (Window->inherits("TFrmCrashReport"))
            Texts += "EXCEPTION " + Window->findChild<QLabel*>()->text();
        if (auto* Dialog = qobject_cast<QDialog*>(Window))
            QTimer::singleShot(0, Dialog, &QDialog::reject);
        else
            Window->close();
    }

    QTimer FTimer;
};

void Settle()
{
    for (int Round = 0; Round < 4; ++Round)
        QTest::qWait(3);
}

} // namespace

QStringList UseWindows(const QString& FileName, TRandom& Random)
{
    TReader Reader;
    TKnvOutMainForm Form;
    Form.resize(720, 520);
    Form.show();
    Settle();
    Form.Opener().OpenFromArguments({FileName});
    Settle();
    if (TOpenProject* Project = Form.ActiveProject()) {
        for (const TStoredView& View : Project->Manager.StoredViewList()) {
            Form.ViewFactory().AddFromStoredView(Project->Manager, View);
            Settle();
        }
        for (const char* Command : {"mnuShowSavedViews", "mnuCurvesManager", "mnuSettings",
                                    "mnuCustomFormulas", "mnuReportGenerator", "mnuSelectPoints"})
            if (auto* Action = Form.findChild<QAction*>(Command); Action && Action->isEnabled()) {
                Action->trigger();
                Settle();
            }
        const std::vector<TStep> Steps = Project->Manager.ExistingSteps();
        if (!Steps.empty()) {
            Form.ChangeStep(Steps[Random() % Steps.size()].Step, -1);
            Settle();
        }
        // The step change may have closed the project, so the pointer is compared before it is
        // used.
        if (Form.ActiveProject() == Project && Project->Manager.HasStep())
            AddUserWork(Project->Manager, Random);
    }
    Form.CloseAllProjects();
    Settle();
    return Reader.Texts;
}
