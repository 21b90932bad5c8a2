#pragma once

#include "widgets/MarkupStyle.h"

// The style of the whole program: the desktop's, with what engineers' projects need of it. Menus show markup,
// long lists drop down with a scroll bar, and the wheel changes no list that it passes over.
class TProgramStyle : public TMarkupStyle
{
    Q_OBJECT
public:
    using TMarkupStyle::TMarkupStyle;

    int styleHint(StyleHint Hint, const QStyleOption* Option = nullptr, const QWidget* Widget = nullptr,
                  QStyleHintReturn* Return = nullptr) const override;
    // The buttons of a view that fills the main window follow light and dark colours.
    QIcon standardIcon(StandardPixmap Icon, const QStyleOption* Option = nullptr,
                       const QWidget* Widget = nullptr) const override;
};
