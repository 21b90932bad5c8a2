/*
 * Moves a cut by key or menu item and keeps its view, its number and the window of its points in
 * step with it. A change runs through Recut, which shifts the plot, rebuilds the document and
 * redraws, and ends in Publish, which passes the points to the number and the points window.
 * Initialize publishes once without cutting again. FPlace holds the place last shown, from which
 * Recut works out how far the cut has gone.
 */
#include "views/cuts/CutControls.h"

#include "crosssections/CrossSection.h"
#include "project/OpenCuts.h"
#include "project/OutputProjectManager.h"
#include "tools/cuts/CutDialogs.h"
#include "views/window/FrmVisualization.h"

#include <QKeyEvent>

namespace {

// Fractions of the mesh's diagonal.
constexpr double CoarseStep = 0.01;
constexpr double FineStep = 0.001;

// The signed step of a key; 0 for one that does not move the cut. With Shift, the keys report their upper
// symbols.
double StepOf(const QKeyEvent& Key)
{
    // The keypad's own modifier is dropped so that its plus and minus count as well. Shift is then
    // left out of the comparison: Ctrl and Ctrl+Shift pass, while Ctrl+Alt or a bare plus gives 0.
    const Qt::KeyboardModifiers Modifiers = Key.modifiers() & ~Qt::KeypadModifier;
    if ((Modifiers & ~Qt::ShiftModifier) != Qt::ControlModifier)
        return 0;
    // On a mesh with a diagonal of 200, a key moves the cut by 2, or by 0.2 with Shift.
    const double Step = Modifiers.testFlag(Qt::ShiftModifier) ? FineStep : CoarseStep;
    switch (Key.key()) {
    case Qt::Key_Plus:
    case Qt::Key_Equal:
    case Qt::Key_BracketRight:
    case Qt::Key_BraceRight:
        return Step;
    case Qt::Key_Minus:
    case Qt::Key_Underscore:
    case Qt::Key_BracketLeft:
    case Qt::Key_BraceLeft:
        return -Step;
    default:
        return 0;
    }
}

std::unique_ptr<TCrossSectionDialog> CreatePointsDialog(QWidget* Owner, const TCrossSectionPoints& Points)
{
    switch (Points.CSType) {
    case cstHorizontal:
        return std::make_unique<TFrmCrossSectionHeight>(Owner, Points.IsYUP);
    case cstFree:
        return std::make_unique<TFrmCrossSectionThreePoints>(Owner);
    case cst3DLine:
        return std::make_unique<TFrmCrossSectionTwoPoints>(Owner);
    default:
        return std::make_unique<TFrmCrossSectionPoints>(Owner, Points.CSType != cst2D, Points.IsYUP);
    }
}

} // namespace

TCutControls::TCutControls(TFrmVisualization& View, TBaseCrossSection& Cut, TListing Listing)
    : FView(View), FCut(Cut), FListing(Listing), FPlace(Cut.GetCSPoints().P1)
{
}

void TCutControls::Initialize()
{
    if (const TCutNumber* Number = FView.CutNumber())
        FCut.SetCrossSectionNumber(Number->Number());
    Publish();

    TViewMenus& Menus = FView.ViewMenus();
    Menus.Bind(mnuMoveCrossSectionUp, [this] { MoveCrossSection(CoarseStep); });
    Menus.Bind(mnuMoveCrossSectionDown, [this] { MoveCrossSection(-CoarseStep); });
    Menus.Bind(FCut.CrossSectionType() == cstHorizontal ? mnuCrossSectionHeight : mnuCrossSectionPoints,
               [this] { ShowPoints(); });
    FView.installEventFilter(this);
}

bool TCutControls::eventFilter(QObject*, QEvent* Event)
{
    // The cast holds because the type is tested first. Other events give 0 and go on to the view;
    // a key that moves the cut is consumed.
    const double Step = Event->type() == QEvent::KeyPress ? StepOf(*static_cast<QKeyEvent*>(Event)) : 0;
    if (Step == 0)
        return false;
    MoveCrossSection(Step);
    return true;
}

void TCutControls::MoveCrossSection(double Fraction)
{
    if (!FView.IsModelReady())
        return;
    const TCrossSectionPoints Before = FCut.GetCSPoints();
    FCut.Move(Fraction * FView.Document().DataModel().Mesh.Bounds().Diagonal());
    Recut();
    // The document can tell whether the cut meets anything only after Recut has rebuilt it. On
    // failure the second Recut also brings the plot centre back: a shift of 3 is followed by one
    // of -3.
    if (!FView.Document().Visualization().HasCorrectData()) {
        FCut.SetCSPoints(Before);
        Recut();
    }
    Publish();
}

void TCutControls::CutChanged()
{
    Recut();
    Publish();
}

void TCutControls::Recut()
{
    // The user may follow a detail through the soil. Lines, layers and whole structures are seen in the
    // model, which stays where it is.
    const TCrossSectionPoints& Points = FCut.GetCSPoints();
    const bool ShowsModel =
        Points.IsLine() || FCut.MultiLayer() ||
        FView.Document().DisplayManager().FlagManager().IsGeometryFlagSet(gfWholeStructuresInCrossSection);
    // The exchange stores the new place even when the model stays still. A view that later follows
    // the cut again therefore shifts by the latest move alone, not by all those made in between.
    if (const TSvkPoint Shift = Points.P1 - std::exchange(FPlace, Points.P1); Shift != TSvkPoint())
        FView.Document().PlotWorld().MoveCenter(ShowsModel ? TSvkPoint() : Shift);
    FView.Document().DisplayManager().ScanLineType = sltOFF;
    FView.Document().Initialize();
    FView.UpdateCaption(); // it names the side of a wall
    FView.Redraw();
}

void TCutControls::Publish()
{
    // A private listing still stores the points in the number, but without publishing them. A view
    // without a number updates just the points window.
    if (TCutNumber* Number = FView.CutNumber(); Number && FListing == TListing::Published)
        Number->Publish(FCut.GetCSPoints());
    else if (Number)
        Number->SetPoints(FCut.GetCSPoints());
    UpdatePoints();
}

void TCutControls::ShowPoints()
{
    TFloatingDialogs& Dialogs = FView.Dialogs().Floating();
    // The window and its units handler are made together on first use, so showing it again adds no
    // second handler.
    if (!FPointsDialog) {
        FPointsDialog = Dialogs.Add(CreatePointsDialog(&FView, FCut.GetCSPoints()));
        FPointsDialog->SetEditable(false);
        FPointsDialog->SetCrossSectionLabelID(FCut.ID());
        FUnitsChanged = FView.ProjectManager().OnUnitsChanged.AddHandler(
            [this](const TUnitConverter&, const TUnitConverter&) { UpdatePoints(); });
    }
    UpdatePoints();
    Dialogs.SetShown(*FPointsDialog, true);
}

void TCutControls::UpdatePoints()
{
    if (!FPointsDialog)
        return;
    FPointsDialog->SetUnit(FView.Document().DataModel());
    const TCrossSectionPoints& Points = FCut.GetCSPoints();
    // PointCount must not exceed 3, the size of the array indexed here.
    for (int Index = 0; Index < FPointsDialog->PointCount(); ++Index)
        FPointsDialog->SetPoint(Index, std::array{Points.P1, Points.P2, Points.P3}[Index]);
}
