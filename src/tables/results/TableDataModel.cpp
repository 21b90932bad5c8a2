/*
 * Sets up tables of soil results for a selection of soil elements. SetTableType derives the
 * display type from the entry, and CreateConstructor passes that type on together with the active
 * elements of the selection. FSoil keeps the selection and is resolved against the current mesh at
 * each use, so a table built later follows the loaded step.
 */
#include "tables/results/TableDataModel.h"

#include "core/text/Xml.h"
#include "project/OutputProjectManager.h"
#include "tables/results/TableConstructorSoil.h"

#include <algorithm>

namespace {

constexpr std::array SoilDisplayTypes{tdElementNodes, tdElementStressPoints, tdSoilElements};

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
    FSoil = {std::move(SoilElements), ProjectManager.DataModel().Mesh};
    // In a constructor this call reaches the version of this class, not an override further down.
    SetTableType(Entry);
}

void TTableDataModel::SetTableType(const TReportInformation& Entry)
{
    const TReportInformation& Table = RelatedTable(Entry, {fsSoil});
    const auto Found = std::ranges::find(SoilDisplayTypes, Table.DefaultNSPType, TableDataTypeToNSPType);
    // Tested before anything is assigned, so that a refused entry leaves both the table type and
    // the display type as they were.
    if (Found == SoilDisplayTypes.end())
        throw EResultTable("SetTableType with unexpected source type");
    FTableType = Table;
    SetDisplayType(*Found);
}

QStringList TTableDataModel::HiddenParts() const
{
    return FSoil.LeftOut(ProjectManager().DataModel().Mesh);
}

std::unique_ptr<TTableConstructor> TTableDataModel::CreateConstructor()
{
    // SetDisplayType accepts other types as well; with those the table stays empty.
    if (std::ranges::count(SoilDisplayTypes, DisplayType()) == 0)
        return nullptr;
    return std::make_unique<TTableConstructorReportSoilElement>(
        ProjectManager().ResultData(), ConstructorOptions(), TableDataTypeToNSPType(DisplayType()),
        FSoil.ActiveElements(ProjectManager().DataModel().Mesh));
}

// Counts inactive soil, too: a report asks before it goes to its steps.
int TTableDataModel::GetRowHint()
{
    const TMesh& Mesh = ProjectManager().DataModel().Mesh;
    // Estimates without building the table: 100 marked elements with 15 rows each give 1500.
    const auto Listed = std::ranges::count(FSoil.Marks(Mesh), true);
    return int(Listed) *
           TElementColumnDataSoilElement::RowsPerElement(Mesh, TableDataTypeToNSPType(DisplayType()));
}

void TTableDataModel::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeAttribute("Hint", "Model Table");
    SaveSettingsToXML(Writer);
    FSoil.SaveToXML(Writer, ProjectManager());
}

void TTableDataModel::LoadFromXML(const TXmlNode& Root)
{
    LoadSettingsFromXML(Root);
    // Read after the settings, because loading the entry resets the display type to its default. A
    // stored type that is not for soil is ignored.
    const auto Stored = Root.Ordinal(u"DisplayType", DisplayType());
    if (std::ranges::count(SoilDisplayTypes, Stored) > 0)
        SetDisplayType(Stored);
    const TModelPlaces Places = ProjectManager().Places();
    FSoil.LoadFromXML(Root, Places);
    // Must follow the loading of the selection, during which Places counts its losses. They are
    // added to the filters already lost in LoadSettingsFromXML.
    FLostPlaces += Places.LostCount();
}
