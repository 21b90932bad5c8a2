/*
 * Turns quantities, their parameters and structure materials into names, units and text, and tells
 * which quantities suit a model. State parameters and user formulas carry their own unit text, so
 * questions about their units go through GetStateParameterData or GetCalcParameterData; other
 * quantities take the unit type of the contour type. UnitTypeOf feeds both ConversionOf and the
 * plain GetUnit, so that a number and its label follow the same type.
 */
#include "results/ResultInfo.h"

#include "core/text/LocalNumber.h"
#include "core/text/NumberText.h"
#include "core/text/Translate.h"
#include "model/MaterialLookup.h"

// --- Names and units

namespace {
// Units: as formulas and soil models name them. Many write "-" for a plain number.
TResultName MakeResultName(const TDataModel& Model, const QString& Name, const QString& Units)
{
    // A recognised text gives the display unit and its type. Other text is kept as written with
    // utUndefined, except that "-" becomes empty.
    const TUnitType Type = TGenInfo::GetUnitTypeFromString(Units);
    const QString Shown = Type != utUndefined ? Model.GenInfo.UnitTypeToString(Type)
                          : Units == "-"      ? QString()
                                              : Units;
    return {Name, Shown, Type};
}
} // namespace

TResultName GetStateParameterData(const TDataModel& Model, TResultParameter Parameter)
{
    const TStateParameters& Parameters = Model.StateParameters;
    // Positions are those of the loaded step, so a parameter that this step lacks falls through to
    // its bare name without a unit.
    if (const int Position = Parameters.PositionOf(Parameter); Parameter && Position >= 0)
        return MakeResultName(Model, Parameters.Descriptions[Position].Name,
                              Parameters.Descriptions[Position].Units);
    const QString Name = Parameter.Name();
    return {Name.isEmpty() ? TranslateText(QStringLiteral("State parameter")) : Name, {}, utUndefined};
}

TResultName GetCalcParameterData(const TDataModel& Model, TResultParameter Parameter)
{
    if (const TCalculatedResult* Formula = Model.CalculatedResults.Find(Parameter))
        return MakeResultName(Model, Parameter.Name(), Formula->Units);
    return {Parameter ? TranslateFormat("%s (not available)", Parameter.Name())
                      : TranslateText(QStringLiteral("Calculated result")),
            {},
            utUndefined};
}

std::vector<TResultParameter> ParametersOf(const TDataModel& Model, TContourType Quantity)
{
    // One empty parameter lets a caller use the same loop for ordinary quantities; the two with
    // parameters can return an empty list.
    if (Quantity != ctStateParameter && Quantity != ctCalcParameter)
        return {TResultParameter()};
    std::vector<TResultParameter> Parameters;
    if (Quantity == ctStateParameter)
        std::ranges::transform(Model.StateParameters.Descriptions, std::back_inserter(Parameters),
                               &TStateParameterRec::Parameter);
    else
        for (int Position = 0; Position < Model.CalculatedResults.Count(); ++Position)
            Parameters.push_back(Model.CalculatedResults.At(Position));
    return Parameters;
}

TUnitType UnitTypeOf(const TDataModel& Model, TContourType Quantity, TResultParameter Parameter)
{
    // Charts and views that were stored in 3D may have these, which count per metre in 2D only.
    if (Model.GenInfo.Is3D &&
        TContourTypeSet{ct2DAnchorForce, ct2DAnchorForceMin, ct2DAnchorForceMax}.Has(Quantity))
        return utForce;
    return Quantity == ctStateParameter  ? GetStateParameterData(Model, Parameter).UnitType
           : Quantity == ctCalcParameter ? GetCalcParameterData(Model, Parameter).UnitType
                                         : ContourTypeUnitType(Quantity);
}

TUnitConversion ConversionOf(const TDataModel& Model, TContourType Quantity, TResultParameter Parameter)
{
    // UserFormulaValue converts soil temperatures before a formula sees them, so adding the offset
    // to the formula's result would count it twice.
    const TUnitType Type = UnitTypeOf(Model, Quantity, Parameter);
    // The offset is that of the kernel's temperatures, which are in kelvin.
    return Type == utTemperature && Quantity != ctSoilTemperatures ? TUnitConversion()
                                                                   : ConversionOf(Model.GenInfo, Type);
}

QString GetUnit(const TDataModel& Model, TContourType Quantity)
{
    return Model.GenInfo.UnitTypeToString(UnitTypeOf(Model, Quantity, {}));
}

QString GetUnit(const TDataModel& Model, TContourType Quantity, TResultParameter Parameter)
{
    // Reads the text instead of the type, because a unit that is not recognised has only its text,
    // which UnitTypeOf would lose.
    return Quantity == ctStateParameter  ? GetStateParameterData(Model, Parameter).Units
           : Quantity == ctCalcParameter ? GetCalcParameterData(Model, Parameter).Units
                                         : GetUnit(Model, Quantity);
}

bool IsStoredPerNode(TContourType Quantity)
{
    return IsSoilNodeContourType(Quantity) && !IsPorePressureContourType(Quantity);
}

bool SuitsDimension(const TGenInfo& Info, TContourType Quantity)
{
    if (Info.Is3D)
        return !IsPrincipalDirectionContourType(Quantity);
    if (Quantity == ctInterfaceShearStressZ)
        return false;
    // An axisymmetric model keeps the zz normal components, since its hoop direction carries
    // stress and strain; other 2D models drop them with the rest of z.
    return !IsZComponentContourType(Quantity) || (Info.IsAxisymmetric() && IsZZNormalContourType(Quantity));
}

bool IsNeverNegative(TContourType Quantity)
{
    return Quantity == ctDeviatoricStress || Quantity == ctMobilizedShearStrength ||
           Quantity == ctTotalDeviatoricStrain || Quantity == ctPhaseDeviatoricStrain ||
           Quantity == ctIncrementalDeviatoricStrain;
}

QString ResultText(TContourType Quantity, TNSPType Kind, double Value)
{
    if (Kind == nspStressPoint || Kind == nspStructureStressPoint) {
        // NaN becomes state 0 first, because converting NaN to int is undefined behaviour.
        if (Quantity == ctPlasticPointTypeText)
            return PlasticPointCaption(std::isnan(Value) ? 0 : int(Value));
        // NaN fails the comparison and gives an empty text.
        if (IsPlasticPointHistoryContourType(Quantity))
            return Value > 0 ? QStringLiteral("X") : QString();
    }
    return FormatGeneral(Value);
}

// --- Materials of structures

TSvkMaterial* GetStructureMaterial(const TDataModel& Model, const TStructure& Structure)
{
    return GetStructureMaterialByNumber(*Model.Materials, Structure.StructureType(), Structure.MaterialID);
}

QString GetStructureMaterialName(const TDataModel& Model, const TStructure& Structure)
{
    // Falls back from the name to an empty text for ids up to 0, and else to the number: id 3
    // without a material gives "(Mat. Set: 3)".
    if (const TSvkMaterial* Material = GetStructureMaterial(Model, Structure))
        return u'(' + Material->Identification() + u')';
    if (Structure.MaterialID <= 0) // loads, for example, have none
        return {};
    return TranslateFormat(QStringLiteral("(Mat. Set: %d)"), Structure.MaterialID);
}
