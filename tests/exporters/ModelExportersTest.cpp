/*
 * Runs the STL, volume and JSON exporters on small generated meshes and on sample projects, and
 * reads the files back to compare them with geometry worked out by hand. The helpers turn the
 * output into sums that do not depend on the order of writing: volume and facet count by colour
 * for STL, polygon areas for JSON. The volume tests first overwrite a displacement field with a
 * known function and then predict single bytes. All output goes to a temporary folder that each
 * test makes for itself.
 */
#include "exporters/ExportFile.h"
#include "exporters/model/JSONExporter.h"
#include "exporters/model/STLExporter.h"
#include "exporters/model/VolumeDumpers.h"
#include "tests/documents/ModelView.h"
#include "tests/exporters/ExportFolder.h"
#include "tests/support/LoadedModel.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QtEndian>

#include <gmock/gmock.h>

using namespace testing;

namespace {

TBox BoxOf(const TSvkPoint& Min, const TSvkPoint& Max)
{
    TBox Box;
    Box.Min = Min;
    Box.Max = Max;
    return Box;
}

// --- STL

struct TStlFile
{
    explicit TStlFile(const QByteArray& Bytes)
    {
        // A binary STL file has an 80-byte header, a 32-bit facet count and 50 bytes per facet:
        // twelve floats and a 16-bit attribute. Twelve facets thus take 84 + 600 = 684 bytes.
        EXPECT_EQ(Bytes.size(), 84 + 50 * qFromLittleEndian<qint32>(Bytes.constData() + 80));
        for (const char* Facet = Bytes.constData() + 84; Facet + 50 <= Bytes.constEnd(); Facet += 50) {
            // Index 0 is the normal and 1 to 3 are the corners, each of three floats.
            const auto PointAt = [&](int Index) {
                const auto At = [&](int Axis) {
                    return qFromLittleEndian<float>(Facet + 12 * Index + 4 * Axis);
                };
                return TSvkPoint{At(0), At(1), At(2)};
            };
            const TSvkPoint A = PointAt(1), B = PointAt(2), C = PointAt(3);
            const quint16 Attribute = qFromLittleEndian<quint16>(Facet + 48);
            // The stored normal has to agree with the order of the corners, so that both name the
            // same side as the outside.
            EXPECT_LT(TSvkPoint::Distance(PointAt(0), TSvkPoint::UitProd(B - A, C - A)), 1e-3);
            // This is the signed volume of the tetrahedron between the origin and the facet. Over
            // a closed surface the parts outside the body cancel, whatever the position of the
            // origin.
            Volume[Attribute] += TSvkPoint::InProd(A, TSvkPoint::CrossProd(B, C)) / 6;
            ++Facets[Attribute];
            Bounds.ExpandToContain(std::array{A, B, C});
        }
    }

    // By colour. The volume is right only for a closed surface that faces outwards.
    std::map<int, double> Volume;
    std::map<int, int> Facets;
    TBox Bounds;
};

TEST(STLExporter, WritesTheClosedOuterSurfaceOfTheActiveSoil)
{
    const TBox Box = BoxOf({0, -20, 0}, {50, 0, 30});
    // The cluster is the index of the cell along X, so the two cells become clusters 0 and 1,
    // split at X = 25.
    const TGeneratedMeshOptions Halves{.Cluster = [](int I, int, int) { return I; }, .Displace = {}};
    for (const TMesh& Mesh :
         {GenerateTetrahedra(10, Box, 2, 1, 1, Halves), GenerateTetrahedra(4, Box, 2, 1, 1, Halves),
          GenerateWedges(Box, 2, 1, 1, Halves)}) {
        SCOPED_TRACE(Mesh.ElementType().NrNodes);
        TLoadedModel Loaded(Mesh);
        MaterialsOfType<TMatSoil>(*Loaded.Model.Materials)[1]->SetColor(Qt::red);
        // Only the half from X = 25 to 50 stays active. Its side towards the inactive half must be
        // written too, or the surface would be open.
        for (const int Element : Mesh.ElementsOfCluster(0))
            Loaded.Model.Mesh.SetActive(Element, false);
        const TExportFolder Folder;
        TSTLExporter::Export(Loaded.Model, Folder.Path("dam.stl"));

        EXPECT_EQ(Folder.Bytes("dam.stl").left(12).toHex().toStdString(), "0a436f6c6f723d0000ff7d00");
        const TStlFile File(Folder.Bytes("dam.stl"));
        // A box has six sides of two triangles each. The red of the material fills the low five
        // bits of the attribute, and the top bit is set.
        EXPECT_THAT(File.Facets, ElementsAre(Pair(0x801F, 12)));
        EXPECT_THAT(File.Volume, ElementsAre(Pair(_, DoubleNear(5 * 6 * 4, 1e-4))));
        // The whole mesh, 50 x 20 x 30, is scaled by 1/5, which makes its longest side 10. The
        // active X range of 25 to 50 becomes 5 to 10, the old Z range of 30 runs along Y from -6
        // to 0, and the old Y range of 20 becomes the height, 0 to 4. Scaling by the active half
        // alone would give other numbers.
        EXPECT_EQ(File.Bounds.Min, (TSvkPoint{5, -6, 0}));
        EXPECT_EQ(File.Bounds.Max, (TSvkPoint{10, 0, 4}));
        // The same export also writes this text version, next to the binary file.
        EXPECT_THAT(
            Folder.Text("damstla"),
            AllOf(
                StartsWith("solid soil\nfacet normal "), EndsWith("\nendloop\nendfacet\nendsolid\n"),
                HasSubstr("\nvertex 1.00000000000000E+001 -6.00000000000000E+000 4.00000000000000E+000\n")));
        // Two lines enclose the solid, and each facet takes seven: the normal, the start of the
        // loop, three vertices and two closing lines.
        EXPECT_EQ(Folder.Bytes("damstla").count("\r\n"), 2 + 7 * 12);
    }
}

TEST(STLExporter, EnabledBeamsAreClosedTubes)
{
    TLoadedModel Loaded(GenerateTetrahedra(10, BoxOf({0, 0, 0}, {10, 10, 10}), 1, 1, 1));
    TMesh& Mesh = Loaded.Model.Mesh;
    // Without active soil, every facet in the file comes from a beam.
    Mesh.SetAllActive(false);
    for (const auto& [End, Enabled] :
         {std::pair{TSvkPoint{0, 4, 0}, true}, {{2, 0, 0}, true}, {{0, 0, 9}, false}}) {
        TStructure Beam(scBeam);
        // The three nodes lie at the start, halfway and at the end of the beam.
        for (int Local = 0; Local < 3; ++Local)
            Beam.Nodes[Local] = Mesh.AddNode(Local / 2.0 * End);
        Beam.Enabled = Enabled;
        Loaded.Model.Structures.Add(Beam, Mesh);
    }
    const TExportFolder Folder;
    TSTLExporter::Export(Loaded.Model, Folder.Path("dam.stl"));
    const TStlFile File(Folder.Bytes("dam.stl"));
    // The area of a regular decagon with its corners at 0.03 from the centre. The mesh is already
    // 10 long, so the scale is 1.
    const double Decagon = 5 * 0.03 * 0.03 * std::sin(std::numbers::pi / 5);
    EXPECT_THAT(File.Facets, ElementsAre(Pair(0x800A, 160)));
    // The enabled beams are 4 and 2 long, together 6. The disabled one of 9 would raise the total
    // to 15.
    EXPECT_THAT(File.Volume, ElementsAre(Pair(_, DoubleNear(6 * Decagon, 1e-6))));
}

// --- Volume dumps

void SetUx(TLoadedModel& Loaded, double (*ValueAt)(const TSvkPoint&))
{
    // Each node has three consecutive values, X first, so only the X displacement is replaced.
    // Call this before the dumper runs.
    const std::span<double> Values = Loaded.Results.Edit(rbTotalDisplacements);
    for (int Node = 0; Node < Loaded.Model.Mesh.FileNodeCount(); ++Node)
        Values[3 * Node] = ValueAt(Loaded.Model.Mesh.Coords()[Node]);
}

TEST(VolumeDumpers, RawRunsFromTheMinimumToJustBelowTheMaximum)
{
    // A thin bar along X, at the lowest Y and the highest Z, keeps the test quick.
    const TGeneratedMeshOptions Bar{.Cluster = [](int, int J, int K) { return J == 0 && K == 15 ? 0 : 1; },
                                    .Displace = {}};
    TLoadedModel Loaded(GenerateTetrahedra(4, BoxOf({0, 0, 0}, {1, 1, 1}), 1, 16, 16, Bar));
    for (const int Element : Loaded.Model.Mesh.ElementsOfCluster(1))
        Loaded.Model.Mesh.SetActive(Element, false);
    // The 9 occurs only at nodes outside the bar. If inactive soil counted for the range, X = 1
    // would become 255 / 9, about 28, instead of the top of the scale.
    SetUx(Loaded, [](const TSvkPoint& P) { return P.Y > 0.5 ? 9 : P.X; });
    const TExportFolder Folder;
    TRawDumper(Loaded.Results).Execute(Folder.Path("a.raw"), ctUx);

    const QByteArray Bytes = Folder.Bytes("a.raw");
    ASSERT_EQ(Bytes.size(), 16777216);
    // X varies slowest and Z fastest. The cast keeps values above 127 from turning negative where
    // char is signed.
    const auto At = [&](int I, int J, int K) { return int(std::uint8_t(Bytes[(I * 256 + J) * 256 + K])); };
    for (int I = 0; I < 256; ++I) {
        // A cell is 1/16 wide, or 16 samples, so the bar fills J from 0 to 15 and K from 240 to
        // 255. Either neighbouring byte is accepted because of rounding, but the last slice must
        // be 0. AnyOf(0, 0) gives both branches of the conditional the same type.
        for (const int Byte : {At(I, 0, 255), At(I, 7, 244), At(I, 15, 240)})
            EXPECT_THAT(Byte, I == 255 ? AnyOf(0, 0) : AnyOf(I, I - 1)) << I;
        // These samples lie one step outside the bar in Y, one step outside it in Z, and far away
        // from it.
        EXPECT_EQ(At(I, 16, 255) + At(I, 0, 239) + At(I, 255, 0), 0) << I;
    }
}

TEST(VolumeDumpers, TheDensityLatticeLiesOnMultiplesOfItsStep)
{
    // The step is 1/4: indices -32 to 32, 1 to 4 (the first lies below the model) and 0 to 8.
    TLoadedModel Loaded(GenerateTetrahedra(10, BoxOf({-8, 0.3, 0}, {8, 1, 2}), 2, 1, 1));
    const TExportFolder Folder;
    SetUx(Loaded, [](const TSvkPoint& P) { return P.X * P.X + 32 * P.Z; });
    TDF3Dumper(Loaded.Results).Execute(Folder.Path("a.df3x"), ctUx);
    const QByteArray Bytes = Folder.Bytes("a.df3x");
    ASSERT_EQ(Bytes.size(), 6 + 65 * 4 * 9);
    // The header holds the counts 65, 4 and 9 as 16-bit numbers, high byte first.
    EXPECT_EQ(Bytes.left(6).toHex().toStdString(), "004100040009");
    for (int Index = 0; Index < 65 * 4 * 9; ++Index) {
        const double X = (Index / 36 - 32) / 4.0, Z = Index % 9 / 4.0;
        // The field runs from 0 to 64 + 64 = 128 and is quadratic, which 10-node elements
        // represent exactly. The first layer in Y lies at 0.25, below the model at 0.3, and stays
        // 0.
        const double Expected = Index / 9 % 4 == 0 ? 0 : 255 * (X * X + 32 * Z) / 128;
        // The byte is the expected value rounded down: at X = -8 and Z = 0 that is 127.5, so 127
        // passes and 128 fails.
        ASSERT_NEAR(std::uint8_t(Bytes[6 + Index]), Expected - 0.5, 0.501) << Index;
    }

    // In a constant field the minimum equals the maximum, so there is no range to divide by. Every
    // byte must then be 0.
    SetUx(Loaded, [](const TSvkPoint&) { return 3.0; });
    TDF3Dumper(Loaded.Results).Execute(Folder.Path("a.df3x"), ctUx);
    EXPECT_EQ(Folder.Bytes("a.df3x").mid(6), QByteArray(65 * 4 * 9, '\0'));
}

TEST(ModelExporters, RefuseAModelOfTheWrongDimensionOrWithoutSize)
{
    const TExportFolder Folder;
    for (const TMesh& Mesh : {GenerateTriangles(6, BoxOf({0, 0, 0}, {1, 1, 0}), 1, 1), TMesh()}) {
        const TLoadedModel Loaded(Mesh);
        EXPECT_THROW(TSTLExporter::Export(Loaded.Model, Folder.Path("a.stl")), EExport);
        EXPECT_THROW(TRawDumper(Loaded.Results).Execute(Folder.Path("a.raw"), ctUx), EExport);
        EXPECT_THROW(TDF3Dumper(Loaded.Results).Execute(Folder.Path("a.df3x"), ctUx), EExport);
    }
    EXPECT_THROW(TJSONExporter::Export(*Open(skBlock), Folder.Path("a.json")), EExport);
    // A refused export must not leave an empty or partial file behind.
    EXPECT_TRUE(Folder.IsEmpty());
}

// --- JSON

double AreaOf(const QJsonValue& PolygonSet)
{
    // Each polygon is measured with the shoelace formula and made positive by itself, so its
    // direction does not matter. A hole written as a separate polygon would be added, not
    // subtracted.
    double Result = 0;
    for (const QJsonValue Polygon : PolygonSet["polygons"].toArray()) {
        const QJsonArray Points = Polygon["points"].toArray();
        double Area = 0;
        for (qsizetype Index = 0; Index < Points.size(); ++Index) {
            const QJsonValue A = Points[Index], B = Points[(Index + 1) % Points.size()];
            Area += A["x"].toDouble() * B["y"].toDouble() - A["y"].toDouble() * B["x"].toDouble();
        }
        Result += std::abs(Area) / 2;
    }
    return Result;
}

// Of the polygon through its nodes, which follows a curved side.
double AreaOf(const TSoilElem& Element)
{
    double Result = 0;
    for (const TFaceNodes& Face : Element.Type().ShapeData->Faces)
        Result += TSvkPoint::TriArea(Element.Node(Face[0]).Coord(), Element.Node(Face[1]).Coord(),
                                     Element.Node(Face[2]).Coord());
    return Result;
}

TEST(JSONExporter, AClusterOutlineSkipsJumpsAndUnknownNodes)
{
    const auto Project = Open(skSlope);
    // Repeated neighbours are written once, and both the 0 and the number beyond the last node are
    // left out.
    Project->DataModel().Clusters[0].Connectivity = {1, 2, 2, 3, 3, 4, 0, 5, 6, 99999999};
    const TExportFolder Folder;
    TJSONExporter::Export(*Project, Folder.Path("a.json"));
    EXPECT_TRUE(QJsonDocument::fromJson(Folder.Bytes("a.json"))["clusters"]["0"]["nodes"].toArray() ==
                QJsonArray({1, 2, 3, 4, 5, 6}));
}

TEST(JSONExporter, ClustersAndBandsCoverTheSoilOfEverySample)
{
    for (const TSampleKindInfo& Sample : SampleKinds) {
        SCOPED_TRACE(Sample.Name);
        const auto Project = Open(Sample.Kind);
        if (Project->Is3D())
            continue;
        const TExportFolder Folder;
        TJSONExporter::Export(*Project, Folder.Path("a.json"));
        const QJsonValue Root = QJsonDocument::fromJson(Folder.Bytes("a.json")).object();
        const TDataModel& Model = Project->DataModel();
        const TMesh& Mesh = Model.Mesh;
        const auto NodeOf = [&](const QJsonValue& Number) {
            // NAN as the default keeps a missing node from passing for a point at the origin.
            const QJsonValue Node = Root["nodes"][QString::number(Number.toInt())];
            return TSvkPoint{Node["x"].toDouble(NAN), Node["y"].toDouble(NAN)};
        };

        double ActiveArea = 0;
        for (int Cluster = 0; Cluster < std::ssize(Model.Clusters); ++Cluster) {
            double Area = 0;
            for (const int Element : Mesh.ElementsOfCluster(Cluster)) {
                // Elements and their clusters are numbered from 1 in the soil section, whereas the
                // keys of the clusters section start at 0.
                const QJsonValue Soil = Root["soil"][QString::number(Element + 1)];
                // The outline of a cluster covers its inactive elements as well, so Area includes
                // them. ActiveArea collects only what the result bands should cover.
                Area += AreaOf(Mesh.Element(Element));
                ASSERT_EQ(Soil.isObject(), Mesh.IsActive(Element));
                if (!Soil.isObject())
                    continue;
                ActiveArea += AreaOf(Mesh.Element(Element));
                ASSERT_EQ(Soil["cluster"].toInt(), Cluster + 1);
                ASSERT_EQ(NodeOf(Soil["nodes"][2]), Mesh.Element(Element).Node(2).Coord());
            }
            const QJsonValue Written = Root["clusters"][QString::number(Cluster)];
            EXPECT_NEAR(AreaOf(Written["area"]), Area, 1e-6 * Area) << Cluster;
            const QJsonArray Outline = Written["nodes"].toArray();
            EXPECT_EQ(Outline.first().toInt(), Outline.last().toInt()) << "the outline is open";
        }
        for (const TStructure& Plate : Model.Structures.Items(fsPlate2D))
            EXPECT_EQ(NodeOf(Root["structures"][QString::number(Plate.GlobalID)]["nodes"][0]),
                      Mesh.Coords()[Plate.Nodes[0]]);

        // The bands of one quantity together have to fill the active soil, so a gap or an overlap
        // shows up as a difference in area.
        for (const char* Quantity : {"ctUtot", "ctUx", "ctUy"}) {
            double Area = 0;
            for (const QJsonValue Band : Root["resultsareas"][Quantity]["contours"].toArray())
                Area += AreaOf(Band["Area"]);
            EXPECT_NEAR(Area, ActiveArea, 1e-4 * ActiveArea) << Quantity;
        }
        const QJsonValue Extremes = Root["resultsareas"]["ctUy"]["minmax"];
        // The file numbers nodes from 1 and the query from 0. Smoothing gives the query one value
        // per node to compare with.
        const TResultQuery Uy(Project->ResultData(), ctUy, {.IsSmoothed = true});
        EXPECT_NEAR(Extremes["minvalue"].toDouble(),
                    Uy.Value(TResultEntity::Node(Extremes["minnode"].toInt() - 1)), 1e-12);
    }
}

} // namespace
