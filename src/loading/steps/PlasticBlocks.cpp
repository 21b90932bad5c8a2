/*
 * Reads the plastic state of stress points: their present codes, and flags for the states they
 * have been through. ReadPlasticPoints does the soil in parallel, then calls ReadInterfaceHistory,
 * and passes the codes that follow the soil's to ReadInterfaceCodes. Interfaces are matched to the
 * file by position alone, so the model must keep them in the order of the file.
 */
#include "core/tasks/Tasks.h"
#include "loading/steps/StepFiles.h"
#include "storage/quantities/PlasticPoints.h"

#include <algorithm>
#include <array>

// Plastic points of soil and interfaces, and their history.

namespace {

// What the stress points of interfaces have been through: slip and gaps, a flag each.
void ReadInterfaceHistory(const TStepReading& R)
{
    TStructureKind& Interfaces = R.Model.Structures.Kind(fsInterface);
    const int PerInterface = R.Model.GenInfo.NrSideNodes;
    if (Interfaces.Items.empty())
        return;
    R.Files.XXX.Check({{"IPLIHIS", btInteger, TBlockRule::MayBeEmpty, TBlockRule::Exactly,
                        2 * qint64(Interfaces.Items.size()) * PerInterface}});
    const auto History = R.Files.XXX.Values<std::int32_t>("IPLIHIS");
    if (History.empty())
        return;
    // Starts from zeros, so points that the file doesn't cover have no history. A step without
    // this block returns before this and leaves the array alone.
    Interfaces.StressPointPlasticHistory.assign(Interfaces.StressPointForces.RecordCount(), 0);
    const std::int32_t* Flags = History.data();
    for (const TStructure& Interface : Interfaces.Items) {
        for (int Point = 0; Point < std::min(Interface.NrStressPoints(), PerInterface); ++Point)
            Interfaces.StressPointPlasticHistory[Interface.FirstStressPoint + Point] = std::uint16_t(
                (Flags[2 * Point] != 0 ? PlasticHistoryBit(TPlasticState::Failure) : 0) |
                (Flags[2 * Point + 1] != 0 ? PlasticHistoryBit(TPlasticState::TensionCutOff) : 0));
        // The file has room for PerInterface points, whatever number the interface itself has.
        // With 5 of them the next interface starts 10 flags further on.
        Flags += 2 * PerInterface;
    }
}

// Codes: those behind the soil's. A 2D interface has as many as nodes, even if the mesh file doesn't place
// them.
void ReadInterfaceCodes(const TStepReading& R, std::span<const int> Codes)
{
    TStructureKind& Interfaces = R.Model.Structures.Kind(fsInterface);
    Interfaces.StressPointPlasticity.assign(Interfaces.StressPointForces.RecordCount(), 0);
    for (const TStructure& Interface : Interfaces.Items) {
        const int PerInterface = R.Is3D() ? Interface.NrStressPoints() : R.Model.GenInfo.NrSideNodes;
        // When the codes run out, the interfaces that are left keep the 0 from above; this isn't
        // an error.
        if (std::ssize(Codes) < PerInterface)
            break;
        for (int Point = 0; Point < std::min(Interface.NrStressPoints(), PerInterface); ++Point)
            if (const auto Code = ReadPlasticCode(Codes[Point]))
                Interfaces.StressPointPlasticity[Interface.FirstStressPoint + Point] = *Code;
        Codes = Codes.subspan(PerInterface);
    }
}

} // namespace

void ReadPlasticPoints(const TStepReading& R)
{
    const TKernelFile& File = R.Files.XXX;
    if (!File.IsPresent())
        return;
    TMesh& Mesh = R.Model.Mesh;
    const qint64 Count = Mesh.StressPointCount();
    if (!R.Is3D())
        File.Check({{"PLASGPS", btInteger}});
    File.Check({{"PLASGPS", btInteger, TBlockRule::MayBeEmpty, TBlockRule::AtLeast, Count},
                {"IPLHIST", btInteger, TBlockRule::MayBeEmpty, TBlockRule::Exactly, 4 * Count}});
    const qint64 CodeCount = File.Count<std::int32_t>("PLASGPS");
    const bool HasHistory = File.Count<std::int32_t>("IPLHIST") > 0; // a flag per kind of state
    using enum TPlasticState;
    constexpr std::array States{Failure, TensionCutOff, Cap, Hardening};
    // Piece by piece: the file has many times as many bytes as the mesh keeps.
    constexpr std::int64_t PieceSize = 1 << 14;
    ParallelFor(Count, [&](std::int64_t RangeFirst, std::int64_t RangeEnd) {
        // Each range has its own buffers, as ranges run side by side; the pieces within a range
        // reuse them.
        std::vector<std::int32_t> Codes, History;
        for (std::int64_t First = RangeFirst; First < RangeEnd; First += PieceSize) {
            const std::int64_t PointCount = std::min(PieceSize, RangeEnd - First);
            Codes.resize(CodeCount > 0 ? PointCount : 0);
            History.resize(HasHistory ? States.size() * PointCount : 0);
            File.ReadInto("PLASGPS", std::span(Codes), First);
            // With four flags per point, the piece that starts at point 16384 reads its history
            // from position 65536.
            File.ReadInto("IPLHIST", std::span(History), std::ssize(States) * First);
            for (std::int64_t Index = 0; Index < PointCount; ++Index) {
                const int Point = int(First + Index);
                if (!Codes.empty())
                    Mesh.SetPlasticity(Point, Codes[Index]);
                // Stored even when there is no history, so that a point doesn't keep the flags of
                // an earlier step.
                std::uint16_t Past = 0;
                for (std::size_t State = 0; State < States.size() && !History.empty(); ++State)
                    if (History[States.size() * Index + State] != 0)
                        Past |= PlasticHistoryBit(States[State]);
                Mesh.SetPlasticHistory(Point, Past);
            }
        }
    });
    ReadInterfaceHistory(R);
    if (CodeCount > 0 && (!R.Is3D() || HasInterfacePoints3D(R))) {
        // The first Count codes are the soil's. The subtraction relies on the check above, by
        // which a block with values has at least that many.
        std::vector<std::int32_t> Codes(CodeCount - Count);
        File.ReadInto("PLASGPS", std::span(Codes), Count);
        ReadInterfaceCodes(R, Codes);
    }
}
