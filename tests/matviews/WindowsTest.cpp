/*
 * Opens the two output windows on a shared material list and operates them through their child
 * widgets. Open() hands a window the list, the current units and the page setup, so these are
 * prepared first. After that the tests select sets, change units, print, or alter the list and
 * wait until the windows have followed. The windows share the list but keep their own units, pages
 * and choice. The last test needs no window and checks the report on broken user libraries.
 */
#include "Sets.h"
#include "core/program/Toggles.h"
#include "matviews/UserLibraryNotices.h"
#include "matviews/tree/MaterialView.h"
#include "matviews/windows/MaterialSelection.h"
#include "matviews/windows/OutputMaterials.h"
#include "matviews/windows/OutputMultiMaterials.h"
#include "matviews/xylist/PropertyControls.h"
#include "matviews/xylist/XYListFrame.h"
#include "printing/PdfPrintJob.h"
#include "support/ModalUser.h"
#include "support/PdfText.h"
#include "widgets/UnitsSelector.h"
#include "widgets/print/Printing.h"

#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QListWidget>
#include <QPushButton>
#include <QScrollBar>
#include <QStatusBar>
#include <QTemporaryDir>
#include <QTest>

namespace {
class MaterialWindows : public TSetsTest
{
protected:
    // Set it before Open(), which passes it to the window.
    TPrinterPageSetupProcedure PageSetup;

    // The window belongs to FOwner, so a test need not delete it. Waiting for activation matters
    // to tests that send keys to the focus widget.
    template <typename T = TfrmOutputMaterials> T& Open()
    {
        auto* Window = new T(*List, {.ProjectUnits = Units, .PageSetup = PageSetup}, &FOwner);
        Window->show();
        Window->activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(Window));
        return *Window;
    }

    // Lists a model from top to bottom, with a group as its name, a colon and its children: "S:
    // sand Silt".
    static QStringList Texts(const QAbstractItemModel& Model, const QModelIndex& Parent = {})
    {
        QStringList Result;
        for (int Row = 0; Row < Model.rowCount(Parent); ++Row) {
            const QModelIndex Node = Model.index(Row, 0, Parent);
            // A list model has no groups and is not asked for children. One that ignores the
            // parent in rowCount() would make this recurse without end.
            const bool IsGroup =
                qobject_cast<const QAbstractListModel*>(&Model) ? false : Model.rowCount(Node) > 0;
            Result << Node.data().toString() + (IsGroup ? ": " + Texts(Model, Node).join(' ') : "");
        }
        return Result;
    }
    // Does nothing if no action has this text, so the checks after it must show that the unit
    // changed.
    static void ChooseUnit(TMaterialSetsWindow& Window, const QString& Unit)
    {
        for (QAction* Action : Window.UnitsSelector().findChildren<QAction*>())
            if (Action->text() == Unit)
                Action->trigger();
    }
    // Clicks a cell on page 0, which must be the page in front. Column 2 is the first set, 3 the
    // second.
    static void Focus(TMaterialSetsWindow& Window, TMatPropKind Kind, int Column = 2)
    {
        TMaterialTree& Tree = Window.MaterialView()->Page(0);
        QTest::mouseClick(Tree.viewport(), Qt::LeftButton, {},
                          Tree.visualRect(Tree.GetNode(Kind).siblingAtColumn(Column)).center());
    }

private:
    // Declared after PageSetup and destroyed before it and before the list, so windows still open
    // at the end of a test go first.
    QWidget FOwner;
};
} // namespace

TEST_F(MaterialWindows, OffersSetTypesInTheirFixedOrderAndRemembersTheGrouping)
{
    Add<TMatAnchor2D>("Strut");
    Add<TMatWall>("Wall");
    Add<TMatPlate2D>("Slab");
    AddSoil("sand");
    AddSoil("Silt", smvHardeningSoil).SetDrainage(dsUndrainedA);
    AddSoil("");
    auto& Window = Open();
    auto &Types = *Window.findChild<QComboBox*>("cbSetType"),
         &Order = *Window.findChild<QComboBox*>("cbGroupOrder");
    const QAbstractItemModel& Sets = *Window.Selection().Tree().model();
    // The order does not follow the order of creation, and the wall adds no entry of its own.
    EXPECT_EQ(Texts(*Types.model()), QStringList({"Soil and interfaces", "Plates", "Anchors"}));
    // Sorted without regard to case; otherwise Silt would come before sand.
    EXPECT_EQ(Texts(Sets), QStringList({"", "sand", "Silt"}));
    Order.setCurrentIndex(goModelType);
    // The two spaces are right: the set without a name comes first and adds only the separator.
    EXPECT_EQ(Texts(Sets), QStringList({"Hardening soil: Silt", "Mohr-Coulomb:  sand"}));
    Order.setCurrentIndex(goMaterialType);
    EXPECT_EQ(Texts(Sets), QStringList({"Drained:  sand", "Undrained (A): Silt"}));
    Order.setCurrentIndex(goMaterialName);
    // A set without a name has no first letter and goes under #.
    EXPECT_EQ(Texts(Sets), QStringList({"#: ", "S: sand Silt"}));

    // Plates cannot be grouped, so the box shows None and is disabled. That must not overwrite the
    // grouping of soils, which returns with them.
    Types.setCurrentIndex(1);
    EXPECT_EQ(Order.currentText(), "None");
    EXPECT_FALSE(Order.isEnabled());
    EXPECT_TRUE(Window.Text().startsWith("Identification\t\tSlab\r\nIdentification number\t\t1\r\n"));
    Types.setCurrentIndex(0);
    EXPECT_EQ(Order.currentText(), "Material name");
    // With a group focused there is no single set to show or print.
    EXPECT_FALSE(Window.MaterialView()) << "a group is focused";
    EXPECT_FALSE(Window.findChild<QPushButton*>("btnPrint")->isEnabled());
}

TEST_F(MaterialWindows, ShowsEachSoilModelSideBySideAndStepsThroughItsPages)
{
    AddSoil("Sand");
    AddSoil("Silt", smvHardeningSoil);
    AddSoil("Clay");
    Add<TMatFloor>("Floor");
    auto& Window = Open<TfrmOutputMultiMaterials>();
    auto& Types = *Window.findChild<QListWidget*>("lbxMaterialTypes");
    auto& Next = *Window.findChild<QPushButton*>("btnNext");
    EXPECT_EQ(Texts(*Types.model()), QStringList({"Floor", "Soil - Hardening soil", "Soil - Mohr-Coulomb"}));
    // The floor is shown first and has a single page, so there is nothing to step through.
    EXPECT_FALSE(Next.isVisible());

    // Row 2 is the Mohr-Coulomb entry with Sand and Clay. Its first page is in front, so four
    // clicks reach the last one.
    Types.setCurrentRow(2);
    for (const char* Page : {"Parameters", "Flow parameters", "Interfaces", "Initial"}) {
        ASSERT_TRUE(Next.isVisible() && Next.isEnabled());
        Next.click();
        EXPECT_EQ(Window.MaterialView()->tabText(Window.MaterialView()->currentIndex()), Page);
    }
    EXPECT_FALSE(Next.isEnabled());
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_C, Qt::ControlModifier);
    // Clay has number 3 and not 2, because the numbers count the silt between them, which is
    // listed under another model.
    EXPECT_TRUE(QApplication::clipboard()->text().startsWith(
        "Identification\t\tSand\tClay\r\nIdentification number\t\t1\t3\r\n"));
}

TEST_F(MaterialWindows, StaysOnThePageWhileSetsAreCompared)
{
    AddSoil("Sand");
    Add<TMatPlate2D>("Slab");
    AddSoil("Silt", smvHardeningSoil);
    auto& Window = Open();
    // The fourth page exists for soils but not for the plate. The window must remember it across
    // the plate and return to it for the silt.
    Window.MaterialView()->setCurrentIndex(3);
    const QString Page = Window.MaterialView()->tabText(3);
    for (const int Set : {1, 2}) // the slab has no such page
        Window.Selection().SelectMaterial(All()[Set]);
    EXPECT_EQ(Window.MaterialView()->tabText(Window.MaterialView()->currentIndex()), Page);
}

TEST_F(MaterialWindows, PrintAllKeepsSoilModelsAndUserModelsApart)
{
    AddSoil("Sand");
    AddUserSoil("Own", "SampleModels.dll", "Sample plastic");
    AddSoil("Clay");
    AddUserSoil("Lost", "Missing.dll", "Gone");
    std::vector<int> Numbers;
    // Notes the page number each time the job asks for the page area, so that the numbering can be
    // checked afterwards.
    PageSetup = [&](TPrintJob& Job) {
        Numbers.push_back(Job.PageNumber());
        return Job.PageRect();
    };
    auto& Window = Open();
    const QTemporaryDir Folder;
    TPdfPrintJob Job(Folder.filePath("all.pdf"));
    Window.PrintAll(Job);
    Job.Finish();
    // Pages with this caption are those on which a group of sets begins; pages that merely
    // continue one are left out.
    const QStringList First = PdfPages(Folder.filePath("all.pdf")).filter("Identification number");
    // Sand and Clay share a model and stand side by side, although another set was added between
    // them. The two user-defined soils each start a page of their own.
    ASSERT_EQ(First.size(), 3);
    EXPECT_TRUE(First[0].contains("Sand Clay") && First[1].contains("Own") && First[2].contains("Lost"));
    EXPECT_EQ(PdfPages(Folder.filePath("all.pdf")).filter("The parameters cannot be shown").size(), 1);
    // Numbers run on from 1 over the whole job and do not start again with each group.
    for (int Index = 0; Index < std::ssize(Numbers); ++Index)
        EXPECT_EQ(Numbers[Index], Index + 1);

    Window.Selection().SelectMaterial(All()[3]);
    EXPECT_TRUE(Window.findChild<QStatusBar*>()->currentMessage().contains("Missing.dll"));
    // Own has its library, so the message about the missing one must disappear.
    Window.Selection().SelectMaterial(All()[1]);
    EXPECT_EQ(Window.findChild<QStatusBar*>()->currentMessage(), "");
}

TEST_F(MaterialWindows, EachWindowHasItsOwnUnitsAndItsOwnCurve)
{
    AddSpring("Tie");
    Add<TMatSpring>("Linear");
    auto& First = Open();
    auto& Second = Open<TfrmOutputMultiMaterials>();
    First.Selection().SelectMaterial(All()[0]);
    Focus(First, ppXYListNu);
    ASSERT_TRUE(First.PropertyControls().CurrentControl());
    // Focusing a curve in one window must not open the controls in the other.
    EXPECT_FALSE(Second.PropertyControls().isVisible());

    ChooseUnit(First, "mm");
    ChooseUnit(First, "N");
    Focus(Second, ppXYListNu);
    // Row 1 is the second point, (3.1 m, 54 kN). It still reads 3.100, as only the first window
    // went over to mm.
    EXPECT_EQ(Second.PropertyControls().CurrentControl()->Model().index(1, 0).data(), "3.100");
    // Column 3 is the linear spring, which has no curve, so the controls must not keep showing the
    // one of Tie.
    Focus(Second, ppXYListNu, 3);
    EXPECT_FALSE(Second.PropertyControls().isVisible()) << "It would pass for the linear spring's.";
    // The first window has to keep its controls and its curve when the other one is gone.
    delete &Second;
    const TXYListModel& Points = First.PropertyControls().CurrentControl()->Model();
    EXPECT_EQ(Points.index(1, 0).data(), "3100");
    EXPECT_EQ(Points.index(1, 1).data(), "54.00E3");
    EXPECT_EQ(Points.headerData(0, Qt::Horizontal, Qt::DisplayRole), "u\n[mm]");
    // Points can be looked at here but not added, since this window only shows output.
    EXPECT_FALSE(First.findChild<QPushButton*>("btnAdd")->isEnabled());
    Focus(First, ppIsLinear);
    EXPECT_FALSE(First.PropertyControls().isVisible());
}

TEST_F(MaterialWindows, TheTabKeyPassesASetOfOnePage)
{
    AddSpring("Tie");
    auto& Window = Open();
    // The first Tab goes from the tree of sets to the page. With just one page there is nothing to
    // step to, so the next Tab reaches the copy button.
    QTest::keyClick(&Window.Selection().Tree(), Qt::Key_Tab);
    EXPECT_EQ(Window.focusWidget(), &Window.MaterialView()->Page(0));
    QTest::keyClick(Window.focusWidget(), Qt::Key_Tab);
    EXPECT_EQ(Window.focusWidget()->objectName(), "btnCopyToClipboard");
}

TEST_F(MaterialWindows, FollowsAListThatIsReadAgainAndClosesWithIt)
{
    AddSoil("Clay");
    AddSoil("Sand");
    // A QPointer becomes null when its window is deleted, which is how closing is seen at the end.
    const QPointer Single = &Open();
    const QPointer Multi = &Open<TfrmOutputMultiMaterials>();
    Single->Selection().SelectMaterial(All()[1]);
    Single->MaterialView()->Next();
    // Gives the page a place to return to, away from where a new page would start.
    Single->MaterialView()->Page(1).verticalScrollBar()->setValue(200);
    {
        // The list is emptied and filled inside one update block. Its scope ends before the wait,
        // so that the windows can follow the finished list.
        const TUpdateBlock Reading(*List);
        List->Clear();
        AddSoil("Clay");
        AddSoil("Dense sand");
    }
    // The windows rebuild their views later, from the event loop, and have none in the meantime.
    ASSERT_TRUE(QTest::qWaitFor([&] { return Single->MaterialView() && Multi->MaterialView(); }));
    // The chosen set was renamed, yet the second set must still be the one shown, on the same page
    // and scrolled as before.
    EXPECT_TRUE(Single->Text().startsWith("Identification\t\tDense sand\r\nIdentification number\t\t2\r\n"));
    EXPECT_EQ(Single->MaterialView()->currentIndex(), 1);
    EXPECT_EQ(Single->MaterialView()->Page(1).verticalScrollBar()->value(), 200);
    EXPECT_EQ(Single->MaterialView()->Page(1).horizontalScrollBar()->value(), 0);
    EXPECT_TRUE(Multi->Text().contains("Clay\tDense sand"));
    // Destroying the list must close both windows, as they have nothing left to show.
    List.reset();
    EXPECT_TRUE(QTest::qWaitFor([&] { return !Single && !Multi; }));
}

// The sets of material cases have the names of the others, and no place in the file for IDs.
TEST_F(MaterialWindows, KeepsTheChosenSetInAnotherStep)
{
    // Each letter is a set: a capital has the ID of the file, a small one gets a new one.
    static constexpr struct
    {
        const char* Before;
        // Index in Before of the set that is selected.
        std::size_t Chosen;
        const char* After;
        // Index in After of the set that must be selected then; empty if none may be. In "CABcab"
        // the small b is at 5, although the B at 2 has the same name. From "abab" to "ab" the
        // second a has no counterpart, so nothing is chosen.
        std::optional<std::size_t> Expected;
    } Cases[] = {{"ABab", 2, "ABab", 2},   {"abab", 2, "abab", 2}, {"ABab", 3, "CABcab", 5},
                 {"abab", 3, "cabcab", 5}, {"abab", 2, "ab", {}},  {"AB", 0, "BC", {}}};
    const auto Read = [&](const char* Sets) {
        const TUpdateBlock Reading(*List);
        List->Clear();
        for (const QChar Set : QString(Sets)) {
            // Capital and small letters give the same name, so a name alone does not identify a
            // set.
            TMatSoil& Soil = AddSoil(Set.toUpper());
            // The ID is made from the letter, so a capital has the same one after each reading.
            if (Set.isUpper())
                Soil.SetUniqueID(TUniqueID{QUuid(Set.unicode(), 0, 0, 0, 0, 0, 0, 0, 0, 0, 0)});
        }
    };
    for (const auto& [Before, Chosen, After, Expected] : Cases) {
        Read(Before);
        TfrmOutputMaterials& Window = Open();
        Window.Selection().SelectMaterial(All()[Chosen]);
        Read(After);
        // The tree is refilled after Read() returns, so the selection can be checked only once it
        // has rows again.
        ASSERT_TRUE(QTest::qWaitFor([&] { return Window.Selection().Tree().model()->rowCount() > 0; }));
        EXPECT_EQ(Window.Selection().SelectedMaterial(), Expected ? All()[*Expected] : nullptr)
            << Before << Chosen << After;
        Window.close();
    }
}

TEST_F(MaterialWindows, AnotherOneShowsWhatWasChosenInTheFirst)
{
    Add<TMatPlate2D>("Slab");
    Add<TMatPlate2D>("Wall");
    AddSoil("Sand");
    AddSoil("Silt", smvHardeningSoil);
    const auto Check = [&](TMaterialSetsWindow& First, TMaterialSetsWindow& Second) {
        // Both windows must differ before the choice is passed on, or equal texts afterwards would
        // prove nothing.
        ASSERT_NE(Second.Text(), First.Text());
        Second.Choose(First.Choice());
        EXPECT_EQ(Second.Text(), First.Text());
    };
    auto& One = Open();
    One.Selection().SetSelectedMaterialClass(&TMatPlate2D::StaticClass());
    // Index 1 is the second plate. A new window does not start there, so it has to take over both
    // the type and the set.
    One.Selection().SelectMaterial(One.Selection().Tree().MaterialsFilter()[1]);
    Check(One, Open());
    auto& Several = Open<TfrmOutputMultiMaterials>();
    auto* Types = Several.findChild<QListWidget*>("lbxMaterialTypes");
    Types->setCurrentRow(Types->count() - 1);
    Check(Several, Open<TfrmOutputMultiMaterials>());
}

TEST_F(MaterialWindows, PrintSetupOffersThePaperOfPdfFilesWithoutAPrinter)
{
    if (IsPrinterAvailable())
        GTEST_SKIP() << "This machine has a printer.";
    // Stands for a printer that no longer exists. The setup must fall back to PDF paper and clear
    // the name, without a message.
    CurrentPrinterSetup().PrinterName = "Deleted";
    // Must be prepared before the click, because a modal dialog holds up click() until it is
    // closed.
    TModalUser User;
    User.Expect<QDialog>([](QDialog& Dialog) {
        EXPECT_TRUE(Dialog.findChild<QComboBox*>("pageSizeCombo"));
        Dialog.reject();
    });
    Open().findChild<QPushButton*>("btnSetup")->click();
    EXPECT_EQ(User.TakeMessages(), "");
    EXPECT_EQ(CurrentPrinterSetup().PrinterName, ""); // prints to PDF files
}

TEST_F(MaterialWindows, OpenWithoutSetsAndCloseWithTheEmptyList)
{
    const QPointer Single = &Open();
    const QPointer Multi = &Open<TfrmOutputMultiMaterials>();
    EXPECT_FALSE(Single->MaterialView() || Multi->MaterialView());
    // With no sets to print, the click still has to return and leave the windows working.
    Single->findChild<QPushButton*>("btnPrintAll")->click();
    List.reset();
    EXPECT_TRUE(QTest::qWaitFor([&] { return !Single && !Multi; }));
}

TEST(UserLibraryNotices, ABrokenLibraryIsReportedOnceUnlessSwitchedOff)
{
    const TUserDLLs Libraries(QCoreApplication::applicationDirPath() + "/udsm-crash");
    // While switched off, the report is empty but not used up: the first call after the override
    // is removed still names the library.
    OverrideToggle("NO_WARNING_FOR_INVALID_UDSM_DLL", true);
    EXPECT_EQ(TakeBrokenLibrariesReport(Libraries), "");
    OverrideToggle("NO_WARNING_FOR_INVALID_UDSM_DLL", {});
    EXPECT_TRUE(TakeBrokenLibrariesReport(Libraries).contains("CrashingModels"));
    // Taking the report once is enough; the same library is not reported again.
    EXPECT_EQ(TakeBrokenLibrariesReport(Libraries), "");
}
