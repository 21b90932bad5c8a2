/*
 * Implements the general property interface for one property of a material set, which it finds by
 * name. Reading converts the number to display units and wraps it in a TVarRec; writing checks the
 * type, converts back and calls a setter of the material, so the property itself is never changed
 * from here. Exists must hold before the value is read or written, since both go through Property,
 * which expects to find the name.
 */
#include "materials/MaterialPropertyAccess.h"

#include <algorithm>

TMaterialPropertyAccess::TMaterialPropertyAccess(TSvkMaterial& Material, const QString& Name,
                                                 const TUnitConverter& Units)
    : FMaterial(Material), FName(Name), FUnits(Units)
{
    // Once the set is gone the observer is no longer attached, which is how Exists can tell.
    Material.AttachObserver(FMaterialObserver);
}

const TMatProperty* TMaterialPropertyAccess::Find() const
{
    const auto Properties = FMaterial.Properties();
    // The remembered index is only a hint: it counts if it is in range and the name there still
    // matches, otherwise the property is looked up again.
    if (FIndex < Properties.size() && Properties[FIndex].Description() == FName)
        return &Properties[FIndex];
    const TMatProperty* Found = FMaterial.GetIntrinsicPropertyByName(FName);
    // Found has to point into the same array as Properties for the subtraction to be valid.
    if (Found)
        FIndex = std::size_t(Found - Properties.data());
    return Found;
}

const TMatProperty& TMaterialPropertyAccess::Property() const
{
    const TMatProperty* Result = Find();
    Q_ASSERT(Result);
    return *Result;
}

bool TMaterialPropertyAccess::Exists() const
{
    // The observer is asked first, because FMaterial refers to nothing once the set has been
    // destroyed.
    return FMaterialObserver.IsAttached() && !FMaterial.IsFreedOrBeingDestroyed() && Find();
}

TPropertyKind TMaterialPropertyAccess::Kind() const
{
    switch (Property().Type()) {
    case mptInteger:
        return TPropertyKind::Integer;
    case mptBoolean:
        return TPropertyKind::Boolean;
    case mptChoice:
        return TPropertyKind::Enumeration;
    case mptColor:
        return TPropertyKind::Color;
    case mptText:
        return TPropertyKind::Text;
    case mptLargeText:
        return TPropertyKind::LargeText;
    case mptXYList:
        return TPropertyKind::XYList;
    case mptTable:
        return TPropertyKind::Table;
    default:
        return TPropertyKind::Double;
    }
}

bool TMaterialPropertyAccess::AlternativesArePossible() const
{
    // A choice needs at least two enabled entries to offer an alternative.
    return Kind() != TPropertyKind::Enumeration ||
           std::ranges::count(Choices(), true, &TPropertyChoice::Enabled) > 1;
}

bool TMaterialPropertyAccess::SaveValue(TVarRec& Value) const
{
    using enum TPropertyKind;
    switch (Kind()) {
    case Boolean:
        Value = Property().Value() != 0;
        return true;
    case Integer:
    case Color:
    case Enumeration:
        Value = int(Property().Value());
        return true;
    case Double:
        Value = Property().PresentationValue(FUnits);
        return true;
    case Text:
    case LargeText:
        Value = Property().Text();
        return true;
    default:
        return false;
    }
}

// Replaces the text of a choice by its ordinal.
TVarRec TMaterialPropertyAccess::Normalized(const TVarRec& Value) const
{
    // For a property without choices the loop finds nothing and the text stays text. An unknown
    // choice text stays text too, which LoadValue then refuses.
    if (const auto* Text = std::get_if<QString>(&Value))
        for (const TPropertyChoice& Choice : Choices())
            if (Choice.Text == *Text)
                return Choice.Ordinal;
    return Value;
}

bool TMaterialPropertyAccess::LoadValue(const TVarRec& Record)
{
    const TVarRec New = Normalized(Record);
    // The present value tells which type is expected, so an int for a Double is refused, and so is
    // everything for curves and tables.
    if (TVarRec Old; !SaveValue(Old) || Old.index() != New.index())
        return false;
    // Copied first, as a setter may replace the properties and leave a reference to the old one
    // dangling.
    const TMatPropKind Parameter = Property().ParameterType();
    const int Indexer = Property().Indexer();
    if (const auto* Text = std::get_if<QString>(&New))
        Parameter == ppNull ? FMaterial.SetComments(*Text) : FMaterial.SetText(Parameter, *Text);
    else if (const auto* Number = std::get_if<double>(&New))
        FMaterial.SetValue(Parameter, Property().FromPresentation(FUnits, *Number), Indexer);
    else if (const auto* On = std::get_if<bool>(&New))
        FMaterial.SetValue(Parameter, *On, Indexer);
    else if (Parameter == ppColor)
        FMaterial.SetColorValue(std::get<int>(New));
    else if (Parameter == ppNull)
        FMaterial.SetNumber(std::get<int>(New));
    else
        FMaterial.SetValue(Parameter, std::get<int>(New), Indexer);
    return true;
}

int TMaterialPropertyAccess::CompareValue(const TVarRec& Record) const
{
    // 1 means different; the result gives no order.
    return Normalized(Record) != Value();
}

std::vector<TPropertyChoice> TMaterialPropertyAccess::Choices() const
{
    const TMatPropKind Parameter = Property().ParameterType();
    const auto Texts = ChoiceTexts(Parameter);
    const bool IsSoilModel = Parameter == ppSoilModel;
    std::vector<TPropertyChoice> Result;
    // Soil model ordinals run from 0 to smvUserDefined inclusive. Disabled choices stay in, so
    // that position and ordinal agree.
    for (int Ordinal = 0; Ordinal < (IsSoilModel ? smvUserDefined + 1 : int(Texts.size())); ++Ordinal)
        Result.push_back({Ordinal, IsSoilModel ? GetSoilModelName(Ordinal) : Texts[std::size_t(Ordinal)],
                          !FMaterial.IsDisabledChoice(Parameter, Ordinal)});
    return Result;
}

void TMaterialPropertyAccess::SetPoints(TMatTable Points)
{
    const TMatPropKind Parameter = Property().ParameterType();
    const auto [X, Y] = CurveUnits(Parameter);
    // The reverse of PresentationTable: even cells are X, odd cells are Y.
    for (std::size_t Cell = 0; Cell < Points.Cells.size(); ++Cell)
        Points.Cells[Cell] = FUnits.ToDefault(Cell % 2 == 0 ? X : Y, Points.Cells[Cell]);
    FMaterial.SetTable(Parameter, std::move(Points));
}
