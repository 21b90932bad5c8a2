#include "core/text/TextCodecs.h"
#include "loading/projects/older/ProjectLoaderSS.h"
#include "loading/projects/older/RecordReader.h"
#include "model/phases/PhaseData3DVarmon.h"

namespace {

TDataTable ReadDataTable(TRecordReader& Reader)
{
    TDataTable Table(Reader.ReadCount(2 * sizeof(double)));
    for (TDataRow& Row : Table)
        Reader.ReadInto(Row.Col1, Row.Col2);
    return Table;
}

// A storage with one stream per value.
struct TValueStorage
{
    const TCompoundFile& File;
    QString Path;

    TValueStorage operator/(const QString& Name) const { return {File, Path + '/' + Name}; }

    // The value stays as it is if the stream is missing.
    template <typename T> void Read(const char* Name, T& Value) const
    {
        const auto Bytes = File.ReadStream(Path + '/' + Name);
        if (!Bytes)
            return;
        TRecordReader Reader(*Bytes);
        if constexpr (std::is_same_v<T, TDataTable>)
            Value = ReadDataTable(Reader);
        else if constexpr (std::is_enum_v<T>)
            Value = T(Reader.Read<std::uint8_t>()); // the low byte of an integer
        else
            Value = Reader.Read<T>();
    }
};

void ReadPhaseDuration(const TValueStorage& Phase, TPhaseBC& Conditions)
{
    Phase.Read("Duration", Conditions.Duration);
    Phase.Read("FlowActive", Conditions.FlowActive);
    Conditions.DurationUnit.clear();
    if (const auto Unit = Phase.File.ReadNewestStream(Phase.Path + "/DurationUnit")) {
        TRecordReader Reader(Unit->Bytes);
        Conditions.DurationUnit =
            Unit->IsWide ? Reader.ReadWideText() : DecodeCodePage(Reader.ReadBytes(Reader.ReadCount(1)));
    }
}

void ReadSysPhaseBC(const TValueStorage& Storage, TSysPhaseBC& Sys)
{
    Storage.Read("BCType", Sys.BCType);

    const TValueStorage RefTin = Storage / "RefTin";
    RefTin.Read("Constant", Sys.RefTin.Constant);
    RefTin.Read("Tin", Sys.RefTin.TIn);
    RefTin.Read("TimeProfile", Sys.RefTin.TimeProfile);

    const TValueStorage Energy = Storage / "Energy";
    Energy.Read("InitialTin", Sys.Energy.InitialTin);
    Energy.Read("Tmin", Sys.Energy.TMin);
    Energy.Read("Tmax", Sys.Energy.TMax);
    Energy.Read("TimeStep", Sys.Energy.TimeStep);
    Energy.Read("TimeProfile", Sys.Energy.TimeProfile);
}

void ReadEnvPhaseBC(const TValueStorage& Storage, TEnvPhaseBC& Env)
{
    Storage.Read("BCType", Env.BCType);
    (Storage / "VerticalProfile").Read("VerticalProfile", Env.VerticalProfile);

    const TValueStorage TopAndBottom = Storage / "TopAndBottom";
    TopAndBottom.Read("TopType", Env.TopAndBottom.TopType);
    TopAndBottom.Read("Constant", Env.TopAndBottom.Constant);
    TopAndBottom.Read("TempTop", Env.TopAndBottom.TempTop);
    TopAndBottom.Read("TempBottom", Env.TopAndBottom.TempBottom);
    TopAndBottom.Read("TimeProfile", Env.TopAndBottom.TimeProfile);
}

} // namespace

std::unique_ptr<TPhaseData> TProjectLoader3DV::ReadPhase(const TBatch& Batch, int Index) const
{
    const TValueStorage BatchStorage{*FFile, "BATCH"}, Storage = BatchStorage / PhaseName(Index);
    const auto Stream = FFile->ReadNewestStream(Storage.Path + "/Params");
    if (!Stream)
        return nullptr;
    auto Phase = std::make_unique<TPhaseData3DVarmon>();
    CompletePhase(*Phase, (Stream->IsWide ? ReadWidePhaseRecord3D : ReadClassicPhaseRecord)(Stream->Bytes),
                  Batch);
    // These files count their types from 1; TPhaseData::CalculationTypeName has them from 104.
    constexpr std::int64_t TypeOffset = 103;
    for (std::int32_t* Type : {&Phase->Parameters.CalcType, &Phase->Parameters.LoadInput})
        *Type = std::int32_t(*Type + TypeOffset);

    // System and environment are the same for all phases. What a phase lacks it takes from the one before.
    if (Index == 0) {
        ReadSysPhaseBC(BatchStorage / "SysPhaseBC", Phase->TempBC.Sys);
        ReadEnvPhaseBC(BatchStorage / "EnvPhaseBC", Phase->TempBC.Env);
    } else {
        const TPhaseData& Before = Batch.EarlierPhases[Batch.EarlierPhases.Count() - 1];
        Phase->TempBC = static_cast<const TPhaseData3DVarmon&>(Before).TempBC;
    }
    ReadPhaseDuration(Storage, Phase->TempBC);
    return Phase;
}
