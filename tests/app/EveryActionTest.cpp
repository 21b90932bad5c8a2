/*
 * Walks the program's windows by recursion. WalkProject opens the views that need a prepared cut,
 * selection or graph, and then walks the model view; Walk triggers one offered action after
 * another, and TidyUp closes what an action opened, walking first any view whose kind is not yet
 * in Walked. Everything runs through Do, which records the action's name, turns an exception into
 * a failure and lets the events run. Modal dialogs block the action that opened them, so an event
 * filter on the application answers them, guided by that recorded name.
 */
#include "OfferedActions.h"
#include "PlotWindowFixture.h"
#include "charts/FrmChart.h"
#include "charts/FrmHeatFlowCurves.h"
#include "core/text/Translate.h"
#include "curves/CurveVariables.h"
#include "curves/GraphList.h"
#include "project/views/StoredViewList.h"
#include "samples/OlderProjects.h"
#include "support/PaintedTexts.h"
#include "support/UserLocale.h"
#include "widgets/ProgramStyle.h"
#include "windows/ViewArea.h"

#include <QComboBox>
#include <QFileDialog>
#include <QMenuBar>
#include <QRegularExpression>
#include <QTabWidget>

#include <set>

// Opens every kind of window and uses each of its enabled actions and mouse tools. Nothing may crash, throw
// or show an error message.
//
// To stay quick, it tries the items of OfAllWindows only in the model view, and of the quantities or units in
// one submenu only the first. The long walk omits nothing and covers all samples. It is started by hand and
// takes minutes per sample:
//   test-app --gtest_also_run_disabled_tests --gtest_filter='EveryActionAtLength.*'
// SORVIK_WALK_TRACE=1 prints each action before it runs.
//
// SORVIK_GALLERY=folder keeps a picture of every window and page. SORVIK_LOOK chooses how they look: a
// language, "dark", or both, as in "es dark".

namespace {

// The dialogs of these are cancelled; all others are left with OK.
const QStringList Cancelled{"mnuPrint",           "btnPrint",        "mnuReportGenerator",
                            "mnuCreateAnimation", "CreateAnimation", "mnuSettings"};
// Items and whole menus that do the same in every window.
constexpr const char* MenusOfAllWindows[] = {"&Project", "&Window", "&Help"};
const QStringList OfAllWindows{"mnuOpenProject",   "mnuWorkDirectory",      "mnuReportGenerator",
                               "mnuSettings",      "mnuCurvesManager",      "mnuShowSavedViews",
                               "mnuShowSaveViews", "mnuDuplicateModelView", "CreateAnimation"};

// Named items are compared by their path, whole menus by their title. For "/Window/..." the part
// after the first slash is "Window", which is compared with the translated title without its "&",
// as the walk also runs in other languages.
bool IsOfAllWindows(const TPlacedAction& Item)
{
    return OfAllWindows.contains(Item.Path) || std::ranges::any_of(MenusOfAllWindows, [&](const char* Menu) {
               return Item.Menu.section('/', 1, 1) == TranslateText(Menu).remove('&');
           });
}

// A view that can be saved tells its kind through a stored view; the others are told apart by
// their class. Whatever is left counts as a heat pipe table, so a new class that cannot be saved
// needs a case of its own here.
TViewKind KindOf(const TFrmMDIViewBase& View)
{
    if (View.CanSaveView())
        return TStoredView(*View.VisualizationData(), "", false).Kind();
    if (dynamic_cast<const TFrmHeatFlowCurves*>(&View))
        return TViewKind::HeatpipeCurves;
    return dynamic_cast<const TFrmChart*>(&View) ? TViewKind::Chart : TViewKind::HeatpipeTable;
}

// As the common desktops have it.
QPalette DarkPalette()
{
    QPalette Dark(QColor(53, 53, 53));
    Dark.setColor(QPalette::Base, QColor(35, 35, 35));
    Dark.setColor(QPalette::AlternateBase, QColor(45, 45, 45));
    Dark.setColor(QPalette::Link, QColor(42, 130, 218));
    for (const auto Role : {QPalette::Text, QPalette::WindowText, QPalette::ButtonText})
        Dark.setColor(QPalette::Disabled, Role, QColor(127, 127, 127));
    return Dark;
}

// A base class listed before the fixture, so that style, palette and language are set before the
// main window is built.
struct TChosenLook
{
    TChosenLook()
    {
        QStringList Look = qEnvironmentVariable("SORVIK_LOOK").split(' ', Qt::SkipEmptyParts);
        // Without a gallery the chosen look is ignored.
        if (!qEnvironmentVariableIsSet("SORVIK_GALLERY"))
            return;
        QApplication::setStyle(new TProgramStyle);
        // Removing "dark" leaves the language, if there is one: "es dark" becomes "es".
        if (Look.removeAll("dark") > 0)
            QApplication::setPalette(DarkPalette());
        if (!Look.isEmpty())
            InitTranslation(Look.first());
    }
};

// QObject is a base only for the event filter. As the last base it is destroyed first, and with it
// the filter, before the windows of the fixture go.
class EveryAction : TChosenLook, public TPlotWindowFixture, public QObject
{
protected:
    EveryAction()
    {
        qApp->installEventFilter(this);
        Form.resize(720, 520);
        if (!Gallery().isEmpty())
            Form.resize(Form.screen()->availableSize());
    }

    TOutputProjectManager& OpenProject(const QString& File)
    {
        FProject = Open(File);
        // An ASSERT cannot be used in a function that returns a reference.
        if (!FProject)
            throw std::runtime_error("The sample does not open.");
        FProject->Manager.RenderSettings().SetAAMode(aaNone); // it would take most of the time
        // The model view stays at the front of this list, and Add and Walk rely on that.
        FOpenViews = {&View()};
        // Marked as walked so that TidyUp does not walk it; WalkProject does so itself at the end.
        Walked = {TViewKind::Model};
        return FProject->Manager;
    }
    // Walks the view that Run opens beside the model view, and those that it leads to.
    void Add(const QString& What, const std::function<void()>& Run)
    {
        Do(What, Run);
        TidyUp(*FOpenViews.front());
    }

    void WalkProject(const QString& File)
    {
        TOutputProjectManager& Project = OpenProject(File);
        TViewFactory& Factory = Form.ViewFactory();

        Send("SWITCHRESULTTYPE " + IdentifierOf(ctUx));
        const TSvkPoint Min = Project.DataModel().Mesh.Bounds().Min,
                        Max = Project.DataModel().Mesh.Bounds().Max;
        // Both ends keep off the boundary: an extent from 0 to 48 gives 1.44 and 43.2.
        const TSvkPoint Start = Min + 0.03 * (Max - Min), End = Min + 0.9 * (Max - Min);
        const bool IsYUp = Project.DataModel().GenInfo.IsYUP;
        const TCrossSectionPoints Line = Project.Is3D() ? CrossSectionPoints3DLine(Start, End, false)
                                                        : CrossSectionPoints2D(Start, End, false);
        const TCrossSectionPoints Cut =
            Project.Is3D() ? CrossSectionPointsVertical(Start, End, IsYUp, true) : Line;
        Add("cut", [&] { Factory.AddCrossSectionView(Project, &Display(), Cut); });
        Add("cut curves", [&] { Factory.AddCSCurvesView(Project, Display(), Line, {Project.Step()}); });
        if (IsLong && Project.Is3D())
            for (const auto& Other : {Line, CrossSectionPointsHorizontal(IsYUp, IsYUp ? End.Y : End.Z)}) {
                // Forgets these kinds, since TidyUp would otherwise just close a cut of another
                // type without walking it.
                Walked.erase(TViewKind::CrossSection);
                Walked.erase(TViewKind::CrossSectionTable);
                Add("other cut", [&] { Factory.AddCrossSectionView(Project, &Display(), Other); });
            }

        bool IsOneWalked = false;
        for (const TElementType Type : {esPlate, esWall, esBeam, esInterface, esGeoGrid, esHeatpipe,
                                        esEmbeddedPile, esEmbeddedPileRow}) {
            // The short walk stops after the first type that the sample contains.
            if (IsOneWalked && !IsLong)
                break;
            // The selection must hold this type alone, as the structure view is opened from it. A
            // type that the sample lacks selects nothing and is passed over.
            Project.SelectionManager().RemoveAllElements();
            if (!Project.SelectionManager().SelectStructuralElementAll({Type}))
                continue;
            IsOneWalked = true;
            if (Type == esHeatpipe)
                Add("heat pipe chart", [&] { Factory.AddHeatpipeCurvesView(Project, nullptr); });
            if (IsLong)
                for (const TViewKind Kind : {TViewKind::Structures, TViewKind::StructuresTable,
                                             TViewKind::CSStructures, TViewKind::CSStructuresTable})
                    Walked.erase(Kind);
            const TStructureChoice All{ElementTypesToStructureTypes(Project.Is3D(), {Type})};
            Add("structures", [&] { Factory.AddStructuresView(Project, &Display()); });
            // In 3D only plates and walls go on to the views of structures on a cut; in 2D every
            // type goes on to its curves.
            if (Type != esPlate && Type != esWall && Project.Is3D())
                continue;
            if (Project.Is3D()) {
                Add("cut structures", [&] { Factory.AddCSStructureView(Project, &Display(), All, Cut); });
                Add("cut structure curves", [&] {
                    Factory.AddStructureCSCurvesView(Project, Display(), All, Cut, {Project.Step()});
                });
            } else {
                Add("structure curves",
                    [&] { Factory.AddStructureCurvesView(Project, Display(), All, {Project.Step()}); });
            }
        }

        TGraph Graph;
        Graph.Curves = {{TCurveSource::Of(*FindCurveVariable("Time")), TCurveSource::Of({.ID = 1}, ctUy)}};
        Add("chart", [&] { Factory.AddChartView(Project, Graph); });
        // Comes last, so kinds that were walked above are only opened and closed when the model
        // view's own actions lead to them.
        Walk(View());
        Do("close", [&] { Form.CloseAllProjects(); });
    }

    std::set<TViewKind> Walked;
    int NumberCount = 0; // seen with a decimal comma
    // Also tries every plot type and the table of every quantity, and changes step and units in between.
    bool IsLong = false;

private:
    void Walk(TFrmMDIViewBase& Window)
    {
        // Walks nest, because TidyUp may walk a view that an action opened. The outer name is put
        // back at the end, so that messages name the right window.
        const QString Outer = std::exchange(FWindow, QString("kind %1").arg(int(KindOf(Window))));
        Look(Form, FWindow);
        // Actions may change the phase; the window that is walked next in line expects the old
        // one.
        const int Phase = FProject->Manager.Phase();
        if (Window.IsPlot())
            UseTools();
        QSet<QString> Done;
        QStringList WithWindows;
        // Actions come and go with what the window shows, so the next one is looked up each time.
        while (const std::optional<TPlacedAction> Next = NextAction(Window, Done)) {
            // Recorded before the action runs, so one that fails or is passed over is not offered
            // again and the loop comes to an end.
            Done += Next->Path;
            if (!IsLong) {
                const bool IsShared = IsOfAllWindows(*Next);
                // An item without an object name, more than one level deep. "/Window" has one
                // slash and is a menu, while "/A/B" has two and is a submenu.
                const bool IsInSubmenu = Next->Action->objectName().isEmpty() && Next->Menu.count('/') > 1;
                // Shared items run only in the model view. For submenus, the menu is in Done as
                // soon as one of its items has run, which leaves out the rest.
                if ((IsShared && &Window != FOpenViews.front()) || (IsInSubmenu && Done.contains(Next->Menu)))
                    continue;
                Done += Next->Menu;
            }
            // Switches are triggered a second time below, so that later actions find the window as
            // before.
            const bool IsSwitch = Next->Action->isCheckable() && Next->Path.startsWith("mnu");
            Trigger(*Next);
            if (!FloatingWindows().isEmpty()) {
                // Remembers which actions leave a window open, for the copies in CloseInTheMiddle.
                // The long walk also changes step and units while it is open.
                WithWindows += Next->Path;
                if (IsLong) {
                    ChangeStep();
                    ChangeUnits();
                }
            }
            TidyUp(Window);
            // The action may have been deleted or disabled by its own effect.
            if (IsSwitch && Next->Action && Next->Action->isEnabled())
                Next->Action->trigger();
            // Items of this menu can rearrange the windows.
            if (Next->Menu == "/Window")
                Window.parentWidget()->showMaximized();
            // With everything hidden, the following actions would have nothing to work on. The
            // name of the opposite action depends on the window.
            if (Next->Path.contains("HideAll"))
                for (const char* Name : {"ShowAllSoil", "mnuShowAll"})
                    if (auto* ShowAll = Window.findChild<QAction*>(Name))
                        ShowAll->trigger();
            if (IsLong)
                Vary(Window, Next->Path);
        }
        // A second time, now in the state that all the actions have left behind.
        if (IsLong && Window.IsPlot())
            UseTools();
        if (Window.CanSaveView()) {
            Reopen(Window);
            TidyUp(Window);
            if (IsLong)
                CloseInTheMiddle(Window, WithWindows);
        }
        if (FProject->Manager.Phase() != Phase)
            Do("back to the phase", [&] { Form.ChangeStep(-1, Phase); });
        FWindow = Outer;
    }

    TFrmMDIViewBase* Reopen(const TFrmMDIViewBase& Window)
    {
        // Stays null if the factory throws, since Do only records the failure. Callers have to
        // test for it.
        TFrmMDIViewBase* Copy = nullptr;
        Do("reopen", [&] {
            Copy = Form.ViewFactory().AddFromStoredView(FProject->Manager,
                                                        {*Window.VisualizationData(), "", false});
        });
        return Copy;
    }

    // Closes copies of the window while a tool is at work or a window of theirs is open.
    void CloseInTheMiddle(TFrmMDIViewBase& Window, QStringList Names)
    {
        // Names is a copy, extended here by the tools, so that each tool too is interrupted by a
        // close.
        for (const QAction* Tool : Window.ToolActions())
            Names += Tool->objectName();
        for (const QString& Name : Names) {
            TFrmMDIViewBase* Copy = Reopen(Window);
            if (!Copy)
                return;
            if (auto* Action = Copy->findChild<QAction*>(Name))
                Trigger({Name + " in a copy", Action});
            // The action may have brought another view to the front, and then the click would not
            // go to the copy.
            if (Form.ActiveView() == Copy && Copy->IsPlot())
                Do(Name + ", click",
                   [&] { QTest::mouseClick(&Plot(), Qt::LeftButton, {}, Plot().rect().center()); });
            Do(Name + ", closing the copy", [&] { FProject->Views.Close(Copy); });
            // A step change after the close reaches whatever still refers to the closed copy.
            ChangeStep();
            TidyUp(Window);
        }
    }

    std::optional<TPlacedAction> NextAction(TFrmMDIViewBase& Window, const QSet<QString>& Done)
    {
        // Tools are left out because UseTools handles them with mouse gestures. An empty result
        // ends the loop in Walk.
        const std::vector<TPlacedAction> Found = OfferedActions(Form, &Window);
        const auto Next = std::ranges::find_if(Found, [&](const TPlacedAction& Each) {
            return !Done.contains(Each.Path) && !Window.ToolActions().contains(Each.Action);
        });
        return Next == Found.end() ? std::nullopt : std::optional(*Next);
    }

    void UseTools()
    {
        TFrmVisualization& Window = View();
        TPlot& Target = Plot();
        // Positions are fractions of the plot, so they hold for any window size: 0.35 of a width
        // of 400 is 140.
        const auto At = [&](double X, double Y) { return QPoint(X * Target.width(), Y * Target.height()); };
        const std::function<void()> Gestures[] = {
            [&] {
                Hover(At(0.5, 0.5));
                QTest::mouseClick(&Target, Qt::LeftButton, {}, At(0.5, 0.5));
                // The first click may have opened another view.
                if (Form.ActiveView() == &Window)
                    QTest::mouseClick(&Target, Qt::LeftButton, {}, At(0.6, 0.55));
            },
            [&] {
                QTest::mousePress(&Target, Qt::LeftButton, {}, At(0.35, 0.4));
                QTest::mouseMove(&Target, At(0.65, 0.6));
                QTest::mouseRelease(&Target, Qt::LeftButton, {}, At(0.65, 0.6));
            },
            [&] {
                QTest::mouseDClick(&Target, Qt::LeftButton, {}, At(0.45, 0.55));
                QTest::mouseRelease(&Target, Qt::LeftButton, {}, At(0.45, 0.55));
            }};
        for (QAction* Tool : Window.ToolActions()) {
            for (const auto& Gesture : Gestures) {
                // A gesture can disable its own tool, which ends the remaining gestures.
                if (!Tool->isEnabled())
                    break;
                Do(Tool->text(), [&] {
                    // Triggered only when it is off, as the previous gesture may have left it on
                    // and a second trigger could switch it off.
                    if (!Tool->isChecked())
                        Tool->trigger();
                    Gesture();
                });
                if (Form.ActiveView() != &Window)
                    TidyUp(Window);
                if (IsLong)
                    Vary(Window, {});
            }
            TidyUp(Window);
            // Ends the tool and undoes turned views and hidden soil, so that the next tool starts
            // from the same picture.
            Do("Esc", [&] {
                QTest::keyClick(&Window, Qt::Key_Escape);
                Window.ViewMenus().Trigger(mnuResetView);
                if (auto* ShowAll = Window.findChild<QAction*>("ShowAllSoil"))
                    ShowAll->trigger();
            });
        }
        UsePopup(Window, At(0.5, 0.5));
    }

    // The popup menu is created anew each time. Its named items are in the menu bar too.
    void UsePopup(TFrmVisualization& Window, const QPoint& Position)
    {
        // Opens the menu once per item and takes the item at Index. With three items it opens four
        // times, and the last time finds none left.
        for (size_t Index = 0;; ++Index) {
            Q_EMIT Plot().customContextMenuRequested(Position);
            // Relies on the handler returning with the menu still open.
            QWidget* Popup = QApplication::activePopupWidget();
            if (!Popup)
                return;
            std::vector<TPlacedAction> Items;
            CollectActions(Popup->actions(), "popup", Items);
            Popup->close();
            if (Index >= Items.size())
                return;
            Trigger(Items[Index]);
            TidyUp(Window);
        }
    }

    void Vary(TFrmMDIViewBase& Window, const QString& Path)
    {
        // A path that starts with a slash belongs to an item without an object name, such as a
        // quantity. UseTools passes an empty path and so reaches only the counters below.
        if (Window.IsPlot() && Path.startsWith('/') && !Path.startsWith("/View")) {
            for (QAction* Type : Window.PlotTypeActions())
                Trigger({Path + " as " + Type->text(), Type});
            Do(Path + " as a table", [&] { View().ViewMenus().Trigger(mnuTable); });
            TidyUp(Window);
        }
        // Steps change at every 7th call and units at every 11th, so the two meet only at each
        // 77th and are mixed with different actions.
        if (++FActionCount % 7 == 0)
            ChangeStep();
        if (FActionCount % 11 == 0)
            ChangeUnits();
    }
    void ChangeStep()
    {
        const auto Steps = FProject->Manager.ExistingSteps();
        // Goes round the existing steps, starting with the second: three steps give the indices 1,
        // 2, 0, 1.
        const TStep Step = Steps[++FStepCount % Steps.size()];
        Do(QString("step %1").arg(Step.Step), [&] { Form.ChangeStep(Step.Step, Step.Phase); });
    }
    void ChangeUnits()
    {
        FIsInMillimeters = !FIsInMillimeters;
        Do("units", [&] {
            auto& Units = FProject->Manager.DataModel().GenInfo.PresentationUnits;
            Units.SetProjectUnit(unLength, FIsInMillimeters ? "mm" : "m");
            Units.SetProjectUnit(unForce, FIsInMillimeters ? "N" : "kN");
            FProject->Manager.DisplayUnitsChanged();
        });
    }

    // Closes what the last action has opened, after walking it if it is a new kind of view.
    void TidyUp(TFrmMDIViewBase& Window)
    {
        // Before the views, so that no floating window still belongs to one that is being closed.
        CloseFloatingWindows();
        // Iterates over a copy, because closing a view changes the list.
        for (TFrmMDIViewBase* Other : std::vector(FProject->Views.Views())) {
            // Views that are being walked further out must stay open.
            if (FOpenViews.contains(Other))
                continue;
            // Entered before the walk, so that the calls of TidyUp inside it do not close this
            // view.
            FOpenViews += Other;
            // insert() succeeds only for the first view of a kind. This also ends the recursion
            // when views open each other.
            if (Walked.insert(KindOf(*Other)).second) {
                Form.ViewArea().ActivateView(*Other);
                Walk(*Other);
            }
            FOpenViews.removeAll(Other);
            Do("close view", [&] { EXPECT_TRUE(FProject->Views.Close(Other)); });
        }
        if (Form.ActiveView() != &Window)
            Do("return", [&] { Form.ViewArea().ActivateView(Window); });
    }

    // QPointers, since closing one window may delete another in the list.
    QList<QPointer<QWidget>> FloatingWindows() const
    {
        QList<QPointer<QWidget>> Windows;
        for (QWidget* Window : QApplication::topLevelWidgets())
            if (Window != &Form && Window->isVisible())
                Windows += Window;
        return Windows;
    }
    void CloseFloatingWindows()
    {
        // Do overwrites FAction, so without this copy the name would grow with every window
        // closed.
        const QString Action = FAction;
        for (const QPointer<QWidget>& Window : FloatingWindows())
            if (Window)
                Do(Action + ", closing its window", [&] {
                    TurnPages(*Window);
                    Window->close();
                });
    }

    void Trigger(const TPlacedAction& Item)
    {
        Do(Item.Path, [&] { Item.Action->trigger(); });
    }

    void Do(const QString& What, const std::function<void()>& Run)
    {
        // Set before the run, because Where and Answer read it while the action is still going on.
        FAction = What;
        if (qEnvironmentVariableIsSet("SORVIK_WALK_TRACE"))
            qInfo().noquote() << Where().c_str();
        EXPECT_NO_THROW(Run()) << Where();
        // Rebuild, layout and paint
        for (int Round = 0; Round < 4; ++Round) {
            QCoreApplication::processEvents();
            // Objects released with deleteLater() are not deleted by processEvents() here, so
            // their events are sent explicitly. Several rounds are needed as one event may post
            // others.
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        }
    }
    std::string Where() const { return (FWindow + ": " + FAction).toStdString(); }

    // --- Modal dialogs
    bool eventFilter(QObject* Object, QEvent* Event) override
    {
        auto* Dialog = Event->type() == QEvent::Show ? qobject_cast<QDialog*>(Object) : nullptr;
        // Progress dialogs are left to the work that they accompany.
        if (Dialog && Dialog->isModal() && !qobject_cast<QProgressDialog*>(Dialog)) {
            Dialog->setProperty("IsAnswered", true); // not by TModalUser
            // Deferred until the dialog is up and handles events. With the dialog as context, the
            // call is dropped if it is deleted first.
            QTimer::singleShot(0, Dialog, [this, Dialog] { Answer(*Dialog); });
        }
        // The filter only watches; the event goes on to its receiver.
        return false;
    }

    void Answer(QDialog& Dialog)
    {
        // OK or another button may delete the dialog, so it is checked again before the rejection
        // at the end.
        const QPointer<QDialog> Alive = &Dialog;
        // A dialog with an error is a failure of the current action and is then only dismissed.
        // File dialogs and message boxes are not searched for OK either.
        if (const QString Error = ErrorIn(Dialog); !Error.isEmpty()) {
            ADD_FAILURE() << Where() << " says: " << Error.toStdString();
        } else if (!qobject_cast<QFileDialog*>(&Dialog) && !qobject_cast<QMessageBox*>(&Dialog)) {
            TurnPages(Dialog);
            const QList<QAbstractButton*> Buttons = Dialog.findChildren<QAbstractButton*>();
            const auto Ok = std::ranges::find_if(
                Buttons, [](const QAbstractButton* Button) { return Button->text().remove('&') == "OK"; });
            // FAction is the path of the action that opened the dialog, which is how Cancelled
            // applies.
            if (Ok != Buttons.end() && !Cancelled.contains(FAction))
                (*Ok)->click();
        }
        // A question while closing a view is answered by discarding. Rejecting it would keep the
        // view open, and TidyUp expects the close to succeed.
        if (auto* Question = qobject_cast<QMessageBox*>(&Dialog); Question && FAction == "close view")
            for (QAbstractButton* Button : Question->buttons())
                if (Question->buttonRole(Button) == QMessageBox::DestructiveRole) // with its labels
                    Button->click();
        if (Alive && Alive->isVisible())
            Alive->reject();
    }

    static void TryChoices(QWidget& Window)
    {
        const QList<QWidget*> Children = Window.findChildren<QWidget*>();
        // Guarded pointers, because one choice may delete or rebuild controls further down the
        // list.
        for (const QPointer<QWidget>& Child : QList<QPointer<QWidget>>(Children.begin(), Children.end())) {
            if (!Child || !Child->isEnabled() || !Child->isVisible())
                continue;
            if (auto* Button = qobject_cast<QAbstractButton*>(Child); Button && Button->isCheckable()) {
                Button->click();
            } else if (auto* Box = qobject_cast<QComboBox*>(Child)) {
                // At most the first eight entries, backwards, so that the box ends at its first:
                // with 12 entries the indices run from 7 to 0.
                for (int Index = std::min(Box->count(), 8) - 1; Index >= 0 && Child; --Index) {
                    Box->setCurrentIndex(Index);
                    // Qt emits activated only for a choice by the user, so it is sent by hand.
                    Q_EMIT Box->activated(Index);
                }
            }
        }
    }

    // Small screens and large texts must leave every button in reach, and no window may hide a dialog that
    // waits for an answer.
    void ExpectToFit(const QWidget& Window) const
    {
        EXPECT_FALSE(Window.windowFlags().testFlag(Qt::WindowStaysOnTopHint)) << Where();
        // Takes the larger value in each direction: a hint of 300 x 200 and a minimum of 400 x 100
        // need 400 x 200.
        const QSize Least = Window.minimumSizeHint().expandedTo(Window.minimumSize());
        EXPECT_TRUE(Least.width() <= 800 && Least.height() <= 500)
            << Where() << ": " << Window.metaObject()->className() << " needs " << Least.width() << " x "
            << Least.height();
    }

    // The letters of a floating window work beside those of the menu bar. In English an "&OK" has to share
    // its own with "F&orces".
    void ExpectOwnLetters(const QWidget& Window) const
    {
        if (Window.windowType() != Qt::Tool || !IsTranslationActive())
            return;
        QList<QKeySequence> OfMenus;
        for (const QAction* Menu : Form.menuBar()->actions())
            if (Menu->isVisible())
                OfMenus += QKeySequence::mnemonic(Menu->text());
        for (const auto* Button : Window.findChildren<QAbstractButton*>()) {
            // "F&orces" gives Alt+O. A text without "&" gives an empty sequence, which must not
            // count as shared.
            const QKeySequence Letter = QKeySequence::mnemonic(Button->text());
            EXPECT_FALSE(!Letter.isEmpty() && OfMenus.contains(Letter))
                << Where() << ": " << Button->text().toStdString();
        }
    }

    static QString Gallery() { return qEnvironmentVariable("SORVIK_GALLERY"); }
    void Look(QWidget& Window, const QString& Page = {})
    {
        CheckNumbers(Window);
        // Taken even without a gallery, so that every window and page is painted at least once.
        const QPixmap Picture = Window.grab();
        if (Gallery().isEmpty())
            return;
        QString Name =
            QString::fromLatin1(Window.metaObject()->className()) + ' ' + Window.windowTitle() + ' ' + Page;
        // Signs other than letters, digits and blanks become "_", so "A-A*" turns into "A_A_".
        // Windows that end up with the same name overwrite each other's picture.
        Picture.save(Gallery() + '/' +
                     Name.replace(QRegularExpression("[^\\p{L}\\p{N} ]"), "_").left(60).trimmed() + ".png");
    }

    // Numbers have the user's decimal separator, whatever wrote them. Versions and dates have two points.
    void CheckNumbers(QWidget& Window)
    {
        // With a decimal point there is nothing to tell apart, and NumberCount stays 0. In2D
        // therefore sets a locale first.
        if (QLocale().decimalPoint() == ".")
            return;
        // Finds "2.5" but not "1.2.3", since neither side may touch another digit or point.
        static const QRegularExpression WithPoint(R"((?<![\d.])\d+\.\d+(?![\d.]))");
        static const QRegularExpression WithComma(R"(\d,\d)");
        const TPaintedTexts Painted(Window);
        for (const QString& Text : Painted.Texts()) {
            // Adds one for each text that has such a number, not for each number.
            NumberCount += Text.contains(WithComma);
            if (Text.contains(WithPoint) || Text.trimmed().contains("  "))
                ADD_FAILURE() << Where() << " writes \"" << Text.toStdString() << '"';
        }
    }

    // The long walk also tries every choice in the window.
    void TurnPages(QWidget& Window)
    {
        ExpectToFit(Window);
        ExpectOwnLetters(Window);
        Look(Window);
        // After the first picture, which shows the window as it opened. Dialogs that will be
        // cancelled keep their settings untouched.
        if (IsLong && !Cancelled.contains(FAction))
            TryChoices(Window);
        // Goes backwards, so that the window is left on its first page that can be shown.
        for (QTabWidget* Tabs : Window.findChildren<QTabWidget*>())
            for (int Page = Tabs->count() - 1; Page >= 0; --Page)
                if (Tabs->isTabEnabled(Page) && Tabs->isTabVisible(Page)) {
                    Tabs->setCurrentIndex(Page);
                    Look(Window, Tabs->tabText(Page));
                }
    }

    TOpenProject* FProject = nullptr;
    QList<TFrmMDIViewBase*> FOpenViews; // those being walked
    QString FWindow, FAction;
    int FActionCount = 0, FStepCount = 0;
    bool FIsInMillimeters = false;
};

using enum TViewKind;
using testing::IsSupersetOf;

TEST_F(EveryAction, In2D)
{
    // Has to last for the whole walk, because CheckNumbers asks for the current locale at each
    // window.
    const TUserLocale Locale;
    WalkProject(Write(skFooting, "Project"));
    // Shows that the check of the separators really saw numbers.
    EXPECT_GT(NumberCount, 1000);
    EXPECT_THAT(Walked, IsSupersetOf({ModelTable, Structures, StructuresTable, StructureCurves, CrossSection,
                                      CrossSectionTable, CSCurves, Forces, SoilStructureForces, Chart}));
}

TEST_F(EveryAction, In3D)
{
    WalkProject(Write(skBlock, "Project"));
    EXPECT_THAT(Walked,
                IsSupersetOf({ModelTable, Structures, StructuresTable, CrossSection, CrossSectionTable,
                              CSStructures, CSStructuresTable, StructureCSCurves, CSCurves, Chart}));
}

TEST_F(EveryAction, OnWorkPlanes)
{
    auto& Project = OpenProject(WriteOlderSampleProject(Folder("Project"), OlderSamples[1]));
    // Marks all other kinds as walked, so that views opened from the work plane are closed at once
    // and only the work plane is walked.
    for (const TViewKindRow& Row : ViewKinds())
        if (Row.Kind != Workplane)
            Walked.insert(Row.Kind);
    Add("work plane", [&] { Form.ViewFactory().AddWorkPlaneView(Project, 1); });
    EXPECT_THAT(Walked, testing::Contains(Workplane));
}

// As the first base of EveryActionIn it sets the language before the main window is built, and
// goes back to English after the window is gone. GetParam() is static, so it can be called before
// the parameter base exists.
struct TChosenLanguage
{
    TChosenLanguage() { InitTranslation(testing::WithParamInterface<const char*>::GetParam()); }
    ~TChosenLanguage() { InitTranslation("en"); }
    Q_DISABLE_COPY_MOVE(TChosenLanguage)
};

class EveryActionIn : TChosenLanguage, public EveryAction, public testing::WithParamInterface<const char*>
{
};

// Texts are longer or higher than in English, and the windows must fit all the same.
TEST_P(EveryActionIn, ItsLanguage)
{
    WalkProject(Write(skFooting, "Project"));
}
INSTANTIATE_TEST_SUITE_P(, EveryActionIn, testing::Values("es", "ja", "zh"));

class EveryActionAtLength : public EveryAction, public testing::WithParamInterface<int>
{
};

// The sample kinds, then the two older 3D projects.
TEST_P(EveryActionAtLength, DISABLED_OnASample)
{
    IsLong = true;
    // Negative for the sample kinds. With 5 kinds, the parameters 5 and 6 would give the older
    // projects 0 and 1.
    const int Older = GetParam() - int(std::size(SampleKinds));
    WalkProject(Older < 0 ? Write(TSampleKind(GetParam()), "Project")
                          : WriteOlderSampleProject(Folder("Project"), OlderSamples[Older]));
}
// The end of the range is exclusive, so the 2 adds exactly the two older projects.
INSTANTIATE_TEST_SUITE_P(, EveryActionAtLength, testing::Range(0, int(std::size(SampleKinds)) + 2));

} // namespace
