/*
 * Keeps what every soil shares, whatever its model, and swaps a strategy object in and out as the
 * soil model changes. Changes arrive in DoUpdateParameters with the changed kind as trigger; a new
 * model first replaces the strategy and its properties, and the update then goes on as an
 * initialization. Drainage, void ratios and interface factors are settled before the strategy
 * updates, so it works on consistent shared values. FStrategy is null for a soil without a model,
 * so each use checks for it or follows from a check. Assignment recreates the strategy before the
 * values are copied, because the model's properties have to exist by then.
 */
#include "materials/soil/SoilMaterial.h"

#include "core/program/Toggles.h"
#include "materials/MaterialCases.h"
#include "materials/MaterialClient.h"
#include "materials/soil/SoilStrategies.h"

#include <cmath>

namespace {
// Differences below this count as rounding, both between two interface factors and around the -1
// that files use for K0.
constexpr double FactorTolerance = 1e-8;

// What every soil has, whatever its model, with the place in the stored array.
constexpr TMatPropertyDeclaration SoilProperties[] = {{ppGRef, 0},
                                                      {ppCRef, 3},
                                                      {ppPhi, 2},
                                                      {ppPsi, 4},
                                                      {ppVerticalRef, 5},
                                                      {ppCIncr, 6},
                                                      {ppK0, 7},
                                                      {ppGammaUnsat, 8},
                                                      {ppGammaSat, 9},
                                                      {ppPermPrimaryHorizontal, 10},
                                                      {ppPermVertical, 11},
                                                      {ppRInter, 12},
                                                      {ppPermSecondaryHorizontal, 13},
                                                      {ppTension, 15},
                                                      {ppUDPower, 16},
                                                      {ppVerticalIncr, 17},
                                                      {ppGIncr, 18},
                                                      {ppNinit, 19},
                                                      {ppNMin, 20},
                                                      {ppNMax, 21},
                                                      {ppGammaPore, 22},
                                                      {ppRayleighAlpha, 24},
                                                      {ppRayleighBeta, 25},
                                                      {ppCk, 26},
                                                      {ppNuU, 27},
                                                      {ppUDPRef, 28},
                                                      {ppEinit},
                                                      {ppEMin},
                                                      {ppEMax},
                                                      {ppDInter},
                                                      {ppSkemptonB},
                                                      {ppKwRefN},
                                                      {ppRInterRsdStrength, 90},
                                                      {ppK0Primary, 100},
                                                      {ppK0Secondary, 101},
                                                      {ppOCR, 102},
                                                      {ppPOP, 103},
                                                      {ppSoilRatioSmall},
                                                      {ppSoilRatioMedium},
                                                      {ppSoilRatioLarge},
                                                      {ppPsiUnsat, 109},
                                                      {ppSres, 111},
                                                      {ppSsat, 110},
                                                      {ppGn, 113},
                                                      {ppGa, 112},
                                                      {ppGl, 114},
                                                      {ppPsiK, 105},
                                                      {ppPsiS, 106},
                                                      {ppHydraulicModel, 116},
                                                      {ppFlowDataModel, 117},
                                                      {ppSoilModel},
                                                      {ppUserDefinedIndex},
                                                      {ppDrainage},
                                                      {ppDilatancyCutOff},
                                                      {ppUndrainedBehaviour},
                                                      {ppInterfaceStrength},
                                                      {ppConsiderGapClosure},
                                                      {ppK0PrimaryIsK0Secondary},
                                                      {ppK0CalculationType}};

// What every soil with a model has besides.
constexpr TMatPropertyDeclaration ModelProperties[] = {{ppSetToDefaultsAdvanced},
                                                       {ppNu, 1},
                                                       {ppDataSetFlow},
                                                       {ppModelFlow},
                                                       {ppUDModelFlow},
                                                       {ppSoilTypeFlow},
                                                       {ppLowerUpper},
                                                       {ppUsdaSoilType},
                                                       {ppStaringUpperSoilType},
                                                       {ppStaringLowerSoilType},
                                                       {ppM50},
                                                       {ppSetToDefaultsFlow},
                                                       {ppTablePsiPermSat},
                                                       {ppSplinePsiPerm},
                                                       {ppSplinePsiSat}};
} // namespace

TMatSoil::TMatSoil(TSvkObjectManager* Manager) : TSvkMaterial(Manager)
{
    // Only the shared properties exist after construction. FStrategy is still null, and the
    // model's properties come with CreateStrategy.
    AddProperties(SoilProperties);
}

// Defined here and not in the header, which only forward-declares TMatSoilStrategy: the unique_ptr
// needs the complete type to delete it.
TMatSoil::~TMatSoil() = default;

void TMatSoil::InitializeMaterialProps()
{
    TSvkMaterial::InitializeMaterialProps();
    // Set after the base class's defaults, so these win where both give a value. With both
    // interface factors at 1, UpdateInterface classifies a new soil as rigid; the initial porosity
    // of 1/3 corresponds to a void ratio of 0.5.
    static constexpr std::pair<TMatPropKind, double> Defaults[] = {{ppRInter, 1},
                                                                   {ppRInterRsdStrength, 1},
                                                                   {ppConsiderGapClosure, 1},
                                                                   {ppNinit, 1.0 / 3},
                                                                   {ppNMax, 0.999},
                                                                   {ppNuU, 0.495},
                                                                   {ppCk, 1e15},
                                                                   {ppK0Primary, 1},
                                                                   {ppK0Secondary, 1},
                                                                   {ppEMax, MaxVoidRatio},
                                                                   {ppOCR, 1},
                                                                   {ppPsiUnsat, 10000}};
    for (const auto& [Kind, Default] : Defaults)
        SetValue(Kind, Default);
}

bool TMatSoil::SupportsDrainage(TDrainageSetting Value) const
{
    return !FStrategy || FStrategy->SupportsDrainage(Value);
}

TDrainageSetting TMatSoil::GetRecommendedDrainageSetting() const
{
    // Without a model the present setting is returned, so a caller that compares the two sees
    // nothing to change.
    return FStrategy ? FStrategy->GetRecommendedDrainageSetting() : Drainage();
}

double TMatSoil::CalcDefaultK0() const
{
    return FStrategy ? FStrategy->CalcDefaultK0() : NoK0;
}

const TUserModel* TMatSoil::UserModel() const
{
    return FStrategy ? FStrategy->UserModel() : nullptr;
}

bool TMatSoil::IsDisabledChoice(TMatPropKind Kind, int Value) const
{
    // These two kinds are decided here without asking the base class. Drainage goes through
    // SupportsDrainage, so a soil without a model has no drainage type disabled.
    if (Kind == ppDrainage)
        return !SupportsDrainage(TDrainageSetting(Value));
    if (Kind == ppUDModelFlow)
        return Value == udfmLinear && !GetMaterialClient().AllowFlowLinearUserDefined;
    return TSvkMaterial::IsDisabledChoice(Kind, Value);
}

// --- Following changes

// Values go with their model, unless a switch keeps them between a model and its extension. References to the
// project's material cases move on to those of the same caption for the new model.
void TMatSoil::ReplaceStrategy()
{
    // Old is read again after CreateStrategy has destroyed the strategy it came from, so the
    // traits must outlive the strategy object.
    const TSoilModelTraits* Old = FStrategy ? &FStrategy->Traits() : nullptr;
    // With the same model nothing is rebuilt and all values stay. This also makes a second call
    // for the same model a no-op, which DoAssign relies on when its own change of model has
    // already been followed.
    if (Old && Old->SoilModel == SoilModel())
        return;
    // Copied before CreateStrategy removes the old model's properties. Only editable parameters
    // are kept, since the others are derived and get computed anew.
    std::vector<std::pair<TMatPropKind, double>> Kept;
    if (Old && IsToggleOn(QStringLiteral("MATERIALS_COPY_VALUE_ON_MODEL_CHANGE")))
        for (const TMatProperty& Property : Properties())
            if (Property.IsParameter() && Property.Editable())
                Kept.emplace_back(Property.ParameterType(), Property.Value());
    // Also collected before the swap, while the references still belong to the old model.
    std::array<const TLoadCase*, MaxMaterialCases> Cases;
    for (int Case = 0; Case < MaxMaterialCases; ++Case)
        Cases[std::size_t(Case)] = ProjectCaseOf(*this, Case);

    CreateStrategy();

    // The kept values return only if one model is the base of the other, in either direction.
    // Between unrelated models the new defaults stand. With the toggle off, Kept is empty and the
    // loop does nothing.
    if (Old && FStrategy &&
        (Old->BaseModel == SoilModel() || FStrategy->Traits().BaseModel == Old->SoilModel))
        for (const auto& [Kind, Value] : Kept)
            SetValue(Kind, Value);
    for (int Case = 0; Case < MaxMaterialCases; ++Case)
        if (const TLoadCase* OldCase = Cases[std::size_t(Case)]) {
            const auto* Project = GetMaterialClient().ProjectMaterialCases.GetLoadCase(Case);
            // Cleared first, so that a case without a counterpart of the same caption ends up with
            // no reference instead of one to a case of the old model.
            SetLoadCaseRef(Case, {});
            if (const TLoadCase* NewCase =
                    Project->MaterialCases->GetLoadCaseByMaterial(OldCase->Caption(), *this))
                NewCase->CopyToMaterial(*this, Case);
        }
}

void TMatSoil::CreateStrategy()
{
    // The old strategy goes before the properties it works on, and the new one is created before
    // its own are added, because its traits list them.
    FStrategy.reset();
    RemovePropertiesOfSoilModel();
    FStrategy = TMatSoilStrategy::Create(SoilModel(), *this);
    // A value without a model ends here, with the shared properties only and the drainage type
    // untouched.
    if (!FStrategy)
        return;
    AddProperties(ModelProperties, true);
    AddProperties(FStrategy->Traits().Properties, true);
    if (FStrategy->Traits().HasUnloadingReloadingNu)
        SetCaption(ppNu, QStringLiteral("@n#_ur#"));
    // Takes the first supported drainage type in enumeration order, but only if the present one is
    // not supported: the loop condition is already false for a supported setting and becomes false
    // once one is found.
    for (int Setting = dsDrained; Setting <= dsNonPorous && !SupportsDrainage(Drainage()); ++Setting)
        if (SupportsDrainage(TDrainageSetting(Setting))) {
            SetDrainage(TDrainageSetting(Setting));
            // Makes the tension cut-off follow the forced setting. If the change was already
            // handled, DrainageChanged returns at once.
            DrainageChanged();
        }
    // Has to come last, since the defaults are written into properties that were added just above.
    FStrategy->SetModelDefaults();
}

void TMatSoil::DrainageChanged()
{
    // Acts only on a real transition, by comparing with the setting remembered from the last call.
    // Going from drained to Undrained C switches the cut-off off; going back switches it on with
    // zero tension. Changes between other types leave an entered tension alone.
    const TDrainageSetting Setting = Drainage();
    if (Setting == FPreviousDrainage)
        return;
    // Total strengths know no tension cut-off.
    if (Setting == dsUndrainedC)
        SetValue(ppTensionCutOff, false);
    else if (FPreviousDrainage == dsUndrainedC) {
        SetValue(ppTensionCutOff, true);
        SetValue(ppTension, 0);
    }
    // Stored after the comparison, which needs the old setting to recognise that Undrained C was
    // left.
    FPreviousDrainage = Setting;
}

void TMatSoil::ApplyDrainageToWaterParameters()
{
    // Material that holds water keeps its entered weights and permeabilities. For other material
    // the saturated weight drops to the unsaturated one, so 17 and 20 become 17 and 17, and
    // nothing can flow.
    if (HoldsWater())
        return;
    SetValue(ppGammaSat, Value(ppGammaUnsat));
    for (const TMatPropKind Kind : {ppPermPrimaryHorizontal, ppPermSecondaryHorizontal, ppPermVertical})
        SetValue(Kind, 0);
}

void TMatSoil::DoUpdateParameters(TMatPropKind Trigger)
{
    TSvkMaterial::DoUpdateParameters(Trigger);
    if (Trigger == ppSoilModel) {
        ReplaceStrategy();
        // After a change of model everything below must run as for freshly read values, since the
        // properties are new and their dependent values, captions and states are not set yet.
        Trigger = ppInitialize;
    }
    const TMaterialClient& Client = GetMaterialClient();
    const bool Initialize = Trigger == ppInitialize;
    if (Initialize) {
        if (SoilModel() != smvUserDefined)
            SetValue(ppUserDefinedIndex, 0);
        // The last axis name is the vertical one, so an axis y gives the caption y_ref#.
        const QChar Axis = Client.AxisNames().back();
        SetCaption(ppVerticalRef, Axis + QLatin1String("_ref#"));
        SetCaption(ppVerticalIncr, Axis + QLatin1String("_inc#"));
        // Read values are no transition: a soil loaded as Undrained C must not have its cut-off
        // changed as if the user had just chosen that type.
        FPreviousDrainage = Drainage();
    }
    SetEditable({ppGammaSat, ppGammaPore}, HoldsWater());
    // The saturated weight is read-only in this state, so it has to follow the unsaturated weight
    // here.
    if (Trigger == ppGammaUnsat && !HoldsWater())
        SetValue(ppGammaSat, Value(ppGammaUnsat));
    if (Trigger == ppDrainage)
        DrainageChanged();
    SetVisible({ppRayleighAlpha, ppRayleighBeta}, Client.Dynamics);
    UpdateVoidRatios(Trigger);
    UpdateInterface(Trigger);
    // Runs last because the strategy may build on the values settled above, and may override
    // editability or visibility set there.
    if (FStrategy)
        FStrategy->Update(Trigger);
}

void TMatSoil::UpdateVoidRatios(TMatPropKind Trigger)
{
    // ppEinit holds a porosity, unlike ppEMin and ppEMax, which hold void ratios. It is capped at
    // the porosity of the largest void ratio.
    if (Trigger == ppInitialize || Trigger == ppNinit)
        SetValue(ppEinit, std::min(Value(ppNinit), PorosityOf(MaxVoidRatio)));
    const double Initial = VoidRatioOf(Value(ppEinit));
    if (Trigger == ppInitialize) {
        // Widens the limits where needed so that the initial state lies between them. With an
        // initial porosity of 1/3 (void ratio 0.5) and a minimum porosity of 0.5 (void ratio 1),
        // ppEMin becomes 0.5.
        SetValue(ppEMin, std::min(Initial, VoidRatioOf(Value(ppNMin))));
        SetValue(ppEMax, std::max(Initial, VoidRatioOf(Value(ppNMax))));
        SetValue(ppDilatancyCutOff, false);
        SetEditable(ppDilatancyCutOff, false);
    }
    // From here the porosities follow the void ratios, never the reverse: an entered ppEMin of 1
    // makes ppNMin 0.5. Only initialization reads ppNMin and ppNMax as input.
    SetValue(ppNinit, Value(ppEinit));
    SetValue(ppNMin, PorosityOf(Value(ppEMin)));
    SetValue(ppNMax, PorosityOf(Value(ppEMax)));
    SetEditable({ppEMin, ppEMax}, IsOn(ppDilatancyCutOff));
}

void TMatSoil::UpdateInterface(TMatPropKind Trigger)
{
    // The residual factor can't exceed the interface factor. Lowering ppRInter from 0.8 to 0.6
    // takes a residual of 0.7 down to 0.6.
    if (Value(ppRInter) < Value(ppRInterRsdStrength))
        SetValue(ppRInterRsdStrength, Value(ppRInter));
    if (Trigger == ppInitialize) {
        // Derives the strength type from the factors, and the order of the tests matters. A zero
        // residual means manual, whatever ppRInter is; 0.995 with 0.995 is rigid; 0.7 with 0.5 is
        // manual with residual strength; 0.7 with 0.7 is plain manual.
        const bool HasResidual = std::abs(Value(ppRInterRsdStrength) - Value(ppRInter)) > FactorTolerance;
        SetValue(ppInterfaceStrength, Value(ppRInterRsdStrength) == 0 ? sevManual
                                      : Value(ppRInter) > 0.99        ? sevRigid
                                      : HasResidual                   ? sevManualWithRsdStrength
                                                                      : sevManual);
    }
    const int Strength = Choice(ppInterfaceStrength);
    if (Trigger == ppInitialize || Trigger == ppInterfaceStrength) {
        SetEditable(ppRInter, Strength != sevRigid);
        SetVisible(ppRInterRsdStrength, Strength == sevManualWithRsdStrength);
        // Rigid means exactly 1, so a factor of 0.995 that was classified as rigid is rounded up
        // here.
        if (Strength == sevRigid)
            SetValue(ppRInter, 1);
    }
    // Must follow the step that sets ppRInter to 1, or the residual factor would keep the value
    // from before. It also replaces a zero residual by the interface factor.
    if (Strength != sevManualWithRsdStrength)
        SetValue(ppRInterRsdStrength, Value(ppRInter));
    SetEditable(ppDInter, false);
}

// --- Files have -1 where there is no K0.

double TMatSoil::PreprocessLoadValue(TMatPropKind Kind, double Value) const
{
    // Compared with a tolerance because a stored -1 may come back slightly off. A K0 of -1 is read
    // as 1e10; other kinds pass unchanged.
    return (Kind == ppK0Primary || Kind == ppK0Secondary) && std::abs(Value + 1) < FactorTolerance ? NoK0
                                                                                                   : Value;
}

double TMatSoil::PreprocessSaveValue(TMatPropKind Kind, double Value) const
{
    // An exact comparison suffices, since NoK0 is assigned as a constant and not computed.
    return (Kind == ppK0Primary || Kind == ppK0Secondary) && Value == NoK0 ? -1 : Value;
}

std::vector<double> TMatSoil::SaveToArrayOfDoubles(int Count, const TUnitConverter& Units, int MaterialCase)
{
    std::vector<double> Values = TSvkMaterial::SaveToArrayOfDoubles(Count, Units, MaterialCase);
    // Fitting applies to the values of a material case only; with a negative MaterialCase the
    // array of the base class is returned as it is. The fit changes the array, not the properties.
    if (FStrategy && MaterialCase >= 0)
        FStrategy->FitDesignValues(Values, Units, MaterialCase);
    return Values;
}

// --- Validation

void TMatSoil::DoValidate(TValidation& Validation) const
{
    TSvkMaterial::DoValidate(Validation);
    if (FStrategy)
        FStrategy->Validate(Validation);
}

bool TMatSoil::ValidateLoadCase(int MaterialCase, const TValidateEventFunc& OnEvent) const
{
    TValidation Validation(*this, MaterialCase, OnEvent);
    // Calls the base class's checks by name, because DoValidate of this class would also run the
    // strategy's full Validate. Here the strategy contributes only ValidateLoadCase.
    TSvkMaterial::DoValidate(Validation);
    if (FStrategy)
        FStrategy->ValidateLoadCase(Validation);
    return Validation.Result();
}

bool TMatSoil::CheckDesignValues(int MaterialCase, const TValidateEventFunc& OnEvent) const
{
    TValidation Validation(*this, MaterialCase, OnEvent);
    // Leaves out the general checks, so without a strategy no check is made at all.
    if (FStrategy)
        FStrategy->CheckDesignValues(Validation);
    return Validation.Result();
}

void TMatSoil::DoAssign(const TSvkObject& Source)
{
    const auto* Soil = dynamic_cast<const TMatSoil*>(&Source);
    if (Soil) {
        // Updates are held back while the model is set, so ReplaceStrategy is called explicitly to
        // make sure the right properties exist.
        const TSuspendedUpdates Suspended(*this);
        SetSoilModel(Soil->SoilModel());
        ReplaceStrategy();
        // Copied along so that the assigned drainage type is not taken for a switch, which would
        // overwrite the assigned tension cut-off.
        FPreviousDrainage = Soil->FPreviousDrainage;
    }
    TSvkMaterial::DoAssign(Source);
    // Both soils have the same model by now, so the source has a strategy whenever this one does.
    // A source that is no soil gets only the base class's assignment.
    if (Soil && FStrategy)
        FStrategy->Assign(*Soil->FStrategy);
}
