#pragma once

#include "storage/quantities/ContourTypes.h"

class TResultData;

// Both sample a scalar quantity of a 3D model on a regular lattice, for volume renderers: one byte per point,
// from 0 at the minimum of the soil to 255 at its maximum, with Z varying fastest. Points outside the active
// soil are 0, and all are if the quantity has no range. The quantity must be loaded. Execute throws EExport.

// 256 x 256 x 256 points that span the model's bounds, without a header. The maximum itself, and what is
// interpolated beyond the range, is 0.
class TRawDumper
{
public:
    explicit TRawDumper(const TResultData& Results) : FResults(Results) {}
    void Execute(const QString& Filename, TContourType Quantity) const;

private:
    const TResultData& FResults;
};

// Points at the multiples of 1/64 of the model's largest side, after a header with their three counts as
// big-endian 16-bit numbers. What is interpolated beyond the range wraps around.
class TDF3Dumper
{
public:
    explicit TDF3Dumper(const TResultData& Results) : FResults(Results) {}
    void Execute(const QString& Filename, TContourType Quantity) const;

private:
    const TResultData& FResults;
};
