#include "widgets/LoadingNotice.h"

#include "core/text/Translate.h"
#include "widgets/MessageBoxes.h"

#include <QApplication>

TLoadingNotice::TLoadingNotice(QWidget* Parent) : FDialog({}, TranslateText("Cancel"), 0, 1000, Parent)
{
    FDialog.setWindowTitle(TranslateText("Loading"));
    FDialog.setWindowModality(Qt::ApplicationModal);
    FDialog.setMinimumDuration(500);
    FDialog.setMinimumWidth(FDialog.fontMetrics().averageCharWidth() * 60);
}

bool TLoadingNotice::operator()(double Done, const QString& Activity)
{
    const int Value = int(999 * std::clamp(Done, 0., 1.)); // the maximum would close it
    const bool IsWaiting = Value == FDialog.value();       // for which the dialog does nothing
    FDialog.setLabelText(Activity);
    FDialog.setValue(Value);
    if (IsWaiting && FDialog.isVisible())
        QApplication::processEvents();
    LetAppear(FDialog);
    return !FDialog.wasCanceled();
}
