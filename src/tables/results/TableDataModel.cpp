#include "tables/results/TableDataModel.h"

#include "core/text/Xml.h"
#include "project/OutputProjectManager.h"
#include "tables/results/TableConstructorSoil.h"

#include <ranges>

namespace {

constexpr std::array SoilDisplayTypes{tdElementNodes, tdElementStressPoints, tdSoilElements};

// Longer lists are stored as runs: with a node for each element, a large mesh takes 100 MB and seconds to
// read, whenever its project is opened.
constexpr std::size_t MaxElementsStoredSingly = 5'000;

bool IsAscending(std::span<const int> Elements)
{
    return std::ranges::adjacent_find(Elements, std::greater_equal()) == Elements.end();
}

// In turn, how many elements of the mesh are left out and how many are listed: "0 120 15 3".
QString RunsOf(std::span<const int> Elements)
{
    QString Text;
    int Next = 0;
    for (std::size_t First = 0, End = 1; First < Elements.size(); First = End++) {
        while (End < Elements.size() && Elements[End] == Elements[End - 1] + 1)
            ++End;
        Text += QString::number(Elements[First] - Next) + ' ' + QString::number(End - First) + ' ';
        Next = Elements[End - 1] + 1;
    }
    return Text.trimmed();
}

// Stops at the end of the mesh, and at a word that is no length.
std::vector<int> ElementsOfRuns(const QString& Runs, int ElementCount)
{
    std::vector<int> Elements;
    int Next = 0;
    bool IsListed = false;
    for (const QStringView Word : qTokenize(Runs.simplified(), u' ')) {
        const int Length = std::min(CheckedInteger(Word, -1, 0, INT_MAX), ElementCount - Next);
        if (Length < 0)
            break;
        for (int Element = Next; IsListed && Element < Next + Length; ++Element)
            Elements.push_back(Element);
        Next += Length;
        IsListed = !IsListed;
    }
    return Elements;
}

} // namespace

TTableDataModel::TTableDataModel(TOutputProjectManager& ProjectManager) : TTableDataBase(ProjectManager)
{
    FElementType = esSoil_Tr_Front;
}

TTableDataModel::TTableDataModel(TOutputProjectManager& ProjectManager,
                                 std::optional<std::vector<int>> SoilElements,
                                 const TReportInformation& Entry)
    : TTableDataModel(ProjectManager)
{
    if (SoilElements && std::ssize(*SoilElements) != ProjectManager.DataModel().Mesh.ElementCount())
        FSoilElements = std::move(SoilElements);
    SetTableType(Entry);
}

void TTableDataModel::SetTableType(const TReportInformation& Entry)
{
    const TReportInformation& Table = RelatedTable(Entry, {fsSoil});
    const auto Found = std::ranges::find(SoilDisplayTypes, Table.DefaultNSPType, TableDataTypeToNSPType);
    if (Found == SoilDisplayTypes.end())
        throw EResultTable("SetTableType with unexpected source type");
    FTableType = Table;
    SetDisplayType(*Found);
}

std::vector<int> TTableDataModel::BuildSoilElementList() const
{
    const TMesh& Mesh = ProjectManager().DataModel().Mesh;
    const auto IsListed = [&](int Element) {
        return IsValidIndex(Element, Mesh.ElementCount()) && Mesh.IsActive(Element);
    };
    std::vector<int> Elements;
    if (FSoilElements)
        std::ranges::copy_if(*FSoilElements, std::back_inserter(Elements), IsListed);
    else
        std::ranges::copy_if(std::views::iota(0, Mesh.ElementCount()), std::back_inserter(Elements),
                             IsListed);
    return Elements;
}

std::unique_ptr<TTableConstructor> TTableDataModel::CreateConstructor()
{
    if (std::ranges::count(SoilDisplayTypes, DisplayType()) == 0)
        return nullptr;
    return std::make_unique<TTableConstructorReportSoilElement>(
        ProjectManager().ResultData(), ConstructorOptions(), TableDataTypeToNSPType(DisplayType()),
        BuildSoilElementList());
}

// Counts inactive soil, too: a report asks before it goes to its steps.
int TTableDataModel::GetRowHint()
{
    const int ElementCount = ProjectManager().DataModel().Mesh.ElementCount();
    const auto Listed =
        FSoilElements ? std::ranges::count_if(
                            *FSoilElements, [&](int Element) { return IsValidIndex(Element, ElementCount); })
                      : ElementCount;
    return int(Listed) * TElementColumnDataSoilElement::RowsPerElement(ProjectManager().DataModel().Mesh,
                                                                       TableDataTypeToNSPType(DisplayType()));
}

void TTableDataModel::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeAttribute("Hint", "Model Table");
    SaveSettingsToXML(Writer);
    Writer.writeStartElement("SoilElements");
    if (FSoilElements) {
        const bool IsLong = FSoilElements->size() > MaxElementsStoredSingly && IsAscending(*FSoilElements);
        if (IsLong || FSoilElements->empty()) { // no child at all stands for all elements
            Writer.writeTextElement("Runs", RunsOf(*FSoilElements));
        } else {
            const QString Name = "SoilId";
            for (const int Element : *FSoilElements)
                WriteXmlInteger(Writer, Name, Element + 1);
        }
        std::vector<std::uint8_t> IsListed(ProjectManager().DataModel().Mesh.ElementCount());
        for (const int Element : *FSoilElements)
            if (IsValidIndex(Element, std::ssize(IsListed)))
                IsListed[Element] = true;
        ProjectManager().Places().SaveClustersToXML(Writer, [&](int Element) { return IsListed[Element]; });
    }
    Writer.writeEndElement();
}

void TTableDataModel::LoadFromXML(const TXmlNode& Root)
{
    LoadSettingsFromXML(Root);
    const auto Stored = Root.Ordinal(u"DisplayType", DisplayType(), tdStructureElements);
    if (std::ranges::count(SoilDisplayTypes, Stored) > 0)
        SetDisplayType(Stored);
    const TXmlNode List = Root.FindNode(u"SoilElements");
    if (const TModelPlaces Places = ProjectManager().Places();
        Places.IsOfOtherMesh(TPlaceInModel::FromXML(List.FindNode(u"Cluster")))) {
        const std::vector<std::uint8_t> IsListed = Places.ElementsFromXML(List);
        FSoilElements.emplace();
        for (int Element = 0; Element < std::ssize(IsListed); ++Element)
            if (IsListed[Element])
                FSoilElements->push_back(Element);
        return;
    }
    FSoilElements.reset();
    if (const TXmlNode Runs = List.FindNode(u"Runs"))
        FSoilElements = ElementsOfRuns(Runs.Text(), ProjectManager().DataModel().Mesh.ElementCount());
    for (const TXmlNode& Node : List.Children())
        if (const int Number = CheckedInteger(Node.Text(), 0, 1, INT_MAX);
            Number > 0 && Node.IsNamed(u"SoilId")) {
            if (!FSoilElements)
                FSoilElements.emplace();
            FSoilElements->push_back(Number - 1);
        }
}

std::unique_ptr<TVisualizationDataBase> TTableDataModel::Clone() const
{
    auto Copy = CreateEmpty(ProjectManager());
    CopySettingsTo(*Copy);
    Copy->FSoilElements = FSoilElements;
    return Copy;
}
