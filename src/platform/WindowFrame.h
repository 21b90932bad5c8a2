#pragma once

#include <QMargins>

// What the system puts around the inside of a window (QWidget::winId), in pixels. Only Windows tells it, with
// the invisible borders that Qt leaves out.
QMargins WindowFrame(quintptr Window);
