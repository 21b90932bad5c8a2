/*
 * Turns the outside of a 3D model into one list of coloured triangles and writes that list twice,
 * as binary and as text STL. The facet builder does all geometry in its constructor: it takes the
 * free sides of active soil elements, then adds a tube for each stretch of an enabled beam. Every
 * position passes through one conversion to file coordinates, so the tube size is in file units.
 * The two writers only read the finished list and therefore describe the same facets in the same
 * order.
 */
#include "exporters/model/STLExporter.h"

#include "exporters/ExportFile.h"
#include "exporters/model/ModelSize.h"
#include "model/DataModel.h"
#include "storage/project/FileParts.h"

#include <QtEndian>

#include <numbers>

namespace {

constexpr double FileSize = 10; // of the model's largest side
// In file units, added after scaling, so beams look equally thick whatever the size of the model.
constexpr double TubeRadius = 0.03;
constexpr int TubeSegments = 10;
constexpr TColor BeamColor = 0x000255;

// In file coordinates; the vertices run counter-clockwise seen from outside.
struct TFacet
{
    std::array<TSvkPoint, 3> Vertices;
    TColor Color;

    TSvkPoint Normal() const
    {
        // The direction follows from the order of the vertices: swapping two of them turns the
        // normal inwards.
        return TSvkPoint::UitProd(Vertices[1] - Vertices[0], Vertices[2] - Vertices[0]);
    }
};

// Complete once constructed; Facets is the result. It keeps a reference to the model, which must
// outlive it.
class TFacetBuilder
{
public:
    // The scale is found first, and that throws for an unsuitable model before any facet is made.
    // A model whose largest side is 50 gets scale 0.2, so a side of 20 becomes 4 in the file.
    explicit TFacetBuilder(const TDataModel& Model)
        : FModel(Model), FScale(FileSize / LargestExtentOf3DModel(Model))
    {
        for (int Element = 0; Element < Model.Mesh.ElementCount(); ++Element)
            if (Model.Mesh.IsActive(Element))
                AddOuterSides(Model.Mesh.Element(Element));
        // Each pair of successive nodes gives a tube of its own: 3 nodes give 2 tubes, and a beam
        // with fewer than 2 nodes gives none.
        for (const TStructure& Beam : Model.Structures.Items(fsBeam))
            for (int Local = 1; Beam.Enabled && Local < Beam.NodeCount; ++Local)
                AddTube(PositionOf(Beam.Nodes[Local - 1]), PositionOf(Beam.Nodes[Local]));
    }

    std::vector<TFacet> Facets;

private:
    TSvkPoint PositionOf(int Node) const
    {
        // Subtracting the lower corner of the bounds before scaling puts that corner at the
        // origin.
        const TSvkPoint P = FScale * (FModel.Mesh.Coords()[Node] - FModel.Mesh.Bounds().Min);
        // This is a quarter turn about X and not a mirroring, so the winding of the facets
        // survives it: (1, 2, 3) becomes (1, -3, 2). Swapping Y and Z without the minus sign would
        // turn all soil facets inside out.
        return {P.X, 0 - P.Z, P.Y}; // not -P.Z, which gives a negative zero
    }

    void AddOuterSides(const TSoilElem& Element)
    {
        const TElementTraits& Type = Element.Type();
        // A side is outer if there is no neighbour or the neighbour is inactive. Side numbers run
        // on from FirstSide until the element type no longer supports them.
        for (int Side = Type.FirstSide; Type.SupportsSideType(Side); ++Side) {
            const TSoilElem Neighbour = Element.AdjacentElement(Side);
            const TShapeData* Shape = Element.SideShapeData(Side);
            if (!Shape || (Neighbour && Neighbour.IsActive()))
                continue;
            // Two steps of lookup: from a corner of the side to the element's local node, and from
            // there to the mesh node whose position is needed.
            const auto S = [&](int Corner) {
                return PositionOf(Element.Node(Shape->NodeIndices[Corner]).Index());
            };
            const TColor Color = ToTColor(FModel.ClusterOf(Element).SoilMatColor());
            // The corners are taken in reverse, 0-2-1, to make the facet face outwards.
            Facets.push_back({{S(0), S(2), S(1)}, Color});
            // A side with 3 or 6 nodes is one triangle; any other is taken as a quadrilateral and
            // needs a second. That one runs along the shared edge from 2 to 0 where the first runs
            // from 0 to 2, so both face the same way. Nodes beyond the first four are not used,
            // which makes each side flat between its corners.
            if (const int Nodes = Shape->NodeIndices.Count(); Nodes != 3 && Nodes != 6)
                Facets.push_back({{S(3), S(2), S(0)}, Color});
        }
    }

    void AddTube(const TSvkPoint& A, const TSvkPoint& B)
    {
        const TSvkPoint Direction = (B - A).Normalized();
        // Compared with up or down, whichever the direction is nearer to. Along the Z axis the
        // product with UnitZ would vanish and leave no direction for the rim, so another axis is
        // used there.
        const bool IsVertical =
            TSvkPoint::Distance(Direction, {0, 0, std::copysign(1.0, Direction.Z)}) <= 0.00001;
        const TSvkPoint U =
            TSvkPoint::UitProd(Direction, IsVertical ? -TSvkPoint::UnitY() : TSvkPoint::UnitZ());
        // U and W are both perpendicular to the tube and to each other, so they span the plane of
        // its rims.
        const TSvkPoint W = TSvkPoint::UitProd(Direction, U);
        // The modulo makes the last point the same as the first to the last bit: segment 10 is
        // computed with angle 0 and not 2 pi, whose sine is not exactly zero. Without it the tube
        // would not close precisely.
        const auto Rim = [&](int Segment) {
            const double Angle = 2 * std::numbers::pi * (Segment % TubeSegments) / TubeSegments;
            return TubeRadius * (std::cos(Angle) * W + std::sin(Angle) * U);
        };
        for (int Segment = 0; Segment < TubeSegments; ++Segment) {
            const TSvkPoint P1 = A + Rim(Segment), P2 = A + Rim(Segment + 1);
            const TSvkPoint Q1 = B + Rim(Segment), Q2 = B + Rim(Segment + 1);
            // Two triangles for the wall and one for each end cap, so a tube has 40 facets. The
            // vertex orders belong to the sense in which Rim turns; changing the sign of U or W
            // means reversing all four.
            Facets.insert(Facets.end(), {{{P1, Q2, P2}, BeamColor},
                                         {{Q2, P1, Q1}, BeamColor},
                                         {{P1, P2, A}, BeamColor},
                                         {{Q2, Q1, B}, BeamColor}});
        }
    }

    const TDataModel& FModel;
    double FScale;
};

// The size of T decides how many bytes are written, so callers must cast to the exact type that
// the format wants.
template <typename T> void AppendLittleEndian(QByteArray& Bytes, T Value)
{
    char Buffer[sizeof(T)];
    qToLittleEndian(Value, Buffer);
    Bytes.append(Buffer, sizeof(T));
}

// Five bits per channel, red in the lowest, and the top bit set.
quint16 AttributeOf(TColor Color)
{
    // The lowest three bits of each channel are dropped. Red 255, green 128 and blue 0 become 31,
    // 16 and 0, which gives 0x821F.
    const QColor Parts = ToQColor(Color);
    return quint16(0x8000 | Parts.blue() >> 3 << 10 | Parts.green() >> 3 << 5 | Parts.red() >> 3);
}

void WriteBinary(TExportFile& File, std::span<const TFacet> Facets)
{
    constexpr int HeaderSize = 80;
    // The literal macro keeps the zero bytes inside the text, at which a conversion from a plain C
    // string would stop. The header must be 80 bytes long, since readers expect the facet count
    // right behind it.
    QByteArray Bytes = QByteArrayLiteral("\nColor=\0\0\xFF\x7D").leftJustified(HeaderSize, '\0');
    AppendLittleEndian(Bytes, quint32(Facets.size()));
    for (const TFacet& Facet : Facets) {
        // Twelve floats, the normal first, and then two attribute bytes make 50 bytes per facet.
        // With 12 facets the file has 80 + 4 + 600 = 684 bytes.
        for (const TSvkPoint& P : {Facet.Normal(), Facet.Vertices[0], Facet.Vertices[1], Facet.Vertices[2]})
            for (const double Coordinate : {P.X, P.Y, P.Z})
                AppendLittleEndian(Bytes, float(Coordinate));
        AppendLittleEndian(Bytes, AttributeOf(Facet.Color));
    }
    File.WriteBytes(Bytes);
}

// The same facets without their colours, for which the text form has no place.
void WriteText(TExportFile& File, std::span<const TFacet> Facets)
{
    File.WriteLine(u"solid soil");
    for (const TFacet& Facet : Facets) {
        File.FormatLine(u"facet normal %e %e %e", Facet.Normal());
        File.WriteLine(u"outer loop");
        for (const TSvkPoint& Vertex : Facet.Vertices)
            File.FormatLine(u"vertex %e %e %e", Vertex);
        File.WriteLines({u"endloop", u"endfacet"});
    }
    File.WriteLine(u"endsolid");
}

} // namespace

void TSTLExporter::Export(const TDataModel& Model, const QString& Filename)
{
    // Built before the files are created, so an unsuitable model throws before either exists as an
    // object here.
    const TFacetBuilder Surface(Model);
    const TFileParts Parts(Filename);
    TExportFile Binary(Filename), Text(Parts.Folder + Parts.Stem + "stla");
    WriteBinary(Binary, Surface.Facets);
    WriteText(Text, Surface.Facets);
    // Both forms are written out in full before the first is committed.
    Text.Flush();
    Binary.Commit();
    Text.Commit();
}
