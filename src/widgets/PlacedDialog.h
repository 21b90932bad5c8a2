#pragma once

#include <QDialog>

class QBoxLayout;

// A dialog that opens where the user last left it. Subclasses need Q_OBJECT: the position is stored under the
// class name.
class TPlacedDialog : public QDialog
{
public:
    using QDialog::QDialog;

protected:
    // Appends OK, as the default button, and Cancel to a row that is already part of the dialog.
    void AddOkAndCancel(QBoxLayout& Row);
    // The last call of a subclass's constructor. SetStartSize may come before it.
    void FinishConstruction();
    void hideEvent(QHideEvent* Event) override;
};
