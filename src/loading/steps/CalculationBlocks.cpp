/*
 * Fills TCalcInfo, and a few fields of TGenInfo, from the header and the small named blocks of a
 * step's files. Most readers check the size of a block first and then copy values by fixed
 * position; an empty or missing optional block mostly leaves its fields as they were. Several
 * readers write the same fields, so their order counts: ReadCalculationType assigns UpdatedMesh
 * outright, while ReadCalculationMode2D can only switch it on and has to come later.
 */
#include "core/text/Translate.h"
#include "loading/steps/StepFiles.h"

#include <algorithm>
#include <cmath>

// What the kernel noted about a calculation step.

namespace {

struct TMultiplier
{
    // Index from 0 in MULTIPN, whose 26 values make 25 the highest. Positions 10, 22 and 23 are
    // not read.
    int Position;
    double TCalcInfo::*Target;
    // In 3D such a field keeps the value it had.
    bool IsOnly2D = false;
};
constexpr TMultiplier Multipliers[] = {
    {0, &TCalcInfo::MDisplX},       {1, &TCalcInfo::MLoadA},     {2, &TCalcInfo::MLoadB},
    {3, &TCalcInfo::MTime},         {4, &TCalcInfo::MWeight},    {5, &TCalcInfo::MDynTime},
    {6, &TCalcInfo::MStage},        {7, &TCalcInfo::MSf},        {8, &TCalcInfo::MAccel},
    {9, &TCalcInfo::MDisplY, true}, {11, &TCalcInfo::PPMax},     {12, &TCalcInfo::SMDisplX},
    {13, &TCalcInfo::SMLoadA},      {14, &TCalcInfo::SMLoadB},   {15, &TCalcInfo::SMTime},
    {16, &TCalcInfo::SMWeight},     {17, &TCalcInfo::SMDynTime}, {18, &TCalcInfo::SMArea},
    {19, &TCalcInfo::SMSf},         {20, &TCalcInfo::SMAccel},   {21, &TCalcInfo::SMDisplY, true},
    {24, &TCalcInfo::SMStage},      {25, &TCalcInfo::MArea},
};

// Of the keywords in the header the last one here counts.
struct TKeyword
{
    const char* Word;
    TCalculationType CalculationType;
};
// The order is a ranking, since the search doesn't stop at a match: a header with both PLAS and
// CONS gives calConsolidation.
constexpr TKeyword Keywords[] = {{"PLAS", calPlastic},       {"UPDA", calUpdatedMesh}, {"ELAS", calElastic},
                                 {"CONS", calConsolidation}, {"VISK", calViscous},     {"MENU", calInitial},
                                 {"GWAT", calGroundwater},   {"DYNA", calDynamic}};

void ReadIterations(const TKernelFile& File, TCalcInfo& Info)
{
    constexpr int ColumnCount = std::tuple_size_v<decltype(TIterInfo::Data)>;
    // The size has to be a multiple of ColumnCount. A remainder would carry Pos / Count past the
    // last column, and fewer values than one record would make Count 0 and the modulo below
    // invalid.
    File.Check({{"ITERINF", btDouble, TBlockRule::Optional, TBlockRule::Multiple, ColumnCount}});
    const auto Values = File.Values<double>("ITERINF"); // column after column
    const std::size_t Count = Values.size() / ColumnCount;
    Info.IterInfo.assign(Count, {});
    // With 4 iterations, value 9 goes to iteration 9 % 4 = 1, column 9 / 4 = 2.
    for (std::size_t Pos = 0; Pos < Values.size(); ++Pos)
        Info.IterInfo[Pos % Count].Data[Pos / Count] = Values[Pos];
    // The error reached is the first column of the last iteration.
    if (Count > 0)
        Info.GlobalError = Info.IterInfo.back().Data[0];
}

void ReadStepForces(const TKernelFile& File, bool Is3D, TCalcInfo& Info)
{
    const TBlockRule Rule =
        Is3D ? TBlockRule{"FORCES_", btDouble, TBlockRule::MayBeEmpty, TBlockRule::AtLeast, 3}
             : TBlockRule{"FORCEXY", btDouble, TBlockRule::MayBeEmpty, TBlockRule::Exactly, 2, "XXX.FORCER"};
    File.Check({Rule});
    if (const auto Values = File.Values<double>(Rule.Name); !Values.empty()) {
        Info.ForceX = Values[0];
        Info.ForceY = Values[1];
        Info.ForceZ = Is3D ? Values[2] : 0;
    }
}

// The limits of pore pressures.
void ReadCutoffs(const TKernelFile& File, TCalcInfo& Info)
{
    const auto Read = [&](const char* Name, bool& IsUsed, double& Value) {
        const auto Values = File.Values<double>(Name);
        // A block of any other size than one switches the limit off and leaves the old value in
        // place.
        IsUsed = Values.size() == 1;
        if (IsUsed)
            Value = Values[0];
    };
    Read("PPTCOPC", Info.UseTensionCutoff, Info.TensionCutoffValue);
    Read("CAVCUTO", Info.UseCavitationCutoff, Info.CavitationCutoffValue);
}

} // namespace

void ReadCalculationType(const TKernelFile& StepFile, TCalcInfo& Info)
{
    if (!StepFile.IsPresent())
        return;
    // Stays when the header has none of the keywords.
    Info.CalculationType = calInitial;
    for (const auto& [Word, CalculationType] : Keywords)
        if (StepFile.Header().contains(Word))
            Info.CalculationType = CalculationType;
    Info.UpdatedMesh = Info.CalculationType == calUpdatedMesh;
}

void ReadCalculationNotes(const TKernelFile& StepFile, bool Is3D, int Step, TCalcInfo& Info)
{
    if (StepFile.IsPresent())
        ReadIterations(StepFile, Info);
    ReadReachedValues(StepFile, Is3D, Step, Info);
}

void ReadReachedValues(const TKernelFile& StepFile, bool Is3D, int Step, TCalcInfo& Info)
{
    if (!StepFile.IsPresent())
        return;
    // Only 2D steps after step 0 must have the multipliers; elsewhere the block may be absent, but
    // if present it still needs all 26 values.
    const bool IsNeeded = !Is3D && Step != 0;
    StepFile.Check(
        {{"MULTIPN", btDouble, IsNeeded ? TBlockRule::Needed : TBlockRule::Optional, TBlockRule::Exactly, 26},
         {"CALINFO", btDouble, TBlockRule::Optional, TBlockRule::AtLeast, 3}});
    if (const auto Values = StepFile.Values<double>("MULTIPN"); !Values.empty())
        for (const TMultiplier& Multiplier : Multipliers)
            if (!Is3D || !Multiplier.IsOnly2D)
                Info.*Multiplier.Target = Values[Multiplier.Position];
    if (const auto Values = StepFile.Values<double>("CALINFO"); !Values.empty()) {
        Info.ExtraPol = Values[0];
        Info.FacPre = Values[1];
        Info.RelStiff = Values[2];
    }
    ReadStepForces(StepFile, Is3D, Info);
}

void ReadFlowNotes(const TKernelFile& StepFile, TCalcInfo& Info)
{
    const auto Counts = StepFile.Values<std::int32_t>("ITERCAL");
    // Without the block a step counts as one iteration.
    Info.NrIterations = Counts.empty() ? 1 : Counts[0];
    if (const auto Values = StepFile.Values<double>("ITERCAL"); Values.size() > 2) {
        Info.BeginTime = Values[0];
        Info.EndTime = Values[1];
        Info.ReachedAcc = Values[2];
        // The tables of steps and phases take the time from the multipliers, which these files lack.
        Info.MTime = Info.EndTime - Info.BeginTime;
        // The end itself, not the duration: a step from 2 to 5 gets MTime 3 and SMTime 5.
        Info.SMTime = Info.EndTime;
    }
}

void ReadFlowTime(const QString& FileName, int Step, TCalcInfo& Info)
{
    const TKernelFile File("KG", FileName);
    if (Step < 0 || !File.IsPresent())
        return;
    File.Check({{"STEPSD_", btDouble}});
    constexpr qint64 PerStep = 10, TimePos = 8;
    // The division counts whole records only. With 40 values, step 3 reads value 38, while step 4
    // has no record and leaves TotalWaterTime alone.
    if (File.Count<double>("STEPSD_") / PerStep > Step)
        File.ReadInto("STEPSD_", std::span(&Info.TotalWaterTime, 1), PerStep * Step + TimePos);
}

void ReadKernelInfo(const TStepReading& Reading)
{
    TCalcInfo& Info = Reading.Model.CalcInfo;
    if (Reading.Files.IsFlow)
        Reading.Model.GenInfo.IsOld2D = Reading.Model.GenInfo.IsSorvflow = true;
    const TKernelFile& StepFile = Reading.Files.XXX;
    const QByteArray Header = StepFile.HeaderLine();
    // The version follows the first space from index Start - 1 on. Without a space indexOf gives
    // -1, so the whole remainder is kept.
    if (const int Start = Reading.Is3D() ? 23 : 39; Header.size() > Start) {
        const QByteArray Version = Header.mid(Start - 1);
        Info.KernelVersion = QString::fromLatin1(Version.mid(Version.indexOf(' ') + 1)).trimmed();
    }
    if (!Reading.Is3D() && StepFile.IsPresent() && Header.size() > 8)
        Reading.Model.GenInfo.IsOld2D = VersionInHeader(Header) < 9.09;
    // The presence of the block is the answer; its value isn't looked at.
    Info.Is64Bits = StepFile.Has<std::int32_t>("64BVERS");

    const auto Approach = Reading.Files.LXX.Values<std::int32_t>("DSGAPPR");
    const QStringList ApproachName = Reading.Files.LXX.Texts("DSGAPPR");
    // Number and name count only as a pair, one of each.
    Info.HasDesignApproachInfo = Approach.size() == 1 && ApproachName.size() == 1;
    if (Info.HasDesignApproachInfo) {
        Info.DesignApproachIndex = Approach[0];
        Info.DesignApproachName = ApproachName[0];
    }
}

void ReadCalculationMode(const TStepReading& Reading)
{
    ReadCutoffs(Reading.Files.XXX, Reading.Model.CalcInfo); // the mode gives them defaults
    if (!Reading.Is3D())
        ReadCalculationMode2D(Reading.Files.XXX, Reading.Model.CalcInfo);
}

void ReadCalculationMode2D(const TKernelFile& StepFile, TCalcInfo& Info)
{
    StepFile.Check({{"CALTYPE", btInteger, TBlockRule::Optional, TBlockRule::AtLeast, 9}});
    const auto Values = StepFile.Values<std::int32_t>("CALTYPE");
    if (Values.empty())
        return;
    // A number outside the enumeration is ignored, so the mode stays as it was.
    if (Values[8] >= cmClassic && Values[8] <= cmFlow)
        Info.SetCalcMode2D(TCalculationMode(Values[8]));
    // Any other value keeps what the header said about the updated mesh.
    if (Values[1] == 1)
        Info.UpdatedMesh = true;
}
