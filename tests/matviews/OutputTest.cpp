/*
 * Compares the text and the PDF pages made from a list of material sets with expected rows. Each
 * test fills List through the helpers of the base class, may change Units, and then calls Lines()
 * or Pages(), which build a fresh writer or printer from the current state of both. So changes to
 * sets or units must come before the call that should show them. The unit test builds its own
 * writers instead, because it needs the same set under two converters.
 */
#include "Sets.h"
#include "core/text/MarkupText.h"
#include "matviews/output/MaterialPrinter.h"
#include "matviews/output/MaterialStringWriter.h"
#include "printing/PdfPrintJob.h"
#include "support/PdfText.h"
#include "support/UserLocale.h"

#include <QRegularExpression>
#include <QTemporaryDir>

namespace {
class MaterialOutput : public TSetsTest
{
protected:
    // Text rows end in CR LF. Empty rows are dropped, so a row index taken from one call fits
    // another call only while the same rows are filled.
    QStringList Lines(const TMaterialColumnsDefinition& Columns = MultiSetColumns(),
                      bool SkipModel = false) const
    {
        TMaterialStringWriter Writer(All(), Columns, Units);
        Writer.SkipSoilModelType = SkipModel;
        Writer.Write(MarkupToPlainText);
        return Writer.Text().split("\r\n", Qt::SkipEmptyParts);
    }

    // Anything drawn below the content area falls off the paper and is missing from the text.
    QStringList Pages(const TMaterialColumnsDefinition& Columns = MultiSetColumns()) const
    {
        // The path is the same in each call, so a later call in one test writes to the same file.
        const QString File = FFolder.filePath("sets.pdf");
        TPdfPrintJob Job(File);
        TMaterialPrinter(All(), Columns, Units).Print(Job, {});
        // The job has to be finished before the file is looked for and read back.
        Job.Finish();
        // Without sets there may be no file to open. That case gives an empty list, just as a
        // document without pages would.
        return QFile::exists(File) ? PdfPages(File) : QStringList();
    }

private:
    // Removes the folder and the PDF in it when the fixture is destroyed.
    QTemporaryDir FFolder;
};
} // namespace

TEST_F(MaterialOutput, TextHasTheNamesFirstAndKeepsCommentsInTheirColumn)
{
    auto& Strut = Add<TMatAnchor3D>("Strut");
    auto& Tie = AddSpring("Tie");
    // The doubled backslashes store a backslash and a letter, not control characters. On output \n
    // starts a row with an empty caption and \t becomes a space, so the real tabs still separate
    // columns only.
    Strut.SetComments("first\\nsecond\\tpart");
    Strut.SetColor(Qt::red);
    // The lowest byte is red. With the top byte ignored, 0x7F0000FF prints as 255, 0, 0, the same
    // as Qt::red.
    Tie.SetColorValue(0x7F0000FF); // out of range
    // Values are stored in N and m: 2e6 N appears as 2000 in the kN row.
    Strut.SetValue(ppEA, 2e6);
    // The spring lacks the anchor's type, and an elastic anchor has no strengths.
    EXPECT_EQ(Lines(), QStringList({"Identification\t\tStrut\tTie", "Identification number\t\t0\t0",
                                    "Comments\t\tfirst\t", "\t\tsecond part\t",
                                    "Colour\t\tRGB 255, 0, 0\tRGB 255, 0, 0", "Material type\t\tElastic\t",
                                    "EA\tkN\t2000\t0.000"}));
}

TEST_F(MaterialOutput, TextOfASoilHasNoRepeatedHeadersAndFollowsTheUnits)
{
    AddSoil("Sand").SetValue(ppERef, 1e6);
    EXPECT_EQ(Lines().filter("Material model").size(), 1);
    EXPECT_EQ(Lines(MultiSetColumns(), true).filter("Material model").size(), 0);
    // The caption may be E or E', directly followed by a tab. Section 2 is the value after caption
    // and unit, and value(0) gives an empty text instead of failing when no row matches.
    EXPECT_EQ(Lines(SingleSetColumns()).filter(QRegularExpression("^E'?\t")).value(0).section('\t', 2),
              "1000");
    // The stored 1e6 N/m^2 was 1000 kN/m^2. As 1 N/mm^2 is 1e6 N/m^2, the same stiffness now has
    // to read 1.000.
    Units.SetProjectUnit(unForce, "N");
    Units.SetProjectUnit(unLength, "mm");
    const QString Stiffness = Lines(SingleSetColumns()).filter(QRegularExpression("^E'?\t")).value(0);
    EXPECT_EQ(Stiffness.section('\t', 2), "1.000");
    EXPECT_TRUE(Stiffness.contains("N/mm"));
}

TEST_F(MaterialOutput, TextHasThePointsOfEachListWithTheirUnits)
{
    AddSpring("Tie");
    auto& Linear = Add<TMatSpring>("Linear");
    // A linear spring has no curve, so its column stays empty and the expected rows end in a tab.
    Linear.SetValue(ppIsLinear, true);
    Units.SetProjectUnit(unLength, "mm");
    const QStringList Text = Lines();
    // indexOf() wants the expression to match the whole row, hence the closing .* after the tab.
    const qsizetype Row = Text.indexOf(QRegularExpression("^N-u\t.*"));
    ASSERT_GE(Row, 0) << Text.join('\n').toStdString();
    // Lengths are in mm and forces still in kN: the point (3.1 m, 54e3 N) becomes (3100,54.00),
    // and 12.9 m becomes 12.90E3.
    EXPECT_EQ(Text.mid(Row, 3), QStringList({"N-u\t([mm],[kN])\t(0.000,0.000)\t", "\t\t(3100,54.00)\t",
                                             "\t\t(12.90E3,90.90)\t"}));
    // Numbers now have a decimal comma, so the two halves of a point must be separated by a
    // semicolon to stay readable.
    const TUserLocale German;
    EXPECT_EQ(Lines().value(Row), "N-u\t([mm];[kN])\t(0,000;0,000)\t");
}

// Writes each set in two unit systems and multiplies each number by the size of its printed unit.
// Both products must agree, which fails if a number is converted without its unit or the reverse.
TEST_F(MaterialOutput, EveryNumberChangesByTheFactorOfTheUnitPrintedBesideIt)
{
    // In N, m and s, of a text like "kN m^2/m".
    const auto SizeOf = [](const QString& Unit) {
        // Units that are not listed, such as N, m and s, count as 1.
        static const QHash<QString, double> Sizes{
            {"kN", 1e3}, {"MN", 1e6}, {"cm", 0.01}, {"day", 86400}, {"h", 3600}};
        // Takes one unit at a time with the slash before it and the exponent after it. A slash
        // holds for its own term only: MN/cm^2 gives 1e6 * 0.01^-2 = 1e10.
        static const QRegularExpression Term(R"((/?) *(\w+)(?:\^(\d))?)");
        double Size = 1;
        // A missing exponent reads as 0, which std::max raises to 1.
        for (const QRegularExpressionMatch& Match : Term.globalMatch(Unit))
            Size *= std::pow(Sizes.value(Match.captured(2), 1),
                             (Match.captured(1).isEmpty() ? 1 : -1) * std::max(Match.captured(3).toInt(), 1));
        return Size;
    };
    for (int Model = 1; Model <= 12; ++Model)
        AddSoil("Soil", Model).SetValue(ppDataSetFlow, fdsUserDefined);
    AddSoil("Undrained").SetDrainage(dsUndrainedA);
    AddUserSoil("Own", "SampleModels.dll", "Sample plastic");
    Add<TMatAnchor2D>("Anchor").SetValue(ppElasticity, esElastoPlastic);
    Add<TMatGeoGrid>("Geogrid").SetValue(ppElasticity, esElastoPlastic);
    Add<TMatPlate2D>("Plate").SetValue(ppElasticity, esElastoPlastic);
    Add<TMatGroundAnchor>("Ground anchor");
    Add<TMatEmbeddedPile2D>("Pile row");
    Add<TMatSpring>("Spring");
    Add<TMatPlate3D>("Slab");
    Add<TMatBeam>("Beam");
    // A copy, so that Units keeps kN, m and day for the first of the two texts.
    TUnitConverter Other = Units;
    Other.SetProjectUnit(unForce, "MN");
    Other.SetProjectUnit(unLength, "cm");
    Other.SetProjectUnit(unTime, "h");

    int Converted = 0;
    for (TSvkMaterial* Set : All()) {
        // Zero stays zero in whatever unit and would hide a wrong factor, so editable zeros become
        // 0.25 first. The indexer tells apart parameters that occur more than once in a set.
        for (const TMatProperty& Property : Set->Properties())
            if (Property.IsParameter() && Property.Editable() && Property.Value() == 0)
                Set->SetParameterValue(Property.ParameterType(), 0.25, Property.Indexer());
        // Unlike Lines(), this keeps empty rows, so that both texts can be compared by row index.
        const auto Rows = [&](const TUnitConverter& Shown) {
            TMaterialStringWriter Writer({Set}, SingleSetColumns(), Shown);
            Writer.Write(MarkupToPlainText);
            return Writer.Text().split("\r\n");
        };
        // Text that is not a number reads as 0, so such rows compare 0 with 0. A row of 2000 in kN
        // and one of 2.000 in MN both give 2e6.
        const auto Quantity = [&](const QString& Row) {
            return Row.section('\t', 2).toDouble() * SizeOf(Row.section('\t', 1, 1));
        };
        const QStringList Before = Rows(Units), After = Rows(Other);
        ASSERT_EQ(Before.size(), After.size());
        for (qsizetype Row = 0; Row < Before.size(); ++Row) {
            // The tolerance is relative, since both numbers were rounded to a few digits when
            // printed.
            EXPECT_NEAR(Quantity(After[Row]), Quantity(Before[Row]), 1e-3 * std::abs(Quantity(Before[Row])))
                << qPrintable(Before[Row] + " became " + After[Row]);
            // The word boundaries keep the m in cm from being taken for a metre.
            EXPECT_FALSE(After[Row].section('\t', 1, 1).contains(QRegularExpression(R"(\b(kN|m|day)\b)")))
                << qPrintable(After[Row]);
            // Counts rows with a nonzero value that really look different in the other units.
            Converted += Quantity(Before[Row]) != 0 && Before[Row] != After[Row];
        }
    }
    // Without this the test would also pass if hardly a number had been converted.
    EXPECT_GT(Converted, 100);
}

TEST_F(MaterialOutput, SaysWhyASoilHasNoParameters)
{
    AddUserSoil("Own", "Gone.dll", "Own model");
    const QString Notice = "this model of the library Gone.dll is not installed.";
    EXPECT_TRUE(Lines().last().endsWith(Notice)) << qPrintable(Lines().last());
    // The page may break the notice over several lines; simplified() turns the breaks into single
    // spaces.
    EXPECT_TRUE(Pages().join(' ').simplified().contains(Notice));
}

TEST_F(MaterialOutput, NoSetsGiveNoTextAndNoPage)
{
    EXPECT_TRUE(Lines().isEmpty());
    EXPECT_TRUE(Pages().isEmpty());
}

TEST_F(MaterialOutput, PrintHasEveryValueOfTheTextInOrder)
{
    for (const int Model : {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}) {
        List->Clear();
        AddSoil("Soil", Model);
        const QString Printed = Pages(SingleSetColumns()).join(' ');
        // Each search starts behind the value found before, so a value printed too early is not
        // found and stops the test. An empty value matches at Place and moves nothing.
        qsizetype Place = 0;
        for (const QString& Line : Lines(SingleSetColumns()).mid(1)) {
            const QString Value = Line.section('\t', 2);
            Place = Printed.indexOf(Value, Place);
            ASSERT_GE(Place, 0) << "model " << Model << ": " << qPrintable(Line);
            Place += Value.size();
        }
    }
}

TEST_F(MaterialOutput, SetsWiderThanAPageContinueWithTheCaptionsRepeated)
{
    for (int Number = 1; Number <= 7; ++Number)
        Add<TMatAnchor3D>("Anchor_" + QString::number(Number));
    const QStringList Printed = Pages();
    ASSERT_GT(Printed.size(), 1);
    // filter() returns the pages that contain the text, so equal sizes mean that the caption and
    // unit are on each page.
    EXPECT_EQ(Printed.filter("EA kN").size(), Printed.size());
    // Each set belongs to one page only. The numbers stop at 7, so no name is part of another, as
    // Anchor_1 would be of Anchor_10.
    for (const TSvkMaterial* Set : All())
        EXPECT_EQ(Printed.filter(Set->Identification()).size(), 1) << qPrintable(Set->Identification());
}

TEST_F(MaterialOutput, NothingIsLostOfLongNamesCommentsAndLists)
{
    TMatSpring& Spring = AddSpring(QString(200, 'z'));
    Spring.SetComments(QString("word\\n").repeated(120));
    TMatTable Points;
    // The x values run from 1001 to 1100, four digits that print without rounding, so each point
    // can be recognised. 77.77e3 N prints as 77.77 kN.
    for (int Point = 0; Point < 100; ++Point)
        Points.Cells.insert(Points.Cells.end(), {1001.0 + Point, 77.77e3});
    Spring.SetTable(ppXYListNu, Points);
    const QStringList Printed = Pages();
    // The name is too long for one line, so its letters are counted instead of searched for as one
    // text.
    EXPECT_EQ(Printed.filter("Identification number").value(0).count('z'), 200);
    EXPECT_EQ(Printed.join(' ').count("word"), 120);
    for (int Point = 0; Point < 100; ++Point)
        EXPECT_TRUE(Printed.join(' ').contains(QString::number(1001 + Point) + " 77.77")) << Point;
}

TEST_F(MaterialOutput, PrintedListsAreInTheUnitsOfTheirHeaders)
{
    AddSpring("Tie");
    Units.SetProjectUnit(unForce, "N");
    Units.SetProjectUnit(unLength, "mm");
    const QString Page = Pages().value(0);
    // The table has its own heading with the units: 3.1 m and 54e3 N must be printed as 3100 mm
    // and 54.00E3 N.
    for (const char* Text : {"Tie: N-u", "[mm] [N]", "3100 54.00E3", "12.90E3 90.90E3"})
        EXPECT_TRUE(Page.contains(Text)) << Text << " in " << qPrintable(Page);
    EXPECT_FALSE(Page.contains("XY-list"));
}
