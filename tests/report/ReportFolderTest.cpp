#include "report/ReportFolder.h"
#include "printing/ReportResultData.h"
#include "support/FolderHashes.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>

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

} // namespace
