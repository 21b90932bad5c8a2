#pragma once

#include "core/MulticastEvent.h"
#include "tableviews/ProjectTables.h"
#include "widgets/grid/TableGrid.h"
#include "windows/MDIViewBase.h"
#include "windows/ViewHost.h"

class QLabel;
class QProgressBar;
class QStatusBar;
class TResultMenus;
class TTableDataBase;
class TTableDataStructures;
struct TTableBuildProgress;

// The window of a results table: a grid, a status bar, and menus that switch it to other results.
class TFrmResultTable : public TFrmMDIViewBase
{
public:
    TFrmResultTable(TViewHost& Host, std::unique_ptr<TTableDataBase> Document);

    TTableDataBase& Document() const;
    TTableGrid& TableGrid() const { return *FTableGrid; }
    // Builds the table from the document's settings. False if the user stopped the reading, which leaves the
    // former table. Without enough memory it says so, closes the window and returns false.
    bool InitializeTable();

    void Initialize() override { FCanShowForm = InitializeTable(); }
    bool CanShowForm() const override { return FCanShowForm; }
    std::vector<TPlacedMenu> Menus() const override;
    void SetCovered(bool IsCovered) override;
    void PrepareLoadingData() override { FTableGrid->SetLoading(true); }
    void ReInitializeDisplay() override;
    void UnitsChanged(const TUnitConverter&, const TUnitConverter&) override { ReInitializeDisplay(); }
    void PrepareClosing() override;
    // The printer gets all visible rows; the clipboard and an exported file get the selected cells.
    bool CanPrintDisplay(TCopyDestination Destination) const override;
    TViewPrintOptions PrintOptions() const override;
    void PrintDisplay(TCopyDestination Destination, const TPrintRecord& PrintRecord) override;

protected:
    TCommands FCommands{*this};
    QMenu* FViewMenu;

private:
    // --- ResultTableWindow.cpp
    QStatusBar* CreateStatusBar();
    bool Fill(const std::function<bool(const TTableBuildProgress&)>& Build);
    void FillWhenSeen();
    void UpdateCaption();
    void UpdateLoading();
    void TableProgress(TProgressStage Stage, int PercentDone, const QString& Message);
    QString AskExportFileName();

    // --- ResultTableMenus.cpp
    void CreateViewMenu();
    void CreateToolMenu();
    void BuildMenus();
    void GridPopupMenu(QMenu& Popup, int Col, int Row);

    TTableGrid* FTableGrid;
    QProgressBar* FProgressBar = nullptr;
    QLabel* FStage = nullptr;
    QWidget* FFurtherMenus; // never shown: its actions are the menus after "View"
    TResultMenus* FResultMenus;
    TProjectTables FModelTables{*this, ProjectManager(), Host().ViewFactory()};
    std::vector<TEventLink> FLinks;
    bool FIsOutdated = true; // the columns are not those of the loaded step, or of other settings
    bool FIsCovered = false;
    bool FCanShowForm = true;
};

// The same for structures, whose disabled elements the user can leave out.
class TFrmTableStructures : public TFrmResultTable
{
public:
    TFrmTableStructures(TViewHost& Host, std::unique_ptr<TTableDataStructures> Document);
};
