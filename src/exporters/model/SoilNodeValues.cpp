/*
 * Fetches the values of a quantity at all element nodes in one flat array, then searches it for
 * the extremes and where they occur. Inactive elements and hidden clusters keep their values but
 * do not count for the range.
 */
#include "exporters/model/SoilNodeValues.h"

#include "results/ResultQuery.h"
#include "results/SkippedResults.h"

TSoilNodeValues::TSoilNodeValues(const TDataModel& Model, TContourType Quantity, const TResultQuery& Query)
    : FNodesPerElement(Model.Mesh.ElementType().NrNodes),
      FValues(std::size_t(Model.Mesh.ElementCount()) * FNodesPerElement)
{
    Query.ElementValues(nspNode, 0, FValues);
    // Decided once per cluster, in mesh cluster order, so the element loop needs only a lookup.
    std::vector<bool> IsHidden;
    for (const TCluster& Cluster : Model.Clusters)
        IsHidden.push_back(DoSkipResultDisplay(Model, {Quantity}, Cluster));

    const TMesh& Mesh = Model.Mesh;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element) {
        if (!Mesh.IsActive(Element) || IsHidden[Mesh.ClusterOf(Element)])
            continue;
        for (int Local = 0; Local < FNodesPerElement; ++Local) {
            const double Value = OfElement(Element)[Local];
            if (!std::isfinite(Value))
                continue;
            // The range numbers nodes and elements from 1, the mesh from 0.
            const std::tuple Found{Value, Mesh.ElementNodes(Element)[Local] + 1, Element + 1};
            if (Value > FRange.MaxValue)
                std::tie(FRange.MaxValue, FRange.MaxMeshPoint, FRange.MaxElement) = Found;
            if (Value < FRange.MinValue)
                std::tie(FRange.MinValue, FRange.MinMeshPoint, FRange.MinElement) = Found;
        }
    }
}
