/*
 * Checks what is drawn over the mesh in 2D views: loads, boundaries, cluster borders, picked and
 * selected structures, plastic points and annotations. Most tests build a sample, change the model
 * through View.Editable or the visibility, then call Show or Rebuild and read the records of one
 * layer, often sorted out by colour. Records show the state at the last Show or Rebuild, so each
 * change needs one of these before it can be checked. Expected places come from the mesh
 * coordinates and from the exact displacements of the sample.
 */
#include "entities/selection/SelectionManager.h"
#include "tests/builders/ProbeBuilder.h"
#include "tests/builders/model2d/View2D.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Compares coordinates exactly and with the undeformed mesh, so it suits plots that do not move
// the nodes. Only the first NodeCount entries of Nodes are in use.
bool HasNodeAt(const TView2D& View, TStructureType Type, const TSvkPoint& Position)
{
    return std::ranges::any_of(View.Model().Structures.Items(Type), [&](const TStructure& Structure) {
        return std::ranges::any_of(std::span(Structure.Nodes).first(Structure.NodeCount),
                                   [&](int Node) { return View.Mesh.Coords()[Node] == Position; });
    });
}

TEST(Overlays2D, ArrowsOfStructuresFitThePictureAlsoWhenTheirSoilIsHidden)
{
    TView2D View(skFooting);
    // Hides all soil first and then shows the sand again; the other way round nothing would remain
    // visible.
    View.Visibility.Visibilities.SetStateByClass(TEntityClass::SoilElemEntityAdapter, false);
    View.Visibility.Visibilities.SetStates(
        TLeafRange::Of(TEntityKind::SoilElem, View.Mesh.ElementsOfCluster(scSand)), true);
    View.Show(riTotalDisplacements, ptNodeArrows);
    double Longest = 0;
    for (const TPlotRecArrows& Arrows : View.Records<TPlotRecArrows>(layerGeo))
        for (int Index = 0; Index < Arrows.Count(); ++Index)
            Longest = std::max(
                Longest, TSvkPoint::Distance(Arrows.Arrow(Index).StartPoint, Arrows.Arrow(Index).EndPoint));
    // The longest arrow has to be between 1 % and 6 % of the model diagonal. Scaling by the
    // visible soil alone could make the arrows of structures outside it far too long.
    EXPECT_GT(Longest, 0.01 * View.Mesh.Bounds().Diagonal());
    EXPECT_LT(Longest, 0.06 * View.Mesh.Bounds().Diagonal());
}

TEST(Overlays2D, LoadsPointAtTheirNodesAndPrescribedDisplacementsAwayFromThem)
{
    TView2D View(skTunnel);
    View.Show(ctUy);
    // Loads and prescribed displacements share a layer and a record type, so the colour tells them
    // apart.
    const auto Loads = View.RecordsOfColor<TPlotRecArrow>(layerStructures, clLineLoad);
    ASSERT_THAT(Loads, testing::Not(IsEmpty()));
    for (const TPlotRecArrow& Arrow : Loads) {
        EXPECT_TRUE(HasNodeAt(View, fsLineLoad, Arrow.EndPoint));
        EXPECT_GT(Arrow.StartPoint.Y, Arrow.EndPoint.Y) << "the traffic presses down";
    }
    const auto Displacements = View.RecordsOfColor<TPlotRecArrow>(layerStructures, clPrescribedDisplacements);
    ASSERT_THAT(Displacements, testing::Not(IsEmpty()));
    // The value at the first node of the first item stands for all arrows below, which relies on a
    // sample with the same direction everywhere.
    const TSvkPoint Given =
        View.Model().Structures.PrescribedDisplacement(View.Model().Structures.Items(fsPrediscDispl)[0], 0);
    for (const TPlotRecArrow& Arrow : Displacements) {
        EXPECT_TRUE(HasNodeAt(View, fsPrediscDispl, Arrow.StartPoint));
        // The length is fixed at 3 % of the model diagonal; only the direction comes from the
        // prescribed value.
        EXPECT_TRUE(IsNear(Arrow.EndPoint - Arrow.StartPoint,
                           0.03 * View.Mesh.Bounds().Diagonal() * Given.Normalized()));
    }

    // Metres and millimetres differ by a factor of 1000, so a length taken from displayed values
    // would move the start point clearly. Loads still holds the arrows from before the change.
    View.Editable.GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
    View.Rebuild();
    EXPECT_TRUE(IsNear(View.RecordsOfColor<TPlotRecArrow>(layerStructures, clLineLoad).at(0).StartPoint,
                       Loads[0].StartPoint))
        << "display units changed the length of a load";
}

TEST(Overlays2D, LoadSystemsAreNamedAtPointLoadsAndTheEndsOfLineLoads)
{
    // Each call builds its own view, so no state passes from one sample to the other.
    const auto Letters = [](TSampleKind Kind) {
        TView2D View(Kind);
        View.Show(ctUy);
        QStringList Texts;
        for (const TPlotRecText& Text : View.Records<TPlotRecText>(layerStructures))
            Texts << Text.Text;
        return Texts;
    };
    // The trailing blanks are part of the drawn text and count in the comparison.
    EXPECT_THAT(Letters(skTunnel), ElementsAre("A  ", "A  "));
    EXPECT_THAT(Letters(skFooting), IsEmpty()) << "this kind of project has no load systems";
}

TEST(Overlays2D, AMomentGetsARotationArrowAndAnUnloadedWaterSideNothing)
{
    TView2D Tank(skTank);
    Tank.Show(ctUy);
    ASSERT_EQ(Tank.Records<TPlotRecRotationArrow>(layerStructures).size(), 1u);
    // The arrow carries the moment with the opposite sign.
    EXPECT_EQ(Tank.Records<TPlotRecRotationArrow>(layerStructures)[0].Value,
              -std::ranges::max(Tank.Model().Structures.Kind(fsPointLoad).Forces.Field(ffM11)));

    TView2D Canal(skSlope);
    // Moves on phase by phase until there is a water load. A phase that cannot be set ends the
    // test, and with it the loop.
    for (int Phase = 1; Canal.Model().MaximumLoads.Water <= 0; ++Phase)
        ASSERT_EQ(Canal.Project.SetPhase(Phase), ceNone);
    // The phase has changed since the view was built, so the display is given the load maxima of
    // the new phase before drawing.
    Canal.Display.UpdateLoads(Canal.Model().MaximumLoads);
    Canal.Show(ctUy);
    const auto Arrows = Canal.RecordsOfColor<TPlotRecArrow>(layerStructures, clWaterLoad);
    ASSERT_THAT(Arrows, testing::Not(IsEmpty()));
    // Outside the soil no element is found, and the empty result converts to false.
    for (const TPlotRecArrow& Arrow : Arrows)
        EXPECT_FALSE(Canal.Model().FindSoilElementAt(Arrow.StartPoint)) << "water presses from outside";

    // The load items stay in the model with as many force records as before; only the forces are
    // reset. Neither arrows nor a line along the side may be left then.
    Canal.Editable.Structures.Kind(fsWDistLoad)
        .Forces.Reset(Canal.Model().Structures.Kind(fsWDistLoad).Forces.RecordCount());
    Canal.Rebuild();
    EXPECT_THAT(Canal.RecordsOfColor<TPlotRecArrow>(layerStructures, clWaterLoad), IsEmpty());
    EXPECT_THAT(Canal.RecordsOfColor<TPlotRecLine>(layerMain, clWaterLoad), IsEmpty());
}

TEST(Overlays2D, ViscousBoundariesCoverBothSidesOfTheModel)
{
    TView2D View(skTunnel);
    View.Flags.Include(gfFixities);
    View.Show(ctUy);
    // Adds up the pipes, so the result does not depend on how many of them make up a side. Two
    // sides of full depth are expected.
    double Length = 0;
    for (const TPlotRecPipe& Pipe : View.RecordsOfColor<TPlotRecPipe>(layerMain, clViscousBoundary))
        Length += TSvkPoint::Distance(Pipe.StartPoint, Pipe.EndPoint);
    EXPECT_NEAR(Length, 2 * TSampleModel::Depth, 1e-6);
}

TEST(Overlays2D, ListsWithUnknownNodesOrAnIncompleteTailAreDrawnAsFarAsTheyGo)
{
    TView2D View(skSlope); // three nodes per side
    TDataModel& Model = View.Editable;
    const int Unknown = View.Mesh.NodeCount() + 1;
    // Node numbers count from one, so zero, negative numbers and Unknown refer to no node. With
    // three nodes per side the list splits into 1 2 3, 4 Unknown 5, -7 0 6 and the incomplete 7 8.
    Model.BoundaryConditions.HeadNodes = {1, 2, 3, 4, Unknown, 5, -7, 0, 6, 7, 8};
    // The first list holds nodes fixed in X, the second those fixed in Y. Just node 1 and node 2
    // are valid, which gives one symbol each.
    Model.Fixities = {{1, Unknown}, {0, 2}, {}, {-3}};
    Model.InputNodes = {0, Unknown, 9};
    // The points are taken in pairs, so the third has no partner and a single pipe is drawn.
    Model.PhreaticLine = {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}};
    // Replaces the whole set of flags, so that no other overlay adds symbols to those counted
    // below.
    View.Flags = {gfHeadBoundary, gfFixities, gfInputNodes, gfInputNodeNumbers, gfPhreaticSurface};
    View.Show(ctUy);

    EXPECT_EQ(View.RecordsOfColor<TPlotRecPipe>(layerGeo, clBoundaryHead).size(), 3u);
    EXPECT_EQ(View.RecordsOfColor<TPlotRecPipe>(layerGeo, clPhreaticLevelContour).size(), 1u);
    const auto& Symbols = View.Records<TPlotRecSymbol>(layerAboveStructures);
    ASSERT_EQ(Symbols.size(), 3u);
    // The 2 is the position in InputNodes, counted from zero. The two entries before it name no
    // node and get no symbol, but they still count.
    EXPECT_EQ(Symbols[0].Script, "2 (Node 9)");
    EXPECT_EQ(Symbols[1].SymbolType, symXFixation);
    EXPECT_EQ(Symbols[2].SymbolType, symYFixation);
}

TEST(Overlays2D, ClusterBordersSkipJumpsAndAreDashedDownwardsWithoutSoil)
{
    TView2D View(skSlope);
    // Clears the borders of all clusters, so that only the two lists set below can produce lines.
    for (TCluster& Cluster : View.Editable.Clusters)
        Cluster.Connectivity.clear();
    // A jump is written by giving both of its ends twice: after 1-2 the list leaves node 2 and
    // goes on at node 5 with 5-4. The step 2-5 is not drawn, nor is one to the closing 0, which
    // names no node.
    View.Editable.Clusters[0].Connectivity = {1, 2, 2, 5, 5, 4, 0};
    View.Editable.Clusters[0].HasSoil = true;
    View.Editable.Clusters[1].Connectivity = {1, 3, 2};
    View.Editable.Clusters[1].HasSoil = false;
    View.Show(ctUy);

    // Finds the node number of a line end by its exact coordinates. A point that is no node would
    // give NodeCount() + 1 and so fail the comparison.
    const auto NumberAt = [&](const TSvkPoint& Point) {
        return int(std::ranges::find(View.Mesh.Coords(), Point) - View.Mesh.Coords().begin()) + 1;
    };
    using TBorder = std::tuple<int, int, Qt::PenStyle>;
    std::vector<TBorder> Borders;
    for (const TPlotRecLine& Line : View.Records<TPlotRecLine>(layerGeo))
        if (Line.ElemSide.Side == esClusterBorder)
            Borders.emplace_back(NumberAt(Line.StartPoint), NumberAt(Line.EndPoint), Line.LineStyle);
    // The cluster without soil comes first although it is second in the model. Its side 1-3 is
    // turned round to 3-1, whereas solid lines keep the order of the list.
    EXPECT_THAT(Borders, ElementsAre(TBorder{3, 1, Qt::DashLine}, TBorder{3, 2, Qt::DashLine},
                                     TBorder{1, 2, Qt::SolidLine}, TBorder{5, 4, Qt::SolidLine}));
}

TEST(Overlays2D, AStructureCanBePickedMarkedAndHidden)
{
    TView2D View(skFooting);
    View.Show(riDeformedMesh);
    // The image is not used, but the renderer has to draw the scene before pixels can be related
    // to records below.
    View.Picture();
    const TStructure& Anchor = View.Model().Structures.Items(fsNodeToNodeAnchor)[0];
    // Reads the layer anew at each call, so it can be used again after a rebuild.
    const auto PipesOfAnchor = [&] {
        std::vector<TPlotRecPipe> Pipes;
        std::ranges::copy_if(View.Records<TPlotRecPipe>(layerStructures), std::back_inserter(Pipes),
                             [&](const TPlotRecPipe& Pipe) { return Pipe.ElemSide.Elem == Anchor.GlobalID; });
        return Pipes;
    };
    // Has to be a copy: the vector it comes from is a temporary, and the pipe is still needed
    // after the next Rebuild.
    const TPlotRecPipe Pipe = PipesOfAnchor().at(0);
    // Aims at the middle of the pipe. The result is dereferenced at once, so this point must lie
    // within the view.
    const QPoint Pixel = *View.Renderer.WorldToClient(TSvkPoint::Average(Pipe.StartPoint, Pipe.EndPoint));
    const T3DElemSide Picked = View.Renderer.PlotRecsAt(Pixel.x(), Pixel.y()).at(0).ElemSide;
    ASSERT_EQ(Picked, Pipe.ElemSide);

    View.Project.SelectionManager().HighLightAddElement(Picked);
    View.Rebuild();
    EXPECT_TRUE(IsNear(View.Records<TPlotRecPipe>(layerInteraction).at(0).EndPoint, Pipe.EndPoint));

    // The anchor is still highlighted in the selection manager. Hiding it must remove the mark as
    // well as the pipe.
    View.Visibility.Visibilities.SetState(Anchor, false);
    View.Rebuild();
    EXPECT_THAT(PipesOfAnchor(), IsEmpty());
    EXPECT_THAT(View.Records<TPlotRecPipe>(layerInteraction), IsEmpty());
}

TEST(Overlays2D, SelectedStructuresOfEveryKindAreMarked)
{
    TView2D Tunnel(skTunnel), Dewatering(skDewatering);
    const std::pair<TView2D*, TStructureType> Cases[] = {
        {&Tunnel, fsHingePoint}, {&Tunnel, fsPlate2D}, {&Dewatering, fsWell}, {&Dewatering, fsDrain}};
    for (const auto& [View, Type] : Cases) {
        View->Show(riDeformedMesh);
        const TStructure& Structure = View->Model().Structures.Items(Type).back(); // active in the last step
        // The views serve several cases, so the structure of the previous one is deselected first.
        // Otherwise its mark alone could satisfy the check.
        View->Project.SelectionManager().RemoveAllElements();
        View->Project.SelectionManager().AddElement(CreateDummyStructuralElementSide(Structure));
        View->Rebuild();
        EXPECT_GT(View->Scene.Layer(layerSelection).RecordCount(), 0) << Type;
    }
}

TEST(Overlays2D, PlasticPointsOfSoilAndInterfacesShowWhileStressPointsAreHidden)
{
    TView2D View(skFooting);
    TStructureKind& Interfaces = View.Editable.Structures.Kind(fsInterface);
    // Starts with one zero per stress point record of the interfaces and then makes a single point
    // plastic, the fifth of the second interface.
    Interfaces.StressPointPlasticity.assign(Interfaces.StressPointForces.RecordCount(), 0);
    Interfaces.StressPointPlasticity.at(Interfaces.Items[1].FirstStressPoint + 4) = 1;
    View.Show(PlasticPointsEntry());
    int InSoil = 0, InInterfaces = 0, Expected = 0;
    // Soil and interfaces share one numbering: IDs from 1 to StressPointCount() belong to the
    // soil, higher ones to interfaces.
    for (const auto& Points : View.Records<TPlotRecSymbolCollection>(layerAboveStructures))
        for (const TSymbolInstance& Point : Points.Instances())
            ++(Point.ID <= View.Mesh.StressPointCount() ? InSoil : InInterfaces);
    // Plastic points in inactive elements are left out, as the plot does not show them. Each
    // condition that holds adds 1.
    for (int Point = 0; Point < View.Mesh.StressPointCount(); ++Point)
        Expected +=
            View.Mesh.IsActive(View.Mesh.StressPoint(Point).ElementIndex()) && View.Mesh.Plasticity(Point);
    EXPECT_EQ(InSoil, Expected);
    EXPECT_GT(InSoil, 0);
    EXPECT_EQ(InInterfaces, 1);
}

// ---- Annotations ----

TEST(Annotations2D, ALabelFollowsItsNodeAndShowsOnlyInItsScope)
{
    TView2D View(skFooting);
    const TNode Node = View.Model().FindSoilElementAt({22, -2, 0}).Node(0);
    // Adds a label to the given node and returns the ElemSide by which its record can be
    // recognised.
    const auto Add = [&](const char* Caption, TAnnotationScope Scope, const TPlaceOfStep& ScopeID,
                         int NodeNumber) {
        auto Label = std::make_unique<TLabelAnnotation>();
        Label->Caption = Caption;
        Label->SetScopeAndID(Scope, ScopeID);
        Label->Position = TNodeAnnotationPoint{NodeNumber};
        return View.Annotations.Add(std::move(Label)).ElemSide();
    };
    const T3DElemSide First = Add("project", asProject, {}, Node.Number());
    Add("phase", asPhase, TPlaceOfStep::OfPhase(View.Project.Phase()), Node.Number());
    // Belongs to the current phase list but to the step before the current one, so it must not
    // show.
    Add("other step", asStep, {View.Project.PhaseList(), View.Project.Step() - 1}, Node.Number());
    Add("lost node", asProject, {}, View.Mesh.NodeCount() + 1);
    View.Show(riDeformedMesh);

    const auto& Texts = View.Records<TPlotRecText>(layerTopMost);
    // Of the four labels, the one of the other step and the one whose node number is beyond the
    // mesh are missing. The remaining two keep the order in which they were added.
    ASSERT_EQ(Texts.size(), 2u);
    EXPECT_EQ(Texts[1].Text, "phase");
    EXPECT_EQ(Texts[0].ElemSide, First);
    // The label sits at the node as drawn, so the displacement is multiplied by the scale of the
    // deformation.
    EXPECT_TRUE(IsNear(Texts[0].Position, Node.Coord() + View.Display.ScaleDeformation(
                                                             View.Exact().TotalDisplacement(Node.Coord()))));
}

TEST(Annotations2D, AMeasurementOnTheDeformedMeshStatesTheTrueDistanceAtAnyScale)
{
    TView2D View(skFooting);
    const TNode A = View.Model().FindSoilElementAt({13, -0.2, 0}).Node(0);
    const TNode B = View.Model().FindSoilElementAt({13, -7, 0}).Node(0);
    auto Line = std::make_unique<TMeasurementAnnotation>(),
         OnSoil = std::make_unique<TMeasurementAnnotation>();
    // The first line is tied to nodes, the second to fixed places with the flag that makes them
    // move with the soil. Both describe the same two points and must agree in every plot.
    Line->StartPoint = TNodeAnnotationPoint{A.Number()};
    Line->EndPoint = TNodeAnnotationPoint{B.Number()};
    OnSoil->StartPoint = TStaticAnnotationPoint{A.Coord(), true};
    OnSoil->EndPoint = TStaticAnnotationPoint{B.Coord(), true};
    View.Annotations.Add(std::move(Line));
    View.Annotations.Add(std::move(OnSoil));
    // Checks that both measurements have the same text and place, then returns the number before
    // the first blank, without the unit.
    const auto Stated = [&] {
        const auto& Texts = View.Records<TPlotRecText>(layerTopMost);
        EXPECT_EQ(Texts.at(0).Text, Texts.at(1).Text);
        EXPECT_TRUE(IsNear(Texts[0].Position, Texts[1].Position));
        return Texts[0].Text.section(' ', 0, 0).toDouble();
    };
    // Adds the displacement without the display scale, since the stated distance must be the true
    // one.
    const auto Moved = [&](const TNode& Node) {
        return Node.Coord() + View.Exact().TotalDisplacement(Node.Coord());
    };

    View.Show(ctUy);
    EXPECT_NEAR(Stated(), TSvkPoint::Distance(A.Coord(), B.Coord()), 0.001);
    View.Show(riDeformedMesh);
    // With a scale of 1 the drawn and the true distance would be equal, and the check below could
    // not tell them apart.
    ASSERT_GT(View.Display.GetScaleFactor(), 1);
    EXPECT_NEAR(Stated(), TSvkPoint::Distance(Moved(A), Moved(B)), 0.001);
}

TEST(Annotations2D, APointOnAStrutAcrossExcavatedSoilMovesWithTheStrut)
{
    TView2D View(skFooting);
    const TStructure& Anchor = View.Model().Structures.Items(fsNodeToNodeAnchor)[0];
    // Takes the position of a node as a function, so that the same average serves the undeformed
    // and the moved anchor.
    const auto Middle = [&](const auto& PositionOf) {
        return TSvkPoint::Average(PositionOf(Anchor.Nodes[0]), PositionOf(Anchor.Nodes[1]));
    };
    const TSvkPoint Undeformed = Middle([&](int Node) { return View.Mesh.Coords()[Node]; });
    // Without active soil the point cannot take its displacement from a soil element; only the
    // anchor is left to move it.
    View.Editable.Mesh.SetAllActive(false);
    auto Label = std::make_unique<TLabelAnnotation>();
    Label->Position = TStaticAnnotationPoint{Undeformed, true};
    View.Annotations.Add(std::move(Label));
    View.Show(riDeformedMesh);

    // The middle of a straight anchor moves by the mean of its end displacements, so averaging the
    // moved ends gives the expected place.
    const TSvkPoint Moved = Middle([&](int Node) {
        const TSvkPoint At = View.Mesh.Coords()[Node];
        return At + View.Display.ScaleDeformation(View.Exact().TotalDisplacement(At));
    });
    // Makes sure that the anchor really moves; a label that stayed where it was would otherwise
    // pass.
    ASSERT_GT(TSvkPoint::Distance(Moved, Undeformed), 0.01);
    ASSERT_EQ(View.Records<TPlotRecText>(layerTopMost).size(), 1u);
    EXPECT_TRUE(IsNear(View.Records<TPlotRecText>(layerTopMost)[0].Position, Moved));
}

TEST(Annotations2D, AMeasurementStatesItsLengthInDisplayUnitsBesideTheLine)
{
    // The lines start at the origin, so End alone sets the length: (0.3, -0.4) gives the root of
    // 0.09 + 0.16, which is 0.5 m or 500.0 mm. The side of the text depends on whether the line is
    // upright, level, falling or rising. A line without length has no direction and is treated
    // like an upright one.
    const struct
    {
        TSvkPoint End;
        const char* Text;
        Qt::Alignment Alignment;
    } Cases[] = {
        {{0, 0.25, 0}, "250.0 mm", Qt::AlignLeft | Qt::AlignVCenter},
        {{0.25, 0, 0}, "250.0 mm", Qt::AlignHCenter | Qt::AlignBottom},
        {{0.3, -0.4, 0}, "500.0 mm", Qt::AlignLeft | Qt::AlignBottom},
        {{0.3, 0.4, 0}, "500.0 mm", Qt::AlignLeft | Qt::AlignTop},
        {{0, 0, 0}, "0.000 mm", Qt::AlignLeft | Qt::AlignVCenter},
    };
    TView2D View(skSlope);
    View.Editable.GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
    for (const auto& Case : Cases) {
        auto Line = std::make_unique<TMeasurementAnnotation>();
        Line->StartPoint = TStaticAnnotationPoint{};
        Line->EndPoint = TStaticAnnotationPoint{Case.End};
        Line->StartCapStyle = csT;
        Line->EndCapStyle = csArrow;
        // Removes the line of the previous case, so that the first text is the one of this case.
        View.Annotations.Clear();
        View.Annotations.Add(std::move(Line));
        View.Show(ctUy);
        const TPlotRecText& Text = View.Records<TPlotRecText>(layerTopMost).at(0);
        EXPECT_EQ(Text.Text, Case.Text);
        EXPECT_EQ(Text.Alignment, Case.Alignment) << Case.Text;
        // The longest line measures 0.5 m, so a limit of 1 m from the origin leaves room for the
        // end caps but not for an end point taken in millimetres.
        for (const TPlotRecLine& Drawn : View.Records<TPlotRecLine>(layerTopMost))
            EXPECT_LT(Drawn.EndPoint.GetLength(), 1) << "the line overshoots its ends";
    }
}

} // namespace
