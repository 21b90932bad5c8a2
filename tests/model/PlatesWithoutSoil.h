#pragma once

#include "model/DataModel.h"

// A model of plates alone, whose nodes are indices in Nodes.
inline void BuildPlates(TDataModel& Model, const std::vector<TSvkPoint>& Nodes,
                        std::vector<TStructure> Plates)
{
    Model.Mesh.SetElementType(3, false);
    Model.Mesh.SetNodes(Nodes);
    Model.Mesh.Finish();
    for (TStructure& Plate : Plates) {
        Plate.InitializeGeometry(Model.Mesh);
        Model.Structures.Add(Plate, Model.Mesh);
    }
}
