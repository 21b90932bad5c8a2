#pragma once

#include "core/math/Tensors.h"
#include "model/DataModel.h"
#include "model/SoilStrength.h"
#include "storage/quantities/ContourTypes.h"
#include "storage/quantities/ResultGroups.h"

#include <array>
#include <bitset>
#include <initializer_list>
#include <memory>
#include <span>
#include <vector>

class TNodeSmoothing;
class TStructureFields;

TResultGroupSet AllResultGroups();
// The groups loaded with every step; views request others when they need them.
TResultGroupSet InitialResultGroups(TCallType CallType);

// The buffers: one kind of result each, with a fixed number of values per entity.
enum TResultBuffer : std::uint8_t {
    // Per node: X, Y, Z
    rbTotalDisplacements,
    rbPhaseDisplacements,
    rbIncrementalDisplacements,
    rbSumPhaseDisplacements,
    rbVelocities,
    rbAccelerations,
    // Per node: minimum of X, Y, Z, maximum of X, Y, Z and of the length
    rbDisplacementTotalExtremes,
    rbDisplacementPhaseExtremes,
    rbVelocityTotalExtremes,
    rbVelocityPhaseExtremes,
    rbAccelerationTotalExtremes,
    rbAccelerationPhaseExtremes,
    // Per stress point: xx, yy, zz, xy, yz, zx
    rbStress,
    // Per stress point: as many values as the material with the most state parameters has
    rbStateParameters,
    // Per stress point: one value
    rbIsotropicPreconsolidationStress,
    rbStateC,
    rbStateE,
    rbStateHardeningParam,
    rbStateGamma_P,
    rbStateR_Kappa,
    rbHeatFlowTemperature,
    rbPActivePhase,
    rbFlowSaturation,
    rbFlowEffSaturation,
    rbFlowRelPermability,
    // Per stress point or per element node, as the file has it: one value
    rbPSteadyWithSuction,
    rbPExcess,
    rbPExcessTotalMin,
    rbPExcessTotalMax,
    rbPExcessPhaseMin,
    rbPExcessPhaseMax,
    // Per stress point: X, Y, Z
    rbHeatFlowVector,
    rbFlowVector,
    rbFlowEPPVector,
    rbActualPermability,
    rbVapourFlux
};
inline constexpr int ResultBufferCount = rbVapourFlux + 1;

// All results of the loaded step as the files store them: flat arrays in storage units, never converted or
// smoothed. Loaders fill whole spans; everything else reads them through ResultQuery.h.
//
// In a loader:
//
//   Results.SetLoadedResultGroups(Groups);
//   std::span<double> Stress = Results.Edit(rbStress);     // 6 values per stress point, point after point
//   ... = Results.EditAtElementNodes(rbPExcess);            // when the file has them per element node
//
// An unfilled buffer of a loaded group reads as zeros if it holds displacements, stresses or pore pressures,
// else as NaN, and so does a group that is not loaded.
//
// Queries may run concurrently, but not while a loader writes or the model changes.
class TResultData
{
public:
    // The model must outlive the results.
    explicit TResultData(const TDataModel& Model);
    ~TResultData();
    TResultData(const TResultData&) = delete;
    TResultData& operator=(const TResultData&) = delete;

    const TDataModel& Model() const { return FModel; }
    // A cache key: changes whenever a query could return another value in storage units, and is never the
    // same for two objects. Display units and user formulas are not covered.
    std::uint64_t Revision() const { return FRevision; }

    // --- Step and groups
    // Clears all values, marks every quantity present and the initial groups loaded.
    void Reset();
    // Invalidates the caches. Call it after a change of activity, materials, dry clusters, structures, their
    // forces or positions. Reset includes it.
    void ModelChanged();
    const TResultGroupSet& LoadedResultGroups() const { return FLoadedResultGroups; }
    // The memory that a loaded group occupies; for strains, once they have been computed.
    std::int64_t BytesOfGroup(TResultGroup Group) const;
    // On meshes of up to 20000 elements, loaded groups that are not in Groups stay loaded.
    void SetLoadedResultGroups(const TResultGroupSet& Groups);
    // For groups that turned out to be unreadable.
    void UnloadResultGroups(const TResultGroupSet& Groups);

    // --- Which quantities the step's files hold
    bool IsContourTypePresent(TContourType ContourType) const { return !FAbsent[ContourType]; }
    void SetContourTypeNotPresent(std::initializer_list<TContourType> ContourTypes);

    // --- Filling. Sized for the mesh and zero until written; empty when the buffer's group isn't loaded.
    // In the order of nodes or of stress points. Node buffers cover all nodes of the model, also created
    // ones (TMesh::CompleteCreatedNodes).
    std::span<double> Edit(TResultBuffer Buffer);
    // For values per element node instead of per stress point: NrNodes values per element.
    std::span<double> EditAtElementNodes(TResultBuffer Buffer);

    // --- Reading. Empty when nothing was written.
    std::span<const double> Values(TResultBuffer Buffer) const { return FBuffers[Buffer].Values; }
    bool IsLoaded(TResultBuffer Buffer) const;
    bool IsAtElementNodes(TResultBuffer Buffer) const { return FBuffers[Buffer].IsAtElementNodes; }
    static bool IsNodeBuffer(TResultBuffer Buffer) { return Buffer <= rbAccelerationPhaseExtremes; }
    int ValuesPerEntity(TResultBuffer Buffer) const;

    // --- Caches for queries, computed on first use
    // The strains at all stress points; Kind is ctEps, ctdEps or ctPEps. Empty without the displacements.
    std::span<const TStrainRec> StressPointStrains(TContourType Kind) const;
    const TNodeSmoothing& NodeSmoothing() const;
    TStructureFields& StructureFields() const;
    // The properties of a soil material by its number, in storage units and with the strength of this step.
    TMaterialProperties SoilProperties(int SoilMatNo) const;

private:
    struct TBuffer
    {
        std::vector<double> Values;
        bool IsAtElementNodes = false;
    };
    struct TDerived;

    void NextRevision();
    void Free(TResultBuffer Buffer);
    void Changed(TResultBuffer Buffer);
    std::span<double> EditSized(TResultBuffer Buffer, std::size_t EntityCount, bool IsAtElementNodes);

    const TDataModel& FModel;
    std::uint64_t FRevision = 0;
    TResultGroupSet FLoadedResultGroups;
    std::bitset<ContourTypeCount> FAbsent;
    std::array<TBuffer, ResultBufferCount> FBuffers;
    std::unique_ptr<TDerived> FDerived;
};
