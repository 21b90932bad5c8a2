/*
 * Turns captions with inline codes into pieces of text, each with its own font and baseline, and
 * paints them or converts the codes to other notations. Constructing a layout runs a builder once
 * over the text; it moves a pen, keeps a stack of fonts for the open codes and fills the pieces
 * and bounds. Drawing then replays the pieces under a transform that brings the chosen anchor to
 * the given point. The conversions to plain, report and file name text work on the string alone,
 * without measuring.
 */
#include "core/text/MarkupText.h"

#include "core/program/Toggles.h"
#include "core/text/SignificantDigits.h"

#include <QFontMetricsF>
#include <QRegularExpression>

namespace {

constexpr double ScriptSize = 0.8;
// How far scripts move from their line, in heights of their own text.
constexpr double SuperscriptRise = 1 / 3.0, SubscriptDrop = 7 / 12.0;

// Letters stand for the Greek ones that the symbol fonts of old show in their places.
QChar GreekLetter(QChar Latin)
{
    // The distance from "a" or "A" is the index, so both tables need 26 characters in Latin order:
    // D is 3 and gives Δ. Digits and signs come back unchanged.
    static const QString Small = QStringLiteral("αβχδεφγηιϕκλμνοπθρστυϖωξψζ");
    static const QString Capital = QStringLiteral("ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ");
    if (Latin >= u'a' && Latin <= u'z')
        return Small[Latin.unicode() - u'a'];
    if (Latin >= u'A' && Latin <= u'Z')
        return Capital[Latin.unicode() - u'A'];
    return Latin;
}

// The letters that captions use, as plain texts write them.
QChar PlainGreekLetter(QChar Latin)
{
    // A letter outside the cases and the list stays Latin: "@x" gives x.
    switch (Latin.unicode()) {
    case u'f':
        return QChar(0x03D1);
    case u'j':
        return QChar(0x03C6);
    default:
        return QStringLiteral("DSabdegklmnsty").contains(Latin) ? GreekLetter(Latin) : Latin;
    }
}

bool IsCode(QChar Character)
{
    return Character == u'\\' || Character == u'^' || Character == u'_' || Character == u'@' ||
           Character == u'#';
}

} // namespace

// Walks through the text with a pen at the top left of what comes next.
class TMarkupLayout::TBuilder
{
public:
    // FPixel is one pixel of 96 dpi in device units, 6.25 on a printer with 600 dpi, so that gaps
    // keep their size. The bounds start one line high, which gives even an empty text a height.
    TBuilder(TMarkupLayout& Layout, const QFont& Font, const QPaintDevice* Device)
        : FLayout(Layout), FDevice(Device), FFonts{Font}, FPixel(Device ? Device->logicalDpiX() / 96.0 : 1)
    {
        FLineHeight = Metrics().height();
        FLayout.FLineHeight = FLineHeight;
        FLayout.FBounds = QRectF(0, 0, 0, FLineHeight);
    }

    void AddPlain(const QString& Text, bool Underlined = false)
    {
        if (Text.isEmpty())
            return;
        QFont Font = FFonts.last();
        Font.setUnderline(Font.underline() || Underlined);
        const QFontMetricsF Metrics = this->Metrics();
        // The pen is at the top of the line but text is drawn from its baseline, hence the ascent.
        // The bounds grow from x = 0 to the pen; a raised pen has a negative y and extends them
        // upwards.
        FLayout.FPieces.push_back({Text, Font, FPen + QPointF(0, Metrics.ascent())});
        FPen.rx() += Metrics.horizontalAdvance(Text);
        FLayout.FBounds |= QRectF(0, FPen.y(), FPen.x(), Metrics.height());
    }

    void AddWithAccelerators(const QString& Text)
    {
        qsizetype From = 0;
        // Each mark consumes two characters: in "a&&b" the second "&" is drawn as a letter without
        // underline, and the search goes on at b. A mark at the very end draws nothing.
        for (qsizetype Mark; (Mark = Text.indexOf(u'&', From)) >= 0; From = Mark + 2) {
            AddPlain(Text.mid(From, Mark - From));
            const QString Letter = Text.mid(Mark + 1, 1);
            AddPlain(Letter, Letter != u"&");
        }
        AddPlain(Text.mid(From));
    }

    void AddMarkup(const QString& Text, bool Accelerators)
    {
        // "u_x#" is a run u, an opening, a run x and a closing. An escaped character goes straight
        // to AddPlain, so it is neither made Greek nor taken for an accelerator mark. A final
        // backslash adds an empty text and ends the loop.
        for (qsizetype At = 0; At < Text.size();) {
            const QChar Code = Text[At];
            if (Code == u'\\') {
                AddPlain(Text.mid(At + 1, 1));
                At += 2;
            } else if (IsCode(Code)) {
                Code == u'#' ? Close() : Open(Code);
                ++At;
            } else {
                const auto End = std::find_if(Text.begin() + At, Text.end(), IsCode) - Text.begin();
                AddRun(Text.mid(At, End - At), Accelerators);
                At = End;
            }
        }
    }

private:
    QFontMetricsF Metrics() const
    {
        return FDevice ? QFontMetricsF(FFonts.last(), FDevice) : QFontMetricsF(FFonts.last());
    }

    void AddRun(QString Text, bool Accelerators)
    {
        if (FGreek)
            std::ranges::transform(Text, Text.begin(), GreekLetter);
        // One "@" covers a single run: in "@a_x#b" only the a is Greek.
        FGreek = false;
        Accelerators ? AddWithAccelerators(Text) : AddPlain(Text);
    }

    // A code "@" pushes an unchanged font too, so that Close can drop one font whatever the code
    // was.
    void Open(QChar Code)
    {
        FOpen += Code;
        FGreek = Code == u'@';
        QFont Font = FFonts.last();
        if (!FGreek) {
            // A font set in points has a pixel size of -1, so the size must be scaled in the unit
            // it was set in.
            if (Font.pixelSize() > 0)
                Font.setPixelSize(std::max(1, int(std::lround(Font.pixelSize() * ScriptSize))));
            else
                Font.setPointSizeF(Font.pointSizeF() * ScriptSize);
            // Scaled before the shift, since scripts move by their own height: on a line of 20 a
            // script is 16 high, and rises by 5.33 or drops by 9.33.
            FLineHeight *= ScriptSize;
            FPen += Code == u'^' ? QPointF(2 * FPixel, -SuperscriptRise * FLineHeight)
                                 : QPointF(FPixel, SubscriptDrop * FLineHeight);
        }
        FFonts += Font;
    }

    void Close()
    {
        // A "#" with nothing open is ignored, which keeps the text's own font on the stack.
        if (FOpen.isEmpty())
            return;
        const QChar Code = FOpen.back();
        FOpen.chop(1);
        FFonts.removeLast();
        FGreek = false;
        FPen.rx() += FPixel;
        if (Code != u'@') {
            // Undoes the shift of Open with the height still scaled, and only then restores the
            // height. In the other order the pen would not return to its line.
            FPen.ry() += (Code == u'^' ? SuperscriptRise : -SubscriptDrop) * FLineHeight;
            FLineHeight /= ScriptSize;
        }
    }

    TMarkupLayout& FLayout;
    const QPaintDevice* FDevice;
    QList<QFont> FFonts; // one per open code, on top of the text's own
    // Innermost code last; always one shorter than FFonts.
    QString FOpen;
    const double FPixel;
    QPointF FPen;
    // Height at the current script level, while the layout's field of that name keeps that of the
    // main line.
    double FLineHeight = 0;
    bool FGreek = false;
};

TMarkupLayout::TMarkupLayout(const QString& Text, const QFont& Font, TMarkupMode Mode,
                             const QPaintDevice* Device)
{
    // The toggle is read once per run of the program, at the first layout.
    static const bool AlwaysPlain = IsToggleOn(QStringLiteral("FORMAT_DISABLED"));
    TBuilder Builder(*this, Font, Device);
    if (Mode == mmPlain || AlwaysPlain)
        Builder.AddPlain(Text);
    else
        Builder.AddMarkup(Text, Mode == mmAccelerators);

    // The text up to and including its first point, or first comma if it has no point, is laid out
    // again to measure it: "12.5" gives the width of "12.". The shortened text ends in its
    // separator, so the recursion stops there.
    FDecimalPoint = Width();
    const qsizetype Point = Text.contains(u'.') ? Text.indexOf(u'.') : Text.indexOf(u',');
    if (Point >= 0 && Point + 1 < Text.size())
        FDecimalPoint = TMarkupLayout(Text.left(Point + 1), Font, Mode, Device).Width();
}

QPointF TMarkupLayout::AnchorPoint(TMarkupAnchor Anchor) const
{
    const double MiddleY = FLineHeight / 2;
    switch (Anchor) {
    case maTopLeft:
        return {};
    case maRight:
        return {Width(), 0};
    case maCenterX:
        return {Width() / 2, 0};
    case maCenterY:
        return {0, MiddleY};
    case maCenter:
        return {Width() / 2, MiddleY};
    case maDecimalPoint:
        return {FDecimalPoint, MiddleY};
    case maRightCenterY:
        return {Width(), MiddleY};
    }
    return {};
}

void TMarkupLayout::Draw(QPainter& Painter, QPointF Point, TMarkupAnchor Anchor, double Angle) const
{
    const QFont Font = Painter.font();
    const QTransform Transform = Painter.transform();
    // The transforms act on the text in reverse order: the anchor goes to the origin, the text
    // turns around it and then moves to Point. Qt turns clockwise for positive angles, hence the
    // minus.
    Painter.translate(Point);
    Painter.rotate(-Angle);
    Painter.translate(-AnchorPoint(Anchor));
    for (const TPiece& Piece : FPieces) {
        Painter.setFont(Piece.Font);
        Painter.drawText(Piece.Baseline, Piece.Text);
    }
    Painter.setTransform(Transform);
    Painter.setFont(Font);
}

void DrawMarkupText(QPainter& Painter, QPointF Point, const QString& Text, TMarkupAnchor Anchor, double Angle,
                    TMarkupMode Mode)
{
    TMarkupLayout(Text, Painter.font(), Mode, Painter.device()).Draw(Painter, Point, Anchor, Angle);
}

void DrawMarkupTextInRect(QPainter& Painter, const QRectF& Rect, const QString& Text, Qt::Alignment Alignment,
                          double Margin, TMarkupMode Mode)
{
    const QRectF Band = Rect.adjusted(Margin, 0, -Margin, 0);
    Painter.save();
    // Intersecting keeps a clip that the caller has set; restore() brings it back afterwards.
    Painter.setClipRect(Band, Qt::IntersectClip);
    const double Y = Rect.center().y();
    if (Alignment & Qt::AlignRight)
        DrawMarkupText(Painter, {Band.right(), Y}, Text, maRightCenterY, 0, Mode);
    else if (Alignment & Qt::AlignHCenter)
        DrawMarkupText(Painter, {Rect.center().x(), Y}, Text, maCenter, 0, Mode);
    else
        DrawMarkupText(Painter, {Band.left(), Y}, Text, maCenterY, 0, Mode);
    Painter.restore();
}

QSize MarkupTextSize(const QString& Text, const QFont& Font, TMarkupMode Mode)
{
    const TMarkupLayout Layout(Text, Font, Mode);
    return QSize(int(std::ceil(Layout.Width())), int(std::ceil(Layout.Height())));
}

bool HasMarkup(const QString& Text)
{
    return std::any_of(Text.begin(), Text.end(), IsCode);
}

// "^" and "_" stay, as does a final "\" or "@" that has nothing to act on. Only the letter right
// after "@" is converted.
QString MarkupToPlainText(const QString& Text)
{
    QString Result;
    for (qsizetype At = 0; At < Text.size(); ++At) {
        const bool HasNext = At + 1 < Text.size();
        if (Text[At] == u'\\' && HasNext)
            Result += Text[++At];
        else if (Text[At] == u'@' && HasNext)
            Result += PlainGreekLetter(Text[++At]);
        else if (Text[At] != u'#')
            Result += Text[At];
    }
    return Result;
}

QString MarkupToReportText(const QString& Text)
{
    // Scripts keep their codes and closing "#", so escapes must stay as well; without scripts they
    // are dropped.
    const bool HasScripts = Text.contains(u'^') || Text.contains(u'_');
    QString Result = HasScripts ? QStringLiteral("#") : QString();
    for (qsizetype At = 0; At < Text.size(); ++At) {
        const bool HasNext = At + 1 < Text.size();
        if (Text[At] == u'\\' && HasNext) {
            if (HasScripts)
                Result += u'\\';
            Result += Text[++At];
        } else if (Text[At] == u'@' && HasNext) {
            Result += PlainGreekLetter(Text[++At]);
            // The "#" that closed the Greek letter goes with its "@": "@D#u_x#" becomes "#Δu_x#".
            if (At + 1 < Text.size() && Text[At + 1] == u'#')
                ++At;
        } else
            Result += Text[At];
    }
    return Result;
}

QString EscapeMarkupText(const QString& Text)
{
    QString Result;
    for (const QChar Character : Text) {
        if (IsCode(Character))
            Result += u'\\';
        Result += Character;
    }
    return Result;
}

QString CaptionToFileName(const QString& Caption)
{
    // "(7/23)" must not become "723".
    QString Name = QString(Caption).replace(u'/', u'-');
    static const QRegularExpression Unwanted(
        R"([#()*<>@|":?\\]|(?<!\d),|,(?!\d))"); // "-4,5 m" keeps its comma
    Name.remove(Unwanted);
    Name = Name.simplified();
    constexpr int MaxBytes = 200; // of 255, which include an extension and the ending of a temporary file
    // The limit counts UTF-8 bytes: 70 Japanese letters of 3 bytes are 210 and get cut to 66, or
    // 198 bytes. A surrogate pair goes as a whole, since half of one is no valid character. The
    // cut may end at a blank, so the name is trimmed once more.
    while (Name.toUtf8().size() > MaxBytes)
        Name.chop(Name.back().isLowSurrogate() ? 2 : 1);
    return Name.trimmed();
}

QString StripAccelerators(const QString& Caption)
{
    // Removed before the loop, which would leave "(F)" behind.
    static const QRegularExpression Appended(R"(\(&\w\))"); // as in Japanese
    const QString Text = QString(Caption).remove(Appended);
    QString Result;
    for (qsizetype At = 0; At < Text.size(); ++At) {
        // Skips the mark and copies what follows, so "&&" gives "&"; a mark at the end is dropped.
        if (Text[At] == u'&' && ++At == Text.size())
            break;
        Result += Text[At];
    }
    return Result;
}

QString FormatMarkupExponent(const QString& Number)
{
    const qsizetype Exponent = Number.indexOf(u'E');
    // The closing "#" brings a unit that is appended later back to the main line.
    return Exponent < 0 ? Number : Number.left(Exponent) + "*10^" + Number.mid(Exponent + 1) + u'#';
}

QString FloatToMarkupText(int Digits, double Value)
{
    return FormatMarkupExponent(FormatSignificant(Digits, Value));
}
