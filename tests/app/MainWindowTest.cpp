#include "app/MainWindow.h"

#include "app/Disclaimer.h"
#include "app/ProjectWindow.h"
#include "platform/SettingsStore.h"
#include "samples/SampleProject.h"
#include "support/ProjectFolder.h"
#include "widgets/UnitsSelector.h"

#include <gtest/gtest.h>

#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QMessageBox>
#include <QPushButton>
#include <QTabBar>
#include <QTest>
#include <QTimer>

namespace {

class MainWindow : public testing::Test
{
protected:
    MainWindow()
    {
        Form.show();
        Form.activateWindow(); // for shortcuts
        EXPECT_TRUE(QTest::qWaitForWindowActive(&Form));
    }

    TOpenProject* Open(TSampleKind Kind, const QString& Name)
    {
        const auto Request = TProjectRequest::FromFile(WriteSampleProject(Folder(Name), {.Kind = Kind}));
        return Request ? Form.LoadProject(*Request) : nullptr;
    }
    QString Menus() const
    {
        QString Result;
        for (const QAction* Action : Form.menuBar()->actions())
            Result += Action->text().remove('&') + ' ';
        return Result.trimmed();
    }
    // The text of the message that Action brings up.
    template <typename F> QString MessageOf(F Action)
    {
        QString Text;
        QTimer User;
        QObject::connect(&User, &QTimer::timeout, [&] {
            if (auto* Box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget())) {
                Text += Box->text();
                Box->close();
            }
        });
        User.start(20);
        Action();
        return Text;
    }

    const TProjectFolder Folder;
    TKnvOutMainForm Form;
};

TEST_F(MainWindow, ShowsProjectsAndTheirSteps)
{
    EXPECT_EQ(Menus(), "File Window Help");
    const WId Window = Form.winId();
    TOpenProject* Footing = Open(skFooting, "2d");
    TOpenProject* Block = Open(skBlock, "3d");
    ASSERT_TRUE(Footing && Block);
    EXPECT_EQ(Form.winId(), Window) << "The window was taken off the screen for a moment.";
    EXPECT_EQ(Form.ActiveProject(), Block);
    EXPECT_EQ(Menus(), "File View Window Help");
    auto* Tabs = Form.findChild<QTabBar*>("tabMDI");
    ASSERT_EQ(Tabs->count(), 2);

    QTest::mouseClick(Tabs, Qt::LeftButton, {}, Tabs->tabRect(0).center());
    ASSERT_EQ(Form.ActiveProject(), Footing);
    QTest::keyClick(Tabs, Qt::Key_Right);
    EXPECT_EQ(Form.ActiveProject(), Block) << "The tab of another view is marked.";
    QTest::keyClick(Tabs, Qt::Key_Left);
    ASSERT_EQ(Form.ActiveProject(), Footing);
    auto* Area = Form.findChild<QMdiArea*>();
    Area->activeSubWindow()->showMinimized();
    QTest::mouseClick(Tabs, Qt::LeftButton, {}, Tabs->tabRect(0).center());
    EXPECT_FALSE(Area->activeSubWindow()->isMinimized());
    auto* Steps = Form.findChild<QComboBox*>("cbSteps");
    ASSERT_EQ(Steps->count(), int(Footing->Manager->ExistingSteps().size()));
    EXPECT_EQ(Steps->currentIndex(), Steps->count() - 1);
    const int LastStep = Footing->Manager->Step();
    const QString Title = Tabs->tabText(0);
    QTest::keyClick(Form.windowHandle(), Qt::Key_Up, Qt::ControlModifier);
    EXPECT_LT(Footing->Manager->Step(), LastStep);
    EXPECT_NE(Tabs->tabText(0), Title);
    EXPECT_EQ(Steps->currentIndex(), Steps->count() - 2);

    // A project goes with its last view.
    Form.AddModelView(*Footing);
    EXPECT_NE(Tabs->tabText(0), Tabs->tabText(1)) << "Views of the same project look the same.";
    Area->closeActiveSubWindow();
    EXPECT_TRUE(QTest::qWaitFor([&] { return Tabs->count() == 2; }));
    EXPECT_EQ(Form.Projects().size(), 2u);
    Form.AddModelView(*Footing);
    const QPointer<TFrmMDIViewBase> Closing = Form.ActiveView();
    Area->closeActiveSubWindow();
    Form.RemoveProject(Footing);
    EXPECT_FALSE(Closing) << "A view outlives its project.";
    EXPECT_EQ(Form.ActiveProject(), Block);
    Area->closeActiveSubWindow();
    EXPECT_TRUE(QTest::qWaitFor([&] { return Form.Projects().empty(); }));
    EXPECT_EQ(Menus(), "File Window Help");
    EXPECT_FALSE(Steps->isEnabled());
}

TEST_F(MainWindow, StaysOpenWhileTheProgramWaits)
{
    ASSERT_TRUE(Open(skFooting, "2d"));
    QDialog Question(&Form);
    Question.open();
    EXPECT_FALSE(Form.close());
    EXPECT_EQ(Form.Projects().size(), 1u);
}

TEST_F(MainWindow, NamesWhatIsUnderTheMouse)
{
    ASSERT_TRUE(Open(skFooting, "2d"));
    auto& View = dynamic_cast<TProjectWindow&>(*Form.ActiveView());
    QString Hint;
    QObject::connect(&View, &TFrmMDIViewBase::HintChanged, [&](const QString& Text) { Hint = Text; });
    auto* Canvas = View.findChild<QOpenGLWidget*>();
    const auto PointAt = [&](double X, double Y) {
        QTest::mouseMove(Canvas, {int(X * Canvas->width()), int(Y * Canvas->height())});
        QApplication::processEvents();
        return Hint;
    };
    PointAt(0.4, 0.69);
    EXPECT_TRUE(PointAt(0.4, 0.7).contains("Dense sand")) << Hint.toStdString();
    EXPECT_TRUE(Hint.endsWith(" m")) << Hint.toStdString();
    auto* Units = Form.findChild<TUnitsSelector*>();
    EXPECT_TRUE(Form.menuBar()->actions()[1]->menu()->actions().contains(Units->menuAction()));
    for (QAction* Action : Units->findChildren<QAction*>())
        if (Action->text() == "mm")
            Action->trigger();
    EXPECT_TRUE(Hint.endsWith(") mm")) << Hint.toStdString();
    View.ResetView();
    EXPECT_EQ(Hint, "") << "It tells what was there before.";

    const auto HintAt = [&](double X, double Y) {
        return View.HintAt({int(X * Canvas->width()), int(Y * Canvas->height())});
    };
    EXPECT_EQ(HintAt(0.95, 0.05), "");
    EXPECT_TRUE(HintAt(0.6, 0.7).contains("Dense sand"));
    // Dragging the view half its width to the left leaves the left half of the ground outside.
    QTest::mousePress(Canvas, Qt::LeftButton, {}, {Canvas->width() - 10, 10});
    PointAt(0.5, 0.01);
    QTest::mouseRelease(Canvas, Qt::LeftButton);
    EXPECT_TRUE(HintAt(0.4, 0.7).contains("Dense sand"));
    EXPECT_EQ(HintAt(0.6, 0.7), "");
}

TEST_F(MainWindow, TellsWhyAProjectDoesNotOpen)
{
    ASSERT_TRUE(Open(skBlock, "3d"));
    const QString Damaged = WriteSampleProject(Folder("damaged"), {.Kind = skBlock});
    for (const QString& File : Folder.Contents())
        if (File.startsWith("damaged/") && File.endsWith(".zms", Qt::CaseInsensitive))
            Folder.Write(File, "no mesh");
    const QString Message =
        MessageOf([&] { EXPECT_FALSE(Form.LoadProject(*TProjectRequest::FromFile(Damaged))); });
    EXPECT_TRUE(Message.contains(".zms", Qt::CaseInsensitive)) << Message.toStdString();
    EXPECT_EQ(Form.Projects().size(), 1u);

    EXPECT_EQ(MessageOf([&] { Form.OpenRecentFile(Folder("gone.Q3D") + " (step 3)"); }),
              "Unable to find project.");
    EXPECT_EQ(MessageOf([&] {
                  Form.OpenDroppedFiles({Folder("damaged"), Folder("gone.Q3D")});
              }),
              "Unable to find project.");
    TIOCommunicationData Preview;
    Preview.ProjectName = Folder("gone.Q3D");
    Preview.CallType = 13;
    EXPECT_TRUE(
        MessageOf([&] { Form.OpenFromInputProgram(Preview); }).startsWith("The intermediate results"));
    EXPECT_EQ(MessageOf([&] { Form.LoadProject({.FileName = Damaged, .CallType = TCallType(200)}); }),
              "Unknown Calltype");
}

TEST(Disclaimer, AsksOncePerVersion)
{
    const auto Answer = [](int Minor, const char* Button, bool ForGood) {
        bool Asked = false;
        QTimer::singleShot(0, [&] {
            auto* Dialog = qobject_cast<TFrmDisclaimer*>(QApplication::activeModalWidget());
            if (!Dialog)
                return;
            Asked = true;
            Dialog->findChild<QCheckBox*>()->setChecked(ForGood);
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
