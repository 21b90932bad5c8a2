/*
 * One program in three roles. Started by hand, main hands out numbers to child processes, which
 * are this program again with "sample" or "case" as first argument. A sample process writes a
 * sound project; a case process copies it, harms the copy, uses it and checks what became of the
 * files. The processes share only a folder whose subfolders are named after sample and case, and
 * report through a log file and their exit code. The random numbers of a case are seeded with its
 * number, so adding, dropping or moving a draw changes existing cases.
 */
#include "app/AppViewFactory.h"
#include "app/Application.h"
#include "core/program/Toggles.h"
#include "entities/selection/SelectionManager.h"
#include "fuzz/FastFolder.h"
#include "fuzz/damage/LostPart.h"
#include "fuzz/damage/UsedProject.h"
#include "fuzz/damage/UsedWindows.h"
#include "model/CalculatedResults.h"
#include "model/phases/PhaseData3DVarmon.h"
#include "platform/SettingsStore.h"
#include "project/PackedProject.h"
#include "render/gl/OffscreenContext.h"
#include "samples/OlderProjects.h"
#include "samples/SampleModel.h"
#include "storage/project/XmlListFile.h"
#include "tests/support/FolderHashes.h"

#include <QElapsedTimer>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <algorithm>
#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <list>
#include <thread>

// Damages one file of a sample project, opens it, and works with it as an engineer does. The file may be the
// kernel's, the user's (views, annotations, curve points, charts, selections, formulas, settings), or the
// project may be packed. In every fifth case one block or file is lost, and all results that are still shown
// are compared with those of the sound project. Each case runs in a process of its own and must end quickly,
// in little memory, and without changing or losing what was there. Its output line tells what the user was
// told; wrong numbers that are opened QUIETly deserve a look. From the root of the sources:
//
//   cmake --preset sanitize && cmake --build --preset sanitize --target damaged-projects
//   scripts/display build/sanitize/bin/damaged-projects 1 1000 3       (cases 1 to 1000 in three processes)
//
// A number always is the same case. Fifty numbers share a sample.

extern "C" const char* __asan_default_options()
{
    // The sanitizer's runtime calls this function at its start. Limits are in megabytes. Leaks are
    // not looked for: the application made by StartProgram is never deleted, and processes end
    // without cleaning up.
    return "max_allocation_size_mb=700:hard_rss_limit_mb=3000:detect_leaks=0:handle_abort=1";
}

namespace {

// Flushed each time, because processes end through _Exit or a crash, and neither writes out what
// is still buffered.
void Log(const QString& Text)
{
    std::fputs(Text.toUtf8().constData(), stdout);
    std::fflush(stdout);
}

// --- The sound projects

struct TSample
{
    TSampleOptions Options;
    // Null for samples in the present format; otherwise says which older project to write.
    const TOlderSampleInfo* Older = nullptr;
};

// The order of this list decides which numbers use which sample, so an entry put anywhere changes
// what existing numbers mean. SoundFolder also counts on references into this one list.
const std::vector<TSample>& Samples()
{
    static const std::vector<TSample> All = [] {
        std::vector<TSample> List{{{skFooting, 0, 6}}, {{skSlope, 0, 3}}, {{skBlock, 0, 4}}};
        for (const TSampleKindInfo& Info : SampleKinds)
            List.push_back({{Info.Kind}});
        for (const TOlderSampleInfo& Info : OlderSamples)
            List.push_back({{Info.Drawing}, &Info});
        return List;
    }();
    return All;
}

// "project" holds the project file and its data folder, "settings" the user's settings.
struct TFolder
{
    QString Path;
    QString Settings() const { return Path + "/settings"; }
    QString Project() const { return Path + "/project"; }
    // Looks on the disk at each call, and expects the project to have been written already.
    QString DataFolder() const
    {
        return Project() + '/' + QDir(Project()).entryList(QDir::Dirs | QDir::NoDotAndDotDot).first();
    }
    QString ProjectFile() const { return Project() + '/' + QDir(Project()).entryList(QDir::Files).first(); }
};

// Settings, windows and documents as in the program, for the life of the process.
void StartProgram(const TFolder& Folder)
{
    // Comes before the application is made, so that settings are read from and written to the
    // folder of this case.
    qputenv("XDG_CONFIG_HOME", QFile::encodeName(Folder.Settings()));
    // Qt takes this attribute and the default format into account only if they are set before the
    // application exists.
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QSurfaceFormat::setDefaultFormat(SvkSurfaceFormat());
    // Static, because the application keeps referring to the count and the arguments as long as it
    // lives.
    static int ArgumentCount = 1;
    static char* Arguments[] = {const_cast<char*>("damaged-projects"), nullptr};
    new TSvkApplication(ArgumentCount, Arguments);
    // Has to follow the application's constructor, which on Unix takes over the locale of the
    // environment.
    std::setlocale(LC_NUMERIC, "C");
    for (const TViewKindRow& Row : ViewKinds())
        if (Row.DocumentClass)
            TVisualizationDataManager::Register(Row.Kind, *Row.DocumentClass);
    OverrideToggle("FORMULA_EDITOR", true);
}

// A sample with one of each thing that the user can store.
void WriteSound(const TFolder& Folder, const TSample& Sample)
{
    StartProgram(Folder);
    if (Sample.Older) // without the file that would be read in place of the project file
        QFile::remove(TProjectDir(WriteOlderSampleProject(Folder.Project(), *Sample.Older)).OPI());
    else
        WriteSampleProject(Folder.Project(), Sample.Options);

    // Not seeded with a case number, because the sample is shared by many cases.
    TRandom Random;
    for (const QString& Text : UseWindows(Folder.ProjectFile(), Random))
        Log("sound project: " + Text + '\n');
    TOutputProjectManager Project(Folder.ProjectFile(), catMeshPointSelection);
    // Nothing here or in RunProcess catches what is thrown, so a failure ends the process with an
    // error, and main then gives up.
    if (!Project.InitializeProject(0))
        throw std::runtime_error(Project.Problems().toStdString());
    Project.SelectionManager().AddNode(7);
    Project.SelectionManager().AddStressPoint(5);
    // The second formula uses the result of the first, so damage to one can also reach a formula
    // that depends on it.
    TCalculatedResults({{{{ctUx}, {ctUy}}, "Ratio", "L", "A/B"},
                        {{{ctCalcParameter, TResultParameter("Ratio")}}, "Twice", "L", "2*A"}})
        .SaveToFile(TCalculatedResults::GetGlobalFilename(), Project.DataModel().StateParameters);
    // Without this file the cases that damage the user's work would have lost their main subject.
    if (!QFile::exists(Project.ProjectDir().SVS()))
        throw std::runtime_error("The user's work is not there.");
}

// --- Damage

// The names of all blocks that the loaders look for in a file, taken from their sources.
QStringList BlockNames(const QString& FileName)
{
    const QString Extension = FileName.section('.', -1);
    // MSH has to be asked for first, since the test for materials further down takes any extension
    // that starts with M.
    const QStringList Sources = Extension == "MSH" ? QStringList{"MeshFile2D.cpp", "MeshBlocks.h"}
                                : Extension == "ZMS"
                                    ? QStringList{"MeshFile3D.cpp", "MeshBlocks.h", "LoadBlocks3D.h"}
                                : Extension == "INP" || Extension == "ZIN" ? QStringList{"InputFiles.cpp"}
                                : Extension.contains("MAT") || Extension.startsWith('M')
                                    ? QStringList{"MaterialFileReader.cpp"}
                                    : QStringList{"*Blocks.cpp", "LoadBlocks3D.h", "StepFiles.cpp"};
    QStringList Result;
    // The paths are relative, so names are found only when the program runs from the root of the
    // sources.
    for (const char* Folder : {"src/loading", "src/materials"})
        for (QDirIterator Found(Folder, Sources, QDir::Files, QDirIterator::Subdirectories);
             Found.hasNext();) {
            // Quoted names of exactly seven characters: six capitals, digits or underscores, then
            // one more of these or a blank.
            static const QRegularExpression Name("\"([A-Z0-9_]{6}[A-Z0-9_ ])\"");
            for (const auto& Match : Name.globalMatch(QString::fromUtf8(BytesOfFile(Found.next()))))
                Result += Match.captured(1);
        }
    Result.sort(); // so that a case repeats whatever the order of the folder
    return Result;
}

// The phase whose last step is damaged and opened.
struct TTarget
{
    int Phase, Step;
    int LastStep; // of the project
};

QString DamageKernelFile(const QDir& Folder, const TTarget& Target, TRandom& Random)
{
    // Mostly a file that will be read: there are many of other steps.
    const QString OfStep = QString::asprintf("*.%03d", Target.Step),
                  OfFlowStep = QString::asprintf("*.N%02d", Target.Step),
                  OfPhase = QString::asprintf("*.[LW]%02d", Target.Phase);
    // One of eight rows is drawn. Rows that stand here twice have two chances in eight, which
    // favours the mesh and the files of the step that is opened.
    const QStringList Filters[] = {
        {"*.MSH", "*.ZMS"},   {"*.MSH", "*.ZMS"},   {"*.INP", "*.ZIN"}, {"*.MAT", "*.udsmoutput"},
        {OfStep, OfFlowStep}, {OfStep, OfFlowStep}, {OfPhase},          {"*"}};
    const auto AnyFile = [&] {
        // Sorted by name, so that the same random number picks the same file on each machine.
        const QStringList Files =
            Folder.entryList(Filters[Random() % std::size(Filters)], QDir::Files, QDir::Name);
        return Folder.filePath(Files[Random() % Files.size()]);
    };
    const QString FileName = AnyFile();
    const QString Name = QFileInfo(FileName).fileName() + ": ";
    // Of 40 values, 0 removes the file and 1 overwrites it with another. Text files then always
    // get damage to their text. For the rest, 2 to 5 change bytes anywhere and 6 to 39 damage
    // blocks by name.
    const int Kind = Random() % 40;
    if (Kind == 0)
        return Name + (QFile::remove(FileName) ? "missing" : "unharmed");
    if (Kind == 1) {
        // This may draw the same file again, which then stays as it was.
        const QString Other = AnyFile();
        WriteBytes(FileName, BytesOfFile(Other));
        return Name + "copied from " + QFileInfo(Other).fileName();
    }
    static const QRegularExpression TextFile(R"(\.(OPI|udsmoutput|E\d+|SVS|ANT|NSL|xml|HIS|SIS)$)");
    if (FileName.contains(TextFile))
        return Name + DamageFile(FileName, DamageText, Random);
    return Name + (Kind < 6 ? DamageFile(FileName, DamageBytes, Random)
                            : DamageBlockFile(FileName, BlockNames(FileName), Random));
}

// Where to look, for which files, and how to damage them, so that each format gets damage that
// suits it.
struct TUserFiles
{
    QString Root;
    const char* Pattern;
    QString (*Damage)(QByteArray& Bytes, TRandom& Random);
};

QString DamageUserFile(const TFolder& Folder, TRandom& Random)
{
    const QString Data = Folder.DataFolder(), Settings = Folder.Settings();
    // The pattern *.SVS stands here twice and so has two chances in eleven.
    const TUserFiles Kinds[] = {
        {Data, "*.SVS", DamageXml},      {Data, "*.SVS", DamageXml},    {Data, "*.ANT", DamageXml},
        {Data, "*.NSL", DamageXml},      {Data, "*.xml", DamageXml},    {Data, "*.E[0-9]*", DamageJson},
        {Data, "*.HIS", DamageText},     {Data, "*.SIS", DamageText},   {Data, "*.OPI", DamageText},
        {Settings, "*.ini", DamageText}, {Settings, "*.xml", DamageXml}};
    QStringList Files;
    TUserFiles Kind;
    // Not each sample has a file of each kind, so rows are drawn until one matches, at most 100
    // times.
    for (int Attempt = 0; Attempt < 100 && Files.isEmpty(); ++Attempt) {
        Kind = Kinds[Random() % std::size(Kinds)];
        for (QDirIterator Found(Kind.Root, {Kind.Pattern}, QDir::Files, QDirIterator::Subdirectories);
             Found.hasNext();)
            Files += Found.next();
    }
    // The iterator promises no order; without sorting, a number would not always be the same case.
    Files.sort();
    const QString FileName = Files[Random() % Files.size()];
    return QFileInfo(FileName).fileName() + ": " + DamageFile(FileName, Kind.Damage, Random);
}

// --- What must not happen to the user's files

// Items of an intact list, which may not disappear; nothing for a damaged one, of which a copy must remain.
std::optional<std::vector<QByteArray>> ItemsOf(const QByteArray& Bytes)
{
    // The bytes are written to a folder of their own, so that loading cannot touch the files under
    // test.
    const QTemporaryDir Folder;
    const QString FileName = Folder.filePath("list");
    WriteBytes(FileName, Bytes);
    // Finds the name of the first element. The line "<?xml ...?>" is passed over because a
    // question mark is no word character, so "<?xml ...?><Views>" gives "Views".
    static const QRegularExpression Root(R"(<(\w+))");
    std::vector<QByteArray> Items;
    const bool IsIntact =
        TXmlListFile(Root.match(QString::fromUtf8(Bytes)).captured(1))
            .Load({.Home = FileName}, [&](const QByteArray& Item) -> std::optional<QByteArray> {
                Items.push_back(Item);
                return {};
            });
    return IsIntact ? std::optional(Items) : std::nullopt;
}

// Says what was changed or lost; empty when all is well.
QString FindLoss(const std::map<QString, QByteArray>& Before, const std::map<QString, QByteArray>& After)
{
    // Goes through the files as they were before use and asks ever milder questions: is it
    // unchanged, is there a copy, may it change at all, are its items still there. The first file
    // that fails them all is reported.
    static const QRegularExpression UserFile(R"(\.(SVS|ANT|NSL|GXL\.xml|HIS|SIS)$)"),
        Settings(R"(^settings/.*\.(ini|xml)$)", QRegularExpression::CaseInsensitiveOption);
    // An entry of a packed project, see WriteDamagedZip.
    const auto HasEscaped = [](const auto& File) {
        return File.first.endsWith("escaped") && !File.first.startsWith("packed/");
    };
    if (std::ranges::any_of(After, HasEscaped) || QFile::exists("/tmp/escaped"))
        return "unpacked outside the folder";
    for (const auto& [Name, Old] : Before) {
        const auto New = After.find(Name);
        if (New != After.end() && New->second == Old)
            continue;
        // A copy counts if its name starts with the old name and its bytes are the same:
        // "a.SVS.old" keeps "a.SVS".
        const bool IsKept = std::ranges::any_of(
            After, [&](const auto& File) { return File.first.startsWith(Name) && File.second == Old; });
        if (IsKept)
            continue;
        // Files that are neither the user's work nor settings may not be changed or removed at
        // all.
        if (!Name.contains(UserFile) && !Name.contains(Settings))
            return Name + " changed";
        if (Name.contains(Settings) || Name.endsWith("HIS") || Name.endsWith("SIS"))
            continue; // they are rewritten whole
        // A list that was already damaged should have been found as a copy above, so reaching this
        // point without one is a loss. For an intact list, each old item must occur byte for byte
        // in the new file; an empty list only needs the file to exist.
        const auto Items = ItemsOf(Old);
        if (!Items || New == After.end() ||
            !std::ranges::all_of(*Items, [&](const QByteArray& Item) { return New->second.contains(Item); }))
            return Name + " lost";
    }
    return {};
}

// Names are relative to the folder, which is what lets FindLoss recognise "settings/" and
// "packed/" at their start. The log of the case lies beside the folder and is not included.
std::map<QString, QByteArray> ContentsOf(const TFolder& Folder)
{
    std::map<QString, QByteArray> Files;
    for (QDirIterator Found(Folder.Path, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
         Found.hasNext();) {
        const QString Name = Found.next();
        Files[QDir(Folder.Path).relativeFilePath(Name)] = BytesOfFile(Name);
    }
    return Files;
}

// --- Use

// Everything that the user is told.
class TMessages
{
public:
    void Add(const QString& Text)
    {
        // The same text is kept once, however often it is reported.
        if (!Text.isEmpty() && !FTexts.contains(Text))
            FTexts += Text;
    }
    // On one line and at most 600 characters, to keep the output at a line per case.
    QString Text() const { return FTexts.join(" | ").simplified().left(600); }
    bool IsEmpty() const { return FTexts.isEmpty(); }

private:
    QStringList FTexts;
};

void OpenAndUse(const QString& ProjectFile, const TTarget& Target, TRandom& Random, TMessages& Messages)
{
    // Five of six cases open calculation results; the sixth draws one of eight other ways to open
    // a project.
    const TCallType CallType =
        Random() % 6 ? catCalculationResults
                     : OneOf(Random, {catGeneratedMesh, catMeshPointSelection, catWaterPreview, catPreview,
                                      catCurveResults, catGenerateLines, catCalculationResultsPhase,
                                      catPreviewIntermediateResults});
    // Decides what InitializeProject is given below: a step for these two call types, a phase for
    // the others.
    const bool HasSteps = CallType == catCalculationResults || CallType == catCurveResults;
    // Runs one piece of work and turns an ESvkException into a message, so that the work after it
    // still takes place. Other exceptions are not caught here.
    const TAttempt Try = [&](const char* What, const std::function<void()>& Work) {
        // With this variable set, the name of each piece of work is logged before it starts, so
        // the last name before a crash tells where it happened.
        static const bool IsTraced = qEnvironmentVariableIsSet("DAMAGED_TRACE");
        if (IsTraced)
            Log(QString("\n  %1 ").arg(What));
        try {
            Work();
        } catch (const ESvkException& Error) {
            Messages.Add(QString("THROWN by %1: ").arg(What) + Error.Message());
        }
    };
    Try("opening", [&] {
        TOutputProjectManager Project(ProjectFile, CallType);
        // Added before the project is initialized, so that problems met while loading are
        // collected too.
        const TEventLink Problems = Project.OnProblem.AddHandler(
            [&](const TProjectProblem& Problem) { Messages.Add(Problem.Caption + ": " + Problem.Text); });
        // Two times in three the step whose files may be damaged, otherwise step 1.
        if (!Project.InitializeProject(HasSteps ? OneOf(Random, {Target.Step, Target.Step, 1})
                                                : Target.Phase)) {
            // To refuse a damaged project is a proper end of a case, not a failure.
            Messages.Add("REFUSED: " + Project.Problems());
            return;
        }
        UseProject(Project, HasSteps ? std::vector{Target.LastStep, Target.Step} : std::vector<int>(), Random,
                   Try);
        // A Try of its own within the outer one: if this fails, the user's work below is still
        // attempted.
        Try("phases", [&] {
            if (HasSteps)
                Project.PhaseResults();
            if (const auto* Phase =
                    dynamic_cast<const TPhaseData3DVarmon*>(Project.PhaseList().GetPhase(Target.Phase)))
                Phase->GetTimeSteps();
        });
        if (CallType == catMeshPointSelection)
            Project.SelectionManager().AddNode(int(Random() % 100));
        else if (Project.HasStep() && Random() % 2)
            Try("user's work", [&] { AddUserWork(Project, Random); });
    });
}

// Works on a copy, because other cases use the same sound project, perhaps at this moment. The
// copy must be there before StartProgram, which points the settings into it.
void RunCase(const TFolder& Sound, const TFolder& Folder, const TSample& Sample, std::uint64_t Number)
{
    TRandom Random(Number);
    std::filesystem::copy(QFileInfo(Sound.Path).filesystemFilePath(),
                          QFileInfo(Folder.Path).filesystemFilePath(),
                          std::filesystem::copy_options::recursive);
    StartProgram(Folder);
    const TSampleModel Drawn(Sample.Options.Kind);
    // Never phase 0: with 4 phases the remainder is 0 to 2, and the phase 1 to 3.
    const int Phase = 1 + Random() % (Drawn.Phases.size() - 1);
    const TTarget Target{Phase, Drawn.Phases[Phase].LastStep, Drawn.LastStep()};
    QString ProjectFile = Folder.ProjectFile();
    constexpr int CasesPerLostPart = 5;
    // Numbers such as 5, 10 and 15 take this path and return before the other kinds of damage.
    if (Number % CasesPerLostPart == 0) {
        QString Told;
        const QString What = LosePart(Folder.DataFolder(), Target.Phase, Target.Step, Random);
        const QString Wrong = FindWrongResult(Sound.ProjectFile(), ProjectFile, Target.Step, Told);
        Log(QString("%1: %2; ").arg(Number).arg(What) +
            (Told.isEmpty() ? "QUIET" : "TOLD " + Told.simplified().left(600)));
        if (!Wrong.isEmpty()) {
            Log(" WRONG " + Wrong);
            // The exit code is what main counts as a failure; the log says why.
            std::_Exit(1);
        }
        return;
    }
    // Of 16 values, 0 packs the project, 1 to 6 damage a user's file, and 7 to 15 a file of the
    // kernel or, for half of these in an older sample, the project file itself. Windows are used
    // in every second packed case on average and in one of twelve others.
    const int Kind = Random() % 16;
    const bool IsPacked = Kind == 0, HasWindows = Random() % (IsPacked ? 2 : 12) == 0;

    QString What;
    if (IsPacked) {
        const QString Zip = Folder.Path + "/packed/Dam.SVKZIP";
        QDir().mkpath(Folder.Path + "/packed");
        What = WriteDamagedZip(Folder.Project(), Zip, Random);
        ProjectFile = Zip;
    } else if (Kind < 7) {
        What = DamageUserFile(Folder, Random);
    } else if (Sample.Older && Random() % 2) {
        What = QFileInfo(ProjectFile).fileName() + ": " +
               (Random() % 3 ? DamageCompoundFile(ProjectFile, Random)
                             : DamageFile(ProjectFile, DamageBytes, Random));
    } else {
        What = DamageKernelFile(Folder.DataFolder(), Target, Random);
    }
    // Logged before the project is opened, so that the damage is known even if the process
    // crashes.
    Log(QString("%1: %2%3; ").arg(Number).arg(HasWindows ? "windows, " : "", What));

    // Taken after the damage, so that FindLoss sees only what the program itself did to the files.
    const auto Before = ContentsOf(Folder);
    TMessages Messages;
    if (HasWindows) {
        for (const QString& Text : UseWindows(ProjectFile, Random))
            Messages.Add(Text);
    } else {
        try {
            if (IsPacked) {
                const TPackedProject Packed(ProjectFile);
                ProjectFile = Packed.Unpack() ? Packed.ProjectFileName() : QString();
            }
            OpenAndUse(ProjectFile, Target, Random, Messages);
        } catch (const EPackedProject& Error) {
            Messages.Add(Error.Message());
        }
    }
    Log((Messages.IsEmpty() ? "QUIET" : "TOLD ") + Messages.Text());
    // Compared even when the project was refused, since a refusal must not cost files either.
    if (const QString Loss = FindLoss(Before, ContentsOf(Folder)); !Loss.isEmpty()) {
        Log(" DAMAGE " + Loss);
        std::_Exit(1);
    }
}

// --- Processes

// Ends this one if it takes too long.
void LimitTime()
{
    // Runs beside the work and ends the whole process, whatever the main thread is doing. Two
    // limits apply: 120 seconds of processor time, or 1200 rounds of one second, about 20 minutes,
    // for a process that waits without computing.
    std::thread([] {
        constexpr int MaxSeconds = 120; // of the processor: the machine may be busy
        for (int Second = 0; Second < 10 * MaxSeconds && std::clock() < MaxSeconds * CLOCKS_PER_SEC; ++Second)
            std::this_thread::sleep_for(std::chrono::seconds(1));
        Log(" TOO LONG");
        std::_Exit(1);
    }).detach();
}

// Numbers 0 to 49 use the first sample, 50 to 99 the second. Number 120 gives 120 / 50 = 2, the
// third; after the last sample the list starts again.
const TSample& SampleOf(std::uint64_t Number)
{
    constexpr int CasesPerSample = 50;
    return Samples()[Number / CasesPerSample % Samples().size()];
}

TFolder SoundFolder(const QDir& Folder, const TSample& Sample)
{
    // The distance from the start of the list is the sample's index, so Sample must be an element
    // of Samples() and not a copy.
    return {Folder.filePath(QString("sound%1").arg(&Sample - Samples().data()))};
}

TFolder CaseFolder(const QDir& Folder, std::uint64_t Number)
{
    return {Folder.filePath(QString("case%1").arg(Number))};
}

// The whole work of a process: the sample of that case, or the case.
int RunProcess(const QString& Part, const QDir& Folder, std::uint64_t Number)
{
    // Started first, so that the limit also covers the writing of a sample.
    LimitTime();
    const TSample& Sample = SampleOf(Number);
    OverrideToggle("OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS", Sample.Older != nullptr);
    const TFolder Sound = SoundFolder(Folder, Sample);
    if (Part == "sample")
        WriteSound(Sound, Sample);
    else
        RunCase(Sound, CaseFolder(Folder, Number), Sample, Number);
    std::fflush(stdout);
    // Ends without destructors, so the application and its windows are not taken down. The
    // function therefore does not return, and the output is flushed just before.
    std::_Exit(0);
}

// Starts this same program with the given part as soon as it is constructed. Errors go to the same
// log as the output, so reports of the sanitizer stand behind the line of their case.
struct TProcess : QProcess
{
    TProcess(const QString& Part, const QDir& Folder, std::uint64_t Number)
        : CasePath(CaseFolder(Folder, Number).Path), LogFile(CasePath + ".log")
    {
        setProcessChannelMode(MergedChannels);
        setStandardOutputFile(LogFile);
        start(QCoreApplication::applicationFilePath(), {Part, Folder.path(), QString::number(Number)});
        Time.start();
    }

    // The order of declaration counts: LogFile is made from CasePath, which must be initialized
    // before it.
    const QString CasePath, LogFile;
    QElapsedTimer Time;
};

// Waits for one of them and returns whether it has succeeded.
bool EndOne(std::list<TProcess>& Processes)
{
    // Goes round the processes and gives each 10 ms, so that whichever ends first is found soon.
    // The list must not be empty.
    auto Ended = Processes.begin();
    while (Ended->state() != QProcess::NotRunning && !Ended->waitForFinished(10))
        if (++Ended == Processes.end())
            Ended = Processes.begin();
    // Both are needed, since a crashed process has no meaningful exit code.
    const bool IsDone = Ended->exitStatus() == QProcess::NormalExit && Ended->exitCode() == 0;
    Log(QString("%1 (%2 s)%3\n")
            .arg(QString::fromUtf8(BytesOfFile(Ended->LogFile)))
            .arg(Ended->Time.elapsed() / 1000)
            .arg(IsDone ? "" : " FAILED"));
    // Only the folder of the case is removed. The sound project lies in another one and stays for
    // later cases.
    QDir(Ended->CasePath).removeRecursively();
    Processes.erase(Ended);
    return IsDone;
}

} // namespace

int main(int ArgumentCount, char** Arguments)
{
    if (ArgumentCount < 3) {
        std::fputs("damaged-projects FIRST COUNT [PROCESSES]\n", stderr);
        return 2;
    }
    const auto Number = [&](int Index) { return std::strtoull(Arguments[Index], nullptr, 10); };
    // A child process takes this way and makes its own application in StartProgram, so it must
    // branch off before one is made here.
    if (const QString First = Arguments[1]; First == "sample" || First == "case")
        return RunProcess(First, QString::fromLocal8Bit(Arguments[2]), Number(3));

    const QCoreApplication Application(ArgumentCount, Arguments);
    const std::uint64_t First = Number(1), Count = Number(2),
                        MaxProcesses = ArgumentCount > 3 ? Number(3) : 1;
    const QTemporaryDir Folder(FastFolder("damaged"));
    // Child processes inherit these, so their temporary files also end up in the folder that is
    // removed at the end.
    for (const char* Name : {"XDG_RUNTIME_DIR", "TMPDIR", "TEMP", "TMP"})
        qputenv(Name, Folder.path().toLocal8Bit());
    std::list<TProcess> Processes;
    int FailureCount = 0;
    for (std::uint64_t Case = First; Case < First + Count; ++Case) {
        // Writes a sample when the first case that needs it comes up. The folder's existence marks
        // it as done.
        if (!QDir(SoundFolder(Folder.path(), SampleOf(Case)).Path).exists()) {
            // Running cases are awaited first, so that the EndOne after the start can only mean
            // the sample. The sample also uses the log file of its case and must have ended before
            // that case starts.
            while (!Processes.empty())
                FailureCount += !EndOne(Processes);
            Processes.emplace_back("sample", Folder.path(), Case);
            if (!EndOne(Processes))
                return 1; // the sound sample cannot be used
        }
        Processes.emplace_back("case", Folder.path(), Case);
        // With a limit of 3, the third start waits until one has ended. A limit of 0 behaves like
        // 1.
        if (Processes.size() >= MaxProcesses)
            FailureCount += !EndOne(Processes);
    }
    while (!Processes.empty())
        FailureCount += !EndOne(Processes);
    // Failed cases do not stop the run; they only make the exit code 1.
    return FailureCount > 0;
}
