/*
 * Turns triangle records into batches. Sets of triangles get one batch each, in record order, and
 * ItemAt uses the batch number to get back to the record. Single triangles go through AddRecord
 * with their state and passes, one computed normal is written for all three corners, and Finish
 * follows the last of them.
 */
#include "render/batches/SurfaceRenderers.h"

namespace {
// Highlights are pulled towards the viewer, so that they cover the face that they mark.
constexpr int SelectionOffset = -1;
} // namespace

TPlotRecTrisRenderer::TPlotRecTrisRenderer(const std::deque<TPlotRecTris>& Records) : FRecords(Records)
{
    for (const TPlotRecTris& Record : Records) {
        // Added for empty records too, since skipping one would shift the batch numbers that
        // ItemAt uses to index the records.
        TBatch& Batch = FBatches.emplace_back();
        Batch.State = {.IsTransparent = Record.IsTransparent,
                       .TestsDepth = Record.IsDepthSensitive,
                       .WritesDepth = Record.WritesDepth(),
                       .IsTwoSided = Record.IsTwoSided};
        if (Record.UsePolygonOffset)
            Batch.State.PolygonOffset = Record.PolygonOffsetValue;
        // The first item decides for the whole set; Count comes first because an empty set has no
        // item 0.
        if (Record.Count() > 0 && Record.SubItem(0).Side == esPhreaticSurface) {
            Batch.State.DrawsOverEqualDepth = true;
            Batch.Passes = {rqNormal, rqBetter};
        }
        Batch.Origin = Record.Origin();
        Batch.Vectors = Record.Vectors();
        Batch.Normals = Record.Normals();
        if (Record.OneNormal) {
            // A deque leaves its elements in place as it grows, so normals given to earlier
            // batches stay valid.
            const auto& Normal = FNormals.emplace_back(
                std::array{float(Record.Normal.X), float(Record.Normal.Y), float(Record.Normal.Z)});
            Batch.Normals = Normal;
        }
        Batch.Colors = Record.Colors();
        Batch.ColorRevision = &Record.ColorRevision();
        Batch.Alpha = Record.Alpha();
        Batch.Order = Record.Order;
    }
}

TPickedPlotRec TPlotRecTrisRenderer::ItemAt(int Batch, std::size_t Index, const TPickRay& Ray) const
{
    return DescribeRecord(FRecords[Batch], int(Index), Ray);
}

TPlotRecTriangleRenderer::TPlotRecTriangleRenderer(const std::deque<TPlotRecTriangle>& Records, bool Is3D)
    : TJoiningRenderer(Is3D)
{
    for (const TPlotRecTriangle& Record : Records) {
        TBatchState State{.IsTransparent = Record.IsTransparent,
                          .TestsDepth = Record.IsDepthSensitive,
                          .WritesDepth = Record.WritesDepth(),
                          .IsTwoSided = Record.IsTwoSided};
        TRenderPasses Passes{rqPicking, rqLower, rqNormal, rqBetter};
        // Selected triangles go into one pass only and take no part in rqPicking.
        if (Record.IsSelected) {
            State.PolygonOffset = SelectionOffset;
            Passes = {rqNormal};
        }
        TGroup& Group = AddRecord(Record, State, Passes);
        const TSvkPoint Normal = -TSvkPoint::TriNormal(Record.P1, Record.P2, Record.P3);
        for (const TSvkPoint& Corner : {Record.P1, Record.P2, Record.P3}) {
            AddPoint(Group, Corner);
            for (double Value : {Normal.X, Normal.Y, Normal.Z})
                Group.Normals.push_back(float(Value));
        }
    }
    Finish(prTriangles);
}
