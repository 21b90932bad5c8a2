/*
 * Drives the annotation tools of a model view with simulated mouse input and checks which
 * annotations result. The fixture opens a project and shows one result in it, and its helpers turn
 * points of the model into pixels, choose a tool, and drag or click in the plot. A dialog blocks
 * the call that opens it, so a test tells User what to do with it before the mouse action that
 * brings it up. Afterwards the tests look at the two lists, Shared() and Own(), and at what is
 * drawn at a pixel.
 */
#include "MainWindowFixture.h"
#include "catalogue/ReportCatalogue.h"
#include "model/phases/PlaceOfStep.h"
#include "project/views/StoredViewList.h"
#include "support/Printers.h"
#include "views/annotations/AnnotationDialogs.h"
#include "views/panels/Plot.h"
#include "views/panels/ViewPanels.h"
#include "views/window/FrmVisualization.h"
#include "widgets/ValueEdit.h"

#include <QComboBox>

// The annotation tools and dialogs, driven with the mouse in a model view.

namespace {

constexpr const char *LabelTool = "tool-annotation-label", *LineTool = "tool-annotation-line",
                     *EditTool = "tool-annotation-edit", *MeasurementTool = "tool-annotation-measurement";

class Annotations : public TMainWindowFixture
{
protected:
    void SetUp() override
    {
        // A fatal failure in SetUp keeps googletest from running the test body, which could not do
        // without an open view.
        ASSERT_TRUE(Open(File));
        View().Commands().HandlePlotReportInformationClicked(
            *ReportCatalogue().FindInformationOfContourType(otImage, ctUy), {});
        Settle();
    }

    // The active view is asked for on each call, so the helpers built on it follow when a test
    // opens another view. The cast throws if that is not a TFrmVisualization.
    TFrmVisualization& View() const { return dynamic_cast<TFrmVisualization&>(*Form.ActiveView()); }
    TVisualizationData& Document() const { return View().Document(); }
    const TMesh& Mesh() const { return Document().DataModel().Mesh; }
    TPlotAnnotationList& Shared() const { return Document().GetGlobalPlotAnnotations(); }
    TPlotAnnotationList& Own() const { return Document().LocalPlotAnnotations(); }
    TPlot& Plot() const { return View().Panels().PlotPanel(); }
    static void Settle()
    {
        // qWait runs the event loop, so this gives timers and queued events eight rounds, at least
        // 24 ms in all. Events that one round sets off can be handled in the next.
        for (int Round = 0; Round < 8; ++Round)
            QTest::qWait(3);
    }

    void Choose(const char* Tool) const
    {
        View().findChild<QAction*>(Tool)->trigger();
        Settle();
    }
    QPoint PixelOf(const TSvkPoint& Point) const
    {
        return Document().Renderer().WorldToClient(Point).value();
    }
    // Between the nodes of the element at a point.
    QPoint Inside(const TSvkPoint& Point) const
    {
        return PixelOf(Document().DataModel().FindSoilElementAt(Point).CenterPoint());
    }
    // Worked out anew on each call, so the pixel moves along when the view pans.
    QPoint Middle() const { return Inside(Mesh().Bounds().CenterPoint()); }
    void Drag(const QPoint& From, const QPoint& To) const
    {
        QTest::mousePress(&Plot(), Qt::LeftButton, {}, From);
        // The move is built by hand to report the left button as held: no button causes the event,
        // but LeftButton is among those that are down. Without that it would look like a move
        // without dragging.
        QMouseEvent Move(QEvent::MouseMove, To, Plot().mapToGlobal(To), Qt::NoButton, Qt::LeftButton, {});
        QApplication::sendEvent(&Plot(), &Move);
        QTest::mouseRelease(&Plot(), Qt::LeftButton, {}, To);
        Settle();
    }
    // A click is a drag without length, so a move event at the same pixel comes between press and
    // release here too.
    void Click(const QPoint& Pixel) const { Drag(Pixel, Pixel); }
    // Act ends the dialog.
    void AddLabel(const QPoint& Pixel, const std::function<void(TFrmEditAnnotation&)>& Act)
    {
        Choose(LabelTool);
        User.Expect<TFrmEditAnnotation>(Act);
        QTest::mouseDClick(&Plot(), Qt::LeftButton, {}, Pixel);
        Settle();
    }
    void AddLabel(const QPoint& Pixel, const QStringList& Buttons)
    {
        // The buttons are clicked in the given order, so the last one has to be one that ends the
        // dialog, such as OK or Cancel.
        AddLabel(Pixel, [Buttons](QDialog& Dialog) {
            for (const QString& Button : Buttons)
                TModalUser::Click(Dialog, Button);
        });
    }
    bool ShowsAnnotationAt(const QPoint& Pixel) const
    {
        Settle();
        const auto Items = Document().Renderer().PlotRecsAt(Pixel.x(), Pixel.y(), 1);
        // Only the first record counts. An annotation that is listed behind something else at this
        // pixel gives false, as does an empty place.
        return !Items.empty() && Items.front().ElemSide.Side == T3DElemSide::GenericLink;
    }
    static QComboBox& List(const QDialog& Dialog, const char* Name)
    {
        return *Dialog.findChild<QComboBox*>(Name);
    }

    // googletest makes a new fixture object for each test, so the file is written again for each
    // one, before SetUp opens it.
    const QString File = Write(skFooting, "2d");
};

// Covers both kinds of position. A label inside an element keeps fixed coordinates, and one that
// is placed on a node is anchored to that node and can show its values.
TEST_F(Annotations, ALabelStaysAtItsPointOrFollowsItsNode)
{
    AddLabel(Middle(), {"Cancel"});
    EXPECT_EQ(Shared().Count() + Own().Count(), 0);
    AddLabel(Middle(), [](QDialog& Dialog) {
        // Away from the nodes the label has nothing to refer to, so there is no caption type or
        // context to choose.
        for (const char* Name : {"cmbCaptionType", "cmbContextType", "cmbContextID"})
            EXPECT_FALSE(List(Dialog, Name).isEnabled()) << Name;
        EXPECT_EQ(List(Dialog, "cmbContextID").currentText(), "N/A");
        EXPECT_FALSE(Dialog.findChild<QWidget*>("btnDelete")->isVisible());
        Dialog.accept();
    });
    ASSERT_EQ(Shared().Count(), 1);
    const auto& Fixed = dynamic_cast<TLabelAnnotation&>(Shared()[0]);
    EXPECT_EQ(Fixed.Caption, "New annotation");
    // A mouse position is a whole pixel, and the way to model coordinates and back may round. A
    // difference of (1, 1) passes, one of (2, 1) does not.
    EXPECT_LE((PixelOf(std::get<TStaticAnnotationPoint>(Fixed.Position).Coord) - Middle()).manhattanLength(),
              2);

    Document().VisibilityManager().Visibilities.SetStateByClass(TEntityClass::NodeGroupEntity, true);
    const TStructure& Plate = Document().DataModel().Structures.Items(fsPlate2D).front();
    const int Node = Plate.Nodes[1];
    const TSvkPoint Reach{0.5, 0.5, 0}; // so close that the symbols do not overlap
    // The view becomes one unit wide and high around the node: for a node at (5, 3) it reaches
    // from (4.5, 2.5) to (5.5, 3.5).
    Document().PlotWorld().SetViewPort2D(Mesh().Coords()[Node] - Reach, Mesh().Coords()[Node] + Reach);
    View().Redraw();
    Settle();
    QString Preview;
    // The pixel is asked for after the redraw, because it depends on the new view port.
    AddLabel(PixelOf(Mesh().Coords()[Node]), [&](QDialog& Dialog) {
        auto* Caption = Dialog.findChild<QLineEdit*>("edCaption");
        QTest::keyClicks(Caption, "Crest"); // replaces the proposal
        List(Dialog, "cmbCaptionType").setCurrentIndex(ctID);
        // A generated caption takes the place of the typed one and locks the field. Going back to
        // the user-defined type must bring the typed text back.
        EXPECT_TRUE(Caption->text().startsWith("Node ") && !Caption->isEnabled());
        List(Dialog, "cmbCaptionType").setCurrentIndex(ctUserDefined);
        EXPECT_EQ(Caption->text(), "Crest");
        List(Dialog, "cmbCaptionType").setCurrentIndex(ctResultValue);
        List(Dialog, "cmbContextType").setCurrentText("Structural-element");
        EXPECT_GE(List(Dialog, "cmbContextID").findData(Plate.GlobalID), 0);
        List(Dialog, "cmbContextType").setCurrentText("Soil-element");
        // Read while the result value of the soil element is chosen, to compare it with what the
        // label displays once the dialog is closed.
        Preview = Caption->text();
        Dialog.accept();
    });
    ASSERT_EQ(Shared().Count(), 2);
    const auto& Label = dynamic_cast<TLabelAnnotation&>(Shared()[1]);
    // The assertion stops the test before a negative index is used on the coordinates. The next
    // line compares coordinates and not node numbers, so another node at the same point would pass
    // as well.
    ASSERT_GE(AnchorNodeIndex(Label.Position, Mesh()), 0);
    EXPECT_EQ(Mesh().Coords()[AnchorNodeIndex(Label.Position, Mesh())], Mesh().Coords()[Node]);
    // The typed text is still stored although the label displays a result value, which
    // GetDisplayedCaption works out separately.
    EXPECT_EQ(Label.Caption, "Crest");
    EXPECT_TRUE(Preview.endsWith(" m")) << qPrintable(Preview);
    EXPECT_EQ(Label.GetDisplayedCaption(View().ProjectManager().ResultData(), *View().DisplayManager()),
              Preview);
}

TEST_F(Annotations, ALabelOnAStructureOffersItsForce)
{
    TSelectionManager& Selection = View().ProjectManager().SelectionManager();
    const TStructure& Plate = Document().DataModel().Structures.Items(fsPlate2D).front();
    Selection.AddElement(CreateDummyStructuralElementSide(Plate));
    ASSERT_TRUE(Form.ViewFactory().AddStructuresView(View().ProjectManager(), &Document().DisplayManager()));
    View().Commands().HandlePlotReportInformationClicked(
        *ReportCatalogue().FindInformationOfContourType(otImage, ct2DM), {});
    Settle();
    Choose(LabelTool); // shows the nodes
    AddLabel(PixelOf(Mesh().Coords()[Plate.Nodes[1]]), [](QDialog& Dialog) {
        List(Dialog, "cmbCaptionType").setCurrentIndex(ctResultValue);
        Dialog.accept();
    });
    ASSERT_EQ(Shared().Count(), 1);
    const auto& Label = dynamic_cast<TLabelAnnotation&>(Shared()[0]);
    // The test chose only the caption type, so the dialog itself must have proposed the plate as
    // the context.
    EXPECT_EQ(Label.ContextID, Plate.GlobalID);
    EXPECT_TRUE(Label.GetDisplayedCaption(View().ProjectManager().ResultData(), *View().DisplayManager())
                    .endsWith(" kNm/m"));
}

// Covers both ways to draw a line, with one drag and with two clicks. The line tool opens a dialog
// for the style, while the measurement tool adds its line at once with a fixed style.
TEST_F(Annotations, ALineAsksForItsStyleAndAMeasurementDoesNot)
{
    const QPoint Left = Inside({16, -14, 0}), Right = Inside({32, -14, 0});
    Choose(LineTool);
    User.ExpectAndClick<TFrmEditAnnotation>("Cancel");
    Drag(Left, Right);
    // Two clicks on the same pixel make a line without length. It must be dropped without a
    // dialog, and none is announced to User here.
    Click(Left);
    Click(Left); // no length
    EXPECT_EQ(Shared().Count(), 0);

    Click(Left);
    User.Expect<TFrmEditAnnotation>([](QDialog& Dialog) {
        List(Dialog, "cmbEndCapStyle").setCurrentText("Arrow");
        Dialog.findChild<TSvkValueEdit*>()->SetUninterpretedText("25");
        Dialog.accept();
    });
    Click(Right);
    Choose(MeasurementTool);
    // Forty pixels lower, clear of the line just drawn. No dialog is announced, so one that opened
    // would be unexpected.
    Drag(Left + QPoint(0, 40), Right + QPoint(0, 40));

    ASSERT_EQ(Shared().Count(), 2);
    const auto& Line = dynamic_cast<TLineAnnotation&>(Shared()[0]);
    // The typed thickness was 25 and the stored one is 10, so this also holds the dialog to its
    // upper limit. The start keeps csNone because only the end cap was changed.
    EXPECT_EQ(std::tuple(Line.StartCapStyle, Line.EndCapStyle, Line.Thickness),
              std::tuple(csNone, csArrow, 10.0));
    EXPECT_LE((PixelOf(std::get<TStaticAnnotationPoint>(Line.EndPoint).Coord) - Right).manhattanLength(), 2);
    const auto& Distance = dynamic_cast<TMeasurementAnnotation&>(Shared()[1]);
    EXPECT_EQ(std::tuple(Distance.StartCapStyle, Distance.EndCapStyle, Distance.LineStyle),
              std::tuple(csT, csT, lsDashed));
}

TEST_F(Annotations, AThinLineCanBeClickedToo)
{
    const QPoint Left = Middle(), Right = Left + QPoint(80, 30);
    Choose(LineTool);
    User.Expect<TFrmEditAnnotation>([](QDialog& Dialog) {
        // Zero is the thinnest line that can be entered here, and so the hardest to hit with the
        // mouse.
        Dialog.findChild<TSvkValueEdit*>("edThickness")->SetValue(0);
        TModalUser::Click(Dialog, "OK");
    });
    Drag(Left, Right);
    Choose(EditTool);
    User.ExpectAndClick<TFrmEditAnnotation>("Delete");
    // The middle of the line is (40, 15) from Left. Two pixels below that the click is nearly 1.9
    // pixels beside the line, and it must still find it.
    Click((Left + Right) / 2 + QPoint(0, 2));
    EXPECT_EQ(Shared().Count(), 0);
}

TEST_F(Annotations, ALabelWithoutTextDoesNotStay)
{
    // Types a single blank over the selected caption, which has to count as no text.
    const auto Clear = [](QDialog& Dialog) {
        auto* Caption = Dialog.findChild<QLineEdit*>("edCaption");
        Caption->selectAll();
        QTest::keyClicks(Caption, " ");
        Dialog.accept();
    };
    AddLabel(Middle(), Clear);
    EXPECT_EQ(Shared().Count(), 0);
    // This label is accepted with its proposed text, so there is one in the list for the edit tool
    // to empty. The label above was emptied before it was ever added.
    AddLabel(Middle(), {"OK"});
    EXPECT_EQ(Shared().Count(), 1);
    Choose(EditTool);
    User.Expect<TFrmEditAnnotation>(Clear);
    Click(Middle());
    EXPECT_EQ(Shared().Count(), 0);
}

// The edit tool does three things, depending on where the mouse goes down and whether it moves. A
// click on a label opens its dialog, a drag that starts on it moves it, and a drag that starts
// elsewhere pans the view.
TEST_F(Annotations, AClickEditsADragMovesAndElsewhereItPans)
{
    AddLabel(Middle(), {"OK"});
    const auto& Label = dynamic_cast<TLabelAnnotation&>(Shared()[0]);
    Choose(EditTool);
    const QPoint Anchor = Middle(), Moved = Anchor + QPoint(30, -60);
    Drag(Anchor, Moved);
    // The offset is stored in units of the drawing, so the scale turns it back into pixels. Pixels
    // count downwards and the offset upwards, so the drag by (30, -60) appears as (30, 60).
    EXPECT_LT(TSvkPoint::Distance(Document().Renderer().DrawingScale() * Label.StaticOffset, {30, 60, 0}),
              1e-9);
    EXPECT_TRUE(ShowsAnnotationAt(Moved) && !ShowsAnnotationAt(Anchor));
    // The pixel of the middle is the same as before, so the drag moved the label and not the view.
    EXPECT_EQ(Middle(), Anchor);

    User.Expect<TFrmEditAnnotation>([](QDialog& Dialog) {
        for (const char* Button : {"Step", "Only for this view", "OK"})
            TModalUser::Click(Dialog, Button);
    });
    Click(Moved);
    // The choice "Only for this view" has taken the label from the shared list to the view's own.
    ASSERT_EQ(Own().Count(), 1);
    const TProjectManager& Project = View().ProjectManager();
    EXPECT_EQ(Own()[0].Scope, asStep);
    EXPECT_EQ(Own()[0].ScopeID.Find(Project.PhaseList()), Project.Step());

    // The label was dragged away from here, so the mouse now goes down beside it and the view pans
    // by 20 pixels.
    Drag(Anchor, Anchor + QPoint(20, 0));
    EXPECT_NEAR(Middle().x(), Anchor.x() + 20, 1);
    User.ExpectAndClick<TFrmEditAnnotation>("Delete");
    // The label stood at Moved and has gone 20 pixels to the right with the view.
    Click(Moved + QPoint(20, 0));
    EXPECT_EQ(Shared().Count() + Own().Count(), 0);
    EXPECT_FALSE(ShowsAnnotationAt(Moved + QPoint(20, 0)));
}

// Follows three labels of different reach through a change of phase, a stored view and a reopened
// project. Each expected text has one character for each label, in the order in which they were
// added.
TEST_F(Annotations, SurviveAStepChangeAStoredViewAndReopening)
{
    // Three places on the diagonal of the mesh's bounds. For a box from (0, 0) to (10, 5) they are
    // (2, 1), (5, 2.5) and (8, 4). The pixels are worked out on each call, because another view
    // may map the points differently.
    const auto Places = [this] {
        const TBox Box = Mesh().Bounds();
        std::vector<QPoint> Pixels;
        for (const double Share : {0.2, 0.5, 0.8})
            Pixels.push_back(PixelOf(Box.Min + Share * (Box.Max - Box.Min)));
        return Pixels;
    };
    const auto Shown = [&] {
        Settle();
        std::string Marks;
        for (const QPoint& Pixel : Places())
            Marks += ShowsAnnotationAt(Pixel) ? 'x' : '-';
        return Marks;
    };
    // The first label keeps the proposed scope, the second belongs to the present phase, and the
    // third to this view alone.
    AddLabel(Places()[0], {"OK"});
    AddLabel(Places()[1], {"Phase", "OK"});
    AddLabel(Places()[2], {"Only for this view", "OK"});
    const int Phase = View().ProjectManager().Phase();
    Form.ChangeStep(-1, Phase - 1);
    // In the phase before, only the label that is bound to the other phase is missing. The third
    // is still there because the view is the same.
    EXPECT_EQ(Shown(), "x-x");
    Form.ChangeStep(-1, Phase);
    EXPECT_EQ(Shown(), "xxx");

    User.Expect<QDialog>([](QDialog& Dialog) { Dialog.accept(); });
    Run("mnuSaveView");
    Form.CloseAllProjects();
    TOutputProjectManager& Project = Open(File)->Manager;
    // The two shared labels have come back with the project. The third belonged to the view that
    // was closed, and returns only when the stored view is opened below.
    EXPECT_EQ(Shown(), "xx-");
    ASSERT_EQ(Project.StoredViewList().Count(), 1);
    Form.ViewFactory().AddFromStoredView(Project, Project.StoredViewList().GetStoredViews(0));
    EXPECT_EQ(Shown(), "xxx");
}

// Removal goes by three choices in the dialog: the kind of annotation, its scope, and whether it
// belongs to this view alone. Annotations of another step must stay whatever is chosen, as they
// are not shown now.
TEST_F(Annotations, RemovalTakesTheExactKindsAndOnlyWhatIsShownNow)
{
    // Puts an annotation straight into a list, without mouse or dialog. It returns the address of
    // the object that the list now owns, so that a later check can tell which ones are left.
    const auto Add = [&](std::unique_ptr<TPlotAnnotation> New, TAnnotationScope Scope, const TPlaceOfStep& ID,
                         bool IsOwn) {
        New->SetScopeAndID(Scope, ID);
        New->ViewSpecific = IsOwn;
        return &(IsOwn ? Own() : Shared()).Add(std::move(New));
    };
    const TPhaseDataList& Phases = View().ProjectManager().PhaseList();
    const int Step = View().ProjectManager().Step();
    Add(std::make_unique<TLineAnnotation>(), asProject, {}, false);
    Add(std::make_unique<TLabelAnnotation>(), asStep, {Phases, Step}, false);
    const auto* Measurement = Add(std::make_unique<TMeasurementAnnotation>(), asProject, {}, false);
    // Belongs to the step before the present one, so no removal in this test may take it.
    const auto* OfOtherStep = Add(std::make_unique<TLabelAnnotation>(), asStep, {Phases, Step - 1}, false);
    Add(std::make_unique<TLabelAnnotation>(), asPhase, TPlaceOfStep::OfPhase(View().ProjectManager().Phase()),
        true);

    // Runs the command once with the given buttons and returns how many shared and own annotations
    // are left.
    const auto Remove = [&](const QStringList& Buttons) {
        User.Expect<TFrmRemoveAnnotations>([Buttons](QDialog& Dialog) {
            for (const QString& Button : Buttons)
                TModalUser::Click(Dialog, Button);
        });
        Run("mnuRemoveAnnotations");
        return std::pair(Shared().Count(), Own().Count());
    };
    EXPECT_EQ(Remove({"Cancel"}), std::pair(4, 1));
    // The click takes measurement lines out of the removal. The plain line and the label of the
    // present step go, which leaves two of the four shared ones, and the view's own label is not
    // touched.
    ASSERT_EQ(Remove({"Measurement lines", "OK"}), std::pair(2, 1));
    // The counts alone would not show that the right two were spared, so the objects themselves
    // are compared.
    EXPECT_TRUE(&Shared()[0] == Measurement && &Shared()[1] == OfOtherStep);
    // The only label of this view has the scope of a phase, and "Phase" is taken out here, so
    // nothing goes. The next call leaves the scopes as they are and removes it.
    EXPECT_EQ(Remove({"Only for this view", "Phase", "OK"}), std::pair(2, 1));
    EXPECT_EQ(Remove({"Only for this view", "OK"}), std::pair(2, 0));
}

} // namespace
