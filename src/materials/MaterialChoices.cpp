/*
 * Holds the fixed tables that turn the small integer choices of material sets into untranslated
 * texts, and soil models into names and file codes. ChoiceTexts finds the text table of a property
 * kind, which the caller then indexes with the enum value. The other functions search one table of
 * soil models, so a model added there is known to the name lookup and to both code conversions. It
 * is constant data throughout, so there is no state to prepare and no order of calls.
 */
#include "materials/MaterialChoices.h"

namespace {
// The position of a text is the enum value that it stands for, so these arrays must keep the order
// and length of the enums in the header: "Multi-linear" at 1 belongs to ipsrMultiLinear. A text
// inserted in the middle would relabel the values after it.
constexpr const char* SkinResistanceTexts[] = {"Linear", "Multi-linear", "Layer dependent"};
constexpr const char* ElasticitySettingTexts[] = {"Elastic", "Elastoplastic",
                                                  "Elastoplastic with residual strength"};
constexpr const char* PileTypeTexts[] = {"Predefined", "User-defined"};
constexpr const char* PredefinedPileTypeTexts[] = {"Massive circular pile", "Circular tube",
                                                   "Massive square pile"};
constexpr const char* StrengthEnumerationValueTexts[] = {"Rigid", "Manual", "Manual with residual strength"};
constexpr const char* DrainageSettingTexts[] = {"Drained", "Undrained (A)", "Undrained (B)", "Undrained (C)",
                                                "Non-porous"};
constexpr const char* UndrainedBehaviourTexts[] = {"Standard", "Manual"};
constexpr const char* K0CalculationTypeTexts[] = {"Manual", "Automatic"};
constexpr const char* FailureCriterionTexts[] = {"Mohr-Coulomb", "Matsuoka-Nakai"};
constexpr const char* NumberOfPlanesTexts[] = {"1 plane", "2 planes", "3 planes"};
constexpr const char* FlowDataSetTexts[] = {"Standard", "Hypres", "USDA", "Staring", "User-defined"};
constexpr const char* FlowModelTexts[] = {"Van Genuchten", "Approx. Van Genuchten"};
constexpr const char* UDFlowModelTexts[] = {"Van Genuchten", "Linear", "Spline", "Saturated"};
// The subsoil comes first because ipulLower is 0.
constexpr const char* LowerOrUpperTexts[] = {"Subsoil", "Topsoil"};
constexpr const char* M50Texts[] = {"0 - 50", "50 - 150", "150 - 2000"};
constexpr const char* FlowSoilTypeTexts[] = {"Coarse", "Medium",    "Medium fine",
                                             "Fine",   "Very fine", "Organic"};
constexpr const char* UsdaSoilTypeTexts[] = {
    "Sand",      "Loamy sand",      "Sandy loam", "Loam",       "Silt", "Silt loam", "Sandy clay loam",
    "Clay loam", "Silty clay loam", "Sandy clay", "Silty clay", "Clay"};
constexpr const char* StaringUpperSoilTypeTexts[] = {
    "Non-loamy sand (B1)", "Loamy sand (B2)",   "Very loamy sand (B3)", "Extremely loamy sand (B4)",
    "Coarse sand (B5)",    "Boulder clay (B6)", "Sandy loam (B7)",      "Silt loam (B8)",
    "Clayey loam (B9)",    "Light clay (B10)",  "Heavy clay (B11)",     "Very heavy clay (B12)",
    "Loam (B13)",          "Heavy loam (B14)",  "Peaty sand (B15)",     "Sandy peat (B16)",
    "Peaty clay (B17)",    "Clayey peat (B18)"};
constexpr const char* StaringLowerSoilTypeTexts[] = {
    "Non-loamy sand (O1)",   "Loamy sand (O2)",   "Very loamy sand (O3)", "Extremely loamy sand (O4)",
    "Coarse sand (O5)",      "Boulder clay (O6)", "River loam (O7)",      "Sandy loam (O8)",
    "Silt loam (O9)",        "Clayey loam (O10)", "Light clay (O11)",     "Heavy clay (O12)",
    "Very heavy clay (O13)", "Loam (O14)",        "Heavy loam (O15)",     "Oligotrophic peat (O16)",
    "Eutrophic peat (O17)",  "Peaty layer (O18)"};

struct TChoice
{
    TMatPropKind Kind;
    // A view of one of the arrays above, whose static storage keeps it valid for callers. It
    // carries the length, which the file reader uses as the bound for a stored elasticity (3
    // texts, so 0 to 2).
    std::span<const char* const> Texts;
};

constexpr TChoice Choices[] = {
    {ppSkinResistance, SkinResistanceTexts},
    {ppElasticity, ElasticitySettingTexts},
    {ppPileType, PileTypeTexts},
    {ppPredefinedPileType, PredefinedPileTypeTexts},
    {ppInterfaceStrength, StrengthEnumerationValueTexts},
    {ppDrainage, DrainageSettingTexts},
    {ppUndrainedBehaviour, UndrainedBehaviourTexts},
    {ppK0CalculationType, K0CalculationTypeTexts},
    {ppFailureCriterion, FailureCriterionTexts},
    {ppNumberOfPlanesIndex, NumberOfPlanesTexts},
    {ppDataSetFlow, FlowDataSetTexts},
    {ppModelFlow, FlowModelTexts},
    {ppUDModelFlow, UDFlowModelTexts},
    {ppLowerUpper, LowerOrUpperTexts},
    {ppM50, M50Texts},
    {ppSoilTypeFlow, FlowSoilTypeTexts},
    {ppUsdaSoilType, UsdaSoilTypeTexts},
    {ppStaringUpperSoilType, StaringUpperSoilTypeTexts},
    {ppStaringLowerSoilType, StaringLowerSoilTypeTexts},
};

// Ties a value of ppSoilModel to its number in the materials file. The two often differ: hardening
// soil is 3 in the program and 6 in the file.
struct TSoilModel
{
    int Value;
    int FileCode;
    const char* Caption;
};

// User-defined models have the file codes 21 to 30, one per model of a library.
constexpr int FirstUserDefinedCode = 21;
constexpr int LastUserDefinedCode = 30;

// Values and file codes must both stay unique, as the searches below stop at the first match.
constexpr TSoilModel SoilModels[] = {
    {smvNone, 0, ""},
    {smvLinearElastic, 1, "Linear elastic"},
    {smvMohrCoulomb, 2, "Mohr-Coulomb"},
    {smvHardeningSoil, 6, "Hardening soil"},
    {smvHSSmall, 19, "HS small"},
    {smvSoftSoil, 4, "Soft soil"},
    {smvSoftSoilCreep, 8, "Soft soil creep"},
    {smvJointedRock, 18, "Jointed rock"},
    {smvModifiedCamClay, 5, "Modified Cam-Clay"},
    {smvAnisotropicShearStrength, 12, "NGI-ADP"},
    {smvHoekBrown, 15, "Hoek-Brown"},
    {smvSekiguchiOhta, 31, "Sekiguchi-Ohta (Inviscid)"},
    {smvSekiguchiOhtaEVP, 32, "Sekiguchi-Ohta (Viscid)"},
    {smvUserDefined, FirstUserDefinedCode, "User-defined"},
};
} // namespace

std::span<const char* const> ChoiceTexts(TMatPropKind Kind)
{
    for (const TChoice& Choice : Choices)
        if (Choice.Kind == Kind)
            return Choice.Texts;
    return {};
}

QString GetSoilModelName(int SoilModel)
{
    for (const TSoilModel& Model : SoilModels)
        if (Model.Value == SoilModel)
            return QString::fromLatin1(Model.Caption);
    return QStringLiteral("Unused %1").arg(SoilModel);
}

// A user-defined model gives 21, the first code of its range. Which model of the library is meant
// is not part of the soil model value, so it has to be kept apart, as the file reader does with
// ppUserDefinedIndex.
int SoilModelToFileCode(int SoilModel)
{
    for (const TSoilModel& Model : SoilModels)
        if (Model.Value == SoilModel)
            return Model.FileCode;
    return 0;
}

int FileCodeToSoilModel(int FileCode)
{
    // The range is tested before the table, which knows only 21 of it: code 25 gives
    // smvUserDefined here but would end as 0 below.
    if (FileCode >= FirstUserDefinedCode && FileCode <= LastUserDefinedCode)
        return smvUserDefined;
    // Code 4 gives smvSoftSoil (5). Code 3 has no entry and ends as 0, which callers cannot tell
    // from smvNone.
    for (const TSoilModel& Model : SoilModels)
        if (Model.FileCode == FileCode)
            return Model.Value;
    return 0;
}
