/*
 * Tests markup by what it draws: a text is painted into a white picture, and the box around its
 * dark pixels is compared with the box of another text. The expectations are therefore mostly
 * relations such as lower, equal or near, which don't depend on the exact shapes of a font.
 * Conversions into other kinds of text are compared as strings, row by row.
 */
#include "core/text/MarkupText.h"
#include "core/text/SignificantDigits.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QImage>

namespace {

double WidthOf(const QString& Text, TMarkupMode Mode = mmMarkup)
{
    // This uses the application's font in its own size and Ink one of 20 pixels, so compare widths
    // only with each other.
    return TMarkupLayout(Text, QApplication::font(), Mode).Width();
}

// What is dark after the text was drawn at the middle of the picture, counted from there.
QRect Ink(const QString& Text, TMarkupAnchor Anchor = maTopLeft, double Angle = 0,
          TMarkupMode Mode = mmMarkup)
{
    constexpr int Middle = 200;
    QImage Picture(2 * Middle, 2 * Middle, QImage::Format_Grayscale8);
    Picture.fill(Qt::white);
    {
        // The block ends the painter before the pixels are read.
        QPainter Painter(&Picture);
        QFont Font = QApplication::font();
        Font.setPixelSize(20);
        Painter.setFont(Font);
        DrawMarkupText(Painter, {Middle, Middle}, Text, Anchor, Angle, Mode);
    }
    // Uniting a null rectangle with a pixel gives that pixel, so the result stays null if nothing
    // dark was drawn.
    QRect Result;
    for (int Y = 0; Y < Picture.height(); ++Y)
        for (int X = 0; X < Picture.width(); ++X)
            if (Picture.pixelColor(X, Y).lightness() < 128)
                Result |= QRect(X - Middle, Y - Middle, 1, 1);
    return Result;
}

TEST(MarkupText, PutsScriptsAboveAndBelowTheLine)
{
    const QRect Plain = Ink("xx"), Above = Ink("x^x#"), Below = Ink("x_x#"), Deeper = Ink("x_x_x##");
    // Y grows downwards: a smaller top is higher.
    EXPECT_LT(Above.top(), Plain.top() - 2);
    EXPECT_EQ(Above.bottom(), Plain.bottom());
    EXPECT_GT(Below.bottom(), Plain.bottom() + 2);
    EXPECT_EQ(Below.top(), Plain.top());
    EXPECT_GT(Deeper.bottom(), Below.bottom());
    // Behind the closed script the text stands on its line again.
    EXPECT_EQ(Ink("^x#x").bottom(), Plain.bottom());
}

TEST(MarkupText, ReadsUnclosedAndEscapedCodes)
{
    // Scripts still open at the end are closed there, a surplus # draws nothing, and a backslash
    // or @ with nothing behind it disappears.
    const struct
    {
        const char *Markup, *Same;
    } Rows[] = {
        {"x^2", "x^2#"}, {"##x", "x"}, {"x\\", "x"}, {"x@", "x"}, {"u_a_b##", "u_a_b"}, {"@a#", "α#"},
    };
    for (const auto& [Markup, Same] : Rows)
        EXPECT_EQ(Ink(Markup), Ink(Same)) << Markup;
    EXPECT_EQ(WidthOf("a\\^b"), WidthOf("a^b", mmPlain));
    EXPECT_EQ(WidthOf(""), 0);
}

TEST(MarkupText, LiesWithItsAnchorOnThePoint)
{
    // Two pixels allow for the blank edge beside a letter and for smoothed outlines.
    const auto IsNear = [](int Value, int Expected) { return std::abs(Value - Expected) <= 2; };
    EXPECT_TRUE(IsNear(Ink("MM", maTopLeft).left(), 1));
    EXPECT_TRUE(IsNear(Ink("MM", maRight).right(), -1));
    EXPECT_TRUE(IsNear(Ink("MM", maCenter).center().x(), 0));
    // Numbers stand under each other by their decimal separator, which here is the lowest dark part.
    EXPECT_TRUE(IsNear(Ink("1.", maDecimalPoint).right(), Ink("123.", maDecimalPoint).right()));
    EXPECT_GT(Ink("1.25", maDecimalPoint).right(), 10);

    // Turned by 90 degrees the text runs upwards, scripts to the left of it.
    const QRect Level = Ink("um^3#"), Upright = Ink("um^3#", maTopLeft, 90);
    // A quarter turn takes a point (x, y) to (y, -x), for example (1, 3) to (3, -1). So width and
    // height change places, the old left edge gives the bottom and the old top gives the left
    // edge.
    EXPECT_TRUE(IsNear(Upright.height(), Level.width()) && IsNear(Upright.width(), Level.height()));
    EXPECT_TRUE(IsNear(Upright.bottom(), -Level.left()) && IsNear(Upright.left(), Level.top()));
    const QRect Half = Ink("MMM", maCenter, 45);
    EXPECT_TRUE(IsNear(Half.center().x(), 0) && IsNear(Half.center().y(), 0));
}

TEST(MarkupText, UnderlinesTheAccelerator)
{
    // No letter of "Save" goes below the line, so anything lower is the underline.
    EXPECT_GT(Ink("Sav&e", maTopLeft, 0, mmAccelerators).bottom(), Ink("Save").bottom());
    EXPECT_EQ(WidthOf("Sav&e", mmAccelerators), WidthOf("Save"));
    EXPECT_EQ(Ink("a&&b", maTopLeft, 0, mmAccelerators), Ink("a&b"));
}

TEST(MarkupText, BecomesOtherTexts)
{
    // In the report rows a # is put in front where an underscore is left in the text, escaped or
    // not. An unknown code such as @q stays as it is.
    const struct
    {
        QString (*Convert)(const QString&);
        const char *Text, *Result;
    } Rows[] = {
        {MarkupToPlainText, "@D#u_x#", "Δu_x"},
        {MarkupToPlainText, "@f@j@q@", "ϑφq@"},
        {MarkupToReportText, "@s#_xx#", "#σ_xx#"},
        {MarkupToReportText, "@s'#", "σ'#"},
        {MarkupToReportText, "a\\_b\\@c", "#a\\_b\\@c"},
        {MarkupToReportText, "Pile \\#2", "Pile #2"},
        {CaptionToFileName, "Safety (7/23), stress @s# | *", "Safety 7-23 stress s"},
        {CaptionToFileName, "Wall \"A\": how far?", "Wall A how far"},
        {StripAccelerators, "Sa&ve && go", "Save & go"},
        {FormatMarkupExponent, "9.5E-3", "9.5*10^-3#"},
        {FormatMarkupExponent, "950", "950"},
    };
    for (const auto& [Convert, Text, Result] : Rows)
        EXPECT_EQ(Convert(Text), Result);

    // A long name has room for an extension, and ends with a whole character.
    const QString Long = CaptionToFileName(QString::fromUtf8("第𠮷").repeated(60));
    EXPECT_LE(Long.toUtf8().size(), 200);
    EXPECT_GE(Long.toUtf8().size(), 190);
    // Half of a surrogate pair wouldn't survive the way to UTF-8 and back.
    EXPECT_EQ(QString::fromUtf8(Long.toUtf8()), Long);

    // Names that users give stay what they are.
    const QString Name = "C:\\Dam_1 #2 @ 30^C";
    EXPECT_EQ(WidthOf(EscapeMarkupText(Name)), WidthOf(Name, mmPlain));
    EXPECT_EQ(MarkupToPlainText(EscapeMarkupText(Name)), Name);
}

} // namespace
