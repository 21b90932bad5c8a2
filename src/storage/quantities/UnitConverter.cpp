/*
 * Keeps the chosen base units and derives from them the factors and texts of the other units.
 * UnitFacts writes a unit as powers of base quantities: Refresh multiplies these into FFactors,
 * and ComposeText walks the same members to build the text. FFactors follows from FBaseUnits, so
 * every change of a base unit must end with Refresh. Set the storage file before choosing units,
 * because SetProjectUnit takes the factor from it at once and keeps it.
 */
#include "storage/quantities/UnitConverter.h"

#include "core/text/Translate.h"
#include "storage/quantities/UnitsTable.h"

#include <QCoreApplication>
#include <QDir>

#include <cmath>

namespace {
// The order matters: it indexes BaseQuantities and FBaseUnits, Factor relies on the first eight,
// and CopyUnitsFrom copies those before bPercentage.
enum TBase : std::int8_t {
    bForce,
    bTime,
    bLength,
    bMass,
    bTemperature,
    bPower,
    bEnergy,
    bAngle,
    bPercentage,
    bFrequencyHertz,
    bNone
};
struct TBaseQuantity
{
    const char* Name; // in the units table
    const char* DefaultUnit;
};
constexpr TBaseQuantity BaseQuantities[] = {
    {"Force", "N"}, {"Time", "s"},   {"Length", "m"}, {"Mass", "kg"},      {"Temperature", "°C"},
    {"Power", "W"}, {"Energy", "J"}, {"Angle", "°"},  {"Percentage", "%"}, {"FrequencyHertz", "Hz"},
};

struct TMember
{
    TBase Base = bNone;
    int Exponent = 0;
};
struct TQuantity
{
    // Filled from the front; the first bNone ends the list for ComposeText.
    std::array<TMember, 3> Members;
    // A part of the unit that is always the same.
    const char* Postfix = "";
    // A postfix is text only and has no part in the factor: unSpeedAlwaysPerSecond scales with the
    // length unit but not with the time unit.
    const char* SymbolicPostfix = "";
};
// The order of the members is that of the texts: N·m²/m and not N·m.
constexpr std::array<TQuantity, UnitCount> UnitFacts = {{
    /* unDummy */ {},
    /* unForce */ {{{{bForce, 1}}}},
    /* unTime */ {{{{bTime, 1}}}},
    /* unLength */ {{{{bLength, 1}}}},
    /* unMass */ {{{{bMass, 1}}}},
    /* unTemperature */ {{{{bTemperature, 1}}}},
    /* unPower */ {{{{bPower, 1}}}},
    /* unEnergy */ {{{{bEnergy, 1}}}},
    /* unAngle */ {{{{bAngle, 1}}}},
    /* unLinload */ {{{{bForce, 1}, {bLength, -1}}}},
    /* unPressure */ {{{{bForce, 1}, {bLength, -2}}}},
    /* unSpeed */ {{{{bLength, 1}, {bTime, -1}}}},
    /* unSpeedAlwaysPerSecond */ {{{{bLength, 1}}}, "/s", "/s"},
    /* unAcceleration */ {{{{bLength, 1}, {bTime, -2}}}},
    /* unFlowrate */ {{{{bLength, 3}, {bTime, -1}}}},
    /* unMassDensity */ {{{{bMass, 1}, {bLength, -3}}}},
    /* unThermalConductivity */ {{{{bPower, 1}, {bLength, -1}, {bTemperature, -1}}}},
    /* unSpecificHeat */ {{{{bEnergy, 1}, {bMass, -1}, {bTemperature, -1}}}},
    /* unHeatInteraction */ {{{{bPower, 1}, {bLength, -2}, {bTemperature, -1}}}},
    /* unKinematicViscosity */ {{{{bLength, 2}, {bTime, -1}}}},
    /* unDynamicViscosity */ {{{{bForce, 1}, {bTime, 1}, {bLength, -2}}}},
    /* unDynamicViscosity_Mass */ {{{{bMass, 1}, {bLength, -1}, {bTime, -1}}}},
    /* unBendingStiffnessPerLength */ {{{{bForce, 1}, {bLength, 2}, {bLength, -1}}}},
    /* unBendingMoment */ {{{{bForce, 1}, {bLength, 1}}}},
    /* unBendingMomentPerLength */ {{{{bForce, 1}, {bLength, 1}, {bLength, -1}}}},
    /* unVolumetricWeight */ {{{{bForce, 1}, {bLength, -3}}}},
    /* unPressurePerLength */ {{{{bForce, 1}, {bLength, -2}, {bLength, -1}}}},
    /* unSurface */ {{{{bLength, 2}}}},
    /* unArea */ {{{{bLength, 2}}}},
    /* unVolume */ {{{{bLength, 3}}}},
    /* unLength4 */ {{{{bLength, 4}}}},
    /* unPerLength */ {{{{bLength, -1}}}},
    /* unMomentOfForce */ {{{{bForce, 1}, {bLength, 1}}}},
    /* unLinloadPerLength */ {{{{bForce, 1}, {bLength, -1}, {bLength, -1}}}},
    /* unGravity */ {{{{bLength, 1}}}, "/s2", "/s^2#"},
    /* unPercentage */ {{{{bPercentage, 1}}}},
    /* unLengthPerLength */ {{{{bLength, 1}, {bLength, -1}}}},
    /* unPercentagePerLength */ {{{{bPercentage, 1}, {bLength, -1}}}},
    /* unPerTime */ {{{{bTime, -1}}}},
    /* unFrequencyHertz */ {{{{bFrequencyHertz, 1}}}},
    /* unTimeAlwaysSecond */ {{}, "s", "s"},
    /* unFlowratePerLength */ {{{{bLength, 3}, {bTime, -1}, {bLength, -1}}}},
}};

const TQuantity& QuantityOf(TUnit Unit)
{
    if (Unit >= UnitCount)
        throw EUnitConverter(TranslateFormat("Unknown unit: %d", int(Unit)));
    return UnitFacts[Unit];
}

QString ExponentText(int Exponent, bool Symbolic)
{
    const int Size = std::abs(Exponent);
    // The sign is left out, because ComposeText shows it with a slash or a leading "1 / ".
    if (Size < 2)
        return {};
    if (Symbolic)
        return QString("^%1#").arg(Size);
    return Size == 2 ? "²" : Size == 3 ? "³" : QString::number(Size);
}

// "N·m²/m": the names of the members' units, put together.
template <typename F> QString ComposeText(const TQuantity& Quantity, bool Symbolic, F NameOf)
{
    QString Text;
    const TMember* Previous = nullptr;
    // Members on the same side of the slash are joined by a dot, as in W/m·°C. A change of sign
    // puts a slash, and so does a repeated base: force 1, length -1, length -1 gives N/m/m, not
    // N/m·m. A first member with a negative exponent gives "1 / s".
    for (const TMember& Member : Quantity.Members) {
        if (Member.Base == bNone)
            break;
        if (!Previous)
            Text = Member.Exponent < 0 ? "1 / " : "";
        else if ((Previous->Exponent < 0) == (Member.Exponent < 0) && Previous->Base != Member.Base)
            Text += Symbolic ? " " : "·";
        else
            Text += '/';
        Text += NameOf(Member.Base) + ExponentText(Member.Exponent, Symbolic);
        Previous = &Member;
    }
    return Text;
}

QString DefaultUnitOf(TBase Base)
{
    // Base must not be bNone, which has no row in BaseQuantities.
    return BaseQuantities[Base].DefaultUnit;
}

bool SameName(const QString& A, const QString& B)
{
    return A.compare(B, Qt::CaseInsensitive) == 0;
}
} // namespace

TUnitConverter::TUnitConverter()
{
    for (int Base = 0; Base < BaseUnitCount; ++Base)
        FBaseUnits[Base].Name = DefaultUnitOf(TBase(Base));
    Refresh();
}

void TUnitConverter::SetProjectUnit(TUnit BaseQuantity, const QString& Name)
{
    // Only these units consist of a single base quantity that can be chosen, which is why the
    // first member below is enough to find it.
    const bool IsBase = (BaseQuantity >= unForce && BaseQuantity <= unAngle) ||
                        BaseQuantity == unPercentage || BaseQuantity == unFrequencyHertz;
    if (!IsBase)
        throw EUnitConverter(TranslateFormat("Unknown unit: %d", int(BaseQuantity)));
    const TBase Base = QuantityOf(BaseQuantity).Members[0].Base;

    QString Unit = Name;
    Unit.removeIf([](QChar Char) { return QStringView(u".;,=").contains(Char); });
    Unit = Unit.trimmed();
    // A name with nothing left gets a visible text, which the error message below can show if the
    // lookup fails.
    if (Unit.isEmpty())
        Unit = "<<invalid>>";

    TBaseUnit& Chosen = FBaseUnits[Base];
    const QString Default = DefaultUnitOf(Base);
    // Case is ignored, and the unit in use keeps its spelling, factor and offset.
    if (SameName(Unit, Chosen.Name))
        return;
    // The default unit needs no units table. For any other, Chosen is assigned only once the
    // lookup has succeeded, so after the exception the former unit and FFactors are still in step.
    if (SameName(Unit, Default))
        Chosen = {Default};
    else if (const auto Known = FindUnit(StorageFileName(), BaseQuantities[Base].Name, Unit))
        Chosen = {Unit, Known->Factor, Known->Offset};
    else
        throw EUnitConverter(TranslateFormat("Unknown project unit and no getter specified: %s", Unit));
    Refresh();
}

void TUnitConverter::CopyUnitsFrom(const TUnitConverter& Source)
{
    // Copies force up to angle; percentage, frequency and the storage file name stay those of this
    // converter.
    std::copy(Source.FBaseUnits.begin(), Source.FBaseUnits.begin() + bPercentage, FBaseUnits.begin());
    Refresh();
}

QString TUnitConverter::StorageFileName() const
{
    return FStorageFileName.isEmpty() ? UnitsFileName() : FStorageFileName;
}

void TUnitConverter::SetStorageFileName(const QString& FileName)
{
    QFileInfo File(FileName.trimmed());
    // Only a bare file name that isn't in the current directory is sought beside the program; a
    // path with a directory is taken as it stands.
    if (!File.exists() && File.filePath() == File.fileName())
        File.setFile(QDir(QCoreApplication::applicationDirPath()), File.fileName());
    // If there is no such file, the former name stays. The absolute path keeps its meaning when
    // the current directory changes.
    if (File.isFile())
        FStorageFileName = File.absoluteFilePath();
}

void TUnitConverter::Refresh()
{
    for (int Unit = 0; Unit < UnitCount; ++Unit) {
        double Factor = 1;
        // If the length unit has factor 100, unSurface gets 10000 and unLengthPerLength gets 100 /
        // 100 = 1. Offsets are not included.
        for (const TMember& Member : UnitFacts[Unit].Members)
            if (Member.Base != bNone)
                Factor *= std::pow(FBaseUnits[Member.Base].Factor, Member.Exponent);
        FFactors[Unit] = Factor;
    }
}

double TUnitConverter::Factor(const TUnitExponents& Quantity) const
{
    // Must follow the order of TBase, as the index also selects the base unit.
    const std::int8_t Exponents[] = {Quantity.Force,       Quantity.Time,  Quantity.Length, Quantity.Mass,
                                     Quantity.Temperature, Quantity.Power, Quantity.Energy, Quantity.Angle};
    double Factor = 1;
    for (int Base = 0; Base < std::ssize(Exponents); ++Base)
        if (Exponents[Base] != 0)
            Factor *= std::pow(FBaseUnits[Base].Factor, Exponents[Base]);
    return Factor;
}

QString TUnitConverter::Text(TUnit Quantity, bool Symbolic, bool Translated) const
{
    const TQuantity& Parts = QuantityOf(Quantity);
    const auto NameOf = [&](TBase Base) {
        return Translated ? TranslateText(FBaseUnits[Base].Name) : FBaseUnits[Base].Name;
    };
    return ComposeText(Parts, Symbolic, NameOf) + (Symbolic ? Parts.SymbolicPostfix : Parts.Postfix);
}

QString TUnitConverter::DefaultUnit(TUnit Quantity)
{
    return ComposeText(QuantityOf(Quantity), false, DefaultUnitOf);
}

QString TUnitConverter::TranslatedDefaultUnit(TUnit Quantity)
{
    return ComposeText(QuantityOf(Quantity), false,
                       [](TBase Base) { return TranslateText(DefaultUnitOf(Base)); });
}

double TUnitConverter::Round_InvariantUnit(TUnit Quantity, double Value) const
{
    // Value is in project units, so the limit of 1 default pressure unit is converted first. If
    // that gives 0.001, then 0.0004 becomes 0 while 0.001 and -0.002 stay. Other quantities pass
    // unchanged.
    return Quantity != unPressure || std::abs(Value) >= ToProject(unPressure, 1) ? Value : 0;
}
