/*
 * Checks how the menus for results are put into the menu bar of a view and taken out again. The
 * items are built from data about a project type or a view, and setting them replaces the earlier
 * ones while the view's own entries stay. Choosing an entry emits a signal with the report's data
 * and a parameter, and the receiver may set new items at once.
 */
#include "widgets/ResultMenus.h"

#include "catalogue/ReportCatalogue.h"
#include "support/MenuTexts.h"
#include "support/ModelViewMenus.h"
#include "widgets/MarkupStyle.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QMainWindow>
#include <QMdiArea>
#include <QMenuBar>
#include <QTest>
#include <QTextEdit>

namespace {

std::vector<TResultMenuItem> MenusOf(TProjectType ProjectType)
{
    return BuildResultMenus(ModelViewMenus(ProjectType));
}

// Lists only the direct entries, in their order. The mark for markup is removed so that captions
// can be compared as plain words.
std::vector<QString> CaptionsOf(const QWidget& Menu)
{
    std::vector<QString> Result;
    for (const QAction* Action : Menu.actions())
        Result.push_back(WithoutMarkupMark(Action->text()));
    return Result;
}

// Searches depth first and returns the first match, or null. Unlike CaptionsOf it compares the
// text as it stands, with any mark and ampersand.
QMenu* FindMenu(const QWidget& Menu, const QString& Caption)
{
    for (QAction* Action : Menu.actions())
        if (Action->menu()) {
            if (Action->text() == Caption)
                return Action->menu();
            if (QMenu* Found = FindMenu(*Action->menu(), Caption))
                return Found;
        }
    return nullptr;
}

// A picture of the opened menu, for whoever wants to see it.
void SavePicture(QMenu& Menu, const QString& Name)
{
    const QString Folder = qEnvironmentVariable("SORVIK_PICTURES");
    if (Folder.isEmpty())
        return;
    // The application owns the style from here on and keeps it for the tests that follow, but only
    // if pictures are asked for.
    QApplication::setStyle(new TMarkupStyle);
    Menu.popup({20, 20});
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&Menu));
    EXPECT_TRUE(Menu.grab().save(Folder + "/" + Name + ".png"));
    Menu.close();
}

TEST(ResultMenus, JoinTheMenusOfTheView)
{
    QMainWindow View;
    QMenu* Stresses = View.menuBar()->addMenu("&stresses");
    Stresses->addAction("Phase settings");
    // Trailing entries stay behind whatever is inserted later, which is why "Wells" and "&Help"
    // are expected last.
    TResultMenus::SetTrailing(*Stresses->addAction("Wells"));
    TResultMenus::SetTrailing(*View.menuBar()->addMenu("&Help")->menuAction());
    TResultMenus Menus(*View.menuBar(), View);

    // The second round replaces the items of the first; if they were added instead, menus would
    // appear twice.
    for (TProjectType ProjectType : {ptSorvik2DX, ptSorvik3DComplete}) {
        Menus.SetItems(MenusOf(ProjectType));
        // The view's own stresses menu is filled, and no second one is made beside it.
        EXPECT_THAT(CaptionsOf(*View.menuBar()),
                    testing::ElementsAre("&stresses", "&Mesh", "&Deformations", "&Help"));
        const std::vector<QString> Items = CaptionsOf(*Stresses);
        EXPECT_EQ(Items.front(), "Phase settings");
        EXPECT_EQ(Items[1], "Cartesian effective stresses");
        EXPECT_EQ(Items.back(), "Wells");
        SavePicture(*Stresses, QString("stresses-%1").arg(ProjectType));
        SavePicture(*FindMenu(*Stresses, "Principal effective stresses"),
                    QString("principal-%1").arg(ProjectType));
        SavePicture(*FindMenu(*View.menuBar(), "&Deformations"), QString("deformations-%1").arg(ProjectType));
    }
    // Without items just the view's own entries remain.
    Menus.SetItems({});
    EXPECT_THAT(CaptionsOf(*Stresses), testing::ElementsAre("Phase settings", "Wells"));
}

TEST(ResultMenus, SignalWhichParameterWasChosen)
{
    QMainWindow View;
    TResultMenus Menus(*View.menuBar(), View);
    TMenuVisibiltyData Current = ModelViewMenus(ptSorvik2DX);
    // The state parameters below are offered in a submenu for this soil model.
    Current.SoilModelTypes = {smUserDefined};
    const TResultParameter First("[Clay] p_c#"), Second("[Clay] e^0#");
    Current.StateParameters = {{"p_c#", "", First}, {"e^0#", "", Second}};
    Menus.SetItems(BuildResultMenus(Current));

    std::vector<std::pair<int, TResultParameter>> Chosen;
    QObject::connect(&Menus, &TResultMenus::Chosen,
                     [&](const TReportInformation& Entry, TResultParameter Parameter) {
                         Chosen.emplace_back(Entry.ID, Parameter);
                         // A view adapts its menus to what it shows now, while the chosen action is still at
                         // work.
                         Current.StateParameters.pop_back();
                         Menus.SetItems(BuildResultMenus(Current));
                     });
    // The last entry is triggered first, since each choice removes the last parameter: after [1]
    // only the first is left, and it is still at [0]. After that the list is empty and the submenu
    // disappears.
    FindMenu(*View.menuBar(), "User-defined parameters")->actions()[1]->trigger();
    FindMenu(*View.menuBar(), "User-defined parameters")->actions()[0]->trigger();
    EXPECT_THAT(Chosen, testing::ElementsAre(std::pair(int(riStateParameter), Second),
                                             std::pair(int(riStateParameter), First)));
    EXPECT_EQ(FindMenu(*View.menuBar(), "User-defined parameters"), nullptr);
}

// Both views of a main window have the same shortcuts.
TEST(ResultMenus, ShortcutsWorkInTheActiveView)
{
    QMainWindow Main;
    auto* Area = new QMdiArea;
    Main.setCentralWidget(Area);
    // One list for each view shows which of them received the key.
    std::vector<int> Chosen[2];
    QMainWindow* Views[2];
    for (int Index : {0, 1}) {
        Views[Index] = new QMainWindow;
        // The editor gives the view a widget that can take the focus and the key.
        Views[Index]->setCentralWidget(new QTextEdit);
        Area->addSubWindow(Views[Index]);
        auto* Menus = new TResultMenus(*Views[Index]->menuBar(), *Views[Index]);
        QObject::connect(Menus, &TResultMenus::Chosen,
                         [&Chosen, Index](const TReportInformation& Entry, TResultParameter) {
                             Chosen[Index].push_back(Entry.ID);
                         });
        Menus->SetItems(MenusOf(ptSorvik2DX));
        // Twice: what is replaced must not hold its keys.
        Menus->SetItems(MenusOf(ptSorvik3DComplete));
    }
    Main.show();
    Main.activateWindow();
    // Shortcuts work only in an active window.
    ASSERT_TRUE(QTest::qWaitForWindowActive(&Main));
    for (int Index : {0, 1}) {
        // The focus decides which view is meant; with both listening, Qt would find the shortcut
        // ambiguous and trigger neither.
        Views[Index]->centralWidget()->setFocus();
        QTest::keyClick(Views[Index]->centralWidget(), Qt::Key_1, Qt::ControlModifier);
    }
    // Exactly one entry: the key worked once, in spite of the items having been set twice.
    EXPECT_THAT(Chosen[0], testing::ElementsAre(riDeformedMesh));
    EXPECT_THAT(Chosen[1], testing::ElementsAre(riDeformedMesh));
}

} // namespace
