/*
 * Writes a large block, opens the file and cuts it short behind the reader's back. The next value
 * asked for must then raise EBinaryFile.
 */
#include "storage/blocks/BinaryFile.h"

#include "storage/blocks/BlockWriter.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

// On Windows, nobody can write a file while this program reads it.
TEST(OpenBinaryFile, NoticesThatALargeFileHasChanged)
{
    const QTemporaryDir Folder;
    const QString Path = Folder.filePath("Project.dat");
    const std::vector<double> Values(300000, 1.5);
    {
        TBlockWriter Writer(Path);
        Writer.Write("VALUES_", std::span<const double>(Values));
        Writer.Commit();
    }
    const TBinaryFile File(Path);
    QFile Overwritten(Path);
    ASSERT_TRUE(Overwritten.open(QIODevice::ReadWrite));
    // The block holds 300000 doubles, 2.4 million bytes, so 100 bytes can't contain it.
    Overwritten.resize(100);
    EXPECT_THROW(File.GetDblValue("VALUES_", 0), EBinaryFile);
}
