#pragma once

#include <QWidget>

#include <functional>

// A panel whose painting is delegated, for rulers, legend and title. It counts in device pixels, as the plot
// does, so that lines are crisp and lengths agree with the plot's at any screen scale.
class TSvkDrawPanel : public QWidget
{
    Q_OBJECT
public:
    explicit TSvkDrawPanel(const QString& Name, QWidget* Parent = nullptr);

    // More than the screen's if the panel's texts are to be larger.
    double PixelsPerInch = 96;

    // The painter has the panel font and the text colour; the background is filled.
    std::function<void(QPainter& Painter, const QRect& Frame)> OnPaint;
    // The mouse moved with the left button held.
    std::function<void(const QPoint& Position)> OnDrag;
    std::function<void()> OnDoubleClick;

protected:
    void paintEvent(QPaintEvent* Event) override;
    void mouseMoveEvent(QMouseEvent* Event) override;
    void mouseDoubleClickEvent(QMouseEvent* Event) override;
};
