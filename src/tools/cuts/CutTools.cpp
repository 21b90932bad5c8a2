/*
 * Turns picked or typed points into the definition of a cut and passes it to DoFinished; closing
 * the dialog calls DoFinished with nothing. Activate has to come first, because it creates the
 * dialog that the mouse handlers write to. The mouse position goes to the dialog through
 * TrackPoint, rounded for display, while the picked points stay unrounded in the tool and are what
 * a drawn cut is made of. The dialog's OK takes the other route and reads the coordinates from the
 * edits. Except for the dragged line, a tool that resumes after a suspension keeps its dialog
 * values.
 */
#include "tools/cuts/CutTools.h"

#include "core/text/Letters.h"
#include "core/text/Translate.h"
#include "documents/VisualizationData.h"
#include "project/OpenCuts.h"
#include "project/OutputProjectManager.h"
#include "tools/ToolOverlay.h"
#include "tools/cuts/CutDialogs.h"

namespace {

bool IsYUP(const TVisualizationData& Document)
{
    return Document.DataModel().GenInfo.IsYUP;
}

QString PolyLineHint(const QString& Name)
{
    return Name + '\n' + TranslateText("Draw a line") + '\n' +
           TranslateText("Shift draws a perpendicular line");
}

} // namespace

// Stores the callbacks without calling them. The tools pass lambdas that capture a tool still
// under construction, so Create must not run before the first Show.
TCutToolDialog::TCutToolDialog(std::function<TCrossSectionDialog*()> Create,
                               std::function<void()> OnMakeCrossSection, std::function<void()> OnClosed)
    : FCreate(std::move(Create)), FOnMakeCrossSection(std::move(OnMakeCrossSection)),
      FOnClosed(std::move(OnClosed))
{
}

// Defined here because the header just declares TCrossSectionDialog, and unique_ptr needs the full
// type to delete it. FUnitsChanged is declared last and so is destroyed before FDialog, which its
// handler uses.
TCutToolDialog::~TCutToolDialog() = default;

// The handler for unit changes is added once, with the Document of the first call, and captures
// this. So the same document belongs in later calls, and this object must stay at its address.
void TCutToolDialog::Show(const TVisualizationData& Document, bool Resets)
{
    if (!FDialog) {
        FDialog.reset(FCreate());
        FDialog->OnMakeCrossSection = FOnMakeCrossSection;
        // Without a callback for OK the window is read-only, as for the dragged line.
        FDialog->SetEditable(bool(FOnMakeCrossSection));
        // The Close button, Escape and the window's own close button all end in rejected. A plain
        // hide() does not emit it, so Hide does not call FOnClosed.
        QObject::connect(FDialog.get(), &QDialog::rejected, FDialog.get(), FOnClosed);
        FUnitsChanged = Document.ProjectManager().OnUnitsChanged.AddHandler(
            [this, &Document](const TUnitConverter&, const TUnitConverter&) {
                FDialog->SetUnit(Document.DataModel());
            });
    }
    FDialog->SetUnit(Document.DataModel());
    const int Number = Document.ProjectManager().OpenCuts().PeekCrossSectionNumber();
    // A negative number counts as 0, so LettersOf gets no negative value.
    FDialog->SetCrossSectionLabelID(LettersOf(std::max(Number, 0)));
    for (int Index = 0; Resets && Index < FDialog->PointCount(); ++Index)
        FDialog->SetPoint(Index, {});
    FDialog->show();
}

void TCutToolDialog::Hide()
{
    // A tool that was never activated has no dialog yet.
    if (FDialog)
        FDialog->hide();
}

// ---- Vertical and 2D cuts ----

TManipulatorVerticalCS::TManipulatorVerticalCS(TVisualizationData& VisualizationData, QWidget& Owner)
    : TManipulatorPolyLine(VisualizationData),
      FCrossSectionsPointsDialog(
          [this, &Owner] { return new TFrmCrossSectionPoints(&Owner, Document().Is3D(), IsYUP(Document())); },
          [this] {
              // Typed points go straight to MakeCrossSection and leave FPoints out of it.
              MakeCrossSection(FCrossSectionsPointsDialog->Point(0), FCrossSectionsPointsDialog->Point(1));
          },
          [this] { DoFinished(); })
{
    // Finish reads exactly FPoints[0] and FPoints[1].
    FMaxPoints = 2;
}

QString TManipulatorVerticalCS::HintDescription() const
{
    return PolyLineHint(TranslateText("Vertical cross section"));
}

// The dialog is shown first, so that it exists before the tool handles the mouse. After a
// suspension the coordinates and the camera stay as the user left them.
void TManipulatorVerticalCS::Activate()
{
    FCrossSectionsPointsDialog.Show(Document(), !IsSuspension());
    TManipulatorPolyLine::Activate();
    if (!IsSuspension())
        Document().PlotWorld().TopView();
    DoCameraChanged();
}

void TManipulatorVerticalCS::DeActivate()
{
    TManipulatorPolyLine::DeActivate();
    FCrossSectionsPointsDialog.Hide();
}

void TManipulatorVerticalCS::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    // The base goes first, because TrackMouse reads the points and the mouse place that it
    // maintains.
    TManipulatorPolyLine::MouseDown(Button, Mouse);
    TrackMouse();
}

void TManipulatorVerticalCS::MouseMove(const TMouseState& Mouse)
{
    TManipulatorPolyLine::MouseMove(Mouse);
    TrackMouse();
}

void TManipulatorVerticalCS::TrackMouse()
{
    // The base call before this may have completed the line and ended the tool, and the mouse may
    // have no place.
    if (!IsActive() || !MousePlace())
        return;
    // Up to the first click the mouse position was written to these same edits. Writing the fixed
    // point again makes them show the point that was really stored.
    if (!FPoints.empty())
        FCrossSectionsPointsDialog->TrackPoint(0, *FPoints.front().Place.Updated);
    // Before the first click the mouse is a candidate for point 0, afterwards for point 1.
    FCrossSectionsPointsDialog->TrackPoint(FPoints.empty() ? 0 : 1, *MousePlace()->Updated);
}

void TManipulatorVerticalCS::Finish()
{
    MakeCrossSection(*FPoints[0].Place.Updated, *FPoints[1].Place.Updated);
}

// The points are taken by value because Finish passes elements of FPoints, which ClearPoints
// removes before they are used.
void TManipulatorVerticalCS::MakeCrossSection(TSvkPoint P1, TSvkPoint P2)
{
    ClearPoints();
    DoFinished(Document().Is3D() ? CrossSectionPointsVertical(P1, P2, IsYUP(Document()), false)
                                 : CrossSectionPoints2D(P1, P2, false));
}

QString TManipulator2DCS::HintDescription() const
{
    return PolyLineHint(TranslateText("Cross section"));
}

void TManipulator2DCS::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    // The cursor is set after the base call, so the tool's own one wins while the left button is
    // down.
    TManipulatorVerticalCS::MouseDown(Button, Mouse);
    if (FMouseButton == mmbLeft)
        SetCursor(IconName());
}

// ---- Double-clicked points ----

TManipulatorPointsCS::TManipulatorPointsCS(TVisualizationData& VisualizationData,
                                           std::function<TCrossSectionDialog*()> CreateDialog)
    : TManipulatorPanRotate(VisualizationData),
      FDialog(
          std::move(CreateDialog),
          [this] {
              // Collects the points in the order of the dialog and joins the path of the double
              // clicks in MakeCrossSection.
              std::vector<TSvkPoint> Typed;
              for (int Index = 0; Index < FDialog->PointCount(); ++Index)
                  Typed.push_back(FDialog->Point(Index));
              MakeCrossSection(Typed);
          },
          [this] { DoFinished(); })
{
}

void TManipulatorPointsCS::Activate()
{
    TManipulatorPanRotate::Activate();
    SetCursor(IconName());
    // After a suspension the points already fixed are kept, so the user can go on with the next
    // one.
    if (!IsSuspension())
        FPlaces.clear();
    FDialog.Show(Document(), !IsSuspension());
    DoUpdate();
}

void TManipulatorPointsCS::DeActivate()
{
    TManipulatorPanRotate::DeActivate();
    FDialog.Hide();
    DoUpdate();
}

void TManipulatorPointsCS::MouseMove(const TMouseState& Mouse)
{
    TManipulatorPanRotate::MouseMove(Mouse);
    if (!IsActive() || FMouseButton != mmbNone)
        return; // nothing is picked while the camera moves
    // The number of fixed points is also the index of the next one. It stays below PointCount,
    // since MakeCrossSection clears FPlaces once the last point is in. Off the model there is no
    // point, and the dialog keeps its values.
    if (const auto Point = TPickedPlace::At(Document(), Mouse.Position).Updated)
        FDialog->TrackPoint(int(FPlaces.size()), *Point);
}

void TManipulatorPointsCS::MouseUp(const TMouseState& Mouse)
{
    TManipulatorPanRotate::MouseUp(Mouse);
    // Puts the tool's cursor back after the base has handled the end of a camera drag.
    SetCursor(IconName());
}

void TManipulatorPointsCS::MouseDoubleClick(TManMouseButton Button, const TMouseState& Mouse)
{
    const TPickedPlace Place = TPickedPlace::At(Document(), Mouse.Position);
    if (!IsActive() || Button != mmbLeft || !Place.Updated)
        return;
    // Has to precede push_back, while the size is still the index of this point. The dialog just
    // displays it: if TrackPoint ignores the call because the user is typing there, the point is
    // fixed all the same.
    FDialog->TrackPoint(int(FPlaces.size()), *Place.Updated);
    FPlaces.push_back(Place);
    InvalidateOverlay();
    // With three points, the first two double clicks return here and the third goes on to make the
    // cut.
    if (std::ssize(FPlaces) < FDialog->PointCount()) {
        DoUpdate();
        return;
    }
    // A copy, because MakeCrossSection clears FPlaces and still needs the points after that.
    std::vector<TSvkPoint> Points;
    for (const TPickedPlace& Each : FPlaces)
        Points.push_back(*Each.Updated);
    MakeCrossSection(Points);
}

// Points must not refer to FPlaces, which is emptied first so that a handler of DoFinished finds
// the tool without fixed points.
void TManipulatorPointsCS::MakeCrossSection(std::span<const TSvkPoint> Points)
{
    FPlaces.clear();
    DoFinished(CrossSectionOf(Points));
}

void TManipulatorPointsCS::Paint()
{
    TPlotData& Scene = Document().PlotData();
    for (int Number = 0; const TPickedPlace& Place : FPlaces) {
        // The marks use the drawn position, whereas the cut itself is computed from Updated.
        const TSvkPoint& Point = *Place.Drawn;
        MakeOverlay(Scene.AddSymbol(Point, symNode, layerInteraction,
                                    {.Color = ToolBlack, .Size = 2.6, .HasText = /*Text*/ false}));
        // The symbol's own label could lie inside the model.
        if (FDialog->PointCount() > 2)
            MakeOverlay(Scene.AddText(Point, QString::number(++Number), layerInteraction,
                                      {.Color = ToolWhite,
                                       .Background = ToolBlack,
                                       .IsTransparent = /*Transparent*/ false,
                                       .Font = {.Bold = true}}));
    }
}

TManipulatorHorizontalCS::TManipulatorHorizontalCS(TVisualizationData& VisualizationData, QWidget& Owner)
    : TManipulatorPointsCS(VisualizationData,
                           [this, &Owner] { return new TFrmCrossSectionHeight(&Owner, IsYUP(Document())); })
{
}

QString TManipulatorHorizontalCS::HintDescription() const
{
    return TranslateText("Horizontal cross section") + '\n' +
           TranslateText("Double-click on the model or specify a depth value");
}

void TManipulatorHorizontalCS::Activate()
{
    // Creates the dialog and sets it to 0, so the centre of the model can be filled in only
    // afterwards. The dialog has one edit and takes just the vertical coordinate of the centre.
    TManipulatorPointsCS::Activate();
    if (!IsSuspension())
        FDialog->SetPoint(0, Document().DataModel().Mesh.Bounds().CenterPoint());
}

TCrossSectionPoints TManipulatorHorizontalCS::CrossSectionOf(std::span<const TSvkPoint> Points) const
{
    // Uses the vertical coordinate alone, as a typed point has 0 for the other two. The point (3,
    // 4, 5) gives 4 with Y up and 5 otherwise.
    return CrossSectionPointsHorizontal(IsYUP(Document()), IsYUP(Document()) ? Points[0].Y : Points[0].Z);
}

TManipulatorFreeCS::TManipulatorFreeCS(TVisualizationData& VisualizationData, QWidget& Owner)
    : TManipulatorPointsCS(VisualizationData, [&Owner] { return new TFrmCrossSectionThreePoints(&Owner); })
{
}

QString TManipulatorFreeCS::HintDescription() const
{
    return TranslateText("Free cross section") + '\n' +
           TranslateText("Double-click on the three points defining the cross section plane");
}

TCrossSectionPoints TManipulatorFreeCS::CrossSectionOf(std::span<const TSvkPoint> Points) const
{
    // The points come in the order of the double clicks, or as first to third from the dialog.
    return CrossSectionPointsFree(Points[0], Points[1], Points[2]);
}

TManipulatorTwoPointLineCS::TManipulatorTwoPointLineCS(TVisualizationData& VisualizationData, QWidget& Owner)
    : TManipulatorPointsCS(VisualizationData, [&Owner] { return new TFrmCrossSectionTwoPoints(&Owner); })
{
}

QString TManipulatorTwoPointLineCS::HintDescription() const
{
    return TranslateText("Line cross section") + '\n' + TranslateText("Double-click on the two points");
}

TCrossSectionPoints TManipulatorTwoPointLineCS::CrossSectionOf(std::span<const TSvkPoint> Points) const
{
    return CrossSectionPoints3DLine(Points[0], Points[1], false);
}

// ---- The dragged line ----

TManipulator3DLineCS::TManipulator3DLineCS(TVisualizationData& VisualizationData, QWidget& Owner)
    : TManipulatorUserIO(VisualizationData),
      FCSTwoPointsDialog([&Owner] { return new TFrmCrossSectionTwoPoints(&Owner); }, {},
                         [this] { DoFinished(); })
{
}

QString TManipulator3DLineCS::HintDescription() const
{
    return TranslateText("Line cross section") + '\n' + TranslateText("Drag a line");
}

// Starts afresh even after a suspension: a start point set earlier is dropped and the coordinates
// return to 0.
void TManipulator3DLineCS::Activate()
{
    TManipulatorUserIO::Activate();
    FStart.reset();
    FCSTwoPointsDialog.Show(Document(), true);
}

void TManipulator3DLineCS::DeActivate()
{
    TManipulatorUserIO::DeActivate();
    FCSTwoPointsDialog.Hide();
    DoCameraChanged();
}

// FMousePlace is updated even when nothing was hit, so Paint and MouseUp do not work with an old
// place.
void TManipulator3DLineCS::TrackMouse(const QPoint& Pixel)
{
    FMousePlace = TPickedPlace::At(Document(), Pixel);
    if (IsActive() && FMousePlace.Updated)
        FCSTwoPointsDialog->TrackPoint(FStart ? 1 : 0, *FMousePlace.Updated);
}

void TManipulator3DLineCS::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    TManipulatorUserIO::MouseDown(Button, Mouse);
    // Runs before FStart is set, so the pressed position goes to the edits of the first point.
    TrackMouse(Mouse.Position);
    if (Button != mmbLeft)
        return;
    SetCursor(IconName());
    // A start left by an earlier click is kept, which makes this press the second click of the
    // line. A press off the model sets no start.
    if (!FStart && FMousePlace.Updated)
        FStart = TPolyLinePoint{FMousePlace, Mouse.Position};
}

void TManipulator3DLineCS::MouseMove(const TMouseState& Mouse)
{
    TManipulatorUserIO::MouseMove(Mouse);
    TrackMouse(Mouse.Position);
    // Without a start there is no line to redraw.
    if (FStart) {
        DoCameraChanged();
    }
}

void TManipulator3DLineCS::MouseUp(const TMouseState& Mouse)
{
    // Read before the base call, which may reset the button.
    const bool IsLeft = FMouseButton == mmbLeft;
    TManipulatorUserIO::MouseUp(Mouse);
    SetCursor({});
    // A click only sets the first point.
    if (!IsLeft || !FStart || TScreenSize::IsClick(Document(), FStart->ScreenPoint, Mouse.Position))
        return;
    // FStart is still set here, so the release goes to the edits of the second point.
    TrackMouse(Mouse.Position);
    // Emptied before DoFinished, so that the next line begins without a start.
    const TPolyLinePoint Start = *std::exchange(FStart, {});
    InvalidateOverlay();
    // A release off the model drops the line and leaves the tool active for a new one.
    if (FMousePlace.Updated)
        DoFinished(CrossSectionPoints3DLine(*Start.Place.Updated, *FMousePlace.Updated, false));
    else
        DoUpdate();
}

void TManipulator3DLineCS::Paint()
{
    // While the mouse is off the model there is no end point and the line is not drawn, but the
    // start is kept.
    if (FStart && FMousePlace.Drawn)
        AddToolPipe(Document().PlotData(), *FStart->Place.Drawn, *FMousePlace.Drawn, ToolRed);
}
