#pragma once

#include "core/properties/PropertyAccess.h"
#include "materials/Material.h"

// TPropertyAccess for a property of a material set, with numbers in the given units. It stays valid when a
// change of soil model replaces the set's properties, and may outlive the set, but not the units.
class TMaterialPropertyAccess : public TPropertyAccess
{
public:
    TMaterialPropertyAccess(TSvkMaterial& Material, const QString& Name, const TUnitConverter& Units);

    const TMatProperty& Property() const;

    bool Exists() const override;
    TSvkObject* Owner() const override { return &FMaterial; }
    TObservable* Observable() const override { return &FMaterial; }
    TPropertyKind Kind() const override;
    QString Name() const override { return FName; }
    QString Caption() const override { return Property().Caption(); }
    QString UnitSymbol() const override { return Property().PresentationUnitSymbol(FUnits); }
    bool IsPublished() const override { return Property().Visible(); }
    bool ReadOnly() const override { return !Property().Editable(); }
    bool AlternativesArePossible() const override;
    bool SaveValue(TVarRec& Value) const override;
    // An enumeration takes its ordinal or its untranslated text.
    bool LoadValue(const TVarRec& Value) override;
    int CompareValue(const TVarRec& Value) const override;
    std::vector<TPropertyChoice> Choices() const override;
    QString ChoiceText() const override { return Property().ChoiceText(); }

    // The points of an x-y list, in display units.
    TMatTable Points() const { return Property().PresentationTable(FUnits); }
    void SetPoints(TMatTable Points);

private:
    const TMatProperty* Find() const;
    TVarRec Normalized(const TVarRec& Value) const;

    TSvkMaterial& FMaterial;
    QString FName;
    const TUnitConverter& FUnits;
    mutable std::size_t FIndex = 0; // where the property was last found
    TObserver FMaterialObserver;    // attached for as long as the set lives
};
