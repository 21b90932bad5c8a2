/*
 * Unpacks archives into real folders and compares FolderHashes before and after. Opening a
 * TPackedProject finds the project among the entries and throws EPackedProject if there is not
 * exactly one. Unpack then replaces the project file and its data folder, or leaves the folder as
 * it was when it is cancelled or fails. Conflicts, ProjectFileName and IsUnpacked tell what would
 * be replaced, where the project goes and whether it is there already.
 */
#include "project/PackedProject.h"

#include "core/text/TextCodecs.h"
#include "support/FolderHashes.h"
#include "support/OtherDrive.h"
#include "support/ProjectFolder.h"
#include "support/ZipFile.h"

#include <QDataStream>
#include <QScopeGuard>

#include <gmock/gmock.h>

#include <clocale>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

TEST(PackedProject, ReplacesTheWholeDataFolderAndNothingElse)
{
    // A copy, because later calls of setlocale may overwrite the string that the pointer refers
    // to.
    const std::string Former = std::setlocale(LC_CTYPE, nullptr);
    const QScopeGuard Restore([&] { std::setlocale(LC_CTYPE, Former.c_str()); });
    std::setlocale(LC_CTYPE, "C"); // which knows none of these names
    const TProjectFolder Folder({"dam.svk", "dam.dta/dam.099", "Other.SVK", "Dam/report"});
    const QString Zip = Folder("ダム (1).svkzip");
    WriteZip(Zip, {{"Dam.DTA\\Dam.001", "step"},
                   {"./Dam.SVK", "new"},
                   {"Dam.DTA/表示.png"},
                   // These are no part of a project.
                   {"Dam/notes"},
                   {".profile"},
                   {".SVK"},
                   {"Other.txt"},
                   {"Dam.SVKZIP"}});
    ASSERT_TRUE(TPackedProject::IsPacked(Zip));
    const TPackedProject Packed(Zip);
    // Conflicts have the spelling found on the disk, the project file that of the archive. Names
    // that differ only in case are the same project.
    EXPECT_THAT(Packed.Conflicts(), ElementsAre(Folder("dam.dta"), Folder("dam.svk")));
    EXPECT_EQ(Packed.ProjectFileName(), Folder("Dam.SVK"));

    const auto Before = FolderHashes(Folder(""));
    // The callback stops the work once 0.6 or more is done. Unpack then returns false and does not
    // throw.
    EXPECT_FALSE(Packed.Unpack([](double Done, const QString&) { return Done < 0.6; }));
    EXPECT_EQ(FolderHashes(Folder("")), Before) << "after cancelling";

    ASSERT_TRUE(Packed.Unpack());
    using testing::Key;
    // dam.099 is gone because the data folder is replaced, not merged. "Dam/report" stays, since a
    // folder without the ending of a data folder is no part of the project.
    EXPECT_THAT(FolderHashes(Folder("")),
                ElementsAre(Key("Dam"), Key("Dam.DTA"), Key("Dam.DTA/Dam.001"), Key("Dam.DTA/表示.png"),
                            Key("Dam.SVK"), Key("Dam/report"), Key("Other.SVK"), Key("ダム (1).svkzip")));
    EXPECT_EQ(BytesOfFile(Folder("Dam.DTA/Dam.001")), "step");
}

TEST(PackedProject, IsUnpackedOnDrivesThatAreNoDisksOfThisComputer)
{
    using enum TDriveHabits::TQuota;
    // Such a drive accepts the writes and reports that it is full only at the flush or at the
    // close, so Unpack has to notice both before it gives up the former files.
    for (const auto Quota : {UsedWhenFlushed, UsedWhenClosed}) {
        const TProjectFolder Folder({"Dam.SVK"});
        WriteZip(Folder("Dam.SVKZIP"), {{"Dam.SVK", "new"}, {"Dam.DTA/Dam.001", "step"}});
        const auto Before = FolderHashes(Folder(""));
        const TOtherDrive Network(Folder(""), {.Quota = Quota});
        EXPECT_THAT(
            [&] { std::ignore = TPackedProject(Folder("Dam.SVKZIP")).Unpack(); },
            testing::ThrowsMessage<EPackedProject>(HasSubstr(TOtherDrive::QuotaIsUsedUp.toStdString())));
        EXPECT_EQ(FolderHashes(Folder("")), Before) << int(Quota);
    }
    const TProjectFolder Folder;
    WriteZip(Folder("Dam.SVKZIP"), {{"Dam.SVK", "new"}}, 1714979289);
    // Locks, a known size and exact seconds may all be missing. Unpacking must do without them,
    // and IsUnpacked must still recognize the result.
    const TOtherDrive Stick(Folder(""), {.HasLocks = false, .HasSize = false, .HasEverySecond = false});
    const TPackedProject Packed(Folder("Dam.SVKZIP"));
    ASSERT_TRUE(Packed.Unpack());
    EXPECT_TRUE(Packed.IsUnpacked());
}

TEST(PackedProject, LeavesOutAFolderAroundTheProject)
{
    const TProjectFolder Folder({"sent/x", "home/x"});
    const QString Zip = Folder("sent/Dam.SVKZIP");
    // "For Anna" is dropped from the paths although "__MACOSX" lies beside it. The .SVK inside the
    // data folder does not count as a second project, and the letter is left out.
    WriteZip(Zip,
             {{"For Anna/Dam.SVK"}, {"For Anna/Dam.DTA/data.SVK"}, {"For Anna/letter"}, {"__MACOSX/._x"}});
    TPackedProject Packed(Zip);
    EXPECT_EQ(Packed.ProjectFileName(), Folder("sent/Dam.SVK"));
    // This only chooses the target folder. Nothing is written before Unpack, hence the false from
    // IsUnpacked.
    Packed.UnpackInto(Folder("home"));
    EXPECT_EQ(Packed.ProjectFileName(), Folder("home/Dam.SVK"));
    EXPECT_FALSE(Packed.IsUnpacked());
    ASSERT_TRUE(Packed.Unpack());
    EXPECT_THAT(Folder.Contents(),
                ElementsAre("home", "home/Dam.DTA", "home/Dam.DTA/data.SVK", "home/Dam.SVK", "home/x", "sent",
                            "sent/Dam.SVKZIP", "sent/x"));

    // A file that the archive does not have makes no difference, but changed content of one that
    // it has does.
    WriteBytes(Folder("home/Dam.DTA/data.SVS"), "views");
    EXPECT_TRUE(Packed.IsUnpacked());
    WriteBytes(Folder("home/Dam.DTA/data.SVK"), "changed");
    EXPECT_FALSE(Packed.IsUnpacked());

    // Which of the two?
    WriteZip(Zip, {{"a/Dam.SVK"}, {"b/Dam.SVK"}});
    EXPECT_THROW(TPackedProject{Zip}, EPackedProject);
    // The only .SVK here lies in a data folder, so there is no project at all.
    WriteZip(Zip, {{"Dam.DTA/data.SVK"}});
    EXPECT_THROW(TPackedProject{Zip}, EPackedProject);
}

// In Japanese and Chinese code pages, the second byte of a common character is a backslash.
TEST(PackedProject, KeepsFoldersTogetherInEveryCodePage)
{
    const QByteArray Name = "\x95\x5C\x8E\xA6";
    // The stored code page would otherwise stay in force for the tests that follow.
    const auto Restore = qScopeGuard([] { StoreCodePage({}); });
    // In 932 the backslash byte belongs to the first character. In 1252 it stands alone and
    // becomes an underscore instead of splitting the path, so the project file and its data folder
    // keep the same stem.
    for (const auto& [CodePage, Decoded] : {std::pair("932", "表示"), std::pair("1252", "•_Ž¦")})
        for (const char* Separator : {"/", "\\"}) {
            StoreCodePage(CodePage);
            const TProjectFolder Folder({"x"});
            const QString Zip = Folder("Dam.SVKZIP");
            WriteZip(Zip, {{"NAME.SVK"}, {QByteArray("NAME.DTA") + Separator + "NAME.001"}});
            // "NAME" and its replacement both have four bytes, so the lengths and offsets in the
            // archive stay right.
            WriteBytes(Zip, BytesOfFile(Zip).replace("NAME", Name)); // not marked as UTF-8
            const TPackedProject Packed(Zip);
            ASSERT_TRUE(Packed.Unpack());
            const QString Stem = QString::fromUtf8(Decoded);
            EXPECT_EQ(Packed.ProjectFileName(), Folder(Stem + ".SVK"));
            EXPECT_TRUE(QFile::exists(Folder(Stem + ".DTA/" + Stem + ".001"))) << CodePage << Separator;
        }
}

// Has the directory found as in a file of more than 4 GB, where its place takes 64 bits.
void MakeZip64(QByteArray& Zip)
{
    // Offset of the four-byte field in the end record that says where the central directory
    // starts.
    constexpr int PlaceOfDirectory = 16;
    const qsizetype End = Zip.lastIndexOf("PK\5\6");
    // Both are qint64 because the stream writes each with the width of its type, and the 64-bit
    // record needs eight bytes here.
    const qint64 Directory = Zip.indexOf("PK\1\2"), Count = Zip.count("PK\1\2");
    QByteArray End64;
    QDataStream Stream(&End64, QIODevice::WriteOnly);
    Stream.setByteOrder(QDataStream::LittleEndian);
    // Written raw, since the stream would put a length before a string. The 44 is the size of what
    // follows that field: 2 + 2 + 4 + 4 and four times 8 bytes.
    Stream.writeRawData("PK\6\6", 4);
    Stream << qint64(44) << qint16(45) << qint16(45) << qint32(0) << qint32(0) << Count << Count
           << qint64(End - Directory) << Directory;
    Stream.writeRawData("PK\6\7", 4);
    // The locator points to End because the 64-bit record is inserted exactly there, in front of
    // the old end record.
    Stream << qint32(0) << qint64(End) << qint32(1);
    // The field is overwritten before the insertion moves it. All bits set tell a reader to take
    // the place from the 64-bit record.
    Zip.replace(End + PlaceOfDirectory, 4, "\xFF\xFF\xFF\xFF").insert(End, End64);
}

// The file manager of Windows calls its system DOS, and packs names as its console has them.
TEST(PackedProject, KeepsTheUmlautsOfWesternComputers)
{
    // The same letter is 0x94 in the console's code page and 0xF6 in that of the windows. The
    // system noted in the entry decides which one applies.
    for (const auto& [System, Name, IsLarge] :
         {std::tuple('\0', "B\x94schung", false), std::tuple('\3', "B\xF6schung", false),
          std::tuple('\0', "B\x94schung", true)}) {
        const TProjectFolder Folder({"x"});
        const QString Zip = Folder("Dam.SVKZIP");
        WriteZip(Zip, {{"12345678.SVK"}, {"12345678.DTA/data.SVK"}});
        QByteArray Bytes = BytesOfFile(Zip).replace("12345678", Name);
        // Each directory entry starts with a four-byte signature and a two-byte version, whose
        // upper byte, at offset 5, names the system. ++Entry steps past the match, or the search
        // would find it again forever.
        for (qsizetype Entry = 0; (Entry = Bytes.indexOf("PK\1\2", Entry)) >= 0; ++Entry)
            Bytes[Entry + 5] = System;
        if (IsLarge)
            MakeZip64(Bytes);
        WriteBytes(Zip, Bytes);
        EXPECT_EQ(TPackedProject(Zip).ProjectFileName(), Folder(QString::fromUtf8("Böschung.SVK")))
            << int(System);
    }
}

TEST(PackedProject, ChangesNothingWhenItIsUnsafeOrDamaged)
{
    using TDamage = void (*)(QByteArray&);
    const struct
    {
        const char* Case;
        std::vector<TZipEntry> Entries;
        const char* Message;
        // Rows without damage keep the archive as written. An empty Message matches any text, for
        // cases where only the refusal matters.
        TDamage Damage = [](QByteArray&) {};
    } Rows[] = {
        {"parent folder", {{"Dam.DTA/../../escaped"}}, "outside"},
        {"parent folder, backslashes", {{"..\\escaped"}}, "outside"},
        {"absolute", {{"/tmp/escaped"}}, "outside"},
        {"drive", {{"C:\\escaped"}}, "outside"},
        {"link", {{"Dam.DTA", "..", true}, {"Dam.DTA/escaped"}}, "link"},
        {"too many", {{"a"}, {"b"}, {"c"}}, "too large"},
        {"too large", {{"a", QByteArray(2000, 'x')}}, "too large"},
        {"twice", {{"Dam.SVK"}}, "Could not write"},
        {"no project",
         {},
         "Unable to find project",
         [](QByteArray& Zip) { Zip.replace("Dam.SVK", "Dam.TXT"); }},
        {"cut short", {{"a"}}, "", [](QByteArray& Zip) { Zip.chop(Zip.size() / 2); }},
        {"wrong checksum",
         {{"Dam.a"}},
         "CRC",
         [](QByteArray& Zip) {
             Zip.replace("\x83\x16\xDC\x8C", "1234"); /* of "x" */
         }},
        {"larger than declared",
         {{"Dam.a", QByteArray(100000, 'x')}},
         "",
         [](QByteArray& Zip) { Zip.replace(QByteArray("\xA0\x86\x01\0", 4), QByteArray("\x01\0\0\0", 4)); }},
    };
    for (const auto& Row : Rows) {
        SCOPED_TRACE(Row.Case);
        // The project lies one folder down, so that "../escaped" would land inside Folder and show
        // up in the hashes.
        const TProjectFolder Folder({"projects/Dam.SVK"});
        const QString Zip = Folder("projects/Dam.SVKZIP");
        // Every archive starts with this entry, so the row "twice" has it two times and "too many"
        // comes to four entries.
        std::vector<TZipEntry> Entries = {{"Dam.SVK", "new"}};
        Entries.insert(Entries.end(), Row.Entries.begin(), Row.Entries.end());
        WriteZip(Zip, Entries);
        QByteArray Bytes = BytesOfFile(Zip);
        Row.Damage(Bytes);
        WriteBytes(Zip, Bytes);

        const auto Before = FolderHashes(Folder(""));
        // Four entries exceed the limit of 3, and 2000 bytes that of 1000. "larger than declared"
        // states 1 byte in place of 100000, so the declared sizes alone do not reveal it.
        const auto Unpack = [&] { return TPackedProject(Zip, {.MaxEntries = 3, .MaxBytes = 1000}).Unpack(); };
        EXPECT_THAT(Unpack, testing::ThrowsMessage<EPackedProject>(HasSubstr(Row.Message)));
        EXPECT_EQ(FolderHashes(Folder("")), Before);
    }
}

} // namespace
