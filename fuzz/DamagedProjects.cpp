#include "core/program/Toggles.h"
#include "loading/projects/ProjectManager.h"
#include "model/phases/PhaseData3DVarmon.h"
#include "platform/CompoundFileWriter.h"
#include "results/ResultQuery.h"
#include "samples/OlderProjects.h"
#include "samples/SampleModel.h"
#include "storage/blocks/BinaryFile.h"

#include <QCoreApplication>
#include <QDir>
#include <QDirIterator>
#include <QFile>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QtEndian>

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <limits>
#include <random>

// Opens sample projects with one damaged file and runs the queries that views run. Each case must end quickly
// and in little memory, with a project or a message; its output line says which. Wrong numbers that are
// opened QUIETly deserve a look. From the root of the sources:
//
//   cmake --build --preset sanitize --target damaged-projects
//   build/sanitize/bin/damaged-projects 1 1000       (cases 1 to 1000; a number repeats its case)

extern "C" const char* __asan_default_options()
{
    return "max_allocation_size_mb=700:detect_leaks=0";
}

namespace {

using TRandom = std::mt19937_64;

template <typename T> T OneOf(TRandom& Random, std::initializer_list<T> Choices)
{
    return Choices.begin()[Random() % Choices.size()];
}

std::int32_t Damaged(TRandom& Random, std::int32_t Value)
{
    using TLimits = std::numeric_limits<std::int32_t>;
    return OneOf<std::int64_t>(Random, {0, 1, -1, Value ^ (1 << Random() % 31), Value + 1LL, Value - 1LL,
                                        -std::int64_t(Value), 10000000, TLimits::max(), TLimits::min(),
                                        std::int64_t(Random() % 64)});
}

double Damaged(TRandom& Random, double Value)
{
    using TLimits = std::numeric_limits<double>;
    return OneOf(Random, {0., -Value, Value + 1, 3e9, 1e300, TLimits::quiet_NaN(), -TLimits::infinity()});
}

template <typename TBlock> QString DamageBlock(TBlock& Block, TRandom& Random)
{
    if (const int Kind = Random() % 12; Kind == 0) {
        Block.Delete(Block.Count() - 1);
        return "one value short";
    } else if (Kind == 1) {
        Block.Add(0);
        return "one value more";
    }
    // Counts mostly stand at the start.
    const qint64 Pos = Random() % (Random() % 2 ? std::min<qint64>(Block.Count(), 8) : Block.Count());
    const auto Old = Block.GetValue(Pos), New = Damaged(Random, Old);
    Block.SetValue(Pos, New);
    return QString("value %1: %2 -> %3").arg(Pos).arg(Old).arg(New);
}

QString DamageBlock(TBinaryFile& File, TRandom& Random)
{
    const TBlockType Type = Random() % 4 ? btInteger : btDouble;
    std::vector<TVirtualBlock*> Blocks;
    for (qint64 Index = 0; Index < File.Count(); ++Index)
        if (TVirtualBlock& Block = File.Get(Index); Block.Count() > 0 && Block.BlockType() == Type)
            Blocks.push_back(&Block);
    if (Blocks.empty())
        return "unharmed";
    TVirtualBlock& Block = *Blocks[Random() % Blocks.size()];
    const QString Name = Block.FullName() + ' ';
    if (Random() % 20 == 0) {
        File.Delete(Block.Name(), Type);
        return Name + "missing";
    }
    return Name + (Type == btInteger ? DamageBlock(static_cast<TIntegerBlock&>(Block), Random)
                                     : DamageBlock(static_cast<TDoubleBlock&>(Block), Random));
}

// The names of all blocks that the loaders look for in a file, taken from their sources.
QStringList BlockNames(const QString& FileName)
{
    const QString Source = FileName.endsWith(".MSH")                                ? "MeshFile2D"
                           : FileName.endsWith(".ZMS")                              ? "MeshFile3D"
                           : FileName.endsWith(".INP") || FileName.endsWith(".ZIN") ? "InputFiles"
                                                                                    : "*Blocks";
    QStringList Result;
    for (QDirIterator Sources("src/loading", {Source + ".cpp"}, QDir::Files, QDirIterator::Subdirectories);
         Sources.hasNext();) {
        QFile File(Sources.next());
        static const QRegularExpression Name("\"([A-Z0-9_]{6}[A-Z0-9_ ])\"");
        if (File.open(QIODevice::ReadOnly))
            for (const auto& Match : Name.globalMatch(QString::fromUtf8(File.readAll())))
                Result += Match.captured(1);
    }
    Result.sort(); // so that a case repeats whatever the order of the folder
    return Result;
}

// Samples have few of the blocks that there are. Others get a size that may fit, and plausible numbers.
QString AddBlock(TBinaryFile& File, const QStringList& Names, TRandom& Random)
{
    const QString Name = Names.value(Random() % std::max<qsizetype>(Names.size(), 1));
    if (Name.isEmpty() || File.Find<TIntegerBlock>(Name) || File.Find<TDoubleBlock>(Name))
        return {};
    qint64 Count = (1 + Random() % 10) * (1 + Random() % 10);
    if (const qint64 Other = File.Get(Random() % File.Count()).Count(); Random() % 2 && Other < 100000)
        Count = Other * OneOf(Random, {1, 1, 2, 3, 5, 6}) / OneOf(Random, {1, 1, 2, 3, 5});
    if (Random() % 3 == 0) {
        TDoubleBlock& Block = File.Add<TDoubleBlock>(Name);
        while (Block.Count() < Count)
            Block.Add(Random() % 50 ? double(Random() % 1000) / 10 - 20 : Damaged(Random, 1.));
    } else {
        TIntegerBlock& Block = File.Add<TIntegerBlock>(Name);
        const int Largest = OneOf(Random, {2, 4, 100}), PerElement = OneOf(Random, {2, 3, 4, 6, 8});
        const bool HasGroups = Random() % 4 == 0; // -2, then the nodes of two elements
        while (Block.Count() < Count)
            Block.Add(HasGroups && Block.Count() % (2 * PerElement + 1) == 0 ? -2
                      : Random() % 200 ? std::int32_t(Random() % Largest)
                                       : Damaged(Random, 5));
    }
    return QString(" %1 added with %2 values").arg(Name).arg(Count);
}

QString DamageBytes(const QString& FileName, TRandom& Random)
{
    QFile File(FileName);
    if (!File.open(QIODevice::ReadWrite) || File.size() == 0)
        return "unharmed";
    QByteArray Bytes = File.readAll();
    const qsizetype At = Random() % Bytes.size(),
                    Length = std::min<qsizetype>(Random() % 512, Bytes.size() - At);
    const int Kind = Random() % 4;
    if (Kind == 0)
        Bytes.truncate(At);
    else if (Kind == 1)
        Bytes.replace(At, Length, QByteArray(Length, 0));
    else if (Kind == 2)
        Bytes.remove(At, Length);
    else
        Bytes[At] = char(Bytes[At] ^ (1 << Random() % 8));
    File.resize(0);
    File.seek(0);
    File.write(Bytes);
    return QString(std::array{"cut off", "zeros", "bytes lost", "bit flipped"}[Kind]) + " at " +
           QString::number(At);
}

void ListStreams(const TCompoundFile& File, const QString& Storage, QStringList& Paths)
{
    for (const QString& Name : File.Elements(Storage))
        if (const QString Path = Storage + '/' + Name; File.HasStorage(Path))
            ListStreams(File, Path, Paths);
        else
            Paths += Path;
}

// The project file of an older kind: its container, or a record in it.
QString DamageCompoundFile(const QString& FileName, TRandom& Random)
{
    const QString Name = QFileInfo(FileName).fileName() + ": ";
    if (Random() % 3 == 0)
        return Name + DamageBytes(FileName, Random);
    QStringList Paths;
    ListStreams(TCompoundFile(FileName), {}, Paths);
    const QString Path = Paths[Random() % Paths.size()];
    QByteArray Bytes = *TCompoundFile(FileName).ReadStream(Path);
    const int Kind = Random() % 4;
    const qsizetype At = Random() % 2 ? 0 : Random() % Bytes.size();
    if (Kind == 0) {
        Bytes.truncate(At);
    } else if (Kind == 1) {
        std::generate(Bytes.begin() + At, Bytes.end(), [&] { return char(Random()); });
    } else {
        Bytes = Bytes.leftJustified(At + 8, '\0');
        if (Kind == 2)
            qToLittleEndian(Damaged(Random, 5), Bytes.data() + At);
        else
            qToLittleEndian(Damaged(Random, 1e-9), Bytes.data() + At);
    }
    WriteCompoundStream(FileName, Path, Bytes);
    return Name + QString("%1 %2 at %3")
                      .arg(Path, std::array{"cut off", "noise", "bad integer", "bad double"}[Kind])
                      .arg(At);
}

// The phase whose last step is damaged and opened.
struct TTarget
{
    int Phase, Step;
    int LastStep; // of the project
};

QString Damage(const QDir& Folder, const TTarget& Target, TRandom& Random)
{
    // Mostly a file that will be read: there are many of other steps.
    const QString OfStep = QString::asprintf("*.%03d", Target.Step),
                  OfFlowStep = QString::asprintf("*.N%02d", Target.Step),
                  OfPhase = QString::asprintf("*.[LW]%02d", Target.Phase);
    const QStringList Filters[] = {
        {"*.MSH", "*.ZMS"},   {"*.MSH", "*.ZMS"},   {"*.INP", "*.ZIN"}, {"*.MAT", "*.udsmoutput"},
        {OfStep, OfFlowStep}, {OfStep, OfFlowStep}, {OfPhase},          {"*"}};
    const auto AnyFile = [&] {
        const QStringList Files =
            Folder.entryList(Filters[Random() % std::size(Filters)], QDir::Files, QDir::Name);
        return Folder.filePath(Files[Random() % Files.size()]);
    };
    const QString FileName = AnyFile();
    const QString Name = QFileInfo(FileName).fileName() + ": ";
    const int Kind = Random() % 40;
    if (Kind == 0)
        return Name + (QFile::remove(FileName) ? "missing" : "unharmed");
    if (Kind == 1) {
        const QString Other = AnyFile();
        if (Other != FileName)
            std::filesystem::copy_file(Other.toStdString(), FileName.toStdString(),
                                       std::filesystem::copy_options::overwrite_existing);
        return Name + "copied from " + QFileInfo(Other).fileName();
    }
    static const QRegularExpression TextFile(R"(\.(OPI|udsmoutput|E\d+)$)");
    if (Kind < 6 || FileName.contains(TextFile))
        return Name + DamageBytes(FileName, Random);
    TBinaryFile File(FileName);
    QString What;
    if (Kind < 24)
        What = DamageBlock(File, Random);
    else
        for (int Left = 1 + Random() % 8; Left > 0; --Left)
            What += AddBlock(File, BlockNames(FileName), Random);
    File.Save();
    return Name + What;
}

void AskForResults(TProjectManager& Project, TRandom& Random)
{
    const TDataModel& Model = Project.DataModel();
    std::vector<TContourType> Quantities;
    for (int Number = Random() % 8; Number < ContourTypeCount; Number += Model.GenInfo.Is3D ? 16 : 4)
        try {
            const auto Quantity = TContourType(Number);
            ResultGroupsOfContourTypes({&Quantity, 1});
            Quantities.push_back(Quantity);
        } catch (const EDataLoader&) {
            // no view asks for it
        }
    Project.PrepareResultData(Quantities);
    std::vector<TResultEntity> Structures;
    for (int Type = 0; Type < StructureTypeCount; ++Type)
        for (const TStructure& Structure : Model.Structures.Items(TStructureType(Type)))
            for (int Local = 0; Local < Structure.NodeCount; ++Local)
                Structures.push_back(TResultEntity::StructureNode(Structure.GlobalID, Local));
    std::vector<double> AtNodes(std::size_t(Model.Mesh.ElementCount()) * Model.Mesh.ElementType().NrNodes),
        AtStructures(Structures.size());
    for (const TContourType Quantity : Quantities) {
        const TResultQuery Query(Project.ResultData(), Quantity);
        Query.ElementValues(nspNode, 0, AtNodes);
        Query.Values(Structures, AtStructures);
    }
    Project.PhreaticSurface();
}

void Open(const QString& ProjectFile, const TTarget& Target, TRandom& Random)
{
    const TCallType CallType =
        Random() % 3 ? catCalculationResults
                     : OneOf(Random, {catGeneratedMesh, catMeshPointSelection, catWaterPreview, catPreview,
                                      catCurveResults, catGenerateLines, catCalculationResultsPhase,
                                      catPreviewIntermediateResults});
    const bool HasSteps = CallType == catCalculationResults || CallType == catCurveResults;
    QStringList Problems;
    TProjectManager Project(ProjectFile, CallType);
    const bool IsOpen =
        Project.InitializeProject(HasSteps ? OneOf(Random, {Target.Step, Target.Step, 1}) : Target.Phase);
    Problems += Project.Problems();
    if (IsOpen) {
        AskForResults(Project, Random);
        Problems += Project.Problems();
        for (const int Next : {Target.LastStep, Target.Step}) {
            if (HasSteps && Project.SetStep(Next) != ceNone)
                Problems += QString("step %1: %2").arg(Next).arg(Project.Problems());
            AskForResults(Project, Random);
            Problems += Project.Problems();
        }
        Project.PhaseResults();
        if (const auto* Phase =
                dynamic_cast<const TPhaseData3DVarmon*>(Project.PhaseList().GetPhase(Target.Phase)))
            Phase->GetTimeSteps();
    }
    Problems.removeAll("");
    std::printf("; %s %s: %s", IdentifierOf(CallType).toUtf8().constData(),
                !IsOpen              ? "REFUSED"
                : Problems.isEmpty() ? "QUIET"
                                     : "TOLD",
                Problems.join(" | ").simplified().left(500).toUtf8().constData());
}

void RunCase(const QDir& Folder, std::uint64_t Number)
{
    static int ArgumentCount = 1;
    static char* Arguments[] = {const_cast<char*>("damaged-projects"), nullptr};
    const QCoreApplication Application(ArgumentCount, Arguments);
    std::vector<TSampleOptions> Samples{{skFooting, 0, 6}, {skSlope, 0, 3}, {skBlock, 0, 4}};
    for (const TSampleKindInfo& Info : SampleKinds)
        Samples.push_back({Info.Kind});
    const int FirstOlder = int(Samples.size());
    for (const TOlderSampleInfo& Info : OlderSamples)
        Samples.push_back({Info.Drawing});
    TRandom Random(Number);
    const int Sample = Random() % std::size(Samples);
    const TSampleModel Drawn(Samples[Sample].Kind);
    const int Phase = 1 + Random() % (Drawn.Phases.size() - 1);
    const TTarget Target{Phase, Drawn.Phases[Phase].LastStep, Drawn.LastStep()};
    const QString Original = Folder.filePath(QString::number(Sample)), Copy = Folder.filePath("case");
    const bool IsOlder = Sample >= FirstOlder;
    OverrideToggle("OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS", IsOlder);
    if (!QDir(Original).exists()) {
        if (IsOlder) // without the file that would be read in place of the project file
            QFile::remove(
                TProjectDir(WriteOlderSampleProject(Original, OlderSamples[Sample - FirstOlder])).OPI());
        else
            WriteSampleProject(Original, Samples[Sample]);
    }
    std::filesystem::remove_all(Copy.toStdString());
    std::filesystem::copy(Original.toStdString(), Copy.toStdString(),
                          std::filesystem::copy_options::recursive);
    const QString Data = QDir(Copy).entryList(QDir::Dirs | QDir::NoDotAndDotDot).first();
    const QString ProjectFile = Copy + '/' + QDir(Copy).entryList(QDir::Files).first();
    const QString What = IsOlder && Random() % 2 ? DamageCompoundFile(ProjectFile, Random)
                                                 : Damage(QDir(Copy + '/' + Data), Target, Random);
    std::printf("%llu: %s", static_cast<unsigned long long>(Number), What.toUtf8().constData());
    std::fflush(stdout);
    Open(ProjectFile, Target, Random);
}

} // namespace

int main(int ArgumentCount, char** Arguments)
{
    if (ArgumentCount != 3) {
        std::fputs("damaged-projects FIRST COUNT\n", stderr);
        return 2;
    }
    const QTemporaryDir Folder("/dev/shm/damaged-XXXXXX");
    qputenv("XDG_RUNTIME_DIR", Folder.path().toLocal8Bit());
    qputenv("XDG_CONFIG_HOME", Folder.path().toLocal8Bit());
    const std::uint64_t First = std::strtoull(Arguments[1], nullptr, 10);
    const std::uint64_t Count = std::strtoull(Arguments[2], nullptr, 10);
    int CrashCount = 0;
    for (std::uint64_t Number = First; Number < First + Count; ++Number) {
        std::fflush(stdout);
        const pid_t Child = fork();
        if (Child == 0) {
            alarm(60);
            RunCase(Folder.path(), Number);
            std::fflush(stdout);
            std::_Exit(0);
        }
        int Status = 0;
        rusage Usage{};
        wait4(Child, &Status, 0, &Usage);
        std::printf(" (%ld s, %ld MB)%s\n", long(Usage.ru_utime.tv_sec), Usage.ru_maxrss / 1024,
                    Status ? " CRASH" : "");
        CrashCount += Status != 0;
    }
    return CrashCount > 0;
}
