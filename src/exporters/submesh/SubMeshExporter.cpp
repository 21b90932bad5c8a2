/*
 * Replaces the mesh files of a project by subdivided ones and keeps the old files as backups. The
 * constructor checks the model and the project, lists the files and tests whether they can be
 * refined; Export lists and tests them again. It then writes the refined files to a temporary
 * folder, and SwapFiles moves them into place last. Until then the project's own files are neither
 * renamed nor written, so cancelling or an error leaves them as they were.
 */
#include "exporters/submesh/SubMeshExporter.h"

#include "core/text/Translate.h"
#include "exporters/submesh/NewNodes.h"
#include "model/DataModel.h"
#include "platform/Deletion.h"
#include "platform/FileLock.h"
#include "platform/HeldFiles.h"
#include "platform/ProjectFs.h"
#include "storage/blocks/BinaryFile.h"
#include "storage/project/FileParts.h"

#include <QFile>
#include <QRegularExpression>

#include <ranges>

namespace {

// The files that depend on the mesh, by extension. ".CALC" marks the copies that a calculation keeps.
struct TFileRule
{
    const char* Pattern;
    std::optional<TKernelFileKind> Kind{};
    const char* BackupExtension = nullptr; // takes the place of the file's own

    // Dam.ZIN gets Dam.zin2, Dam.H00 gets Dam.H00.bak and Dam.ANT gets Dam.ANT.coarse.
    QString BackupOf(const QString& Name) const
    {
        const TFileParts Parts(Name);
        if (BackupExtension)
            return Parts.Folder + Parts.Stem + BackupExtension;
        return Name + (Kind ? ".bak" : ".coarse"); // a damaged user file may have a ".bak" already
    }
};
// Files with a kind are rewritten. The others are only renamed to their backup, since what they
// hold belongs to the old nodes and elements.
constexpr TFileRule FileRules[] = {
    {R"(\.ZIN)", TKernelFileKind::Input, ".zin2"},
    {R"(\.ZMS)", TKernelFileKind::Mesh, ".zms2"},
    {R"(\.H00|(\.CALC)?\.L\d+)", TKernelFileKind::Phase},
    {R"((\.CALC)?\.W\d+)", TKernelFileKind::Water},
    {R"(\.\d{3,}|\.CXX)"},  // results
    {R"((\.CALC)?\.E\d+)"}, // the elements in the model explorer
    // Curve points, charts, annotations and stored views name nodes and elements.
    {R"(\.(HIS|SIS|NSL|GXL\.xml|ANT|SVS))"}};

} // namespace

TSubMeshExporter::TSubMeshExporter(const TProjectDir& ProjectDir, const TDataModel& DataModel)
    : FProjectDir(ProjectDir), FDataModel(DataModel)
{
    if (!DataModel.GenInfo.Is3D || DataModel.Mesh.ElementType().NrNodes != 10 ||
        DataModel.Mesh.ElementCount() == 0)
        throw ESubMesh(TranslateText("Only a 3D mesh of 10-node tetrahedra can be subdivided."));
    // The selection of points belongs to the input program, and is written when the project closes.
    if (ProjectDir.OperationMode() != omNormal || ProjectDir.IsWorkingCopy() ||
        DataModel.CallType == catMeshPointSelection)
        throw ESubMesh(TranslateText("A project that is being edited or calculated cannot be subdivided."));

    ListFiles();
    CheckFiles();
}

void TSubMeshExporter::CheckFiles() const
{
    for (const QString& Needed : {FProjectDir.ZIN(), FProjectDir.ZMS()})
        if (std::ranges::find(FFiles, Needed, &TFile::Name) == FFiles.end())
            throw ESubMesh(TranslateFormat("File not found: %s", Needed));
    for (const TFile& File : FFiles) {
        // Tested before anything is written: SwapFiles never replaces a file, so an existing
        // backup would stop it halfway.
        if (ProjectFs::Exists(File.Backup))
            throw ESubMesh(
                TranslateFormat("The mesh has been subdivided before: the backup %s exists.", File.Backup));
        if (!QFileInfo(File.Name).isWritable())
            throw ESubMesh(TranslateFormat("Could not replace %s.", File.Name));
        if (File.Kind)
            CheckRefinable(TBinaryFile(File.Name, cmCacheOnDemand));
    }
}

void TSubMeshExporter::ListFiles()
{
    FFiles.clear();
    const TProjectFiler Filer(FProjectDir.Project(), FProjectDir.ProjectType(), FProjectDir.ProjectMode());
    const QStringList Extensions = Filer.GetExtensionsRead();
    for (const TFileRule& Rule : FileRules) {
        // The whole extension has to match, whichever alternative of the pattern applies: .L01
        // matches and .L01x does not.
        const QRegularExpression Pattern(QRegularExpression::anchoredPattern(QString(Rule.Pattern)),
                                         QRegularExpression::CaseInsensitiveOption);
        for (const QString& Extension : Extensions.filter(Pattern)) {
            const QString Name = Filer.GetFileRead(Extension);
            // If two extensions lead to the same file it is listed once, by the first rule that
            // fits. Listed twice, it would be renamed twice, and the second time would fail.
            if (!Name.isEmpty() && std::ranges::find(FFiles, Name, &TFile::Name) == FFiles.end())
                FFiles.push_back({Name, Rule.BackupOf(Name), Rule.Kind});
        }
    }
}

bool TSubMeshExporter::Export(const TLoadProgress& Progress)
{
    ListFiles(); // again: files may have been saved while the user was asked
    CheckFiles();
    const auto Total = std::ranges::count_if(FFiles, [](const TFile& File) { return File.Kind.has_value(); });
    double Done = 0;
    // Reports before the first file and after each one: with 4 files to refine 0, 0.25, 0.5, 0.75
    // and 1. Cancelling at 1 still works, as no file has been renamed yet.
    const auto GoesOn = [&] {
        return !Progress || Progress(Done++ / double(Total), TranslateText("Subdividing the mesh"));
    };
    if (!GoesOn())
        return false;
    const TNewNodes Nodes(FDataModel);

    // Beside the files, so that renaming is all that remains to do.
    const QString Stem = TFileParts(FFiles.front().Name).Folder + ".submesh-";
    TTemporaryFolder::DeleteLeftovers(Stem);
    const TTemporaryFolder Folder(Stem);
    if (!Folder.IsValid())
        throw ESubMesh(TranslateFormat("Could not replace %s.", FFiles.front().Name) + '\n' +
                       Folder.ErrorString());
    for (TFile& File : FFiles) {
        if (!File.Kind)
            continue;
        TBinaryFile Blocks(File.Name);
        Blocks.CheckProblems();
        RefineBlocks(Blocks, *File.Kind, FDataModel, Nodes);
        File.Refined = Folder.OpenPath() + '/' + QFileInfo(File.Name).fileName();
        // Keeps the storage mode of the original, and the next line its permissions, as the new
        // file takes its place.
        Blocks.StorageMode() == smText ? Blocks.SaveAsText(File.Refined) : Blocks.SaveAsBinary(File.Refined);
        QFile::setPermissions(File.Refined, QFile::permissions(File.Name));
        if (!GoesOn())
            return false;
    }
    SwapFiles();
    return true;
}

void TSubMeshExporter::SwapFiles() const
{
    std::vector<std::pair<QString, QString>> Renamed;
    // Goes back in reverse, because renaming never replaces a file: the refined file must leave
    // the name before the backup can return to it. It returns the exception instead of throwing
    // it, with a line for each file that could not be put back.
    const auto Undo = [&](const QString& Culprit) {
        QStringList Lines{TranslateFormat("Could not replace %s.", Culprit)};
        for (const auto& [From, To] : Renamed | std::views::reverse)
            if (!RenameFile(To, From, TExisting::Stays))
                Lines += TranslateFormat("Could not rename %s back to %s.", To, From);
        return ESubMesh(Lines.join('\n'));
    };
    const auto Move = [&](const QString& From, const QString& To, const TFile& File) {
        if (!RenameFile(From, To, TExisting::Stays)) // it never replaces a file
            throw Undo(File.Name);
        // Noted only after success, so Undo reverses just what has been done.
        Renamed.emplace_back(From, To);
    };

    for (const TFile& File : FFiles) {
        const auto Lock = MakeFileLock(File.Name);
        if (!Lock->AcquireWrite())
            throw Undo(File.Name);
        Move(File.Name, File.Backup, File);
        // A file without a kind is gone from its place after the first rename; otherwise the
        // refined file takes the freed name.
        if (File.Kind)
            Move(File.Refined, File.Name, File);
    }
}
