#pragma once

#include "builders/model2d/VisualizationModel2D.h"
#include "builders/structures/StructureRange.h"

// The builder of the structures view of a 2D project: the structures as lines with their diagrams, within the
// borders of the soil's clusters.
class TVisualizationStructures2D : public TVisualizationModel2D
{
public:
    // Structures belongs to the document; call Initialize after it changed.
    TVisualizationStructures2D(TOutputProjectManager& ProjectManager, const TViewParts& Parts,
                               const TViewStructures& Structures)
        : TVisualizationModel2D(ProjectManager, Parts), FStructures(Structures)
    {
    }

    void ProcessHitData(THitData& HitData) const override;
    bool IsStructureVisible(const TStructure& Structure) const override;

protected:
    std::optional<TDisplayedRange> FindRange(const TPlotContext& Context) override;
    void DrawSurface(const TPlotContext& Context) override { DrawClusterBorders(Context, layerSurface); }
    bool SurfaceFollowsLegend() const override { return false; }
    void DoDrawPlot(const TPlotContext& Context) override;
    std::vector<double> CollectValues(const TPlotContext& Context) const override;
    double ValueAtHit(TContourType Quantity, const THitData& HitData) const override;
    // To the diagram or the displaced structure.
    std::optional<TSvkPoint> GetAnnotationOffset(const TPlotContext& Context, const TLabelAnnotation& Label,
                                                 int Node) const override;

private:
    void DrawResults(const TStructurePlot& Plot) const;

    const TViewStructures& FStructures;
    TStructureRange FExtremes;
};
