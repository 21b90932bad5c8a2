#pragma once

#include <QDialog>
#include <QImage>

class QLabel;

// Shows a page in a scroll area. Call SetDimensions, paint on Image(), then show the window.
class TFrmPrinterPreview : public QDialog
{
    Q_OBJECT
public:
    explicit TFrmPrinterPreview(QWidget* Parent = nullptr);

    // Starts a blank page of this size in pixels.
    void SetDimensions(int Width, int Height);
    QImage& Image() { return FImage; }

protected:
    void showEvent(QShowEvent* Event) override;

private:
    QImage FImage;
    QLabel* FPage;
};
