#pragma once

#include "core/math/Tensors.h"
#include "model/SoilStrength.h"
#include "model/phases/CalcInfo.h"
#include "model/phases/GenInfo.h"
#include "storage/quantities/ContourTypes.h"
#include "storage/quantities/StructureCoordSystem.h"

#include <limits>

class TCalculatedResults;

// All quantities at one point. A derived class supplies the stored values for its kind of point (buffers,
// forces, curve files). Components, lengths, principal values, pore pressures, strengths and the rest are
// derived from those by the rules in ResultPoint.cpp, the same for every kind.
//
// Values are in storage units. NaN means no value.
class TResultPoint
{
public:
    TResultPoint(const TGenInfo& GenInfo, const TCalcInfo& CalcInfo) : FGenInfo(GenInfo), FCalcInfo(CalcInfo)
    {
    }
    virtual ~TResultPoint() = default;

    double Scalar(TContourType Quantity, TResultParameter Parameter = {}) const;
    TSvkPoint Vector(TContourType Quantity) const;

    const TGenInfo& GenInfo() const { return FGenInfo; }
    const TCalcInfo& CalcInfo() const { return FCalcInfo; }

    // --- Stored values
    virtual double OwnScalar(TContourType Quantity, TResultParameter Parameter) const;
    virtual TSvkPoint OwnVector(TContourType Quantity) const;
    virtual TStressRec Stress() const; // effective
    // Kind: ctEps, ctdEps or ctPEps.
    virtual TStrainRec Strain(TContourType Kind) const;
    // In storage units. An interface returns those of the soil material assigned to it.
    virtual TMaterialProperties SoilProperties() const;
    // In a dry cluster the water quantities have no value and total stresses equal the effective ones.
    virtual bool IsDry() const { return false; }
    // Whether the step's files hold an effective saturation for this kind of point.
    virtual bool HasEffectiveSaturation() const { return FGenInfo.HasEffectiveSaturation; }
    // Null where the user's formulas do not apply.
    virtual const TCalculatedResults* UserFormulas() const { return nullptr; }
    // How far a stress may be wrong at a node where none is larger than Largest. Negative where they are as
    // written, and where Largest is clearly none of these errors.
    virtual double StressError(double) const { return -1; }
    static double LargestComponent(const TStressRec& Stress);
    // The mean over the stress points around a node; NaN elsewhere.
    virtual double MeanAround(TContourType) const { return NoValue; }
    // The axes of a structure at this point; none for soil.
    virtual std::optional<TStructureCoordSystem> LocalCoords() const { return std::nullopt; }

    static constexpr double NoValue = std::numeric_limits<double>::quiet_NaN();
    static constexpr TSvkPoint NoVector{NoValue, NoValue, NoValue};

private:
    const TGenInfo& FGenInfo;
    const TCalcInfo& FCalcInfo;
};
