/*
 * Fits a title block into a frame and paints it centred: either up to four markup lines, or one
 * line above a key of symbols. Paint measures the block, compares it with the frame, changes the
 * font of the panel and measures again until it fits or the font can shrink no further. The key is
 * then laid out from the same TLayout, so measuring and painting have to use the same distances.
 * Colours are copied from the colour manager, and a later change there needs another call of
 * UpdateColors.
 */
#include "visualization/drawers/TitleDrawer.h"

#include "catalogue/ColorManager.h"
#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "visualization/drawers/PanelPainting.h"

#include <numeric>

namespace {

enum class TSymbol { Square, TriangleDown, TriangleUp, Diamond };

constexpr int SymbolLabelGap = 5; // pixels

// The entries of the key, row by row in two columns.
std::array<QString, 5> KeyLabels()
{
    // The order has to match Entries in PaintPlasticPointKey, which finds its label by index.
    return {TranslateText("Failure point"), TranslateText("Tension cut-off point"),
            TranslateText("Cap point"), TranslateText("Cap + hardening point"),
            TranslateText("Hardening point")};
}

QPolygonF SymbolShape(TSymbol Symbol, const QRectF& Box)
{
    const QPointF Top(Box.center().x(), Box.top()), Bottom(Box.center().x(), Box.bottom());
    switch (Symbol) {
    case TSymbol::TriangleDown:
        return QList{Box.topLeft(), Box.topRight(), Bottom};
    case TSymbol::TriangleUp:
        return QList{Box.bottomLeft(), Box.bottomRight(), Top};
    case TSymbol::Diamond:
        return QList{Top, QPointF(Box.right(), Box.center().y()), Bottom,
                     QPointF(Box.left(), Box.center().y())};
    case TSymbol::Square:
        break;
    }
    return Box;
}

void PaintSymbol(const TPanelPainter& Panel, TSymbol Symbol, const QRect& Box, const QColor& Color)
{
    // The colours are made for a light plot: white would be lost on paper, and navy on a dark desktop.
    const bool IsLight = Color.red() + Color.green() + Color.blue() > 500;
    // Yellow adds up to 510 and counts as light. A light text colour is taken as the sign of a
    // dark background.
    const bool HasOutline = IsLight || Panel.TextColor().lightness() > 128;
    QPainter& Painter = Panel.Painter();
    Painter.save();
    Painter.setRenderHint(QPainter::Antialiasing);
    Painter.setPen(QPen(HasOutline ? Panel.TextColor() : Color, Panel.LineWidth(), Qt::SolidLine, Qt::FlatCap,
                        Qt::MiterJoin));
    Painter.setBrush(Color);
    // Half the pen lies outside the shape, so the inset keeps the outline within Box.
    const double Inset = Panel.LineWidth() / 2.0;
    Painter.drawPolygon(SymbolShape(Symbol, QRectF(Box).adjusted(Inset, Inset, -Inset, -Inset)));
    Painter.restore();
}

} // namespace

// In the current font.
struct TTitleDrawer::TLayout
{
    std::array<int, 4> LineHeights{};
    int Width = 0;
    int Height = 0;
    int KeyColumnWidth = 0; // of the labels in the left column
};

void TTitleDrawer::UpdateColors(const TColorManager& Colors)
{
    FColorFailurePoint = Colors.Color(clMohrCoulomb);
    FColorCap = Colors.Color(clCap);
    FColorTensionCutOff = Colors.Color(clTensionCutOff);
    FColorHardening = Colors.Color(clHardening);
    FColorCapHardening = Colors.Color(clCapHardening);
}

int TTitleDrawer::CalculateHeight(const QFont& Font, const QPaintDevice* Device)
{
    return 6 * qCeil(TMarkupLayout("XXXgX#^3", Font, mmMarkup, Device).Height());
}

void TTitleDrawer::DrawToCanvas(QPainter& Painter, const QRect& TitleFrame) const
{
    TPanelPainter Panel(Painter, TitleFrame);
    Paint(Panel, TitleFrame, false);
}

void TTitleDrawer::DrawToPrinter(QPainter& Painter, const QRect& TitleFrame) const
{
    TPanelPainter Panel(Painter, TitleFrame);
    Paint(Panel, TitleFrame, true);
    const int Inset = Panel.LineWidth() / 2;
    Panel.Outline(TitleFrame.adjusted(Inset, Inset, -Inset, -Inset), Qt::black);
}

TTitleDrawer::TLayout TTitleDrawer::Measure(TPanelPainter& Panel) const
{
    TLayout Layout;
    for (int Line = 0; Line < 4; ++Line) {
        // The blanks reserve height for the key. They also end the loop with a plain font, in
        // which the labels are measured here and later drawn.
        const QString Text = IsPlasticPointsTitle && Line > 0 ? QStringLiteral(" ") : FTitleText[Line];
        if (Line >= 2 && Text.isEmpty())
            continue;
        Panel.SetBold(Line == 0);
        // Every line has room for sub- and superscripts, so that the spacing is even.
        Layout.LineHeights[Line] = RoundToPixel(1.1 * Panel.MarkupBounds(Text + "Wg_2#^3#").height());
        Layout.Width = std::max(Layout.Width, RoundToPixel(1.1 * Panel.MarkupBounds(Text).width()));
    }
    Layout.Height = std::reduce(Layout.LineHeights.begin(), Layout.LineHeights.end());

    if (IsPlasticPointsTitle) {
        // Each column lies on its side of the centre. In other languages any label may be the longest.
        for (const QString& Label : KeyLabels())
            Layout.KeyColumnWidth = std::max(Layout.KeyColumnWidth, Panel.TextWidth(Label));
        // With a text height of 15, labels 100 wide and gaps of 5, a side takes 140. The right
        // symbol starts 15 from the centre and its label runs from 30 to 130, which leaves 10 to
        // the edge.
        const int Side = Layout.KeyColumnWidth + 2 * Panel.TextHeight() + Panel.Pixels(2 * SymbolLabelGap);
        Layout.Width = std::max(Layout.Width, 2 * Side);
    }
    return Layout;
}

void TTitleDrawer::Paint(TPanelPainter& Panel, const QRect& Frame, bool MayEnlarge) const
{
    TLayout Layout = Measure(Panel);
    const auto Room = [&] {
        // The factor by which the block could grow: 80 in a height of 60 gives 0.75. Layout is
        // captured by reference, so each new measurement counts at once.
        return std::min(double(Frame.height()) / std::max(Layout.Height, 1),
                        double(Frame.width()) / std::max(Layout.Width, 1));
    };
    if (MayEnlarge && Room() > 1) {
        Panel.ScaleFont(Room());
        Layout = Measure(Panel);
    }
    // In a small frame the lines stand as close as their text allows, and blank ones take no room.
    const auto MeasureClosely = [&] {
        // Widths depend on the font, so a full measurement comes first and only the heights are
        // replaced; the key keeps its reserved lines.
        Layout = Measure(Panel);
        if (IsPlasticPointsTitle)
            return;
        for (int Line = 0; Line < 4; ++Line) {
            Panel.SetBold(Line == 0);
            const QString& Text = FTitleText[Line];
            Layout.LineHeights[Line] =
                Text.trimmed().isEmpty() ? 0 : RoundToPixel(Panel.MarkupBounds(Text + "Wg").height());
        }
        Layout.Height = std::reduce(Layout.LineHeights.begin(), Layout.LineHeights.end());
    };
    // Closer lines are tried before a smaller font.
    if (Room() < 1)
        MeasureClosely();
    // ScaleFont returns false at the smallest size, which ends the loop; text that is still too
    // large is cut off by the clip of the panel.
    while (Room() < 1 && Panel.ScaleFont(Room()))
        MeasureClosely();

    int Top = Frame.top() + Frame.height() / 2 - Layout.Height / 2;
    for (int Line = 0; Line < (IsPlasticPointsTitle ? 1 : 4); ++Line) {
        Panel.SetBold(Line == 0);
        DrawMarkupText(Panel.Painter(),
                       QPoint(Frame.left() + Frame.width() / 2, Top + Layout.LineHeights[Line] / 2),
                       FTitleText[Line], maCenter);
        Top += Layout.LineHeights[Line];
    }
    if (IsPlasticPointsTitle)
        PaintPlasticPointKey(Panel, Frame, Layout);
}

void TTitleDrawer::PaintPlasticPointKey(TPanelPainter& Panel, const QRect& Frame, const TLayout& Layout) const
{
    const struct
    {
        bool IsShown;
        TSymbol Symbol;
        QColor Color;
    } Entries[] = {{PaintFailurePoint, TSymbol::Square, FColorFailurePoint},
                   {PaintTensionCutOff, TSymbol::Square, FColorTensionCutOff},
                   {PaintCap, TSymbol::TriangleDown, FColorCap},
                   {PaintCapHardening, TSymbol::Diamond, FColorCapHardening},
                   {PaintHardening, TSymbol::TriangleUp, FColorHardening}};
    const auto Labels = KeyLabels();

    Panel.SetBold(false);
    const int TextHeight = Panel.TextHeight(), Size = 2 * TextHeight / 3;
    const int Center = Frame.left() + Frame.width() / 2;
    // From the top of the block, not of the frame: the font may have been made smaller.
    const int Top = Frame.top() + Frame.height() / 2 - Layout.Height / 2;
    // An entry that is not shown leaves its place empty, as the position follows from the index.
    for (int Index = 0; Index < std::ssize(Entries); ++Index) {
        if (!Entries[Index].IsShown)
            continue;
        const int X = Index % 2 == 0 ? Center - Layout.KeyColumnWidth - 2 * TextHeight : Center + TextHeight;
        // With a text height of 15 the rows begin 40, 60 and 80 below the top of the block, and
        // symbols are 10 high.
        const QRect Box(X, Top + (8 + 4 * (Index / 2)) * TextHeight / 3, Size, Size);
        PaintSymbol(Panel, Entries[Index].Symbol, Box, Entries[Index].Color);
        DrawMarkupText(Panel.Painter(),
                       {double(X + Size + Panel.Pixels(SymbolLabelGap)), QRectF(Box).center().y()},
                       Labels[Index], maCenterY, 0, mmPlain);
    }
}
