/*
 * Reads general figures from the kernel's control file and input files into the data model. The 2D
 * and 3D readers let ReadCounts check the counts and put them into a copy of GenInfo, which goes
 * back to the model only after the size checks, so a file refused by these leaves it unchanged.
 * The structure arrays follow once the counts are stored. The control file is treated more
 * leniently: values it lacks get defaults or stay as they were.
 */
#include "loading/mesh/MeshBlocks.h"
#include "loading/projects/ProjectFiles.h"
#include "model/DataModel.h"

#include <algorithm>

namespace {

// The first values when there are at least Count, else nothing.
template <typename T> std::span<const T> AtLeast(const TKernelFile& File, const char* Name, std::size_t Count)
{
    // With 3 values where 4 are needed the result is empty, so a single test for empty covers
    // every index below Count.
    const auto Values = File.Values<T>(Name);
    return Values.size() >= Count ? Values : std::span<const T>();
}

template <typename T> std::vector<T> ToVector(std::span<const T> Values)
{
    return {Values.begin(), Values.end()};
}

bool IsElement(int NodesPerElement, int NrStressPoints, bool Is3D)
{
    // An exception from Find just means no here; the caller then refuses the file with an error
    // that names the block.
    try {
        const TElementTraits& Type = TElementTraits::Find(NodesPerElement, Is3D);
        return Type.Is3D() == Is3D && Type.NrStressPoints == NrStressPoints;
    } catch (const EMesh&) {
        return false;
    }
}

// What both input files say, with two counts in places of their own. A file whose counts can't be true is
// refused before any of it is taken over: every later array is measured by them.
void ReadCounts(const TKernelFile& File, const QString& Code, bool HasElements3D, int NumIntElPos,
                int NTot2DPos, TGenInfo& Info)
{
    File.Check({{"COUNTER", btInteger, TBlockRule::Needed, TBlockRule::Exactly, 7},
                {"GENERAL", btInteger, TBlockRule::Needed, TBlockRule::Exactly, 4},
                {"GENERAL", btDouble, TBlockRule::Needed, TBlockRule::Exactly, 2}});
    // Indexing relies on the check above for exactly 7 values, so both positions must stay below
    // 7. The callers pass 2 or 4 for one and 3 for the other.
    const auto Counter = File.Values<std::int32_t>("COUNTER");
    const auto General = File.Values<std::int32_t>("GENERAL");
    if (std::min({Counter[0], Counter[1], Counter[NumIntElPos], Counter[NTot2DPos]}) < 0)
        File.ThrowWrongSize(Code + ".COUNTERI");
    if (!IsElement(General[0], General[3], HasElements3D))
        File.ThrowWrongSize(Code + ".GENERALI");
    const double WaterWeight = File.Values<double>("GENERAL")[1];
    if (!std::isfinite(WaterWeight))
        File.ThrowWrongSize(Code + ".GENERALR");

    Info.NumSeg = 1;
    Info.NrSoilElements = Counter[0];
    Info.NrNodes = Counter[1];
    Info.NumIntEl = Counter[NumIntElPos];
    Info.NTot2D = Counter[NTot2DPos];
    Info.NrNodesPerElement = General[0];
    Info.NrStressPointsPerElement = General[3];
    // The file tells plane strain (3) from axisymmetric (4), but Is3D was set in the model
    // beforehand and is not read here.
    Info.AnalysisType = General[1] == 3   ? Info.Is3D ? atPlaneStrain3D : atPlaneStrain
                        : General[1] == 4 ? Info.Is3D ? atAxisymmetric3D : atAxisymmetric
                                          : atUndefined;
    Info.WWater = WaterWeight;
}

} // namespace

void ReadControlFile(const QString& FileName, TDataModel& Model, int& StepCount)
{
    const TKernelFile File("S", FileName);
    TCalcInfo& Info = Model.CalcInfo;
    const auto Steps = AtLeast<std::int32_t>(File, "CALSTEP", 4);
    // -1 tells the caller that the file has no step count, unlike a count of 0.
    StepCount = Steps.empty() ? -1 : Steps[3];

    const auto Control = AtLeast<std::int32_t>(File, "CALCTRL", 7);
    Info.MaxNIter = Control.empty() ? 1000 : Control[0];
    Info.ArcLengthControl = Control.empty() ? -1 : Control[1];
    Info.MinIter = Control.empty() ? -1 : Control[5];
    Info.MaxIter = Control.empty() ? -1 : Control[6];

    // The same block name is used for integers and for doubles; the type asked for picks the
    // block.
    const auto Tolerances = AtLeast<double>(File, "CALCTRL", 2);
    Info.TolError = Tolerances.empty() ? 0 : Tolerances[0];
    Info.RelaxationFactor = Tolerances.empty() ? 0 : Tolerances[1];

    // Without this block, the solver and the number of CPUs keep their earlier values.
    if (const auto Solvers = AtLeast<std::int32_t>(File, "SOLVERS", 2); !Solvers.empty()) {
        Info.SolverType = TSolverType(Solvers[0]);
        Info.MaximumCPUs = Solvers[1];
    }
}

void ReadInputFile2D(const QString& FileName, TDataModel& Model)
{
    const TKernelFile File = OpenNeeded("INP", FileName);
    TGenInfo Info = Model.GenInfo;
    ReadCounts(File, "INP", false, 2, 3, Info);
    // INTFACE is measured by NumIntEl, so this check can only come after ReadCounts.
    File.Check({{"GENVALU", btDouble, TBlockRule::Optional, TBlockRule::Exactly, 10},
                {"ADDITIO", btDouble, TBlockRule::Optional, TBlockRule::Exactly, 10},
                {"INTFACE", btDouble, TBlockRule::MayBeEmpty, TBlockRule::Exactly, Info.NumIntEl}});
    const auto Clusters = File.Values<std::int32_t>("INTERFA");
    // The first value says how many follow: a 5 needs at least 6 values. The sum is made in 64
    // bits, so that adding 1 to the largest count can't overflow.
    if (!Clusters.empty() && qint64(Clusters.size()) < qint64(Clusters[0]) + 1)
        File.ThrowWrongSize("INP.INTERFAI");

    // Elements of 3 nodes have 2 on a side, those of 6 have 3, and the remaining case, such as 15
    // nodes, has 5.
    Info.NrSideNodes = Info.NrNodesPerElement == 3 ? 2 : Info.NrNodesPerElement == 6 ? 3 : 5;
    Info.NrSideStressPoints = Info.NrNodesPerElement == 15 ? 8 : 4;
    Info.GravityAngle = File.Values<double>("GENERAL")[0];
    if (const auto Gravity = File.Values<double>("GRAVITY"); !Gravity.empty())
        Info.Gravity = Gravity[0];
    if (const auto Acceleration = AtLeast<double>(File, "ACCEL__", 2); !Acceleration.empty()) {
        Info.AccelerationX = Acceleration[0];
        Info.AccelerationY = Acceleration[1];
    }
    if (const auto Additional = File.Values<double>("ADDITIO"); !Additional.empty())
        Info.Declination = Additional[0];
    Model.GenInfo = Info;

    TStructureArrays& Arrays = Model.StructureBuilder.Arrays;
    Arrays.InterfaceClusters = ToVector(Clusters);
    Arrays.InterfaceVThickness = ToVector(File.Values<double>("INTFACE"));
    Arrays.FixedAnchorData = ToVector(File.Values<double>("FIXEDAN"));
}

void ReadInputFile3D(const QString& FileName, TDataModel& Model)
{
    const TKernelFile File("ZIN", FileName);
    TGenInfo Info = Model.GenInfo;
    // In a 3D model the interface count is at position 4, otherwise at 2. The element type is
    // looked up as 3D in both cases.
    ReadCounts(File, "ZIN", true, Info.Is3D ? 4 : 2, 3, Info);
    const auto FSCounts = AtLeast<std::int32_t>(File, "FSCOUNT", 39);
    // The size of FSWORKP is the last of the 39 counts, so without these the workplanes are left
    // alone.
    const bool HasWorkplanes = !FSCounts.empty() && File.Has<double>("FSWORKP");
    if (HasWorkplanes)
        File.Check({{"FSWORKP", btDouble, TBlockRule::Needed, TBlockRule::Exactly, FSCounts[38]}});

    const auto Counts3D = AtLeast<std::int32_t>(File, "COUNT3D", 7);
    // ReadCounts has set NumSeg to 1 by now, so the divisor can't be zero.
    Info.NumClus2D = Counts3D.empty() ? 0 : Counts3D[6] / Info.NumSeg;
    const int SideNodes = File.Values<std::int32_t>("GENERAL")[1];
    Info.NrSideNodes = SideNodes > 0 ? SideNodes : 3;
    if (const auto Gravity = File.Values<double>("GRAVITY"); Gravity.size() == 1)
        Info.Gravity = Gravity[0];
    if (const auto Direction = File.Values<std::int32_t>("GRAVTDI"); Direction.size() == 1)
        Info.IsYUP = IsYUpForGravityDirection(Direction[0]);
    Model.GenInfo = Info;

    if (HasWorkplanes)
        Model.Workplanes = TWorkplanes(ToVector(File.Values<double>("FSWORKP")));
    Model.StructureBuilder.Arrays.InterfaceVThickness = ToVector(File.Values<double>("FSINTFA"));
}

void SetDefaultInput3D(TDataModel& Model)
{
    TGenInfo& Info = Model.GenInfo;
    Info.NumSeg = 1;
    Info.AnalysisType = atPlaneStrain3D;
    constexpr double WaterWeight = 1e4; // N/m3
    // The stored number depends on the units of the project: in kN/m3, 1e4 N/m3 becomes 10.
    Info.WWater = Info.StorageUnits.ToProject(unVolumetricWeight, WaterWeight);
    Info.NrSoilElements = 0; // as many as the mesh file has
    Info.NrNodes = 0;
    Info.NumIntEl = 0;
    Info.NrNodesPerElement = 10;
    Info.NrStressPointsPerElement = 4;
    Info.NrSideNodes = 3;
    Model.Workplanes = {};
}
