#pragma once

#include "core/objects/ObservableObject.h"
#include "materials/MaterialChoices.h"

#include <map>

class TSvkMaterial;

// Partial factors that make design values of characteristic ones, as the project defines them for one class
// of sets, and among soils for one soil model and drainage type. A set takes them over for one of the
// project's design approaches (TProjectLoadCases) and remembers where they came from.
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
    // Also of the parameters that share their factor with this one, such as stiffnesses.
    void SetFactor(TMatPropKind Parameter, double Value);
    const std::map<TMatPropKind, double>& Factors() const { return FFactors; }

    // Between this case and a case of a material, numbered as the project's are.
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

    // --- Captions, sorted; also of cases that are only announced yet
    QStringList GetLoadCaseCaptions() const;
    void AddNewCaption(const QString& Caption);
    void DeleteCaption(const QString& Caption);
    QStringList FilterLoadCases(const TClassInfo& MaterialClass, int SoilModel,
                                TDrainageSetting Drainage) const;

    // --- Nothing when there is none. Captions are compared whatever their case.
    TLoadCase* GetLoadCaseByIndex(int Index) const
    {
        return Index >= 0 && Index < Count() ? ItemAs<TLoadCase>(Index) : nullptr;
    }
    TLoadCase* GetLoadCaseByMaterialClass(const QString& Caption, const TClassInfo& MaterialClass) const;
    TLoadCase* GetSoilLoadCase(const QString& Caption, int SoilModel) const;
    TLoadCase* GetLoadCaseByMaterial(const QString& Caption, const TSvkMaterial& Material) const;
    TLoadCase* GetLoadCaseByUniqueID(const QString& Text) const;

    // Gives a case of the material the factors of the project's case of that caption, to which it can return.
    void GetLoadCaseFactors(const QString& Caption, int MaterialCase, TSvkMaterial& Material) const;
    // Takes over copies of all cases; Assign shares them.
    void Copy(const TDefaultLoadCases& Source);

protected:
    void DoAssign(const TSvkObject& Source) override;

private:
    TLoadCase& AddCaseFor(const TSvkMaterial& NewMaterial, const QString& Caption);
    template <typename F> TLoadCase* FindCase(F Matches) const;

    QStringList FCaptions;
};

// The project's case that a case of the material refers to; nothing without one.
const TLoadCase* ProjectCaseOf(const TSvkMaterial& Material, int MaterialCase);
