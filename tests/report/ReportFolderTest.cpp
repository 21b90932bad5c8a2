#include "report/ReportFolder.h"
#include "printing/ReportResultData.h"
#include "support/FolderHashes.h"
#include "support/OtherDrive.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>

#include <QDir>

using testing::ElementsAre;

namespace {

TEST(ReportFolder, AReportTakesTheFormerOnesPlaceOnlyWhenItIsComplete)
{
    const TProjectFolder Folder({"1 Old.TXT", "2 Both.TXT", "notes", "beside/x"});
    Folder.Write(".sorvik-report", "1 Old.TXT\n2 Both.TXT\n");
    for (const bool IsComplete : {false, true}) {
        TReportResultData Report;
        Report.SetReportDirectory(Folder(""));
        Report.SetWorkingDirectory(Folder("beside"));
        Report.ReplacedFiles = FilesOfReports(Report.ReportDirectory());
        for (const char* Title : {"2 Both", "notes"}) {
            const QString FileName = Report.ChapterFileName(Title, ".TXT");
            ASSERT_TRUE(Report.CanWriteFile(FileName));
            SaveReportFile(FileName, "new");
            EXPECT_FALSE(Report.CanWriteFile(FileName)) << "another chapter of the same name";
            Report.Add("1", Title, FileName);
        }
        const auto Before = FolderHashes(Folder(""));
        FinishReportFolder(Report, IsComplete);
        if (!IsComplete) {
            EXPECT_EQ(FolderHashes(Folder("")), Before);
        }
        EXPECT_EQ(Report.Problems.size(), IsComplete ? 0 : 1) << "says that the former one was kept";
        QFile::remove(Folder("beside/2 Both.TXT"));
        QFile::remove(Folder("beside/notes.TXT"));
    }
    EXPECT_EQ(BytesOfFile(Folder("2 Both.TXT")), "new");
    EXPECT_THAT(Folder.Contents(),
                ElementsAre(".sorvik-report", "2 Both.TXT", "beside", "beside/x", "notes", "notes.TXT"));
}

// A chapter of the former report is open in another program, and the server lets nobody replace it.
TEST(ReportFolder, AReportThatCannotReplaceTheFormerOneGetsAFolderOfItsOwn)
{
    const TProjectFolder Folder({"report/1 A.TXT", "report/2 B.TXT", "report/3 C.TXT"});
    Folder.Write("report/.sorvik-report", "1 A.TXT\n2 B.TXT\n3 C.TXT\n");
    TReportResultData Report;
    Report.SetReportDirectory(Folder("report"));
    Report.SetWorkingDirectory(Folder("report/.working"));
    ASSERT_TRUE(QDir().mkdir(Report.WorkingDirectory()));
    Report.ReplacedFiles = FilesOfReports(Report.ReportDirectory());
    for (const char* Title : {"1 A", "2 B"}) {
        const QString FileName = Report.ChapterFileName(Title, ".TXT");
        SaveReportFile(FileName, "new");
        Report.Add("1", Title, FileName);
    }
    {
        const TOtherDrive Server(Folder(""), {.FileInUse = Folder("report/2 B.TXT")});
        FinishReportFolder(Report, true);
    }
    EXPECT_TRUE(Report.Problems.join("").contains("2 B.TXT")) << Report.Problems.join("").toStdString();
    EXPECT_EQ(Report.ReportDirectory(), Folder("report 2/"));
    EXPECT_THAT(Folder.Contents(),
                ElementsAre("report", "report 2", "report 2/.sorvik-report", "report 2/1 A.TXT",
                            "report 2/2 B.TXT", "report/.sorvik-report", "report/.working", "report/1 A.TXT",
                            "report/2 B.TXT", "report/3 C.TXT"));
    EXPECT_EQ(BytesOfFile(Folder("report/1 A.TXT")), "x");
    EXPECT_EQ(BytesOfFile(Folder("report 2/1 A.TXT")), "new");
}

} // namespace
