/*
 * Drives the main window through its named actions and checks its toolbars, step list, recent
 * files, settings dialog and printing. Opening a sample creates a plain test view from the table
 * of kinds; the window reads plot types, tools and print options through its overrides, and the
 * view records what it is told to apply or print. An expected dialog is registered with User
 * before the command that opens it, because the command does not return until the dialog is
 * answered. Tests that store settings end by deleting the group and resetting the shared objects,
 * or later tests would inherit them.
 */
#include "MainWindowFixture.h"
#include "app/opening/RecentFilesMenu.h"
#include "app/settings/SettingsDialog.h"
#include "catalogue/DisplayVocabulary.h"
#include "support/FolderHashes.h"
#include "support/NoteDocument.h"
#include "tools/ManipulatorSettings.h"
#include "visualization/settings/GlobalSettings.h"
#include "visualization/settings/ViewSettingsGroups.h"
#include "widgets/print/PrintCopyDialog.h"
#include "widgets/print/Printing.h"

#include <QActionGroup>
#include <QCheckBox>
#include <QColorDialog>
#include <QComboBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QMenuBar>
#include <QRadioButton>
#include <QSlider>
#include <QToolBar>
#include <QTreeWidget>

using testing::ElementsAre;
using testing::IsEmpty;

// What the main window does for its active view: bars, settings and printing.

namespace {

// A view that draws nothing: it offers fixed actions and keeps what reaches it in public fields,
// where a test can read it back or change the options after opening.
struct TView : TFrmMDIViewBase
{
    TView(TViewHost& Host, std::unique_ptr<TVisualizationDataBase> Document)
        : TFrmMDIViewBase(Host, std::move(Document))
    {
        // The order matters to the tests, which take the node labels as actions()[1]. An action
        // group is exclusive by default, so checking one plot type releases the one before.
        for (const TPlotType PlotType : {ptShadings, ptNodeLabels, ptNodeArrows}) {
            QAction* Action = PlotTypes.addAction(CaptionOf(PlotType));
            Action->setData(int(PlotType));
            Action->setCheckable(true);
            Action->setChecked(PlotType == ptShadings);
        }
        // The window spreads these over two bars: zoom, pan and rotate go to ViewToolBar, select
        // and points to pnlManipulators. The order here is therefore not the order shown.
        for (const auto& [Text, Name] : {std::pair("select", "tool-select"),
                                         {"rotate", "tool-rotate"},
                                         {"pan", "tool-pan"},
                                         {"zoom", "tool-zoom-in"},
                                         {"points", "tool-distance"}})
            Tools.addAction(Text)->setObjectName(Name);
    }
    QList<QAction*> PlotTypeActions() const override { return PlotTypes.actions(); }
    QList<QAction*> ToolActions() const override { return Tools.actions(); }
    void ReInitializeDisplay() override {}
    void UnitsChanged(const TUnitConverter&, const TUnitConverter&) override {}
    void ApplySettings(const TGlobalSettings&) override { ++Applied; }
    // Refusing the export is what must disable the Export command while such a view is active.
    bool CanPrintDisplay(TCopyDestination Destination) const override { return Destination != cdExport; }
    TViewPrintOptions PrintOptions() const override { return Options; }
    void PrintDisplay(TCopyDestination Destination, const TPrintRecord& Record) override
    {
        Printed.push_back(Destination);
        LastRecord = Record;
    }

    QActionGroup PlotTypes{nullptr}, Tools{nullptr};
    // The legend is both offered and switched on, while the title is not offered. A print record
    // must later reflect exactly this difference.
    TViewPrintOptions Options{.Group = psgChart, .Offered = {.Legend = true}, .Shown = {.Legend = true}};
    std::vector<TCopyDestination> Printed;
    // Holds the last print only; Printed keeps the destinations of all of them.
    TPrintRecord LastRecord;
    int Applied = 0;
};

std::unique_ptr<TNoteDocument> CreateDocument(TOutputProjectManager& Project, const TViewRequest&)
{
    return std::make_unique<TNoteDocument>(Project);
}
// A model view is the one kind that the window can create here, and it always gets a TView. That
// is what entitles View() to cast without a check.
constexpr TViewKindRow Kinds[] = {
    {TViewKind::Model, StorableView<TNoteDocument, TView, CreateDocument>(TViewKind::Model).Create}};

class Bars : public TMainWindowFixture
{
protected:
    Bars() : TMainWindowFixture(Kinds) {}

    // Needs an active view. The result follows the activation, so a test that opens a second view
    // must keep the reference to the first.
    TView& View() const { return *static_cast<TView*>(Form.ActiveView()); }
    // Gives the texts in the order of the bar and leaves out hidden actions and those without a
    // text, such as separators.
    std::vector<std::string> Buttons(const char* Bar) const
    {
        std::vector<std::string> Texts;
        for (const QAction* Action : Form.findChild<QToolBar*>(Bar)->actions())
            if (Action->isVisible() && !Action->text().isEmpty())
                Texts.push_back(Action->text().toStdString());
        return Texts;
    }
    QComboBox& Steps() const { return *Form.findChild<QComboBox*>("cbSteps"); }
};

TEST_F(Bars, StepThroughPhasesOrSteps)
{
    TOutputProjectManager& Project = Open(skTank, "tank")->Manager;
    const TPhaseDataList& Phases = Project.PhaseList();
    const TPhaseData& Last = Phases[Phases.Count() - 1];
    // With a single step, the first and the last step of the phase would be the same, and the
    // checks below could not tell them apart.
    ASSERT_GT(Last.NrSteps(), 1);
    EXPECT_EQ(Steps().count(), Phases.Count());
    // While the list holds phases, going back lands on the last step of the phase before, and not
    // on the step before.
    Run("mnuPreviousStep");
    EXPECT_EQ(Project.Step(), Phases[Phases.Count() - 2].LastStep);

    // The toggle fills the list with single steps. From the end of the second last phase the next
    // step is then the first of the last phase.
    Run("tbStepPhases");
    EXPECT_EQ(Steps().count(), int(Project.ExistingSteps().size()));
    Run("mnuNextStep");
    EXPECT_EQ(Project.Step(), Last.FirstStep);
    // Back in phases, each entry stands for the end of its phase, so the project moves on from the
    // first step to the last.
    Run("tbStepPhases");
    EXPECT_EQ(Project.Step(), Last.LastStep);

    // This goes past the bar to a step inside a phase, for which the list of phases has no entry
    // of its own.
    ASSERT_EQ(Project.SetStep(Last.FirstStep), ceNone);
    EXPECT_EQ(Steps().currentText(), Last.Description() + QString(" (Step %1)").arg(Last.FirstStep))
        << "The list names a step that is not shown.";
}

TEST_F(Bars, AHeldKeyStepsOnOnlyWhileItIsHeld)
{
    TOutputProjectManager& Project = Open(skTank, "tank")->Manager;
    Run("tbStepPhases");
    const std::vector<TStep> Steps = Project.ExistingSteps();
    // Three moves are expected in all. With more than five steps, a halt cannot be due to reaching
    // the first one.
    ASSERT_GT(Steps.size(), 5u);
    // The event goes to the window and not to a widget, so it takes the way of a real key through
    // the shortcuts.
    const auto Press = [&](bool IsRepeated) {
        qt_handleKeyEvent(Form.windowHandle(), QEvent::KeyPress, Qt::Key_Up, Qt::ControlModifier, {},
                          IsRepeated);
    };
    // Counts from the end: 1 is the last step, 2 the one before it, so each step back adds one.
    const auto Shown = [&] { return Steps.end() - std::ranges::find(Steps, Project.Step(), &TStep::Step); };
    Press(false);
    for (int Repeat = 0; Repeat < 20; ++Repeat) // they have waited while the step was loading
        Press(true);
    EXPECT_EQ(Shown(), 2);
    Press(false);
    EXPECT_EQ(Shown(), 3) << "pressed again";
    // Repeats that arrive in one burst are dropped, but after a pause a repeat counts again and 3
    // becomes 4.
    QTest::qWait(200);
    Press(true);
    EXPECT_EQ(Shown(), 4) << "still held";
}

TEST_F(Bars, TheProjectsInUseCanBeReopened)
{
    // Joins name and step of each entry, as in "Tank 3, Dam 7", so one comparison covers order,
    // names and steps.
    const auto Recent = [] {
        QStringList Result;
        for (const TRecentFile& Entry : TRecentFilesMenu::Entries())
            Result << QFileInfo(Entry.FileName).baseName() + ' ' + QString::number(Entry.Step);
        return Result.join(", ").toStdString();
    };
    TOutputProjectManager& Dam = Open(skFooting, "Dam")->Manager;
    const std::string DamAtEnd = Recent();
    EXPECT_FALSE(DamAtEnd.empty());
    TOutputProjectManager& Tank = Open(skTank, "Tank")->Manager;
    // Dam is not the active project here. Changing its step must still bring its entry to the
    // front with the new step, without adding a third.
    ASSERT_EQ(Dam.SetStep(Dam.ExistingSteps().front().Step), ceNone);
    EXPECT_EQ(TRecentFilesMenu::Entries().size(), 2u) << Recent();
    EXPECT_EQ(TRecentFilesMenu::Entries().front().Step, Dam.Step());
    ASSERT_EQ(Tank.SetStep(Tank.ExistingSteps().front().Step), ceNone);
    const std::string InUse = Recent();
    // Closing must neither reorder the entries nor change their steps.
    Form.CloseAllProjects();
    EXPECT_EQ(Recent(), InUse);
}

TEST_F(Bars, StepOnWhenOnlyTheInputWasEdited)
{
    TOutputProjectManager& Project = Open(skFooting, "2d")->Manager;
    const QString Information = Project.ProjectDir().OPI();
    // The information file changes on disk while the project is open, but only in the text of a
    // phase's description. Stepping must go on as before.
    WriteBytes(Information,
               BytesOfFile(Information).replace(Project.PhaseList()[1].Description().toUtf8(), "New"));
    const int LastStep = Project.Step();
    Run("mnuPreviousStep");
    EXPECT_LT(Project.Step(), LastStep);
    EXPECT_TRUE(Steps().isEnabled());
}

TEST_F(Bars, ShowThePlotTypesAndToolsOfTheActiveView)
{
    Open(skFooting, "2d");
    auto* List = Form.findChild<QComboBox*>("cbPlotType");
    EXPECT_THAT(Buttons("PlotTypeBar"), ElementsAre("Arrows", "Shadings"));
    EXPECT_THAT(Buttons("ViewToolBar"), ElementsAre("zoom", "pan", "rotate"));
    EXPECT_THAT(Buttons("pnlManipulators"), ElementsAre("select", "points"));
    // The list offers all three plot types, while the bar has buttons for two. Node labels can be
    // chosen in the list only.
    EXPECT_EQ(List->count(), 3);

    // Shadings is checked already, so a plain checkable button would be released by this click.
    Run("btnptShadings");
    EXPECT_TRUE(Form.findChild<QAction*>("btnptShadings")->isChecked())
        << "A second click releases the button.";
    Run("btnptNodeArrows");
    EXPECT_EQ(View().PlotTypes.checkedAction()->text(), "Arrows");
    EXPECT_EQ(List->currentText(), "Arrows");
    // Checked from the side of the view: the list has to follow, and the button of the former plot
    // type must be released although the new one has none.
    View().PlotTypes.actions()[1]->setChecked(true);
    EXPECT_EQ(List->currentText(), "Node labels");
    EXPECT_FALSE(Form.findChild<QAction*>("btnptNodeArrows")->isChecked());

    Form.CloseAllProjects();
    EXPECT_THAT(Buttons("PlotTypeBar"), IsEmpty());
    EXPECT_FALSE(List->isEnabled());
}

TEST_F(Bars, SettingsAndRecentFilesOfAnotherInstanceCount)
{
    using enum TGlobalSettings::TOption;
    ASSERT_FALSE(GlobalSettings().IsOn(DisplayNodes));
    TSettingsStore::User().Save();
    {
        // A second store on the same place plays the other running instance. It goes out of scope
        // before the window looks for its changes.
        TSettingsStore Other(TSettingsStore::PlaceOfUser());
        Other.WriteBool(GlobalSettingsGroup, "DisplayNodes", true);
        Other.WriteString("Output\\MRU\\0", "File", "/elsewhere/Dam.Q2DX");
    }
    const auto* Reopen = Form.findChild<TRecentFilesMenu*>();
    // The window has not noticed the new entry yet. It looks again when the first menu is about to
    // open, hence the signal emitted by hand.
    EXPECT_FALSE(Reopen->menuAction()->isEnabled());
    Q_EMIT Form.menuBar()->actions().first()->menu()->aboutToShow();
    EXPECT_TRUE(Reopen->menuAction()->isEnabled());

    User.Expect<TFrmSettingsDialog>([](TFrmSettingsDialog& Dialog) {
        Dialog.findChild<QRadioButton*>("rbRotate")->setChecked(true);
        TModalUser::Click(Dialog, "OK");
    });
    Run("mnuSettings");
    // A newly built object reads what is stored. The value from the other instance must be there
    // still, although the dialog opened and saved with a different change.
    EXPECT_TRUE(TGlobalSettings().IsOn(DisplayNodes));
    EXPECT_FALSE(TManipulatorSettings().PanDefault);

    // The group goes first, because the default objects assigned below take their values from the
    // store.
    TSettingsStore::User().DeleteGroup("Output");
    GlobalSettings() = {};
    ManipulatorSettings() = {};
}

TEST_F(Bars, SettingsReachEveryProjectAndAreStoredByOKOnly)
{
    TOutputProjectManager& Other = Open(skFooting, "2d")->Manager;
    // Taken before the second project opens, since View() returns the view of that one afterwards.
    const TView& OtherView = View();
    Open(skSlope, "slope");
    const QColor Former = Other.ColorManager().Color(clPlate);
    // Makes the same changes each time, applies them and leaves by the given button. As Apply has
    // already reached the open projects, Cancel has something to take back.
    const auto Edit = [&](const char* Button) {
        User.Expect<TFrmSettingsDialog>([&, Button](TFrmSettingsDialog& Dialog) {
            auto* Tree = Dialog.findChild<QTreeWidget*>("TreeColors");
            // The colours lie in a tree, where the item is known by the colour number in its user
            // data and not by its row.
            for (QTreeWidgetItemIterator Node(Tree); *Node; ++Node)
                if ((*Node)->data(0, Qt::UserRole) == int(clPlate))
                    Tree->setCurrentItem(*Node);
            // Registered from within the settings dialog, as the click on "Change..." opens the
            // colour dialog on top of it.
            User.Expect<QColorDialog>([](QColorDialog& Colors) {
                Colors.setCurrentColor(QColor(1, 2, 3));
                Colors.accept();
            });
            TModalUser::Click(Dialog, "Change...");
            Dialog.findChild<QSlider*>("tbSymbolSize")->triggerAction(QSlider::SliderToMaximum);
            Dialog.findChild<QComboBox*>("cbMethod")->setCurrentIndex(2);
            Dialog.findChild<QCheckBox*>("StressForNonporus")->setChecked(false);
            Dialog.findChild<QRadioButton*>("rbRotate")->setChecked(true);
            TModalUser::Click(Dialog, "Apply");
            EXPECT_EQ(Other.ColorManager().Color(clPlate), QColor(1, 2, 3));
            TModalUser::Click(Dialog, Button);
        });
        Run("mnuSettings");
    };

    Edit("Cancel");
    EXPECT_EQ(Other.ColorManager().Color(clPlate), Former);
    EXPECT_NE(TOpenGLRenderSettings().HardwareMode(), 3);
    EXPECT_NE(Other.RenderSettings().HardwareMode(), 3);
    EXPECT_TRUE(Other.DataModel().ShowStressForNonPorous && ManipulatorSettings().PanDefault);
    // Once for Apply, and once more for Cancel, which puts the former settings back.
    EXPECT_EQ(OtherView.Applied, 2);

    Edit("OK");
    EXPECT_FALSE(Other.DataModel().ShowStressForNonPorous);
    EXPECT_EQ(Other.RenderSettings().SymbolSize(), 0.04);
    EXPECT_EQ(TColorManager().Color(clPlate), QColor(1, 2, 3));
    EXPECT_EQ(TOpenGLRenderSettings().HardwareMode(), 3);
    EXPECT_FALSE(TManipulatorSettings().PanDefault);
    EXPECT_FALSE(TGlobalSettings().IsOn(TGlobalSettings::StressForNonporus));

    // As F9 does for the active project.
    Form.ActiveProject()->Manager.SetShowStressForNonPorous(true);
    // The dialog shows the choice of the active project. Neither Cancel nor an OK without changes
    // may carry it over to the shared settings or the other project.
    for (const char* Button : {"Cancel", "OK"}) {
        User.Expect<TFrmSettingsDialog>([Button](TFrmSettingsDialog& Dialog) {
            EXPECT_TRUE(Dialog.findChild<QCheckBox*>("StressForNonporus")->isChecked());
            TModalUser::Click(Dialog, Button);
        });
        Run("mnuSettings");
        EXPECT_FALSE(GlobalSettings().IsOn(TGlobalSettings::StressForNonporus)) << Button;
        EXPECT_FALSE(Other.DataModel().ShowStressForNonPorous) << Button;
    }
    // Apply overrules the active project's own choice. Cancel must restore that choice, which is
    // true, and not the shared value, which is false.
    User.Expect<TFrmSettingsDialog>([](TFrmSettingsDialog& Dialog) {
        Dialog.findChild<QCheckBox*>("StressForNonporus")->setChecked(false);
        for (const char* Button : {"Apply", "Cancel"})
            TModalUser::Click(Dialog, Button);
    });
    Run("mnuSettings");
    EXPECT_TRUE(Form.ActiveProject()->Manager.DataModel().ShowStressForNonPorous);
    EXPECT_FALSE(Other.DataModel().ShowStressForNonPorous) << "Each project has its own again.";

    TSettingsStore::User().DeleteGroup("Output");
    GlobalSettings() = {};
    ManipulatorSettings() = {};
}

TEST_F(Bars, PrintAndCopyAskOnlyWhatSuitsTheView)
{
    TOutputProjectManager& Project = Open(skFooting, "2d")->Manager;
    TView& Table = View();
    // A table has nothing to choose from, which is why copying it asks nothing.
    Table.Options = {psgTable};
    EXPECT_FALSE(Form.Command(THostCommand::Export)->isEnabled());
    Run("mnuCopyToClipboard"); // without a dialog
    EXPECT_THAT(Table.Printed, ElementsAre(cdClipBoard));

    Form.ViewFactory().AddModelView(Project);
    TView& Chart = View();
    User.ExpectAndClick<TPrintCopyDialog>("Cancel");
    Run("mnuCopyToClipboard");
    EXPECT_THAT(Chart.Printed, IsEmpty());

    Chart.Options.Shown = {}; // a chart whose legend is switched off
    Form.ViewFactory().AddModelView(Project);
    TView& Active = View();
    // The dialogs are registered in the order in which they come: the print dialog, the file
    // dialog, then a message.
    User.Expect<TPrintCopyDialog>([](TPrintCopyDialog& Dialog) {
        Dialog.SetPrintRange(prAllWindows);
        Dialog.accept();
    });
    // Without a printer name the output goes to a file, whose name is asked for.
    CurrentPrinterSetup().PrinterName.clear();
    User.Expect<QFileDialog>([this](QDialog& Dialog) {
        Dialog.findChild<QLineEdit*>()->setText(Folder("all.pdf"));
        Dialog.accept();
    });
    User.ExpectAndClick("OK"); // these views have no pages
    Run("mnuPrint");
    // The range covers three views, but the table is of another group than the active chart and is
    // left out. Its one entry comes from the copy above.
    EXPECT_THAT(Chart.Printed, ElementsAre(cdPrinter));
    // Each view gets a record that suits its own options: the legend is printed for the active
    // chart, but not for the one that has it switched off.
    EXPECT_TRUE(Active.LastRecord.PrintLegend && !Active.LastRecord.PrintTitle);
    EXPECT_FALSE(Chart.LastRecord.PrintLegend);
    EXPECT_EQ(Table.Printed.size(), 1u) << "\"All windows\" printed a table.";
}

} // namespace
