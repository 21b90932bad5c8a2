/*
 * Tests how a TVisibilityManager keeps the active, automatic, visible and filtered states of
 * leaves, sums them up for groups and carries them to other steps, views and meshes. The fixture
 * builds a small model with an explorer tree; tests then set states through the accessors, or
 * change the model and announce a new step. Results are compared as strings of digits, as
 * tri-states of groups, or with a simple model that keeps one record per leaf. The later tests
 * send a view through XML into a second manager, which has to find the same soil and structures
 * although ids, order or mesh may differ.
 */
#include "SmallProject.h"

#include "core/text/Xml.h"
#include "loading/SampleCopy.h"
#include "loading/projects/ProjectManager.h"
#include "platform/ProjectFs.h"

#include <gmock/gmock.h>

#include <random>

using enum TEntityKind;

namespace {

// The project is a base class, so the model and its entities exist before View and outlive it. Its
// method Structure hides the enumerator of that name, which is why tests of this fixture write
// TEntityKind::Structure in full.
struct States : testing::Test, TSmallProject
{
    TVisibilityManager View;
    int Events = 0;
    // Declared after View, so that it is destroyed first and the handler is gone before the event
    // that it hangs on.
    TEventLink Link = View.OnStateChanged.AddHandler([this] { ++Events; });

    // The tree file and the inactive element must be in place before Initialize, as tests expect
    // the soil to start as 111110 without a further step change. Events is reset last, so that a
    // test counts just its own changes.
    void SetUp() override
    {
        WriteTree(TreeWithReferences);
        Model.Mesh.SetActive(5, false);
        View.Initialize(&Entities);
        Events = 0;
    }
    TTriState Visible(const char* Description) { return View.Visibilities.GetTriState(Find(Description)); }
    // Tests change the model first and call this afterwards, since OnStepChanged is what makes the
    // manager take over new, removed or switched elements.
    void NextStep()
    {
        ++Model.LoadedStep.Step;
        View.OnStepChanged();
    }
};

// One digit per leaf.
QString Digits(const TStateAccessor& Accessor, TEntityKind Kind, int Count)
{
    // The leftmost digit is index 0, so 111110 means that index 5 is off. For structures the index
    // is the global id: 0 to 2 are the plates, 3 the beam, 4 the load and 5 the connection.
    QString Text;
    for (int Index = 0; Index < Count; ++Index)
        Text += Accessor.GetState(Kind, Index) ? '1' : '0';
    return Text;
}

// SaveToXML writes into an element that is already open, so a root is put around it. Equal views
// give equal bytes, which lets tests compare two stored views directly.
QByteArray Stored(const TVisibilityManager& View)
{
    QByteArray Xml;
    QXmlStreamWriter Writer(&Xml);
    Writer.writeStartElement("View");
    View.SaveToXML(Writer);
    Writer.writeEndElement();
    return Xml;
}

// As these know it: names only, on top of a new view.
QByteArray ForOtherPrograms(QByteArray Xml)
{
    Xml.replace(" mesh=", " unknown=");
    // Opening and closing tags are renamed alike, so the text stays well-formed and the reader
    // merely meets elements that it does not know.
    for (const char* Own : {"Runs", "Automatic", "Filtered", "Hidden", "Shown", "Places"})
        Xml.replace(QByteArray("<") + Own, "<Unknown").replace(QByteArray("</") + Own, "</Unknown");
    return Xml;
}

// The rules for single leaves, written out with one record per leaf.
struct TNaiveStates
{
    // The references that Record hands out stay valid while other leaves are added, because a map
    // does not move its nodes.
    std::map<std::pair<TEntityKind, int>, std::array<bool, StateTypeCount>> Records;

    // A leaf starts as automatic, visible and not filtered out. Each call takes the active state
    // from the model again, and visibility follows it as long as the leaf is automatic; an
    // explicit visibility is left alone.
    std::array<bool, StateTypeCount>& Record(const TEntity& Leaf)
    {
        auto& Own = Records.try_emplace({Leaf.Kind(), Leaf.Index()}, std::array{true, true, true, true})
                        .first->second;
        Own[stActive] = Leaf.IsActive();
        if (Own[stAutomatic])
            Own[stVisibility] = Own[stActive];
        return Own;
    }
    // Works from the group down to its leaves, as groups have no record here. A leaf that is
    // reached twice through references gets the same value twice, which changes nothing.
    void Set(const TEntity& Entity, TStateType Type, bool State)
    {
        for (const TEntity& Child : Entity.Children())
            Set(Child, Type, State);
        if (!Entity.IsLeaf())
            return;
        auto& Own = Record(Entity);
        Own[Type] = State;
        // Setting the visibility, to either value, makes the leaf explicit. Setting another type
        // leaves this flag as it is.
        Own[stAutomatic] &= Type != stVisibility;
        // Called again for its effect: it undoes a change of the active state, which belongs to
        // the model, and gives a leaf that has just become automatic the visibility of its active
        // state.
        Record(Entity);
        // A filter hides these, until somebody else shows or hides them.
        if ((Type == stVisibility || (Type == stAutomatic && State)) &&
            (Entity.Kind() == SoilElem || Entity.Kind() == TEntityKind::Structure))
            Own[stFiltered] = true;
    }
    // Recounts the whole branch at each call and keeps no sums, so it cannot share a mistake in
    // propagation with the manager.
    TTriState Get(const TEntity& Entity, TStateType Type)
    {
        if (Entity.IsLeaf())
            return Record(Entity)[Type] ? sTrue : sFalse;
        int Sum = 0;
        for (const TEntity& Child : Entity.Children())
            Sum += Get(Child, Type);
        // Counts sFalse as 0, sMixed as 1 and sTrue as 2. Two children that are true and mixed
        // give 3 of 4, hence mixed. The test for 0 comes first, so a group without children is
        // false rather than true.
        return Sum == 0 ? sFalse : Sum == 2 * Entity.ChildCount() ? sTrue : sMixed;
    }
};

} // namespace

TEST_F(States, HidingAGroupHidesItsElementsAndLeavesAllItsParentsMixed)
{
    EXPECT_EQ(Digits(View.Visibilities, SoilElem, 6), "111110");
    EXPECT_EQ(Visible("Wall"), sTrue);
    // The only connection joins the beam to a plate of chain 1, whereas this group asks for chain
    // 2. It stays empty, and an empty group counts as not visible.
    EXPECT_EQ(Visible("Loose"), sFalse);

    View.Visibilities.SetState(Find("p1"), false);
    EXPECT_EQ(Events, 1);
    // Chain 1 consists of plates 0 and 1, so hiding p1 clears two digits. Both also stop being
    // automatic, as the next check shows.
    EXPECT_EQ(Digits(View.Visibilities, TEntityKind::Structure, 4), "0011");
    EXPECT_EQ(Digits(View.AutomaticStates, TEntityKind::Structure, 4), "0011");
    EXPECT_EQ(Visible("p1"), sFalse);
    EXPECT_EQ(Visible("Wall"), sMixed);
    EXPECT_EQ(Visible("Plates"), sMixed);
}

TEST_F(States, ToggleAlternatesBetweenExplicitAndAutomatic)
{
    // Each case ends with its leaves automatic again, so the next one starts from 111110. Peat is
    // mixed at first, 4 shown and 5 not, and its first toggle hides it; element 6 has index 5, is
    // hidden as inactive, and its first toggle shows it.
    const std::tuple<const char*, const char*, const char*> Cases[] = {
        {"Sand", "001110", "111110"}, {"Peat", "111100", "111110"}, {"Soil element 6", "111111", "111110"}};
    for (const auto& [Name, Explicit, Automatic] : Cases) {
        View.Visibilities.ToggleState(Find(Name));
        EXPECT_EQ(Digits(View.Visibilities, SoilElem, 6), Explicit) << Name;
        View.Visibilities.ToggleState(Find(Name));
        EXPECT_EQ(Digits(View.Visibilities, SoilElem, 6), Automatic) << Name;
        EXPECT_TRUE(View.AutomaticStates.GetState(Find("Soils"))) << Name;
    }
}

TEST_F(States, ClassesIncludeDerivedOnesAndWaterLoadsAreNoLoads)
{
    Add(scWDistLoad2D, 1, {0, 1});
    Add(scGeoGrid, 1, {0, 1, 2, 3, 4, 5});
    // The two added structures get the ids 6 and 7 and are unknown to the view until the step
    // changes. Any event from that is discarded below.
    NextStep();
    Events = 0;
    View.Visibilities.ToggleState(TEntityClass::StructureLoadEntityAdapter);
    // Just the point load, id 4, disappears. The water load, id 6, keeps its digit because its
    // class does not derive from that of the loads.
    EXPECT_EQ(Digits(View.Visibilities, TEntityKind::Structure, 8), "11110111");
    View.Visibilities.SetStateByClass(TEntityClass::StructureEntityAdapter, false);
    EXPECT_EQ(Digits(View.Visibilities, TEntityKind::Structure, 8), "00000000");
    View.FilterStates.SetStateByClass(TEntityClass::StructureStressPointEntityAdapter, false);
    // Stress points of soil are no kind of structure stress points, so this call leaves all of
    // them unfiltered.
    EXPECT_EQ(View.Leaves(StressPoint).TrueCount(stFiltered), Model.Mesh.StressPointCount());
    View.FilterStates.SetStateByClass(TEntityClass::StressPointEntityAdapter, false);
    EXPECT_EQ(View.Leaves(StressPoint).TrueCount(stFiltered), 0);
    View.Visibilities.SetStateByClass(TEntityClass::NodeGroupEntity, false);
    EXPECT_EQ(Visible("Nodes"), sFalse);
    EXPECT_EQ(Visible("Stress points"), sTrue);
    // One event for each of the five calls, including the one that left the filter of the soil's
    // stress points as it was.
    EXPECT_EQ(Events, 5);
}

TEST_F(States, UpdateDefersPropagationAndNotifiesOnce)
{
    // A handler that itself changes states. Its change must take effect without raising the event
    // again, or it would call itself without end.
    const TEventLink Meddler = View.OnStateChanged.AddHandler([&] { View.FilterStates.SetRootState(false); });
    {
        const TStateUpdate Update(View, {auaPropagation});
        View.Visibilities.SetState(Model.Mesh.Element(0), false);
        View.Visibilities.SetState(Model.Mesh.Element(1), false);
        // Both elements of Sand are hidden by now, but the group still has its old value, since
        // propagation waits for the end of Update.
        EXPECT_EQ(Visible("Sand"), sTrue);
        EXPECT_EQ(Events, 0);
    }
    EXPECT_EQ(Visible("Sand"), sFalse);
    EXPECT_EQ(Events, 1);
    EXPECT_EQ(View.FilterStates.GetTriState(Entities.Root()), sFalse);
}

TEST_F(States, GroupsEqualARecountAfterAnySeriesOfChanges)
{
    // Indexed by TStateType below, so the order has to be that of the enumeration.
    TStateAccessor* Accessors[] = {&View.ActiveStates, &View.AutomaticStates, &View.Visibilities,
                                   &View.FilterStates};
    TNaiveStates Naive;
    // A fixed seed repeats the same series in each run, so the round in a failure message can be
    // reached again.
    std::mt19937 Random(1);
    const auto All = [&] {
        std::vector<TEntity> Result;
        // The upper bound is included on purpose: it adds the kind that follows the leaf kinds, so
        // that groups are changed and compared too.
        for (int Kind = 0; Kind <= LeafKindCount; ++Kind)
            View.EntityRegistry()->ForEachEntity(TEntityKind(Kind),
                                                 [&](const TEntity& E) { Result.push_back(E); });
        return Result;
    };
    for (int Round = 0; Round < 1500; ++Round) {
        if (Random() % 20 == 0) {
            Model.Mesh.SetActive(Random() % 6, Random() % 2);
            // Chooses among the ids 0 to 4 and leaves out the connection, which depends on the
            // beam.
            Structure(Random() % 5).Enabled = Random() % 2;
            NextStep();
            // Named leaves start anew with each step, while records of the other kinds keep their
            // explicit states and filters.
            std::erase_if(Naive.Records, [](const auto& Record) { return Record.first.first == Named; });
        }
        // Collected again in each round, because a step change may have altered the tree that the
        // entities belong to.
        const std::vector<TEntity> Entities = All();
        {
            // Half of the rounds defer propagation and half do not. The block ends before the
            // comparison, so groups are up to date in both cases.
            const TStateUpdate Update(View, Random() % 2 ? TAfterUpdateActionSet{auaPropagation}
                                                         : TAfterUpdateActionSet{});
            for (int Change = Random() % 3; Change >= 0; --Change) {
                const auto Type = TStateType(Random() % StateTypeCount);
                const bool State = Random() % 2;
                const TEntity Entity = Entities[Random() % Entities.size()];
                // One change in eight goes by class, one sets all six soil elements at once, and
                // the others set a single entity, which may be a group.
                if (const int Way = Random() % 8; Way == 0) {
                    Accessors[Type]->SetStateByClass(Entity.Class(), State);
                    for (const TEntity& Other : Entities)
                        if (IsA(Other.Class(), Entity.Class()))
                            Naive.Set(Other, Type, State);
                } else if (Way == 1) {
                    std::vector<std::uint8_t> Wanted(6);
                    for (int Index = 0; Index < 6; ++Index) {
                        Wanted[Index] = Random() % 2;
                        Naive.Set({*Entity.Registry(), SoilElem, Index}, Type, Wanted[Index]);
                    }
                    Accessors[Type]->SetStates(SoilElem, Wanted);
                } else {
                    Accessors[Type]->SetState(Entity, State);
                    Naive.Set(Entity, Type, State);
                }
            }
        }
        for (const TEntity& Entity : Entities)
            for (int Type = 0; Type < StateTypeCount; ++Type)
                ASSERT_EQ(Accessors[Type]->GetTriState(Entity), Naive.Get(Entity, TStateType(Type)))
                    << Entity.Name().toStdString() << ", state " << Type << ", round " << Round;
    }
}

TEST_F(States, CopiesShareBytesUntilChangedAndUniformKindsHaveNone)
{
    // As long as all leaves of a kind have the same states, no bytes are held for them. Hiding one
    // node creates them.
    EXPECT_TRUE(View.Leaves(Node).Bytes().empty());
    View.Visibilities.SetState(Model.Mesh.Node(2), false);
    const auto Copy = View.Clone();
    EXPECT_EQ(Copy->Leaves(Node).Bytes().data(), View.Leaves(Node).Bytes().data());
    EXPECT_EQ(Copy->Leaves(Node).Revision(), View.Leaves(Node).Revision());

    View.Visibilities.SetState(Model.Mesh.Node(3), false);
    EXPECT_EQ(Digits(Copy->Visibilities, Node, 8), "11011111");
    // The change gives View bytes and a revision of its own, for this kind alone: the soil
    // elements still share their revision with the copy.
    EXPECT_NE(Copy->Leaves(Node).Revision(), View.Leaves(Node).Revision());
    EXPECT_EQ(Copy->Leaves(SoilElem).Revision(), View.Leaves(SoilElem).Revision());
    Copy->AutomaticStates.SetState(Model.Mesh.Node(2), true);
    // Node 2 was the only exception in the copy. Once it is automatic again, all nodes are alike
    // and the bytes are dropped.
    EXPECT_TRUE(Copy->Leaves(Node).Bytes().empty());
    EXPECT_EQ(Digits(View.Visibilities, Node, 8), "11001111");
}

TEST_F(States, StepChangeKeepsExplicitStatesWhileAutomaticOnesFollow)
{
    View.Visibilities.SetState(Model.Mesh.Element(0), false);
    View.Visibilities.SetState(Model.Mesh.Element(1), true);
    View.Visibilities.SetState(Entities.NodesEntity(), false);
    Model.Mesh.SetAllActive(true);
    Model.Mesh.SetActive(1, false);
    Model.Mesh.SetActive(2, false);
    Model.Mesh.AddNode({9, 9, 0});
    Structure(Beam).Enabled = false; // takes its connection along
    NextStep();
    // Element 0 stays hidden though active, and 1 stays shown though inactive. Element 2 is
    // automatic and disappears, while 5 is automatic and appears.
    EXPECT_EQ(Digits(View.Visibilities, SoilElem, 6), "010111");
    EXPECT_EQ(Digits(View.ActiveStates, SoilElem, 6), "100111");
    EXPECT_EQ(Digits(View.Visibilities, TEntityKind::Structure, 6), "111010");
    // The node added above must be hidden as well, otherwise the group would be mixed.
    EXPECT_EQ(Visible("Nodes"), sFalse);
}

TEST_F(States, PointsShownForAToolReturnUnlessTheUserHasChangedThemMeanwhile)
{
    const TLeafRange First{.Kind = Node, .Count = 4};
    View.Visibilities.SetStates(First, true);
    View.Visibilities.SetState(Node, 1, false);
    View.ShowPoints(std::array{Node});
    EXPECT_EQ(Digits(View.Visibilities, Node, 4), "1111");
    View.Visibilities.SetState(Node, 2, false);
    // A copy leaves out what is shown just for the tool: node 1 is hidden again as before, and
    // node 2 as the user has left it meanwhile. Ending the display gives the same result.
    EXPECT_EQ(Digits(View.Clone()->Visibilities, Node, 4), "1001");
    View.EndShowingPoints();
    EXPECT_EQ(Digits(View.Visibilities, Node, 4), "1001");
}

TEST_F(States, EachToggleHidesOrShowsThePointsThatAToolShows)
{
    for (const bool WereShown : {false, true})
        for (const int Toggles : {0, 1, 2, 3}) {
            // The view is shared by all combinations, so each sets its starting point anew.
            View.Visibilities.SetStates({.Kind = Node, .Count = 4}, WereShown);
            View.ShowPoints(std::array{Node});
            for (int Toggle = 1; Toggle <= Toggles; ++Toggle) {
                View.Visibilities.ToggleState(Entities.NodesEntity());
                EXPECT_EQ(Digits(View.Visibilities, Node, 4), Toggle % 2 == 1 ? "0000" : "1111") << Toggle;
            }
            View.EndShowingPoints();
            // An odd number of toggles leaves the points hidden. After an even number the state
            // from before the tool counts, so points that were hidden then disappear again even if
            // the last toggle showed them.
            EXPECT_EQ(Digits(View.Visibilities, Node, 4), WereShown && Toggles % 2 == 0 ? "1111" : "0000")
                << WereShown << Toggles;
        }
}

TEST_F(States, RebuiltElementsKeepTheirStates)
{
    // Water loads 1 and 2 stand on both sides of a wall.
    constexpr std::array<std::array<int, 2>, 3> SidesOfWall{{{4, 5}, {1, 2}, {2, 1}}};
    // Replaces all elements of the three types, which also removes the connection that the project
    // starts with. A key selects the node of the displacement and the connection, and the row of
    // SidesOfWall for the water load.
    const auto Build = [&](std::initializer_list<int> Keys) {
        for (const TStructureType Type : {fsPrediscDispl, fsWDistLoad, fsHingePoint})
            Model.Structures.Clear(Type);
        for (const int Key : Keys) {
            Add(scPrescribedDisplacement, 1, {Key, 7});
            Add(scWDistLoad2D, 1, {SidesOfWall[Key][0], SidesOfWall[Key][1]});
            auto& Pair = Structure(Add(scBeamPlateConnection, 1, {Key}))
                             .Get<TConnectionFacts>()
                             .NodePairs.emplace_back();
            Pair.LeadingStructure = Pair.SlaveStructure = Beam;
        }
        NextStep();
    };
    Build({1, 2});
    for (const TStructureType Type : {fsPrediscDispl, fsWDistLoad, fsHingePoint})
        View.Visibilities.SetState(Model.Structures.Items(Type)[0], false);
    // Key 1, hidden as the first element, now comes last, so neither position nor id can identify
    // it. Water loads 1 and 2 have the same nodes in opposite order, so that order has to count as
    // well.
    Build({0, 2, 1});
    for (const TStructureType Type : {fsPrediscDispl, fsWDistLoad, fsHingePoint}) {
        std::vector<bool> Shown;
        for (const TStructure& Element : Model.Structures.Items(Type))
            Shown.push_back(View.Visibilities.GetState(Element));
        EXPECT_THAT(Shown, testing::ElementsAre(true, true, false)) << CaptionOf(Type).toStdString();
    }
}

TEST_F(States, StoredViewHidesAPileThatItsStepLacks)
{
    using TNodes = std::vector<int>; // of one pile each
    // Does not notify a manager: View and Restored are told separately, and Restored is also
    // initialized on a model that has already changed.
    const auto GoToStep = [&](const TNodes& Nodes) {
        Model.Structures.Clear(fsVolumePile);
        for (const int Node : Nodes)
            Add(scVolumePile, Node, {Node, Node, Node});
        ++Model.LoadedStep.Step;
    };
    Model.MeshStructureCount = Model.Structures.IDCount();
    GoToStep({3, 7});
    View.OnStepChanged();
    View.Visibilities.SetState(Model.Structures.Items(fsVolumePile)[0], false);
    // Pile 3 is in neither of the stored steps, so its hidden state must survive in View and in
    // the XML without the pile. View keeps it from one combination to the next.
    for (const TNodes& InStored : {TNodes{}, TNodes{7}})
        for (const TNodes& InOpened : {TNodes{}, TNodes{7}, TNodes{3, 7}}) {
            GoToStep(InStored);
            View.OnStepChanged();
            const QByteArray Xml = Stored(View);
            GoToStep(InOpened);
            TVisibilityManager Restored;
            Restored.Initialize(&Entities);
            Restored.LoadFromXML(TXmlNode::Parse(Xml), TModelPlaces(Model));
            // The piles return in reverse order: item 0 is now pile 7, which is shown, and item 1
            // is pile 3, which is hidden.
            GoToStep({7, 3});
            Restored.OnStepChanged();
            EXPECT_TRUE(Restored.Visibilities.GetState(Model.Structures.Items(fsVolumePile)[0]));
            EXPECT_FALSE(Restored.Visibilities.GetState(Model.Structures.Items(fsVolumePile)[1]));
        }
}

TEST_F(States, StoredViewShowsInactiveWellsThatTheUserHasShown)
{
    const int Shown = Add(scWell, 1, {0, 1}), Other = Add(scWell, 2, {1, 2});
    Structure(Shown).Enabled = Structure(Other).Enabled = false;
    NextStep();
    View.Visibilities.SetState(Structure(Shown), true);
    TVisibilityManager Restored;
    Restored.Initialize(&Entities);
    Restored.LoadFromXML(TXmlNode::Parse(Stored(View)), TModelPlaces(Model));
    EXPECT_TRUE(Restored.Visibilities.GetState(Structure(Shown)));
    // Both wells are disabled, but this one was left automatic and so remains hidden.
    EXPECT_FALSE(Restored.Visibilities.GetState(Structure(Other)));
}

TEST_F(States, StoredViewRestoresWhatIsHiddenFilteredAndWhatFollowsTheStep)
{
    View.Visibilities.SetState(Find("Wall"), false);
    View.Visibilities.SetState(Model.Mesh.StressPoint(1), false);
    View.FilterStates.SetState(Model.Mesh.Node(6), false);
    View.LastFilters[int(Node)] = {.Quantity = {ctUx}, .Comparison = "=", .Limit = 1};
    const QByteArray Xml = Stored(View);
    // The numbers are lengths of runs that alternate between off and on, beginning with off. Here
    // none is off, nodes 0 to 5 are on and node 6 is off.
    EXPECT_TRUE(
        Xml.contains(R"(<Filtered kind="Node" quantity="4" comparison="=" limit="1" limitunit="">0 6 1 )"))
        << Xml.data();

    TVisibilityManager Restored;
    Restored.Initialize(&Entities);
    Restored.LoadFromXML(TXmlNode::Parse(Xml), TModelPlaces(Restored.EntityRegistry()->DataModel()));
    EXPECT_EQ(Stored(Restored), Xml);
    // Wall contains Clay, so elements 2 and 3 are hidden; 5 is missing because it is inactive. It
    // was stored as automatic and therefore appears when the next step activates it.
    EXPECT_EQ(Digits(Restored.Visibilities, SoilElem, 6), "110010");
    Model.Mesh.SetActive(5, true);
    ++Model.LoadedStep.Step;
    Restored.OnStepChanged();
    EXPECT_EQ(Digits(Restored.Visibilities, SoilElem, 6), "110011");
    EXPECT_FALSE(Restored.Visibilities.GetState(StressPoint, 1));
    EXPECT_FALSE(Restored.FilterStates.GetState(Node, 6));
}

TEST_F(States, OtherProgramsSeeTheSameInALargeModelToo)
{
    while (Model.Mesh.NodeCount() < 20'000)
        Model.Mesh.AddNode({});
    NextStep();
    const auto HidePoints = [this](TVisibilityManager& Manager) {
        Manager.Visibilities.SetState(Entities.NodesEntity(), false);
        Manager.Visibilities.SetState(Entities.StressPointsEntity(), false);
    };
    HidePoints(View);
    View.Visibilities.SetState(Model.Mesh.Element(3), false);
    View.Visibilities.SetState(Model.Mesh.Element(5), true); // not there in this step
    View.Visibilities.SetState(Structure(Plate2), false);
    View.Visibilities.SetState(Model.Mesh.Node(700), true);
    const QByteArray Xml = Stored(View);
    // With 20000 nodes, the text stays this short only if the hidden points are not listed one by
    // one.
    EXPECT_LT(Xml.size(), 4000);

    TVisibilityManager Other;
    Other.Initialize(&Entities);
    // The names do not tell that all points are hidden, so the other view gets that beforehand.
    // Node 700, the exception, has to come from the XML.
    HidePoints(Other);
    Other.LoadFromXML(TXmlNode::Parse(ForOtherPrograms(Xml)),
                      TModelPlaces(Other.EntityRegistry()->DataModel()));
    for (const TEntityKind Kind : {SoilElem, Node, StressPoint, TEntityKind::Structure})
        for (int Index = 0; Index < View.Leaves(Kind).Count(); ++Index)
            ASSERT_EQ(Other.Visibilities.GetState(Kind, Index), View.Visibilities.GetState(Kind, Index))
                << int(Kind) << ' ' << Index;
}

TEST_F(States, LoadingSkipsWhatItCannotUseAndServesAllLeavesOfAName)
{
    Add(scWDistLoad2D, 1, {0, 1});
    Add(scWDistLoad2D, 1, {0, 1});
    NextStep();
    Events = 0;
    View.LoadFromXML(TXmlNode::Parse(R"(<View><A><visibilitymanager>
        <SoilElements>0 0 0</SoilElements> <Entity uid="Sand" state="0"/> <Entity uid="Soil element-7" state="0"/>
        <Entity uid="Soil element-2"/> <Entity uid="Soil element-3" state="x"/> <Entity uid="Soil element-4" state="0"/>
        <Entity uid="Soil element-6" state="1"/> <Entity uid="WaterLoad-1-2-0" state="0"/>
        </visibilitymanager></A></View>)"),
                     TModelPlaces(Model));
    // Names count from 1: element-4 is index 3, and element-6 is index 5, which is shown though
    // inactive. The group Sand, the missing element 7, and the entries without a usable state
    // change nothing.
    EXPECT_EQ(Digits(View.Visibilities, SoilElem, 6), "111011");
    EXPECT_EQ(Digits(View.AutomaticStates, SoilElem, 6), "111010");
    // Both water loads, ids 6 and 7, stand on the same nodes and share one name, so a single entry
    // hides the two.
    EXPECT_EQ(Digits(View.Visibilities, TEntityKind::Structure, 8), "11111100");
    EXPECT_EQ(Events, 1);

    View.LoadFromXML(TXmlNode::Parse(R"(<View><VisibilityManager>
        <Runs kind="Node">1 2 2000000000 2000000000</Runs> <Runs kind="StressPoint">1 -5 3</Runs>
        <Runs kind="Group">9</Runs> <Hidden type="99"/> <Hidden type="18"/> <Entity uid="Node-2" state="0"/>
        </VisibilityManager></View>)"),
                     TModelPlaces(Model));
    // One node off, two on, and the rest off: the next run is cut at the eighth node, although the
    // lengths add up to more than an int holds. Node-2 is index 1 and stays shown, so runs take
    // precedence over names of their kind.
    EXPECT_EQ(Digits(View.Visibilities, Node, 8), "01100000");
    // Reading stops at the negative length. The first point is hidden and those behind it keep
    // their state.
    EXPECT_EQ(Digits(View.Visibilities, StressPoint, 6), "011111");
}

TEST_F(States, LargeModelsAreStoredInLittleSpace)
{
    while (Model.Mesh.NodeCount() <= 5000)
        Model.Mesh.AddNode({});
    NextStep();
    View.Visibilities.SetState(Entities.StressPointsEntity(), false);
    // All nodes are shown, which would take a name for each.
    EXPECT_LT(Stored(View).size(), 4000);
    View.Visibilities.SetStates({.Kind = Node, .Count = 4995, .First = 0}, false);
    View.Visibilities.SetState(Structure(Plate2), false);
    View.Visibilities.SetState(Find("Note"), false);
    const QByteArray Xml = Stored(View);
    EXPECT_LT(Xml.size(), 4000);
    // There are 5001 nodes, of which the first 4995 are hidden and 6 remain.
    EXPECT_TRUE(Xml.contains(R"(<Runs kind="Node">4995 6</Runs>)")) << Xml.data();

    TVisibilityManager Restored;
    Restored.Initialize(&Entities);
    Restored.LoadFromXML(TXmlNode::Parse(Xml), TModelPlaces(Restored.EntityRegistry()->DataModel()));
    EXPECT_EQ(Stored(Restored), Xml);
    EXPECT_EQ(Digits(Restored.Visibilities, TEntityKind::Structure, 6), "101111");
    EXPECT_EQ(Digits(Restored.AutomaticStates, TEntityKind::Structure, 6), "101111");
}

static std::unique_ptr<TProjectManager> OpenSample(const QString& Folder, const TSampleOptions& Options)
{
    auto Project =
        std::make_unique<TProjectManager>(WriteSampleProject(Folder, Options), catCalculationResultsPhase);
    // Not fatal, as ASSERT_TRUE cannot be used in a function that returns a value. The caller gets
    // the project in either case.
    EXPECT_TRUE(Project->InitializeProject(-1)) << Project->Problems().toStdString();
    return Project;
}

// The same clusters and chains in a mesh with other numbers.
TEST(StoredStates, HideTheSameSoilAndStructuresInAnotherMesh)
{
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        SCOPED_TRACE(Kind);
        const QTemporaryDir Folder;
        const auto Coarse = OpenSample(Folder.filePath("coarse"), {.Kind = Kind});
        const auto Fine = OpenSample(Folder.filePath("fine"), {.Kind = Kind, .NodeCount = 6000});
        const TDataModel &Old = Coarse->DataModel(), &New = Fine->DataModel();
        // Declared before the managers, which receive pointers to them, so that they are destroyed
        // later.
        TEntityModel OldEntities(Old, Coarse->ProjectDir()), NewEntities(New, Fine->ProjectDir());
        TVisibilityManager Saved, Restored;
        Saved.Initialize(&OldEntities);
        Restored.Initialize(&NewEntities);
        const TStructureType Hidden = Old.GenInfo.Is3D ? fsWall : fsPlate2D;
        Saved.Visibilities.SetStates(TLeafRange::Of(SoilElem, Old.Mesh.ElementsOfCluster(scSand)), false);
        for (const TStructure& Wall : Old.Structures.Items(Hidden))
            if (Wall.ChainNo == 1)
                Saved.Visibilities.SetState(Wall, false);
        Saved.Visibilities.SetState(OldEntities.NodesEntity(), false);

        Restored.LoadFromXML(TXmlNode::Parse(Stored(Saved)),
                             TModelPlaces(Restored.EntityRegistry()->DataModel()));
        // Checks the automatic state rather than visibility, so that soil outside the sand is also
        // known to follow the steps still.
        for (int Element = 0; Element < New.Mesh.ElementCount(); ++Element)
            ASSERT_EQ(Restored.AutomaticStates.GetState(SoilElem, Element),
                      New.Mesh.ClusterOf(Element) != scSand);
        New.Structures.ForEach([&](const TStructure& Structure) {
            EXPECT_EQ(Restored.AutomaticStates.GetState(Structure),
                      Structure.StructureType() != Hidden || Structure.ChainNo != 1)
                << Structure.ToString().toStdString();
        });
        // All nodes were hidden in the coarse mesh, and this carries over as a whole, including
        // nodes that the coarse mesh does not have.
        EXPECT_EQ(Restored.Visibilities.GetTriState(NewEntities.NodesEntity()), sFalse);
    }
}

TEST(StoredStates, KnowBothInterfacesOfAnInclinedWallInAFinerMeshAlsoWithoutNames)
{
    const QTemporaryDir Folder;
    const auto Former = OpenSample(Folder.filePath("coarse"), {.Kind = skSlope});
    const auto Present = OpenSample(Folder.filePath("fine"), {.Kind = skSlope, .NodeCount = 12000});
    TDataModel& Model = Former->DataModel();
    // Done before the places are derived from the model, so that chains must be recognized without
    // the help of names.
    Model.Names.clear();
    const TModelPlaces Stored(Model), Places(Present->DataModel());
    for (const TStructure& Interface : Model.Structures.Items(fsInterface))
        for (const TStructure* Found : Places.FindChain(fsInterface, Stored.OfStructure(Interface.GlobalID)))
            EXPECT_EQ(Found->ChainNo, Interface.ChainNo);
    // The loop above has nothing to check for an interface that is not found, so this makes sure
    // that none was lost.
    EXPECT_EQ(Places.LostCount(), 0);
}

TEST(StoredStates, ShowTheStructuresThatAnotherMeshAdds)
{
    const QTemporaryDir Folder;
    const auto Former = OpenSample(Folder.filePath("soil only"), {.Kind = skBlock, .NodesPerElement = 4});
    const auto Present = OpenSample(Folder.filePath("full"), {.Kind = skBlock, .NodesPerElement = 10});
    // A precondition: the stored view can know nothing about structures, and those of the other
    // mesh must not be taken for hidden because of that.
    ASSERT_EQ(Former->DataModel().Structures.IDCount(), 0);
    TEntityModel OldEntities(Former->DataModel(), Former->ProjectDir()),
        NewEntities(Present->DataModel(), Present->ProjectDir());
    TVisibilityManager Saved, Restored;
    Saved.Initialize(&OldEntities);
    Restored.Initialize(&NewEntities);
    Restored.LoadFromXML(TXmlNode::Parse(Stored(Saved)),
                         TModelPlaces(Restored.EntityRegistry()->DataModel()));
    Present->DataModel().Structures.ForEach([&](const TStructure& Structure) {
        EXPECT_TRUE(Restored.AutomaticStates.GetState(Structure)) << Structure.ToString().toStdString();
    });
}

TEST(StoredStates, TellOtherProgramsOfAllThatIsHidden)
{
    // A thousand rows of six triangles give 6000 elements. They and the 3000 structures leave
    // shown leaves on both sides of the hidden ranges.
    TSmallProject Project(1000);
    while (Project.Model.Structures.IDCount() < 3000)
        Project.Add(scPlate2D, 3, {0, 1});
    TVisibilityManager View, Other;
    View.Initialize(&Project.Entities);
    Other.Initialize(&Project.Entities);
    const std::array Hidden{TLeafRange{.Kind = SoilElem, .Count = 4000, .First = 5},
                            TLeafRange{.Kind = Structure, .Count = 2500, .First = 5}};
    for (const TLeafRange& Range : Hidden)
        View.Visibilities.SetStates(Range, false);
    Other.LoadFromXML(TXmlNode::Parse(ForOtherPrograms(Stored(View))), TModelPlaces(Project.Model));
    // Soil elements 5 to 4004 and structures 5 to 2504 must be hidden, and all others shown, from
    // names alone.
    for (const auto& [Kind, Count, First, Indices] : Hidden)
        for (int Index = 0; Index < Other.Leaves(Kind).Count(); ++Index)
            ASSERT_EQ(Other.Visibilities.GetState(Kind, Index), Index < First || Index >= First + Count)
                << int(Kind) << ' ' << Index;
}

TEST(StoredStates, ReachTheSameStructuresWhateverStepsWereOpenedBefore)
{
    TSmallProject Earlier, Later;
    Earlier.Model.MeshStructureCount = Later.Model.MeshStructureCount = Later.Model.Structures.IDCount();
    Earlier.Add(scPointLoad, 1, {3}); // of a step that only this session has seen; its id stays taken
    // The project's own point load has ID 1 and the added one 2, so just the latter goes.
    Earlier.Model.Structures.RemoveIf(fsPointLoad, [](const TStructure& Load) { return Load.ID == 2; });
    const auto AddLoads = [](TSmallProject& Project) {
        return std::array{Project.Add(scLineLoad, 1, {0, 1}), Project.Add(scLineLoad, 2, {1, 2})};
    };
    const auto SavedLoads = AddLoads(Earlier), RestoredLoads = AddLoads(Later);
    // The line loads have the ids 7 and 8 here but 6 and 7 in the other project. A view that
    // stored bare ids would hide the second load there instead of the first.
    ASSERT_NE(SavedLoads, RestoredLoads);

    TVisibilityManager Saved, Restored;
    Saved.Initialize(&Earlier.Entities);
    Saved.Visibilities.SetState(Structure, SavedLoads[0], false);
    Restored.Initialize(&Later.Entities);
    Restored.LoadFromXML(TXmlNode::Parse(Stored(Saved)),
                         TModelPlaces(Restored.EntityRegistry()->DataModel()));
    EXPECT_FALSE(Restored.Visibilities.GetState(Structure, RestoredLoads[0]));
    EXPECT_TRUE(Restored.Visibilities.GetState(Structure, RestoredLoads[1]));
}

TEST(SampleStates, ViewShowsWhatExistsInEveryStepExceptWhatTheUserHid)
{
    for (const TSampleKindInfo& Info : SampleKinds) {
        SCOPED_TRACE(Info.Name);
        const TSampleCopy Sample(Info.Kind);
        TProjectManager Project(Sample.File, catCalculationResults);
        ASSERT_TRUE(Project.InitializeProject(1)) << Project.Problems().toStdString();
        const TDataModel& Model = Project.DataModel();
        TEntityModel Entities(Model, Project.ProjectDir());
        TVisibilityManager View;
        View.Initialize(&Entities);
        // The step is changed through the project below, and this passes it on to the view.
        // Declared after View, so that the link is cut before View is destroyed.
        const TEventLink Link = Project.OnStepChanged.AddHandler([&](int, int) { View.OnStepChanged(); });
        View.Visibilities.SetState(Model.Mesh.Element(0), false);

        for (const TStep& Step : Project.ExistingSteps()) {
            ASSERT_EQ(Project.SetStep(Step.Step), ceNone);
            // Element 0 stays hidden through all steps, whether active or not; the others have no
            // explicit state and follow the mesh.
            for (int Element = 0; Element < Model.Mesh.ElementCount(); ++Element)
                ASSERT_EQ(View.Visibilities.GetState(SoilElem, Element),
                          Element > 0 && Model.Mesh.IsActive(Element));
            Model.Structures.ForEach([&](const TStructure& Structure) {
                EXPECT_EQ(View.Visibilities.GetState(Structure), Model.Structures.IsEnabled(Structure));
            });
            // A sample's explorer file is used, and the tree reaches everything that it can describe.
            const TEntity Root = Entities.Root();
            const bool HasFile = ProjectFs::Exists(Project.ProjectDir().EXX(Step.Phase));
            // Without an explorer file the tree begins with the soil group. With one, its first
            // child comes from the file and is of another class.
            EXPECT_EQ(Root.Child(0).Class() != TEntityClass::SoilGroupEntity, HasFile);
            // Works on a copy, since hiding the root would make states explicit in View, which has
            // to go on following the steps.
            const auto Hidden = View.Clone();
            Hidden->Visibilities.SetRootState(false);
            for (int Kind = 0; Kind < LeafKindCount; ++Kind)
                Root.Registry()->ForEachEntity(TEntityKind(Kind), [&](const TEntity& Leaf) {
                    // A leaf that is still visible would be one that the root does not reach.
                    EXPECT_FALSE(Hidden->Visibilities.GetState(Leaf)) << Leaf.Description().toStdString();
                });
            Hidden->Visibilities.SetRootState(true);
            Model.Structures.ForEach([&](const TStructure& Structure) {
                EXPECT_TRUE(Hidden->Visibilities.GetState(Structure) ||
                            !Model.Structures.IsEnabled(Structure));
            });
        }
    }
}
