/*
 * Fills one slot per mesh node in a single pass over the shown elements, then erases the slots
 * that stayed empty or lie off the work plane, which keeps the rest in ascending order.
 */
#include "builders/glyphs/ShownNodes.h"

std::vector<TShownNode> ShownSoilNodes(const TPlotContext& Context)
{
    const TMesh& Mesh = Context.Mesh;
    std::vector<TShownNode> Nodes(Mesh.NodeCount(), {-1, -1, -1});
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element) {
        if (!Context.IsElementShown(Element))
            continue;
        const std::span<const std::int32_t> Own = Mesh.ElementNodes(Element);
        // A later element replaces an earlier one only if the earlier is skipped and the later is
        // not.
        for (int Local = 0; Local < std::ssize(Own); ++Local)
            if (TShownNode& Entry = Nodes[Own[Local]];
                Entry.Node < 0 ||
                (Context.IsElementSkipped(Entry.Element) && !Context.IsElementSkipped(Element)))
                Entry = {Own[Local], Element, Local};
    }
    const TWorkplaneFilter Plane(Context);
    std::erase_if(Nodes,
                  [&](const TShownNode& Entry) { return Entry.Node < 0 || !Plane.HasNode(Entry.Node); });
    return Nodes;
}
