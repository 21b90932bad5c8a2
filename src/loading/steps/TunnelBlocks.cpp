#include "loading/mesh/MeshBlocks.h"
#include "loading/steps/StepFiles.h"

// What only some plates have: the contraction of a tunnel lining, and the moments in springs at hinges.

namespace {

void ReadHingeSprings(const TStepReading& R)
{
    const auto Moments = R.Files.XXX.Values<double>("ROTSPRM");
    for (TStructure& Hinge : R.Model.Structures.Items(fsHingePoint))
        for (TRotationSpring& Spring : Hinge.Get<THingeFacts>().RotationSprings)
            Spring.BendingMoment =
                Spring.Index >= 0 && Spring.Index < std::ssize(Moments) ? Moments[Spring.Index] : 0;
}

// The realised contraction of every tunnel, then the total one of every tunnel.
void ReadContraction2D(const TStepReading& R)
{
    const auto Values = R.Files.XXX.Values<double>("CONTRAC");
    if (Values.empty())
        return;
    const qint64 TunnelCount = std::ssize(Values) / 2;
    for (TStructure& Plate : R.Model.Structures.Items(fsPlate2D)) {
        TTunnelFacts& Tunnel = Plate.Get<TTunnelFacts>();
        if (Tunnel.TunnelID > TunnelCount)
            R.Files.XXX.ThrowWrongSize("XXX.CONTRACR");
        if (Tunnel.TunnelID > 0) {
            Tunnel.RealizedContraction = Values[Tunnel.TunnelID - 1];
            Tunnel.TotalContraction = Values[TunnelCount + Tunnel.TunnelID - 1];
        }
    }
}

// Per plate of a lining: its number, the tunnel's radius, and the contraction at each of its nodes.
void ReadContraction3D(const TStepReading& R)
{
    const auto Block = CutterOf<double>(R.Files.LXX, "TUNCONT");
    TStructureKind& Plates = R.Model.Structures.Kind(fsPlate);
    for (qint64 Pos = 0; Pos < std::ssize(Block.Values());) {
        const int Number = ToInteger(Block.Value(Pos));
        if (Number < 1 || Number > std::ssize(Plates.Items))
            R.Files.LXX.Throw("TUNCONTR.PlateNr does not exist");
        const TStructure& Plate = Plates.Items[Number - 1];
        const auto Record = Block.Cut(Pos + 1, 1 + Plate.NodeCount);
        for (int Local = 0; Local < Plate.NodeCount; ++Local) {
            Plates.Forces.Set(Plate.FirstForces + Local, ffTunnelRadius, Record[0]);
            Plates.Forces.Set(Plate.FirstForces + Local, ffTunnelContraction, Record[1 + Local]);
        }
        Pos += 1 + std::ssize(Record);
    }
}

} // namespace

void ReadTunnelsAndHinges(const TStepReading& R)
{
    if (R.Is3D())
        return ReadContraction3D(R);
    ReadHingeSprings(R);
    ReadContraction2D(R);
}
