/*
 * Turns the name of one project file into an ordered list of places where the project's other
 * files may lie, and answers from it which path to read, write or delete. The constructor
 * recognises data folders and temporary working copies, fills FPlaces and picks FOwnPlace for new
 * files. Find walks FPlaces and the first hit wins; File builds on it, names a missing file too,
 * and may hand out a temporary copy. Names in FDeleted hide the project's own files from a working
 * copy. Static functions find a project from one of its files and judge its progress.
 */
#include "storage/ProjectDir.h"

#include "core/Translate.h"
#include "platform/FileLock.h"
#include "platform/ProjectFs.h"
#include "platform/SettingsStore.h"
#include "storage/BinaryFile.h"

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QSaveFile>

#include <algorithm>
#include <array>

namespace {
// The note in a working copy that names its project and the files deleted from it.
constexpr auto ReferenceFileName = "__reference_project__";
// What the files of a project are called inside its folder.
constexpr auto DataStem = "data";

// clang-format off
constexpr std::array<TProjectTypeInfo, ProjectTypeCount> ProjectTypes = {{
    {"",      {"Undefined", "Undefined"}, {"Undefined", "Undefined"}, "Undefined", "Undefined", {"Undefined", "Undefined"}, false},
    {"hf",    {".QHF", ".QHFI"},   {".DHF", ".DHF"},         ".QHDZIP", "XXFHQXX", {"Sorvik 3D Varmon", "Sorvik 3D Varmon Introductory"}, false},
    {"3dk",   {".QK3", ".QK3I"},   {".DK3", ".DK3"},         ".QK3ZIP", "XXVNKXX", {"Sorvik 3D Kanvo", "Sorvik 3D Kanvo Introductory"}, false},
    {"2d",    {".SVK", ".SVKI"},   {".DTA", ".DTA"},         ".SVKZIP", "XXRAVXX", {"SORVIK 2D", "SORVIK 2D Introductory"}, true},
    {"2d",    {".SVK", ".SVKI"},   {".DTA", ".DTA"},         ".SVKZIP", "XXRAVXX", {"SORVIK 2D", "SORVIK 2D Introductory"}, true},
    {"gwf",   {".SVK", ".SVKI"},   {".DTA", ".DTA"},         ".SVKZIP", "XXRAVXX", {"SorvFlow", "SorvFlow Introductory"}, true},
    {"",      {".QL3", ".QL3I"},   {".DR3", ".DR3"},         "", "", {"", ""}, false},
    {"3d",    {".Q3D", ".Q3DI"},   {".Q3DAT", ".Q3DATI"},    "", "", {"SORVIK 3D", "SORVIK 3D Introductory"}, false},
    {"merla", {".GIQ", ""},        {".GID", ".GID"},         "", "", {"Sorvik-Merla", "Sorvik-Merla Introductory"}, false},
    {"merla", {".GIQ", ""},        {".GID", ".GID"},         "", "", {"", ""}, false},
    {"merla", {".GIQ", ""},        {".GID", ".GID"},         "", "", {"", ""}, false},
    {"3d",    {".QX3", ".QX3I"},   {".QX3DAT", ".QX3DAT"},   "", "", {"Temporary", "Temporary"}, false},
    {"2d",    {".Q2D", ".Q2DI"},   {".Q2DAT", ".Q2DATI"},    "", "", {"", ""}, true},
    {"2d",    {".Q2DX", ".Q2DXI"}, {".Q2DXDAT", ".Q2DXDATI"}, "", "", {"SORVIK 2DX", "SORVIK 2DX Introductory"}, true},
}};
// clang-format on
constexpr std::array<TProjectMode, 2> ModesWithExtension = {pmFull, pmIntroductory};

// Extensions may come in either case: ".svk" has to match the table's ".SVK".
bool SameName(const QString& A, const QString& B)
{
    return A.compare(B, Qt::CaseInsensitive) == 0;
}

bool IsProjectExtension(const QString& Extension, TProjectMode Mode)
{
    // The table holds empty extensions, as for the introductory mode of ".GIQ". Without the first
    // test a file without extension would match them.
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
    // A lone "." gets three digits, a longer stem two. These are minimum widths: ".L" with 120
    // gives ".L120".
    return Nr < 0 ? Stem : Stem + QString("%1").arg(Nr, Stem.size() < 2 ? 3 : 2, 10, QChar('0'));
}

// Splits a name so that Folder + Stem + Extension is the full name again. Folder ends in '/',
// Extension keeps its dot, and the last dot decides: "Dam.CALC.L03" has the stem "Dam.CALC" and
// the extension ".L03".
struct TFileParts
{
    explicit TFileParts(const QString& FileName)
    {
        const QFileInfo Info(FileName);
        const QString Name = Info.fileName();
        const qsizetype Point = Name.lastIndexOf('.');
        Folder = Info.absolutePath();
        Stem = Point < 0 ? Name : Name.left(Point);
        Extension = Point < 0 ? QString() : Name.mid(Point);
        // A root folder already ends in '/', and callers cut off exactly one character to get the
        // bare folder name.
        if (!Folder.endsWith('/'))
            Folder += '/';
    }
    QString Folder, Stem, Extension;
};

// What the note in a working copy says.
struct TReference
{
    explicit TReference(const QString& FileName)
    {
        // Bounds what is read of the note. If it cannot be opened, both members stay empty, as for
        // a project that was never saved.
        constexpr qint64 MaxSize = 1 << 20;
        QFile File(FileName);
        if (!File.open(QIODevice::ReadOnly))
            return;
        QStringList Lines = QString::fromUtf8(File.read(MaxSize)).split('\n');
        // Splitting an empty text still gives one empty line, so first() has something to look at.
        // After the version line is dropped, the list may be empty.
        if (Lines.first().contains("[Version", Qt::CaseInsensitive))
            Lines.removeFirst();
        for (QString& Line : Lines)
            Line = Line.remove(QChar::ByteOrderMark).trimmed();
        ProjectBase = Lines.isEmpty() ? QString() : Lines.takeFirst();
        // A first line that starts with '*' names no project and is treated like an empty one.
        if (ProjectBase.startsWith('*'))
            ProjectBase.clear();
        ProjectBase.replace('\\', '/');
        // Empty lines go only after the base was taken. Removed earlier, an empty first line would
        // let the name of a deleted file move up and pass for the project.
        Lines.removeAll(QString());
        Deleted = Lines;
    }
    QString ProjectBase; // full name without extension; empty for a project that was never saved
    QStringList Deleted;
};

// The '/' behind the folder's name keeps a neighbour such as "/tmp2/" from counting as part of
// "/tmp".
bool IsTemporary(const QString& Folder)
{
    return Folder.startsWith(QDir::cleanPath(QDir::tempPath()) + '/', Qt::CaseInsensitive);
}

// The project file that belongs to any file of a project; empty when there is none.
QString FindProjectFile(const TFileParts& Given)
{
    if (IsProjectExtension(Given.Extension))
        if (const QString Found = ProjectFs::Find(Given.Folder + Given.Stem + Given.Extension);
            !Found.isEmpty())
            return Found;

    // Beside it, in the data folder that it lies in, and beside that folder.
    QStringList Bases = {Given.Folder + Given.Stem, Given.Folder + DataStem};
    // For "/w/Dam.DTA/data.L03" the bases are "/w/Dam.DTA/data" twice and then "/w/Dam", so that
    // "/w/Dam.SVK" is found from a file inside the data folder.
    const QString Folder = Given.Folder.chopped(1);
    for (const TProjectTypeInfo& Info : ProjectTypes)
        for (TProjectMode Mode : ModesWithExtension)
            if (const QString Extension = Info.FolderExtension[Mode];
                Folder.endsWith(Extension, Qt::CaseInsensitive))
                Bases += Folder.chopped(Extension.size());
    // The base is the outer loop: a project file close to the given one wins over one farther
    // away, whatever its type. Within a base the order of the table decides.
    for (const QString& Base : std::as_const(Bases))
        for (const TProjectTypeInfo& Info : ProjectTypes)
            for (TProjectMode Mode : ModesWithExtension)
                if (const QString Extension = Info.ProjectExtension[Mode]; !Extension.isEmpty())
                    if (const QString Found = ProjectFs::Find(Base + Extension); !Found.isEmpty())
                        return Found;
    return {};
}
} // namespace

const TProjectTypeInfo& InfoOf(TProjectType ProjectType)
{
    // The type is the row number in the table; at() throws for a number outside it instead of
    // reading past the end.
    return ProjectTypes.at(ProjectType);
}

QString CaptionOf(TProjectType ProjectType, TProjectMode Mode)
{
    return TranslateText(InfoOf(ProjectType).Caption[Mode]);
}

QString InputProgramOf(TProjectType ProjectType)
{
    // The full extension is the key in either mode, so an introductory project shares the setting
    // with a full one.
    return TSettingsStore::User().ReadString("Output\\Input programs",
                                             InfoOf(ProjectType).ProjectExtension[pmFull]);
}

TProjectType TProjectDir::DetermineProjectTypeFromFileExtension(const QString& FileExtension)
{
    // Several rows share an extension, and the first of them wins: ".SVK" gives the first of its
    // three rows. Moving rows therefore changes which type is recognised.
    if (!FileExtension.isEmpty())
        for (int Type = 0; Type < ProjectTypeCount; ++Type)
            for (TProjectMode Mode : ModesWithExtension)
                if (SameName(FileExtension, ProjectTypes[Type].ProjectExtension[Mode]))
                    return TProjectType(Type);
    return ptUndefined;
}

TProjectMode TProjectDir::DetermineProjectModeFromFileExtension(const QString& FileExtension)
{
    // An unknown or empty extension also comes out as introductory, so the mode says nothing about
    // whether the type is known.
    return IsProjectExtension(FileExtension, pmFull) ? pmFull : pmIntroductory;
}

TProjectDir::TProjectDir(const QString& Project, TOperationMode OperationMode) : FOperationMode(OperationMode)
{
    const TFileParts Given(ProjectFs::Target(Project));
    FProjectType = DetermineProjectTypeFromFileExtension(Given.Extension);
    FProjectMode = DetermineProjectModeFromFileExtension(Given.Extension);
    FProjectExtension = Given.Extension;
    // From here on the presence of FTempDir, not the mode, tells File to hand out copies and
    // DeleteFile to do nothing.
    if (OperationMode == omSyncToTemp)
        FTempDir = std::make_unique<QTemporaryDir>(QDir::tempPath() + "/SorvikOutputTemp-XXXXXX");

    // The project file lies beside its data folder or in it.
    const QString FolderExtension =
        FProjectType == ptUndefined ? "" : InfoOf(FProjectType).FolderExtension[FProjectMode];
    const QString GivenFolder = Given.Folder.chopped(1);
    const bool IsInDataFolder =
        !FolderExtension.isEmpty() && GivenFolder.endsWith(FolderExtension, Qt::CaseInsensitive);
    // Base is the full project name without extension. Both "/w/Dam.SVK" and "/w/Dam.DTA/data.SVK"
    // lead to "/w/Dam".
    QString Base = IsInDataFolder ? GivenFolder.chopped(FolderExtension.size()) : Given.Folder + Given.Stem;

    // Working copies lie in the folder for temporary files. Elsewhere, or beside the project file, the note
    // is a leftover and may name another project.
    const QString ReferenceFile = ProjectFs::Find(Given.Folder + ReferenceFileName);
    if (!ReferenceFile.isEmpty() && FProjectType != ptUndefined && IsTemporary(Given.Folder) &&
        !(IsInDataFolder && ProjectFs::Exists(Base + Given.Extension))) {
        const TReference Reference(ReferenceFile);
        FReferenceFile = ReferenceFile;
        // This may be empty, for a project that was never saved. No home places are added below in
        // that case.
        Base = Reference.ProjectBase;
        FDeleted = Reference.Deleted;
        // The copy's own places must come before those of the project, since Find takes the first
        // hit.
        for (const QString& Stem : {QString(DataStem), Given.Stem})
            FPlaces.push_back({Given.Folder, Stem, false});
    }

    // "/w/Dam" is split into "/w/" and "Dam". For an empty Base lastIndexOf gives -1, NameStart is
    // 0, and both parts are empty.
    const qsizetype NameStart = Base.lastIndexOf('/') + 1;
    FHomeProject = Base.mid(NameStart);
    FHomeProjectDir = Base.left(NameStart);
    if (!FolderExtension.isEmpty() && !Base.isEmpty()) {
        // Names are tried in this order inside the data folder. The stem with a dot at its end
        // finds names with two dots, such as "Dam..GXL". The given stem often equals another one,
        // hence the removal of duplicates.
        QStringList Stems = {DataStem, FHomeProject, Given.Stem};
        if (FProjectType == ptSorvik3DKanvo)
            Stems += FHomeProject + '.';
        Stems.removeDuplicates();
        for (const QString& Stem : Stems)
            FPlaces.push_back({Base + FolderExtension + '/', Stem, IsWorkingCopy()});
    }
    if (!Base.isEmpty())
        FPlaces.push_back({FHomeProjectDir, FHomeProject, IsWorkingCopy()});

    // New files are named as the project file is, where that lies; beside it only without a data folder.
    const auto HoldsProject = [&](const TPlace& Place) {
        return ProjectFs::Exists(Place.Folder + Place.Stem + FProjectExtension);
    };
    const auto IsFolder = [](const TPlace& Place) { return ProjectFs::Exists(Place.Folder); };
    // If "/w/Dam.DTA/Dam.SVK" exists, new files become "/w/Dam.DTA/Dam.L03". If the project file
    // is "/w/Dam.SVK" and the data folder exists, the second search stops at that folder's first
    // stem and gives "/w/Dam.DTA/data.L03".
    auto Own = std::ranges::find_if(FPlaces, HoldsProject);
    if (Own == FPlaces.end() || Own->Folder == FHomeProjectDir)
        Own = std::ranges::find_if(FPlaces, IsFolder);
    // FPlaces is not empty here: Base can be empty only after a note was read, and that has
    // already added two places.
    FOwnPlace = Own == FPlaces.end() ? FPlaces.back() : *Own;
    // A new file needs the folder as it is named on the disk.
    if (const QString Folder = ProjectFs::Find(FOwnPlace.Folder); !Folder.isEmpty())
        FOwnPlace.Folder = Folder.endsWith('/') ? Folder : Folder + '/';
}

TProjectDir::~TProjectDir()
{
    // Projects of this kind have no way back for the views and selections that were stored in a working copy.
    if (FProjectType != ptSorvik3DKanvo || !IsWorkingCopy() || FHomeProject.isEmpty())
        return;
    for (const char* Extension : {".GXL", ".SVS", ".NSL"}) {
        // Asking for writing keeps Find within the working copy. The time test then leaves out
        // files that were not changed since the project was opened.
        const QString Written = Find(Extension, fuWrite);
        if (Written.isEmpty() || QFileInfo(Written).lastModified() < FOpened)
            continue;
        const QString Home =
            FHomeProjectDir + FHomeProject + InfoOf(FProjectType).FolderExtension[FProjectMode] + '/';
        QFile Source(Written);
        // QSaveFile replaces the target only at commit, so a failure on the way keeps the
        // project's old file. A failure is merely logged, because a destructor must not throw.
        QSaveFile Target(ProjectFs::Target(Home + FHomeProject + Extension));
        if (!Source.open(QIODevice::ReadOnly) || !Target.open(QIODevice::WriteOnly) ||
            Target.write(Source.readAll()) != Source.size() || !Target.commit())
            qWarning("%s could not be copied to its project.", qPrintable(Written));
    }
}

QString TProjectDir::Find(const QString& Extension, TFileUse Use) const
{
    for (const TPlace& Place : FPlaces) {
        const QString Name = Place.Stem + Extension;
        // Places behind a working copy may be read but not written, and a file that was deleted
        // from the copy must not reappear from the project.
        if (Place.IsBehindCopy && (Use == fuWrite || FDeleted.contains(Name, Qt::CaseInsensitive)))
            continue;
        if (const QString Found = ProjectFs::Find(Place.Folder + Name); !Found.isEmpty())
            return Found;
    }
    return {};
}

// Gives a usable path even if nothing was found: the name that a new file would have in FOwnPlace.
// With FTempDir the path is that of a copy, which is brought up to date first.
QString TProjectDir::File(const QString& Extension, TFileUse Use) const
{
    const QString Found = Find(Extension, Use);
    const QString Name = Found.isEmpty() ? FOwnPlace.Folder + FOwnPlace.Stem + Extension : Found;
    if (!FTempDir)
        return Name;

    const QString Copy = FTempDir->filePath(QFileInfo(Name).fileName());
    const QDateTime SourceTime = QFileInfo(Found).lastModified();
    // Equal times mean that the copy is current. A copy that does not exist has an invalid time,
    // which differs from that of the source and leads to copying.
    if (Found.isEmpty() || QFileInfo(Copy).lastModified() == SourceTime)
        return Copy;
    const auto Lock = MakeFileLock(Found);
    if (!Lock->AcquireRead()) // the kernel is writing it
        return Copy;
    // QFile::copy does not overwrite, so the old copy has to go first.
    QFile::remove(Copy);
    QFile CopiedFile(Copy);
    // QFile::copy also takes over the permissions; a read-only copy could not be opened to set its
    // time. Without the source's time the next call would take the copy for outdated and make it
    // again.
    if (QFile::copy(Found, Copy) && CopiedFile.setPermissions(QFile::ReadOwner | QFile::WriteOwner) &&
        CopiedFile.open(QIODevice::ReadWrite))
        CopiedFile.setFileTime(SourceTime, QFileDevice::FileModificationTime);
    return Copy;
}

QString TProjectDir::File(const QString& Stem, int Nr) const
{
    return File(BuildExtension(Stem, Nr));
}

// Gives the first extension for which a file exists, otherwise the last one, so that the caller
// gets a name to report or create. The list must not be empty, and its last entry should be a real
// extension.
QString TProjectDir::FirstOf(std::initializer_list<QString> Extensions) const
{
    for (const QString& Extension : Extensions)
        if (!Extension.isEmpty() && !Find(Extension).isEmpty())
            return File(Extension);
    return File(*std::prev(Extensions.end()));
}

// An empty result means "do not look for it", which FirstOf skips. Otherwise ".CALC.L" with phase
// 3 gives ".CALC.L03".
QString TProjectDir::Calculated(const QString& Stem, int Phase) const
{
    return FReadAfterCalculation ? BuildExtension(Stem, Phase) : QString();
}

QString TProjectDir::LXX(int Phase) const
{
    // After a calculation phase 3 is read from ".CALC.L03" if that exists, otherwise from ".L03".
    // WXX and EXX work alike.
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
    // The file to fall back on carries no phase number, so it serves all phases.
    return FirstOf({Calculated(".CALC.S", Phase), ".SF4"});
}

QString TProjectDir::MAT(int Phase) const
{
    return FirstOf({Calculated(".CALC.M", Phase), ".SVKMAT", ".MAT"});
}

QString TProjectDir::XXXCXX(int Phase, int Step) const
{
    // Step 5 and phase 2 give ".005.C02", then ".005.CXX". A negative phase adds no digits and
    // gives ".005.C".
    const QString OfStep = BuildExtension(".", Step);
    return FirstOf({BuildExtension(OfStep + ".C", Phase), OfStep + ".CXX"});
}

bool TProjectDir::HasStepFile(int Step) const
{
    // Step 5 is ".N05" for the flow type and ".005" for the others.
    return !Find(FProjectType == ptSorvik2DFlow ? BuildExtension(".N", Step) : BuildExtension(".", Step))
                .isEmpty();
}

// Does nothing if the file is missing or if this object works on temporary copies. Throws if the
// file is there but cannot be removed.
void TProjectDir::DeleteFile(const QString& FileName)
{
    const QString Found = ProjectFs::Find(FileName);
    if (Found.isEmpty() || FTempDir)
        return;
    if (!QFile::remove(Found))
        throw EProjectDir(TranslateFormat("The file %s could not be deleted.", Found));
    if (!IsWorkingCopy())
        return;

    // The project's own file of that name counts as deleted from now on, also for the input program.
    const QString Name = QFileInfo(Found).fileName();
    FDeleted += Name;
    QFile Reference(FReferenceFile);
    // The leading line break keeps the name apart from a last line that was not ended. The empty
    // lines that result are dropped when TReference reads the note.
    if (Reference.open(QIODevice::Append))
        Reference.write('\n' + Name.toUtf8() + '\n');
}

int TProjectDir::PreviewIntermediateResultsPhaseID() const
{
    try {
        // Takes the first value of the block from the file of step 1, without a phase number. A
        // missing file, block or value ends as -1.
        return TBinaryFile(XXXCXX(-1, 1)).GetIntValue("GENERAL", 0);
    } catch (const std::exception&) {
        return -1;
    }
}

bool TProjectDir::CanGetProjectFile(QString& ProjectFileName, int& Step, TCallType& CallType)
{
    // "Dam.Q2D|005" names project and step; in "Dam.005" the extension is both.
    const qsizetype Bar = ProjectFileName.indexOf('|', ProjectFileName.lastIndexOf('.'));
    // The bar is searched from the last dot on, so one in a folder name is passed over. Without a
    // bar, left(-1) gives the whole name.
    const TFileParts Given(ProjectFileName.left(Bar));
    const QString StepPart = Bar < 0 ? Given.Extension : ProjectFileName.mid(Bar + 1);

    const QString Project = FindProjectFile(Given);
    // The three arguments are still unchanged here, so a caller keeps its values on failure.
    if (Project.isEmpty())
        return false;
    ProjectFileName = TProjectDir(Project).Project();

    Step = -1;
    // Project extensions are left out because they may hold digits themselves: ".Q2D" would
    // otherwise name step 2.
    if (!IsProjectExtension(StepPart)) {
        QString Digits = StepPart;
        Digits.removeIf([](QChar Char) { return Char < '0' || Char > '9'; });
        bool Ok = false;
        const int Number = Digits.toInt(&Ok);
        // No digits, or a number too large for int, leave the step at -1.
        Step = Ok ? Number : -1;
    }

    const QString Kind = StepPart.startsWith('.') ? StepPart.mid(1).toUpper() : StepPart.toUpper();
    // "Dam.003" gives step 3 and catCalculationResults, "Dam.L03" step 3 and catPreview, "Dam.Q2D"
    // step -1 and catCalculationResultsPhase. The letter alone is not enough for a preview;
    // something must follow it.
    CallType = Step < 0 ? catCalculationResultsPhase : catCalculationResults;
    if (Kind.size() > 1 && Kind.startsWith('L'))
        CallType = catPreview;
    else if (Kind.size() > 1 && Kind.startsWith('W'))
        CallType = catWaterPreview;
    else if (Kind == "ZMS" || Kind == "MSH")
        CallType = catGeneratedMesh;
    return true;
}

// Checks the stages in order and returns at the first one whose files are missing. CallType
// decides whether results or phase files are asked for at all.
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
    // Results are tested before the files of phase 0, so a calculated step counts as such even
    // where those are missing.
    if (WantsResults && (Has(Dir.XXX(Step)) || (Dir.Is2D() && Has(Dir.NXX(Step)))))
        return psCalculated;
    if (!Has(Dir.LXX(0)) || !Has(Dir.WXX(0)))
        return psGenerated3DMesh;
    const bool WantsPhase = CallType == catWaterPreview || CallType == catPreview;
    // With the files of phase 0 present, a preview of step 3 gives psPhaseDef if its L and W files
    // both exist, and psStagedConstruction if one is missing.
    return WantsPhase && Has(Dir.LXX(Step)) && Has(Dir.WXX(Step)) ? psPhaseDef : psStagedConstruction;
}
