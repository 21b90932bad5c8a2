/*
 * Changes a project behind the back of the program and checks that windows left open then show the
 * same as windows opened afterwards. Each event of the table runs as a test of its own: everything
 * is opened, the event happens, the program comes to the front again, and all texts and pictures
 * are read. Then the project is closed, opened in the same way and read once more. The two
 * readings are compared window by window, so both must open and read everything in the same order.
 */
#include "OfferedActions.h"
#include "PlotWindowFixture.h"
#include "catalogue/ReportCatalogue.h"
#include "charts/ChartWindow.h"
#include "curves/CurvesManager.h"
#include "support/KernelAtWork.h"
#include "tablekit/TableText.h"
#include "tableviews/InformationWindows.h"
#include "widgets/chart/SorvikChart.h"
#include "widgets/grid/TableGrid.h"
#include "windows/ViewArea.h"

#include <QComboBox>

// Each kind of window stays open while another program does something to the project. Then the user reads in
// it what he would read in one that is opened now, or that it is outdated.

namespace {

// The events are chosen around this number: 2 is an earlier phase, 4 is this one, 6 and 7 are
// later ones. It cannot be changed without them.
constexpr int OpenPhase = 4;

// --- What other programs do

struct TEvent
{
    const char* Name;
    // A plain function pointer, so the lambdas of the table must not capture anything.
    void (*Happen)(const QString& File);
    // Set only where the open phase itself is calculated again. The test then reloads before it
    // reads.
    bool IsReloaded = false; // because what is shown has changed
};

constexpr TEvent Events[] = {
    {"ANewCalculationOfAnEarlierPhase", [](const QString& File) { TKernelAtWork(File, 2).Calculate(); }},
    {"ANewCalculationOfALaterPhaseInFewerSteps",
     [](const QString& File) { TKernelAtWork(File, 6).CalculateInSteps(2); }},
    {"ANewCalculationOfTheLastPhaseInMoreSteps",
     [](const QString& File) { TKernelAtWork(File, 7).CalculateInSteps(7); }},
    {"ANewCalculationOfThisPhaseInFewerSteps",
     [](const QString& File) { TKernelAtWork(File, 4).CalculateInSteps(2); }, true},
    {"ALostPhase", [](const QString& File) { TKernelAtWork(File, 2).Empty(); }},
    {"ANewPhase", [](const QString& File) { TKernelAtWork(File, 7).AddPhase(); }},
    {"ANewNameOfThisPhase", [](const QString& File) { TKernelAtWork(File, 4).Rename("Other name"); }},
    {"ANewNameOfAnotherPhase", [](const QString& File) { TKernelAtWork(File, 7).Rename("Other name"); }},
};
// GoogleTest finds this by its name and prints the event in messages instead of its bytes.
void PrintTo(const TEvent& Event, std::ostream* Stream)
{
    *Stream << Event.Name;
}

// --- What the user reads

struct TSeen
{
    QStringList Lines{};
    QImage Picture{};
};

void ReadTables(const QWidget& Window, QStringList& Lines)
{
    for (TTableGrid* Grid : Window.findChildren<TTableGrid*>())
        if (Grid->window() == Window.window()) // not in a window of information that it has opened
            Lines += GetContentAsFormattedText(Grid->TableManager());
}

class OtherPrograms : public TPlotWindowFixture, public testing::WithParamInterface<TEvent>
{
protected:
    TOutputProjectManager& Project() const { return Form.ActiveProject()->Manager; }

    void OpenEverything(const QString& File, int Phase)
    {
        ASSERT_TRUE(Form.Opener().LoadProject({File, Phase, catCalculationResultsPhase}));
        Settle();
        TViewFactory& Factory = Form.ViewFactory();
        const TDisplayManager& Settings = Display();
        // The list must be there, though empty, before the loop below can add to it. It takes the
        // plates of the first chain only.
        TStructureChoice Wall{.Types = {fsPlate2D}, .Indices = std::vector<int>()};
        for (const TStructure& Structure : Project().DataModel().Structures.Items(fsPlate2D))
            if (Structure.ChainNo == 1)
                Wall.Indices->push_back(Structure.GlobalID);
        // A vertical cut at x = 14, from the surface at 0 down to -16.
        const TCrossSectionPoints Cut = CrossSectionPoints2D({14, 0, 0}, {14, -16, 0}, false);
        const auto EntryOf = [](TOutputType Type, TContourType Quantity) {
            return ReportCatalogue().FindInformationOfContourType(Type, Quantity);
        };
        // The curves also use the end of phase 2, which some events calculate again or empty. So
        // they can be outdated although the open phase is untouched.
        const std::vector Steps{Project().PhaseList().DetermineLastStepOfPhase(2), Project().Step()};

        Factory.AddView(Project(), {.Kind = TViewKind::Model, .DisplayType = EntryOf(otImage, ctPUy)});
        Factory.AddCrossSectionView(Project(), &Settings, Cut);
        Factory.AddView(
            Project(),
            {.Kind = TViewKind::Structures, .DisplayType = EntryOf(otImage, ctUtot), .Structures = Wall});
        Factory.AddForcesView(Project());
        Factory.AddModelTableView(Project(), *EntryOf(otTable, ctUy), std::nullopt);
        Factory.AddStructureCurvesView(Project(), Settings, Wall, Steps);
        Factory.AddCSCurvesView(Project(), Settings, Cut, Steps);
        Project().CurvesManager().CreateChartFromDisplaytype(Project().DataModel().Mesh.StressPoint(5),
                                                             ctSigyyE);
        // These windows and that of the materials belong to the view that is active now.
        // ReadInformation looks for them among its children.
        for (const auto Show : {ShowInputNodes, ShowNodeFixities, ShowPhaseResults, ShowStepResults,
                                ShowStepInfo, ShowActiveStructures})
            Show(Project(), Form.ActiveView());
        ShowMaterialInformation(Project(), TMaterialWindowKind::OneSet, Form.ActiveView());
        Settle();
    }

    std::vector<TSeen> ReadViews()
    {
        std::vector<TSeen> All;
        for (TFrmMDIViewBase* View : Form.ActiveProject()->Views.Views()) {
            // The step list and the menus belong to the main window and follow the active view, so
            // each view must be activated before they are read.
            Form.ViewArea().ActivateView(*View);
            Settle();
            TSeen& Seen = All.emplace_back();
            Seen.Lines += View->windowTitle();
            ReadTables(*View, Seen.Lines);
            if (const auto* Chart = qobject_cast<TChartWindow*>(View))
                for (const TChartSeries& Series : Chart->ChartWidget().Chart().Series)
                    Seen.Lines += Series.Title;
            const auto& Phases = *Form.findChild<QComboBox*>("cbSteps");
            for (int Index = 0; Index < Phases.count(); ++Index)
                Seen.Lines += Phases.itemText(Index);
            for (const TPlacedAction& Each : OfferedActions(Form, View))
                if (!Each.Menu.contains("/File")) // lists the recent projects
                    Seen.Lines += Each.Menu + '/' + Each.Action->text();
            // The long-open one stays where it was when the model deforms a little more.
            if (auto* Document = dynamic_cast<TVisualizationData*>(View->VisualizationData()))
                Document->ResetView();
            // A table has been read as text already and needs no picture.
            if (View->CanPrintDisplay(cdClipBoard) && View->PrintOptions().Group != psgTable)
                Seen.Picture = View->PlotToGraphic({.PrintFrame = false}); // which has the date
        }
        return All;
    }
    // Their tables by title.
    std::map<QString, QStringList> ReadInformation() const
    {
        std::map<QString, QStringList> All;
        for (const TFrmMDIViewBase* View : Form.ActiveProject()->Views.Views())
            for (const QWidget* Window : View->findChildren<QDialog*>(Qt::FindDirectChildrenOnly))
                if (Window->isVisible())
                    ReadTables(*Window, All[Window->windowTitle()]);
        return All;
    }
    void ComeBack()
    {
        ComeToFront();
        Settle();
        // The program may start to read files when it comes to the front. Only when that is over
        // can the windows be settled and read.
        ASSERT_TRUE(QTest::qWaitFor([] { return !IsBusy(); }));
        Settle();
    }
};

TEST_P(OtherPrograms, LeaveNoWindowBehind)
{
    const QString File = Write(skFooting, "Project");
    ASSERT_NO_FATAL_FAILURE(OpenEverything(File, OpenPhase));
    GetParam().Happen(File);
    ASSERT_NO_FATAL_FAILURE(ComeBack());
    if (GetParam().IsReloaded) {
        ASSERT_NO_FATAL_FAILURE(ReloadModified());
    }
    // Taken after the event and the reload, so that the second opening asks for the phase that the
    // first reading shows.
    const int Phase = Project().Phase();
    const std::vector<TSeen> Long = ReadViews();
    const std::map<QString, QStringList> LongInformation = ReadInformation();
    // Whatever the other program did, the user must not be bothered with a message.
    EXPECT_EQ(User.TakeMessages(), "");

    // Without what this program has stored, which would be there twice.
    Form.CloseAllProjects();
    const QDir Data(QFileInfo(TProjectDir(File).OPI()).path());
    for (const QString& Name : Data.entryList({"*.NSL", "*.GXL.xml"}))
        EXPECT_TRUE(QFile::remove(Data.filePath(Name)));
    ASSERT_NO_FATAL_FAILURE(OpenEverything(File, Phase));
    const std::vector<TSeen> Fresh = ReadViews();
    // The loop pairs the views by position, so a missing one has to end the test here.
    ASSERT_EQ(Long.size(), Fresh.size());
    for (std::size_t Index = 0; Index < Long.size(); ++Index) {
        SCOPED_TRACE(Fresh[Index].Lines[0].toStdString());
        EXPECT_EQ(Long[Index].Lines, Fresh[Index].Lines);
        EXPECT_EQ(Long[Index].Picture, Fresh[Index].Picture);
    }
    const std::map<QString, QStringList> FreshInformation = ReadInformation();
    for (const auto& [Title, Lines] : LongInformation) {
        SCOPED_TRACE(Title.toStdString());
        // Such a window says itself that it is no longer valid, so its content need not match, nor
        // need its title exist among the new ones.
        if (Title.contains("(outdated)"))
            continue;
        ASSERT_TRUE(FreshInformation.contains(Title));
        EXPECT_EQ(Lines, FreshInformation.at(Title));
    }
}

// With the empty prefix a test is called "OtherPrograms.LeaveNoWindowBehind/ANewPhase". GoogleTest
// allows only letters, digits and underscores in such names, and each may occur once.
INSTANTIATE_TEST_SUITE_P(, OtherPrograms, testing::ValuesIn(Events),
                         [](const auto& Info) { return std::string(Info.param.Name); });

} // namespace
