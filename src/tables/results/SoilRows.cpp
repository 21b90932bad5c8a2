/*
 * Turns the rows of a soil table into mesh elements, clusters and points, and makes the header
 * columns that go by them. A row leads through its place in the element list to a mesh index, from
 * there to a cluster index, and so to facts about the cluster that were copied when the object was
 * made. The two constructors differ in whether rows stand for numbered points of the mesh or for
 * the caller's own.
 */
#include "tables/results/SoilRows.h"

#include "materials/soil/SoilMaterial.h"
#include "model/MaterialLookup.h"
#include "tablekit/filters/ColumnFilters.h"
#include "tables/results/TableConstructorReport.h"

// The base is initialised before FElements, so the size is read before the list is moved away.
TElementColumnDataSoilElement::TElementColumnDataSoilElement(const TDataModel& Model,
                                                             std::vector<int> Elements, TNSPType Kind)
    : TElementColumnDataList(int(Elements.size()), RowsPerElement(Model.Mesh, Kind)), FModel(Model),
      FElements(std::move(Elements)), FKind(Kind)
{
}

// FKind stays empty here, and that is what makes Number return 0. RowsOfElements must match
// Elements one for one.
TElementColumnDataSoilElement::TElementColumnDataSoilElement(const TDataModel& Model,
                                                             std::vector<int> Elements,
                                                             std::span<const int> RowsOfElements)
    : TElementColumnDataList(RowsOfElements), FModel(Model), FElements(std::move(Elements))
{
}

// Keeps the order of Model.Clusters, because the result is looked up by cluster index, not by ID.
// A cluster without material gets a translated name and an empty key.
auto TElementColumnDataSoilElement::ClusterFactsOf(const TDataModel& Model) -> std::vector<TClusterFacts>
{
    std::vector<TClusterFacts> Facts;
    for (const TCluster& Cluster : Model.Clusters)
        Facts.push_back({Cluster.ID, Cluster.SoilMatNo(), Cluster.SoilMatColor(),
                         Cluster.Material ? Cluster.Material->Identification() : TranslateText("No soil"),
                         Cluster.Material ? Cluster.Material->UniqueID().AsText() : QString()});
    return Facts;
}

int TElementColumnDataSoilElement::RowsPerElement(const TMesh& Mesh, TNSPType Kind)
{
    const TElementTraits& Type = Mesh.ElementType();
    return Kind == nspNode ? Type.NrNodes : Kind == nspStressPoint ? Type.NrStressPoints : 1;
}

// Goes in the order of the listed elements: with 15 rows each and clusters 2, 2, 0, the result is
// rows 0 and 30. A cluster with no listed element gives no row.
std::vector<int> TElementColumnDataSoilElement::FirstRowsOfClusters() const
{
    std::vector<int> Rows;
    std::vector<bool> IsSeen(FClusters.size());
    for (int Element = 0; Element < ElementCount(); ++Element)
        if (const int Index = Cluster({Element}); !IsSeen[Index]) {
            IsSeen[Index] = true;
            Rows.push_back(FirstRowOf(Element));
        }
    return Rows;
}

QString TElementColumnDataSoilElement::AsWideString(const TElementColumnData& Row) const
{
    if (Row.LocalRowIndex == 0)
        return FormatText(FDescriptionFormat, ClusterNumber(Row), ElementID(Row));
    return Row.LocalRowIndex == 1 ? FClusters[Cluster(Row)].Material : QString();
}

int TElementColumnDataSoilElement::Number(const TElementColumnData& Row) const
{
    const TMesh& Mesh = FModel.Mesh;
    if (FKind == nspNode)
        return Mesh.ElementNodes(SoilElement(Row))[Row.LocalEnumeration - 1] + 1;
    // Counts from 1 through the whole mesh: with 12 points per element, the fifth point of element
    // index 2 is 2 * 12 + 5 = 29.
    if (FKind == nspStressPoint)
        return SoilElement(Row) * Mesh.ElementType().NrStressPoints + Row.LocalEnumeration;
    // Tests whether a kind was given, not its value.
    return FKind ? ElementID(Row) : 0;
}

std::unique_ptr<TColumn> TElementColumnDataSoilElement::MakeSoilElementColumn() const
{
    return MakeElementColumn(*this, TranslateText("Soil element"), TranslateText("Soil element to find"),
                             TranslateText("Find soil element"));
}

std::unique_ptr<TColumn> TElementColumnDataSoilElement::MakeSoilMaterialColumn() const
{
    std::map<int, TFilteredMaterial> Materials;
    // Clusters may share a material number; emplace then keeps the first.
    for (const int Row : FirstRowsOfClusters()) {
        const TClusterFacts& Facts = FClusters[Cluster(Items(Row))];
        Materials.emplace(Facts.MatNumber, TFilteredMaterial{Facts.Material, Facts.MaterialKey});
    }
    return MakeMaterialColumn(*this, Materials);
}

std::unique_ptr<TColumn> TElementColumnDataSoilElement::MakeClusterColumn() const
{
    auto Column = MakeNumberColumn(TranslateText("Cluster"), &TElementColumnDataList::ClusterNumber);
    auto Filter = std::make_unique<TEnumColumnFilter>(*Column);
    // Offers clusters without rows in this table, too.
    for (const TClusterFacts& Facts : FClusters)
        Filter->AddValue(Facts.ID, TranslateText("Cluster ") + QString::number(Facts.ID),
                         QString::number(Facts.ID));
    Column->Filter = std::move(Filter);
    Column->Width = 0;
    return Column;
}
