#pragma once

#include "exporters/scene/PovTextures.h"
#include "exporters/scene/SceneFileExporter.h"

struct TTextCircle;

// Writes a scene for the POV-Ray ray tracer: camera and lights, the textures, then one union of objects per
// texture. A text whose font is not in the ray tracer's library path gets one that comes with the ray tracer.
class TPovRenderer : public TSceneFileExporter
{
public:
    using TSceneFileExporter::TSceneFileExporter;

private:
    void WriteHeader() override;
    void WriteFooter() override;

    void DrawLine(const TPlotRecLine& Line) override;
    void DrawPipe(const TPlotRecPipe& Pipe) override;
    void DrawArrow(const TPlotRecArrow& Arrow) override;
    void DrawDisk(const TPlotRecDisk& Disk) override;
    void DrawArea(const TPlotRecTriangle& Triangle) override;
    void DrawTris(const TPlotRecTris& Tris) override;
    void DrawLinePieces(const TPlotRecLinePieces& Pieces) override;
    void DrawCrossSec(const TPlotRecCrossSec& Cut) override;

    // ---- PovSymbols.cpp ----
    void DrawSymbol(const TPlotRecSymbol& Symbol) override;
    void DrawPlotRecPositionGlyph(const TPlotRecPositionGlyph& Glyph) override;
    void DrawPlotRecDirectionGlyph(const TPlotRecDirectionGlyph& Glyph) override;
    void DrawScanLine(const TPlotRecScanline& ScanLine) override;
    void DrawText(const TPlotRecText& Text) override;
    void DrawTriTexts(const TPlotRecTriText& Text) override;
    void DrawQuadTexts(const TPlotRecQuadText& Text) override;
    void DrawSymbolLabel(const TPlotRecSymbol& Symbol);
    void DrawFaceLabel(const TPlotRecTriText& Text, const TTextCircle& Circle);

    // Makes a texture current: that of the record, with Color in place of the record's own if given.
    template <typename TRec> void UseTextureOf(const TRec& Record, std::optional<TColor> Color = {})
    {
        TTextureKey Key{typeid(TRec), 0, Color.value_or(Record.Color), Record.IsTransparent};
        if constexpr (std::is_same_v<TRec, TPlotRecSymbol>)
            Key.SymbolType = Record.SymbolType;
        FTexture = &FTextures->GetTexture(Key);
    }
    void UseBlackTexture() { FTexture = &FTextures->BlackTexture(); }

    // These add to the current texture. They leave out degenerate objects, at which the ray tracer stops.
    template <typename... T> void AddObject(QStringView Format, const T&... Values)
    {
        if ((IsWritable(Values) && ...))
            FTexture->AddObject(FormatPoints(Format, Values...));
    }
    template <typename... T> void AddText(QStringView Format, const T&... Values)
    {
        FHasTexts = true;
        AddObject(Format, Values...);
    }
    void AddCylinder(const TSvkPoint& A, const TSvkPoint& B, double Radius);
    void AddThinLine(const TSvkPoint& A, const TSvkPoint& B);
    void AddCone(const TSvkPoint& Base, double Radius, const TSvkPoint& Tip);
    void AddSphere(const TSvkPoint& Center, double Radius);
    void AddTriangle(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& P3);
    void AddPolygon(std::span<const TSvkPoint> Points);

    static bool IsWritable(double Value) { return std::isfinite(Value); }
    static bool IsWritable(const TSvkPoint& Point) { return Point.IsFinite(); }
    static bool IsWritable(const QString&) { return true; }

    std::optional<TTexturelist> FTextures; // during Render
    TTexture* FTexture = nullptr;
    bool FHasTexts = false;
};
