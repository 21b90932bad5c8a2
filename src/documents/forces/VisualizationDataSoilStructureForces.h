#pragma once

#include "builders/forces/VisualizationSoilStructureForces.h"
#include "documents/VisualizationDataModel.h"

// The document of the view of structural forces in volumes: centre lines through the soil of a 2D model, with
// N, Q or M along them.
class TVisualizationDataSoilStructureForces final : public TVisualizationDataModel
{
public:
    // Starts from the settings of DisplayManager, and from the visibility and camera of Parent; both may be
    // null. Throws ESvkException for a 3D project.
    TVisualizationDataSoilStructureForces(TOutputProjectManager& ProjectManager,
                                          const TDisplayManager* DisplayManager,
                                          const TVisualizationData* Parent);
    static std::unique_ptr<TVisualizationDataSoilStructureForces>
    CreateEmpty(TOutputProjectManager& ProjectManager);

    TVisualizationSoilStructureForces& Builder() const
    {
        return static_cast<TVisualizationSoilStructureForces&>(Visualization());
    }
    TDisplayManagerSoilStructure& Display() const
    {
        return static_cast<TDisplayManagerSoilStructure&>(DisplayManager());
    }
    // See TCenterLines::AddLine. The scene follows at the next UpdateScene.
    void AddCenterLine(std::span<const TSvkPoint> Points);

    QString GetDescription() const override;
    QString GetUnitText() const override;
    TTitleTextArray DetermineTitleText() const override;
    void SaveToXML(QXmlStreamWriter& Writer) const override;
    void LoadFromXML(const TXmlNode& Root) override;
    bool HasOwnWorkBeside(const TXmlNode& Stored) const override;

private:
    bool CanBeSmoothed() const override { return true; }
    QString ForceTitle() const;
};
