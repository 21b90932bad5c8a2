/*
 * Decides which structures a results table lists, what a row stands for and in which order the
 * structures come, and stores that choice in XML. The chosen structures and the set of element
 * types are the state that the methods share. Types have to be set before a table entry, because
 * the entry is matched to the kinds that the types stand for. A change of step refreshes the
 * chosen ids; a build then drops the ids that the step lacks, puts the rest in chain order and
 * passes them to the constructor of the table.
 */
#include "tables/results/TableDataStructures.h"

#include "core/text/Xml.h"
#include "entities/tree/EntityModel.h"
#include "model/structures/ChainOrder.h"
#include "project/OutputProjectManager.h"
#include "tables/results/TableConstructorStructures.h"

namespace {

// Plain and structure-specific kinds give the same display type, as the rows here are structure
// rows in both cases. A kind that is not named throws.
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

// Tries the values from 0 to ElementTypeCount - 1, so it relies on the element types being
// numbered without gaps.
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
    // A display type is set here so that a table made without an entry has one that
    // CreateConstructor accepts.
    SetDisplayType(tdStructureNodes);
    FStepChanged = ProjectManager.OnStepChanged.AddHandler(
        [this](int, int) { FStructures.Follow(this->ProjectManager().DataModel().Structures); });
}

TTableDataStructures::TTableDataStructures(TOutputProjectManager& ProjectManager,
                                           std::optional<std::vector<int>> Structures,
                                           const TModelComponentSet& StructureTypes,
                                           const TReportInformation& Entry)
    : TTableDataStructures(ProjectManager)
{
    // The types come first: the fallback to the selection reads FStructureTypes in the next
    // statement, and SetTableType reads it through ListedKinds().
    SetStructureTypes(StructureTypes);
    // An empty list still counts as a list: it gives a table without structures and does not fall
    // back on the selection.
    FStructures = Structures
                      ? TChosenStructures::Of(ProjectManager.DataModel().Structures, *std::move(Structures))
                      : TChosenStructures::Selected(ProjectManager, FStructureTypes);
    SetTableType(Entry);
}

void TTableDataStructures::ListAll()
{
    // This replaces the former choice, ids included. Follow has to come right after it, or the ids
    // would stay empty until the next change of step.
    FStructures = {.WholeKinds = FStructureTypes};
    FStructures.Follow(ProjectManager().DataModel().Structures);
}

// The menus are those of the lowest type.
void TTableDataStructures::SetStructureTypes(const TModelComponentSet& Value)
{
    FStructureTypes = Value;
    std::optional<TElementType> Lowest;
    // value_or keeps the type that was visited first and ignores the later ones. An empty set
    // leaves esBeam.
    Value.ForEach([&](TElementType Type) { Lowest = Lowest.value_or(Type); });
    FElementType = Lowest.value_or(esBeam);
}

void TTableDataStructures::SetTableType(const TReportInformation& Entry)
{
    const TReportInformation& Table = RelatedTable(Entry, ListedKinds());
    // DisplayTypeOf may throw. As it runs before both assignments, the table then keeps its former
    // display type and entry.
    SetDisplayType(DisplayTypeOf(Table.DefaultNSPType));
    FTableType = Table;
}

QString TTableDataStructures::SubjectName() const
{
    return NameOfStructures(*ProjectManager().Model().EntityRegistry(), FStructures.IDs);
}

// --- Building

TContourTypeArray TTableDataStructures::ContourTypes() const
{
    // An entry without contour types gets ctUtot, so the result is never empty.
    return FTableType.ContourTypes.empty() ? TContourTypeArray{ctUtot} : FTableType.ContourTypes;
}

bool TTableDataStructures::HasEnabledStructures() const
{
    const TStructureList& Structures = ProjectManager().DataModel().Structures;
    return std::ranges::any_of(FStructures.IDs, [&](int ID) {
        // The id of a structure that the step does not have gives null here and counts as not
        // enabled.
        const TStructure* Structure = Structures.Find(ID);
        return Structure && Structures.IsEnabled(*Structure);
    });
}

std::vector<int> TTableDataStructures::BuildStructureList() const
{
    const TDataModel& Model = ProjectManager().DataModel();
    std::vector<const TStructure*> Structures;
    // With ids 7, 3 and 9, where the step lacks 9 and has 3 disabled, 7 and 3 go on if disabled
    // structures are shown, and otherwise 7 alone.
    for (const int ID : FStructures.IDs)
        if (const TStructure* Structure = Model.Structures.Find(ID);
            Structure && (FShowDisabledStructures || Model.Structures.IsEnabled(*Structure)))
            Structures.push_back(Structure);
    std::vector<int> IDs;
    // From here on the order of the chains counts, no longer the order in which the ids were
    // chosen.
    for (const TChainElement& Element : InOrderOfChains(Model.Mesh, std::move(Structures)))
        IDs.push_back(Element.Structure->GlobalID);
    return IDs;
}

// Of the walls or kinds that it names.
QStringList TTableDataStructures::HiddenParts() const
{
    // A sorted copy, because binary_search needs order and the chosen ids must keep theirs.
    std::vector<int> Listed = FStructures.IDs;
    std::ranges::sort(Listed);
    const auto IsListed = [&](const TStructure& Structure) {
        return std::ranges::binary_search(Listed, Structure.GlobalID);
    };
    const QString Part =
        PartOfStructures(*ProjectManager().Model().EntityRegistry(), Listed, FStructureTypes, IsListed);
    return Part.isEmpty() ? QStringList() : QStringList(Part);
}

std::unique_ptr<TTableConstructor> TTableDataStructures::CreateConstructor()
{
    const TTableDataType Type = DisplayType();
    if (Type != tdStructureNodes && Type != tdStructureStressPoints && Type != tdStructureElements)
        throw EResultTable("Unexpected display type");
    return std::make_unique<TTableConstructorReportStructure>(
        ProjectManager().ResultData(), ConstructorOptions(), TableDataTypeToNSPType(Type),
        BuildStructureList());
}

// --- Stored views

QString TTableDataStructures::MeshOfNumbers() const
{
    const TModelPlaces Places = ProjectManager().Places();
    QStringList Fingerprints{Places.Mesh()};
    (ListedKinds() - StructuresOfSteps).ForEach([&](TStructureType Type) {
        Fingerprints += Places.StructuresOf(Type);
    });
    return Fingerprints.join(' ');
}

void TTableDataStructures::SaveToXML(QXmlStreamWriter& Writer) const
{
    // An attribute can be written only before the first child element, so this must stay first,
    // and the caller must have just opened the element.
    Writer.writeAttribute("Hint", Hint());
    Writer.writeStartElement("Structures");
    FStructureTypes.ForEach([&](TElementType Type) {
        // A type without an identifier cannot be an element name and is left out, so it is not
        // there on loading either.
        if (const QString Name = IdentifierOf(Type); !Name.isEmpty())
            Writer.writeEmptyElement(Name);
    });
    SaveStructuresToXML(Writer, FStructures, ProjectManager().Places());
    Writer.writeEndElement();
    WriteXmlBoolean(Writer, "ShowDisabledStructures", FShowDisabledStructures);
    SaveSettingsToXML(Writer);
}

void TTableDataStructures::LoadFromXML(const TXmlNode& Root)
{
    const TXmlNode Structures = Root.FindNode(u"Structures");
    // The present types stay if the view has neither of the two forms.
    TModelComponentSet Types = FStructureTypes;
    if (Structures) {
        Types = ElementTypesWhere(
            [&](TElementType Type) { return bool(Structures.FindNode(IdentifierOf(Type))); });
    } else if (Root.FindNode(u"StructureTypes")) { // older files: one bit per type
        // The step through 32 bits prevents sign extension: a stored -1 sets bits 0 to 31 and not
        // 32 to 63. The 64-bit value allows shifts up to 63. A stored 5 gives types 0 and 2.
        const std::uint64_t Bits = std::uint32_t(Root.Integer(u"StructureTypes", 0));
        Types = ElementTypesWhere([&](TElementType Type) { return (Bits >> Type & 1) != 0; });
    }
    SetStructureTypes(Types);
    FShowDisabledStructures = Root.Boolean(u"ShowDisabledStructures", true);
    LoadSettingsFromXML(Root);

    const TModelPlaces Places = ProjectManager().Places();
    FStructures = StructuresFromXML(Structures, Places);
    // The count belongs to this Places object, so it is read after the structures have been looked
    // up through it.
    FLostPlaces += Places.LostCount();
}
