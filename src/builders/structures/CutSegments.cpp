/*
 * Finds the directions in which diagrams are drawn in a cut, and evens them out where two segments
 * meet so that their diagrams join up.
 */
#include "builders/structures/CutSegments.h"

TSvkPoint NormalInCut(const TSvkPoint& Axis, const TSvkPoint& CutNormal, const TSvkPoint& Along)
{
    const TSvkPoint Direction = Along.Normalized();
    // Takes out the part of Axis across the cut, which needs a CutNormal of length 1. With Axis
    // (1, 1, 1), CutNormal (0, 0, 1) and Along (2, 0, 0) this leaves (1, 1, 0), and the next line
    // (0, 1, 0).
    const TSvkPoint InCut = Axis - TSvkPoint::InProd(CutNormal, Axis) * CutNormal;
    return (InCut - TSvkPoint::InProd(Direction, InCut) * Direction).Normalized();
}

void SmoothSegmentNormals(std::span<TDistributionSegment> Segments, double Tolerance)
{
    struct TEnd
    {
        double Key;
        const TDistributionSegment* Segment;
        TDiagramEnd* End;
        TSvkPoint Normal; // before smoothing
    };
    // Sorted along a slanted line, ends that meet are close in the list, whichever way the walls run.
    const TSvkPoint Slanted = TSvkPoint{1, 1.618, 2.718}.Normalized();
    std::vector<TEnd> Ends;
    for (TDistributionSegment& Segment : Segments)
        for (TDiagramEnd& End : Segment.Ends)
            Ends.push_back({TSvkPoint::InProd(Slanted, End.Base), &Segment, &End, End.Direction});
    std::ranges::sort(Ends, {}, &TEnd::Key);

    // Normals are read from the copies in the list, so an end that has been smoothed does not
    // affect the next.
    for (const TEnd& Own : Ends) {
        const TEnd* First = nullptr;
        // Keys of two ends differ by no more than their distance, so this window misses none; the
        // distance itself is tested below. Of several matches, the segment that comes first in
        // Segments is taken.
        for (auto Other = std::ranges::lower_bound(Ends, Own.Key - Tolerance, {}, &TEnd::Key);
             Other != Ends.end() && Other->Key <= Own.Key + Tolerance; ++Other)
            // Interfaces back to back have opposite normals, which would cancel.
            if (Other->Segment != Own.Segment && (!First || Other->Segment < First->Segment) &&
                Other->Segment->Structure->CurvedGroup == Own.Segment->Structure->CurvedGroup &&
                TSvkPoint::Distance(Other->End->Base, Own.End->Base) <= Tolerance &&
                TSvkPoint::InProd(Other->Normal, Own.Normal) > 0)
                First = &*Other;
        if (First)
            Own.End->Direction = (Own.Normal + First->Normal).Normalized();
    }
}
