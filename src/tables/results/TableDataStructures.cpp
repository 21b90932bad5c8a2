#include "tables/results/TableDataStructures.h"

#include "core/text/Xml.h"
#include "entities/selection/PickedItems.h"
#include "project/OutputProjectManager.h"
#include "tables/results/TableConstructorStructures.h"

namespace {

TTableDataType DisplayTypeOf(TNSPType Kind)
{
    switch (Kind) {
    case nspNode:
    case nspStructureNode:
        return tdStructureNodes;
    case nspStressPoint:
    case nspStructureStressPoint:
        return tdStructureStressPoints;
    case nspStructureElement:
        return tdStructureElements;
    default:
        throw EResultTable("TTableDataStructures: Wrong Table Type " + QString::number(Kind));
    }
}

template <typename TPredicate> TModelComponentSet ElementTypesWhere(TPredicate IsMember)
{
    TModelComponentSet Types;
    for (int Type = 0; Type < ElementTypeCount; ++Type)
        if (IsMember(TElementType(Type)))
            Types.Include(TElementType(Type));
    return Types;
}

} // namespace

TTableDataStructures::TTableDataStructures(TOutputProjectManager& ProjectManager)
    : TTableDataBase(ProjectManager)
{
    SetDisplayType(tdStructureNodes);
}

TTableDataStructures::TTableDataStructures(TOutputProjectManager& ProjectManager,
                                           std::optional<std::vector<int>> Structures,
                                           const TModelComponentSet& StructureTypes,
                                           const TReportInformation& Entry)
    : TTableDataStructures(ProjectManager)
{
    SetStructureTypes(StructureTypes);
    for (const int ID : Structures ? std::move(*Structures) : CollectStructures())
        FStructureIndices.push_back(ListedOf(ID));
    SetTableType(Entry);
}

// The menus are those of the lowest type.
void TTableDataStructures::SetStructureTypes(const TModelComponentSet& Value)
{
    FStructureTypes = Value;
    std::optional<TElementType> Lowest;
    Value.ForEach([&](TElementType Type) { Lowest = Lowest.value_or(Type); });
    FElementType = Lowest.value_or(esBeam);
}

std::vector<int> TTableDataStructures::CollectStructures() const
{
    const TDataModel& Model = ProjectManager().DataModel();
    std::vector<int> Structures;
    for (const T3DElemSide& Item : ProjectManager().SelectionManager().Elements())
        if (const TStructure* Structure = StructureOf(Model, Item))
            Structures.push_back(Structure->GlobalID);
    if (Structures.empty())
        Model.Structures.ForEach([&](const TStructure& Structure) {
            if (FStructureTypes.Has(StructureTypeToElementType(Structure.StructureType())))
                Structures.push_back(Structure.GlobalID);
        });
    return Structures;
}

TTableDataStructures::TListed TTableDataStructures::ListedOf(int ID) const
{
    const TStructureList& All = ProjectManager().DataModel().Structures;
    const TStructure* Structure = All.Find(ID);
    if (!Structure)
        return {ID};
    const TStructureType Type = Structure->StructureType();
    return {ID, Type, int(Structure - All.Items(Type).data())};
}

const TStructure* TTableDataStructures::Find(const TListed& Listed) const
{
    const TStructureList& All = ProjectManager().DataModel().Structures;
    if (Listed.Type == fsNone)
        return All.Find(Listed.ID);
    return Listed.Index < All.Count(Listed.Type) ? &All.Items(Listed.Type)[Listed.Index] : nullptr;
}

void TTableDataStructures::SetTableType(const TReportInformation& Entry)
{
    const TReportInformation& Table =
        RelatedTable(Entry, ElementTypesToStructureTypes(Is3D(), FStructureTypes));
    SetDisplayType(DisplayTypeOf(Table.DefaultNSPType));
    FTableType = Table;
}

// --- Building

TContourTypeArray TTableDataStructures::ContourTypes() const
{
    return FTableType.ContourTypes.empty() ? TContourTypeArray{ctUtot} : FTableType.ContourTypes;
}

std::vector<int> TTableDataStructures::BuildStructureList() const
{
    const TStructureList& All = ProjectManager().DataModel().Structures;
    std::vector<int> Structures;
    for (const TListed& Listed : FStructureIndices)
        if (const TStructure* Structure = Find(Listed);
            Structure && (FShowDisabledStructures || All.IsEnabled(*Structure)))
            Structures.push_back(Structure->GlobalID);
    return Structures;
}

QString TTableDataStructures::StructureTypesText() const
{
    QStringList Captions;
    FStructureTypes.ForEach([&](TElementType Type) { Captions += CaptionOf(Type); });
    return Captions.join(", ");
}

std::unique_ptr<TTableConstructor> TTableDataStructures::CreateConstructor()
{
    const TTableDataType Type = DisplayType();
    if (Type != tdStructureNodes && Type != tdStructureStressPoints && Type != tdStructureElements)
        throw EResultTable("Unexpected display type");
    return std::make_unique<TTableConstructorReportStructure>(
        ProjectManager().ResultData(), ConstructorOptions(StructureTypesText()), TableDataTypeToNSPType(Type),
        BuildStructureList());
}

// --- Copies and stored views

void TTableDataStructures::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeAttribute("Hint", Hint());
    Writer.writeStartElement("Structures");
    FStructureTypes.ForEach([&](TElementType Type) {
        if (const QString Name = IdentifierOf(Type); !Name.isEmpty())
            Writer.writeEmptyElement(Name);
    });
    for (const TListed& Listed : FStructureIndices) {
        Writer.writeStartElement("StrId");
        if (Listed.Type != fsNone) {
            Writer.writeAttribute("Type", QString::number(Listed.Type));
            Writer.writeAttribute("Index", QString::number(Listed.Index));
        }
        Writer.writeCharacters(QString::number(Listed.ID));
        Writer.writeEndElement();
    }
    Writer.writeEndElement();
    SaveSettingsToXML(Writer);
}

void TTableDataStructures::LoadFromXML(const TXmlNode& Root)
{
    const TXmlNode Structures = Root.FindNode(u"Structures");
    TModelComponentSet Types = FStructureTypes;
    if (Structures) {
        Types = ElementTypesWhere(
            [&](TElementType Type) { return bool(Structures.FindNode(IdentifierOf(Type))); });
    } else if (Root.FindNode(u"StructureTypes")) { // older files: one bit per type
        const std::uint64_t Bits = std::uint32_t(Root.Integer(u"StructureTypes", 0));
        Types = ElementTypesWhere([&](TElementType Type) { return (Bits >> Type & 1) != 0; });
    }
    SetStructureTypes(Types);
    LoadSettingsFromXML(Root);

    FStructureIndices.clear();
    for (const TXmlNode& Node : Structures.Children()) {
        const int ID = CheckedInteger(Node.Text(), -1, 0, INT_MAX);
        const int Type = CheckedInteger(Node.Attribute(u"Type"), fsNone, 0, StructureTypeCount - 1);
        const int Index = CheckedInteger(Node.Attribute(u"Index"), -1, 0, INT_MAX);
        if (ID >= 0 && Node.IsNamed(u"StrId"))
            FStructureIndices.push_back(Index < 0 ? TListed{ID} : TListed{ID, TStructureType(Type), Index});
    }
}

std::unique_ptr<TVisualizationDataBase> TTableDataStructures::Clone() const
{
    auto Copy = CreateEmpty(ProjectManager());
    CopyStructuresTo(*Copy);
    return Copy;
}

void TTableDataStructures::CopyStructuresTo(TTableDataStructures& Other) const
{
    CopySettingsTo(Other);
    Other.FStructureIndices = FStructureIndices;
    Other.FStructureTypes = FStructureTypes;
}
