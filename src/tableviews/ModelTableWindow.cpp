/*
 * Shows a table document in a window with one grid or with tabs, and copies and prints from it.
 * The document must be initialized before the grids are made, and the grids must exist before the
 * buttons and commands, which depend on them. The document owns the tables that the grids show, so
 * it is released while the grids still exist. When the project closes, the document goes at once,
 * and code that can run after that has to expect null.
 */
#include "tableviews/ModelTableWindow.h"

#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"
#include "widgets/FormPosition.h"
#include "widgets/ModalDialog.h"
#include "widgets/PushButtons.h"
#include "widgets/grid/TableGrid.h"
#include "widgets/print/Printing.h"
#include "widgets/print/TablePrintDialog.h"
#include "windows/InformationTitle.h"

#include <QLabel>
#include <QTabWidget>

// In the initializers FTabelDataModel is the member, as the parameter has been moved from. It must
// therefore stay declared before FProjectClosing.
TFrmModelTable::TFrmModelTable(QWidget* Owner, std::unique_ptr<TTabelDataModel> TabelDataModel)
    : QDialog(Owner), FTabelDataModel(std::move(TabelDataModel)), FRowCount(new QLabel(this)),
      FProjectClosing(FTabelDataModel->ProjectManager().OnClosing.AddHandler([this] { ProjectClosing(); }))
{
    FRowCount->setObjectName("lblRowCount");
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowFlag(Qt::WindowMaximizeButtonHint);
    InitializeDocument();

    auto* Layout = new QVBoxLayout(this);
    // The grids come before the buttons: "Print all" is added only if CreateGrids() has made tabs.
    Layout->addWidget(CreateGrids());
    Layout->addLayout(CreateButtons());
    FCommands.Update();
    if (TTableGrid* Grid = CurrentGrid())
        Grid->setFocus();

    // The start size comes first, so that a remembered place can replace it.
    SetStartSize(*this, 70, 14);
    RestoreFormPlace(*this);
}

TFrmModelTable::~TFrmModelTable()
{
    // Releasing the document in the body keeps the other members alive meanwhile. reset() clears
    // the pointer before it deletes, so a ShowRowCount() that the grids set off finds null.
    SaveFormPosition(*this);
    FTabelDataModel.reset(); // its tables tell the grids that they go
}

void TFrmModelTable::InitializeDocument()
{
    FTabelDataModel->Initialize();
    FPrintContext.PlotFrame = FTabelDataModel->ProjectManager().PrintContext().PlotFrame;
    const QString Title = FTabelDataModel->GetDescription();
    // The new title is complete before the former one is deleted. On the first call there is none,
    // and deleting null does nothing.
    delete std::exchange(FTitle,
                         new TInformationTitle(*this, FTabelDataModel->ProjectManager(),
                                               Title.isEmpty() ? TranslateText("Model information") : Title,
                                               FTabelDataModel->ShowsAllPhases()
                                                   ? TInformationTitle::TSubject::AllPhases
                                                   : TInformationTitle::TSubject::LoadedStep));
}

void TFrmModelTable::Replace(std::unique_ptr<TTabelDataModel> TabelDataModel)
{
    // Former keeps the old document alive to the end of the function, so the grid has a valid
    // table until it is given the new one.
    const auto Former = std::exchange(FTabelDataModel, std::move(TabelDataModel));
    InitializeDocument();
    CurrentGrid()->SetTableManager(&FTabelDataModel->TableManager(0));
}

QWidget* TFrmModelTable::CreateGrids()
{
    if (FTabelDataModel->NrTabels() == 1)
        return CreateGrid(0);

    FPages = new QTabWidget;
    FPages->setObjectName("MainPageControl");
    // If no table has rows, every table gets a tab, so that the window is not blank. Row counts of
    // 0, 4 and 0 give one tab; 0, 0 and 0 give three.
    const bool HasData = FTabelDataModel->HasData();
    // A single & in a tab's text marks a shortcut key, so "Sand & clay" has to be passed as "Sand
    // && clay".
    for (int Index = 0; Index < FTabelDataModel->NrTabels(); ++Index)
        if (!HasData || FTabelDataModel->HasData(Index))
            FPages->addTab(CreateGrid(Index),
                           QString(FTabelDataModel->TableManager(Index).Caption).replace('&', "&&"));
    // Connected after the loop, because adding the first tab already changes the current one.
    connect(FPages, &QTabWidget::currentChanged, this, &TFrmModelTable::ShowRowCount);
    return FPages;
}

TTableGrid* TFrmModelTable::CreateGrid(int Index)
{
    auto* Grid = new TTableGrid(this);
    Grid->SetTableManager(&FTabelDataModel->TableManager(Index));
    Grid->Initialize();
    connect(Grid, &TTableGrid::TableChanged, this, &TFrmModelTable::ShowRowCount);
    return FTableGridList.emplace_back(Grid);
}

void TFrmModelTable::ShowRowCount()
{
    TTableGrid* Grid = FTabelDataModel ? CurrentGrid() : nullptr;
    FRowCount->setText(Grid ? Grid->TableManager().HiddenRowsText() : QString());
}

QLayout* TFrmModelTable::CreateButtons()
{
    const auto HasGrid = [this] { return CurrentGrid() != nullptr; };
    // Run uses CurrentGrid() without a test, which relies on IsEnabled being false when there is
    // no grid.
    QAction* Copy = FCommands.AddKey(
        {.Name = "keyCopy", .Shortcuts = {QKeySequence::Copy}, .IsEnabled = HasGrid, .Run = [this] {
             CurrentGrid()->CopyToClipboard(true);
         }});
    FCommands.AddKey(
        {.Name = "keySelectAll", .Shortcuts = {QKeySequence::SelectAll}, .IsEnabled = HasGrid, .Run = [this] {
             CurrentGrid()->SelectAll();
         }});

    auto* Buttons = new QHBoxLayout;
    Buttons->addWidget(FRowCount);
    Buttons->addStretch();
    const auto Add = [&](const char* Name, const QString& Text, std::function<void()> Run) {
        // In a dialog, Enter would otherwise press one of these buttons while the user works in a
        // grid.
        AddPushButton(*Buttons, Name, Text, std::move(Run))->setAutoDefault(false);
    };
    // Going through the action makes the button do nothing while the action is disabled.
    Add("btnCopy", TranslateText("&Copy"), [Copy] { Copy->trigger(); });
    Add("btnPrint", TranslateText("&Print"), [this] { Print(prActiveWindow); });
    if (FPages)
        Add("btnPrintAll", TranslateText("P&rint all"), [this] { Print(prAllWindows); });
    Add("btnClose", TranslateText("Close"), [this] { accept(); });
    return Buttons;
}

TTableGrid* TFrmModelTable::CurrentGrid() const
{
    // The list runs parallel to the tabs, not to the tables of the document. If table 0 was
    // skipped, index 0 is the grid of table 1.
    return FTableGridList.empty() ? nullptr : FTableGridList[FPages ? FPages->currentIndex() : 0];
}

void TFrmModelTable::Print(TPrintRange Range)
{
    if (!CurrentGrid())
        return;
    const QString Description = FTabelDataModel->ProjectManager().PrintContext().Description;
    // The dialog gets a range only if there are several grids to choose from.
    const auto Choice = AskTablePrintOptions(*this, Description,
                                             FTableGridList.size() > 1 ? std::optional(Range) : std::nullopt);
    if (!Choice)
        return;
    const std::vector Grids = Choice->Range == prAllWindows ? FTableGridList : std::vector{CurrentGrid()};
    const QString Title = FTabelDataModel->GetDescription();
    // The table's own caption comes first: it must not be cut.
    const auto NameOf = [&](TTableGrid& Grid) {
        return FPages ? Grid.TableManager().Caption + ", " + Title : Title;
    };
    RunPrintJob(this, Grids.size() == 1 ? NameOf(*Grids[0]) : Title, [&](TPrintJob& Job) {
        for (TTableGrid* Grid : Grids) {
            // A fresh copy for each grid, so that the text put in front of one name does not end
            // up in the next.
            TTablePageOptions Page = Choice->Page;
            Page.Project = FTitle->ProjectCaption();
            Page.Output = NameOf(*Grid);
            if (const QString Rows = Grid->TableManager().HiddenRowsText(); !Rows.isEmpty())
                Page.Output.prepend(Rows + ", "); // a long name is cut
            Page.ShowStep = FTabelDataModel->ShowsStep();
            Grid->OutputToPrinter(Job, FPrintContext.TablePageSetup(Page));
        }
    });
}

void TFrmModelTable::ProjectClosing()
{
    CloseWithDialogs(*this);
    // Closing deletes the window later, from the event loop, so the document cannot wait for the
    // destructor.
    FTabelDataModel.reset(); // the grids let go of their tables and end their operations
}
