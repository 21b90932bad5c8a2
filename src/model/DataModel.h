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
#include <memory>
#include <mutex>
#include <vector>

class TSvkMaterialList;

// Which step of which phase the model shows, and the kernel's files that hold it.
struct TLoadedStep
{
    int Phase = 0;
    int Step = -1;  // -1: none
    int NSteps = 0; // steps of the calculation
    int NStep = 0;  // of the groundwater flow; -1 without one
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

    // The last foot of a pile in one of the lists, by the pile's chain; null when there is none.
    static const TStructureFootData* Find(const TStructureFootDataArray& Feet, int ChainNo)
    {
        const auto Found =
            std::ranges::find(Feet.rbegin(), Feet.rend(), ChainNo, &TStructureFootData::ChainNo);
        return Found == Feet.rend() ? nullptr : &*Found;
    }
};

// State parameters of the user-defined soil models. Materials of the same model share one block of
// Descriptions.
struct TStateParameters
{
    std::vector<TStateParameterRec> Descriptions;
    // Per soil material number (from 1; entry 0 stays 0).
    std::vector<int> CountOfMaterial;
    std::vector<int> OffsetOfMaterial;

    int MaxCount() const { return CountOfMaterial.empty() ? 0 : *std::ranges::max_element(CountOfMaterial); }
};

// The largest load on a node, per kind; -1e100 without such loads. Arrows are drawn in proportion to it.
struct TMaximumLoads
{
    double Point = -1e100;
    double Line = -1e100;
    double Area = -1e100;
    double Water = -1e100;
    double PrescribedDisplacement = -1e100;
};

// One opened project in memory: what it consists of, each part with its own type. Loaders fill the parts,
// then views, tables and curves read them; results live beside the model, not in it. There is one per opened
// project.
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

    // --- Everything that stands in or on the soil: plates, anchors, piles, interfaces, loads ...
    TStructureList Structures;
    TStructureBuilder StructureBuilder{Mesh, Structures};
    TVarmonData VarmonData; // heat pipes
    TSoilStructureLink SoilStructureLink;
    TEmbeddedPileFeet EmbeddedPileFeet;

    // --- Materials of soil and structures
    std::shared_ptr<TSvkMaterialList> Materials; // shared with undo, as all objects of its family
    TStateParameters StateParameters;
    bool ShowStressForNonPorous = false;
    TCalculatedResults CalculatedResults; // the user's formulas

    // --- Further geometry of the project
    TNodeFixities Fixities;
    std::vector<int> InputNodes; // node numbers; 0 where the file has none
    std::vector<int> Contour;    // node numbers along the outline of a 2D model
    std::vector<std::vector<TSvkPoint>> Frames;
    TWorkplanes Workplanes;
    TBoundaryConditions BoundaryConditions;
    TBoundaryForces BoundaryForces;
    // Ends of unconnected segments, two by two; 2D.
    std::vector<TSvkPoint> InputPhreaticLine;

    // --- Found in the results of the loaded step (loading/mesh/ModelPreparation.h)
    std::vector<TSvkPoint> PhreaticLine; // 2D, segments as above
    std::vector<TSvkPoint> FrostLine;
    TTriangulatedSurface PhreaticSurface; // 3D; empty until TProjectManager::PhreaticSurface
    TMaximumLoads MaximumLoads;

    // --- Questions that take more than one part
    const TCluster& ClusterOf(const TSoilElem& Element) const { return Clusters[Element.ClusterIndex()]; }
    TCluster& ClusterOf(const TSoilElem& Element) { return Clusters[Element.ClusterIndex()]; }
    // Not owned; null for a cluster without material.
    const TSvkMaterial* MaterialOf(const TSoilElem& Element) const { return ClusterOf(Element).Material; }
    // Not owned; null for loads and for an unknown material number.
    const TSvkMaterial* GetStructureMaterial(const TStructure& Structure) const;
    // The soil stress point with a number; false when there is none or, unless asked for, its element is
    // inactive.
    TStressPoint GetStressPoint(int Number, bool IncludeInactive = false) const;

    // Some soil exists in the step.
    bool HasSoil() const;
    // Some cluster consists of such a soil: AnySoilIs(MaterialIsSoftening).
    bool AnySoilIs(bool (*Predicate)(const TSvkMaterial*)) const;
    // The active soil element at a point. The search grid is made at the first question of a step.
    TSoilElem FindSoilElementAt(const TSvkPoint& Position, const TSoilSelectFunc& Select = {}) const;

    // --- Steps of loading
    // Looks the clusters' soil materials up again: after their numbers were set and whenever the sets were
    // read. Fails with "Unknown Material Type" for a soil model that doesn't exist.
    void ResolveMaterials();
    // True when every cluster has its material.
    bool TestSoilMat() const;
    void BuildClusterBorder();
    // Feet of embedded piles or pile rows at these nodes, without results yet. A foot belongs to the last
    // pile that has its node; chain -1: no pile has it.
    void InitializeEmbeddedPilesFootData(std::span<const int> NodeNumbers);
    // To call after activity or positions changed.
    void FreeSoilHash();
    // Before another step is read: soil inactive, clusters without material, nodes of the old step gone.
    void ResetSoilData();

private:
    mutable std::mutex FSoilHashLock;
    mutable std::unique_ptr<TSoilHash> FSoilHash;
};
