#pragma once

#include "loading/LoadProgress.h"
#include "results/ResultData.h"

#include <memory>
#include <span>

class TProjectManager;

// The results that one consumer (a plot, a table, a mouse tool) needs. The project keeps the results of all
// consumers loaded, also across a step change, and may free the rest.
//
//   TWantedResults FWanted{Project};
//   const bool HasResults = FWanted.Set({ctUtot, ctSigxxE});
//
// It may be destroyed after its project.
class TWantedResults
{
public:
    explicit TWantedResults(TProjectManager& Project);
    Q_DISABLE_COPY_MOVE(TWantedResults)

    // Replaces what this consumer wants and loads what is missing. On failure or cancellation the quantities
    // stay wanted and read as NaN; the project's Problems says why, and an open project reports that to the
    // user.
    [[nodiscard]] bool Set(std::span<const TContourType> Quantities, const TLoadProgress& Progress = {});
    [[nodiscard]] bool Set(std::initializer_list<TContourType> Quantities, const TLoadProgress& Progress = {})
    {
        return Set(std::span(Quantities.begin(), Quantities.size()), Progress);
    }
    void Clear() { *FGroups = {}; }

private:
    TProjectManager& FProject;
    std::shared_ptr<TResultGroupSet> FGroups; // the project holds a weak reference
};
