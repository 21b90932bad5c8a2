/*
 * Tests the selection of a small project: curve points, nodes and stress points, structural
 * elements, and the HIS and SIS files in which the nodes and stress points are kept. The fixture
 * joins a selection manager to a point list and counts the change events, so the tests check both
 * what is selected and how often that is announced. The selection mode decides which of the two
 * lists a point enters. For the files the order of calls matters: they are read first, then the
 * selection is changed, and only then does writing replace them.
 */
#include "SmallProject.h"

#include "core/text/Xml.h"
#include "entities/selection/SelectionManager.h"
#include "platform/ProjectFs.h"
#include "support/OpenedSample.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The project is a base class and so exists before the manager that refers to its model. The list
// is declared before the manager and the link after it, so on destruction the handler goes first
// and the list last.
struct Selection : testing::Test, TSmallProject
{
    TNodeStressPointList Points;
    TSelectionManager Manager{Model};
    int Events = 0;
    TEventLink Link = Manager.OnSelectionChanged.AddHandler([this] { ++Events; });
    const TMesh& Mesh = Model.Mesh;

    Selection() { Manager.SetNodeStressPointList(&Points); }

    T3DElemSide Item(int GlobalID) { return CreateDummyStructuralElementSide(Structure(GlobalID)); }
    std::vector<int> Selected() const
    {
        std::vector<int> Result;
        for (const T3DElemSide& Element : Manager.Elements()) {
            // Looking an element up by side and number must lead to the very object in the list,
            // not to an equal one.
            EXPECT_EQ(Manager.GetElement(Element.Side, Element.ElemNo), &Element);
            // Results keep the order of selection, on which several tests rely.
            Result.push_back(StructureOf(Model, Element)->GlobalID);
        }
        return Result;
    }
    // "N3" and "S2"; the structure type follows a slash.
    QString CurvePoints() const
    {
        QStringList Names;
        for (const TNodeStressPoint& Point : Points)
            Names += Point.GetShortName() +
                     (Point.IsStructureKind() ? '/' + CaptionOf(Point.StructureType()) : "");
        return Names.join(' ');
    }
    QString PreCalcPoints() const
    {
        QStringList Names;
        for (const TNode& Node : Manager.Nodes())
            Names += TNodeStressPoint(Node).GetShortName();
        for (const TStressPoint& Point : Manager.StressPoints())
            Names += TNodeStressPoint(Point).GetShortName();
        return Names.join(' ');
    }
    TNodeStressPoint Loaded(const QByteArray& Xml) const
    {
        TNodeStressPoint Point;
        Point.LoadFromXML(TXmlNode::Parse(Xml), TModelPlaces(Model));
        return Point;
    }
};

QByteArray ContentsOf(const QString& FileName)
{
    QFile File(FileName);
    // The text for a missing file keeps it apart from an empty one.
    return File.open(QIODevice::ReadOnly) ? File.readAll() : "no file";
}

} // namespace

// --- Curve points

TEST(CurvePoints, KeepTheirElementAndSideOfAnInterfaceInAnotherMesh)
{
    const TOpenedSample Usual(skDewatering);
    const QTemporaryDir Folder;
    // The same project with its mesh numbered differently, so a point can only be found again by
    // its place and not by its number.
    TProjectManager Other(
        WriteSampleProject(Folder.path(), {.Kind = skDewatering, .StepCount = 1, .Numbering = 7}),
        catCalculationResults);
    ASSERT_TRUE(Other.InitializeProject(Usual.Project.Step())) << Other.Problems().toStdString();
    const TModelPlaces Stored(Usual.Model()), Places(Other.DataModel());
    const TMesh& Mesh = Usual.Model().Mesh;
    // Each point is saved with the places of the first mesh and loaded into both. The corner
    // changes with the index, so all three are used.
    for (int Index = 0; Index < Mesh.ElementCount(); ++Index)
        for (const TModelPlaces* Now : {&Stored, &Places}) {
            const TSoilElem Element = Mesh.Element(Index);
            QByteArray Xml;
            QXmlStreamWriter Writer(&Xml);
            TNodeStressPoint(Element.Node(Index % 3), Element).SaveToXML(Writer, Stored);
            const TCurvePoint Found = TCurvePoint::FromXML(TXmlNode::Parse(Xml), *Now);
            // Stored numbers count from 1, mesh indices from 0. As the numbers differ between the
            // meshes, the element is recognized by its centre, and the node by belonging to that
            // element.
            const TSoilElem There = Now->Model().Mesh.Element(Found.SoilElement - 1);
            ASSERT_TRUE(There);
            EXPECT_LT(TSvkPoint::Distance(There.CenterPoint(), Element.CenterPoint()), 1e-9);
            EXPECT_GE(There.LocalIndexOf(Now->Model().Mesh.Node(Found.ID - 1)), 0);
        }
    for (const TStructure& Interface : Usual.Items(fsInterface))
        for (int Local = 0; Local < Interface.NodeCount; ++Local)
            for (const int Node : {Interface.Nodes[Local], Interface.NodeW(Local)}) {
                QByteArray Xml;
                QXmlStreamWriter Writer(&Xml);
                TNodeStressPoint(Mesh.Node(Node), Interface).SaveToXML(Writer, Stored);
                const TCurvePoint Found = TCurvePoint::FromXML(TXmlNode::Parse(Xml), Places);
                const TStructure* There = Other.DataModel().Structures.Find(Found.Structure);
                ASSERT_TRUE(There);
                // The sign of the local index tells the two sides apart. It must survive the
                // change of mesh, or results would be drawn from the wrong side.
                EXPECT_EQ(There->LocalNodeIndex(Found.ID - 1) < 0, Interface.LocalNodeIndex(Node) < 0);
            }
}

TEST_F(Selection, CurvePointsAreUniqueAndCountedByKind)
{
    // The mesh has eight nodes, so this becomes number 9. The tiny negative height must be shown
    // as 0.00 and not as -0.00.
    const TNode Node = Mesh.Node(Model.Mesh.AddNode({1.5, -2, -0.001}));
    Points.Add(Mesh.StressPoint(0));
    EXPECT_TRUE(Points.Add(Node));
    EXPECT_FALSE(Points.Add(Node));
    Points.Add({Node, TStructure(scPlate, 12)});
    Points.Add({Node, TStructure(scPlate, 13)});
    // The stress point, the node and the same node in two plates: four changes. The refused
    // duplicate raises no event.
    EXPECT_EQ(Events, 4);
    EXPECT_EQ(std::tuple(Points.GetNrNodes(), Points.GetNrStructureNodes(), Points.GetNrStressPoints()),
              std::tuple(3, 2, 1));
    // Counts nodes only, so the stress point that was added first does not shift the index.
    EXPECT_EQ(Points.GetNodeName(1), "Node 9 [Plate 12] (1.50 / -2.00 / 0.00)");
    // The second argument is a factor for the coordinates: 1.5 * 8230.4 = 12345.6, and -0.001 *
    // 8230.4 rounds to -8.23.
    EXPECT_EQ(Points.GetNodeName(0, 8230.4), "Node 9 (12345.60 / -16460.80 / -8.23)");
    EXPECT_EQ(Points.GetNodeName(0, 82.304), "Node 9 (123.46 / -164.61 / -0.08)");
    EXPECT_EQ(Points.GetNodeName(3), "");
    EXPECT_EQ(Points.GetStructureNodeCode(1), 268435457);
    EXPECT_EQ(Points.GetStressCode(1), 0);

    // The node is already listed, and the count stays 4: the existing entry takes over the soil
    // element, which counts as a change. Adding the bare node afterwards is refused and does not
    // remove the element.
    EXPECT_TRUE(Points.Add({Node, Mesh.Element(0)})) << "chosen in another row of a table";
    EXPECT_FALSE(Points.Add(Node));
    EXPECT_EQ(Points.Count(), 4);
    EXPECT_EQ(Points.GetNodeStresspoint(1).ToCurvePoint().SoilElement, 1);

    // Removes the entries of the node within the plates, too.
    EXPECT_TRUE(Points.DeleteNode(Node));
    EXPECT_EQ(CurvePoints(), "S1");
}

TEST_F(Selection, CurvePointsSurviveXml)
{
    const TStructureStressPoint Own(Mesh, Model.Structures, Structure(Add(scGeoGrid, 1, {0, 1, 2, 3, 4, 5})),
                                    1);
    // The expected fields stop before the last closing tag, which the comparison below appends.
    const std::pair<TNodeStressPoint, const char*> Cases[] = {
        {Mesh.Node(4),
         "<NSPType>0</NSPType><NodeID>5</NodeID><StructureType>0</StructureType><StructureNr>0"},
        {Mesh.StressPoint(1), "<NSPType>1</NSPType><StressPointID>2</StressPointID><StructureType>0</"
                              "StructureType><StructureNr>0"},
        {{Mesh.Node(1), Structure(Plate2)},
         "<NSPType>2</NSPType><NodeID>2</NodeID><StructureType>4</StructureType><StructureNr>2"},
        {Own, "<NSPType>3</NSPType><StressPointID>2</StressPointID><StructureType>7</"
              "StructureType><StructureNr>1"}};
    for (const auto& [Point, Fields] : Cases) {
        QByteArray Xml;
        QXmlStreamWriter Writer(&Xml);
        Model.Mesh.SetActive(0, true);
        Point.SaveToXML(Writer, TModelPlaces(Model));
        Model.Mesh.SetActive(0, false); // the project opens in a phase where the soil is excavated
        EXPECT_TRUE(Xml.startsWith("<NodeStressPointNode mesh=")) << Xml.data();
        EXPECT_TRUE(Xml.endsWith('>' + QByteArray(Fields) + "</StructureNr></NodeStressPointNode>"))
            << Xml.data();
        EXPECT_TRUE(Loaded(Xml) == Point) << Fields;
        EXPECT_EQ(Loaded(Xml).ToString(), Point.ToString());
    }
    // The geogrid's stress point 2 is not the soil's.
    Points.Add(Own);
    EXPECT_FALSE(Points.IsKnown(Mesh.StressPoint(1)));
}

TEST_F(Selection, CurvePointsThatDoNotFitTheModelAreNotValid)
{
    // Nodes count from 1 to 8, so 9 and 0 miss on either side. The others have no number, an
    // unknown kind, or a structure type that does not fit. Each must give a point that is not
    // valid instead of an exception.
    for (const QByteArray Fields :
         {"", "<NodeID>9</NodeID>", "<NodeID>0</NodeID>", "<NodeID>x</NodeID>",
          "<NSPType>77</NSPType><NodeID>1</NodeID>",
          "<NSPType>2</NSPType><NodeID>1</NodeID><StructureType>0</StructureType>",
          "<NSPType>2</NSPType><NodeID>1</NodeID><StructureType>200</StructureType>",
          "<NSPType>1</NSPType><StressPointID>999</StressPointID>", "<NSPType>6</NSPType>"})
        EXPECT_FALSE(Loaded("<P>" + Fields + "</P>").Valid()) << Fields.data();
}

// --- Nodes and stress points

TEST_F(Selection, ModeDecidesWherePointsGo)
{
    const QString Plate = "N3/" + CaptionOf(fsPlate2D);
    // Mode, then the expected nodes and stress points of the manager, then the expected curve
    // points. After the calculation one node gives an entry for itself and one for each structure
    // there; the structures' mode leaves out the bare node.
    const std::tuple<TNodeSelectionMode, QString, QString> Cases[] = {
        {nsmNone, "", ""},
        {nsmPreCalc, "N3 S2", ""},
        {nsmPostCalc, "", "N3 " + Plate + " N3/Beam S2"}, // not the load and the connection
        {nsmPostCalcStructures, "", Plate + " N3/Beam S2"}};
    for (const auto& [Mode, PreCalc, Curve] : Cases) {
        SCOPED_TRACE(int(Mode));
        Manager.SetNodeSelectionMode(Mode);
        const bool Works = Mode != nsmNone;
        EXPECT_EQ(Manager.AddNode(3), Works);
        EXPECT_EQ(Manager.AddStressPoint(2), Works);
        // Numbers count from 1, so 0 and 9 lie just outside the eight nodes. They are refused in
        // every mode.
        EXPECT_FALSE(Manager.AddNode(0) || Manager.AddNode(9) || Manager.AddStressPoint(999));
        EXPECT_EQ(PreCalcPoints(), PreCalc);
        EXPECT_EQ(CurvePoints(), Curve);
        EXPECT_EQ(Manager.IsNodeSelected(3) && Manager.IsStressPointSelected(2), Works);
        Events = 0;
        EXPECT_EQ(Manager.RemoveNode(3) && Manager.RemoveStressPoint(2), Works);
        // Removing node 3 is one event even where it takes three curve points with it; the stress
        // point gives the second.
        EXPECT_EQ(Events, Works ? 2 : 0);
        EXPECT_EQ(PreCalcPoints() + CurvePoints(), "");
    }
    // The mode is still the last one of the loop. The filter leaves out the plate at the same
    // node.
    EXPECT_TRUE(Manager.AddNode(Mesh.Node(2), {esBeam}));
    EXPECT_EQ(CurvePoints(), "N3/Beam");
}

TEST_F(Selection, EleventhNodeIsRefusedWithAHint)
{
    QStringList Hints;
    const TEventLink Hint = Manager.OnHint.AddHandler([&](const QString& Text) { Hints += Text; });
    Manager.SetNodeSelectionMode(nsmPreCalc);
    for (int Number = 1; Number <= 11; ++Number) {
        // Adds a node in each round, so that number 11 exists and is refused for the limit alone.
        Model.Mesh.AddNode({});
        EXPECT_EQ(Manager.AddNode(Number), Number <= 10);
    }
    // Already selected, so it is refused as well, but without a second hint.
    EXPECT_FALSE(Manager.AddNode(1));
    EXPECT_THAT(Hints, ElementsAre("Maximum number of nodes (10) selected."));
    EXPECT_EQ(Manager.NodeCount(), 10);
}

// --- Elements

TEST_F(Selection, OnlyOneKindIsSelectedAndAnchorsGoWithTheirGroutBodies)
{
    const int Anchor = Add(scNodeToNodeAnchor, 4, {0, 1}), Grout = Add(scAnchorGroutBody, 4, {1, 2, 3});
    // A grout body of another chain, which must stay out when chain 4 is selected.
    Add(scAnchorGroutBody, 5, {1, 2, 3});
    EXPECT_TRUE(Manager.AddElement(Item(Beam)));
    // A duplicate, another kind and a whole chain of another kind are refused while a beam is
    // selected. Once the beam is removed, a new kind may follow.
    EXPECT_FALSE(Manager.AddElement(Item(Beam)) || Manager.AddElement(Item(Plate1)) ||
                 Manager.SelectStructuralElementChain(esPlate, 1));
    EXPECT_TRUE(Manager.RemoveElement(esBeam, 1));
    EXPECT_TRUE(Manager.SelectStructuralElementChain(esAnchorGroutBody, 4));
    EXPECT_THAT(Selected(), ElementsAre(Anchor, Grout));
    // Adding, removing and selecting the chain; the refused calls raise nothing.
    EXPECT_EQ(Events, 3);

    Manager.SetElementSelectionMode(esMultiTypeSelection);
    EXPECT_TRUE(Manager.AddElement(Item(Plate2)));
    // Takes the grout body of chain 4 along, so just the plate is left.
    EXPECT_TRUE(Manager.RemoveStructuralElementChain(esNodeToNodeAnchor, 4));
    // Without an argument this completes the kind that is selected. Plate2 keeps its first place,
    // and the others follow.
    EXPECT_TRUE(Manager.SelectStructuralElementAll());
    EXPECT_THAT(Selected(), ElementsAre(Plate2, Plate1, Plate3));
    // With kinds given, the former selection is replaced.
    EXPECT_TRUE(Manager.SelectStructuralElementAll({esBeam, esNone}));
    EXPECT_THAT(Selected(), ElementsAre(Beam));
}

TEST_F(Selection, GroupsAreSelectedAndDeselectedWhole)
{
    const int Well = Add(scWell, 1, {0, 1});
    Model.Structures.Groups.resize(2);
    Model.Structures.Groups[0].Structures = {Plate1, Plate2};
    Model.Structures.Groups[1].Structures = {Well};
    Structure(Plate2).CurvedGroup = 0;

    // Plate2 names its group, so Plate1 comes along. The beam is of another kind and is dropped,
    // yet the call succeeds for the rest.
    EXPECT_TRUE(Manager.AddElements(std::array{Item(Plate2), Item(Beam)}));
    EXPECT_THAT(Selected(), ElementsAre(Plate1, Plate2));
    // Plate1 does not name the group here and goes alone; Plate3 was not selected. Plate2 remains,
    // which is why it comes first afterwards.
    EXPECT_TRUE(Manager.RemoveElements(std::array{Item(Plate1), Item(Plate3)}));
    EXPECT_TRUE(Manager.SelectStructuralElementGroup(0, false));
    EXPECT_THAT(Selected(), ElementsAre(Plate2, Plate1));
    for (const auto& [Group, Deselect] : {std::pair(0, true), {1, false}, {1, true}})
        EXPECT_TRUE(Manager.SelectStructuralElementGroup(Group, Deselect)) << Group;
    EXPECT_FALSE(Manager.SelectStructuralElementGroup(-1, false));
    EXPECT_THAT(Selected(), IsEmpty());
    // One event for each successful call, however many elements it moves; the group -1 gives none.
    EXPECT_EQ(Events, 6);
}

// --- Files

TEST_F(Selection, FilesHaveTheKernelsColumns)
{
    // The files must have been read before they may be written, so an empty one is read first.
    Write(Dir.HIS(), "");
    EXPECT_THAT(Manager.ReadHISAndSIS(Dir).Problems, IsEmpty());
    Manager.SetNodeSelectionMode(nsmPreCalc);
    Manager.AddNode(8);
    Manager.AddNode(1);
    Manager.AddStressPoint(1);
    Manager.WriteHISAndSIS(Dir);

    // Also the filling of unused rows, which looks like the first node at the origin.
    const QByteArray Zeros = "       1         0.00000         0.00000         0.00000";
    const QByteArray Eight = "       8         3.00000         1.00000         0.00000", End = "\r\n";
    // Two blocks of ten rows. In the first, the selected nodes carry a running number, 1 and 2,
    // followed by eight rows of filling. The second repeats node 8 without a number and fills the
    // other nine.
    EXPECT_EQ(ContentsOf(Dir.HIS()), Eight + "        1" + End + Zeros + "        2" + End +
                                         (Zeros + End).repeated(8) + Eight + End + (Zeros + End).repeated(9));
    const TSvkPoint P = Mesh.StressPoint(0).Coord();
    const QByteArray Point =
        QString::asprintf("       1 %15.5f %15.5f         0.00000      11", P.X, P.Y).toUtf8();
    EXPECT_EQ(ContentsOf(Dir.SIS()), (Point + End + (Zeros + End).repeated(9)).repeated(2));

    Manager.Clear();
    EXPECT_THAT(Manager.ReadHISAndSIS(Dir).Problems, IsEmpty());
    // The order of selection survives, and the filling is not taken for node 1.
    EXPECT_EQ(PreCalcPoints(), "N8 N1 S1");
    // Without stress points the SIS file is removed instead of being written with nothing but
    // filling.
    Manager.RemoveStressPoint(1);
    Manager.WriteHISAndSIS(Dir);
    EXPECT_FALSE(ProjectFs::Exists(Dir.SIS()));
    EXPECT_TRUE(ProjectFs::Exists(Dir.HIS()));
}

TEST_F(Selection, FilesAreReadUpToTheirEndOrDamage)
{
    // Both files get the same text; the last number counts the problems of both. A row for number
    // 1 without a mark, or with 0, is filling, whereas node 2 counts even without one. Unknown
    // numbers and duplicates are skipped silently. An empty line ends the reading, as does the
    // tenth row. Damage, such as a word or 1.5 for an integer, ends it with a problem, but keeps
    // the rows before it.
    const std::tuple<QByteArray, const char*, int> Cases[] = {
        {"1 - - -\n1 - - - 0\n", "", 0},
        {"2 - - -\n1\t- - -  7\n", "N2 N1 S1", 0},
        {"999 - - - 1\n-3 - - - 1\n2 - - - 1\n2 - - - 1\n", "N2 S2", 0},
        {"2 - - - 1\n\n3 - - - 1\n", "N2 S2", 0},
        {QByteArray("1 - - -\n").repeated(10) + "2 - - - 1\n", "", 0},
        {"2 - - - 1\nx - - - 1\n3 - - - 1\n", "N2 S2", 2},
        {"2 - - - 1.5\n", "", 2}};
    for (const auto& [Text, Expected, ProblemCount] : Cases) {
        Write(Dir.HIS(), Text);
        Write(Dir.SIS(), Text);
        // Each reading replaces the points of the one before. It works in nsmNone, too, where
        // adding points by hand is refused.
        EXPECT_EQ(Manager.ReadHISAndSIS(Dir).Problems.size(), ProblemCount) << Text.data();
        EXPECT_EQ(PreCalcPoints(), Expected) << Text.data();
        EXPECT_EQ(Manager.NodeSelectionMode(), nsmNone);
    }
}

// As in a project that can only be read, of which the input program has a working copy.
TEST_F(Selection, FilesAreSavedAlsoWhereTheirPlacesCannotBe)
{
    // A folder of that name keeps the file with the places from being written.
    ASSERT_TRUE(QDir().mkpath(Dir.PlaceOf(".HIS.xml").Home + "/in the way"));
    std::ignore = Manager.ReadHISAndSIS(Dir);
    Manager.SetNodeSelectionMode(nsmPreCalc);
    ASSERT_TRUE(Manager.AddNode(2));
    EXPECT_NO_THROW(Manager.WriteHISAndSIS(Dir));
    EXPECT_TRUE(ProjectFs::Exists(Dir.HIS()));
}

// The kernel takes the numbers, so the files are corrected, too.
TEST_F(Selection, PointsOfAnotherMeshAreFoundByTheirCoordinates)
{
    const TSvkPoint Node = Mesh.Coords()[5], Point = Mesh.StressPoint(3).Coord();
    const auto Line = [](int Number, const TSvkPoint& P) {
        return QString::asprintf("%d %.5f %.5f 0.00000 11\n", Number, P.X, P.Y).toUtf8();
    };
    // Number 2 with the coordinates of node 6 becomes 6: the place outweighs the number. Node 700
    // does not exist and goes to the near node 1. The row far outside adds no further node.
    Write(Dir.HIS(), Line(2, Node) + Line(700, {0.1, 0.1, 0}) + Line(1, {90, 90, 0}));
    Write(Dir.SIS(), Line(1, Point));
    const auto Read = Manager.ReadHISAndSIS(Dir);
    EXPECT_THAT(Read.Problems, IsEmpty());
    EXPECT_TRUE(Read.IsInDoubt) << "the coordinates may have another unit";
    EXPECT_EQ(PreCalcPoints(), "N6 N1 S4");
    Manager.WriteHISAndSIS(Dir);
    // The files now start with the corrected numbers, 6 instead of 2 and 4 instead of 1.
    EXPECT_TRUE(ContentsOf(Dir.HIS()).startsWith("       6 ")) << ContentsOf(Dir.HIS()).data();
    EXPECT_TRUE(ContentsOf(Dir.SIS()).startsWith("       4 "));

    // Of two that fall together in a coarser mesh, one is lost.
    Write(Dir.HIS(), Line(700, {0.1, 0.1, 0}) + Line(701, {0, 0.1, 0}));
    EXPECT_EQ(Manager.ReadHISAndSIS(Dir).LostCount, 1);
    EXPECT_EQ(PreCalcPoints(), "N1 S4");
}

TEST_F(Selection, FilesAreWrittenOnlyAfterTheyWereReadAndChanged)
{
    const QByteArray Damaged = "2 - - - 1\nx\n3 - - - 2\n";
    Write(Dir.HIS(), Damaged);
    Manager.SetNodeSelectionMode(nsmPreCalc);
    Manager.AddNode(5);
    // Nothing has been read yet, so this must leave the file alone although a node was added.
    Manager.WriteHISAndSIS(Dir);
    EXPECT_EQ(Manager.ReadHISAndSIS(Dir).Problems.size(), 1);
    // Reading has replaced the selection, and nothing has changed since, so again nothing is
    // written. Otherwise the rows after the damage would be lost.
    Manager.WriteHISAndSIS(Dir);
    EXPECT_EQ(ContentsOf(Dir.HIS()), Damaged);

    // The first change after reading permits writing; the damaged file is kept as a backup.
    Manager.AddNode(5);
    Manager.WriteHISAndSIS(Dir);
    EXPECT_EQ(ContentsOf(Dir.HIS() + ".bak"), Damaged);
    EXPECT_EQ(ContentsOf(Dir.HIS()).count('\n'), 20);
}

// Closing the selection looks whether its files are still there.
TEST_F(Selection, FilesThatAnotherProgramDeletedStayDeletedAndLostOnesAreReported)
{
    Manager.SetNodeSelectionMode(nsmPreCalc);
    EXPECT_THAT(Manager.ReadHISAndSIS(Dir).Problems, IsEmpty());
    Manager.AddNode(5);
    Manager.WriteHISAndSIS(Dir);
    ASSERT_TRUE(QFile::remove(Dir.HIS()));
    // Nothing has changed since the last writing, so the deleted file is not created anew.
    Manager.WriteHISAndSIS(Dir);
    EXPECT_FALSE(ProjectFs::Exists(Dir.HIS()));

    // With the whole folder gone the selection cannot be kept, which is reported even without a
    // new change.
    ASSERT_TRUE(QFileInfo(Dir.HIS()).dir().removeRecursively());
    EXPECT_THROW(Manager.WriteHISAndSIS(Dir), ESelectionFiles);
}

TEST_F(Selection, FailedWriteIsReportedAndTheOtherFileIsStillSaved)
{
    EXPECT_THAT(Manager.ReadHISAndSIS(Dir).Problems, IsEmpty());
    QDir().mkpath(Dir.HIS()); // a folder is in the way
    Manager.SetNodeSelectionMode(nsmPreCalc);
    Manager.AddNode(5);
    Manager.AddStressPoint(2);
    EXPECT_THAT(
        [&] { Manager.WriteHISAndSIS(Dir); },
        testing::ThrowsMessage<ESelectionFiles>(testing::StartsWith("Unable to save the HIS and SIS files")));
    // The selection survives the failure, so saving can be tried again.
    EXPECT_EQ(PreCalcPoints(), "N5 S2");
    EXPECT_TRUE(ProjectFs::Exists(Dir.SIS()));
}
