#pragma once

#include "model/CalculatedResults.h"
#include "widgets/PlacedDialog.h"

class QComboBox;
class QLineEdit;
class QTreeWidget;
class TProjectManager;

// The modal dialog "Calculation result", which edits one formula. Only OK changes CalculatedResult. Its
// variables may be other formulas of its list.
class TCalculationResultForm : public TPlacedDialog
{
    Q_OBJECT
public:
    TCalculationResultForm(QWidget* Owner, TCalculatedResult& CalculatedResult,
                           const TCalculatedResults& Formulas, const TProjectManager& ProjectManager);
    void accept() override;

private:
    QLayout* MakeVariableControls();
    void AddVariable();
    void DeleteVariable();
    void FillValues();
    // With the value 1 for every variable.
    void TestFormula();

    TCalculatedResult& FCalculatedResult;
    const TCalculatedResults& FFormulas;
    const TProjectManager& FProjectManager;
    std::vector<TExtendedContourType> FVariables, FOffers;
    QLineEdit *FDescription, *FFormula;
    QComboBox* FUnits;
    QTreeWidget *FQuantities, *FValues;
};
