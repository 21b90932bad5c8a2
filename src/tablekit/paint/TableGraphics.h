#pragma once

#include "tablekit/columns/ColumnFormatter.h"

#include <QFont>
#include <QPainter>
#include <QPalette>

// The colours of a table. The default is for paper.
struct TTableColors
{
    QColor Cell = Qt::white, Text = Qt::black;
    QColor Header = Qt::white, HeaderText = Qt::black;
    QColor Highlight = Qt::white, HighlightText = Qt::black;
    QColor LightLine{192, 192, 192}, FullLine = Qt::black;

    static TTableColors FromPalette(const QPalette& Palette);
};

// What all cells of one painting share.
struct TTableLook
{
    TTableColors Colors{};
    QFont Font{}; // its family; the sizes are the formatter's
    double ViewFactor = 1;
    double FontSizeMultiplication = 1;
    bool IsPrinter = false; // no backgrounds, no sort arrows, black text
    int Pixel = 1;          // the width of a line, in device pixels

    QFont ScaledFont(double PointSize) const;
};

// Text, or a colour that can be read on Background if Text cannot.
QColor ContrastingTextColor(const QColor& Text, const QColor& Background);

// Draws one cell. Its rectangle covers width() x height() pixels.
class TTableGraphics
{
public:
    struct TStyle
    {
        QColor Background, Foreground;
        QFont Font;
        TJustify Justify = jfCenter;
        TCellBorders CellBorders{};
    };

    TTableGraphics(QPainter& Canvas, const QRect& Rect, const TTableLook& Look, TStyle Style);

    // The background and the borders.
    void FillRect() const;
    // The focus frame.
    void FrameRect() const;
    // A text that does not fit ends in an ellipsis on screen and gets a smaller font on paper: a number cut
    // at the cell's edge would read as another number.
    void TextRect(const QString& Text) const;
    // Area is a part of the cell.
    void MarkupRect(const QString& Markup, const QRect& Area) const;
    // SortIndex is 0 for the primary key and negative for a column that is no key.
    void DrawSortArrow(bool Ascending, int SortIndex) const;
    static QRect GetSortArrowRect(const QRect& Cell, double ViewFactor);

private:
    QRect TextArea(const QRect& Area) const;
    QPointF Place(const QRect& Area, const QSizeF& Size) const;

    QPainter& FCanvas;
    QRect FRect;
    const TTableLook& FLook;
    TStyle FStyle;
};
