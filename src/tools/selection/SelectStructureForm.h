#pragma once

#include "storage/quantities/SharedEnums.h"
#include "widgets/PlacedDialog.h"

class QListWidget;

// Asks which of several types of structure is meant. exec returns Rejected, Accepted ("Select") or View.
class TSelectStructureForm : public TPlacedDialog
{
    Q_OBJECT
public:
    static constexpr int View = QDialog::Accepted + 1;

    TSelectStructureForm(QWidget* Owner, const TStructureTypeSet& Types);

    // fsNone when there is none.
    TStructureType GetSelectedStructure() const;

private:
    QListWidget* FStructures;
};
