#include "loading/projects/WantedResults.h"

#include "loading/projects/ProjectManager.h"

TWantedResults::TWantedResults(TProjectManager& Project)
    : FProject(Project), FGroups(std::make_shared<TResultGroupSet>())
{
    std::erase_if(Project.FWantedGroups, [](const auto& Groups) { return Groups.expired(); });
    Project.FWantedGroups.push_back(FGroups);
}

bool TWantedResults::Set(std::span<const TContourType> Quantities, const TLoadProgress& Progress)
{
    *FGroups = ResultGroupsOfContourTypes(Quantities);
    return FProject.PrepareResultData(Quantities, Progress);
}
