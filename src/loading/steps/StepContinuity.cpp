#include "loading/steps/StepContinuity.h"

#include "storage/blocks/BinaryFile.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int PieceCount = 32, PieceSize = 6; // all components, whatever the number of them

// Displacements of some nodes, always the same ones.
struct TSomeNodes
{
    std::vector<double> Values{};
    qint64 Count = 0; // in the file

    double Largest() const
    {
        double Result = 0;
        for (const double Value : Values)
            Result = std::max(Result, std::abs(Value));
        return Result;
    }
};

// Either a block of their own, or a section of the one that 2D steps have for all displacements.
TSomeNodes ReadSome(const TBinaryFile& File, const char* Name, int Section)
{
    constexpr int SectionCount = 3;
    const auto* Common = File.Find<TDoubleBlock>("DISPE0T");
    const auto* Block = Common ? Common : File.Find<TDoubleBlock>(Name);
    if (!Block)
        return {};
    TSomeNodes Result{.Count = Common ? Block->Count() / SectionCount : Block->Count()};
    const qint64 First = Common ? Section * Result.Count : 0,
                 Size = std::min<qint64>(PieceSize, Result.Count);
    Result.Values.resize(PieceCount * Size);
    for (int Piece = 0; Piece < PieceCount; ++Piece)
        Block->CopyValuesToBuffer(std::span(Result.Values).subspan(Piece * Size, Size),
                                  First + (Result.Count - Size) * Piece / (PieceCount - 1));
    return Result;
}

} // namespace

std::optional<bool> ContinuesStep(const QString& LaterFile, const QString& FormerFile)
{
    constexpr double Nothing = 1e-9, RoundOff = 1e-6; // of the displacements; some kernels store few digits
    constexpr double Difference = 1e-3;               // of the increments
    try {
        const TBinaryFile Later(LaterFile, cmCacheOnDemand, imIndexOnDemand),
            Former(FormerFile, cmCacheOnDemand, imIndexOnDemand);
        const TSomeNodes Start = ReadSome(Former, "UTOT___", 2), End = ReadSome(Later, "UTOT___", 2),
                         Way = ReadSome(Later, "DUTOT__", 1);
        const double Size = std::max(Start.Largest(), End.Largest());
        if (Start.Count != End.Count || Way.Count != End.Count || !(Way.Largest() > Nothing * Size))
            return {};
        double Gap = 0;
        for (std::size_t Index = 0; Index < Way.Values.size(); ++Index)
            Gap = std::max(Gap, std::abs(End.Values[Index] - Start.Values[Index] - Way.Values[Index]));
        return Gap <= std::max(Difference * Way.Largest(), RoundOff * Size);
    } catch (const EBinaryFile&) {
        return {}; // is reported when it is shown
    }
}
