#pragma once

#include "model/CalculatedResults.h"
#include "widgets/PlacedDialog.h"

class QComboBox;
class QLineEdit;
class QTreeWidget;
class TProjectManager;

// The modal dialog "Calculation result", which edits one formula. Only OK changes CalculatedResult.
class TCalculationResultForm : public TPlacedDialog
{
    Q_OBJECT
public:
    TCalculationResultForm(QWidget* Owner, TCalculatedResult& CalculatedResult,
                           const TProjectManager& ProjectManager);
    void accept() override;

private:
    QLayout* MakeVariableControls();
    void AddVariable();
    void DeleteVariable();
    void FillValues();
    // With the value 1 for every variable.
    void TestFormula();

    TCalculatedResult& FCalculatedResult;
    const TProjectManager& FProjectManager;
    std::vector<TExtendedContourType> FVariables;
    QLineEdit *FDescription, *FFormula;
    QComboBox* FUnits;
    QTreeWidget *FQuantities, *FValues;
};
