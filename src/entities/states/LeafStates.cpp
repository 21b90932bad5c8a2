/*
 * Holds the bits of one kind of leaf as a single value while all agree, else as bytes that copies
 * share. A histogram of the bit combinations is kept in step, so counts and uniformity are known
 * without a scan. Writers get bytes of their own before changing them and reset the revision,
 * which Commit renews.
 */
#include "entities/states/LeafStates.h"

#include <algorithm>
#include <atomic>

TLeafStates::TLeafStates(int Count, TStateBits Bits) : FCount(Count), FUniform(Bits)
{
    FHistogram[Bits] = Count;
}

int TLeafStates::TrueCount(TStateType Type) const
{
    return CountOf(BitOf(Type), BitOf(Type));
}

int TLeafStates::CountOf(TStateBits Mask, TStateBits Bits) const
{
    int Result = 0;
    // Looks at 16 combinations, not at the leaves. Mask 5 with Bits 1 adds entries 1, 3, 9 and 11:
    // active but not visible.
    for (std::size_t Each = 0; Each < FHistogram.size(); ++Each)
        if ((Each & Mask) == Bits)
            Result += FHistogram[Each];
    return Result;
}

void TLeafStates::Detach()
{
    FBytes = FBytes ? std::make_shared<std::vector<TStateBits>>(*FBytes)
                    : std::make_shared<std::vector<TStateBits>>(FCount, FUniform);
    FData = FBytes->data();
}

void TLeafStates::ChangeAll(const TStateChange& Change)
{
    decltype(FHistogram) Histogram{};
    bool HasEffect = false;
    for (TStateBits Bits = 0; Bits < Histogram.size(); ++Bits) {
        Histogram[Change(Bits)] += FHistogram[Bits];
        HasEffect |= FHistogram[Bits] > 0 && Change(Bits) != Bits;
    }
    if (!HasEffect)
        return;
    FHistogram = Histogram;
    FRevision = 0;
    // Leaves that agreed before still agree and end here, so FBytes exists below.
    if (const auto All = std::ranges::find(Histogram, FCount); All != Histogram.end()) {
        *this = TLeafStates(FCount, TStateBits(All - Histogram.begin()));
        return;
    }
    if (FBytes.use_count() > 1)
        Detach();
    std::ranges::transform(*FBytes, FBytes->begin(), Change);
}

void TLeafStates::Resize(int Count, TStateBits NewBits)
{
    if (Count == FCount)
        return;
    if (!FData) {
        *this = TLeafStates(Count, FCount == 0 ? NewBits : FUniform);
        return;
    }
    for (int Index = Count; Index < FCount; ++Index)
        --FHistogram[FData[Index]];
    FHistogram[NewBits] += std::max(Count - FCount, 0);
    auto Bytes = std::make_shared<std::vector<TStateBits>>(Count, NewBits);
    // FData still points into the former bytes, so this must precede their release.
    std::copy_n(FData, std::min(Count, FCount), Bytes->begin());
    FBytes = std::move(Bytes);
    FData = FBytes->data();
    FCount = Count;
    FRevision = 0;
}

void TLeafStates::Commit()
{
    if (FRevision != 0)
        return;
    if (const auto All = std::ranges::find(FHistogram, FCount); All != FHistogram.end())
        *this = TLeafStates(FCount, TStateBits(All - FHistogram.begin()));
    static std::atomic<std::uint64_t> LastRevision = 0;
    // One counter for all objects; it starts at 1, as 0 means changed.
    FRevision = ++LastRevision;
}
