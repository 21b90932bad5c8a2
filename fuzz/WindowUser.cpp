/*
 * Drives the main window from a timer. A tick of Look() serves an open popup first, then a modal
 * dialog, then perhaps an interruption of running work, and after enough quiet ticks it takes the
 * next action from FNext. Choose() puts an action into words and Do() carries them out, so a log
 * of the words can be replayed. The action's seed restarts FRandom, which decides what happens in
 * its popups and dialogs, so an action keeps its own random choices when others before it are left
 * out.
 */
#include "WindowUser.h"
#include "render/RenderSettings.h"

#include "RandomInput.h"
#include "app/MainWindow.h"
#include "catalogue/DisplayVocabulary.h"
#include "samples/OlderProjects.h"
#include "storage/quantities/ContourTypes.h"
#include "tests/app/OfferedActions.h"
#include "tests/app/ScreenCheck.h"
#include "windows/ViewArea.h"

#include <QApplication>
#include <QDirIterator>
#include <QFileDialog>
#include <QMdiSubWindow>
#include <QProgressDialog>
#include <QScopedValueRollback>
#include <QTest>

#include <cstdio>

namespace {

constexpr int QuietRounds = 5; // rebuild, layout and paint take a few
// No further project is opened at three unless no view is active, and Choose() closes a view when
// there are more than eight.
constexpr int MostProjects = 3, MostViews = 8;

// ReadActions() takes a line that starts with a number and a space for an action, so other output
// is indented or starts with a word.
void Log(const QString& Text)
{
    std::printf("%s\n", Text.toUtf8().constData());
}

// The samples, the older ones, and one that loads so slowly that the user can cancel it.
constexpr int OlderKinds = int(std::size(SampleKinds)),
              LargeProject = OlderKinds + int(std::size(OlderSamples)), ProjectCount = LargeProject + 1;

// Numbers run from 0 to ProjectCount - 1: with 5 kinds and 3 older samples, 0 to 4 would be the
// kinds, 5 to 7 the older ones and 8 the large one. A sample is written at its first use, to a
// folder named by its number, on which Recalculate() relies.
QString SampleProject(const QDir& Folder, int Number)
{
    const QString Path = Folder.filePath(QString::number(Number));
    static std::map<int, QString> Files;
    QString& File = Files[Number];
    if (!File.isEmpty())
        return File;
    if (Number == LargeProject)
        File = WriteSampleProject(Path, {.Kind = skBlock, .NodeCount = 60000, .StepCount = 4});
    else if (Number >= OlderKinds)
        File = WriteOlderSampleProject(Path, OlderSamples[Number - OlderKinds]);
    else
        File = WriteSampleProject(Path, {.Kind = SampleKinds[Number].Kind});
    return File;
}

QList<QWidget*> FloatingWindows(const QWidget& Form)
{
    QList<QWidget*> Windows;
    for (QWidget* Window : QApplication::topLevelWidgets())
        if (Window != &Form && Window->isVisible() && Window->windowType() != Qt::ToolTip &&
            Window->windowType() != Qt::Popup)
            Windows += Window;
    // Qt gives no order for the top-level windows; sorting them lets the number in a logged action
    // mean the same window in a replay.
    std::ranges::sort(Windows, {}, [](const QWidget* Window) {
        return std::pair(QString(Window->metaObject()->className()), Window->windowTitle());
    });
    return Windows;
}

// These processes of events ignore the user, so the random one must wait too.
bool IsWindowAppearing()
{
    return std::ranges::any_of(QApplication::topLevelWidgets(), [](const QWidget* Window) {
        return Window->isVisible() && Window->windowHandle() && !Window->windowHandle()->isExposed();
    });
}

} // namespace

void ReportFind(const QString& What)
{
    Log("FIND " + What.simplified());
}

TWindowUser::TWindowUser(TKnvOutMainForm& Form, const QDir& Folder) : FForm(Form), FFolder(Folder)
{
    FTimer.callOnTimeout(this, [this] { Look(); });
    qApp->installEventFilter(this);
}

void TWindowUser::Start(std::function<std::optional<TUserAction>()> Next, std::function<void()> Done)
{
    FNext = std::move(Next);
    FDone = std::move(Done);
    FTimer.start(2);
}

// --- When to act

void TWindowUser::Look()
{
    if (FIsPending || IsWindowAppearing())
        return;
    if (QWidget* Popup = QApplication::activePopupWidget()) {
        // The popup can be destroyed between this tick and the posted call, hence the guarded
        // pointer; the same holds for the dialog below.
        Later([this, Popup = QPointer(Popup)] {
            if (Popup)
                UsePopup(*Popup);
        });
    } else if (auto* Dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget())) {
        Later([this, Dialog = QPointer(Dialog)] {
            if (Dialog)
                UseDialog(*Dialog);
        });
    } else if (FDepth > 0) {
        // Counts down over the ticks of running work: from 3 it fires at the fourth tick and stays
        // at -1, so an action is interrupted at most once.
        if (FInterruptIn >= 0 && FInterruptIn-- == 0)
            Later([this] { Interrupt(); });
    } else if (++FQuietRounds >= QuietRounds) {
        FQuietRounds = 0;
        const std::optional<TUserAction> Action = FNext();
        if (!Action) {
            FTimer.stop();
            return FDone();
        }
        Log(QString("%1 %2").arg(Action->Seed).arg(Action->Text));
        FHasCancelled = false;
        // The draws after the seed must keep their order, or existing logs replay differently.
        // About a quarter of the actions get an interruption, after 0 to 11 ticks of work.
        FRandom.seed(Action->Seed);
        FInterruptIn = FRandom() % 4 ? -1 : int(FRandom() % 12);
        Later([this, Text = Action->Text] { Do(Text); });
    }
}

// Not inside the timer's event, so that the action may bring up further dialogs; and as an event, so that
// exceptions take the way that they take in the program.
void TWindowUser::Later(std::function<void()> Act)
{
    FIsPending = true;
    QTimer::singleShot(0, this, [this, Act = std::move(Act)] {
        // Cleared before the act, so that Look() can serve a dialog whose event loop runs inside
        // it. The depth tells Look() that the act still runs, and falls back even when an
        // exception leaves the act.
        FIsPending = false;
        const QScopedValueRollback Depth(FDepth, FDepth + 1);
        Act();
    });
}

bool TWindowUser::eventFilter(QObject* Object, QEvent* Event)
{
    if (Event->type() == QEvent::Show)
        if (const auto* Dialog = qobject_cast<QDialog*>(Object)) {
            // A dialog shown again, or a new one at the address of a destroyed one, starts with
            // fresh counts.
            FVisits.erase(Object);
            // After a recalculation the files may no longer fit what is open, so errors in message
            // boxes are then logged and not reported.
            if (const QString Error = ErrorIn(*Dialog); !Error.isEmpty())
                IsExpected(Error) || (FHasRecalculated && qobject_cast<const QMessageBox*>(Dialog))
                    ? Log("    says: " + Error.simplified())
                    : ReportFind("says: " + Error);
        }
    return false;
}

// --- What to do

QString TWindowUser::Choose(TRandom& Random)
{
    const auto Below = [&](int End) { return int(Random() % End); };
    const auto& Projects = FForm.Projects();
    const TOpenProject* Project = FForm.ActiveProject();
    TFrmMDIViewBase* View = FForm.ActiveView();
    // The choice after an arrangement is a look at the screen, once. It becomes a logged action of
    // its own, so a replay repeats it.
    if (std::exchange(FHasArranged, false))
        return "look";
    // The limits add up to percentages, as 12 to 17 for a step. A choice that isn't possible falls
    // through to the next ones: 55 without a floating window takes a tool action, and without
    // tools an arrangement.
    const int Kind = Below(100);
    if (!View || (Kind < 4 && Projects.Count() < MostProjects)) {
        QString Text = QString("open %1").arg(Below(ProjectCount));
        if (Below(4) == 0) // as the input program asks for it
            Text += QString(" %1 %2").arg(IdentifierOf(TCallType(Below(12)))).arg(Below(12) - 1);
        return Text;
    }
    if (Kind < 6)
        return "action mnuCloseActiveProject";
    if (Below(400) == 0)
        return "recalculate " + QFileInfo(Project->Manager.FileName()).dir().dirName();
    if (Kind < 9 || Project->Views.Count() > MostViews)
        return "action mnuCloseWindow";
    if (Kind < 12)
        return QString("view %1").arg(Below(MostViews));
    if (Kind < 18) {
        const auto Steps = Project->Manager.ExistingSteps();
        if (Steps.empty() || Below(10) == 0) {
            const TPhaseData* Phase = Project->Manager.PhaseList().GetPhase(Below(8) - 1);
            const bool IsOffered = Phase && Phase->HasPreviewData;
            return QString("step -1 %1").arg(IsOffered ? Phase->ID() : Project->Manager.Phase());
        }
        const TStep Step = Steps[Below(int(Steps.size()))];
        return QString("step %1 %2").arg(Step.Step).arg(Step.Phase);
    }
    if (Kind < 38) {
        // Repeated entries are weights: a click comes three times in eight, a drag twice.
        const char* const Gestures[] = {"click", "click", "click", "double", "drag", "drag", "wheel", "menu"};
        return QString("mouse %1 %2 %3 %4 %5 %6")
            .arg(Gestures[Below(std::size(Gestures))])
            .arg(Below(1000))
            .arg(Below(1000))
            .arg(Below(1000))
            .arg(Below(1000))
            .arg(Below(5) ? "" : OneOf(Random, {"shift", "ctrl", "alt", "right", "middle"}));
    }
    if (Kind < 46)
        return (Below(4) ? "key " : "hold ") + RandomKey(Random);
    if (Kind < 50)
        return "command " + RandomCommand(Random);
    if (Kind < 51)
        return QString("size %1 %2").arg(200 + Below(1200)).arg(150 + Below(900));
    if (Kind < 60 && !FloatingWindows(FForm).isEmpty())
        return QString("window %1").arg(Below(4));
    if (const QList<QAction*> Tools = View->ToolActions(); Kind < 68 && !Tools.isEmpty())
        return "action " + Tools[Below(int(Tools.size()))]->objectName();
    if (Kind < 73) {
        QString Text = "arrange";
        for (int Left = 6; Left > 0; --Left)
            Text += OneOf(Random, {" cascade", " tile", " maximize restore", " next", " step"});
        return Text;
    }

    // First a menu, so that the hundreds of results don't crowd out the rest.
    std::vector<TPlacedAction> Actions = OfferedActions(FForm, View);
    // A menu counts once, however many actions it holds. The draw for Help is repeated for its
    // entries until one succeeds: with four entries it gets in with 1 - (7/8)^4, about 41 percent.
    QStringList Menus;
    for (const TPlacedAction& Each : Actions)
        if (!Menus.contains(Each.Menu) && (Each.Menu != "/Help" || Below(8) == 0))
            Menus += Each.Menu;
    const QString Menu = Menus[Below(int(Menus.size()))];
    std::erase_if(Actions, [&](const TPlacedAction& Each) { return Each.Menu != Menu; });
    return "action " + Actions[Below(int(Actions.size()))].Path;
}

void TWindowUser::Do(const QString& Action)
{
    const QString Verb = Action.section(' ', 0, 0), Rest = Action.section(' ', 1);
    const QStringList Words = Rest.split(' ');
    if (Verb == "open") {
        Open(Words);
    } else if (Verb == "recalculate") {
        Recalculate(Rest.toInt());
    } else if (Verb == "action") {
        Trigger(Rest);
    } else if (Verb == "view") {
        // The number was drawn without regard to how many views exist and wraps: 7 with three
        // views means index 1, the second from the top.
        if (const auto Views = FForm.ViewArea().ViewsTopmostFirst(); !Views.empty())
            FForm.ViewArea().ActivateView(*Views[Rest.toUInt() % Views.size()]);
    } else if (Verb == "arrange") {
        Arrange(Words);
    } else if (Verb == "look") {
        if (!IsScreenRight(FForm))
            ReportFind("the screen looks otherwise after every part was painted anew.");
    } else if (Verb == "step") {
        FForm.ChangeStep(Words.value(0).toInt(), Words.value(1).toInt());
    } else if (Verb == "mouse") {
        UseMouse(Words);
    } else if (Verb == "key") {
        const QKeyCombination Key = QKeySequence(Rest)[0];
        QWindow* Window = QGuiApplication::focusWindow();
        QTest::keyClick(Window ? Window : FForm.windowHandle(), Key.key(), Key.keyboardModifiers());
    } else if (Verb == "hold") {
        const QKeyCombination Key = QKeySequence(Rest)[0];
        const QPointer<QWindow> Window = FForm.windowHandle();
        // The first press is a plain one and the others are marked as repeats, as from a key held
        // down. A modal dialog ends them early; the release follows in either case.
        for (int Press = 0; Press < 10 && !QApplication::activeModalWidget(); ++Press)
            QTest::simulateEvent(Window, true, Key.key(), Key.keyboardModifiers(), {}, Press > 0);
        QTest::simulateEvent(Window, false, Key.key(), Key.keyboardModifiers(), {}, false);
    } else if (Verb == "command") {
        QString Result;
        try {
            FForm.HandleCommand(Rest, Result);
        } catch (const ESvkException& Error) {
            Result = Error.Message(); // for whoever has sent the command
        }
        Log("    " + Result);
    } else if (Verb == "size") {
        FForm.resize(Words.value(0).toInt(), Words.value(1).toInt());
    } else if (Verb == "window") {
        UseFloatingWindow(Rest.toInt());
    }
}

void TWindowUser::Open(const QStringList& Words)
{
    std::optional<TProjectRequest> Request =
        TProjectRequest::FromFile(SampleProject(FFolder, Words.value(0).toInt()));
    if (!Request)
        return ReportFind("A sample is not recognised as a project.");
    if (Words.size() == 3) {
        Request->CallType = StrToCallType(Words[1]);
        Request->Step = Words[2].toInt();
    }
    // Failing to open is a find when nothing explains it: no requested call type and step, no
    // cancelled dialog in this action and no earlier recalculation.
    TOpenProject* Project = FForm.Opener().OpenProjectFile(*Request);
    if (Project)
        Project->Manager.RenderSettings().SetAAMode(aaNone); // it would take most of the time
    else if (Words.size() < 3 && !FHasCancelled && !FHasRecalculated)
        ReportFind("A sample does not open.");
}

// While it may be open.
void TWindowUser::Recalculate(int Number)
{
    if (Number >= OlderKinds)
        return;
    // Nothing here resets this, so later failures to open stay excused.
    FHasRecalculated = true;
    WriteSampleProject(FFolder.filePath(QString::number(Number)),
                       {.Kind = SampleKinds[Number].Kind, .StepCount = 1 + int(FRandom() % 4)});
    QStringList Steps;
    for (QDirIterator Files(FFolder.filePath(QString::number(Number)), {"*.00?"}, QDir::Files,
                            QDirIterator::Subdirectories);
         Files.hasNext();)
        Steps += Files.next();
    Steps.sort(); // so that the run repeats whatever the order of the folder
    for (const QString& Step : Steps)
        if (FRandom() % 4 == 0)
            QFile::remove(Step); // not calculated yet
}

void TWindowUser::Arrange(const QStringList& Words)
{
    TViewArea& Area = FForm.ViewArea();
    for (const QString& How : Words) {
        if (!Area.ActiveView())
            return;
        // Next brings up the lowest view, so repeating it goes round: from A, B, C it shows C,
        // then B. Maximize and restore share the last branch, which sets the state of the frame
        // around the view.
        if (How == "cascade")
            Area.CascadeViews();
        else if (How == "tile")
            Area.TileViews(Qt::Vertical);
        else if (How == "next")
            Area.ActivateView(*Area.ViewsTopmostFirst().back());
        else if (How == "step")
            FForm.Command(THostCommand::PreviousStep)->trigger();
        else
            Area.ActiveView()->parentWidget()->setWindowState(How == "maximize" ? Qt::WindowMaximized
                                                                                : Qt::WindowNoState);
        QTest::qWait(20); // it may leave something wrong that only the next arrangement shows
    }
    FHasArranged = true;
}

void TWindowUser::Trigger(const QString& Path)
{
    // A menu path is looked up first; what isn't found there, such as a plain object name, goes to
    // findChild(). In a shortened log an action may no longer be offered, which is logged and is
    // no find.
    const std::vector<TPlacedAction> Offered = OfferedActions(FForm, FForm.ActiveView());
    const auto Found = std::ranges::find(Offered, Path, &TPlacedAction::Path);
    QAction* Action =
        Found == Offered.end() ? FForm.findChild<QAction*>(Path) : static_cast<QAction*>(Found->Action);
    if (Action && Action->isEnabled())
        Action->trigger();
    else
        Log("    is not offered");
}

// Positions are thousandths of the active view.
void TWindowUser::UseMouse(const QStringList& Words)
{
    const TFrmMDIViewBase* View = FForm.ActiveView();
    if (!View)
        return;
    // First is the index of the word for x: 500 in a view 800 wide gives 400. The result is held
    // inside the main window, as a view can reach beyond its edge.
    const auto At = [&](int First) {
        const QPoint Position(Words.value(First).toInt() * View->width() / 1000,
                              Words.value(First + 1).toInt() * View->height() / 1000);
        const QPoint InForm = View->mapTo(&FForm, Position);
        return QPoint(std::clamp(InForm.x(), 0, FForm.width() - 1),
                      std::clamp(InForm.y(), 0, FForm.height() - 1));
    };
    const QPoint From = At(1), To = At(3);
    const QString &Gesture = Words[0], With = Words.value(5);
    const Qt::KeyboardModifiers Modifiers = With == "shift"  ? Qt::ShiftModifier
                                            : With == "ctrl" ? Qt::ControlModifier
                                            : With == "alt"  ? Qt::AltModifier
                                                             : Qt::NoModifier;
    const Qt::MouseButton Button = With == "right"    ? Qt::RightButton
                                   : With == "middle" ? Qt::MiddleButton
                                                      : Qt::LeftButton;
    const QPointer<QWindow> Window = FForm.windowHandle();
    QTest::mouseMove(Window, From);
    if (Gesture == "click") {
        QTest::mouseClick(Window, Button, Modifiers, From);
    } else if (Gesture == "double") {
        QTest::mouseDClick(Window, Button, Modifiers, From);
    } else if (Gesture == "drag") {
        QTest::mousePress(Window, Button, Modifiers, From);
        QTest::mouseMove(Window, (From + To) / 2);
        QTest::mouseMove(Window, To);
        QTest::mouseRelease(Window, Button, Modifiers, To);
    } else if (QWidget* Target = FForm.childAt(From)) {
        // Wheel and menu events go straight to the widget under the point. For the wheel, the
        // second position decides the direction: to the right of the first, it turns up by one
        // notch of 120.
        const QPoint Position = Target->mapFrom(&FForm, From);
        if (Gesture == "wheel") {
            QWheelEvent Event(Position, Target->mapToGlobal(Position), {},
                              {0, To.x() > From.x() ? 120 : -120}, Qt::NoButton, Modifiers, Qt::NoScrollPhase,
                              false);
            QCoreApplication::sendEvent(Target, &Event);
        } else {
            QContextMenuEvent Event(QContextMenuEvent::Mouse, Position, Target->mapToGlobal(Position));
            QCoreApplication::sendEvent(Target, &Event);
        }
    }
}

void TWindowUser::UseFloatingWindow(int Number)
{
    const QList<QWidget*> Windows = FloatingWindows(FForm);
    if (Windows.isEmpty())
        return;
    // Its own controls may close and delete the window, so the pointer is checked before each use.
    const QPointer<QWidget> Window = Windows[Number % Windows.size()];
    for (int Left = 1 + int(FRandom() % 4); Left > 0 && Window && Window->isVisible(); --Left) {
        if (QApplication::activeModalWidget())
            return;
        Log("    " + UseSomething(*Window, FRandom));
    }
    if (Window && FRandom() % 3 == 0)
        Window->close();
}

// --- What comes up

void TWindowUser::UsePopup(QWidget& Popup)
{
    std::vector<TPlacedAction> Items;
    CollectActions(Popup.actions(), "popup", Items);
    // About a quarter of the popups are closed without a choice. The action is guarded because
    // closing can delete the menu with its actions.
    const QPointer<QAction> Action =
        Items.empty() || FRandom() % 4 == 0 ? nullptr : Items[FRandom() % Items.size()].Action;
    Popup.close();
    if (Action) {
        Log("    popup " + Action->text());
        Action->trigger();
    }
}

void TWindowUser::UseDialog(QDialog& Dialog)
{
    const QPointer<QDialog> Alive = &Dialog;
    TVisits& Visits = FVisits[&Dialog];
    const int Visit = Visits.Count++;
    // How many visits during work pass before cancelling: 1 to 20 for a progress dialog, 1 to 300
    // for others. Below zero it no longer matters, so the dialog is cancelled once.
    if (Visit == 0)
        Visits.Patience = 1 + int(FRandom() % (qobject_cast<QProgressDialog*>(&Dialog) ? 20 : 300));
    const QString Name = QString(Dialog.metaObject()->className()) + ": ";
    // These are there as long as the program works.
    if (Visits.IsAtWork || qobject_cast<QProgressDialog*>(&Dialog) || Name.contains("Progress") ||
        Name.contains("Notification")) {
        if (--Visits.Patience == 0) {
            FHasCancelled = true;
            Log("    " + Name + "cancelled");
            Dialog.reject();
        }
        return;
    }
    // Visits 0 to 12 use the dialog and later ones just reject it. At 200 it counts as stuck, and
    // after that done(0) closes it past a reject() that it may override.
    if (Visit == 200)
        ReportFind(Name + "does not close.");
    if (Visit > 200)
        return Dialog.done(0);
    if (Visit > 12)
        return Dialog.reject();
    // Using a control can run an event loop in which Look() comes back to this dialog; the flag
    // turns that visit into waiting. It is cleared on the ways out, unless the dialog is gone.
    Visits.IsAtWork = true;
    const auto AtEnd = qScopeGuard([&] {
        if (Alive)
            Visits.IsAtWork = false;
    });
    for (int Left = int(FRandom() % (Visit == 0 ? 6 : 2)); Left > 0; --Left) {
        Log("    " + Name + UseSomething(Dialog, FRandom));
        // The use has ended the dialog or brought up another, which must be served first.
        if (!Alive || QApplication::activeModalWidget() != Alive)
            return;
    }
    // If the dialog stays open, for instance because it refuses the input, a later tick visits it
    // again.
    Log("    " + Name + Leave(Dialog, FRandom));
}

void TWindowUser::Interrupt()
{
    const QString Action = Choose(FRandom);
    if (Action.startsWith("mouse") || Action == "look")
        return; // a button may be held, and parts are yet to be painted
    // The indented line isn't read as an action. A replay draws the interruption again, from the
    // generator that the running action has seeded.
    Log("    meanwhile " + Action);
    Do(Action);
}
