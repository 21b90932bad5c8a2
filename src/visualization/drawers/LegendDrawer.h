#pragma once

#include "catalogue/LegendMode.h"
#include "storage/quantities/SharedEnums.h"
#include "visualization/settings/LegendData.h"

#include <QRect>
#include <QString>

#include <optional>

class QPainter;
class TScaleFactorManager;

// Paints the legend of a view: the unit, and below it a colour bar, a list of contour values or a length
// scale. Nothing is painted without a valid range. See PanelPainting.h for font and pen.
class TLegendDrawer
{
public:
    // DisplayUnit is markup. Labels are divided by 10^UnitPower. The legend data is copied. ShowLock leaves
    // room for the lock button on screen.
    void SetLegendParameters(const QString& DisplayUnit, int UnitPower, TLegendMode LegendMode,
                             const TLegendData& LegendData, bool ShowLock);
    // For lmDistance. ScaleFactors must outlive the drawer; ScreenToWorldFactor is pixels per model length.
    void SetLengthScaleParameters(TScaleGroup ScaleGroup, const TScaleFactorManager& ScaleFactors,
                                  double ScreenToWorldFactor);

    void DrawToCanvas(QPainter& Painter, const QRect& LegendFrame, bool OnScreen);
    // The value at a height of the bar last drawn on screen, in the modes that have an iso value to drag.
    std::optional<double> PosToValue(int Y) const;

    // "[kN]" or "[*10^3# kN]", as markup; empty if there is nothing to say.
    static QString UnitLine(const QString& DisplayUnit, int UnitPower);

private:
    class TCanvas;

    QString ValueLabel(double Value) const;
    QString BoundLabel(int Index) const;
    void PaintColorBar(TCanvas& Canvas) const;
    void PaintLetteredList(TCanvas& Canvas) const;
    void PaintSwatchList(TCanvas& Canvas) const;
    void PaintLengthScale(TCanvas& Canvas) const;

    QString FDisplayUnit;
    int FUnitPower = 0;
    TLegendMode FLegendMode = lmShading;
    TLegendData FLegendData;
    bool FShowLock = false;

    TScaleGroup FScaleGroup = sgUndefined;
    const TScaleFactorManager* FScaleFactors = nullptr;
    double FScreenToWorldFactor = 0;

    QRect FBarAreaOnScreen;
};
