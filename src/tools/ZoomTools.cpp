#include "tools/ZoomTools.h"

#include "core/text/Translate.h"
#include "documents/VisualizationData.h"
#include "tools/OverlayRectangle.h"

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
        if (Height * ViewWidth < Width * ViewHeight)
            Height = std::nearbyint(Width * ViewHeight / ViewWidth);
        else
            Width = std::nearbyint(Height * ViewWidth / ViewHeight);
    }
    return {FStartMousePos.x() - (Drag.x() < 0 ? Width : 0), FStartMousePos.y() - (Drag.y() < 0 ? Height : 0),
            Width, Height};
}

void TManipulatorZoomWindow::MouseDown(TManMouseButton Button, const TMouseState& Mouse)
{
    TManipulatorUserIO::MouseDown(Button, Mouse);
    InvalidateOverlay();
    if (Button == mmbLeft)
        SetCursor(TToolCursor::ZoomWindow);
}

void TManipulatorZoomWindow::MouseMove(const TMouseState& Mouse)
{
    TManipulatorUserIO::MouseMove(Mouse);
    if (FMouseButton != mmbLeft)
        return;
    InvalidateOverlay();
    DoCameraChanged();
}

void TManipulatorZoomWindow::MouseUp(const TMouseState& Mouse)
{
    const bool Zooms = FMouseButton == mmbLeft;
    SetCursor(TToolCursor::Arrow);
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
    const QRectF Client(0, 0, DrawingWidth(), DrawingHeight());
    if (Client.isEmpty())
        return;
    TPlotWorld& World = Document().PlotWorld();
    constexpr int ClickSize = 7; // up to here ApplyZoom takes one step about the centre
    // In perspective ApplyZoom centres one depth only; a small rectangle would miss what it encloses.
    const auto Target = World.Is3D() && std::min(Rect.width(), Rect.height()) > ClickSize
                            ? PointSeenAt(Rect.center().toPoint())
                            : std::nullopt;
    World.BackupZoom();
    World.ApplyZoom(Rect, Client);
    if (Target)
        World.PanPointTo(*Target, Client.center().x(), Client.center().y());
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
    Document().PlotWorld().ZoomPrevious();
    DoCameraChanged();
    DoFinished();
}

QString TManipulatorZoomReset::HintDescription() const
{
    return TranslateText("Reset view");
}

void TManipulatorZoomReset::Activate()
{
    Document().PlotWorld().ResetZoom();
    DoCameraChanged();
    DoFinished();
}
