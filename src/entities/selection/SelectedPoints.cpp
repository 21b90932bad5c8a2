// TSelectionManager: nodes and stress points.
#include "entities/selection/SelectionManager.h"

#include "core/text/Translate.h"

namespace {

// Searches linearly, which is cheap for lists capped at ten. Without a match it returns a
// default-constructed point, so callers test the result as a bool instead of checking for null.
template <typename TPoint> TPoint FindByNumber(const std::vector<TPoint>& List, int Number)
{
    const auto Found = std::ranges::find(List, Number, &TPoint::Number);
    return Found == List.end() ? TPoint() : *Found;
}

} // namespace

// Hands its argument back, so a caller can report its result and fire OnSelectionChanged in one
// return statement.
bool TSelectionManager::NotifyIf(bool HasChanged)
{
    if (HasChanged)
        OnSelectionChanged.Notify();
    return HasChanged;
}

void TSelectionManager::SetNodeSelectionMode(TNodeSelectionMode Mode)
{
    // Taken before the mode changes, because SelectsPoints reads the mode. Going from nsmPreCalc
    // to nsmPostCalc gives true both times and stays silent; going from nsmNone to nsmPreCalc
    // notifies.
    const bool DidSelect = SelectsPoints();
    FNodeSelectionMode = Mode;
    if (SelectsPoints() != DidSelect)
        OnPointSelectionChanged.Notify();
}

void TSelectionManager::SetNodeStressPointList(TNodeStressPointList* List)
{
    FNodeStressPointList = List;
    // The handler captures this, so its link is held in a member of the manager. A null list
    // stores an empty link.
    FNodeStressPointListChanged =
        List ? List->OnChanged.AddHandler([this] { OnSelectionChanged.Notify(); }) : TEventLink();
}

template <typename TPoint>
bool TSelectionManager::AddPreCalc(std::vector<TPoint>& List, const TPoint& Point, const QString& Hint)
{
    // Wrong mode, invalid point and duplicate number are refused silently, before the size is
    // looked at: picking one of ten selected points again gives no hint.
    if (FNodeSelectionMode != nsmPreCalc || !Point || FindByNumber(List, Point.Number()))
        return false;
    // With nine points the tenth still goes in; the eleventh is refused. The files for the kernel
    // have ten lines per block, so the list must not outgrow that.
    if (List.size() >= MaxPreCalcPoints) {
        OnHint.Notify(Hint);
        return false;
    }
    List.push_back(Point);
    return NotifyIf(true);
}

// --- Nodes

bool TSelectionManager::AddPreCalcNode(const TNode& Node)
{
    return AddPreCalc(FNodes, Node, TranslateText("Maximum number of nodes (10) selected."));
}

// Returns whether any structure uses the node, wanted or not.
bool TSelectionManager::AddStructureNodes(const TNode& Node,
                                          const std::function<bool(const TStructure&)>& IsWanted)
{
    // Callers must have checked that FNodeStressPointList is set, as it is used below without a
    // test.
    const std::vector<int> Users = FDataModel.Structures.GetStructuresUsingNode(Node.Index());
    for (const int GlobalID : Users)
        if (const TStructure& Structure = *FDataModel.Structures.Find(GlobalID); IsWanted(Structure))
            FNodeStressPointList->Add({Node, Structure});
    return !Users.empty();
}

bool TSelectionManager::AddNode(const TNode& Node)
{
    // nsmNone takes this path too and is turned away by the mode test in AddPreCalc.
    if (!IsPostCalc())
        return AddPreCalcNode(Node);
    if (!Node || !FNodeStressPointList)
        return false;
    // A soil node shared by two plates is passed to the list three times in nsmPostCalc: once
    // plain and once with each plate. In nsmPostCalcStructures the plain one is left out.
    const bool AsSoilNode = FNodeSelectionMode == nsmPostCalc && Node.IsSoilNode();
    if (AsSoilNode)
        FNodeStressPointList->Add(Node);
    const bool IsUsed = AddStructureNodes(Node, [](const TStructure& Structure) {
        return CurvePointStructureTypes.Has(Structure.StructureType());
    });
    return NotifyIf(AsSoilNode || IsUsed);
}

bool TSelectionManager::AddNode(const TNode& Node, const TModelComponentSet& Kinds)
{
    if (!IsPostCalc())
        return AddPreCalcNode(Node);
    if (!Node || !FNodeStressPointList)
        return false;
    // Kinds matters only in this mode; in nsmPostCalc the plain node is added whatever structures
    // use it.
    if (FNodeSelectionMode == nsmPostCalcStructures)
        return NotifyIf(AddStructureNodes(
            Node, [&](const TStructure& Structure) { return Kinds.Has(Structure.ElementType()); }));
    FNodeStressPointList->Add(Node);
    return NotifyIf(true);
}

bool TSelectionManager::RemoveNode(const TNode& Node)
{
    // No NotifyIf here: a deletion reaches OnSelectionChanged through the handler set in
    // SetNodeStressPointList.
    if (IsPostCalc())
        return FNodeStressPointList && FNodeStressPointList->DeleteNode(Node);
    return NotifyIf(FNodeSelectionMode == nsmPreCalc && std::erase(FNodes, Node) > 0);
}

bool TSelectionManager::IsNodeSelected(const TNode& Node) const
{
    if (IsPostCalc())
        return FNodeStressPointList && FNodeStressPointList->IsKnown(Node);
    // The mode is tested as well because FNodes keeps its entries when the mode changes.
    return FNodeSelectionMode == nsmPreCalc && GetNode(Node.Number());
}

TNode TSelectionManager::GetNode(int NodeID) const
{
    return FindByNumber(FNodes, NodeID);
}

TNode TSelectionManager::GetNodeWithIndex(int Index) const
{
    // Index counts from zero: with three nodes, 0 to 2 are valid, while -1 and 3 give an empty
    // node.
    return Index >= 0 && Index < NodeCount() ? FNodes[Index] : TNode();
}

// --- Stress points

bool TSelectionManager::AddStressPoint(const TStressPoint& StressPoint)
{
    if (!IsPostCalc())
        return AddPreCalc(FStressPoints, StressPoint,
                          TranslateText("Maximum number of stress points (10) selected."));
    if (!StressPoint || !FNodeStressPointList)
        return false;
    FNodeStressPointList->Add(StressPoint);
    return NotifyIf(true);
}

bool TSelectionManager::RemoveStressPoint(const TStressPoint& StressPoint)
{
    if (IsPostCalc())
        return FNodeStressPointList && FNodeStressPointList->DeleteStressPoint(StressPoint);
    return NotifyIf(std::erase(FStressPoints, StressPoint) > 0);
}

bool TSelectionManager::IsStressPointSelected(const TStressPoint& StressPoint) const
{
    if (IsPostCalc())
        return FNodeStressPointList && FNodeStressPointList->IsKnown(StressPoint);
    return bool(GetStressPoint(StressPoint.Number()));
}

TStressPoint TSelectionManager::GetStressPoint(int StressPointID) const
{
    return FindByNumber(FStressPoints, StressPointID);
}

TStressPoint TSelectionManager::GetStressPointWithIndex(int Index) const
{
    return Index >= 0 && Index < StressPointCount() ? FStressPoints[Index] : TStressPoint();
}
