/*
 * Checks the block file in its binary and its text form. The helpers at the top build the expected
 * bytes by hand, independent of the writer, so files can be compared byte by byte and damaged on
 * purpose. Most tests write a file into the fixture's own folder, open it with TBinaryFile and ask
 * for blocks by name and type. The cache mode decides what may be changed after opening: all,
 * single values in place, or nothing. Later tests cover round trips, damaged input, locks and
 * saving a file onto itself.
 */
#include "storage/blocks/BinaryFile.h"

#include "platform/FileLock.h"
#include "storage/blocks/BlockWriter.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <QtEndian>

#include <gmock/gmock.h>

#include <functional>

namespace {

using testing::ElementsAre;

// The lowest byte comes first on any machine: 258 becomes 02 01 00 00.
QByteArray LittleEndian(std::uint32_t Value)
{
    QByteArray Bytes(4, '\0');
    qToLittleEndian(Value, Bytes.data());
    return Bytes;
}

// A block takes 16 bytes besides its contents: two marks of 2, a name of 7 with a type letter, and
// a size of 4. The size counts the contents alone.
QByteArray Block(const QByteArray& FullName, const QByteArray& Contents)
{
    return "$$" + FullName + "##" + LittleEndian(std::uint32_t(Contents.size())) + Contents;
}

QByteArray Integers(std::initializer_list<std::uint32_t> Values)
{
    QByteArray Bytes;
    for (const std::uint32_t Value : Values)
        Bytes += LittleEndian(Value);
    return Bytes;
}

// A header has a fixed length of 80 bytes, and unused ones are 1A.
const QByteArray Header(80, '\x1A');
// An empty block that closes the file. What follows it is not read as blocks.
const QByteArray End = Block("ENDOFFII", {});

class BinaryFile : public testing::Test
{
protected:
    QString Path(const QString& Name = "Project.dat") const { return FFolder.filePath(Name); }

    // Replaces the whole file. It is closed when the function returns, so the caller can open the
    // path at once.
    QString Write(const QByteArray& Bytes) const
    {
        QFile File(Path());
        EXPECT_TRUE(File.open(QIODevice::WriteOnly));
        File.write(Bytes);
        return Path();
    }

    QByteArray Read(const QString& Name = "Project.dat") const
    {
        QFile File(Path(Name));
        EXPECT_TRUE(File.open(QIODevice::ReadOnly));
        return File.readAll();
    }

    QTemporaryDir FFolder;
};

// Other types of exception pass through and fail the test. The text for no exception differs from
// the expected messages, so a comparison fails then, too.
template <typename F> QString MessageOf(F Action)
{
    try {
        Action();
    } catch (const EBinaryFile& Error) {
        return Error.Message();
    }
    return "no exception";
}

TEST_F(BinaryFile, WritesTheBytesThatTheKernelReads)
{
    TBlockWriter Writer(Path());
    Writer.Write("General", std::span<const std::int32_t>(std::array{1, 2, 3}));
    Writer.Commit();
    const QByteArray General = Block("GENERALI", Integers({1, 2, 3}));
    EXPECT_EQ(Read(), Header + General + End);
    // 80 for the header, 16 + 12 for the block and 16 for the end.
    EXPECT_EQ(Read().size(), 124);

    TBlockWriter More(Path(), "Header text");
    More.Write("VALUES_", std::span<const double>(std::array{-2.5}));
    // The size of a container includes the blocks inside with their own 16 bytes, so it is known
    // only at its end.
    More.BeginContainer("OUTER__");
    More.BeginContainer("INNER__");
    More.Write("BYTES__", std::span<const std::uint8_t>(std::array<std::uint8_t, 2>{7, 255}));
    More.EndContainer();
    // A text block holds the count, then all lengths, then the characters without separators: 2,
    // 1, 0 and "a".
    More.Write("NAMES__", QStringList{"a", ""});
    More.EndContainer();
    More.Commit();
    EXPECT_EQ(Read(), QByteArray("Header text").leftJustified(80, '\x1A') +
                          Block("VALUES_R", QByteArray::fromHex("00000000000004C0")) +
                          Block("OUTER__H", Block("INNER__H", Block("BYTES__B", "\x07\xFF")) +
                                                Block("NAMES__T", Integers({2, 1, 0}) + "a")) +
                          End);
    // Five characters are too few and eight too many. The last has the right length, but in
    // capitals it is the name of the block that ends a file.
    for (const char* Name : {"SHORT", "TOOLONG_", "EndOfFi"})
        EXPECT_THROW(TBlockWriter(Path("a")).Write(Name, QStringList()), EBinaryFile) << Name;
}

// The same questions, whatever is read at opening and whatever later.
TEST_F(BinaryFile, ReadsTheSameInEveryMode)
{
    // The file has its traps: one name with two types, a second and empty GENERALI, surplus bytes
    // behind the texts, and a block behind the end.
    const QByteArray Bytes = Header + Block("GENERALI", Integers({1, 2, 3})) +
                             Block("GENERALR", QByteArray::fromHex("00000000000004C0")) +
                             Block("OUTER__H", Block("INNER__H", Block("DEEP___I", Integers({42})) +
                                                                     Block("LAST___I", Integers({43})))) +
                             Block("NAMES__T", Integers({2, 4, 0}) + "+ACg" + "behind") +
                             Block("GENERALI", {}) + End + Block("HIDDEN_I", {});
    const std::pair<TCacheMode, TIndexMode> Modes[] = {
        {cmInMemory, imIndexOnDemand}, {cmCacheOnDemand, imFullIndex}, {cmCacheOnDemand, imIndexOnDemand},
        {cmNoCache, imFullIndex},      {cmIndexOnDemand, imFullIndex}, {cmFullIndex, imIndexOnDemand}};
    const QByteArray Large = Bytes + QByteArray(2 << 20, 'x'); // isn't read whole at opening
    // Each mode has to give the same answers for a small and for a large file, twelve combinations
    // in all.
    for (const QByteArray& Contents : {Bytes, Large})
        for (const auto& [CacheMode, IndexMode] : Modes) {
            const TBinaryFile File(Write(Contents), CacheMode, IndexMode);
            SCOPED_TRACE(CacheMode);
            // Nothing is found if the name is absent, if it exists with other types only, or if
            // the block lies behind the end.
            EXPECT_EQ(File.Find<TIntegerBlock>("NOTHING"), nullptr);
            EXPECT_EQ(File.Find<TTextBlock>("GENERAL"), nullptr);
            EXPECT_EQ(File.Find<TIntegerBlock>("HIDDEN_"), nullptr);
            const auto* Outer = File.Find<TContainerBlock>("OUTER__");
            ASSERT_TRUE(Outer);
            // Capitals don't matter in the names that are asked for.
            EXPECT_EQ(Outer->Find<TContainerBlock>("INNER__")->Find<TIntegerBlock>("last___")->GetValue(0),
                      43);
            // INNER__ takes 16 bytes, and the two blocks in it 16 + 4 each.
            EXPECT_EQ(Outer->SizeOfContentsInBytes(), 56);
            const auto* General = File.Find<TIntegerBlock>("general");
            // Single values are asked for before and after the whole block, as a mode may read
            // them in different ways.
            EXPECT_EQ(General->GetValue(2), 3);
            EXPECT_THAT(General->Values(), ElementsAre(1, 2, 3));
            EXPECT_EQ(General->GetValue(1), 2);
            std::array<int, 2> Part{};
            // The size of the buffer decides how many values are copied, here two from index 1 on.
            General->CopyValuesToBuffer(Part, 1);
            EXPECT_THAT(Part, ElementsAre(2, 3));
            EXPECT_EQ(File.GetDblValue("GENERAL", 0), -2.5);
            // The four bytes of the first text stand for a single character. The surplus bytes
            // behind the texts are ignored.
            EXPECT_EQ(File.Find<TTextBlock>("NAMES__")->Strings(), QStringList({"(", ""}));
            // Both blocks called GENERALI count. The blocks inside the container, the end and the
            // block behind it don't.
            EXPECT_EQ(File.Count(), 5);
            EXPECT_THROW(General->GetValue(3), EBinaryFile);
            EXPECT_THROW(General->GetValue(-1), EBinaryFile);
            EXPECT_EQ(File.ReadOnly(), CacheMode != cmInMemory);
        }
}

TEST_F(BinaryFile, IsReadInPlaceWhileOthersReadIt)
{
    QFile Other(Write(Header + Block("GENERALI", Integers({1})) + End));
    // Stays open during the next line, which has to succeed all the same.
    ASSERT_TRUE(Other.open(QFile::ReadOnly));
    EXPECT_EQ(TBinaryFile(Path(), cmNoCache).Find<TIntegerBlock>("GENERAL")->GetValue(0), 1);
}

TEST_F(BinaryFile, ChangesOnlyWhatMayChange)
{
    Write(Header + Block("GENERALI", Integers({1, 2, 3})) + End);
    {
        TBinaryFile File(Path(), cmCacheOnDemand);
        auto& General = *File.Find<TIntegerBlock>("GENERAL");
        // In this mode neither a value nor the list of blocks can be changed.
        EXPECT_EQ(MessageOf([&] { General.SetValue(0, 9); }), "Block \"GENERALI\" can not be written to!");
        EXPECT_EQ(MessageOf([&] { File.Add<TIntegerBlock>("MORE___"); }), "File can not be written to!");
    }
    {
        TBinaryFile File(Path(), cmNoCache);
        // Overwriting keeps the size of the block, so it can go straight into the file. One more
        // value would have to move all that follows and is refused.
        File.Find<TIntegerBlock>("GENERAL")->SetValue(1, -2);
        EXPECT_THROW(File.Find<TIntegerBlock>("GENERAL")->Add(1), EBinaryFile);
    }
    // The change is in the file without a call of Save. As unsigned bits, -2 is 0xFFFFFFFE.
    EXPECT_EQ(Read(), Header + Block("GENERALI", Integers({1, 0xFFFFFFFE, 3})) + End);

    TBinaryFile File(Path());
    auto& General = *File.Find<TIntegerBlock>("GENERAL");
    // From 1, -2, 3 this leaves -2, 3. Then 5 goes in at index 1, and 6 and 7 at the end.
    General.Delete(0);
    General.Insert(1, 5);
    General.Append(std::vector{6, 7});
    // The block doesn't exist yet. It is added at the end and filled with zeros up to index 5, and
    // the move then brings it to the front.
    File.SetIntValue("NEW____", 5, 7);
    File.Move(1, 0);
    EXPECT_EQ(File.IndexOf("NEW____", btInteger), 0);
    EXPECT_THAT(File.Find<TIntegerBlock>("NEW____")->Values(), ElementsAre(0, 0, 0, 0, 0, 7));
    EXPECT_THAT(File.Find<TIntegerBlock>("GENERAL")->Values(), ElementsAre(-2, 5, 3, 6, 7));
    File.Delete("NEW____", btInteger);
    EXPECT_EQ(File.Find<TIntegerBlock>("NEW____"), nullptr);
    EXPECT_EQ(File.Count(), 1);
}

TEST_F(BinaryFile, NotesEverySaveOfAFileInMemory)
{
    TBinaryFile File;
    // A file made in memory has no name until SaveAsBinary gives it one. After that, Save works
    // without.
    EXPECT_EQ(MessageOf([&] { File.Save(); }), "TBinaryFile doesn't have a file name to save to.");
    EXPECT_THROW(File.ReadFirstApplicationBlock(), EReadApplicationBlock);
    File.SaveAsBinary(Path());
    // Saving adds a note about the program, even to a file without blocks.
    EXPECT_TRUE(Read().startsWith(Header + "$$_APPINFT##"));
    File.Save();
    const TBinaryFile Saved(Path(), cmCacheOnDemand);
    // Both saves are noted in the same block, which then has ten texts.
    EXPECT_EQ(Saved.Find<TTextBlock>("_APPINF")->Count(), 10);
    const TApplicationBlockRec Application = Saved.ReadFirstApplicationBlock();
    EXPECT_EQ(Application.WrittenBy, QCoreApplication::applicationFilePath().section('/', -1));
    EXPECT_EQ(Application.VersionInfo, ProgramVersion());
}

TEST_F(BinaryFile, KeepsShortTextsInBytes)
{
    TByteBlock Names("NAMES__");
    Names.AddStringToValues("ab");
    Names.AddStringToValues("");
    Names.AddStringToValues("(");
    // Each text is a length in one byte, followed by its bytes. An empty text is just a 0, and the
    // bracket takes four bytes because it is stored encoded.
    EXPECT_THAT(Names.Values(), ElementsAre(2, 'a', 'b', 0, 4, '+', 'A', 'C', 'g'));
    EXPECT_EQ(Names.StringsFromValues(), QStringList({"ab", "", "("}));
    EXPECT_EQ(Names.GetStringFromValues(7), "");
    // The length says 200, but one byte follows. The text is then what is there, instead of an
    // error.
    Names.Add(200); // a text that the block is too short for
    Names.Add('x');
    EXPECT_EQ(Names.StringsFromValues().last(), "x");
}

TEST_F(BinaryFile, ComesBackFromItsTextForm)
{
    {
        TBlockWriter Writer(Path(), "Some header");
        // Values that a text form loses easily: the sign of zero and of NaN, the last digits of
        // 1/3, the smallest and the largest double. The comparison of bytes below notices any
        // changed bit.
        Writer.Write("DOUBLES",
                     std::span<const double>(std::array{0.1, -0.0, 1.0 / 3, 5e-324, 1.7976931348623157e308,
                                                        std::numeric_limits<double>::infinity(),
                                                        -std::numeric_limits<double>::quiet_NaN()}));
        // The first text looks like a line number with a value, and the third has blanks at both
        // ends that must be kept.
        Writer.Write("PLAIN__", QStringList{"12:30", "", " blanks ", QString::fromUtf8("Δu")});
        // These texts look like the end of their own block and like a numbered line, which the
        // reader must not take them for.
        Writer.Write("TRICKY_", QStringList{"# End of TRICKY_T", "000002: two", "x"});
        Writer.BeginContainer("OUTER__");
        Writer.Write("INTS___", std::span<const std::int32_t>(std::array{-1, 2}));
        Writer.BeginContainer("OUTER__"); // inside one of its name
        Writer.Write("BYTES__", std::span<const std::uint8_t>(std::array<std::uint8_t, 1>{200}));
        Writer.EndContainer();
        Writer.Write("LAST___", QStringList{"x"});
        Writer.EndContainer();
        // A block without values has to come back as an empty block, not vanish.
        Writer.Write("EMPTY__", std::span<const double>());
        Writer.Commit();
    }
    const QByteArray Original = Read();
    for (const bool LineNumbers : {false, true}) {
        TBinaryFile(Path()).SaveAsText(Path("Text"), LineNumbers);
        TBinaryFile File(Path("Text"));
        EXPECT_EQ(File.StorageMode(), smText);
        EXPECT_EQ(File.Problems(), QStringList());
        // Saving as text left its own note. It is removed here, so that the binary file has just
        // the note of the second save.
        File.Delete("_APPINF", btText);
        File.SaveAsBinary(Path("Binary"));
        TBinaryFile Again(Path("Binary"));
        // Only the note of the save comes on top.
        const qint64 Note = 16 + Again.Find<TTextBlock>("_APPINF")->SizeOfContentsInBytes();
        const QByteArray Bytes = Read("Binary");
        // The note is the last block before the end. Both are cut off and the end is put back,
        // which has to give the first file again.
        EXPECT_EQ(Bytes.left(Bytes.size() - Note - End.size()) + End, Original);
    }
    TBinaryFile File;
    // In the text form a line is one text, so a text with a line break can't be written.
    File.Add<TTextBlock>("NOTES__").Add("two\nlines");
    EXPECT_THROW(File.SaveAsText(Path("Text")), EBinaryFile);
}

TEST_F(BinaryFile, ReadsWhatItCanOfADamagedText)
{
    // The first block is good in spite of a comment, a decimal comma and a line number. The second
    // has a wrong count and a line that is no number, the third has no count, and the last ends
    // with the file, without a closing line.
    const TBinaryFile File(
        Write("  *** sorvik binary file - humane representation *** \r\nheader\r\n\r\n"
              "FIRST__\r\nR\r\n3  values\r\n1.5\r\n# comment\r\n2,5\r\n000003: nan\r\n# End of FIRST__R\r\n"
              "SECOND_\r\ni\r\n9  values\r\n1\r\nwrong\r\n2\r\n# End of SECOND_I\r\n"
              "THIRD__\r\nI\r\nnothing\r\nFOURTH_\r\nB\r\n1  values\r\n255"));
    EXPECT_EQ(File.Header().left(7), QByteArray("header\x1A"));
    EXPECT_EQ(File.GetDblValue("FIRST__", 1), 2.5);
    EXPECT_TRUE(std::isnan(File.GetDblValue("FIRST__", 2)));
    EXPECT_THAT(File.Find<TIntegerBlock>("SECOND_")->Values(), ElementsAre(1, 2));
    EXPECT_EQ(File.Find<TIntegerBlock>("THIRD__")->Count(), 0);
    EXPECT_EQ(File.Find<TByteBlock>("FOURTH_")->GetValue(0), 255);
    // The second block gives two problems and the third one. The type in a small letter and the
    // absent closing line give none.
    ASSERT_EQ(File.Problems().size(), 3);
    EXPECT_TRUE(File.Problems()[0].contains("\"wrong\""));
    EXPECT_TRUE(File.Problems()[1].contains("(9) is different from the actual number of values (2)"));
    EXPECT_TRUE(File.Problems()[2].contains("\"nothing\""));
}

TEST_F(BinaryFile, ReadsNumbersBehindWrongLineNumbers)
{
    // Values are taken in the order of the lines. A number before a colon is dropped, whatever it
    // says and whatever blanks are around it, so "7:-1e3" is the third value, -1000.
    const TBinaryFile File(
        Write("*** sorvik binary file - humane representation ***\nheader\n\n"
              "DOUBLES\nR\n3  values\n000002: 4.5\n000004: nan\n7:-1e3\n# End of DOUBLESR\n"
              "BYTES__\nB\n1  values\n 12 : 255\n# End of BYTES__B\n"));
    EXPECT_EQ(File.Problems(), QStringList());
    EXPECT_EQ(File.GetDblValue("DOUBLES", 0), 4.5);
    EXPECT_TRUE(std::isnan(File.GetDblValue("DOUBLES", 1)));
    EXPECT_EQ(File.GetDblValue("DOUBLES", 2), -1000);
    EXPECT_EQ(File.Find<TByteBlock>("BYTES__")->GetValue(0), 255);
}

// Else a lost block would read as zeros, and the values behind a surplus line would be shifted.
TEST_F(BinaryFile, ReportsLinesThatABlockOfATextLoses)
{
    // Damaged are a name that is too short, a type of two letters and a surplus value. Blank
    // lines, comments and words outside of blocks are accepted.
    const struct
    {
        const char* Text;
        bool IsDamaged;
    } Cases[] = {{"FIRST_\nR\n1  values\n1\n# End of FIRST__R\n", true},
                 {"FIRST__\nxR\n1  values\n1\n# End of FIRST__R\n", true},
                 {"FIRST__\nR\n1  values\n1\n2\n# End of FIRST__R\n", true},
                 {"FIRST__\nR\n1  values\n1\n1234.56\n# End of FIRST__R\n", true},
                 {"FIRST__\nR\n1  values\n1\n\n# a comment\n# End of FIRST__R\n", false},
                 {"written by hand\nFIRST__\nR\n1  values\n1\n# End of FIRST__R\nthe end\n", false}};
    for (const auto& Case : Cases) {
        const TBinaryFile File(
            Write(QByteArray("*** sorvik binary file - humane representation ***\nheader\n\n") + Case.Text));
        // The bool counts as 1 or 0: a damaged text has exactly one problem, the others none.
        EXPECT_EQ(File.Problems().size(), Case.IsDamaged) << Case.Text;
        // The full name has to be in the message even in the first case, where it stands only in
        // the closing line.
        EXPECT_EQ(File.Problems().join(' ').contains("FIRST__R"), Case.IsDamaged) << Case.Text;
    }
}

TEST_F(BinaryFile, NamesTheBlockThatIsDamaged)
{
    const QByteArray Good = Block("GOOD___I", Integers({1}));
    QByteArray Nested;
    // Containers inside each other, a thousand deep. Their sizes are all right, but opening has to
    // refuse them with a message.
    for (int I = 0; I < 1000; ++I)
        Nested = Block("NESTED_H", Nested);
    // The sizes are larger than the file, the type is unknown, or three bytes are no whole
    // integer. Texts have a count or a length that their block can't hold, or no count at all. In
    // BROKEN_H the outer size fits, but the inner block is one byte short.
    const std::pair<QByteArray, const char*> Rows[] = {
        {"$$BROKEN_I##" + LittleEndian(0xFFFFFFF0), "BROKEN_"},
        {"$$BROKEN_I##" + LittleEndian(8) + "1234", "BROKEN_"},
        {Block("BROKEN_X", {}), "BROKEN_"},
        {Block("BROKEN_I", "123"), "BROKEN_I"},
        {Block("BROKEN_T", Integers({0x7FFFFFFF, 1})), "BROKEN_T"},
        {Block("BROKEN_T", Integers({0xFFFFFFFF})), "BROKEN_T"},
        {Block("BROKEN_T", Integers({1, 0xFFFFFFFF})), "BROKEN_T"},
        {Block("BROKEN_T", {}), "BROKEN_T"},
        {Block("BROKEN_H", Block("INSIDE_I", "123").chopped(1)), "INSIDE_"},
        {"%%BROKEN_I##", "%%BROKEN_I##"},
        {"$$BRO", "$$BRO"},
        {Nested, "NESTED_"}};
    for (const auto& [Bytes, Name] : Rows) {
        Write(Header + Good + Bytes);
        // With the default modes the damage is found on opening, and the message has both the path
        // and the block.
        const QString Message = MessageOf([&] { TBinaryFile File(Path()); });
        EXPECT_TRUE(Message.contains(QDir::toNativeSeparators(Path())) && Message.contains(Name))
            << Message.toStdString();
        // What lies before the damage can be had.
        const TBinaryFile File(Path(), cmCacheOnDemand, imIndexOnDemand);
        EXPECT_EQ(File.GetIntValue("GOOD___", 0), 1);
    }
}

TEST_F(BinaryFile, SurvivesBeingCutAnywhere)
{
    const QByteArray Binary = Header + Block("OUTER__H", Block("INTS___I", Integers({1, 2}))) +
                              Block("NAMES__T", Integers({1, 1}) + "a") + End;
    // Made from the whole file, before the loop overwrites it with shorter ones.
    TBinaryFile(Write(Binary)).SaveAsText(Path("Text"));
    for (const QByteArray& Whole : {Binary, Read("Text")})
        for (qsizetype Size = 0; Size < Whole.size(); ++Size) {
            Write(Whole.left(Size));
            try {
                TBinaryFile File(Path());
                File.Count();
            } catch (const EBinaryFile&) {
            }
        }
}

TEST_F(BinaryFile, ReportsWhyAFileCannotBeOpened)
{
    EXPECT_EQ(MessageOf([&] { TBinaryFile File(Path("Missing")); }),
              "File not found: " + QDir::toNativeSeparators(Path("Missing")));
    Write("Dear reader,\nthis is a letter.");
    // Just the first line of the file is quoted.
    EXPECT_TRUE(MessageOf([&] {
                    TBinaryFile File(Path());
                }).startsWith("Expected to find header in the file, but found\n   \"Dear reader,\"\n"));
    Write(Header + End);
    const auto Lock = MakeFileLock(Path());
    // A reader's lock lets others read. A writer is refused in its constructor, before it could
    // empty the file, which the last comparison confirms.
    ASSERT_TRUE(Lock->AcquireRead());
    EXPECT_NO_THROW(TBinaryFile(Path(), cmCacheOnDemand));
    EXPECT_EQ(MessageOf([&] { TBlockWriter Writer(Path()); }),
              "The process cannot write to file " + QDir::toNativeSeparators(Path()) +
                  " because it is being used by another process.");
    EXPECT_EQ(Read(), Header + End);
}

// It is not read whole on opening.
TEST_F(BinaryFile, SavesALargeFileUnderItsOwnName)
{
    // 2.4 MB in each of the two blocks.
    const std::vector<double> Values(300000, 1.5);
    // Each of these writes to the path from which the blocks that weren't read yet still have to
    // come.
    const std::function<void(TBinaryFile&)> Saves[] = {[](TBinaryFile& File) { File.Save(); },
                                                       [&](TBinaryFile& File) { File.SaveAsBinary(Path()); },
                                                       [&](TBinaryFile& File) { File.SaveAsText(Path()); }};
    for (const auto& Save : Saves) {
        {
            // Written anew for each way of saving, as the last one leaves a changed file behind.
            TBlockWriter Writer(Path());
            Writer.Write("VALUES_", std::span<const double>(Values));
            Writer.Write("SECOND_", std::span<const double>(Values));
            Writer.Commit();
        }
        TBinaryFile File(Path());
        // Touches the first block only, so the second still has to be fetched from the old file
        // during the save.
        File.SetDblValue("VALUES_", 0, 2);
        EXPECT_NO_THROW(Save(File));
        // Opening recognizes the form by itself, so the same check serves the binary and the text
        // file.
        EXPECT_EQ(TBinaryFile(Path()).GetDblValue("SECOND_", 7), 1.5);
        EXPECT_EQ(TBinaryFile(Path()).GetDblValue("VALUES_", 0), 2);
    }
}

} // namespace
