/*
 * Shows structures where a cross section meets them. The structures, their kinds and the handling
 * of steps come from the base class; this class adds the cut, gives both to its own builder and
 * turns the camera to the cut. Descriptions, names and titles take the text of the structures view
 * and add the cut. Saving and loading treat the same parts in the same order, with the cut last.
 */
#include "documents/structures/VisualizationDataCSStructures.h"

#include "builders/structures/Diagrams.h"
#include "builders/structures/VisualizationCSStructures.h"
#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "documents/cuts/CutOfDocument.h"
#include "project/OutputProjectManager.h"
#include "project/views/CutCaption.h"
#include "visualization/settings/DisplayManagerStructures.h"

TVisualizationDataCSStructures::TVisualizationDataCSStructures(
    TOutputProjectManager& ProjectManager, const TDisplayManager* DisplayManager,
    const TModelComponentSet& StructureTypes, const std::optional<std::vector<int>>& StructureIndices,
    int CrossSectionNumber, const TCrossSectionPoints& CrossSectionPoints)
    : TVisualizationDataStructures(ProjectManager,
                                   std::make_unique<TDisplayManagerCSStructures>(
                                       DisplayManager,
                                       TDisplayManager::FillDisplayManProjectData(ProjectManager.ResultData(),
                                                                                  CrossSectionPoints.CSType),
                                       TypesOrSelected(ProjectManager, StructureTypes)),
                                   StructureIndices),
      FCrossSectionData(ProjectManager.DataModel(), CrossSectionNumber, CrossSectionPoints, csdmStructure)
{
    // The base constructor used above chooses the structures but sets no builder. It is made here,
    // when both the structures and FCrossSectionData exist.
    SetVisualization(std::make_unique<TVisualizationCSStructures>(ProjectManager, BuilderParts(),
                                                                  Structures(), FCrossSectionData));
    ShowCut();
}

// The diagrams of several sections would cover each other in a camera that faces them.
void TVisualizationDataCSStructures::ShowCut()
{
    if (!FCrossSectionData.MultiLayer())
        FaceCut(PlotWorld(), FCrossSectionData);
}

void TVisualizationDataCSStructures::ResetView()
{
    // The base class resets the camera first; the other way round it would undo the turn towards
    // the cut.
    TVisualizationDataStructures::ResetView();
    ShowCut();
}

std::unique_ptr<TVisualizationDataCSStructures>
TVisualizationDataCSStructures::CreateEmpty(TOutputProjectManager& ProjectManager)
{
    // Empty kinds and no indices make the constructors fall back on the current selection, until
    // LoadFromXML replaces it.
    return std::make_unique<TVisualizationDataCSStructures>(ProjectManager, nullptr, TModelComponentSet(),
                                                            std::nullopt, 0, TCrossSectionPoints());
}

QString TVisualizationDataCSStructures::GetDescription() const
{
    const QString CallType = CaptionOf(ProjectManager().CallType());
    const QString PhaseStep = ProjectManager().GetPhaseStepDescription();
    // The description is plain text, while titles carry markup.
    const QString Title = MarkupToPlainText(TitleOf(DisplayManager()));
    // Without a phase and step the shorter format is used, which avoids an empty item between two
    // commas.
    return (PhaseStep.isEmpty()
                ? TranslateFormat("%s, %s cross section, %s", CallType, GetStructureNames(), Title)
                : TranslateFormat("%s, %s cross section, %s, %s", CallType, GetStructureNames(), PhaseStep,
                                  Title)) +
           ", " + PlaceOfCut(FCrossSectionData.GetCSPoints(), DataModel());
}

QString TVisualizationDataCSStructures::SubjectName() const
{
    return NameOnCut(TVisualizationDataStructures::SubjectName(), FCrossSectionData.ID());
}

TTitleTextArray TVisualizationDataCSStructures::DetermineTitleText() const
{
    TTitleTextArray Lines = TVisualizationDataStructures::DetermineTitleText();
    Lines[0] += LayersOfCut(FCrossSectionData.GetCSPoints(), DataModel());
    return Lines;
}

void TVisualizationDataCSStructures::SaveToXML(QXmlStreamWriter& Writer) const
{
    // Writes the parts itself instead of calling SaveToXML of the base class, which would add a
    // second Hint attribute to the same element.
    Writer.writeAttribute("Hint", "StructureCrossSection");
    DisplayManager().SaveToXML(Writer);
    PlotWorld().SaveToXML(Writer);
    VisibilityManager().SaveToXML(Writer);
    SaveStructuresToXML(Writer);
    FCrossSectionData.SaveToXML(Writer);
}

void TVisualizationDataCSStructures::LoadFromXML(const TXmlNode& Root)
{
    // The display settings have to be loaded before LoadStructuresFromXML, which takes the kinds
    // of structures from them.
    DisplayManager().LoadFromXML(Root);
    PlotWorld().LoadFromXML(Root);
    // Kept in a variable because the loss is counted while the visibilities are read.
    // LoadStructuresFromXML adds its own losses separately.
    const TModelPlaces Places = ProjectManager().Places();
    VisibilityManager().LoadFromXML(Root, Places);
    FLostPlaces += Places.LostCount();
    LoadStructuresFromXML(Root);
    FCrossSectionData.LoadFromXML(Root);
}
