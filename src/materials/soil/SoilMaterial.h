#pragma once

#include "materials/Material.h"

class TMatSoilStrategy;
struct TUserModel;

// The material set of soil and interfaces. It holds what all soil models share (weights, permeabilities,
// strength, K0, flow data). Its other properties are added and removed with the soil model, whose strategy
// also computes the derived values.
class TMatSoil : public TSvkMaterial
{
    SVK_CLASS(TMatSoil, TSvkMaterial, "SoilMat")

public:
    explicit TMatSoil(TSvkObjectManager* Manager = nullptr);
    ~TMatSoil() override;

    QString MaterialTypeName() const override { return QStringLiteral("Soil"); }
    QString MaterialGroupName() const override { return QStringLiteral("Soil and interfaces"); }

    // Replaces the model's properties (TSoilModelValue). A value without a model leaves a soil without them.
    void SetSoilModel(int SoilModel) { SetValue(ppSoilModel, SoilModel); }
    TMatSoilStrategy* Strategy() const { return FStrategy.get(); }

    TDrainageSetting Drainage() const { return TDrainageSetting(Choice(ppDrainage)); }
    void SetDrainage(TDrainageSetting Value) { SetValue(ppDrainage, Value); }
    // Whether the soil model allows this drainage type; always true without a model.
    bool SupportsDrainage(TDrainageSetting Value) const;
    // False for non-porous material and for total-stress analysis (Undrained C).
    bool HoldsWater() const { return Drainage() != dsUndrainedC && Drainage() != dsNonPorous; }
    // The drainage type that fits the parameters.
    TDrainageSetting GetRecommendedDrainageSetting() const;

    // K0 as it follows from the strength or the stress history; NoK0 when the model has none.
    double CalcDefaultK0() const;
    static constexpr double NoK0 = 1e10;
    static constexpr double NoTensionLimit = 1e10; // N/m2
    // The number of parameters that a user-defined model can have, whatever its library declares.
    static constexpr int UserParameterCount = 50;

    // The chosen model of a user-defined soil, when its library is installed.
    const TUserModel* UserModel() const;

    bool IsDisabledChoice(TMatPropKind Kind, int Value) const override;
    using TSvkMaterial::SaveToArrayOfDoubles;
    std::vector<double> SaveToArrayOfDoubles(int Count, const TUnitConverter& Units,
                                             int MaterialCase) override;

    // Whether K0nc is unchanged by fitting a hardening soil to the values of the material case. Validate
    // checks everything else.
    bool ValidateLoadCase(int MaterialCase, const TValidateEventFunc& OnEvent = {}) const;
    // Whether the soil model can have the values of the material case; a part of Validate.
    bool CheckDesignValues(int MaterialCase, const TValidateEventFunc& OnEvent = {}) const;

protected:
    void InitializeMaterialProps() override;
    void DoUpdateParameters(TMatPropKind Trigger) override;
    void DoValidate(TValidation& Validation) const override;
    double PreprocessLoadValue(TMatPropKind Kind, double Value) const override;
    double PreprocessSaveValue(TMatPropKind Kind, double Value) const override;
    void DoAssign(const TSvkObject& Source) override;

private:
    friend class TMatSoilStrategy;

    void ReplaceStrategy();
    void CreateStrategy();
    void DrainageChanged();
    void ApplyDrainageToWaterParameters();
    void UpdateVoidRatios(TMatPropKind Trigger);
    void UpdateInterface(TMatPropKind Trigger);

    std::unique_ptr<TMatSoilStrategy> FStrategy;
    TDrainageSetting FPreviousDrainage = dsDrained;
};
