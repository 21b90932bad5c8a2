/*
 * Keeps a cluster's material choice and derives its activity and centre from the mesh's elements.
 * A cluster's index in the list is the one TMesh::ElementsOfCluster takes. The centres are
 * weighted with the elements' determinants, so TMesh::Finish has to run before
 * CalculateCenterPoints.
 */
#include "model/mesh/Cluster.h"

#include "core/tasks/Tasks.h"
#include "materials/Material.h"
#include "model/MaterialLookup.h"
#include "model/mesh/SoilElem.h"

#include <algorithm>

void TCluster::SetSoilMatNo(int Value)
{
    FSoilMatNo = MaterialNumberOf(Value);
    if (Value < 0)
        DoDraw = false;
}

QColor TCluster::SoilMatColor() const
{
    return Material ? Material->Color() : QColor(159, 226, 232);
}

bool IsClusterActive(const TClusterList& Clusters, int Cluster, const TMesh& Mesh)
{
    return Clusters[Cluster].HasSoil &&
           std::ranges::any_of(Mesh.ElementsOfCluster(Cluster),
                               [&](int Element) { return Mesh.IsActive(Element); });
}

void CalculateCenterPoints(TClusterList& Clusters, const TMesh& Mesh)
{
    ParallelFor(std::ssize(Clusters), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Index = First; Index < End; ++Index) {
            TSvkPoint Sum;
            double Weight = 0;
            for (const int Element : Mesh.ElementsOfCluster(int(Index))) {
                // Two elements with determinants 1 and 3 and centres at X = 0 and X = 4 give 12 /
                // 4 = 3.
                Sum += Mesh.Det(Element) * TSoilElem(Mesh, Element).CenterPoint();
                Weight += Mesh.Det(Element);
            }
            Clusters[Index].CenterPoint = Weight > 0 ? 1 / Weight * Sum : TSvkPoint::Zero();
        }
    });
}
