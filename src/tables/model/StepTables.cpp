#include "tables/model/StepTables.h"

#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"

// --- Per step

namespace {
enum TStepTable { stStepInfo, stMultipliers, stTime, stStagedConstruction, stForces, stConsolidation };
}

void TTableDataStepResultsAll::CreateTables()
{
    Caption = TranslateText("Calculation information");
    AddTable(TranslateText("Step info"));
    AddTable(TranslateText("Multipliers"));
    AddTable(TranslateText("Time"));
    AddTable(TranslateText("Staged construction"));
    AddTable(TranslateText("Forces"));
    AddTable(TranslateText("Consolidation"));
}

void TTableDataStepResultsAll::FillRows()
{
    for (const TStepResult& Step : ProjectManager().PhaseResults().Steps)
        FRows.push_back({Step.StepNr, Step.PhaseNr(),
                         TPhaseData::CalculationTypeName(Step.CalcInfo.CalculationTypeFromPhase),
                         Step.CalcInfo, Step.HasCalcInfo});
}

TColumn& TTableDataStepResultsAll::AddColumn(int Index, const QString& Header,
                                             std::function<double(const TCalcInfo&)> Value, TUnitType Unit)
{
    const TGenInfo& Info = DataModel().GenInfo;
    const auto Converted = [Value, Factor = Info.GetConversionFactor(Unit)](const TStepRow& Row) {
        return Row.HasCalcInfo ? Factor * Value(Row.CalcInfo) : NAN;
    };
    return AddValueColumn(Index, Header, Info.UnitTypeToString(Unit), FRows.size(),
                          DoubleCells(FRows, Converted));
}

// As many as tell the steps apart at the end: after thirty years, a step may still be a day.
int TTableDataStepResultsAll::DecimalsOfEndTimes() const
{
    const double Factor = DataModel().GenInfo.GetConversionFactor(utTime);
    double Last = 0, Shortest = HUGE_VAL;
    for (const TStepRow& Row : FRows)
        Last = std::max(Last, Factor * Row.CalcInfo.SMTime);
    for (const TStepRow& Row : FRows)
        if (Row.CalcInfo.MTime > 0 && Factor * Row.CalcInfo.SMTime > 0.1 * Last)
            Shortest = std::min(Shortest, Factor * Row.CalcInfo.MTime);
    constexpr int Usual = 3, Most = 7;
    return std::isfinite(Shortest)
               ? std::clamp(CalculateExpFactor(Last) - int(std::floor(std::log10(Shortest))), Usual, Most)
               : Usual;
}

void TTableDataStepResultsAll::CreateColumns()
{
    for (int Index = 0; Index < NrTabels(); ++Index) {
        AddFixedColumn(Index, TranslateText("Step"), FRows.size(), IntegerCells(FRows, &TStepRow::Step));
        AddFixedColumn(Index, TranslateText("Phase"), FRows.size(), IntegerCells(FRows, &TStepRow::Phase));
    }

    AddValueColumn(stStepInfo, TranslateText("Step type"), {}, FRows.size(),
                   TextCells(FRows, &TStepRow::StepType));
    AddColumn(stStepInfo, TranslateText("Extrapolation factor"), &TCalcInfo::ExtraPol);
    AddColumn(stStepInfo, TranslateText("Relative stiffness"), &TCalcInfo::RelStiff);

    AddMultiplierColumns();

    AddColumn(stTime, TranslateText("Time step"), &TCalcInfo::MTime, utTime);
    AddColumn(stTime, TranslateText("End time"), &TCalcInfo::SMTime, utTime).ColumnFormatter.DoubleDigits =
        DecimalsOfEndTimes();
    if (ProjectManager().ProjectType() == ptSorvik2DVibra ||
        std::ranges::any_of(FRows, [](const TStepRow& Row) { return Row.CalcInfo.SMDynTime != 0; })) {
        AddColumn(stTime, TranslateText("Dynamic time step"), &TCalcInfo::MDynTime, utDynamicTime);
        AddColumn(stTime, TranslateText("End dynamic time"), &TCalcInfo::SMDynTime, utDynamicTime);
    }

    AddColumn(stStagedConstruction, TranslateText("M_Area#"), &TCalcInfo::MArea);
    AddColumn(stStagedConstruction, TranslateText("@S#M_Area#"), &TCalcInfo::SMArea);
    AddColumn(stStagedConstruction, TranslateText("M_Stage#"),
              [](const TCalcInfo& Info) { return Info.FacPre * Info.MStage; });
    AddColumn(stStagedConstruction, TranslateText("@S#M_Stage#"), &TCalcInfo::SMStage);

    AddColumn(stForces, TranslateText("F_X#"), &TCalcInfo::ForceX, utPointForce);
    AddColumn(stForces, TranslateText("F_Y#"), &TCalcInfo::ForceY, utPointForce);
    if (Is3D())
        AddColumn(stForces, TranslateText("F_Z#"), &TCalcInfo::ForceZ, utPointForce);

    AddColumn(stConsolidation, TranslateText("Rel. P_Max#"), &TCalcInfo::PPMax, utStress);
}

void TTableDataStepResultsAll::AddMultiplierColumns()
{
    const auto Add = [&](const QString& Header, double TCalcInfo::*Value) {
        AddColumn(stMultipliers, Header, Value);
    };
    const TProjectType ProjectType = ProjectManager().ProjectType();
    // 3D has one displacement multiplier, stored as that of X.
    Add(Is3D() ? TranslateText("M_disp#") : TranslateText("M_dispX#"), &TCalcInfo::MDisplX);
    Add(Is3D() ? TranslateText("@S#M_Disp#") : TranslateText("@S#M_DispX#"), &TCalcInfo::SMDisplX);
    if (!Is3D()) {
        Add(TranslateText("M_dispY#"), &TCalcInfo::MDisplY);
        Add(TranslateText("@S#M_DispY#"), &TCalcInfo::SMDisplY);
    }
    Add(TranslateText("M_LoadA#"), &TCalcInfo::MLoadA);
    Add(TranslateText("@S#M_LoadA#"), &TCalcInfo::SMLoadA);
    if (ProjectType != ptSorvik3DKanvo) {
        Add(TranslateText("M_LoadB#"), &TCalcInfo::MLoadB);
        Add(TranslateText("@S#M_LoadB#"), &TCalcInfo::SMLoadB);
    }
    Add(TranslateText("M_Weight#"), &TCalcInfo::MWeight);
    Add(TranslateText("@S#M_Weight#"), &TCalcInfo::SMWeight);
    if (ProjectType == ptSorvik2DVibra) {
        Add(TranslateText("M_Accel#"), &TCalcInfo::MAccel);
        Add(TranslateText("@S#M_Accel#"), &TCalcInfo::SMAccel);
    }
    Add(TranslateText("M_sf#"), &TCalcInfo::MSf);
    Add(TranslateText("@S#M_sf#"), &TCalcInfo::SMSf);
}

// --- Per phase

void TTableDataPhaseResultsAll::CreateTables()
{
    AddTable(TranslateText("Calculation information per phase"));
}

void TTableDataPhaseResultsAll::FillRows()
{
    constexpr double NoValue = std::numeric_limits<double>::quiet_NaN();
    const QString NoText = TranslateText("N/A");
    const double Time = DataModel().GenInfo.GetConversionFactor(utTime);
    for (const TPhaseResult& Result : ProjectManager().PhaseResults(TStepNotes::LastOfPhases).Phases) {
        const TPhaseData& Phase = *Result.PhaseData;
        const TPhaseParameters& Parameters = Phase.Parameters;
        const bool HasSteps = Phase.NrSteps() > 0;
        FRows.push_back(
            {.Identification = Phase.Description(),
             .Phase = Phase.ID(),
             .StartFrom = Parameters.StartPhase == -1 ? NoText : QString::number(Parameters.StartPhase),
             .CalculationType = TPhaseData::CalculationTypeName(Parameters.CalcType),
             .LoadingInput = Phase.ID() == 0 ? NoText : TPhaseData::CalculationTypeName(Parameters.LoadInput),
             .PorePressure = TPhaseData::PorePressureTypeName(Parameters.PorePressureType),
             .TimeStep = Result.LastStep() && Result.LastStep()->HasCalcInfo
                             ? Time * Result.LastStep()->CalcInfo.MTime
                             : NoValue,
             .FirstStep = HasSteps ? Phase.FirstStep : NoValue,
             .LastStep = HasSteps ? Phase.LastStep : NoValue,
             .Log = Phase.ParameterStrings.Log});
    }
}

void TTableDataPhaseResultsAll::CreateColumns()
{
    const std::size_t Count = FRows.size();
    const auto AddText = [&](const QString& Header, QString TPhaseRow::*Text) {
        AddValueColumn(0, Header, {}, Count, TextCells(FRows, Text));
    };
    AddFixedColumn(0, TranslateText("Identification"), Count, TextCells(FRows, &TPhaseRow::Identification));
    AddFixedColumn(0, TranslateText("Phase"), Count, IntegerCells(FRows, &TPhaseRow::Phase));
    AddText(TranslateText("Start from"), &TPhaseRow::StartFrom);
    AddText(TranslateText("Calculation type"), &TPhaseRow::CalculationType);
    AddText(TranslateText("Loading input"), &TPhaseRow::LoadingInput);
    AddText(TranslateText("Pore pressure"), &TPhaseRow::PorePressure);
    AddValueColumn(0, TranslateText("Time step"), DataModel().GenInfo.UnitTypeToString(utTime), Count,
                   DoubleCells(FRows, &TPhaseRow::TimeStep));
    AddValueColumn(0, TranslateText("First step"), {}, Count, IntegerCells(FRows, &TPhaseRow::FirstStep));
    AddValueColumn(0, TranslateText("Last step"), {}, Count, IntegerCells(FRows, &TPhaseRow::LastStep));
    AddText(TranslateText("Log"), &TPhaseRow::Log);
}

// --- Iterations

namespace {
// Positions in TIterInfo::Data.
enum TIterValue {
    ivGlobalError,
    ivNumber,
    ivPlastic,
    ivInaccuratePlastic,
    ivApex,
    ivInaccurateApex,
    ivPlasticInterface,
    ivInaccurateInterface,
    ivTension,
    ivInaccurateTension,
    ivCap,
    ivHardening
};
} // namespace

void TTableDataStepInfo::CreateTables()
{
    NameStep();
    AddTable(TranslateText("Step info"));
}

void TTableDataStepInfo::FillRows()
{
    FRows = DataModel().CalcInfo.IterInfo;
}

void TTableDataStepInfo::CreateColumns()
{
    const auto AddCount = [&](const QString& Header, const QString& SecondLine,
                              std::vector<TIterValue> Terms) {
        AddValueColumn(0, Header, SecondLine, FRows.size(),
                       IntegerCells(FRows, [Terms](const TIterInfo& Row) {
                           double Sum = 0;
                           for (const TIterValue Term : Terms)
                               Sum += Row.Data[Term];
                           return std::nearbyint(Sum);
                       }));
    };
    AddFixedColumn(0, TranslateText("Iter."), FRows.size(),
                   TColumnDataAdaptorInteger(PerRow([](int Row) { return Row + 1; })))
        .DataUnit = TranslateText("No.");
    AddValueColumn(0, TranslateText("Global error"), " ", FRows.size(),
                   DoubleCells(FRows, [](const TIterInfo& Row) { return Row.Data[ivGlobalError]; }));
    AddCount(TranslateText("Plastic"), TranslateText("Points"), {ivPlastic});
    AddCount(TranslateText("Plastic cap +"), TranslateText("Hard. points"), {ivCap, ivHardening});
    AddCount(TranslateText("Inacc."), TranslateText("Pl. pts."), {ivInaccuratePlastic});
    AddCount(TranslateText("Plastic"), TranslateText("Intf. pts."), {ivPlasticInterface});
    AddCount(TranslateText("Inacc."), TranslateText("Intf. pts."), {ivInaccurateInterface});
    AddCount(TranslateText("Apex &"), TranslateText("Tension"), {ivApex, ivTension});
    AddCount(TranslateText("Inacc."), TranslateText("Apx. pts."), {ivInaccurateApex, ivInaccurateTension});
}
