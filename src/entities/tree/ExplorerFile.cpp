/*
 * Builds the tree that an explorer file describes, in two passes. The first walks the JSON
 * objects, adds drafts and records references by name; the second links these once all names are
 * known, and afterwards swaps the chains listed in connections for their joining element. Broken
 * names, numbers or nesting raise EModelException, which TEntityModel catches to use the fixed
 * layout instead.
 */
#include "entities/tree/EntityTreeBuilder.h"

#include "core/program/ScopedTimer.h"
#include "core/text/FormatText.h"
#include "core/text/NumberText.h"
#include "core/text/Translate.h"
#include "storage/project/ExplorerFile.h"

#include <QJsonArray>

namespace {

using TDraft = TEntityTreeBuilder::TDraft;

TEntityClass ClassOf(const QString& Type, TStructureType Kind)
{
    if (Kind != fsNone)
        return Kind == fsSoil ? TEntityClass::SoilClusterEntity : TEntityClass::StructureChainEntity;
    return Type == "Phase"        ? TEntityClass::PhaseEntity
           : Type == "Connection" ? TEntityClass::ConnectionEntity
                                  : TEntityClass::JSONEntity;
}

constexpr QLatin1String Uid("uid"), Description("description"), Type("type"), Ref("ref"), Objects("objects");

bool IsReference(const QJsonObject& Object)
{
    // A definition may carry a "ref" too, the number of its cluster or chain, so only the missing
    // type marks a reference.
    return Object.contains(Ref) && !Object.contains(Type);
}

// ParseRoot must come before LinkReffedEntities, which reads the names and open references that it
// collects.
class TExplorerFileReader
{
public:
    explicit TExplorerFileReader(TEntityTreeBuilder& Builder) : FBuilder(Builder) {}

    TDraft& ParseRoot(const QJsonObject& Object)
    {
        const TScopedTimer Timer("EXX - ParseRoot");
        return Parse(Object, nullptr, 0);
    }
    void LinkReffedEntities();

private:
    struct TRefEntityRec
    {
        QString Name;
        TDraft* Parent;
        std::size_t Index; // the null entry of Parent->Below that it replaces
    };

    TDraft& Parse(const QJsonObject& Object, TDraft* Parent, int Depth);
    void ParseChildren(const QJsonArray& Children, TDraft& Parent, int Depth);
    void ResolveConnection(TDraft& Connection);

    TEntityTreeBuilder& FBuilder;
    QHash<QString, TDraft*> FNamedEntities;
    std::vector<TRefEntityRec> FRefEntities;
};

int NumberOf(const TDraft& Draft)
{
    int Number = 0;
    if (!TryStrToInt(Draft.Ref, Number))
        throw EModelException(FormatText(u"The \"ref\" of \"%s\" is not an integer.", Draft.Name));
    return Number;
}

TDraft& TExplorerFileReader::Parse(const QJsonObject& Object, TDraft* Parent, int Depth)
{
    // Guards this recursion itself; the check in Number comes only after parsing.
    if (Depth > TEntityTreeBuilder::MaxDepth)
        throw EModelException("The entities are nested too deeply.");
    const TDataModel& Model = FBuilder.DataModel();
    const TStructureType Kind = KindOfExplorerType(ExplorerText(Object, Type), Model.GenInfo.Is3D);
    const TEntityClass Class = ClassOf(ExplorerText(Object, Type), Kind);
    const QString Name = ExplorerText(Object, Uid);
    const QString Text = Object.contains(Description) ? ExplorerText(Object, Description) : Name;
    // The input program names its groups in English: "Plates".
    const bool IsStandardGroup = Class == TEntityClass::JSONEntity && Text == Name;
    TDraft& Draft = FBuilder.Add(Parent, Class, IsStandardGroup ? TranslateText(Text) : Text,
                                 Name.isEmpty() ? Text : Name);
    Draft.EntityType = ExplorerText(Object, Type);
    Draft.Ref = ExplorerText(Object, Ref);
    // operator[] inserts null for a new name, so a non-null former value means a duplicate. An
    // entity without uid is entered under its description and can clash as well.
    if (std::exchange(FNamedEntities[Draft.Name], &Draft))
        throw EModelException(FormatText(u"Two entities are named \"%s\".", Draft.Name));
    if (Object.contains(Objects) && !Object[Objects].isArray())
        throw EModelException(FormatText(u"The \"objects\" of \"%s\" are not an array.", Draft.Name));
    const QJsonArray Children = Object[Objects].toArray();
    // Without children listed here, and without leaves attached below, Number turns the draft into
    // a named leaf.
    Draft.IsLeafIfEmpty = Children.isEmpty();

    if (Class == TEntityClass::SoilClusterEntity) {
        const int Number = NumberOf(Draft);
        // Cluster numbers in the file start at 1: with 3 clusters, 1 to 3 are accepted and become
        // the indices 0 to 2.
        if (Number < 1 || Number > std::ssize(Model.Clusters))
            throw EModelException(FormatText(u"The mesh has no cluster %d.", Number));
        FBuilder.SetCluster(Draft, Number - 1);
    } else if (Class == TEntityClass::StructureChainEntity) {
        FBuilder.SetChain(Draft, Kind, NumberOf(Draft));
    } else {
        ParseChildren(Children, Draft, Depth + 1);
    }
    return Draft;
}

void TExplorerFileReader::ParseChildren(const QJsonArray& Children, TDraft& Parent, int Depth)
{
    for (const QJsonValue& Child : Children) {
        if (!Child.isObject())
            throw EModelException(FormatText(u"A child of \"%s\" is not an object.", Parent.Name));
        if (const QJsonObject Object = Child.toObject(); IsReference(Object)) {
            // The null entry holds the place of the reference among its siblings, as its target
            // may be defined further on in the file.
            FRefEntities.push_back({ExplorerText(Object, Ref), &Parent, Parent.Below.size()});
            Parent.Below.push_back(nullptr);
        } else {
            Parse(Object, &Parent, Depth);
        }
    }
}

void MarkAncestorsAsShared(const TDraft& Referenced)
{
    std::vector<TDraft*> Pending = Referenced.Above;
    while (!Pending.empty()) {
        TDraft& Ancestor = *Pending.back();
        Pending.pop_back();
        // Parents are followed only the first time an ancestor is marked. That also ends the walk
        // in a cycle, which is not detected until Number runs.
        if (std::exchange(Ancestor.IsSubTree, false))
            Pending.insert(Pending.end(), Ancestor.Above.begin(), Ancestor.Above.end());
    }
}

void TExplorerFileReader::LinkReffedEntities()
{
    const TScopedTimer Timer("LinkReffedEntities");
    std::vector<TDraft*> Connections;
    for (const auto& [Name, Parent, Index] : FRefEntities) {
        TDraft* Referenced = FNamedEntities.value(Name);
        if (!Referenced)
            throw EModelException(FormatText(u"No entity is named \"%s\".", Name));
        Parent->Below[Index] = Referenced;
        Referenced->Above.push_back(Parent);
        MarkAncestorsAsShared(*Referenced);
        if (Parent->Class == TEntityClass::ConnectionEntity)
            Connections.push_back(Parent);
    }
    // A connection was pushed once for each of its references, so one with two is listed twice. It
    // must be resolved only once, as that removes two entries.
    std::ranges::sort(Connections);
    Connections.erase(std::unique(Connections.begin(), Connections.end()), Connections.end());
    // This waits until every reference is linked, because removing entries shifts the positions
    // recorded in FRefEntities.
    for (TDraft* Connection : Connections)
        ResolveConnection(*Connection);
}

// A connection lists the two chains that it joins; they are replaced by the element that joins them.
void TExplorerFileReader::ResolveConnection(TDraft& Connection)
{
    std::vector<TDraft*>& Chains = Connection.Below;
    const auto FirstElementOf = [&](const TDraft* Draft) -> const TStructure& {
        if (Chains.size() < 2 || Draft->Class != TEntityClass::StructureChainEntity ||
            Draft->Leaves.Count == 0)
            throw EModelException(
                FormatText(u"The connection \"%s\" lacks its two chains.", Connection.Name));
        return *FBuilder.DataModel().Structures.Find(Draft->Leaves[0]);
    };
    // The first element stands for its chain, as all elements of a chain share the type and chain
    // number that SetConnection looks up.
    FBuilder.SetConnection(Connection, FirstElementOf(Chains.front()), FirstElementOf(Chains.back()));
    // Without this the chains would still count the connection as a parent, although it no longer
    // has them as children.
    for (TDraft* Draft : std::span(Chains).first(2))
        Draft->Above.erase(std::ranges::find(Draft->Above, &Connection));
    Chains.erase(Chains.begin(), Chains.begin() + 2);
}

} // namespace

std::shared_ptr<const TEntityRegistry> BuildEntityHierarchy(const TDataModel& DataModel,
                                                            const QByteArray& Json)
{
    const QJsonObject Object = [&] {
        const TScopedTimer Timer("EXX - ParseJSON");
        return ParseExplorerFile(Json);
    }();
    if (IsReference(Object))
        return nullptr;
    TEntityTreeBuilder Builder(DataModel);
    TExplorerFileReader Reader(Builder);
    TDraft& Root = Reader.ParseRoot(Object);
    Reader.LinkReffedEntities();
    AddUnsupportedStructureGroups(Builder, Root);
    return Builder.Finish(Root);
}
