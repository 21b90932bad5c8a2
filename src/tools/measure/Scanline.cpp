/*
 * A line dragged with the left button becomes the user scanline of the display manager. Both ends
 * are optional, as either may miss the model; the line is drawn and stored only when both exist.
 */
#include "tools/measure/Scanline.h"

#include "core/text/Translate.h"
#include "documents/VisualizationData.h"
#include "tools/PickedPlace.h"
#include "tools/ToolOverlay.h"

QString TManipulatorScanline::HintDescription() const
{
    return TranslateText("Draw scanline");
}

void TManipulatorScanline::DeActivate()
{
    TManipulatorUserIO::DeActivate();
    DoCameraChanged();
}

void TManipulatorScanline::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    TManipulatorUserIO::MouseDown(Button, Mouse);
    if (Button != mmbLeft)
        return;
    SetCursor(IconName());
    FWorldStartPoint = FMousePoint = TPickedPlace::At(Document(), Mouse.Position).Drawn;
}

void TManipulatorScanline::MouseMove(const TMouseState& Mouse)
{
    TManipulatorUserIO::MouseMove(Mouse);
    if (FMouseButton != mmbLeft)
        return;
    FMousePoint = TPickedPlace::At(Document(), Mouse.Position).Drawn;
    DoCameraChanged();
}

void TManipulatorScanline::MouseUp(const TMouseState& Mouse)
{
    // Read before the base class handles the release, since the button state belongs to the drag
    // that it ends.
    const bool EndsLine = FMouseButton == mmbLeft;
    TManipulatorUserIO::MouseUp(Mouse);
    SetCursor({});
    if (!EndsLine)
        return;
    const auto End = TPickedPlace::At(Document(), Mouse.Position).Drawn;
    // A mere click, or a drag with an end off the model, leaves the existing scanline alone, but
    // the tool finishes all the same.
    if (FWorldStartPoint && End && !TScreenSize::IsClick(Document(), FStartMousePos, Mouse.Position)) {
        TDisplayManager& Display = Document().DisplayManager();
        Display.UserScanline = {*FWorldStartPoint, *End};
        // The direction of the drag is dropped: from X 8 to X 3 is stored as 3, 8. With equal X
        // the order of the drag remains.
        std::ranges::stable_sort(Display.UserScanline, {}, &TSvkPoint::X);
        Display.ScanLineType = sltUser;
    }
    Document().Visualization().Invalidate();
    DoFinished();
}

void TManipulatorScanline::Paint()
{
    if (FMouseButton == mmbLeft && FWorldStartPoint && FMousePoint)
        AddToolPipe(Document().PlotData(), *FWorldStartPoint, *FMousePoint, ToolGreen);
}
