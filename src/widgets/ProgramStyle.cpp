#include "widgets/ProgramStyle.h"

#include "widgets/Pictures.h"

int TProgramStyle::styleHint(StyleHint Hint, const QStyleOption* Option, const QWidget* Widget,
                             QStyleHintReturn* Return) const
{
    if (Hint == SH_ComboBox_Popup || Hint == SH_ComboBox_AllowWheelScrolling)
        return false;
    return TMarkupStyle::styleHint(Hint, Option, Widget, Return);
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
    default:
        return TMarkupStyle::standardIcon(Icon, Option, Widget);
    }
}
