/*
 * Lists the visible soil elements in ascending order; unless inactive ones are included, an
 * element must also be active and its cluster must have soil.
 */
#include "documents/VisibleSoil.h"

#include "documents/VisualizationData.h"

std::vector<int> VisibleSoilElements(const TVisualizationData& Document, bool IncludeInactive)
{
    const TDataModel& Model = Document.DataModel();
    const TLeafStates& States = Document.VisibilityManager().Leaves(TEntityKind::SoilElem);
    const auto IsShown = [&](int Index) {
        return IncludeInactive ? States.Get(Index, stVisibility) || States.Get(Index, stAutomatic)
                               : States.Get(Index, stVisibility) && Model.Mesh.IsActive(Index) &&
                                     Model.Clusters[Model.Mesh.ClusterOf(Index)].HasSoil;
    };
    std::vector<int> Elements;
    // The smaller count is the limit, so neither the states nor the mesh are read past their end.
    for (int Index = 0; Index < std::min(States.Count(), Model.Mesh.ElementCount()); ++Index)
        if (IsShown(Index))
            Elements.push_back(Index);
    return Elements;
}
