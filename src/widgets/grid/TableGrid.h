#pragma once

#include "printing/PrintJob.h"
#include "tablekit/TableManager.h"
#include "widgets/Commands.h"

#include <QAbstractScrollArea>
#include <QTimer>

class QMenu;
class TTablePainter;
struct TTableBlock;
struct TTableLook;

// A cell: a grid column, and a grid row, of which 0 is the header and r shows visible row r - 1.
struct TGridCoord
{
    int Col = -1, Row = -1;
    bool IsValid() const { return Col >= 0 && Row >= 0; }
    bool operator==(const TGridCoord&) const = default;
};

// A block of cells, all edges included.
struct TGridRect
{
    int Left = 0, Top = 1, Right = -1, Bottom = 0;
    bool Contains(TGridCoord Cell) const
    {
        return Cell.Col >= Left && Cell.Col <= Right && Cell.Row >= Top && Cell.Row <= Bottom;
    }
    bool IsSingleCell() const { return Left == Right && Top == Bottom; }
    bool operator==(const TGridRect&) const = default;
};

enum TProgressStage : std::uint8_t { psStarting, psRunning, psEnding };

// Shows a table, and lets the user sort, filter, format, search, copy, export and print it. It keeps nothing
// per row and scrolls by rows, so that tens of millions of them cost no more than ten; QTableView does
// neither.
//
//   TableGrid.cpp          table, geometry, selection, painting
//   TableGridInput.cpp     mouse and keys
//   TableGridMenu.cpp      popup menu
//   TableGridCommands.cpp  sorting, searching, filtering, output
class TTableGrid : public QAbstractScrollArea
{
    Q_OBJECT
public:
    explicit TTableGrid(QWidget* Parent = nullptr);
    ~TTableGrid() override;

    // --- The table
    // Without one, the grid creates a table of its own.
    TTableManager& TableManager();
    // Not owned; either may be destroyed first. Null empties and disables the grid.
    void SetTableManager(TTableManager* Table);
    // After the table was filled: rebuilds the row map and fits the columns.
    void Initialize(bool GrabFocus = false);
    // While the data behind the columns is being replaced, the grid reads no cell: it paints only its header,
    // ignores commands, and ends its dialogs and running operations.
    void SetLoading(bool Loading);
    bool IsLoading() const { return FLoading; }

    // --- Geometry, in pixels of the viewport
    int ColCount() const { return FTable ? FTable->ColumnCount() : 0; }
    // With the header.
    int RowCount() const { return 1 + (FTable ? FTable->RowMap().Count() : 0); }
    int FixedCols() const;
    double ViewFactor() const { return FViewFactor; }
    void SetViewFactor(double Factor);
    // At view factor 1.
    int RowHeight() const { return FRowHeight; }
    void SetRowHeight(int Height);
    // The first grid row below the header.
    int TopRow() const;
    // Rows that fit completely; at least 1.
    int VisibleRowCount() const;
    // Empty for a row that is scrolled away.
    QRect CellRect(TGridCoord Cell) const;
    // Invalid where there is no cell.
    TGridCoord MouseCoord(const QPoint& Point) const;
    // To the header and the rows on screen.
    void FitColumnWidth(int Col);

    // --- Selection
    int Col() const { return FCurrent.Col; }
    int Row() const { return FCurrent.Row; }
    const TGridRect& Selection() const { return FSelection; }
    void SetSelection(const TGridRect& Selection);
    void SelectAll();

    // --- Commands. Long ones show their progress and can be cancelled; failures are shown as messages.
    // Filter and FindValue open their dialogs for the current column and the selection's first.
    void Filter() { ShowFilterDialog(Col()); }
    void FindValue() { FindValueClick(FSelection.Left); }
    void FindNext();
    void CopyToClipboard(bool OnlySelection);
    // Does nothing without a name. Returns whether the file was written.
    bool ExportToFile(bool OnlySelection, const QString& FileName);
    // For RunPrintJob; throws EPrintJob.
    void OutputToPrinter(TPrintJob& Job, const TPrinterPageSetupProcedure& PageSetup);

    // May add to the popup menu of a cell before it opens.
    std::function<void(QMenu& Popup, int Col, int Row)> OnPopupMenu;

    // All columns, and the rows of a page.
    QSize sizeHint() const override;

public Q_SLOTS:
    // A negative row selects the whole column.
    void SelectCell(int Col, int Row);
    void SortByColumn(int ListColumn, bool Ascending);
    void FocusFirstCell();

Q_SIGNALS:
    // For a status bar, while the filter dialog is being filled.
    void Progress(TProgressStage Stage, int PercentDone, const QString& Message);
    // The rows, their order or the columns are different: sorted, filtered, refilled.
    void TableChanged();
    // The cells must not be read any more: they are being replaced.
    void Interrupted();

protected:
    virtual bool CanFilter() const { return true; }
    virtual void ShowFilterDialog(int Col);

    bool event(QEvent* Event) override;
    void paintEvent(QPaintEvent* Event) override;
    void resizeEvent(QResizeEvent* Event) override;
    void scrollContentsBy(int DeltaX, int DeltaY) override;
    void keyPressEvent(QKeyEvent* Event) override;
    void mousePressEvent(QMouseEvent* Event) override;
    void mouseMoveEvent(QMouseEvent* Event) override;
    void mouseReleaseEvent(QMouseEvent* Event) override;
    void mouseDoubleClickEvent(QMouseEvent* Event) override;
    void wheelEvent(QWheelEvent* Event) override;
    void contextMenuEvent(QContextMenuEvent* Event) override;

private:
    enum class TDrag : std::uint8_t { None, Click, Selecting, SelectingRows, Sizing, Moving };

    // --- TableGrid.cpp
    bool IsReady() const { return FTable && !FLoading; }
    // Null when there is none, or while loading.
    TColumn* ColumnAt(int Col) const { return IsReady() ? FTable->GetMappedColumn(Col) : nullptr; }
    int LastRow() const { return RowCount() - 1; }
    int FirstCol() const; // of those that can be selected
    // The shown, selectable column at Col or next to it, preferably in Direction.
    int NearestCol(int Col, int Direction) const;
    int ColWidth(int Col) const;
    int HeaderHeight() const;
    int DataRowHeight() const;
    int FrozenCols() const;
    // The left edge of each column and the end, before scrolling.
    std::vector<int> ColumnEdges() const;
    TGridCoord NearestCell(const QPoint& Point) const;
    TTableLook Look() const;
    void FitColumns(int First, int End, std::initializer_list<int> TopRows, int Rows);
    void FitAllColumns();
    void ApplyColumnSizes();
    void TableDataChanged();
    // Extend keeps the anchor, and selects up to the cell.
    void FocusCell(TGridCoord Cell, bool Extend = false);
    void ScrollTo(TGridCoord Cell);
    void PaintColumns(QPainter& Painter, int First, int End, int ClipLeft, TTablePainter& Cells) const;

    // --- TableGridInput.cpp
    void AddKeyCommands();
    QAction* KeyCommand(const QKeyEvent& Event) const;
    std::optional<TGridCoord> KeyTarget(const QKeyEvent& Event) const;
    int SizedColumnAt(const QPoint& Point) const; // -1 when Point is on no header's right edge
    bool IsOnSortArrow(const QPoint& Point) const;
    void ClickHeader(int Col, bool Extend);
    void SelectRows(int Row, bool Extend);
    void DragTo(const QPoint& Point);
    void MoveSelection(int Rows);

    // --- TableGridMenu.cpp
    void ShowPopupMenu(TGridCoord Cell, const QPoint& ScreenPoint);
    void AddAlignItems(TCommands& Commands, QMenu& Menu, TGridCoord Cell);
    void AddNumberItems(TCommands& Commands, QMenu& Menu, int Col);
    void ApplyFormatterChange(int Col, const std::function<void(TColumnFormatter&)>& Change);

    // --- TableGridCommands.cpp
    // Adds the column as the primary key; without a direction as a click on its arrow does.
    void Sort(const TColumn& Column, std::optional<bool> Ascending = {});
    // Goes to the row that Find returns (a visible one, or -1), in grid column Col.
    void GoToFound(int Col, const std::function<int(const TTableProgress&)>& Find);
    // Both search Column, and go to the row in grid column Col.
    void ShowSearchDialog(TColumn& Column, int Col);
    void GoToExtreme(const TColumn& Column, int Col, bool Maximum);
    void FindValueClick(int Col);
    // False when it did not finish; the grid may be gone then.
    bool InitializeFilter(TColumnFilter& Filter);
    TTableBlock Block(bool OnlySelection) const;
    void DumpTable();

    std::unique_ptr<TTableManager> FOwnTable;
    TTableManager* FTable = nullptr;
    std::vector<TEventLink> FTableEvents;
    TColumn* FLastSearchColumn = nullptr;
    bool FLoading = false;
    bool FFitPending = false; // initialized while loading, when no cell could be measured
    double FViewFactor = 1;
    int FRowHeight;

    TGridCoord FCurrent{0, 0}, FAnchor{0, 0};
    TGridRect FSelection{0, 0, 0, 0}, FAllCells; // all there were when the table changed last

    TDrag FDrag = TDrag::None;
    QPoint FMouseDownPoint, FMousePoint;
    int FDraggedCol = -1, FDraggedWidth = 0;
    QTimer FAutoScroll;
    int FWheelAngle = 0, FWheelScroll = 0; // left over: too little to move the selection, and the view

    TCommands FCommands{*this};
    std::vector<QAction*> FKeyCommands;
};
