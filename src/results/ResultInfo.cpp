#include "results/ResultInfo.h"

#include "core/ValidIndex.h"
#include "core/text/LocalNumber.h"
#include "core/text/NumberText.h"
#include "core/text/Translate.h"
#include "model/MaterialLookup.h"

// --- Names and units

namespace {
// Units: as formulas and soil models name them. Many write "-" for a plain number.
TResultName MakeResultName(const TDataModel& Model, const QString& Name, const QString& Units)
{
    const TUnitType Type = TGenInfo::GetUnitTypeFromString(Units);
    const QString Shown = Type != utUndefined ? Model.GenInfo.UnitTypeToString(Type)
                          : Units == "-"      ? QString()
                                              : Units;
    return {Name, Shown, Type};
}
} // namespace

TResultName GetStateParameterData(const TDataModel& Model, int Index)
{
    TResultName Result;
    const auto& Descriptions = Model.StateParameters.Descriptions;
    if (Index >= 0 && Index < std::ssize(Descriptions))
        Result = MakeResultName(Model, Descriptions[Index].Name, Descriptions[Index].Units);
    if (Result.Name.isEmpty())
        Result.Name = TranslateText(QStringLiteral("State parameter")) + u' ' + QString::number(Index + 1);
    return Result;
}

TResultName GetCalcParameterData(const TDataModel& Model, int Index)
{
    TResultName Result;
    if (Index >= 0 && Index < Model.CalculatedResults.Count())
        Result = MakeResultName(Model, Model.CalculatedResults[Index].Description,
                                Model.CalculatedResults[Index].Units);
    if (Result.Name.isEmpty())
        Result.Name = TranslateText(QStringLiteral("Calculated result")) +
                      (Index < 0 ? QString() : u' ' + QString::number(Index + 1)); // -1: it is gone
    return Result;
}

TUnitType UnitTypeOf(const TDataModel& Model, TContourType Quantity, int Parameter)
{
    // Charts and views that were stored in 3D may have these, which count per metre in 2D only.
    if (Model.GenInfo.Is3D &&
        TContourTypeSet{ct2DAnchorForce, ct2DAnchorForceMin, ct2DAnchorForceMax}.Has(Quantity))
        return utForce;
    if (Quantity != ctStateParameter && Quantity != ctCalcParameter)
        return ContourTypeUnitType(Quantity);
    const auto TypeIn = [Parameter](const auto& Items) {
        return IsValidIndex(Parameter, int(Items.size()))
                   ? TGenInfo::GetUnitTypeFromString(Items[Parameter].Units)
                   : utUndefined;
    };
    return Quantity == ctStateParameter ? TypeIn(Model.StateParameters.Descriptions)
                                        : TypeIn(Model.CalculatedResults.Items());
}

TUnitConversion ConversionOf(const TDataModel& Model, TContourType Quantity, int Parameter)
{
    const TUnitType Type = UnitTypeOf(Model, Quantity, Parameter);
    // The offset is that of the kernel's temperatures, which are in kelvin.
    return Type == utTemperature && Quantity != ctSoilTemperatures ? TUnitConversion()
                                                                   : ConversionOf(Model.GenInfo, Type);
}

QString GetUnit(const TDataModel& Model, TContourType Quantity)
{
    return Model.GenInfo.UnitTypeToString(UnitTypeOf(Model, Quantity, 0));
}

QString GetUnit(const TDataModel& Model, TContourType Quantity, int Parameter)
{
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
        if (Quantity == ctPlasticPointTypeText)
            return PlasticPointCaption(std::isnan(Value) ? 0 : int(Value));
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
    if (const TSvkMaterial* Material = GetStructureMaterial(Model, Structure))
        return u'(' + Material->Identification() + u')';
    if (Structure.MaterialID <= 0) // loads, for example, have none
        return {};
    return TranslateFormat(QStringLiteral("(Mat. Set: %d)"), Structure.MaterialID);
}
