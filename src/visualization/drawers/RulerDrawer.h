#pragma once

#include <QRect>
#include <QString>

#include <vector>

class QPainter;
class TPanelPainter;

enum TDir : std::uint8_t { rHorz, rVert };

// Paints the two rulers of a view. The horizontal one must be drawn first: it chooses the step, and the
// vertical one uses the same. See PanelPainting.h for font and pen.
class TRulerDrawer
{
public:
    // The world coordinates at the left and right, or bottom and top, of the frame.
    void SetParameters(TDir Direction, double WorldMin, double WorldMax);
    void DrawToCanvas(QPainter& Painter, const QRect& Frame);

    int Interval() const { return FInterval; } // the subdivisions of a step

    // A round step that gives about LabelCount labels; -1 for an empty range.
    static double NiceStep(int LabelCount, double WorldMax, double WorldMin);

private:
    enum class TTickKind { Major, Medium, Minor };
    struct TTick
    {
        TTickKind Kind;
        int Distance; // in pixels from the left or the bottom
        QString Label;
    };

    void ComputeStep(const TPanelPainter& Panel, int Length);
    std::vector<TTick> Ticks(int Length) const;
    void PaintHorizontal(const TPanelPainter& Panel, const QRect& Frame) const;
    void PaintVertical(const TPanelPainter& Panel, const QRect& Frame) const;

    TDir FDirection = rHorz;
    double FWorldMin = 0;
    double FWorldMax = 0;
    double FWorldStep = 0;
    int FInterval = 0;
};
