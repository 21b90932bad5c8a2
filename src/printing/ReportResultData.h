#pragma once

#include "platform/SvkException.h"

#include <QStringList>

#include <functional>
#include <vector>

// A file of a report could not be written. The message names it.
class EReportFile : public ESvkException
{
    using ESvkException::ESvkException;
};

// The user stopped the report in the middle of a chapter; nothing of that chapter is left.
struct EReportCancelled
{
};

// One file of a report.
struct TChapter
{
    QString ChapterNr;   // "2.1.3"
    QString Description; // starts with the number
    QString Filename;    // with its folder
};

// Negative, zero or positive, by the first number in the descriptions: none, 1, 1.2, 1.10, 2.
int CompareChapterNumbers(const TChapter& A, const TChapter& B);

enum TOverwriteAction : std::uint8_t { oaNone, oaSkip, oaOverwrite };

// The state of one report while it is written. Every plot, table, tree and chart adds its chapter the same
// way:
//
//   const QString FileName = Report.ChapterFileName(Title, ".TXT");
//   SaveReportFile(FileName, Bytes);
//   Report.Add(ChapterNr, Title, FileName);
class TReportResultData
{
public:
    // Where the finished report goes, and where the chapters are written. Both end with a slash.
    const QString& ReportDirectory() const { return FReportDirectory; }
    const QString& WorkingDirectory() const { return FWorkingDirectory; }
    void SetReportDirectory(const QString& Value);
    void SetWorkingDirectory(const QString& Value);

    std::vector<int> Steps;         // those that the report covers
    QStringList Problems;           // what had to be left out, for the user
    int ChaptersWithoutResults = 0; // left out because their step lacks the quantity

    // --- Chapters
    // In the working folder. A title (markup) that is too long for a file name loses its end, so that other
    // programs can open the file in its place.
    QString ChapterFileName(const QString& Title, const QString& Extension) const;
    void Add(const QString& ChapterNr, const QString& Description, const QString& Filename);
    const std::vector<TChapter>& Chapters() const { return FChapterList; }
    // Sorts the chapters and lists them for the report generator. Throws EReportFile.
    void SaveChapterFile();
    QString ContextFileName() const { return FWorkingDirectory + "Context.xml"; }

    // --- Existing files
    struct TOverwriteAnswer
    {
        TOverwriteAction Action = oaNone;
        bool ApplyToAll = false;
    };
    // Asks the user. Without it, an existing file is skipped.
    std::function<TOverwriteAnswer(const QString& FileName)> OnConfirmOverwrite;
    // The answer for all further conflicts, once there is one.
    TOverwriteAction OverwriteAction = oaNone;
    // The former report, whose place this one takes when it is complete: until then its chapters lie
    // elsewhere, in the working folder.
    QStringList ReplacedFiles;
    bool CanWriteFile(const QString& FileName);
    // Where a file of the working folder belongs in the end.
    QString PlaceOf(const QString& FileName) const;
    // For which CanWriteFile returned false.
    const QStringList& SkippedFiles() const { return FSkippedFiles; }

    // --- Progress
    // Receives what was written since the last call.
    using TProgressFunc = std::function<void(std::int64_t NrRow, std::int64_t NrImages)>;
    TProgressFunc OnProgress;
    void Progress(std::int64_t NrRow, std::int64_t NrImages) const;
    // Called at intervals within a long chapter; returns whether to continue.
    std::function<bool()> OnWorking;
    bool ShouldContinue() const { return !OnWorking || OnWorking(); }
    // Throws EReportCancelled.
    void CheckCancelled() const;

private:
    QString FReportDirectory, FWorkingDirectory;
    bool MayOverwrite(const QString& FileName);

    QStringList FSkippedFiles;
    std::vector<TChapter> FChapterList;
};

// Both replace the file only by a complete one, and throw EReportFile.
void SaveReportFile(const QString& FileName, const QByteArray& Bytes);
// UTF-8 with signature.
void SaveReportText(const QString& FileName, const QString& Text);
