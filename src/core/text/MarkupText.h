#pragma once

#include <QFont>
#include <QPainter>
#include <QPointF>
#include <QRectF>
#include <QString>

#include <vector>

// Markup is how captions write subscripts, superscripts and Greek letters: "u_x#" is u with a subscript x,
// "m^3#" is cubic metres, "@D#u" is a capital delta and u. "#" ends what was opened last, "\" takes the next
// character as it is.

// The point of the text that is placed at the drawing position. Vertical centring uses the main line, so that
// adjacent texts align regardless of subscripts and superscripts.
enum TMarkupAnchor : std::uint8_t {
    maTopLeft = 0,
    maRight = 1,
    maCenterX = 2,
    maCenterY = 3,
    maCenter = 5,
    maDecimalPoint = 6, // after the decimal separator; the right end if there is none
    maRightCenterY = 7
};

enum TMarkupMode : std::uint8_t {
    mmMarkup,
    mmAccelerators, // markup in which "&" underlines the next character
    mmPlain         // literal text, codes included
};

// A markup text laid out in one font, for drawing any number of times.
class TMarkupLayout
{
public:
    // Device is what the text will be drawn on, when that is not the screen.
    TMarkupLayout(const QString& Text, const QFont& Font, TMarkupMode Mode = mmMarkup,
                  const QPaintDevice* Device = nullptr);

    double Width() const { return FBounds.width(); }
    double Height() const { return FBounds.height(); }
    // What the text covers when it is drawn at (0, 0): superscripts may reach above.
    QRectF Bounds() const { return FBounds; }

    // Draws in the painter's colour, rotated counter-clockwise by Angle degrees around Point.
    void Draw(QPainter& Painter, QPointF Point, TMarkupAnchor Anchor = maTopLeft, double Angle = 0) const;

private:
    struct TPiece
    {
        QString Text;
        QFont Font;
        QPointF Baseline;
    };
    class TBuilder;

    QPointF AnchorPoint(TMarkupAnchor Anchor) const;

    std::vector<TPiece> FPieces;
    QRectF FBounds;
    double FLineHeight = 0;
    double FDecimalPoint = 0;
};

// The same in one call, in the painter's font.
void DrawMarkupText(QPainter& Painter, QPointF Point, const QString& Text, TMarkupAnchor Anchor = maTopLeft,
                    double Angle = 0, TMarkupMode Mode = mmMarkup);
// Draws left-aligned, right-aligned or centred in Rect, vertically centred, and clipped to Rect less Margin
// on both sides.
void DrawMarkupTextInRect(QPainter& Painter, const QRectF& Rect, const QString& Text,
                          Qt::Alignment Alignment = Qt::AlignLeft, double Margin = 0,
                          TMarkupMode Mode = mmMarkup);
// The size of the text, rounded up to whole pixels.
QSize MarkupTextSize(const QString& Text, const QFont& Font, TMarkupMode Mode = mmMarkup);

bool HasMarkup(const QString& Text);
// "Δu_x" for "@D#u_x#".
QString MarkupToPlainText(const QString& Text);
// For report texts: Greek letters as such, and one "#" in front when sub- or superscripts follow.
QString MarkupToReportText(const QString& Text);
// Escapes markup codes, so that user text such as a file name appears literally.
QString EscapeMarkupText(const QString& Text);
// A caption without the characters that file names can't have.
QString CaptionToFileName(const QString& Caption);
QString StripAccelerators(const QString& Text);

// "9.5E-3" as "9.5*10^-3#".
QString FormatMarkupExponent(const QString& Number);
QString FloatToMarkupText(int Digits, double Value);
