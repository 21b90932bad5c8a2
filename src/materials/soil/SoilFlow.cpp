/*
 * Keeps the groundwater-flow properties of a soil consistent after a change. UpdateFlowParameters
 * is the entry: on initialisation it decodes the two stored codes into choices, on other triggers
 * it adjusts the texture or the soil class. It then encodes the choices again, copies the table
 * record of the chosen class into the properties and sets what is visible and editable. The steps
 * share their state through the property values, so each reads what earlier ones have set, and
 * their order matters.
 */
#include "materials/MaterialClient.h"
#include "materials/ParameterTolerances.h"
#include "materials/soil/FlowModels.h"
#include "materials/soil/SoilStrategies.h"

#include <cmath>

// The groundwater-flow parameters of a soil. Files keep the data set with its soil class as one code, and the
// model of the curve as another; the rest follows from the tables of the data sets.
namespace {
constexpr double DefaultPsiUnsat = 10000; // m
// In the order of TMaterialClient::AxisNames.
constexpr TMatPropKind Permeabilities[] = {ppPermPrimaryHorizontal, ppPermSecondaryHorizontal,
                                           ppPermVertical};

// These numbers are the stored codes of the curve, so they must keep their values.
enum THydraulicModel { hmVanGenuchten = 1, hmLinear = 2, hmSpline = 5, hmSaturated = 6 };

// Clay and silt of a typical soil of each class, in percent; sand is the rest.
constexpr TSoilTexture StandardTextures[] = {{10, 13}, {19, 41}, {19, 74}, {46, 26}, {74, 11}};
// Indexed by the choice of ppUsdaSoilType, so the order must follow that list. The first entry
// leaves 100 - 4 - 4 = 92 percent sand.
constexpr TSoilTexture UsdaTextures[] = {{4, 4},   {6, 11},  {11, 26}, {20, 40}, {6, 87},  {14, 65},
                                         {28, 12}, {34, 34}, {34, 55}, {42, 5},  {48, 45}, {70, 13}};

bool IsPreset(double A, double B)
{
    // The relative part matters for large presets: at 10000 it allows a further 0.00001.
    return std::abs(A - B) <= ParameterTolerance + 1e-9 * std::abs(B);
}

// Codes are stored as doubles; -1 for what is none.
int CodeOf(double Value)
{
    // Rounds, so that 299.9999 is read as 300. A value that is no number fails both comparisons
    // and gives -1.
    return Value >= 0 && Value < 1000 ? int(std::lround(Value)) : -1;
}
} // namespace

// Call it with the property that has just changed, or with ppInitialize after loading. Triggers
// without a case of their own still run the common steps at the end.
void TMatSoilStrategy::UpdateFlowParameters(TMatPropKind Trigger)
{
    // Without a third dimension the second horizontal permeability follows the first. This comes
    // before the comparison with the defaults, which looks at all three.
    if (!GetMaterialClient().Is3D())
        SetValue(ppPermSecondaryHorizontal, Value(ppPermPrimaryHorizontal));

    switch (Trigger) {
    case ppInitialize:
        // The data set must be decoded first, as the meaning of the hydraulic code depends on it.
        DecodeFlowDataModel(CodeOf(Value(ppFlowDataModel)));
        SetFlowModelFromHydraulicModel(CodeOf(Value(ppHydraulicModel)));
        for (int Axis = 0; Axis < 3; ++Axis)
            FSoil.SetCaption(Permeabilities[Axis],
                             QStringLiteral("k_%1#").arg(GetMaterialClient().AxisNames()[Axis]));
        SetDefaultSoilRatios();
        // Must be settled before ApplyFlowRecord, which overwrites the permeabilities when the
        // switch is on. Loaded values that differ from the table turn it off and so survive.
        if (Choice(ppDataSetFlow) != fdsUserDefined)
            SetValue(ppSetToDefaultsFlow, FlowParametersAreDefaults());
        break;
    case ppDataSetFlow:
        ResetFlowDataSet();
        [[fallthrough]];
    case ppLowerUpper:
    case ppSoilTypeFlow:
    case ppUsdaSoilType:
    case ppStaringUpperSoilType:
    case ppStaringLowerSoilType:
        SetDefaultSoilRatios();
        break;
    case ppSoilRatioSmall:
    case ppSoilRatioMedium:
        BalanceSoilRatios(Trigger);
        break;
    default:
        break;
    }
    // Encoded only now, since balancing the texture may have changed the soil class. After
    // loading, this also replaces an unknown code by the one of the fallback.
    SetValue(ppFlowDataModel, EncodeFlowDataModel());
    SetValue(ppHydraulicModel, HydraulicModel());
    ApplyFlowRecord();
    FSoil.ApplyDrainageToWaterParameters();
    // Comes after ApplyFlowRecord, as it may lock permeabilities that were made editable there.
    ShowFlowParameters();
}

// Unknown codes count as a fine soil of the standard data set.
void TMatSoilStrategy::DecodeFlowDataModel(int Code)
{
    // The hundreds choose the data set and the rest the soil. Code 152 is Hypres with soil 2 and
    // layer choice 1; code 507 is the upper Staring table with soil 7 / 3 = 2 and M50 choice 7 % 3
    // = 1.
    const int Rest = Code % 100;
    const auto Take = [&](TFlowDataSet DataSet, TMatPropKind TypeKind, int Type) {
        // A soil beyond the list leaves the data set and the soil untouched, and the fallback at
        // the end takes over.
        if (Type >= int(ChoiceTexts(TypeKind).size()))
            return false;
        SetValue(ppDataSetFlow, DataSet);
        SetValue(TypeKind, Type);
        return true;
    };
    bool Known = false;
    // Integer division would turn -1 into 0, the standard data set, so negative codes are kept
    // apart.
    switch (Code < 0 ? -1 : Code / 100) {
    case 0:
        Known = Take(fdsStandard, ppSoilTypeFlow, Rest);
        break;
    case 1:
        Known = Take(fdsHypres, ppSoilTypeFlow, Rest % 50);
        SetValue(ppLowerUpper, Rest / 50);
        break;
    case 2:
        Known = Take(fdsUsda, ppUsdaSoilType, Rest);
        break;
    case 3:
    case 5: {
        const bool IsUpper = Code / 100 == 5;
        Known = Take(fdsStaring, IsUpper ? ppStaringUpperSoilType : ppStaringLowerSoilType, Rest / 3);
        SetValue(ppLowerUpper, IsUpper ? ipulUpper : ipulLower);
        SetValue(ppM50, Rest % 3);
        break;
    }
    case 4:
        // The rest is ignored, so each code from 400 to 499 means user-defined.
        SetValue(ppDataSetFlow, fdsUserDefined);
        Known = true;
        break;
    }
    if (!Known)
        Take(fdsStandard, ppSoilTypeFlow, fstFine);
}

// The inverse of DecodeFlowDataModel; the two must change together.
int TMatSoilStrategy::EncodeFlowDataModel() const
{
    const bool IsUpper = Choice(ppLowerUpper) == ipulUpper;
    switch (Choice(ppDataSetFlow)) {
    case fdsHypres:
        // The step of 50 for the layer leaves room for 50 soil types.
        return 100 + Choice(ppSoilTypeFlow) + (IsUpper ? 50 : 0);
    case fdsUsda:
        return 200 + Choice(ppUsdaSoilType);
    case fdsStaring:
        // Three codes per soil, one for each M50 choice: upper soil 4 with M50 choice 2 gives 500
        // + 12 + 2 = 514. An M50 choice of 3 would run into the next soil.
        return (IsUpper ? 500 + 3 * Choice(ppStaringUpperSoilType)
                        : 300 + 3 * Choice(ppStaringLowerSoilType)) +
               Choice(ppM50);
    case fdsUserDefined:
        return 400;
    default:
        return Choice(ppSoilTypeFlow);
    }
}

void TMatSoilStrategy::SetFlowModelFromHydraulicModel(int Code)
{
    if (Choice(ppDataSetFlow) == fdsUserDefined) {
        // A code that matches none of the three counts as van Genuchten.
        SetValue(ppUDModelFlow, Code == hmLinear      ? udfmLinear
                                : Code == hmSpline    ? udfmSpline
                                : Code == hmSaturated ? udfmSaturated
                                                      : udfmVanGenuchten);
        return;
    }
    const bool IsStandard = Choice(ppDataSetFlow) == fdsStandard;
    const bool Approximates = IsStandard ? Code == hmSpline || Code == hmSaturated : Code == hmLinear;
    SetValue(ppModelFlow, Approximates ? fmApproxVanGenuchten : fmVanGenuchten);
}

int TMatSoilStrategy::HydraulicModel() const
{
    if (Choice(ppDataSetFlow) != fdsUserDefined)
        return Choice(ppModelFlow) == fmVanGenuchten ? hmVanGenuchten : hmLinear;
    // Indexed by the choice of ppUDModelFlow, so the order must follow that list; choice 2 gives
    // code 5.
    static constexpr THydraulicModel Models[] = {hmVanGenuchten, hmLinear, hmSpline, hmSaturated};
    return Models[Choice(ppUDModelFlow)];
}

// A newly chosen data set starts with its first soil.
void TMatSoilStrategy::ResetFlowDataSet()
{
    for (const TMatPropKind Kind : {ppModelFlow, ppUDModelFlow, ppSoilTypeFlow, ppLowerUpper, ppUsdaSoilType,
                                    ppStaringUpperSoilType, ppStaringLowerSoilType})
        SetValue(Kind, 0);
    SetValue(ppM50, ipM50Large);
}

// Overwrites the three fractions with those typical of the chosen class. Staring, user-defined and
// organic soils have no such texture and keep the fractions they had.
void TMatSoilStrategy::SetDefaultSoilRatios()
{
    const int DataSet = Choice(ppDataSetFlow), Type = Choice(ppSoilTypeFlow);
    const TSoilTexture* Texture = nullptr;
    if (DataSet == fdsUsda)
        Texture = &UsdaTextures[Choice(ppUsdaSoilType)];
    else if ((DataSet == fdsStandard || DataSet == fdsHypres) && Type != fstOrganic)
        Texture = &StandardTextures[Type];
    if (!Texture)
        return;
    SetValue(ppSoilRatioSmall, Texture->Clay);
    SetValue(ppSoilRatioMedium, Texture->Silt);
    SetValue(ppSoilRatioLarge, Texture->Sand());
}

// The fraction that the user changed holds; the soil class follows from the texture.
void TMatSoilStrategy::BalanceSoilRatios(TMatPropKind Changed)
{
    const TMatPropKind Other = Changed == ppSoilRatioSmall ? ppSoilRatioMedium : ppSoilRatioSmall;
    // The other fraction gives way only when the sum would pass 100. With clay at 60 and silt
    // raised to 70, clay drops to 30 and sand to 0; with 20 and 30, both stay and sand is 50.
    SetValue(Other, std::min(Value(Other), 100 - Value(Changed)));
    const TSoilTexture Texture{Value(ppSoilRatioSmall), Value(ppSoilRatioMedium)};
    SetValue(ppSoilRatioLarge, Texture.Sand());
    // The new class selects another table record, which ApplyFlowRecord then reads. Staring and
    // user-defined sets are not classified by texture.
    if (Choice(ppDataSetFlow) == fdsUsda)
        SetValue(ppUsdaSoilType, UsdaSoilType(Texture));
    else if (Choice(ppDataSetFlow) != fdsStaring && Choice(ppDataSetFlow) != fdsUserDefined)
        SetValue(ppSoilTypeFlow, StandardSoilType(Texture));
}

// Null for a user-defined data set, so callers must test the result. Staring keeps a separate
// choice of soil for each layer, and the layer decides which one counts.
const TFlowPDBrec* TMatSoilStrategy::FlowRecord() const
{
    const auto Layer = TLowerOrUpper(Choice(ppLowerUpper));
    switch (Choice(ppDataSetFlow)) {
    case fdsStandard:
        return &StandardFlowRecord(TFlowSoilType(Choice(ppSoilTypeFlow)));
    case fdsHypres:
        return &HypresFlowRecord(TFlowSoilType(Choice(ppSoilTypeFlow)), Layer);
    case fdsUsda:
        return &UsdaFlowRecord(TUsdaSoilType(Choice(ppUsdaSoilType)));
    case fdsStaring:
        return Layer == ipulUpper ? &StaringFlowRecord(TStaringUpperSoilType(Choice(ppStaringUpperSoilType)))
                                  : &StaringFlowRecord(TStaringLowerSoilType(Choice(ppStaringLowerSoilType)));
    default:
        return nullptr;
    }
}

bool TMatSoilStrategy::FlowParametersAreDefaults() const
{
    const TFlowPDBrec* Record = FlowRecord();
    if (!Record) // a user-defined data set has no defaults to differ from
        return true;
    // The tables have one permeability, so all three directions are compared with the same Ks.
    const auto IsDefault = [&](TMatPropKind Kind) { return IsPreset(Value(Kind), Record->Ks); };
    return std::ranges::all_of(Permeabilities, IsDefault) && IsPreset(Value(ppPsiUnsat), DefaultPsiUnsat);
}

void TMatSoilStrategy::ApplyFlowRecord()
{
    const TFlowPDBrec* Record = FlowRecord();
    const bool Defaults = Record && IsOn(ppSetToDefaultsFlow);
    const bool AllowFlow = GetMaterialClient().AllowFlow;
    // Locked only while the table supplies the values. With the switch off, for user-defined sets
    // or without flow they stay open to the user.
    SetEditable({ppPermPrimaryHorizontal, ppPermSecondaryHorizontal, ppPermVertical, ppPsiUnsat},
                !(Defaults && AllowFlow));
    if (!Record || !AllowFlow)
        return;
    // The switch governs only the permeabilities and ppPsiUnsat; the curve below follows the
    // record in either case.
    if (Defaults) {
        for (const TMatPropKind Kind : Permeabilities)
            SetValue(Kind, Record->Ks);
        SetValue(ppPsiUnsat, DefaultPsiUnsat);
    }
    // The record has water contents while the properties are degrees of saturation, hence the
    // division by Thetas: 0.05 and 0.40 would give 0.125. Full saturation is then 1.
    const std::pair<TMatPropKind, double> Values[] = {
        {ppGn, Record->Gn},  {ppGa, Record->Ga},
        {ppGl, Record->Gl},  {ppSres, Record->Thetar / Record->Thetas},
        {ppSsat, 1},         {ppPsiK, Record->Hk},
        {ppPsiS, Record->Hs}};
    for (const auto& [Kind, Value] : Values)
        SetValue(Kind, Value);
}

void TMatSoilStrategy::ShowFlowParameters()
{
    const TMaterialClient& Client = GetMaterialClient();
    const bool ShowFlow = Client.AllowFlow && FSoil.HoldsWater();
    const int DataSet = Choice(ppDataSetFlow), UserModel = Choice(ppUDModelFlow);
    const bool IsStandard = DataSet == fdsStandard, IsHypres = DataSet == fdsHypres,
               IsUsda = DataSet == fdsUsda, IsStaring = DataSet == fdsStaring,
               IsUser = DataSet == fdsUserDefined;
    const bool IsUpper = Choice(ppLowerUpper) == ipulUpper;
    // The same condition under which SetDefaultSoilRatios finds a texture, so fractions are shown
    // only where they belong to a class.
    const bool HasTexture = IsUsda || ((IsStandard || IsHypres) && Choice(ppSoilTypeFlow) != fstOrganic);
    const bool HasCurve = IsUser && UserModel == udfmVanGenuchten,
               IsLinear = IsUser && UserModel == udfmLinear;

    // One row per property, with the condition for its data set. The curve parameters appear for
    // user-defined sets only, although ApplyFlowRecord fills them for the others too.
    const std::pair<TMatPropKind, bool> Shown[] = {{ppDataSetFlow, true},
                                                   {ppModelFlow, IsHypres || IsUsda || IsStaring},
                                                   {ppUDModelFlow, IsUser},
                                                   {ppSoilTypeFlow, IsStandard || IsHypres},
                                                   {ppLowerUpper, IsHypres || IsStaring},
                                                   {ppUsdaSoilType, IsUsda},
                                                   {ppStaringUpperSoilType, IsStaring && IsUpper},
                                                   {ppStaringLowerSoilType, IsStaring && !IsUpper},
                                                   {ppSoilRatioSmall, HasTexture},
                                                   {ppSoilRatioMedium, HasTexture},
                                                   {ppSoilRatioLarge, HasTexture},
                                                   {ppSetToDefaultsFlow, !IsUser},
                                                   {ppSres, HasCurve},
                                                   {ppSsat, HasCurve},
                                                   {ppGn, HasCurve},
                                                   {ppGa, HasCurve},
                                                   {ppGl, HasCurve},
                                                   {ppPsiK, IsLinear},
                                                   {ppPsiS, IsLinear}};
    for (const auto& [Kind, IsShown] : Shown)
        SetVisible(Kind, ShowFlow && IsShown);
    // Outside the table because it does not depend on whether the soil holds water.
    SetVisible(ppPsiUnsat, Client.AllowFlow);
    SetVisible(ppPermSecondaryHorizontal, Client.Is3D());
    // Sand is the remainder of clay and silt and so is never entered.
    SetEditable(ppSoilRatioLarge, false);
    // Overrides what ApplyFlowRecord has set, so it has to run afterwards.
    if (!FSoil.HoldsWater())
        SetEditable({ppPermPrimaryHorizontal, ppPermSecondaryHorizontal, ppPermVertical}, false);
}
