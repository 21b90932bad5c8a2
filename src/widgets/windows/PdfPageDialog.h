#pragma once

#include <QDialog>
#include <QPageLayout>

class QComboBox;
class QDoubleSpinBox;

// Asks for the paper of PDF files.
class TPdfPageDialog : public QDialog
{
public:
    TPdfPageDialog(const QPageLayout& Page, QWidget* Parent);

    QPageLayout Page() const;

private:
    QPageLayout FPage;
    QComboBox *FPaper, *FOrientation;
    std::array<QDoubleSpinBox*, 4> FMargins; // left, top, right, bottom
};
