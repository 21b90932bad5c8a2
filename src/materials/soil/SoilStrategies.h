#pragma once

#include "materials/Validation.h"
#include "materials/soil/SoilMaterial.h"

struct TFlowPDBrec;

// The constant data of a soil model.
struct TSoilModelTraits
{
    TSoilModelValue SoilModel;
    TSoilModelValue BaseModel;    // that this one extends; smvNone for a model of its own
    std::uint8_t DrainageTypes;   // a bit for each TDrainageSetting that the model allows
    bool HasUnloadingReloadingNu; // Poisson's ratio is that of unloading and reloading
    bool HasDefaultK0;
    bool DefaultK0FromK0nc; // and the stress history; otherwise from the friction angle
    std::span<const TMatPropertyDeclaration> Properties;
    // Properties that no partial factor applies to, hidden while a template of factors is edited.
    std::span<const TMatPropKind> WithoutFactor;
};

// The part of a soil material that belongs to its soil model: one class per model. It works on the properties
// of its soil and keeps no values of its own.
class TMatSoilStrategy
{
public:
    // Returns null for a value without a model.
    static std::unique_ptr<TMatSoilStrategy> Create(int SoilModel, TMatSoil& Soil);
    // Copies the strategy's own state, not the soil's properties, from a strategy of the same model.
    virtual void Assign(const TMatSoilStrategy& Source);

    TMatSoilStrategy(const TSoilModelTraits& Traits, TMatSoil& Soil) : FTraits(Traits), FSoil(Soil) {}
    virtual ~TMatSoilStrategy() = default;

    const TSoilModelTraits& Traits() const { return FTraits; }
    bool SupportsDrainage(TDrainageSetting Value) const { return FTraits.DrainageTypes >> Value & 1; }

    virtual void SetModelDefaults();
    virtual TDrainageSetting GetRecommendedDrainageSetting() const { return Drainage(); }
    virtual bool AffectsDefaultK0(TMatPropKind Kind) const
    {
        return Kind == ppNu || Kind == ppPhi || Kind == ppK0Nc;
    }
    double CalcDefaultK0() const;
    // Whether the parameters behind a switch have their default values. The switches are ppK0CalculationType,
    // ppSetToDefaultsAdvanced and ppSetToDefaultsFlow; true for any other kind.
    bool ParametersAreDefaults(TMatPropKind Switch) const;

    // Recomputes the derived values: the model's own, then flow parameters, K0 and switches.
    void Update(TMatPropKind Trigger);
    virtual void Validate(TSvkMaterial::TValidation& Validation) const;
    virtual void ValidateLoadCase(TSvkMaterial::TValidation&) const {}
    virtual void CheckDesignValues(TSvkMaterial::TValidation&) const {}
    // Makes the values that the kernel gets for a material case consistent.
    virtual void FitDesignValues(std::span<double>, const TUnitConverter&, int) {}

    // Of user-defined soils.
    virtual const TUserModel* UserModel() const { return nullptr; }

protected:
    virtual void UpdateParameters(TMatPropKind Trigger) = 0;
    // Whether the advanced parameters have the values that "Set to default values" gives them.
    virtual bool AdvancedParametersAreDefaults() const { return true; }

    const TMatSoil& Soil() const { return FSoil; }
    TMatSoil& Soil() { return FSoil; }

    // --- The soil's properties, in standard units
    double Value(TMatPropKind Kind, int Indexer = -1) const { return FSoil.Value(Kind, Indexer); }
    int Choice(TMatPropKind Kind) const { return FSoil.Choice(Kind); }
    bool IsOn(TMatPropKind Kind) const { return FSoil.IsOn(Kind); }
    void SetValue(TMatPropKind Kind, double Value, int Indexer = -1) { FSoil.SetValue(Kind, Value, Indexer); }
    void SetVisible(TMatPropKind Kind, bool Value, int Indexer = -1)
    {
        FSoil.SetVisible(Kind, Value, Indexer);
    }
    void SetEditable(TMatPropKind Kind, bool Value, int Indexer = -1)
    {
        FSoil.SetEditable(Kind, Value, Indexer);
    }
    void SetVisible(std::initializer_list<TMatPropKind> Kinds, bool Value) { FSoil.SetVisible(Kinds, Value); }
    void SetEditable(std::initializer_list<TMatPropKind> Kinds, bool Value)
    {
        FSoil.SetEditable(Kinds, Value);
    }
    void Hide(std::initializer_list<TMatPropKind> Kinds) { FSoil.Hide(Kinds); }
    void ClearText(TMatPropKind Kind) { FSoil.SetText(Kind, {}); }
    void SetTextChoices(TMatPropKind Kind, const QStringList& Choices)
    {
        FSoil.SetTextChoices(Kind, Choices);
    }
    void DescribeUserParameter(int Indexer, const QString& Caption, TUnit Units, const QString& UnitText)
    {
        FSoil.DescribeUserParameter(Indexer, Caption, Units, UnitText);
    }
    TDrainageSetting Drainage() const { return FSoil.Drainage(); }
    bool IsUndrained() const { return Drainage() >= dsUndrainedA && Drainage() <= dsUndrainedC; }
    double VoidRatio() const;
    double SinPhi() const { return Value(ppPhi); }

    // --- Shared by several models
    static constexpr double DefaultPref = 1e5; // N/m2
    // Keeps E, G, Eoed and the wave velocities consistent.
    void UpdateElasticParameters(TMatPropKind Trigger);
    void UpdateUndrainedParameters(TMatPropKind Trigger);
    // Without a cut-off the tensile strength is unlimited. The file stores only the strength.
    void UpdateTensionCutOff(TMatPropKind Trigger, TMatPropKind CutOff = ppTensionCutOff, int Indexer = -1);
    bool TensionCutOffIsDefault() const { return IsOn(ppTensionCutOff) && Value(ppTension) == 0; }
    bool UndrainedBehaviourIsStandard() const { return FSoil.Choice(ppUndrainedBehaviour) == ubStandard; }
    // Shear stiffness from the swelling index at the reference pressure.
    double ShearStiffnessOfSwelling(double KappaModified) const;
    // Modified indices and their classical counterparts, whichever the user enters.
    void UpdateCompressionIndices(TMatPropKind Trigger);
    void UpdateCreepIndex(TMatPropKind Trigger, TMatPropKind ModifiedIndex);

    // "The value is too high. A value ≤ 0.3 is recommended." with the question whether to change it.
    static QString Recommendation(const char* Finding, const char* Advice, double Value);
    static void CheckStiffness(TSvkMaterial::TValidation& Validation, TMatPropKind Modulus, int Indexer = -1);
    void CheckPoissonRatio(TSvkMaterial::TValidation& Validation) const;
    void CheckUnloadingReloadingNu(TSvkMaterial::TValidation& Validation) const;
    void CheckDilatancyAngle(TSvkMaterial::TValidation& Validation) const;
    void CheckCompressionIndices(TSvkMaterial::TValidation& Validation, TMatPropKind Lambda,
                                 TMatPropKind Kappa) const;
    void CheckCreepIndex(TSvkMaterial::TValidation& Validation, TMatPropKind ModifiedIndex) const;
    void CheckInterfaceStrength(TSvkMaterial::TValidation& Validation) const;

private:
    void UpdateWaveVelocities();
    void UpdateCaptionsForDrainageSetting();
    void UpdateK0Settings(TMatPropKind Trigger);
    void ShowK0Settings();

    // Flow parameters: the data set and its soil class give the curve and, by default, the permeabilities.
    void UpdateFlowParameters(TMatPropKind Trigger);
    void DecodeFlowDataModel(int Code);
    int EncodeFlowDataModel() const;
    void SetFlowModelFromHydraulicModel(int Code);
    int HydraulicModel() const;
    void ResetFlowDataSet();
    void SetDefaultSoilRatios();
    void BalanceSoilRatios(TMatPropKind Changed);
    const TFlowPDBrec* FlowRecord() const;
    bool FlowParametersAreDefaults() const;
    void ApplyFlowRecord();
    void ShowFlowParameters();

    const TSoilModelTraits& FTraits;
    TMatSoil& FSoil;
    bool FK0PrimaryIsDefault = false;
    bool FK0SecondaryIsDefault = false;
};

class TMatSoilLinearElasticStrategy : public TMatSoilStrategy
{
public:
    using TMatSoilStrategy::TMatSoilStrategy;
    TDrainageSetting GetRecommendedDrainageSetting() const override;
    void Validate(TSvkMaterial::TValidation& Validation) const override;

protected:
    void UpdateParameters(TMatPropKind Trigger) override;
    bool AdvancedParametersAreDefaults() const override;
};

class TMatSoilMohrCoulombStrategy : public TMatSoilStrategy
{
public:
    using TMatSoilStrategy::TMatSoilStrategy;
    TDrainageSetting GetRecommendedDrainageSetting() const override;
    void Validate(TSvkMaterial::TValidation& Validation) const override;

protected:
    void UpdateParameters(TMatPropKind Trigger) override;
    bool AdvancedParametersAreDefaults() const override;
};

class TMatSoilHardeningSoilStrategy : public TMatSoilStrategy
{
public:
    using TMatSoilStrategy::TMatSoilStrategy;
    void SetModelDefaults() override;
    TDrainageSetting GetRecommendedDrainageSetting() const override;
    bool AffectsDefaultK0(TMatPropKind Kind) const override;
    void Validate(TSvkMaterial::TValidation& Validation) const override;
    void ValidateLoadCase(TSvkMaterial::TValidation& Validation) const override;
    void CheckDesignValues(TSvkMaterial::TValidation& Validation) const override;
    void FitDesignValues(std::span<double> Values, const TUnitConverter& Units, int MaterialCase) override;

protected:
    void UpdateParameters(TMatPropKind Trigger) override;
    bool AdvancedParametersAreDefaults() const override;

private:
    void UpdateDilatancyCutOff(TMatPropKind Trigger);
    void FitCap();
};

class TMatSoilHardeningSoilSmallStrainStrategy : public TMatSoilHardeningSoilStrategy
{
public:
    using TMatSoilHardeningSoilStrategy::TMatSoilHardeningSoilStrategy;
    void SetModelDefaults() override;
    void Validate(TSvkMaterial::TValidation& Validation) const override;
};

class TMatSoilSoftSoilStrategy : public TMatSoilStrategy
{
public:
    using TMatSoilStrategy::TMatSoilStrategy;
    void SetModelDefaults() override;
    void Validate(TSvkMaterial::TValidation& Validation) const override;

protected:
    void UpdateParameters(TMatPropKind Trigger) override;
    bool AdvancedParametersAreDefaults() const override;

private:
    void UpdateM();
};

class TMatSoilSoftSoilCreepStrategy : public TMatSoilSoftSoilStrategy
{
public:
    using TMatSoilSoftSoilStrategy::TMatSoilSoftSoilStrategy;
    void Validate(TSvkMaterial::TValidation& Validation) const override;

protected:
    void UpdateParameters(TMatPropKind Trigger) override;
};

class TMatSoilSekiguchiOhtaStrategy : public TMatSoilStrategy
{
public:
    using TMatSoilStrategy::TMatSoilStrategy;
    void Validate(TSvkMaterial::TValidation& Validation) const override;

protected:
    void UpdateParameters(TMatPropKind Trigger) override;
    bool AdvancedParametersAreDefaults() const override;
};

// The viscid form of the model.
class TMatSoilSekiguchiOhtaEVPStrategy : public TMatSoilSekiguchiOhtaStrategy
{
public:
    using TMatSoilSekiguchiOhtaStrategy::TMatSoilSekiguchiOhtaStrategy;
    void Validate(TSvkMaterial::TValidation& Validation) const override;

protected:
    void UpdateParameters(TMatPropKind Trigger) override;
};

class TMatSoilJointedRockStrategy : public TMatSoilStrategy
{
public:
    using TMatSoilStrategy::TMatSoilStrategy;
    void SetModelDefaults() override;
    void Validate(TSvkMaterial::TValidation& Validation) const override;

protected:
    void UpdateParameters(TMatPropKind Trigger) override;
};

class TMatSoilModifiedCamClayStrategy : public TMatSoilStrategy
{
public:
    using TMatSoilStrategy::TMatSoilStrategy;
    void SetModelDefaults() override;
    void Validate(TSvkMaterial::TValidation& Validation) const override;

protected:
    void UpdateParameters(TMatPropKind Trigger) override;
};

class TMatSoilHoekBrownStrategy : public TMatSoilStrategy
{
public:
    using TMatSoilStrategy::TMatSoilStrategy;
    void SetModelDefaults() override;
    void Validate(TSvkMaterial::TValidation& Validation) const override;

protected:
    void UpdateParameters(TMatPropKind Trigger) override;
};

class TMatSoilAnisotropicShearStrengthStategy : public TMatSoilStrategy
{
public:
    using TMatSoilStrategy::TMatSoilStrategy;
    void SetModelDefaults() override;
    void Validate(TSvkMaterial::TValidation& Validation) const override;

protected:
    void UpdateParameters(TMatPropKind Trigger) override;
};

class TMatSoilUserDefinedStrategy : public TMatSoilStrategy
{
public:
    using TMatSoilStrategy::TMatSoilStrategy;
    void Assign(const TMatSoilStrategy& Source) override;
    void SetModelDefaults() override;
    void Validate(TSvkMaterial::TValidation& Validation) const override;
    const TUserModel* UserModel() const override { return FUserModel; }
    // "Library - model"
    QString GetFullyQualifiedUserModelName() const;

protected:
    void UpdateParameters(TMatPropKind Trigger) override;

private:
    void ShowUserParameters(bool KeepValues);

    const TUserModel* FUserModel = nullptr;
    QString FLibrary, FModel; // those that the properties were set up for
};

// K0nc for which the cap of the soft-soil family has the slope M; only the ratio of Lambda and Kappa counts.
double K0ncFromM(double Nu, double M, double Lambda, double Kappa);
// The largest real root of C3 x^3 + C2 x^2 + C1 x + C0 that is at most 1, or -1 if there is none. A single
// real root is returned even if it is above 1.
double SolveCubicForK0nc(double C0, double C1, double C2, double C3);
