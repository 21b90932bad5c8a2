#pragma once

#include "loading/steps/StepFiles.h"
#include "loading/steps/StepPart.h"

// The values of a result block. For the whole mesh it is read in one go; for a part, only what is asked for.
class TBlockValues
{
public:
    TBlockValues(const TStepReading& Reading, const TKernelFile& File, const char* Name)
        : FFile(File), FName(Name), FIsWhole(!Reading.Part),
          FValues(FIsWhole ? File.Values<double>(Name) : std::span<const double>())
    {
    }

    // The caller has checked the block's size. For a part: one thread only, and valid until the next call.
    std::span<const double> Cut(qint64 First, qint64 Count) const
    {
        if (FIsWhole)
            return FValues.subspan(First, Count);
        FPiece.resize(Count);
        FFile.ReadInto(FName, std::span(FPiece), First);
        return FPiece;
    }

private:
    const TKernelFile& FFile;
    const char* FName;
    bool FIsWhole;
    std::span<const double> FValues;
    mutable std::vector<double> FPiece;
};
