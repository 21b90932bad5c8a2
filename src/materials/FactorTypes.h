#pragma once

#include "core/objects/ClassInfo.h"
#include "materials/MaterialChoices.h"

#include <optional>
#include <span>

// How a partial factor turns the characteristic value of a parameter into its design value.
enum TLoadCaseFactorOperator : std::uint8_t {
    plfDivider,
    plfMultiplier,
    plfTanDivider, // the tangent of an angle is divided
    plfDependency  // follows from other values
};

struct TFactorMember
{
    TMatPropKind Kind = ppNull;
    int Indexer = -1;
};

// Parameters of a material class, or of a soil model, that share one factor in each material case.
struct TAllowedLoadCaseFactorType
{
    TLoadCaseFactorOperator FactorOperator;
    std::span<const TFactorMember> Members;
};

// Returns nullopt for a parameter that takes no factor. SoilModel is 0 except for soils.
std::optional<TAllowedLoadCaseFactorType> LoadCaseFactorType(const TClassInfo& MaterialClass, int SoilModel,
                                                             TMatPropKind Kind, int Indexer);
// The parameters that share a factor with Kind; empty if it takes no factor.
std::span<const TFactorMember> FactorGroupOf(const TClassInfo& MaterialClass, int SoilModel,
                                             TMatPropKind Kind);

// Design value from factor and back; angles in degrees. FactorBetween returns PreviousFactor if the operator
// cannot be inverted for the values.
double ApplyFactor(TLoadCaseFactorOperator Operator, double Base, double Factor);
double FactorBetween(TLoadCaseFactorOperator Operator, double Base, double Value, double PreviousFactor);
