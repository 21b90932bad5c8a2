#include "tools/measure/ModelPick.h"

#include "documents/VisualizationData.h"

std::optional<TPickedPlotRec> PickAt(const TVisualizationData& Document, const QPoint& Pixel)
{
    std::vector<TPickedPlotRec> Items = Document.Renderer().PlotRecsAt(Pixel.x(), Pixel.y(), 1);
    if (Items.empty())
        return {};
    return std::move(Items.front());
}

THitData HitOf(const TVisualizationData& Document, const std::optional<TPickedPlotRec>& Pick)
{
    // These two are symbols without results along them.
    if (!Pick || Pick->ElemSide.Side == esPointSupport || Pick->ElemSide.Side == esFixedNodeAnchor)
        return {};
    THitData Hit(Document.DataModel(), Pick->ElemSide, Pick->WorldPoint.value_or(TSvkPoint()));
    if (Hit.Node)
        Hit.Location = Hit.Node.Coord();
    else if (Hit.StressPoint)
        Hit.Location = Hit.StressPoint.Coord();
    else if (!Pick->WorldPoint || !(Hit.SoilElem || Hit.Structure))
        return {};
    Document.Visualization().ProcessHitData(Hit);
    return Hit.Node || Hit.StressPoint || Hit.SoilElem || Hit.Structure ? Hit : THitData();
}
