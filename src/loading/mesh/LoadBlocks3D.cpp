/*
 * Builds 3D loads from a file's node block and then sets their force vectors from its value block,
 * whose size is checked against the force records, so the loads must exist first.
 */
#include "loading/mesh/LoadBlocks3D.h"

#include "core/text/Translate.h"

void BuildLoads3D(const TKernelFile& File, const TLoadBlocks3D& Blocks, TStructureBuilder& Builder)
{
    const auto Nodes = File.Values<std::int32_t>(Blocks.NodesName);
    if (Nodes.empty())
        return;
    (Builder.Arrays.*Blocks.Nodes).assign(Nodes.begin(), Nodes.end());
    (Builder.*Blocks.Build)();
}

std::vector<TSvkPoint> LoadVectors3D(const TKernelFile& File, const char* Name, const TStructureKind& Loads)
{
    const auto Values = File.Values<double>(Name);
    // Two loads with 6 records each need 36 values. An empty block passes and gives no vectors.
    if (!Values.empty() && std::ssize(Values) != 3 * qint64(Loads.Forces.RecordCount()))
        File.Throw(TranslateText("The number of loads differs from the number of expected loads."));
    std::vector<TSvkPoint> Result;
    for (std::size_t Pos = 0; Pos < Values.size(); Pos += 3)
        Result.push_back({Values[Pos], Values[Pos + 1], Values[Pos + 2]});
    return Result;
}

bool ReadLoadValues3D(const TKernelFile& File, const TLoadBlocks3D& Blocks, TStructureKind& Loads)
{
    const std::vector<TSvkPoint> Vectors = LoadVectors3D(File, Blocks.ValuesName, Loads);
    if (Vectors.empty())
        return false;
    for (TStructure& Load : Loads.Items) {
        Load.Enabled = false;
        // Record counts through the force records of the whole kind, so it also indexes Vectors,
        // which has one entry per record.
        for (int Record = Load.FirstForces; Record < Load.FirstForces + Load.NodeCount; ++Record) {
            const TSvkPoint& Force = Vectors[Record];
            Loads.Forces.SetVector(Record, ffExternalForce, Force);
            // A single non-zero force keeps the load enabled.
            Load.Enabled |= Force.GetLength() > 0;
        }
    }
    return true;
}
