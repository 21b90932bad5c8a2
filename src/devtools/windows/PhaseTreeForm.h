#pragma once

#include "widgets/PlacedDialog.h"

class TPhaseDataList;

// The phases of a project, each below the phase that it starts from. A phase that starts from a missing one
// is left out; a cycle is shown from its first phase on.
class TPhaseTreeForm : public TPlacedDialog
{
    Q_OBJECT
public:
    TPhaseTreeForm(QWidget* Owner, const TPhaseDataList& Phases);

    QSize sizeHint() const override { return {620, 400}; }
};
