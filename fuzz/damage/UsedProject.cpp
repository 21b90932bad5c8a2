/*
 * Works through an open project the way its views, tables and charts would, with random choices
 * drawn from one generator. DocumentsOf builds documents around a random cut and structure kind,
 * AddUserWork stores views, annotations and a chart in the project, and UseProject shows a random
 * selection of documents, then changes results and steps and shows them again. Show is where a
 * document does its work: what it yields is dropped, since the point is that it runs. The order of
 * the random draws matters, because the same seed repeats a case only while that order stays the
 * same.
 */
#include "fuzz/damage/UsedProject.h"

#include "catalogue/ReportCatalogue.h"
#include "charts/documents/VisualizationDataCurves.h"
#include "curves/CurveVariables.h"
#include "curves/CurvesManager.h"
#include "curves/GraphList.h"
#include "documents/VisualizationDataWorkplane.h"
#include "documents/cuts/VisualizationDataCrossSection.h"
#include "documents/forces/VisualizationDataForces.h"
#include "documents/forces/VisualizationDataSoilStructureForces.h"
#include "documents/structures/VisualizationDataCSStructures.h"
#include "project/ResultMenuData.h"
#include "project/views/StoredViewList.h"
#include "tablekit/TableText.h"
#include "tables/cuts/TableDataCSStructures.h"
#include "tables/cuts/TableDataCrossSection.h"
#include "tables/info/InfoBuilders.h"
#include "tables/model/ActiveStructuresTable.h"
#include "tables/model/InputTables.h"
#include "tables/model/LoadTables.h"
#include "tables/model/StepTables.h"
#include "tables/results/TableDataHeatpipes.h"
#include "tables/results/TableDataModel.h"
#include "tables/results/TableDataStructures.h"

#include <QGuiApplication>

namespace {

using TDocument = std::unique_ptr<TVisualizationDataBase>;

// From 0 to 1 in steps of 0.001. The remainder runs from 0 to 1000, so both ends can come up and
// places on the border of a box occur too.
double Fraction(TRandom& Random)
{
    return double(Random() % 1001) / 1000;
}

// Draws each coordinate on its own, X first. Where the box is flat, as with equal Z at both
// corners, the size is 0 and the place stays in that plane.
TSvkPoint PlaceIn(const TBox& Box, TRandom& Random)
{
    const TSvkPoint Size = Box.Max - Box.Min;
    return {Box.Min.X + Fraction(Random) * Size.X, Box.Min.Y + Fraction(Random) * Size.Y,
            Box.Min.Z + Fraction(Random) * Size.Z};
}

TCrossSectionPoints CutOf(const TOutputProjectManager& Project, TRandom& Random)
{
    const TBox Box = Project.DataModel().Mesh.Bounds();
    const bool IsYUp = Project.DataModel().GenInfo.IsYUP, IsInfinite = Random() % 2;
    // Drawn before the dimension is looked at, so 2D projects use up the same number of random
    // values although C has no part in their cut.
    const TSvkPoint A = PlaceIn(Box, Random), B = PlaceIn(Box, Random), C = PlaceIn(Box, Random);
    if (!Project.Is3D())
        return CrossSectionPoints2D(A, B, IsInfinite);
    // The four cuts are built first and one is taken. The horizontal one needs just a height,
    // which is Y or Z depending on the vertical axis.
    return OneOf(Random,
                 {CrossSectionPoints3DLine(A, B, IsInfinite),
                  CrossSectionPointsVertical(A, B, IsYUp, IsInfinite), CrossSectionPointsFree(A, B, C),
                  CrossSectionPointsHorizontal(IsYUp, IsYUp ? A.Y : A.Z)});
}

// Flattens the menu tree depth first. An item with an entry counts as a leaf, and its own items
// aren't visited. The pointers are copied as they are, so what they point at has to outlive the
// menu items.
void CollectLeaves(const std::vector<TResultMenuItem>& Items, std::vector<const TReportInformation*>& Leaves)
{
    for (const TResultMenuItem& Item : Items)
        if (Item.Entry)
            Leaves.push_back(Item.Entry);
        else
            CollectLeaves(Item.Items, Leaves);
}

// As the menus offer it.
void ChooseResult(TVisualizationData& Document, TRandom& Random)
{
    TMenuVisibiltyData Data = ResultMenuDataOf(Document.ProjectManager());
    Data.OutputTypes = {otImage};
    // The default for views of the ground; a view of structures replaces it below with its own
    // types, so that it is offered results that suit it.
    Data.StructureTypeSet = {fsNone, fsSoil};
    if (const auto* Structures = dynamic_cast<const TVisualizationDataStructures*>(&Document))
        Data.StructureTypeSet = ElementTypesToStructureTypes(Document.Is3D(), Structures->StructureTypes());
    if (const auto* Cut = dynamic_cast<const TVisualizationDataCrossSection*>(&Document))
        Data.CSType = Cut->CrossSectionType();
    if (const auto* Cut = dynamic_cast<const TVisualizationDataCSStructures*>(&Document))
        Data.CSType = Cut->CrossSectionType();
    std::vector<const TReportInformation*> Offered;
    CollectLeaves(BuildResultMenus(Data), Offered);
    if (Offered.empty())
        return;
    TDisplayManager& Display = Document.DisplayManager();
    // The plot type comes last, because it is picked from the set as it stands after the new
    // result and its plot types were set.
    Display.SetDisplayType(*Offered[Random() % Offered.size()]);
    Display.SetPlotTypes();
    std::vector<TPlotType> PlotTypes;
    Display.PlotTypeSet().ForEach([&](TPlotType PlotType) { PlotTypes.push_back(PlotType); });
    if (!PlotTypes.empty())
        Display.SetPlotType(PlotTypes[Random() % PlotTypes.size()]);
    Display.SmoothMode = Random() % 2;
}

// Asks a document for what its window would need: the scene and title of a plot, the text of a
// table, the data of a chart. The order of the casts decides for a document that fits several of
// them.
void Show(TVisualizationDataBase& Document, bool HasPicture)
{
    // Documents come here several times and may have been initialized already, by an earlier round
    // or after a change of step.
    if (!Document.IsInitialized())
        Document.Initialize();
    Document.GetDescription();
    if (auto* Plot = dynamic_cast<TVisualizationData*>(&Document)) {
        Plot->UpdateScene();
        Plot->DetermineTitleText();
        if (HasPicture)
            Plot->Renderer().Picture({160, 120});
    } else if (const auto* Table = dynamic_cast<const TTableDataBase*>(&Document)) {
        GetContentAsText(Table->TableManager());
    } else if (const auto* Chart = dynamic_cast<const TChartDocument*>(&Document)) {
        Chart->ChartData();
    } else if (const auto* Tables = dynamic_cast<const TTabelDataModel*>(&Document)) {
        for (int Index = 0; Index < Tables->NrTabels(); ++Index)
            GetContentAsText(Tables->TableManager(Index));
    }
}

// Gives constructors of different classes one function signature, so that they can stand in an
// array and be picked by index.
template <typename T> TDocument Make(TOutputProjectManager& Project)
{
    return std::make_unique<T>(Project);
}

constexpr TDocument (*ModelTables[])(TOutputProjectManager&) = {
    Make<TTableDataActiveStructures>, Make<TTableDataInputNodes>,     Make<TTableDataNodeFixities>,
    Make<TTableDataClusterVolumes>,   Make<TTableDataLoads>,          Make<TTableDataDisplacements>,
    Make<TTableDataWaterLoads>,       Make<TTableDataStepResultsAll>, Make<TTableDataPhaseResultsAll>,
    Make<TTableDataStepInfo>};
constexpr std::unique_ptr<TRootTreeNodeInfo> (*InformationTrees[])(TOutputProjectManager&) = {
    TProjectInfoBuilder::Build, TCalcInfoBuilder::Build, TAreaVolumeInfoBuilder::Build,
    TConnectionsInfoBuilder::Build};

} // namespace

std::vector<TDocument> DocumentsOf(TOutputProjectManager& Project, TRandom& Random)
{
    const TDataModel& Model = Project.DataModel();
    std::vector<TElementType> Kinds;
    // Kinds keeps the structure types from fsBeam on that turn into an element type of at least
    // esBeam and that the model contains.
    for (int Type = fsBeam; Type < StructureTypeCount; ++Type)
        if (const TElementType Kind = StructureTypeToElementType(TStructureType(Type));
            Kind >= esBeam && Model.Structures.Exists(TStructureType(Type)))
            Kinds.push_back(Kind);
    // One kind for all structure documents below. Without structures the set stays empty and those
    // documents aren't made.
    const TModelComponentSet Kind =
        Kinds.empty() ? TModelComponentSet{} : TModelComponentSet{Kinds[Random() % Kinds.size()]};
    // Shared by the section views and section tables, so that they look at the same place.
    const TCrossSectionPoints Cut = CutOf(Project, Random);
    const TReportInformation& Table = ReportCatalogue()[riTableOfTotalDisplacements];

    std::vector<TDocument> Documents;
    Documents.push_back(std::make_unique<TVisualizationDataModel>(Project, nullptr, nullptr));
    Documents.push_back(std::make_unique<TVisualizationDataCrossSection>(Project, nullptr, Cut));
    Documents.push_back(std::make_unique<TTableDataModel>(Project, std::nullopt, Table));
    Documents.push_back(std::make_unique<TTableDataCrossSection>(Project, Cut, TResultParameter(), 0, Table));
    Documents.push_back(std::make_unique<TVisualizationDataForces>(Project, nullptr));
    if (!Kinds.empty()) {
        Documents.push_back(
            std::make_unique<TVisualizationDataStructures>(Project, nullptr, Kind, std::nullopt));
        Documents.push_back(
            std::make_unique<TVisualizationDataCSStructures>(Project, nullptr, Kind, std::nullopt, 0, Cut));
        Documents.push_back(std::make_unique<TTableDataStructures>(Project, std::nullopt, Kind, Table));
        Documents.push_back(
            std::make_unique<TTableDataCSStructures>(Project, Cut, 0, std::nullopt, Kind, Table));
    }
    if (Model.Structures.Exists(fsHeatpipe))
        Documents.push_back(std::make_unique<TTableDataHeatpipes>(Project));
    if (!Project.Is3D()) {
        auto Lines = std::make_unique<TVisualizationDataSoilStructureForces>(Project, nullptr, nullptr);
        const TBox Box = Model.Mesh.Bounds();
        Lines->AddCenterLine(std::array{PlaceIn(Box, Random), PlaceIn(Box, Random)});
        Documents.push_back(std::move(Lines));
    }
    // A count of 0 skips the view, which also keeps the remainder from dividing by zero. With 3
    // workplanes the index is 0, 1 or 2.
    if (const int Count = Model.Workplanes.Count())
        Documents.push_back(
            std::make_unique<TVisualizationDataWorkplane>(Project, Random() % Count, nullptr, nullptr));
    return Documents;
}

void AddUserWork(TOutputProjectManager& Project, TRandom& Random)
{
    const TMesh& Mesh = Project.DataModel().Mesh;
    for (const TDocument& Document : DocumentsOf(Project, Random)) {
        // A document without a view kind can't be stored as a view, so it is passed over before
        // the work of initializing it.
        if (TVisualizationDataManager::GetIdentifier(*Document) == TViewKind::None)
            continue;
        Document->Initialize();
        Project.StoredViewList().Add({*Document, Document->GetDescription(), false});
    }

    // Counts from 0, as Mesh.Node below takes it. The annotations get Node + 1: index 0 becomes
    // node 1 there. The mesh must have at least one node.
    const int Node = Random() % Mesh.NodeCount();
    auto Label = std::make_unique<TLabelAnnotation>();
    // With characters that markup has to escape, so that saving and loading the caption puts them
    // to the test.
    Label->Caption = "Settlement <1> & \"2\"";
    Label->Position = TNodeAnnotationPoint{Node + 1};
    auto Line = std::make_unique<TMeasurementAnnotation>();
    Line->StartPoint = TStaticAnnotationPoint{Mesh.Bounds().Min};
    Line->EndPoint = TNodeAnnotationPoint{Node + 1};
    Project.GlobalPlotAnnotations().Add(std::move(Label));
    Project.GlobalPlotAnnotations().Add(std::move(Line));

    TNodeStressPointList& Points = Project.CurvesManager().NodeStressPointList();
    Points.Add(Mesh.Node(Node));
    if (Mesh.StressPointCount() > 0)
        Points.Add(Mesh.StressPoint(Random() % Mesh.StressPointCount()));
    TGraph Graph;
    Graph.Settings.ChartTitle = "Settlement";
    // Runs over the whole list, so points that the project had before get a curve too, besides the
    // one or two added here.
    for (const TNodeStressPoint& Point : Points)
        Graph.Curves.push_back(
            {TCurveSource::Of(*FindCurveVariable("Time")), TCurveSource::Of(Point.ToCurvePoint(), ctUy)});
    Project.CurvesManager().PrepareGraphs().Save(Graph);
}

void UseProject(TOutputProjectManager& Project, const std::vector<int>& Steps, TRandom& Random,
                const TAttempt& Try)
{
    std::vector<TDocument> Documents;
    // If this throws, Documents stays empty and the work goes on with the stored views, which are
    // an attempt of their own.
    Try("views", [&] { Documents = DocumentsOf(Project, Random); });
    Try("stored views", [&] {
        Project.LoadStoredViews();
        for (const TStoredView& View : Project.StoredViewList())
            if (auto Document = View.CreateDocument(Project))
                Documents.push_back(std::move(Document));
    });
    // A few of them, for the sake of more cases.
    constexpr std::size_t MaxDocuments = 8;
    // Shuffled before the cut, so that which documents remain is random. Of 14 documents 8 are
    // kept; 5 stay 5, as the minimum keeps resize from adding null pointers.
    std::shuffle(Documents.begin(), Documents.end(), Random);
    Documents.resize(std::min(Documents.size(), MaxDocuments));
    // OpenGL takes longer than all else. Without it the scene is built, but not drawn.
    const bool HasPictures = Random() % 4 == 0 && QGuiApplication::platformName() != "offscreen";
    const auto ShowAll = [&] {
        // One attempt per document, so that an exception from one doesn't keep the others from
        // being shown. The class name tells which it was.
        for (const TDocument& Document : Documents)
            Try(typeid(*Document).name(), [&] { Show(*Document, HasPictures); });
    };
    ShowAll();
    Try("charts", [&] {
        // Chart documents come on top of the limit of 8. Just the last document is shown here; the
        // rest of the charts get their turn in ShowAll after a change of step.
        for (const TGraph& Graph : Project.CurvesManager().PrepareGraphs())
            Documents.push_back(std::make_unique<TVisualizationDataCurves>(Project, Graph));
        if (Documents.size())
            Show(*Documents.back(), false);
    });
    Try("model tables", [&] { Show(*ModelTables[Random() % std::size(ModelTables)](Project), false); });
    Try("information", [&] { InformationTrees[Random() % std::size(InformationTrees)](Project); });

    for (const int Step : Steps) {
        // New results are chosen while the old step is still open, so the change of step then has
        // to carry them over.
        for (const TDocument& Document : Documents)
            if (auto* Plot = dynamic_cast<TVisualizationData*>(Document.get()))
                Try("other result", [&] {
                    ChooseResult(*Plot, Random);
                    Plot->Initialize();
                });
        Try("step", [&] {
            Project.SetStep(Step);
            if (!Project.Problems().isEmpty())
                Project.OnProblem.Notify(Project.ProblemToShow()); // as the program shows it
            for (const TDocument& Document : Documents)
                Document->ReInitialize();
        });
        // Ends the whole run, not just this round: the remaining steps aren't tried.
        if (!Project.HasStep())
            return; // views show nothing then
        ShowAll();
    }
}
