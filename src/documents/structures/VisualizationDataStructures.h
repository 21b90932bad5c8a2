#pragma once

#include "builders/structures/ViewStructures.h"
#include "documents/VisualizationData.h"
#include "project/views/StructureIndexList.h"

// The document of a structures view: chosen structure elements without the soil, and a result on them.
class TVisualizationDataStructures : public TVisualizationData
{
public:
    // Starts from the settings of DisplayManager, which may be null. Without StructureTypes it takes the
    // kinds of the selected elements. Without StructureIndices (ids) it takes the selected structures, or
    // else all of these kinds.
    TVisualizationDataStructures(TOutputProjectManager& ProjectManager, const TDisplayManager* DisplayManager,
                                 const TModelComponentSet& StructureTypes,
                                 const std::optional<std::vector<int>>& StructureIndices);
    static std::unique_ptr<TVisualizationDataStructures> CreateEmpty(TOutputProjectManager& ProjectManager);

    const TModelComponentSet& StructureTypes() const { return FStructures.StructureTypes; }
    const TViewStructures& Structures() const { return FStructures; }
    // The ids of those that the loaded step has, in the order in which they were chosen.
    std::vector<int> StructureIndices() const;
    // "Beam, Plate"
    QString GetStructureNames() const;
    // Only on contour lines of one flat area structure of a 3D model.
    bool CanDisplayScanline() const;

    QString GetDescription() const override;
    QString SubjectName() const override;
    TTitleTextArray DetermineTitleText() const override;
    TFilterList GetFilters() override;
    std::vector<TNodeStressPoint> GetClosestNodesandStressPoints(const TSvkPoint& Point) const override;
    void SaveToXML(QXmlStreamWriter& Writer) const override;
    void LoadFromXML(const TXmlNode& Root) override;

protected:
    // For other views of structures, whose constructors call SetVisualization. The kinds are the display
    // manager's.
    TVisualizationDataStructures(TOutputProjectManager& ProjectManager,
                                 std::unique_ptr<TDisplayManager> DisplayManager,
                                 const std::optional<std::vector<int>>& StructureIndices);
    static TModelComponentSet TypesOrSelected(TOutputProjectManager& ProjectManager,
                                              const TModelComponentSet& StructureTypes);

    // The element "Structures". Load it after the display manager.
    void SaveStructuresToXML(QXmlStreamWriter& Writer) const;
    void LoadStructuresFromXML(const TXmlNode& Root);

private:
    // Also what it was not opened for, of the walls or kinds that it names.
    QStringList HiddenParts() const override;
    bool CanBeSmoothed() const override;
    QString ContractionText() const;

    TViewStructures FStructures;
    TEventLink FStepChanged;
};
