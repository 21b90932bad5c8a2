// The model explorer file of a phase: one JSON object, the root entity. Every member is optional:
//   "uid"          the entity's name, unique in the file
//   "description"  what the explorer shows; also the name when there is no "uid"
//   "type"         "Phase", "Soil", "Connection" or a kind of structure; anything else is a plain group
//   "ref"          with "type": the number of the cluster or chain; without: the name of an entity that is
//                  defined elsewhere and appears here too
//   "objects"      the children
#include "entities/tree/EntityTreeBuilder.h"

#include "core/program/ScopedTimer.h"
#include "core/text/FormatText.h"
#include "core/text/NumberText.h"
#include "core/text/TextCodecs.h"
#include "core/text/Translate.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QStringDecoder>

namespace {

using TDraft = TEntityTreeBuilder::TDraft;

struct TEntityTypeRow
{
    const char* Name;
    TEntityClass Class;
    TStructureType In3D = fsNone, In2D = In3D;
};

constexpr TEntityClass Chain = TEntityClass::StructureChainEntity;
constexpr TEntityTypeRow EntityTypes[] = {
    {"Phase", TEntityClass::PhaseEntity},
    {"Soil", TEntityClass::SoilClusterEntity},
    {"FixedEndAnchor", Chain, fsPointSupport, fsFixedAnchor},
    {"Beam", Chain, fsBeam},
    {"EmbeddedPile", Chain, fsEmbeddedPile, fsEmbeddedPileRow},
    {"LineDrain", Chain, fsDrain},
    {"Well", Chain, fsWell},
    {"Drain", Chain, fsDrain},
    {"NodeToNodeAnchor", Chain, fsNodeToNodeAnchor},
    {"Plate", Chain, fsPlate, fsPlate2D},
    {"Geogrid", Chain, fsGeoGrid, fsGeoGrid2D},
    {"PositiveInterface", Chain, fsInterface},
    {"NegativeInterface", Chain, fsInterface},
    {"SurfaceDrain", Chain, fsSurfaceDrain},
    {"Wall", Chain, fsWall},
    {"WaterLoad", Chain, fsWDistLoad},
    {"Connection", TEntityClass::ConnectionEntity},
};

TEntityTypeRow FindEntityType(const QString& Name)
{
    for (const TEntityTypeRow& Row : EntityTypes)
        if (Name == QLatin1String(Row.Name))
            return Row;
    return {"", TEntityClass::JSONEntity};
}

QJsonObject ParseJSON(const QByteArray& Bytes)
{
    const TScopedTimer Timer("EXX - ParseJSON");
    QStringDecoder Utf8(QStringConverter::Utf8); // skips a byte order mark
    const QString Text = Utf8.decode(Bytes);
    QJsonParseError Error;
    const QJsonDocument Document =
        QJsonDocument::fromJson((Utf8.hasError() ? DecodeCodePage(Bytes) : Text).toUtf8(), &Error);
    if (!Document.isObject())
        throw EModelException(Document.isArray() ? "The root is not an object." : Error.errorString());
    return Document.object();
}

QString Member(const QJsonObject& Object, QLatin1String Key)
{
    const QJsonValue Value = Object[Key];
    return Value.isDouble() ? FloatToStrDot(Value.toDouble()) : Value.toString();
}

constexpr QLatin1String Uid("uid"), Description("description"), Type("type"), Ref("ref"), Objects("objects");

bool IsReference(const QJsonObject& Object)
{
    return Object.contains(Ref) && !Object.contains(Type);
}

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
    if (Depth > TEntityTreeBuilder::MaxDepth)
        throw EModelException("The entities are nested too deeply.");
    const TEntityTypeRow Row = FindEntityType(Member(Object, Type));
    const QString Name = Member(Object, Uid);
    const QString Text = Object.contains(Description) ? Member(Object, Description) : Name;
    // The input program names its groups in English: "Plates".
    const bool IsStandardGroup = Row.Class == TEntityClass::JSONEntity && Text == Name;
    TDraft& Draft = FBuilder.Add(Parent, Row.Class, IsStandardGroup ? TranslateText(Text) : Text,
                                 Name.isEmpty() ? Text : Name);
    Draft.EntityType = Member(Object, Type);
    Draft.Ref = Member(Object, Ref);
    if (std::exchange(FNamedEntities[Draft.Name], &Draft))
        throw EModelException(FormatText(u"Two entities are named \"%s\".", Draft.Name));
    if (Object.contains(Objects) && !Object[Objects].isArray())
        throw EModelException(FormatText(u"The \"objects\" of \"%s\" are not an array.", Draft.Name));
    const QJsonArray Children = Object[Objects].toArray();
    Draft.IsLeafIfEmpty = Children.isEmpty();

    const TDataModel& Model = FBuilder.DataModel();
    if (Row.Class == TEntityClass::SoilClusterEntity) {
        const int Number = NumberOf(Draft);
        if (Number < 1 || Number > std::ssize(Model.Clusters))
            throw EModelException(FormatText(u"The mesh has no cluster %d.", Number));
        FBuilder.SetCluster(Draft, Number - 1);
    } else if (Row.Class == Chain) {
        FBuilder.SetChain(Draft, Model.GenInfo.Is3D ? Row.In3D : Row.In2D, NumberOf(Draft));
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
            FRefEntities.push_back({Member(Object, Ref), &Parent, Parent.Below.size()});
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
    std::ranges::sort(Connections);
    Connections.erase(std::unique(Connections.begin(), Connections.end()), Connections.end());
    for (TDraft* Connection : Connections)
        ResolveConnection(*Connection);
}

// A connection lists the two chains that it joins; they are replaced by the element that joins them.
void TExplorerFileReader::ResolveConnection(TDraft& Connection)
{
    std::vector<TDraft*>& Chains = Connection.Below;
    const auto FirstElementOf = [&](const TDraft* Draft) -> const TStructure& {
        if (Chains.size() < 2 || Draft->Class != Chain || Draft->Leaves.Count == 0)
            throw EModelException(
                FormatText(u"The connection \"%s\" lacks its two chains.", Connection.Name));
        return *FBuilder.DataModel().Structures.Find(Draft->Leaves[0]);
    };
    FBuilder.SetConnection(Connection, FirstElementOf(Chains.front()), FirstElementOf(Chains.back()));
    for (TDraft* Draft : std::span(Chains).first(2))
        Draft->Above.erase(std::ranges::find(Draft->Above, &Connection));
    Chains.erase(Chains.begin(), Chains.begin() + 2);
}

} // namespace

std::shared_ptr<const TEntityRegistry> BuildEntityHierarchy(const TDataModel& DataModel,
                                                            const QByteArray& Json)
{
    const QJsonObject Object = ParseJSON(Json);
    if (IsReference(Object))
        return nullptr;
    TEntityTreeBuilder Builder(DataModel);
    TExplorerFileReader Reader(Builder);
    TDraft& Root = Reader.ParseRoot(Object);
    Reader.LinkReffedEntities();
    AddUnsupportedStructureGroups(Builder, Root);
    return Builder.Finish(Root);
}
