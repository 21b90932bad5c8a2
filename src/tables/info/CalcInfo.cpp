/*
 * Builds the tree of calculation facts for the step that is loaded, as captions and texts ready to
 * show. Build picks the column layout and then one of two paths: a flow project gets phase and
 * step data, another project gets step settings, multipliers, staged construction, forces and
 * consolidation. Both paths read the data model and append to the root they are handed, so the
 * order of the AddChild calls is the order of the rows. Times, forces and stresses are converted
 * to display units on the way; the multipliers are written as bare numbers.
 */
#include "core/text/LocalNumber.h"
#include "core/text/Translate.h"
#include "model/phases/PhaseDataSorvFlow.h"
#include "project/OutputProjectManager.h"
#include "tables/info/InfoBuilders.h"
#include "tables/info/InfoText.h"

namespace {

constexpr int K0Procedure = 7; // see TPhaseData::CalculationTypeName

// A null phase becomes "N/A", so callers can hand over the result of GetPhase without a test.
QString DescriptionOf(const TPhaseData* Phase)
{
    return Phase ? Phase->Description() : TranslateText("N/A");
}

// No row for a value beyond the texts.
void AddChoice(TTreeNodeInfo& Section, const QString& Caption, int Value, const QStringList& Texts)
{
    // Value is an index from 0: for the solver texts, 1 gives "Pardiso", while 3 or -1 leaves the
    // row out instead of reading past the list.
    if (Value >= 0 && Value < Texts.size())
        Section.AddChild({Caption, Texts[Value]});
}

void AddStepInfo(TTreeNodeInfo& Section, const TProjectManager& Project)
{
    const TCalcInfo& Info = Project.DataModel().CalcInfo;
    const TLoadedStep& Step = Project.DataModel().LoadedStep;
    Section.AddChild({TranslateText("Phase"), DescriptionOf(Project.PhaseList().GetPhase(Step.Phase))});
    // Step 5 with NSteps 12 reads "5 of 12". Step 3 with NSteps 0 reads "3 of 3", because the
    // maximum keeps the total from falling below the step. With both at zero there is no step to
    // count, and the text is "Initial".
    Section.AddChild(
        {TranslateText("Step"), Step.NSteps > 0 || Step.Step > 0
                                    ? TranslateFormat("%d of %d", Step.Step, std::max(Step.NSteps, Step.Step))
                                    : TranslateText("Initial")});
    // Info.CalcMode2D has no meaning for a 3D project, so the row is limited to 2D.
    if (!Project.Is3D())
        AddChoice(
            Section, TranslateText("Calulation mode"), Info.CalcMode2D(),
            {TranslateText("Classical mode"), TranslateText("Advanced mode"), TranslateText("Flow mode")});
    Section.AddChild(
        {TranslateText("Step type"), TPhaseData::CalculationTypeName(Info.CalculationTypeFromPhase)}, {1});
    // Phase 0 gets no row about the mesh.
    if (Step.Phase != 0)
        Section.AddChild({TranslateText("Updated mesh"),
                          Info.UpdatedMesh ? TranslateText("True") : TranslateText("False")});
    // This calculation type has no solver row, whatever SolverType holds.
    if (Info.CalculationTypeFromPhase != K0Procedure)
        AddChoice(Section, TranslateText("Solver type"), Info.SolverType,
                  {"Classic", "Pardiso", "Iterative"});
    Section.AddChild(
        {TranslateText("Kernel type"), Info.Is64Bits ? TranslateText("64 bit") : TranslateText("32 bit")});
    Section.AddChild({TranslateText("Extrapolation factor"), PlainNumber(Info.ExtraPol)});
    Section.AddChild({TranslateText("Relative stiffness"), PlainNumber(Info.RelStiff)});
}

// A label and the increment, then a label and the total.
void AddMultiplier(TTreeNodeInfo& Section, const QString& Caption, const QString& Symbol, double Increment,
                   double Total)
{
    // Five cells, to match the five columns that Build sets up for this tree. The total reuses the
    // symbol of the increment behind the prefix "@S#". Cells 1 and 3 are listed because the
    // symbols in them are markup, as in "M_Disp#".
    Section.AddChild({Caption, Symbol, PlainNumber(Increment), "@S#" + Symbol, PlainNumber(Total)}, {1, 3});
}

void AddMultipliers(TTreeNodeInfo& Section, const TDataModel& Model)
{
    const TCalcInfo& Info = Model.CalcInfo;
    // The increment is scaled by FacPre, the total is taken as stored: with FacPre 0.5 and an
    // increment of 0.2 the row shows 0.1. A multiplier that must not be scaled has to call
    // AddMultiplier itself.
    const auto Add = [&](const QString& Caption, const QString& Symbol, double Increment, double Total) {
        AddMultiplier(Section, Caption, Symbol, Info.FacPre * Increment, Total);
    };
    // A 3D model has one row for the prescribed displacements, read from the X members. A 2D model
    // has a row for X and one for Y.
    if (Model.GenInfo.Is3D) {
        Add(TranslateText("Prescribed displacements"), TranslateText("M_Disp#"), Info.MDisplX, Info.SMDisplX);
    } else {
        Add(TranslateText("Prescribed displacements X"), TranslateText("M_DispX#"), Info.MDisplX,
            Info.SMDisplX);
        Add(TranslateText("Prescribed displacements Y"), TranslateText("M_DispY#"), Info.MDisplY,
            Info.SMDisplY);
    }
    Add(TranslateText("Load system A"), TranslateText("M_LoadA#"), Info.MLoadA, Info.SMLoadA);
    // This project type gets no row for system B.
    if (Model.GenInfo.ProjectType != ptSorvik3DKanvo)
        Add(TranslateText("Load system B"), TranslateText("M_LoadB#"), Info.MLoadB, Info.SMLoadB);
    Add(TranslateText("Soil weight"), TranslateText("M_Weight#"), Info.MWeight, Info.SMWeight);
    Add(TranslateText("Acceleration"), TranslateText("M_Accel#"), Info.MAccel, Info.SMAccel);
    // Goes past Add, so that FacPre does not scale the strength reduction.
    AddMultiplier(Section, TranslateText("Strength reduction factor"), TranslateText("M_sf#"), Info.MSf,
                  Info.SMSf);

    // Writes an increment and an end time in the display unit of Unit, with the unit behind the
    // number. It fills five cells, as the multiplier rows do, but none of them is markup.
    const auto AddTime = [&](const QString& Caption, double Increment, double End, TUnitType Unit) {
        const auto Text = [&](int Digits, double Value) {
            return FormatSignificant(Digits, Value * Model.GenInfo.GetConversionFactor(Unit)) + ' ' +
                   Model.GenInfo.UnitTypeToString(Unit);
        };
        // After thirty years, a step may still be a day.
        const double Steps = Increment > 0 ? End / Increment : 1;
        // The end time gets enough digits to show a change of one increment. An end of 10950 with
        // an increment of 1 is 10950 steps; log10 is about 4.04, rounded up 5, and one more makes
        // 6 digits. The clamp keeps the number between InfoDigits and 10. An increment of zero
        // counts as one step and gets InfoDigits, which also avoids the division.
        const int EndDigits =
            Steps > 1 ? std::clamp(int(std::ceil(std::log10(Steps))) + 1, InfoDigits, 10) : InfoDigits;
        Section.AddChild({Caption, TranslateText("Increment"), Text(InfoDigits, Increment),
                          TranslateText("End time"), Text(EndDigits, End)});
    };
    AddTime(TranslateText("Time"), Info.MTime, Info.SMTime, utTime);
    // A ptSorvik2DVibra project has this row even at time zero; other types have it once some
    // dynamic time has passed.
    if (Model.GenInfo.ProjectType == ptSorvik2DVibra || Info.SMDynTime != 0)
        AddTime(TranslateText("Dynamic time"), Info.MDynTime, Info.SMDynTime, utDynamicTime);
}

void AddCalculation(TTreeNodeInfo& Root, const TProjectManager& Project)
{
    const TDataModel& Model = Project.DataModel();
    const TCalcInfo& Info = Model.CalcInfo;
    AddStepInfo(Root.AddChild({TranslateText("Step info")}), Project);
    // Without this flag the index and the name are not shown, and the section is left out as a
    // whole.
    if (Info.HasDesignApproachInfo) {
        TTreeNodeInfo& Approach = Root.AddChild({TranslateText("Design approach")});
        Approach.AddChild({TranslateText("Index"), QString::number(Info.DesignApproachIndex)});
        Approach.AddChild({TranslateText("Name"), Info.DesignApproachName});
    }
    AddMultipliers(Root.AddChild({TranslateText("Multipliers")}), Model);

    TTreeNodeInfo& Staged = Root.AddChild({TranslateText("Staged construction")});
    AddMultiplier(Staged, TranslateText("Active proportion total area"), TranslateText("M_Area#"), Info.MArea,
                  Info.SMArea);
    // The stage increment is scaled by FacPre like the load multipliers, whereas the area
    // increment above is passed as stored.
    AddMultiplier(Staged, TranslateText("Active proportion of stage"), TranslateText("M_Stage#"),
                  Info.FacPre * Info.MStage, Info.SMStage);

    // Both cells are markup here, the symbol as well as the quantity, hence columns 0 and 1. Value
    // comes in storage units; MarkupQuantity converts it and adds the unit.
    const auto AddQuantity = [&](TTreeNodeInfo& Section, const QString& Symbol, double Value,
                                 TUnitType Unit) {
        Section.AddChild({Symbol, MarkupQuantity(Model.GenInfo, Value, Unit)}, {0, 1});
    };
    TTreeNodeInfo& Forces = Root.AddChild({TranslateText("Forces")});
    AddQuantity(Forces, TranslateText("F_X#"), Info.ForceX, utPointForce);
    AddQuantity(Forces, TranslateText("F_Y#"), Info.ForceY, utPointForce);
    if (Project.Is3D())
        AddQuantity(Forces, TranslateText("F_Z#"), Info.ForceZ, utPointForce);
    AddQuantity(Root.AddChild({TranslateText("Consolidation")}), TranslateText("Realised P_Excess,Max#"),
                Info.PPMax, utStress);
}

void AddFlowCalculation(TTreeNodeInfo& Root, const TProjectManager& Project)
{
    const TDataModel& Model = Project.DataModel();
    const TCalcInfo& Info = Model.CalcInfo;
    // A fixed format instead of significant digits: 0.5 with "%.3f" becomes "0.500", and then the
    // decimal separator is put in.
    const auto Number = [](QStringView Format, double Value) {
        return WithDecimalSeparator(FormatText(Format, Value));
    };
    // Caption, number and unit are separate cells, which is why the flow tree has three columns.
    const auto AddTime = [&](TTreeNodeInfo& Section, const QString& Caption, double Value) {
        Section.AddChild({Caption, Number(u"%.3f", Value * Model.GenInfo.GetConversionFactor(utTime)),
                          Model.GenInfo.UnitTypeToString(utTime)});
    };
    const TPhaseData* Phase = Project.PhaseList().GetPhase(Model.LoadedStep.Phase);
    // The cast gives null both for a missing phase and for a phase of another kind. In either case
    // the calculation type reads "N/A", the parameter rows are skipped and IsTransient is false,
    // so that no times are shown.
    const auto* FlowPhase = dynamic_cast<const TPhaseDataSorvFlow*>(Phase);
    const bool IsTransient = FlowPhase && !FlowPhase->GWFParameters.SteadyStateCalc;

    TTreeNodeInfo& PhaseInfo = Root.AddChild({TranslateText("Phase info")});
    PhaseInfo.AddChild({TranslateText("Phase number"), QString::number(Model.LoadedStep.Phase)});
    PhaseInfo.AddChild({TranslateText("Calculation type"), !FlowPhase    ? TranslateText("N/A")
                                                           : IsTransient ? TranslateText("Transient")
                                                                         : TranslateText("Steady-state")});
    if (FlowPhase) {
        const TGWFParams& Parameters = FlowPhase->GWFParameters;
        PhaseInfo.AddChild({TranslateText("Max. iterations"), QString::number(Parameters.MaxIter)});
        // A steady-state calculation has no time steps, so the interval and the step sizes are
        // left out.
        if (IsTransient) {
            AddTime(PhaseInfo, TranslateText("Time interval"), Parameters.TimeInterval);
            AddTime(PhaseInfo, TranslateText("Initial time step"), Parameters.InitStepSize);
            AddTime(PhaseInfo, TranslateText("Min. time step"), Parameters.MinStepSize);
            AddTime(PhaseInfo, TranslateText("Max. time step"), Parameters.MaxStepSize);
        }
        PhaseInfo.AddChild({TranslateText("Tolerated error"), Number(u"%.4e", Parameters.TolError)});
    }

    TTreeNodeInfo& StepInfo = Root.AddChild({TranslateText("Step info")});
    StepInfo.AddChild({TranslateText("Phase"), DescriptionOf(Phase)});
    // The step comes from the project itself, not from LoadedStep as in the other tree, and there
    // is no total behind it. Zero reads "Initial".
    StepInfo.AddChild({TranslateText("Step"),
                       Project.Step() > 0 ? QString::number(Project.Step()) : TranslateText("Initial")});
    StepInfo.AddChild({TranslateText("Reached iteration num"), QString::number(Info.NrIterations)});
    // Begin and end time follow the same test as the step sizes above, so both sections agree on
    // whether the phase is transient.
    if (IsTransient) {
        AddTime(StepInfo, TranslateText("Begin time"), Info.BeginTime);
        AddTime(StepInfo, TranslateText("End time"), Info.EndTime);
    }
    StepInfo.AddChild({TranslateText("Reached accuracy"), Number(u"%.4e", Info.ReachedAcc)});
}

} // namespace

std::unique_ptr<TRootTreeNodeInfo> TCalcInfoBuilder::Build(TOutputProjectManager& Project)
{
    const bool IsFlow = Project.ProjectType() == ptSorvik2DFlow;
    // The widths must fit the rows of the path chosen below: three columns for caption, value and
    // unit, or five for a caption and two pairs of label and value. Column 0, with the captions,
    // is the one that stretches.
    auto Root =
        std::make_unique<TRootTreeNodeInfo>(TranslateText("Calculation information"), Project.PrintContext(),
                                            IsFlow ? TTreeColumns{.Printed = {200, 100, 100}, .Stretched = 0}
                                                   : TTreeColumns{.Printed = {200, 125, 75, 125, 75},
                                                                  .Window = {200, 150, 100, 150, 100},
                                                                  .Stretched = 0});
    if (IsFlow)
        AddFlowCalculation(*Root, Project);
    else
        AddCalculation(*Root, Project);
    return Root;
}
