/*
 * Renders a widget into a paint device that draws nothing and keeps the strings. The constructor
 * does the whole rendering, so the texts are a snapshot of that moment, in the order of painting.
 */
#pragma once

#include <QPaintEngine>
#include <QStringList>
#include <QWidget>

// What a window writes on the screen, also where it paints without child widgets, as in grids and rulers.
class TPaintedTexts : public QPaintDevice
{
public:
    explicit TPaintedTexts(QWidget& Window) : FWindow(Window) { Window.render(this); }

    const QStringList& Texts() const { return FEngine.Texts; }

    QPaintEngine* paintEngine() const override { return &FEngine; }

protected:
    int metric(PaintDeviceMetric Metric) const override
    {
        switch (Metric) {
        case PdmWidth:
            return FWindow.width();
        case PdmHeight:
            return FWindow.height();
        case PdmDpiX:
        case PdmDpiY:
        case PdmPhysicalDpiX:
        case PdmPhysicalDpiY:
            // The window's own resolution, so that fonts measure as on the screen and texts are
            // laid out or shortened alike.
            return FWindow.logicalDpiX();
        case PdmDevicePixelRatio:
            return 1;
        case PdmDevicePixelRatioScaled:
            // Qt expects the ratio as a fixed-point number here: 1 becomes 65536.
            return int(devicePixelRatioFScale());
        default:
            return 0;
        }
    }

private:
    struct TEngine : QPaintEngine
    {
        // With all features claimed, QPainter emulates none of them by other drawing calls, and
        // text arrives in drawTextItem as text.
        TEngine() : QPaintEngine(AllFeatures) {}
        bool begin(QPaintDevice*) override { return true; }
        bool end() override { return true; }
        void updateState(const QPaintEngineState&) override {}
        void drawPixmap(const QRectF&, const QPixmap&, const QRectF&) override {}
        void drawImage(const QRectF&, const QImage&, const QRectF&, Qt::ImageConversionFlags) override {}
        void drawPath(const QPainterPath&) override {}
        void drawPolygon(const QPointF*, int, PolygonDrawMode) override {}
        void drawTextItem(const QPointF&, const QTextItem& Item) override { Texts += Item.text(); }
        Type type() const override { return User; }

        QStringList Texts;
    };

    QWidget& FWindow;
    // Mutable because paintEngine is const but must hand out a pointer that can be changed.
    mutable TEngine FEngine;
};
