#include "tablekit/TableManager.h"

#include "core/math/Fingerprint.h"
#include "core/text/Runs.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "tablekit/RowSort.h"
#include "tablekit/filters/ColumnFilters.h"

#include <bit>
#include <numeric>
#include <ranges>

int CalculateExpFactor(double Magnitude)
{
    if (!std::isfinite(Magnitude) || Magnitude < 1e-30)
        return 0;
    const double Logarithm = std::log10(Magnitude);
    return (int(Logarithm - 0.999) - (Logarithm < 0 ? 2 : 0)) / 3 * 3;
}

void THiddenRows::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeStartElement("HiddenRows");
    Writer.writeAttribute("of", Fingerprint);
    Writer.writeCharacters(RunsOf(int(IsVisible.size()), [&](int Row) { return !IsVisible[Row]; }));
    Writer.writeEndElement();
}

THiddenRows THiddenRows::LoadFromXML(const TXmlNode& Root)
{
    constexpr int MaxRows = 100'000'000; // the size of a damaged file's table is any number
    const TXmlNode Node = Root.FindNode(u"HiddenRows");
    THiddenRows Result{{}, Node.Attribute(u"of")};
    ForEachRun(Node.Text(), MaxRows, [&](int First, int Length, bool IsHidden) {
        Result.IsVisible.resize(std::size_t(First) + Length, !IsHidden);
    });
    return Result.Fingerprint.isEmpty() ? THiddenRows() : Result;
}

TTableManager::~TTableManager()
{
    OnDestroy.Notify();
}

void TTableManager::Reset()
{
    OnReset.Notify();
    DefaultSearchColumn = nullptr;
    ColumnSortRecList.clear();
    AppliedFilters.clear();
    FColumnList.clear();
    FColumnMap.clear();
    FRowMap = TRowMap();
    FHasRowMap = false;
}

void TTableManager::Initialize()
{
    for (const auto& Column : FColumnList)
        Column->Initialize();
}

void TTableManager::CalculateExpFactors(const TPlaceUnit& Places)
{
    constexpr int Decimals = 3;
    const auto HidesPlaces = [&](int Factor) {
        return std::pow(10, Factor - Decimals) > (Factor > 0 ? 2e-5 : 1e-3) * Places.ModelSize;
    };
    for (const auto& Column : FColumnList) {
        if (!Column->HasDoubles())
            continue;
        double Magnitude = 0;
        if (const auto [Minimum, Maximum] = Column->SampledExtremes(); Minimum >= 0) {
            const double Low = std::abs(Column->GetAsDouble(Minimum));
            const double High = std::abs(Column->GetAsDouble(Maximum));
            Magnitude = High >= Low ? High : Low;
        }
        int Factor = CalculateExpFactor(Magnitude);
        if (Places.ModelSize > 0 && Column->DataUnit == Places.Unit)
            while (HidesPlaces(Factor))
                Factor -= 3;
        Column->ColumnFormatter.SetDoubleExpFactor(Factor);
    }
}

// --- Columns

TColumn& TTableManager::AddColumn(std::unique_ptr<TColumn> Column)
{
    Q_ASSERT(Column);
    return *FColumnList.emplace_back(std::move(Column));
}

void TTableManager::CreateColumnMap()
{
    if (HasColumnMap() && FHasRowMap)
        return;
    FColumnMap.resize(FColumnList.size());
    std::iota(FColumnMap.begin(), FColumnMap.end(), 0);
    CreateRowMap();
}

int TTableManager::MoveFixedColumnsToFront()
{
    CreateColumnMap();
    const auto IsFixed = [this](int Index) { return FColumnList[Index]->ColumnUserInterface.IsFixed; };
    return int(std::stable_partition(FColumnMap.begin(), FColumnMap.end(), IsFixed) - FColumnMap.begin());
}

void TTableManager::MoveColumn(int FromIndex, int ToIndex)
{
    Q_ASSERT(GetMappedColumn(FromIndex) && GetMappedColumn(ToIndex));
    CreateColumnMap();
    const int Moved = FColumnMap[FromIndex];
    FColumnMap.erase(FColumnMap.begin() + FromIndex);
    FColumnMap.insert(FColumnMap.begin() + ToIndex, Moved);
    MoveFixedColumnsToFront();
    NotifyTableDataChanged();
}

int TTableManager::GetMappedColumnIndex(int GridColumn) const
{
    Q_ASSERT(GridColumn >= 0 && GridColumn < ColumnCount());
    return HasColumnMap() ? FColumnMap[GridColumn] : GridColumn;
}

TColumn* TTableManager::GetMappedColumn(int GridColumn) const
{
    return GridColumn >= 0 && GridColumn < ColumnCount() ? FColumnList[GetMappedColumnIndex(GridColumn)].get()
                                                         : nullptr;
}

int TTableManager::GridColumnOf(const TColumn* Column) const
{
    for (int GridColumn = 0; GridColumn < ColumnCount(); ++GridColumn)
        if (GetMappedColumn(GridColumn) == Column)
            return GridColumn;
    return -1;
}

int TTableManager::SameHeaderBefore(const TColumn& Column) const
{
    const auto End = std::ranges::find(FColumnList, &Column, &std::unique_ptr<TColumn>::get);
    return int(std::count_if(FColumnList.begin(), End,
                             [&](const auto& Other) { return Other->Header == Column.Header; }));
}

TColumn* TTableManager::FindColumn(const QString& Header, int SameHeaderBefore) const
{
    for (const auto& Column : FColumnList)
        if (Column->Header == Header && SameHeaderBefore-- == 0)
            return Column.get();
    return nullptr;
}

TColumn* TTableManager::FindColumn(const QStringList& Headers, int SameHeaderBefore) const
{
    for (const QString& Header : Headers)
        if (TColumn* Column = FindColumn(Header, SameHeaderBefore))
            return Column;
    return nullptr;
}

TColumn* TTableManager::FindColumn(const TColumnFilterChoice& Choice) const
{
    return FindColumn(QStringList(Choice.Header) + Choice.OtherHeaders, Choice.SameHeaderBefore);
}

int TTableManager::GetMappedColumnWithFixitiesIndex(int LeftCol, int ColIncrement) const
{
    const TColumn *AtPlace = GetMappedColumn(ColIncrement),
                  *Scrolled = GetMappedColumn(LeftCol + ColIncrement);
    if (!AtPlace || !Scrolled)
        return -1;
    if (AtPlace->ColumnUserInterface.IsFixed)
        return GetMappedColumnIndex(ColIncrement);
    return Scrolled->ColumnUserInterface.IsFixed ? -1 : GetMappedColumnIndex(LeftCol + ColIncrement);
}

TColumn* TTableManager::GetMappedColumnWithFixities(int LeftCol, int ColIncrement) const
{
    const int Index = GetMappedColumnWithFixitiesIndex(LeftCol, ColIncrement);
    return Index < 0 ? nullptr : FColumnList[Index].get();
}

// --- Rows

int TTableManager::AllRowCount() const
{
    int Count = 0;
    for (const auto& Column : FColumnList)
        Count = std::max(Count, Column->Count());
    return Count;
}

QString TTableManager::HiddenRowsText() const
{
    const int Visible = RowCount(), All = AllRowCount();
    return Visible >= 0 && Visible < All ? TranslateFormat("%d of %d rows", Visible, All) : QString();
}

QString TTableManager::FingerprintOfRows() const
{
    TFingerprint Fingerprint;
    for (const auto& Column : FColumnList) {
        if (!Column->ColumnUserInterface.IsFixed)
            continue;
        for (const QChar Letter : Column->Header)
            Fingerprint.Add(Letter.unicode());
        Column->ForAllValues([&](int, std::span<const double> Values) {
            for (const double Value : Values)
                Fingerprint.Add(std::bit_cast<std::uint64_t>(Value));
        });
    }
    return Fingerprint.Text();
}

namespace {

TRowMap VisibleRows(std::span<const std::uint8_t> IsVisible)
{
    TRawVector<int> Rows(std::ranges::count(IsVisible, 1) + 1);
    for (int Row = 0, Position = 0; Row < std::ssize(IsVisible); Position += IsVisible[Row++])
        Rows[Position] = Row;
    Rows.pop_back();
    return TRowMap(std::move(Rows));
}

} // namespace

void TTableManager::CreateRowMap()
{
    const int Count = AllRowCount();
    const std::vector<std::uint8_t>& IsVisible = FHidden.IsVisible;
    auto Visible = std::ssize(IsVisible) == Count ? std::ranges::count(IsVisible, 1) : Count;
    if (Visible < Count) {
        // After a refill, the flags may be those of other rows.
        const QString Fingerprint = FingerprintOfRows();
        if (!FHidden.Fingerprint.isEmpty() && FHidden.Fingerprint != Fingerprint)
            Visible = Count;
        FHidden.Fingerprint = Fingerprint;
    }
    if (Visible == Count) {
        FHidden = {};
        FRowMap = TRowMap(Count);
    } else {
        FRowMap = VisibleRows(IsVisible);
    }
    FHasRowMap = true;
    Initialize();
}

void TTableManager::SetRowVisible(int Row, bool Visible)
{
    if (const int Count = AllRowCount(); std::ssize(FHidden.IsVisible) != Count)
        FHidden.IsVisible.assign(Count, true);
    Q_ASSERT(Row >= 0 && Row < std::ssize(FHidden.IsVisible));
    FHidden.IsVisible[Row] = Visible;
}

// What the column shows as the test value equals it, unless the user typed more digits than it shows.
static double ToleranceOf(const TColumnFilter& Filter)
{
    const TColumnFormatter& Format = Filter.Column().ColumnFormatter;
    if (!Filter.Column().HasDoubles() || !std::isfinite(Filter.TestValue) ||
        (Filter.TestValue == 0 && Format.DoubleFormat == dfScientific))
        return 0;
    const QString Typed = QString::number(Filter.TestValue, 'e', 13); // -2.6247000000000e+01
    const qsizetype End = Typed.indexOf('e');
    const int FirstDigit = Typed.mid(End + 1).toInt();
    qsizetype Last = End - 1;
    while (Typed[Last] == u'0')
        --Last;
    const int LastTyped = FirstDigit - int(Last - Typed.indexOf('.'));
    const int LastShown =
        (Format.DoubleFormat == dfDecimal ? Format.DoubleExpFactor() : FirstDigit) - Format.DoubleDigits;
    return (0.5 + 1e-6) * std::pow(10.0, std::min(LastTyped, LastShown));
}

void TTableManager::ApplyColumnFilter(const TColumnFilter& Filter, const TTableProgress& Progress)
{
    std::vector<std::uint8_t> Flags = FHidden.IsVisible; // a copy, in case the user cancels
    if (Filter.StartPos == fspNewSelection)
        Flags.assign(AllRowCount(), Filter.EnableDisable != fedEnable);
    else if (std::ssize(Flags) != AllRowCount())
        Flags.assign(AllRowCount(), true);
    const double ShownAsEqual = ToleranceOf(Filter);
    const auto FilterRows = [&](int Row, std::span<const double> Values) {
        for (const double Value : Values)
            if (std::uint8_t& Visible = Flags[Row++]; Filter.Applies(Visible))
                Visible = Filter.FilterValue(
                    std::abs(Value - Filter.TestValue) <= ShownAsEqual ? Filter.TestValue : Value);
    };
    Filter.Column().ForAllValues(FilterRows, ProgressOfStep(Progress, 0, 0.5));
    std::optional<TRowMap> Sorted;
    if (!ColumnSortRecList.empty())
        Sorted = SortedRows(VisibleRows(Flags), ColumnSortRecList, ProgressOfStep(Progress, 0.5, 1));
    FHidden.IsVisible = std::move(Flags);
    if (Filter.StartPos == fspNewSelection)
        AppliedFilters.clear();
    AppliedFilters.push_back(Filter.Choice());
    AppliedFilters.back().SameHeaderBefore = SameHeaderBefore(Filter.Column());
    CreateRowMap();
    if (Sorted)
        FRowMap = *std::move(Sorted);
    NotifyTableDataChanged();
}

void TTableManager::ShowAllRows()
{
    FHidden.IsVisible.clear();
    AppliedFilters.clear();
    CreateRowMap();
    NotifyTableDataChanged();
}

// --- Sorting

void TTableManager::AddSortColumn(const TColumn& Column)
{
    if (Column.ColumnUserInterface.IsAlwaysSorted)
        return;
    const auto Found = std::ranges::find(ColumnSortRecList, &Column, &TColumnSortRec::Column);
    if (Found == ColumnSortRecList.end()) {
        ColumnSortRecList.push_back({&Column});
    } else if (Found + 1 == ColumnSortRecList.end()) {
        Found->Ascending = !Found->Ascending;
    } else {
        *Found = ColumnSortRecList.back();
        ColumnSortRecList.back() = {&Column};
    }
}

void TTableManager::SortBy(TColumnSortRecList Records, const TTableProgress& Progress)
{
    if (Records.empty())
        return;
    if (!FHasRowMap)
        CreateRowMap();
    FRowMap = SortedRows(FRowMap, Records, Progress);
    ColumnSortRecList = std::move(Records);
    NotifyTableDataChanged();
}

TRowMap TTableManager::SortedRows(const TRowMap& Rows, const TColumnSortRecList& Records,
                                  const TTableProgress& Progress) const
{
    TColumnSortRecList Order; // the primary key first
    for (const auto& Column : FColumnList)
        if (Column->ColumnUserInterface.IsAlwaysSorted)
            Order.push_back({Column.get()});
    for (const TColumnSortRec& Record : Records | std::views::reverse)
        if (!Record.Column->ColumnUserInterface.IsAlwaysSorted)
            Order.push_back(Record);

    const auto Step = [&](std::size_t Index) { // one for each key, and one for the sort
        const double Share = 1.0 / double(Order.size() + 1);
        return ProgressOfStep(Progress, double(Index) * Share, double(Index + 1) * Share);
    };
    std::vector<TSortKey> Keys;
    for (const auto& [Column, Ascending] : Order) {
        Keys.push_back({Column->GetSortKeys(AllRowCount(), Step(Keys.size())), Ascending});
        Step(Keys.size())(0);
    }
    int Count = Rows.Count();
    while (Count > 0 && Rows[Count - 1] >= AllRowCount() - ResultRows) // a filter may have hidden the totals
        --Count;
    return QuickSortRows(Rows, Count, Keys, Step(Keys.size()));
}
