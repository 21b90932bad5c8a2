/*
 * Corrects single answers of the desktop's style and leaves the rest to it. Calls go from here to
 * TMarkupStyle, which treats marked menu items, and on to the base style made in the constructor.
 * Some overrides answer by themselves, while others let the base work first and then adjust its
 * palette, its size or what it has painted.
 */
#include "widgets/ProgramStyle.h"

#include "platform/Desktop.h"
#include "widgets/Pictures.h"

#include <QAbstractButton>
#include <QApplication>
#include <QDialogButtonBox>
#include <QPainter>
#include <QStyleFactory>
#include <QStyleOption>

// The proxy takes ownership of the created style. For an unknown name, create returns null, and
// QProxyStyle then uses its default style.
TProgramStyle::TProgramStyle() : TMarkupStyle(QStyleFactory::create(WidgetStyle())) {}

void TProgramStyle::polish(QPalette& Palette)
{
    TMarkupStyle::polish(Palette);
    for (const auto Group : {QPalette::Active, QPalette::Inactive, QPalette::Disabled}) {
        const int Base = Palette.color(Group, QPalette::Base).lightness();
        QColor Text = Palette.color(Group, QPalette::Text);
        // Lightness runs from 0 to 255. On a base of 30, a hint of 0 is too close and is replaced
        // if the text has 230. Where the text itself is too close to the base, a colour made from
        // it would not help.
        if (std::abs(Palette.color(Group, QPalette::PlaceholderText).lightness() - Base) >= 64 ||
            std::abs(Text.lightness() - Base) < 64)
            continue;
        // Half transparent, a text of 230 on a base of 30 looks like about 130.
        Text.setAlpha(128);
        Palette.setColor(Group, QPalette::PlaceholderText, Text);
    }
}

int TProgramStyle::styleHint(StyleHint Hint, const QStyleOption* Option, const QWidget* Widget,
                             QStyleHintReturn* Return) const
{
    // The program's own buttons have no pictures either.
    if (Hint == SH_ComboBox_Popup || Hint == SH_ComboBox_AllowWheelScrolling ||
        Hint == SH_DialogButtonBox_ButtonsHaveIcons)
        return false;
    if (Hint == SH_DialogButtonLayout)
        return QDialogButtonBox::WinLayout;
    return TMarkupStyle::styleHint(Hint, Option, Widget, Return);
}

QSize TProgramStyle::sizeFromContents(ContentsType Type, const QStyleOption* Option, const QSize& Size,
                                      const QWidget* Widget) const
{
    const QSize Whole = TMarkupStyle::sizeFromContents(Type, Option, Size, Widget);
    const auto* Button = qstyleoption_cast<const QStyleOptionButton*>(Option);
    if (Type != CT_PushButton || !Button || Button->text.isEmpty())
        return Whole;
    // Two average characters on each side: a content 60 wide with characters of 7 needs at least
    // 88. The height of 0 leaves the style's height as it is.
    return Whole.expandedTo({Size.width() + 4 * Button->fontMetrics.averageCharWidth(), 0});
}

void TProgramStyle::drawPrimitive(PrimitiveElement Element, const QStyleOption* Option, QPainter* Painter,
                                  const QWidget* Widget) const
{
    const bool IsBox = (Element == PE_IndicatorCheckBox || Element == PE_IndicatorRadioButton) &&
                       baseStyle()->name() == "fusion";
    // Declared out here because Option may point to it until the end of the method.
    QStyleOptionButton Plain;
    // Boxes drawn for something other than a button widget, such as a list item, keep their
    // palette but still get the outline below.
    if (const auto* Given = qstyleoption_cast<const QStyleOptionButton*>(Option);
        IsBox && Given && qobject_cast<const QAbstractButton*>(Widget)) {
        // On a dark Windows, Qt gives these buttons the background of checked boxes.
        Plain = *Given;
        Plain.palette.setColor(
            QPalette::Base, QApplication::palette().color(Plain.palette.currentColorGroup(), QPalette::Base));
        Option = &Plain;
    }
    TMarkupStyle::drawPrimitive(Element, Option, Painter, Widget);
    // Qt's own style makes the outline darker than the window; the styles of the desktops need no help.
    if (!IsBox)
        return;
    QColor Outline = Option->palette.color(QPalette::Text);
    // Text no lighter than its background means a light palette, which needs no outline.
    if (Outline.lightness() <= Option->palette.color(QPalette::Base).lightness())
        return;
    Outline.setAlphaF(0.45f);
    // Half a pixel inwards puts the thin line on pixel centres: a box 13 wide is outlined from 0.5
    // to 12.5, sharp and within its rectangle.
    const QRectF Box = QRectF(Option->rect).adjusted(0.5, 0.5, -0.5, -0.5);
    Painter->save();
    Painter->setRenderHint(QPainter::Antialiasing);
    Painter->setPen(Outline);
    Painter->setBrush(Qt::NoBrush);
    if (Element == PE_IndicatorCheckBox)
        Painter->drawRect(Box);
    else
        Painter->drawEllipse(Box);
    Painter->restore();
}

QIcon TProgramStyle::standardIcon(StandardPixmap Icon, const QStyleOption* Option,
                                  const QWidget* Widget) const
{
    switch (Icon) {
    case SP_TitleBarMinButton:
        return SvkIcon("window-minimize");
    case SP_TitleBarNormalButton:
        return SvkIcon("window-restore");
    case SP_TitleBarCloseButton:
        return SvkIcon("window-close");
    case SP_ToolBarHorizontalExtensionButton:
    case SP_ToolBarVerticalExtensionButton:
        return SvkIcon("more-buttons");
    default:
        return TMarkupStyle::standardIcon(Icon, Option, Widget);
    }
}
