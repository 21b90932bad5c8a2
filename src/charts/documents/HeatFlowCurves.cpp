/*
 * Builds the chart of temperature against level for one heat pipe from the step that is loaded.
 * Nothing is kept between calls: ChartData reads the model anew each time, and Notes calls it to
 * see whether there are curves. Its three curves run over the same nodes and differ only in the
 * temperature they take.
 */
#include "charts/documents/HeatFlowCurves.h"

#include "core/text/Translate.h"
#include "model/phases/DisplayUnits.h"
#include "project/OutputProjectManager.h"

THeatFlowCurves::THeatFlowCurves(TOutputProjectManager& ProjectManager, int Heatpipe)
    : TChartDocument(ProjectManager), FHeatpipe(Heatpipe)
{
}

QStringList THeatFlowCurves::Notes() const
{
    return ChartData().Series.empty()
               ? QStringList(TranslateText("No temperature data is available for the selected heat pipe."))
               : QStringList();
}

TChartData THeatFlowCurves::ChartData() const
{
    const TDataModel& Model = DataModel();
    const TGenInfo& Info = Model.GenInfo;
    // The title counts from 1, so index 0 is shown as number 1.
    TChartData Data{.Title = FormatText(u"%s %d", CaptionOf(fsHeatpipe), FHeatpipe + 1),
                    .X = {TranslateText("Temperature"), Info.UnitTypeToString(utTemperature)},
                    .Y = {TranslateText("Level"), Info.UnitTypeToString(utDistance)}};
    // Must come before the heat pipe's arrays are indexed. The chart then has its title and axes
    // but no curves, which is what Notes looks for.
    if (!ProjectManager().HasStep() || !Model.VarmonData.IsHeatpipeDataAvailable(FHeatpipe))
        return Data;

    const THeatpipeTemp& Temperatures = Model.VarmonData.HPTemp[FHeatpipe];
    const TArrayOfInteger& Nodes = Model.VarmonData.MshHeatpipes[FHeatpipe];
    const auto AddSeries = [&](const QString& Title, double THeatpipeNodeTemp::*Temperature) {
        // The reference is used only until this call ends; the next curve may move the earlier
        // ones in memory.
        TChartData::TSeries& Series = Data.Series.emplace_back(TChartData::TSeries{.Title = Title});
        for (std::size_t Index = 0; Index < Temperatures.size(); ++Index)
            if (const int Node = Model.Mesh.FindNode(Nodes[Index]); Node >= 0) {
                const TSvkPoint& Coord = Model.Mesh.UpdatedCoords()[Node];
                // The level is the vertical coordinate, which is Y or Z depending on the model.
                // Both values are converted to display units here, to match the units of the axes.
                Series.Points.push_back(
                    {ProjectManager().Step(),
                     ConversionOf(Info, utTemperature)(Temperatures[Index].*Temperature),
                     Info.GetConversionFactor(utDistance) * (Info.IsYUP ? Coord.Y : Coord.Z)});
            }
    };
    AddSeries(TranslateText("Refrigerant in"), &THeatpipeNodeTemp::RefIn);
    AddSeries(TranslateText("Refrigerant out"), &THeatpipeNodeTemp::RefOut);
    AddSeries(TranslateText("Grout"), &THeatpipeNodeTemp::Grout);
    return Data;
}
