#pragma once

#include "builders/VisualizationBase.h"
#include "builders/structures/StructureRange.h"

// The builder of the structures view of a 3D project: area structures as faces with contours or offset
// planes, line structures as pipes with diagrams.
class TVisualizationStructures : public TVisualizationBase
{
public:
    // Structures belongs to the document; call Initialize after it changed.
    TVisualizationStructures(TOutputProjectManager& ProjectManager, const TViewParts& Parts,
                             const TViewStructures& Structures)
        : TVisualizationBase(ProjectManager, Parts), FStructures(Structures)
    {
    }

    // A scan line needs contour lines in one plane.
    bool CanDisplayScanline() const;

    void Initialize() override { InvalidateSurface(); }
    void ProcessHitData(THitData& HitData) const override;
    bool IsStructureVisible(const TStructure& Structure) const override;

protected:
    // What lies outside the legend has a colour that the legend has not.
    bool SurfaceFollowsLegend() const override { return true; }
    std::optional<TDisplayedRange> FindRange(const TPlotContext& Context) override;
    void DrawSurface(const TPlotContext& Context) override;
    void DoDrawPlot(const TPlotContext& Context) override;
    void DrawSelectedStructure(const TPlotContext& Context, const TStructure& Structure, TPlotRecLayer Layer,
                               TColor Color) override;
    std::vector<double> CollectValues(const TPlotContext& Context) const override;
    double ValueAtHit(TContourType Quantity, const THitData& HitData) const override;

private:
    // Null if the plot has none.
    TPlotRecScanline* AddScanLine(const TPlotContext& Context) const;
    void DrawResults(const TStructurePlot& Plot) const;

    const TViewStructures& FStructures;
    TStructureRange FExtremes;
};
