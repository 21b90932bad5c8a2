/*
 * Finds the generator program, makes a folder for its input and starts it with the list of
 * chapters. The chapters must be written before the start, because the program reads them on its
 * own from then on.
 */
#include "report/ReportGenerator.h"

#include "core/program/ProgramLaunch.h"
#include "core/text/Translate.h"
#include "platform/Deletion.h"
#include "printing/ReportResultData.h"

#include <QCoreApplication>
#include <QDir>
#include <QStandardPaths>

QString FindReportGenerator()
{
    return QStandardPaths::findExecutable("ReportGenerator", {QCoreApplication::applicationDirPath()});
}

std::unique_ptr<TTemporaryFolder> CreateGeneratorFolder()
{
    const QString Stem = QDir::temp().filePath("SorvikReportGenerator-");
    // Must use the same stem as the new folder, or folders kept by earlier runs would not be
    // found.
    TTemporaryFolder::DeleteLeftovers(Stem);
    return std::make_unique<TTemporaryFolder>(Stem);
}

void StartReportGenerator(const QString& Program, TReportResultData& Report, const QString& ProjectName,
                          const QString& Title)
{
    // The program is given just the name of this file, so it has to be on disk first.
    Report.SaveChapterFile();
    // An empty title is passed as one blank, so that /desc still has a value.
    if (!ExecuteWithSwitches(Program, {{"/content", QDir::toNativeSeparators(Report.ContextFileName())},
                                       {"/outputdir", QDir::toNativeSeparators(Report.ReportDirectory())},
                                       {"/projectfilename", QDir::toNativeSeparators(ProjectName)},
                                       {"/desc", Title.isEmpty() ? QString(' ') : Title}}))
        throw EReportFile(TranslateFormat("The report generator %s could not be started.", Program));
}
