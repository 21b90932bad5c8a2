#pragma once

#include <QScreen>
#include <QWidget>

// False if the window looks otherwise on the screen once every part of it was painted anew.
inline bool IsScreenRight(QWidget& Window)
{
    const auto OnScreen = [&] { return Window.screen()->grabWindow(Window.winId()).toImage(); };
    const QImage Seen = OnScreen();
    for (QWidget* Part : Window.findChildren<QWidget*>())
        Part->update();
    Window.repaint();
    return !Seen.isNull() && OnScreen() == Seen;
}
