#include "project/views/StructureIndexList.h"

#include "core/text/Xml.h"
#include "entities/selection/PickedItems.h"
#include "entities/selection/SelectionManager.h"
#include "entities/tree/EntityModel.h"
#include "model/ModelPlaces.h"
#include "project/OutputProjectManager.h"

#include <set>

TStructureIndexList::TStructureIndexList(const TStructureList& Structures, std::span<const int> IDs)
{
    for (const int ID : IDs) {
        TListed& Listed = FItems.emplace_back(TListed{ID});
        if (const TStructure* Structure = Structures.Find(ID)) {
            Listed.Type = Structure->StructureType();
            Listed.Index = int(Structure - Structures.Items(Listed.Type).data());
        }
    }
}

std::vector<int> TStructureIndexList::IDs(const TStructureList& Structures) const
{
    std::vector<int> Found;
    for (const auto& [ID, Type, Index] : FItems) {
        if (Type == fsNone && Structures.Find(ID))
            Found.push_back(ID);
        else if (Type != fsNone && Index < Structures.Count(Type))
            Found.push_back(Structures.Items(Type)[Index].GlobalID);
    }
    return Found;
}

void TStructureIndexList::SaveToXML(QXmlStreamWriter& Writer, const TModelPlaces& Places) const
{
    std::set<std::pair<TStructureType, int>> Chains;
    for (const TListed& Listed : FItems) {
        Writer.writeStartElement("StrId");
        if (Listed.Type != fsNone) {
            Writer.writeAttribute("Type", QString::number(Listed.Type));
            Writer.writeAttribute("Index", QString::number(Listed.Index));
            const auto Elements = Places.Model().Structures.Items(Listed.Type);
            if (Listed.Index < std::ssize(Elements) &&
                Chains.emplace(Listed.Type, Elements[Listed.Index].ChainNo).second)
                Places.OfStructure(Elements[Listed.Index]).SaveToXML(Writer);
        }
        Writer.writeCharacters(QString::number(Listed.ID));
        Writer.writeEndElement();
    }
}

void TStructureIndexList::AppendFromXML(const TXmlNode& Parent, const TModelPlaces& Places)
{
    const std::vector<TXmlNode> Nodes = Parent.Children();
    const bool IsOtherMesh = std::ranges::any_of(Nodes, [&](const TXmlNode& Node) {
        return Node.HasAttribute(u"mesh") && Places.IsOfOtherMesh(TPlaceInModel::FromXML(Node));
    });
    std::set<int> Chosen; // two stored chains may have become one
    for (const TXmlNode& Node : Nodes) {
        const int ID = CheckedInteger(Node.Text(), -1, 0, INT_MAX);
        const auto Type =
            TStructureType(CheckedInteger(Node.Attribute(u"Type"), fsNone, 0, StructureTypeCount - 1));
        const int Index = CheckedInteger(Node.Attribute(u"Index"), -1, 0, INT_MAX);
        if (ID < 0 || !Node.IsNamed(u"StrId"))
            continue;
        if (!IsOtherMesh)
            FItems.push_back(Index < 0 ? TListed{ID} : TListed{ID, Type, Index});
        else if (Node.HasAttribute(u"mesh"))
            for (const TStructure* Found : Places.FindChain(Type, TPlaceInModel::FromXML(Node)))
                if (const int Position = int(Found - Places.Model().Structures.Items(Type).data());
                    Chosen.insert(Found->GlobalID).second)
                    FItems.push_back({Found->GlobalID, Type, Position});
    }
}

std::vector<int> FillStructureIndices(TOutputProjectManager& Project, const TModelComponentSet& Kinds)
{
    const TDataModel& Model = Project.DataModel();
    std::vector<int> IDs;
    for (const T3DElemSide& Item : Project.SelectionManager().Elements())
        if (const TStructure* Structure = StructureOf(Model, Item))
            IDs.push_back(Structure->GlobalID);
    if (IDs.empty())
        Model.Structures.ForEach([&](const TStructure& Structure) {
            if (Kinds.Has(StructureTypeToElementType(Structure.StructureType())))
                IDs.push_back(Structure.GlobalID);
        });
    return IDs;
}

QString NameOfStructures(const TEntityRegistry& Entities, std::span<const int> IDs)
{
    constexpr int MaxNames = 3;
    std::set<int> Groups;
    for (const int ID : IDs)
        if (Entities.Has(TEntityKind::Structure, ID))
            if (const auto Parents = Entities.ParentsOf(TEntityKind::Structure, ID); !Parents.empty())
                Groups.insert(Parents.front());
    QStringList Names;
    for (const int Group : Groups)
        if (const QString Name = Entities.Groups()[Group].Description; !Names.contains(Name))
            Names += Name;
    return Names.size() > MaxNames ? QString() : Names.join(", ");
}

QString GetStructureNames(const TModelComponentSet& Kinds)
{
    QStringList Captions;
    Kinds.ForEach([&](TElementType Kind) { Captions += CaptionOf(Kind); });
    return Captions.join(", ");
}
