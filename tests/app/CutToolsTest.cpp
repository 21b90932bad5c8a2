/*
 * Works the cut tools with mouse, keyboard and dialog, and checks the points of the cut that
 * results. Most tests start a tool through Use, which catches the finished cut in a member instead
 * of letting a view open; those that choose the menu item directly let the program go on to open
 * the view or keep the dialog. Several tests also compare the camera before and after, because a
 * tool may change it while it is active and has to give it back.
 */
#include "tools/cuts/CutTools.h"
#include "project/OpenCuts.h"

#include "StructureFixture.h"
#include "samples/SampleModel.h"
#include "tools/cuts/CutDialogs.h"
#include "widgets/ValueEdit.h"

#include <QGroupBox>

// The tools that define a cut.

namespace {

// Within two pixels of the samples' views.
MATCHER_P(IsAt, Expected, "")
{
    *result_listener << arg.X << ' ' << arg.Y << ' ' << arg.Z;
    return TSvkPoint::Distance(arg, Expected) < 0.5;
}

class CutTools : public TStructureFixture
{
protected:
    // Activates the tool, and keeps its result instead of opening a view.
    template <typename TTool> void Use(TViewMenuItem Item)
    {
        // Clears the last result, so that a cut from an earlier use cannot satisfy the next check.
        Cut.reset();
        // The handler is put in place before the menu item starts the tool. It returns to the
        // default manipulator itself, which ends the tool. The any_cast throws if a tool hands
        // over anything but cut points.
        View().Tools().List().Find<TTool>()->OnFinished = [this](const std::any& Data) {
            View().Tools().SetDefaultManipulator();
            Cut = std::any_cast<TCrossSectionPoints>(Data);
        };
        Choose(Item);
    }
    // Null while none is shown.
    TCrossSectionDialog* Dialog() const
    {
        // Looks for a visible dialog and passes over hidden ones, which can remain children of the
        // view after use.
        for (QDialog* Window : View().findChildren<QDialog*>())
            if (auto* Found = dynamic_cast<TCrossSectionDialog*>(Window); Found && Found->isVisible())
                return Found;
        return nullptr;
    }
    TSvkValueEdit* Edit(const char* Name) const { return Dialog()->findChild<TSvkValueEdit*>(Name); }
    void Type(const char* Name, const QString& Text) const
    {
        // Leaves only this helper when the field is missing; the calling test goes on.
        ASSERT_TRUE(Edit(Name)) << Name;
        // Selects the old text so that the keys replace it and are not added to it.
        Edit(Name)->selectAll();
        QTest::keyClicks(Edit(Name), Text);
    }
    TViewTransform Camera() const { return View().Document().PlotWorld().ViewTransform(); }

    std::optional<TCrossSectionPoints> Cut;
};

// Draws the same line twice, once by dragging and once by two clicks. The second time a suspension
// comes between the clicks, and Shift is held for the last one.
TEST_F(CutTools, ALineIsDraggedOrClickedAndShiftStraightensIt)
{
    ShowUndeformed(skFooting);
    const TSvkPoint A{5, -3, 0}, B{41, -9, 0};
    const TViewTransform Before = Camera();
    Use<TManipulator2DCS>(mnuCrossSection);
    Drag(PositionOf(A), PositionOf(B));
    ASSERT_TRUE(Cut);
    EXPECT_EQ(Cut->CSType, cst2D);
    EXPECT_THAT(Cut->P1, IsAt(A));
    EXPECT_THAT(Cut->P2, IsAt(B));
    EXPECT_FALSE(Dialog());

    Use<TManipulator2DCS>(mnuCrossSection);
    Click(PositionOf(A));
    Hover(PositionOf(B));
    Settle();
    // One click only fixes the first point. The second follows the mouse, so the dialog already
    // shows both while there is no cut yet.
    EXPECT_FALSE(Cut);
    EXPECT_THAT(Dialog()->Point(0), IsAt(A));
    EXPECT_THAT(Dialog()->Point(1), IsAt(B));
    EXPECT_EQ(View().Document().PlotData().Layer(layerInteraction).Records<TPlotRecLine>().size(), 1u);

    // A modal dialog in between costs neither the first point nor the zoom.
    View().Document().PlotWorld().Zoom(1.1);
    // Taken after the zoom, as this is the camera that must survive the suspension. The one from
    // before the tool must come back only when the cut is finished.
    const TViewTransform Zoomed = Camera();
    View().Tools().SetSuspended(true);
    EXPECT_FALSE(Dialog());
    View().Tools().SetSuspended(false);
    EXPECT_EQ(Camera(), Zoomed);
    Click(PositionOf(B), Qt::ShiftModifier);
    ASSERT_TRUE(Cut);
    EXPECT_NEAR(Cut->P2.Y, Cut->P1.Y, 1e-9);
    // From (5, -3) to (41, -9) the line runs 36 across and 6 down, so it is straightened to a
    // horizontal one: the end keeps x = 41 and takes y = -3 from the start.
    EXPECT_THAT(Cut->P2, IsAt(TSvkPoint{B.X, A.Y, 0}));
    EXPECT_EQ(Camera(), Before);
    // The helper line must be gone from the interaction layer once the tool has ended.
    EXPECT_EQ(View().Document().PlotData().Layer(layerInteraction).RecordCount(), 0);
}

// Runs on two samples and asks each whether its Z axis points up, because the height axis decides
// which coordinate is typed and what IsYUP must be.
TEST_F(CutTools, AVerticalCutIsDrawnOnThePlanOrTypedInDisplayUnits)
{
    for (const TSampleKind Kind : {skBlock, skWedges}) {
        ShowUndeformed(Kind);
        const TSampleModel Sample(Kind);
        const TSvkPoint A = Sample.Global({2, 0, 3}), B = Sample.Global({9, 0, 21});
        const TViewTransform Before = Camera();
        Use<TManipulatorVerticalCS>(mnuCrossSection);
        // The tool turns to the plan, so the positions for the drag have to be computed after this
        // point.
        EXPECT_NE(Camera(), Before);
        Drag(PositionOf(A), PositionOf(B));
        ASSERT_TRUE(Cut);
        EXPECT_EQ(std::pair(Cut->CSType, Cut->IsYUP), std::pair(cstVertical, !Sample.IsZUp()));
        EXPECT_THAT(Cut->P1, IsAt(A));
        EXPECT_THAT(Cut->P2, IsAt(B));
        EXPECT_EQ(Camera(), Before);

        const auto FirstCut = View().ProjectManager().OpenCuts().ReserveCrossSectionNumber();
        View().ProjectManager().DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
        Use<TManipulatorVerticalCS>(mnuCrossSection);
        EXPECT_EQ(Dialog()->findChild<QGroupBox*>("gbSecond")->title(), "Second point (B*)");
        Type("sePoint1X", "150");
        View().ProjectManager().DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, "cm");
        View().ProjectManager().DisplayUnitsChanged();
        // 150 mm typed before the change of units is 15 cm after it: the dialog converts its value
        // and does not keep the digits.
        EXPECT_EQ(Edit("sePoint1X")->Value(), 15) << "the units changed meanwhile";
        Type("sePoint1X", "150");
        Type(Sample.IsZUp() ? "sePoint2Y" : "sePoint2Z", "2000");
        TModalUser::Click(*Dialog(), "OK");
        // In centimetres, 150 is 1.5 and 2000 is 20 in the units of the model. The coordinates
        // that were not typed stay zero.
        EXPECT_EQ(Cut,
                  CrossSectionPointsVertical({1.5, 0, 0}, Sample.Global({0, 0, 20}), !Sample.IsZUp(), false));
    }
}

// A cut that misses the soil brings up a note, but the dialog stays open with its values, and
// correcting them leads to a view.
TEST_F(CutTools, TypedCoordinatesBesideTheModelCanBeCorrected)
{
    ShowUndeformed(skBlock);
    TFrmVisualization& Model = View();
    const TViewTransform Before = Camera();
    for (const auto& [Item, Name, Beside, Inside] :
         {std::tuple(mnuHorizontalCrossSection, "seHeight", "100", "-5"),
          {mnuCrossSection, "sePoint1X", "-500", "3"}}) {
        Choose(Item);
        if (Item == mnuCrossSection) {
            // Both ends need x = -500; with only one of them there, the line could still cross the
            // model. The 20 for y gives it a length and has to be there still after the note.
            Type("sePoint2X", "-500");
            Type("sePoint2Y", "20");
        }
        Type(Name, Beside);
        TModalUser::Click(*Dialog(), "OK");
        EXPECT_EQ(User.TakeMessages(), "Note: Cross section does not intersect any soil elements.");
        ASSERT_TRUE(Dialog());
        EXPECT_EQ(Edit(Name)->Value(), QString(Beside).toDouble());
        if (Item == mnuCrossSection) {
            EXPECT_EQ(Edit("sePoint2Y")->Value(), 20);
            Type("sePoint2X", "3");
        }
        Type(Name, Inside);
        TModalUser::Click(*Dialog(), "OK");
        Settle();
        // An accepted cut opens its own view, which becomes the active one. Closing that must lead
        // back to the model, with the dialog gone and the camera as before.
        ASSERT_NE(&View(), &Model);
        View().close();
        Settle();
        ASSERT_EQ(&View(), &Model);
        EXPECT_FALSE(Dialog());
        EXPECT_EQ(Camera(), Before);
    }
}

TEST_F(CutTools, TypedPlacesStayUntilTheWindowIsClosedWhichEndsTheTool)
{
    ShowUndeformed(skBlock);
    for (const TViewMenuItem Item : {mnuCrossSection, mnuHorizontalCrossSection, mnuDiagonalCrossSection}) {
        const char* Name = Item == mnuHorizontalCrossSection ? "seHeight" : "sePoint1X";
        // The second time shows that closing the window really ended the tool and that it can be
        // started again.
        for (int Use = 0; Use < 2; ++Use) {
            ComeToFront();
            Choose(Item);
            ASSERT_TRUE(Dialog());
            Dialog()->activateWindow();
            ASSERT_TRUE(QTest::qWaitFor([&] { return QApplication::activeWindow() == Dialog(); }));
            Type(Name, "10");
            // Moving over the model normally updates the fields from the mouse; a typed value must
            // not be overwritten by that.
            Hover(PositionOf({3, 5, 0})); // on the way to "OK"
            EXPECT_EQ(Edit(Name)->text(), "10");
            TModalUser::Click(*Dialog(), "Close");
            EXPECT_FALSE(Dialog());
        }
    }
}

TEST_F(CutTools, DoubleClicksOnTheModelFixThePoints)
{
    ShowUndeformed(skBlock);
    // On the ground, and on the face that the camera looks at.
    const auto Seen = [&](const TSvkPoint& Point) {
        // Gives the place that is drawn at the screen position of the point, which is what a
        // double click there should hit. It throws if nothing is drawn there.
        return TPickedPlace::At(View().Document(), PositionOf(Point)).Drawn.value();
    };
    const TSvkPoint Points[] = {Seen({3, 5, 0}), Seen({10, 19, 0}), Seen({30, 0, -15})};
    // The third point has to lie well below the ground, or its height would not tell the face from
    // the top.
    ASSERT_LT(Points[2].Z, -5);

    Use<TManipulatorHorizontalCS>(mnuHorizontalCrossSection);
    // The height before the mouse has moved; hovering then replaces it with that of the place
    // under the mouse.
    EXPECT_EQ(Edit("seHeight")->Value(), -10);
    Hover(PositionOf(Points[2]));
    EXPECT_NEAR(Edit("seHeight")->Value(), Points[2].Z, 0.5);
    DoubleClick(PositionOf(Points[2]));
    ASSERT_TRUE(Cut);
    EXPECT_EQ(std::pair(Cut->CSType, Cut->IsYUP), std::pair(cstHorizontal, false));
    EXPECT_THAT(Cut->P1, IsAt(TSvkPoint{0, 0, Points[2].Z}));

    Use<TManipulatorFreeCS>(mnuDiagonalCrossSection);
    DoubleClick(PositionOf(Points[2]));
    Press(Qt::Key_Escape); // the next use starts again
    EXPECT_FALSE(Dialog());
    Use<TManipulatorFreeCS>(mnuDiagonalCrossSection);
    for (std::size_t Fixed = 0; const TSvkPoint& Point : Points) {
        // Each double click leaves one symbol, so 0, 1 and 2 are found before the three clicks.
        // The 0 also shows that Escape dropped the point fixed earlier.
        EXPECT_EQ(View().Document().PlotData().Layer(layerInteraction).Records<TPlotRecSymbol>().size(),
                  Fixed++);
        DoubleClick(PositionOf(Point));
    }
    ASSERT_TRUE(Cut);
    EXPECT_EQ(Cut->CSType, cstFree);
    EXPECT_THAT((std::array{Cut->P1, Cut->P2, Cut->P3}),
                testing::ElementsAre(IsAt(Points[0]), IsAt(Points[1]), IsAt(Points[2])));

    Use<TManipulatorTwoPointLineCS>(mnuLineCrossSection);
    DoubleClick(PositionOf(Points[1]));
    // Only the height of the second point is typed, and OK finishes the line: clicked and typed
    // points can be mixed.
    Type("sePoint2Z", "-20");
    TModalUser::Click(*Dialog(), "OK");
    ASSERT_TRUE(Cut);
    EXPECT_EQ(Cut->CSType, cst3DLine);
    EXPECT_THAT(Cut->P1, IsAt(Points[1]));
    EXPECT_EQ(Cut->P2.Z, -20);
}

TEST_F(CutTools, ALineDoubleClickedOnTheDeformedMeshRunsAlongTheUndeformedFace)
{
    // Show, not ShowUndeformed, as the deformation is the point here: both places lie on the face
    // y = 0, and taking their displaced positions would give a y other than zero.
    Show(skBlock);
    Use<TManipulatorTwoPointLineCS>(mnuLineCrossSection);
    DoubleClick(PositionOf({11, 0, -5.5}));
    DoubleClick(PositionOf({13, 0, -17}));
    ASSERT_TRUE(Cut);
    EXPECT_NEAR(Cut->P1.Y, 0, 1e-12);
    EXPECT_NEAR(Cut->P2.Y, 0, 1e-12);
}

TEST_F(CutTools, APlaneOpensInAViewOnWhichALineIsDragged)
{
    ShowUndeformed(skBlock);
    Choose(mnuHorizontalCrossSection);
    // Accepts the height that the dialog proposes. As the tool was not started through Use, the
    // cut opens a view and is listed among the open cuts.
    TModalUser::Click(*Dialog(), "OK");
    Settle();
    const TOpenCuts& Cuts = View().ProjectManager().OpenCuts();
    ASSERT_EQ(Cuts.Cuts().size(), 1u);

    // Both points have z = -10, the height of the plane, so that they lie on the cut which is now
    // shown.
    const TSvkPoint A{5, 5, -10}, B{22, 20, -10};
    View().Tools().List().ActivateManipulatorType<TManipulator3DLineCS>();
    // On this view the dialog offers no OK.
    EXPECT_FALSE(Dialog()->findChild<QWidget*>("btnOK")->isVisible());
    Drag(PositionOf(A), PositionOf(B));
    // The reference to the open cuts was taken earlier, and the line is added behind the plane it
    // was drawn on, at index 1.
    ASSERT_EQ(Cuts.Cuts().size(), 2u);
    EXPECT_EQ(Cuts.Cuts()[1].Points.CSType, cst3DLine);
    EXPECT_THAT(Cuts.Cuts()[1].Points.P1, IsAt(A));
    EXPECT_THAT(Cuts.Cuts()[1].Points.P2, IsAt(B));
}

} // namespace
