#pragma once

#include "core/MulticastEvent.h"
#include "printing/PrintContext.h"
#include "tables/model/TabelDataModel.h"
#include "widgets/Commands.h"
#include "widgets/print/PrintCopyDialog.h"

#include <QDialog>

class QLabel;
class QTabWidget;
class TInformationTitle;
class TTableGrid;

// The modeless window of a table document: one grid, or a tab for each table that has rows. It closes with
// Owner and with the document's project, and deletes itself when it is closed:
//
//   (new TFrmModelTable(this, std::make_unique<TTableDataLoads>(Project)))->show();
class TFrmModelTable : public QDialog
{
    Q_OBJECT
public:
    // Initializes the document, if the caller has not.
    TFrmModelTable(QWidget* Owner, std::unique_ptr<TTabelDataModel> TabelDataModel);
    ~TFrmModelTable() override;

    // Shows a newer document of the same kind, with one table.
    void Replace(std::unique_ptr<TTabelDataModel> TabelDataModel);
    // Null for a document without tables.
    TTableGrid* CurrentGrid() const;

private:
    void InitializeDocument();
    QWidget* CreateGrids();
    TTableGrid* CreateGrid(int Index);
    QLayout* CreateButtons();
    // While a filter hides rows of the current table.
    void ShowRowCount();
    void Print(TPrintRange Range);
    void ProjectClosing();

    std::unique_ptr<TTabelDataModel> FTabelDataModel; // null once the project has closed
    QLabel* FRowCount;
    TPrintContext FPrintContext; // its frame names the step that the tables were filled in
    TInformationTitle* FTitle = nullptr;
    std::vector<TTableGrid*> FTableGridList;
    QTabWidget* FPages = nullptr; // only for several tables
    TCommands FCommands{*this};
    TEventLink FProjectClosing;
};
