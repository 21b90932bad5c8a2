#pragma once

#include <QColor>
#include <QRect>
#include <QString>

#include <array>

class QFont;
class QPaintDevice;
class QPainter;
class TColorManager;
class TPanelPainter;

// Markup: the quantity, its maximum, its minimum, and a further line.
using TTitleTextArray = std::array<QString, 4>;

// Paints the title block of a view: up to four centred lines, or the first line and a key to the symbols of
// plastic points. Text that is too large for the frame is drawn smaller. See PanelPainting.h for font and
// pen.
class TTitleDrawer
{
public:
    explicit TTitleDrawer(const TColorManager& Colors) { UpdateColors(Colors); }
    // Takes the colours of the five symbols.
    void UpdateColors(const TColorManager& Colors);

    void SetTitleText(const TTitleTextArray& TitleText) { FTitleText = TitleText; }
    // The key takes the place of lines 1 to 3, with these entries.
    bool IsPlasticPointsTitle = false;
    bool PaintFailurePoint = false;
    bool PaintCap = false;
    bool PaintTensionCutOff = false;
    bool PaintHardening = false;
    bool PaintCapHardening = false;

    // The height of a frame that holds any title in that font. Device is null for the screen.
    static int CalculateHeight(const QFont& Font, const QPaintDevice* Device = nullptr);
    void DrawToCanvas(QPainter& Painter, const QRect& TitleFrame) const;
    // With a border, and the font as large as the frame allows.
    void DrawToPrinter(QPainter& Painter, const QRect& TitleFrame) const;

private:
    struct TLayout;

    TLayout Measure(TPanelPainter& Panel) const;
    void Paint(TPanelPainter& Panel, const QRect& Frame, bool MayEnlarge) const;
    void PaintPlasticPointKey(TPanelPainter& Panel, const QRect& Frame, const TLayout& Layout) const;

    TTitleTextArray FTitleText;
    QColor FColorFailurePoint, FColorCap, FColorTensionCutOff, FColorHardening, FColorCapHardening;
};
