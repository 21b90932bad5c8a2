/*
 * Lets the project code and a peer that works on the XML files take turns on the lists in one
 * project folder, and compares what both read as lines of text. A TList bundles what is special to
 * one list: Items, Add and Delete go through the project, NewItem and ItemOf through the peer's
 * XML. Items and ItemOf must word the same item in the same way, because the tests compare their
 * results directly. The fixture writes a sample project for a test and opens it for either side,
 * and the parameterized tests run for stored views, annotations and curve points. A separate test
 * does the same with the points that are selected before a calculation.
 */
#include "support/PeerProgram.h"
#include "curves/CurvesManager.h"
#include "documents/VisualizationDataModel.h"
#include "entities/selection/SelectionManager.h"
#include "project/OutputProjectManager.h"
#include "project/UserFiles.h"
#include "project/views/StoredViewList.h"
#include "samples/SampleProject.h"
#include "support/ProjectFolder.h"
#include "visualization/annotations/PlotAnnotations.h"

#include <gtest/gtest.h>

// The user works with this program and with another one on the same project. Both must see the same lists.

namespace {

// --- A list, as this program and the other one have it

struct TList
{
    // Also the last part of the test's name, so it must differ between the lists and hold only
    // letters, digits and underscores.
    const char* Name;
    // What an item says to its reader, in the words of ItemOf.
    QStringList (*Items)(TOutputProjectManager& Project);
    // Number is used as an index into the mesh as well as in texts, so it must be valid for the
    // elements, nodes and stress points of the sample.
    void (*Add)(TOutputProjectManager& Project, int Number);
    // Index counts from 0 in the order in which Items returns the list.
    void (*Delete)(TOutputProjectManager& Project, int Index);

    const char *Extension, *Root;
    const char* Form;                                  // for TPeerXmlList
    QString (*NewItem)(int Number, const TStep& Step); // without what has its default
    // Only stored views look at Leaves; the other lists ignore it.
    QString (*ItemOf)(const QDomElement& Item, const TPeerLeaves& Leaves);
};
// GoogleTest finds this by the type of its argument and prints the name where it would otherwise
// show the bytes of a struct full of pointers.
void PrintTo(const TList& List, std::ostream* Stream)
{
    *Stream << List.Name;
}

// An element without text still adds an empty string, so its separator stays. A node with the
// number 102 in a list of curve points gives "0 102  0 0", with two spaces around the empty
// StressPointID, and that is what Items writes for it too.
QString TextsOf(const QDomElement& Item, const QStringList& Names)
{
    QStringList Texts;
    for (const QString& Name : Names)
        Texts += FindElement(Item, Name).text();
    return Texts.join(' ');
}

// What a new view shows.
TPeerLeaves LeavesOf(const TDataModel& Model)
{
    TPeerLeaves Leaves;
    // The leaf names count elements from 1 and the mesh from 0, so element 0 is "Soil element-1".
    for (int Index = 0; Index < Model.Mesh.ElementCount(); ++Index)
        Leaves[QString("Soil element-%1").arg(Index + 1)] = Model.Mesh.Element(Index).IsActive();
    Model.Structures.ForEach([&](const TStructure& Structure) {
        // A structure goes by its GlobalID as it is, without the shift that soil elements have.
        Leaves[QString("Structural-element-%1").arg(Structure.GlobalID)] = Structure.Enabled;
    });
    return Leaves;
}

// Both sides build their line here, so a failed comparison comes from the values and not from the
// wording. Hidden is joined in the order given: both callers have to collect the leaves in the
// same order.
QString ViewText(const QString& Description, int Step, int Phase, const QStringList& Hidden)
{
    return QString("%1, step %2 (phase %3) without %4")
        .arg(Description)
        .arg(Step)
        .arg(Phase)
        .arg(Hidden.join(", "));
}

const TList StoredViews{
    .Name = "StoredViews",
    .Items =
        [](TOutputProjectManager& Project) {
            QStringList Items;
            for (const TStoredView& View : Project.StoredViewList()) {
                // The view is turned into a document first and its visibility is read from there,
                // so the text tells what the restored plot hides and not merely what was stored.
                const auto Document = View.CreateDocument(Project);
                auto& Plot = dynamic_cast<TVisualizationDataModel&>(*Document);
                Plot.Initialize();
                QStringList Hidden;
                for (const auto& [Name, IsShown] : LeavesOf(Project.DataModel())) {
                    // Takes what follows the last hyphen, because "Structural-element-3" has two
                    // of them. That one gives 3 and is used as it is; "Soil element-12" gives 12
                    // and becomes index 11 below.
                    const int Number = Name.mid(Name.lastIndexOf('-') + 1).toInt();
                    const bool IsSoil = Name.startsWith("Soil");
                    // A leaf that is inactive in the project's current phase is not reported as
                    // hidden. ItemOf leaves out the same ones, otherwise the two texts would
                    // differ for soil that is dug out.
                    if (IsShown &&
                        !Plot.VisibilityManager().Visibilities.GetState(
                            IsSoil ? TEntityKind::SoilElem : TEntityKind::Structure, Number - int(IsSoil)))
                        Hidden += Name;
                }
                const TStep Step = View.StepIn(Project.PhaseList());
                Items += ViewText(View.Description(), Step.Step, Step.Phase, Hidden);
            }
            return Items;
        },
    .Add =
        [](TOutputProjectManager& Project, int Number) {
            TVisualizationDataModel Plot(Project, nullptr, nullptr);
            Plot.Initialize();
            // The index counts from 0, so Number 1 hides "Soil element-2" here, while NewItem with
            // 1 names "Soil element-1". That does no harm, since a test compares one stored item
            // as read by both sides and not an item of Add with one of NewItem.
            Plot.VisibilityManager().Visibilities.SetState(TEntityKind::SoilElem, Number, false);
            Plot.VisibilityManager().Visibilities.SetState(TEntityKind::Structure, Number, false);
            Project.StoredViewList().Add({Plot, QString("View %1").arg(Number), false});
        },
    .Delete =
        [](TOutputProjectManager& Project, int Index) {
            // As the window with the views does, which first shows what others have stored.
            std::ignore = Project.UserFiles().SaveAll();
            Project.StoredViewList().Follow(Project.ProjectDir().PlaceOf(".SVS"));
            Project.StoredViewList().Delete(Index);
        },
    .Extension = ".SVS",
    .Root = "StoredViews",
    .Form = R"(<StoredView Step="0" Phase="0"><Description/><VisualizationData ID="-1" Hint="Model">
        <DisplayManager><CallType>5</CallType><SoilTransparent>False</SoilTransparent>
            <ContourTransparent>False</ContourTransparent><SmoothMode>True</SmoothMode>
            <DisplayType>41</DisplayType><StateParameterIndex>-1</StateParameterIndex>
            <ColorScheme>2</ColorScheme><PlotType>4</PlotType><CurrentWorkplane>-1</CurrentWorkplane>
            <Structures/><DeformedResultView>False</DeformedResultView><ScanLineType/><ScanlineLabel/>
            <ExplodeFactor>1.0</ExplodeFactor><Scaling/><Flags/>
            <LegendData><AutoScale>True</AutoScale><Max/><Min/><NumberIntervals/><GrayScaled/><Gradient/><Zebra/>
                <ColorMode/><Logarithmic/><InverseLog/><LogScale/><IsoValue/><Isocolor/></LegendData>
        </DisplayManager>
        <PlotWorld><CenterX/><CenterY/><ScaleX/><ScaleY/><ZoomOffsetX/><ZoomOffsetY/><ZoomOffsetZ/><ZoomFactor/>
        </PlotWorld>
        <VisibilityManager>-</VisibilityManager><PlotAnnotations/></VisualizationData></StoredView>)",
    .NewItem =
        [](int Number, const TStep& Step) {
            // arg replaces the lowest marker that is left wherever it occurs, so Number goes into
            // the description and both uids before the step and the phase are filled in.
            return QString(R"(<StoredView Step="%2" Phase="%3"><Description>View %1</Description>
                <VisualizationData ID="1"><VisibilityManager><Entity uid="Soil element-%1" state="0"/>
                    <Entity uid="Structural-element-%1" state="0"/></VisibilityManager>
                </VisualizationData></StoredView>)")
                .arg(Number)
                .arg(Step.Step)
                .arg(Step.Phase);
        },
    .ItemOf =
        [](const QDomElement& Item, const TPeerLeaves& Leaves) {
            QStringList Hidden;
            const QDomNodeList Stored = FindElement(Item, "VisibilityManager").childNodes();
            // A child that is not an element, such as plain text, becomes a null element with an
            // empty state, so the test on the state ends before its uid is looked up in Leaves.
            for (int Index = 0; Index < Stored.count(); ++Index)
                if (const QDomElement Leaf = Stored.at(Index).toElement();
                    Leaf.attribute("state") == "0" && Leaves.at(Leaf.attribute("uid")))
                    Hidden += Leaf.attribute("uid");
            return ViewText(FindElement(Item, "Description").text(), Item.attribute("Step").toInt(),
                            Item.attribute("Phase").toInt(), Hidden);
        }};

const TList Annotations{
    .Name = "Annotations",
    .Items =
        [](TOutputProjectManager& Project) {
            QStringList Items;
            for (const auto& Each : Project.GlobalPlotAnnotations()) {
                // Works for labels at nodes only: the cast, or std::get below, throws for another
                // kind of annotation or position.
                const auto& Label = dynamic_cast<const TLabelAnnotation&>(*Each);
                // The order of the fields has to stay that of the names in ItemOf. A label that
                // the peer adds with Number 3 reads "Crack 3 3 2" followed by its step.
                Items += QString("%1 %2 %3 %4")
                             .arg(Label.Caption)
                             .arg(std::get<TNodeAnnotationPoint>(Label.Position).NodeNumber)
                             .arg(Label.Scope)
                             .arg(Label.ScopeID.Find(Project.PhaseList()));
            }
            return Items;
        },
    .Add =
        [](TOutputProjectManager& Project, int Number) {
            auto Label = std::make_unique<TLabelAnnotation>();
            Label->Caption = QString("Crack %1").arg(Number);
            Label->Position = TNodeAnnotationPoint(Number);
            // The scope is stored as a place in the phase list, from which Items gets the step's
            // number back with Find.
            Label->SetScopeAndID(asStep, TPlaceOfStep(Project.PhaseList(), Project.Step()));
            Project.GlobalPlotAnnotations().Add(std::move(Label));
        },
    .Delete =
        [](TOutputProjectManager& Project, int Index) {
            TPlotAnnotationList& List = Project.GlobalPlotAnnotations();
            std::ignore = List.Extract(List[Index]);
        },
    .Extension = ".ANT",
    .Root = "PlotAnnotations",
    .Form = R"(<Annotation type=""><Scope>0</Scope><ScopeId>0</ScopeId><ViewSpecific>False</ViewSpecific>
        <CaptionType>0</CaptionType><Caption/><HorizontalAlignment>2</HorizontalAlignment>
        <VerticalAlignment>2</VerticalAlignment><Position type=""><nodeid/></Position>
        <StaticOffset><X>0.0</X><Y>0.0</Y><Z>0.0</Z></StaticOffset><ContextType>0</ContextType>
        <ContextID>0</ContextID><SmartPositioning>True</SmartPositioning></Annotation>)",
    .NewItem =
        [](int Number, const TStep& Step) {
            return QString(R"(<Annotation type="label"><Scope>2</Scope><ScopeId>%2</ScopeId>
                <Caption>Crack %1</Caption><Position type="node"><nodeid>%1</nodeid></Position></Annotation>)")
                .arg(Number)
                .arg(Step.Step);
        },
    .ItemOf =
        [](const QDomElement& Item, const TPeerLeaves&) {
            return TextsOf(Item, {"Caption", "nodeid", "Scope", "ScopeId"});
        }};

const TList CurvePoints{
    .Name = "CurvePoints",
    .Items =
        [](TOutputProjectManager& Project) {
            QStringList Items;
            // The number goes into the second field for a node and into the third for a stress
            // point, and the other field stays empty, as NodeID and StressPointID do in the file.
            for (const TNodeStressPoint& Point : Project.CurvesManager().NodeStressPointList())
                Items += QString("%1 %2 %3 %4 %5")
                             .arg(Point.NSPType())
                             .arg(Point.IsNodeKind() ? QString::number(Point.ID()) : "")
                             .arg(Point.IsNodeKind() ? "" : QString::number(Point.ID()))
                             .arg(Point.StructureType())
                             .arg(Point.StructureID());
            return Items;
        },
    .Add =
        [](TOutputProjectManager& Project, int Number) {
            const TDataModel& Model = Project.DataModel();
            const TStructure& Plate = Model.Structures.Items(fsPlate2D)[0];
            // The remainder by 3 chooses the kind: Number 1 adds a stress point, 2 the plate's
            // Nodes[0], 3 a plain node and 5 the plate's Nodes[1]. The three are built each time
            // although one is added, so Number has to exist both as a node and as a stress point.
            const TNodeStressPoint Points[] = {Model.Mesh.Node(Number),
                                               Model.Mesh.StressPoint(Number),
                                               {Model.Mesh.Node(Plate.Nodes[Number % 2]), Plate}};
            Project.CurvesManager().NodeStressPointList().Add(Points[Number % 3]);
        },
    .Delete = [](TOutputProjectManager& Project,
                 int Index) { Project.CurvesManager().NodeStressPointList().Delete(Index); },
    .Extension = ".NSL",
    .Root = "NodeStressPointList",
    .Form = R"(<NodeStressPointNode><NSPType>0</NSPType><NodeID/><StressPointID/>
        <StructureType>0</StructureType><StructureNr>0</StructureNr></NodeStressPointNode>)",
    .NewItem =
        [](int Number, const TStep&) {
            // An even Number gives a node and an odd one a stress point: 3 becomes NSPType 1 with
            // 103 in StressPointID. The marker %2 stands in the opening and the closing tag, so
            // both get the same name.
            return QString("<Any><NSPType>%1</NSPType><%2>%3</%2></Any>")
                .arg(Number % 2)
                .arg(Number % 2 ? "StressPointID" : "NodeID")
                .arg(100 + Number);
        },
    .ItemOf =
        [](const QDomElement& Item, const TPeerLeaves&) {
            return TextsOf(Item, {"NSPType", "NodeID", "StressPointID", "StructureType", "StructureNr"});
        }};

// --- What the user does

class PeerProgram : public testing::TestWithParam<TList>
{
protected:
    static void SetUpTestSuite()
    {
        // StoredViews needs this: its Items has documents created from stored views and casts them
        // to this class.
        TVisualizationDataManager::Register(TViewKind::Model,
                                            TVisualizationDataBaseClass::Of<TVisualizationDataModel>());
    }
    // Reads the project anew from File, so the result holds what has been saved and nothing from
    // an earlier object. The check is EXPECT_TRUE because GoogleTest's fatal assertions cannot be
    // used in a function that returns a value.
    std::unique_ptr<TOutputProjectManager> Open() const
    {
        auto Project = std::make_unique<TOutputProjectManager>(File, catCalculationResultsPhase);
        EXPECT_TRUE(Project->InitializeProject(-1)) << Project->Problems().toStdString();
        Project->LoadStoredViews();
        return Project;
    }
    // Reads the file as it is at this moment, so a test calls it again to see later changes. The
    // leaves come from the project's data model, also when the project has been closed already;
    // ItemOf thus judges by the same active leaves as Items.
    TPeerXmlList OpenInPeer(const TOutputProjectManager& Project) const
    {
        return {PeerFile(File, List.Extension), List.Root, List.Form, LeavesOf(Project.DataModel())};
    }
    void AddInPeer(TPeerXmlList& Peer, int Number, const TOutputProjectManager& Project) const
    {
        // The new item belongs to the step and phase at which the project stands, like those that
        // Add makes.
        Peer.Add(List.NewItem(Number, {Project.Step(), Project.Phase()}));
    }
    QStringList ItemsOf(const TPeerXmlList& Peer) const
    {
        QStringList Items;
        for (int Index = 0; Index < Peer.Items().count(); ++Index)
            Items += List.ItemOf(Peer.Items().at(Index).toElement(), Peer.Leaves());
        return Items;
    }

    const TList List = GetParam();
    // Has to stay before File, whose initializer writes the project into this folder. GoogleTest
    // makes a new fixture for each test, so the lists start from a new project every time.
    const TProjectFolder Folder;
    const QString File = WriteSampleProject(Folder(""));
};

// Expected passes from one side to the other: each side first has to read what the other left,
// then adds two items, deletes the first one and records the result. The next round opens the
// project again and so reads what the peer saved.
TEST_P(PeerProgram, SeesTheSameWhenBothSaveInTurn)
{
    QStringList Expected;
    for (int Number = 1; Number < 12; Number += 4) {
        SCOPED_TRACE(Number);
        const auto Project = Open();
        EXPECT_EQ(List.Items(*Project), Expected) << "this program";
        List.Add(*Project, Number);
        List.Add(*Project, Number + 1);
        List.Delete(*Project, 0);
        Expected = List.Items(*Project);
        // Each turn adds one item on balance. This program therefore ends its turns with 1, 3 and
        // 5 items, which is Number / 2 + 1 for the Numbers 1, 5 and 9 in whole division.
        EXPECT_EQ(Expected.size(), Number / 2 + 1);
        // The test does not save by itself here, so after closing the lists must be in the files
        // that the peer opens next.
        Project->Close();

        TPeerXmlList Peer = OpenInPeer(*Project);
        EXPECT_EQ(ItemsOf(Peer), Expected) << "the other program";
        AddInPeer(Peer, Number + 2, *Project);
        AddInPeer(Peer, Number + 3, *Project);
        Peer.Delete(0);
        Expected = ItemsOf(Peer);
        Peer.Save();
    }
}

TEST_P(PeerProgram, BringsNothingBackThatIsDeletedHereMeanwhile)
{
    // The input program has saved this one.
    QFile::copy(File, QFileInfo(PeerFile(File, ".Q2DX")).path() + "/data.Q2DX");
    auto Project = Open();
    for (const int Number : {1, 2, 3})
        List.Add(*Project, Number);
    // Has to come before the peer opens its file, which must hold the items 1 to 3 for the peer to
    // add a fourth to them.
    ASSERT_TRUE(Project->UserFiles().SaveAll());
    TPeerXmlList Peer = OpenInPeer(*Project);
    AddInPeer(Peer, 4, *Project);
    Peer.Save();
    // The project was opened before the peer saved, so its deletion has to be merged with the
    // peer's addition. From 1, 2, 3 and 4 the second goes, and 1, 3 and 4 must remain.
    List.Delete(*Project, 1);
    Project->Close();

    // Peer still holds the four items as it saved them, untouched by the deletion; the file is
    // read again by a new peer below.
    QStringList Expected = ItemsOf(Peer);
    Expected.removeAt(1);
    EXPECT_EQ(ItemsOf(OpenInPeer(*Project)), Expected);
    EXPECT_EQ(List.Items(*Open()), Expected);
}

// For the kernel's curves, chosen before the calculation.
TEST(PeerProgramBeforeACalculation, ChoosesTheSamePointsForTheKernel)
{
    const TProjectFolder Folder;
    const QString File = WriteSampleProject(Folder(""));
    // What the side that worked last has left. Both lists start empty, like the selection in a new
    // project. For nodes the rounds give 2, then 3 and 4 from the peer; 4 to 6, then 5 to 8; 6 to
    // 10, and then none.
    QList<int> Nodes, StressPoints;
    for (int Number = 1; Number < 12; Number += 4) {
        SCOPED_TRACE(Number);
        TOutputProjectManager Project(File, catMeshPointSelection);
        ASSERT_TRUE(Project.InitializeProject(0)) << Project.Problems().toStdString();
        TSelectionManager& Selection = Project.SelectionManager();
        const auto NumbersOf = [](const auto& Points) {
            QList<int> Numbers;
            for (const auto& Point : Points)
                Numbers += Point.Number();
            return Numbers;
        };
        EXPECT_EQ(NumbersOf(Selection.Nodes()), Nodes);
        EXPECT_EQ(NumbersOf(Selection.StressPoints()), StressPoints);
        Selection.AddNode(Number);
        Selection.AddNode(Number + 1);
        Selection.AddStressPoint(Number);
        Selection.AddStressPoint(Number + 1);
        // The first one goes, which from the second round on is a point that the peer had added.
        Selection.RemoveNode(Selection.Nodes()[0]);
        Selection.RemoveStressPoint(Selection.StressPoints()[0]);
        Nodes = NumbersOf(Selection.Nodes());
        StressPoints = NumbersOf(Selection.StressPoints());
        Project.Close();

        // The mesh is still read after Close. The peer works with coordinates, and the vectors
        // keep the mesh's order so that a position in them can be turned into a number.
        const TMesh& Mesh = Project.DataModel().Mesh;
        std::vector<std::array<double, 3>> OfNodes, OfStressPoints;
        for (const TSvkPoint& Point : Mesh.Coords())
            OfNodes.push_back({Point.X, Point.Y, Point.Z});
        for (int Index = 0; Index < Mesh.StressPointCount(); ++Index) {
            const TSvkPoint Point = Mesh.StressPoint(Index).Coord();
            OfStressPoints.push_back({Point.X, Point.Y, Point.Z});
        }
        TPeerSelection PeerNodes(PeerFile(File, ".HIS"), OfNodes);
        TPeerSelection PeerStressPoints(PeerFile(File, ".SIS"), OfStressPoints);
        EXPECT_EQ(PeerNodes.Numbers, Nodes);
        EXPECT_EQ(PeerStressPoints.Numbers, StressPoints);
        for (QList<int>* Numbers : {&PeerNodes.Numbers, &PeerStressPoints.Numbers}) {
            // Needs a list that is not empty; this program has left at least one point in every
            // round.
            Numbers->removeFirst();
            // At the end there are none.
            if (Number > 8)
                Numbers->clear();
            else
                *Numbers += {Number + 2, Number + 3};
        }
        PeerNodes.Save();
        PeerStressPoints.Save();
        Nodes = PeerNodes.Numbers;
        StressPoints = PeerStressPoints.Numbers;
    }
    // A new project, so the count comes from the files that the peer saved without points and not
    // from a selection in memory.
    TOutputProjectManager Project(File, catMeshPointSelection);
    ASSERT_TRUE(Project.InitializeProject(0));
    EXPECT_EQ(Project.SelectionManager().NodeCount() + Project.SelectionManager().StressPointCount(), 0);
}

// The prefix is left empty, so a test is called
// PeerProgram.SeesTheSameWhenBothSaveInTurn/StoredViews, with the list's name in the place of a
// number.
INSTANTIATE_TEST_SUITE_P(, PeerProgram, testing::Values(StoredViews, Annotations, CurvePoints),
                         [](const auto& Info) { return std::string(Info.param.Name); });

} // namespace
