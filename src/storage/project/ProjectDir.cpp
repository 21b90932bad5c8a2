#include "storage/project/ProjectDir.h"

#include "core/text/TextCodecs.h"
#include "core/text/Translate.h"
#include "platform/Deletion.h"
#include "platform/FileLock.h"
#include "platform/ProjectFs.h"
#include "platform/RuntimeFolder.h"
#include "storage/blocks/BinaryFile.h"
#include "storage/project/FileParts.h"

#include <QDir>
#include <QFile>
#include <QLockFile>

#include <algorithm>

namespace {
bool IsProjectExtension(const QString& Extension, TProjectMode Mode)
{
    return !Extension.isEmpty() && std::ranges::any_of(ProjectTypes, [&](const TProjectTypeInfo& Info) {
        return SameName(Extension, Info.ProjectExtension[Mode]);
    });
}
bool IsProjectExtension(const QString& Extension)
{
    return IsProjectExtension(Extension, pmFull) || IsProjectExtension(Extension, pmIntroductory);
}

// ".L" with 3 is ".L03", "." with 3 is ".003"; a negative number is none.
QString BuildExtension(const QString& Stem, int Nr)
{
    return Nr < 0 ? Stem : Stem + QString("%1").arg(Nr, Stem.size() < 2 ? 3 : 2, 10, QChar('0'));
}

// A link that lies without the project's data folder stands for the file that it leads to.
QString WithoutLink(const QString& Project, TProjectType Type, TProjectMode Mode)
{
    const QString Link = ProjectFs::Find(Project);
    if (Type == ptUndefined || Link.isEmpty() || !QFileInfo(Link).isSymLink())
        return Project;
    const auto HasDataFolder = [&](const QString& File) {
        const TFileParts Parts(File);
        return ProjectFs::Exists(Parts.Folder + Parts.Stem + InfoOf(Type).FolderExtension[Mode]);
    };
    const QString File = QFileInfo(Link).canonicalFilePath();
    return !HasDataFolder(Link) && HasDataFolder(File) ? File : Project;
}

// The copies of running calculations.
constexpr char CopiesStem[] = "/SorvikOutputTemp-", LockName[] = "in use.lock";

std::unique_ptr<QLockFile> LockOf(const QString& Copies)
{
    auto Lock = std::make_unique<QLockFile>(Copies + '/' + LockName);
    Lock->setStaleLockTime(0); // for as long as the program runs
    return Lock;
}

// Those of a program that was killed would stay for ever. Other users can put anything there, too.
void RemoveAbandonedCopies()
{
    const QFileInfo Stem(QDir::tempPath() + CopiesStem);
    for (const QFileInfo& Folder :
         Stem.dir().entryInfoList({Stem.fileName() + '*'}, QDir::Dirs | QDir::NoSymLinks))
        if (IsOwnFolder(Folder.filePath()) && QFile::exists(Folder.filePath() + '/' + LockName) &&
            LockOf(Folder.filePath())->tryLock())
            DeleteDirectoryTree(Folder.filePath());
}

// The project file with this base name, of any kind or of those with such a data folder.
QString FindWithBase(const QString& Base, const QString& FolderExtension = {})
{
    for (const TProjectTypeInfo& Info : ProjectTypes)
        for (const TProjectMode Mode : ModesWithExtension)
            if (const QString Extension = Info.ProjectExtension[Mode];
                !Extension.isEmpty() &&
                (FolderExtension.isEmpty() || SameName(FolderExtension, Info.FolderExtension[Mode])))
                if (const QString Found = ProjectFs::Find(Base + Extension); !Found.isEmpty())
                    return Found;
    return {};
}

// The project file beside its data folder, where another kind of project may have the same name.
QString FindOwner(const QString& DataFolder)
{
    const TFileParts Parts(DataFolder);
    return Parts.Extension.isEmpty() ? QString() : FindWithBase(Parts.Folder + Parts.Stem, Parts.Extension);
}

// The project file that belongs to any file of a project; empty when there is none.
QString FindProjectFile(const TFileParts& Given)
{
    if (IsProjectExtension(Given.Extension))
        if (const QString Found = ProjectFs::Find(Given.Folder + Given.Stem + Given.Extension);
            !Found.isEmpty())
            return Found;

    // Beside the data folder that was given, beside the file, and beside the data folder that it lies in.
    if (const QString Owner = FindOwner(Given.Folder + Given.Stem + Given.Extension); !Owner.isEmpty())
        return Owner;
    for (const QString& Stem : {Given.Stem, QString(TProjectFiler::DataStem)})
        if (const QString Found = FindWithBase(Given.Folder + Stem); !Found.isEmpty())
            return Found;
    return FindOwner(Given.Folder.chopped(1));
}
} // namespace

TProjectType TProjectDir::DetermineProjectTypeFromFileExtension(const QString& FileExtension)
{
    if (!FileExtension.isEmpty())
        for (int Type = 0; Type < ProjectTypeCount; ++Type)
            for (TProjectMode Mode : ModesWithExtension)
                if (SameName(FileExtension, ProjectTypes[Type].ProjectExtension[Mode]))
                    return TProjectType(Type);
    return ptUndefined;
}

TProjectMode TProjectDir::DetermineProjectModeFromFileExtension(const QString& FileExtension)
{
    return IsProjectExtension(FileExtension, pmFull) ? pmFull : pmIntroductory;
}

TProjectType TProjectDir::DetermineProjectTypeFromDirectory(const QString& ProjectDirectory)
{
    const QString Extension = TFileParts(QDir::cleanPath(ProjectDirectory)).Extension;
    for (int Type = 0; Type < ProjectTypeCount; ++Type)
        if (SameName(Extension, ProjectTypes[Type].FolderExtension[pmFull]))
            return TProjectType(Type);
    return ptUndefined;
}

bool TProjectDir::IsOfTheUser(const QString& FileName)
{
    return std::ranges::any_of(std::array{".ANT", ".GXL.xml", ".HIS", ".HIS.xml", ".NSL", ".SIS", ".SVS"},
                               [&](const char* Extension) {
                                   return FileName.endsWith(QLatin1StringView(Extension),
                                                            Qt::CaseInsensitive);
                               });
}

TProjectDir::TProjectDir(const QString& Project, TOperationMode OperationMode)
    : FCodePage(CodePageOfOldFiles()), FOperationMode(OperationMode),
      FProjectExtension(TFileParts(ProjectFs::Target(Project)).Extension),
      FProjectType(DetermineProjectTypeFromFileExtension(FProjectExtension)),
      FProjectMode(DetermineProjectModeFromFileExtension(FProjectExtension)),
      FFiler(WithoutLink(Project, FProjectType, FProjectMode), FProjectType, FProjectMode),
      FStemWhenOpened(TFileParts(FFiler.GetFileRead(FProjectExtension)).Stem)
{
    if (OperationMode == omSyncToTemp) {
        const TFileParts Home(FFiler.GetFileWrite(FProjectExtension));
        FRunningProject = Home.Stem;
        FRunningProjectDir = Home.Folder;
        RemoveAbandonedCopies();
        FTempDir = std::make_unique<QTemporaryDir>(QDir::tempPath() + CopiesStem + "XXXXXX");
        if (!FTempDir->isValid())
            throw EProjectDir(TranslateFormat("Could not write %s", QDir::tempPath()) + '\n' +
                              FTempDir->errorString());
        FTempDir->setAutoRemove(false); // Qt would follow a link that has taken its place
        FTempDirLock = LockOf(FTempDir->path());
        FTempDirLock->tryLock();
    }
}

TProjectDir::~TProjectDir()
{
    FTempDirLock.reset(); // it lies in the folder
    if (FTempDir)
        DeleteDirectoryTree(FTempDir->path());
}

// Named after the project file, as other programs have it: Footing.NSL for Footing.Q2DX, which may also have
// a data.NSL that they have left behind, and data.NSL where the project file in use is the data folder's or
// the working copy's data.Q2D. That holds when the project file has gone, too. Alone, either name counts.
QString TProjectDir::NameToWrite(const QString& Extension) const
{
    const QString Name = FFiler.GetFileWrite(Extension);
    const QString ProjectFile = FFiler.GetFileRead(FProjectExtension);
    const QString Stem = ProjectFile.isEmpty() ? FStemWhenOpened : TFileParts(ProjectFile).Stem;
    if (FProjectType == ptSorvik3DKanvo || Stem.isEmpty() || FFiler.HasTempDir() ||
        SameName(Stem, TProjectFiler::DataStem))
        return Name;
    const QString Own = TFileParts(Name).Folder + Stem + Extension, Found = ProjectFs::Find(Own);
    return !Found.isEmpty() ? Found : ProjectFs::Exists(Name) ? Name : Own;
}

TUserFilePlace TProjectDir::PlaceOf(const QString& Extension) const
{
    const auto AtHome = [&](const QString& Name) -> TUserFilePlace {
        const TFileParts Folder(TFileParts(Name).Folder.chopped(1));
        return {.Home = Name,
                .HasConflictCopies =
                    SameName(Folder.Extension, InfoOf(FProjectType).FolderExtension[FProjectMode])};
    };
    if (FTempDir || !FFiler.HasTempDir() || HomeProject().isEmpty())
        return AtHome(NameToWrite(Extension));
    // While the data folder is away, a list beside it could be written, but nobody would read it later.
    const QString Data = FFiler.GetProjectDirectory();
    TUserFilePlace Place =
        AtHome(ProjectFs::Exists(Data)
                   ? TProjectDir(HomeProjectDir() + HomeProject() + FProjectExtension).NameToWrite(Extension)
                   : Data + TProjectFiler::DataStem + Extension);
    // From a working copy of this kind the input program does not bring these files back.
    if (FProjectType == ptSorvik3DKanvo && Extension != ".ANT")
        return Place;
    Place.Copy = FFiler.GetFileWrite(Extension);
    if (FFiler.IsDeletedInCopy(Extension)) // saving the copy deletes the project's
        return {.Home = Place.Copy};
    return Place;
}

QString TProjectDir::File(const QString& Extension, TFileUse Use) const
{
    const bool IsForKernel = Extension == ".HIS" || Extension == ".SIS";
    if (IsOfTheUser(Extension) && !IsForKernel)
        return PlaceOf(Extension).Home;
    const bool IsAsWritten = Use == fuWrite || (IsForKernel && !FFiler.HasTempDir());
    const QString Found = IsAsWritten ? NameToWrite(Extension) : FFiler.GetFileRead(Extension);
    const QString Name = !Found.isEmpty() ? Found : FFiler.GetFileWrite(Extension);
    // What the user makes of a running calculation belongs to the project. The kernel does not write it.
    if (!FTempDir || Use == fuWrite || IsOfTheUser(Extension))
        return Name;

    // Named whatever the stem of its source, so that it is still found when the source has gone.
    const QString Copy = FTempDir->filePath(FRunningProject + Extension);
    const QDateTime SourceTime = QFileInfo(Name).lastModified();
    if (!SourceTime.isValid() || QFileInfo(Copy).lastModified() == SourceTime)
        return Copy;
    const auto Lock = MakeFileLock(Name);
    if (!Lock->AcquireRead()) // the kernel is writing it
        return Copy;
    QFile::remove(Copy);
    if (!QFile::copy(Name, Copy))
        return Name; // the disk is full, and without the file the step would seem to have no results
    QFile CopiedFile(Copy);
    if (CopiedFile.setPermissions(QFile::ReadOwner | QFile::WriteOwner) &&
        CopiedFile.open(QIODevice::ReadWrite))
        CopiedFile.setFileTime(SourceTime, QFileDevice::FileModificationTime);
    return Copy;
}

QString TProjectDir::File(const QString& Stem, int Nr) const
{
    return File(BuildExtension(Stem, Nr));
}

QString TProjectDir::FirstOf(std::initializer_list<QString> Extensions) const
{
    for (const QString& Extension : Extensions)
        if (!Extension.isEmpty() &&
            (!FFiler.GetFileRead(Extension).isEmpty() || (FTempDir && QFile::exists(File(Extension)))))
            return File(Extension);
    return File(*std::prev(Extensions.end()));
}

QString TProjectDir::Calculated(const QString& Stem, int Phase) const
{
    return FReadAfterCalculation ? BuildExtension(Stem, Phase) : QString();
}

QString TProjectDir::LXX(int Phase) const
{
    return FirstOf({Calculated(".CALC.L", Phase), BuildExtension(".L", Phase)});
}

QString TProjectDir::WXX(int Phase) const
{
    return FirstOf({Calculated(".CALC.W", Phase), BuildExtension(".W", Phase)});
}

QString TProjectDir::EXX(int Phase) const
{
    return FirstOf({Calculated(".CALC.E", Phase), BuildExtension(".E", Phase)});
}

QString TProjectDir::SNN(int Phase) const
{
    return FirstOf({Calculated(".CALC.S", Phase), ".SF4"});
}

QString TProjectDir::MAT(int Phase) const
{
    return FirstOf({Calculated(".CALC.M", Phase), ".SVKMAT", ".MAT"});
}

QString TProjectDir::XXXCXX(int Phase, int Step) const
{
    const QString OfStep = BuildExtension(".", Step);
    return FirstOf({BuildExtension(OfStep + ".C", Phase), OfStep + ".CXX"});
}

bool TProjectDir::HasStepFile(int Step) const
{
    return !FFiler.GetFileRead(BuildExtension(FProjectType == ptSorvik2DFlow ? ".N" : ".", Step)).isEmpty();
}

std::vector<int> TProjectDir::StepsWithFiles() const
{
    const QString Stem = FProjectType == ptSorvik2DFlow ? ".N" : ".";
    std::vector<int> Steps;
    for (const QString& Extension : FFiler.GetExtensionsRead())
        if (const int Step = QStringView(Extension).mid(Stem.size()).toInt();
            Step >= 0 && SameName(Extension, BuildExtension(Stem, Step)))
            Steps.push_back(Step);
    std::ranges::sort(Steps);
    Steps.erase(std::ranges::unique(Steps).begin(), Steps.end());
    return Steps;
}

void TProjectDir::DeleteFile(const QString& FileName)
{
    if (FTempDir)
        return;
    FFiler.DeleteFile(FileName);
    FFiler.DeleteFile(FFiler.GetFileRead(TFileParts(FileName).Extension)); // it would count instead
}

int TProjectDir::PreviewIntermediateResultsPhaseID() const
{
    try {
        return TBinaryFile(XXXCXX(-1, 1)).GetIntValue("GENERAL", 0);
    } catch (const std::exception&) {
        return -1;
    }
}

bool TProjectDir::CanGetProjectFile(QString& ProjectFileName, int& Step, TCallType& CallType)
{
    // "Dam.Q2D|005" names project and step; in "Dam.005" the extension is both.
    const qsizetype Bar = ProjectFileName.indexOf('|', ProjectFileName.lastIndexOf('.'));
    const TFileParts Given(ProjectFileName.left(Bar));
    const QString StepPart = Bar < 0 ? Given.Extension : ProjectFileName.mid(Bar + 1);

    const QString Project = FindProjectFile(Given);
    if (Project.isEmpty())
        return false;
    ProjectFileName = TProjectDir(Project).Project();

    Step = -1;
    if (!IsProjectExtension(StepPart)) {
        QString Digits = StepPart;
        Digits.removeIf([](QChar Char) { return Char < '0' || Char > '9'; });
        bool Ok = false;
        const int Number = Digits.toInt(&Ok);
        Step = Ok ? Number : -1;
    }

    const QString Kind = StepPart.startsWith('.') ? StepPart.mid(1).toUpper() : StepPart.toUpper();
    CallType = Step < 0 ? catCalculationResultsPhase : catCalculationResults;
    if (Kind.size() > 1 && Kind.startsWith('L'))
        CallType = catPreview;
    else if (Kind.size() > 1 && Kind.startsWith('W'))
        CallType = catWaterPreview;
    else if (Kind == "ZMS" || Kind == "MSH")
        CallType = catGeneratedMesh;
    return true;
}

TProjectStatus TProjectDir::CheckProjectStatus(const QString& ProjectFileName, int Step, TCallType CallType)
{
    const TProjectDir Dir(ProjectFileName);
    const auto Has = [](const QString& FileName) { return ProjectFs::Exists(FileName); };
    if (!Has(Dir.Project()))
        return psUndefined;
    if (!(Dir.Is2D() ? Has(Dir.MSH()) && Has(Dir.INP()) : Has(Dir.ZMS()) && Has(Dir.ZIN())))
        return psGeneratedModel;

    const bool WantsResults = CallType == catCalculationResults || CallType == catCalculationResultsPhase ||
                              CallType == catPreviewIntermediateResults;
    if (WantsResults && (Has(Dir.XXX(Step)) || (Dir.Is2D() && Has(Dir.NXX(Step)))))
        return psCalculated;
    if (!Has(Dir.LXX(0)) || !Has(Dir.WXX(0)))
        return psGenerated3DMesh;
    const bool WantsPhase = CallType == catWaterPreview || CallType == catPreview;
    return WantsPhase && Has(Dir.LXX(Step)) && Has(Dir.WXX(Step)) ? psPhaseDef : psStagedConstruction;
}
