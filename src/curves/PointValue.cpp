#include "curves/PointValue.h"

#include "entities/selection/SelectionManager.h"
#include "loading/projects/ProjectManager.h"
#include "results/HiddenMaterial.h"
#include "results/ResultInfo.h"
#include "results/SkippedResults.h"
#include "results/SoilResultPoint.h"
#include "results/Strains.h"

namespace {

constexpr double NoValue = TResultPoint::NoValue;

int LocalIndex(std::span<const std::int32_t> Nodes, int Node)
{
    const auto Found = std::ranges::find(Nodes, Node);
    return Found == Nodes.end() ? -1 : int(Found - Nodes.begin());
}

// A soil stress point that computes the strains of its own element, not those of the whole mesh.
class TSingleStressPoint final : public TResultPoint
{
public:
    TSingleStressPoint(const TResultData& Results, const TResultEntity& Entity, const TQueryOptions& Options)
        : TResultPoint(Results.Model().GenInfo, Results.Model().CalcInfo), FResults(Results), FEntity(Entity),
          FPoint(Results, Entity, Options)
    {
    }

    double OwnScalar(TContourType Quantity, TResultParameter Parameter) const override
    {
        return FPoint.OwnScalar(Quantity, Parameter);
    }
    TSvkPoint OwnVector(TContourType Quantity) const override { return FPoint.OwnVector(Quantity); }
    TStressRec Stress() const override { return FPoint.Stress(); }
    TMaterialProperties SoilProperties() const override { return FPoint.SoilProperties(); }
    bool IsDry() const override { return FPoint.IsDry(); }
    const TCalculatedResults* UserFormulas() const override { return FPoint.UserFormulas(); }

    TStrainRec Strain(TContourType Kind) const override
    {
        const auto Displacements = FResults.Values(Kind == ctEps    ? rbTotalDisplacements
                                                   : Kind == ctdEps ? rbIncrementalDisplacements
                                                                    : rbPhaseDisplacements);
        if (Displacements.empty())
            return TResultPoint::Strain(Kind);
        std::vector<TStrainRec> Strains(FResults.Model().Mesh.ElementType().NrStressPoints);
        CalculateElementStrains(FResults.Model(), Displacements, FEntity.Element, Strains);
        return Strains[FEntity.Local];
    }

private:
    const TResultData& FResults;
    const TResultEntity FEntity;
    const TSoilResultPoint FPoint;
};

} // namespace

std::optional<TResultEntity> FindEntity(const TDataModel& Model, const TCurvePoint& Point)
{
    const TMesh& Mesh = Model.Mesh;
    if (Point.NodeType == nspNode && Mesh.FindNode(Point.ID) >= 0)
        return TResultEntity::Node(Mesh.FindNode(Point.ID));
    if (const int Index = Mesh.FindStressPoint(Point.ID); Point.NodeType == nspStressPoint && Index >= 0) {
        const int PerElement = Mesh.ElementType().NrStressPoints;
        return TResultEntity::SoilStressPoint(Index / PerElement, Index % PerElement);
    }
    const TStructure* Structure = Model.Structures.Find(Point.Structure);
    if (!Structure)
        return std::nullopt;
    if (Point.NodeType == nspStructureStressPoint) {
        const auto Found = TStructureStressPoint::Find(Mesh, Model.Structures, *Structure, Point.ID);
        return Found ? std::optional(
                           TResultEntity::StructureStressPoint(Structure->GlobalID, Found.LocalIndex()))
                     : std::nullopt;
    }
    const auto Nodes = std::span(Structure->Nodes).first(Structure->TotalNodeCount());
    const auto DistanceTo = [&](int Node) {
        return TSvkPoint::Distance(Mesh.Coords()[Node], {Point.X, Point.Y, Point.Z});
    };
    int Local = LocalIndex(Nodes, Point.ID - 1);
    if (Structure->StructureType() == fsVolumePile) // in another step, it has other numbers
        Local = int(std::ranges::min_element(Nodes, {}, DistanceTo) - Nodes.begin());
    else if (Local < 0) // the results of an interface belong to both of its sides
        Local = LocalIndex(Structure->NodesW, Point.ID - 1);
    return Local < 0 ? std::nullopt : std::optional(TResultEntity::StructureNode(Structure->GlobalID, Local));
}

TResultGroupSet ResultGroupsOf(const TDataModel& Model, TContourType Quantity, TResultParameter Parameter)
{
    TContourTypeArray Quantities{Quantity, ctUtot}; // an updated mesh moves with the displacements
    if (Quantity == ctCalcParameter)
        std::ranges::copy(Model.CalculatedResults.GetCalcContourTypes(Parameter),
                          std::back_inserter(Quantities));
    return ResultGroupsOfContourTypes(Quantities);
}

TPointValue::TPointValue(const TDataModel& Model, const TCurvePoint& Point, TContourType Quantity,
                         TResultParameter Parameter, bool IsSmoothed)
    : FPoint(Point), FQuantity(Quantity), FParameter(Parameter),
      FIsSmoothed(IsSmoothed), FNeeds{.Groups = ResultGroupsOf(Model, Quantity, Parameter)}
{
    const TMesh& Mesh = Model.Mesh;
    const auto AddNodes = [&](std::span<const std::int32_t> Nodes) {
        std::ranges::copy_if(Nodes, std::back_inserter(FNeeds.Nodes),
                             [&](int Node) { return Node >= 0 && Node < Mesh.FileNodeCount(); });
    };
    const auto AddElementsAt = [&](int Node) {
        for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
            if (LocalIndex(Mesh.AllElementNodes(Element), Node) >= 0) {
                FNeeds.Elements.push_back(Element);
                if (Node >= Mesh.FileNodeCount()) // a created node is interpolated from those around it
                    AddNodes(Mesh.ElementNodes(Element));
            }
    };
    if (Point.NodeType == nspStructureNode || Point.NodeType == nspStructureStressPoint)
        FNeeds.Structures.emplace_back(Point.StructureType, Point.Structure);
    const auto Entity = FindEntity(Model, Point);
    if (!Entity)
        return;

    if (Entity->Kind == nspStressPoint) {
        FNeeds.Elements.push_back(Entity->Element);
        AddNodes(Mesh.ElementNodes(Entity->Element));
    } else if (Entity->Kind == nspNode) {
        const int Node = Entity->Local;
        AddNodes({&Node, 1});
        AddElementsAt(Node);
        if (const auto Own = std::ranges::find(FNeeds.Elements, Point.SoilElement - 1);
            Own != FNeeds.Elements.end())
            std::rotate(FNeeds.Elements.begin(), Own, Own + 1); // AtNode begins with it
        Model.Structures.ForEach([&](const TStructure& Structure) {
            if (!CurvePointStructureTypes.Has(Structure.StructureType()) || !Structure.UseNode(Node, true))
                return;
            FStructuresAtNode.push_back(Structure.GlobalID);
            if (Node >= Mesh.FileNodeCount())
                AddNodes(Structure.Nodes);
        });
    } else {
        const TStructure& Structure = *Model.Structures.Find(Entity->Element);
        AddNodes(Structure.Nodes);
        AddNodes(Structure.NodesW);
        if (Entity->Kind == nspStructureNode && IsSmoothed) // over the elements that meet there
            for (const TStructure& Other : Model.Structures.Items(Structure.StructureType()))
                if (LocalIndex(std::span(Other.Nodes).first(Other.TotalNodeCount()),
                               Structure.Nodes[Entity->Local]) >= 0)
                    FNeeds.Structures.emplace_back(Point.StructureType, Other.GlobalID);
        for (const auto& Nodes : {Structure.Nodes, Structure.NodesW})
            for (const int Node : Nodes)
                if (Mesh.IsSoilMiddleNode(Node))
                    AddElementsAt(Node);
    }
}

void TPointValue::AddNeeds(TStepPart& Part) const
{
    const auto Join = [](auto& List, const auto& More) {
        List.insert(List.end(), More.begin(), More.end());
        std::ranges::sort(List);
        List.erase(std::ranges::unique(List).begin(), List.end());
    };
    Part.Groups = Part.Groups | FNeeds.Groups;
    Join(Part.Nodes, FNeeds.Nodes);
    Join(Part.Elements, FNeeds.Elements);
    Join(Part.Structures, FNeeds.Structures);
}

double TPointValue::Of(const TResultData& Results) const
{
    const TDataModel& Model = Results.Model();
    const auto Entity = FindEntity(Model, FPoint);
    if (!Entity || !Results.IsContourTypePresent(FQuantity))
        return NoValue;
    double Value = NoValue;
    if (Entity->Kind == nspNode)
        Value = AtNode(Results);
    else if (Entity->Kind == nspStressPoint)
        Value = InSoil(Results, *Entity);
    else if (const TStructure& Structure = *Model.Structures.Find(Entity->Element);
             Model.Structures.IsEnabled(Structure)) {
        // The sides of an interface move apart. All else belongs to both.
        const bool IsOfWall = Entity->Kind == nspStructureNode && IsStoredPerNode(FQuantity) &&
                              Structure.NodesW[Entity->Local] == FPoint.ID - 1;
        Value = TResultQuery(Results, FQuantity, {.IsSmoothed = FIsSmoothed, .InStorageUnits = true})
                    .Value(IsOfWall ? TResultEntity::Node(FPoint.ID - 1) : *Entity);
    }
    return std::isfinite(Value) ? Value : NoValue;
}

bool TPointValue::IsHiddenByUser(const TResultData& Results) const
{
    const TDataModel& Model = Results.Model();
    const bool IsInSoil = FPoint.NodeType == nspNode || FPoint.NodeType == nspStressPoint;
    return IsInSoil && Results.IsContourTypePresent(FQuantity) &&
           std::ranges::any_of(FNeeds.Elements, [&](int Element) {
               return Model.Mesh.IsActive(Element) &&
                      ::IsHiddenByUser(Model, {FQuantity, FParameter},
                                       Model.Clusters[Model.Mesh.ClusterOf(Element)]);
           });
}

double TPointValue::AtNode(const TResultData& Results) const
{
    const TDataModel& Model = Results.Model();
    const int Node = FPoint.ID - 1, Own = FPoint.SoilElement - 1;
    // Once its soil is dug out, what is left may lie behind a lining.
    if (!IsStoredPerNode(FQuantity) && !FNeeds.Elements.empty() && FNeeds.Elements.front() == Own &&
        !Model.Mesh.IsActive(Own))
        return NoValue;
    bool IsInSoil = false;
    for (const int Element : FNeeds.Elements)
        if (Model.Mesh.IsActive(Element)) {
            IsInSoil = true;
            if (const double Value = InSoil(
                    Results,
                    TResultEntity::SoilNode(Element, LocalIndex(Model.Mesh.AllElementNodes(Element), Node)));
                std::isfinite(Value))
                return Value;
        }
    if (IsInSoil)
        return NoValue;
    // A node of a structure alone still moves.
    for (const int ID : FStructuresAtNode)
        if (const TStructure* Structure = Model.Structures.Find(ID); Structure && Structure->Enabled)
            return TResultQuery(Results, FQuantity, {.IsSmoothed = false, .InStorageUnits = true})
                .Value(TResultEntity::Node(Node));
    return NoValue;
}

double TPointValue::InSoil(const TResultData& Results, const TResultEntity& Entity) const
{
    const TDataModel& Model = Results.Model();
    if (!Model.Mesh.IsActive(Entity.Element) ||
        DoSkipResultDisplay(Model, {FQuantity, FParameter},
                            Model.Clusters[Model.Mesh.ClusterOf(Entity.Element)]))
        return NoValue;
    const TQueryOptions Options{.IsSmoothed = FIsSmoothed,
                                .InStorageUnits = true,
                                .Parameter = FParameter,
                                .NoStateParameterResult = NoValue};
    return Entity.Kind == nspStressPoint
               ? TSingleStressPoint(Results, Entity, Options).Scalar(FQuantity, FParameter)
               : TResultQuery(Results, FQuantity, Options).Value(Entity);
}
