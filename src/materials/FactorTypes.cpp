/*
 * Tells which material parameters take a partial factor in a material case, which parameters share
 * one, and how a factor turns a base value into a case value. Constant tables hold the groups per
 * structure class and per soil model; FactorsOf picks the table, and LoadCaseFactorType and
 * FactorGroupOf search it. The spans they return point into static data, so callers may keep them.
 * ApplyFactor and FactorBetween do the arithmetic in both directions.
 */
#include "materials/FactorTypes.h"

#include "materials/StructureMaterials.h"
#include "materials/soil/SoilMaterial.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
constexpr double RadiansPerDegree = std::numbers::pi / 180;

// One factor: its members up to the first ppNull.
struct TFactor
{
    TLoadCaseFactorOperator Operator;
    // Slots that are not filled keep the kind ppNull, which ends the group. A group that fills all
    // eight is still read completely, since the search then stops at the end of the array.
    TFactorMember Members[8] = {};

    std::span<const TFactorMember> Used() const
    {
        return {Members, std::ranges::find(Members, ppNull, &TFactorMember::Kind)};
    }
};

constexpr TFactor Divided(TMatPropKind Kind)
{
    // The member keeps the default Indexer of -1, so it matches a parameter that has no index.
    return {plfDivider, {{Kind}}};
}
constexpr TFactor TanDivided(TMatPropKind Kind)
{
    return {plfTanDivider, {{Kind}}};
}

// A 2D anchor stores its strength as a total and per length. Both are in one group, because a
// separate factor would make the two disagree.
constexpr TFactor Anchor2D[] = {{plfDivider, {{ppMaxTens}, {ppMaxTensPerLength}}},
                                {plfDivider, {{ppMaxComp}, {ppMaxCompPerLength}}},
                                {plfDivider, {{ppAnchrResidualTens}, {ppAnchrResidualTensPerLength}}},
                                {plfDivider, {{ppAnchrResidualComp}, {ppAnchrResidualCompPerLength}}}};
constexpr TFactor Anchor3D[] = {Divided(ppMaxTens), Divided(ppMaxComp)};
constexpr TFactor GeoGrid[] = {Divided(ppNp1), Divided(ppNp2)};
constexpr TFactor Plate2D[] = {Divided(ppW2d), Divided(ppMp), Divided(ppNp), Divided(ppNp2)};
constexpr TFactor Weight3D[] = {Divided(ppW3d)};
constexpr TFactor GroundAnchor[] = {Divided(ppFmaxAnchor), Divided(ppTtop), Divided(ppTbottom)};
constexpr TFactor Pile[] = {Divided(ppW3d), Divided(ppTtop), Divided(ppTbottom), Divided(ppFmax)};

// The stiffnesses of a soil depend on each other, so one factor scales them together and their
// ratios stay the same.
constexpr TFactor Stiffness = {plfDivider, {{ppERef}, {ppGRef}, {ppEOed}, {ppEIncr}, {ppGIncr}, {ppKwRefN}}};
constexpr TFactor Cohesion = {plfDivider, {{ppCRef}, {ppCIncr}}};
// ApplyFactor leaves a parameter with this operator at its base value, and FactorBetween derives
// no factor for it.
constexpr TFactor K0nc = {plfDependency, {{ppK0Nc}}};

constexpr TFactor LinearElastic[] = {Divided(ppGammaUnsat), Divided(ppGammaSat), Stiffness};
constexpr TFactor MohrCoulomb[] = {Divided(ppGammaUnsat), Divided(ppGammaSat), Stiffness,         Cohesion,
                                   TanDivided(ppPhi),     TanDivided(ppPsi),   Divided(ppTension)};
constexpr TFactor SoftSoil[] = {Divided(ppGammaUnsat), Divided(ppGammaSat), Divided(ppCRef),
                                TanDivided(ppPhi),     TanDivided(ppPsi),   K0nc};
constexpr TFactor CamClay[] = {Divided(ppGammaUnsat), Divided(ppGammaSat), Divided(ppM),
                               Divided(ppCRef),       TanDivided(ppPhi),   TanDivided(ppPsi)};
constexpr TFactor HardeningSoil[] = {
    Divided(ppGammaUnsat),
    Divided(ppGammaSat),
    {plfDivider, {{ppE50Ref}, {ppEOedRef}, {ppEUrRef}, {ppKwRefN}, {ppGRef}, {ppERefOedDiv50}}},
    Cohesion,
    TanDivided(ppPhi),
    TanDivided(ppPsi),
    Divided(ppTension),
    K0nc};
constexpr TFactor HSSmall[] = {
    Divided(ppGammaUnsat),
    Divided(ppGammaSat),
    {plfDivider, {{ppE50Ref}, {ppEOedRef}, {ppEUrRef}, {ppG0ref}, {ppKwRefN}, {ppGRef}, {ppERefOedDiv50}}},
    Cohesion,
    TanDivided(ppPhi),
    TanDivided(ppPsi),
    Divided(ppTension),
    K0nc};
// The number is the index of a parameter that occurs several times. Strength values with indices 1
// to 3 form one group, so a factor given for one of them applies to the others as well.
constexpr TFactor JointedRock[] = {Divided(ppGammaUnsat),
                                   Divided(ppGammaSat),
                                   {plfDivider, {{ppGRef, 1}, {ppERef, 1}, {ppERef, 2}, {ppG, 2}}},
                                   {plfDivider, {{ppCRef, 1}, {ppCRef, 2}, {ppCRef, 3}}},
                                   {plfTanDivider, {{ppPhi, 1}, {ppPhi, 2}, {ppPhi, 3}}},
                                   {plfTanDivider, {{ppPsi, 1}, {ppPsi, 2}, {ppPsi, 3}}},
                                   {plfDivider, {{ppTension, 1}, {ppTension, 2}, {ppTension, 3}}}};
constexpr TFactor UserDefined[] = {Divided(ppGammaUnsat), Divided(ppGammaSat)};

// The other soil models carry no factors.
std::span<const TFactor> FactorsOfSoil(int SoilModel)
{
    switch (SoilModel) {
    case smvLinearElastic:
        return LinearElastic;
    case smvMohrCoulomb:
        return MohrCoulomb;
    case smvHardeningSoil:
        return HardeningSoil;
    case smvHSSmall:
        return HSSmall;
    case smvSoftSoil:
    case smvSoftSoilCreep:
        return SoftSoil;
    case smvJointedRock:
        return JointedRock;
    case smvModifiedCamClay:
        return CamClay;
    case smvUserDefined:
        return UserDefined;
    default:
        return {};
    }
}

std::span<const TFactor> FactorsOfClass(const TClassInfo& Class)
{
    // Classes are compared by address, without regard to inheritance, so a derived class needs its
    // own row, as TMatEmbeddedPile2D has. The array is local, but its spans refer to the tables
    // above and stay valid after the return.
    const std::pair<const TClassInfo*, std::span<const TFactor>> Classes[] = {
        {&TMatAnchor2D::StaticClass(), Anchor2D},
        {&TMatAnchor3D::StaticClass(), Anchor3D},
        {&TMatGeoGrid::StaticClass(), GeoGrid},
        {&TMatPlate2D::StaticClass(), Plate2D},
        {&TMatBeam::StaticClass(), Weight3D},
        {&TMatPlate3D::StaticClass(), Weight3D},
        {&TMatGroundAnchor::StaticClass(), GroundAnchor},
        {&TMatEmbeddedPile::StaticClass(), Pile},
        {&TMatEmbeddedPile2D::StaticClass(), Pile}};
    for (const auto& [Owner, Factors] : Classes)
        if (Owner == &Class)
            return Factors;
    return {};
}

std::span<const TFactor> FactorsOf(const TClassInfo& Class, int SoilModel)
{
    // The soil model counts just for TMatSoil itself; for other classes it is ignored.
    return &Class == &TMatSoil::StaticClass() ? FactorsOfSoil(SoilModel) : FactorsOfClass(Class);
}

std::span<const TFactorMember> UserParameter(int Indexer)
{
    // Built once, on the first call, and kept, so that the one-element spans cut from it stay
    // valid.
    static const auto Members = [] {
        std::array<TFactorMember, TMatSoil::UserParameterCount> Result;
        for (int Index = 0; Index < TMatSoil::UserParameterCount; ++Index)
            Result[std::size_t(Index)] = {ppUser, Index + 1};
        return Result;
    }();
    // Indices count from 1: 3 gives the element at position 2, which is {ppUser, 3}. Each user
    // parameter is a group of its own.
    if (Indexer < 1 || Indexer > TMatSoil::UserParameterCount)
        return {};
    return std::span(Members).subspan(std::size_t(Indexer) - 1, 1);
}
} // namespace

std::optional<TAllowedLoadCaseFactorType> LoadCaseFactorType(const TClassInfo& MaterialClass, int SoilModel,
                                                             TMatPropKind Kind, int Indexer)
{
    // User parameters are handled before the tables, which do not contain them.
    if (SoilModel == smvUserDefined && Kind == ppUser) {
        const auto Members = UserParameter(Indexer);
        return Members.empty() ? std::nullopt
                               : std::optional(TAllowedLoadCaseFactorType{plfDivider, Members});
    }
    // Kind and Indexer must both match. In jointed rock, ppPhi with index 2 is found, but ppPhi
    // with index -1 is not.
    for (const TFactor& Factor : FactorsOf(MaterialClass, SoilModel))
        for (const TFactorMember& Member : Factor.Used())
            if (Member.Kind == Kind && Member.Indexer == Indexer)
                return TAllowedLoadCaseFactorType{Factor.Operator, Factor.Used()};
    return std::nullopt;
}

std::span<const TFactorMember> FactorGroupOf(const TClassInfo& MaterialClass, int SoilModel,
                                             TMatPropKind Kind)
{
    // Here the kind alone decides, so the first group with any index of that kind is returned.
    for (const TFactor& Factor : FactorsOf(MaterialClass, SoilModel))
        if (const auto Group = Factor.Used();
            std::ranges::find(Group, Kind, &TFactorMember::Kind) != Group.end())
            return Group;
    return {};
}

double ApplyFactor(TLoadCaseFactorOperator Operator, double Base, double Factor)
{
    switch (Operator) {
    case plfDivider:
        return Base / Factor;
    case plfMultiplier:
        return Base * Factor;
    case plfTanDivider:
        // The factor works on the tangent: 30 degrees with a factor of 1.25 gives atan(0.5774 /
        // 1.25), or 24.8 degrees, and not 24.
        return std::atan(std::tan(Base * RadiansPerDegree) / Factor) / RadiansPerDegree;
    case plfDependency:
        break;
    }
    return Base;
}

double FactorBetween(TLoadCaseFactorOperator Operator, double Base, double Value, double PreviousFactor)
{
    // With a zero on either side the quotient would be zero, infinite or undefined, so the known
    // factor is kept.
    if (Base == 0 || Value == 0 || Operator == plfDependency)
        return PreviousFactor;
    switch (Operator) {
    case plfMultiplier:
        return Value / Base;
    case plfTanDivider:
        return std::tan(Base * RadiansPerDegree) / std::tan(Value * RadiansPerDegree);
    default:
        // Inverts the division: a base value of 10 and a case value of 8 give a factor of 1.25.
        return Base / Value;
    }
}
