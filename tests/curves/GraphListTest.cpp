/*
 * Checks how charts are created, written to XML and read back, both in the same project and in one
 * whose mesh is numbered differently. The fixture opens a slope sample in a temporary folder, and
 * its tests go through one TCurvesManager on that project, sometimes placing a chart file by hand
 * first. Points are stored through the places of one model and resolved through those of another,
 * so the tests compare names, values and clusters instead of raw numbers.
 */
#include "curves/GraphList.h"

#include "curves/CurveQuantities.h"
#include "curves/CurveReader.h"
#include "curves/CurvesManager.h"
#include "curves/PointValue.h"
#include "tests/support/OpenedSample.h"

#include <QDir>
#include <QFile>

namespace {

class GraphList : public testing::Test
{
protected:
    void SetUp() override { ASSERT_TRUE(Project.InitializeProject(TSampleModel(skSlope).LastStep())); }
    QString FileName() const { return Project.ProjectDir().Charts(TProjectDir::fuWrite); }
    void WriteFile(const QByteArray& Text) const
    {
        // The file object closes when the function returns, so the text is on disk before a test
        // asks for the graphs.
        QFile File(FileName());
        ASSERT_TRUE(File.open(QIODevice::WriteOnly) && File.write(Text) == Text.size());
    }
    void Save(TGraph& Graph)
    {
        // Saving takes two steps: the graph is handed to the list, then PrepareSave returns a
        // callable that the trailing parentheses run straight away.
        Curves.PrepareGraphs().Save(Graph);
        Curves.PrepareGraphs().PrepareSave({})();
    }
    static QByteArray Contents(const QString& Name)
    {
        QFile File(Name);
        // A file that can't be opened gives empty bytes, so a check that some text is present
        // fails instead of crashing.
        return File.open(QIODevice::ReadOnly) ? File.readAll() : QByteArray();
    }

    // The order of these members matters: the project is written into Folder and Curves refers to
    // Project. Destruction runs in reverse, so the folder is removed last.
    QTemporaryDir Folder;
    TProjectManager Project{WriteSampleProject(Folder.path(), {.Kind = skSlope}), catCalculationResults};
    TCurvesManager Curves{Project};
};

// Node is passed as text, not as a number, so that a test can also store an identifier that
// doesn't parse.
QByteArray CurveText(const QByteArray& Quantity, const QByteArray& Node)
{
    return "<Curve><X><Variable>Time</Variable></X><Y><Quantity>" + Quantity +
           "</Quantity><NodeStressPointNode><NSPType>" + QByteArray::number(nspNode) + "</NSPType><NodeID>" +
           Node +
           "</NodeID><StructureType>0</StructureType><StructureNr>0</StructureNr></NodeStressPointNode></Y></"
           "Curve>";
}

} // namespace

TEST_F(GraphList, CurvesThatAreNotAvailableHaveNoValuesAndSurviveASave)
{
    // Only the first curve can be resolved. The others have an unknown quantity, a node number
    // beyond the mesh and a node that isn't a number, which is why the checks below expect Index >
    // 0 to be unavailable.
    WriteFile("<ChartList><Chart><Title>Crest</Title><InvertY>true</InvertY>" + CurveText("ctUy", "1") +
              CurveText("ctFuture", "1") + CurveText("ctUy", "99999999") + CurveText("ctUy", "seven") +
              "</Chart></ChartList>");
    TGraph Graph = Curves.PrepareGraphs().GetGraph(0);
    EXPECT_TRUE(Graph.Settings.IsYInverted);
    ASSERT_EQ(Graph.NrCurves(), 4);
    const TCurveValues Values = Curves.Reader().Read(Graph.Curves);
    for (int Index = 0; Index < 4; ++Index) {
        EXPECT_EQ(NameOf(Project.DataModel(), Graph.Curves[Index]).endsWith("(not available)"), Index > 0);
        // X is time, which doesn't depend on the point, yet it must be NaN too when the Y side
        // can't be resolved.
        EXPECT_EQ(std::isnan(Values.Curves[Index].X[0]), Index > 0);
    }

    Graph.Settings.ChartTitle = "Toe";
    Save(Graph);
    // Looks at the raw text, since the unresolved identifiers must be written back as they were
    // read. The old title must be gone, which shows that the chart was replaced and not added a
    // second time.
    for (const char* Kept : {"Toe", "ctFuture", "99999999", "seven"})
        EXPECT_TRUE(Contents(FileName()).contains(Kept)) << Kept;
    EXPECT_FALSE(Contents(FileName()).contains("Crest"));
}

TEST_F(GraphList, ATitleThatNamesTheFirstPointFollowsItsNumberInAnotherMesh)
{
    const QTemporaryDir Other;
    TProjectManager Finer(WriteSampleProject(Other.path(), {.Kind = skSlope, .NodeCount = 6000}),
                          catCalculationResultsPhase);
    ASSERT_TRUE(Finer.InitializeProject(-1));
    const TCurvePoint Point = TNodeStressPoint(Project.DataModel().Mesh.Node(100)).ToCurvePoint();
    // A title equal to the point's name must change along with the point's number, while a free
    // title such as Crest must stay as it is.
    for (const QString& Title : {NameOf(Point), QString("Crest")}) {
        TGraph Graph;
        Graph.Settings.ChartTitle = Title;
        Graph.Curves.push_back({.Y = TCurveSource::Of(Point, ctUy)});
        const QByteArray Xml =
            WriteXmlItem([&](QXmlStreamWriter& Writer) { Graph.SaveToXML(Writer, Project.Places()); });
        const TGraph Found = TGraph::FromXML(TXmlNode::Parse(Xml), Finer.Places());
        // Guards the test itself: if both meshes gave the point the same number, the title check
        // would pass without proving anything.
        ASSERT_NE(Found.Curves[0].Y.Point.ID, Point.ID);
        EXPECT_EQ(Found.Settings.ChartTitle, Title == "Crest" ? Title : NameOf(Found.Curves[0].Y.Point));
    }
}

TEST_F(GraphList, ChartsOfANodeNameTheElementWhereItsElementsDiffer)
{
    const TMesh& Mesh = Project.DataModel().Mesh;
    const TSoilElem First = Mesh.Element(0);
    const TNode Node = First.Node(0);
    TSoilElem Second;
    // Finds another element that shares the first node of element 0. The loop ends at the first
    // match because Second then tests true.
    for (int Index = 1; Index < Mesh.ElementCount() && !Second; ++Index)
        if (Mesh.Element(Index).LocalIndexOf(Node) >= 0)
            Second = Mesh.Element(Index);
    ASSERT_TRUE(Second);
    TGraph Created;
    const TEventLink Link = Curves.OnChartCreated.AddHandler([&](const TGraph& Graph) { Created = Graph; });
    const QString Name = "Node " + QString::number(Node.Number());
    const auto ElementName = [&](const TSoilElem& Element) {
        return Name + " [Soil element " + QString::number(Element.Number()) + ']';
    };
    // The element appears in the name only if one was given and the quantity is ctPActive. For
    // ctUy the same node and element give just the node name.
    const std::tuple<TNodeStressPoint, TContourType, QString> Cases[] = {
        {{Node, First}, ctPActive, ElementName(First)},
        {{Node, Second}, ctPActive, ElementName(Second)},
        {Node, ctPActive, Name},
        {{Node, Second}, ctUy, Name}};
    for (const auto& [Point, Quantity, Expected] : Cases) {
        Curves.CreateChartFromDisplaytype(Point, Quantity);
        const QByteArray Xml =
            WriteXmlItem([&](QXmlStreamWriter& Writer) { Created.SaveToXML(Writer, Project.Places()); });
        // Each expectation is checked on the chart as created and again after a round trip through
        // XML, so the element must survive storage.
        for (const TGraph& Graph : {Created, TGraph::FromXML(TXmlNode::Parse(Xml), Project.Places())}) {
            EXPECT_EQ(Graph.Settings.ChartTitle, Expected);
            EXPECT_TRUE(NameOf(Project.DataModel(), Graph.Curves[0]).endsWith(", " + Expected));
        }
    }
}

// Sends points through XML and resolves them twice: in their own project, where the value must
// stay the same, and in a differently numbered one, where the cluster must match.
TEST(Graphs, OfANodeKeepTheirValueAndTheirClusterInAnotherMesh)
{
    const QTemporaryDir Folder, OtherFolder;
    TProjectManager Project(WriteSampleProject(Folder.path(), {.Kind = skSlope, .Roughness = 1}),
                            catCalculationResults),
        Other(WriteSampleProject(OtherFolder.path(), {.Kind = skSlope, .Numbering = 7}),
              catCalculationResults);
    for (TProjectManager* Opened : {&Project, &Other})
        ASSERT_TRUE(Opened->InitializeProject(TSampleModel(skSlope).LastStep()));
    ASSERT_TRUE(Project.PrepareResultData({ctPActive}));
    const auto ValueOf = [&](const TCurvePoint& Point) {
        return TPointValue(Project.DataModel(), Point, ctPActive, {}, true).Of(Project.ResultData());
    };
    const auto ClusterOf = [](const TModelPlaces& Places, const TCurvePoint& Point) {
        // Curve points count nodes and elements from 1 and the mesh from 0, so ID 12 is node index
        // 11. A SoilElement of 0 means that no element was given, and one is then looked up at the
        // node.
        const int Node = Point.ID - 1;
        if (Point.SoilElement == 0 && Places.OfNode(Node).Kind > fsSoil)
            return -1; // it belongs to the structure there
        return Places.Model().Mesh.ClusterOf(
            Point.SoilElement > 0 ? Point.SoilElement - 1 : Places.ElementAtNode(Places.OfNode(Node), Node));
    };
    const TMesh& Mesh = Project.DataModel().Mesh;
    const TModelPlaces Stored = Project.Places(), Renumbered = Other.Places();
    for (int Index = 0; Index < Mesh.ElementCount(); ++Index) {
        const TSoilElem Element = Mesh.Element(Index);
        // Varies the corner used from element to element: element 4 takes its node 1, element 5
        // its node 2.
        const TNode Node = Element.Node(Index % 3);
        if (!Mesh.IsActive(Index))
            continue;
        // The same node is tried without and with its element, as the two take different branches
        // in ClusterOf.
        for (const TNodeStressPoint& Point : {TNodeStressPoint(Node), TNodeStressPoint(Node, Element)}) {
            const QByteArray Xml =
                WriteXmlItem([&](QXmlStreamWriter& Writer) { Point.SaveToXML(Writer, Stored); });
            const TXmlNode Item = TXmlNode::Parse(Xml);
            ASSERT_NEAR(ValueOf(TCurvePoint::FromXML(Item, Stored)), ValueOf(Point.ToCurvePoint()), 1e-9)
                << Xml.toStdString();
            ASSERT_EQ(ClusterOf(Renumbered, TCurvePoint::FromXML(Item, Renumbered)),
                      ClusterOf(Stored, Point.ToCurvePoint()))
                << Xml.toStdString();
        }
    }
}

// The stored text is cut off before its closing tags. Saving must report the file by its native
// path, keep the old bytes in a .bak file and still store the new graph.
TEST_F(GraphList, ADamagedFileIsReportedAndPutAsideBeforeTheFirstSave)
{
    WriteFile("<ChartList><Chart>");
    QString Problem;
    const TEventLink Link = Curves.OnProblem.AddHandler([&](const QString& Text) { Problem += Text; });
    TGraph Graph;
    Save(Graph);
    EXPECT_TRUE(Problem.contains(QDir::toNativeSeparators(FileName())));
    EXPECT_EQ(Contents(FileName() + ".bak"), "<ChartList><Chart>");
    // A new manager has to load the list from disk, so the count of 1 proves that the saved file
    // is readable and holds just the new graph.
    EXPECT_EQ(TCurvesManager(Project).PrepareGraphs().Count(), 1);
}

TEST_F(GraphList, OnlyNumbersAtPointsCanBeCharted)
{
    // Whether a chart is offered depends on the pair, not on the quantity alone: ctSigyyE is
    // refused at a node but accepted at a stress point, and ctUy is accepted at a node but refused
    // for a whole soil element. The text quantity is refused even at a stress point.
    const std::tuple<TContourType, TNSPType, bool> Cases[] = {
        {ctUy, nspNode, true},
        {ctSigyyE, nspNode, false},
        {ctSigyyE, nspStressPoint, true},
        {ctEpsyy, nspStressPoint, true},
        {ctStateParameter, nspStressPoint, true},
        {ctCalcParameter, nspStressPoint, true},
        {ctPlasticPointTypeText, nspStressPoint, false},
        {ct2DM, nspStructureNode, true},
        {ctPlaneStructureM11, nspStructureStressPoint, true},
        {ctUy, nspSoilElement, false}};
    for (const auto& [Quantity, Kind, IsOffered] : Cases)
        EXPECT_EQ(Curves.CanCreateChartForDisplayType(Quantity, Kind), IsOffered)
            << Quantity << " at " << int(Kind);
}
