/*
 * Opens sample projects and checks the chart windows made from their results: curves over the
 * steps, along cuts and along structures, and how they are edited, printed, saved and tabled. The
 * fixture holds the file, its project and its step numbers together, and reopening renews the last
 * two. Its helpers read the active view, so opening another chart changes what they return. Some
 * tests first write known values into the step files, so that curves can be compared with numbers
 * worked out by hand. Dialogs must be registered with User before the command that opens them.
 */
#include "MainWindowFixture.h"
#include "catalogue/ReportCatalogue.h"
#include "charts/ChartSettingsDialog.h"
#include "charts/CurveSourceBox.h"
#include "charts/FormCSCurves.h"
#include "charts/FrmChart.h"
#include "charts/documents/CurveTables.h"
#include "charts/points/ChartMainForm.h"
#include "core/text/MarkupText.h"
#include "curves/CurveQuantities.h"
#include "curves/CurveVariables.h"
#include "curves/CurvesManager.h"
#include "curves/GraphList.h"
#include "documents/VisualizationDataModel.h"
#include "entities/selection/SelectionManager.h"
#include "model/MaterialLookup.h"
#include "printing/Logos.h"
#include "printing/ReportResultData.h"
#include "project/views/StoredViewList.h"
#include "samples/ClosedForm.h"
#include "storage/blocks/BinaryFile.h"
#include "support/FolderHashes.h"
#include "support/PdfText.h"
#include "tablekit/TableText.h"
#include "tableviews/ModelTableWindow.h"
#include "widgets/ValueEdit.h"
#include "widgets/chart/SorvikChart.h"
#include "widgets/grid/TableGrid.h"
#include "widgets/print/Printing.h"

#include <QComboBox>
#include <QDirIterator>
#include <QFileDialog>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QtEndian>

using testing::HasSubstr;

namespace {

class ChartWindows : public TMainWindowFixture
{
protected:
    // Remembers the path in File, on which Reopen and EditSteps depend.
    void OpenSample(TSampleKind Kind, int StepCount = 0)
    {
        File = WriteSampleProject(Folder("Project"), {.Kind = Kind, .StepCount = StepCount});
        Reopen();
    }
    // Closes everything first, so that the files are read again. Project and Steps are set anew,
    // and references into the former project's data must not be used afterwards.
    void Reopen()
    {
        Form.CloseAllProjects();
        Project = &Open(File)->Manager;
        Steps.clear();
        for (const TStep& Step : Project->ExistingSteps())
            Steps.push_back(Step.Step);
    }
    // Changes the file of each step, and opens the project again; the index counts within the steps.
    void EditSteps(const std::function<void(TBinaryFile& File, int Index)>& Edit)
    {
        // The project stays open while its files are edited, so Edit may use Mesh() for its
        // indices. Only reopening brings the new values into the results.
        for (int Index = 0; Index < std::ssize(Steps); ++Index) {
            TBinaryFile StepFile(Project->ProjectDir().StepFile(Steps[Index]));
            Edit(StepFile, Index);
            StepFile.Save();
        }
        Reopen();
    }

    const TMesh& Mesh() const { return Project->DataModel().Mesh; }
    // Of soil that is there in every step.
    TSoilElem DeepElement() const
    {
        // A point one unit inside the lower left corner of the bounds, which suits the plane
        // samples, whose Z is 0.
        return Project->DataModel().FindSoilElementAt(
            {Mesh().Bounds().Min.X + 1, Mesh().Bounds().Min.Y + 1, 0});
    }
    // Local picks among the nodes of the one deep element, so different values give different
    // nodes close together.
    TNode DeepNode(int Local = 0) const
    {
        return Mesh().Node(Mesh().ElementNodes(DeepElement().Index())[Local]);
    }

    // Casting to a reference throws if the active view is no chart, which ends the test there
    // instead of reading from a wrong object.
    TChartWindow& Window() const { return dynamic_cast<TChartWindow&>(*Form.ActiveView()); }
    const TChart& Chart() const { return Window().ChartWidget().Chart(); }
    // Leaves out the points that cannot be plotted, so the size counts steps or places with a
    // value, and gaps vanish. A series that does not exist throws.
    std::vector<QPointF> Points(int Series = 0) const
    {
        std::vector<QPointF> Result;
        std::ranges::copy_if(Chart().Series.at(Series).Points, std::back_inserter(Result), IsPlottable);
        return Result;
    }
    // What the active window prints.
    QStringList PrintedPages(const TPrintRecord& Record = {})
    {
        // Without this, the pages of an earlier print could pass for the new ones.
        QFile::remove(Folder("Chart.pdf"));
        // Without a printer name the output goes to a file, and the file dialog registered next
        // answers with its name.
        CurrentPrinterSetup().PrinterName.clear();
        User.Expect<QFileDialog>([this](QDialog& Dialog) {
            Dialog.findChild<QLineEdit*>("fileNameEdit")->setText(Folder("Chart.pdf"));
            Dialog.accept();
        });
        Window().PrintDisplay(cdPrinter, Record);
        return PdfPages(Folder("Chart.pdf"));
    }
    // Searches below the active view only, so another chart that is open does not answer the
    // command with its own action of the same name.
    void RunInWindow(const char* Command) const { Window().findChild<QAction*>(Command)->trigger(); }
    // A plot without a window, wanted for its display manager. Where a test uses the result within
    // one expression, the plot lives until the end of that statement, so its display manager must
    // not be kept.
    std::unique_ptr<TVisualizationDataModel> PlotOf(TContourType Quantity) const
    {
        return std::make_unique<TVisualizationDataModel>(
            *Project, nullptr, ReportCatalogue().FindInformationOfContourType(otImage, Quantity));
    }

    QString File;
    TOutputProjectManager* Project = nullptr;
    std::vector<int> Steps;
};

// Finds an entry by the start of its text, with case, since captions may go on with units or
// names. A failed assertion leaves this helper only; the test itself goes on.
void Choose(const QWidget& Dialog, const char* Axis, const char* List, const QString& Start)
{
    auto& Box = *Dialog.findChild<TCurveSourceBox*>(Axis)->findChild<QComboBox*>(List);
    const int Index = Box.findText(Start, Qt::MatchStartsWith | Qt::MatchCaseSensitive);
    ASSERT_GE(Index, 0) << qPrintable(Start);
    Box.setCurrentIndex(Index);
    // Setting the index by code does not emit this signal, which Qt keeps for choices of the user.
    Q_EMIT Box.activated(Index);
}

} // namespace

TEST_F(ChartWindows, ASettlementOverTimeFollowsTheUnitsAndTheFiles)
{
    OpenSample(skTank, 4);
    const int Node = DeepNode().Index();
    EditSteps([&](TBinaryFile& Step, int Index) {
        // Gives 0.5, 1, 2 and 4 days.
        const double Days = 0.5 * (1 << Index);
        Step.SetDblValue("MULTIPN", 15, Days);
        // The displacements lie in pairs per node, and the second one is vertical. At 4 days it is
        // -0.08 * (1 - exp(-2)) = -0.069173, the last of the expected values.
        Step.SetDblValue("UTOT___", 2 * Node + 1, -0.08 * (1 - std::exp(-Days / 2)));
    });
    TGraph Graph;
    // A curve point goes by the number of the node, which is one higher than the index used for
    // the file.
    Graph.Curves = {{TCurveSource::Of(*FindCurveVariable("Time")), TCurveSource::Of({.ID = Node + 1}, ctUy)}};
    ASSERT_TRUE(Form.ViewFactory().AddChartView(*Project, Graph));
    const double Expected[] = {-0.017696, -0.031478, -0.050570, -0.069173};
    ASSERT_EQ(Points().size(), 4u);
    for (int Index = 0; Index < 4; ++Index)
        EXPECT_NEAR(Points()[Index].y(), Expected[Index], 1e-6);

    Project->DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
    Project->DataModel().GenInfo.PresentationUnits.SetProjectUnit(unTime, "h");
    Project->DisplayUnitsChanged();
    // The open chart is converted in place: 4 days are 96 hours, and -0.069173 m are -69.173 mm.
    EXPECT_NEAR(Points().back().x(), 96, 1e-9);
    EXPECT_NEAR(Points().back().y(), -69.173, 1e-3);
    EXPECT_EQ(Chart().LeftAxis.Title, "u_y# [mm]");

    RunInWindow("mnuTable");
    const QStringList Lines =
        GetContentAsText(Window().findChild<TFrmModelTable*>()->CurrentGrid()->TableManager());
    // A line of captions and one for each of the four steps.
    ASSERT_EQ(Lines.size(), 5);
    const auto& Curves = dynamic_cast<TChartDocument&>(*Window().VisualizationData());
    EXPECT_FALSE(TTableDataCurves(*Project, Curves.ChartData()).ShowsStep());
    // The step number comes first, then the time in hours and the settlement in mm, so the table
    // follows the chosen units as well.
    EXPECT_THAT(Lines[4].simplified().toStdString(),
                testing::StartsWith(std::to_string(Steps[3]) + " 9.60000000000000E+001 -6.9173"));

    // A step without its file just loses its point: three of four are left.
    ASSERT_TRUE(QFile::remove(Project->ProjectDir().StepFile(Steps[1])));
    Form.ViewFactory().AddChartView(*Project, Graph);
    EXPECT_EQ(Points().size(), 3u);
    // A file that is cut off costs its point as well, and the user is told which file it is.
    ASSERT_TRUE(QFile::resize(Project->ProjectDir().StepFile(Steps[2]), 500));
    Form.ViewFactory().AddChartView(*Project, Graph);
    EXPECT_EQ(Points().size(), 2u);
    EXPECT_THAT(User.TakeMessages(), HasSubstr(AsShown(Project->ProjectDir().StepFile(Steps[2]))));
}

TEST_F(ChartWindows, AChartOfAFormulaFollowsItsEditing)
{
    OpenSample(skFooting, 2);
    TCalculatedResults& Formulas = Project->DataModel().CalculatedResults;
    const auto SetFormula = [&](const QString& Formula) {
        // Replaces the whole set of formulas. Formulas refers into the data model, so the views
        // see the new set when they are initialized again.
        Formulas = TCalculatedResults({{{{ctUy}}, "Settlement", "L", Formula}});
        Project->ReInitializeViews();
    };
    // A is the vertical displacement, which is negative when the soil settles, so the result is
    // positive.
    SetFormula("-1*A");
    const TSvkPoint Start = Mesh().Bounds().Min + TSvkPoint{1, 1, 0};
    TGraph Graph;
    Graph.Curves = {{.Y = TCurveSource::Of(TNodeStressPoint(DeepElement().StressPoint(1)).ToCurvePoint(),
                                           ctCalcParameter, TResultParameter("Settlement"))}};
    Form.ViewFactory().AddChartView(*Project, Graph);
    TChartWindow& OverSteps = Window();
    const auto Plot = PlotOf(ctCalcParameter);
    // The plot names the formula to use, and the curves along the cut take it over from its
    // display manager.
    Plot->DisplayManager().Parameter = TResultParameter("Settlement");
    Form.ViewFactory().AddCSCurvesView(*Project, Plot->DisplayManager(),
                                       CrossSectionPoints2D(Start, Start + TSvkPoint{4, 3, 0}, false),
                                       {Steps.back()});
    TChartWindow& AlongCut = Window();
    ASSERT_NE(&OverSteps, &AlongCut);

    // Takes the window as an argument, as Chart() would read the active one of the two.
    const auto Last = [](TChartWindow& Chart) {
        return Chart.ChartWidget().Chart().Series.at(0).Points.back().y();
    };
    const std::pair Before(Last(OverSteps), Last(AlongCut));
    EXPECT_GT(Before.first, 0);
    SetFormula("-2*A");
    // Neither chart is opened again. Twice the factor must give twice the value in both, or one of
    // them still shows the old formula.
    EXPECT_DOUBLE_EQ(Last(OverSteps), 2 * Before.first);
    EXPECT_DOUBLE_EQ(Last(AlongCut), 2 * Before.second);
}

// In front of the wall the soil is excavated in later steps: then only the retained soil is left to show.
TEST_F(ChartWindows, ACurveAlongAWallNamesTheSoilThatItShows)
{
    OpenSample(skFooting);
    const double X = TSampleModel(skFooting).WallX(0);
    // The cut lies exactly in the wall, where soil of either side could be meant. The direction in
    // which it is drawn decides which side comes first.
    const TSvkPoint Top{X, 0, 0}, Floor{X, -8, 0};
    const auto Plot = PlotOf(ctSigyyE);
    const auto Show = [&](const TSvkPoint& From, const TSvkPoint& To) {
        ASSERT_TRUE(Form.ViewFactory().AddCSCurvesView(*Project, Plot->DisplayManager(),
                                                       CrossSectionPoints2D(From, To, false),
                                                       {Steps.front(), Steps.back()}));
        ASSERT_EQ(Chart().Series.size(), 2u);
    };
    // Downwards both steps show the same side, so it is named once, in the titles of chart and
    // window.
    Show(Top, Floor);
    EXPECT_THAT(Chart().Title.toStdString(), testing::EndsWith("m, soil on the -X side"));
    EXPECT_THAT(Window().windowTitle().toStdString(), testing::EndsWith("m, soil on the -X side"));
    // A document created again from the stored view must find the same side without the window.
    const TStoredView Stored(*Window().VisualizationData(), "Curves", false);
    const auto Document = Stored.CreateDocument(*Project);
    Document->Initialize();
    EXPECT_THAT(Document->GetDescription().toStdString(), testing::EndsWith("m, soil on the -X side"));

    // Upwards the other side is preferred. It is there in the first step but dug out in the last,
    // which falls back to the retained soil, so each curve names its own side.
    Show(Floor, Top);
    EXPECT_THAT(Chart().Title.toStdString(), Not(HasSubstr("side")));
    EXPECT_THAT(Chart().Series[0].Title.toStdString(), testing::EndsWith("soil on the +X side"));
    EXPECT_THAT(Chart().Series[1].Title.toStdString(), testing::EndsWith("soil on the -X side"));
}

// The formulas end with the project; the next time there may be others, or the same in another order.
TEST_F(ChartWindows, WhatIsStoredShowsItsOwnFormulaOrNone)
{
    OpenSample(skFooting, 1);
    // The two differ in sign and size, so a mix-up would show in the value as well as in the name.
    const TCalculatedResult Own{{{ctUy}}, "Settlement", "L", "-1*A"}, Other{{{ctUy}}, "Other", "L", "5*A"};
    const auto SetFormulas = [&](std::vector<TCalculatedResult> Formulas) {
        Project->DataModel().CalculatedResults = TCalculatedResults(std::move(Formulas));
        Project->ReInitializeViews();
    };
    SetFormulas({Own});
    Project->CurvesManager().CreateChartFromDisplaytype(DeepElement().StressPoint(1), ctCalcParameter,
                                                        TResultParameter("Settlement"));
    const double Value = Points().back().y();
    EXPECT_GT(Value, 0);

    const auto Plot = PlotOf(ctCalcParameter);
    Plot->DisplayManager().Parameter = TResultParameter("Settlement");
    // One stored view each of a plot, a table and curves. These objects do not end with the
    // project, so they can be opened in the reopened one.
    std::vector Views{TStoredView(*Plot, "Plot", false)};
    const TSvkPoint Start = Mesh().Bounds().Min + TSvkPoint{1, 1, 0};
    const TCrossSectionPoints Cut = CrossSectionPoints2D(Start, Start + TSvkPoint{4, 3, 0}, false);
    ASSERT_TRUE(Form.ViewFactory().AddCrossSectionTableView(*Project, Plot->DisplayManager(), 0, Cut));
    Views.emplace_back(*Form.ActiveView()->VisualizationData(), "Table", false);
    ASSERT_TRUE(Form.ViewFactory().AddCSCurvesView(*Project, Plot->DisplayManager(), Cut, Steps));
    Views.emplace_back(*Form.ActiveView()->VisualizationData(), "Curves", false);
    // A chart names the formula in the caption of its y-axis, the other documents in their
    // description.
    const auto NameIn = [&](const TStoredView& View) {
        const auto Document = View.CreateDocument(*Project);
        Document->Initialize();
        const auto* Curves = dynamic_cast<TChartDocument*>(Document.get());
        return (Curves ? Curves->ChartData().Y.Caption : Document->GetDescription()).toStdString();
    };

    Reopen();
    // Other now takes the first place, which Own had. If a chart referred to its formula by
    // position, it would show 5*A under the name of the settlement.
    SetFormulas({Other});
    // The chart was made through the curves manager and is found in its list again.
    TGraph Graph = Project->CurvesManager().PrepareGraphs().GetGraph(0);
    Form.ViewFactory().AddChartView(*Project, Graph);
    EXPECT_THAT(Chart().Series.at(0).Title.toStdString(), testing::StartsWith("Settlement, "));
    EXPECT_TRUE(Chart().Series.at(0).Title.endsWith("(not available)"));
    EXPECT_TRUE(Points().empty());
    for (const TStoredView& View : Views)
        EXPECT_THAT(NameIn(View), HasSubstr("Settlement (not available)"));

    // Own comes back in second place. The chart that is still open must find it by itself and show
    // the former value.
    SetFormulas({Other, Own});
    EXPECT_TRUE(Chart().Series.at(0).Title.startsWith("Settlement, "));
    EXPECT_DOUBLE_EQ(Points().back().y(), Value);
    // Losing the formula and getting it back must not count as a change of the saved chart.
    EXPECT_FALSE(Window().findChild<QLabel*>("lblNote")->text().contains("not saved"));
    for (const TStoredView& View : Views)
        EXPECT_THAT(NameIn(View), HasSubstr("Settlement"));
}

TEST_F(ChartWindows, AStressPathIsOneResultAgainstAnother)
{
    OpenSample(skSlope, 1);
    const int Index = DeepElement().StressPoint(1).Index();
    EditSteps([&](TBinaryFile& Step, int) {
        const double Stress[] = {-100, -200, 50, -100}; // xx, yy, xy, zz
        // The file holds the stresses by component: first xx of all stress points, then yy, and so
        // on. Part 2 of point 7 thus lies at 2 * count + 7.
        for (int Part = 0; Part < 4; ++Part)
            Step.SetDblValue("SOILSTP", Part * Mesh().StressPointCount() + Index, Stress[Part]);
    });
    const TStressPoint Point = Mesh().StressPoint(Index);
    const TCurvePoint Place = TNodeStressPoint(Point).ToCurvePoint();
    TGraph Graph;
    Graph.Curves = {{TCurveSource::Of(Place, ctMeanEffStress), TCurveSource::Of(Place, ctDeviatoricStress)}};
    Form.ViewFactory().AddChartView(*Project, Graph);
    ASSERT_EQ(Points().size(), 1u);
    // The mean is (-100 - 200 - 100) / 3 = -133.333.
    EXPECT_NEAR(Points()[0].x(), -133.333, 1e-3);
    // From the differences of the normal stresses, 100, 100 and 0, and the shear stress:
    // sqrt((100² + 100²) / 2 + 3 * 50²) = sqrt(17500) = 132.288.
    EXPECT_NEAR(Points()[0].y(), 132.288, 1e-3);
}

TEST_F(ChartWindows, AChartOfAKnownPointIsSavedReopenedAndReported)
{
    OpenSample(skTank);
    const TNode A = DeepNode(0), B = DeepNode(1);
    const QString Title = "Node " + QString::number(A.Number());
    Project->CurvesManager().NodeStressPointList().Add(A);
    Project->CurvesManager().NodeStressPointList().Add(B);
    Project->CurvesManager().CreateChartFromDisplaytype(A, ctUy);
    EXPECT_EQ(Chart().Series.at(0).Title, "u_y#, " + Title);
    EXPECT_TRUE(Window().windowTitle().endsWith(" - " + Title + ", u_y"))
        << "it may have a chart of u_x, too";
    const std::vector<QPointF> Shown = Points();
    // Saving twice must leave a single chart in the list, which is counted after reopening.
    RunInWindow("mnuSaveChart");
    RunInWindow("mnuSaveChart");

    Reopen();
    // The key has to open the window with the saved charts and the known points, both read back
    // from disk.
    QTest::keyClick(&Form, Qt::Key_F2);
    auto* Manager = Form.findChild<TChartMainForm*>();
    ASSERT_TRUE(Manager && Manager->isVisible());
    ASSERT_EQ(Manager->findChild<QListWidget*>("lstCharts")->count(), 1);
    EXPECT_EQ(Manager->findChild<QListWidget*>("lstCharts")->item(0)->text(), Title + ", u_y");
    EXPECT_EQ(Manager->findChild<QListWidget*>("lstPoints")->count(), 2);
    Run("btnOpenChart");
    EXPECT_EQ(Points(), Shown);

    // The report works on a document of its own, made from the saved chart and without a window.
    TVisualizationDataCurves Report(*Project, Project->CurvesManager().PrepareGraphs().GetGraph(0));
    TReportResultData Data;
    Data.SetWorkingDirectory(Folder(""));
    // Magenta has the same bytes in either order of red and blue. A run of 30 such pixels in the
    // file must then come from the logo, which is 40 wide.
    QImage Logo(40, 20, QImage::Format_RGB32);
    Logo.fill(Qt::magenta);
    ASSERT_TRUE(WriteCompanyLogo(Logo));
    Report.AddImageToReport(Data, "7.1");
    // The logo is a file outside this project and would turn up in later images. The one written
    // above has it already.
    QFile::remove(GetCompanyBitmapFileName());
    const TChapter Image = Data.Chapters().at(0);
    EXPECT_TRUE(Image.Filename.endsWith("/7.1 " + Title + ".WMF")) << qPrintable(Image.Filename);
    QFile Metafile(Image.Filename);
    ASSERT_TRUE(Metafile.open(QIODevice::ReadOnly));
    const QByteArray Bytes = Metafile.readAll();
    EXPECT_TRUE(Bytes.startsWith("\xD7\xCD\xC6\x9A"));
    EXPECT_TRUE(Bytes.contains(QByteArray("\xFF\0\xFF", 3).repeated(30))) << "The frame has the user's logo.";
    // The length read from the file itself must agree with its real size, so an incomplete file is
    // noticed.
    EXPECT_EQ(22 + 2 * qFromLittleEndian<qint32>(Bytes.data() + 28), Bytes.size());
    // Kept apart from Data, whose chapters are counted below: one for the image and one for the
    // tables.
    TReportResultData Legends;
    Legends.SetWorkingDirectory(Folder(""));
    // The two images differ in nothing but the legend, so equal files would mean that the setting
    // is ignored.
    for (const bool HasLegend : {true, false}) {
        TGraph Graph = Report.Graph();
        Graph.Settings.LegendActive = HasLegend;
        Report.SetGraph(Graph);
        Report.AddImageToReport(Legends, HasLegend ? "8" : "9");
    }
    EXPECT_NE(BytesOfFile(Legends.Chapters()[0].Filename), BytesOfFile(Legends.Chapters()[1].Filename));
    Report.AddTablesToReport(Data, "7.1", false);
    ASSERT_EQ(Data.Chapters().size(), 2u);
    EXPECT_TRUE(Data.Chapters()[1].ChapterNr == "7.1.1" && QFile::exists(Data.Chapters()[1].Filename));

    // Prints the active window, which is the chart opened from the list. The description comes
    // from the print record.
    const QStringList Pages = PrintedPages({.ProjectDescription = "The canal"});
    ASSERT_EQ(Pages.size(), 1);
    EXPECT_TRUE(Pages[0].contains(Title) && Pages[0].contains("The canal")) << qPrintable(Pages[0]);

    Run("mnuCurvesManager");
    // Answers the question that deleting asks, so it must be registered before the button is
    // pressed.
    User.ExpectAndClick("Yes");
    Run("btnDeleteChart");
    // The window stays open when its chart is taken off the list, and must say that the chart is
    // no longer saved.
    EXPECT_TRUE(Window().findChild<QLabel*>("lblNote")->text().contains("not saved"));
    Reopen();
    // The window belongs to the form and survives the closing of the project, so the pointer is
    // still valid; it is merely hidden.
    EXPECT_FALSE(Manager->isVisible());
    EXPECT_EQ(Project->CurvesManager().PrepareGraphs().Count(), 0);
}

TEST_F(ChartWindows, ANewChartAndItsChangesStayInTheListWhenTheWindowCloses)
{
    OpenSample(skSlope);
    Project->CurvesManager().CreateChartFromDisplaytype(DeepNode(), ctUy);
    // This is a copy. Changes to it reach the window, and with it the list, through UpdateGraph
    // only.
    TGraph Graph = dynamic_cast<TFrmChart&>(Window()).Graph();
    Graph.Settings.ChartTitle = "Crest";
    dynamic_cast<TFrmChart&>(Window()).UpdateGraph(Graph);
    EXPECT_FALSE(Window().findChild<QLabel*>("lblNote")->text().contains("not saved"));
    Graph.Settings.ChartTitle.clear();
    dynamic_cast<TFrmChart&>(Window()).UpdateGraph(Graph);
    EXPECT_EQ(Window().VisualizationData()->GetDescription(), "Chart"); // proposed as its file's name
    Graph.Settings.ChartTitle = "Crest";
    dynamic_cast<TFrmChart&>(Window()).UpdateGraph(Graph);
    // No save command was given, so the title can only be found again if every update went into
    // the list by itself.
    Reopen();
    ASSERT_EQ(Project->CurvesManager().PrepareGraphs().Count(), 1);
    EXPECT_EQ(Project->CurvesManager().PrepareGraphs().GetGraph(0).Settings.ChartTitle, "Crest");
}

TEST_F(ChartWindows, SayWhereStepsHaveNoFile)
{
    OpenSample(skFooting);
    // The same check with and without a lost file: IsLost is both the situation and the expected
    // answer, in the window as well as on paper.
    for (const bool IsLost : {false, true}) {
        if (IsLost) {
            ASSERT_TRUE(QFile::remove(Project->ProjectDir().StepFile(Steps.at(1))));
            // Opened again, so that the project takes stock of its files without the removed one.
            Reopen();
        }
        Project->CurvesManager().CreateChartFromDisplaytype(DeepNode(), ctUy);
        EXPECT_EQ(Window().findChild<QLabel*>("lblNote")->text().contains("without a file"), IsLost);
        EXPECT_EQ(PrintedPages().join(' ').contains("without a file"), IsLost);
    }
}

TEST_F(ChartWindows, PhasesThatStartFromTheSameOneAreCurvesOfTheirOwn)
{
    OpenSample(skFooting); // its last two phases have the same parent
    Project->CurvesManager().CreateChartFromDisplaytype(DeepNode(), ctUy);
    const TPhaseDataList& Phases = Project->PhaseList();
    ASSERT_EQ(Chart().Series.size(), 2u);
    // The curves come in the order of the phases: the second last phase first, then the last.
    for (int Index = 0; Index < 2; ++Index)
        EXPECT_TRUE(
            Chart().Series[Index].Title.endsWith(", " + Phases[Phases.Count() - 2 + Index].Description()))
            << qPrintable(Chart().Series[Index].Title);
    EXPECT_EQ(Points(0).size() + Points(1).size(), Steps.size() + 1) << "both begin at the step they share";

    // Soil that was excavated before has no values in either.
    const auto Corner = std::ranges::find(Mesh().Coords(), Mesh().Bounds().Max);
    // The position among the coordinates is the index of the node. This needs a node exactly at
    // the corner of the bounds.
    Project->CurvesManager().CreateChartFromDisplaytype(Mesh().Node(int(Corner - Mesh().Coords().begin())),
                                                        ctUy);
    // The second last phase has no values here, so its curve is left out instead of being shown
    // empty.
    ASSERT_EQ(Chart().Series.size(), 1u);
    EXPECT_FALSE(Chart().Series[0].Title.contains(Phases[Phases.Count() - 2].Description()));
    EXPECT_GT(Points().size(), 1u);

    // Without any value the curve is still named, and window and paper say why it is empty.
    Project->CurvesManager().CreateChartFromDisplaytype(DeepNode(), ctVx);
    EXPECT_EQ(Chart().Series.size(), 1u);
    EXPECT_TRUE(Window().findChild<QLabel*>("lblNote")->text().startsWith("No step"));
    EXPECT_TRUE(PrintedPages().join(' ').contains("No step has values"));
}

TEST_F(ChartWindows, AFixedNodeDoesNotMove)
{
    OpenSample(skFooting); // where it has displacements of 1e-16 m
    const auto Corner = std::ranges::find(Mesh().Coords(), Mesh().Bounds().Min);
    Project->CurvesManager().CreateChartFromDisplaytype(Mesh().Node(int(Corner - Mesh().Coords().begin())),
                                                        ctUy);
    // The comparison is exact: a value of 1e-16 has to come out as zero, and not just as something
    // small.
    for (const QPointF& Point : Points())
        EXPECT_EQ(Point.y(), 0);
    for (const QPointF& Point : Points(1))
        EXPECT_EQ(Point.y(), 0);
}

TEST_F(ChartWindows, TheSettingsDialogOffersWhatThereIsAndRefusesMixedUnits)
{
    OpenSample(skTank);
    Run("mnuCurvesManager");
    User.Expect<TChartSettingsDialog>([](TChartSettingsDialog& Dialog) {
        EXPECT_EQ(Dialog.findChild<QComboBox*>("cbPoint")->count(), 1); // only the project
        Dialog.accept();
    });
    Run("btnNewChart");
    // Accepted as it is, the dialog gives a curve with one point for each step.
    EXPECT_EQ(Points().size(), Steps.size());
    // The zoom shows whether the dialog makes the chart anew: an OK without changes must keep it.
    Window().ChartWidget().ZoomIn();
    User.Expect<TChartSettingsDialog>(&QDialog::accept);
    RunInWindow("mnuChartSettings");
    EXPECT_TRUE(Window().ChartWidget().IsZoomed()) << "Nothing was changed.";

    // Only now is there a node to choose, as the dialog offers the points in the list of the
    // project.
    Project->CurvesManager().NodeStressPointList().Add(DeepNode());
    User.Expect<TChartSettingsDialog>([](TChartSettingsDialog& Dialog) {
        const auto* Ok = Dialog.findChild<QPushButton*>("btnOK");
        Choose(Dialog, "gbY", "cbPoint", "Node");
        Choose(Dialog, "gbY", "cbQuantity", "u_x#");
        // Adds a second curve, and the choices that follow apply to that one. Its point need not
        // be chosen again.
        TModalUser::Click(Dialog, "Add");
        // A pressure cannot share the y-axis with the displacement of the first curve, so OK is
        // refused until a length is chosen again.
        Choose(Dialog, "gbY", "cbQuantity", ColumnCaptionOf(ctPActive));
        EXPECT_FALSE(Ok->isEnabled());
        Choose(Dialog, "gbY", "cbQuantity", "u_y#");
        EXPECT_TRUE(Ok->isEnabled());
        Choose(Dialog, "gbX", "cbQuantity", "End time");
        EXPECT_TRUE(Ok->isEnabled()) << "The other curve is drawn over the time, too.";
        TModalUser::Click(Dialog, "Invert y-axis");
        Dialog.accept();
    });
    RunInWindow("mnuChartSettings");
    EXPECT_FALSE(Window().ChartWidget().IsZoomed()) << "The new curves may lie elsewhere.";
    EXPECT_EQ(Chart().LeftAxis.Title, "u_x#, u_y# [m]");
    EXPECT_EQ(Chart().BottomAxis.Title, "End time [day]");
    EXPECT_TRUE(Chart().LeftAxis.Inverted);
    EXPECT_EQ(Points(1).size(), Steps.size());
}

TEST_F(ChartWindows, TheSearchListsTheNearestPointsAndATickSelectsOne)
{
    OpenSample(skSlope);
    const auto Plot = PlotOf(ctUy);
    // The plot needs its data before it can look for points near a place.
    Plot->Initialize();
    TFormSelectPoints Window(&Form);
    Window.UpdateProject(Project);
    auto* Search = Window.findChild<QPushButton*>("btnSearch");
    // Without a function that finds points there is nothing to search with.
    EXPECT_FALSE(Search->isEnabled());
    Window.SetGetClosestNodesandStressPointsFunc(
        [&](const TSvkPoint& Point) { return Plot->GetClosestNodesandStressPoints(Point); });
    const auto ShowLengthsIn = [&](const char* Unit) {
        Project->DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, Unit);
        Project->DisplayUnitsChanged();
    };
    ShowLengthsIn("mm");
    const TNode Node = DeepNode();
    // Typed, but not left.
    Window.findChild<TSvkValueEdit*>("edX")->selectAll();
    // Inserted like typed text, while the field is in mm. The change to m must first take in what
    // is typed and then convert it: 1000 becomes 1.
    Window.findChild<TSvkValueEdit*>("edX")->insert(QString::number(1000 * Node.Coord().X, 'f', 6));
    Window.findChild<TSvkValueEdit*>("edY")->SetValue(1000 * Node.Coord().Y);
    ShowLengthsIn("m");
    EXPECT_NEAR(Window.findChild<TSvkValueEdit*>("edX")->Value(), Node.Coord().X, 1e-6);
    // Searches with the converted values. The node itself lies at that place and must come first.
    Search->click();

    const auto &Found = *Window.findChild<QListWidget*>("lstFound"),
               &Selected = *Window.findChild<QListWidget*>("lstPoints");
    ASSERT_EQ(Found.count(), 11);
    // A tick is the choice itself: the node becomes known to the project and appears in the other
    // list.
    Found.item(0)->setCheckState(Qt::Checked);
    EXPECT_TRUE(Project->CurvesManager().NodeStressPointList().IsKnown(Node));
    ASSERT_EQ(Selected.count(), 1);
    Selected.item(0)->setSelected(true);
    // Deleting goes the other way and must also take the tick away, or the lists would disagree.
    TModalUser::Click(Window, "Delete");
    EXPECT_EQ(Found.item(0)->checkState(), Qt::Unchecked);
    EXPECT_EQ(Project->CurvesManager().NodeStressPointList().Count(), 0);
}

// Other points are near then: the soil has moved, or was dug out.
TEST_F(ChartWindows, ThePointsNearAPlaceAreThoseOfTheLoadedStep)
{
    OpenSample(skSlope);
    TFormSelectPoints Window(&Form);
    Window.UpdateProject(Project);
    Window.SetGetClosestNodesandStressPointsFunc(
        [this](const TSvkPoint&) { return std::vector{TNodeStressPoint(Mesh().Node(Project->Phase()))}; });
    // Giving a place starts a search at once, without the button.
    Window.SetSelectPoint({});
    const auto& Found = *Window.findChild<QListWidget*>("lstFound");
    const QString Before = Found.item(0)->text();
    ASSERT_EQ(Project->SetPhase(1), ceNone);
    ASSERT_EQ(Found.count(), 1);
    EXPECT_NE(Found.item(0)->text(), Before);
}

TEST_F(ChartWindows, EnterSearchesOrOpensTheChart)
{
    OpenSample(skSlope);
    Project->CurvesManager().CreateChartFromDisplaytype(DeepNode(), ctUy);
    // Closed, so that a chart in front at the end can only have been opened by the Return key.
    Form.ActiveView()->close();
    Form.activateWindow();
    // The focus and the keys work in an active window only, and activation may take a while.
    ASSERT_TRUE(QTest::qWaitForWindowActive(&Form));
    Run("mnuCurvesManager");
    auto* Manager = Form.findChild<TChartMainForm*>();
    Manager->activateWindow();
    ASSERT_TRUE(QTest::qWaitFor([&] { return QApplication::activeWindow() == Manager; }));
    // The button has the focus just before the field. Return in the field must search and not
    // press the button, which would close the window.
    Manager->findChild<QPushButton*>("btnClose")->setFocus();
    Manager->findChild<QWidget*>("edX")->setFocus();
    QTest::keyClick(Manager->findChild<QWidget*>("edX"), Qt::Key_Return);
    EXPECT_TRUE(Manager->isVisible());
    EXPECT_GT(Manager->findChild<QListWidget*>("lstFound")->count(), 0);
    auto* Charts = Manager->findChild<QListWidget*>("lstCharts");
    Charts->setFocus();
    // In the list, Return opens the chart and closes this window.
    QTest::keyClick(Charts, Qt::Key_Return);
    EXPECT_FALSE(Manager->isVisible());
    EXPECT_TRUE(qobject_cast<TFrmChart*>(Form.ActiveView()));
}

TEST_F(ChartWindows, TakeTheKeysThatAreMeantForThem)
{
    OpenSample(skSlope);
    Run("mnuCurvesManager");
    auto& Manager = *Form.findChild<TChartMainForm*>();
    User.Expect<TChartSettingsDialog>(&QDialog::accept);
    // A real click, so that the focus moves as it does for a user who opens a chart from this
    // window.
    QTest::mouseClick(Manager.findChild<QPushButton*>("btnNewChart"), Qt::LeftButton);
    Form.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&Form));
    const auto* Chart = qobject_cast<TFrmChart*>(Form.ActiveView());
    ASSERT_TRUE(Chart);
    // Sent to the window and not to the chart, so the key arrives only if the new chart has the
    // focus.
    QTest::keyClick(Form.windowHandle(), Qt::Key_Plus);
    EXPECT_TRUE(Chart->ChartWidget().IsZoomed()) << "A new chart takes no keys.";

    RunInWindow("mnuTable");
    auto* Table = Chart->findChild<TFrmModelTable*>();
    // The table lies inside the chart window. A key pressed in it must not switch the views behind
    // it.
    QTest::keyClick(Table->CurrentGrid(), Qt::Key_Tab, Qt::ControlModifier);
    EXPECT_EQ(Form.ActiveView(), Chart) << "Another view came behind the table.";
    Table->close();
    // With the table closed the same key does switch, which shows that the check above was no
    // accident.
    QTest::keyClick(&Chart->ChartWidget(), Qt::Key_Tab, Qt::ControlModifier);
    EXPECT_NE(Form.ActiveView(), Chart);

    Run("mnuCurvesManager");
    EXPECT_EQ(Manager.focusWidget()->objectName(), "lstCharts");
}

TEST_F(ChartWindows, BeforeACalculationTheSearchFillsTheListsForTheKernelUpToTen)
{
    // Opened for choosing points before the calculation. In this mode a tick goes to the selection
    // of the project and not to the points for curves.
    Project = &Form.Opener().LoadProject({Write(skSlope, "Project"), -1, catMeshPointSelection})->Manager;
    // The count checked below must start from nothing.
    Project->SelectionManager().Clear();
    TFormSelectPoints Window(&Form);
    Window.UpdateProject(Project);
    Window.SetGetClosestNodesandStressPointsFunc([this](const TSvkPoint&) {
        std::vector<TNodeStressPoint> Nodes;
        // Eleven nodes are offered, one more than can be chosen, so the last tick must be refused.
        for (int Index = 0; Index < 11; ++Index)
            Nodes.emplace_back(Mesh().Node(Index));
        return Nodes;
    });
    Window.SetSelectPoint({});
    const auto& Found = *Window.findChild<QListWidget*>("lstFound");
    for (int Row = 0; Row < Found.count(); ++Row)
        Found.item(Row)->setCheckState(Qt::Checked);

    EXPECT_THAT(User.TakeMessages(), HasSubstr("Maximum number of nodes"));
    // The refused tick is taken back, and the ten before it stay in both the list and the
    // selection.
    EXPECT_EQ(Found.item(10)->checkState(), Qt::Unchecked);
    EXPECT_EQ(Project->SelectionManager().NodeCount(), 10);
    EXPECT_EQ(Window.findChild<QListWidget*>("lstPoints")->count(), 10);
    EXPECT_EQ(Project->CurvesManager().NodeStressPointList().Count(), 0);

    // Choosing them is only useful if the results offer them.
    File = Folder("Project/" + QFileInfo(Project->HomeProjectFileName()).fileName());
    // Opened as results this time, the same project offers the ten nodes chosen above for its
    // curves.
    Reopen();
    EXPECT_EQ(Project->CurvesManager().NodeStressPointList().GetNrNodes(), 10);
}

TEST_F(ChartWindows, TheSearchFindsPointsOnACutToo)
{
    OpenSample(skSlope);
    const TSvkPoint Low = Mesh().Bounds().Min, High = Mesh().Bounds().Max;
    // The cut is level, one unit above the lower bound and one unit short of either side. A
    // negative result would mean that no view was made.
    ASSERT_GE(Form.ViewFactory().AddCrossSectionView(
                  *Project, &PlotOf(ctUy)->DisplayManager(),
                  CrossSectionPoints2D(Low + TSvkPoint{1, 1, 0}, {High.X - 1, Low.Y + 1, 0}, false)),
              0);
    const auto& Cut = dynamic_cast<TVisualizationData&>(*Form.ActiveView()->VisualizationData());
    // The view shows the cut only, yet a search at the place of a mesh node must give this node
    // first and not a point of the cut.
    const auto Found = Cut.GetClosestNodesandStressPoints(DeepNode().Coord());
    ASSERT_FALSE(Found.empty());
    EXPECT_EQ(Found.front(), TNodeStressPoint(DeepNode()));
}

TEST_F(ChartWindows, TheSearchWorksBesideAChartToo)
{
    OpenSample(skSlope);
    Project->CurvesManager().CreateChartFromDisplaytype(DeepNode(), ctUy);
    Form.findChild<QAction*>("mnuCurvesManager")->trigger();
    auto& Manager = *Form.findChild<TChartMainForm*>();
    // The chart in front has no geometry in which to look for points, so the search has to get
    // them from elsewhere in the project.
    Manager.SetSelectPoint(DeepNode(1).Coord());
    EXPECT_TRUE(Manager.findChild<QPushButton*>("btnSearch")->isEnabled());
    EXPECT_GT(Manager.findChild<QListWidget*>("lstFound")->count(), 0);
}

TEST_F(ChartWindows, CurvesAlongACutCompareStepsAndAreStored)
{
    OpenSample(skFooting, 3);
    const TSvkPoint Start = Mesh().Bounds().Min + TSvkPoint{1, 1, 0};
    EditSteps([&](TBinaryFile& Step, int Index) {
        // The settlement grows with the square of the distance in X. At the end of the cut, 4
        // further, it is 0.001 * 16 = 0.016 in the first step and 0.048 in the third.
        for (int Node = 0; Node < Mesh().FileNodeCount(); ++Node)
            Step.SetDblValue("UTOT___", 2 * Node + 1,
                             -0.001 * (Index + 1) * std::pow(Mesh().Coords()[Node].X - Start.X, 2));
    });
    ASSERT_TRUE(Form.ViewFactory().AddCSCurvesView(
        *Project, PlotOf(ctUy)->DisplayManager(),
        CrossSectionPoints2D(Start, Start + TSvkPoint{4, 3, 0}, false), {Steps[0], Steps[2]}));
    // The first round checks the chart as made, the second the one opened from what is stored
    // here.
    Window().SaveView(true);
    for (int Round = 0; Round < 2; ++Round) {
        ASSERT_EQ(Chart().Series.size(), 2u);
        EXPECT_EQ(Chart().Title, "Cross section curves, u\\_y, (1 / -19) - (5 / -16) m");
        EXPECT_NEAR(Points(0).front().x(), 0, 1e-9);
        // The distance runs along the cut: 4 across and 3 up make 5.
        EXPECT_NEAR(Points(0).back().x(), 5, 1e-9);
        EXPECT_NEAR(Points(0).back().y(), -0.016, 1e-9);
        EXPECT_NEAR(Points(1).back().y(), -0.048, 1e-9);
        ASSERT_TRUE(
            Form.ViewFactory().AddFromStoredView(*Project, Project->StoredViewList().GetStoredViews(0)));
    }

    // A tensor has three values at a point.
    ASSERT_TRUE(Form.ViewFactory().AddCSCurvesView(
        *Project, PlotOf(ctPrincipalEffectiveStress)->DisplayManager(),
        CrossSectionPoints2D(Start, Start + TSvkPoint{4, 3, 0}, false), {Steps[0]}));
    // One step gives three curves here, one for each principal stress, in the order of their
    // numbers.
    ASSERT_EQ(Chart().Series.size(), 3u);
    EXPECT_TRUE(Chart().Series[0].Title.endsWith(CaptionOf(ctSigmaEffective1)));
    EXPECT_LT(Points(0).front().y(), Points(1).front().y()) << "compression is negative";
    EXPECT_LT(Points(2).front().y(), 0);

    // The connectivity plot has no quantity: that is no line of zeros.
    EXPECT_FALSE(Form.ViewFactory().AddCSCurvesView(
        *Project, PlotOf(ctCUtot)->DisplayManager(),
        CrossSectionPoints2D(Start, Start + TSvkPoint{4, 3, 0}, false), {Steps[0]}));
    EXPECT_THAT(User.TakeMessages(), HasSubstr("no results"));
}

// A curve that ends at concrete must not look as if there were no stress.
TEST_F(ChartWindows, NonporousMaterialThatTheUserHidesIsNamed)
{
    OpenSample(skPiles, 2);
    const auto ElementOf = [&](bool IsNonporous) {
        // The element must be active, or its curve would be empty for another reason than the one
        // tested.
        const auto Wanted = [&](int Element) {
            const int Cluster = Mesh().ClusterOf(Element);
            return Mesh().IsActive(Element) &&
                   MaterialIsNonporous(Project->DataModel().Clusters[Cluster].Material) == IsNonporous;
        };
        int Element = 0;
        // The search has no end of its own and relies on the sample having active elements of both
        // kinds.
        while (!Wanted(Element))
            ++Element;
        return Element;
    };
    for (const bool IsConcrete : {true, false}) {
        const int Element = ElementOf(IsConcrete);
        const TStressPoint Point = Mesh().Element(Element).StressPoint(0);
        TGraph Graph;
        Graph.Curves = {{.Y = TCurveSource::Of(TNodeStressPoint(Point).ToCurvePoint(), ctSigyyE)}};
        // The cut reaches only 0.01 to either side of the centre, so that it meets the material of
        // this element.
        const TSvkPoint Middle = Mesh().Element(Element).CenterPoint(), Side{0.01, 0, 0};
        for (const bool IsAlongCut : {true, false}) {
            SCOPED_TRACE(
                QString("concrete %1, along a cut %2").arg(IsConcrete).arg(IsAlongCut).toStdString());
            if (IsAlongCut)
                ASSERT_TRUE(Form.ViewFactory().AddCSCurvesView(
                    *Project, PlotOf(ctSigyyE)->DisplayManager(),
                    CrossSectionPoints3DLine(Middle - Side, Middle + Side, false), {Steps.back()}));
            else
                ASSERT_TRUE(Form.ViewFactory().AddChartView(*Project, Graph));
            // The setting changes while the window is open, and its note must come and go with it.
            for (const bool IsShown : {false, true}) {
                Project->SetShowStressForNonPorous(IsShown);
                const QString Word = "Hidden: nonporous material";
                // Of the four cases only hidden concrete has the word: soil has nothing to hide,
                // and shown concrete needs no excuse.
                const bool HasWord = IsConcrete && !IsShown;
                EXPECT_EQ(Window().findChild<QLabel*>("lblNote")->text().contains(Word), HasWord);
                const auto& Document = dynamic_cast<TChartDocument&>(*Window().VisualizationData());
                EXPECT_EQ(Document.Notes().contains(Word), HasWord);
                const auto Tables = Document.Tables();
                Tables->Initialize();
                // Whoever sees just the table must learn it as well, so its caption carries the
                // note too.
                EXPECT_EQ(Tables->TableManager(0).Caption.contains(Word), HasWord);
            }
        }
    }
}

TEST_F(ChartWindows, ACurveThatIsNotSmoothedSaysSoAndStaysSoWhenEditedAndReopened)
{
    OpenSample(skBlock);
    const TStructure& Plate = Project->DataModel().Structures.Items(fsPlate)[0];
    // Each node is taken as part of the plate, since structural results belong to the structure
    // and not to the node alone.
    const TNodeStressPoint A(Mesh().Node(Plate.Nodes[0]), Plate), B(Mesh().Node(Plate.Nodes[1]), Plate);
    Project->CurvesManager().NodeStressPointList().Add(B);
    // The last argument switches the smoothing off.
    Project->CurvesManager().CreateChartFromDisplaytype(A, ctPlaneStructureM11, {}, false);
    const QString Quantity = ColumnCaptionOf(ctPlaneStructureM11) + ", not smoothed, ";
    EXPECT_TRUE(Chart().Series.at(0).Title.startsWith(Quantity + NameOf(A.ToCurvePoint())));
    const QString NameOfB = Quantity + NameOf(B.ToCurvePoint());
    // Changes the point and nothing else. The dialog must hand on that the curve is not smoothed,
    // although it was not touched.
    User.Expect<TChartSettingsDialog>([&](TChartSettingsDialog& Dialog) {
        Choose(Dialog, "gbY", "cbPoint", DescriptionOf(Project->DataModel(), B.ToCurvePoint()));
        Dialog.accept();
    });
    // The chart has no title of its own choosing, so the title names the point and changes with
    // it.
    EXPECT_EQ(Chart().Title, NameOf(A.ToCurvePoint()));
    RunInWindow("mnuChartSettings");
    EXPECT_EQ(Chart().Title, NameOf(B.ToCurvePoint()));
    EXPECT_TRUE(Chart().Series.at(0).Title.startsWith(NameOfB));
    const std::vector<QPointF> Shown = Points();
    RunInWindow("mnuSaveChart");
    Reopen();
    TGraph Graph = Project->CurvesManager().PrepareGraphs().GetGraph(0);
    ASSERT_TRUE(Form.ViewFactory().AddChartView(*Project, Graph));
    EXPECT_TRUE(Chart().Series.at(0).Title.startsWith(NameOfB));
    // Smoothed values could differ from these, so equal points show that the setting was stored
    // and not just the name.
    EXPECT_EQ(Points(), Shown);

    // Structures in 2D are never smoothed, and need no word about it.
    OpenSample(skFooting, 1);
    const TStructure& Wall = Project->DataModel().Structures.Items(fsPlate2D)[0];
    Project->CurvesManager().CreateChartFromDisplaytype(TNodeStressPoint(Mesh().Node(Wall.Nodes[0]), Wall),
                                                        ct2DM, {}, false);
    EXPECT_FALSE(Chart().Series.at(0).Title.contains("smoothed")) << Chart().Series[0].Title.toStdString();

    const auto Plot = PlotOf(ctSigyyE);
    const TSvkPoint Start = Mesh().Bounds().Min + TSvkPoint{1, 1, 0};
    for (const bool IsSmoothed : {true, false}) {
        // For curves along a cut, the setting comes from the plot, and the title of the axis has
        // to tell.
        Plot->DisplayManager().SmoothMode = IsSmoothed;
        ASSERT_TRUE(Form.ViewFactory().AddCSCurvesView(
            *Project, Plot->DisplayManager(), CrossSectionPoints2D(Start, Start + TSvkPoint{4, 3, 0}, false),
            Steps));
        EXPECT_EQ(Chart().LeftAxis.Title.contains("not smoothed"), !IsSmoothed);
    }
}

TEST_F(ChartWindows, TheNumbersOfManyCurvesAreOneTable)
{
    OpenSample(skSlope);
    TChartData Data{.Title = "Cut", .X = {"Distance", "m"}, .Y = {"Settlement", "mm"}};
    // Each series has two points, given as step, x and y. The last of them all is 0.25 * 2000 =
    // 500.
    for (int Step = 1; Step <= 2000; ++Step)
        Data.Series.push_back({.Title = "Step " + QString::number(Step),
                               .Points = {{Step, 0, 0.5 * Step}, {Step, 1, 0.25 * Step}}});
    TTableDataCurves Tables(*Project, Data);
    Tables.Initialize();
    ASSERT_EQ(Tables.NrTabels(), 1);
    const QStringList Lines = GetContentAsText(Tables.TableManager(0));
    // One line of captions and two lines for each of the 2000 curves, all in a single table.
    ASSERT_EQ(Lines.size(), 1 + 2 * 2000);
    EXPECT_EQ(Lines.last().simplified().toStdString(),
              "Step 2000 2000 1.00000000000000E+000 5.00000000000000E+002");

    // The steps are always there.
    Data.X.HasWholeNumbers = true;
    // Over the steps, x is the step already and needs no column of its own. With many curves there
    // are name, step and value; with one the name goes too. The count must fall, as resizing
    // upwards would add empty series.
    for (const std::size_t Count : {2000, 1}) {
        Data.Series.resize(Count);
        TTableDataCurves OverSteps(*Project, Data);
        OverSteps.Initialize();
        EXPECT_EQ(OverSteps.TableManager(0).ColumnCount(), Count > 1 ? 3 : 2);
    }
}

TEST_F(ChartWindows, StructureCurvesRunAlongLinesAndAlongCutAreas)
{
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        SCOPED_TRACE(Kind);
        File = Write(Kind, InfoOf(Kind).Name);
        Reopen();
        const bool Is3D = Project->Is3D();
        // Refers into the project opened in this round and is not to be used after the next
        // Reopen.
        const TStructureList& Structures = Project->DataModel().Structures;
        // The wall is the chain with the lowest node.
        const auto Level = [&](int Node) { return Is3D ? Mesh().Coords()[Node].Z : Mesh().Coords()[Node].Y; };
        const TStructure Foot =
            std::ranges::min(Structures.Items(Is3D ? fsPlate : fsPlate2D), {},
                             [&](const TStructure& Plate) { return Level(Plate.FirstNode()); });
        TStructureChoice Wall{.Indices = std::vector<int>()};
        // A wall consists of many plates that share a chain number, and the choice lists each of
        // them by its ID.
        for (const TStructure& Plate : Structures.Items(Foot.StructureType()))
            if (Plate.ChainNo == Foot.ChainNo)
                Wall.Indices->push_back(Plate.GlobalID);
        double Top = -1e9, Bottom = 1e9;
        for (const int ID : *Wall.Indices)
            for (const int Node :
                 std::span(Structures.Find(ID)->Nodes).first(Structures.Find(ID)->NodeCount)) {
                Top = std::max(Top, Level(Node));
                Bottom = std::min(Bottom, Level(Node));
            }

        const auto Plot = PlotOf(ctUx);
        // In 2D a wall is a line along which a curve can run. In 3D it is an area, and the user is
        // told to cut it first.
        EXPECT_EQ(
            Form.ViewFactory().AddStructureCurvesView(*Project, Plot->DisplayManager(), Wall, {Steps.back()}),
            !Is3D);
        const TSvkPoint Place = Foot.MP(Mesh());
        if (Is3D) {
            EXPECT_THAT(User.TakeMessages(), HasSubstr("cross section"));
            ASSERT_TRUE(Form.ViewFactory().AddStructureCSCurvesView(
                *Project, Plot->DisplayManager(), Wall,
                CrossSectionPointsVertical(Place, Place + TSvkPoint{1, 0, 0}, false, true), {Steps.back()}));
        }
        // What follows is checked on the view opened from storage, so storing must keep the chosen
        // structures and the cut.
        Window().SaveView(true);
        ASSERT_TRUE(
            Form.ViewFactory().AddFromStoredView(*Project, Project->StoredViewList().GetStoredViews(0)));
        ASSERT_EQ(Chart().Series.size(), 1u);
        EXPECT_TRUE(Chart().Title.contains(", Structure c")) << "no name: " << Chart().Title.toStdString();
        // Points() drops what cannot be plotted, so equal sizes mean that there is a value at each
        // place.
        EXPECT_EQ(Points().size(), Chart().Series[0].Points.size()) << "The line has gaps";
        // The distance starts at one end of the wall and must cover its full height.
        EXPECT_NEAR(Points().back().x(), Top - Bottom, 1e-6);
        const TSampleModel Drawn(Kind);
        const auto ExactAt = [&](double Height) {
            const TSvkPoint Point =
                Is3D ? TSvkPoint{Place.X, Place.Y, Height} : TSvkPoint{Place.X, Height, 0};
            return testing::DoubleNear(TClosedForm(Drawn, Steps.back()).TotalDisplacement(Point).X, 1e-3);
        };
        // The line may start at the top or at the foot, so the two end values are compared in
        // either order.
        EXPECT_THAT((std::array{Points().front().y(), Points().back().y()}),
                    testing::UnorderedElementsAre(ExactAt(Top), ExactAt(Bottom)));
    }
}

TEST_F(ChartWindows, ATitleNamesStructuresAsTheExplorerDoes)
{
    File = WriteSampleProject(Folder("Project"), {.Kind = skPiles, .StepCount = 1});
    // Done before the project is opened, so that it reads the changed name. An underscore has a
    // meaning in the markup of titles and must come out as a plain character.
    for (QDirIterator Files(Folder("Project"), {"*.E0?"}, QDir::Files, QDirIterator::Subdirectories);
         Files.hasNext();) {
        QFile Explorer(Files.next());
        ASSERT_TRUE(Explorer.open(QIODevice::ReadWrite));
        const QByteArray Text = Explorer.readAll().replace("\"Tie beam\"", "\"Tie_beam\"");
        Explorer.seek(0);
        // Both names are equally long, so writing from the start replaces the whole file and
        // leaves no old bytes behind.
        Explorer.write(Text);
    }
    Reopen();
    TStructureChoice Beams{.Indices = std::vector<int>()};
    for (const TStructure& Beam : Project->DataModel().Structures.Items(fsBeam))
        Beams.Indices->push_back(Beam.GlobalID);
    const auto Plot = PlotOf(ctUx);
    ASSERT_TRUE(
        Form.ViewFactory().AddStructureCurvesView(*Project, Plot->DisplayManager(), Beams, {Steps.back()}));
    EXPECT_TRUE(MarkupToPlainText(Chart().Title).contains("Tie_beam")) << Chart().Title.toStdString();
}

TEST_F(ChartWindows, TheChartOfAHeatPipeFollowsTheStep)
{
    OpenSample(skHeatPipes);
    // The view takes the pipe from the selection, so this must come first.
    Project->SelectionManager().SelectStructuralElementChain(esHeatpipe, 2);
    ASSERT_TRUE(Form.ViewFactory().AddHeatpipeCurvesView(*Project, nullptr));
    // Starts with the last step and goes back by one, so the second round fails if the chart keeps
    // the values of the first.
    for (const int Step : {Steps.back(), Steps[Steps.size() - 2]}) {
        Form.ChangeStep(Step, Project->PhaseList().DeterminePhaseIDOfStep(Step));
        const TVarmonData& Data = Project->DataModel().VarmonData;
        ASSERT_EQ(Chart().Series.size(), 3u);
        // The chart is drawn over the height: x is the temperature and y the level of the node.
        // Node numbers start at 1 and coordinates at 0, hence the - 1.
        EXPECT_EQ(Points(1).back(),
                  QPointF(Data.HPTemp[1].back().RefOut, Mesh().Coords()[Data.MshHeatpipes[1].back() - 1].Y));
    }
}
