#include "project/views/StructureIndexList.h"

#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "entities/selection/PickedItems.h"
#include "entities/selection/SelectionManager.h"
#include "entities/tree/EntityModel.h"
#include "model/ModelPlaces.h"
#include "project/OutputProjectManager.h"

#include <map>
#include <set>

TStructureIndexList::TStructureIndexList(const TDataModel& Model, std::span<const int> IDs)
{
    for (const int ID : IDs) {
        const TStructure* Structure = Model.Structures.Find(ID);
        FItems.push_back({ID, Structure ? TStructureIdentity(Model, *Structure) : TStructureIdentity()});
    }
}

std::vector<int> TStructureIndexList::IDs(const TDataModel& Model) const
{
    std::vector<int> Found;
    for (const auto& [ID, Element] : FItems)
        if (const TStructure* Structure =
                Element.Type == fsNone ? Model.Structures.Find(ID) : Element.FindIn(Model))
            Found.push_back(Structure->GlobalID);
    return Found;
}

void TStructureIndexList::SaveToXML(QXmlStreamWriter& Writer, const TModelPlaces& Places) const
{
    std::set<std::pair<TStructureType, int>> Chains;
    for (const auto& [ID, Element] : FItems) {
        Writer.writeStartElement("StrId");
        if (Element.Type != fsNone) {
            Writer.writeAttribute("Type", QString::number(Element.Type));
            Writer.writeAttribute("Index", QString::number(Element.Position));
            if (Element.Middle)
                Places.OfStructure(Element, *Element.Middle).SaveToXML(Writer);
            else if (const TStructure* Structure = Element.FindIn(Places.Model());
                     Structure && Chains.emplace(Element.Type, Structure->ChainNo).second)
                Places.OfStructure(*Structure).SaveToXML(Writer);
        }
        Writer.writeCharacters(QString::number(ID));
        Writer.writeEndElement();
    }
}

void TStructureIndexList::AppendFromXML(const TXmlNode& Parent, const TModelPlaces& Places)
{
    const std::vector<TXmlNode> Nodes = Parent.Children();
    const auto TypeOf = [](const TXmlNode& Node) {
        return TStructureType(CheckedInteger(Node.Attribute(u"Type"), fsNone, 0, StructureTypeCount - 1));
    };
    TStructureTypeSet Changed; // their positions are those of others
    for (const TXmlNode& Node : Nodes)
        if (Places.IsOfOtherMesh(TPlaceInModel::FromXML(Node)))
            Changed.Include(TypeOf(Node));
    std::set<int> Chosen; // two stored chains may have become one
    for (const TXmlNode& Node : Nodes) {
        const int ID = CheckedInteger(Node.Text(), -1, 0, INT_MAX);
        const TStructureType Type = TypeOf(Node);
        const int Position = CheckedInteger(Node.Attribute(u"Index"), -1, 0, INT_MAX);
        if (ID < 0 || !Node.IsNamed(u"StrId"))
            continue;
        const TPlaceInModel Place = TPlaceInModel::FromXML(Node);
        if (const auto Element = Places.OfStep(Type, Position, Place))
            FItems.push_back({ID, *Element});
        else if (!Changed.Has(Type))
            FItems.push_back({ID, Position < 0 ? TStructureIdentity() : TStructureIdentity(Type, Position)});
        else if (!Place.Mesh.isEmpty())
            for (const TStructure* Found : Places.FindChain(Type, Place))
                if (Chosen.insert(Found->GlobalID).second)
                    FItems.push_back({Found->GlobalID, {Places.Model(), *Found}});
    }
}

std::vector<int> FillStructureIndices(TOutputProjectManager& Project, const TModelComponentSet& Kinds)
{
    const TDataModel& Model = Project.DataModel();
    const auto IsOfKinds = [&](const TStructure& Structure) {
        return Kinds.Has(StructureTypeToElementType(Structure.StructureType()));
    };
    std::vector<int> IDs;
    for (const T3DElemSide& Item : Project.SelectionManager().Elements())
        if (const TStructure* Structure = StructureOf(Model, Item); Structure && IsOfKinds(*Structure))
            IDs.push_back(Structure->GlobalID);
    if (IDs.empty())
        Model.Structures.ForEach([&](const TStructure& Structure) {
            if (IsOfKinds(Structure))
                IDs.push_back(Structure.GlobalID);
        });
    return IDs;
}

QString PartOfStructures(const TEntityRegistry& Entities, std::span<const int> IDs,
                         const TModelComponentSet& Kinds,
                         const std::function<bool(const TStructure&)>& IsShown)
{
    const auto GroupOf = [&](int ID) {
        const auto Parents = Entities.Has(TEntityKind::Structure, ID)
                                 ? Entities.ParentsOf(TEntityKind::Structure, ID)
                                 : std::span<const int>();
        return Parents.empty() ? -1 : Parents.front();
    };
    std::set<int> Named;
    if (!NameOfStructures(Entities, IDs).isEmpty())
        std::ranges::transform(IDs, std::inserter(Named, Named.end()), GroupOf);
    const auto IsNamed = [&](const TStructure& Structure) {
        return Named.empty() ? Kinds.Has(StructureTypeToElementType(Structure.StructureType()))
                             : Named.contains(GroupOf(Structure.GlobalID));
    };
    int Shown = 0, All = 0;
    Entities.DataModel().Structures.ForEach([&](const TStructure& Structure) {
        if (Structure.Enabled && IsNamed(Structure)) {
            ++All;
            Shown += IsShown(Structure);
        }
    });
    return Shown < All ? TranslateFormat("%d of %d elements", Shown, All) : QString();
}

QString NameOfStructures(const TEntityRegistry& Entities, std::span<const int> IDs)
{
    constexpr int MaxNames = 3;
    std::map<int, int> Groups; // by their first structure: a tree may list them in any order
    std::set<int> Seen;
    for (const int ID : std::set(IDs.begin(), IDs.end()))
        if (Entities.Has(TEntityKind::Structure, ID))
            if (const auto Parents = Entities.ParentsOf(TEntityKind::Structure, ID);
                !Parents.empty() && Seen.insert(Parents.front()).second)
                Groups.emplace(ID, Parents.front());
    QStringList Names;
    for (const auto& [ID, Group] : Groups)
        if (const QString& Name = Entities.Groups()[Group].Description; !Names.contains(Name))
            Names += Name;
    return Names.size() > MaxNames ? QString() : Names.join(", ");
}

QString GetStructureNames(const TModelComponentSet& Kinds)
{
    QStringList Captions;
    Kinds.ForEach([&](TElementType Kind) { Captions += CaptionOf(Kind); });
    return Captions.join(", ");
}
