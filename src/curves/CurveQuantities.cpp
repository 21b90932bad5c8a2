#include "curves/CurveQuantities.h"

#include "catalogue/ReportCatalogue.h"
#include "core/ValidIndex.h"
#include "core/text/LocalNumber.h"
#include "core/text/Mnemonic.h"
#include "core/text/PlaceText.h"
#include "core/text/Translate.h"
#include "curves/CurveVariables.h"
#include "curves/PointValue.h"
#include "loading/projects/CalculationTypes.h"
#include "loading/steps/FlowQuantities.h"
#include "results/ResultInfo.h"
#include "results/Smoothable.h"

namespace {

bool IsStructureKind(TNSPType Kind)
{
    return Kind == nspStructureNode || Kind == nspStructureStressPoint;
}

bool IsStressPointKind(TNSPType Kind)
{
    return Kind == nspStressPoint || Kind == nspStructureStressPoint;
}

// Whether the entry is a result table with a row per point of this kind.
bool HasRowsOf(const TReportInformation& Entry, TNSPType Kind)
{
    if (Entry.OutputType != otTable || !Entry.IsStepDependent ||
        !Entry.CallTypeSet.Has(catCalculationResults))
        return false;
    if (IsStructureKind(Kind))
        return !(Entry.StructureTypeSet - TStructureTypeSet{fsNone, fsSoil}).IsEmpty() &&
               IsStressPointKind(Entry.DefaultNSPType) == IsStressPointKind(Kind);
    return Entry.StructureTypeSet.Has(fsSoil) && (Entry.DefaultNSPType == Kind || Entry.NSPTypeSet.Has(Kind));
}

TContourTypeSet NumbersInTables(TNSPType Kind)
{
    TContourTypeSet Result;
    for (const TReportInformation& Entry : ReportCatalogue().Entries())
        if (HasRowsOf(Entry, Kind))
            for (const TContourType Quantity : Entry.ContourTypes)
                if (!IsPlasticPointContourType(Quantity))
                    Result.Include(Quantity);
    return Result;
}

// The table that the project's wells or drains have, whatever the catalogue's menus offer; 0 for others.
int OwnTableOf(TStructureType Type)
{
    return Type == fsWell ? riTableOfWells : Type == fsDrain || Type == fsSurfaceDrain ? riTableOfDrains : 0;
}

// Such as velocities, unless a phase is dynamic.
TContourTypeSet AbsentInAllSteps(TProjectManager& Project)
{
    std::optional<TContourTypeSet> Absent;
    for (const TStepResult& Step : Project.PhaseResults(TStepNotes::LastOfPhases).Steps)
        if (Step.HasCalcInfo)
            Absent = Absent.value_or(Step.Absent) & Step.Absent;
    return Absent.value_or(TContourTypeSet());
}

} // namespace

bool IsCurveQuantity(TContourType Quantity, TNSPType Kind)
{
    static const TContourTypeSet AtSoilPoints = NumbersInTables(nspStressPoint);
    static const TContourTypeSet AtStructurePoints = NumbersInTables(nspStructureStressPoint);
    if (Quantity >= ContourTypeCount || IdentifierOf(Quantity).isEmpty())
        return false;
    switch (Kind) {
    case nspNode:
        return IsSoilNodeContourType(Quantity);
    case nspStructureNode:
        return IsStructureNodeContourType(Quantity) || Quantity == ctWellDischarge ||
               Quantity == ctWellDrainHead || Quantity == ctTotalDischarge;
    case nspStressPoint:
        return AtSoilPoints.Has(Quantity);
    case nspStructureStressPoint:
        return AtStructurePoints.Has(Quantity);
    default:
        return false;
    }
}

std::vector<TOfferedQuantity> OfferedQuantities(TProjectManager& Project, const TCurvePoint& Point)
{
    const TDataModel& Model = Project.DataModel();
    const TProjectType ProjectType = Project.ProjectType();
    const TTestableCalculationTypeSet Calculations = CalculationTypesOf(Project);
    const TStructureType Type = IsStructureKind(Point.NodeType) ? Point.StructureType : fsSoil;
    std::vector<TOfferedQuantity> Result, Coordinates;
    TContourTypeSet Listed = AbsentInAllSteps(Project); // or left out
    if (ProjectType == ptSorvik2DFlow)
        Listed = Listed | AbsentInFlowProjects();
    const int OwnTable = OwnTableOf(Type);
    for (const TReportInformation& Entry : ReportCatalogue().Entries()) {
        const bool HasPoint = OwnTable != 0 ? Entry.ID == OwnTable
                                            : HasRowsOf(Entry, Point.NodeType) &&
                                                  Entry.ProjectTypeSet.Has(ProjectType) &&
                                                  Entry.StructureTypeSet.Has(Type) &&
                                                  Entry.TestableCalculationTypeSet.Intersects(Calculations);
        if (!HasPoint)
            continue;
        for (const TContourType Quantity : Entry.ContourTypes) {
            if (Listed.Has(Quantity) || !IsCurveQuantity(Quantity, Point.NodeType) ||
                !SuitsDimension(Model.GenInfo, Quantity))
                continue;
            Listed.Include(Quantity);
            if (Quantity >= ctX && Quantity <= ctZ) // every table starts with them
                Coordinates.push_back({TranslateText("Coordinates"), Quantity});
            else
                for (const TResultParameter Parameter : ParametersOf(Model, Quantity))
                    Result.push_back(
                        {CaptionOfMenuText(Entry.ReportCategory->Description()), Quantity, Parameter});
        }
    }
    Result.insert(Result.end(), Coordinates.begin(), Coordinates.end());
    return Result;
}

bool IsAvailable(const TDataModel& Model, const TCurveSource& Source)
{
    if (Source.Variable())
        return true;
    const TContourType Quantity = Source.Quantity();
    if (Source.Unknown || !IsCurveQuantity(Quantity, Source.Point.NodeType) ||
        (Quantity == ctCalcParameter && !Model.CalculatedResults.Find(Source.Parameter)))
        return false;
    // These exist in some steps only.
    return StructuresOfSteps.Has(Source.Point.StructureType) || FindEntity(Model, Source.Point);
}

QString QuantityCaption(const TDataModel& Model, TContourType Quantity, TResultParameter Parameter)
{
    return Quantity == ctStateParameter  ? GetStateParameterData(Model, Parameter).Name
           : Quantity == ctCalcParameter ? GetCalcParameterData(Model, Parameter).Name
                                         : ColumnCaptionOf(Quantity);
}

QString CaptionOf(const TDataModel& Model, const TCurveSource& Source)
{
    if (const TCurveVariable* Variable = Source.Variable())
        return Variable->Caption();
    if (Source.Quantity() == ctNone)
        return Source.Identifier;
    // The curve at a point says itself when its formula is gone.
    const bool IsNameEnough =
        Source.Point.IsFound() && Source.Quantity() == ctCalcParameter && Source.Parameter;
    const QString Caption =
        IsNameEnough ? Source.Parameter.Name() : QuantityCaption(Model, Source.Quantity(), Source.Parameter);
    const TStructureType Kind = IsStructureKind(Source.Point.NodeType) ? Source.Point.StructureType : fsSoil;
    return Source.IsSmoothed || !IsSmoothable(Model, {Source.Quantity(), Source.Parameter}, {Kind})
               ? Caption
               : Caption + ", " + TranslateText("not smoothed");
}

QString UnitOf(const TDataModel& Model, const TCurveSource& Source)
{
    return Source.Variable() ? Model.GenInfo.UnitTypeToString(Source.Variable()->UnitType)
                             : GetUnit(Model, Source.Quantity(), Source.Parameter);
}

QString WithUnit(const QString& Caption, const QString& Unit)
{
    return Unit.isEmpty() ? Caption : Caption + " [" + Unit + ']';
}

QString NameOf(const TCurvePoint& Point)
{
    const QString Kind =
        IsStressPointKind(Point.NodeType) ? TranslateText("Stress point") : TranslateText("Node");
    const QString Name = FormatText(u"%s %d", Kind, Point.ID);
    if (IsStructureKind(Point.NodeType))
        return Name + FormatText(u" [%s %d]", CaptionOf(Point.StructureType), Point.StructureNr);
    return Point.SoilElement == 0
               ? Name
               : Name + FormatText(u" [%s %d]", TranslateText("Soil element"), Point.SoilElement);
}

QString DescriptionOf(const TDataModel& Model, const TCurvePoint& Point)
{
    // Two decimals, unless the model is so small that more are needed.
    const double Factor = Model.GenInfo.GetConversionFactor(utDistance);
    const int Decimals = PlaceDecimals(Factor * Model.Mesh.Bounds().Diagonal());
    const auto Text = [&](double Coordinate) {
        return FormatFixed(Factor * Coordinate, Decimals > PlaceDecimals(1) ? Decimals : 2);
    };
    QStringList Place{Text(Point.X), Text(Point.Y)};
    if (Model.GenInfo.Is3D)
        Place += Text(Point.Z);
    return NameOf(Point) + " (" + Place.join(" / ") + ')';
}

QString NameOf(const TDataModel& Model, const TCurveSource& Source)
{
    if (Source.Variable())
        return CaptionOf(Model, Source);
    // In another phase, other volume piles have its numbers.
    const bool NeedsPlace = Source.Point.StructureType == fsVolumePile && Source.Point.Structure >= 0;
    return CaptionOf(Model, Source) + ", " +
           (NeedsPlace ? DescriptionOf(Model, Source.Point) : NameOf(Source.Point));
}

QString NameOf(const TDataModel& Model, const TCurve& Curve)
{
    QString Name = NameOf(Model, Curve.Y);
    if (!Curve.X.Variable())
        Name = TranslateFormat("%s against %s", Name, NameOf(Model, Curve.X));
    return IsAvailable(Model, Curve.X) && IsAvailable(Model, Curve.Y)
               ? Name
               : TranslateFormat("%s (not available)", Name);
}

TUnitConversion ConversionOf(const TDataModel& Model, const TCurveSource& Source)
{
    if (const TCurveVariable* Variable = Source.Variable())
        return ConversionOf(Model.GenInfo, Variable->UnitType);
    return ConversionOf(Model, Source.Quantity(), Source.Parameter);
}

bool HaveCommonUnits(const TDataModel& Model, std::span<const TCurve> Curves)
{
    std::optional<std::pair<QString, QString>> Common;
    for (const TCurve& Curve : Curves) {
        if (!IsAvailable(Model, Curve.X) || !IsAvailable(Model, Curve.Y))
            continue;
        const std::pair Units(UnitOf(Model, Curve.X), UnitOf(Model, Curve.Y));
        if (Units != Common.value_or(Units))
            return false;
        Common = Units;
    }
    return true;
}
