#pragma once

#include <QtGlobal>

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

// The four states of a leaf.
enum TStateType : std::uint8_t {
    stActive,     // it exists in the loaded step; cannot be set
    stAutomatic,  // its visibility follows its activity
    stVisibility, // the view shows it
    stFiltered    // it passes the user's filter
};
constexpr int StateTypeCount = 4;

// The states of one leaf: bit 1 << TStateType is set for each state that is true.
using TStateBits = std::uint8_t;
constexpr TStateBits BitOf(TStateType Type)
{
    return TStateBits(1 << Type);
}

// A change of states, as the new bits for each of the 16 possible old ones.
struct TStateChange
{
    std::array<TStateBits, 1 << StateTypeCount> Table{};

    // From a function of the old bits. Automatic leaves are then made visible exactly if they are active.
    template <typename F> static constexpr TStateChange Of(F NewBits)
    {
        TStateChange Change;
        for (unsigned Old = 0; Old < Change.Table.size(); ++Old) {
            unsigned New = NewBits(TStateBits(Old));
            if (New & BitOf(stAutomatic))
                New = New & BitOf(stActive) ? New | BitOf(stVisibility) : New & ~BitOf(stVisibility);
            Change.Table[Old] = TStateBits(New);
        }
        return Change;
    }
    TStateBits operator()(TStateBits Old) const { return Table[Old]; }
};

// The states of all leaves of one kind: one byte per leaf, and no memory while all leaves agree. Copies share
// the bytes until one of them is changed, so a copy is a cheap snapshot that any thread may read.
class TLeafStates
{
public:
    TLeafStates() = default;
    TLeafStates(int Count, TStateBits Bits);

    int Count() const { return FCount; }
    TStateBits operator[](int Index) const
    {
        Q_ASSERT(Index >= 0 && Index < FCount);
        return FData ? FData[Index] : FUniform;
    }
    bool Get(int Index, TStateType Type) const { return (*this)[Index] & BitOf(Type); }
    // How many leaves have a state; lets a builder skip a kind that is all hidden.
    int TrueCount(TStateType Type) const;
    // How many leaves have, of the states in Mask, exactly those in Bits.
    int CountOf(TStateBits Mask, TStateBits Bits) const;
    // Empty while all leaves agree.
    std::span<const TStateBits> Bytes() const { return {FData, FData ? std::size_t(FCount) : 0}; }
    // Equal revisions mean equal states, also across copies and views: a key for cached stages.
    std::uint64_t Revision() const { return FRevision; }

    // --- For TEntityStateTracker
    void Set(int Index, TStateBits Bits)
    {
        const TStateBits Old = (*this)[Index];
        if (Bits == Old)
            return;
        if (!FData || FBytes.use_count() > 1)
            Detach();
        FData[Index] = Bits;
        --FHistogram[Old];
        ++FHistogram[Bits];
        FRevision = 0;
    }
    void ChangeAll(const TStateChange& Change);
    // New leaves get the bits that all others have, else NewBits.
    void Resize(int Count, TStateBits NewBits);
    // Ends a series of changes: renews the revision, and frees the bytes if all leaves agree again.
    void Commit();

private:
    void Detach();

    int FCount = 0;
    TStateBits FUniform = 0;
    std::shared_ptr<std::vector<TStateBits>> FBytes;
    TStateBits* FData = nullptr;                       // of FBytes
    std::array<int, 1 << StateTypeCount> FHistogram{}; // how many leaves have each combination of bits
    std::uint64_t FRevision = 0;                       // 0: changed since the last Commit
};
