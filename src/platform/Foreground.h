#pragma once

#include <QtGlobal>

// Puts a window (QWidget::winId) in front of those of other programs, where raising and activating it is not
// enough.
void BringToForeground(quintptr Window);
