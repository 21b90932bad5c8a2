#pragma once

#include "storage/quantities/SharedEnums.h"

#include <QDialog>

class QListWidget;

// Asks which of several types of structure is meant. exec returns Rejected, Accepted ("Select") or View.
class TSelectStructureForm : public QDialog
{
    Q_OBJECT
public:
    static constexpr int View = QDialog::Accepted + 1;

    TSelectStructureForm(QWidget* Owner, const TStructureTypeSet& Types);

    // fsNone when there is none.
    TStructureType GetSelectedStructure() const;

protected:
    void hideEvent(QHideEvent* Event) override;

private:
    QListWidget* FStructures;
};
