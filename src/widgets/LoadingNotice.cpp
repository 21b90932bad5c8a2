/*
 * Shows the progress of loading and passes a cancellation on to the loader, which calls the object
 * repeatedly and learns from the result whether to go on.
 */
#include "widgets/LoadingNotice.h"

#include "core/text/Translate.h"
#include "widgets/MessageBoxes.h"

#include <QApplication>
#include <QPushButton>

TLoadingNotice::TLoadingNotice(QWidget* Parent) : FDialog({}, TranslateText("Cancel"), 0, 1000, Parent)
{
    FDialog.setWindowTitle(TranslateText("Loading"));
    FDialog.setWindowModality(Qt::ApplicationModal);
    FDialog.setMinimumDuration(Patience);
    FDialog.setMinimumWidth(FDialog.fontMetrics().averageCharWidth() * 60);
    auto* Cancel = FDialog.findChild<QPushButton*>();
    // As the dialog stays open after a cancellation, the disabled button shows that the click was
    // taken.
    QObject::connect(&FDialog, &QProgressDialog::canceled, Cancel, [Cancel] { Cancel->setEnabled(false); });
}

bool TLoadingNotice::operator()(double Done, const QString& Activity)
{
    // Half done gives 499; anything from 1 up gives 999.
    const int Value = int(999 * std::clamp(Done, 0., 1.)); // the maximum would close it
    FDialog.setLabelText(Activity);
    if (Value != FDialog.value()) {
        FDialog.setValue(Value);
    } else if (FIsLong.hasExpired()) { // the dialog does nothing for the same value
        FDialog.show();
        QApplication::processEvents();
    }
    LetAppear(FDialog);
    return !FDialog.wasCanceled();
}
