/*
 * Sets out at compile time, with one table row for each soil model, which properties the model
 * adds, which drainage types it admits and which strategy class serves it. Small helpers build the
 * arrays, Join lets one model extend the array of another, and the rows of SoilModels refer to the
 * results. TMatSoilStrategy::Create finds the row of a model number and calls the function in that
 * row with the traits and the soil. A place in the stored array has a meaning only together with
 * the model, as models use the same places for different kinds.
 */
#include "materials/soil/SoilStrategies.h"

#include <algorithm>

// What each soil model adds to a soil: its properties with their place in the stored array, and its traits.
namespace {
// Keeps the order, First before Second, and takes the length from both arguments, so no count has
// to be kept by hand. Nothing is merged: a kind that occurs in both arrays would occur twice in
// the result.
template <std::size_t A, std::size_t B, typename T>
constexpr std::array<T, A + B> Join(const std::array<T, A>& First, const std::array<T, B>& Second)
{
    std::array<T, A + B> Result = {};
    std::ranges::copy(First, Result.begin());
    std::ranges::copy(Second, Result.begin() + A);
    return Result;
}
// The number of arguments sets the length of the array, so adding a property to a list below needs
// no other change.
template <typename... T> constexpr auto Properties(const T&... Items)
{
    return std::array<TMatPropertyDeclaration, sizeof...(T)>{TMatPropertyDeclaration(Items)...};
}
template <typename... T> constexpr auto Kinds(T... Items)
{
    return std::array<TMatPropKind, sizeof...(T)>{Items...};
}
// For a property with its own place in the stored array. Within the array of one model no place
// occurs twice, and a new property has to keep to that.
constexpr TMatPropertyDeclaration At(int IndexInArray, TMatPropKind Kind)
{
    return {.Kind = Kind, .IndexInArray = IndexInArray};
}
// For kinds that occur several times in a model, told apart by Indexer, which counts from 1. In
// the jointed rock, the strength and the angles of planes 2 and 3 lie 5 places apart: ppCRef at 36
// and 41, ppPhi at 37 and 42. E_1 has -1 instead of a place, while the ppGRef and ppNu that go
// with it have places 0 and 1.
constexpr TMatPropertyDeclaration Numbered(int Indexer, int IndexInArray, TMatPropKind Kind,
                                           const char* Caption = nullptr, TMatPropertyType Type = mptOfKind)
{
    return {.Kind = Kind, .IndexInArray = IndexInArray, .Indexer = Indexer, .Type = Type, .Caption = Caption};
}
// Names no place, so the default of the declaration holds. ppEUrRef is such a property: the
// hardening soil works it out from ppGRef on initialization.
constexpr TMatPropertyDeclaration Derived(TMatPropKind Kind)
{
    return {.Kind = Kind};
}

constexpr auto Elastic = Properties(Derived(ppERef), Derived(ppEOed), Derived(ppVs), Derived(ppVp),
                                    Derived(ppEIncr), Derived(ppCVRef));
constexpr auto MohrCoulomb = Join(Properties(Derived(ppTensionCutOff)), Elastic);

// Takes the places 30 to 39, each once. Place 38 is ppK0Nc here but ppLambdaModified in
// Compression, so stored values can't be read without knowing the model.
constexpr auto HardeningSoil =
    Properties(Derived(ppUseAlternatives), Derived(ppTensionCutOff), At(39, ppE50Ref), At(37, ppEOedRef),
               Derived(ppEUrRef), Derived(ppERefOedDiv50), Derived(ppERefUrDiv50), At(33, ppPower),
               At(34, ppPref), At(36, ppRf), At(30, ppM), At(31, ppKFac), At(35, ppGi0Ref), At(38, ppK0Nc),
               Derived(ppCc), Derived(ppCs), At(32, ppDInter));
// Extends the array above, so its own places have to lie outside 30 to 39.
constexpr auto HSSmall =
    Join(HardeningSoil, Properties(Derived(ppFailureCriterion), At(48, ppG0ref), At(49, ppGamma07)));

// The models with a modified compression index.
constexpr auto Compression = Properties(
    Derived(ppUseAlternatives), At(38, ppLambdaModified), At(37, ppKappaModified), At(31, ppLambdaDivKappa),
    At(33, ppPower), At(34, ppPref), At(30, ppM), At(36, ppK0Nc), Derived(ppCc), Derived(ppCs));
constexpr auto SoftSoil = Join(Compression, Properties(Derived(ppTensionCutOff)));
// Compression leaves place 39 free, which is why this can be joined to it for both models with
// creep.
constexpr auto Creep = Properties(At(39, ppMuModified), Derived(ppCa));
constexpr auto SoftSoilCreep = Join(SoftSoil, Creep);
constexpr auto SekiguchiOhtaEVP =
    Join(Join(Compression, Creep), Properties(At(40, ppAlphaModified), At(41, ppDotV0)));

// Angles of the first plane are stored as sines, those of the others as they are.
constexpr auto JointedRock = Properties(
    Derived(ppTensionCutOff1), Derived(ppTensionCutOff2), Derived(ppTensionCutOff3),
    Numbered(1, -1, ppERef, "E_1"), Numbered(1, 0, ppGRef), Numbered(1, 1, ppNu, "@n#_1# (nu)"),
    Numbered(2, 31, ppERef, "E_2"), Numbered(2, 32, ppNu, "@n#_2# (nu)"), Numbered(2, 33, ppG, "G_2"),
    Derived(ppNumberOfPlanesIndex), At(30, ppNumberOfPlanes), Numbered(1, 3, ppCRef), Numbered(2, 36, ppCRef),
    Numbered(3, 41, ppCRef), Numbered(1, 2, ppPhi), Numbered(2, 37, ppPhi, nullptr, mptParameter),
    Numbered(3, 42, ppPhi, nullptr, mptParameter), Numbered(1, 4, ppPsi),
    Numbered(2, 38, ppPsi, nullptr, mptParameter), Numbered(3, 43, ppPsi, nullptr, mptParameter),
    Numbered(1, 34, ppAlpha), Numbered(2, 39, ppAlpha), Numbered(3, 44, ppAlpha), Numbered(1, 35, ppAlpha2),
    Numbered(2, 40, ppAlpha2), Numbered(3, 45, ppAlpha2), Numbered(1, 15, ppTension),
    Numbered(2, 46, ppTension), Numbered(3, 47, ppTension));

// The modified indices have the places, the same ones as in Compression. ppLambda and ppKappa
// follow from them and the void ratio.
constexpr auto ModifiedCamClay =
    Properties(At(38, ppLambdaModified), At(37, ppKappaModified), At(36, ppK0Nc), Derived(ppLambda),
               Derived(ppKappa), At(31, ppLambdaDivKappa), At(30, ppM), At(33, ppPower), At(34, ppPref));

// Places 41 and 42 are passed over between ppEps1fETX and ppA2.
constexpr auto AnisotropicShearStrength =
    Properties(At(30, ppGurSu), At(31, ppSuCTX), Derived(ppDSu), Derived(ppSuARef), At(35, ppSuDSS),
               At(36, ppSuP), At(37, ppTau0), At(38, ppEps1fCTX), Derived(ppGammafA), At(39, ppGammafDSS),
               At(40, ppEps1fETX), Derived(ppGammafP), At(43, ppA2));

constexpr auto HoekBrown =
    Properties(Derived(ppERef), At(30, ppSigCi), At(31, ppMi), At(32, ppGSI), At(33, ppPower), At(34, ppPref),
               At(35, ppDisturbance), At(36, ppPsiMax), At(37, ppSigPsi), At(38, ppGIni), At(39, ppSigCc),
               At(40, ppFS), At(41, ppXMod), At(42, ppIPot));

// Built by a loop, as the number of user parameters is a constant of TMatSoil. Parameter 1 goes to
// element 5, behind the five fixed properties, and has place 30 in the stored array. One more
// fixed property needs both the 5 in the size and the 4 in the loop raised.
constexpr auto UserDefined = [] {
    std::array<TMatPropertyDeclaration, 5 + TMatSoil::UserParameterCount> Result = {};
    std::ranges::copy(Properties(Derived(ppUserDLLName), Derived(ppUserModel), Derived(ppEOedRef),
                                 Derived(ppPower), Derived(ppPref)),
                      Result.begin());
    for (int Indexer = 1; Indexer <= TMatSoil::UserParameterCount; ++Indexer)
        Result[std::size_t(4 + Indexer)] = Numbered(Indexer, Indexer + 29, ppUser);
    return Result;
}();

// The lists of kinds grow in steps from this one, so a kind added here reaches each model whose
// row names one of them. Rows that end in {} have an empty list.
constexpr auto CommonWithoutFactor =
    Kinds(ppMaterialName, ppSoilModel, ppColor, ppDilatancyCutOff, ppEinit, ppEMin, ppEMax, ppNu, ppSkemptonB,
          ppNuU, ppUndrainedBehaviour, ppRayleighAlpha, ppRayleighBeta);
constexpr auto AdvancedWithoutFactor = Join(CommonWithoutFactor, Kinds(ppSetToDefaultsAdvanced));
constexpr auto ElasticWithoutFactor = Join(AdvancedWithoutFactor, Kinds(ppVerticalRef, ppCVRef, ppVs, ppVp));
constexpr auto MohrCoulombWithoutFactor = Join(ElasticWithoutFactor, Kinds(ppTensionCutOff));
// Serves the variant with small-strain stiffness as well, hence ppGamma07 and ppFailureCriterion,
// which HardeningSoil itself doesn't add.
constexpr auto HardeningSoilWithoutFactor =
    Join(AdvancedWithoutFactor, Kinds(ppPower, ppUseAlternatives, ppCc, ppCs, ppPref, ppK0Nc, ppVerticalRef,
                                      ppRf, ppTensionCutOff, ppGamma07, ppFailureCriterion));
// Shared with the creep model, hence ppMuModified and ppCa.
constexpr auto SoftSoilWithoutFactor =
    Join(AdvancedWithoutFactor, Kinds(ppLambdaModified, ppKappaModified, ppUseAlternatives, ppCc, ppCs,
                                      ppTensionCutOff, ppK0Nc, ppM, ppKwRefN, ppMuModified, ppCa));
constexpr auto CamClayWithoutFactor = Join(CommonWithoutFactor, Kinds(ppLambda, ppKappa, ppK0Nc));
constexpr auto JointedRockWithoutFactor =
    Join(CommonWithoutFactor, Kinds(ppNumberOfPlanesIndex, ppAlpha, ppAlpha2, ppTensionCutOff1,
                                    ppTensionCutOff2, ppTensionCutOff3));

// A plain function pointer beside the traits lets the whole table be constexpr.
struct TSoilModel
{
    TSoilModelTraits Traits;
    std::unique_ptr<TMatSoilStrategy> (*Create)(const TSoilModelTraits&, TMatSoil&);
};
// Gives every strategy class a function of the same signature, as the Create pointer needs. A
// class fits if it can be made from the traits and the soil.
template <typename T>
std::unique_ptr<TMatSoilStrategy> CreateStrategy(const TSoilModelTraits& Traits, TMatSoil& Soil)
{
    return std::make_unique<T>(Traits, Soil);
}

// One bit for each drainage type, so a row combines them with |: D | N admits dsDrained and
// dsNonPorous. The enumerators have to stay below 8 to fit in std::uint8_t.
constexpr std::uint8_t D = 1 << dsDrained, A = 1 << dsUndrainedA, B = 1 << dsUndrainedB,
                       C = 1 << dsUndrainedC, N = 1 << dsNonPorous;

// Columns: the model that it extends, drainage types, Poisson's ratio of unloading, default K0, default K0
// from K0nc.
constexpr TSoilModel SoilModels[] = {
    {{smvLinearElastic, smvNone, D | A | C | N, false, true, false, Elastic, ElasticWithoutFactor},
     CreateStrategy<TMatSoilLinearElasticStrategy>},
    {{smvMohrCoulomb, smvNone, D | A | B | C | N, false, true, false, MohrCoulomb, MohrCoulombWithoutFactor},
     CreateStrategy<TMatSoilMohrCoulombStrategy>},
    {{smvHardeningSoil, smvNone, D | A | B, true, true, true, HardeningSoil, HardeningSoilWithoutFactor},
     CreateStrategy<TMatSoilHardeningSoilStrategy>},
    {{smvHSSmall, smvHardeningSoil, D | A | B, true, true, true, HSSmall, HardeningSoilWithoutFactor},
     CreateStrategy<TMatSoilHardeningSoilSmallStrainStrategy>},
    {{smvSoftSoil, smvNone, D | A, true, true, true, SoftSoil, SoftSoilWithoutFactor},
     CreateStrategy<TMatSoilSoftSoilStrategy>},
    {{smvSoftSoilCreep, smvSoftSoil, D | A, true, true, true, SoftSoilCreep, SoftSoilWithoutFactor},
     CreateStrategy<TMatSoilSoftSoilCreepStrategy>},
    {{smvJointedRock, smvNone, D | N, false, false, false, JointedRock, JointedRockWithoutFactor},
     CreateStrategy<TMatSoilJointedRockStrategy>},
    {{smvModifiedCamClay, smvNone, D | A, false, true, true, ModifiedCamClay, CamClayWithoutFactor},
     CreateStrategy<TMatSoilModifiedCamClayStrategy>},
    {{smvAnisotropicShearStrength, smvNone, D | B | C, false, false, false, AnisotropicShearStrength, {}},
     CreateStrategy<TMatSoilAnisotropicShearStrengthStategy>},
    {{smvHoekBrown, smvNone, D | N, false, true, false, HoekBrown, {}},
     CreateStrategy<TMatSoilHoekBrownStrategy>},
    {{smvSekiguchiOhta, smvNone, D | A, true, true, true, Compression, {}},
     CreateStrategy<TMatSoilSekiguchiOhtaStrategy>},
    {{smvSekiguchiOhtaEVP, smvSekiguchiOhta, D | A, true, true, true, SekiguchiOhtaEVP, {}},
     CreateStrategy<TMatSoilSekiguchiOhtaEVPStrategy>},
    {{smvUserDefined, smvNone, D | A | N, false, true, false, UserDefined, {}},
     CreateStrategy<TMatSoilUserDefinedStrategy>},
};
} // namespace

// Gives nullptr for a number without a row, so a caller has to reckon with that. The strategy
// receives a reference to the traits in the table itself, which lasts as long as the program.
std::unique_ptr<TMatSoilStrategy> TMatSoilStrategy::Create(int SoilModel, TMatSoil& Soil)
{
    for (const auto& [Traits, CreateIt] : SoilModels)
        if (Traits.SoilModel == SoilModel)
            return CreateIt(Traits, Soil);
    return nullptr;
}
