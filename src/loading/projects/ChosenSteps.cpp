/*
 * Notes the place of each step in the present phase list, reloads the phases and looks the places
 * up in the new list; the places must be taken first, as the reload replaces what they are derived
 * from.
 */
#include "loading/projects/ChosenSteps.h"

#include "loading/projects/ProjectManager.h"
#include "model/phases/PlaceOfStep.h"

#include <algorithm>

std::vector<int> FollowChosenSteps(TProjectManager& Project, std::vector<int> Steps)
{
    std::vector<TPlaceOfStep> Places;
    for (const int Step : Steps)
        Places.push_back(TPlaceOfStep::ByPosition(
            Project.PhaseList(), {Step, Step < 0 ? -1 : Project.PhaseList().DeterminePhaseIDOfStep(Step)}));
    Project.ReloadPhaseData();
    std::ranges::transform(Places, Steps.begin(),
                           [&](const TPlaceOfStep& Place) { return Place.Find(Project.PhaseList()); });
    return Steps;
}
