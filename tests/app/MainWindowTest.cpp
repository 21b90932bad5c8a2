#include "MainWindowFixture.h"
#include "app/Disclaimer.h"
#include "app/Splash.h"
#include "documents/VisualizationData.h"
#include "printing/PrintContext.h"
#include "project/UserFiles.h"
#include "project/views/StoredViewList.h"
#include "storage/blocks/BinaryFile.h"
#include "support/FolderHashes.h"
#include "support/KeptFileTime.h"
#include "tableviews/InformationWindows.h"
#include "windows/ViewArea.h"
#include "windows/storedviews/StoredViewsForm.h"
#include "windows/storedviews/ViewStorer.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTabBar>
#include <QTest>
#include <QTimer>

namespace {

class MainWindow : public TMainWindowFixture
{
protected:
    QString Menus() const
    {
        QString Result;
        for (const QAction* Action : Form.menuBar()->actions())
            Result += Action->text().remove('&') + ' ';
        return Result.trimmed();
    }
    TVisualizationData& Document() const
    {
        return dynamic_cast<TVisualizationData&>(*Form.ActiveView()->VisualizationData());
    }
    TPlotWorld& Camera() const { return Document().PlotWorld(); }
    void SaveView(const QString& Description)
    {
        User.Expect<TSaveViewDialog>([=](TSaveViewDialog& Dialog) {
            Dialog.SetDescription(Description);
            TModalUser::Click(Dialog, Description.isEmpty() ? "Cancel" : "OK");
        });
        Run("mnuSaveView");
    }
    // While something is not saved.
    void EachWayOfClosingAsks(TOpenProject& Project)
    {
        const std::pair<const char*, std::function<void()>> Ways[] = {
            {"project", [&] { Run("mnuCloseActiveProject"); }},
            {"all projects", [&] { Run("mnuCloseAllProjects"); }},
            {"last view", [&] { Form.findChild<QMdiArea*>()->closeActiveSubWindow(); }},
            {"all views", [&] { Project.Views.CloseAllViews(); }},
            {"program", [&] { Form.close(); }}};
        for (const auto& [Name, Close] : Ways) {
            SCOPED_TRACE(Name);
            User.ExpectAndClick("Stay open");
            Close();
            QTest::qWait(50);
            ASSERT_EQ(Form.Projects().Count(), 1);
            EXPECT_EQ(Project.Views.Count(), 1);
        }
    }
    void WithStoredViews(const std::vector<int>& Rows, const QString& Button)
    {
        User.Expect<TStoredViewsForm>([=, this](TStoredViewsForm& Dialog) {
            auto* List = Dialog.findChild<QListWidget*>();
            List->clearSelection();
            for (const int Row : Rows)
                List->item(Row)->setSelected(true);
            const int Count = List->count();
            if (Button == "Delete") {
                User.ExpectAndClick("No");
                TModalUser::Click(Dialog, Button);
                EXPECT_EQ(List->count(), Count);
                User.ExpectAndClick("Yes");
            }
            TModalUser::Click(Dialog, Button);
            EXPECT_EQ(List->count(), Form.ActiveProject()->Manager.StoredViewList().Count());
            TModalUser::Click(Dialog, "Close");
        });
        Run("mnuShowSavedViews");
    }
};

TEST_F(MainWindow, EachProjectGetsATabAndTheLastOneIsActive)
{
    EXPECT_EQ(Menus(), "File View Window Help");
    const WId Window = Form.winId();
    TOpenProject* Footing = Open(skFooting, "2d");
    TOpenProject* Block = Open(skBlock, "3d");
    ASSERT_TRUE(Footing && Block);
    EXPECT_EQ(Form.winId(), Window) << "The window was taken off the screen for a moment.";
    EXPECT_EQ(Form.ActiveProject(), Block);
    EXPECT_EQ(Menus(), "File View Project Geometry Mesh Deformations Stresses Tools Window Help");
    auto* Tabs = Form.findChild<QTabBar*>("tabMDI");
    EXPECT_EQ(Tabs->count(), 2);
}

TEST_F(MainWindow, TellsProjectsOfOneNameApartInTitlesAndOnPages)
{
    TOutputProjectManager& Project = Open(skFooting, "Variant A")->Manager;
    ShowGeneralInformation(Project, &Form);
    ShowLoadInformation(Project, &Form);
    ShowMaterialInformation(Project, TMaterialWindowKind::OneSet, &Form);
    const auto Expect = [&](const std::string& Name) {
        QApplication::processEvents();
        int Count = 0;
        for (const QDialog* Window : Form.findChildren<QDialog*>())
            if (Window->isVisible()) {
                ++Count;
                EXPECT_THAT(Window->windowTitle().toStdString(), testing::StartsWith(Name + " - "));
            }
        EXPECT_EQ(Count, 3);
        EXPECT_THAT(Form.findChild<QTabBar*>("tabMDI")->tabText(0).toStdString(), testing::HasSubstr(Name));
        EXPECT_EQ(Project.PrintContext().PlotFrame.Data().ProjectFileName.toStdString(), Name);
    };
    Expect("Footing");
    TOpenProject* Other = Open(skFooting, "Variant B");
    Expect("Footing (Variant A)");
    Form.Projects().Remove(Other);
    Expect("Footing");
}

TEST_F(MainWindow, NamesTheProjectAlsoWhileItIsMinimized)
{
    ASSERT_TRUE(Open(skFooting, "2d"));
    ASSERT_TRUE(Open(skSlope, "slope"));
    Form.findChild<QTabBar*>("tabMDI")->setCurrentIndex(0);
    const TFrmMDIViewBase* View = Form.ActiveView();
    const std::string Title = Form.windowTitle().toStdString();
    EXPECT_THAT(Title, testing::HasSubstr("Footing"));
    Form.showMinimized();
    QTest::qWait(100);
    EXPECT_EQ(Form.windowTitle().toStdString(), Title);
    Form.showNormal();
    QTest::qWait(100);
    EXPECT_EQ(Form.windowTitle().toStdString(), Title);
    EXPECT_EQ(Form.ActiveView(), View);
}

TEST_F(MainWindow, ProjectsOfOneNameAreToldApartByTheirFolders)
{
    auto* Tabs = Form.findChild<QTabBar*>("tabMDI");
    ASSERT_TRUE(Open(skFooting, "variant a/model"));
    EXPECT_FALSE(Tabs->accessibleTabName(0).contains("model"));
    TOpenProject* Second = Open(skFooting, "variant b/model");
    ASSERT_TRUE(Second);
    EXPECT_THAT(Tabs->accessibleTabName(0).toStdString(),
                testing::StartsWith("Footing (" + AsShown("variant a/model") + ") - "));
    EXPECT_THAT(Tabs->accessibleTabName(1).toStdString(),
                testing::StartsWith("Footing (" + AsShown("variant b/model") + ") - "));
    Form.Projects().Remove(Second);
    EXPECT_FALSE(Tabs->accessibleTabName(0).contains("model"));
}

TEST_F(MainWindow, PhasesOfOneProjectAreToldApartByNarrowTabs)
{
    const QString File = Write(skFooting, "2d");
    TOpenProject *First = Open(File), *Second = Open(File);
    ASSERT_TRUE(First && Second && First != Second);
    auto* Tabs = Form.findChild<QTabBar*>("tabMDI");
    for (const int Step : {First->Manager.Step(), 1}) {
        ASSERT_EQ(Second->Manager.SetStep(Step), ceNone);
        QTest::qWait(0); // until the tabs follow
        Tabs->resize(100, Tabs->height());
        const QString Phase = Second->Manager.GetPhaseStepDescription();
        EXPECT_EQ(Tabs->tabText(1).contains(Phase), Step == 1) << qPrintable(Tabs->tabText(1));
    }
}

TEST_F(MainWindow, TabsActivateAndRestoreTheirViews)
{
    TOpenProject* Footing = Open(skFooting, "2d");
    TOpenProject* Block = Open(skBlock, "3d");
    ASSERT_TRUE(Footing && Block);
    auto* Tabs = Form.findChild<QTabBar*>("tabMDI");
    QTest::mouseClick(Tabs, Qt::LeftButton, {}, Tabs->tabRect(0).center());
    ASSERT_EQ(Form.ActiveProject(), Footing);
    QTest::keyClick(Tabs, Qt::Key_Right);
    EXPECT_EQ(Form.ActiveProject(), Block) << "The tab of another view is marked.";
    QTest::keyClick(Tabs, Qt::Key_Left);
    ASSERT_EQ(Form.ActiveProject(), Footing);
    auto* Area = Form.findChild<QMdiArea*>();
    Area->activeSubWindow()->showMinimized();
    QTest::mouseClick(Tabs, Qt::LeftButton, {}, Tabs->tabRect(0).center());
    EXPECT_FALSE(Area->activeSubWindow()->isMinimized()) << "A click on its tab leaves a view minimized.";
}

TEST_F(MainWindow, ClicksAtTheEdgesOfATabActivateItsView)
{
    TOpenProject* Project = Open(skFooting, "2d");
    ASSERT_TRUE(Project);
    Run("mnuTable");
    for (int View = 2; View < 5; ++View)
        Form.ViewFactory().AddModelView(Project->Manager);
    Form.resize(500, 500);
    auto* Tabs = Form.findChild<QTabBar*>("tabMDI");
    const auto ShowTable = [&] { // has no mouse tools at the left, so a plot moves the tabs
        Tabs->setCurrentIndex(1);
        QTest::qWait(0);
    };
    ShowTable();
    const QRect Plot(Tabs->mapTo(&Form, Tabs->tabRect(2).topLeft()), Tabs->tabRect(2).size());
    QTest::mouseClick(Form.windowHandle(), Qt::LeftButton, {}, {Plot.right() - 2, Plot.center().y()});
    EXPECT_EQ(Tabs->currentIndex(), 2);
    ShowTable();
    QTest::mouseDClick(Form.windowHandle(), Qt::LeftButton, {}, {Plot.left() + 2, Plot.center().y()});
    EXPECT_EQ(Tabs->currentIndex(), 2) << "after a double click";
}

TEST_F(MainWindow, StepListAndTitleFollowTheActiveProject)
{
    TOpenProject* Footing = Open(skFooting, "2d");
    TOpenProject* Block = Open(skBlock, "3d");
    ASSERT_TRUE(Footing && Block);
    auto* Tabs = Form.findChild<QTabBar*>("tabMDI");
    QTest::mouseClick(Tabs, Qt::LeftButton, {}, Tabs->tabRect(0).center());
    auto* Steps = Form.findChild<QComboBox*>("cbSteps");
    ASSERT_EQ(Steps->count(), Footing->Manager.PhaseList().Count());
    EXPECT_EQ(Steps->currentIndex(), Steps->count() - 1);
    const int LastStep = Footing->Manager.Step();
    const QString Title = Tabs->tabText(0);
    QTest::keyClick(Form.windowHandle(), Qt::Key_Up, Qt::ControlModifier);
    EXPECT_LT(Footing->Manager.Step(), LastStep) << "Ctrl+Up does not go to the previous step.";
    EXPECT_NE(Tabs->tabText(0), Title) << "The tab still names the old step.";
    EXPECT_EQ(Steps->currentIndex(), Steps->count() - 2);
}

TEST_F(MainWindow, AProjectClosesWithItsLastView)
{
    TOpenProject* Footing = Open(skFooting, "2d");
    TOpenProject* Block = Open(skBlock, "3d");
    ASSERT_TRUE(Footing && Block);
    auto* Tabs = Form.findChild<QTabBar*>("tabMDI");
    auto* Area = Form.findChild<QMdiArea*>();
    auto* Steps = Form.findChild<QComboBox*>("cbSteps");
    QTest::mouseClick(Tabs, Qt::LeftButton, {}, Tabs->tabRect(0).center());
    Form.ViewFactory().AddModelView(Footing->Manager);
    EXPECT_NE(Tabs->tabText(0), Tabs->tabText(1)) << "Views of the same project look the same.";
    Area->closeActiveSubWindow();
    EXPECT_TRUE(QTest::qWaitFor([&] { return Tabs->count() == 2; }));
    EXPECT_EQ(Form.Projects().Count(), 2);
    Form.ViewFactory().AddModelView(Footing->Manager);
    const QPointer<TFrmMDIViewBase> Closing = Form.ActiveView();
    Area->closeActiveSubWindow();
    Form.Projects().Remove(Footing);
    EXPECT_TRUE(QTest::qWaitFor([&] { return !Closing; })) << "A closed view is never deleted.";
    EXPECT_EQ(Form.ActiveProject(), Block);
    Area->closeActiveSubWindow();
    EXPECT_TRUE(QTest::qWaitFor([&] { return Form.Projects().IsEmpty(); }));
    EXPECT_EQ(Menus(), "File View Window Help");
    EXPECT_FALSE(Steps->isEnabled());
}

TEST_F(MainWindow, TilingLeavesEveryPlotItsRoom)
{
    TOpenProject* Footing = Open(skFooting, "2d");
    ASSERT_TRUE(Footing);
    const auto& Viewport = *Form.findChild<QMdiArea*>()->viewport();
    Form.resize(Form.width() + Viewport.width() % 2, Form.height() + Viewport.height() % 2);
    const QSize Room = Viewport.size(); // which two windows can share
    const auto Sizes = [&] {
        std::vector<QSize> Found;
        for (const TFrmMDIViewBase* View : Footing->Views.Views())
            Found.push_back(View->parentWidget()->size());
        return Found;
    };
    Form.ViewFactory().AddModelView(Footing->Manager);
    Form.ViewArea().TileViews(Qt::Horizontal);
    EXPECT_THAT(Sizes(), testing::Each(QSize(Room.width(), Room.height() / 2)));
    for (int View = 2; View < 4; ++View)
        Form.ViewFactory().AddModelView(Footing->Manager);
    for (const Qt::Orientation Lines : {Qt::Horizontal, Qt::Vertical}) {
        Form.ViewArea().TileViews(Lines);
        EXPECT_THAT(Sizes(), testing::Each(Room / 2)) << Lines;
        // As it is when a table, which has no mouse tools, is activated.
        const QSize Area = Form.ViewArea().size();
        for (const QSize Wider : {QSize(40, 0), QSize(0, 0)}) {
            Form.ViewArea().resize(Area + Wider);
            EXPECT_THAT(Sizes(), testing::Each((Room + Wider) / 2)) << Lines;
        }
    }
}

TEST_F(MainWindow, StaysOpenWhileTheProgramWaits)
{
    ASSERT_TRUE(Open(skFooting, "2d"));
    QDialog Question(&Form);
    Question.open();
    EXPECT_FALSE(Form.close());
    EXPECT_EQ(Form.Projects().Count(), 1);
}

TEST_F(MainWindow, StoresAViewAndOpensItAgainInTheNextSession)
{
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        SCOPED_TRACE(Kind);
        const QString File = Write(Kind, QString::number(Kind));
        const TProjectDir Dir(File);
        ASSERT_TRUE(Open(File));
        SaveView("whole");
        Camera().Zoom(3);
        Camera().Rotate(0.1, 0.05);
        const auto PointOnScreen = [this] { return Document().Renderer().WorldToClient({1, -1, -1}); };
        const auto Detail = PointOnScreen();
        for (const char* Description : {"detail", "", "again"})
            SaveView(Description);
        WithStoredViews({0, 2}, "Delete");
        Run("mnuCloseActiveProject");
        WriteBytes(Dir.SVS(),
                   BytesOfFile(Dir.SVS()).replace("<PlotWorld", "<Legend Locked=\"1\">7</Legend><PlotWorld"));

        TOpenProject* Project = Open(File);
        ASSERT_EQ(Project->Manager.StoredViewList().Count(), 1);
        EXPECT_EQ(Project->Manager.StoredViewList().GetStoredViews(0).Description(), "detail");
        EXPECT_NE(PointOnScreen(), Detail);
        const QSize Size(Camera().DrawingWidth(), Camera().DrawingHeight());
        WithStoredViews({0}, "Open view");
        ASSERT_EQ(Project->Views.Count(), 2);
        Camera().SetDrawingSize(Size.width(), Size.height());
        EXPECT_EQ(PointOnScreen(), Detail);

        SaveView("copy");
        Form.CloseAllProjects();
        EXPECT_EQ(BytesOfFile(Dir.SVS()).count("<Legend Locked=\"1\">7</Legend>"), 1)
            << "what it does not understand";
    }
}

TEST_F(MainWindow, NoWayOfClosingLosesWorkThatCannotBeSaved)
{
    TOpenProject* Project = Open(skFooting, "2d");
    const QString Views = Project->Manager.ProjectDir().SVS(TProjectDir::fuWrite);
    ASSERT_TRUE(QDir().mkpath(Views + "/in the way"));
    SaveView("precious");
    User.Expect<QMessageBox>([&](QMessageBox& Box) {
        EXPECT_THAT(Box.text().toStdString(), testing::HasSubstr(AsShown(Views)));
        Box.accept();
    });
    EXPECT_TRUE(QTest::qWaitFor([&] { return !Project->Manager.UserFiles().Problems().isEmpty(); }));
    QTest::qWait(100);

    ASSERT_NO_FATAL_FAILURE(EachWayOfClosingAsks(*Project));

    QDir().mkpath(Folder("rescue"));
    User.ExpectAndClick("Retry");
    User.ExpectAndClick("Save elsewhere...");
    User.Expect<QFileDialog>([this](QDialog& Dialog) {
        Dialog.findChild<QLineEdit*>("fileNameEdit")->setText(Folder("rescue"));
        Dialog.accept();
    });
    User.ExpectAndClick("OK");
    Run("mnuCloseActiveProject");
    EXPECT_TRUE(Form.Projects().IsEmpty());
    const QDir Copies(Folder("rescue/" + QFileInfo(Views).completeBaseName()));
    EXPECT_TRUE(BytesOfFile(Copies.filePath(Copies.entryList({"*.SVS"}).value(0))).contains("precious"));
}

TEST_F(MainWindow, NoWayOfClosingLosesWorkWhoseFolderHasGone)
{
    TOpenProject* Project = Open(skFooting, "2d");
    const QString Home = QFileInfo(Project->Manager.HomeProjectFileName()).path(), Away = Home + " away";
    SaveView("precious");
    ASSERT_TRUE(Project->Manager.UserFiles().SaveAll());
    ASSERT_TRUE(QDir().rename(Home, Away));
    ASSERT_NO_FATAL_FAILURE(EachWayOfClosingAsks(*Project));
    ASSERT_TRUE(QDir().rename(Away, Home));
    Run("mnuCloseActiveProject");
    EXPECT_TRUE(Form.Projects().IsEmpty());
}

TEST_F(MainWindow, AStoredViewOpensAtItsOwnStepAndSeveralSayWhichIsShown)
{
    TOutputProjectManager& Project = Open(skFooting, "2d")->Manager;
    const int Shown = Project.Step();
    Form.ChangeStep(-1, 2);
    const int Stored = Project.Step();
    SaveView("early");
    SaveView("of the same step");
    Form.ChangeStep(Shown, -1);
    SaveView("late");
    for (const auto& Chosen : {std::vector{0}, {0, 1}}) {
        Form.ChangeStep(Shown, -1);
        WithStoredViews(Chosen, "Open view");
        EXPECT_EQ(Project.Step(), Stored) << Chosen.size();
        EXPECT_EQ(User.TakeMessages(), "");
    }

    User.Expect<TStoredViewsForm>([](TStoredViewsForm& Dialog) {
        Dialog.findChild<QListWidget*>()->selectAll();
        TModalUser::Click(Dialog, "Open view");
        Dialog.reject();
    });
    User.Expect<QMessageBox>([&](QMessageBox& Note) {
        EXPECT_TRUE(Note.text().contains(Project.GetPhaseStepDescription())) << Note.text().toStdString();
        Note.accept();
    });
    Run("mnuShowSavedViews");
    EXPECT_EQ(Project.Step(), Stored);
}

// However many windows ask for it.
TEST_F(MainWindow, TellsOnceWhatAStepLacksOrWhyItCannotBeShown)
{
    TOutputProjectManager& Project =
        Form.Opener().LoadProject({Write(skFooting, "2d"), 2, catCalculationResults})->Manager;
    for (const int Damaged : {4, 5}) {
        const TKeptFileTime Kept(Project.ProjectDir().StepFile(Damaged));
        TBinaryFile Step(Project.ProjectDir().StepFile(Damaged));
        if (Damaged == 4)
            Step.Find<TDoubleBlock>("UTOT___")->Delete(0);
        else
            Step.Delete("SMATSET", btInteger);
        Step.Save();
    }
    Form.ViewFactory().AddModelView(Project);
    for (const int Step : {4, 5}) {
        Form.ChangeStep(Step, -1);
        for (int Redraw = 0; Redraw < 3; ++Redraw) {
            Project.ReInitializeViews();
            QTest::qWait(50);
        }
        const QString Told = QString::fromStdString(User.TakeMessages());
        EXPECT_EQ(Told.count("Data model status: "), 1) << Told.toStdString();
        EXPECT_TRUE(Told.contains(Step == 4 ? "XXX.UTOT___" : "XXX.ELEMSWTI")) << Told.toStdString();
        EXPECT_EQ(Project.Step(), 4);
    }
}

TEST_F(MainWindow, AsksWhatToDoWhenNeitherStepCanBeRead)
{
    TOutputProjectManager& Project =
        Form.Opener().LoadProject({Write(skFooting, "2d"), 2, catCalculationResults})->Manager;
    const QString Shown = Project.ProjectDir().StepFile(2), Other = Project.ProjectDir().StepFile(4);
    const QByteArray Intact = BytesOfFile(Shown);
    {
        const TKeptFileTime Kept(Other);
        WriteBytes(Other, BytesOfFile(Other).replace("SMATSET", "SMATSEX"));
    }
    Form.ChangeStep(4, 0);
    EXPECT_THAT(User.TakeMessages(), testing::StartsWith("Data model status: "));
    EXPECT_TRUE(Form.findChild<QComboBox*>("cbSteps")->currentText().endsWith("(Step 2)"));

    auto Kept = std::make_unique<TKeptFileTime>(Shown);
    QFile::remove(Shown);
    User.ExpectAndClick("OK");
    User.Expect<QMessageBox>([&](QMessageBox& Question) {
        EXPECT_EQ(Question.windowTitle(), "Reload step");
        WriteBytes(Shown, Intact);
        Kept.reset();
        TModalUser::Click(Question, "Yes");
    });
    Form.ChangeStep(4, 0);
    EXPECT_EQ(Project.Step(), 2);

    QFile::remove(Shown);
    User.ExpectAndClick("OK");
    User.ExpectAndClick("No");
    Form.ChangeStep(4, 0);
    EXPECT_TRUE(Form.Projects().IsEmpty());
}

TEST_F(MainWindow, ReloadsAModifiedProjectWithTheViewsThatWereJustStored)
{
    const TProjectDir& Files = Open(skFooting, "2d")->Manager.ProjectDir();
    const QString Information = Files.OPI(), Mesh = Files.MSH();
    const int ShownStep = Form.ActiveProject()->Manager.PhaseList()[2].LastStep;
    Form.ChangeStep(ShownStep, 2);
    SaveView("kept");
    const QByteArray Name = Form.ActiveProject()->Manager.PhaseList()[1].Description().toUtf8();
    WriteBytes(Information, BytesOfFile(Information).replace(Name, "Renamed"));
    Rewrite(Mesh);
    User.ExpectAndClick("Reload");
    Form.ChangeStep(2, 0);
    ASSERT_EQ(Form.Projects().Count(), 1);
    EXPECT_EQ(Form.ActiveProject()->Manager.PhaseList()[1].Description(), "Renamed");
    EXPECT_EQ(Form.ActiveProject()->Manager.StoredViewList().Count(), 1);
    EXPECT_EQ(Form.ActiveProject()->Manager.Step(), 2) << "the step that the user asked for";
}

TEST_F(MainWindow, KeepsAModifiedProjectThatCannotBeReloaded)
{
    TOpenProject* Project = Open(skFooting, "2d");
    const TProjectDir& Dir = Project->Manager.ProjectDir();
    const QByteArray Name = Project->Manager.PhaseList()[1].Description().toUtf8();
    WriteBytes(Dir.OPI(), BytesOfFile(Dir.OPI()).replace(Name, "Renamed"));
    WriteBytes(Dir.MSH(), "half written");
    User.ExpectAndClick("Reload");
    Form.ChangeStep(2, 0);
    EXPECT_NE(User.TakeMessages(), "");
    EXPECT_EQ(Form.ActiveProject(), Project);

    User.ExpectAndClick("Continue");
    Form.ChangeStep(2, 0); // asks again
    EXPECT_EQ(Form.ActiveProject(), Project);
}

TEST(Disclaimer, AsksOncePerVersion)
{
    const auto Answer = [](int Minor, const char* Button, bool Permanently) {
        bool Asked = false;
        QTimer::singleShot(0, [&] {
            auto* Dialog = qobject_cast<TFrmDisclaimer*>(QApplication::activeModalWidget());
            if (!Dialog)
                return;
            Asked = true;
            Dialog->findChild<QCheckBox*>()->setChecked(Permanently);
            for (QPushButton* Each : Dialog->findChildren<QPushButton*>())
                if (Each->text().remove('&') == Button)
                    Each->click();
        });
        const bool Agreed =
            ShowDisclaimerIfNeeded({.Package = "Sorvik", .Program = "Output", .Version = {1, Minor}});
        QApplication::processEvents();
        return std::pair(Asked, Agreed);
    };
    EXPECT_EQ(Answer(2, "Cancel", true), std::pair(true, false));
    EXPECT_EQ(Answer(2, "I agree", false), std::pair(true, true));
    EXPECT_EQ(Answer(2, "I agree", true), std::pair(true, true));
    EXPECT_EQ(Answer(2, "", false), std::pair(false, true));
    EXPECT_EQ(Answer(3, "I agree", true), std::pair(true, true));
    EXPECT_EQ(TSettingsStore::User().ReadString("Disclaimer", "Agreed"), "Sorvik1.2Sorvik1.3");
}

} // namespace

TEST(AboutBox, NamesLicencesAndWhatTheVersionHas)
{
    const auto Texts = [](const TProgramInfo& Info) {
        const TFrmAbout About(Info);
        QString All;
        for (const QLabel* Label : About.findChildren<QLabel*>())
            All += Label->text();
        return All + About.findChild<QPlainTextEdit*>()->toPlainText();
    };
    const QString Beta = Texts({.IsBeta = true, .Revision = 41}), Release = Texts({});
    EXPECT_TRUE(Beta.contains("Beta version") && Beta.contains("Rev. 41"));
    EXPECT_FALSE(Release.contains("Beta") || Release.contains("Rev."));
    EXPECT_TRUE(Release.contains("GNU Lesser General Public License"));
}
