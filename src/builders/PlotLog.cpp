#include "builders/PlotLog.h"

#include "core/program/Log.h"
#include "core/text/FormatText.h"
#include "loading/projects/ProjectManager.h"

namespace {

QString NotLoaded(const TPlotContext& Context, std::span<const TContourType> Wanted)
{
    QStringList Groups;
    (ResultGroupsOfContourTypes(Wanted) - Context.ResultData.LoadedResultGroups())
        .ForEach([&](TResultGroup Group) { Groups << QString::number(Group); });
    return Groups.isEmpty() ? "results loaded" : "result groups not loaded: " + Groups.join(' ');
}

QString RangeOf(std::span<const double> Values)
{
    if (Values.empty())
        return "no values";
    const auto [Min, Max] = std::ranges::minmax(Values);
    return QString("%1 values from %2 to %3").arg(Values.size()).arg(Min).arg(Max);
}

QString LeftOutSoil(const TPlotContext& Context)
{
    int Inactive = 0, Hidden = 0, Skipped = 0;
    for (int Element = 0; Element < Context.Mesh.ElementCount(); ++Element)
        if (!Context.Mesh.IsActive(Element))
            ++Inactive;
        else if (!Context.IsElementShown(Element))
            ++Hidden;
        else if (Context.IsElementSkipped(Element))
            ++Skipped;
    return QString("%1 soil elements, of which %2 are inactive, %3 hidden and %4 without this quantity")
        .arg(Context.Mesh.ElementCount())
        .arg(Inactive)
        .arg(Hidden)
        .arg(Skipped);
}

} // namespace

void LogPlot(const TPlotContext& Context, std::span<const TContourType> Wanted,
             std::span<const double> Values)
{
    const TDisplayManager& Display = Context.DisplayManager;
    LogDebugMessage(QStringList{"Plot of " + IdentifierOf(Display.Quantity()),
                                IdentifierOf(Display.PlotType()), NotLoaded(Context, Wanted), RangeOf(Values),
                                LeftOutSoil(Context)}
                        .join("; "));
}
