/*
 * Turns a unit type into the text on display and into conversions between default, project and
 * display units. One table of patterns feeds both paths: UnitTypeToString replaces the symbols by
 * unit names, and ExponentsOf reduces the same pattern to powers for TUnitConverter. Is3D and the
 * analysis type choose among a pattern's variants, so they must be set before asking. Temperature
 * leaves this path, because it needs an offset as well as a factor.
 */
#include "model/phases/GenInfo.h"

#include "core/text/Translate.h"
#include "model/mesh/Mesh.h"
#include "model/phases/DisplayUnits.h"

#include <array>

namespace {

// What a unit type is made of, per dimension: F, L, T and M are the units of force, length, time and mass,
// all else stands for itself. The text on display and the factor both come from here, so they can't disagree.
struct TUnitPattern
{
    const char* In2D = "";
    // A variant that isn't given repeats the 2D one, so {"L"} means L in all three.
    const char* Axisymmetric = In2D;
    const char* In3D = In2D;
    bool IsInFormulas = false; // users may name it by the pattern
};
constexpr TUnitPattern Named(const char* Pattern)
{
    return {Pattern, Pattern, Pattern, true};
}

constexpr auto Patterns = [] {
    // Types without an entry keep an empty pattern, which gives an empty text and no exponents.
    std::array<TUnitPattern, UnitTypeCount> Table;
    Table[utPercentage] = Named("%");
    Table[utTemperature] = Named("TEMP");
    Table[utDistance] = Named("L");
    Table[utAngle] = Named("°");
    // The small s is plain text, not a symbol, so only the length is converted.
    Table[utVelocity] = Named("L/s");
    Table[utAcceleration] = Named("L/s^2");
    // Not in formulas, so that "L" stands for utDistance alone there.
    Table[utDeformation] = {"L"};
    Table[utStress] = Named("F/L^2");
    Table[utLinearMoment] = Named("FL");
    Table[utPlaneMoment] = Named("FL/L");
    Table[utForce] = Named("F");
    Table[utLinearForce] = Named("F/L");
    Table[utEnergy] = Named("kJ");
    Table[utFlowField] = Named("L/T");
    Table[utTime] = Named("T");
    Table[utPointForce] = {"F/L", "F/rad", "F"};
    Table[utVolume] = Named("L^3");
    Table[utArea] = Named("L^2");
    Table[utTotalDischarge] = {"L^3/T/L", "L^3/T/rad", "L^3/T", true};
    Table[utDynamicTime] = Named("s");
    Table[utTemperaturePerLength] = {"FL/L^2/T"}; // a flow of energy per area
    Table[utVapourflux] = {"M/L^2T"};
    Table[utGlobalLinearForce] = {"F/L/L", "F/L/rad", "F/L"};
    return Table;
}();

const char* PatternOf(const TGenInfo& GenInfo, TUnitType UnitType)
{
    // A value beyond the table falls back to utUndefined, which has no entry and so an empty
    // pattern.
    const TUnitPattern& Pattern = UnitType < UnitTypeCount ? Patterns[UnitType] : Patterns[utUndefined];
    return GenInfo.Is3D ? Pattern.In3D : GenInfo.IsAxisymmetric() ? Pattern.Axisymmetric : Pattern.In2D;
}

// "L^2/T" is L to the power of 2 and T to the power of -1: what follows a "/" divides.
TUnitExponents ExponentsOf(QLatin1String Pattern)
{
    // Powers add up: "FL/L^2/T" gives F 1, L 1 - 2 = -1 and T -1. The sign never turns back to
    // plus, so in "M/L^2T" the T divides too.
    TUnitExponents Result;
    int Sign = 1;
    for (qsizetype Index = 0; Index < Pattern.size(); ++Index) {
        const char Symbol = Pattern[Index].toLatin1();
        // An exponent is a single digit. The loop visits the "^" and the digit as well, but they
        // match no quantity.
        const bool HasExponent = Index + 2 < Pattern.size() && Pattern[Index + 1] == '^';
        const int Exponent = Sign * (HasExponent ? Pattern[Index + 2].toLatin1() - '0' : 1);
        if (Symbol == '/')
            Sign = -1;
        else if (std::int8_t* Base = Symbol == 'F'   ? &Result.Force
                                     : Symbol == 'L' ? &Result.Length
                                     : Symbol == 'T' ? &Result.Time
                                     : Symbol == 'M' ? &Result.Mass
                                                     : nullptr)
            *Base = static_cast<std::int8_t>(*Base + Exponent);
    }
    return Result;
}

// These must not reach ExponentsOf: the T and M in "TEMP" would be read as time and mass.
bool IsText(TUnitType UnitType)
{
    return UnitType == utTemperature || UnitType == utEnergy;
}

// From degrees Celsius.
TUnitConversion TemperatureUnit(const QString& Name)
{
    constexpr TUnitConversion Kelvin{1, FreezingPoint};
    if (Name.isEmpty() || Name == "K")
        return Kelvin;
    TUnitConverter Units;
    try {
        Units.SetProjectUnit(unTemperature, Name);
    } catch (const EUnitConverter&) {
        // An unknown name counts as Kelvin instead of failing.
        return Kelvin;
    }
    // The scale is linear, so two points define it: for Fahrenheit, 0 gives 32 and 1 gives 33.8,
    // hence a factor of 1.8 and an offset of 32.
    const double Zero = Units.ToProject(unTemperature, 0);
    return {Units.ToProject(unTemperature, 1) - Zero, Zero};
}

// From the default unit.
TUnitConversion UnitOf(const TGenInfo& Info, const TUnitConverter& Units, TUnitType UnitType)
{
    if (UnitType == utTemperature)
        return TemperatureUnit(Info.UnitTemp);
    if (IsText(UnitType))
        return {};
    return {1 / Units.Factor(ExponentsOf(QLatin1String(PatternOf(Info, UnitType))))};
}

} // namespace

// Blank names select the defaults, so both converters start out with the same units.
TGenInfo::TGenInfo()
{
    SetUnitF({});
    SetUnitL({});
    SetUnitT({});
}

// A missing element and one of the other dimension end in the same exception.
TSoilElemType TGenInfo::SoilElemType() const
{
    try {
        const TElementTraits& Type = TElementTraits::Find(NrNodesPerElement, Is3D);
        if (Type.Is3D() == Is3D)
            return Type.SoilElemType;
    } catch (const EMesh&) {
        // no element at all
    }
    throw EGenInfo("TGenInfo.GetSoilElemType Unknown Type");
}

void TGenInfo::SetUnit(TUnit BaseQuantity, const QString& Value, const char* Default)
{
    const QString Name = Value.trimmed().isEmpty() ? QString::fromLatin1(Default) : Value;
    // The project's unit goes first: if it throws, the display unit stays as it was. Otherwise any
    // display unit that the user chose for this quantity is replaced.
    StorageUnits.SetProjectUnit(BaseQuantity, Name);
    PresentationUnits.SetProjectUnit(BaseQuantity, Name);
}

QString TGenInfo::UnitTypeToString(TUnitType UnitType) const
{
    if (UnitType == utTemperature)
        return UnitTemp;
    if (UnitType == utEnergy)
        return TranslateText("kJ");

    QString Text;
    const QString Pattern = QString::fromUtf8(PatternOf(*this, UnitType));
    for (qsizetype Index = 0; Index < Pattern.size(); ++Index) {
        const QChar Symbol = Pattern[Index];
        // Takes the digit along, so "F/L^2" becomes "kN/m^2#". Each "^" in a pattern must
        // therefore be followed by one.
        if (Symbol == '^')
            Text += QString("^%1#").arg(Pattern[++Index]);
        else
            Text += Symbol == 'F'   ? PresentationUnits.ProjectUnit(unForce)
                    : Symbol == 'L' ? PresentationUnits.ProjectUnit(unLength)
                    : Symbol == 'T' ? PresentationUnits.ProjectUnit(unTime)
                    : Symbol == 'M' ? PresentationUnits.ProjectUnit(unMass)
                                    : QString(Symbol);
    }
    return Text;
}

double TGenInfo::GetConversionFactor(TUnitType UnitType) const
{
    // For temperature a factor alone is not enough; ConversionOf adds the offset.
    if (IsText(UnitType))
        return 1;
    return StorageUnits.FactorTo(PresentationUnits, ExponentsOf(QLatin1String(PatternOf(*this, UnitType))));
}

TUnitConversion ConversionOf(const TGenInfo& Info, TUnitType UnitType)
{
    if (UnitType != utTemperature)
        return {Info.GetConversionFactor(UnitType)};
    const TUnitConversion Unit = TemperatureUnit(Info.UnitTemp);
    // Stored temperatures are in Kelvin, and a stored 0 is -FreezingPoint in Celsius. Its value in
    // the display unit is the offset; if that unit is Kelvin, it comes to 0.
    return {Unit.Factor, Unit(-FreezingPoint)};
}

TUnitConversion DisplayUnitOf(const TGenInfo& Info, TUnitType UnitType)
{
    return UnitOf(Info, Info.PresentationUnits, UnitType);
}

TUnitConversion ProjectUnitOf(const TGenInfo& Info, TUnitType UnitType)
{
    return UnitOf(Info, Info.StorageUnits, UnitType);
}

TUnitConversion DisplayUnitNamed(const TGenInfo& Info, const QString& Unit)
{
    // An empty name must not enter the loop, since it would match the types without a pattern.
    for (int Type = 0; Type < UnitTypeCount && !Unit.isEmpty(); ++Type)
        if (Info.UnitTypeToString(TUnitType(Type)).trimmed() == Unit)
            return DisplayUnitOf(Info, TUnitType(Type));
    return {};
}

TUnitType TGenInfo::GetUnitTypeFromString(const QString& Text)
{
    QString Pattern = Text;
    // Drops the markup of captions, so "F/L^2#" is found as "F/L^2".
    Pattern.removeIf([](QChar Char) { return QStringView(u"_@# ").contains(Char); });
    if (Pattern.compare("DEG", Qt::CaseInsensitive) == 0)
        return utAngle;
    // Only the 2D variant is compared, so total discharge is written "L^3/T/L" here, whatever the
    // project's dimension.
    for (int UnitType = 0; UnitType < UnitTypeCount; ++UnitType)
        if (Patterns[UnitType].IsInFormulas &&
            Pattern.compare(QString::fromUtf8(Patterns[UnitType].In2D), Qt::CaseInsensitive) == 0)
            return TUnitType(UnitType);
    return utUndefined;
}
