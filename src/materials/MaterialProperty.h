#pragma once

#include "materials/MaterialChoices.h"

#include <QStringList>

#include <optional>
#include <vector>

class EMaterial : public ESvkException
{
    using ESvkException::ESvkException;
};

// What a property holds, which also decides how the property trees show it.
enum TMatPropertyType : std::uint8_t {
    mptParameter, // a number with unit and limits
    mptAngle,     // likewise; kept as the sine of the angle, shown in degrees
    mptVoidRatio, // likewise; kept as porosity
    mptNumber,    // a plain number
    mptInteger,
    mptBoolean,
    mptChoice, // one of ChoiceTexts, or a soil model
    mptColor,
    mptText,
    mptLargeText,
    mptXYList, // a table of points
    mptTable,
    mptOfKind // in declarations: what the kind usually holds
};

// Files store porosities, users see void ratios. A porosity of 1 maps to this largest void ratio.
inline constexpr double MaxVoidRatio = 999;
inline double PorosityOf(double VoidRatio)
{
    return VoidRatio / (1 + VoidRatio);
}
inline double VoidRatioOf(double Porosity)
{
    return Porosity < PorosityOf(MaxVoidRatio) ? Porosity / (1 - Porosity) : MaxVoidRatio;
}

// Rows of numbers. Curves are in standard units, the flow tables as the file has them.
struct TMatTable
{
    int ColCount = 2;
    std::vector<double> Cells; // row by row

    int RowCount() const { return int(Cells.size()) / ColCount; }
    double Cell(int Row, int Col) const { return Cells.at(std::size_t(Row) * ColCount + Col); }
    friend bool operator==(const TMatTable&, const TMatTable&) = default;
};

// One line of a material class's list of properties.
struct TMatPropertyDeclaration
{
    TMatPropKind Kind;
    int IndexInArray = -1; // in the material's array of doubles; -1 for what is derived or stored elsewhere
    int Indexer = -1;      // 1-based, for kinds that occur several times
    TMatPropertyType Type = mptOfKind;
    const char* Caption = nullptr; // in place of the kind's
    bool Visible = true;
    bool Editable = true;
};

// Shorthands for properties that are initially hidden or read-only.
constexpr TMatPropertyDeclaration Hidden(TMatPropKind Kind, int IndexInArray = -1, bool Editable = false)
{
    return {.Kind = Kind, .IndexInArray = IndexInArray, .Visible = false, .Editable = Editable};
}
constexpr TMatPropertyDeclaration Locked(TMatPropKind Kind, int IndexInArray = -1)
{
    return {.Kind = Kind, .IndexInArray = IndexInArray, .Editable = false};
}

// One property of a material set: its value and how it is shown. The material changes it.
class TMatProperty
{
public:
    TMatProperty(const TMatPropertyDeclaration& Declaration, bool OfSoilModel);
    // A property that belongs to no kind.
    TMatProperty(const char* Name, const char* Caption, TMatPropertyType Type);

    TMatPropKind ParameterType() const { return FKind; }
    int Indexer() const { return FIndexer; }
    TMatPropertyType Type() const { return FType; }
    bool IsParameter() const { return FType <= mptVoidRatio; }
    int IndexInArray() const { return FIndexInArray; }
    bool IsDerived() const { return FIndexInArray < 0; }

    // The name by which it is looked up: "cref", or "cref2" for the second of its kind.
    QString Description() const;
    // In markup, untranslated.
    const QString& Caption() const { return FCaption; }
    bool Visible() const { return FVisible; }
    bool Editable() const { return FEditable && FVisible; }

    // The number in standard units; the ordinal of a choice, 0 or 1, a colour as red, green and blue bytes
    // from the lowest up.
    double Value() const { return FValue; }
    const QString& Text() const { return FText; }
    const TMatTable& Table() const { return FTable; }
    // The untranslated text of the current choice; empty for other types.
    QString ChoiceText() const;
    // The texts to choose from: libraries and models of user-defined soils.
    const QStringList& TextChoices() const { return FTextChoices; }

    // --- In the units of a converter
    TUnit Units() const { return FUnits; }
    double PresentationValue(const TUnitConverter& Units) const { return ToPresentation(Units, FValue); }
    double ToPresentation(const TUnitConverter& Units, double StandardValue) const;
    double FromPresentation(const TUnitConverter& Units, double PresentationValue) const;
    // The points of a curve; other tables as they are.
    TMatTable PresentationTable(const TUnitConverter& Units) const;
    // In markup; empty without a unit.
    QString PresentationUnitSymbol(const TUnitConverter& Units) const;
    // "18.5 kN/m3", for texts that programs read.
    QString PresentationAsText(const TUnitConverter& Units) const;

    // Same value, and same factored values in every material case that both have.
    bool HasSameValueAs(const TMatProperty& Other) const;

private:
    friend class TSvkMaterial;

    // A partial factor and the resulting design value, in standard units.
    struct TLoadCaseFactor
    {
        double Factor = 1;
        double Value = 0;
        std::optional<double> OriginalFactor = {}; // of the project's material case that it came from
    };

    // Copies everything but the index in files, which belongs to the class.
    void Assign(const TMatProperty& Source);

    double WithinLimits(double StandardValue) const;
    // From and to the value in files, which also store the sine and the porosity.
    double FromSaved(const TUnitConverter& Units, double Value) const
    {
        return FType == mptParameter ? Units.ToDefault(FUnits, Value) : Value;
    }
    double ToSaved(const TUnitConverter& Units, double Value) const
    {
        return FType == mptParameter ? Units.ToProject(FUnits, Value) : Value;
    }
    const TLoadCaseFactor* FactorIn(int MaterialCase) const
    {
        return MaterialCase >= 0 && std::size_t(MaterialCase) < FFactors.size() &&
                       FFactors[std::size_t(MaterialCase)]
                   ? &*FFactors[std::size_t(MaterialCase)]
                   : nullptr;
    }

    TMatPropKind FKind;
    TMatPropertyType FType;
    TUnit FUnits = unDummy;
    bool FOfSoilModel = false;
    bool FIndexOfSoilModel = false; // only the present soil model stores it
    bool FVisible = true;
    bool FEditable = true;
    std::int16_t FIndexer = -1;
    std::int16_t FIndexInArray = -1;
    const char* FName;
    QString FCaption;
    QString FUnitText; // of a user-defined model, for units that the converter doesn't know
    double FValue = 0;
    QString FText;
    QStringList FTextChoices;
    TMatTable FTable;
    std::vector<std::optional<TLoadCaseFactor>> FFactors; // by material case
};
