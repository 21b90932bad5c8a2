#pragma once

#include "widgets/FormPosition.h"
#include "widgets/TranslateComponent.h"

#include <QDialog>

// A dialog that opens where the user last left it. Subclasses need Q_OBJECT: the position is stored under the
// class name.
class TPlacedDialog : public QDialog
{
public:
    using QDialog::QDialog;

protected:
    // The last call of a subclass's constructor.
    void FinishConstruction()
    {
        TranslateComponentTexts(*this);
        adjustSize();
        RestoreFormPosition(*this);
    }
    void hideEvent(QHideEvent* Event) override
    {
        SaveFormPosition(*this);
        QDialog::hideEvent(Event);
    }
};
