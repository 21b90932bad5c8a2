#include "tablekit/columns/Column.h"

#include "core/tasks/Tasks.h"
#include "core/text/LocalNumber.h"
#include "core/text/MarkupText.h"
#include "core/text/NumberText.h"
#include "core/text/Translate.h"
#include "tablekit/filters/ColumnFilters.h"

#include <QHash>

#include <mutex>

namespace {

constexpr double NoValue = std::numeric_limits<double>::quiet_NaN();
constexpr int LongestRun = 4096;    // rows per call of a value source
constexpr int ScanBatch = 1 << 17;  // rows fetched in parallel between two progress reports
constexpr int BulkShare = 16;       // a bulk source pays off from one row in this many on
constexpr int GroupSearchRows = 50; // either way

QString CompareText(QString Text)
{
    for (QChar& Character : Text)
        if (Character >= u'a' && Character <= u'z')
            Character = Character.toUpper();
    return Text;
}

} // namespace

TColumn::TColumn(QString AHeader, TColumnDataAdaptor Adaptor, TColumnFormatter Formatter,
                 TColumnUserInterface UserInterface)
    : Header(std::move(AHeader)), ColumnDataAdaptor(std::move(Adaptor)),
      ColumnFormatter(std::move(Formatter)),
      ColumnUserInterface(UserInterface), SearchData{
                                              TranslateText("Value to find"), {}, TranslateText("Find value")}
{
    Q_ASSERT(ColumnDataAdaptor.Values &&
             (ColumnDataAdaptor.Text || ColumnDataAdaptor.Kind != TCellKind::Text));
    if (ColumnDataAdaptor.Kind != TCellKind::Double)
        SearchData.SearchDataType = ColumnDataAdaptor.Kind == TCellKind::Text ? sdtString : sdtInteger;
}

TColumn::~TColumn() = default;

QString TColumn::GetHeaderAsText(const TTextConversionFunction& Convert, bool WithFactor) const
{
    const int Factor = WithFactor && HasDoubles() ? ColumnFormatter.DoubleExpFactor() : 0;
    QString Text = Header;
    if (!DataUnit.isEmpty() || Factor != 0)
        Text += " [" + (Factor != 0 ? FormatText(u"10^%d# ", Factor) : QString()) + DataUnit.trimmed() + "]";
    return Convert ? Convert(Text) : MarkupToPlainText(Text);
}

// --- Single cells

double TColumn::GetAsDouble(int Row) const
{
    Q_ASSERT(Row >= 0);
    double Value = NoValue;
    if (Row < Count())
        ColumnDataAdaptor.Values(Row, {&Value, 1});
    return Value;
}

std::optional<QString> TColumn::OwnText(const TTableCell& Cell) const
{
    if (Cell.Row >= Count())
        return QString();
    return ColumnDataAdaptor.Text ? ColumnDataAdaptor.Text(Cell) : std::nullopt;
}

QString TColumn::GetAsString(const TTableCell& Cell) const
{
    std::optional<QString> Text = OwnText(Cell);
    return Text ? std::move(*Text) : NumberWriter().Text(Cell.Value);
}

TNumberWriter TColumn::NumberWriter(bool FullPrecision) const
{
    if (!HasDoubles())
        return {dfDecimal, 0};
    return FullPrecision ? TNumberWriter(dfScientific, 14) : ColumnFormatter.NumberWriter();
}

int TColumn::Compare(int Row1, int Row2) const
{
    if (SortsByText())
        return CompareText(GetAsString(Row1)).compare(CompareText(GetAsString(Row2)));
    const TCellSource Source = SortKeySource(2);
    const TRowMap Rows(std::max(Row1, Row2) + 1);
    double Key1, Key2;
    Gather(Source, Rows, Row1, {&Key1, 1});
    Gather(Source, Rows, Row2, {&Key2, 1});
    return CompareValues(Key1, Key2);
}

// --- Many cells

void TColumn::Gather(const TCellSource& Source, const TRowMap& RowMap, int First,
                     std::span<double> Values) const
{
    const int Rows = Count();
    const auto FillRuns = [&](std::int64_t Begin, std::int64_t End) {
        for (int Index = int(Begin), Length; Index < End; Index += Length) {
            const int Row = RowMap[First + Index];
            const int Longest = std::min({int(End) - Index, Rows - Row, LongestRun});
            for (Length = 1; Length < Longest && RowMap[First + Index + Length] == Row + Length;)
                ++Length;
            if (Row < Rows)
                Source(Row, Values.subspan(Index, Length));
            else
                Values[Index] = NoValue;
        }
    };
    ParallelFor(std::ssize(Values), FillRuns, LongestRun);
}

void TColumn::Scan(const TCellSource& Source, const TRowMap& RowMap, const TBatchHandler& Use,
                   const TTableProgress& Progress) const
{
    TRawVector<double> Values;
    for (int First = 0; First < RowMap.Count(); First += int(Values.size())) {
        if (Progress && First > 0)
            Progress(double(First) / RowMap.Count());
        Values.resize(std::min(ScanBatch, RowMap.Count() - First));
        Gather(Source, RowMap, First, Values);
        Use(First, Values);
    }
}

TCellSource TColumn::ValueSource(int RowCount) const
{
    const bool IsMany = RowCount > std::max(LongestRun, Count() / BulkShare);
    return IsMany && ColumnDataAdaptor.BulkValues ? ColumnDataAdaptor.BulkValues() : ColumnDataAdaptor.Values;
}

void TColumn::ForAllValues(const TBatchHandler& Use, const TTableProgress& Progress) const
{
    Scan(ValueSource(Count()), TRowMap(Count()), Use, Progress);
}

std::vector<TTableCell> TColumn::GetCells(const TRowMap& RowMap, int First, int CellCount,
                                          std::optional<int> GroupsFrom, const TCellSource& Source) const
{
    Q_ASSERT(First >= 0 && CellCount >= 0 && CellCount <= RowMap.Count() - First);
    std::vector<double> Values(CellCount);
    Gather(Source ? Source : ColumnDataAdaptor.Values, RowMap, First, Values);
    std::vector<TTableCell> Cells(CellCount);
    for (int Index = 0; Index < CellCount; ++Index)
        Cells[Index] = {RowMap[First + Index], Values[Index]};
    if (!GroupsFrom)
        return Cells;

    const int Last = First + CellCount;
    const int From = std::max(*GroupsFrom, First - GroupSearchRows);
    const int End = Last + std::min(GroupSearchRows, RowMap.Count() - Last);
    const bool ByText = !ColumnDataAdaptor.Groups && SortsByText();
    std::vector<double> Keys(End - From);
    if (!ByText)
        Gather(ColumnDataAdaptor.Groups ? ColumnDataAdaptor.Groups : SortKeySource(0), RowMap, From, Keys);
    const auto SameGroup = [&](int A, int B) {
        return (ByText ? Compare(RowMap[A], RowMap[B]) : CompareValues(Keys[A - From], Keys[B - From])) == 0;
    };
    for (int Begin = From, Next; Begin < End; Begin = Next) {
        for (Next = Begin + 1; Next < End && SameGroup(Next - 1, Next);)
            ++Next;
        for (int Position = std::max(Begin, First); Position < std::min(Next, Last); ++Position) {
            TTableCell& Cell = Cells[Position - First];
            Cell.LocalRowIndex = std::min(Position - Begin, GroupSearchRows);
            Cell.LocalRows = Cell.LocalRowIndex + 1 + std::min(Next - 1 - Position, GroupSearchRows);
        }
    }
    return Cells;
}

// For each row, the rank of its text among the distinct texts of the column.
std::vector<int> TColumn::TextRanks(const TTableProgress& Progress) const
{
    struct TRange
    {
        std::int64_t First, End;
        QHash<QString, int> Numbers;
    };
    std::vector<int> Ranks(Count()); // at first, the number of the text within its range
    std::vector<TRange> Ranges;
    std::mutex Lock;
    const auto NumberTexts = [&](int BatchRow, std::span<const double> Values) {
        const auto NumberRange = [&](std::int64_t First, std::int64_t End) {
            TRange Range{BatchRow + First, BatchRow + End, {}};
            for (int Row = int(Range.First); Row < Range.End; ++Row) {
                const QString Text = GetAsString(TTableCell{Row, Values[Row - BatchRow]});
                auto Found = Range.Numbers.constFind(Text);
                if (Found == Range.Numbers.cend())
                    Found = Range.Numbers.insert(Text, int(Range.Numbers.size()));
                Ranks[Row] = *Found;
            }
            const std::lock_guard Guard(Lock);
            Ranges.push_back(std::move(Range));
        };
        ParallelFor(std::ssize(Values), NumberRange, LongestRun);
    };
    ForAllValues(NumberTexts, Progress);

    QStringList Sorted;
    for (const TRange& Range : Ranges)
        for (const QString& Text : Range.Numbers.keys())
            Sorted << CompareText(Text);
    Sorted.sort();
    for (const TRange& Range : Ranges) {
        std::vector<int> RankOf(Range.Numbers.size());
        for (const auto& [Text, Number] : Range.Numbers.asKeyValueRange())
            RankOf[Number] =
                int(std::lower_bound(Sorted.cbegin(), Sorted.cend(), CompareText(Text)) - Sorted.cbegin());
        for (std::int64_t Row = Range.First; Row < Range.End; ++Row)
            Ranks[Row] = RankOf[Ranks[Row]];
    }
    return Ranks;
}

TCellSource TColumn::SortKeySource(int RowCount, const TTableProgress& Progress) const
{
    if (SortsByText())
        return PerRow([Ranks = TextRanks(Progress)](int Row) { return Ranks[Row]; });
    return ColumnDataAdaptor.SortKeys ? ColumnDataAdaptor.SortKeys : ValueSource(RowCount);
}

void TColumn::ScanSortKeys(const TRowMap& RowMap, const TBatchHandler& Use,
                           const TTableProgress& Progress) const
{
    const double Ranking = SortsByText() ? 0.9 : 0;
    Scan(SortKeySource(RowMap.Count(), ProgressOfStep(Progress, 0, Ranking)), RowMap, Use,
         ProgressOfStep(Progress, Ranking, 1));
}

TRawVector<double> TColumn::GetSortKeys(int RowCount, const TTableProgress& Progress) const
{
    TRawVector<double> Keys(RowCount);
    const auto Store = [&](int First, std::span<const double> Batch) {
        std::ranges::copy(Batch, Keys.begin() + First);
    };
    ScanSortKeys(TRowMap(RowCount), Store, Progress);
    return Keys;
}

// --- Extremes

// Cells without a value count only if there are no others.
TColumn::TExtremes TColumn::FindExtremes(const TRowMap& RowMap, const TTableProgress& Progress) const
{
    const int Rows = Count();
    if (Rows == 0)
        return {};
    TExtremes Found;
    double Minimum = INFINITY, Maximum = -INFINITY;
    const auto Visit = [&](int Position, std::span<const double> Keys) {
        for (const double Key : Keys) {
            const int Row = RowMap[Position++];
            if (Row >= Rows || !std::isfinite(Key))
                continue;
            if (Key < Minimum)
                std::tie(Found.Minimum, Minimum) = std::pair(Row, Key);
            if (Key > Maximum)
                std::tie(Found.Maximum, Maximum) = std::pair(Row, Key);
        }
    };
    ScanSortKeys(RowMap, Visit, Progress);
    const int First = RowMap.Count() > 0 ? std::min(RowMap[0], Rows - 1) : 0;
    return Found.Minimum < 0 ? TExtremes{First, First} : Found;
}

TColumn::TExtremes TColumn::CalculateMinMaxIndex(const TRowMap& RowMap, const TTableProgress& Progress) const
{
    if (FExtremes.Minimum < 0)
        FExtremes = FindExtremes(RowMap, Progress);
    return FExtremes;
}

TColumn::TExtremes TColumn::SampledExtremes() const
{
    const int Step = Count() <= 5000 ? 1 : Count() / 1000;
    TRawVector<int> Samples(Count() / Step);
    for (int Sample = 0; Sample < std::ssize(Samples); ++Sample)
        Samples[Sample] = Sample * Step;
    return FindExtremes(TRowMap(std::move(Samples)), {});
}

// --- Search

// How far each cell is from the search text: 0 for a match, NaN for a cell that is no candidate.
TCellSource TColumn::SearchDistances(const QString& Text, int RowCount) const
{
    if (SearchData.SearchDataType == sdtString)
        return PerRow([this, Text](int Row) {
            return GetAsString(Row).contains(Text, Qt::CaseInsensitive) ? 0 : NoValue;
        });

    const bool IsInteger = SearchData.SearchDataType == sdtInteger;
    const double Factor = IsInteger ? 1 : std::pow(10.0, ColumnFormatter.DoubleExpFactor());
    const double Target = Factor * ParseTypedNumber(Text).value_or(0);
    return [=, Source = ValueSource(RowCount)](int FirstRow, std::span<double> Values) {
        Source(FirstRow, Values);
        for (double& Value : Values) {
            const double Distance = std::abs((IsInteger ? std::nearbyint(Value) : Value) - Target);
            Value = Distance < Factor * 1e-5 ? 0 : Distance;
        }
    };
}

int TColumn::SearchFor(int StartRow, const QString& Text, const TRowMap& RowMap,
                       const TTableProgress& Progress) const
{
    Q_ASSERT(StartRow >= -1 && StartRow < RowMap.Count());
    if (Count() == 0)
        return -1;
    const int Rows = RowMap.Count(), Candidates = Rows - (StartRow >= 0);
    int Found = StartRow;
    double Best = 1e200;
    // The next match is often near: the first batch is small, and not worth a bulk source.
    TCellSource Source = SearchDistances(Text, 0);
    TRawVector<double> Distances;
    for (int Done = 0, Batch = 0; Done < Candidates; Done += int(Distances.size()), ++Batch) {
        if (Progress && Batch > 0)
            Progress(double(Done) / Candidates);
        if (Batch == 1)
            Source = SearchDistances(Text, Candidates - Done);
        const int First = int((std::int64_t(StartRow) + 1 + Done) % Rows);
        Distances.resize(
            std::min({Batch == 0 ? 2 * LongestRun : ScanBatch, Rows - First, Candidates - Done}));
        Gather(Source, RowMap, First, Distances);
        for (int Index = 0; Index < std::ssize(Distances); ++Index) {
            if (Distances[Index] < Best)
                std::tie(Found, Best) = std::pair(First + Index, Distances[Index]);
            if (Best == 0)
                return Found;
        }
    }
    return Found;
}

// --- Kinds of column

TReferrerColumn::TReferrerColumn(QString Header, int Count, TColumnDataAdaptor Adaptor,
                                 TColumnFormatter Formatter, TColumnUserInterface UserInterface)
    : TColumn(std::move(Header), std::move(Adaptor), std::move(Formatter), UserInterface), FCount(Count)
{
    Q_ASSERT(Count >= 0);
}

TDoubleContainerColumn::TDoubleContainerColumn(QString Header, TColumnFormatter Formatter,
                                               TColumnUserInterface UserInterface)
    : TColumn(std::move(Header), TColumnDataAdaptorDouble(PerRow([this](int Row) { return FValues[Row]; })),
              std::move(Formatter), UserInterface)
{
}

TStringContainerColumn::TStringContainerColumn(QString Header, TColumnFormatter Formatter,
                                               TColumnUserInterface UserInterface)
    : TColumn(std::move(Header),
              TColumnDataAdaptorString([this](const TTableCell& Cell) { return FTexts[Cell.Row]; }),
              std::move(Formatter), UserInterface)
{
}
