/*
 * Carries the parts of the camera that 2D and 3D views share: following the model's box, the zoom
 * factor with its history, keys and wheel, and storage. The point looked at belongs to the derived
 * classes and is reached through Center and SetCenter. Zooming by a factor first calls
 * TakeShownFactor, so that a derived class can bring FZoomInfo in line with what is seen.
 */
#include "render/camera/PlotWorld.h"

#include "core/text/Xml.h"

#include <algorithm>
#include <cmath>

namespace {

// Moved by more than a tenth of the models' size along any axis.
bool HasMoved(const TBox& Old, const TBox& New)
{
    const TSvkPoint Shift = New.CenterPoint() - Old.CenterPoint();
    // The sizes of both boxes are added. Two models 100 long and without extent otherwise give a
    // margin of 0.02, so a shift counts beyond 20.002 along their length and beyond 0.002 across
    // it.
    const TSvkPoint Size = New.Max - New.Min + (Old.Max - Old.Min);
    const double Margin = 1e-4 * Size.GetLength(); // for an axis along which they have no extent
    const auto IsFar = [&](double S, double Extent) { return std::abs(S) > 0.1 * (Extent + Margin); };
    // An empty old box counts as moved, so the first model gets centred unless KeepCenter was
    // called.
    return Old.IsEmpty() || IsFar(Shift.X, Size.X) || IsFar(Shift.Y, Size.Y) || IsFar(Shift.Z, Size.Z);
}

} // namespace

void TPlotWorld::AssignBase(const TPlotWorld& Source)
{
    FBoundingBox = Source.FBoundingBox;
    FMeshDiag = Source.FMeshDiag;
    FDrawingWidth = Source.FDrawingWidth;
    FDrawingHeight = Source.FDrawingHeight;
    FZoomInfo = Source.FZoomInfo;
    FChanged = Source.FChanged;
    FKeepsCenter = Source.FKeepsCenter;
}

void TPlotWorld::SetBoundingBox(const TBox& Value)
{
    TBox Box = Value;
    if (Box.IsEmpty()) {
        Box.ExpandToContain({-100, -100, -100});
        Box.ExpandToContain({100, 100, 100});
    }
    // Cleared before the early return, so that the request covers one box even if that box is the
    // same as before.
    const bool KeepsCenter = std::exchange(FKeepsCenter, false);
    if (Box.Min == FBoundingBox.Min && Box.Max == FBoundingBox.Max)
        return;
    const bool Moved = HasMoved(FBoundingBox, Box);
    FBoundingBox = Box;
    SetChanged(true);
    // Also an unchanged centre, as the distance of a 3D camera follows the box.
    SetCenter(Moved && !KeepsCenter ? Box.CenterPoint() : Center());
}

void TPlotWorld::SetMeshDiag(double Value)
{
    FMeshDiag = Value;
    SetChanged(true);
}

void TPlotWorld::SetDrawingSize(int Width, int Height)
{
    FDrawingWidth = Width;
    FDrawingHeight = Height;
}

double TPlotWorld::Aspect() const
{
    return FDrawingWidth > 0 && FDrawingHeight > 0 ? double(FDrawingWidth) / FDrawingHeight : 1;
}

void TPlotWorld::PanPointTo(const TSvkPoint& Point, double X, double Y)
{
    // Panning counts in the middle of the view's depth. What lies before or behind it moves a little more or
    // less, so a few steps are needed.
    for (int Step = 0; Step < 10; ++Step) {
        const TViewTransform View = ViewTransform();
        const auto Window = View.Project(Point);
        if (!Window)
            return;
        // Y counts from the top, Window->Y from the bottom: in a view 600 high, Window->Y 500 is
        // row 100, and a target of 150 leaves 50 to go.
        const double AcrossX = X - Window->X, AcrossY = Y - (View.Height - Window->Y);
        if (std::hypot(AcrossX, AcrossY) < 0.001)
            return;
        Pan(AcrossX / View.Width, AcrossY / View.Height);
    }
}

// ---- Zooming ----

void TPlotWorld::Zoom(double Factor)
{
    TakeShownFactor();
    const double Product = Factor * FZoomInfo.Factor;
    // Written as a negation so that NaN is refused too. A product below 1 leaves the factor alone,
    // one above MaxFactor is cut.
    if (!(Product >= 1))
        return;
    FZoomInfo.Factor = std::min(Product, MaxFactor);
    SetZoomChanged(true);
}

void TPlotWorld::BackupZoom()
{
    TakeShownFactor();
    FZoomInfo.Offset = Center();
    FZoomInfoList.push_back(FZoomInfo);
}

bool TPlotWorld::ZoomPrevious()
{
    const double Current = FZoomInfo.Factor;
    // Drops entries that would not zoom out. At factor 4 with a history of 1, 2, 4, 6 it discards
    // 6 and 4, settles on 2 and leaves 1 for the next call.
    while (!FZoomInfoList.empty()) {
        FZoomInfo = FZoomInfoList.back();
        FZoomInfoList.pop_back();
        if (FZoomInfo.Factor < Current)
            break;
    }
    // With its last entry the history ends in the view of the whole model, whatever the entry held.
    if (FZoomInfoList.empty()) {
        ResetZoom();
        return false;
    }
    SetCenter(FZoomInfo.Offset);
    SetChanged(true);
    SetZoomChanged(true);
    return true;
}

void TPlotWorld::ResetZoom()
{
    FZoomInfoList.clear();
    SetCenter(FBoundingBox.CenterPoint());
    // Center is read back because a derived class may change the point, as the 2D view does by
    // dropping Z.
    FZoomInfo = {Center(), 1};
    SetChanged(true);
    SetZoomChanged(true);
}

bool TPlotWorld::IsZoomOutAvailable() const
{
    return std::ranges::any_of(FZoomInfoList,
                               [this](const TZoomInfo& Info) { return Info.Factor < FZoomInfo.Factor; });
}

bool TPlotWorld::IsClick(const QRectF& ZoomRect)
{
    return std::abs(ZoomRect.width()) <= 7 || std::abs(ZoomRect.height()) <= 7;
}

// ---- Input ----

void TPlotWorld::MultiplyFactor(double Step)
{
    TakeShownFactor();
    // A factor outside the limits, as an old file may have, doesn't move further out.
    double& Factor = FZoomInfo.Factor;
    // At 18000 a step of 1.1 stops at 19000. At 0.5 it gives 0.55, while a step of 1 / 1.1 leaves
    // 0.5 as it is.
    Factor = Step > 1 ? std::min(Factor * Step, std::max(Factor, MaxFactor))
                      : std::max(Factor * Step, std::min(Factor, 1.0));
    FactorChanged();
}

bool TPlotWorld::KeyDown(int Key, Qt::KeyboardModifiers Modifiers)
{
    // As fractions of a half turn these are 9 degrees, or 0.9 with Shift.
    const double Step = Modifiers & Qt::ShiftModifier ? 0.005 : 0.05;
    const auto Move = [&](double X, double Y) {
        if (Modifiers & Qt::ControlModifier)
            Pan(X * Step, Y * Step);
        else
            Rotate(X * Step, Y * Step);
        return true;
    };
    const bool IsKeypad = Modifiers & Qt::KeypadModifier;
    switch (Key) {
    case Qt::Key_Left:
        return Move(-1, 0);
    case Qt::Key_Right:
        return Move(1, 0);
    case Qt::Key_Up:
        return Move(0, -1);
    case Qt::Key_Down:
        return Move(0, 1);
    case Qt::Key_Plus:
        if (IsKeypad)
            MultiplyFactor(1.1);
        return IsKeypad;
    case Qt::Key_Minus:
        if (IsKeypad)
            MultiplyFactor(1 / 1.1);
        return IsKeypad;
    default:
        return false;
    }
}

void TPlotWorld::MouseWheel(int WheelDelta, int LinesPerNotch)
{
    // A setting of "one page per notch" arrives as a number below 1.
    const int Lines = LinesPerNotch < 1 ? 3 : LinesPerNotch;
    const double Share = std::min(Lines / 30.0, 0.5);
    const double Notch = WheelDelta < 0 ? 1 - Share : 1 + Share;
    // The exponent is never positive, so the direction comes from Notch: at 3 lines, -120 gives 1
    // / 0.9 and zooms in, 120 gives 1 / 1.1 and zooms out.
    MultiplyFactor(std::pow(Notch, -std::abs(WheelDelta / 120.0)));
}

// ---- Storage ----

void TPlotWorld::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeStartElement(QStringLiteral("PlotWorld"));
    const auto Write = [&](const char* Name, double& Value) {
        WriteXmlNumber(Writer, QLatin1String(Name), Value);
    };
    // VisitValues hands out writable references and is not const, so a copy is visited.
    const auto Copy = Clone();
    Copy->VisitValues(Write);
    Copy->VisitZoom(Write);
    Writer.writeEndElement();
}

void TPlotWorld::LoadFromXML(const TXmlNode& Root)
{
    const TXmlNode Values = Root.FindNode(u"PlotWorld");
    if (!Values)
        return;
    const auto Read = [&](const char* Name, double& Value) {
        if (const double Stored = Values.Number(QString::fromLatin1(Name), Value); IsInReach(Stored))
            Value = Stored;
    };
    const double Factor = FZoomInfo.Factor;
    VisitValues(Read);
    VisitZoom(Read);
    FZoomInfo.Factor = std::abs(FZoomInfo.Factor);
    if (FZoomInfo.Factor < 1e-6 || FZoomInfo.Factor > 1e9)
        FZoomInfo.Factor = Factor; // the view would be divided by nothing
    Loaded();
    // Otherwise the next bounding box could move the loaded view to its own centre.
    KeepCenter();
}

void TPlotWorld::VisitZoom(const TVisitValue& Visit)
{
    // These names are the file format for both directions. After renaming one, files written
    // before would no longer supply that value.
    Visit("ZoomOffsetX", FZoomInfo.Offset.X);
    Visit("ZoomOffsetY", FZoomInfo.Offset.Y);
    Visit("ZoomOffsetZ", FZoomInfo.Offset.Z);
    Visit("ZoomFactor", FZoomInfo.Factor);
}
