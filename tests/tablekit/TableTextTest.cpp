/*
 * Checks how a table becomes text, from single numbers in a column's format to whole exports in a
 * file. Formatted text follows the digits and factor of each column, while plain text, which the
 * exports are compared with in the same terms, carries numbers in full. The file tests write to a
 * temporary folder, read the result back and decode it, and two of them also list the folder to
 * see that nothing but the finished file remains.
 */
#include "tablekit/TableText.h"
#include "core/text/TextFile.h"
#include "support/SampleTables.h"
#include "support/UserLocale.h"

#include <QDir>
#include <QTemporaryDir>

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

TEST(TableText, NumbersAreWrittenInTheColumnsFormat)
{
    // Factor is a power of ten taken out in decimal format only: 12345.678 with factor 3 gives
    // 12.346, while scientific format ignores it. A value that rounds to zero loses its minus
    // sign. Digits beyond the fifteenth significant one are written as zeros, so
    // 123456789012.34567 keeps three of its eight decimals. 1E200 still gets a text, but 2E200,
    // infinity and NaN give N/A.
    const struct
    {
        TDoubleFormat Format;
        int Digits, Factor;
        double Value;
        const char* Text;
    } Cases[] = {{dfScientific, 3, 0, 1234.6, "1.235E+003"},
                 {dfScientific, 3, 3, 12345.678, "1.235E+004"},
                 {dfScientific, 1, 0, -2.5e-123, "-2.5E-123"},
                 {dfScientific, 1, 0, -0.0, "0.0E+000"},
                 {dfDecimal, 3, 3, 12345.678, "12.346"},
                 {dfDecimal, 3, -3, -0.0125, "-12.500"},
                 {dfDecimal, 3, 0, -0.0004, "0.000"},
                 {dfDecimal, 8, 0, 123456789012.34567, "123456789012.34600000"},
                 {dfDecimal, 2, 0, 123456789012345.4, "123456789012345.00"},
                 {dfDecimal, 3, 0, 1e200, "1.00000000000000E+200"},
                 {dfDecimal, 3, 0, 2e200, "N/A"},
                 {dfDecimal, 3, 0, -HUGE_VAL, "N/A"},
                 {dfScientific, 3, 0, std::nan(""), "N/A"}};
    for (const auto& Case : Cases) {
        TColumnFormatter Formatter;
        Formatter.DoubleFormat = Case.Format;
        Formatter.DoubleDigits = Case.Digits;
        Formatter.SetDoubleExpFactor(Case.Factor);
        EXPECT_EQ(Formatter.DoubleAsString(Case.Value), Case.Text);
    }
    // Created after the loop, so that its decimal comma does not reach the cases above.
    const TUserLocale Locale;
    EXPECT_EQ(TColumnFormatter().DoubleAsString(1234.5), "1234,500");
}

TEST(TableText, FieldsAreAlignedAndOnlyFormattedTextHasFactors)
{
    TTableManager Table;
    Table.AddColumn<TReferrerColumn>("Node", 2,
                                     TColumnDataAdaptorInteger(PerRow([](int Row) { return 1 + 11 * Row; })),
                                     TFixedColumnFormatter(), TFixedColumnUserInterface());
    AddNumbers(Table, "Ux", {0.125, -1.5}, "m");
    // One value in a table of two rows: the second row must show blanks here, with the columns
    // still aligned.
    AddNumbers(Table, "@D#", {2500}).ColumnFormatter.SetDoubleExpFactor(3);
    auto& Log = Table.AddColumn<TStringContainerColumn>("Log");
    // Tabs and line breaks separate fields and rows in the output, so within a field each has to
    // become a space.
    Log.Add("a\r\nb\tc");
    Log.Add("é");
    AddNumbers(Table, "Hidden", {1, 2}).Width = 0;
    Table.CreateColumnMap();

    EXPECT_THAT(GetContentAsFormattedText(Table), ElementsAre("Node\tUx [m]\tΔ [10^3 ]\t  Log\t", //
                                                              "   1\t 0.125\t    2.500\ta b c\t", //
                                                              "  12\t-1.500\t         \t    é\t"));
    // The block holds column 2 only, yet the first column comes along to identify the rows. 2500
    // appears unscaled with 15 significant digits, and the header therefore names no factor.
    EXPECT_THAT(GetContentAsText(Table, {2, 2, -1, 0}), ElementsAre("Node\t                    Δ", //
                                                                    "   1\t2.50000000000000E+003"));
    // The last row lies before the first, which leaves just the header.
    EXPECT_THAT(GetContentAsText(Table, {1, 1, 1, 0}), ElementsAre("Node\tUx [m]"));
    EXPECT_THAT(GetContentAsText(TTableManager()), ElementsAre(""));
}

TEST(TableText, NoTextOfTheUserBecomesAFormulaInASpreadsheet)
{
    // Text that starts with =, +, - or @ gets a space in front, unless the whole of it reads as a
    // number, with or without a unit. So "-5*10^-3 m" stays as it is and "-5 m+A1" does not.
    const std::pair<const char*, const char*> Rows[] = {
        {"=1+1", " =1+1"},    {"+clay", " +clay"}, {"-5 m+A1", " -5 m+A1"},      {"@sand", " @sand"},
        {"-5.5E3", "-5.5E3"}, {"+0,25", "+0,25"},  {"-5*10^-3 m", "-5*10^-3 m"}, {"clay", "clay"}};
    for (const auto& [Text, Written] : Rows) {
        TTableManager Table;
        Table.AddColumn<TStringContainerColumn>("").Add(Text);
        Table.CreateColumnMap();
        EXPECT_EQ(GetContentAsText(Table, {0, 0, 0, 0}).back(), Written);
    }
}

TEST(TableText, ALongExportHasEveryRowWithDescriptionsOnTheFirstTwoOfEachGroup)
{
    const TSampleNodeTable Rows(12'000, 6); // groups cross the edges of blocks and batches
    TTableManager Table;
    Rows.Fill(Table, 1);
    const QTemporaryDir Folder;
    SaveTableText(Table, Folder.filePath("t.txt"), {});

    QFile File(Folder.filePath("t.txt"));
    ASSERT_TRUE(File.open(QIODevice::ReadOnly));
    EXPECT_EQ(File.read(3), "\xEF\xBB\xBF");
    // Measured after decoding, because characters outside ASCII take several bytes and the columns
    // are aligned by character.
    const auto Length = QString::fromUtf8(File.readLine()).size();
    for (int Row = 0; Row < Rows.Count(); ++Row) {
        const QString Line = QString::fromUtf8(File.readLine());
        // ASSERT ends the test at the first wrong row, where EXPECT could report up to 72,000 of
        // them.
        ASSERT_TRUE(Line.size() == Length && Line.endsWith("\r\n")) << Row;
        const QStringList Fields = Line.split('\t');
        ASSERT_EQ(Fields[0].trimmed(), Rows.AsWideString({Row / 6, 0, Row % 6})) << Row;
        // The values repeat every 7 rows and the groups every 6, so a row that moved by a whole
        // group shows a different number. The tolerance only allows for the last bits of the
        // conversion.
        ASSERT_NEAR(Fields[3].toDouble(), 0.001 * (Row % 7), 1e-17) << Row;
    }
    EXPECT_TRUE(File.atEnd());
}

TEST(TableText, ABlockThatBeginsWithinAnElementNamesIt)
{
    const TSampleNodeTable Rows(500, 6);
    TTableManager Table;
    Rows.Fill(Table);
    // Row 9 is the fourth of the six rows of element 2 (9 / 6 = 1, remainder 3). Rows 9 to 11
    // therefore start with its two descriptions, and element 3 follows at row 12.
    const QStringList Lines = GetContentAsText(Table, {.ColStart = TSampleNodeTable::Ux, .RowStart = 9});
    QStringList Elements;
    for (const QString& Line : Lines.mid(1))
        Elements += Line.section('\t', 0, 0).trimmed();
    EXPECT_THAT(Elements.mid(0, 5), ElementsAre("El. 2", "Sand", "", "El. 3", "Soft_clay"));
    // Elements 2 to 500 are named once each, so the name is not repeated elsewhere in the block.
    EXPECT_EQ(Elements.filter("El.").size(), 499);
}

// Which knows the signature of UTF-8, and else takes the system's code page.
TEST(TableText, AnExportIsReadByASpreadsheet)
{
    const QTemporaryDir Folder;
    // The soils are one in plain ASCII, one with a Latin letter outside it and one in Chinese.
    // Each stands after 3000 plain rows, so the encoding cannot be judged from the start of the
    // table.
    for (const char* Soil : {"clay", "Lehm, naß", "粘土, naß"}) {
        TTableManager Table;
        auto& Column = Table.AddColumn<TStringContainerColumn>("[m²]");
        for (int Row = 0; Row < 3000; ++Row) // more than one piece, the last of which may lack a character
            Column.Add("sand");
        Column.Add(Soil);
        Table.CreateColumnMap();
        ExportTableText(Table, Folder.filePath("t.txt"), {});
        QFile File(Folder.filePath("t.txt"));
        ASSERT_TRUE(File.open(QIODevice::ReadOnly));
        const QByteArray Bytes = File.readAll();
        const QString Text = Bytes.startsWith("\xEF\xBB\xBF") ? QString::fromUtf8(Bytes.mid(3))
                                                              : QString::fromLocal8Bit(Bytes);
        EXPECT_TRUE(Text.trimmed().startsWith("[m²]\r\n") && Text.endsWith(Soil + QString("\r\n")));
        EXPECT_EQ(Text.count("sand"), 3000);
        EXPECT_THAT(QDir(Folder.path()).entryList(QDir::Files | QDir::Hidden), ElementsAre("t.txt"));
    }
}

TEST(TableText, AFailedOrCancelledExportLeavesTheOldFile)
{
    const TSampleNodeTable Rows(30'000, 3);
    TTableManager Table;
    Rows.Fill(Table);
    const QTemporaryDir Folder;
    const QString Name = Folder.filePath("t.txt");
    // A short file with few rows, so that even a part of the full export would change its size.
    SaveTableText(Table, Name, {.Block = {.RowEnd = 0}});
    const qint64 Size = QFileInfo(Name).size();

    // An exception from the progress callback is how an export is cancelled. It must reach the
    // caller unchanged, here past the halfway mark when much of the text has been produced.
    EXPECT_THROW(SaveTableText(Table, Name, {.Progress = [](double Done) { Done > 0.5 ? throw 1 : void(); }}),
                 int);
    EXPECT_EQ(QFileInfo(Name).size(), Size);
    EXPECT_THAT(QDir(Folder.path()).entryList(QDir::Files | QDir::Hidden), ElementsAre("t.txt"));
    EXPECT_THROW(SaveTableText(Table, Folder.filePath("no/t.txt"), {}), ETextFile);
}

} // namespace
