#pragma once

#include "model/structures/StructureList.h"
#include "storage/blocks/KernelRecords.h"

#include <QStringList>

// The structure arrays as read from the mesh files: node numbers (from 1; 0 is no node), and axes with 9
// values per element. Arrays that a file lacks stay empty.
//
// Chain blocks: -n, then the nodes of n elements, one block per chain. Two-block chains (walls, distributed
// and water loads): a block of 6-node elements, then one of 8-node elements.
struct TStructureArrays
{
    std::vector<int> PointSupports, PointSupportChainNumbers; // one node per support
    std::vector<int> Beams, BeamChainNumbers;                 // chain blocks, 3 nodes
    std::vector<double> BeamLocalAxes;
    std::vector<int> Walls, WallChainNumbers;   // two-block chains
    std::vector<int> Plates, PlateChainNumbers; // chain blocks, 6 nodes
    std::vector<double> PlateLocalAxes;
    std::vector<int> GeoGrids, GeoGridChainNumbers; // chain blocks, 6 nodes
    std::vector<double> GeoGridLocalAxes;
    std::vector<int> Interfaces;            // 3D: per element node its wall side, then its soil side
    std::vector<int> InterfaceChainNumbers; // per element
    std::vector<double> InterfaceVThickness;
    std::vector<double> InterfaceLocalAxes;
    std::vector<int> InterfaceClusters;  // 2D, per element
    std::vector<int> Anchors;            // 3D node-to-node anchors, both ends
    std::vector<double> FixedAnchorData; // 2D: angle and length
    // Piles (with the numbers of the soil elements that hold them), then the grout bodies of all anchors
    // (unless there are none).
    std::vector<TMshEmbeddedStructure> EmbeddedPilesAndAnchorGroutBodies;
    bool NoGroutBodies = false;
    std::vector<double> EmbeddedPileLocalAxes;
    std::vector<TMshEmbeddedStructure> VolumePiles;
    std::vector<int> VolumePileMat;
    std::vector<int> PointLoads;            // one node per load
    std::vector<int> LineLoads;             // chain blocks, 3 nodes
    std::vector<int> DistLoads, WDistLoads; // two-block chains
};

// Builds structure elements from the arrays of the mesh, input and result files. Every array is validated
// first: inconsistent data is reported (TakeProblems) and built as far as it can be trusted. An element with
// an invalid node number collapses to a point but keeps its place, because result files count it.
//
// The Build functions return whether such structures exist. They number the elements of a kind from 1, unless
// stated otherwise.
class TStructureBuilder
{
public:
    TStructureBuilder(TMesh& Mesh, TStructureList& List) : FMesh(Mesh), FList(List) {}

    TStructureArrays Arrays;

    // --- 3D, from Arrays
    bool BuildBeams();
    bool BuildPlates();
    bool BuildGeoGrids();
    bool BuildWalls();
    bool BuildInterfaces(int NrNodes); // 6 on ten-node tetrahedra, else 8
    bool BuildPointSupportElements();
    bool BuildAnchers();
    bool BuildEmbeddedPileAndAnchorGroutBodys();
    bool BuildVolumePiles();
    // One list of 3 nodes per element for every heat pipe.
    bool BuildHeatpipes(std::span<const std::vector<int>> MshHeatpipes);
    // Loads replace all earlier ones of their kind.
    bool BuildPointLoads();
    bool BuildLineLoads();
    bool BuildDistLoads();
    bool BuildWDistLoads();
    // Replaces all connections and hinges. Per connection: 3 numbers (1 beam-plate or 2 plate-plate, leading
    // node, slave node), 6 freedoms, 18 parameters.
    bool BuildConnections(std::span<const int> ConnectionData, std::span<const int> ConnectionFreedom,
                          std::span<const double> ConnectionParameters);

    // --- 2D. Chains: one number per element; Nodes: NodeCount numbers per element.
    bool Build2DPlate(int NodeCount, std::span<const int> Chains, std::span<const int> Nodes);
    bool Build2DGeoTextile(int NodeCount, std::span<const int> Chains, std::span<const int> Nodes);
    // Nodes: pairs, wall side and soil side. ConnData: soil side code and soil element per interface.
    // SPCoord: x and y per node, may be empty.
    bool Build2DInterface(std::span<const int> Nodes, std::span<const int> Chains,
                          std::span<const int> ConnData, std::span<const double> Thickness,
                          std::span<const double> SPCoord);
    // Dir: x and y per node.
    bool Build2DPrescibedDispl(int NodeCount, std::span<const int> Chains, std::span<const int> Nodes,
                               std::span<const double> Dir);
    bool BuildPointLoads2D(TLoadType LoadType, std::span<const int> Nodes, std::span<const double> Dir);
    bool BuildLineLoads2D(TLoadType LoadType, int NodeCount, std::span<const int> Chains,
                          std::span<const int> Nodes, std::span<const double> Dir);
    // Pressure: one per node. Replaces all earlier water loads.
    bool BuildWaterLoads2D(int NodeCount, std::span<const int> Chains, std::span<const int> Nodes,
                           std::span<const double> Pressure);
    bool Build2DNodeToNodeAnchors(std::span<const int> Nodes);
    bool Build2DFixedAnchors(std::span<const int> Nodes); // with Arrays.FixedAnchorData
    // Nodes: pairs, one of each side.
    bool BuildEmbeddedBeams(int NodeCount, std::span<const int> Chains, std::span<const int> Nodes);
    // Per hinge: plate number, hinge node and other node, the other one negative.
    bool BuildHinges(std::span<const int> HingeData);
    // Links: both plate numbers and the hinge node; Data: stiffness, smallest and largest moment.
    bool BuildRotationSprings(std::span<const int> Links, std::span<const double> Data);

    // --- Wells and drains
    bool BuildWells(int NodeCount, std::span<const int> Nodes);
    bool BuildDrains(int NodeCount, std::span<const int> Chains, std::span<const int> Nodes);
    // Each adds one line to the existing ones and continues their numbering.
    bool BuildNewWells(int NodeCount, int ChainNo, std::span<const int> Nodes, double QWell, double Head);
    bool BuildNewDrains(int NodeCount, int ChainNo, std::span<const int> Nodes, double Head);
    // Chain blocks.
    bool Build3DWells(std::span<const int> Blocks, int NodeCount);
    bool Build3DLineDrains(std::span<const int> Blocks, int NodeCount);
    bool Build3DSurfaceDrains(std::span<const int> Blocks);

    // Returns and clears the messages for the user.
    QStringList TakeProblems() { return std::exchange(FProblems, {}); }

private:
    struct TChain;
    class TNewElements;
    bool BuildAllChains(std::initializer_list<TStructureClass> Classes, std::span<const int> Array,
                        const std::vector<int>& ChainNumbers, std::span<const double> Axes);
    bool BuildLoadChains(std::initializer_list<TStructureClass> Classes, std::span<const int> Array,
                         int FirstChainNo);
    bool Build2DLines(TStructureClass Class, int NodeCount, std::span<const int> Chains,
                      std::span<const int> Nodes);
    bool BuildNewFlowLine(TStructureClass Class, int NodeCount, int ChainNo, std::span<const int> Nodes,
                          const TFlowFacts& Facts);
    bool BuildFlowChains(TStructureClass Class, std::span<const int> Blocks, int NodeCount = 0);
    TStructure* HingePointAt(int NodeNumber, int& NewCount);
    void ReportDamagedConnections(); // once

    TMesh& FMesh;
    TStructureList& FList;
    QStringList FProblems;
};
