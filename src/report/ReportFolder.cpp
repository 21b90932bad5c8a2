/*
 * Brings finished chapter files to the place of a former report and keeps the list that tells a
 * later run which files it may replace. FinishReportFolder writes the list in the working folder;
 * if there are former files, it then moves them to a temporary folder and the new ones into their
 * place. If that fails, the new report goes to an unused folder name instead. Without former files
 * just the list is written.
 */
#include "report/ReportFolder.h"

#include "core/program/FileTools.h"
#include "core/text/Translate.h"
#include "platform/Deletion.h"
#include "platform/HiddenFile.h"
#include "platform/RenameTogether.h"
#include "printing/ReportResultData.h"

#include <QDir>

namespace {

constexpr char ListFile[] = ".sorvik-report";

// From the working folder.
struct TFinished
{
    QString File, Place;
};

// The chapters that were written, and the list.
std::vector<TFinished> FinishedFiles(const TReportResultData& Report)
{
    // A file that several chapters share is taken once, since a second rename would no longer find
    // it. Chapters without a file are passed over.
    std::vector<TFinished> Files;
    for (const TChapter& Chapter : Report.Chapters())
        if (QFileInfo::exists(Chapter.Filename) &&
            std::ranges::find(Files, Chapter.Filename, &TFinished::File) == Files.end())
            Files.push_back({Chapter.Filename, Report.PlaceOf(Chapter.Filename)});
    // Added without a test: with former files to replace, FinishReportFolder has written the list
    // before it calls this.
    Files.push_back({Report.WorkingDirectory() + ListFile, Report.ReportDirectory() + ListFile});
    return Files;
}

// All or none: chapters of two reports would look like one. What lies in their place goes with the former.
// Returns what could not be replaced, and where the former files are.
QString Replace(const QStringList& Former, std::span<const TFinished> Files, const QString& Folder)
{
    TTemporaryFolder Replaced(Folder + ".replaced-");
    if (!Replaced.IsValid())
        return TranslateFormat("Could not replace %s.", Folder);
    QStringList Away = Former;
    for (const TFinished& New : Files)
        if (QFileInfo::exists(New.Place))
            Away += New.Place;
    // A path can come both from Former and from the place of a new file, but can be moved away
    // only once.
    Away.removeDuplicates();
    std::vector<TRename> Renames;
    for (const QString& Name : std::as_const(Away))
        Renames.emplace_back(Name, Replaced.OpenPath() + '/' + QFileInfo(Name).fileName());
    // These follow the moves away, because a place must be vacated before the new file can take
    // it.
    for (const TFinished& New : Files)
        Renames.emplace_back(New.File, New.Place);
    const auto Failed = RenameTogether(Renames);
    if (!Failed)
        return {};
    // Former files that could not be moved back lie in this folder, which must then outlive the
    // object.
    if (!Failed->NotUndone.empty())
        Replaced.Keep();
    return TranslateFormat("Could not replace %s.", Failed->Rename.first) + '\n' +
           (Replaced.IsKept() ? TranslateFormat("The former files are in %s.", Replaced.Path())
                              : TranslateText("The former report was kept."));
}

// Hours may have gone into the new one: it gets a folder of its own.
void MoveBeside(TReportResultData& Report, std::vector<TFinished> Files)
{
    // Only the folder part of the places changes; the file names stay.
    const QString Folder = UnusedReportFolder(Report.ReportDirectory()) + '/';
    for (TFinished& New : Files)
        New.Place = Folder + QFileInfo(New.Place).fileName();
    if (!QDir().mkdir(Folder) || !Replace({}, Files, Folder).isEmpty())
        throw EReportFile(TranslateFormat("The file %s could not be saved.", Folder));
    // Set after the move has succeeded, so that the report does not point to a folder without its
    // files.
    Report.SetReportDirectory(Folder);
}

} // namespace

TNewFolders::TNewFolders(const QString& Folder)
{
    // Climbs until a folder exists. If only a exists of a/b/c, the list becomes a/b/c, a/b. The
    // root test ends the loop for a drive that does not exist.
    for (QString Path = QDir::cleanPath(QDir(Folder).absolutePath());
         !QFileInfo::exists(Path) && !QDir(Path).isRoot(); Path = QFileInfo(Path).path())
        FMissing += Path;
}

void TNewFolders::RemoveEmpty() const
{
    // rmdir removes empty folders only, so a folder that has got files stays, and so do its
    // parents.
    for (const QString& Path : FMissing)
        QDir().rmdir(Path);
}

bool CreateReportFolder(const QString& Folder, bool IsTest)
{
    // Has to be taken before mkpath, after which no folder would be missing.
    const TNewFolders New(Folder);
    const bool IsUsable = QDir().mkpath(Folder) && !IsDirReadOnly(Folder);
    if (IsTest || !IsUsable)
        New.RemoveEmpty();
    return IsUsable;
}

QStringList FilesOfReports(const QString& Folder)
{
    QFile List(QDir(Folder).filePath(ListFile));
    if (!List.open(QIODevice::ReadOnly))
        return {};
    QStringList Files;
    // A name must equal its own last part, so an entry with a path, such as ../a.txt, is dropped.
    for (const QString& Name : QString::fromUtf8(List.readAll()).split(u'\n', Qt::SkipEmptyParts))
        if (const QFileInfo File(QDir(Folder), Name); File.fileName() == Name && File.isFile())
            Files += File.filePath();
    return Files;
}

void FinishReportFolder(TReportResultData& Report, bool IsComplete)
{
    const bool HasFormer = !Report.ReplacedFiles.isEmpty();
    // Leaves before the list is written or a file is moved, so the former files and their list
    // still agree.
    if (!IsComplete && HasFormer) {
        Report.Problems.prepend(TranslateText("The former report was kept."));
        return;
    }
    QStringList Written;
    for (const TChapter& Chapter : Report.Chapters())
        Written += Report.PlaceOf(Chapter.Filename);
    // Without former files to replace, earlier reports stay in the folder and their names must
    // stay in the list. Otherwise the list starts anew with this report.
    QStringList Files = (HasFormer ? QStringList() : FilesOfReports(Report.ReportDirectory())) + Written;
    Files.removeDuplicates();
    QByteArray Names;
    for (const QString& File : std::as_const(Files))
        if (!Report.SkippedFiles().contains(File)) // the user's by now
            Names += QFileInfo(File).fileName().toUtf8() + '\n';
    // With nothing to name there is no need for a list, except in a replacement, where
    // FinishedFiles counts on it.
    if (!Names.isEmpty() || HasFormer)
        SaveReportFile(Report.WorkingDirectory() + ListFile, Names);
    HideFile(Report.WorkingDirectory() + ListFile);
    if (!HasFormer)
        return;

    QStringList Former = Report.ReplacedFiles;
    // A place that is used again is cleared by Replace itself, and a file that is gone cannot be
    // renamed.
    Former.removeIf([&](const QString& Old) { return Written.contains(Old) || !QFileInfo::exists(Old); });
    const std::vector<TFinished> Finished = FinishedFiles(Report);
    if (const QString Failure = Replace(Former, Finished, Report.ReportDirectory()); !Failure.isEmpty()) {
        // If this fails too it throws, and the message below is not added.
        MoveBeside(Report, Finished);
        Report.Problems.prepend(Failure);
    }
}

QString UnusedReportFolder(const QString& Folder)
{
    // Cleaning drops a trailing slash, so the number is added to the folder's name and not to a
    // path inside it.
    const QString Base = QDir::cleanPath(QDir(Folder).absolutePath());
    for (int Number = 2;; ++Number)
        if (const QString Name = Base + ' ' + QString::number(Number); !QFileInfo::exists(Name))
            return Name;
}
