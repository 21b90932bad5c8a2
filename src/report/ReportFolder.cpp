#include "report/ReportFolder.h"

#include "core/program/FileTools.h"
#include "core/text/Translate.h"
#include "platform/SaveFile.h"
#include "printing/ReportResultData.h"

#include <QDir>

namespace {

QString ListName(const QString& Folder)
{
    return QDir(Folder).filePath(".sorvik-report");
}

} // namespace

TNewFolders::TNewFolders(const QString& Folder)
{
    for (QString Path = QDir::cleanPath(QDir(Folder).absolutePath()); !QFileInfo::exists(Path);
         Path = QFileInfo(Path).path())
        FMissing += Path;
}

void TNewFolders::RemoveEmpty() const
{
    for (const QString& Path : FMissing)
        QDir().rmdir(Path);
}

bool CreateReportFolder(const QString& Folder, bool IsTest)
{
    const TNewFolders New(Folder);
    const bool IsUsable = QDir().mkpath(Folder) && !IsDirReadOnly(Folder);
    if (IsTest || !IsUsable)
        New.RemoveEmpty();
    return IsUsable;
}

QStringList FilesOfReports(const QString& Folder)
{
    QFile List(ListName(Folder));
    if (!List.open(QIODevice::ReadOnly))
        return {};
    QStringList Files;
    for (const QString& Name : QString::fromUtf8(List.readAll()).split(u'\n', Qt::SkipEmptyParts))
        if (const QFileInfo File(QDir(Folder), Name); File.fileName() == Name && File.isFile())
            Files += File.filePath();
    return Files;
}

void FinishReportFolder(TReportResultData& Report, bool IsComplete)
{
    if (!IsComplete && !Report.ReplacedFiles.isEmpty()) {
        Report.Problems.prepend(TranslateText("The former report was kept."));
        return;
    }
    const QString& Folder = Report.ReportDirectory();
    QStringList Written;
    for (const TChapter& Chapter : Report.Chapters()) {
        const QString Place = Report.PlaceOf(Chapter.Filename);
        if (Place != Chapter.Filename && QFileInfo::exists(Chapter.Filename) &&
            !MoveFileTo(Chapter.Filename, Place))
            throw EReportFile(TranslateFormat("The file %s could not be saved.", Place));
        Written += Place;
    }
    for (const QString& Old : Report.ReplacedFiles)
        if (!Written.contains(Old) && !QFile::remove(Old))
            Report.Problems += TranslateFormat("The file %s could not be deleted.", Old);

    QStringList Files = FilesOfReports(Folder) + Written;
    Files.removeDuplicates();
    QByteArray Names;
    for (const QString& File : Files)
        if (!Report.SkippedFiles().contains(File)) // the user's by now
            Names += QFileInfo(File).fileName().toUtf8() + '\n';
    if (!Names.isEmpty())
        SaveReportFile(ListName(Folder), Names);
}

QString UnusedReportFolder(const QString& Folder)
{
    const QString Base = QDir::cleanPath(QDir(Folder).absolutePath());
    for (int Number = 2;; ++Number)
        if (const QString Name = Base + ' ' + QString::number(Number); !QFileInfo::exists(Name))
            return Name;
}
