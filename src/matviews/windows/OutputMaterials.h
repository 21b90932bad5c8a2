#pragma once

#include "matviews/windows/MaterialSetsWindow.h"

// Shows a project's material sets one at a time.
class TfrmOutputMaterials : public TMaterialSetsWindow
{
    Q_OBJECT
public:
    TfrmOutputMaterials(TSvkMaterialList& Materials, TMaterialWindowOptions Options,
                        QWidget* Owner = nullptr);
    ~TfrmOutputMaterials() override;

    TfrmMaterialSelection& Selection() const { return *FMaterialSelectionFrame; }
    TMaterialChoice Choice() const override { return FMaterialSelectionFrame->Choice(); }
    void Choose(const TMaterialChoice& Choice) override { FMaterialSelectionFrame->Choose(Choice); }
    // Prints all sets of the shown set's class side by side; soils in one table per soil model.
    void PrintAll(TPrintJob& Job) const;

private:
    void ClearList() override;
    void RefillList() override;
    void ShowSelectedSet();

    TfrmMaterialSelection* FMaterialSelectionFrame;
};
