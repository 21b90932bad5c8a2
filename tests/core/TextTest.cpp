/*
 * Checks the conversions between text and bytes, numbers and format strings, and the text file
 * class that reads and writes with them. Most tests run tables of input and expected output, in
 * both directions where a conversion can be undone. The code page is a stored setting shared by
 * the whole program, so the test that changes it has to put it back.
 */
#include "core/text/FormatText.h"
#include "core/text/NaturalSort.h"
#include "core/text/NumberText.h"
#include "core/text/TextCodecs.h"
#include "core/text/TextFile.h"
#include "core/text/Translate.h"

#include <QBuffer>
#include <QFile>
#include <QScopeGuard>
#include <QTemporaryDir>

#include <limits>

namespace {

TEST(TextCodecs, EncodesAndDecodesUTF7)
{
    // A run of encoded characters starts with + and holds UTF-16 units in base 64. Its closing -
    // is written only where the next character could be read as part of the run: before 1 and -,
    // but not before a full stop or at the end. A plus inside a run is encoded along with it, as
    // in the row with é+é.
    const std::pair<const char*, const char*> Rows[] = {{"A+B", "A+-B"},
                                                        {"(", "+ACg"},
                                                        {"é1", "+AOk-1"},
                                                        {"é.", "+AOk."},
                                                        {"é-", "+AOk--"},
                                                        {"~\\", "+AH4AXA"},
                                                        {"Δu [kN/m²]", "+A5Q-u [kN/m+ALI]"},
                                                        {"", ""},
                                                        {"日本語", "+ZeVnLIqe"},
                                                        {"é+é", "+AOkAKwDp"},
                                                        {"𝜎", "+2DXfDg"}};
    for (const auto& [Text, Bytes] : Rows) {
        EXPECT_EQ(EncodeUTF7(QString::fromUtf8(Text)), QByteArray(Bytes));
        EXPECT_EQ(DecodeUTF7(Bytes), QString::fromUtf8(Text)) << Bytes;
    }
    // Other writers may put plain letters into a run, here the u, and close it at the end of the
    // text.
    EXPECT_EQ(DecodeUTF7("+A5QAdQ-"), QString::fromUtf8("Δu"));
    // A lone b and A5 hold fewer than the 16 bits of a unit, and A5R leaves a bit set in the
    // padding where A5Q has zeros. A byte above 127 has no place in UTF-7.
    for (const char* Corrupt : {"a+b", "+", "+A5", "+A5R", "a\xE9"})
        EXPECT_THROW(DecodeUTF7(Corrupt), ETextCodec) << Corrupt;
}

TEST(TextCodecs, ReadsTextsOfOldFiles)
{
    // Text that is no valid UTF-7 is tried as UTF-8 and then as a code page. The third one fails
    // as UTF-8 because 0xE9 would need continuation bytes and a t follows.
    EXPECT_EQ(DecodeUTF7WithFallback("a+b"), "a+b");
    EXPECT_EQ(DecodeUTF7WithFallback("\xC3\xA9t\xC3\xA9"), QString::fromUtf8("été"));
    EXPECT_EQ(DecodeUTF7WithFallback("\xE9t\xE9 \x80"), QString::fromUtf8("été €"));
}

TEST(TextCodecs, ReadTextsOfOldFilesInTheCodePageThatTheUserChose)
{
    const auto Restore = qScopeGuard([] { StoreCodePage({}); });
    StoreCodePage("932");
    // The second byte of the first character is 0x5C, a backslash in ASCII, so the bytes must be
    // decoded in pairs.
    EXPECT_EQ(DecodeCodePage("\x95\x5C\x8E\xA6"), QString::fromUtf8("表示"));
    EXPECT_EQ(DecodeConsoleCodePage("\x95\x5C\x8E\xA6"), QString::fromUtf8("表示"));
    // Consoles use another page than windows do: 0x94 is ö there but a closing quotation mark in
    // 1252, and 0x88 is ł in the Central European one.
    for (const auto& [CodePage, Bytes, Name] :
         {std::tuple("1252", "B\x94schung", "Böschung"), std::tuple("1250", "wa\x88", "wał")}) {
        StoreCodePage(CodePage);
        EXPECT_EQ(DecodeConsoleCodePage(Bytes), QString::fromUtf8(Name));
    }
}

TEST(TextCodecs, CutsBetweenCharacters)
{
    EXPECT_EQ(EncodeUTF7Limited(QString(300, 'a'), 255), QByteArray(255, 'a'));
    // The é takes the four bytes +AOk, so nothing fits in three. In the next line the first half
    // of the surrogate pair would fit into six bytes, as a+2DU, but half a character must not be
    // written.
    EXPECT_EQ(EncodeUTF7Limited(QString::fromUtf8("é"), 3), QByteArray());
    EXPECT_EQ(EncodeUTF7Limited(QString::fromUtf8("a𝜎"), 6), QByteArray("a"));
}

TEST(NumberText, WritesAndReadsFloats)
{
    // Numbers are written with up to 15 significant digits, and the exponent form begins at 1E15
    // and below 0.00001. The last literal is nearest to the double 10.
    const std::pair<double, const char*> Rows[] = {
        {0.00005, "0.00005"},           {1e20, "1E20"}, {1.5e-6, "1.5E-6"},
        {1.0 / 3, "0.333333333333333"}, {0, "0"},       {-120, "-120"},
        {1e14, "100000000000000"},      {1e15, "1E15"}, {0.00001, "0.00001"},
        {9.99999999999999999, "10"}};
    for (const auto& [Value, Text] : Rows) {
        EXPECT_EQ(FloatToStrDot(Value), Text);
        EXPECT_NEAR(StrToFloatDot(QString(Text)), Value, 1e-14 * std::abs(Value));
    }
    EXPECT_EQ(StrToFloatDot(u" +.5e1\t"), 5);
    // A number too small for a double becomes zero, while one that is too large, such as 1e999
    // below, is an error.
    EXPECT_EQ(StrToFloatDot(u"1e-400"), 0);
    for (const char* Bad : {"", " ", "1,5", "1.5x", "nan", "inf", "0x10", "+-1", "1e999", "1 2"})
        EXPECT_THROW(StrToFloatDot(QString(Bad)), EConvertError) << Bad;
    EXPECT_EQ(ArrayToWStr({1, true, 2.5, "x"}, ";"), "1;TRUE;2.5;x");

    const std::pair<TFloatFormat, const char*> Formats[] = {{ffGeneral, "-12345.68"},
                                                            {ffExponent, "-1.234568E+004"},
                                                            {ffFixed, "-12345.678"},
                                                            {ffNumber, "-12,345.678"}};
    // The 7 counts significant digits in the general and exponent forms; the 3 counts decimals in
    // the other two and the digits of the exponent.
    for (const auto& [Format, Text] : Formats)
        EXPECT_EQ(FloatToStrFDot(-12345.678, Format, 7, 3), Text);
}

TEST(FormatText, FillsOnlyWhatFits)
{
    EXPECT_EQ(FormatText(u"%s: %.2d of %d (%.1f%%)", "Phase", 3, 12, 25.04), "Phase: 03 of 12 (25.0%)");
    EXPECT_EQ(FormatText(u"%1:s %0:s %2:5d|%-5d|", "a", "b", 7, 8), "b a     7|8    |");
    // A placeholder that does not suit its argument stays as text but still uses it up: %d takes
    // "text", so %s gets 2.5 and nothing is left for %x.
    EXPECT_EQ(FormatText(u"100% of %d %s %x 100%", "text", 2.5), "100% of %d 2.5 %x 100%");
    // The lowest value has no positive counterpart in 64 bits, so it cannot be written by negating
    // it first.
    EXPECT_EQ(FormatText(u"%d", std::numeric_limits<qint64>::min()), "-9223372036854775808");
}

TEST(NaturalSort, PutsNumbersInTheirOrder)
{
    // Padding each number with zeros to one width lets a plain text comparison put 9 before 10.
    EXPECT_EQ(MakeNaturalSortKey("File2b10"), "File000000000000002b000000000000010");
    EXPECT_TRUE(NaturalLess("a9", "a10"));
}

TEST(TextFile, ReadsEveryKindOfLineEnd)
{
    QByteArray Bytes("a b\tc\r\n\n\r12 1.5\n\nend\x1A");
    QBuffer Buffer(&Bytes);
    Buffer.open(QIODevice::ReadOnly);
    TSvkTextFile File(Buffer);
    File.OpenRead();
    EXPECT_EQ(File.Encoding(), encASCII);
    EXPECT_EQ(File.ReadLineAsWords(), QStringList({"a", "b", "c"}));
    EXPECT_EQ(File.ReadLine(), "");
    EXPECT_EQ(File.ReadInteger(), 12);
    EXPECT_EQ(File.ReadFloat(), 1.5);
    // ReadFloat stops right behind 1.5, so this is the empty rest of that line, and the next read
    // gives the blank line after it.
    EXPECT_EQ(File.ReadLine(), "");
    EXPECT_EQ(File.ReadLine(), "");
    // The byte 0x1A marks the end of the text and is not part of the last line.
    EXPECT_EQ(File.ReadLine(), "end");
    EXPECT_TRUE(File.EndOf());
    EXPECT_THROW(File.ReadLine(), ETextFile);
}

TEST(TextFile, KeepsItsEncodingAndItsOldText)
{
    const QTemporaryDir Folder;
    const QString Text = QString::fromUtf8("h = 2 µm");
    for (const auto Encoding : {encUTF8, encUTF16, encASCII}) {
        TSvkTextFile File(Folder.filePath("Text.txt"));
        File.OpenWrite(Encoding);
        File.WriteLine(Text);
        File.Close();
        // No encoding is given here: the added line has to match what the file already holds, or
        // the two lines could not be read back together.
        File.OpenAppend();
        File.WriteLine({1, 2.5}, "\t");
        File.Close();
        File.OpenRead();
        EXPECT_EQ(File.Encoding(), Encoding);
        EXPECT_EQ(File.ReadLine(), Text);
        EXPECT_EQ(File.ReadLine(), "1\t2.5");
        EXPECT_TRUE(File.EndOf());
    }
    // What fails half way leaves the old file alone.
    try {
        TSvkTextFile File(Folder.filePath("Text.txt"));
        File.OpenWrite(encUTF8);
        File.WriteLine(u"half");
        // Leaves the block without Close, so the new content must not have replaced the old file
        // when the destructor runs.
        throw 1;
    } catch (int) {
    }
    TSvkTextFile File(Folder.filePath("Text.txt"));
    File.OpenRead();
    EXPECT_EQ(File.ReadLine(), Text);
}

} // namespace
