#include "core/math/FieldSize.h"
#include "core/tasks/Tasks.h"
#include "loading/mesh/LoadBlocks3D.h"
#include "loading/mesh/MeshBlocks.h"
#include "loading/steps/StepFiles.h"
#include "platform/OnlineFiles.h"

// The loads of a step. A load that is zero everywhere is switched off, so that views draw active loads only.
// The user entered them, so any other number is a load, however small it is in the project's units.

namespace {

// --- 2D

// The values of the phase file, and what the step's multipliers made of them; the latter may be empty.
struct TLoadValues
{
    std::span<const double> Given;
    std::span<const double> Applied;

    // Stores the vectors whose components stand at these positions. Returns whether there is a load.
    bool Store(TStructureForces& Forces, int Record, std::size_t X, std::size_t Y) const
    {
        Forces.SetVector(Record, ffExternalForce, {Given[X], Given[Y], 0});
        if (!Applied.empty())
            Forces.SetVector(Record, ffAppliedLoad, {Applied[X], Applied[Y], 0});
        return Given[X] != 0 || Given[Y] != 0;
    }
};

TLoadValues ReadLoadValues2D(const TStepReading& R, TStructureType Type, const char* Name,
                             const char* AppliedName)
{
    const qint64 Count = 2 * qint64(R.Model.Structures.Kind(Type).Forces.RecordCount());
    R.Files.LXX.Check({{Name, btDouble, TBlockRule::Needed, TBlockRule::AtLeast, Count}});
    R.Files.XXX.Check({{AppliedName, btDouble, TBlockRule::MayBeEmpty, TBlockRule::AtLeast, Count}});
    const TLoadValues Result{R.Files.LXX.Values<double>(Name), R.Files.XXX.Values<double>(AppliedName)};
    R.Model.GenInfo.HasAppliedLoads |= !Result.Applied.empty();
    return Result;
}

// The load systems share their blocks: first all of A, then all of B.
constexpr TLoadType LoadSystems[] = {LoadTypeA, LoadTypeB};

std::vector<TStructure*> LoadsOfSystem(TStructureKind& Loads, TLoadType System)
{
    std::vector<TStructure*> Result;
    for (TStructure& Load : Loads.Items)
        if (Load.Get<TLoadFacts>().LoadType == System)
            Result.push_back(&Load);
    return Result;
}

// Per system all X, then all Y.
void ReadPointLoads2D(const TStepReading& R)
{
    TStructureKind& Kind = R.Model.Structures.Kind(fsPointLoad);
    const TLoadValues Values = ReadLoadValues2D(R, fsPointLoad, "NFORCES", "APLOAD1");
    const auto Moments = CutterOf<double>(R.Files.LXX, "NMOMENT");
    std::size_t Earlier = 0;
    for (const TLoadType System : LoadSystems) {
        const std::vector<TStructure*> Loads = LoadsOfSystem(Kind, System);
        for (std::size_t Index = 0; Index < Loads.size(); ++Index) {
            TStructure& Load = *Loads[Index];
            const std::size_t X = 2 * Earlier + Index;
            const bool HasForce = Values.Store(Kind.Forces, Load.FirstForces, X, X + Loads.size());
            const double Moment = Moments.Values().empty() ? 0 : Moments.Value(qint64(Earlier + Index));
            Kind.Forces.Set(Load.FirstForces, ffM11, Moment);
            Load.Enabled = HasForce || Moment != 0;
        }
        Earlier += Loads.size();
    }
}

// X and Y per node, from Pos on. Returns the position behind them.
std::size_t StoreLine(TStructure& Line, TStructureForces& Forces, const TLoadValues& Values, std::size_t Pos)
{
    Line.Enabled = false;
    for (int Local = 0; Local < Line.NodeCount; ++Local, Pos += 2)
        Line.Enabled |= Values.Store(Forces, Line.FirstForces + Local, Pos, Pos + 1);
    return Pos;
}

void ReadLineLoads2D(const TStepReading& R)
{
    TStructureKind& Kind = R.Model.Structures.Kind(fsLineLoad);
    const TLoadValues Values = ReadLoadValues2D(R, fsLineLoad, "TRALOAD", "APLOAD3");
    std::size_t Pos = 0;
    for (const TLoadType System : LoadSystems)
        for (TStructure* Load : LoadsOfSystem(Kind, System))
            Pos = StoreLine(*Load, Kind.Forces, Values, Pos);
}

// Those of the mesh; the step's single nodes are added afterwards.
void ReadLineDisplacements2D(const TStepReading& R)
{
    TStructureKind& Kind = R.Model.Structures.Kind(fsPrediscDispl);
    R.Files.LXX.Check({{"PRESDIS", btDouble, TBlockRule::MayBeEmpty, TBlockRule::Exactly,
                        2 * qint64(Kind.Forces.RecordCount())}});
    const TLoadValues Values{R.Files.LXX.Values<double>("PRESDIS"), {}};
    if (Values.Given.empty())
        return;
    std::size_t Pos = 0;
    for (TStructure& Line : Kind.Items)
        Pos = StoreLine(Line, Kind.Forces, Values, Pos);
}

void ReadBoundaryForces(const TStepReading& R)
{
    const TKernelFile& File = R.Files.XXX;
    R.Model.BoundaryForces.clear();
    if (!File.Has<std::int32_t>("BFORCES") || !File.Has<double>("BFORCES"))
        return;
    const auto Nodes = File.Values<std::int32_t>("BFORCES");
    const auto Forces = File.Values<double>("BFORCES");
    if (Forces.size() != 2 * Nodes.size())
        File.Throw(TranslateText("Wrong size of XXX.BFORCESI and XXX.BFORCESR"));
    for (std::size_t Index = 0; Index < Nodes.size(); ++Index)
        R.Model.BoundaryForces[Nodes[Index]] = {Forces[2 * Index], Forces[2 * Index + 1], 0};
}

// --- 3D

// Of vectors whose components follow each other. Damaged ones don't count.
double LongestVector(std::span<const double> Values)
{
    double Result = 0;
    for (std::size_t Pos = 0; Pos + 3 <= Values.size(); Pos += 3)
        if (const TSvkPoint Vector{Values[Pos], Values[Pos + 1], Values[Pos + 2]}; Vector.IsFinite())
            Result = std::max(Result, Vector.GetLength());
    return Result;
}

void ReadLoads3D(const TStepReading& R, const TLoadBlocks3D& Blocks)
{
    TDataModel& Model = R.Model;
    const TKernelFile& StepFile = R.Files.XXX;
    // A preview has no step file; its phase file has the loads, and may replace their elements.
    const bool IsPreview = Model.CallType == catWaterPreview || Model.CallType == catPreview;
    const TKernelFile& File = IsPreview ? R.Files.LXX : StepFile;
    if (IsPreview)
        BuildLoads3D(File, Blocks, Model.StructureBuilder);

    TStructureKind& Kind = Model.Structures.Kind(Blocks.Type);
    const bool HasValues = ReadLoadValues3D(File, Blocks, Kind);
    if (!HasValues && Model.CallType != catGeneratedMesh)
        for (TStructure& Load : Kind.Items)
            Load.Enabled = false;

    const auto Applied = LoadVectors3D(StepFile, Blocks.AppliedName, Kind);
    const auto Dynamic = LoadVectors3D(StepFile, Blocks.DynamicName, Kind);
    Model.GenInfo.HasAppliedLoads |= !Applied.empty();
    Model.GenInfo.HasDynamicLoads |= !Dynamic.empty();
    if (!HasValues)
        return;
    for (std::size_t Record = 0; Record < Applied.size(); ++Record)
        Kind.Forces.SetVector(int(Record), ffAppliedLoad, Applied[Record]);
    if (Dynamic.empty())
        return;
    // They were multiplied by a signal, so one that passes zero has a rounding error.
    const double Largest = LongestVector(StepFile.Values<double>(Blocks.DynamicName));
    for (TStructure& Load : Kind.Items)
        for (int Record = Load.FirstForces; Record < Load.FirstForces + Load.NodeCount; ++Record) {
            Kind.Forces.SetVector(Record, ffDynamicLoad, Dynamic[Record]);
            Load.Enabled |= !IsNothingBeside(Largest, Dynamic[Record].GetLength());
        }
}

} // namespace

void ReadLoads(const TStepReading& R)
{
    if (!R.Is3D())
        ReadBoundaryForces(R);
    if (!R.Files.LXX.IsPresent())
        return;
    if (R.Is3D()) {
        for (const TLoadBlocks3D& Blocks : LoadBlocks3D)
            ReadLoads3D(R, Blocks);
    } else if (R.Model.CallType != catGeneratedMesh && R.Model.CallType != catMeshPointSelection) {
        ReadPointLoads2D(R);
        ReadLineLoads2D(R);
        ReadLineDisplacements2D(R);
    }
}

TMaximumLoads LargestDynamicLoads(std::span<const QString> StepFiles, const std::atomic<bool>& IsStopped)
{
    std::vector<std::array<double, std::size(LoadBlocks3D)>> OfSteps(StepFiles.size());
    ParallelFor(std::ssize(OfSteps), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Index = First; Index < End && !IsStopped; ++Index)
            try {
                if (PlaceOf(StepFiles[Index]) == TFilePlace::Online)
                    continue; // a scale isn't worth a download
                const TKernelFile File("XXX", StepFiles[Index]);
                std::ranges::transform(LoadBlocks3D, OfSteps[Index].begin(),
                                       [&](const TLoadBlocks3D& Blocks) {
                                           return LongestVector(File.Values<double>(Blocks.DynamicName));
                                       });
            } catch (const ESvkException&) {
                // The user is told when that step is opened.
            }
    });
    TMaximumLoads Maxima;
    for (const auto& OfStep : OfSteps)
        for (std::size_t Kind = 0; Kind < OfStep.size(); ++Kind) {
            double& Maximum = Maxima.*LoadBlocks3D[Kind].Maximum;
            Maximum = std::max(Maximum, OfStep[Kind]);
        }
    return Maxima;
}
