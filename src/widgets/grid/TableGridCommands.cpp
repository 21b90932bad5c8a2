#include "widgets/grid/TableGrid.h"

#include "core/text/Translate.h"
#include "tablekit/TableText.h"
#include "tablekit/filters/ColumnFilters.h"
#include "tablekit/paint/TablePrinter.h"
#include "widgets/Clipboard.h"
#include "widgets/MessageBoxes.h"
#include "widgets/WaitCursor.h"
#include "widgets/grid/FilterForm.h"
#include "widgets/grid/GridProgress.h"
#include "widgets/grid/TableSearchForm.h"
#include "widgets/print/Printing.h"

#include <QFileInfo>

namespace {

// The clipboard holds the text several times over, and so does whoever pastes it.
constexpr std::int64_t LargestClipboardText = 200'000'000;

// Tells the user why Work did not finish, unless they cancelled it. After false the grid may be gone.
bool RunWithProgress(TTableGrid& Grid, const QString& Activity,
                     const std::function<void(const TTableProgress&)>& Work)
{
    QString Failure;
    try {
        const TWaitCursor Cursor;
        TGridProgress Progress(Grid, Activity);
        Work(Progress.Callback());
        return true;
    } catch (const TGridProgress::TCancelled& Cancelled) {
        if (Cancelled.ByUser)
            return false;
        Failure = TranslateText("The operation was stopped, because the contents of the table changed.");
    } catch (const std::bad_alloc&) {
        Failure = TranslateText("Not enough memory for this operation on the table.");
    } catch (const ESvkException& Error) {
        Failure = Error.Message();
    }
    ShowErrorMessage(Failure, TranslateText("Error"));
    return false;
}

// The dialog ends when the table's contents go. It is on the stack, so it must not go with the grid.
void EndOnInterruption(QDialog& Dialog, TTableGrid& Grid)
{
    QObject::connect(&Grid, &TTableGrid::Interrupted, &Dialog, [&Dialog] {
        Dialog.reject();
        Dialog.setParent(nullptr, Dialog.windowFlags());
    });
}

} // namespace

// --- Sorting

void TTableGrid::Sort(const TColumn& Column, std::optional<bool> Ascending)
{
    if (Column.ColumnUserInterface.IsAlwaysSorted)
        return;
    RunWithProgress(*this, TranslateText("Sorting..."), [&](const TTableProgress& Progress) {
        // The arrows show the old keys until the rows are in the new order.
        TColumnSortRecList Keys = FTable->ColumnSortRecList;
        FTable->AddSortColumn(Column);
        std::swap(Keys, FTable->ColumnSortRecList);
        Keys.back().Ascending = Ascending.value_or(Keys.back().Ascending);
        FTable->SortBy(std::move(Keys), Progress);
    });
}

void TTableGrid::SortByColumn(int ListColumn, bool Ascending)
{
    if (IsReady() && ListColumn >= 0 && ListColumn < ColCount())
        Sort(*FTable->ColumnList()[ListColumn], Ascending);
}

// --- Searching

void TTableGrid::GoToFound(int Col, const std::function<int(const TTableProgress&)>& Find)
{
    int Found = -1;
    RunWithProgress(*this, TranslateText("Searching..."),
                    [&](const TTableProgress& Progress) { Found = Find(Progress); });
    if (Found < 0)
        return;
    if (Found + 1 == Row())
        return ScrollTo(FCurrent); // a block of cells may have been scrolled out of view
    if (Col >= FirstCol())
        return FocusCell({Col, Found + 1});
    FocusCell({0, Found + 1});
    SetSelection({0, Row(), ColCount(), Row()});
}

void TTableGrid::GoToExtreme(const TColumn& Column, int Col, bool Maximum)
{
    GoToFound(Col, [&](const TTableProgress& Progress) {
        const TRowMap& Rows = FTable->RowMap();
        return Rows.IndexOf(Maximum ? Column.GetIndexOfMaximum(Rows, Progress)
                                    : Column.GetIndexOfMinimum(Rows, Progress));
    });
}

void TTableGrid::ShowSearchDialog(TColumn& Column, int Col)
{
    TTableSearchForm Form(this);
    Form.SetCaptionText(Column.SearchData.Caption);
    Form.SetLabeltText(Column.SearchData.SearchText);
    Form.SetSearchString(Column.SearchData.SearchString);
    Form.SetOnlyNumbers(Column.SearchData.SearchDataType != sdtString);
    EndOnInterruption(Form, *this);
    const int Answer = Form.exec();
    const QString Text = Form.SearchString();
    if (Answer == TTableSearchForm::MinValue || Answer == TTableSearchForm::MaxValue)
        return GoToExtreme(Column, Col, Answer == TTableSearchForm::MaxValue);
    if (Answer != QDialog::Accepted || Text.isEmpty())
        return;
    FLastSearchColumn = &Column;
    GoToFound(Col, [&](const TTableProgress& Progress) {
        const int Found = Column.SearchFor(-1, Text, FTable->RowMap(), Progress);
        if (Found >= 0)
            Column.SearchData.SearchString = Text;
        return Found;
    });
}

void TTableGrid::FindValueClick(int Col)
{
    if (TColumn* Column = ColumnAt(Col))
        ShowSearchDialog(*Column, Col);
}

void TTableGrid::FindNext()
{
    if (!FLastSearchColumn || !IsReady())
        return;
    const int Col = FTable->GridColumnOf(FLastSearchColumn);
    const QString Text = FLastSearchColumn->SearchData.SearchString;
    if (Text.isEmpty())
        return FindValueClick(Col);
    GoToFound(Col, [&](const TTableProgress& Progress) {
        return FLastSearchColumn->SearchFor(Row() - 1, Text, FTable->RowMap(), Progress);
    });
}

// --- Filtering

bool TTableGrid::InitializeFilter(TColumnFilter& Filter)
{
    const QString Activity = TranslateText("Filling filter...");
    const QPointer Grid = this;
    Q_EMIT Progress(psStarting, 0, Activity);
    const bool Finished = RunWithProgress(
        *this, Activity, [&](const TTableProgress& Report) { Filter.Initialize(FTable->RowMap(), Report); });
    if (Grid)
        Q_EMIT Progress(psEnding, 0, {});
    return Finished;
}

void TTableGrid::ShowFilterDialog(int Col)
{
    if (!ColumnAt(Col))
        return;
    TFilterList Filters;
    std::vector<TColumnFilter*> ByTab;
    const TColumnFilter* Applied = nullptr;
    int ActiveIndex = 0;
    for (int Index = 0; Index < ColCount(); ++Index) {
        std::unique_ptr<TColumnFilter> Filter = MakeColumnFilter(*ColumnAt(Index));
        if (!Filter)
            continue;
        if (Index == Col)
            ActiveIndex = int(Filters.size());
        ByTab.push_back(Filter.get());
        Filters.emplace_back(std::move(Filter), [&](const TColumnFilter& Chosen) { Applied = &Chosen; });
        // Cancelled, the tab works without its extremes.
        Filters.back().OnPrepare = [this, Filter = ByTab.back()] { InitializeFilter(*Filter); };
    }
    if (Filters.empty() || !InitializeFilter(*ByTab[ActiveIndex]))
        return;
    Filters[ActiveIndex].OnPrepare = nullptr;

    TFilterForm Form(this);
    Form.SetFilters(std::move(Filters));
    Form.SetActiveIndex(ActiveIndex);
    Form.SetOnShowAll([&] {
        FTable->ShowAllRows();
        FTable->Resort();
    });
    EndOnInterruption(Form, *this);
    Form.exec();
    if (Applied)
        RunWithProgress(*this, TranslateText("Filtering..."),
                        [&](const TTableProgress& Report) { FTable->ApplyColumnFilter(*Applied, Report); });
}

// --- Output

TTableBlock TTableGrid::Block(bool OnlySelection) const
{
    // Of a table without rows nothing can be selected; its whole header is written.
    if (!OnlySelection || LastRow() == 0)
        return {};
    return {FSelection.Left, FSelection.Right, FSelection.Top - 1, FSelection.Bottom - 1};
}

void TTableGrid::CopyToClipboard(bool OnlySelection)
{
    if (!IsReady())
        return;
    if (EstimateTableText(*FTable, Block(OnlySelection)) > LargestClipboardText)
        return ShowWarningMessage(
            TranslateText(
                "These cells are too many for the clipboard. Select fewer, or export them to a file."),
            TranslateText("Copy"));
    QString Copy;
    const bool IsComplete =
        RunWithProgress(*this, TranslateText("Copying..."), [&](const TTableProgress& Progress) {
            std::string Text;
            WriteTableText(*FTable, {.Block = Block(OnlySelection), .Progress = Progress},
                           [&](std::string_view Piece) { Text += Piece; });
            Copy = QString::fromStdString(Text);
        });
    if (IsComplete)
        PutOnClipboard(Copy);
}

bool TTableGrid::ExportToFile(bool OnlySelection, const QString& FileName)
{
    return IsReady() && !FileName.isEmpty() &&
           RunWithProgress(*this, TranslateText("Exporting..."), [&](const TTableProgress& Progress) {
               ExportTableText(*FTable, FileName, {.Block = Block(OnlySelection), .Progress = Progress});
           });
}

void TTableGrid::DumpTable()
{
    if (FTable->ProjectFileName.isEmpty())
        return;
    const QFileInfo Project(FTable->ProjectFileName);
    RunWithProgress(*this, TranslateText("Exporting..."), [&](const TTableProgress& Progress) {
        SaveTableText(*FTable, Project.path() + "/" + Project.completeBaseName() + ".$ss",
                      {.Progress = Progress});
    });
}

void TTableGrid::OutputToPrinter(TPrintJob& Job, const TPrinterPageSetupProcedure& PageSetup)
{
    if (!IsReady())
        return;
    TGridProgress Progress(*this, TranslateText("Printing..."));
    const auto AskLandscape = [&] {
        const bool Yes =
            AskYesNo(TranslateText("The table is too wide to fit on portrait orientation.\\nDo you want "
                                   "to change the printer orientation to landscape?"),
                     TranslateText("Information"));
        Progress.RestartDelay();
        Progress.Callback()(0); // the table may have changed meanwhile
        return Yes;
    };
    const auto ConfirmPages = [&](int Count) {
        constexpr int MostUnasked = 20;
        if (Count <= MostUnasked)
            return;
        if (!AskOkCancelWarning(TranslateFormat("The table takes %d pages.", Count), TranslateText("Print")))
            throw TGridProgress::TCancelled();
        Progress.RestartDelay();
        Progress.Callback()(0); // the table may have changed meanwhile
    };
    try {
        PrintTable(*FTable, Job, PageSetup,
                   {font(), FRowHeight, logicalDpiX(), AskLandscape, ConfirmPages, Progress.Callback()});
    } catch (const TGridProgress::TCancelled&) {
        throw EPrintCancelled();
    }
}
