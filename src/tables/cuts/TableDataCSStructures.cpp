#include "tables/cuts/TableDataCSStructures.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"
#include "tables/cuts/TableConstructorCSStructure.h"

TTableDataCSStructures::TTableDataCSStructures(TOutputProjectManager& ProjectManager,
                                               const TCrossSectionPoints& Points, int CrossSectionNumber,
                                               std::optional<std::vector<int>> Structures,
                                               const TModelComponentSet& StructureTypes,
                                               const TReportInformation& Entry)
    : TTableDataStructures(ProjectManager, std::move(Structures), StructureTypes, Entry),
      FCrossSectionData(ProjectManager.DataModel(), CrossSectionNumber, Points, csdmStructure)
{
}

TTableDataCSStructures::TTableDataCSStructures(TOutputProjectManager& ProjectManager)
    : TTableDataStructures(ProjectManager),
      FCrossSectionData(ProjectManager.DataModel(), 0, {}, csdmStructure)
{
}

// --- Building

QString TTableDataCSStructures::Caption() const
{
    const QString Call = CaptionOf(ProjectManager().CallType()), Kinds = StructureTypesText(),
                  Step = EscapeMarkupText(ProjectManager().GetPhaseStepDescription()),
                  Subject = FTableType.DescriptionWithUnits();
    return WithPlaceOfValues(
        Step.isEmpty() ? TranslateFormat("%s, %s cross section, %s", Call, Kinds, Subject)
                       : TranslateFormat("%s, %s cross section, %s, %s", Call, Kinds, Step, Subject),
        nspStructureNode);
}

std::unique_ptr<TTableConstructor> TTableDataCSStructures::CreateConstructor()
{
    std::vector<int> Listed = BuildStructureList();
    std::ranges::sort(Listed);
    TCrossSectionStructureList Pieces =
        FCrossSectionData.BuildStructureList(ProjectManager().DataModel().Structures);
    std::erase_if(Pieces, [&](const TCrossSectionStructure& Piece) {
        return !std::ranges::binary_search(Listed, Piece.Structure);
    });
    return std::make_unique<TTableConstructorCSStructure>(
        ProjectManager().ResultData(), std::move(Pieces),
        TTableConstructorReport::TOptions{Caption(), ContourTypes(), Smoothed()});
}

// --- Copies and stored views

void TTableDataCSStructures::SaveToXML(QXmlStreamWriter& Writer) const
{
    TTableDataStructures::SaveToXML(Writer);
    SaveCrossSectionPointsToXML(FCrossSectionData.GetCSPoints(), Writer);
}

void TTableDataCSStructures::LoadFromXML(const TXmlNode& Root)
{
    TTableDataStructures::LoadFromXML(Root);
    if (const auto Points = LoadCrossSectionPointsFromXML(Root, ProjectManager().DataModel().GenInfo))
        FCrossSectionData.SetCSPoints(*Points);
}

std::unique_ptr<TVisualizationDataBase> TTableDataCSStructures::Clone() const
{
    auto Copy = CreateEmpty(ProjectManager());
    CopyStructuresTo(*Copy);
    Copy->FCrossSectionData.Assign(FCrossSectionData);
    return Copy;
}

void TTableDataCSStructures::SwitchProjectManager(TOutputProjectManager& ProjectManager)
{
    TTableDataStructures::SwitchProjectManager(ProjectManager);
    FCrossSectionData.SwitchModel(ProjectManager.DataModel());
}
