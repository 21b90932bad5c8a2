#pragma once

#include "documents/VisualizationDataModel.h"

// The document of a work-plane view: one horizontal plane of a layered 3D model, seen from above at first.
class TVisualizationDataWorkplane final : public TVisualizationDataModel
{
public:
    // Workplane is an index. Shows DisplayType, else what DisplayManager shows; both may be null. Throws
    // ESvkException for a plane that the project does not have, as LoadFromXML does.
    TVisualizationDataWorkplane(TOutputProjectManager& ProjectManager, int Workplane,
                                const TDisplayManager* DisplayManager, const TReportInformation* DisplayType);
    static std::unique_ptr<TVisualizationDataWorkplane> CreateEmpty(TOutputProjectManager& ProjectManager);

    int Workplane() const { return DisplayManager().CurrentWorkplane(); }
    // The indices of the plane's soil elements, inactive ones included.
    std::vector<int> SoilElements() const;
    std::optional<std::vector<int>> SoilInView() const override { return SoilElements(); }
    // Without those that the user has hidden.
    std::vector<int> ShownSoilElements() const;

    void ResetView() override;
    QString GetDescription() const override;
    TTitleTextArray DetermineTitleText() const override;
    void SaveToXML(QXmlStreamWriter& Writer) const override;
    void LoadFromXML(const TXmlNode& Root) override;

private:
    void CheckWorkplane() const;
    QString PlaneText() const;
};
