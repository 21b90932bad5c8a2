#pragma once

#include "entities/states/StateManager.h"
#include "model/phases/PlaceOfStep.h"
#include "storage/quantities/ContourTypes.h"

#include <QStringList>

#include <map>

class QXmlStreamWriter;
class TModelPlaces;
class TXmlNode;

// What a filter hid, as the user typed it.
struct TFilterCriterion
{
    TExtendedContourType Quantity{};
    QString Comparison{}; // with the limit, of what is hidden: "<"
    double Limit = 0;
    QString Unit{};         // of the limit, as markup
    bool HasOthers = false; // earlier filters hide something, too
    TPlaceOfStep Step{};    // where it was judged
    // Tells the results there from those of a later calculation or another formula. Empty if every step has
    // these values.
    QString Calculation{};
    bool IsOutdated = false; // the step has been calculated again since
};

// The state manager of a view document; its visibilities and filters are stored with the view.
//
// The whole truth are run lengths (core/text/Runs.h) over the leaves of the data model, because a user may
// show or hide all nodes of a large one:
//
//   <VisibilityManager mesh="...">
//     <Runs kind="Node">0 5000000</Runs>            the visible ones
//     <Automatic kind="Node">0 900</Automatic>      those that are shown while they exist
//     <Filtered kind="Node" ...>5 20</Filtered>     those that pass the filter, unless all do
//     <Hidden type="18" at="..." .../>              one of StructuresOfSteps, which have no runs
//     <Shown type="14" at="..." .../>               the same, shown also while it is inactive
//
// All this holds for one mesh, whose fingerprint is the attribute "mesh". For any other there are the
// clusters and chains that the user has hidden, and whether the nodes and stress points were visible:
//
//     <Places Node="0" StressPoint="0"><Cluster .../><Chain .../></Places>
//
// Other programs know only names. They begin with a new view, so all soil elements and structures are named
// that it would show differently, and nodes and stress points as long as they are few; and so are all groups,
// which nobody reads:
//
//     <Entity uid="Soil element-12" state="0"/>     the state is a TTriState
class TVisibilityManager : public TStateManager
{
public:
    static constexpr int MaxNamedPoints = 2000; // 100 kB of each kind

    std::unique_ptr<TVisibilityManager> Clone() const;
    void Assign(const TVisibilityManager& Source);

    // --- All nodes or stress points, shown for as long as a tool needs them. Copies and files have the
    // visibilities from before, except where the user has changed them since. Showing more while some are
    // shown does nothing.
    void ShowPoints(std::span<const TEntityKind> Kinds);
    void EndShowingPoints();

    std::array<TFilterCriterion, LeafKindCount> LastFilters; // by TEntityKind
    // Whether filters still hide some of what the step has.
    bool HasFiltered(TEntityKind Kind) const;

    // What is hidden of what the step has; markup: "Soil: 340 of 400 elements", then structures and loads.
    // Soil has the elements that the view can show, or is null.
    QStringList HiddenParts(const std::vector<int>* Soil = nullptr) const;

    void SaveToXML(QXmlStreamWriter& Writer) const;
    // Unknown names and malformed entries are skipped. The manager must be initialized. Places are those of
    // its model.
    void LoadFromXML(const TXmlNode& Root, const TModelPlaces& Places);

private:
    // Whether a new view would show the leaf differently, in this step or in another.
    bool DiffersFromNewView(TEntityKind Kind, int Index) const;
    void SaveNames(QXmlStreamWriter& Writer) const;
    void SaveRuns(QXmlStreamWriter& Writer, const TModelPlaces& Places) const;
    void LoadRuns(const TXmlNode& Runs, const TModelPlaces& Places);
    void SaveChoicesOfSteps(QXmlStreamWriter& Writer, const TModelPlaces& Places) const;
    void LoadChoiceOfStep(const TXmlNode& Choice, const TModelPlaces& Places);
    bool IsHidden(TEntityKind Kind, int Index) const;
    void SavePlaces(QXmlStreamWriter& Writer, const TModelPlaces& Places) const;
    void LoadPlaces(const TXmlNode& Stored, const TModelPlaces& Places);
    void HideOthers(TEntityKind Kind, const std::vector<std::uint8_t>& IsShown);

    std::map<TEntityKind, TLeafStates> FBeforeShowingPoints;
};
