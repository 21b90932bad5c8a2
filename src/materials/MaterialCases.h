#pragma once

#include "core/objects/ObservableObject.h"
#include "materials/MaterialChoices.h"

#include <map>

class TSvkMaterial;

// The partial factors from characteristic to design values that the project defines for one material class
// (for soils: one soil model and drainage type). A set copies them for one of the project's design approaches
// (TProjectLoadCases) and remembers their source.
class TLoadCase : public TSvkObservableObject
{
    SVK_CLASS(TLoadCase, TSvkObservableObject, "MaterialCase")

public:
    using TSvkObservableObject::TSvkObservableObject;

    QString Caption() const override { return FCaption; }
    void SetCaption(const QString& Value);
    const TClassInfo* MaterialClass() const { return FMaterialClass; }
    int SoilModel() const { return FSoilModel; } // 0 for all but soils
    TDrainageSetting DrainageSetting() const { return FDrainage; }

    // By parameter; 1 for one without a factor.
    double GetFactor(TMatPropKind Parameter) const;
    // Also sets it for the parameters that share their factor with this one, such as stiffnesses.
    void SetFactor(TMatPropKind Parameter, double Value);
    const std::map<TMatPropKind, double>& Factors() const { return FFactors; }

    // Copy factors between this case and a material's case, numbered as in the project.
    void CopyToMaterial(TSvkMaterial& Material, int MaterialCase) const;
    void CopyFromMaterial(const TSvkMaterial& Material, int MaterialCase);
    // Whether the material is of the kind that the case is for, and whether its factors are the same, too.
    bool IsFor(const TSvkMaterial& Material) const;
    bool MatchesWith(const TSvkMaterial& Material, int MaterialCase) const;

protected:
    void DoAssign(const TSvkObject& Source) override;

private:
    friend class TDefaultLoadCases;

    QString FCaption;
    const TClassInfo* FMaterialClass = nullptr;
    int FSoilModel = smvNone;
    TDrainageSetting FDrainage = dsDrained;
    std::map<TMatPropKind, double> FFactors;
};

// The material cases that a project offers. Cases of one caption belong together, one for each kind of set.
class TDefaultLoadCases : public TSvkObservableObjectList
{
    SVK_CLASS(TDefaultLoadCases, TSvkObservableObjectList, "MaterialCases")

public:
    using TSvkObservableObjectList::TSvkObservableObjectList;

    // A new case has the factor 1 for each parameter that may carry one.
    TLoadCase& CreateLoadCase(const QString& Caption, const TClassInfo& MaterialClass);
    TLoadCase& CreateLoadCase(const QString& Caption, int SoilModel, TDrainageSetting Drainage);
    TLoadCase& CreateLoadCase(const QString& Caption, const TSvkMaterial& Material);

    // --- Captions, sorted; including those that have no cases yet
    QStringList GetLoadCaseCaptions() const;
    void AddNewCaption(const QString& Caption);
    void DeleteCaption(const QString& Caption);
    QStringList FilterLoadCases(const TClassInfo& MaterialClass, int SoilModel,
                                TDrainageSetting Drainage) const;

    // --- Lookups: null if there is no match. Captions are case-insensitive.
    TLoadCase* GetLoadCaseByIndex(int Index) const
    {
        return Index >= 0 && Index < Count() ? ItemAs<TLoadCase>(Index) : nullptr;
    }
    TLoadCase* GetLoadCaseByMaterialClass(const QString& Caption, const TClassInfo& MaterialClass) const;
    TLoadCase* GetSoilLoadCase(const QString& Caption, int SoilModel) const;
    TLoadCase* GetLoadCaseByMaterial(const QString& Caption, const TSvkMaterial& Material) const;
    TLoadCase* GetLoadCaseByUniqueID(const QString& Text) const;

    // Copies the factors of the project's case with that caption to a case of the material, as its original
    // factors.
    void GetLoadCaseFactors(const QString& Caption, int MaterialCase, TSvkMaterial& Material) const;
    // Makes copies of all cases, whereas Assign shares them.
    void Copy(const TDefaultLoadCases& Source);

protected:
    void DoAssign(const TSvkObject& Source) override;

private:
    TLoadCase& AddCaseFor(const TSvkMaterial& NewMaterial, const QString& Caption);
    template <typename F> TLoadCase* FindCase(F Matches) const;

    QStringList FCaptions;
};

// The project's case that a case of the material refers to, or null.
const TLoadCase* ProjectCaseOf(const TSvkMaterial& Material, int MaterialCase);
