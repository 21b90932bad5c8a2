#pragma once

#include "entities/states/VisibilityManager.h"
#include "loading/projects/WantedResults.h"
#include "results/ResultQuery.h"
#include "tablekit/filters/Filters.h"

#include <cmath>

class QXmlStreamWriter;
class TModelPlaces;
class TVisualizationData;
class TXmlNode;

// What a filter of a plot tests. Stored views have the ordinals.
enum class TFilterTest : std::uint8_t {
    // Soil elements are hidden
    ElementBox,
    ElementValue,
    ElementNodeRange,
    // Nodes and stress points lose their arrow or label
    NodePosition,
    NodeValue,
    StressPointPosition,
    StressPointValue,
    StressPointPrincipal,
    // In views of structures: they are hidden, or their nodes and stress points lose the label
    StructureBox,
    StructureValue,
    StructureNodeRange,
    StructureNodeValue,
    StructureStressPointPosition,
    StructureStressPointValue
};

// A filter that is on in a plot. It is a rule that holds for every step and result, until the user ends it.
struct TPlotFilter
{
    TFilterTest Test = TFilterTest::ElementBox;
    TValueFilter Settings{};        // in the default unit
    TContourType Quantity = ctNone; // or the axis of a filter on places
    TResultParameter Parameter{};
    // Hides only what the user had hidden before, for a filter that shows some of that again.
    std::unique_ptr<TVisibilityManager> HiddenBefore{};

    TPlotFilter Clone() const;
};

// The filters that are on in a plot, in their order. What passes them is kept in the visibility manager.
class TPlotFilters
{
public:
    explicit TPlotFilters(TVisualizationData& Document) : FDocument(Document) {}
    void Assign(const TPlotFilters& Source);

    // Puts a filter on. One that starts from the whole model replaces the earlier ones on the same items.
    void Add(TPlotFilter Filter);
    // Shows nothing again by itself.
    void Clear() { FFilters.clear(); }
    // After a change of step: the next Update finds anew what passes.
    void FollowStep();
    void SwitchProject();
    void Update();
    // What they leave out of the present plot, as markup: "Hidden: |u| < 0.22 m".
    QStringList Texts() const;
    // After the deletion of a user formula.
    void FormulaDeleted(int Deleted);

    void SaveToXML(QXmlStreamWriter& Writer) const;
    void LoadFromXML(const TXmlNode& Root, const TModelPlaces& Places);

private:
    bool LoadResults();
    bool HasFilterOn(TEntityKind Kind) const;
    void ApplyTo(TEntityKind Kind);
    QString TextOf(const TPlotFilter& Filter) const;

    TVisualizationData& FDocument;
    std::vector<TPlotFilter> FFilters;
    std::optional<TWantedResults> FWantedResults;
    bool FIsOutdated = false;
    bool FHasResults = true; // else no filter can be applied
};

// One filter at work, for the functions that know how to run each test.
struct TFilterRun
{
    enum TOutcome : std::uint8_t { Off, On, Untouched };

    TVisualizationData& Document;
    TCoordinatesFilter Filter; // in display units; only some tests are on places
    TContourType Quantity;
    TQueryOptions Options;
    std::vector<std::uint8_t>& Outcomes; // by leaf

    TResultQuery Query() const;
    // Verdict returns whether a leaf is to be shown. It is called from several threads.
    void Test(const TLeafRange& Leaves, const std::function<bool(int Index)>& Verdict);
};

// The smallest and largest of an item's values; NaN and infinite ones do not count. NaN if there are none,
// which filters know as no value.
struct TValueSpan
{
    double Min = NAN, Max = NAN;
    void Add(double Value);
};

template <typename... T> TFilterList ListOfFilters(T... Filters)
{
    TFilterList List;
    (List.push_back(std::move(Filters)), ...);
    return List;
}

// For the filter dialog, with the settings for the plot that Document shows now.
TFilter OfferFilter(TVisualizationData& Document, TFilterTest Test, TFilterWholeOne WholeOrOne);
