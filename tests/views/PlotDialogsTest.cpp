/*
 * Works the plot dialogs through their named controls, as a user would, and checks both what they
 * show and what they write back into the settings behind them. Find looks up a control, and Click
 * and Type build on it; typed text stays pending until a button or ApplyText takes it over. Where
 * a click opens a modal window, TModalUser has to exist beforehand, since the click returns after
 * that window is closed. It runs the handlers given to Expect and collects the messages that
 * TakeMessages returns.
 */
#include "catalogue/ReportCatalogue.h"
#include "core/program/Toggles.h"
#include "render/camera/PlotWorld.h"
#include "support/ModalUser.h"
#include "support/OpenedSample.h"
#include "views/MouseHandler3D.h"
#include "views/dialogs/CalculationResultForm.h"
#include "views/dialogs/CalculationResultsForm.h"
#include "views/dialogs/LegendDialog.h"
#include "views/dialogs/PlasticPointsDialog.h"
#include "views/dialogs/QuickSettings.h"
#include "views/dialogs/ScaleFactorDialog.h"
#include "views/dialogs/ViewpointDialog.h"
#include "visualization/settings/PlasticPointKinds.h"
#include "widgets/SvkLabel.h"
#include "widgets/ValueEdit.h"

#include <gmock/gmock.h>

#include <QAction>
#include <QCheckBox>
#include <QDir>
#include <QGroupBox>
#include <QScopeGuard>
#include <QTest>
#include <QTreeWidget>

namespace {

// Searches the children at any depth. A missing name throws and so fails the test with that name,
// instead of passing on a null pointer. The default type covers push buttons, radio buttons and
// check boxes alike.
template <typename T = QAbstractButton> T& Find(const QObject& Parent, const char* Name)
{
    if (T* Control = Parent.findChild<T*>(Name))
        return *Control;
    throw std::runtime_error(std::string("No control ") + Name);
}

// Clicks in the order given, and each click has been handled before the next name is looked up. Qt
// ignores click on a disabled button, so a test notices that by the result that stays away.
void Click(const QObject& Parent, std::initializer_list<const char*> Names)
{
    for (const char* Name : Names)
        Find(Parent, Name).click();
}

// Leaves the text pending, as it is when the user goes straight to a button.
TSvkValueEdit& Type(const QObject& Parent, const char* Name, const QString& Text)
{
    auto& Edit = Find<TSvkValueEdit>(Parent, Name);
    // With the old text selected, the first key replaces it.
    Edit.selectAll();
    QTest::keyClicks(&Edit, Text);
    return Edit;
}

} // namespace

TEST(ScaleDialog, CancelKeepsWhatApplyDid)
{
    TScaleFactorManager Scales(100);
    Scales.SetScaleFactorOfType(sgDeformation, stAutoScaling, 50);
    int Redraws = 0;
    TScaleFactorDialogForm Dialog(nullptr, ReportCatalogue()[riDeformedMesh], Scales, [&] { ++Redraws; }, {});
    // Five times the automatic 50 is 250, and Apply passes that on. Doubling makes it 500 in the
    // dialog alone, and Cancel leaves the applied 250 in place. Apply is also the one click here
    // that redraws.
    Click(Dialog, {"rbManualScale", "btnFiveTimes", "btnApply", "btnDouble", "btnCancel"});
    EXPECT_EQ(Scales.GetScaleFactor(sgDeformation), 250);
    EXPECT_EQ(Redraws, 1);

    // Going to automatic and back must bring up the manual factor again, here the 500 that was
    // cancelled.
    Click(Dialog, {"rbAutoScale", "rbManualScale"});
    EXPECT_EQ(Find<TSvkValueEdit>(Dialog, "seScaleFactor").Value(), 500);
    // The limit is 100 times 50, so 9999 becomes 5000.
    Type(Dialog, "seScaleFactor", "9999");
    Click(Dialog, {"btnOK"});
    EXPECT_EQ(Scales.GetScaleFactor(sgDeformation), 5000) << "at most 100 times the automatic factor";
    Click(Dialog, {"rbTrueScale", "btnOK"});
    EXPECT_EQ(Scales.GetScaleFactor(sgDeformation), 1);
}

TEST(ScaleDialog, OkKeepsTheFactorInUse)
{
    // 7000 lies above the 5000 that could be typed here, and 0 stands for no factor at all. OK
    // without an edit must leave both as they are, so the limit may apply to typed text but not to
    // a factor that was there already.
    for (const TScalingType Type : {stManualScaling, stLogManualScaling})
        for (const double Factor : {0.0, 7000.0}) { // nothing; typed for a step with smaller values
            TScaleFactorManager Scales(100);
            Scales.SetScaleFactorOfType(sgDeformation, stAutoScaling, 50);
            Scales.SetScaleFactorOfType(sgDeformation, Type, Factor);
            Scales.SetScalingType(sgDeformation, Type);
            TScaleFactorDialogForm Dialog(nullptr, ReportCatalogue()[riDeformedMesh], Scales, {}, {});
            Click(Dialog, {"btnOK"});
            // The plus turns the enumeration value into a number for the message.
            EXPECT_EQ(Scales.GetScaleFactor(sgDeformation), Factor) << +Type;
        }
}

TEST(LegendDialog, KeepsSmallValuesAndAnOrderedRange)
{
    TLegendData Legend;
    Legend.SetDisplayedRange(0, 0.00117);
    // Read back from the legend, so the later comparisons are with the limits it really keeps.
    const double Bottom = Legend.MinValue(), Top = Legend.MaxValue();
    // Each round uses a new dialog, filled from the legend and read back into it after OK. What
    // one round leaves for the next is therefore in Legend alone.
    const auto Edit = [&](const std::function<void(QDialog&)>& Act) {
        TFrmLegendDialog Dialog(nullptr, "m");
        EXPECT_EQ(Dialog.findChildren<TSvkLabel*>()[0]->Caption(), "m");
        Dialog.FillForm(lmShading, Legend);
        Act(Dialog);
        Click(Dialog, {"btnOK"});
        Dialog.ReadLegendData(Legend);
    };
    // Nothing is typed, so switching to manual must hand back the limits exactly, even one as
    // small as 0.00117.
    Edit([](QDialog& Dialog) { Click(Dialog, {"rbManual", "chkGrayScale"}); });
    EXPECT_FALSE(Legend.AutoScale());
    EXPECT_EQ(Legend.MaxValue(), Top);
    EXPECT_EQ(Legend.ColorMode(), TLegendData::Gray);

    Edit([](QDialog& Dialog) {
        Type(Dialog, "edtMinimum", "5");
        Type(Dialog, "edtMaximum", "-5");
        Type(Dialog, "edtIntervals", "7");
        // Has to exist before OK is clicked, because the refusal opens a message box.
        TModalUser User;
        Click(Dialog, {"btnOK"});
        EXPECT_NE(Dialog.result(), QDialog::Accepted) << "the range is upside down";
        EXPECT_EQ(User.TakeMessages(), "Legend settings: The maximum value must be above the minimum value.");
        // The dialog is still open with its other entries, so correcting the maximum is enough for
        // the OK that Edit clicks afterwards.
        Type(Dialog, "edtMaximum", "5.0001"); // narrower than a hundredth of the old range
    });
    EXPECT_EQ(Legend.MinValue(), 5);
    EXPECT_EQ(Legend.MaxValue(), 5.0001);
    EXPECT_EQ(Legend.NumberIntervals(), 7);

    // The manual limits must not have replaced the automatic ones, which come back here.
    Edit([](QDialog& Dialog) { Click(Dialog, {"rbAutomatic"}); });
    EXPECT_EQ(Legend.MinValue(), Bottom);
    EXPECT_EQ(Legend.MaxValue(), Top);
}

TEST(ViewpointDialog, ShowsTheAnglesItSetForEitherVerticalAxis)
{
    TPlotWorldGimbleLock YUp;
    TPlotWorldGimbleLockZTop ZUp;
    // Both worlds must give the same angles, whichever axis points up.
    for (TPlotWorld* World : std::initializer_list<TPlotWorld*>{&YUp, &ZUp}) {
        TFrmViewpointDialog Dialog(nullptr, *World, 10, World == &YUp, "m");
        Dialog.show();
        auto& Alpha1 = Find<TSvkValueEdit>(Dialog, "seAlpha1");
        EXPECT_EQ(Alpha1.Value(), -27);
        EXPECT_EQ(Find<TSvkValueEdit>(Dialog, "seAlpha2").Value(), -36);
        // Angles are brought into one turn: -540 plus twice 360 is 180. In the same way 190
        // becomes -170 below.
        Type(Dialog, "seAlpha1", "-540").ApplyText();
        EXPECT_EQ(Alpha1.Value(), 180);
        Type(Dialog, "seAlpha1", "190");
        Click(Dialog, {"btnApply", "btnClose"});
        // Shown again after closing, the dialog has to read the angle that Apply gave to the
        // camera.
        Dialog.show();
        EXPECT_EQ(Alpha1.Value(), -170);
        Click(Dialog, {"btnTop"});
        EXPECT_DOUBLE_EQ(World->Alpha_2(), M_PI / 2);

        // The tilt entered as -200 reads 90 after Apply, while the 12.4 beside it stays as it was
        // typed.
        Type(Dialog, "seAlpha2", "-200"); // beyond the bottom
        Type(Dialog, "seAlpha1", "12.4");
        Click(Dialog, {"btnApply"});
        EXPECT_EQ(Find<TSvkValueEdit>(Dialog, "seAlpha2").Value(), 90);
        EXPECT_EQ(Alpha1.Value(), 12.4);
        Type(Dialog, "seAlpha1", "33");
        // The camera has not moved since the last Apply, so the pending 33 must survive this call.
        Dialog.FollowCamera(); // another phase
        Alpha1.ApplyText();
        EXPECT_EQ(Alpha1.Value(), 33);
        World->SetViewPoint(M_PI / 3, 0); // with the mouse
        // Now the camera has moved, and its angle replaces the 33: a third of pi is 60 degrees.
        Dialog.FollowCamera();
        EXPECT_EQ(Alpha1.Value(), 60);
    }
}

TEST(PlasticPointsDialog, OnlyInaccuratePointsDropsTheAccurateFlags)
{
    TFrmPlasticPointsDialog Dialog(nullptr, /*CamClay*/ true, /*Softening*/ false);
    // The arguments of the dialog decide which kinds can be chosen: here the cap can, and
    // hardening cannot.
    EXPECT_TRUE(Find(Dialog, "chkCap").isEnabled());
    EXPECT_FALSE(Find(Dialog, "chkHardening").isEnabled());
    const TGeometryFlagSet Inaccurate{gfPlasticPointsTensionCutoffInaccurate};
    Dialog.SetPlasticPointsOptions(Inaccurate);
    EXPECT_EQ(Dialog.GetPlasticPointsOptions(), Inaccurate);
    // Clearing the check box adds the accurate flag beside the inaccurate one of the same kind.
    // The second click adds the elastic points, which are a flag of their own.
    Click(Dialog, {"chkInaccurate", "chkStress"});
    EXPECT_EQ(Dialog.GetPlasticPointsOptions(),
              TGeometryFlagSet(
                  {gfPlasticPointsTensionCutoff, gfPlasticPointsTensionCutoffInaccurate, gfElasticPoint}));

    // Former versions kept the accurate flags of kinds that are disabled.
    Dialog.SetPlasticPointsOptions(Inaccurate | TGeometryFlagSet{gfPlasticPointsHardening2});
    EXPECT_TRUE(Find<QCheckBox>(Dialog, "chkInaccurate").isChecked());

    // Other views read it from the flags, also in a phase that has the soil.
    const TGeometryFlagSet All = PlasticPointFlags() - TGeometryFlagSet{gfElasticPoint};
    Dialog.SetPlasticPointsOptions(All);
    // Hardening is disabled in this dialog, yet its accurate flags have to go as well, or a view
    // with both kinds of soil would not see the choice. The second click must bring back the whole
    // set, including the flags of disabled kinds.
    Click(Dialog, {"chkInaccurate"});
    EXPECT_TRUE(ShowsOnlyInaccuratePoints(Dialog.GetPlasticPointsOptions(), true, true));
    Click(Dialog, {"chkInaccurate"});
    EXPECT_EQ(Dialog.GetPlasticPointsOptions(), All);
}

TEST(QuickSettings, ButtonsMirrorTheVisibleMenuItems)
{
    // The actions are declared before the form that links to them, so they outlive it.
    QAction Rulers("&Rulers"), Hidden("Hidden");
    Rulers.setCheckable(true);
    Hidden.setVisible(false);
    TFormQuickSettings Form(nullptr);
    // Gives one visible action, one hidden action and null for the other flags. The single button
    // expected below means that neither a hidden action nor a null gets one.
    Form.LinkMenuItems([&](TSwitchedFlag Flag) {
        return Flag == TSwitchedFlag(vfRulers) ? &Rulers : Flag == TSwitchedFlag(vfTitle) ? &Hidden : nullptr;
    });
    const auto Buttons = Form.findChildren<QAbstractButton*>();
    ASSERT_EQ(Buttons.size(), 1);
    // The link works both ways: the button switches the action, and a change of the action shows
    // on the button.
    Buttons[0]->click();
    EXPECT_TRUE(Rulers.isChecked());
    Rulers.setChecked(false);
    EXPECT_FALSE(Buttons[0]->isChecked());
}

TEST(FormulaForms, ANewFormulaIsTestedStoredAndUnchangedByCancel)
{
    TOpenedSample Sample(skFooting);
    TCalculationResultsForm Form(nullptr, Sample.Project);
    // Searching inside this group keeps the clicks to the buttons for the formulas of the project.
    const auto& Project = Find<QGroupBox>(Form, "grpProject");
    TModalUser User;
    // Given before btnNew is clicked, since that click does not return until the editor is closed.
    User.Expect<TCalculationResultForm>([](TCalculationResultForm& Editor) {
        auto& Tree = Find<QTreeWidget>(Editor, "treeQuantities");
        // Goes through the tree and clicks Add on each item while fewer than two values are
        // listed. The formula needs two, A and B, and the count of contour types checks them
        // afterwards.
        for (QTreeWidgetItemIterator Item(&Tree); *Item; ++Item) {
            Tree.setCurrentItem(*Item);
            if (Find<QTreeWidget>(Editor, "lbValues").topLevelItemCount() < 2)
                Click(Editor, {"btnAdd"}); // categories add nothing
        }
        Find<QLineEdit>(Editor, "edtFormula").setText("A+B");
        Click(Editor, {"btnOK"});
    });
    Click(Project, {"btnNew"});
    const TCalculatedResults& Formulas = Sample.Model().CalculatedResults;
    ASSERT_EQ(Formulas.Count(), 1);
    EXPECT_EQ(Formulas[0].Description, "Calculation result 1");
    EXPECT_EQ(Formulas.GetCalcContourTypes(Formulas.At(0)).size(), 2u);

    TCalculatedResult Copy = Formulas[0];
    TCalculationResultForm Editor(nullptr, Copy, Formulas, Sample.Project);
    // A result of 2 for A+B fits a test that puts 1 in for each variable. A sign right behind an
    // operator is refused, and so is an empty formula.
    for (const auto& [Formula, Message] :
         {std::pair("A+B", "Result = 2"), {"2*-A", "Error in formula."}, {"", "Error in formula."}}) {
        User.Expect<QMessageBox>([Expected = Message](QMessageBox& Box) {
            EXPECT_EQ(Box.text().toStdString(), Expected);
            Box.accept();
        });
        Find<QLineEdit>(Editor, "edtFormula").setText(Formula);
        Click(Editor, {"btnTest"});
    }
    // The edit field is empty by now, so Cancel has to discard that text and leave A+B in the
    // copy.
    Click(Editor, {"btnCancel"});
    EXPECT_EQ(Copy.Formula, "A+B");

    // No handler is given for the error box, so its text is read from the collected messages.
    User.Expect<TCalculationResultForm>([](TCalculationResultForm& Editor) {
        Find<QLineEdit>(Editor, "edtFormula").setText("A+");
        Click(Editor, {"btnOK"});
    });
    Click(Project, {"btnEdit"});
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("Error in formula."));
}

TEST(FormulaForms, ADamagedGlobalFileIsNamed)
{
    const QString FileName = TCalculatedResults::GetGlobalFilename();
    OverrideToggle("FORMULA_EDITOR", true);
    ASSERT_TRUE(TCalculatedResults().SaveToFile(FileName, {}));
    QFile File(FileName);
    // Declared before the sample and the form, so it runs after both are gone, and also when an
    // ASSERT below leaves the test early. Other tests then find neither the file nor the changed
    // toggle.
    const auto CleanUp = qScopeGuard([&] {
        File.remove();
        OverrideToggle("FORMULA_EDITOR", {});
    });
    // Cutting the file in half damages it while it still exists.
    ASSERT_TRUE(File.resize(File.size() / 2));
    TOpenedSample Sample(skFooting);
    // The message comes while the form is being built, so the user has to be there first.
    TModalUser User;
    TCalculationResultsForm Form(nullptr, Sample.Project);
    EXPECT_THAT(User.TakeMessages(),
                testing::HasSubstr("Could not read " + QDir::toNativeSeparators(FileName).toStdString()));
}

TEST(FormulaForms, DeletingAFormulaKeepsReferencesToTheOthers)
{
    TOpenedSample Sample(skFooting);
    TCalculatedResults& Formulas = Sample.Project.DataModel().CalculatedResults;
    // "Twice" refers to "Two", which stands at position 1. Once "One" is deleted, "Two" moves to 0
    // and "Twice" to 1, and the reference has to follow to 0.
    Formulas = TCalculatedResults({{{}, "One", "", "1"},
                                   {{}, "Two", "", "2"},
                                   {{{ctCalcParameter, TResultParameter("Two")}}, "Twice", "", "2*A"}});
    TCalculationResultsForm Form(nullptr, Sample.Project);
    Click(Find<QGroupBox>(Form, "grpProject"), {"btnDelete"});
    EXPECT_EQ(Formulas.PositionOf(Formulas[1].Variables[0].Parameter), 0);
}

TEST(MouseHandler3D, ReportsOnlyPollsWithMotion)
{
    // Stands in for the hardware: the second poll reports a rotation of 30 about (0, 1, 0), and
    // the others report nothing.
    struct TDevice : ISimpleDevice
    {
        int Polls = 0;
        TSensor Sensor() override { return ++Polls == 2 ? TSensor{{}, {0, 1, 0}, 30} : TSensor{}; }
    };
    T3DMouseHandler Handler(std::make_unique<TDevice>());
    std::vector<double> Rotations;
    Handler.OnChange = [&] { Rotations.push_back(Handler.R2); };
    // The wait runs the event loop, which lets the handler poll. The result must hold the 30
    // alone: an entry before it would mean that the empty first poll was reported too.
    ASSERT_TRUE(QTest::qWaitFor([&] { return !Rotations.empty(); }));
    EXPECT_EQ(Rotations, std::vector{30.0});
}
