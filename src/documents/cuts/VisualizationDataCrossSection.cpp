#include "documents/cuts/VisualizationDataCrossSection.h"

#include "builders/cuts/VisualizationCrossSection.h"
#include "core/text/MarkupText.h"
#include "documents/ClosestPoints.h"
#include "documents/cuts/CutOfDocument.h"
#include "project/OutputProjectManager.h"
#include "project/views/CutCaption.h"
#include "visualization/settings/DisplayManagerCrossSection.h"

#include <QXmlStreamWriter>

TVisualizationDataCrossSection::TVisualizationDataCrossSection(TOutputProjectManager& ProjectManager,
                                                               const TDisplayManager* DisplayManager,
                                                               const TCrossSectionPoints& Points,
                                                               int CrossSectionNumber)
    : TVisualizationData(ProjectManager,
                         std::make_unique<TDisplayManagerCrossSection>(
                             DisplayManager, TDisplayManager::FillDisplayManProjectData(
                                                 ProjectManager.ResultData(), Points.CSType))),
      FCrossSectionData(ProjectManager.DataModel(), CrossSectionNumber, Points, csdmSoil)
{
    if (Is3D())
        SetVisualization(std::make_unique<TVisualizationCrossSection3D>(ProjectManager, BuilderParts(),
                                                                        FCrossSectionData));
    else
        SetVisualization(std::make_unique<TVisualizationCrossSection2D>(ProjectManager, BuilderParts(),
                                                                        FCrossSectionData));
    FaceCut(PlotWorld(), FCrossSectionData);
}

void TVisualizationDataCrossSection::ResetView()
{
    TVisualizationData::ResetView();
    FaceCut(PlotWorld(), FCrossSectionData);
}

std::unique_ptr<TVisualizationDataCrossSection>
TVisualizationDataCrossSection::CreateEmpty(TOutputProjectManager& ProjectManager)
{
    return std::make_unique<TVisualizationDataCrossSection>(ProjectManager, nullptr, TCrossSectionPoints());
}

QString TVisualizationDataCrossSection::SideOfSoil() const
{
    return SideOfCut(FCrossSectionData.BuildCrossSectionList().ShownSide);
}

QString TVisualizationDataCrossSection::GetDescription() const
{
    return MarkupToPlainText(
        CutCaption(ProjectManager(), FCrossSectionData, DisplayManager().GetTitle() + SideOfSoil()));
}

TTitleTextArray TVisualizationDataCrossSection::DetermineTitleText() const
{
    TTitleTextArray Lines = TVisualizationData::DetermineTitleText();
    Lines[0] += SideOfSoil() + LayersOfCut(FCrossSectionData.GetCSPoints(), DataModel());
    return Lines;
}

// The crosses on a cut are interpolated between nodes, unlike those of the model.
bool TVisualizationDataCrossSection::CanBeSmoothed() const
{
    return ShowsPrincipalDirections(DisplayManager().PlotType()) || TVisualizationData::CanBeSmoothed();
}

std::optional<std::vector<int>> TVisualizationDataCrossSection::SoilInView() const
{
    return FCrossSectionData.BuildCrossSectionList().Elements();
}

std::vector<TNodeStressPoint>
TVisualizationDataCrossSection::GetClosestNodesandStressPoints(const TSvkPoint& Point) const
{
    // The point may be typed, and lie beside the cut.
    const TMesh& Mesh = DataModel().Mesh;
    std::vector<int> Active;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        if (Mesh.IsActive(Element))
            Active.push_back(Element);
    TClosestPoints Closest(Point);
    Closest.AddSoil(Mesh, Active);
    return Closest.Points();
}

void TVisualizationDataCrossSection::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeAttribute("Hint", "CrossSection");
    TVisualizationData::SaveToXML(Writer);
    FCrossSectionData.SaveToXML(Writer);
}

void TVisualizationDataCrossSection::LoadFromXML(const TXmlNode& Root)
{
    FCrossSectionData.LoadFromXML(Root);
    TVisualizationData::LoadFromXML(Root);
    auto& Display = static_cast<TDisplayManagerCrossSection&>(DisplayManager());
    Display.SetCrossSectionType(CrossSectionType());
    Display.SetPlotTypes();
}
