#include "matviews/tree/MaterialTreeRenderer.h"

#include "core/Colours.h"
#include "core/text/MarkupText.h"
#include "core/text/WrapText.h"

#include <QAbstractItemView>
#include <QPainter>

namespace {
constexpr int Indent = 15, Margin = 5, SwatchWidth = 20;
// By level, for even and odd groups. They are light in every theme, so their text is always black.
constexpr QRgb BandColors[3][2] = {{0xB7D8FF, 0xD1E6FF}, {0xDAFFBB, 0xE6FFD1}, {0xFBFFAE, 0xFDFFD1}};

// Texts stand this much above the middle of their row, so that the descenders of subscripts fit.
constexpr int TextRise = 2;

QRect TextRect(const QRect& Cell)
{
    return Cell.adjusted(0, -2 * TextRise, 0, 0);
}

QColor BandColor(const TTreeDefinitionNode& Group)
{
    return BandColors[(Group.Level() - 1) % 3][Group.Index() % 2];
}

int BandLeft(const TTreeDefinitionNode& Node)
{
    return (Node.Level() - 1) * Indent;
}

// A group's caption leaves room for its expand button.
int CaptionLeft(const TTreeDefinitionNode& Node)
{
    return Node.Level() * Indent - (Node.AsGroup() ? 0 : Indent - Margin);
}

QFont FontOf(const TTreeDefinitionNode& Node, QFont Font)
{
    Font.setBold(Node.AsGroup() != nullptr);
    return Font;
}

void DrawCaption(QPainter& Painter, const QStyleOptionViewItem& Option, const TTreeDefinitionNode& Node,
                 const QString& Text)
{
    const QRect& Cell = Option.rect;
    for (const TTreeDefinitionNode* Group = Node.Parent(); Group->Parent(); Group = Group->Parent())
        Painter.fillRect(Cell.left() + BandLeft(*Group), Cell.top(), Indent, Cell.height(),
                         BandColor(*Group));
    if (const TTreeDefinitionGroup* Group = Node.AsGroup()) {
        const QRect Band = Cell.adjusted(BandLeft(Node), 0, 0, 0);
        Painter.fillRect(Band, BandColor(Node));
        Painter.setPen(Qt::black);
        if (Group->IsAdvanced()) {
            const QRect Button(Band.left() + 3, Band.center().y() - 4, 8, 8);
            const QPoint Center = Button.topLeft() + QPoint(4, 4);
            Painter.drawRect(Button);
            Painter.drawLine(Center - QPoint(2, 0), Center + QPoint(2, 0));
            if (!Option.state.testFlag(QStyle::State_Open))
                Painter.drawLine(Center - QPoint(0, 2), Center + QPoint(0, 2));
        }
    }
    DrawMarkupTextInRect(Painter,
                         (Node.AsGroup() ? Cell : TextRect(Cell)).adjusted(CaptionLeft(Node), 0, 0, 0), Text);
}

// In the pen's color: a style's disabled check box is all but invisible in dark themes.
void DrawCheckBox(QPainter& Painter, const QRect& Cell, bool On)
{
    Painter.translate(Cell.center() - QPoint(6, 6));
    Painter.drawRect(0, 0, 12, 12);
    if (On) {
        Painter.setRenderHint(QPainter::Antialiasing);
        Painter.setPen(QPen(Painter.pen().color(), 1.8));
        Painter.drawPolyline(QPolygonF({{3, 6.5}, {5.5, 9.5}, {10, 3.5}}));
    }
}

// Word-wrapped; the last line that fits ends in an ellipsis if there is more.
void DrawLargeText(QPainter& Painter, const QRect& Place, const QString& Text)
{
    const QFontMetrics Metrics = Painter.fontMetrics();
    QStringList Lines = WrapText(Text, Painter.font(), Place.width());
    const int Room = std::max(Place.height() / Metrics.height(), 1);
    if (Lines.size() > Room) {
        Lines[Room - 1] = Metrics.elidedText(Lines[Room - 1] + QChar(0x2026), Qt::ElideRight, Place.width());
        Lines.resize(Room);
    }
    Painter.drawText(Place, Qt::AlignVCenter, Lines.join(u'\n'));
}

void DrawValue(QPainter& Painter, const QStyleOptionViewItem& Option, const TTreeNodeViewer& Viewer)
{
    const TMaterialPropertyAccess& Property = *Viewer.IntrinsicProperty();
    const bool IsLockedBox =
        Viewer.Is(TPropertyKind::Boolean) && static_cast<const TSvkMaterial*>(Property.Owner())->ReadOnly();
    if (!Property.ReadOnly())
        Painter.fillRect(Option.rect, Option.palette.base());
    if (Property.ReadOnly() || !Property.AlternativesArePossible() || IsLockedBox) {
        // Derived values must stay readable, which the palette's disabled text is not in every theme.
        QColor Gray = Painter.pen().color();
        Gray.setAlphaF(0.55f);
        Painter.setPen(Gray);
    }
    QRect Place = Option.rect.adjusted(Margin, 0, -Margin, 0);
    const QString Text = Viewer.GetText(mcValue);
    switch (Property.Kind()) {
    case TPropertyKind::Boolean:
        DrawCheckBox(Painter, Option.rect, std::get<bool>(Property.Value()));
        return;
    case TPropertyKind::LargeText:
        DrawLargeText(Painter, Place, Text);
        return;
    case TPropertyKind::Color:
        Painter.fillRect(Place.left(), Place.top() + 3, SwatchWidth, Place.height() - 6,
                         ToQColor(std::get<int>(Property.Value())));
        Place.setLeft(Place.left() + SwatchWidth + Margin);
        break;
    default:
        break;
    }
    Painter.drawText(TextRect(Place),
                     Qt::AlignVCenter | (Viewer.CanRightAlign() ? Qt::AlignRight : Qt::AlignLeft),
                     Painter.fontMetrics().elidedText(Text, Qt::ElideRight, Place.width()));
}
} // namespace

QColor TMaterialTreeRenderer::Background(const QPalette& Palette)
{
    const QColor Base = Palette.color(QPalette::Base);
    return Base.lightness() < 128 ? Base.lighter(125) : QColor(0xF9F9F9);
}

void TMaterialTreeRenderer::paint(QPainter* Painter, const QStyleOptionViewItem& Option,
                                  const QModelIndex& Cell) const
{
    const TActualColumn* Column = FModel.ActualColumn(Cell.column());
    if (!Column)
        return;
    const TTreeDefinitionNode& Node = FModel.Definition(Cell);
    const TTreeNodeViewer Viewer = FModel.Viewer(Cell);
    Painter->save();
    Painter->fillRect(Option.rect, Background(Option.palette));
    Painter->setFont(FontOf(Node, Option.font));
    Painter->setPen(Option.palette.color(QPalette::Text));
    if (Column->ColumnType == mcCaption)
        DrawCaption(*Painter, Option, Node, Viewer.GetText(mcCaption));
    else if (Column->ColumnType == mcUnit)
        DrawMarkupTextInRect(*Painter, TextRect(Option.rect), Viewer.GetText(mcUnit), Qt::AlignLeft, Margin);
    else if (Column->ColumnType == mcValue && Viewer.IntrinsicProperty()) {
        Painter->save();
        DrawValue(*Painter, Option, Viewer);
        Painter->restore();
        // Without the line, a right-aligned number would seem to belong to the next set.
        QColor Line = Option.palette.color(QPalette::Text);
        Line.setAlphaF(0.15f);
        Painter->fillRect(Option.rect.right(), Option.rect.top(), 1, Option.rect.height(), Line);
        // Also without the keyboard focus: nothing else tells whose curve is shown beside the tree.
        if (Cell == static_cast<const QAbstractItemView*>(Option.widget)->currentIndex()) {
            Painter->setPen(Option.palette.color(QPalette::Highlight));
            Painter->drawRect(Option.rect.adjusted(0, 0, -1, -1));
        }
    }
    Painter->restore();
}

QSize TMaterialTreeRenderer::sizeHint(const QStyleOptionViewItem& Option, const QModelIndex& Cell) const
{
    const TActualColumn* Column = FModel.ActualColumn(Cell.column());
    const TTreeDefinitionNode& Node = FModel.Definition(Cell);
    const TTreeNodeViewer Viewer = FModel.Viewer(Cell);
    int Width = 0;
    // Comments wrap, and numbers always fit.
    const bool NeedsNoRoom = Viewer.Is(TPropertyKind::LargeText) || Viewer.Is(TPropertyKind::Double);
    if (Column && !Node.AsGroup() && !(Column->ColumnType == mcValue && NeedsNoRoom)) {
        Width = MarkupTextSize(Viewer.GetText(Column->ColumnType), Option.font,
                               Column->ConvertText ? mmMarkup : mmPlain)
                    .width() +
                2 * Margin + 1;
        if (Column->ColumnType == mcCaption)
            Width += CaptionLeft(Node);
        else if (Column->ColumnType == mcValue && Viewer.Is(TPropertyKind::Color))
            Width += SwatchWidth + Margin;
    }
    // The cell heights suit fonts up to this height, and grow with larger ones.
    constexpr int UsualFontHeight = 17;
    return {Width,
            Viewer.CellHeight() * std::max(Option.fontMetrics.height(), UsualFontHeight) / UsualFontHeight};
}
