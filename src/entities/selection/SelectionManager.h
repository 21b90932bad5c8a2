#pragma once

#include "entities/selection/NodeStressPointList.h"
#include "entities/selection/PickedItems.h"
#include "storage/project/XmlListFile.h"

#include <unordered_map>

class TProjectDir;

// Where picked nodes and stress points go: before a calculation into the lists for the kernel, afterwards
// into the project's curve points.
enum TNodeSelectionMode : std::uint8_t { nsmNone, nsmPreCalc, nsmPostCalc, nsmPostCalcStructures };
enum TElementSelectionMode : std::uint8_t { esOneTypeSelection, esMultiTypeSelection };

// An anchor and its grout body count as one kind in esOneTypeSelection.
inline const TModelComponentSet AnchorKinds{esNodeToNodeAnchor, esAnchorGroutBody};
// The structures whose nodes can be curve points.
inline const TStructureTypeSet CurvePointStructureTypes{
    fsBeam,     fsPlate,        fsPlate2D,        fsWall,        fsInterface,        fsGeoGrid,
    fsHeatpipe, fsEmbeddedPile, fsVolumePile,     fsFixedAnchor, fsNodeToNodeAnchor, fsAnchorGroutBody,
    fsFloor,    fsGeoGrid2D,    fsEmbeddedPileRow};

class ESelectionFiles : public ESvkException
{
    using ESvkException::ESvkException;
};

// What the user has picked in the views of one project: nodes and stress points for curves, and selected and
// highlighted elements. Operations return whether they had an effect, and then notify. Main thread only.
class TSelectionManager
{
public:
    explicit TSelectionManager(const TDataModel& DataModel) : FDataModel(DataModel) {}
    TSelectionManager(const TSelectionManager&) = delete;
    TSelectionManager& operator=(const TSelectionManager&) = delete;

    const TDataModel& DataModel() const { return FDataModel; }

    TMulticastEvent<> OnSelectionChanged;
    TMulticastEvent<> OnHighLightChanged;
    // Why a point was refused; a window shows the text in an information box titled "Hint".
    TMulticastEvent<const QString&> OnHint;

    // --- Nodes and stress points
    // Whether the views of the project let the user select points, and where these go. Views, tools and
    // windows keep no copy of it.
    TNodeSelectionMode NodeSelectionMode() const { return FNodeSelectionMode; }
    void SetNodeSelectionMode(TNodeSelectionMode Mode);
    bool SelectsPoints() const { return FNodeSelectionMode != nsmNone; }
    bool SelectsCurvePoints() const { return IsPostCalc(); }
    // Selecting has begun or ended.
    TMulticastEvent<> OnPointSelectionChanged;
    // Not owned. Changes of the list fire OnSelectionChanged. Without a list the post-calculation modes
    // select nothing.
    TNodeStressPointList* NodeStressPointList() const { return FNodeStressPointList; }
    void SetNodeStressPointList(TNodeStressPointList* List);

    // After a calculation: the soil node (not in nsmPostCalcStructures) and one point per structure element
    // at the node.
    bool AddNode(const TNode& Node);
    // After a calculation: the plain node, or in nsmPostCalcStructures one point per element of these kinds.
    bool AddNode(const TNode& Node, const TModelComponentSet& Kinds);
    bool RemoveNode(const TNode& Node);
    bool IsNodeSelected(const TNode& Node) const;
    bool AddStressPoint(const TStressPoint& StressPoint);
    bool RemoveStressPoint(const TStressPoint& StressPoint);
    bool IsStressPointSelected(const TStressPoint& StressPoint) const;

    // The same by number. Stress points of inactive soil are not found.
    bool AddNode(int NodeID) { return AddNode(FindNode(NodeID)); }
    bool RemoveNode(int NodeID) { return RemoveNode(FindNode(NodeID)); }
    bool IsNodeSelected(int NodeID) const { return IsNodeSelected(FindNode(NodeID)); }
    bool AddStressPoint(int ID) { return AddStressPoint(FDataModel.GetStressPoint(ID)); }
    bool RemoveStressPoint(int ID) { return RemoveStressPoint(FDataModel.GetStressPoint(ID)); }
    bool IsStressPointSelected(int ID) const { return IsStressPointSelected(FDataModel.GetStressPoint(ID)); }

    // --- The lists of nsmPreCalc. Lookups return a false value when there is no such entry.
    static constexpr int MaxPreCalcPoints = 10;
    std::span<const TNode> Nodes() const { return FNodes; }
    std::span<const TStressPoint> StressPoints() const { return FStressPoints; }
    int NodeCount() const { return int(FNodes.size()); }
    int StressPointCount() const { return int(FStressPoints.size()); }
    bool IsMaximumNodesCount() const { return NodeCount() == MaxPreCalcPoints; }
    bool IsMaximumStressPointsCount() const { return StressPointCount() == MaxPreCalcPoints; }
    TNode GetNode(int NodeID) const;
    TStressPoint GetStressPoint(int StressPointID) const;
    TNode GetNodeWithIndex(int Index) const;
    TStressPoint GetStressPointWithIndex(int Index) const;

    // Replaces both lists by those of the project's HIS and SIS files. A damaged file is read up to the
    // damage.
    struct TReadPoints
    {
        QStringList Problems; // one message for the user per such file
        int LostCount;        // of the points that the model has no place for any more
        bool IsInDoubt;       // coordinates were looked for in another mesh, and their unit is not known
    };
    // StoredPlaces are those of the points that another manager wrote.
    [[nodiscard]] TReadPoints ReadHISAndSIS(const TProjectDir& ProjectDir,
                                            std::vector<QByteArray> StoredPlaces = {});
    // One item for each point: the files for the kernel have only coordinates, without their unit.
    std::vector<QByteArray> PlacesOfPoints() const;
    // Writes the lists that were read if one differs from its file, also because another mesh has other
    // numbers; an empty list deletes its file. A damaged file is first copied to "NAME.bak". Given a folder,
    // it only writes copies into that. Throws ESelectionFiles.
    void WriteHISAndSIS(TProjectDir& ProjectDir, const QString& Folder = {});

    // --- Selected elements, identified by kind and element number
    TElementSelectionMode ElementSelectionMode() const { return FElementSelectionMode; }
    void SetElementSelectionMode(TElementSelectionMode Mode) { FElementSelectionMode = Mode; }

    // In the order of selection. StructureOf (PickedItems.h) gives their structures.
    std::span<const T3DElemSide> Elements() const { return FElements; }
    int ElementCount() const { return int(FElements.size()); }
    // Null when there is no such entry; valid until the selection changes.
    const T3DElemSide* GetElement(TElementType Kind, int ElemNo) const;
    const T3DElemSide* GetElementWithIndex(int Index) const;
    bool IsElementSelected(TElementType Kind, int ElemNo) const
    {
        return GetElement(Kind, ElemNo) != nullptr;
    }
    bool IsElementSelected(const T3DElemSide& Element) const
    {
        return IsElementSelected(Element.Side, Element.ElemNo);
    }
    bool IsSelectedElementsType(TElementType Kind) const;
    TModelComponentSet GetSelectedElementTypes() const;

    bool AddElement(const T3DElemSide& Element);
    // Selects the whole curved group of each structure element.
    bool AddElements(std::span<const T3DElemSide> Elements);
    bool RemoveElement(TElementType Kind, int ElemNo);
    bool RemoveElement(const T3DElemSide& Element) { return RemoveElement(Element.Side, Element.ElemNo); }
    bool RemoveElements(std::span<const T3DElemSide> Elements);
    // These two always notify. Clear also empties the lists of nsmPreCalc.
    void RemoveAllElements();
    void Clear();

    // Group: a position in TStructureList::Groups, such as TStructure::SmallGroup; -1 does nothing.
    bool SelectStructuralElementGroup(int Group, bool Deselect);
    // Replaces the selection by all elements of these kinds.
    bool SelectStructuralElementAll(const TModelComponentSet& Kinds);
    // Extends the selection to all elements of the selected kinds.
    bool SelectStructuralElementAll();
    // These four act only if Kind is selected or nothing is.
    bool SelectStructuralElementChain(TElementType Kind, int ChainNo);
    bool SelectStructuralElementGroup(TElementType Kind, int GroupId);
    bool RemoveStructuralElementChain(TElementType Kind, int ChainNo);
    bool RemoveStructuralElementGroup(TElementType Kind, int GroupId);

    // --- Highlighted items of any kind
    std::span<const T3DElemSide> HighLightElements() const { return FHighLightElements; }
    int HighLightElementCount() const { return int(FHighLightElements.size()); }
    const T3DElemSide& GetHighLightElement(int Index) const
    {
        Q_ASSERT(Index >= 0 && Index < HighLightElementCount());
        return FHighLightElements[Index];
    }
    void HighLightAddElement(const T3DElemSide& Element);
    // Does not notify.
    void HighLightClear() { FHighLightElements.clear(); }

private:
    // What a HIS or SIS file held when it was last read or written.
    struct TStoredPoints
    {
        std::vector<int> Numbers;
        bool IsDamaged = false;
    };

    bool NotifyIf(bool HasChanged);
    TNode FindNode(int NodeID) const { return FDataModel.Mesh.Node(FDataModel.Mesh.FindNode(NodeID)); }
    bool IsPostCalc() const
    {
        return FNodeSelectionMode == nsmPostCalc || FNodeSelectionMode == nsmPostCalcStructures;
    }
    template <typename TPoint>
    bool AddPreCalc(std::vector<TPoint>& List, const TPoint& Point, const QString& Hint);
    bool AddPreCalcNode(const TNode& Node);
    bool AddStructureNodes(const TNode& Node, const std::function<bool(const TStructure&)>& IsWanted);

    bool Fits(TElementType Kind) const;
    bool AddElementInternal(const T3DElemSide& Element);
    bool AddStructures(std::span<const int> Structures);
    bool RemoveStructures(std::span<const int> Structures);
    bool RemoveElementsIf(const std::function<bool(const T3DElemSide&)>& IsUnwanted);
    std::span<const int> StructuresOfGroup(int Group) const;
    std::vector<int> StructuresOfKinds(const TModelComponentSet& Kinds) const;
    std::vector<int> StructuresWith(TElementType Kind, int TStructure::*Field, int Value) const;

    const TDataModel& FDataModel;

    TNodeSelectionMode FNodeSelectionMode = nsmNone;
    std::vector<TNode> FNodes;
    std::vector<TStressPoint> FStressPoints;
    std::optional<TStoredPoints> FStoredNodes, FStoredStressPoints; // empty until the files were read
    TXmlListFile FPlaces{"NodeStressPointList"};                    // PlacesOfPoints
    TNodeStressPointList* FNodeStressPointList = nullptr;
    TEventLink FNodeStressPointListChanged;

    TElementSelectionMode FElementSelectionMode = esOneTypeSelection;
    std::vector<T3DElemSide> FElements;
    std::unordered_map<std::uint64_t, int> FElementPositions; // by kind and number
    TModelComponentSet FElementKinds;
    std::vector<T3DElemSide> FHighLightElements;
};
