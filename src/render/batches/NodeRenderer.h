#pragma once

#include "render/batches/PlotRecRenderer.h"

// Node collections: small spheres, some with a label at the end of a leader line.
class TPlotRecNodeCollectionRenderer : public TBasePlotRecRenderer
{
public:
    TPlotRecNodeCollectionRenderer(const std::deque<TPlotRecSymbolCollection>& Records, bool Is3D,
                                   const TColorTable& Colors);
    TPickedPlotRec ItemAt(int Batch, std::size_t Index, const TPickRay& Ray) const override;

private:
    void AddLabels(const TPlotRecSymbolCollection& Record, bool Is3D, const TColorTable& Colors);

    struct TLeaders
    {
        std::vector<TSymbolInstance> Instances;
        std::vector<TShapeAxes> Axes;
    };
    std::vector<const TPlotRecSymbolCollection*> FRecords; // by batch
    std::deque<TLeaders> FLeaders;
};
