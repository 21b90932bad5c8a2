#pragma once

#include "core/math/Tolerances.h"
#include "core/text/Translate.h"
#include "loading/KernelFile.h"
#include "loading/LoadProgress.h"
#include "model/mesh/Cluster.h"

#include <cmath>
#include <limits>
#include <span>

class TDataModel;
struct TNodeFixities;

// What the readers of mesh, phase and step files share.

// Whether the value is finite and in the range of an int.
inline bool FitsInteger(double Value)
{
    return std::abs(Value) <= std::numeric_limits<int>::max();
}

// Converts an integer that a file stores as a double. Returns 0, which is no valid number, if it does not
// fit.
inline int ToInteger(double Value)
{
    return FitsInteger(Value) ? int(std::lround(Value)) : 0;
}

// A prescribed displacement of zero means that the node is fixed.
inline bool IsFixed(double Displacement)
{
    return std::abs(Displacement) < PointTolerance;
}

// Bounds-checked slices of a block, for offsets that come from files. A slice that is out of range throws
// EKernelFile.
template <typename T> class TCutter
{
public:
    TCutter(const TKernelFile& File, const QString& Label, std::span<const T> Values)
        : FFile(File), FLabel(Label), FValues(Values)
    {
    }

    std::span<const T> Values() const { return FValues; }
    std::span<const T> Cut(qint64 Pos, qint64 Count) const
    {
        if (Count == 0)
            return {};
        if (Pos < 0 || Count < 0 || Count > qint64(FValues.size()) - Pos)
            FFile.ThrowWrongSize(FLabel);
        return FValues.subspan(Pos, Count);
    }
    T Value(qint64 Pos) const { return Cut(Pos, 1)[0]; }

private:
    const TKernelFile& FFile;
    QString FLabel;
    std::span<const T> FValues;
};

// A whole block, under its usual label.
template <typename T> TCutter<T> CutterOf(const TKernelFile& File, const char* Name)
{
    return TCutter<T>(File, File.LabelOf(Name, TKernelFile::TypeOf<T>), File.Values<T>(Name));
}

// Lines of nodes in two blocks: a record per line, which starts with its node count, and the node numbers of
// all lines in a row.
struct TNodeLineBlocks
{
    const char* RecordsName;
    const char* NodesName;
    int RecordWidth = 1;
};
inline constexpr TNodeLineBlocks DrainLineBlocks{"BCDRAII", "BCDRAIC"}, WellLineBlocks{"BCWELLI", "BCWELLC"};
struct TNodeLine
{
    int ChainNo; // position of its record, from 1
    std::span<const int> Record;
    std::span<const int> Nodes;
};
// The lines that have nodes; none unless both blocks have values. Throws EKernelFile when nodes are missing.
std::vector<TNodeLine> ReadNodeLines(const TKernelFile& File, const TNodeLineBlocks& Blocks);

// From the prescribed X, Y and Z of every node of a 3D mesh. X and Y count only where the other one of the
// two is fixed or free.
TNodeFixities FixitiesOfAllNodes(std::span<const double> Displacements);

TKernelFile OpenNeeded(const QString& Code, const QString& FileName);

// Runs the readers in order, reporting progress. Longest is the one that takes nearly all the time.
template <typename TReading>
void ReadAll(std::span<void (*const)(const TReading&)> Reads, void (*Longest)(const TReading&),
             const TReading& Reading, TLoadSteps& Steps)
{
    for (const auto Read : Reads) {
        Steps.Next(Read == Longest ? 0.9 : 0.1 / double(Reads.size() - 1));
        Read(Reading);
    }
}

// Throws for non-finite or absurdly large coordinates: one such node would make the rest of the model
// invisible. Label names the block.
void CheckCoords(const TKernelFile& File, const QString& Label, std::span<const TSvkPoint> Coords);
// The cluster index of every element, for files that store the elements cluster by cluster. The size differs
// from ElementCount if the clusters' counts do not add up to it.
std::vector<std::int32_t> ClustersInOrder(const TClusterList& Clusters, qint64 ElementCount);
// Label names the block with the nodes.
void SetSoilElements(TDataModel& Model, const TKernelFile& File, const QString& Label,
                     std::span<const std::int32_t> NodeNumbers, std::vector<std::int32_t> ClusterIndices);
