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

// The place of the text that lies on the point it is drawn at. Vertically that is the middle of the line on
// which the text stands, so that texts side by side share it whatever rises above or sinks below.
enum TMarkupAnchor : std::uint8_t {
    maTopLeft = 0,
    maRight = 1,
    maCenterX = 2,
    maCenterY = 3,
    maCenter = 5,
    maDecimalPoint = 6, // behind the decimal separator; the right end when there is none
    maRightCenterY = 7
};

enum TMarkupMode : std::uint8_t {
    mmMarkup,
    mmAccelerators, // markup in which "&" underlines the next character
    mmPlain         // the text as it stands, codes included
};

// One markup text in one font: laid out once, drawn as often and wherever one likes.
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
    // The width and height of the text turned by Angle degrees.
    QSizeF TurnedSize(double Angle) const;

    // Draws in the painter's colour, turned counter-clockwise by Angle degrees around Point.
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
// Draws at the left, at the right or in the middle of Rect, vertically centred and clipped to it without
// Margin at both sides.
void DrawMarkupTextInRect(QPainter& Painter, const QRectF& Rect, const QString& Text,
                          Qt::Alignment Alignment = Qt::AlignLeft, double Margin = 0,
                          TMarkupMode Mode = mmMarkup);
// Whole pixels that hold the text.
QSize MarkupTextSize(const QString& Text, const QFont& Font, TMarkupMode Mode = mmMarkup);

bool HasMarkup(const QString& Text);
// "Δu_x" for "@D#u_x#".
QString MarkupToPlainText(const QString& Text);
// For report texts: Greek letters as such, and one "#" in front when sub- or superscripts follow.
QString MarkupToReportText(const QString& Text);
// Makes names of the user's, such as those of files, appear as they are.
QString EscapeMarkupText(const QString& Text);
// A caption without the characters that file names can't have.
QString CaptionToFileName(const QString& Caption);
QString StripAccelerators(const QString& Text);

// "9.5E-3" as "9.5*10^-3#".
QString FormatMarkupExponent(const QString& Number);
QString FloatToMarkupText(int Digits, double Value);
