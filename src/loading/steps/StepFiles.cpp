/*
 * Opens the kernel files that belong to one step, and reads the calculation info of single steps
 * for a list of phase times. The step file comes first, because the numbers stored in it decide
 * which other files are opened; names are built from those numbers, fetched if progress is being
 * tracked, and only then opened. Reading times takes a shorter path through the step file alone
 * and gives nothing where opening a step would throw.
 */
#include "loading/steps/StepFiles.h"

#include "core/text/Translate.h"
#include "platform/DriveCheck.h"
#include "platform/OnlineFiles.h"
#include "platform/ProjectFs.h"
#include "storage/project/ProjectDir.h"

#include <optional>

// The number is expected after seven characters. From "SORVIK 7.2.1" the loop takes "7.2.1", of
// which 7.2 is returned.
double VersionInHeader(const QByteArray& Header)
{
    const QByteArray Text = Header.mid(7);
    qsizetype Length = 0;
    while (Length < Text.size() && (QChar::isDigit(uint(Text[Length])) || Text[Length] == '.'))
        ++Length;
    // Major and minor number only: "9.10.1" is 9.1.
    return QString::fromLatin1(Text.first(Length)).section('.', 0, 1).toDouble();
}

TKernelFile OpenStepFile(const QString& FileName, bool Is3D, int Step)
{
    TKernelFile File("XXX", FileName);
    const QByteArray Header = File.HeaderLine();
    // A header too short to hold a version passes, so that the caller can report a missing file in
    // its own words. One that is long enough but has no number counts as version 0 and is refused.
    if (!Is3D && Step != 0 && Header.size() >= 8 && VersionInHeader(Header) < 8)
        File.Throw(TranslateText("Unable to load projects older than version 8"));
    return File;
}

namespace {
// A file that is still on a server isn't worth the wait.
std::optional<TCalcInfo> ReadTimes(const TProjectDir& Files, bool Is3D, int Step)
{
    const QString FileName = Files.StepFile(Step);
    // The drive is asked first, so that the file isn't looked up on one that doesn't respond.
    if (!IsDriveResponding(Files.HomeProjectDir()) || PlaceOf(FileName) == TFilePlace::Online)
        return {};
    TCalcInfo Notes;
    try {
        if (Files.ProjectType() == ptSorvik2DFlow)
            ReadFlowNotes(TKernelFile("NXX", FileName), Notes);
        else
            ReadReachedValues(OpenStepFile(FileName, Is3D, Step), Is3D, Step, Notes);
    } catch (const ESvkException&) { // loading the step reports it
        return {};
    }
    return Notes;
}
} // namespace

std::shared_ptr<TPhaseTimes> TimesOfSteps(const TProjectDir& Files, const TGenInfo& Info)
{
    return std::make_shared<TPhaseTimes>(
        Files, Info, [&Files, &Info](int Step) { return ReadTimes(Files, Info.Is3D, Step); });
}

namespace {
// Each file may be kept under another number than the phase's own.
void ReadFileNumbers(const TKernelFile& XXX, bool Is3D, TLoadedStep& Numbers)
{
    // Leaves Number as it was if the block is missing or empty, so the wanted numbers serve as
    // defaults.
    const auto Read = [&](const char* Name, int& Number) {
        const auto Values = XXX.Values<std::int32_t>(Name);
        if (!Values.empty())
            Number = Values[0];
        return !Values.empty();
    };
    // The order matters: the water file follows LXXFILE unless SITGWNS then overrides it. With
    // LXXFILE 10 and neither SITGWNS nor NXXFILE, a 2D step gets 10 for all three numbers.
    if (Read("LXXFILE", Numbers.LFile))
        Numbers.WFile = Numbers.LFile;
    else if (!Is3D)
        XXX.Throw(TranslateFormat("Unable to find %s", "XXX.LXXFILEI"));
    Read("SITGWNS", Numbers.WFile);
    if (!Is3D && !Read("NXXFILE", Numbers.NStep))
        Numbers.NStep = Numbers.LFile;
}
} // namespace

TStepFiles::TStepFiles(const TProjectDir& ProjectDir, const TDataModel& Model, const TLoadedStep& Wanted,
                       TLoadSteps* Steps)
    : Numbers(Wanted), IsFlow(ProjectDir.ProjectType() == ptSorvik2DFlow)
{
    // The files of a running calculation are copied when they are asked for.
    const bool IsOneLook = ProjectDir.OperationMode() != omSyncToTemp;
    // Optional, so that it can be ended and begun anew around the fetch below.
    std::optional<ProjectFs::TOneLook> Look(IsOneLook);
    const bool Is3D = Model.GenInfo.Is3D;
    const TCallType CallType = Model.CallType;
    const bool HasStep = CallType == catCalculationResults || CallType == catCurveResults ||
                         CallType == catPreviewIntermediateResults;
    const bool IsMesh3D = Is3D && (CallType == catGeneratedMesh || CallType == catMeshPointSelection);

    if (HasStep) {
        if (Wanted.Step < 0)
            throw EKernelFile(TranslateFormat("Could not read step %d", Wanted.Step));
        const QString FileName = ProjectDir.StepFile(Wanted.Step);
        if (IsFlow) {
            Numbers.NStep = Wanted.Step;
            NXX = TKernelFile("NXX", FileName);
        } else {
            XXX = OpenStepFile(FileName, Is3D, Wanted.Step);
        }
        if (!StepFile().IsPresent())
            throw EKernelFile(TranslateText("The output step could not be found, please recalculate.") +
                              "\r\n(" + TranslateFormat("Could not read %s", FileName) + ')');
        // Must come before the names are built, as it may change the numbers they are made from.
        if (!IsFlow)
            ReadFileNumbers(XXX, Is3D, Numbers);
        else if (const auto Number = NXX.Values<std::int32_t>("WCONFIL"); !Number.empty())
            Numbers.WFile = Number[0];
    }
    // A name stays empty where that kind of file doesn't apply.
    const QString NameOfN = HasStep && !IsFlow && !Is3D ? ProjectDir.NXX(Numbers.NStep) : QString();
    const QString NameOfL = IsMesh3D ? ProjectDir.H00() : IsFlow ? QString() : ProjectDir.LXX(Numbers.LFile);
    const QString NameOfW = IsMesh3D ? QString() : ProjectDir.WXX(Numbers.WFile);
    if (Steps) { // which handles events
        Look.reset();
        Steps->Fetch({NameOfN, NameOfL, NameOfW});
        Look.emplace(IsOneLook);
    }
    // In a flow project NXX is already open as the step file and must be kept.
    if (!IsFlow)
        NXX = TKernelFile("NXX", NameOfN);
    LXX = TKernelFile("LXX", NameOfL);
    WXX = TKernelFile("WXX", NameOfW);
}
