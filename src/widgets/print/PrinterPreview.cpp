/*
 * Holds a page as a white image in memory for the caller to paint on, and shows it at full size in
 * a scroll area when the dialog opens.
 */
#include "widgets/print/PrinterPreview.h"

#include "core/text/Translate.h"

#include <QDialogButtonBox>
#include <QLabel>
#include <QScrollArea>
#include <QVBoxLayout>

TFrmPrinterPreview::TFrmPrinterPreview(QWidget* Parent) : QDialog(Parent), FPage(new QLabel)
{
    setWindowTitle(TranslateText("FrmPrinterPreview"));
    auto* Area = new QScrollArea;
    Area->setBackgroundRole(QPalette::Dark);
    Area->setAlignment(Qt::AlignCenter);
    Area->setWidget(FPage);
    auto* Buttons = new QDialogButtonBox(QDialogButtonBox::Ok);
    connect(Buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);

    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(Area);
    Layout->addWidget(Buttons);
    resize(720, 640);
}

void TFrmPrinterPreview::SetDimensions(int Width, int Height)
{
    FImage = QImage(Width, Height, QImage::Format_RGB32);
    FImage.fill(Qt::white);
    FPage->resize(FImage.size());
}

void TFrmPrinterPreview::showEvent(QShowEvent* Event)
{
    // The label gets its own copy of the image here, so what is painted while the dialog is open
    // does not appear until the next show.
    FPage->setPixmap(QPixmap::fromImage(FImage));
    QDialog::showEvent(Event);
}
