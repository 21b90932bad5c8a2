#pragma once

#include "entities/states/StateManager.h"

#include <map>

class QXmlStreamWriter;
class TModelPlaces;
class TXmlNode;

// The state manager of a view document; its visibilities are stored with the view.
//
//   <VisibilityManager>
//     <Entity uid="Node-12" state="2"/>             one per entity; the state is a TTriState
//
// Larger models store the leaves of the data model as run lengths instead, alternately hidden and visible:
//
//     <Runs kind="Node">0 5000000</Runs>
//     <Runs kind="Structure" type="3">12 30</Runs>  the elements of one TStructureType, in their order
//     <Automatic kind="Node">0 900</Automatic>      the same for leaves that are shown while they exist
// Smaller models store the runs of structures too, after the names: a name holds the structure's id, which
// can differ from one session to the next.
//
// Names and runs hold for one mesh, whose fingerprint is the attribute "mesh". For any other, the clusters
// and chains that the user has hidden follow, and whether the nodes and stress points were visible:
//
//     <Places Node="0" StressPoint="0"><Cluster .../><Chain .../></Places>
class TVisibilityManager : public TStateManager
{
public:
    static constexpr int MaxLeavesStoredByName = 5'000;

    std::unique_ptr<TVisibilityManager> Clone() const;
    void Assign(const TVisibilityManager& Source);

    // --- All nodes or stress points, shown for as long as a tool needs them. Copies and files have the
    // visibilities from before. Showing more while some are shown does nothing.
    void ShowPoints(std::span<const TEntityKind> Kinds);
    void EndShowingPoints();

    void SaveToXML(QXmlStreamWriter& Writer) const;
    // Sets the visibility of each leaf that is named. This ends its automatic mode unless that is stored,
    // too. Unknown names and malformed entries are skipped. The manager must be initialized.
    void LoadFromXML(const TXmlNode& Root);

private:
    void SaveRuns(QXmlStreamWriter& Writer, const TLeafRange& Range, TStructureType Type = fsNone) const;
    void LoadRuns(const TXmlNode& Runs);
    bool IsHidden(TEntityKind Kind, int Index) const;
    void SavePlaces(QXmlStreamWriter& Writer, const TModelPlaces& Places) const;
    void LoadPlaces(const TXmlNode& Stored, const TModelPlaces& Places);

    std::map<TEntityKind, TLeafStates> FBeforeShowingPoints;
};
