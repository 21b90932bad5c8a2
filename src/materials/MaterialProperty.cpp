/*
 * Holds one value of a material set in standard units and turns it into what users see and back.
 * The declaration and the table of kinds fix the type of a property, and the type decides the
 * conversion: angles are kept as sines, void ratios as porosities, other parameters go through the
 * unit converter and the rest passes unchanged. ToPresentation and FromPresentation have to stay
 * each other's inverse, because edits come in through one and are shown through the other.
 */
#include "materials/MaterialProperty.h"

#include "core/text/FormatText.h"
#include "core/text/NumberText.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
constexpr double Degree = std::numbers::pi / 180;

TMatPropertyType UsualType(TMatPropKind Kind)
{
    // Kinds with a list of texts are choices, so they needn't appear in the switch below.
    if (!ChoiceTexts(Kind).empty())
        return mptChoice;
    // Relies on the curve kinds being contiguous in the enumeration. A kind put between these two
    // becomes a curve.
    if (Kind >= ppXYListNu && Kind <= ppXYListMultiLinear)
        return mptXYList;
    switch (Kind) {
    // Its names come from GetSoilModelName, so it is listed here and doesn't depend on
    // ChoiceTexts.
    case ppSoilModel:
        return mptChoice;
    case ppPhi:
    case ppPsi:
        return mptAngle;
    case ppEinit:
        return mptVoidRatio;
    case ppNormalX:
    case ppNormalY:
    case ppNormalZ:
        return mptNumber;
    case ppUserDefinedIndex:
        return mptInteger;
    case ppColor:
        return mptColor;
    case ppMaterialName:
    case ppUserDLLName:
    case ppUserModel:
        return mptText;
    case ppTablePsiPermSat:
    case ppSplinePsiPerm:
    case ppSplinePsiSat:
        return mptTable;
    case ppConsiderGapClosure:
    case ppIsLinear:
    case ppIsIsotropic:
    case ppIsEndBearing:
    case ppUseAlternatives:
    case ppDilatancyCutOff:
    case ppTensionCutOff:
    case ppTensionCutOff1:
    case ppTensionCutOff2:
    case ppTensionCutOff3:
    case ppSetToDefaultsAdvanced:
    case ppK0PrimaryIsK0Secondary:
    case ppSetToDefaultsFlow:
    case ppDefaultStiffnessFactors:
        return mptBoolean;
    default:
        return mptParameter;
    }
}
} // namespace

TMatProperty::TMatProperty(const TMatPropertyDeclaration& Declaration, bool OfSoilModel)
    : FKind(Declaration.Kind),
      FType(Declaration.Type == mptOfKind ? UsualType(Declaration.Kind) : Declaration.Type),
      FUnits(MatPropKindInfo(Declaration.Kind).Units), FOfSoilModel(OfSoilModel),
      FVisible(Declaration.Visible), FEditable(Declaration.Editable),
      FIndexer(std::int16_t(Declaration.Indexer)), FIndexInArray(std::int16_t(Declaration.IndexInArray)),
      FName(MatPropKindInfo(Declaration.Kind).Description),
      FCaption(QString::fromUtf8(Declaration.Caption ? Declaration.Caption
                                                     : MatPropKindInfo(Declaration.Kind).UserDescription))
{
    if (FType == mptTable) {
        // Flow tables get their full size at once and start with zeros: 20 rows of 3 make 60
        // cells, 50 rows make 150. Curves start empty.
        FTable.ColCount = 3;
        FTable.Cells.resize(3 * (FKind == ppTablePsiPermSat ? 20 : 50));
    }
}

TMatProperty::TMatProperty(const char* Name, const char* Caption, TMatPropertyType Type)
    : FKind(ppNull), FType(Type), FName(Name), FCaption(QString::fromLatin1(Caption))
{
}

QString TMatProperty::Description() const
{
    const QString Name = QString::fromLatin1(FName);
    return FIndexer < 0 ? Name : Name + QString::number(FIndexer);
}

QString TMatProperty::ChoiceText() const
{
    if (FKind == ppSoilModel)
        return GetSoilModelName(int(FValue));
    // The value of a choice is always one of its ordinals.
    return FType == mptChoice ? QString::fromLatin1(ChoiceTexts(FKind)[std::size_t(FValue)]) : QString();
}

double TMatProperty::ToPresentation(const TUnitConverter& Units, double StandardValue) const
{
    switch (FType) {
    case mptAngle:
        // The clamp keeps asin from returning NaN when rounding has pushed a sine just past 1. A
        // stored 0.5 shows as 30 degrees.
        return std::asin(std::clamp(StandardValue, -1.0, 1.0)) / Degree;
    case mptVoidRatio:
        return VoidRatioOf(StandardValue);
    case mptParameter:
        return Units.ToProject(FUnits, StandardValue);
    default:
        return StandardValue;
    }
}

double TMatProperty::FromPresentation(const TUnitConverter& Units, double PresentationValue) const
{
    switch (FType) {
    case mptAngle:
        // Angles beyond 90 degrees don't come back as entered: 120 is stored as 0.866 and shows as
        // 60.
        return std::sin(PresentationValue * Degree);
    case mptVoidRatio:
        return PorosityOf(PresentationValue);
    case mptParameter:
        return Units.ToDefault(FUnits, PresentationValue);
    default:
        return PresentationValue;
    }
}

TMatTable TMatProperty::PresentationTable(const TUnitConverter& Units) const
{
    TMatTable Result = FTable;
    if (FType == mptXYList) {
        const auto [X, Y] = CurveUnits(FKind);
        // A curve has two columns stored row by row, so even cells are X and odd cells are Y.
        for (std::size_t Cell = 0; Cell < Result.Cells.size(); ++Cell)
            Result.Cells[Cell] = Units.ToProject(Cell % 2 == 0 ? X : Y, Result.Cells[Cell]);
    }
    return Result;
}

QString TMatProperty::PresentationUnitSymbol(const TUnitConverter& Units) const
{
    if (!IsParameter())
        return {};
    const QString Symbol = Units.SymbolicProjectUnit(FUnits);
    return Symbol.isEmpty() ? FUnitText : Symbol;
}

QString TMatProperty::PresentationAsText(const TUnitConverter& Units) const
{
    return FormatText(u"%s %s", FloatToStrDot(PresentationValue(Units)),
                      IsParameter() ? Units.ProjectUnit(FUnits) : QString());
}

void TMatProperty::Assign(const TMatProperty& Source)
{
    // Copies, not references, since the assignment below overwrites the fields before they are put
    // back.
    const auto Place = std::tuple(FOfSoilModel, FIndexOfSoilModel, FIndexInArray);
    *this = Source;
    std::tie(FOfSoilModel, FIndexOfSoilModel, FIndexInArray) = Place;
}

bool TMatProperty::HasSameValueAs(const TMatProperty& Other) const
{
    if (FValue != Other.FValue || FText != Other.FText || FTable != Other.FTable)
        return false;
    // A case for which either side has no factor doesn't count as a difference. Design values are
    // compared, not the factors that led to them.
    for (std::size_t Case = 0; Case < std::min(FFactors.size(), Other.FFactors.size()); ++Case)
        if (FFactors[Case] && Other.FFactors[Case] && FFactors[Case]->Value != Other.FFactors[Case]->Value)
            return false;
    return true;
}

// The limits of the kind hold for the stored value, so for the sine of an angle.
double TMatProperty::WithinLimits(double StandardValue) const
{
    const auto& [Kind, Description, UserDescription, Units, Min, Max] = MatPropKindInfo(FKind);
    // A NaN from a damaged file is kept, so that it shows.
    if (!IsParameter() || (Min == 0 && Max == 0) || std::isnan(StandardValue))
        return StandardValue;
    // With the limits of ppNu, 0 and 0.499, a value of 0.5 becomes 0.499.
    return std::clamp(StandardValue, Min, Max);
}
