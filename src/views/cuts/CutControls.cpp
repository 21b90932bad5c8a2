#include "views/cuts/CutControls.h"

#include "crosssections/CrossSection.h"
#include "project/OpenCuts.h"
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
    const Qt::KeyboardModifiers Modifiers = Key.modifiers() & ~Qt::KeypadModifier;
    if ((Modifiers & ~Qt::ShiftModifier) != Qt::ControlModifier)
        return 0;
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

} // namespace

TCutControls::TCutControls(TFrmVisualization& View, TBaseCrossSection& Cut, TListing Listing)
    : FView(View), FCut(Cut), FListing(Listing)
{
}

void TCutControls::Initialize()
{
    if (const TCutNumber* Number = FView.CutNumber())
        FCut.SetCrossSectionNumber(Number->Number());
    if (FView.CanShowForm())
        Publish();

    TViewMenus& Menus = FView.ViewMenus();
    Menus.Bind(mnuMoveCrossSectionUp, [this] { MoveCrossSection(CoarseStep); });
    Menus.Bind(mnuMoveCrossSectionDown, [this] { MoveCrossSection(-CoarseStep); });
    FView.installEventFilter(this);
}

bool TCutControls::eventFilter(QObject*, QEvent* Event)
{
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
    FView.Document().DisplayManager().ScanLineType = sltOFF;
    FView.Document().Initialize();
    FView.Redraw();
}

void TCutControls::Publish()
{
    if (TCutNumber* Number = FView.CutNumber(); Number && FListing == TListing::Published)
        Number->Publish(FCut.GetCSPoints(), FCut.Outline());
}
