/*
 * Describes triangle sets as batches that are built once, in the constructors, and single
 * triangles as joined groups. A plain set gives one batch; a contour set gives a shaded one and a
 * plain one. The set behind each batch is remembered so that a picked triangle leads back to its
 * record.
 */
#include "render/families/SurfaceRenderers.h"

TPlotRecTrisRenderer::TPlotRecTrisRenderer(const std::deque<TPlotRecTris>& Records)
{
    for (const TPlotRecTris& Record : Records)
        AddBatch(Record, Record);
}

TPlotRecTrisRenderer::TPlotRecTrisRenderer(const std::deque<TPlotRecContourTris>& Records)
{
    for (const TPlotRecContourTris& Record : Records) {
        // The shading needs one value for each corner, hence three for each triangle.
        Q_ASSERT(Record.Values().size() == 3 * std::size_t(Record.Count()));
        AddBatch(Record, Record).Shading = &Record;
        AddBatch(Record, Record.Plain());
    }
}

TBatch& TPlotRecTrisRenderer::AddBatch(const TPlotRecTris& Record, const TPlotRecTris& Set)
{
    // Grows together with the batches, so that ItemAt can use the batch number as an index.
    FSets.push_back(&Set);
    TBatch& Batch = FBatches.emplace_back();
    Batch.State = StateOf(Record);
    Batch.State.IsTwoSided = Record.IsTwoSided;
    if (Record.UsePolygonOffset)
        Batch.State.PolygonOffset = Record.PolygonOffsetValue;
    if (Record.Detail == TSurfaceDetail::Fine)
        Batch.Passes.Exclude(rqLower);
    else if (Record.Detail == TSurfaceDetail::Coarse)
        Batch.Passes = {rqLower};
    // Comes after the choice by detail and overrides its passes. The first triangle speaks for the
    // whole set, and the count is tested first because an empty set has none.
    if (Set.Count() > 0 && Set.SubItem(0).Side == esPhreaticSurface) {
        Batch.State.DrawsOverEqualDepth = true;
        Batch.Passes = {rqNormal, rqBetter};
    }
    Batch.Origin = Set.Origin();
    Batch.Vectors = Set.Vectors();
    Batch.Normals = Set.Normals();
    // One normal replaces those of the set. A deque keeps its elements in place when it grows, so
    // data handed to earlier batches stays where it is.
    if (const TSvkPoint& N = Record.Normal; Record.OneNormal)
        Batch.Normals = FNormals.emplace_back(std::array{float(N.X), float(N.Y), float(N.Z)});
    Batch.Colors = Set.Colors();
    Batch.Alpha = Record.Alpha();
    Batch.Order = Record.Order;
    return Batch;
}

TPickedPlotRec TPlotRecTrisRenderer::ItemAt(int Batch, std::size_t Index, const TPickRay& Ray) const
{
    return DescribeRecord(*FSets[Batch], int(Index), Ray);
}

TPlotRecTriangleRenderer::TPlotRecTriangleRenderer(const std::deque<TPlotRecTriangle>& Records, bool Is3D)
    : TJoiningRenderer(Is3D)
{
    for (const TPlotRecTriangle& Record : Records) {
        TBatchState State = StateOf(Record);
        State.IsTwoSided = Record.IsTwoSided;
        const auto Passes = Record.IsSelected ? TRenderPasses{rqNormal}
                                              : TRenderPasses{rqPicking, rqLower, rqNormal, rqBetter};
        TGroup& Group = AddRecord(Record, State, Passes);
        // The three corners share the normal of the triangle, so it is shaded flat.
        const TSvkPoint Normal = -TSvkPoint::TriNormal(Record.P1, Record.P2, Record.P3);
        for (const TSvkPoint& Corner : {Record.P1, Record.P2, Record.P3}) {
            AddPoint(Group, Corner);
            for (double Value : {Normal.X, Normal.Y, Normal.Z})
                Group.Normals.push_back(float(Value));
        }
    }
    Finish(prTriangles);
}
