#include "loading/projects/ProjectVersion.h"

#include "core/tasks/Tasks.h"
#include "platform/DriveClock.h"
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

// The order in which steps were written, also of those with the same time.
constexpr auto Order = [](const auto& Step) { return std::pair(Step.second.Time, Step.first); };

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
        const auto [Oldest, Newest] = std::ranges::minmax_element(Known.Steps, {}, Order);
        Ends.Steps = {*Oldest, *Newest, *Known.Steps.rbegin()};
        for (const auto& [Step, File] : Ends.Steps)
            Numbers.push_back(Step);
    }
    return Ends == VersionOf(Files, Phase, CallType, Numbers);
}

// A copy may have the times of copying, and a server another clock than the kernel's computer.
bool IsOlder(const QDateTime& Time, const std::optional<QDateTime>& Other)
{
    constexpr int Inaccuracy = 60; // s
    return Other && Time.addSecs(Inaccuracy) < *Other;
}

} // namespace

bool TPhaseVersion::HasSame(int Step, const TPhaseVersion& Now) const
{
    const auto Known = Steps.find(Step), Present = Now.Steps.find(Step);
    // A file that is missing mixes with nothing; what cannot be read is reported anyway.
    return Input == Now.Input &&
           (Known == Steps.end() || Present == Now.Steps.end() || Known->second == Present->second);
}

// A calculation keeps its input, and then writes one step after the other. A synchronised folder gets these
// files in any order, with their former times.
bool TPhaseVersion::IsFollowedBy(const TPhaseVersion& Now) const
{
    std::optional<QDateTime> NewInput, Stayed, Replaced; // the latest, the oldest, and the latest step
    for (std::size_t File = 0; File < Input.size(); ++File)
        if (Now.Input[File] != Input[File] && Now.Input[File].Size >= 0)
            NewInput = std::max(NewInput, std::optional(Now.Input[File].Time));
    // The newest step may have been half written, and is no other one when it is complete.
    const auto Newest = std::ranges::max_element(Steps, {}, Order);
    const bool MayGrow = Seen && Newest != Steps.end() && !IsOlder(Newest->second.Time, Seen);
    bool IsRestored = false; // from a backup
    for (const auto& [Step, File] : Now.Steps) {
        const auto Known = Steps.find(Step);
        const bool IsSame =
            Known == Steps.end() || Known->second.Time == File.Time || (Known == Newest && MayGrow);
        if (IsOlder(File.Time, NewInput))
            return false;
        if (IsSame) {
            if (File.Time < Replaced)
                return false;
            Stayed = std::min(File.Time, Stayed.value_or(File.Time));
        } else {
            const QDateTime& Former = Known->second.Time;
            // One that stayed and is newer had been replaced before this version.
            if (IsOlder(File.Time, Replaced) || (Stayed && *Stayed <= Former))
                return false;
            Replaced = std::max(File.Time, Replaced.value_or(File.Time));
            IsRestored = IsRestored || File.Time < Former;
        }
    }
    return !IsRestored || !Stayed;
}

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

std::optional<QDateTime> TProjectVersion::TimeOfResults() const
{
    std::optional<QDateTime> Newest;
    for (const TPhaseVersion& Phase : FPhases)
        for (const auto& [Step, File] : Phase.Steps)
            Newest = std::max(File.Time, Newest.value_or(File.Time));
    return Newest;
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
        if (!Known || !Present || Known->HasSame(Step.Step, *Present))
            return TProjectState::Same;
        const auto [State, IsFirst] = Changed.try_emplace(Step.Phase);
        if (IsFirst)
            State->second =
                Known->IsFollowedBy(*Present) ? TProjectState::Modified : TProjectState::Calculating;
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
        const bool IsSame = Known && HasSameEnds(*Known, Files, Phases[Index], CallType, Own);
        TPhaseVersion Now = IsSame ? TPhaseVersion() : VersionOf(Files, Phases[Index], CallType, Own);
        if (IsSame || (Known && !Known->IsFollowedBy(Now)))
            Versions.push_back(*Known);
        else
            Versions.push_back(std::move(Now));
    }
    FPhases = std::move(Versions);
}

void TProjectVersion::NoteTime(const TProjectDir& Files)
{
    constexpr int LargestError = 3600; // s, of a clock
    std::optional<QDateTime> Time;
    for (TPhaseVersion& Phase : FPhases) {
        const auto Newest = std::ranges::max_element(Phase.Steps, {}, Order);
        const QDateTime Now = QDateTime::currentDateTimeUtc();
        if (Phase.Seen || Newest == Phase.Steps.end() ||
            std::abs(Newest->second.Time.secsTo(Now)) > LargestError)
            continue;
        if (!Time) // who may only read there has to rely on his own clock
            Time = TimeOnDrive(QFileInfo(Files.StepFile(Newest->first)).path()).value_or(Now);
        Phase.Seen = Time;
    }
}

void TProjectVersion::Continue(const TProjectVersion& Earlier)
{
    if (FMesh != Earlier.FMesh)
        return;
    for (TPhaseVersion& Phase : FPhases)
        if (const TPhaseVersion* Known = Earlier.Find(Phase.ID); Known && !Known->IsFollowedBy(Phase))
            Phase = *Known;
}
