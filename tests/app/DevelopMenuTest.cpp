/*
 * Triggers the items of the developer menu by their captions and checks the files, clipboard
 * texts, dialogs and views that result. The fixture makes a work folder current for each test, so
 * exports with relative paths land where FilesOf can list them, and goes back to the former folder
 * at the end. Handlers for dialogs are registered with User before the item is invoked. The last
 * test subdivides a project on disk and compares the folder and the element count before and
 * after.
 */
#include "PlotWindowFixture.h"
#include "catalogue/ReportCatalogue.h"
#include "charts/FormCSCurves.h"
#include "devtools/windows/DisplayManForm.h"
#include "devtools/windows/FormHistogram.h"
#include "devtools/windows/GridResultSizeForm.h"
#include "devtools/windows/PhaseTreeForm.h"
#include "selftest/BuiltInTests.h"
#include "selftest/TestRunnerForm.h"
#include "support/DivisibleSample.h"
#include "support/FolderHashes.h"
#include "support/HasMatch.h"
#include "views/dialogs/OpenGLPropForm.h"
#include "widgets/ValueEdit.h"
#include "widgets/chart/SorvikChart.h"
#include "windows/steps/SelectSteps.h"

#include <QCheckBox>
#include <QClipboard>
#include <QComboBox>
#include <QListWidget>
#include <QMenuBar>
#include <QTreeWidget>

// What the program hides from its users: the developer menu and the self-tests.

namespace {

class DevelopMenu : public TPlotWindowFixture
{
protected:
    DevelopMenu()
    {
        RegisterBuiltInTests();
        QDir().mkpath(Folder("work"));
        QDir::setCurrent(Folder("work"));
    }
    // Runs before the base class takes Folder down, so the process has left the work folder by
    // then.
    ~DevelopMenu() override
    {
        QDir::setCurrent(FormerFolder);
        FreeTestCoverage();
    }

    // Needs an exact caption. Triggering the action works although its menu is not in the menu
    // bar.
    void Invoke(const QString& Caption) const
    {
        const QList<QAction*> Items = View().ViewMenus().Menu(mnuTest).actions();
        const auto Item = std::ranges::find(Items, Caption, &QAction::text);
        ASSERT_TRUE(Item != Items.end()) << qPrintable(Caption);
        (*Item)->trigger();
        Settle();
    }
    void ShowTotalDisplacements() const
    {
        View().Commands().HandlePlotReportInformationClicked(ReportCatalogue()[riTotalDisplacements], {});
    }
    // The files that the item adds, by their paths.
    QStringList FilesOf(const QString& Caption) const
    {
        // Compares the folder before and after, so a file that is merely overwritten does not
        // count as added.
        const QStringList Before = Folder.Contents();
        Invoke(Caption);
        QStringList Added = Folder.Contents();
        Added.removeIf([&](const QString& Name) { return Before.contains(Name); });
        return Added;
    }

    // Initialised before the constructor body changes the current folder; assigned later in that
    // body it could hold the wrong one.
    const QString FormerFolder = QDir::currentPath();
};

TEST_F(DevelopMenu, AKeyOpensTheSelfTestsAndAllPass)
{
    User.Expect<TTestRunnerForm>([](TTestRunnerForm& Runner) {
        // The pattern wants at least two digits, so ten or more tests must have passed.
        TModalUser::Click(Runner, "Run");
        EXPECT_THAT(Runner.findChild<QLabel*>("lblSummary")->text().toStdString(),
                    HasMatch("passed: [1-9][0-9]+, failures: 0, errors: 0"));
        TModalUser::Click(Runner, "Close");
    });
    Press(Qt::Key_U, Qt::ControlModifier | Qt::AltModifier);
}

TEST_F(DevelopMenu, EachExportWritesItsFileOnlyWhereItApplies)
{
    // An empty entry means that the item writes nothing for that sample. Several files are joined
    // by a blank, as for STL. The folders 1 and 2 belong to the first and second sample shown, so
    // the order of the kinds below matters.
    const struct
    {
        const char *Caption, *In2D, *In3D;
    } Rows[] = {{"Export POV", "work/Canal.pov", "work/Footing3D.pov"},
                {"Export Visualization Data", "", ""},
                {"Export Silverlight", "work/Canal.xaml", "work/Footing3D.xaml"},
                {"Export JSON", "1/Canal.json", ""},
                {"Export HTML Canvas", "work/Canal.html", "work/Footing3D.html"},
                {"Export STL", "", "2/Footing3D.stl 2/Footing3Dstla"},
                {"Dump raw", "", "work/Footing3D.raw"},
                {"Dump df3", "", "work/Footing3D.df3x"},
                {"Code export", "1/Canal.cpp", "2/Footing3D.cpp"},
                {"Structure to text", "1/structures.txt", "2/structures.txt"},
                {"Test prepare countourtype", "", ""},
                {"test mat", "", ""}};
    for (const TSampleKind Kind : {skSlope, skBlock}) {
        Show(Kind);
        ShowTotalDisplacements();
        for (const auto& Row : Rows)
            EXPECT_EQ(FilesOf(Row.Caption).join(' '), Kind == skSlope ? Row.In2D : Row.In3D) << Row.Caption;
        EXPECT_EQ(FilesOf("Export WebGL").size(), 4);
    }
    // The text file starts with the UTF-8 byte order mark.
    EXPECT_TRUE(BytesOfFile(Folder("2/structures.txt")).startsWith("\xEF\xBB\xBF"));
}

TEST_F(DevelopMenu, ItStaysHiddenButItsItemsWork)
{
    Show(skSlope);
    EXPECT_FALSE(Form.menuBar()->actions().contains(View().ViewMenus().Menu(mnuTest).menuAction()));
    EXPECT_THROW(Invoke("Exception"), ESvkException);

    for (const auto& [Caption, Text] : {std::pair{"Contour in Menu", "\n    41\tTotal displacements"},
                                        {"Contour options", "| 4 | ctUx |"},
                                        {"Export possible results to wiki", "===== 3D Tables ====="},
                                        {"Result used in unittests", "... Cross Section ..."}}) {
        Invoke(Caption);
        EXPECT_TRUE(QGuiApplication::clipboard()->text().contains(Text)) << Caption;
    }

    Invoke("OpenGL properties");
    ASSERT_TRUE(TFormOpenGLProp::IsShown());
    auto* Properties = Form.findChild<TFormOpenGLProp*>();
    EXPECT_GT(Properties->findChild<QTreeWidget*>()->topLevelItemCount(), 0);
    Properties->close();
    User.Expect<TPhaseTreeForm>([](TPhaseTreeForm& Dialog) {
        EXPECT_EQ(Dialog.findChild<QTreeWidget*>()->topLevelItemCount(), 1);
        Dialog.reject();
    });
    Invoke("Phase tree");

    // Adds up the heights of all bars in the dialog's first series, which gives the number of
    // values that the histogram has sorted in. The handler fills Sum while Invoke runs.
    const auto CountIn = [&](const char* Caption) {
        double Sum = 0;
        User.Expect<TFormHistogram>([&](TFormHistogram& Dialog) {
            for (const QPointF& Bar : Dialog.findChild<TSorvikChart*>()->Chart().Series[0].Points)
                Sum += Bar.y();
            Dialog.reject();
        });
        Invoke(Caption);
        return Sum;
    };
    // Every node is either a corner or a mid node, so a node lost or counted twice would change
    // the total.
    EXPECT_EQ(CountIn("Corner node influences histogram") + CountIn("Mid node influences histogram"),
              View().Document().DataModel().Mesh.FileNodeCount());
    ShowTotalDisplacements();
    EXPECT_EQ(CountIn("Histogram"), View().Document().GetValues().size());

    // Cancel comes first: the check at the start of the second round then shows that it changed
    // nothing.
    for (const char* Button : {"Cancel", "OK"}) {
        EXPECT_NE(Display().ResultGridStep.X, 6);
        User.Expect<TGridResultSizeForm>([Button](TGridResultSizeForm& Dialog) {
            Dialog.findChild<TSvkValueEdit*>("edtNrPoints1")->SetValue(8);
            TModalUser::Click(Dialog, Button);
        });
        Invoke("Grid size");
    }
    EXPECT_EQ(Display().ResultGridStep.X, 6);
}

TEST_F(DevelopMenu, TheDisplayFormEditsTheViewUntilItCloses)
{
    Show(skSlope);
    ShowTotalDisplacements();
    const TGeometryFlagSet Flags = Display().FlagManager().GeometryFlags();
    Invoke("Display view");
    // A QPointer, because the dialog may be gone after the project closes at the end.
    const QPointer Dialog = View().findChild<TDisplayManForm*>();
    ASSERT_TRUE(Dialog && Dialog->isVisible());
    // An update without any edits must leave quantity and flags as they were.
    TModalUser::Click(*Dialog, "Update");
    EXPECT_EQ(Display().DisplayType().ID, riTotalDisplacements);
    EXPECT_EQ(Display().FlagManager().GeometryFlags(), Flags);

    auto* Entries = Dialog->findChild<QComboBox*>();
    const auto* Arrows = Dialog->findChild<QAbstractButton*>("ptNodeArrows");
    EXPECT_TRUE(Arrows->isEnabled());
    Entries->setCurrentIndex(Entries->findText("Groundwater head", Qt::MatchStartsWith));
    // setCurrentIndex does not emit activated, which Qt reserves for a choice by the user.
    Q_EMIT Entries->activated(Entries->currentIndex());
    // Choosing an entry only adapts the form, here by disabling the arrows. The view keeps its
    // quantity until Update.
    EXPECT_FALSE(Arrows->isEnabled());
    EXPECT_EQ(Display().DisplayType().ID, riTotalDisplacements);

    Dialog->findChild<QAbstractButton*>("ptContourLines")->click();
    Dialog->findChild<QCheckBox*>("cbZebra")->click();
    // The list has no row for value 0, so a flag's row is one less than its value.
    Dialog->findChild<QListWidget*>("clBGeometryFlag")->item(gfMaterials - 1)->setCheckState(Qt::Unchecked);
    TModalUser::Click(*Dialog, "Update");
    EXPECT_EQ(Display().PlotType(), ptContourLines);
    EXPECT_TRUE(Display().LegendData().Zebra() && !Shows(gfMaterials));
    EXPECT_THAT(View().windowTitle().toStdString(), testing::HasSubstr("Groundwater head"));

    Form.CloseAllProjects(); // the windows are deleted later
    // While the dialog still exists, its button can be pressed although the project is closed.
    if (Dialog)
        TModalUser::Click(*Dialog, "Update");
}

TEST_F(DevelopMenu, AStructureChartOpensFromViewsOfStructures)
{
    Show(skBlock);
    Invoke("Structure chart"); // no dialog in a model view
    TOutputProjectManager& Project = View().ProjectManager();
    // One cut serves both rounds; the structures on a cut need it to be placed.
    const TCrossSectionPoints Cut = CrossSectionPointsVertical({0, 11, 0}, {48, 11, 0}, false, true);
    for (const auto& [Kind, Type] :
         {std::pair{TViewKind::Structures, fsBeam}, {TViewKind::CSStructures, fsPlate}}) {
        ASSERT_TRUE(Form.ViewFactory().AddView(
            Project, {.Kind = Kind,
                      .DisplayManager = Form.ViewFactory().ActiveDisplayManager(Project),
                      .Structures = {{Type}},
                      .CrossSectionPoints = Cut}));
        // Marks the phases first, then accepts, so that the chart has steps to draw.
        User.Expect<TFormSelectSteps>([](TFormSelectSteps& Dialog) {
            Dialog.findChild<TFrameSelectSteps*>()->SelectPhases();
            Dialog.accept();
        });
        Invoke("Structure chart");
        EXPECT_TRUE(dynamic_cast<TFormCSCurves*>(Form.ActiveView()));
    }
}

TEST_F(DevelopMenu, SubdividingAsksFirstAndClosesTheProject)
{
    const QString File = WriteDivisibleSample(Folder("Dam"), skBlock);
    // chopped(4) drops the dot and the three letters of the extension, which leads to the mesh
    // file in the project's data folder.
    ASSERT_TRUE(Open(File.chopped(4) + ".Q3DAT/Footing3D.ZMS"));
    const int Elements = View().Document().DataModel().Mesh.ElementCount();
    // Hashes of the whole folder show that cancelling leaves every file as it was.
    const auto Before = FolderHashes(Folder("Dam"));
    User.ExpectAndClick("Cancel");
    Invoke("Subdivide Mesh");
    EXPECT_EQ(FolderHashes(Folder("Dam")), Before);

    User.ExpectAndClick("OK");
    Invoke("4N Mesh");
    // The project closes itself and has to be opened again to count the new elements.
    ASSERT_TRUE(WaitForProjects(0));
    ASSERT_TRUE(Open(File));
    // Each element is split into 8.
    EXPECT_EQ(View().Document().DataModel().Mesh.ElementCount(), 8 * Elements);
    // No answer is registered here: a second subdivision is refused with a message instead of a
    // question.
    Invoke("Subdivide Mesh");
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("subdivided before"));
}

} // namespace
