#include "report/ReportGenerator.h"

#include "core/program/FileTools.h"
#include "core/program/ProgramLaunch.h"
#include "core/text/Translate.h"
#include "printing/ReportResultData.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QStandardPaths>
#include <QTemporaryDir>

QString FindReportGenerator()
{
    return QStandardPaths::findExecutable("ReportGenerator", {QCoreApplication::applicationDirPath()});
}

QString CreateGeneratorFolder()
{
    const QString Prefix = "SorvikReportGenerator-";
    QTemporaryDir Folder(QDir::temp().filePath(Prefix + "XXXXXX"));
    if (!Folder.isValid())
        return {};
    Folder.setAutoRemove(false);

    const uint User = QFileInfo(Folder.path()).ownerId();
    const QDateTime Yesterday = QDateTime::currentDateTime().addDays(-1);
    for (const QFileInfo& Old :
         QDir::temp().entryInfoList({Prefix + "??????"}, QDir::Dirs | QDir::NoSymLinks))
        if (Old.ownerId() == User && Old.lastModified() < Yesterday)
            DeleteDirectoryTree(Old.filePath());
    return Folder.path();
}

void StartReportGenerator(const QString& Program, TReportResultData& Report, const QString& ProjectName,
                          const QString& Title)
{
    Report.SaveChapterFile();
    if (!ExecuteProcess(Program,
                        {"/content", QDir::toNativeSeparators(Report.ContextFileName()), "/outputdir",
                         QDir::toNativeSeparators(Report.ReportDirectory()), "/projectfilename", ProjectName,
                         "/desc", Title.isEmpty() ? QString(' ') : Title}))
        throw EReportFile(TranslateFormat("The report generator %s could not be started.", Program));
}
