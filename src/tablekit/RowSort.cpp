/*
 * Sorts rows by several columns with a quicksort that runs on several threads and still gives one
 * fixed order. The rows are copied into compact entries with their primary key. These are split in
 * rounds, large ranges into two parts and small ones sorted outright, until no range is left.
 * Progress is reported between rounds, where it can cancel by throwing; the row map passed in
 * isn't changed, as the result is a new one.
 */
#include "tablekit/RowSort.h"

#include "core/tasks/Tasks.h"
#include "tablekit/columns/ColumnDataAdaptor.h"

#include <atomic>
#include <deque>
#include <numeric>

namespace {

constexpr int SerialRows = 1 << 15; // a range up to this size is one thread's job
// Progress is only reported between rounds, so this also limits how long a cancellation has to
// wait.
constexpr std::size_t RangesPerRound = 128;
// Around the middle row, a column that rises and falls (a settlement trough) takes quadratic time. In a table
// too large for that, a range that came out of this many lopsided splits takes its pivots from anywhere.
constexpr int LopsidedSplits = 20;
constexpr int QuadraticIsFineRows = 20'000;

#pragma pack(push, 4)
// The packing makes an entry 12 bytes instead of 16. With the key beside the row, a comparison
// that it decides needn't look into the columns.
struct TEntry
{
    double Key; // the primary one, such that < orders it
    int Row;
};
#pragma pack(pop)

struct TRange
{
    int Left, Right; // both included
    int SplitsLeft;  // lopsided ones
    int Size() const { return Right - Left + 1; }
};

double PrimaryKey(const TSortKey& Key, int Row)
{
    // NaN has no place in an order made by <, so it becomes minus infinity, as infinite values do.
    // The sign change sends it to the end of a descending sort: 3, NaN, 5 gives NaN, 3, 5
    // ascending and 5, 3, NaN descending.
    const double Value = std::isfinite(Key.Values[Row]) ? Key.Values[Row] : -HUGE_VAL;
    return Key.Ascending ? Value : -Value;
}

class TSorter
{
public:
    TSorter(TEntry* Entries, std::span<const TSortKey> FurtherKeys) : FEntries(Entries), FKeys(FurtherKeys) {}

    // Returns the two parts that remain to be sorted, the smaller one first.
    std::pair<TRange, TRange> Partition(const TRange& Range) const
    {
        int I = Range.Left, J = Range.Right, P = std::midpoint(I, J);
        if (Range.SplitsLeft <= 0) {
            // The hash depends on the bounds alone, so the pivot is scattered but the same in each
            // run, with any number of threads.
            const std::uint64_t Hash = (std::uint64_t(I) << 32 | std::uint64_t(J)) * 0x9E3779B97F4A7C15;
            std::swap(FEntries[P], FEntries[I + (Hash >> 32) % Range.Size()]);
        }
        const TEntry Pivot = FEntries[P];
        do {
            // The pivot row stops both scans, as it isn't before itself. Elsewhere an equal row
            // counts as smaller if it lies later, so two equal rows at positions 0 and 1 change
            // places.
            while (IsBefore(FEntries[I], Pivot, I > P))
                ++I;
            while (IsBefore(Pivot, FEntries[J], P > J))
                --J;
            if (I <= J) {
                std::swap(FEntries[I], FEntries[J]);
                // P follows the pivot row through the swap, because the rule for equal rows
                // compares positions with it.
                P = P == I ? J : P == J ? I : P;
                ++I, --J;
            }
        } while (I <= J);

        TRange Small{Range.Left, J, Range.SplitsLeft}, Large{I, Range.Right, Range.SplitsLeft};
        if (Small.Size() > Large.Size())
            std::swap(Small, Large);
        // Of 1,600 rows, a smaller part of 99 makes the split lopsided, one of 100 doesn't.
        Large.SplitsLeft -= Small.Size() < Range.Size() / 16;
        return {Small, Large};
    }

    void Sort(TRange Range) const
    {
        while (Range.Size() > 1) {
            const auto [Small, Large] = Partition(Range);
            // The smaller part has at most half the rows, so recursing into it alone limits the
            // depth: 15 levels for 32,768 rows.
            Sort(Small);
            Range = Large;
        }
    }

private:
    bool IsBefore(const TEntry& A, const TEntry& B, bool WhenEqual) const
    {
        if (A.Key != B.Key)
            return A.Key < B.Key;
        // PrimaryKey has already applied the direction of the primary key; that of the further
        // keys is applied here.
        for (const TSortKey& Key : FKeys)
            if (const int Order = CompareValues(Key.Values[A.Row], Key.Values[B.Row]))
                return (Order < 0) == Key.Ascending;
        return WhenEqual;
    }

    TEntry* FEntries;
    std::span<const TSortKey> FKeys;
};

// Ranges are independent, so each round splits or finishes a number of them in parallel.
void SortInRounds(const TSorter& Sorter, int Count, const TTableProgress& Progress)
{
    const auto Work = [](const TRange& Range) { return Range.Size() * std::log2(std::max(Range.Size(), 1)); };
    // A small table may make as many lopsided splits as it has rows, more than it can use up, so
    // its pivot stays the middle row.
    std::deque<TRange> Open{{0, Count - 1, Count <= QuadraticIsFineRows ? Count : LopsidedSplits}};
    const double AllWork = Work(Open.front());
    while (!Open.empty()) {
        const std::size_t Jobs = std::min(Open.size(), RangesPerRound);
        // Parts start with Left and Right 0, which is a size of 1, so a job that sorts its range
        // outright adds nothing to Open.
        std::vector<std::pair<TRange, TRange>> Parts(Jobs);
        std::atomic<std::size_t> Next = 0;
        ParallelFor(std::int64_t(Jobs), [&](std::int64_t, std::int64_t) {
            // Workers draw single jobs from a shared counter, so one long range doesn't hold up
            // the rest. Each job writes only its own element of Parts.
            for (std::size_t Job; (Job = Next++) < Jobs;) {
                if (Open[Job].Size() > SerialRows)
                    Parts[Job] = Sorter.Partition(Open[Job]);
                else
                    Sorter.Sort(Open[Job]);
            }
        });
        Open.erase(Open.begin(), Open.begin() + std::ptrdiff_t(Jobs));
        for (const auto& [Small, Large] : Parts)
            for (const TRange& Part : {Large, Small})
                if (Part.Size() > 1)
                    Open.push_back(Part);
        // If 65,536 rows fall into two equal halves, 15/16 of the work remains and 0.0625 is
        // reported. With no or one row AllWork is 0, but then Open is empty and nothing is
        // divided.
        if (Progress && !Open.empty())
            Progress(1 - std::transform_reduce(Open.begin(), Open.end(), 0.0, std::plus(), Work) / AllWork);
    }
}

} // namespace

TRowMap QuickSortRows(const TRowMap& RowMap, int Count, std::span<const TSortKey> Keys,
                      const TTableProgress& Progress)
{
    Q_ASSERT(!Keys.empty() && Count >= 0 && Count <= RowMap.Count());
    TRawVector<TEntry> Entries(Count);
    const auto FillEntries = [&](std::int64_t First, std::int64_t End) {
        for (int Position = int(First); Position < End; ++Position)
            Entries[Position] = {PrimaryKey(Keys.front(), RowMap[Position]), RowMap[Position]};
    };
    ParallelFor(Count, FillEntries, SerialRows);
    SortInRounds(TSorter(Entries.data(), Keys.subspan(1)), Count, Progress);

    TRawVector<int> Rows(RowMap.Count());
    // Positions from Count on keep their rows: with 5 positions and a Count of 3, the last two are
    // copied as they were.
    for (int Position = 0; Position < RowMap.Count(); ++Position)
        Rows[Position] = Position < Count ? Entries[Position].Row : RowMap[Position];
    return TRowMap(std::move(Rows));
}
