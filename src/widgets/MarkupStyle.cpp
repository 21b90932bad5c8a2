/*
 * Carries markup through menu captions by an invisible mark and draws such captions itself.
 * SetMarkupText ends the caption with the mark; Qt appends the tab and shortcut behind it, so the
 * mark splits the text into markup and the rest. TMarkupStyle looks for the mark in both measuring
 * and drawing, and hands items without it on unchanged. To learn where the caption belongs, it
 * first lets the base style draw into a TTextFinder, which records position, font and pen.
 */
#include "widgets/MarkupStyle.h"

#include "core/text/MarkupText.h"

#include <QPaintEngine>
#include <QStyleOptionMenuItem>

#include <optional>

namespace {

// Stands at the end of a marked text, where neither the eye nor the search by first letter notices it.
constexpr QChar MarkupMark(0x2063);

// A paint device that only records where and how a style draws its text, for any style.
class TTextFinder : public QPaintDevice
{
public:
    struct TFound
    {
        QPointF Baseline;
        QFont Font;
        QPen Pen;
    };

    explicit TTextFinder(const QPaintDevice& Like) : FLike(Like), FEngine(*this) {}

    QPaintEngine* paintEngine() const override { return &FEngine; }
    const std::optional<TFound>& Found() const { return FFound; }

protected:
    // Fonts and distances depend on the resolution of the device. Answering with the real device's
    // values makes the recorded position valid there.
    int metric(PaintDeviceMetric Metric) const override
    {
        struct TAccess : QPaintDevice // the function is protected
        {
            using QPaintDevice::metric;
        };
        return (FLike.*&TAccess::metric)(Metric);
    }

private:
    class TEngine : public QPaintEngine
    {
    public:
        explicit TEngine(TTextFinder& Finder) : QPaintEngine(AllFeatures), FFinder(Finder) {}
        bool begin(QPaintDevice*) override { return true; }
        bool end() override { return true; }
        void updateState(const QPaintEngineState&) override {}
        void drawPixmap(const QRectF&, const QPixmap&, const QRectF&) override {}
        void drawImage(const QRectF&, const QImage&, const QRectF&, Qt::ImageConversionFlags) override {}
        void drawPath(const QPainterPath&) override {}
        void drawPolygon(const QPointF*, int, PolygonDrawMode) override {}
        // The point comes in the painter's coordinates, so a translation made by the style is
        // added here: (4, 15) after a shift by (10, 0) is recorded as (14, 15).
        void drawTextItem(const QPointF& Baseline, const QTextItem& Item) override
        {
            // The last one counts: a shadow comes before it.
            FFinder.FFound = {painter()->transform().map(Baseline), Item.font(), painter()->pen()};
        }
        Type type() const override { return User; }

    private:
        TTextFinder& FFinder;
    };

    // Held by reference, so the real device must outlive the finder.
    const QPaintDevice& FLike;
    mutable TEngine FEngine;
    std::optional<TFound> FFound;
};

} // namespace

void TMarkupStyle::drawControl(ControlElement Element, const QStyleOption* Option, QPainter* Painter,
                               const QWidget* Widget) const
{
    const auto* Item = qstyleoption_cast<const QStyleOptionMenuItem*>(Option);
    const qsizetype Mark = Element == CE_MenuItem && Item ? Item->text.indexOf(MarkupMark) : -1;
    if (Mark < 0) {
        QProxyStyle::drawControl(Element, Option, Painter, Widget);
        return;
    }

    // The desktop's style draws all but the caption, whose position was recorded before.
    QStyleOptionMenuItem Other = *Item;
    // Any visible text will do, but it must have no tab: a shortcut drawn after the caption would
    // be recorded in its place.
    Other.text = QStringLiteral("x");
    TTextFinder Finder(*Painter->device());
    QPainter FinderPainter(&Finder);
    FinderPainter.setFont(Painter->font());
    QProxyStyle::drawControl(Element, &Other, &FinderPainter, Widget);
    FinderPainter.end();

    // From "m^2#", the mark and "\tCtrl+M", this keeps "\tCtrl+M", so the base style still draws
    // the shortcut.
    Other.text = Item->text.mid(Mark + 1);
    QProxyStyle::drawControl(Element, &Other, Painter, Widget);
    if (!Finder.Found())
        return;
    const auto& [Baseline, Font, Pen] = *Finder.Found();
    Painter->save();
    Painter->setPen(Pen);
    const TMarkupLayout Layout(Item->text.left(Mark), Font, mmAccelerators, Painter->device());
    // Subtracting the ascent turns the baseline into the top of the line: 20 with an ascent of 12
    // gives 8.
    Layout.Draw(*Painter, Baseline - QPointF(0, QFontMetricsF(Font).ascent()));
    Painter->restore();
}

QSize TMarkupStyle::sizeFromContents(ContentsType Type, const QStyleOption* Option, const QSize& Size,
                                     const QWidget* Widget) const
{
    const auto* Item = qstyleoption_cast<const QStyleOptionMenuItem*>(Option);
    const qsizetype Mark = Type == CT_MenuItem && Item ? Item->text.indexOf(MarkupMark) : -1;
    if (Mark < 0)
        return QProxyStyle::sizeFromContents(Type, Option, Size, Widget);
    // The width is replaced and the height can only grow: a size of 90 x 20 with markup of 60 x 26
    // becomes 60 x 26.
    const QSize Text = MarkupTextSize(Item->text.left(Mark), Item->font, mmAccelerators);
    return QProxyStyle::sizeFromContents(Type, Option, {Text.width(), std::max(Size.height(), Text.height())},
                                         Widget);
}

void SetMarkupText(QAction& Action, const QString& Markup)
{
    Action.setText(Markup + MarkupMark);
}

QString CaptionOf(const QAction& Action)
{
    return Action.text().remove(MarkupMark);
}
