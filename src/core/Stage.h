#pragma once

#include <cstdint>
#include <optional>
#include <utility>

// A cached value and the key that it was computed from. The key is any comparable value, usually a tuple of
// settings and of the revisions of earlier stages:
//
//   TStage<std::tuple<std::uint64_t, double>, std::vector<TSvkPoint>> FPositions;
//   const auto& Positions = FPositions.Get({Results.Revision(), Scale}, [&] { return Deform(Scale); });
//
// A key that contains NaN never matches. Not thread-safe.
template <typename TKey, typename TValue> class TStage
{
public:
    // Calls Compute unless the cached value belongs to this key. The old value is freed first, so that a
    // large one never exists twice; if Compute throws, the stage is empty.
    template <typename F> const TValue& Get(const TKey& Key, F&& Compute)
    {
        if (!Holds(Key)) {
            FEntry.reset();
            ++FRevision;
            FEntry.emplace(Key, std::forward<F>(Compute)());
        }
        return FEntry->second;
    }

    bool Holds(const TKey& Key) const { return FEntry && FEntry->first == Key; }
    // Changes whenever the value is recomputed; part of the key of every stage that uses the value.
    std::uint64_t Revision() const { return FRevision; }

private:
    std::optional<std::pair<TKey, TValue>> FEntry;
    std::uint64_t FRevision = 0;
};
