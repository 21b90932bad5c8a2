/*
 * Checks that a place stored with one model is found again in another whose mesh, numbering, soil
 * layers or calculation steps differ. A TModelPlaces of the old model describes a node, stress
 * point, structure or piece of soil by position and surroundings; the description mostly passes
 * through XML, and a TModelPlaces of the new model searches for it. A failed search gives -1, null
 * or nothing, and LostCount tells whether something could not be found. The tests at the end do
 * the same for steps, which are known by their phase and their position in it, and for structures
 * by number.
 */
#include "model/ModelPlaces.h"

#include "core/text/FormatText.h"
#include "core/text/Xml.h"
#include "model/DataModel.h"
#include "model/PlatesWithoutSoil.h"
#include "model/phases/PhaseData.h"
#include "model/phases/PlaceOfStep.h"
#include "samples/GeneratedMeshes.h"

#include <gtest/gtest.h>

#include <set>

namespace {

constexpr double Width = 12, Height = 6, Depth = 4;

struct TMeshKind
{
    const char* Name;
    TMesh (*Generate)(const TBox& Box, int Nx, int Ny, int Nz, const TGeneratedMeshOptions& Options);
};
// Generators with different parameters get one signature here, so that a test can loop over them;
// those for triangles ignore Nz.
const TMeshKind Kinds[] = {
    {"triangles of 6 nodes", [](auto& Box, int Nx, int Ny, int,
                                auto& Options) { return GenerateTriangles(6, Box, Nx, Ny, Options); }},
    {"triangles of 15 nodes", [](auto& Box, int Nx, int Ny, int,
                                 auto& Options) { return GenerateTriangles(15, Box, Nx, Ny, Options); }},
    {"tetrahedra", [](auto& Box, int Nx, int Ny, int Nz,
                      auto& Options) { return GenerateTetrahedra(10, Box, Nx, Ny, Nz, Options); }},
    {"wedges", [](auto& Box, int Nx, int Ny, int Nz, auto& Options) {
         return GenerateWedges(Box, Nx, Ny, Nz, Options);
     }}};

// The left half is one cluster, the right half another.
void Fill(TDataModel& Model, const TMeshKind& Kind, int Cells)
{
    TBox Box;
    Box.Min = {0, 0, 0};
    // The name of the kind decides the depth: triangles need a flat box.
    Box.Max = {Width, Height, QString(Kind.Name).startsWith("triangles") ? 0 : Depth};
    Model.Mesh =
        Kind.Generate(Box, 2 * Cells, Cells, Cells,
                      {.Cluster = [Cells](int I, int, int) { return I < Cells ? 0 : 1; }, .Displace = {}});
}

double DistanceToNearestNode(const TMesh& Mesh, const TSvkPoint& Point)
{
    // Tries every node, so that the search under test can be measured against a plain one.
    double Nearest = INFINITY;
    for (const TSvkPoint& Coord : Mesh.Coords())
        Nearest = std::min(Nearest, TSvkPoint::Distance(Coord, Point));
    return Nearest;
}

TPlaceInModel ThroughXml(const TPlaceInModel& Place)
{
    QByteArray Xml;
    QXmlStreamWriter Writer(&Xml);
    // SaveToXML writes into an element that is already open, so one is put around it.
    Writer.writeStartElement("Thing");
    Place.SaveToXML(Writer);
    Writer.writeEndElement();
    return TPlaceInModel::FromXML(TXmlNode::Parse(Xml));
}

} // namespace

TEST(ModelPlaces, NodesAndSoilAreFoundAgainInAnotherMesh)
{
    for (const TMeshKind& Kind : Kinds)
        for (const auto& [Before, After] : {std::pair(2, 5), std::pair(5, 2), std::pair(3, 3)}) {
            SCOPED_TRACE(FormatText(u"%s, %d to %d", Kind.Name, Before, After).toStdString());
            TDataModel Old, New;
            Fill(Old, Kind, Before);
            Fill(New, Kind, After);
            const TModelPlaces Stored(Old), Places(New);
            // Meshes of two models count as the same one when they were generated alike, as with 3
            // and 3.
            EXPECT_EQ(Places.IsOfOtherMesh(Stored.OfNode(0)), Before != After);

            for (int Node = 0; Node < Old.Mesh.NodeCount(); Node += 7) {
                const TPlaceInModel Place = ThroughXml(Stored.OfNode(Node));
                const int Found = Places.FindNode(Place);
                ASSERT_GE(Found, 0);
                // The node found may lie away from the stored point, but no other may be nearer by
                // more than 1e-4.
                EXPECT_NEAR(TSvkPoint::Distance(New.Mesh.Coords()[Found], Place.At),
                            DistanceToNearestNode(New.Mesh, Place.At), 1e-4);
            }
            for (int Point = 0; Point < Old.Mesh.StressPointCount(); Point += 11) {
                const TPlaceInModel Place = ThroughXml(Stored.OfStressPoint(Point));
                const int Found = Places.FindStressPoint(Place);
                ASSERT_GE(Found, 0);
                // In an equal mesh the very same stress point must come back. In another one it
                // must be in the same half of the block and less than two columns away: for After
                // = 5 that is 12 / 5 = 2.4.
                if (Before == After) {
                    EXPECT_EQ(Found, Point);
                }
                const TStressPoint Now = New.Mesh.StressPoint(Found);
                EXPECT_EQ(New.Mesh.ClusterOf(Now.ElementIndex()),
                          Old.Mesh.ClusterOf(Old.Mesh.StressPoint(Point).ElementIndex()));
                EXPECT_LT(TSvkPoint::Distance(Now.Coord(), Place.At), Width / After);
            }
            EXPECT_EQ(Places.LostCount(), 0);
        }
}

TEST(ModelPlaces, WhatLiesBesideTheModelIsLost)
{
    TDataModel Model;
    Fill(Model, Kinds[0], 4);
    const TModelPlaces Places(Model);
    // The block ends at 12, so the place at 17 lies beside it. Each of the three failed searches
    // adds one to LostCount.
    const TPlaceInModel Outside{"other", {Width + 5, 0, 0}, {Width + 4, 0.5, 0}};
    EXPECT_EQ(Places.FindNode(Outside), -1);
    EXPECT_EQ(Places.FindStressPoint(Outside), -1);
    EXPECT_EQ(Places.FindStructure(fsPlate2D, Outside).Element, nullptr);
    EXPECT_EQ(Places.LostCount(), 3);
    // This XML names no mesh, and such a place is not taken for one of another mesh.
    EXPECT_FALSE(Places.IsOfOtherMesh(TPlaceInModel::FromXML(TXmlNode::Parse("<Thing at='1 2'/>"))));
}

// Of the soil beside a wall, the middle tells only the side.
TEST(ModelPlaces, ANodeThatBelongsToNoSoilIsFoundInAny)
{
    TDataModel Model;
    Fill(Model, Kinds[0], 4);
    // The node at 4.5, 3 is in the left half, whereas Middle lies at 7 in the right one. With
    // fsNone the soil at Middle does not limit the search, so the node at the very point is found.
    const TSvkPoint At{Width / 2 - 1.5, 3, 0};
    const int Found =
        TModelPlaces(Model).FindNode({.At = At, .Middle = {Width / 2 + 1, 3, 0}, .Kind = fsNone});
    ASSERT_GE(Found, 0);
    EXPECT_EQ(Model.Mesh.Coords()[Found], At);
}

// A wall on a slab, and other numbers of both.
TEST(ModelPlaces, AStructureIsTheSameInAnyMeshWhateverMeetsItThere)
{
    const auto Fill = [](TDataModel& Model, int WallElements, int SlabElements, int WallNumber) {
        constexpr double Length = 8;
        std::vector<TSvkPoint> Nodes{{0, 0, 0}};
        std::vector<TStructure> Plates;
        const auto Add = [&](int Elements, const TSvkPoint& Direction, int ChainNo) {
            // Last carries the end node of an element over to the start of the next. It begins
            // with node 0 for both plates, which therefore meet there.
            for (int Element = 0, Last = 0; Element < Elements; ++Element) {
                TStructure Plate(scPlate2D, Element, 3);
                Plate.ChainNo = ChainNo;
                Plate.Nodes[0] = Last;
                for (const int Local : {1, 2}) {
                    // Local 1 is the middle and 2 the end of an element: for the second of two
                    // elements they lie at 8 * 1.5 / 2 = 6 and at 8.
                    Nodes.push_back(Length * (Element + Local / 2.) / Elements * Direction);
                    Plate.Nodes[Local] = Last = int(Nodes.size()) - 1;
                }
                Plates.push_back(Plate);
            }
        };
        Add(WallElements, {0, 1, 0}, WallNumber);
        // The two plates are numbered 1 and 2, so the slab gets whichever number the wall does not
        // have.
        Add(SlabElements, {1, 0, 0}, 3 - WallNumber);
        BuildPlates(Model, Nodes, std::move(Plates));
    };
    TDataModel Stored;
    Fill(Stored, 8, 8, 1);
    const TModelPlaces Former(Stored);
    const int Wall = Stored.Structures.Items(fsPlate2D)[0].GlobalID;
    // Foot lies on both plates, so its position does not tell them apart, nor does the nearest
    // middle: that of a single wall element is 4 away, that of the first of 32 slab elements
    // 0.125.
    const TPlaceInModel Foot = Former.OfStructure(Wall, {0, 0, 0}), Middle = Former.OfStructure(Wall);
    for (const int WallElements : {1, 2, 8, 32})
        for (const int SlabElements : {1, 8, 32}) {
            SCOPED_TRACE(std::to_string(WallElements) + ", " + std::to_string(SlabElements));
            TDataModel Model;
            Fill(Model, WallElements, SlabElements, 2);
            const TModelPlaces Places(Model);
            for (const TPlaceInModel& Place : {Foot, Middle}) {
                const TStructure* Found = Places.FindStructure(fsPlate2D, Place).Element;
                ASSERT_TRUE(Found);
                // The wall was number 1 when it was stored and is 2 here, so a search by number
                // would return the slab.
                EXPECT_EQ(Found->ChainNo, 2);
            }
        }
}

// Nodes 0 and 1 lie at the same point, on both sides of an interface.
TEST(ModelPlaces, TheSidesOfAnInterfaceStayApart)
{
    const auto Fill = [](TDataModel& Model, bool IsLeftFirst, double LeftWidth, double RightWidth) {
        Model.Mesh.SetElementType(3, false);
        Model.Mesh.SetNodes(
            {{0, 0, 0}, {0, 0, 0}, {0, 1, 0}, {0, 1, 0}, {-LeftWidth, 0, 0}, {RightWidth, 0, 0}});
        const int Left = IsLeftFirst ? 0 : 1, Right = 1 - Left;
        // Left and Right are the lower nodes of the two sides, and the upper ones come two later.
        // With the left first, the triangles are 1, 3, 5 and 2, 6, 4; otherwise 2, 4, 5 and 1, 6,
        // 3.
        Model.Mesh.SetElements(std::array{Left + 1, Left + 3, 5, Right + 1, 6, Right + 3}, {0, 0});
        Model.Mesh.Finish();
        // Both elements are of the same soil, so its name cannot tell the sides apart.
        Model.Names[{fsSoil, 0}] = "Soil";
    };
    TDataModel Old, New;
    Fill(Old, true, 1, 1);
    // The right element was stored with its middle at x = 1/3. Here the middle on the left is at
    // -0.1 / 3 and that on the right at 9 / 3 = 3, so distance would choose the wrong side.
    Fill(New, false, 0.1, 9); // the middle of the other side's element is nearer
    EXPECT_EQ(TModelPlaces(New).FindNode(TModelPlaces(Old).OfNode(0)), 1);
    EXPECT_EQ(TModelPlaces(New).FindNode(TModelPlaces(Old).OfNode(1)), 0);
}

// Soils as a borehole shows them, a letter for each metre from the ground level down. P is excavated in a
// later phase.
TEST(ModelPlaces, APointStaysWhereItWasInItsSoilOrTheUserIsToldWhateverPhaseIsShown)
{
    const auto Fill = [](TDataModel& Model, bool Is3D, const std::string& Soils, double Ground,
                         int CellsPerMetre) {
        const int Count = int(Soils.size()) * CellsPerMetre;
        const double Depth = double(Soils.size());
        // The rows are generated from the ground downwards, CellsPerMetre of them for each letter:
        // with 2, rows 4 and 5 get the third one. Displace then turns depth into level, Ground
        // minus depth. X is mirrored as well, because mirroring one axis alone would reverse the
        // orientation of the elements.
        const TGeneratedMeshOptions Options{
            .Cluster = [&](int, int J, int K) { return Soils[(Is3D ? K : J) / CellsPerMetre] - 'A'; },
            .Displace =
                [&](const TSvkPoint& P) {
                    return Is3D ? TSvkPoint{-P.X, P.Y, Ground - P.Z} : TSvkPoint{-P.X, Ground - P.Y, 0};
                }};
        Model.Mesh = Is3D ? GenerateTetrahedra(10, {{0, 0, 0}, {2, 2, Depth}}, 2, 2, Count, Options)
                          : GenerateTriangles(6, {{0, 0, 0}, {2, Depth, 0}}, 2, Count, Options);
        // Levels run along Y in 2D and along Z in 3D, as LevelOf reads them below.
        Model.GenInfo.IsYUP = !Is3D;
        for (const char Name : Soils)
            Model.Names[{fsSoil, Name - 'A'}] = Name;
    };
    const auto Excavate = [](TDataModel& Model, bool IsExcavated) {
        for (const int Element : Model.Mesh.ElementsOfCluster('P' - 'A'))
            Model.Mesh.SetActive(Element, !IsExcavated);
    };
    const struct
    {
        const char *Edit, *Before, *After;
        double Ground, Level;
        // An empty value means lost. Where C sinks by a metre at full thickness, the line sinks
        // too, from -5.25 to -6.25, but the node at -5 stays, since C still reaches there. Under
        // the new layer N the node at -3.5 would be in the wrong soil and is lost, while the line
        // goes from -3.75 to -4.75.
        std::optional<double> Now, LineNow; // the middle of a centre line lies a little below the point
    } Cases[] = {
        {"only another mesh", "PPCCCCSSSS", "PPCCCCSSSS", 0, -2, -2, -2.25},
        {"the whole model raised", "PPCCCCSSSS", "PPCCCCSSSS", 50, -2, 48, 47.75},
        {"excavated deeper", "PPCCCCSSSS", "PPPCCCSSSS", 0, -2, {}, {}},
        {"a thicker layer above", "PPPCCCSSSS", "PPPPCCCSSS", 0, -5, -5, -6.25},
        {"a new layer above", "PPPCCCSSSS", "PPPNCCCSSS", 0, -3.5, {}, -4.75},
    };
    for (const bool Is3D : {false, true})
        for (const auto& [Edit, Before, After, Ground, Level, Now, LineNow] : Cases) {
            SCOPED_TRACE(std::string(Edit) + (Is3D ? ", 3D" : ", 2D"));
            TDataModel Old, New;
            Fill(Old, Is3D, Before, 0, 1);
            Fill(New, Is3D, After, Ground, 2);
            const TSvkPoint At = Is3D ? TSvkPoint{-1, 1, Level} : TSvkPoint{-1, Level, 0};
            // Relies on a node exactly at this point. Old has one cell per metre, so whole levels
            // are corners and -3.5 is the middle of an edge.
            const int Node = int(std::ranges::find(Old.Mesh.Coords(), At) - Old.Mesh.Coords().begin());
            const auto LevelOf = [&](const TSvkPoint& P) { return Is3D ? P.Z : P.Y; };
            // The search uses a TModelPlaces of its own, so a lost line does not show in the
            // LostCount checked below.
            const auto Line = TModelPlaces(New).FindInSoil(ThroughXml(
                TModelPlaces(Old).OfSoilAt(At - (Is3D ? TSvkPoint{0, 0, 0.25} : TSvkPoint{0, 0.25, 0}))));
            EXPECT_EQ(Line ? std::optional(LevelOf(*Line)) : std::nullopt, LineNow);
            const auto Stored = [&](bool IsExcavated) {
                Excavate(Old, IsExcavated);
                return ThroughXml(TModelPlaces(Old).OfNode(Node));
            };
            // What is saved must not depend on the phase shown, whether P is still there or
            // already excavated.
            EXPECT_EQ(Stored(false).Middle, Stored(true).Middle) << "Two files have the same label twice.";
            for (const bool IsExcavated : {false, true}) {
                Excavate(New, IsExcavated);
                const TModelPlaces Places(New);
                // Stored(false) also puts the soil of Old back, so just the state of New varies in
                // this loop.
                const int Found = Places.FindNode(Stored(false));
                std::optional<double> LevelNow;
                if (Found >= 0)
                    LevelNow = LevelOf(New.Mesh.Coords()[Found]);
                EXPECT_EQ(LevelNow, Now);
                // The loss is reported exactly when no node was found.
                EXPECT_EQ(Places.LostCount() > 0, !Now);
            }
        }
}

// Of the elements that meet there, the lowest lies above the slope.
TEST(ModelPlaces, ANodeOnASlopeBelongsToTheSoilBeneathIt)
{
    TDataModel Model;
    const auto Displace = [](const TSvkPoint& P) {
        const TSvkPoint OnSlope{P.X, -P.X, 0};
        // The line Y = 0 becomes the slope from -1, 1 down to 1, -1. The row above it is pushed
        // far to the right, 0, 1 going to 2, -0.5, so its elements reach low beside the slope. The
        // row beneath stays thin: 0, -1 goes to 0, -0.3.
        return OnSlope + P.Y * (P.Y > 0 ? TSvkPoint{2, P.X - 0.5, 0} : TSvkPoint{0, 0.3, 0});
    };
    Model.Mesh = GenerateTriangles(6, {{-1, -1, 0}, {1, 1, 0}}, 2, 2, {.Cluster = {}, .Displace = Displace});
    const int Node = int(std::ranges::find(Model.Mesh.Coords(), TSvkPoint()) - Model.Mesh.Coords().begin());
    const TPlaceInModel Place = TModelPlaces(Model).OfNode(Node);
    // On the slope X + Y is 0, so a negative sum means that the chosen element lies beneath it.
    EXPECT_LT(Place.Middle.X + Place.Middle.Y, 0);
}

// Soils side by side, each a run of letters. A view hides H, or a table lists only that, and every other
// element of P.
TEST(ModelPlaces, SoilStaysHiddenOrListedOrTheUserIsTold)
{
    // Clusters are numbered in the order in which the letters first appear, so a soil can change
    // its number: B is 2 in AAAHHHHBB but 3 in AAAHHNNBB. The returned names lead from a number
    // back to its letter.
    const auto Fill = [](TDataModel& Model, const std::string& Soils) {
        std::string Names;
        for (const char Name : Soils)
            if (Names.find(Name) == Names.npos)
                Names += Name;
        const int Count = int(Soils.size());
        Model.Mesh = GenerateTriangles(
            6, {{0, 0, 0}, {double(Count), 4, 0}}, Count, 1,
            {.Cluster = [&](int I, int, int) { return int(Names.find(Soils[I])); }, .Displace = {}});
        for (int Cluster = 0; Cluster < std::ssize(Names); ++Cluster)
            Model.Names[{fsSoil, Cluster}] = Names[Cluster];
        return Names;
    };
    const struct
    {
        const char *Edit, *Before, *After, *Hidden, *Listed;
        // Unless given, a list reports a loss in the same cases as a view. The two differ where H
        // is removed from among B: a view has nothing left to hide, but a list has lost the soil
        // it named.
        bool IsTold, IsToldOfList = IsTold;
    } Cases[] = {
        {"divided", "AAAHHHHBB", "AAAHHNNBB", "HN", "HN", false},
        {"divided, and another removed", "AAAHHHHBB", "AAAHHNNAA", "HN", "HN", false},
        {"made smaller beside others", "AAAHHHHBB", "AAAAHHBBB", "H", "H", false},
        {"joined twice", "AHHHHHHBB", "HHHHHHHHH", "", "H", true},
        {"hidden in part, and joined", "AAAAPBBBB", "AAAAABBBB", "", "A", true},
        {"something within removed", "AHHHBHHAA", "AHHHHHHAA", "H", "H", false},
        {"removed, and another drawn", "AAAHBBBBB", "AAAAAABNB", "", "A", true},
        {"another drawn", "AAAHHHBBB", "AAAHHHBNB", "H", "H", false},
        {"replaced with others", "AAAHCDEBB", "AAANNNNBB", "", "", true},
        {"removed", "AABBHBBAA", "AABBBBBAA", "", "", false, true},
    };
    for (const auto& [Edit, Before, After, Hidden, Listed, IsTold, IsToldOfList] : Cases)
        for (const bool IsList : {false, true}) {
            SCOPED_TRACE(std::string(Edit) + (IsList ? ", in a list" : ""));
            TDataModel Old, New;
            const std::string Former = Fill(Old, Before), Present = Fill(New, After);
            QByteArray Xml;
            QXmlStreamWriter Writer(&Xml);
            Writer.writeStartElement("Soil");
            TModelPlaces(Old).SaveClustersToXML(Writer, [&](int Element) {
                const char Name = Former[Old.Mesh.ClusterOf(Element)];
                // Answers whether an element is shown: in a list that is H and the odd elements of
                // P, in a view it is all the others.
                return (Name == 'H' || (Name == 'P' && Element % 2 > 0)) == IsList;
            });
            Writer.writeEndElement();
            const TModelPlaces Places(New);
            const std::vector<std::uint8_t> IsChosen = Places.ElementsFromXML(TXmlNode::Parse(Xml), IsList);
            std::set<char> Found;
            // In a list the chosen elements count, in a view those not chosen, which are the
            // hidden ones. One such element is enough to add its soil, and the set sorts the
            // letters as the expected strings are sorted.
            for (int Element = 0; Element < New.Mesh.ElementCount(); ++Element)
                if (bool(IsChosen[Element]) == IsList)
                    Found.insert(Present[New.Mesh.ClusterOf(Element)]);
            EXPECT_EQ(std::string(Found.begin(), Found.end()), IsList ? Listed : Hidden);
            EXPECT_EQ(Places.LostCount() > 0, IsList ? IsToldOfList : IsTold);
        }
}

TEST(ModelPlaces, AStepIsItsPhaseAndItsPositionThere)
{
    const auto PhasesOf = [](std::initializer_list<std::pair<int, int>> Ranges) {
        TPhaseDataList Phases;
        for (const auto& [First, Last] : Ranges) {
            TPhaseData& Phase = Phases.Add(std::make_unique<TPhaseData>());
            // The ID is the position in the list, so the same phase can be recognised in a
            // calculation with other steps.
            Phase.Parameters.ID = Phases.Count() - 1;
            Phase.FirstStep = First;
            Phase.LastStep = Last;
        }
        return Phases;
    };
    const TPhaseDataList Old = PhasesOf({{0, 0}, {1, 4}, {5, 8}});
    const TPhaseDataList More = PhasesOf({{0, 0}, {1, 9}, {10, 15}}), Fewer = PhasesOf({{0, 0}, {1, 2}});
    // Steps of -1 stand for a phase that has not been calculated.
    const TPhaseDataList NotCalculated = PhasesOf({{0, 0}, {-1, -1}, {-1, -1}});
    const struct
    {
        // Step 2 is the second of its phase and remains so. Step 4 is the last of its phase and
        // becomes the last one again, 9 or 2. Step 6, the second of the third phase, becomes 11.
        // The result is -1 where the phase has too few steps or is not in the list.
        int Stored, InMore, InFewer;
    } Cases[] = {{0, 0, 0}, {2, 2, 2}, {3, 3, -1}, {4, 9, 2}, {6, 11, -1}, {8, 15, -1}};
    for (const auto& [Stored, InMore, InFewer] : Cases) {
        QByteArray Xml;
        QXmlStreamWriter Writer(&Xml);
        Writer.writeStartElement("Step");
        TPlaceOfStep(Old, Stored).SaveToXML(Writer);
        Writer.writeEndElement();
        const TXmlNode Element = TXmlNode::Parse(Xml);
        // 99 is the number to fall back on; it has no effect while the XML holds the phase and the
        // position.
        EXPECT_EQ(TPlaceOfStep::FromXML(Element, 99, Old).Find(Old), Stored);
        EXPECT_EQ(TPlaceOfStep::FromXML(Element, 99, More).Find(More), InMore) << Stored;
        EXPECT_EQ(TPlaceOfStep::FromXML(Element, 99, Fewer).Find(Fewer), InFewer) << Stored;
        for (const TPhaseDataList* Phases : {&More, &Fewer, &NotCalculated}) {
            const TDataModel Model;
            const TModelPlaces Places(Model, Phases);
            Places.CountIfLost(TPlaceOfStep::FromXML(Element, 99, *Phases));
            // A step missing from Fewer is lost, but a place in a phase that is still to be
            // calculated is not counted.
            EXPECT_EQ(Places.LostCount() > 0, Phases == &Fewer && InFewer < 0) << Stored;
        }
    }
    // Older files have only the number, which is that of a step in the calculation at hand.
    const TPlaceOfStep FromNumber = TPlaceOfStep::FromXML(TXmlNode::Parse("<Step/>"), 7, Old);
    // Step 7 is the third of 5 to 8, and the third of 10 to 15 is 12.
    EXPECT_EQ(FromNumber.Find(Old), 7);
    EXPECT_EQ(FromNumber.Find(More), 12);
    // A step that belongs to no phase keeps its number.
    EXPECT_EQ(TPlaceOfStep(Old, 99).Find(Old), 99);
}

TEST(ModelPlaces, APreviewIsThatOfItsPhase)
{
    TPhaseDataList Phases;
    for (const int ID : {0, 1})
        Phases.Add(std::make_unique<TPhaseData>()).Parameters.ID = ID;
    Phases[1].FirstStep = Phases[1].LastStep = -1; // not calculated
    // Step -1 together with a phase stands for the preview of that phase.
    const TPlaceOfStep Preview(Phases, TStep{-1, 1});
    EXPECT_TRUE(Preview.IsAt({-1, 1}, Phases));
    EXPECT_FALSE(Preview.IsAt({-1, 0}, Phases));
    // Step 0 is a calculated step and must not pass for the preview of the same phase.
    EXPECT_FALSE(TPlaceOfStep(Phases, TStep{0, 0}).IsAt({-1, 0}, Phases));
}

// The number is all that other programs know of an element.
TEST(DataModel, FindsEachElementByItsNumberInWhateverOrderAStepListsThem)
{
    TDataModel Model;
    Model.Mesh = GenerateTriangles(6, {{0, 0, 0}, {2, 2, 0}}, 2, 2);
    const auto AddWell = [&](int Node) {
        TStructure Well(scWell, 1, 1);
        Well.Nodes[0] = Node;
        Model.Structures.Add(Well, Model.Mesh);
    };
    AddWell(0);
    // Takes the count of IDs while the list still holds the structures that came with the mesh,
    // before those of a step replace them.
    Model.MeshStructureCount = Model.Structures.IDCount();
    Model.Structures.Clear(fsWell);
    // The well on node 0 was the first in the mesh and comes second here, so its place in the list
    // says nothing about its number.
    for (const int Node : {1, 0, 2})
        AddWell(Node);
    // FindStructure has to undo NumberOf. Addresses are compared, so an equal well elsewhere in
    // the list would not do.
    for (const TStructure& Well : Model.Structures.Items(fsWell))
        EXPECT_EQ(Model.FindStructure(Model.NumberOf(Well)), &Well) << Well.Nodes[0];
}
