/*
 * Zooms by a dragged rectangle, and zooms out or resets as soon as the tool is activated. During a
 * left drag the rectangle is derived afresh from the start and the latest mouse position, both for
 * painting and for the final zoom. Each tool changes the view first, then reports the camera
 * change and lastly that it has finished.
 */
#include "tools/ZoomTools.h"

#include "core/text/Translate.h"
#include "documents/VisualizationData.h"
#include "tools/OverlayRectangle.h"
#include "tools/PickedPlace.h"

#include <cmath>

QString TManipulatorZoomWindow::HintDescription() const
{
    return TranslateText("Zoom in");
}

QRectF TManipulatorZoomWindow::GetZoomRect(const QPoint& Position) const
{
    const QPoint Drag = Position - FStartMousePos;
    double Width = std::abs(Drag.x()), Height = std::abs(Drag.y());
    const double ViewWidth = DrawingWidth(), ViewHeight = DrawingHeight();
    if (std::min({Width, Height, ViewWidth, ViewHeight}) > 0) {
        // The side that is too short for the view's aspect ratio grows. A drag of 100 by 20 in a
        // view of 800 by 600 gives 16000 < 60000, so the height becomes 75. With a zero side the
        // rectangle stays as dragged.
        if (Height * ViewWidth < Width * ViewHeight)
            Height = std::nearbyint(Width * ViewHeight / ViewWidth);
        else
            Width = std::nearbyint(Height * ViewWidth / ViewHeight);
    }
    // For a drag to the left or upwards the corner moves by the grown size, so the start of the
    // drag remains a corner of the rectangle.
    return {FStartMousePos.x() - (Drag.x() < 0 ? Width : 0), FStartMousePos.y() - (Drag.y() < 0 ? Height : 0),
            Width, Height};
}

void TManipulatorZoomWindow::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    TManipulatorUserIO::MouseDown(Button, Mouse);
    InvalidateOverlay();
    if (Button == mmbLeft)
        SetCursor(IconName());
}

void TManipulatorZoomWindow::MouseMove(const TMouseState& Mouse)
{
    TManipulatorUserIO::MouseMove(Mouse);
    if (FMouseButton != mmbLeft)
        return;
    DoCameraChanged();
}

void TManipulatorZoomWindow::MouseUp(const TMouseState& Mouse)
{
    // Read before the base class handles the release, which may change FMouseButton.
    const bool Zooms = FMouseButton == mmbLeft;
    SetCursor({});
    TManipulatorUserIO::MouseUp(Mouse);
    if (!Zooms)
        return;
    InvalidateOverlay();
    ZoomTo(GetZoomRect(Mouse.Position));
    DoCameraChanged();
    DoFinished();
}

void TManipulatorZoomWindow::ZoomTo(const QRectF& Rect) const
{
    // ApplyZoom throws for an empty view and for a wrong aspect ratio. GetZoomRect rules out the latter.
    const QSizeF Client(DrawingWidth(), DrawingHeight());
    if (Client.isEmpty())
        return;
    TPlotWorld& World = Document().PlotWorld();
    // It takes a rectangle of a few pixels for a click, which zooms in one step.
    const double PixelRatio = Document().Renderer().PixelRatio();
    const QRectF Logical(Rect.topLeft() / PixelRatio, Rect.size() / PixelRatio);
    const bool IsClick = TPlotWorld::IsClick(Logical);
    // In perspective ApplyZoom centres one depth only; a small rectangle would miss what it encloses.
    const auto Seen =
        World.Is3D() && !IsClick ? Document().Renderer().ItemNearMiddle(Rect.toRect()) : std::nullopt;
    // The world point must be picked before ApplyZoom, since the pixel belongs to the view before
    // the zoom. Afterwards it is panned to the same relative place: a point at a quarter of the
    // rectangle's width goes to a quarter of the view's width.
    const auto Target = Seen ? TPickedPlace::At(Document(), *Seen).Drawn : std::nullopt;
    World.BackupZoom();
    World.ApplyZoom(Logical, QRectF({}, Client / PixelRatio));
    if (Target)
        World.PanPointTo(*Target, (Seen->x() - Rect.x()) / Rect.width() * Client.width(),
                         (Seen->y() - Rect.y()) / Rect.height() * Client.height());
}

void TManipulatorZoomWindow::Paint()
{
    constexpr TColor Blue = 0xFF0000; // red is the lowest byte
    if (FMouseButton == mmbLeft)
        DrawOverlayRectangle(Document(), GetZoomRect(FPreviousMousePos), Blue);
}

QString TManipulatorZoomOut::HintDescription() const
{
    return TranslateText("Zoom out");
}

void TManipulatorZoomOut::Activate()
{
    Document().ZoomOut();
    DoCameraChanged();
    DoFinished();
}

QString TManipulatorZoomReset::HintDescription() const
{
    return TranslateText("Reset view");
}

void TManipulatorZoomReset::Activate()
{
    Document().ResetView();
    DoCameraChanged();
    DoFinished();
}
