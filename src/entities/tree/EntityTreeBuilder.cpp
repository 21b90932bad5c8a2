/*
 * Turns a graph of drafts into the arrays of a registry. Add and the Set methods link drafts and
 * attach leaves; Finish appends the standard groups, lets Number give each draft its kind and
 * index, and only then moves the drafts into arrays of the final size. Leaf lists of structures
 * point into vectors that the registry owns, so these must not change after the constructor has
 * run.
 */
#include "entities/tree/EntityTreeBuilder.h"

#include "core/program/ScopedTimer.h"
#include "core/text/Translate.h"

#include <set>

static std::pair<TStructureType, int> ChainOf(const TStructure& Structure)
{
    return {Structure.StructureType(), Structure.ChainNo};
}

TEntityTreeBuilder::TEntityTreeBuilder(const TDataModel& DataModel)
    : FRegistry(std::make_shared<TEntityRegistry>(DataModel))
{
    const TStructureList& Structures = DataModel.Structures;
    // ID must be a reference into FStructuresOfType, because FConnections keeps its address and
    // SetConnection uses it as a list of one leaf. try_emplace keeps the first id found for a pair
    // of chains.
    for (const int& ID : FRegistry->FStructuresOfType[fsHingePoint])
        if (const auto* Facts = std::get_if<TConnectionFacts>(&Structures.Find(ID)->Facts);
            Facts && !Facts->NodePairs.empty()) {
            const TStructure* Leading = Structures.Find(Facts->NodePairs[0].LeadingStructure);
            const TStructure* Slave = Structures.Find(Facts->NodePairs[0].SlaveStructure);
            if (Leading && Slave)
                FConnections.try_emplace({ChainOf(*Leading), ChainOf(*Slave)}, &ID);
        }
}

TEntityTreeBuilder::TDraft& TEntityTreeBuilder::Add(TDraft* Parent, TEntityClass Class,
                                                    const QString& Description, const QString& Name)
{
    // A deque does not move its elements when it grows at the end, so the pointers in Below and
    // Above and the references handed out stay valid.
    TDraft& Draft = FDrafts.emplace_back();
    Draft.Class = Class;
    Draft.Description = Description;
    Draft.Name = Name.isEmpty() ? Description : Name;
    if (Parent) {
        Parent->Below.push_back(&Draft);
        Draft.Above.push_back(Parent);
    }
    return Draft;
}

void TEntityTreeBuilder::SetCluster(TDraft& Draft, int Cluster) const
{
    Draft.Cluster = Cluster;
    Draft.Leaves = TLeafRange::Of(TEntityKind::SoilElem, DataModel().Mesh.ElementsOfCluster(Cluster));
}

void TEntityTreeBuilder::SetChain(TDraft& Draft, TStructureType Type, int ChainNo) const
{
    if (const auto Chain = FRegistry->FChains.find({Type, ChainNo}); Chain != FRegistry->FChains.end())
        Draft.Leaves = TLeafRange::Of(TEntityKind::Structure, Chain->second);
}

// A connection may be stored with either chain leading, so both orders are looked up and the lower
// id wins: with 12 for A-B and 9 for B-A the child is 9.
void TEntityTreeBuilder::SetConnection(TDraft& Draft, const TStructure& A, const TStructure& B)
{
    const int* First = nullptr;
    for (const auto& Chains : {std::pair(ChainOf(A), ChainOf(B)), std::pair(ChainOf(B), ChainOf(A))})
        if (const auto Found = FConnections.find(Chains);
            Found != FConnections.end() && (!First || *Found->second < *First))
            First = Found->second;
    if (First)
        Draft.Leaves = TLeafRange::Of(TEntityKind::Structure, {First, 1});
}

void TEntityTreeBuilder::AddStructureGroup(TDraft& Parent, TStructureType Type, const QString& Description,
                                           const QString& ChainEntityType)
{
    if (!DataModel().Structures.Exists(Type))
        return;
    TDraft& Group = Add(&Parent, TEntityClass::StructureGroupEntity, Description);
    const QString Caption = TranslateText("Chain");
    std::set<int> Seen;
    for (const TStructure& Structure : DataModel().Structures.Items(Type)) {
        if (!Seen.insert(Structure.ChainNo).second)
            continue;
        const QString Number = QString::number(Structure.ChainNo);
        TDraft& Chain = Add(&Group, TEntityClass::StructureChainEntity, Caption + u' ' + Number,
                            Group.Name + "Chain" + Number);
        Chain.Ref = Number;
        Chain.EntityType = ChainEntityType;
        SetChain(Chain, Type, Structure.ChainNo);
    }
}

// Returns the groups of nodes and of stress points.
std::array<TEntityTreeBuilder::TDraft*, 2> TEntityTreeBuilder::EnrichHierarchy(TDraft& Root)
{
    const TScopedTimer Timer("EnrichHierarchy");
    AddStructureGroup(Root, fsWDistLoad, TranslateText("Water loads"), "WaterLoad");
    TDraft& Nodes = Add(&Root, TEntityClass::NodeGroupEntity, TranslateText("Nodes"));
    Nodes.Leaves = {.Kind = TEntityKind::Node, .Count = FRegistry->Count(TEntityKind::Node)};
    TDraft& StressPoints = Add(&Root, TEntityClass::StressPointGroupEntity, TranslateText("Stress points"));
    StressPoints.Leaves = {.Kind = TEntityKind::StressPoint,
                           .Count = FRegistry->Count(TEntityKind::StressPoint)};
    return {&Nodes, &StressPoints};
}

// Post-order, each draft once.
void TEntityTreeBuilder::Number(TDraft& Draft, int Depth)
{
    // Meeting a draft that is still open means that the walk has come back to it through its own
    // descendants.
    if (Draft.FProgress == TDraft::Open)
        throw EModelException(FormatText(u"\"%s\" contains itself.", Draft.Name));
    // Tested before the early return, since a shared draft may be reached again at a greater
    // depth. With MaxDepth 100, a numbered draft of height 5 passes at depth 95 and is rejected at
    // depth 96; a new draft counts with height 1.
    if (Depth + Draft.FHeight > MaxDepth)
        throw EModelException("The entities are nested too deeply.");
    if (Draft.FProgress == TDraft::Numbered)
        return;

    Draft.FProgress = TDraft::Open;
    for (TDraft* Child : Draft.Below) {
        Number(*Child, Depth + 1);
        Draft.FHeight = std::max(Draft.FHeight, Child->FHeight + 1);
        Draft.Children.push_back(Child->FEntity);
    }
    Draft.FProgress = TDraft::Numbered;
    const TEntityKind Kind =
        Draft.IsLeafIfEmpty && Draft.ChildCount() == 0 ? TEntityKind::Named : TEntityKind::Group;
    // The counter is raised only after the children have been numbered, so a child that is a group
    // has a lower index than its parents.
    Draft.FEntity = TEntity(*FRegistry, Kind, FRegistry->FCounts[int(Kind)]++);
}

std::shared_ptr<const TEntityRegistry> TEntityTreeBuilder::Finish(TDraft& Root)
{
    TEntityRegistry& Registry = *FRegistry;
    const auto [Nodes, StressPoints] = EnrichHierarchy(Root);

    const TScopedTimer Timer("FlattenHierarchy");
    Number(Root, 0);
    for (TDraft& Draft : FDrafts) // a chain that was defined inside a connection has left the tree
        Number(Draft, 0);

    Registry.FGroups.resize(Registry.Count(TEntityKind::Group));
    Registry.FNamedLeaves.resize(Registry.Count(TEntityKind::Named));
    for (TDraft& Draft : FDrafts) {
        for (const TDraft* Parent : Draft.Above)
            Draft.Parents.push_back(Parent->FEntity.Index());
        auto& Collections = Draft.FEntity.IsLeaf() ? Registry.FNamedLeaves : Registry.FGroups;
        // Moves the base part only; FEntity stays in the draft, where later rounds still read it
        // as the index of a parent.
        Collections[Draft.FEntity.Index()] = std::move(static_cast<TEntityCollection&>(Draft));
    }
    Registry.FRoot = Root.FEntity.Index();
    Registry.FNodesEntity = Nodes->FEntity.Index();
    Registry.FStressPointsEntity = StressPoints->FEntity.Index();
    Registry.IndexParentsOfLeaves();
    // The builder gives its registry away, so neither Finish nor DataModel can be called
    // afterwards.
    return std::move(FRegistry);
}
