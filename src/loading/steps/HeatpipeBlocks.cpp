#include "loading/mesh/MeshBlocks.h"
#include "loading/steps/StepFiles.h"

#include <algorithm>

// Heat pipes of 3D projects: their settings in the phase file, their temperatures and energies in the step
// file. The temperatures of the soil are a result group (ResultBlocks.cpp).

namespace {

// A switch that a block of doubles holds. ToInteger alone would turn NaN into a valid 0.
int SwitchOf(const TKernelFile& File, const char* Name, double Value)
{
    if (!FitsInteger(Value))
        File.ThrowWrongSize(File.LabelOf(Name, btDouble));
    return ToInteger(Value);
}

void ReadSettings(const TStepReading& R)
{
    const TKernelFile& File = R.Files.LXX;
    TVarmonData& Varmon = R.Model.VarmonData;
    if (const auto Table = File.Values<double>("BCENTAB"); !Table.empty()) {
        Varmon.HeatFlowTopType = Table[0];
        Varmon.FoundBlocks.Include(vmbBCENTABR);
    }

    // By chain number: the first value belongs to no heat pipe.
    const auto Switches = File.Values<std::int32_t>("HTPPHAS");
    for (TStructure& Heatpipe : R.Model.Structures.Items(fsHeatpipe))
        if (Heatpipe.ChainNo < std::ssize(Switches))
            Heatpipe.Enabled = Switches[Heatpipe.ChainNo] > 0;

    const auto Steps = File.Values<double>("STEPCFG");
    for (std::size_t Pos = 0; Pos + 5 <= Steps.size(); Pos += 5)
        Varmon.HPStepConfiguration.push_back({.StepDuration = Steps[Pos],
                                              .TopTemperature = Steps[Pos + 1],
                                              .TIn = Steps[Pos + 2],
                                              .HeatPumpActivity = Steps[Pos + 3],
                                              .UpdateTin = SwitchOf(File, "STEPCFG", Steps[Pos + 4]) != 0});

    if (const auto Boundary = File.Values<double>("TEMPBC_"); Boundary.size() >= 3) {
        Varmon.HeatFlowIsSteadyState = SwitchOf(File, "TEMPBC_", Boundary[0]) <= 0;
        Varmon.HeatFlowReadBCSYREFR = SwitchOf(File, "TEMPBC_", Boundary[1]) == 0;
        Varmon.HeatFlowReadBCENVERR = SwitchOf(File, "TEMPBC_", Boundary[2]) == 0;
    }
}

// Three temperatures per node entry. The last record of a heat pipe is also the first of the next one.
void ReadTemperatures(const TKernelFile& File, TVarmonData& Varmon)
{
    const auto Block = CutterOf<double>(File, "HTHPTMP");
    if (Block.Values().empty())
        return;
    qint64 First = 0;
    for (const TArrayOfInteger& Nodes : Varmon.MshHeatpipes) {
        const auto Values = Block.Cut(3 * First, 3 * std::ssize(Nodes));
        THeatpipeTemp& Along = Varmon.HPTemp.emplace_back();
        for (std::size_t Pos = 0; Pos < Values.size(); Pos += 3)
            Along.push_back({.RefIn = Values[Pos], .RefOut = Values[Pos + 1], .Grout = Values[Pos + 2]});
        First += std::max<qint64>(std::ssize(Nodes) - 1, 0);
    }
}

void ReadEnergies(const TKernelFile& File, const char* Name, double THeatpipeEnergy::*Target,
                  TVarmonData& Varmon)
{
    const auto Block = CutterOf<double>(File, Name);
    if (Block.Values().empty())
        return;
    Varmon.HPEnergy.resize(Varmon.MshHeatpipes.size());
    for (qint64 Heatpipe = 0; Heatpipe < std::ssize(Varmon.HPEnergy); ++Heatpipe)
        Varmon.HPEnergy[Heatpipe].*Target = Block.Value(Heatpipe);
}

double InHours(double Time, const QString& Unit)
{
    return Unit == "day" ? Time * 24 : Unit == "min" ? Time / 60 : Unit == "s" ? Time / 3600 : Time;
}

} // namespace

void ReadHeatpipes(const TStepReading& R)
{
    ReadSettings(R);
    const TKernelFile& File = R.Files.XXX;
    TVarmonData& Varmon = R.Model.VarmonData;
    ReadTemperatures(File, Varmon);
    ReadEnergies(File, "HTPHENG", &THeatpipeEnergy::Phase, Varmon);
    ReadEnergies(File, "HTSTENG", &THeatpipeEnergy::Step, Varmon);
    if (File.Count<double>("HTTEMPN") > 0)
        Varmon.FoundBlocks.Include(vmbHTTEMPNR);
    if (const auto Time = File.Values<double>("STEPTIM"); !Time.empty())
        Varmon.StepDuration = InHours(Time[0], R.Model.GenInfo.UnitT());
}
