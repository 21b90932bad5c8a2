/*
 * Turns polylines into segments whose radii are found in the soil around them, and saves and loads
 * them. AddLine and FollowMesh both go through FindRadius, which first looks along a segment for a
 * point in the chosen soil and then cuts that soil along the normal there. The optional material
 * of a segment tells found radii from changed ones: with it they can be found again, without it
 * they are left alone. The segments of all lines lie in one vector, divided by the running ends in
 * FLineEnds, so the two must grow together.
 */
#include "forces/CenterLines.h"

#include "core/text/Xml.h"
#include "crosssections/SoilCut.h"
#include "materials/Material.h"
#include "model/ModelPlaces.h"

namespace {

// The middle of the segment; if no chosen soil lies there, that of the nearest element along it.
TSvkPoint MiddleInSoil(const TDataModel& Model, const TElementChoice& IsChosen,
                       const TCenterLineSegment& Segment)
{
    const TSvkPoint Middle = TSvkPoint::Average(Segment.GetPoint(0), Segment.GetPoint(1));
    const auto Frame = Segment.GetCrossSection(Model);
    if (!Frame)
        return Middle;
    std::vector<int> Elements = FindElementsNearCut(Model.Mesh, *Frame);
    std::erase_if(Elements, std::not_fn(IsChosen));
    const TSoilCut Cut = CutSoilElements(Model.Mesh, *Frame, Elements);
    TSvkPoint Nearest = Middle;
    double Distance = std::numeric_limits<double>::infinity();
    for (int Piece = 0; Piece < Cut.Count(); ++Piece) {
        const TSvkPoint &Start = Cut[Piece].GetCornerPoint(0), &End = Cut[Piece].GetCornerPoint(1);
        const double Position = Frame->Along(Middle);
        // How far the middle lies outside the piece, negative within it. For a piece from 4 to 6,
        // a middle at 3 gives max(4 - 3, 3 - 6) = 1, and one at 5 gives -1.
        const double Away = std::max(Frame->Along(Start) - Position, Position - Frame->Along(End));
        if (Away <= Frame->Tolerance)
            return Middle;
        if (Away < Distance) {
            Distance = Away;
            // The middle of the piece, not its nearest end, so that the normal line crosses the
            // soil instead of running along its border.
            Nearest = TSvkPoint::Average(Start, End);
        }
    }
    return Nearest;
}

// Where its material was known before, the wall may not be built yet, or no longer be there: then the soil in
// its place counts.
void FindRadius(const TDataModel& Model, const TElementChoice& IsChosen, TCenterLineSegment& Segment)
{
    const TUniqueID Known = Segment.Material().value_or(TUniqueID());
    // Radius 0 together with a material is what remains if no soil is found below. FollowMesh
    // recognises this state and searches again. Known has to be read before, since this overwrites
    // the material.
    Segment.SetFoundRadius(0, Known);
    const TSvkPoint Middle = MiddleInSoil(Model, IsChosen, Segment);
    // Positions along this frame count from Middle, so the soil at the centre line is the run of
    // pieces around 0.
    const auto Frame = TCutFrame::Of(CrossSectionPoints2D(Middle, Middle + Segment.Normal(), true), Model);
    if (!Frame)
        return;
    std::vector<int> Elements = FindElementsNearCut(Model.Mesh, *Frame);
    std::erase_if(Elements, std::not_fn(IsChosen));
    const TSoilCut Cut = CutSoilElements(Model.Mesh, *Frame, Elements);

    const auto MaterialOf = [&](int Piece) {
        return TSvkObject::GetGUIDOrEmptyGUID(Model.MaterialOf(Cut[Piece].SoilElem()));
    };
    const auto End = [&](int Piece, int Corner) { return Frame->Along(Cut[Piece].GetCornerPoint(Corner)); };
    const auto JoinsNext = [&](int Piece) {
        const TSoilElem Element = Cut[Piece].SoilElem(), Next = Cut[Piece + 1].SoilElem();
        // Pieces join if there is no gap between them and they are of one kind. Normally that is
        // the material. Where a known material isn't in the piece, the cluster decides instead,
        // because the soil in place of the wall may have the same material as the soil beside it.
        return End(Piece + 1, 0) - End(Piece, 1) <= Frame->Tolerance &&
               (!Known.IsEmpty() && Known != MaterialOf(Piece)
                    ? Model.Mesh.ClusterOf(Element.Index()) == Model.Mesh.ClusterOf(Next.Index())
                    : Model.MaterialOf(Element) == Model.MaterialOf(Next));
    };
    // First to Last is a run of joined pieces. If pieces 0 and 1 join and 2 stands apart, the runs
    // are 0 to 1 and 2 to 2.
    for (int First = 0, Last = 0; First < Cut.Count(); First = ++Last) {
        while (Last + 1 < Cut.Count() && JoinsNext(Last))
            ++Last;
        // Only the run around the middle counts, and its farther end gives the radius: a run from
        // -0.4 to 0.6 gives 0.6. A known material is kept even if other soil was found, so that
        // the wall is recognised once it is there.
        if (End(First, 0) <= Frame->Tolerance && End(Last, 1) >= -Frame->Tolerance)
            return Segment.SetFoundRadius(std::max(-End(First, 0), End(Last, 1)),
                                          Known.IsEmpty() ? MaterialOf(First) : Known);
    }
}

std::optional<TCenterLineSegment> LoadSegment(const TXmlNode& Node, const TModelPlaces& Places)
{
    const auto Point = [&](QStringView Name) {
        return TSvkPoint{Node.FindNode(Name).Number(u"X", NAN), Node.FindNode(Name).Number(u"Y", NAN), 0};
    };
    const TSvkPoint Start = Point(u"StartPoint"), End = Point(u"EndPoint");
    const double StartRadius = Node.Number(u"StartRadius", NAN), EndRadius = Node.Number(u"EndRadius", NAN);
    // A missing number was read as NaN, and the sum is NaN as soon as one radius is. Equal ends
    // are refused because the direction and ShareAt need a length.
    if (!Start.IsFinite() || !End.IsFinite() || Start == End || std::isnan(StartRadius + EndRadius))
        return {};
    TSvkPoint Moved;
    if (const TPlaceInModel Place = TPlaceInModel::FromXML(Node); Places.IsOfOtherMesh(Place)) {
        const auto Found = Places.FindInSoil(Place);
        if (!Found)
            return {};
        // Both ends move by the same amount, so length and direction stay as they were saved.
        Moved = *Found - Place.At;
    }
    TCenterLineSegment Segment(Start + Moved, End + Moved);
    if (const QUuid Material(Node.Attribute(u"material")); Node.HasAttribute(u"material"))
        Segment.SetFoundRadius(StartRadius, TUniqueID(Material));
    // These calls come after SetFoundRadius, because they drop the material if a radius differs
    // from the one found. An end radius unlike the start radius thus marks the segment as changed
    // by the user.
    Segment.SetRadius(0, StartRadius);
    Segment.SetRadius(1, EndRadius);
    return Segment;
}

} // namespace

void TCenterLineSegment::SetRadius(int Index, double Value)
{
    // NaN also fails the comparison and becomes 0.
    Value = Value > 0 ? Value : 0;
    // Setting the value that is already there keeps the material, so the radii still count as
    // found.
    if (std::exchange(FRadii.at(Index), Value) != Value)
        FMaterial.reset();
}

void TCenterLineSegment::SetFoundRadius(double Value, const TUniqueID& Material)
{
    FRadii.fill(Value);
    FMaterial = Material;
}

double TCenterLineSegment::ShareAt(const TSvkPoint& Point) const
{
    const TSvkPoint Along = FPoints[1] - FPoints[0];
    // From (0, 0) to (4, 0), the point (1, 3) gives 4 / 16 = 0.25. The result isn't limited: it is
    // negative before the start and above 1 behind the end. The two ends must differ.
    return TSvkPoint::InProd(Point - FPoints[0], Along) / Along.GetSquaredLength();
}

std::optional<TCutFrame> TCenterLineSegment::GetCrossSection(const TDataModel& Model) const
{
    return TCutFrame::Of(CrossSectionPoints2D(FPoints[0], FPoints[1], false), Model);
}

bool TCenterLines::AddLine(const TDataModel& Model, const TElementChoice& IsChosen,
                           std::span<const TSvkPoint> Points)
{
    std::vector<TSvkPoint> Corners;
    // Only neighbours are compared, so a line that returns to an earlier point keeps it. Points
    // that aren't finite are skipped.
    for (const TSvkPoint& Point : Points)
        if (const TSvkPoint Flat{Point.X, Point.Y, 0};
            Flat.IsFinite() && (Corners.empty() || Flat != Corners.back()))
            Corners.push_back(Flat);
    if (Corners.size() < 2)
        return false;

    // One fingerprint stands for all segments, so the earlier ones must follow to this mesh before
    // new ones join them.
    FollowMesh(Model, IsChosen);
    FMesh = Model.Mesh.Fingerprint();
    for (std::size_t End = 1; End < Corners.size(); ++End) {
        FSegments.emplace_back(Corners[End - 1], Corners[End]);
        FindRadius(Model, IsChosen, FSegments.back());
    }
    FLineEnds.push_back(int(FSegments.size()));
    return true;
}

void TCenterLines::FollowMesh(const TDataModel& Model, const TElementChoice& IsChosen)
{
    const bool IsOther = std::exchange(FMesh, Model.Mesh.Fingerprint()) != Model.Mesh.Fingerprint();
    // The start radius stands for both, since radii that differ leave no material.
    for (TCenterLineSegment& Segment : FSegments)
        if (Segment.Material() && (IsOther || Segment.GetRadius(0) == 0)) // no soil was there in that phase
            FindRadius(Model, IsChosen, Segment);
}

void TCenterLines::SaveToXML(QXmlStreamWriter& Writer, const TModelPlaces& Places) const
{
    Writer.writeStartElement("CenterLines");
    Writer.writeAttribute("mesh", FMesh);
    // Runs on from line to line, as the ends count from the first segment of all: lines of 3 and 2
    // segments have the ends 3 and 5.
    int Index = 0;
    for (const int End : FLineEnds) {
        Writer.writeStartElement("CenterLine");
        for (; Index < End; ++Index) {
            const TCenterLineSegment& Segment = FSegments[Index];
            Writer.writeStartElement("Segment");
            if (Segment.Material())
                Writer.writeAttribute("material", Segment.Material()->AsText());
            // The place of the segment's middle in the soil. LoadSegment compares it with where
            // that soil is in another mesh.
            Places.OfSoilAt(TSvkPoint::Average(Segment.GetPoint(0), Segment.GetPoint(1))).SaveToXML(Writer);
            SavePointRecToXML(Segment.GetPoint(0), Writer, "StartPoint");
            SavePointRecToXML(Segment.GetPoint(1), Writer, "EndPoint");
            WriteXmlNumber(Writer, "StartRadius", Segment.GetRadius(0));
            WriteXmlNumber(Writer, "EndRadius", Segment.GetRadius(1));
            Writer.writeEndElement();
        }
        Writer.writeEndElement();
    }
    Writer.writeEndElement();
}

void TCenterLines::LoadFromXML(const TXmlNode& Root, const TModelPlaces& Places)
{
    const TXmlNode Lines = Root.FindNode(u"CenterLines");
    // Without the element the present lines stay; with it they are replaced, even if none can be
    // read.
    if (!Lines)
        return;
    *this = {};
    FMesh = Lines.Attribute(u"mesh");
    for (const TXmlNode& Line : Lines.FindNodes(u"CenterLine")) {
        const std::vector<TXmlNode> Nodes = Line.FindNodes(u"Segment");
        std::vector<TCenterLineSegment> Segments;
        for (const TXmlNode& Node : Nodes)
            if (const auto Segment = LoadSegment(Node, Places))
                Segments.push_back(*Segment);
        // A line is taken whole or not at all, since leaving out one segment would join two that
        // don't touch.
        if (Segments.empty() || Segments.size() != Nodes.size())
            continue;
        FSegments.insert(FSegments.end(), Segments.begin(), Segments.end());
        FLineEnds.push_back(int(FSegments.size()));
    }
}
