#include "tables/results/TableDataModel.h"

#include "core/text/Xml.h"
#include "project/OutputProjectManager.h"
#include "tables/results/TableConstructorSoil.h"

namespace {

constexpr std::array SoilDisplayTypes{tdElementNodes, tdElementStressPoints, tdSoilElements};

} // namespace

TTableDataModel::TTableDataModel(TOutputProjectManager& ProjectManager) : TTableDataBase(ProjectManager)
{
    FElementType = esSoil_Tr_Front;
}

TTableDataModel::TTableDataModel(TOutputProjectManager& ProjectManager, std::vector<int> SoilElements,
                                 const TReportInformation& Entry)
    : TTableDataModel(ProjectManager)
{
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
    std::vector<int> Elements;
    std::ranges::copy_if(FSoilElements, std::back_inserter(Elements), [&](int Element) {
        return IsValidIndex(Element, Mesh.ElementCount()) && Mesh.IsActive(Element);
    });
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

int TTableDataModel::GetRowHint()
{
    return int(BuildSoilElementList().size()) *
           TElementColumnDataSoilElement::RowsPerElement(ProjectManager().DataModel().Mesh,
                                                         TableDataTypeToNSPType(DisplayType()));
}

void TTableDataModel::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeAttribute("Hint", "Model Table");
    SaveSettingsToXML(Writer);
    Writer.writeStartElement("SoilElements");
    const QString Name = "SoilId";
    for (const int Element : FSoilElements)
        WriteXmlInteger(Writer, Name, Element + 1);
    Writer.writeEndElement();
}

void TTableDataModel::LoadFromXML(const TXmlNode& Root)
{
    LoadSettingsFromXML(Root);
    const auto Stored = Root.Ordinal(u"DisplayType", DisplayType(), tdStructureElements);
    if (std::ranges::count(SoilDisplayTypes, Stored) > 0)
        SetDisplayType(Stored);
    FSoilElements.clear();
    for (const TXmlNode& Node : Root.FindNode(u"SoilElements").Children())
        if (const int Number = CheckedInteger(Node.Text(), 0, 1, INT_MAX);
            Number > 0 && Node.IsNamed(u"SoilId"))
            FSoilElements.push_back(Number - 1);
}

std::unique_ptr<TVisualizationDataBase> TTableDataModel::Clone() const
{
    auto Copy = CreateEmpty(ProjectManager());
    CopySettingsTo(*Copy);
    Copy->FSoilElements = BuildSoilElementList();
    return Copy;
}
