#pragma once

#include "crosssections/CrossSection.h"
#include "documents/structures/VisualizationDataStructures.h"

// The document of a view of structures on a cross section. It owns the cut: call Initialize after moving it.
// Visualization().HasCorrectData() then tells whether the cut meets one of the structures. The camera faces
// a single section.
class TVisualizationDataCSStructures : public TVisualizationDataStructures
{
public:
    // The first four arguments are those of a structures view.
    TVisualizationDataCSStructures(TOutputProjectManager& ProjectManager,
                                   const TDisplayManager* DisplayManager,
                                   const TModelComponentSet& StructureTypes,
                                   const std::optional<std::vector<int>>& StructureIndices,
                                   int CrossSectionNumber, const TCrossSectionPoints& CrossSectionPoints);
    static std::unique_ptr<TVisualizationDataCSStructures> CreateEmpty(TOutputProjectManager& ProjectManager);

    TBaseCrossSection& CrossSectionData() { return FCrossSectionData; }
    const TBaseCrossSection& CrossSectionData() const { return FCrossSectionData; }
    TCrossSectionType CrossSectionType() const { return FCrossSectionData.CrossSectionType(); }

    void ResetView() override;
    QString GetDescription() const override;
    QString SubjectName() const override;
    TTitleTextArray DetermineTitleText() const override;
    // Without visibilities and annotations.
    void SaveToXML(QXmlStreamWriter& Writer) const override;
    void LoadFromXML(const TXmlNode& Root) override;

private:
    void ShowCut();

    TBaseCrossSection FCrossSectionData;
};
