/*
 * Reads phase parameters from their packed record, answers questions about a single phase, and
 * keeps the list of phases. The list has two orders: PlaceInFile remembers the one in which phases
 * were added, while CreateOrdering rearranges the list itself into the tree given by StartPhase.
 * Lookups by ID or step go through the list as it stands, whereas LastPhaseWith and LastOf go by
 * PlaceInFile and so give the same answer before and after the reordering.
 */
#include "model/phases/PhaseData.h"

#include "core/text/Translate.h"
#include "storage/project/ProjectDir.h"

#include <QDataStream>

#include <algorithm>
#include <map>
#include <typeinfo>
#include <utility>

namespace {

// One name serves up to three numbers, and None fills the places left over.
struct TCalculationTypeName
{
    const char* Name;
    std::array<int, 3> Numbers;
};
constexpr int None = -1;
// Shared by the table of names and IsSafetyAnalysis, so that both agree on what a safety analysis
// is.
constexpr std::array SafetyAnalyses{6, 203, 303};
constexpr TCalculationTypeName CalculationTypeNames[] = {
    {"Groundwater", {0, None, None}},
    {"Plastic", {1, 301, None}},
    {"Consolidation", {2, 302, None}},
    {"Updated mesh", {3, None, None}},
    {"Dynamic analysis", {4, None, None}},
    {"Auto-load incrementation", {5, None, None}},
    {"Safety", SafetyAnalyses},
    {"K0", {7, None, None}},
    {"Gravity loading", {8, 400, None}},
    {"Plastic drained", {9, 300, None}},
    {"Free vibration", {10, None, None}},
    {"Groundwater steady state", {11, None, None}},
    {"Groundwater transient", {12, None, None}},
    {"Consolidation total pore pressures", {13, None, None}},
    {"Manual control", {100, None, None}},
    {"Load adv. ultimate level", {101, None, None}},
    {"Load adv. number of steps", {102, None, None}},
    {"Automatic time stepping", {103, None, None}},
    {"Steady state analysis", {104, None, None}},
    {"Transient", {105, None, None}},
    {"Staged construction", {201, None, None}},
    {"Total multipliers", {202, None, None}},
    {"Incremental multipliers", {204, None, None}},
    {"Standard setting", {205, None, None}},
    {"Manual settings", {206, None, None}},
    {"Minimum pore pressure", {207, None, None}},
    {"Ultimate time", {208, None, None}},
};
// The stored number is the index, so the order of these names must not change.
constexpr const char* PorePressureTypeNames[] = {"Phreatic", "Steady state groundwater flow",
                                                 "Transient groundwater flow",
                                                 "Use pressures from previous phase"};

} // namespace

// --- The record

TPhaseParameters TPhaseParameters::FromRecord(std::span<const std::byte> Record)
{
    // Checked before reading, because the state of the stream is not looked at afterwards.
    if (Record.size() != RecordSize)
        throw EPhaseData(TranslateFormat("The phase parameters have a wrong size: %d bytes instead of %d.",
                                         qint64(Record.size()), qint64(RecordSize)));
    TPhaseParameters P;
    // The bytes are not copied, so Record must stay alive until the last read.
    QDataStream Stream(
        QByteArray::fromRawData(reinterpret_cast<const char*>(Record.data()), qsizetype(Record.size())));
    // QDataStream would read big-endian by default.
    Stream.setByteOrder(QDataStream::LittleEndian);
    const auto Read = [&](auto&... Fields) { (Stream >> ... >> Fields); };
    // The order of the arguments is the layout of the record. These fields take 48 bytes: 12 for
    // the ID and steps, 4 for the error, 4 single bytes, six integers and 4 more single bytes.
    Read(P.ID, P.FirstDStep, P.FirstWStep, P.LastDStep, P.LastWStep, P.Error, P.MarkedForCalc, P.B1, P.B2,
         P.B3, P.CalcType, P.CalcSubType, P.LoadInput, P.PorePressureType, P.StartPhase, P.WXXNum,
         P.StageDefined, P.GWFDefined, P.MarkedForGWFCalc, P.GWFError);
    const auto ReadAll = [&](auto&... Arrays) { (std::apply(Read, Arrays), ...); };
    // Each array is unfolded into its 20 elements. Four arrays of doubles (640 bytes), IControl
    // (80), RControl (160) and BControl (20) make 900, which with the 48 before gives 948.
    ReadAll(P.TotalMultipliers, P.IncMultipliers, P.RDumArray, P.ExpTotalMult, P.IControl, P.RControl,
            P.BControl);
    return P;
}

// --- One phase

QString TPhaseData::Description() const
{
    if (!ParameterStrings.Desc.isEmpty())
        return ParameterStrings.Desc;
    return ID() == 0 ? TranslateText("Initial") : TranslateFormat("Phase %d", ID());
}

bool TPhaseData::IsSafetyAnalysis() const
{
    // Either field may say so: a LoadInput of 203 is enough, whatever the CalcType.
    return std::ranges::any_of(SafetyAnalyses, [this](int Type) {
        return Type == Parameters.CalcType || Type == Parameters.LoadInput;
    });
}

int TPhaseData::NrSteps() const
{
    const auto IsSet = [](int Step) { return Step >= 0 && Step != StepNotSet; };
    // Both ends count, so steps 5 to 9 are 5 steps. A range from 0 to 0 is one step, not an empty
    // range.
    return IsSet(FirstStep) && IsSet(LastStep) && FirstStep <= LastStep ? LastStep - FirstStep + 1 : 0;
}

QString TPhaseData::StepName(int Step) const
{
    return NrSteps() > 0 ? QString::number(Step) : TranslateText("N/A");
}

QString TPhaseData::CalculationTypeName(int CalculationType)
{
    // The test for a negative number keeps -1 from matching None.
    for (const auto& [Name, Numbers] : CalculationTypeNames)
        if (CalculationType >= 0 && std::ranges::find(Numbers, CalculationType) != Numbers.end())
            return TranslateText(Name);
    return "N/A";
}

QString TPhaseData::PorePressureTypeName(int PorePressureType)
{
    return PorePressureType >= 0 && PorePressureType < std::ssize(PorePressureTypeNames)
               ? TranslateText(PorePressureTypeNames[PorePressureType])
               : "N/A";
}

int TPhaseData::CalcStatus() const
{
    // An initial phase that ends at step 0 counts as calculated, even if it is marked or has an
    // error.
    if (ID() == 0 && LastStep == 0)
        return 3;
    // The mark goes before the error, which belongs to an earlier calculation. Without a mark, an
    // error of 5 gives 2 and one of -1 gives 0.
    if (Parameters.MarkedForCalc)
        return 1;
    return Parameters.Error > 0 ? 2 : Parameters.Error == 0 ? 3 : 0;
}

bool TPhaseData::IsIdenticalTo(const TPhaseData& Other) const
{
    const auto Compared = [](const TPhaseParameters& P) {
        return std::tie(P.ID, P.FirstDStep, P.FirstWStep, P.LastDStep, P.LastWStep, P.Error, P.MarkedForCalc,
                        P.CalcType, P.CalcSubType, P.LoadInput, P.PorePressureType, P.StartPhase, P.WXXNum,
                        P.StageDefined, P.MarkedForGWFCalc, P.GWFError);
    };
    // The types are compared first, and overrides depend on that: once this returns true, they may
    // cast Other to their own class.
    return typeid(*this) == typeid(Other) && Compared(Parameters) == Compared(Other.Parameters) &&
           ParameterStrings == Other.ParameterStrings;
}

// --- The list

int TPhaseDataList::GetIndexOfPhase(int ID) const
{
    const auto Found =
        std::ranges::find(FPhases, std::max(ID, 0), [](const auto& Phase) { return Phase->ID(); });
    return Found == FPhases.end() ? -1 : int(Found - FPhases.begin());
}

const TPhaseData* TPhaseDataList::GetPhase(int ID) const
{
    const int Index = GetIndexOfPhase(ID);
    return Index < 0 ? nullptr : FPhases[Index].get();
}

TPhaseData* TPhaseDataList::GetPhase(int ID)
{
    // The cast is valid because this overload is only called on a list that isn't const.
    return const_cast<TPhaseData*>(std::as_const(*this).GetPhase(ID));
}

int TPhaseDataList::DeterminePhaseIDOfStep(int Step) const
{
    // Step 0 belongs to the initial phase, whether or not a range contains it.
    if (Step == 0)
        return 0;
    // Where ranges overlap, the first phase in the list wins.
    const auto Found = std::ranges::find_if(
        FPhases, [&](const auto& Phase) { return Phase->FirstStep <= Step && Step <= Phase->LastStep; });
    return Found == FPhases.end() ? -1 : (*Found)->ID();
}

int TPhaseDataList::DetermineLastStepOfPhase(int PhaseID) const
{
    const TPhaseData* Phase = GetPhase(PhaseID);
    return Phase ? Phase->LastStep : -1;
}

int TPhaseDataList::LastPhaseWith(bool TPhaseData::*Data) const
{
    const TPhaseData* Last = nullptr;
    for (const auto& Phase : FPhases)
        if ((*Phase).*Data && (!Last || Phase->PlaceInFile > Last->PlaceInFile))
            Last = Phase.get();
    return Last ? Last->ID() : -1;
}

std::optional<TStep> TPhaseDataList::LastOf(std::span<const TStep> Steps) const
{
    // Compares the place in the file before the step: step 10 of a phase at place 2 beats step 40
    // of one at place 1. Each step must name a phase in the list, as the pointer is used
    // unchecked.
    const auto Last = std::ranges::max_element(Steps, {}, [this](const TStep& Step) {
        return std::pair(GetPhase(Step.Phase)->PlaceInFile, Step.Step);
    });
    return Last == Steps.end() ? std::nullopt : std::optional(*Last);
}

// Walks the tree depth first with a stack of indices. If the file has phases 0, 1 (from 0), 2
// (from 0) and 3 (from 1), then 0 puts 2 and 1 on the stack, 1 is taken and adds 3, and the result
// is 0, 1, 3, 2.
void TPhaseDataList::CreateOrdering()
{
    std::map<int, std::vector<std::size_t>> Children; // last one first
    for (std::size_t Index = FPhases.size(); Index-- > 0;) {
        const TPhaseParameters& Phase = FPhases[Index]->Parameters;
        // The initial phase is a root whatever its StartPhase. With the default of 0 it would be
        // its own child and never be reached.
        Children[Phase.ID == 0 ? -1 : Phase.StartPhase].push_back(Index);
    }

    std::vector<std::unique_ptr<TPhaseData>> Ordered;
    std::vector<std::size_t> Waiting;
    // Taking the children out ends the walk also where phases start from each other in a circle.
    const auto VisitChildrenOf = [&](int ID) {
        if (const auto Found = Children.extract(ID))
            Waiting.insert(Waiting.end(), Found.mapped().begin(), Found.mapped().end());
    };
    VisitChildrenOf(-1);
    while (!Waiting.empty()) {
        Ordered.push_back(std::move(FPhases[Waiting.back()]));
        // Must come before the children are added, or it would remove one of them.
        Waiting.pop_back();
        VisitChildrenOf(Ordered.back()->ID());
    }
    // Phases already taken have left null pointers behind. What remains has an unknown parent or
    // is part of a circle, and keeps its relative order.
    std::ranges::copy_if(std::move_iterator(FPhases.begin()), std::move_iterator(FPhases.end()),
                         std::back_inserter(Ordered), [](const auto& Phase) { return Phase != nullptr; });
    FPhases = std::move(Ordered);
}

std::vector<TStep> TPhaseDataList::GetExistingStepsList(const TProjectDir& ProjectDir) const
{
    const TProjectType Type = ProjectDir.ProjectType();
    const bool HasStepZero = Type != ptSorvik3DVarmon && Type != ptSorvik3DKanvo && Type != ptSorvik3DMerla;
    std::vector<TStep> Result;
    const std::vector<int> Steps = ProjectDir.StepsWithFiles();
    for (const auto& Phase : FPhases) {
        if (!Phase->HasResults || Phase->NrSteps() == 0)
            continue;
        const int First = std::max(Phase->FirstStep, HasStepZero ? 0 : 1);
        // The search needs the steps in ascending order. For a range of 3 to 7 and files for 1, 3,
        // 4 and 9, it yields 3 and 4.
        for (auto Step = std::ranges::lower_bound(Steps, First);
             Step != Steps.end() && *Step <= Phase->LastStep; ++Step)
            Result.push_back({*Step, Phase->ID()});
    }
    return Result;
}

bool TPhaseDataList::IsIdenticalTo(const TPhaseDataList& Other) const
{
    // The order matters too: the same phases in another sequence are not identical.
    return std::ranges::equal(FPhases, Other.FPhases,
                              [](const auto& A, const auto& B) { return B->IsIdenticalTo(*A); });
}

QString TPhaseDataList::DetermineExtensionFromStepNumber(int Step)
{
    // Three digits are a minimum, so larger numbers are not cut off.
    return Step < 0 ? ".XXX" : QString(".%1").arg(Step, 3, 10, QChar('0'));
}
