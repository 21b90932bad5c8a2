#include "MainWindowFixture.h"
#include "app/ProjectManagerDialog.h"
#include "matviews/windows/OutputMaterials.h"
#include "matviews/windows/OutputMultiMaterials.h"

#include <QTreeWidget>

using MaterialInformation = TMainWindowFixture;

TEST_F(MaterialInformation, WindowsSurviveStepChangesAndCloseWithTheirProject)
{
    TOpenProject* Project = Open(skFooting, "2d");
    ASSERT_TRUE(Project);
    Run("mnuMaterialsAllCases");
    TFrmOutputProjectManagerDialog Manager(Form.ActiveView()->Host(), Form.Projects());
    Manager.OnUpdate();
    auto* Projects = Manager.findChild<QTreeWidget*>();
    Projects->setCurrentItem(Projects->topLevelItem(0));
    Manager.findChild<QAction*>("mnuMaterialInformation")->trigger();
    const QPointer Single = Form.findChild<TfrmOutputMaterials*>();
    const QPointer Multi = Form.findChild<TfrmOutputMultiMaterials*>();
    ASSERT_TRUE(Single && Single->isVisible() && Multi && Multi->isVisible());
    const QString Text = Single->Text();
    EXPECT_TRUE(Text.contains("Material model"));

    Project->Manager.SetStep(Project->Manager.ExistingSteps().front().Step);
    EXPECT_TRUE(QTest::qWaitFor([&] { return Single->Text() == Text && Multi->MaterialView(); }));

    Form.Projects().Remove(Project);
    EXPECT_TRUE(QTest::qWaitFor([&] { return !Single && !Multi; }));
}
