#pragma once

#include <QAction>
#include <QProxyStyle>

// Lets the menus of the whole program show markup: it measures and draws the actions marked by SetMarkupText
// and leaves everything else to the desktop's style.
class TMarkupStyle : public QProxyStyle
{
    Q_OBJECT
public:
    explicit TMarkupStyle(QStyle* Style = nullptr) : QProxyStyle(Style) {}

    void drawControl(ControlElement Element, const QStyleOption* Option, QPainter* Painter,
                     const QWidget* Widget = nullptr) const override;
    QSize sizeFromContents(ContentsType Type, const QStyleOption* Option, const QSize& Size,
                           const QWidget* Widget = nullptr) const override;
};

// The caption of a menu action as markup; "&" underlines the next character.
void SetMarkupText(QAction& Action, const QString& Markup);
// The caption that any action was given.
QString CaptionOf(const QAction& Action);
