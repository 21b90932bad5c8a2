#pragma once

#include "core/MulticastEvent.h"
#include "materials/MaterialList.h"
#include "matviews/windows/MaterialSelection.h"
#include "printing/PrintJob.h"
#include "widgets/Commands.h"

#include <QDialog>
#include <QTimer>

class QHBoxLayout;
class QSplitter;
class QStatusBar;
class TMaterialPropertyControls;
class TMaterialView;
class TUnitsSelector;
struct TMaterialColumnsDefinition;

struct TMaterialWindowOptions
{
    TUnitConverter ProjectUnits{}; // the window starts with these
    TPrinterPageSetupProcedure PageSetup{};
    std::function<QString()> ProjectName{}, PhaseName{}; // whose materials they are now
    TMulticastEvent<>* OnRenamed = nullptr;              // after which these may return others
};

// What both "Material sets" windows share: a list on the left, the chosen sets read-only beside it, and the
// buttons. Each window has its own display units. It follows the material list, which a change of phase reads
// again, closes when the list is destroyed, and deletes itself when closed.
class TMaterialSetsWindow : public QDialog
{
    Q_OBJECT
public:
    ~TMaterialSetsWindow() override;

    // Null while nothing is chosen.
    TMaterialView* MaterialView() const { return FMaterialView.get(); }
    TMaterialPropertyControls& PropertyControls() const { return *FPropertyControls; }
    TUnitsSelector& UnitsSelector() const { return *FUnitsSelector; }

    // What is chosen in its list, for a window of the same kind.
    virtual TMaterialChoice Choice() const = 0;
    virtual void Choose(const TMaterialChoice& Choice) = 0;

    // The shown sets as tab-separated text.
    QString Text() const;
    // Adds the shown sets to the job.
    void Print(TPrintJob& Job) const;

    void done(int Result) override;

protected:
    TMaterialSetsWindow(TSvkMaterialList& Materials, TMaterialWindowOptions Options,
                        const TMaterialColumnsDefinition& Columns, QWidget* Owner);

    // The last step of a subclass's constructor.
    void SetMaterialList(QWidget* List, int Width);
    // Adds a button that prints, after "Print".
    void AddPrintCommand(const QString& Name, const QString& Text, std::function<void(TPrintJob&)> Print);

    TSvkMaterialListFilter ShownSets() const;
    void ShowSets(const TSvkMaterialListFilter& Sets);
    void PrintSets(TPrintJob& Job, const TSvkMaterialListFilter& Sets,
                   const TMaterialColumnsDefinition& Columns) const;

    // Lets go of every set without reading it; they may be destroyed already.
    virtual void ClearList() = 0;
    virtual void RefillList() = 0;

    TSvkMaterialList& FProjectMaterials;

private:
    void CreateButtons();
    void AddButton(const TCommand& Command, int Place = -1);
    void UpdateCaption();
    void UnitsChanged();
    void MaterialsChanged();
    void Refill();

    const TMaterialWindowOptions FOptions;
    const TMaterialColumnsDefinition& FColumns; // for printing and copying
    TUnitConverter FPresentationUnitConverter;
    TCommands FCommands{*this};
    QSplitter* FSplitter;
    QWidget* FViewPanel;
    TMaterialPropertyControls* FPropertyControls;
    std::unique_ptr<TMaterialView> FMaterialView;
    QHBoxLayout* FButtons;
    QStatusBar* FStatusBar;
    TUnitsSelector* FUnitsSelector;
    TObserver FMaterialsObserver;
    QTimer FRefillTimer;
    QString FPage; // that the user has chosen, of any set
    QPoint FScrollBeforeRefill;
    TEventLink FRenamed;
};
