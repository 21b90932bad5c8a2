#pragma once

#include "documents/VisualizationData.h"

// The document of a model view: the soil with its structures, and a result on it.
class TVisualizationDataModel : public TVisualizationData
{
public:
    // Starts from the settings of DisplayManager and shows DisplayType; see TDisplayManagerModel. Both may be
    // null.
    TVisualizationDataModel(TOutputProjectManager& ProjectManager, const TDisplayManager* DisplayManager,
                            const TReportInformation* DisplayType);
    static std::unique_ptr<TVisualizationDataModel> CreateEmpty(TOutputProjectManager& ProjectManager);

    QString GetDescription() const override;
    TTitleTextArray DetermineTitleText() const override;
    TFilterList GetFilters() override;
    std::vector<TNodeStressPoint> GetClosestNodesandStressPoints(const TSvkPoint& Point) const override;
    void SaveToXML(QXmlStreamWriter& Writer) const override;

    // --- Hiding and showing. Each call is one update of the visibility manager. Elements and nodes are given
    // by number; an unknown element changes nothing.
    void DeleteSoilElement(int ElementNumber);
    void DeleteSoilElementCluster(int ElementNumber);
    // All clusters with the ID of the element's.
    void DeleteSoilElementClusterGroup(int ElementNumber);
    // Hides its cluster, except the element and its neighbours.
    void DeleteSoilElementClusterException(int ElementNumber);
    // Shows exactly the elements that use the node.
    void DeleteSoilElementExceptNode(int NodeNumber);
    void AddAdjacentSoilElement(int ElementNumber, int Side);
    void CompleteSoilSelection(bool Visible);
    void DeleteStructure(const TStructure& Structure);
    void DeleteStructureGroup(const TStructureGroup& Group);
    // See VisibleSoilElements.
    std::vector<int> GetVisibleSoilElements(bool IncludeInActive) const;

protected:
    QStringList HiddenParts() const override;
    // For other views of the soil, whose constructors call SetVisualization.
    using TVisualizationData::TVisualizationData;

private:
    TSoilElem FindElement(int Number) const;
    void HideCluster(int Cluster);
};
