#pragma once

#include "crosssections/CrossSection.h"
#include "documents/VisualizationData.h"

// The document of a view of a cut through the soil. After changing the cut, call Initialize.
class TVisualizationDataCrossSection final : public TVisualizationData
{
public:
    // Starts from the settings of DisplayManager, which may be null. The camera faces the cut.
    TVisualizationDataCrossSection(TOutputProjectManager& ProjectManager,
                                   const TDisplayManager* DisplayManager, const TCrossSectionPoints& Points,
                                   int CrossSectionNumber = 0);
    static std::unique_ptr<TVisualizationDataCrossSection> CreateEmpty(TOutputProjectManager& ProjectManager);

    // Its structure list is up to date while the view shows the structures on the cut.
    TBaseCrossSection& CrossSectionData() { return FCrossSectionData; }
    const TBaseCrossSection& CrossSectionData() const { return FCrossSectionData; }
    TCrossSectionType CrossSectionType() const { return FCrossSectionData.CrossSectionType(); }

    void ResetView() override;
    QString GetDescription() const override;
    TTitleTextArray DetermineTitleText() const override;
    std::optional<std::vector<int>> SoilInView() const override;
    // Those of the elements that it cuts.
    std::vector<TNodeStressPoint> GetClosestNodesandStressPoints(const TSvkPoint& Point) const override;
    void SaveToXML(QXmlStreamWriter& Writer) const override;
    void LoadFromXML(const TXmlNode& Root) override;

private:
    bool CanBeSmoothed() const override;
    // What the title says of the side that the cut shows in the loaded step.
    QString SideOfSoil() const;

    mutable TBaseCrossSection FCrossSectionData; // cuts when it is asked
};
