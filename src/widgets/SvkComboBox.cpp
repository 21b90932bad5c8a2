/*
 * Shows markup in a combo box, both in its closed field and in its open list. TMarkupDelegate
 * measures and paints the list's items, and TSvkComboBox paints the field. Both let the style draw
 * everything with an empty text and then put the markup on top. TLongMoves filters the keys of the
 * list, so that long moves end on an item that can be chosen.
 */
#include "widgets/SvkComboBox.h"

#include "core/text/MarkupText.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QKeyEvent>
#include <QStylePainter>

namespace {

QStyle* StyleOf(const QStyleOptionViewItem& Option)
{
    return Option.widget ? Option.widget->style() : QApplication::style();
}

// Home, End and the page keys in the open list. Qt leaves the current item where it is if they lead to a
// heading, which is a disabled item.
class TLongMoves : public QObject
{
public:
    // The box owns the filter as its parent. The filter watches the view that the box has at this
    // moment.
    explicit TLongMoves(QComboBox& Box) : QObject(&Box), FBox(Box) { Box.view()->installEventFilter(this); }

    bool eventFilter(QObject*, QEvent* Event) override
    {
        if (Event->type() != QEvent::KeyPress)
            return false;
        // An invalid index has row -1, which here means that the list ends above the bottom edge;
        // then the last row counts.
        const int Last = FBox.count() - 1, Bottom = RowAt(FBox.view()->viewport()->height() - 2);
        // With rows 10 to 19 in sight a page is 9 rows, so one row stays visible as a link.
        const int Page = std::max(1, (Bottom < 0 ? Last : Bottom) - RowAt(1));
        const int Row = FBox.view()->currentIndex().row();
        switch (static_cast<QKeyEvent*>(Event)->key()) {
        case Qt::Key_Home:
            return GoTo(0, 1);
        case Qt::Key_End:
            return GoTo(Last, -1);
        // The page keys search back towards the current row: from 12 with a page of 9, Page Up
        // tries 3, then 4 if 3 is a heading. An enabled current row is thus the furthest the
        // search can go.
        case Qt::Key_PageUp:
            return GoTo(std::max(Row - Page, 0), 1);
        case Qt::Key_PageDown:
            return GoTo(std::min(Row + Page, Last), -1);
        default:
            return false;
        }
    }

private:
    int RowAt(int Y) const { return FBox.view()->indexAt({1, Y}).row(); }

    // Or to the next enabled item in this direction.
    bool GoTo(int Row, int Direction)
    {
        const auto ItemAt = [&](int At) {
            return FBox.model()->index(At, FBox.modelColumn(), FBox.rootModelIndex());
        };
        // Running past either end gives an invalid index, which stops the search and leaves the
        // current item alone.
        while (ItemAt(Row).isValid() && !(ItemAt(Row).flags() & Qt::ItemIsEnabled))
            Row += Direction;
        if (ItemAt(Row).isValid())
            FBox.view()->setCurrentIndex(ItemAt(Row));
        // Handled even if nothing moved, or Qt would apply its own move as well.
        return true;
    }

    QComboBox& FBox;
};

} // namespace

void TMarkupDelegate::paint(QPainter* Painter, const QStyleOptionViewItem& Option,
                            const QModelIndex& Index) const
{
    QStyleOptionViewItem Item = Option;
    initStyleOption(&Item, Index);
    if (!HasMarkup(Item.text)) {
        QStyledItemDelegate::paint(Painter, Option, Index);
        return;
    }
    QStyle* Style = StyleOf(Item);
    // The same inset that Qt's common style gives the text of an item.
    const int Margin = Style->pixelMetric(QStyle::PM_FocusFrameHMargin, &Item, Item.widget) + 1;
    // Asked for while the item still has its text, since the style's layout depends on it.
    const QRect Place = Style->subElementRect(QStyle::SE_ItemViewItemText, &Item, Item.widget);
    const QString Text = std::exchange(Item.text, {});
    Style->drawControl(QStyle::CE_ItemViewItem, &Item, Painter, Item.widget);

    const auto Group = !(Item.state & QStyle::State_Enabled)  ? QPalette::Disabled
                       : !(Item.state & QStyle::State_Active) ? QPalette::Inactive
                                                              : QPalette::Active;
    const bool Selected = Item.state & QStyle::State_Selected;
    Painter->save();
    Painter->setFont(Item.font);
    Painter->setPen(Item.palette.color(Group, Selected ? QPalette::HighlightedText : QPalette::Text));
    DrawMarkupTextInRect(*Painter, Place, Text, Item.displayAlignment, Margin);
    Painter->restore();
}

// Corrects Qt's hint, which measured the codes as text. If "m^2#" is 40 wide as plain text and 24
// as markup, the width shrinks by 16. With a line height of 16 and markup 20 high, the height
// becomes at least 24, 4 more on either side. A size set by the model is kept.
QSize TMarkupDelegate::sizeHint(const QStyleOptionViewItem& Option, const QModelIndex& Index) const
{
    QStyleOptionViewItem Item = Option;
    initStyleOption(&Item, Index);
    const QSize Size = QStyledItemDelegate::sizeHint(Option, Index);
    if (!HasMarkup(Item.text) || Index.data(Qt::SizeHintRole).isValid())
        return Size;
    const QSize Text = MarkupTextSize(Item.text, Item.font);
    const QFontMetrics Metrics(Item.font);
    const int Codes = Metrics.horizontalAdvance(Item.text) - Text.width();
    // The main line is centered, so what a subscript needs below it is needed above it too.
    return {Size.width() - Codes, std::max(Size.height(), 2 * Text.height() - Metrics.height())};
}

TSvkComboBox::TSvkComboBox(QWidget* Parent) : QComboBox(Parent)
{
    setItemDelegate(new TMarkupDelegate(this));
    new TLongMoves(*this);
}

// As tall as a text with scripts, also while it shows another one.
QSize TSvkComboBox::sizeHint() const
{
    constexpr int Frame = 4;
    const QSize Size = QComboBox::sizeHint();
    return {Size.width(), std::max(Size.height(), MarkupTextSize("u_y#m^2#", font()).height() + Frame)};
}

void TSvkComboBox::paintEvent(QPaintEvent*)
{
    QStylePainter Painter(this);
    QStyleOptionComboBox Option;
    initStyleOption(&Option);
    Painter.drawComplexControl(QStyle::CC_ComboBox, Option);

    // With the text taken out, the style draws only the icon of the label.
    const QString Text = std::exchange(Option.currentText, {});
    Painter.drawControl(QStyle::CE_ComboBoxLabel, Option);
    QRectF Place = style()->subControlRect(QStyle::CC_ComboBox, &Option, QStyle::SC_ComboBoxEditField, this);
    if (!Option.currentIcon.isNull())
        Place.setLeft(Place.left() + Option.iconSize.width() + 4);
    // The main line is centered in its place, which makes room for scripts on the other side.
    const auto Beyond = [&](QChar Code, const char* Script) {
        return Text.contains(Code) ? MarkupTextSize(Script, font()).height() - fontMetrics().height() : 0;
    };
    // Subscripts adding 4 and no superscripts give 4, and the place grows upwards by 4.
    // Superscripts adding 3 alone give -3, and it grows downwards by 3. With both, only the
    // difference of 1 counts.
    const int Lift = Beyond(u'_', "u_y#") - Beyond(u'^', "m^2#");
    Place.adjust(0, -std::max(Lift, 0), 0, std::max(-Lift, 0));
    Painter.setPen(
        palette().color(isEnabled() ? QPalette::Active : QPalette::Disabled, QPalette::ButtonText));
    DrawMarkupTextInRect(Painter, Place, Text, Qt::AlignLeft, 2);
}
