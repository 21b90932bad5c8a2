/*
 * Keeps the values of one loaded step in a flat array per buffer and derives strains, node
 * smoothing, structure fields and soil properties on first use. BufferFacts ties each buffer to a
 * group, and only buffers of loaded groups can be edited, so a loader sets the groups first.
 * Edits, unloading and model changes draw a new revision and reset the derived data that they make
 * stale. The smoothing alone can survive a change of step, as long as its key stays equal.
 */
#include "results/ResultData.h"

#include "core/Stage.h"
#include "core/tasks/Lazy.h"
#include "core/tasks/ReserveInParallel.h"
#include "materials/MaterialList.h"
#include "materials/soil/SoilMaterial.h"
#include "results/NodeSmoothing.h"
#include "results/Strains.h"
#include "results/StructureFields.h"
#include "results/StructureResults.h"

#include <atomic>
#include <bit>

namespace {

struct TBufferFacts
{
    TResultBuffer Buffer;
    TResultGroup Group;
    int ValuesPerEntity;
};
// A marker, not a size: ValuesPerEntity replaces it with the count that the model gives.
constexpr int AsManyAsStateParameters = 0;

constexpr TBufferFacts BufferFacts[] = {
    {rbTotalDisplacements, rgTotalDisplacements, 3},
    {rbPhaseDisplacements, rgPhaseDisplacements, 3},
    {rbIncrementalDisplacements, rgIncrementalDisplacements, 3},
    {rbSumPhaseDisplacements, rgSumPhaseDisplacements, 3},
    {rbVelocities, rgVelocities, 3},
    {rbAccelerations, rgAccelerations, 3},
    {rbDisplacementTotalExtremes, rgTotalDisplacements, 7},
    {rbDisplacementPhaseExtremes, rgPhaseDisplacements, 7},
    {rbVelocityTotalExtremes, rgVelocities, 7},
    {rbVelocityPhaseExtremes, rgVelocities, 7},
    {rbAccelerationTotalExtremes, rgAccelerations, 7},
    {rbAccelerationPhaseExtremes, rgAccelerations, 7},
    {rbStress, rgStresses, 6},
    {rbStateParameters, rgStateParameters, AsManyAsStateParameters},
    {rbIsotropicPreconsolidationStress, rgPreconsolidationStress, 1},
    {rbStateC, rgStateC, 1},
    {rbStateE, rgStateE, 1},
    {rbStateHardeningParam, rgHardeningParameter, 1},
    {rbStateGamma_P, rgGammaP, 1},
    {rbStateR_Kappa, rgRKappa, 1},
    {rbHeatFlowTemperature, rgTemperature, 1},
    {rbPActivePhase, rgActivePorePressure, 1},
    {rbFlowSaturation, rgSaturation, 1},
    {rbFlowEffSaturation, rgEffectiveSaturation, 1},
    {rbFlowRelPermability, rgRelativePermeability, 1},
    {rbPSteadyWithSuction, rgSteadyPorePressure, 1},
    {rbPExcess, rgExcessPorePressure, 1},
    {rbPExcessTotalMin, rgExcessPorePressure, 1},
    {rbPExcessTotalMax, rgExcessPorePressure, 1},
    {rbPExcessPhaseMin, rgExcessPorePressure, 1},
    {rbPExcessPhaseMax, rgExcessPorePressure, 1},
    {rbHeatFlowVector, rgHeatFlow, 3},
    {rbFlowVector, rgGroundwaterFlow, 3},
    {rbFlowEPPVector, rgExcessPorePressureFlow, 3},
    {rbActualPermability, rgActualPermeability, 3},
    {rbVapourFlux, rgVapourFlux, 3},
};
static_assert(std::size(BufferFacts) == ResultBufferCount);
// The table is indexed directly with a TResultBuffer, so a row out of place would give a buffer
// the group and size of another.
static_assert([] {
    for (int Index = 0; Index < ResultBufferCount; ++Index)
        if (BufferFacts[Index].Buffer != Index)
            return false;
    return true;
}());

// The three kinds of strains and the displacements they follow from.
struct TStrainKind
{
    TContourType Kind;
    TResultGroup Group;
    TResultBuffer Displacements;
};
// The position in this table is also the index into TDerived::Strains.
constexpr TStrainKind StrainKinds[] = {{ctEps, rgTotalStrains, rbTotalDisplacements},
                                       {ctdEps, rgIncrementalStrains, rbIncrementalDisplacements},
                                       {ctPEps, rgPhaseStrains, rbPhaseDisplacements}};

// Small models keep everything they ever loaded.
constexpr int ElementsThatKeepGroups = 20000;

} // namespace

// All that the averaging at the nodes depends on: consecutive steps mostly have the same soil.
struct TSmoothingKey
{
    TSmoothingKey(const TDataModel& Model, std::vector<int> UnsmoothedNodes);
    bool operator==(const TSmoothingKey&) const = default;

    int NodeCount;
    std::uint64_t HashOfElements;
    // Bytes and not bool, because parallel parts fill neighbouring elements at the same time and
    // std::vector<bool> would pack these into shared words.
    std::vector<std::uint8_t> IsActive;
    std::vector<std::pair<int, bool>> Soils; // per cluster: material and dryness
    std::vector<int> UnsmoothedNodes;
};

struct TResultData::TDerived
{
    std::array<TLazy<std::vector<TStrainRec>>, std::size(StrainKinds)> Strains;
    TStage<TSmoothingKey, std::unique_ptr<const TNodeSmoothing>> SmoothingOfSoil; // outlives the step
    // Points to the object that SmoothingOfSoil owns. ModelChanged resets only this pointer, so
    // the next query compares keys again before the object is reused.
    TLazy<const TNodeSmoothing*> NodeSmoothing;
    TLazy<std::unique_ptr<TStructureFields>> StructureFields;
    TLazy<std::vector<TMaterialProperties>> SoilProperties;
};

TSmoothingKey::TSmoothingKey(const TDataModel& Model, std::vector<int> UnsmoothedNodes)
    : NodeCount(Model.Mesh.NodeCount()), HashOfElements(0), IsActive(Model.Mesh.ElementCount()),
      UnsmoothedNodes(std::move(UnsmoothedNodes))
{
    const TMesh& Mesh = Model.Mesh;
    std::atomic<std::uint64_t> Sum = 0;
    ParallelFor(Mesh.ElementCount(), [&](std::int64_t First, std::int64_t End) {
        std::uint64_t PartOfSum = 0;
        for (int Element = int(First); Element < End; ++Element) {
            IsActive[Element] = Mesh.IsActive(Element);
            // Starting from the element number lets the hash tell when two elements have swapped
            // their nodes.
            std::uint64_t Hash = std::uint64_t(Element);
            // The result depends on the order of the numbers, so a changed local numbering of the
            // same nodes shows as well.
            const auto Include = [&Hash](std::uint64_t Number) {
                Hash = (Hash ^ (Hash >> 32) ^ Number) * 0x9E3779B97F4A7C15u;
            };
            // The size goes in with its exact bits, since the smoothing weights are 1 / Det.
            Include(std::bit_cast<std::uint64_t>(Mesh.Det(Element)));
            Include(std::uint32_t(Mesh.ClusterOf(Element)));
            for (const int Node : Mesh.AllElementNodes(Element))
                Include(std::uint32_t(Node));
            // Unsigned addition wraps and doesn't depend on order, so the total is the same
            // however the elements are divided into parts.
            PartOfSum += Hash ^ (Hash >> 32); // in any order
        }
        Sum += PartOfSum;
    });
    HashOfElements = Sum;
    for (const TCluster& Cluster : Model.Clusters)
        Soils.emplace_back(Cluster.SoilMatNo(), Cluster.IsDry);
}

TResultGroupSet AllResultGroups()
{
    // The strains have no buffer of their own, so the loop over the buffers would miss them.
    TResultGroupSet Result{rgTotalStrains, rgPhaseStrains, rgIncrementalStrains};
    for (const TBufferFacts& Facts : BufferFacts)
        Result.Include(Facts.Group);
    return Result;
}

TResultGroupSet InitialResultGroups(TCallType CallType)
{
    switch (CallType) {
    case catWaterPreview:
    case catPreview:
        return {rgSteadyPorePressure};
    case catCalculationResults:
    case catPreviewIntermediateResults:
        return {rgTotalDisplacements, rgTemperature, rgSteadyPorePressure};
    case catCurveResults:
        return AllResultGroups();
    default:
        return {};
    }
}

TResultData::TResultData(const TDataModel& Model) : FModel(Model), FDerived(std::make_unique<TDerived>())
{
    NextRevision();
}

// Defined here, where TDerived is complete, because the std::unique_ptr has to delete it.
TResultData::~TResultData() = default;

void TResultData::NextRevision()
{
    // Shared by all objects, so that two of them never get the same revision; the first one given
    // out is 1.
    static std::atomic<std::uint64_t> Last = 0;
    FRevision = ++Last;
}

// --- Step and groups

void TResultData::Reset()
{
    FAbsent.reset();
    for (const TBufferFacts& Facts : BufferFacts)
        Free(Facts.Buffer);
    FLoadedResultGroups = InitialResultGroups(FModel.CallType);
    ModelChanged();
}

// The buffers stay as they are. SmoothingOfSoil is not reset either, because its key tells whether
// it still fits.
void TResultData::ModelChanged()
{
    NextRevision();
    for (auto& Strains : FDerived->Strains)
        Strains.Reset();
    FDerived->NodeSmoothing.Reset();
    FDerived->StructureFields.Reset();
    FDerived->SoilProperties.Reset();
}

std::int64_t TResultData::BytesOfGroup(TResultGroup Group) const
{
    if (std::ranges::find(StrainKinds, Group, &TStrainKind::Group) != std::end(StrainKinds))
        return std::int64_t(FModel.Mesh.StressPointCount()) * sizeof(TStrainRec);
    std::int64_t Bytes = 0;
    // Several buffers can share a group: total displacements and their extremes, when both are
    // filled, take 3 + 7 values or 80 bytes per node.
    for (const TBufferFacts& Facts : BufferFacts)
        if (Facts.Group == Group)
            Bytes += Values(Facts.Buffer).size_bytes();
    return Bytes;
}

void TResultData::SetLoadedResultGroups(const TResultGroupSet& Groups)
{
    // With groups A and B loaded, a request for B and C ends with B and C on a large mesh, and
    // with A, B and C on a small one.
    if (FModel.Mesh.ElementCount() > ElementsThatKeepGroups)
        UnloadResultGroups(FLoadedResultGroups - Groups);
    if (!Groups.IsSubsetOf(FLoadedResultGroups))
        NextRevision();
    FLoadedResultGroups = FLoadedResultGroups | Groups;
}

void TResultData::UnloadResultGroups(const TResultGroupSet& Groups)
{
    // True if at least one of the groups is loaded; unloading others changes no value.
    if (!FLoadedResultGroups.IsSubsetOf(FLoadedResultGroups - Groups))
        NextRevision();
    FLoadedResultGroups = FLoadedResultGroups - Groups;
    for (const TBufferFacts& Facts : BufferFacts)
        if (!FLoadedResultGroups.Has(Facts.Group))
            Free(Facts.Buffer);
    // Strain groups have no buffer to free, and can go while their displacements stay.
    for (std::size_t Index = 0; Index < std::size(StrainKinds); ++Index)
        if (!FLoadedResultGroups.Has(StrainKinds[Index].Group))
            FDerived->Strains[Index].Reset();
}

void TResultData::SetContourTypeNotPresent(std::initializer_list<TContourType> ContourTypes)
{
    for (const TContourType ContourType : ContourTypes)
        FAbsent.set(ContourType);
}

// --- Buffers

void TResultData::Free(TResultBuffer Buffer)
{
    FBuffers[Buffer] = {};
    Changed(Buffer);
}

void TResultData::Changed(TResultBuffer Buffer)
{
    for (std::size_t Index = 0; Index < std::size(StrainKinds); ++Index)
        if (StrainKinds[Index].Displacements == Buffer)
            FDerived->Strains[Index].Reset();
}

// The revision and the strains are renewed when the span is handed out, not when it is written, so
// a caller must ask for the span again before it changes values later.
std::span<double> TResultData::EditSized(TResultBuffer Buffer, std::size_t EntityCount, bool IsAtElementNodes)
{
    if (!IsLoaded(Buffer))
        return {};
    NextRevision();
    Changed(Buffer);
    TBuffer& Edited = FBuffers[Buffer];
    const std::size_t Size = EntityCount * ValuesPerEntity(Buffer);
    // Values per stress point and per element node don't fit each other, so a change of layout
    // starts from zeros.
    if (Edited.IsAtElementNodes != IsAtElementNodes)
        Edited = {{}, IsAtElementNodes};
    ReserveInParallel(Edited.Values, Size);
    Edited.Values.resize(Size); // keeps what is there when nodes were added
    return Edited.Values;
}

std::span<double> TResultData::Edit(TResultBuffer Buffer)
{
    return EditSized(Buffer, IsNodeBuffer(Buffer) ? FModel.Mesh.NodeCount() : FModel.Mesh.StressPointCount(),
                     false);
}

std::span<double> TResultData::EditAtElementNodes(TResultBuffer Buffer)
{
    return EditSized(Buffer, std::size_t(FModel.Mesh.ElementCount()) * FModel.Mesh.ElementType().NrNodes,
                     true);
}

bool TResultData::IsLoaded(TResultBuffer Buffer) const
{
    return FLoadedResultGroups.Has(BufferFacts[Buffer].Group);
}

int TResultData::ValuesPerEntity(TResultBuffer Buffer) const
{
    const int Count = BufferFacts[Buffer].ValuesPerEntity;
    return Count == AsManyAsStateParameters ? FModel.StateParameters.MaxCount() : Count;
}

// --- For queries

std::span<const TStrainRec> TResultData::StressPointStrains(TContourType Kind) const
{
    // Only the displacements are required, whether or not the strain group is loaded. Without them
    // the function returns before Get, so no empty result is cached.
    for (std::size_t Index = 0; Index < std::size(StrainKinds); ++Index)
        if (const auto Displacements = Values(StrainKinds[Index].Displacements);
            StrainKinds[Index].Kind == Kind && !Displacements.empty())
            return FDerived->Strains[Index].Get([&] { return CalculateStrains(FModel, Displacements); });
    return {};
}

const TNodeSmoothing& TResultData::NodeSmoothing() const
{
    return *FDerived->NodeSmoothing.Get([this] {
        // Built once after a ModelChanged; if it equals the last key, the existing smoothing is
        // taken over.
        const TSmoothingKey Key(FModel, UnsmoothedStructureNodes(FModel));
        return FDerived->SmoothingOfSoil
            .Get(Key, [&] { return std::make_unique<const TNodeSmoothing>(FModel, Key.UnsmoothedNodes); })
            .get();
    });
}

TStructureFields& TResultData::StructureFields() const
{
    return *FDerived->StructureFields.Get([this] { return std::make_unique<TStructureFields>(FModel); });
}

TMaterialProperties TResultData::SoilProperties(int SoilMatNo) const
{
    const auto& Properties = FDerived->SoilProperties.Get([this] {
        std::vector<TMaterialProperties> Result(1); // 0: none
        for (const TMatSoil* Material : MaterialsOfType<TMatSoil>(*FModel.Materials))
            Result.emplace_back(Material, FModel.GenInfo.StorageUnits);
        return Result;
    });
    // With three materials there are four entries; a number of 4, or one below 1, gets entry 0.
    const int Index = SoilMatNo > 0 && SoilMatNo < std::ssize(Properties) ? SoilMatNo : 0;
    // Applied to the returned value and not to the cache, so the strength follows a new SMSf
    // without a reset.
    return Properties[Index].ReducedBy(FModel.CalcInfo.SMSf);
}
