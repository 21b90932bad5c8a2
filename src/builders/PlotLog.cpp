/*
 * Condenses a plot into one debug line of five parts joined by semicolons: quantity, plot type,
 * missing results, value range and the soil left out. The helpers each return a finished phrase
 * and change nothing in the context.
 */
#include "builders/PlotLog.h"

#include "core/program/Log.h"
#include "core/tasks/FillBlocks.h"
#include "core/text/FormatText.h"
#include "loading/projects/ProjectManager.h"

namespace {

QString NotLoaded(const TPlotContext& Context, std::span<const TContourType> Wanted)
{
    // What is wanted minus what is loaded, so an empty list means that nothing is missing.
    QStringList Groups;
    (ResultGroupsOfContourTypes(Wanted) - Context.ResultData.LoadedResultGroups())
        .ForEach([&](TResultGroup Group) { Groups << QString::number(Group); });
    return Groups.isEmpty() ? "results loaded" : "result groups not loaded: " + Groups.join(' ');
}

QString RangeOf(std::span<const double> Values)
{
    // The minimum and maximum of an empty range are undefined.
    if (Values.empty())
        return "no values";
    const auto [Min, Max] = std::ranges::minmax(Values);
    return QString("%1 values from %2 to %3").arg(Values.size()).arg(Min).arg(Max);
}

QString LeftOutSoil(const TPlotContext& Context)
{
    struct TCounts
    {
        int Inactive = 0, Hidden = 0, Skipped = 0;
    } Sum;
    // An element counts once, under the first reason that applies. Activity is tested first
    // because IsElementShown is false for inactive elements too. Each block fills counts of its
    // own, which are added up afterwards, so blocks share no counter.
    const auto Count = [&](TCounts& Counts, int First, int End) {
        for (int Element = First; Element < End; ++Element)
            if (!Context.Mesh.IsActive(Element))
                ++Counts.Inactive;
            else if (!Context.IsElementShown(Element))
                ++Counts.Hidden;
            else if (Context.IsElementSkipped(Element))
                ++Counts.Skipped;
    };
    for (const TCounts& Part : FillBlocks(Context.Mesh.ElementCount(), TCounts(), Count)) {
        Sum.Inactive += Part.Inactive;
        Sum.Hidden += Part.Hidden;
        Sum.Skipped += Part.Skipped;
    }
    return QString("%1 soil elements, of which %2 are inactive, %3 hidden and %4 without this quantity")
        .arg(Context.Mesh.ElementCount())
        .arg(Sum.Inactive)
        .arg(Sum.Hidden)
        .arg(Sum.Skipped);
}

} // namespace

// Walks all soil elements, so RebuildModel calls it only while debug logging is enabled.
void LogPlot(const TPlotContext& Context, std::span<const TContourType> Wanted,
             std::span<const double> Values)
{
    const TDisplayManager& Display = Context.DisplayManager;
    LogDebugMessage(QStringList{"Plot of " + IdentifierOf(Display.Quantity()),
                                IdentifierOf(Display.PlotType()), NotLoaded(Context, Wanted), RangeOf(Values),
                                LeftOutSoil(Context)}
                        .join("; "));
}
