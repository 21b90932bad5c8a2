#include "widgets/grid/GridProgress.h"

#include "core/text/Translate.h"
#include "widgets/grid/TableGrid.h"

#include <QApplication>
#include <QProgressBar>
#include <QProgressDialog>

namespace {
constexpr int Steps = 1000;
}

TGridProgress::TGridProgress(TTableGrid& Grid, QString Activity) : FGrid(Grid), FActivity(std::move(Activity))
{
    connect(&Grid, &TTableGrid::Interrupted, this, [this] { FInterrupted = true; });
    FTime.start();
}

TGridProgress::~TGridProgress()
{
    delete FDialog;
}

TTableProgress TGridProgress::Callback()
{
    return [this](double Fraction) { Report(Fraction); };
}

void TGridProgress::Report(double Fraction)
{
    if (!FInterrupted && !FDialog && FTime.elapsed() >= DelayMilliseconds) {
        QWidget* const Modal = QApplication::activeModalWidget();
        FDialog =
            new QProgressDialog(FActivity, TranslateText("Cancel"), 0, Steps, Modal ? Modal : FGrid.window());
        FDialog->setWindowTitle(TranslateText("Table"));
        FDialog->setAutoReset(false);
        FDialog->setModal(true);
        FDialog->setMinimumWidth(360);
        FDialog->show();
    }
    if (FDialog) {
        // Its own setValue would handle events too, and not survive the end of its parent.
        FDialog->findChild<QProgressBar*>()->setValue(int(Fraction * Steps));
        QApplication::processEvents();
    }
    if (FInterrupted || (FDialog && (FDialog->wasCanceled() || FDialog->isHidden())))
        throw TCancelled{.ByUser = !FInterrupted};
}
