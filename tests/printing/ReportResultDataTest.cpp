/*
 * Exercises the files of a report on a real folder: the chapter list that is saved as XML, the
 * names that are made from chapter titles, and writing when the folder is missing, the disk is
 * full or the file exists. Making a name, writing and asking before an overwrite are separate
 * calls, so a test can take them one by one.
 */
#include "printing/ReportResultData.h"

#include "core/text/Xml.h"
#include "platform/ShownPath.h"
#include "support/FullDisk.h"
#include "support/ProjectFolder.h"

#include <QFile>
#include <QFileInfo>

#include <gmock/gmock.h>

TEST(ReportResultData, ListsTheChaptersInTheOrderOfTheirNumbers)
{
    const TProjectFolder Folder;
    TReportResultData Report;
    Report.SetWorkingDirectory(Folder(""));
    // The parts of a number must be compared as numbers: 1.2 comes before 1.10 and 2 before 10,
    // where sorting as text would reverse both. The chapter without a number comes first.
    for (const QString Description : {"2 w", "#1.10 u_x#", "10 z\\_1", "1.2 <y>", "none", "1 v"})
        Report.Add(Description.section(' ', 0, 0), Description, Report.ChapterFileName(Description, ".TXT"));
    Report.SaveChapterFile();

    QFile File(Folder("Context.xml"));
    ASSERT_TRUE(File.open(QIODevice::ReadOnly));
    QStringList Lines;
    for (const TXmlNode& Chapter : TXmlNode::Parse(File.readAll()).Children())
        Lines += Chapter.String(u"Description") + '|' + Chapter.String(u"File");
    EXPECT_EQ(Lines.join(';'), "none|none.TXT;1 v|1 v.TXT;1.2 <y>|1.2 _y_.TXT;#1.10 u_x#|1.10 u_x.TXT;"
                               "2 w|2 w.TXT;10 z\\_1|10 z_1.TXT");
}

TEST(ReportResultData, ALongTitleStillGivesAFileThatCanBeReplaced)
{
    const TProjectFolder Folder;
    TReportResultData Report;
    Report.SetWorkingDirectory(Folder(""));
    // The second word is a single character of two UTF-16 units, so a cut in its middle would
    // leave a broken name.
    for (const QString Word : {"开挖", "𠮷", "wall "}) {
        const QString FileName = Report.ChapterFileName("2.1.3 ../a\n" + Word.repeated(200), ".PNG");
        EXPECT_TRUE(FileName.startsWith(Folder("2.1.3 .._a " + Word)) && FileName.endsWith(".PNG"));
        EXPECT_LE(FileName.size() + 2, LongestCommonPath()); // also in "FOLDER 2"
        SaveReportFile(FileName, "old");
        SaveReportFile(FileName, "newer");
        EXPECT_TRUE(Folder.Contents().contains(QFileInfo(FileName).fileName()));
        EXPECT_EQ(QFileInfo(FileName).size(), 5);
    }
    EXPECT_THROW(SaveReportFile(Folder("gone/1.TXT"), "x"), EReportFile);
}

TEST(ReportResultData, AFullDiskKeepsTheOldFileAndGivesItsReason)
{
    const TProjectFolder Folder({"1.PNG"});
    const TFullDisk Full(1000);
    // Small writes are buffered, large ones are not.
    for (const int Size : {2000, 100'000})
        EXPECT_THAT([&] { SaveReportFile(Folder("1.PNG"), QByteArray(Size, 'a')); },
                    testing::ThrowsMessage<EReportFile>(testing::EndsWith(TFullDisk::Reason.toStdString())));
    // A failed write must also leave no temporary file behind.
    EXPECT_EQ(Folder.Contents(), QStringList{"1.PNG"});
    EXPECT_EQ(QFileInfo(Folder("1.PNG")).size(), 1);
}

TEST(ReportResultData, AsksBeforeOverwritingUntilAnAnswerIsForAll)
{
    const TProjectFolder Folder({"1.PNG"});
    const struct
    {
        TReportResultData::TOverwriteAnswer Answer;
        bool Writes;
        int Questions;
    } Cases[] = {{{oaOverwrite, false}, true, 2},
                 {{oaOverwrite, true}, true, 1},
                 {{oaSkip, false}, false, 2},
                 {{oaSkip, true}, false, 1},
                 {{oaNone, true}, false, 2}};
    for (const auto& Case : Cases) {
        TReportResultData Report;
        int Questions = 0;
        Report.OnConfirmOverwrite = [&](const QString&) { return ++Questions, Case.Answer; };
        EXPECT_EQ(Report.CanWriteFile(Folder("1.PNG")), Case.Writes);
        EXPECT_EQ(Report.CanWriteFile(Folder("1.PNG")), Case.Writes);
        // There is no such file, so even a remembered oaSkip must not prevent this write.
        EXPECT_TRUE(Report.CanWriteFile(Folder("2.PNG")));
        EXPECT_EQ(Questions, Case.Questions) << &Case - Cases;
    }
}
