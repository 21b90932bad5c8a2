#include "platform/IniFile.h"

#include "support/ProjectFolder.h"

#include <gtest/gtest.h>

TEST(IniFile, ReadsWhatWindowsProgramsWrite)
{
    const TIniFile File(
        "\xEF\xBB\xBF; made by hand\r\n[Project]\r\nDescription= a, b;c \\x41 = \"d\" \r\n"
        "VERSION=6\r\nbroken=6x\r\nno value\r\n=no name\r\n[phase0]\nStartStep=-7\nLog=00fF10");
    EXPECT_EQ(File.Sections(), QStringList({"Project", "phase0"}));
    EXPECT_EQ(File.Keys("PROJECT"), QStringList({"Description", "VERSION", "broken"}));
    EXPECT_EQ(File.ReadString("project", "description"), "a, b;c \\x41 = \"d\"");
    EXPECT_EQ(File.ReadInteger("Project", "Version", 1), 6);
    EXPECT_EQ(File.ReadInteger("Project", "broken", 3), 3);
    EXPECT_EQ(File.ReadInteger("Phase0", "startstep"), -7);
    EXPECT_EQ(File.ReadBinary("Phase0", "Log"), QByteArray::fromHex("00ff10"));
    EXPECT_FALSE(File.HasSection("Phase1"));
    EXPECT_FALSE(File.HasKey("Project", ""));
    EXPECT_FALSE(File.HasSection(""));
    EXPECT_TRUE(TIniFile("[a]\n\xEF\xBB\xBF[b]").HasSection("b")); // two joined files
    EXPECT_EQ(TIniFile("[a]\n\xB0\x46=\x80").ReadString("A", "°f"), "€");
}

TEST(IniFile, KeepsWhatItDoesNotKnowWhenWritten)
{
    const TProjectFolder Folder;
    TIniFile File("; note\r\n[A]\r\nx=1\r\n; more\r\ny=2\r\n");
    File.WriteString("a", "X", "two\r\nlines");
    File.WriteInteger("B", "n", 5);
    File.WriteBinary("B", "bytes", QByteArray::fromHex("00ff10"));
    File.Save(Folder("new.ini"));

    const TIniFile Again = TIniFile::Load(Folder("new.ini"));
    EXPECT_EQ(Again.Contents().toStdString(),
              "; note\r\n[A]\r\nx=two lines\r\n; more\r\ny=2\r\n[B]\r\nn=5\r\nbytes=00FF10\r\n");
    EXPECT_THROW(TIniFile::Load(Folder("none.ini")), EIniFile);
    EXPECT_THROW(File.Save(Folder("none/new.ini")), EIniFile);
}
