#include "loading/projects/ProjectVersion.h"

#include "core/tasks/Tasks.h"
#include "platform/ProjectFs.h"
#include "storage/project/ProjectDir.h"

namespace {

// Results belong to the copies that the calculation keeps of its input. Older calculations keep none, and the
// input program's own files change whenever the user saves, which makes no result worse.
std::array<TFileVersion, 3> InputOf(const TProjectDir& Files, int Phase, TCallType CallType)
{
    const auto IsKept = [](const QString& Name) { return Name.contains(".CALC.", Qt::CaseInsensitive); };
    const auto VersionIf = [](bool Counts, const QString& Name) {
        return Counts ? TFileVersion(Name) : TFileVersion();
    };
    const bool IsPreview = CallType != catCalculationResults;
    const QString Loads = Files.LXX(Phase), Water = Files.WXX(Phase), Materials = Files.MAT(Phase);
    return {VersionIf(IsPreview || IsKept(Loads), Loads), VersionIf(IsPreview || IsKept(Water), Water),
            VersionIf(IsKept(Materials), Materials)};
}

// The steps that a version knows: those with a file, ascending. A running calculation only adds steps, and
// asking for one would copy it.
std::vector<int> StepsOf(const TProjectDir& Files, TCallType CallType)
{
    return CallType == catCalculationResults ? Files.StepsWithFiles() : std::vector<int>();
}

std::span<const int> StepsOf(const TPhaseData& Phase, std::span<const int> Steps)
{
    if (Phase.NrSteps() == 0)
        return {};
    return {std::ranges::lower_bound(Steps, Phase.FirstStep),
            std::ranges::upper_bound(Steps, Phase.LastStep)};
}

TPhaseVersion VersionOf(const TProjectDir& Files, const TPhaseData& Phase, TCallType CallType,
                        std::span<const int> Steps)
{
    TPhaseVersion Version{.ID = Phase.ID(),
                          .FirstStep = Phase.FirstStep,
                          .LastStep = Phase.LastStep,
                          .Input = InputOf(Files, Phase.ID(), CallType)};
    std::vector<QString> Names;
    for (const int Step : Steps)
        Names.push_back(Files.StepFile(Step));
    std::vector<TFileVersion> Versions(Steps.size());
    ParallelFor(std::ssize(Steps), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Index = First; Index < End; ++Index)
            Versions[Index] = TFileVersion(QFileInfo(Names[Index]));
    });
    for (std::size_t Index = 0; Index < Steps.size(); ++Index)
        if (Versions[Index].Size >= 0)
            Version.Steps.emplace_hint(Version.Steps.end(), Steps[Index], Versions[Index]);
    return Version;
}

// Thousands of steps take a while. A new calculation also replaces the oldest one, and the last. A backup
// that is being restored replaces the newest one.
bool HasSameEnds(const TPhaseVersion& Known, const TProjectDir& Files, const TPhaseData& Phase,
                 TCallType CallType, std::span<const int> Steps)
{
    if (Steps.size() != Known.Steps.size())
        return false;
    TPhaseVersion Ends = {Known.ID, Known.FirstStep, Known.LastStep, Known.Input};
    std::vector<int> Numbers;
    if (!Steps.empty()) {
        const auto TimeOf = [](const auto& Step) { return Step.second.Time; };
        const auto [Oldest, Newest] = std::ranges::minmax_element(Known.Steps, {}, TimeOf);
        Ends.Steps = {*Oldest, *Newest, *Known.Steps.rbegin()};
        for (const auto& [Step, File] : Ends.Steps)
            Numbers.push_back(Step);
    }
    return Ends == VersionOf(Files, Phase, CallType, Numbers);
}

bool HasSameStep(const TPhaseVersion& A, const TPhaseVersion& B, int Step)
{
    const auto InA = A.Steps.find(Step), InB = B.Steps.find(Step);
    // A file that is missing mixes with nothing; what cannot be read is reported anyway.
    return InA == A.Steps.end() || InB == B.Steps.end() || InA->second == InB->second;
}

// A copy may have the times of copying, and a server another clock than the kernel's computer.
bool IsOlder(const QDateTime& Time, const std::optional<QDateTime>& Other)
{
    constexpr int Inaccuracy = 60; // s
    return Other && Time.addSecs(Inaccuracy) < *Other;
}

// Whether a step was seen while it was being written, as only the last one can be. A copy gets its own time
// at the end. A new calculation takes about as long as the former one before it writes this step.
bool IsContinued(const TPhaseVersion& Known, int Step, const TFileVersion& File)
{
    constexpr int Restart = 10; // s, which a user needs at least to start a calculation again
    const QDateTime Start = Known.Steps.begin()->second.Time;
    const auto& [Last, Former] = *Known.Steps.rbegin();
    return Step == Last && File.Time >= Start && !IsOlder(Former.Time, File.Time) &&
           Former.Time.secsTo(File.Time) <= Start.secsTo(Former.Time) + Restart;
}

struct TStepTimes
{
    int Number = 0;
    QDateTime Former, Present;
};

// Whether a step that stayed the same had been replaced before the project was opened. Then it belongs to the
// present file of a replaced step, not to the former one. Each calculation has written its steps in their
// order, and one had ended before the other began.
bool WasReplacedBefore(const TStepTimes& Step, const TStepTimes& Replaced)
{
    const QDateTime &Time = Step.Present, &Former = Replaced.Former, &Present = Replaced.Present;
    const bool IsEarlier = Step.Number < Replaced.Number;
    if (Former < Present)
        return IsEarlier ? Time > Former : Time >= Present;
    // Restored from a backup. Steps of a former copy have any order, but times that are close together.
    constexpr int MuchCloser = 10;
    return IsEarlier ? Time <= Present : Present.secsTo(Time) < MuchCloser * Time.secsTo(Former);
}

// A calculation keeps its input, and then writes one step after the other. A synchronised folder gets these
// files in any order, with their former times. Returns false while steps of the former calculation are left.
bool IsComplete(const TPhaseVersion& Known, const TPhaseVersion& Now)
{
    std::optional<QDateTime> Input; // the latest new one
    for (std::size_t File = 0; File < Now.Input.size(); ++File)
        if (Now.Input[File] != Known.Input[File] && Now.Input[File].Size >= 0)
            Input = std::max(Input.value_or(Now.Input[File].Time), Now.Input[File].Time);
    std::vector<TStepTimes> Same, Replaced;
    for (const auto& [Step, File] : Now.Steps) {
        const auto Found = Known.Steps.find(Step);
        if (Found == Known.Steps.end())
            continue;
        const TStepTimes Times{Step, Found->second.Time, File.Time};
        if (Times.Former == Times.Present) { // if anything changed in it, no calculation did that
            Same.push_back(Times);
        } else if (!IsContinued(Known, Step, File)) {
            // It was replaced twice, and a later calculation has begun. Copies may have any times.
            if (Input && !Replaced.empty() && IsOlder(File.Time, Replaced.back().Present))
                return false;
            Replaced.push_back(Times);
        }
    }
    return std::ranges::all_of(Same, [&](const TStepTimes& Step) {
        return Replaced.empty() ? !IsOlder(Step.Present, Input)
                                : std::ranges::any_of(Replaced, [&](const TStepTimes& Other) {
                                      return WasReplacedBefore(Step, Other);
                                  });
    });
}

} // namespace

TProjectVersion::TProjectVersion(const TProjectDir& Files, const TPhaseDataList& Phases, TCallType CallType,
                                 const std::optional<TStep>& Only)
    : FMesh(Files.Is2D() ? Files.MSH() : Files.ZMS())
{
    if (!(ShowsPreview(CallType) || ShowsSteps(CallType)) || Phases.Count() == 0)
        return;
    const std::vector<int> Steps = Only ? std::vector<int>() : StepsOf(Files, CallType);
    for (int Index = 0; Index < Phases.Count(); ++Index) {
        const TPhaseData& Phase = Phases[Index];
        if (!Only) {
            FPhases.push_back(VersionOf(Files, Phase, CallType, StepsOf(Phase, Steps)));
        } else if (Phase.ID() == Only->Phase) {
            const std::vector Needed{std::min(Only->Step, Phase.LastStep), Phase.LastStep};
            FPhases.push_back(VersionOf(Files, Phase, CallType,
                                        CallType == catCalculationResults ? StepsOf(Phase, Needed)
                                                                          : std::span<const int>()));
        }
    }
}

const TPhaseVersion* TProjectVersion::Find(int Phase) const
{
    const auto Found = std::ranges::find(FPhases, Phase, &TPhaseVersion::ID);
    return Found == FPhases.end() ? nullptr : &*Found;
}

std::vector<TProjectState> TProjectVersion::StatesOf(std::span<const TStep> Steps,
                                                     const TProjectVersion& Now) const
{
    std::map<int, TProjectState> Changed; // per phase, which may have thousands of steps
    const auto StateOf = [&](const TStep& Step) {
        if (Now.FMesh.Size < 0 && FMesh.Size >= 0)
            return TProjectState::Unreachable;
        if (Now.FMesh != FMesh)
            return TProjectState::Modified;
        const TPhaseVersion *Known = Find(Step.Phase), *Present = Now.Find(Step.Phase);
        if (!Known || !Present ||
            (Known->Input == Present->Input && HasSameStep(*Known, *Present, Step.Step)))
            return TProjectState::Same;
        const auto [State, IsFirst] = Changed.try_emplace(Step.Phase);
        if (IsFirst)
            State->second =
                IsComplete(*Known, *Present) ? TProjectState::Modified : TProjectState::Calculating;
        return State->second;
    };
    std::vector<TProjectState> States;
    std::ranges::transform(Steps, std::back_inserter(States), StateOf);
    return States;
}

void TProjectVersion::Follow(const TProjectDir& Files, const TPhaseDataList& Phases, TCallType CallType)
{
    if (!(ShowsPreview(CallType) || ShowsSteps(CallType)))
        return;
    const std::vector<int> Steps = StepsOf(Files, CallType);
    std::vector<TPhaseVersion> Versions;
    for (int Index = 0; Index < Phases.Count(); ++Index) {
        const std::span<const int> Own = StepsOf(Phases[Index], Steps);
        const TPhaseVersion* Known = Find(Phases[Index].ID());
        if (Known && HasSameEnds(*Known, Files, Phases[Index], CallType, Own)) {
            Versions.push_back(*Known);
            continue;
        }
        TPhaseVersion Now = VersionOf(Files, Phases[Index], CallType, Own);
        Versions.push_back(Known && !IsComplete(*Known, Now) ? *Known : std::move(Now));
    }
    FPhases = std::move(Versions);
}

void TProjectVersion::Continue(const TProjectVersion& Earlier)
{
    if (FMesh != Earlier.FMesh)
        return;
    for (TPhaseVersion& Phase : FPhases)
        if (const TPhaseVersion* Known = Earlier.Find(Phase.ID); Known && !IsComplete(*Known, Phase))
            Phase = *Known;
}
