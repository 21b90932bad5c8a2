/*
 * Draws a row of arrow-shaped tabs and lets the user pick one with the mouse. PlaceTabs computes
 * the outlines anew from the font, the look and the widget's height; painting and hit testing both
 * use them, so what is drawn and what reacts agree. The active and the highlighted tab are kept as
 * indices, -1 for none. A click asks OnBeforeUserTabChange, if set, before it changes the active
 * tab, whereas SetActiveTabIndex called by the program doesn't ask.
 */
#include "widgets/CustomTabs.h"

#include <QLinearGradient>
#include <QMouseEvent>
#include <QPainter>

double DistanceBetweenTabs(double Spacing, double SideAngle)
{
    // Spacing is measured at right angles to a slanted side, this distance horizontally: 4 at an
    // angle of 30 degrees (given in radians) gives 8.
    return Spacing / std::sin(SideAngle);
}

TframeCustomTabs::TframeCustomTabs(QWidget* Parent) : QWidget(Parent)
{
    // Without tracking, moves arrive only while a button is held, and nothing would light up under
    // the mouse.
    setMouseTracking(true);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

int TframeCustomTabs::AddTab(const QString& Caption)
{
    // The tab copies the look's options now; a later SetLook doesn't change them.
    FTabs.push_back({.Caption = Caption, .Normal = FLook.Normal, .Active = FLook.Active});
    updateGeometry();
    update();
    return TabsCount() - 1;
}

int TframeCustomTabs::AddTab(const QString& Caption, const QColor& Color)
{
    const int Index = AddTab(Caption);
    FTabs[Index].Normal.Color = FTabs[Index].Active.Color = Color;
    return Index;
}

int TframeCustomTabs::AddSeparatorTab()
{
    const int Index = AddTab({}, FLook.SeparatorColor);
    FTabs[Index].IsSelectable = false;
    return Index;
}

void TframeCustomTabs::ClearTabs()
{
    FTabs.clear();
    // Both indices would otherwise point past the end of the emptied list.
    FActiveTabIndex = FHighlightedIndex = -1;
    update();
}

void TframeCustomTabs::SetTab(int Index, const TCustomTab& Tab)
{
    FTabs.at(Index) = Tab;
    update();
}

void TframeCustomTabs::SetLook(const TLook& Look)
{
    FLook = Look;
    updateGeometry();
    update();
}

void TframeCustomTabs::SetActiveTabIndex(int Index)
{
    // Separators and indices out of range leave the active tab as it is.
    if (Index < 0 || Index >= TabsCount() || !FTabs[Index].IsSelectable)
        return;
    FActiveTabIndex = Index;
    FHighlightedIndex = -1;
    update();
}

QFont TframeCustomTabs::BoldFont() const
{
    QFont Bold = font();
    Bold.setBold(true);
    return Bold;
}

int TframeCustomTabs::TabWidth(const TCustomTab& Tab) const
{
    if (!Tab.IsSelectable)
        return FLook.SeparatorWidth;
    // Room for the bold text of the active tab, so that a change moves nothing.
    const int Text = QFontMetrics(BoldFont()).horizontalAdvance(Tab.ShownCaption());
    // The margin is 20 or a quarter of the text, whichever is larger: text of 40 gives 60, text of
    // 120 gives 150.
    return std::max(Text + 20, int(std::lround(Text * 1.25)));
}

int TframeCustomTabs::CaptionWidth() const
{
    return FLook.Caption.isEmpty() ? 0 : TabWidth({.Caption = FLook.Caption}) + 1;
}

QSize TframeCustomTabs::sizeHint() const
{
    const int TextHeight = fontMetrics().height();
    int Width = 4 * FLook.TabSpacing + CaptionWidth() + TextHeight;
    for (const TCustomTab& Tab : FTabs)
        Width += TabWidth(Tab) + TextHeight;
    return {Width, TextHeight + 6 * FLook.TabSpacing + 4};
}

std::vector<TframeCustomTabs::TPlacedTab> TframeCustomTabs::PlaceTabs() const
{
    const double Spacing = FLook.TabSpacing, Pen = 2 * Spacing;
    const double Point = fontMetrics().height(); // how far a tab points out
    const double Middle = height() / 2.0, Bottom = height() - Pen / 2;
    // The slope of the tip. With a height of 40 and a text height of 20 it is 45 degrees; a
    // spacing of 4 then gives a distance of 5.66 and a shift of 4.
    const double Angle = std::atan2(Middle, Point);
    const double Distance = DistanceBetweenTabs(Spacing, Angle);
    const double Shift = Spacing / std::tan(Angle);

    std::vector<TPlacedTab> Places;
    double X = Pen + CaptionWidth();
    for (const TCustomTab& Tab : FTabs) {
        const double Width = TabWidth(Tab);
        const bool Notched = !Places.empty() || !FLook.Caption.isEmpty();
        // Shift follows the slanted side down by one spacing, and Distance moves in from there, so
        // the border has the same width along the slants as along the top.
        const double Left = X + (Notched ? Shift + Distance : Spacing),
                     Right = X + Point + Width - Distance + Shift;

        QPolygonF Outer{{X, 0},
                        {X + Point + Width, 0},
                        {X + 2 * Point + Width, Middle},
                        {X + Point + Width, Bottom},
                        {X, Bottom}};
        QPolygonF Inner{{Left, Spacing},
                        {Right, Spacing},
                        {X + 2 * Point + Width - Distance, Middle},
                        {Right, Bottom - Spacing},
                        {Left, Bottom - Spacing}};
        // The notch takes up the tip of the tab before; a first tab without a caption keeps a
        // straight left side.
        if (Notched) {
            Outer += QPointF(X + Point, Middle);
            Inner += QPointF(X + Point + Distance, Middle);
        }
        TPlacedTab& Place = Places.emplace_back();
        Place.Outer.addPolygon(Outer);
        Place.Outer.closeSubpath();
        Place.Inner.addPolygon(Inner);
        Place.Inner.closeSubpath();
        // Neighbours overlap by about one distance, which leaves a gap of one spacing between
        // their inner areas.
        X += Point + Width - std::round(Distance);
    }
    return Places;
}

int TframeCustomTabs::TabCenterX(int Index) const
{
    return Index >= 0 && Index < TabsCount() ? int(PlaceTabs()[Index].Outer.boundingRect().center().x()) : 0;
}

QString TframeCustomTabs::TabsAndPositionsAsText() const
{
    QStringList Lines;
    for (int Index = 0; Index < TabsCount(); ++Index)
        Lines += QString::number(TabCenterX(Index)) + u'\t' + Tab(Index).ShownCaption();
    return Lines.join(u'\n');
}

int TframeCustomTabs::TabAt(const QPointF& Point) const
{
    const std::vector<TPlacedTab> Places = PlaceTabs();
    // Where two outlines overlap, the left tab wins.
    const auto Found =
        std::ranges::find_if(Places, [&](const auto& Place) { return Place.Outer.contains(Point); });
    return Found == Places.end() ? -1 : int(Found - Places.begin());
}

const TDrawingOptions& TframeCustomTabs::OptionsOf(int Index) const
{
    return Index == FActiveTabIndex ? FTabs[Index].Active : FTabs[Index].Normal;
}

void TframeCustomTabs::DrawTab(QPainter& Painter, int Index, const TPlacedTab& Place) const
{
    const bool IsActive = Index == FActiveTabIndex;
    const TDrawingOptions& Options = OptionsOf(Index);
    const auto Or = [](const QColor& Color, const QColor& Default) {
        return Color.isValid() ? Color : Default;
    };
    const QPalette& Colors = palette();
    const QColor Fill = Or(Options.Color, Colors.color(IsActive ? QPalette::Highlight : QPalette::Button));
    Painter.fillPath(Place.Inner, Fill);

    // A shine that shows whether the tab would react.
    const bool IsLit = IsActive || (Index == FHighlightedIndex && FTabs[Index].IsSelectable);
    QLinearGradient Shine(0, 0, 0, height());
    // Lit tabs shine from the bottom, the others from the top.
    Shine.setColorAt(IsLit ? 0 : 1, QColor(255, 255, 255, 0));
    Shine.setColorAt(IsLit ? 1 : 0, QColor(255, 255, 255, Fill.lightness() < 96 ? 40 : 125));
    Painter.fillPath(Place.Inner, Shine);

    Painter.setFont(Options.Bold ? BoldFont() : font());
    Painter.setPen(
        Or(Options.TextColor, Colors.color(IsActive ? QPalette::HighlightedText : QPalette::ButtonText)));
    Painter.drawText(Place.Inner.boundingRect(), Qt::AlignCenter, FTabs[Index].ShownCaption());
}

void TframeCustomTabs::paintEvent(QPaintEvent*)
{
    QPainter Painter(this);
    Painter.setRenderHint(QPainter::Antialiasing);
    if (FLook.BackgroundColor.isValid())
        Painter.fillRect(rect(), FLook.BackgroundColor);
    Painter.setPen(palette().color(QPalette::WindowText));
    const int Spacing = FLook.TabSpacing;
    Painter.drawText(QRect(2 * Spacing, Spacing, CaptionWidth(), height() - Spacing), Qt::AlignCenter,
                     FLook.Caption);

    const std::vector<TPlacedTab> Places = PlaceTabs();
    for (int Index = 0; Index < TabsCount(); ++Index)
        DrawTab(Painter, Index, Places[Index]);
    if (FActiveTabIndex < 0)
        return;
    const QColor Color = OptionsOf(FActiveTabIndex).Color;
    const QColor Outline = Color.isValid() ? Color : palette().color(QPalette::Highlight);
    QLinearGradient Shade(0, 0, 0, height());
    Shade.setColorAt(
        0, QColor::fromHslF(Outline.hslHueF(), Outline.hslSaturationF(), 0.7 * Outline.lightnessF()));
    Shade.setColorAt(1, Outline);
    // The pen is centred on the outline, so its inner half fills the border up to the inner area
    // and its outer half lies on the neighbours, which have to be drawn before.
    Painter.strokePath(Places[FActiveTabIndex].Outer, QPen(QBrush(Shade), 2 * Spacing));
}

void TframeCustomTabs::Highlight(int Index)
{
    // Mouse moves come often; an unchanged index costs no repaint.
    if (Index == FHighlightedIndex)
        return;
    FHighlightedIndex = Index;
    update();
}

void TframeCustomTabs::mouseMoveEvent(QMouseEvent* Event)
{
    const int Index = TabAt(Event->position());
    // Off the tabs, the highlight goes back to the active tab, which is lit anyway.
    Highlight(Index >= 0 ? Index : FActiveTabIndex);
}

void TframeCustomTabs::leaveEvent(QEvent*)
{
    Highlight(FActiveTabIndex);
}

void TframeCustomTabs::mousePressEvent(QMouseEvent* Event)
{
    const int Index = TabAt(Event->position());
    if (Event->button() != Qt::LeftButton || Index < 0 || Index == FActiveTabIndex ||
        !FTabs[Index].IsSelectable)
        return;
    // The callback can refuse the change by returning false. SetActiveTabIndex checks the index
    // again.
    if (!OnBeforeUserTabChange || OnBeforeUserTabChange(Index))
        SetActiveTabIndex(Index);
}
