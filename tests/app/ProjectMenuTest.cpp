#include "MainWindowFixture.h"
#include "app/ProjectManagerDialog.h"
#include "support/InputProgram.h"
#include "support/PdfText.h"
#include "tableviews/ModelTableWindow.h"
#include "tableviews/ProjectTables.h"
#include "widgets/grid/TableGrid.h"
#include "widgets/print/Printing.h"
#include "widgets/tree/TreeDataForm.h"

#include <QClipboard>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>
#include <QTabWidget>
#include <QTreeWidget>

namespace {

class ProjectMenu : public TMainWindowFixture
{
protected:
    TViewFactory& Factory() { return Form.ActiveView()->Host().ViewFactory(); }
    // Disabled items are in brackets.
    QString ItemsOf(TOutputProjectManager& Project, void (TProjectTables::*Fill)(QMenu&))
    {
        QMenu Menu;
        TProjectTables Tables(Menu, Project, Factory());
        (Tables.*Fill)(Menu);
        QStringList Names;
        for (const QAction* Item : Menu.actions())
            if (Item->isVisible())
                Names += QString(Item->isSeparator() ? "-%1"
                                 : Item->isEnabled() ? "%1"
                                                     : "(%1)")
                             .arg(Item->objectName().mid(3));
        return Names.join(' ');
    }
    static void Click(QWidget& Window, const char* Button)
    {
        Window.findChild<QPushButton*>(Button)->click();
    }
    // As printed to a file.
    QStringList PagesOf(QWidget& Window, const char* Button)
    {
        const QString File = Folder("Printed.pdf");
        QFile::remove(File);
        CurrentPrinterSetup().PrinterName.clear();
        User.Expect<TPrintCopyDialog>([](TPrintCopyDialog& Dialog) {
            Dialog.SetProjectDescription("Checked twice");
            Dialog.accept();
        });
        User.Expect<QFileDialog>([&](QFileDialog& Dialog) {
            Dialog.findChild<QLineEdit*>("fileNameEdit")->setText(File);
            static_cast<QDialog&>(Dialog).accept();
        });
        Click(Window, Button);
        User.TakeMessages(); // whether to turn the paper
        return PdfPages(File);
    }
};

} // namespace

TEST_F(ProjectMenu, ItemsDependOnViewProjectAndCallType)
{
    const QString Shared = "MaterialsAllCases MaterialsCurrentCase - GeneralInformation";
    TOpenProject* Quay = Open(skPiles, "piles");
    ASSERT_TRUE(Quay);
    EXPECT_EQ(ItemsOf(Quay->Manager, &TProjectTables::FillModelMenus),
              "NodeFixities LoadInformation WaterLoads (PresDispInformation) VirtualInterfaceThickness "
              "VolumeInformation " +
                  Shared +
                  " CalculationInformation CalculationInfoPerPhase CalculationInfoPerStep StepInfo "
                  "StructuresPerPhase ConnectionsInformation");
    EXPECT_EQ(ItemsOf(Quay->Manager, &TProjectTables::FillCrossSectionMenus),
              "VirtualInterfaceThickness " + Shared +
                  " CalculationInformation CalculationInfoPerStep StepInfo StructuresPerPhase");

    TOutputProjectManager Mesh(Write(skTank, "tank"), catGeneratedMesh);
    ASSERT_TRUE(Mesh.InitializeProject(0));
    EXPECT_EQ(ItemsOf(Mesh, &TProjectTables::FillModelMenus),
              "InputNodes (VirtualInterfaceThickness) VolumeInformation " + Shared);
    EXPECT_EQ(ItemsOf(Mesh, &TProjectTables::FillStructureMenus), "InputNodes " + Shared);
}

TEST_F(ProjectMenu, NothingToShowGivesAWarningAndNoWindow)
{
    TOpenProject* Project = Open(skFooting, "2d");
    ASSERT_TRUE(Project);
    QWidget Owner;
    TProjectTables Tables(Owner, Project->Manager, Factory());
    Tables.ShowWells();
    EXPECT_EQ(User.TakeMessages(), "Wells: There are no structures to show");
    Tables.ShowNodeToNodeAnchors();
    ASSERT_EQ(Project->Views.Views().size(), 2u);
    EXPECT_GT(Project->Views.Views().back()->findChild<TTableGrid*>()->RowCount(), 1);

    ASSERT_EQ(Project->Manager.SetPhase(0), ceNone);
    TFrmOutputProjectManagerDialog Manager(Form.ActiveView()->Host(), Form.Projects());
    Manager.OnUpdate();
    auto* Projects = Manager.findChild<QTreeWidget*>();
    Projects->setCurrentItem(Projects->topLevelItem(0));
    Manager.findChild<QAction*>("mnuProjectLoads")->trigger();
    EXPECT_EQ(User.TakeMessages(), "Load information: There is no load information to show");
    EXPECT_FALSE(Form.findChild<TFrmModelTable*>());
}

TEST_F(ProjectMenu, TheProjectManagerListsTheViewsByTheirPresentTitles)
{
    ASSERT_TRUE(Open(skTank, "tank"));
    Run("mnuProjectManager");
    Run("mnuDuplicateModelView");
    const auto* Project = Form.findChild<QTreeWidget*>("trvProjectTree")->topLevelItem(0);
    ASSERT_EQ(Project->childCount(), 2);
    EXPECT_NE(Project->child(0)->text(0), Project->child(1)->text(0));
    Form.ActiveView()->setWindowTitle("Another result");
    EXPECT_TRUE(QTest::qWaitFor([&] {
        Project = Form.findChild<QTreeWidget*>("trvProjectTree")->topLevelItem(0);
        return Project->child(1)->text(0) == "Another result";
    }));
}

TEST_F(ProjectMenu, TablesWithRowsGetTabsThatCopyAndPrint)
{
    TOpenProject* Project = Open(skTank, "tank");
    ASSERT_TRUE(Project);
    Run("mnuLoadInformation");
    const int Step = Project->Manager.Step();
    ASSERT_EQ(Project->Manager.SetPhase(1), ceNone);
    auto* Window = Form.findChild<TFrmModelTable*>();
    ASSERT_TRUE(Window);
    auto* Pages = Window->findChild<QTabWidget*>();
    ASSERT_EQ(Pages->count(), 2); // no distributed loads in 2D
    Pages->setCurrentIndex(1);
    Window->CurrentGrid()->SelectCell(4, 2);
    Click(*Window, "btnCopy");
    EXPECT_EQ(QApplication::clipboard()->text().count('\n'), 2); // the header and one row

    Pages->setCurrentIndex(0);
    TTableManager& Loads = Window->CurrentGrid()->TableManager();
    Loads.SetRowVisible(0, false);
    Loads.CreateRowMap();
    Loads.NotifyTableDataChanged();
    const QString Count = QString("%1 of %2 rows").arg(Loads.AllRowCount() - 1).arg(Loads.AllRowCount());
    const auto* RowCount = Window->findChild<QLabel*>("lblRowCount");
    EXPECT_EQ(RowCount->text(), Count);
    Pages->setCurrentIndex(1);
    EXPECT_EQ(RowCount->text(), "");

    const QStringList Printed = PagesOf(*Window, "btnPrintAll");
    ASSERT_GE(Printed.size(), 2);
    const QString Title = Window->windowTitle().section(" - ", 1);
    EXPECT_TRUE(Printed.front().contains(Count + ", Point load, " + Title) &&
                Printed.back().contains("Line load, " + Title))
        << qPrintable(Printed.back());
    EXPECT_TRUE(Printed.back().contains("Checked twice"));
    EXPECT_TRUE(Printed.back().contains(QString("Step : %1 ").arg(Step))) << "not the step of the rows";
}

TEST_F(ProjectMenu, WindowsNameTheirProject)
{
    ASSERT_TRUE(Open(skTank, "tank"));
    for (const char* Item :
         {"mnuStepInfo", "mnuGeneralInformation", "mnuMaterialsAllCases", "mnuMaterialsCurrentCase"})
        Run(Item);
    int Count = 0;
    for (const QDialog* Window : Form.findChildren<QDialog*>())
        Count += Window->isVisible() && Window->windowTitle().startsWith("Tank - ");
    EXPECT_EQ(Count, 4);
}

TEST_F(ProjectMenu, GeneralInformationIsOutdatedOnceTheProjectHasAnotherName)
{
    const TInputProgram Input(Folder, skFooting);
    Input.SaveAs("Dam");
    ASSERT_TRUE(Form.Opener().LoadProject({Input.ProjectFile(), -1, catCalculationResultsPhase}));
    for (const char* Item : {"mnuCalculationInformation", "mnuGeneralInformation"})
        Run(Item);
    const auto Titles = [this] {
        QStringList All;
        for (const auto* Window : Form.findChildren<TTreeDataForm*>())
            All += Window->windowTitle();
        return All;
    };
    EXPECT_EQ(Titles(), QStringList({"Dam - Calculation information", "Dam - General information"}));
    Input.SaveAs("Pit");
    Form.InputProgram().FollowProjects();
    EXPECT_EQ(Titles(),
              QStringList({"Pit - Calculation information", "Pit (outdated) - General information"}));
    for (auto* Window : Form.findChildren<TTreeDataForm*>())
        EXPECT_EQ(PagesOf(*Window, "btnPrint").value(0).contains("Pit (outdated)"),
                  Window->windowTitle().contains("(outdated)"))
            << qPrintable(Window->windowTitle());
}

TEST_F(ProjectMenu, WindowsOutliveStepsAndCloseWithTheirProjectEvenWhilePrinting)
{
    for (const char* Item : {"mnuStepInfo", "mnuCalculationInformation"}) {
        TOpenProject* Project = Open(skFooting, Item);
        ASSERT_TRUE(Project);
        Run(Item);
        QPointer<QDialog> Window = Form.findChild<TFrmModelTable*>();
        if (!Window)
            Window = Form.findChild<TTreeDataForm*>();
        ASSERT_TRUE(Window);
        for (int Phase = 0; Phase < Project->Manager.PhaseList().Count(); ++Phase) {
            ASSERT_EQ(Project->Manager.SetPhase(Phase), ceNone);
            Window->repaint();
        }
        User.Expect<TPrintCopyDialog>([&](TPrintCopyDialog&) {
            Form.Projects().Remove(Project);
            QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        });
        Click(*Window, "btnPrint");
        EXPECT_TRUE(QTest::qWaitFor([&] { return !Window; })) << Item;
    }
}
