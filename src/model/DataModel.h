#pragma once

#include "model/CalculatedResults.h"
#include "model/mesh/BoundaryConditions.h"
#include "model/mesh/Cluster.h"
#include "model/mesh/ClusterBorder.h"
#include "model/mesh/SoilHash.h"
#include "model/mesh/TriangulatedSurface.h"
#include "model/mesh/Workplanes.h"
#include "model/phases/CalcInfo.h"
#include "model/phases/GenInfo.h"
#include "model/structures/HeatpipeData.h"
#include "model/structures/SoilStructureLink.h"
#include "model/structures/StructureBuilder.h"
#include "storage/blocks/KernelRecords.h"
#include "storage/quantities/SharedEnums.h"

#include <algorithm>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

class TSvkMaterialList;

// The phase and step that the model holds, and the numbers of their phase (LXX) and water (WXX) files.
struct TLoadedStep
{
    int Phase = 0;
    int Step = -1;  // -1: none
    int NSteps = 0; // steps of the calculation
    int NStep = 0;  // number of the groundwater-flow file (NXX); -1 without one
    int LFile = 0;
    int WFile = 0;
};

// Node numbers with a prescribed zero displacement or rotation, in the order of the file.
struct TNodeFixities
{
    std::vector<int> X;
    std::vector<int> Y;
    std::vector<int> Z;
    std::vector<int> Rotation;
};

// Results at the feet of embedded piles, one entry per pile in each list.
struct TEmbeddedPileFeet
{
    TStructureFootDataArray Forces;
    TStructureFootDataArray Traction;
    TStructureFootDataArray RelDisplacement;

    // The last entry of Feet for the pile with this chain number, or null.
    static const TStructureFootData* Find(const TStructureFootDataArray& Feet, int ChainNo)
    {
        const auto Found =
            std::ranges::find(Feet.rbegin(), Feet.rend(), ChainNo, &TStructureFootData::ChainNo);
        return Found == Feet.rend() ? nullptr : &*Found;
    }
};

// State parameters of the user-defined soil models that have soil in the loaded step. Materials of the same
// model share one block of Descriptions.
struct TStateParameters
{
    std::vector<TStateParameterRec> Descriptions;
    // Per soil material number (from 1; entry 0 stays 0).
    std::vector<int> CountOfMaterial;
    std::vector<int> OffsetOfMaterial;

    // Positions are those of this step, as other programs and older files have them; -1 or none outside it.
    int PositionOf(TResultParameter Parameter) const
    {
        const auto Found = std::ranges::find(Descriptions, Parameter, &TStateParameterRec::Parameter);
        return Found == Descriptions.end() ? -1 : int(Found - Descriptions.begin());
    }
    TResultParameter At(int Position) const
    {
        return IsValidIndex(Position, int(Descriptions.size())) ? Descriptions[Position].Parameter
                                                                : TResultParameter();
    }
    int MaxCount() const { return CountOfMaterial.empty() ? 0 : *std::ranges::max_element(CountOfMaterial); }
};

// The largest nodal load of each kind, or -1e100 if there is none. Load arrows are scaled by it.
struct TMaximumLoads
{
    double Point = -1e100;
    double Line = -1e100;
    double Area = -1e100;
    double Water = -1e100;
    double PrescribedDisplacement = -1e100;
};

// The in-memory model of one open project. Loaders fill its members; views, tables and curves read them. The
// result buffers are separate, in TResultData.
class TDataModel
{
public:
    TDataModel();
    ~TDataModel();
    TDataModel(const TDataModel&) = delete;
    TDataModel& operator=(const TDataModel&) = delete;

    TCallType CallType = catUndefined;
    TGenInfo GenInfo;
    TCalcInfo CalcInfo; // of the loaded step
    TLoadedStep LoadedStep;

    // --- Soil
    TMesh Mesh;
    TClusterList Clusters;            // every element belongs to one of them
    TSoilModelTypeSet SoilModelTypes; // of the clusters in this step
    TClusterBorder3D ClusterBorder;

    // --- Structures: plates, anchors, piles, interfaces, loads ...
    TStructureList Structures;
    TStructureBuilder StructureBuilder{Mesh, Structures};
    TVarmonData VarmonData; // heat pipes
    TSoilStructureLink SoilStructureLink;
    TEmbeddedPileFeet EmbeddedPileFeet;
    // What the input program calls clusters (fsSoil, index) and chains (number). A name stays with its thing
    // when that is moved, changed or listed elsewhere, and is unique. Not all have one.
    std::map<std::pair<TStructureType, int>, QString> Names;
    // How many ids the mesh file took: those of elements that only steps have follow.
    int MeshStructureCount = INT_MAX;

    // --- Materials of soil and structures
    std::shared_ptr<TSvkMaterialList> Materials; // shared with the undo stack
    TStateParameters StateParameters;
    bool ShowStressForNonPorous = false;
    TCalculatedResults CalculatedResults; // the user's formulas

    // --- Other geometry
    TNodeFixities Fixities;
    std::vector<int> InputNodes; // node numbers; 0 where the file has none
    std::vector<int> Contour;    // node numbers along the outline of a 2D model
    std::vector<std::vector<TSvkPoint>> Frames;
    TWorkplanes Workplanes;
    TBoundaryConditions BoundaryConditions;
    TBoundaryForces BoundaryForces;
    // 2D. Unconnected segments, as pairs of end points.
    std::vector<TSvkPoint> InputPhreaticLine;

    // --- Derived from the results of the loaded step (loading/mesh/ModelPreparation.h)
    std::vector<TSvkPoint> PhreaticLine; // 2D, segments as above
    std::vector<TSvkPoint> FrostLine;
    TTriangulatedSurface PhreaticSurface; // 3D; empty until TProjectManager::PhreaticSurface
    TMaximumLoads MaximumLoads;

    // --- Queries that combine several members
    const TCluster& ClusterOf(const TSoilElem& Element) const { return Clusters[Element.ClusterIndex()]; }
    TCluster& ClusterOf(const TSoilElem& Element) { return Clusters[Element.ClusterIndex()]; }
    // Not owned; null for a cluster without material.
    const TSvkMaterial* MaterialOf(const TSoilElem& Element) const { return ClusterOf(Element).Material; }
    // Not owned; null for loads and for an unknown material number.
    const TSvkMaterial* GetStructureMaterial(const TStructure& Structure) const;
    // How files and other programs number structure elements: those of the mesh, then those of the loaded
    // step.
    int NumberOf(const TStructure& Structure) const;
    const TStructure* FindStructure(int Number) const; // null if there is none
    // The soil stress point with this number. Converts to false if there is none, or if its element is
    // inactive and IncludeInactive is not set.
    TStressPoint GetStressPoint(int Number, bool IncludeInactive = false) const;

    // Whether any soil is active in the step.
    bool HasSoil() const;
    // Whether the material of any cluster satisfies the predicate: AnySoilIs(MaterialIsSoftening).
    bool AnySoilIs(bool (*Predicate)(const TSvkMaterial*)) const;
    // The active soil element at a point. The search tree is built on first use in each step.
    TSoilElem FindSoilElementAt(const TSvkPoint& Position, const TSoilSelectFunc& Select = {}) const;

    // --- For the loaders
    // Sets each cluster's Material from its material number. Call it after the numbers change or the sets are
    // read. Throws "Unknown Material Type" for an unknown soil model.
    void ResolveMaterials();
    // True when every cluster has its material.
    bool TestSoilMat() const;
    void BuildClusterBorder();
    // Creates the feet of embedded piles or pile rows at these nodes, without results. A foot belongs to the
    // last pile that uses its node, or gets chain -1.
    void InitializeEmbeddedPilesFootData(std::span<const int> NodeNumbers);
    // Drops the search tree. Call it after element activity or positions change.
    void FreeSoilHash();
    // Prepares for another step: deactivates the soil, clears the clusters' materials and removes the nodes
    // that the old step added.
    void ResetSoilData();

private:
    mutable std::mutex FSoilHashLock;
    mutable std::unique_ptr<TSoilHash> FSoilHash;
};
