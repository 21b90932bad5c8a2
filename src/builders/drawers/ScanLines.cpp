/*
 * Creates the scan line of a plot by the view's setting and offers it pieces of contour lines to
 * label. A caller gets the scan line from FillScanline or from FillMinMaxScanLine, which may
 * return null, and then passes it with the line pieces to CheckScanLineCrossing. An active
 * workplane decides which range of values is used and, in FillMinMaxScanLine, replaces the normal.
 */
#include "builders/drawers/ScanLines.h"

#include "builders/drawers/WorkplaneFilter.h"

namespace {

// The extremes of what is drawn.
const TDisplayedRange& DrawnRange(const TPlotContext& Context)
{
    const TDisplayManager& Display = Context.DisplayManager;
    return TWorkplaneFilter(Context) ? Display.WorkplaneRange() : Display.DisplayedRange();
}

} // namespace

TPlotRecScanline& FillScanline(const TPlotContext& Context, const TSvkPoint& Min, const TSvkPoint& Max,
                               const TSvkPoint& Normal)
{
    const TDisplayManager& Display = Context.DisplayManager;
    TPlotRecScanline& ScanLine = Context.PlotData.AddScanline(layerScanLine);
    ScanLine.ScanLineType = Display.ScanLineType;
    switch (Display.ScanLineType) {
    case sltMinMax:
        ScanLine.CreateMinMaxScanLine(Min, DrawnRange(Context).MinValue, Max, DrawnRange(Context).MaxValue,
                                      Normal);
        break;
    case sltUser:
        // Takes exactly two points; with any other number neither end is set here.
        if (Display.UserScanline.size() == 2)
            ScanLine.CreateUserDefScanLine(Display.UserScanline[0], Display.UserScanline[1], Normal);
        break;
    case sltOFF: // the legend refers to the letters of the lines all the same
        // Replaces the type stored before the switch, in the scan line alone; the view's setting
        // stays off.
        ScanLine.ScanLineType = sltPosition;
        [[fallthrough]];
    case sltPosition:
        ScanLine.CreateDistanceScanLine(Context.MeshDiagonal());
        break;
    }
    ScanLine.ScanlineLabel = Display.ScanlineLabel;
    return ScanLine;
}

bool NeedsScanLine(const TPlotContext& Context)
{
    return Context.Legend.HasValidRange(false) && Context.DisplayManager.HasMinMax();
}

TPlotRecScanline* FillMinMaxScanLine(const TPlotContext& Context, const TSvkPoint& Normal)
{
    if (!NeedsScanLine(Context))
        return nullptr;
    // The range holds node numbers, whereas positions go by index. A number that the mesh lacks
    // gives a default point.
    const auto PositionOf = [&](int Number) {
        const int Node = Context.Mesh.FindNode(Number);
        return Node < 0 ? TSvkPoint() : Context.Deformation.GetNodePosition(Node);
    };
    const TDisplayedRange& Range = DrawnRange(Context);
    return &FillScanline(Context, PositionOf(Range.MinMeshPoint), PositionOf(Range.MaxMeshPoint),
                         TWorkplaneFilter(Context) ? TSvkPoint::UnitY() : Normal);
}

void CheckScanLineCrossing(TPlotRecScanline& ScanLine, const TLegendData& Legend, const TSvkPoint& A,
                           const TSvkPoint& B, const TSvkPoint& Normal, int Iso)
{
    const int Step = Legend.NumberIntervals() / 27 + 1;
    if (Iso % Step == 0)
        ScanLine.CheckScanLine(A, B, Normal, Iso / Step, Legend.IntervalBound(Iso));
}
