#pragma once

#include "curves/Graph.h"
#include "model/phases/PhaseData.h"

#include <functional>
#include <memory>

class TProjectManager;
class TResultData;
struct TStepPart;

// The steps that have a file, in the order of the phase tree and each once.
std::vector<TStep> StepsInOrder(const TProjectManager& Project);

// How a pass over the step files went.
struct TReadOutcome
{
    QStringList UnreadableFiles{};
    QString FirstProblem{};              // what is wrong with the first of them
    std::vector<std::size_t> Outdated{}; // indices of steps whose values belong to another calculation
    bool IsStopped = false;              // by the user; later steps were not read
    bool IsRefused = false;              // no value counts: the files are of another calculation, or away
    bool HidesMaterial = false;          // values are missing only because the user hides nonporous material

    // One message that names the files; empty when all were read, or when the user is asked about the
    // project.
    QString Message() const;
    // What a chart must say beside its curves.
    QStringList Notes() const;
};

// The values of curves, in storage units. NaN is a gap.
struct TCurveValues
{
    struct TSeries
    {
        std::vector<double> X, Y; // one per step
    };

    bool IsOverTime = false;   // then safety analyses, which take none, are left out
    std::vector<int> Steps;    // as StepsInOrder lists them
    std::vector<int> Phases;   // per step
    std::vector<int> Branches; // per step: phases that lead to each other have the same number
    std::vector<TSeries> Curves;
    TReadOutcome Outcome;
};

// Reads results of many steps from their files, into a model of its own: the project keeps its step. Each
// call runs as a task, which shows progress and can be stopped, and returns when that has ended. Main thread
// only.
class TCurveReader
{
public:
    explicit TCurveReader(const TProjectManager& Project);
    ~TCurveReader();

    // One pass for all curves, which reads only what their points need. A curve that is not available has
    // gaps only.
    TCurveValues Read(std::span<const TCurve> Curves);

    // Calls Visit, on the task's thread, for each of the steps that could be read; Index counts within Steps.
    // Drop the values of the steps that the outcome names as outdated.
    using TVisit = std::function<void(std::size_t Index, const TResultData& Results)>;
    TReadOutcome ForEachStep(std::span<const TStep> Steps, const TStepPart& Part, const TVisit& Visit);

private:
    struct TOwnModel;

    TReadOutcome Refusal(std::span<const TStep> Steps) const;
    void LeaveOutOutdated(std::span<const TStep> Steps, TReadOutcome& Outcome) const;

    const TProjectManager& FProject;
    std::unique_ptr<TOwnModel> FOwn;
    bool FIsReading = false;
};
