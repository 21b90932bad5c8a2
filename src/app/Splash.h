#pragma once

#include "core/program/ProgramInfo.h"

#include <QDialog>

class QLabel;

constexpr QSize SplashSize(550, 260);

// "Beta version", in bold orange.
QLabel* MakeBetaLabel();

// The splash screen. It closes after a moment, or with CloseAllSplashes.
void ShowSplash(const TProgramInfo& Info);
void CloseAllSplashes();

// The same picture, with the version to read and to copy.
class TFrmAbout : public QDialog
{
    Q_OBJECT
public:
    explicit TFrmAbout(const TProgramInfo& Info, QWidget* Parent = nullptr);
};
