#pragma once

#include "model/CalculatedResults.h"
#include "widgets/PlacedDialog.h"

class QListWidget;
class TProjectManager;

// The modal dialog "Calculation results": the user's formulas of one project, and the global ones. Changes
// take effect at once, so afterwards the caller rebuilds its menus and its plot.
class TCalculationResultsForm : public TPlacedDialog
{
    Q_OBJECT
public:
    TCalculationResultsForm(QWidget* Owner, TProjectManager& ProjectManager);
    // Saves the global list.
    void done(int Result) override;

private:
    struct TList
    {
        TCalculatedResults& Formulas;
        QListWidget* Box = nullptr;
    };

    QWidget* MakeListGroup(TList& List, const QString& Title, const QString& Name);
    void New(TList& List);
    void Edit(TList& List);
    // Row may be the first one behind the list. Says when the formula is wrong.
    void Put(const TCalculatedResult& Formula, TList& List, int Row);
    void Copy(const TList& From, TList& To);
    void HandleChange(const TList& List);
    static void Refill(const TList& List);

    TProjectManager& FProjectManager;
    TCalculatedResults FGlobalFormulas; // read for each dialog: another program may have changed the file
    TList FProject, FGlobal;
    bool FIsGlobalChanged = false;
};
