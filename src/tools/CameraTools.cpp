/*
 * Turns mouse drags and keys into camera movements of the plot. Each move of a drag decides anew
 * between panning and rotating, from the settings, the mouse button and the Ctrl state that the
 * key and mouse handlers keep in FShiftState. Pressing a button lowers the drawing quality, and
 * MouseUp restores it.
 */
#include "tools/CameraTools.h"

#include "core/text/Translate.h"
#include "documents/VisualizationData.h"
#include "tools/ManipulatorSettings.h"

bool TManipulatorPanRotate::PansByDefault() const
{
    return ManipulatorSettings().PanDefault;
}

bool TManipulatorPanRotate::DragPans() const
{
    // Either condition swaps the default, and both together swap it only once. If rotating is the
    // default in 3D, Ctrl gives false != true, so the drag pans. Ctrl with Shift does not count,
    // and a 2D plot always pans.
    const bool IsInverted = (FMouseButton == mmbMiddle && ManipulatorSettings().MiddleMouseInvertMan) ||
                            FShiftState == Qt::ControlModifier;
    return !Document().PlotWorld().Is3D() || PansByDefault() != IsInverted;
}

void TManipulatorPanRotate::UpdateCursor()
{
    if (IsDragging())
        SetCursor(DragPans() ? "tool-pan" : "tool-rotate");
}

bool TManipulatorPanRotate::KeyDown(int Key, Qt::KeyboardModifiers Modifiers)
{
    // Comes before the key is handled, while the zoom is still the former one.
    BackupZoom();
    // The camera itself rotates on a plain arrow key.
    const bool IsUsed =
        Document().PlotWorld().KeyDown(Key, PansByDefault() ? Modifiers ^ Qt::ControlModifier : Modifiers);
    if (IsUsed)
        DoCameraChanged();
    // Pressing Ctrl during a drag thus changes the cursor without a mouse move.
    FShiftState = ShiftStateOf(Modifiers);
    UpdateCursor();
    return IsUsed;
}

void TManipulatorPanRotate::KeyUp(int, Qt::KeyboardModifiers Modifiers)
{
    FShiftState = ShiftStateOf(Modifiers);
    UpdateCursor();
}

void TManipulatorPanRotate::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    TManipulatorUserIO::MouseDown(Button, Mouse);
    if (Button != mmbNone)
        Document().Renderer().SetQuality(rqLower);
    UpdateCursor();
}

void TManipulatorPanRotate::MouseMove(const TMouseState& Mouse)
{
    FShiftState.setFlag(Qt::ControlModifier, Mouse.Shift.testFlag(Qt::ControlModifier));
    // Measured before the base class handles the move.
    const QPoint Delta = Mouse.Position - FPreviousMousePos;
    TManipulatorUserIO::MouseMove(Mouse);
    if (!IsDragging())
        return;
    UpdateCursor();
    if (DragPans())
        PanByPixels(Delta);
    else
        RotateByPixels(Delta);
}

void TManipulatorPanRotate::MouseUp(const TMouseState& Mouse)
{
    TManipulatorUserIO::MouseUp(Mouse);
    Document().Renderer().SetQuality(rqNormal);
    SetCursor({});
    DoUpdate();
}

QString TManipulatorRotate::HintDescription() const
{
    return TranslateText("Rotate camera");
}

QString TManipulatorPan::HintDescription() const
{
    return TranslateText("Pan camera");
}

void TManipulatorPan2D::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    TManipulatorPan::MouseDown(Button == mmbMiddle ? mmbLeft : Button, Mouse);
}
