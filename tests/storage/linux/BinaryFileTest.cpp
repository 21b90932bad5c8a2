#include "storage/blocks/BinaryFile.h"

#include "storage/blocks/BlockWriter.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

// On Windows, nobody can write a file while this program reads it, and Wine doesn't replace one.
TEST(OpenBinaryFile, NoticesThatALargeFileHasChanged)
{
    const QTemporaryDir Folder;
    const QString Path = Folder.filePath("Project.dat");
    const std::vector<double> Values(300000, 1.5);
    {
        TBlockWriter Writer(Path);
        Writer.Write("VALUES_", std::span<const double>(Values));
        Writer.Write("SECOND_", std::span<const double>(Values));
        Writer.Commit();
    }
    TBinaryFile File(Path);
    EXPECT_EQ(File.GetDblValue("VALUES_", 299999), 1.5);
    // A save replaces the file; what was not read yet comes from the old one.
    File.SetDblValue("VALUES_", 0, 2);
    File.Save();
    EXPECT_EQ(TBinaryFile(Path).GetDblValue("SECOND_", 7), 1.5);
    EXPECT_EQ(TBinaryFile(Path).GetDblValue("VALUES_", 0), 2);

    const TBinaryFile Second(Path);
    QFile Overwritten(Path);
    ASSERT_TRUE(Overwritten.open(QIODevice::ReadWrite));
    Overwritten.resize(100);
    EXPECT_THROW(Second.GetDblValue("VALUES_", 0), EBinaryFile);
}
