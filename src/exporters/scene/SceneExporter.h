#pragma once

#include "render/camera/PlotWorld.h"
#include "render/scene/PlotData.h"

struct TRenderedView;

// Base of the exporters of a view's scene. It visits the records and calls one Draw function for each; a
// format overrides those that it can write. The scene is only read, and must be up to date.
//
//     Document.UpdateScene();
//     TPovRenderer(Document.Renderer().View(), "Dam.pov").Render();
class TSceneExporter
{
public:
    // Of the exported picture, in pixels.
    static constexpr int DrawingWidth = 800, DrawingHeight = 600;

    virtual ~TSceneExporter() = default;
    // An exporter that writes files throws EExport if it cannot, and then leaves the old ones as they were.
    virtual void Render() = 0;

    // Length in the model of a symbol of size 1.
    double GetSymbolDrawFactor() const { return FSymbolDrawFactor; }

protected:
    // Copies camera and settings; refers to the scene.
    explicit TSceneExporter(const TRenderedView& View);

    const TPlotWorld& PlotWorld() const { return *FPlotWorld; }
    const TPlotOutputSettings& PlotOutputSettings() const { return FPlotOutputSettings; }
    TColor ColorOf(int Index) const { return FColors(Index); }
    // The radius in the model of a line or pipe.
    double RadiusOf(const TPlotRecSpan& Record) const { return 0.25 * Record.LineWidth * FSymbolDrawFactor; }

    struct TCamera
    {
        TSvkPoint Position, LookAtPoint, Up;
        double FOV; // vertical, in radians, at zoom factor 1
    };
    // A 2D view has no perspective; its camera stands in front of the rectangle that it shows.
    TCamera Camera() const;

    // Layer by layer, each in the order in which its records were added. The coarse copy of a surface is
    // skipped, and so are triangles and pieces of a set that have a NaN or infinite coordinate.
    void DrawPlotRecs();

    // ---- These do nothing by default ----
    virtual void DrawLine(const TPlotRecLine&) {}
    virtual void DrawPipe(const TPlotRecPipe&) {}
    virtual void DrawArrow(const TPlotRecArrow&) {} // also each arrow of a set
    virtual void DrawRotationArrow(const TPlotRecRotationArrow&) {}
    virtual void DrawSymbol(const TPlotRecSymbol&) {}
    virtual void DrawText(const TPlotRecText&) {}
    virtual void DrawDisk(const TPlotRecDisk&) {}
    virtual void DrawArea(const TPlotRecTriangle&) {}
    virtual void DrawCrossSec(const TPlotRecCrossSec&) {}
    virtual void DrawScanLine(const TPlotRecScanline&) {}
    virtual void DrawTris(const TPlotRecTris&) {} // also the bands of a shading
    virtual void DrawLinePieces(const TPlotRecLinePieces&) {}
    virtual void DrawPlotRecPositionGlyph(const TPlotRecPositionGlyph&) {}
    virtual void DrawPlotRecDirectionGlyph(const TPlotRecDirectionGlyph&) {}

    // ---- These pass the record on ----
    virtual void DrawTriTexts(const TPlotRecTriText& Record) { DrawArea(Record); }
    virtual void DrawQuadTexts(const TPlotRecQuadText& Record) { DrawArea(Record); }
    virtual void DrawNodeCollection(const TPlotRecSymbolCollection& Record) { DrawSymbols(Record); }
    // Plastic points are stress points, too.
    virtual void DrawStressPointCollection(const TPlotRecSymbolCollection& Record) { DrawSymbols(Record); }
    // Cuts the shading into the bands of its legend and calls DrawTris.
    virtual void DrawContourTris(const TPlotRecContourTris& Shading);

private:
    template <typename TRec> void Draw(const TRec& Record);
    void DrawSymbols(const TPlotRecSymbolCollection& Collection);

    const TPlotData& FPlotData;
    std::unique_ptr<TPlotWorld> FPlotWorld;
    TPlotOutputSettings FPlotOutputSettings;
    std::function<TColor(int Index)> FColors;
    double FSymbolDrawFactor;
};
