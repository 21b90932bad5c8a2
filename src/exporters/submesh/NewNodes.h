#pragma once

#include <cstdint>
#include <span>
#include <unordered_map>
#include <vector>

class TDataModel;

// A new node lies halfway between two old nodes, or is an old node: then both numbers are the same.
struct TNodeData
{
    int Org1, Org2; // Org1 <= Org2
};

// The nodes of a subdivided mesh of ten-node tetrahedra. They are numbered from 1 in the order in which the
// soil elements use them; those that only structures use follow.
class TNewNodes
{
public:
    explicit TNewNodes(const TDataModel& Model);

    std::span<const TNodeData> NodesData() const { return FNodesData; }
    int NrNodes() const { return int(FNodesData.size()); }
    int NrSoilNodes() const { return FNrSoilNodes; }
    // The number of the node between two old ones, given in either order; -1 if there is none.
    int Find(int Org1, int Org2) const;

private:
    void Register(int Index1, int Index2);

    std::vector<TNodeData> FNodesData;
    std::unordered_map<std::uint64_t, int> FNodeSearchList;
    int FNrSoilNodes = 0;
};
