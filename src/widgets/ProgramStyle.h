#pragma once

#include "widgets/MarkupStyle.h"

// The program's style: the desktop's, except that menus show markup, long drop-down lists get a scroll bar,
// the wheel does not change a list that the mouse passes over, and buttons stand in one order: other actions,
// OK, Cancel, Apply.
class TProgramStyle : public TMarkupStyle
{
    Q_OBJECT
public:
    TProgramStyle();

    using TMarkupStyle::polish;
    // Some dark desktops leave the hints in empty fields black.
    void polish(QPalette& Palette) override;
    int styleHint(StyleHint Hint, const QStyleOption* Option = nullptr, const QWidget* Widget = nullptr,
                  QStyleHintReturn* Return = nullptr) const override;
    // Keeps the texts of push buttons away from their frames.
    QSize sizeFromContents(ContentsType Type, const QStyleOption* Option, const QSize& Size,
                           const QWidget* Widget = nullptr) const override;
    // Outlines check boxes and radio buttons on a dark palette, where an empty one would be invisible.
    void drawPrimitive(PrimitiveElement Element, const QStyleOption* Option, QPainter* Painter,
                       const QWidget* Widget = nullptr) const override;
    // Makes the buttons of a maximised view follow light and dark palettes.
    QIcon standardIcon(StandardPixmap Icon, const QStyleOption* Option = nullptr,
                       const QWidget* Widget = nullptr) const override;
};
