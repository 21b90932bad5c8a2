#include "project/views/StructureIndexList.h"

#include "core/text/Xml.h"
#include "entities/selection/PickedItems.h"
#include "project/OutputProjectManager.h"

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

void TStructureIndexList::SaveToXML(QXmlStreamWriter& Writer) const
{
    for (const TListed& Listed : FItems) {
        Writer.writeStartElement("StrId");
        if (Listed.Type != fsNone) {
            Writer.writeAttribute("Type", QString::number(Listed.Type));
            Writer.writeAttribute("Index", QString::number(Listed.Index));
        }
        Writer.writeCharacters(QString::number(Listed.ID));
        Writer.writeEndElement();
    }
}

void TStructureIndexList::AppendFromXML(const TXmlNode& Parent)
{
    for (const TXmlNode& Node : Parent.Children()) {
        const int ID = CheckedInteger(Node.Text(), -1, 0, INT_MAX);
        const int Type = CheckedInteger(Node.Attribute(u"Type"), fsNone, 0, StructureTypeCount - 1);
        const int Index = CheckedInteger(Node.Attribute(u"Index"), -1, 0, INT_MAX);
        if (ID >= 0 && Node.IsNamed(u"StrId"))
            FItems.push_back(Index < 0 ? TListed{ID} : TListed{ID, TStructureType(Type), Index});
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

QString GetStructureNames(const TModelComponentSet& Kinds)
{
    QStringList Captions;
    Kinds.ForEach([&](TElementType Kind) { Captions += CaptionOf(Kind); });
    return Captions.join(", ");
}
