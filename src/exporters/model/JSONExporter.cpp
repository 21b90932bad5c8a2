/*
 * Turns the mesh, structures, clusters and three result quantities of a 2D project into one JSON
 * document. TJSONExporter::Export checks the project and prepares the results, then TDocument
 * streams the sections in a fixed order. Areas come from TPolygonJoiner: for a cluster it joins
 * the outlines of the elements, for a legend interval the triangles that CutBands collects. Only
 * the joining of the bands is spread over threads; the writing stays on the calling thread,
 * because the writer keeps its position in the document as state.
 */
#include "exporters/model/JSONExporter.h"

#include "builders/contours/ContourTriangle.h"
#include "builders/drawers/Structures.h"
#include "builders/model2d/Boundaries2D.h"
#include "catalogue/ReportCatalogue.h"
#include "core/tasks/Tasks.h"
#include "core/text/Translate.h"
#include "exporters/model/JSONWriter.h"
#include "exporters/model/PolygonJoiner.h"
#include "exporters/model/SoilNodeValues.h"
#include "project/OutputProjectManager.h"
#include "results/ResultQuery.h"
#include "visualization/settings/DisplayManagerModel.h"

#include <atomic>

namespace {

// The names become the keys under "resultsareas". Each type listed here must also be among those
// that Export requests from PrepareResultData.
constexpr std::pair<TContourType, QStringView> Quantities[] = {
    {ctUtot, u"ctUtot"}, {ctUx, u"ctUx"}, {ctUy, u"ctUy"}};

using TTriangles = std::vector<std::array<TSvkPoint, 3>>;

class TDocument
{
public:
    TDocument(TOutputProjectManager& Project, TExportFile& File)
        : FProject(Project), FModel(Project.DataModel()), FMesh(FModel.Mesh), FWriter(File)
    {
    }

    void Write()
    {
        FWriter.Object({}, [&] {
            FWriter.Object(u"project", [&] {
                FWriter.Integer(u"nodesPerSoilElement", FModel.GenInfo.NrNodesPerElement);
                FWriter.Integer(u"nodesPerSide", FModel.GenInfo.NrSideNodes);
            });
            FWriter.Object(u"nodes", [&] {
                for (int Node = 0; Node < FMesh.NodeCount(); ++Node)
                    FWriter.Point(QString::number(Node + 1), FMesh.Coords()[Node]);
            });
            FWriter.Object(u"soil", [&] { WriteSoil(); });
            FWriter.Object(u"structures", [&] { WriteStructures(); });
            FWriter.Object(u"clusters", [&] {
                for (int Cluster = 0; Cluster < std::ssize(FModel.Clusters); ++Cluster)
                    FWriter.Object(QString::number(Cluster), [&] { WriteCluster(Cluster); });
            });
            FWriter.Object(u"resultsareas", [&] {
                for (const auto& Quantity : Quantities)
                    FWriter.Object(Quantity.second, [&] { WriteResult(Quantity.first); });
            });
        });
    }

private:
    // Mesh indices start at 0 but the keys of "nodes" at 1, so index 0 is written as 1.
    void WriteNodeNumbers(std::span<const std::int32_t> Indices)
    {
        FWriter.Array(u"nodes", [&] {
            for (const int Node : Indices)
                FWriter.Integer({}, Node + 1);
        });
    }

    void WriteMaterialOf(const TCluster& Cluster)
    {
        FWriter.Text(u"color", ColorText(ToTColor(Cluster.SoilMatColor())));
        FWriter.Integer(u"mat", Cluster.SoilMatNo());
    }

    void WriteSoil()
    {
        // Skipped elements leave gaps in the keys: if the first element is inactive, "1" is
        // missing and the others keep their numbers.
        for (int Element = 0; Element < FMesh.ElementCount(); ++Element)
            if (FMesh.IsActive(Element))
                FWriter.Object(QString::number(Element + 1), [&] {
                    WriteNodeNumbers(FMesh.ElementNodes(Element));
                    WriteMaterialOf(FModel.Clusters[FMesh.ClusterOf(Element)]);
                    // Counts from 1, whereas the keys of "clusters" count from 0: an element of
                    // the cluster under "0" gets 1 here.
                    FWriter.Integer(u"cluster", FMesh.ClusterOf(Element) + 1);
                });
    }

    // Only the materials of 3D projects have colours of their own, so here the kind decides.
    QColor ColorOf(const TStructure& Structure) const
    {
        return FProject.ColorManager().Color(Structure.Enabled ? ColorOfType(Structure.StructureType())
                                                               : clInactiveStructure);
    }

    void WriteStructures()
    {
        for (const TStructureType Type :
             {fsPlate2D, fsGeoGrid2D, fsInterface, fsFixedAnchor, fsNodeToNodeAnchor, fsEmbeddedPileRow})
            for (const TStructure& Structure : FModel.Structures.Items(Type))
                FWriter.Object(QString::number(FModel.NumberOf(Structure)), [&] {
                    WriteNodeNumbers(std::span(Structure.Nodes).first(Structure.NodeCount));
                    FWriter.Text(u"type", CaptionOf(Type));
                    FWriter.Text(u"color", ColorText(ToTColor(ColorOf(Structure))));
                });
    }

    void WriteCluster(int Index)
    {
        const TCluster& Cluster = FModel.Clusters[Index];
        WriteNodeNumbers(ClusterBorderPieces(FModel, Cluster));
        WriteMaterialOf(Cluster);
        FWriter.Boolean(u"hasSoil", Cluster.HasSoil);
        TPolygonJoiner Joiner;
        for (const int Element : FMesh.ElementsOfCluster(Index)) {
            std::vector<TSvkPoint> Contour;
            for (const int Local : FMesh.ElementType().ShapeData->OutsideContour)
                Contour.push_back(FMesh.Element(Element).Node(Local).Coord());
            Joiner.AddPolygon(Contour);
        }
        WritePolygons(u"area", Joiner);
    }

    void WritePolygons(QStringView Name, TPolygonJoiner& Joiner)
    {
        // This must wait until the last polygon has been added. It drops vertices on straight
        // lines, and once (1, 0) is gone between (0, 0) and (2, 0), a neighbour with the edge from
        // (0, 0) to (1, 0) would find no partner.
        Joiner.FixAllStraightLines();
        FWriter.Object(Name, [&] { Joiner.Encode(FWriter); });
    }

    // The steps build on each other: the display type is set before the query is taken, the query
    // gives the values, the values give the range, and the range is set before the legend and the
    // bands are read from Display.
    void WriteResult(TContourType Quantity)
    {
        TDisplayManagerModel Display(nullptr, nullptr,
                                     TDisplayManager::FillDisplayManProjectData(FProject.ResultData()));
        Display.SetDisplayType(*ReportCatalogue().FindInformationOfContourTypeOrID(otImage, Quantity, -1));
        const TSoilNodeValues Values(FModel, Quantity, Display.Query(FProject.ResultData()));
        const TDisplayedRange& Range = Values.Range();
        Display.SetMinMaxValues(Range);
        FWriter.Object(u"minmax", [&] {
            FWriter.Real(u"minvalue", Range.MinValue);
            FWriter.Real(u"maxvalue", Range.MaxValue);
            FWriter.Integer(u"minnode", Range.MinMeshPoint);
            FWriter.Integer(u"maxnode", Range.MaxMeshPoint);
            FWriter.Integer(u"minelement", Range.MinElement);
            FWriter.Integer(u"maxelement", Range.MaxElement);
        });

        std::map<TColor, TPolygonJoiner> Bands = JoinBands(Display, Values);
        FWriter.Array(u"contours", [&] {
            for (const TContourInterval& Interval : Display.LegendData().ContourIntervalArray())
                FWriter.Object({}, [&] {
                    FWriter.Real(u"low", Interval.Low);
                    FWriter.Real(u"high", Interval.High);
                    FWriter.Text(u"color", ColorText(Interval.Color));
                    // An interval without triangles gets a new, empty joiner here, so it still
                    // appears, with an empty list of polygons.
                    WritePolygons(u"Area", Bands[Interval.Color]);
                });
        });
    }

    // By colour. Bands differ much in size, so each thread takes the next one that is waiting.
    std::map<TColor, TPolygonJoiner> JoinBands(const TDisplayManager& Display,
                                               const TSoilNodeValues& Values) const
    {
        const std::map<TColor, TTriangles> Bands = CutBands(Display, Values);
        std::map<TColor, TPolygonJoiner> Result;
        std::vector<std::pair<TPolygonJoiner*, const TTriangles*>> Jobs;
        // All joiners are created before the threads start, so that these never change the map.
        // Adding to a std::map doesn't move its other elements, so the pointers stay valid.
        for (const auto& [Color, Triangles] : Bands)
            Jobs.emplace_back(&Result[Color], &Triangles);
        // Largest first, so that a big band isn't started last, when the other threads have run
        // out of work.
        std::ranges::sort(Jobs, std::greater(), [](const auto& Job) { return Job.second->size(); });
        std::atomic<std::size_t> Next = 0;
        // The range that ParallelFor hands out is ignored; each call draws numbers from Next until
        // none are left. The atomic increment gives a job to one call only, so its joiner needs no
        // lock. With 3 jobs, a call that draws 3 or more returns.
        ParallelFor(std::ssize(Jobs), [&](std::int64_t, std::int64_t) {
            for (std::size_t Job = Next++; Job < Jobs.size(); Job = Next++)
                for (const auto& Triangle : *Jobs[Job].second)
                    Jobs[Job].first->AddPolygon(Triangle);
        });
        return Result;
    }

    // The bands are cut into single triangle records. A set holds floats, which in a large model are coarser
    // than the joiner's tolerance.
    std::map<TColor, TTriangles> CutBands(const TDisplayManager& Display, const TSoilNodeValues& Values) const
    {
        std::map<TColor, TTriangles> Result;
        TContourTriangle Contour(Display, FProject.ColorManager());
        TPlotData Scene;
        for (int Index = 0; Index < FMesh.ElementCount(); ++Index) {
            const TSoilElem Element = FMesh.Element(Index);
            if (!Element.IsActive())
                continue;
            const TColor SoilColor = ToTColor(FModel.ClusterOf(Element).SoilMatColor());
            for (const TFaceNodes& Face : Element.Type().ShapeData->Faces) {
                bool HasValues = true;
                for (int Corner = 0; Corner < 3; ++Corner) {
                    const TSvkPoint& P = Element.Node(Face[Corner]).Coord();
                    Contour.DataPoint[Corner] = {{P.X, P.Y, 0}, Values.OfElement(Index)[Face[Corner]]};
                    // One NaN or infinite corner value drops the whole triangle, since no contour
                    // can be interpolated from it.
                    HasValues &= std::isfinite(Contour.DataPoint[Corner].Value);
                }
                if (HasValues)
                    Contour.GenerateContourFaces({}, Scene, SoilColor);
            }
            // Scene is a scratch buffer for one element. Without the Clear below, the triangles of
            // earlier elements would be collected again with each later one.
            for (const auto& Triangle : Scene.Layer(Contour.Layer).Records<TPlotRecTriangle>())
                Result[Triangle.Color].push_back({Triangle.P1, Triangle.P2, Triangle.P3});
            Scene.Clear(Contour.Layer);
        }
        return Result;
    }

    // The order matters: members are initialised as declared, and FModel is taken from FProject,
    // FMesh from FModel.
    TOutputProjectManager& FProject;
    const TDataModel& FModel;
    const TMesh& FMesh;
    TJSONWriter FWriter;
};

} // namespace

// Both checks come before the file is opened, so a refused project doesn't touch it. A false
// result from PrepareResultData stops the export only if there are problems to report.
void TJSONExporter::Export(TOutputProjectManager& Project, const QString& Filename)
{
    if (Project.Is3D())
        throw EExport(TranslateText("This export needs a 2D model."));
    if (!Project.PrepareResultData({ctUtot, ctUx, ctUy}) && !Project.Problems().isEmpty())
        throw EExport(Project.Problems());
    TExportFile File(Filename);
    TDocument(Project, File).Write();
    File.WriteLine();
    File.Commit();
}
