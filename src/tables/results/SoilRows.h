#pragma once

#include "core/text/Translate.h"
#include "model/DataModel.h"
#include "tablekit/columns/ElementColumnData.h"

// The rows of a table of soil elements: one per node (nspNode), per stress point (nspStressPoint) or per
// element (nspSoilElement).
class TElementColumnDataSoilElement : public TElementColumnDataList
{
public:
    // Elements are indices into the mesh.
    TElementColumnDataSoilElement(const TDataModel& Model, std::vector<int> Elements, TNSPType Kind);
    // For points of the caller's own, such as those of a cut. They have no Number.
    TElementColumnDataSoilElement(const TDataModel& Model, std::vector<int> Elements,
                                  std::span<const int> RowsOfElements);
    static int RowsPerElement(const TMesh& Mesh, TNSPType Kind);

    // --- Indices into the model
    int SoilElement(const TElementColumnData& Row) const { return FElements[Row.Element]; }
    int Cluster(const TElementColumnData& Row) const { return FModel.Mesh.ClusterOf(SoilElement(Row)); }
    // The first row of each cluster.
    std::vector<int> FirstRowsOfClusters() const;

    QString AsWideString(const TElementColumnData& Row) const override;
    int ElementID(const TElementColumnData& Row) const override { return SoilElement(Row) + 1; }
    int Number(const TElementColumnData& Row) const override;
    QColor Color(const TElementColumnData& Row) const override { return FClusters[Cluster(Row)].Color; }
    int ClusterNumber(const TElementColumnData& Row) const override { return FClusters[Cluster(Row)].ID; }
    int MatNumber(const TElementColumnData& Row) const override { return FClusters[Cluster(Row)].MatNumber; }

    // --- The row headers that all soil tables have
    std::unique_ptr<TColumn> MakeSoilElementColumn() const;
    std::unique_ptr<TColumn> MakeSoilMaterialColumn() const;
    // Hidden: it is there for its filter.
    std::unique_ptr<TColumn> MakeClusterColumn() const;

private:
    // Copied, because cells are read on many threads and materials belong to the main one.
    struct TClusterFacts
    {
        int ID, MatNumber;
        QColor Color;
        QString Material, MaterialKey;
    };
    static std::vector<TClusterFacts> ClusterFactsOf(const TDataModel& Model);

    const TDataModel& FModel;
    const std::vector<int> FElements;
    const std::optional<TNSPType> FKind;
    const QString FDescriptionFormat = TranslateText("Clus. %d - El. %d");
    const std::vector<TClusterFacts> FClusters = ClusterFactsOf(FModel);
};
