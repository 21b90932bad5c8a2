/*
 * Calculates and paints what surrounds a printed plot or table: border, title block or header
 * band, logos and texts. Parameters are set first; SetTargetPlotSize can then derive the page size
 * from the wanted plot size, and DrawFrame paints and returns the rectangle left for the content.
 * Plot frames are measured in centimetres and converted with the printer resolution, table frames
 * in layout units and scaled by the two multipliers. Long texts are shrunk, wrapped or cut by
 * measuring them in the canvas's current font, so the font must be set before the measuring.
 */
#include "printing/PlotFrame.h"

#include "core/text/Translate.h"
#include "printing/Logos.h"

#include <QDir>
#include <QFontMetricsF>
#include <QLocale>
#include <QPainter>

namespace {

// The plot frame, in centimetres.
constexpr double PageMargin = 0.7, ContentMargin = 0.5;
constexpr double LogoBoxHeight = 2.2, OtherBoxHeight = 1.1, MaxLogoWidth = 6.5, LogoMargin = 0.1;
// Height divided by width. A slimmer logo is squeezed to this ratio, so that it keeps a visible
// width.
constexpr double MaxLogoAspect = 8;
// Its cells, as fractions of the width beside the logo.
constexpr double DateBoxWidth = 0.2, DescriptionBoxWidth = 0.8, UserNameBoxWidth = 0.5, StepBoxWidth = 0.1;
constexpr int ValuePoints = 18, MinCutPoints = 8, MinValuePoints = 6;

// The table frame, in layout units.
constexpr int BandHeight = 120, TableTop = 130, BandIndent = 20;
constexpr double BandFontSize = 100 / 9.0; // 10 points at the scale of printed tables
constexpr double MinBandFontSize = 0.6 * BandFontSize;

double TextWidth(const QPainter& Canvas, const QString& Text)
{
    return QFontMetricsF(Canvas.font(), Canvas.device()).horizontalAdvance(Text);
}

// Keeps at least the first character, even if that is too wide. The M in the measured text is a
// reserve and is not drawn.
QString CutToWidth(const QPainter& Canvas, const QString& Text, double Width)
{
    if (TextWidth(Canvas, Text) <= Width)
        return Text;
    qsizetype Length = 1;
    while (Length < Text.size() && TextWidth(Canvas, Text.left(Length) + " ...M") <= Width)
        ++Length;
    // A character outside the basic plane takes two units. If the cut falls between them, the
    // second is kept too, since half a pair can't be drawn.
    if (Length < Text.size() && Text[Length].isLowSurrogate())
        ++Length;
    return Text.left(Length) + " ...";
}

// How much of a text fits, up to a blank if the line is at least half full there.
qsizetype FirstLine(const QPainter& Canvas, const QString& Text, double Width)
{
    // Stays 0 if not even the first character fits.
    qsizetype Length = 0;
    while (Length < Text.size() && TextWidth(Canvas, Text.left(Length + 1)) <= Width)
        ++Length;
    // The search includes the character behind the last fitting one, as a blank there ends a full
    // line. If 10 characters of "Project alpha" fit, the blank at 7 is past the middle and the
    // line is "Project". With its only blank at 3, a text would be split after 10.
    const qsizetype Blank = Text.lastIndexOf(u' ', Length);
    return Length < Text.size() && Blank > Length / 2 ? Blank : Length;
}

// Sized in pixels, because an image's own resolution is not that of the page.
void SetFrameFont(QPainter& Canvas, double PixelSize, QFont::Weight Weight = QFont::Normal,
                  bool Italic = false)
{
    QFont Font("Arial", -1, Weight, Italic);
    Font.setStyleHint(QFont::SansSerif, QFont::NoSubpixelAntialias);
    // Qt refuses a pixel size of zero, which a coarse resolution could give.
    Font.setPixelSize(std::max(1, qRound(PixelSize)));
    Canvas.setFont(Font);
}

void SetFramePen(QPainter& Canvas, int Width)
{
    Canvas.setPen(QPen(Qt::black, std::max(1, Width), Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
}

void DrawLogo(QPainter& Canvas, const QRect& Rect, const QImage& Logo)
{
    if (Logo.isNull() || Rect.isEmpty())
        return;
    // A painter reduces images without averaging, which breaks thin strokes.
    const bool Reduce = Logo.width() > Rect.width();
    Canvas.drawImage(Rect, Reduce ? Logo.scaled(Rect.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                                  : Logo);
}

// As the region writes it, but a translated page has no month names in another language.
QString DateText(QDate Date)
{
    // A German page in an English region gets the German format. A Swiss region set to German
    // keeps its own, because the languages agree.
    const QLocale Region, Page(StoredLanguage());
    const bool IsTranslated = IsTranslationActive() && Page.language() != QLocale::English;
    return (IsTranslated && Page.language() != Region.language() ? Page : Region)
        .toString(Date, QLocale::ShortFormat);
}

} // namespace

QString TSvkPlotFrame::ApplicationName() const
{
    return FData.ProductName + ' ' + TranslateText("Version") + ' ' + FData.Version.Text();
}

void TSvkPlotFrame::SetPlotFrameParameters(const TPlotFrameParameters& Parameters)
{
    FPage = Parameters;
    FPageNumber = 0;
}

// Sets only some fields of FPage. The others, such as the printer resolution, keep their values,
// as the table frame is scaled by the multipliers instead.
void TSvkPlotFrame::SetTableFrameParameters(const TTableFrameParameters& Parameters)
{
    FMultiplierX = Parameters.MultiplierX;
    FMultiplierY = Parameters.MultiplierY;
    FOutput = Parameters.Output;
    FPage.ProjectDescription = Parameters.ProjectDescription;
    FPage.PageSize = Parameters.PageSize;
    FPage.Date = Parameters.Date;
    FPage.Canvas = Parameters.Canvas;
    FPageNumber = 0;
}

int TSvkPlotFrame::Pixels(double Centimeters) const
{
    // At 300 dpi, the page margin of 0.7 cm becomes 83 pixels.
    return qRound(Centimeters / 2.54 * FPage.PrinterResolution);
}

QRect TSvkPlotFrame::Border() const
{
    return QRect({}, FPage.PageSize) - (QMargins() + Pixels(PageMargin));
}

QRect TSvkPlotFrame::GetPlotRect(TFrameType FrameType) const
{
    // A table gives up only the band at the top and uses the full width of the page.
    if (FrameType == ftTableFrame)
        return QRect({}, FPage.PageSize).adjusted(0, qRound(TableTop * FMultiplierY), 0, 0);
    if (FrameType == ftDefaultPlotFrame)
        return Border();
    // Below the plot, the title block is taken off in addition to the margin. At 300 dpi that
    // makes 319 pixels at the bottom and 59 on each other side.
    const int Margin = Pixels(ContentMargin);
    return Border().adjusted(Margin, Margin, -Margin, -Pixels(LogoBoxHeight + ContentMargin));
}

void TSvkPlotFrame::SetTargetPlotSize(int TargetPlotWidth, int TargetPlotHeight, TFrameType FrameType)
{
    if (TargetPlotWidth <= 0 || TargetPlotHeight <= 0)
        throw EPlotFrameDimensions("Cannot determine plot frame size. Operation cancelled.");
    // What a frame takes does not depend on the size of its page.
    const QSize Taken = FPage.PageSize - GetPlotRect(FrameType).size();
    // Compares with the remaining room, because the sum itself could overflow. At 300 dpi a plot
    // frame takes 284 pixels of the width, so a plot of 1000 needs a page of 1284.
    constexpr int Largest = std::numeric_limits<int>::max();
    if (TargetPlotWidth > Largest - Taken.width() || TargetPlotHeight > Largest - Taken.height())
        throw EPlotFrameDimensions("Calculation error in plot frame size. Operation cancelled.");
    FPage.PageSize = QSize(TargetPlotWidth, TargetPlotHeight) + Taken;
}

QRect TSvkPlotFrame::DrawFrame(TFrameType FrameType)
{
    // Without a canvas only the rectangle is calculated. Saving and restoring keeps the frame's
    // fonts, pens and hints away from the content painted later.
    if (QPainter* Canvas = FPage.Canvas; Canvas && FrameType != ftDefaultPlotFrame) {
        Canvas->save();
        Canvas->setBrush(Qt::NoBrush);
        Canvas->setRenderHint(QPainter::SmoothPixmapTransform);
        FrameType == ftPlotFrame ? DrawPlotFrame(*Canvas) : DrawTableFrame(*Canvas);
        Canvas->restore();
    }
    return GetPlotRect(FrameType);
}

// The file is read for each page: the print dialog may have replaced it.
QImage TSvkPlotFrame::TitleBlockLogo()
{
    QImage Logo;
    if (DoDrawCompanyLogo)
        Logo = CompanyLogoSource.isNull() ? ReadLogo(GetCompanyBitmapFileName()) : CompanyLogoSource;
    // A company logo that proves to be null switches the flag off, so later pages use the built-in
    // logo without trying the file again until the flag is set anew.
    DoDrawCompanyLogo = !Logo.isNull();
    return DoDrawCompanyLogo ? Logo : SvkLogo();
}

void TSvkPlotFrame::DrawPlotFrame(QPainter& Canvas)
{
    const QRect Box = Border();
    // Right and Bottom are the sums, since QRect's own right() and bottom() lie one pixel before
    // them.
    const int Left = Box.x(), Top = Box.y(), Right = Left + Box.width(), Bottom = Top + Box.height();

    // This width remains only if there is no logo at all.
    double LogoBoxWidth = MaxLogoWidth;
    if (const QImage Logo = TitleBlockLogo(); !Logo.isNull()) {
        // The logo fills the height of its box unless that makes it too wide. One of 800 by 288
        // pixels has the ratio 0.36 and becomes 5.56 cm wide at a height of 2 cm. One of 1000 by
        // 100 would need 20 cm, so it gets 6.5 cm and a height of 0.65 cm.
        const double Aspect = std::min(double(Logo.height()) / Logo.width(), MaxLogoAspect);
        const double MaxHeight = LogoBoxHeight - 2 * LogoMargin;
        const int Width = Pixels(std::min(MaxHeight / Aspect, MaxLogoWidth));
        const int Height = qRound(Width * Aspect);
        // Half of the height that the logo leaves free goes below it, which centres it in the box.
        const int LogoBottom = Bottom - qRound(Pixels(LogoMargin) + (Pixels(MaxHeight) - Height) * 0.5);
        DrawLogo(Canvas, {Left + Pixels(LogoMargin), LogoBottom - Height, Width, Height}, Logo);
        // Calculated back from the rounded pixels, so that the text cells begin right beside the
        // logo and a narrow logo leaves them more room.
        LogoBoxWidth = Width * 2.54 / FPage.PrinterResolution + 2 * LogoMargin;
    }
    const int TextLeft = Left + Pixels(LogoBoxWidth);
    const auto Share = [&](double Fraction) { return qRound((Right - TextLeft) * Fraction); };
    // Converts points to pixels of the page: 18 points are 75 pixels at 300 dpi.
    const auto SetFont = [&](int Points, bool Italic = false) {
        SetFrameFont(Canvas, Points * FPage.PrinterResolution / 72.0, QFont::Normal, Italic);
    };

    // The line is 2 pixels wide at 300 dpi and 4 at 600. Below 150 dpi the division gives 0, which
    // SetFramePen raises to 1.
    SetFramePen(Canvas, FPage.PrinterResolution * 2 / 300);
    Canvas.drawRect(Box);
    Canvas.drawLine(Left, Bottom - Pixels(LogoBoxHeight), Right, Bottom - Pixels(LogoBoxHeight));
    Canvas.drawLine(TextLeft, Bottom - Pixels(OtherBoxHeight), Right, Bottom - Pixels(OtherBoxHeight));

    SetFont(9);
    Canvas.drawText(Left, Top - Pixels(0.15), ApplicationName());
    SetFont(7);
    if (FPage.PlotProjectDirectory)
        Canvas.drawText(Left, Bottom + Canvas.fontMetrics().height(),
                        QDir::toNativeSeparators(FData.ProjectDirectory));

    // Draws a cell's left edge and label, and returns where its value starts. RowBottom is in centimetres
    // above the border.
    const auto DrawCell = [&](const QString& Label, int CellLeft, double RowBottom) {
        const double RowTop = RowBottom + OtherBoxHeight;
        Canvas.drawLine(CellLeft, Bottom - Pixels(RowTop), CellLeft, Bottom - Pixels(RowBottom));
        SetFont(7, true);
        Canvas.drawText(CellLeft + Pixels(0.05), Bottom - Pixels(RowTop - 0.25), Label);
        // The value font stays set when this returns, because Shrink and the drawing of the value
        // rely on it.
        SetFont(ValuePoints);
        return QPoint(CellLeft + Pixels(0.1), Bottom - Pixels(RowBottom + 0.2));
    };
    const auto ValueWidth = [&](double Width) { return Share(Width) - 2 * Pixels(0.1); };
    // Does nothing if the value fits in the current font. Otherwise it goes down from ValuePoints
    // one point at a time until the value and a spare M fit the whole cell, or MinPoints is
    // reached.
    const auto Shrink = [&](const QString& Value, double Width, int MinPoints) {
        if (TextWidth(Canvas, Value) > ValueWidth(Width))
            for (int Points = ValuePoints;
                 Points > MinPoints && TextWidth(Canvas, Value + 'M') > Share(Width);)
                SetFont(--Points);
    };
    // A description may be the only record of where a cut lies, so it shrinks and fills two lines before it
    // is cut.
    const auto DrawCutCell = [&](const QString& Label, const QString& Value, int CellLeft, double RowBottom,
                                 double Width) {
        // Line breaks and repeated blanks become single blanks, because text drawn at a point has
        // just one line.
        QPoint Start = DrawCell(Label, CellLeft, RowBottom);
        QString Text = Value.simplified();
        Shrink(Text, Width, MinCutPoints);
        // Entered only if the text is still too wide at 8 points. The first line then moves up by
        // one ascent, and the rest takes the usual place of the value.
        if (const qsizetype Line = FirstLine(Canvas, Text, ValueWidth(Width)); Line < Text.size()) {
            // Narrowly spaced, so that it stays below the label.
            Canvas.drawText(Start - QPoint(0, Canvas.fontMetrics().ascent()), Text.left(Line));
            Text = Text.mid(Line).trimmed();
            // Only the rest may go down to 6 points; the first line has already been drawn.
            Shrink(Text, Width, MinValuePoints);
        }
        // Draws the whole text if one line was enough, otherwise the rest, which ends in dots if
        // it is still too long.
        Canvas.drawText(Start, CutToWidth(Canvas, Text, ValueWidth(Width)));
    };
    // For values that mean nothing when cut. On portrait A4 no date fits its cell at full size.
    const auto DrawShrunkCell = [&](const QString& Label, const QString& Value, int CellLeft,
                                    double RowBottom, double Width) {
        const QPoint Start = DrawCell(Label, CellLeft, RowBottom);
        Shrink(Value, Width, MinValuePoints);
        // Drawn in full even if it is still wider than its cell at the smallest size.
        Canvas.drawText(Start, Value);
    };
    // A negative step means that there is none, and its cell is left out.
    const bool DrawStep = FData.Step >= 0;
    // The cells of the lower row must add up to 1: the file name gets 0.4 beside a step and 0.5
    // without one.
    const double ProjectNameBoxWidth = 1 - UserNameBoxWidth - (DrawStep ? StepBoxWidth : 0);
    DrawCutCell(TranslateText("Project description"), FPage.ProjectDescription, TextLeft, OtherBoxHeight,
                DescriptionBoxWidth);
    DrawShrunkCell(TranslateText("Date"), DateText(FPage.Date), Right - Share(DateBoxWidth), OtherBoxHeight,
                   DateBoxWidth);
    DrawCutCell(TranslateText("Project filename"), FData.ProjectFileName, TextLeft, 0, ProjectNameBoxWidth);
    if (DrawStep)
        DrawShrunkCell(TranslateText("Step"), QString::number(FData.Step),
                       TextLeft + Share(ProjectNameBoxWidth), 0, StepBoxWidth);
    DrawShrunkCell(TranslateText("User name"), FData.UserName, TextLeft + Share(1 - UserNameBoxWidth), 0,
                   UserNameBoxWidth);
}

void TSvkPlotFrame::DrawTableFrame(QPainter& Canvas) const
{
    const auto Y = [this](int Units) { return qRound(Units * FMultiplierY); };
    const int PageWidth = PrinterPageWidth();
    const int Left = qRound(BandIndent * FMultiplierX), Right = PageWidth - Left;

    SetFramePen(Canvas, 3);
    Canvas.drawRect(0, 0, PageWidth, Y(BandHeight));
    SetFramePen(Canvas, 1);
    // Separates the strip with the logos from the rows of text below it.
    Canvas.drawLine(0, Y(40), PageWidth, Y(40));

    const auto LogoRect = [&](const QImage& Logo) {
        const int Height = Y(30) - Y(10);
        // The width follows from the height by the logo's proportions. A missing logo has a height
        // of 0, so it must not reach the division; its empty rectangle makes DrawLogo return.
        return QRect(Left, Y(10), Logo.isNull() ? 0 : Height * Logo.width() / Logo.height(), Height);
    };
    DrawLogo(Canvas, LogoRect(SvkTableLogoL()), SvkTableLogoL());
    QRect RightLogo = LogoRect(SvkTableLogoR());
    // moveRight sets the last pixel that belongs to the rectangle, hence one less than the edge.
    RightLogo.moveRight(Right - 1);
    DrawLogo(Canvas, RightLogo, SvkTableLogoR());

    const auto DrawText = [&](double X, int Row, const QString& Text) {
        const QFontMetricsF Metrics(Canvas.font(), Canvas.device());
        // Row is the middle of a line of text. Placing the baseline half a capital's height below
        // it centres the text there at each font size.
        Canvas.drawText(QPointF(X, Y(Row) + Metrics.capHeight() / 2), Text);
    };
    SetFrameFont(Canvas, BandFontSize * FMultiplierY, QFont::Bold);
    // Must be measured while the bold font is set; the texts that follow use the normal one.
    const double NameLeft = Right - TextWidth(Canvas, ApplicationName());
    DrawText(NameLeft, 50, ApplicationName());

    SetFrameFont(Canvas, BandFontSize * FMultiplierY);
    const QString Date = TranslateText("Date") + " : " + DateText(FPage.Date);
    const double DateLeft = Right - TextWidth(Canvas, Date);
    const struct
    {
        int Row;
        QString Label, Value;
        // Where the text at the right begins, which the value must not reach. In the first row
        // that is the application's name, in the others the column of the date.
        double Limit;
    } Rows[] = {{50, TranslateText("Project description"), FPage.ProjectDescription, NameLeft},
                {70, TranslateText("User name"), FData.UserName, DateLeft},
                {90, TranslateText("Project filename"), FData.ProjectFileName, DateLeft},
                {110, TranslateText("Output"), FOutput, DateLeft}};
    double LabelWidth = 0;
    for (const auto& Row : Rows)
        LabelWidth = std::max(LabelWidth, TextWidth(Canvas, Row.Label));
    // The values of all rows start at the same place, a fifth of the widest label's width behind
    // it.
    const int ValueLeft = Left + qRound(1.2 * LabelWidth);
    // A long value gets a smaller font, then a second line: a table's name ends with the quantity.
    for (const auto& [Row, Label, Value, Limit] : Rows) {
        DrawText(Left, Row, Label);
        const QString Text = ": " + Value.simplified();
        const double Width = Limit - ValueLeft - Y(10);
        // The font size at which the text would just fill the width, as both grow in proportion. A
        // text of 600 pixels with room for 450 gets three quarters of the normal size and stays on
        // one line. With room for 300 it would need half, which is below the minimum of 0.6, so it
        // is split.
        const double Fitting = BandFontSize * Width / TextWidth(Canvas, Text);
        const QFont RowFont = Canvas.font();
        // Rounded down to whole pixels, because SetFrameFont could otherwise round up and make the
        // text too wide.
        if (Fitting < BandFontSize)
            SetFrameFont(Canvas, std::floor(std::max(Fitting, MinBandFontSize) * FMultiplierY));
        const qsizetype Line = Fitting < MinBandFontSize ? FirstLine(Canvas, Text, Width) : Text.size();
        // Two lines move 4 units up and down from the middle of the row. With a single line, the
        // remainder drawn second is empty.
        const int Shift = Line < Text.size() ? 4 : 0;
        DrawText(ValueLeft, Row - Shift, Text.left(Line));
        DrawText(ValueLeft, Row + Shift, CutToWidth(Canvas, Text.mid(Line).trimmed(), Width));
        // The next row needs the normal size again, for its label and because Fitting is
        // calculated from it.
        Canvas.setFont(RowFont);
    }
    // Stands in the column of the date, beside the user name, and is left out for a negative step.
    if (FData.Step >= 0)
        DrawText(DateLeft, 70, TranslateText("Step") + " : " + QString::number(FData.Step));
    DrawText(DateLeft, 90, Date);
    DrawText(DateLeft, 110, TranslateText("Page") + " : " + QString::number(FPageNumber));
}
