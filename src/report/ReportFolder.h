#pragma once

#include <QStringList>

class TReportResultData;

// The folder of a report in separate files. A hidden list in it names what reports wrote there, so that the
// next one can replace exactly that.

// The folders that do not exist yet, down to Folder.
class TNewFolders
{
public:
    explicit TNewFolders(const QString& Folder);
    void RemoveEmpty() const;

private:
    QStringList FMissing; // the deepest first
};

// Whether files can be written there. The folder is created if need be; as a mere test, it is removed again.
[[nodiscard]] bool CreateReportFolder(const QString& Folder, bool IsTest);

// Those that still exist, with their folder.
QStringList FilesOfReports(const QString& Folder);
// Updates the list after a run. A complete report takes the place of Report.ReplacedFiles, or gets another
// folder if one of them cannot be replaced; another one leaves them as they are. Throws EReportFile.
void FinishReportFolder(TReportResultData& Report, bool IsComplete);

// "Report 2" beside "Report".
QString UnusedReportFolder(const QString& Folder);
