/*
 * Ties mesh, clusters, structures and material sets together: it translates between element
 * numbers and structures, gives clusters their materials, finds soil at a point and clears the
 * soil for another step. Much here depends on order, since a material number is a position among
 * the sets of a class. After ResetSoilData the clusters have no material until ResolveMaterials
 * runs with new numbers.
 */
#include "model/DataModel.h"

#include "materials/MaterialList.h"
#include "materials/soil/SoilMaterial.h"
#include "model/MaterialLookup.h"

// The list exists from the start, because GetStructureMaterial and ResolveMaterials dereference
// the pointer without a test.
TDataModel::TDataModel() : Materials(MakeObject<TSvkMaterialList>()) {}

TDataModel::~TDataModel() = default;

const TSvkMaterial* TDataModel::GetStructureMaterial(const TStructure& Structure) const
{
    return GetStructureMaterialByNumber(*Materials, Structure.StructureType(), Structure.MaterialID);
}

// What the step has added to the mesh, kind by kind in the order in which other programs number it.
static std::vector<std::span<const TStructure>> AddedByStep(const TDataModel& Model)
{
    static constexpr TStructureType In2D[] = {fsWDistLoad, fsDrain, fsWell, fsPrediscDispl},
                                    In3D[] = {fsHingePoint, fsVolumePile, fsWDistLoad, fsPrediscDispl};
    std::vector<std::span<const TStructure>> Kinds;
    for (const TStructureType Type : Model.GenInfo.Is3D ? In3D : In2D) {
        const auto All = Model.Structures.Items(Type);
        // Elements that the mesh has, too, may stand among them: these keep the numbers from there.
        const auto First = std::ranges::find_if(
            All, [&](const TStructure& Each) { return Each.GlobalID >= Model.MeshStructureCount; });
        // Everything from the first new element on is taken, so in each list the elements of the
        // mesh have to stand before those of the step.
        Kinds.emplace_back(First, All.end());
    }
    return Kinds;
}

int TDataModel::NumberOf(const TStructure& Structure) const
{
    // With MeshStructureCount 100, 2 new hinge points and 3 new volume piles in 3D, the second of
    // these piles gets 100 + 2 + 1 = 103. Its position follows from its address, so Structure must
    // be the element in Structures, not a copy.
    int First = MeshStructureCount;
    if (Structure.GlobalID >= First)
        for (const auto Elements : AddedByStep(*this)) {
            if (!Elements.empty() && Elements[0].StructureType() == Structure.StructureType())
                return First + int(&Structure - Elements.data());
            First += int(Elements.size());
        }
    return Structure.GlobalID;
}

const TStructure* TDataModel::FindStructure(int Number) const
{
    if (Number < MeshStructureCount)
        return Structures.Find(Number);
    // Reverses NumberOf: 103 becomes 3, passing the 2 hinge points leaves 1, and index 1 is the
    // second volume pile.
    Number -= MeshStructureCount;
    for (const auto Elements : AddedByStep(*this)) {
        if (Number < std::ssize(Elements))
            return &Elements[Number];
        Number -= int(Elements.size());
    }
    return nullptr;
}

TStressPoint TDataModel::GetStressPoint(int Number, bool IncludeInactive) const
{
    const TStressPoint Point = Mesh.StressPoint(Mesh.FindStressPoint(Number));
    return Point && (IncludeInactive || Mesh.IsActive(Point.ElementIndex())) ? Point : TStressPoint();
}

bool TDataModel::HasSoil() const
{
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        if (Mesh.IsActive(Element))
            return true;
    return false;
}

bool TDataModel::AnySoilIs(bool (*Predicate)(const TSvkMaterial*)) const
{
    return std::ranges::any_of(Clusters, Predicate, &TCluster::Material);
}

TSoilElem TDataModel::FindSoilElementAt(const TSvkPoint& Position, const TSoilSelectFunc& Select) const
{
    const TSoilHash* Hash;
    {
        // The lock covers only the building, so simultaneous first lookups create one tree and
        // searches do not wait for each other. FreeSoilHash must not run during a search, which
        // still uses the tree.
        const std::lock_guard Guard(FSoilHashLock);
        if (!FSoilHash)
            FSoilHash = std::make_unique<TSoilHash>(Mesh);
        Hash = FSoilHash.get();
    }
    return Hash->GetSoilElemAt(Position, Select);
}

void TDataModel::ResolveMaterials()
{
    const std::vector<TMatSoil*> Soils = MaterialsOfType<TMatSoil>(*Materials);
    SoilModelTypes = {};
    for (TCluster& Cluster : Clusters) {
        const int Number = Cluster.RequestedSoilMatNo();
        // Numbers start at 1: with 5 sets, number 5 is Soils[4], while 0 and 6 give null.
        Cluster.Material = Number >= 1 && Number <= int(Soils.size()) ? Soils[Number - 1] : nullptr;
        SoilModelTypes.Include(GetMaterialSoilModelType(Cluster.Material));
    }
}

bool TDataModel::TestSoilMat() const
{
    return std::ranges::all_of(Clusters, [](const TCluster& Cluster) { return Cluster.Material != nullptr; });
}

void TDataModel::BuildClusterBorder()
{
    std::vector<int> MaterialOfCluster;
    for (const TCluster& Cluster : Clusters)
        MaterialOfCluster.push_back(Cluster.SoilMatNo());
    ClusterBorder = BuildClusterBorder3D(Mesh, MaterialOfCluster);
}

void TDataModel::InitializeEmbeddedPilesFootData(std::span<const int> NodeNumbers)
{
    std::unordered_map<int, int> ChainOfNode;
    // Pile rows come second, so at a node that a pile and a row share, the chain of the row
    // replaces that of the pile.
    for (const TStructureType Type : {fsEmbeddedPile, fsEmbeddedPileRow})
        for (const TStructure& Pile : Structures.Items(Type))
            for (int Local = 0; Local < Pile.NodeCount; ++Local)
                ChainOfNode[Pile.Nodes[Local]] = Pile.ChainNo;

    TStructureFootDataArray Feet;
    for (const int Number : NodeNumbers) {
        const auto Pile = ChainOfNode.find(Mesh.FindNode(Number));
        TStructureFootData& Foot = Feet.emplace_back();
        Foot.NodeNo = Number;
        Foot.ChainNo = Pile == ChainOfNode.end() ? -1 : Pile->second;
    }
    EmbeddedPileFeet = {Feet, Feet, Feet};
}

void TDataModel::FreeSoilHash()
{
    const std::lock_guard Guard(FSoilHashLock);
    FSoilHash.reset();
}

void TDataModel::ResetSoilData()
{
    // The tree was built from the mesh as it was, so the next lookup has to build another.
    FreeSoilHash();
    Mesh.ResetStepData();
    Mesh.TruncateNodes(0);
    for (TCluster& Cluster : Clusters) {
        Cluster.DoDraw = true;
        Cluster.SetSoilMatNo(0);
        Cluster.Material = nullptr;
    }
}
