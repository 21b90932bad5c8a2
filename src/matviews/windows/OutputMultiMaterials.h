#pragma once

#include "matviews/MaterialGroups.h"
#include "matviews/windows/MaterialSetsWindow.h"

class QListWidget;

// Shows all sets of one structural type or soil model side by side.
class TfrmOutputMultiMaterials : public TMaterialSetsWindow
{
    Q_OBJECT
public:
    TfrmOutputMultiMaterials(TSvkMaterialList& Materials, TMaterialWindowOptions Options,
                             QWidget* Owner = nullptr);
    ~TfrmOutputMultiMaterials() override;

    TMaterialChoice Choice() const override { return {.SetType = FChosenGroup}; }
    void Choose(const TMaterialChoice& Choice) override;

private:
    void ClearList() override;
    void RefillList() override;
    void ShowGroup(int Row);

    QListWidget* FMaterialTypes;
    TMaterialsGroupList FMaterialGroups; // in the order of the list box
    QString FChosenGroup;
};
