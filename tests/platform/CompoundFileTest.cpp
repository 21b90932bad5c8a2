#include "platform/CompoundFileWriter.h"

#include "support/ProjectFolder.h"

#include <QBuffer>
#include <QFile>

#include <gtest/gtest.h>

namespace {
void WriteProject(const QString& FileName)
{
    WriteCompoundStream(FileName, "GEO/W_GENERAL", "wide");
    WriteCompoundStream(FileName, "GEO/GENERAL", "old");
    WriteCompoundStream(FileName, "GEO/Params", QByteArray(10000, 'p'));
    WriteCompoundStream(FileName, "SVKLEVEL", "");
}
} // namespace

TEST(CompoundFile, ReadsStreamsByTheirPath)
{
    const TProjectFolder Folder;
    const QString FileName = Folder("Dämme.SVK");
    WriteProject(FileName);
    const TCompoundFile File(FileName);
    EXPECT_TRUE(File.HasStorage("geo"));
    EXPECT_FALSE(File.HasStorage("GEO/GENERAL"));
    EXPECT_FALSE(File.HasStorage("BATCH"));
    EXPECT_EQ(File.ReadStream("SVKLEVEL"), "");
    EXPECT_EQ(File.ReadStream("GEO"), std::nullopt);
    EXPECT_EQ(File.ReadStream("GEO/GENERAL/deeper"), std::nullopt);

    const auto General = File.ReadNewestStream("GEO/GENERAL");
    ASSERT_TRUE(General);
    EXPECT_TRUE(General->IsWide);
    EXPECT_EQ(General->Bytes, "wide");
    const auto Params = File.ReadNewestStream("GEO/Params");
    ASSERT_TRUE(Params);
    EXPECT_FALSE(Params->IsWide);
    EXPECT_EQ(Params->Bytes, QByteArray(10000, 'p'));
    EXPECT_FALSE(File.ReadNewestStream("GEO/none"));
    ASSERT_TRUE(QFile::resize(FileName, 0)); // another program writes it anew
    EXPECT_EQ(File.ReadStream("GEO/Params"), QByteArray(10000, 'p'));
}

// Memory for all of it would end the program.
TEST(CompoundFile, ADamagedFileOfAnySizeIsRefused)
{
    const TProjectFolder Folder;
    const QString FileName = Folder("Dam.SVK");
    WriteProject(FileName);
    ASSERT_TRUE(QFile::resize(FileName, qint64(1) << 42));
    EXPECT_THROW(const TCompoundFile File(FileName), ECompoundFile);
}

TEST(CompoundFile, ANewerStreamTakesThePlaceOfTheOlder)
{
    const TProjectFolder Folder({"text.SVK"});
    const QString FileName = Folder("Dam.SVK");
    WriteCompoundStream(FileName, "GEO/Title", "old");
    WriteCompoundStream(FileName, "geo/w_title", "new");
    WriteCompoundStream(FileName, "GEO/Deep/er", "deep");
    const TCompoundFile File(FileName);
    EXPECT_EQ(File.Elements("GEO"), QStringList({"Deep", "w_title"}));
    EXPECT_EQ(File.ReadStream("GEO/W_Title"), "new");
    EXPECT_EQ(File.ReadStream("GEO/Deep/er"), "deep");
    EXPECT_THROW(WriteCompoundStream(FileName, "GEO/W_Title/deeper", "lost"), ECompoundFile);
    EXPECT_THROW(WriteCompoundStream(Folder("text.SVK"), "Title", ""), ECompoundFile);
}

TEST(CompoundFile, DamagedFilesAreReportedOrReadInPart)
{
    const TProjectFolder Folder({"text.SVK"});
    Folder.Write("empty.SVK", "");
    for (const char* Name : {"text.SVK", "empty.SVK", "none.SVK"})
        EXPECT_THROW(TCompoundFile(Folder(Name)), ECompoundFile) << Name;

    WriteProject(Folder("good.SVK"));
    QFile Good(Folder("good.SVK"));
    ASSERT_TRUE(Good.open(QIODevice::ReadOnly));
    const QByteArray Bytes = Good.readAll();
    for (int Offset = 0; Offset < Bytes.size(); Offset += 37) {
        Folder.Write("bad.SVK", QByteArray(Bytes).replace(Offset, 4, "\xFF\xFF\xFF\x7F"));
        try {
            const TCompoundFile Bad(Folder("bad.SVK"));
            for (const char* Path : {"GEO/GENERAL", "GEO/Params", "SVKLEVEL"})
                EXPECT_LE(Bad.ReadStream(Path).value_or("").size(), Bytes.size());
        } catch (const ECompoundFile&) {
        }
    }
}

TEST(CompoundFile, TextsHaveACount)
{
    const struct
    {
        const char* Bytes;
        const char* Text;
    } Cases[] = {{"02000000e4004200", "äB"},
                 {"030000006100 6200", ""},
                 {"ffffffff6100", ""},
                 {"ffffff7f6100", ""},
                 {"0000", ""},
                 {"00000000", ""}};
    for (const auto& Case : Cases) {
        QByteArray Bytes = QByteArray::fromHex(Case.Bytes);
        QBuffer Stream(&Bytes);
        Stream.open(QIODevice::ReadOnly);
        EXPECT_EQ(ReadStreamString(Stream), Case.Text) << Case.Bytes;
    }
    QBuffer Stream;
    Stream.open(QIODevice::ReadWrite);
    WriteStreamString(Stream, "äB");
    EXPECT_EQ(Stream.data().toHex(), "02000000e4004200");
}
