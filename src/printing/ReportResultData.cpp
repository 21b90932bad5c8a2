/*
 * Names, registers and saves the files of a report. Chapters are written in a working directory,
 * and when ReplacedFiles is not empty, length limits and overwrite checks look at the place in the
 * report directory where each file is to end up. The chapter list is sorted by number and saved as
 * XML. Failed writes are reported as exceptions, while files that may not be overwritten are
 * collected as skipped.
 */
#include "printing/ReportResultData.h"

#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "platform/SaveFile.h"
#include "platform/ShownPath.h"
#include "printing/ReportFileName.h"

#include <QDir>
#include <QRegularExpression>

namespace {

// File systems allow 255; an atomic write needs room for the suffix of its temporary file.
constexpr int MaxFileNameBytes = 240;
constexpr int MinTitleLength = 20; // with the number of the chapter
constexpr int SuffixLength = 3;    // a report that can't replace the former one goes to "FOLDER 2"

// Takes the first number in the description, level by level: "Table 2.10" gives {2, 10}, which
// sorts after {2, 9}, as text would not. A description without a number gives an empty list and
// sorts first.
std::vector<int> NumberOf(const TChapter& Chapter)
{
    static const QRegularExpression Number(R"(\d+(\.\d+)*)");
    std::vector<int> Levels;
    for (const QString& Level : Number.match(Chapter.Description).captured().split(u'.', Qt::SkipEmptyParts))
        Levels.push_back(CheckedInteger(Level, -1, 0, INT_MAX));
    return Levels;
}

QString WithSlash(const QString& Folder)
{
    const QString Path = QDir(Folder).absolutePath();
    return Path.endsWith(u'/') ? Path : Path + u'/';
}

} // namespace

int CompareChapterNumbers(const TChapter& A, const TChapter& B)
{
    const auto Order = NumberOf(A) <=> NumberOf(B);
    return Order < 0 ? -1 : Order > 0;
}

void TReportResultData::SetReportDirectory(const QString& Value)
{
    FReportDirectory = WithSlash(Value);
}

void TReportResultData::SetWorkingDirectory(const QString& Value)
{
    FWorkingDirectory = WithSlash(Value);
}

QString TReportResultData::ChapterFileName(const QString& Title, const QString& Extension) const
{
    // Otherwise "Phase_1", escaped in the caption of a table, would become "Phase__1".
    static const QRegularExpression Escaped(R"(\\([_^@#\\]))");
    // The length left for the title once the folder, extension and suffix are taken off the path
    // limit. With a limit of 250 and 60 characters for folder and extension, 250 - 3 - 60 = 187
    // remain. The clamp below keeps at least 20, even if the path then exceeds the limit.
    const int Room = LongestCommonPath() - SuffixLength - int(PlaceOf(FWorkingDirectory + Extension).size());
    QString Name = SanitizeReportFileName(QString(Title).replace(Escaped, "\\1"))
                       .left(std::clamp(Room, MinTitleLength, MaxFileNameBytes));
    std::ranges::replace_if(
        Name, [](QChar Character) { return Character < u' '; }, QChar(u' '));
    // The cut above counts UTF-16 units, but this limit counts UTF-8 bytes, of which one unit can
    // need three. A high surrogate at the end is half a character and goes too.
    while (!Name.isEmpty() &&
           (Name.back().isHighSurrogate() || (Name + Extension).toUtf8().size() > MaxFileNameBytes))
        Name.chop(1);
    return FWorkingDirectory + Name + Extension;
}

void TReportResultData::Add(const QString& ChapterNr, const QString& Description, const QString& Filename)
{
    FChapterList.push_back({ChapterNr, Description, Filename});
}

void TReportResultData::SaveChapterFile()
{
    // A stable sort leaves chapters with equal numbers in the order in which they were added.
    std::ranges::stable_sort(FChapterList,
                             [](const auto& A, const auto& B) { return CompareChapterNumbers(A, B) < 0; });
    QByteArray Xml;
    QXmlStreamWriter Writer(&Xml);
    Writer.setAutoFormatting(true);
    Writer.writeStartDocument();
    Writer.writeStartElement("Chapters");
    for (const TChapter& Chapter : FChapterList) {
        Writer.writeStartElement("Chapter");
        WriteXmlString(Writer, "Number", Chapter.ChapterNr);
        WriteXmlString(Writer, "Description", Chapter.Description);
        // Without its folder, the entry stays valid when the files move together.
        WriteXmlString(Writer, "File", QFileInfo(Chapter.Filename).fileName());
        Writer.writeEndElement();
    }
    Writer.writeEndDocument();
    SaveReportFile(ContextFileName(), Xml);
}

// A file that already exists under FileName itself needs permission, even if its final place is
// listed in ReplacedFiles. One that exists just at the final place is free if it is listed there.
// Refused files are remembered by their final place.
bool TReportResultData::CanWriteFile(const QString& FileName)
{
    const QString Place = PlaceOf(FileName);
    const bool IsFree =
        !QFileInfo::exists(FileName) && (!QFileInfo::exists(Place) || ReplacedFiles.contains(Place));
    const bool CanWrite = IsFree || MayOverwrite(Place);
    if (!CanWrite)
        FSkippedFiles += Place;
    return CanWrite;
}

QString TReportResultData::PlaceOf(const QString& FileName) const
{
    // With nothing to replace, files stay where they are written.
    return ReplacedFiles.isEmpty() ? FileName : FReportDirectory + QFileInfo(FileName).fileName();
}

bool TReportResultData::MayOverwrite(const QString& FileName)
{
    // Asks just while no general action is set. Without a callback to ask, oaNone counts as a
    // refusal.
    if (OverwriteAction != oaNone || !OnConfirmOverwrite)
        return OverwriteAction == oaOverwrite;
    const TOverwriteAnswer Answer = OnConfirmOverwrite(FileName);
    // Later conflicts are then settled without asking; otherwise the answer holds for this file
    // alone.
    if (Answer.ApplyToAll)
        OverwriteAction = Answer.Action;
    return Answer.Action == oaOverwrite;
}

void TReportResultData::Progress(std::int64_t NrRow, std::int64_t NrImages) const
{
    if (OnProgress)
        OnProgress(NrRow, NrImages);
}

void TReportResultData::CheckCancelled() const
{
    if (!ShouldContinue())
        throw EReportCancelled();
}

void SaveReportFile(const QString& FileName, const QByteArray& Bytes)
{
    // QSaveFile writes to a temporary file and replaces the target on commit, so a failure before
    // that leaves the former file intact.
    QSaveFile File(FileName);
    if (!File.open(QIODevice::WriteOnly) || !WriteAll(File, Bytes) || !CommitFile(File))
        throw EReportFile(TranslateFormat("Cannot write the file \"%s\": %s", FileName, File.errorString()));
}

void SaveReportText(const QString& FileName, const QString& Text)
{
    // The prefix is the UTF-8 byte order mark, by which readers can recognise the encoding of
    // plain text.
    SaveReportFile(FileName, "\xEF\xBB\xBF" + Text.toUtf8());
}
