#include "documents/PlotFilters.h"

#include "catalogue/PlotTypeFacts.h"
#include "core/tasks/Tasks.h"
#include "core/text/LocalNumber.h"
#include "core/text/Runs.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "documents/ReadableValue.h"
#include "documents/SoilFilters.h"
#include "documents/VisualizationData.h"
#include "documents/structures/StructureFilters.h"
#include "model/FormulasText.h"
#include "model/ModelPlaces.h"
#include "project/OutputProjectManager.h"
#include "results/ResultDigits.h"
#include "results/ResultInfo.h"

namespace {

struct TTestFacts
{
    TEntityKind Kind;
    std::optional<TNSPType> ValuesAt; // none: it tests where the items are
    void (*Run)(TFilterRun& Run);
};

// By TFilterTest.
constexpr TTestFacts Tests[] = {
    {TEntityKind::SoilElem, std::nullopt, RunElementBoxFilter},
    {TEntityKind::SoilElem, nspSoilElement, RunElementValueFilter},
    {TEntityKind::SoilElem, nspNode, RunElementNodeRangeFilter},
    {TEntityKind::Node, std::nullopt, RunNodePositionFilter},
    {TEntityKind::Node, nspNode, RunNodeValueFilter},
    {TEntityKind::StressPoint, std::nullopt, RunStressPointPositionFilter},
    {TEntityKind::StressPoint, nspStressPoint, RunStressPointValueFilter},
    {TEntityKind::StressPoint, nspStressPoint, RunStressPointPrincipalFilter},
    {TEntityKind::Structure, std::nullopt, RunStructureBoxFilter},
    {TEntityKind::Structure, nspStructureElement, RunStructureValueFilter},
    {TEntityKind::Structure, nspStructureNode, RunStructureNodeRangeFilter},
    {TEntityKind::Node, nspStructureNode, RunStructureNodeValueFilter},
    {TEntityKind::StressPoint, std::nullopt, RunStructureStressPointPositionFilter},
    {TEntityKind::StressPoint, nspStructureStressPoint, RunStructureStressPointValueFilter}};

const TTestFacts& FactsOf(TFilterTest Test)
{
    return Tests[int(Test)];
}

TEntityKind KindOf(const TPlotFilter& Filter)
{
    return FactsOf(Filter.Test).Kind;
}

// Nodes and stress points only lose their arrow or label.
bool AreHidden(TEntityKind Kind)
{
    return Kind == TEntityKind::SoilElem || Kind == TEntityKind::Structure;
}

// Whether the plot draws its result at items of this kind.
bool IsDrawnAt(TEntityKind Kind, const TDisplayManager& Display)
{
    const TFilteredItems Filtered = FactsOf(Display.PlotType()).Filtered;
    return AreHidden(Kind) ||
           Filtered == (Kind == TEntityKind::Node ? TFilteredItems::Nodes : TFilteredItems::StressPoints);
}

TUnitConversion DisplayUnitOf(const TDataModel& Model, const TPlotFilter& Filter)
{
    return DisplayUnitOf(Model.GenInfo, UnitTypeOf(Model, Filter.Quantity, Filter.Parameter));
}

// As it was typed: a conversion there and back may end beside it.
double TypedValue(const TDataModel& Model, const TPlotFilter& Filter)
{
    return QString::number(DisplayUnitOf(Model, Filter)(Filter.Settings.TestValue), 'g', 14).toDouble();
}

std::unique_ptr<TCoordinatesFilter> MakeCoordinatesFilter(const TVisualizationData& Document)
{
    const TDataModel& Model = Document.DataModel();
    const TBox& Bounds = Model.Mesh.Bounds();
    const double Factor = Document.LengthFactor();
    auto Filter =
        std::make_unique<TCoordinatesFilter>(TBox{Factor * Bounds.Min, Factor * Bounds.Max}, Document.Is3D());
    Filter->MinValueText = Filter->MaxValueText = GetUnit(Model, ctX);
    return Filter;
}

std::vector<TResultEntity> PlacesOfKind(const TDataModel& Model, TNSPType Kind)
{
    std::vector<TResultEntity> Places;
    const auto Add = [&](int Count, auto PlaceOf) {
        for (int Local = 0; Local < Count; ++Local)
            Places.push_back(PlaceOf(Local));
    };
    const TMesh& Mesh = Model.Mesh;
    const bool IsSoil = Kind == nspNode || Kind == nspStressPoint || Kind == nspSoilElement;
    for (int Element = 0; IsSoil && Element < Mesh.ElementCount(); ++Element) {
        if (!Mesh.IsActive(Element))
            continue;
        if (Kind == nspSoilElement)
            Places.push_back(TResultEntity::SoilElement(Element));
        else if (Kind == nspNode)
            Add(Mesh.ElementType().NrNodes,
                [=](int Local) { return TResultEntity::SoilNode(Element, Local); });
        else
            Add(Mesh.ElementType().NrStressPoints,
                [=](int Local) { return TResultEntity::SoilStressPoint(Element, Local); });
    }
    if (!IsSoil)
        Model.Structures.ForEach([&](const TStructure& Structure) {
            const int ID = Structure.GlobalID;
            if (Kind == nspStructureElement)
                Places.push_back(TResultEntity::StructureElement(ID));
            else if (Kind == nspStructureNode)
                Add(Structure.NodeCount, [=](int Local) { return TResultEntity::StructureNode(ID, Local); });
            else
                Add(Structure.NrStressPoints(),
                    [=](int Local) { return TResultEntity::StructureStressPoint(ID, Local); });
        });
    return Places;
}

TDisplayedRange RangeOfField(const TVisualizationData& Document, TNSPType Kind)
{
    const std::vector<TResultEntity> Places = PlacesOfKind(Document.DataModel(), Kind);
    std::vector<double> Values(Places.size());
    Document.DisplayManager().Query(Document.ProjectManager().ResultData()).Values(Places, Values);
    TValueSpan Span;
    for (const double Value : Values)
        Span.Add(Value);
    TDisplayedRange Range = Document.DisplayManager().DisplayedRange();
    Range.MinValue = Span.Min;
    Range.MaxValue = Span.Max;
    return Range;
}

// Names the range of all values when a former filter has left none to be seen.
std::unique_ptr<TValueFilter> MakeValueFilter(const TVisualizationData& Document, TNSPType ValuesAt)
{
    const TDisplayManager& Display = Document.DisplayManager();
    auto Filter = std::make_unique<TValueFilter>();
    Filter->FilterTypeText = Display.GetTitle();
    const TDisplayedRange Range =
        Display.DisplayedRange().IsEmpty() ? RangeOfField(Document, ValuesAt) : Display.DisplayedRange();
    const auto TextOf = [&](double Value) {
        if (std::isnan(Value))
            return TranslateText("No results");
        return ValueToMarkupText(Document.DataModel(), Display.Quantity(), ReadableValue(Range, Value)) +
               u' ' + Document.GetUnitText();
    };
    Filter->MinValueText = TextOf(Range.MinValue);
    Filter->MaxValueText = TextOf(Range.MaxValue);
    return Filter;
}

std::unique_ptr<TVisibilityManager> NothingHidden(TEntityModel& Model)
{
    auto Manager = std::make_unique<TVisibilityManager>();
    Manager->Initialize(&Model);
    for (const TEntityKind Kind : {TEntityKind::Node, TEntityKind::StressPoint}) // as in a new view
        Manager->Visibilities.SetStates({.Kind = Kind, .Count = Manager->Leaves(Kind).Count()}, false);
    return Manager;
}

// As earlier versions stored it: by the numbers that the items had. Null if there are others now.
std::unique_ptr<TVisibilityManager> HiddenByNumbers(TEntityModel& Model, TEntityKind Kind,
                                                    const QString& Runs)
{
    auto Manager = NothingHidden(Model);
    const int Count = Manager->Leaves(Kind).Count();
    int Described = 0;
    ForEachRun(Runs, INT_MAX, [&](int First, int Length, bool IsHidden) {
        Described = First + Length;
        if (IsHidden && Described <= Count)
            Manager->Visibilities.SetStates({.Kind = Kind, .Count = Length, .First = First}, false);
    });
    return Described == Count ? std::move(Manager) : nullptr;
}

void PutOn(TVisualizationData& Document, TPlotFilter Filter, const TValueFilter& Settings)
{
    Filter.Settings = Settings;
    Filter.Settings.TestValue = DisplayUnitOf(Document.DataModel(), Filter).Inverse(Settings.TestValue);
    Document.Filters().Add(std::move(Filter));
}

} // namespace

TFilter OfferFilter(TVisualizationData& Document, TFilterTest Test, TFilterWholeOne WholeOrOne)
{
    const std::optional<TNSPType> ValuesAt = FactsOf(Test).ValuesAt;
    if (!ValuesAt) {
        auto Filter = MakeCoordinatesFilter(Document);
        Filter->WholeorOne = WholeOrOne;
        return {std::move(Filter), [&Document, Test](const TCoordinatesFilter& Chosen) {
                    PutOn(Document, {.Test = Test, .Quantity = Chosen.UsedContourType}, Chosen);
                }};
    }
    auto Filter = MakeValueFilter(Document, *ValuesAt);
    Filter->WholeorOne = WholeOrOne;
    return {std::move(Filter), [&Document, Test](const TValueFilter& Chosen) {
                const TDisplayManager& Display = Document.DisplayManager();
                PutOn(Document,
                      {.Test = Test, .Quantity = Display.Quantity(), .Parameter = Display.Parameter}, Chosen);
            }};
}

void TValueSpan::Add(double Value)
{
    if (std::isfinite(Value)) {
        Min = std::fmin(Min, Value);
        Max = std::fmax(Max, Value);
    }
}

// ---- One filter at work ----

TResultQuery TFilterRun::Query() const
{
    return {Document.ProjectManager().ResultData(), Quantity, Options};
}

void TFilterRun::Test(const TLeafRange& Leaves, const std::function<bool(int Index)>& Verdict)
{
    const bool StartsFromNothing = Filter.StartPos == fspNewSelection && Filter.EnableDisable == fedEnable;
    ParallelFor(
        Leaves.Count,
        [&](std::int64_t First, std::int64_t End) {
            for (int Position = int(First); Position < End; ++Position) {
                const int Index = Leaves[Position];
                std::uint8_t& Outcome = Outcomes[Index];
                if (Outcome == Untouched)
                    continue;
                if (StartsFromNothing)
                    Outcome = Off;
                if (Filter.Applies(Outcome == On))
                    Outcome = Verdict(Index) ? On : Off;
            }
        },
        1000);
}

// ---- Those that are on ----

TPlotFilter TPlotFilter::Clone() const
{
    return {Test, Settings, Quantity, Parameter, HiddenBefore ? HiddenBefore->Clone() : nullptr};
}

void TPlotFilters::Assign(const TPlotFilters& Source)
{
    FFilters.clear();
    std::ranges::transform(Source.FFilters, std::back_inserter(FFilters), &TPlotFilter::Clone);
    FIsOutdated = Source.FIsOutdated;
    FHasResults = Source.FHasResults;
}

bool TPlotFilters::HasFilterOn(TEntityKind Kind) const
{
    return std::ranges::count(FFilters, Kind, KindOf) > 0;
}

void TPlotFilters::Add(TPlotFilter Filter)
{
    TVisibilityManager& Visibility = FDocument.VisibilityManager();
    const TEntityKind Kind = KindOf(Filter);
    const TStateUpdate Update(Visibility, {auaPropagation});
    if (Filter.Settings.StartPos == fspNewSelection) {
        std::erase_if(FFilters, [&](const TPlotFilter& Other) { return KindOf(Other) == Kind; });
        if (AreHidden(Kind))
            FDocument.ShowHiddenItems();
    } else if (AreHidden(Kind) && Filter.Settings.EnableDisable != fedDisable) {
        const TLeafStates& States = Visibility.Leaves(Kind);
        std::vector<int> Hidden;
        for (int Index = 0; Index < States.Count(); ++Index)
            if (!States.Get(Index, stVisibility) && !States.Get(Index, stAutomatic) &&
                States.Get(Index, stFiltered))
                Hidden.push_back(Index);
        Filter.HiddenBefore = NothingHidden(*Visibility.Model());
        Filter.HiddenBefore->Visibilities.SetStates(TLeafRange::Of(Kind, Hidden), false);
        Visibility.FilterStates.SetStates(TLeafRange::Of(Kind, Hidden), false);
    }
    FFilters.push_back(std::move(Filter));
    FIsOutdated = true;
    this->Update();
}

void TPlotFilters::FollowStep()
{
    for (const TPlotFilter& Filter : FFilters)
        if (Filter.HiddenBefore)
            Filter.HiddenBefore->Initialize(FDocument.VisibilityManager().Model());
    FIsOutdated = true;
}

void TPlotFilters::SwitchProject()
{
    FWantedResults.reset();
    FollowStep();
}

void TPlotFilters::Update()
{
    if (!FIsOutdated || FDocument.ProjectManager().IsLoading())
        return;
    FIsOutdated = false;
    FHasResults = LoadResults();
    const TStateUpdate Update(FDocument.VisibilityManager(), {auaPropagation});
    for (const TEntityKind Kind :
         {TEntityKind::SoilElem, TEntityKind::Structure, TEntityKind::Node, TEntityKind::StressPoint})
        ApplyTo(Kind);
}

bool TPlotFilters::LoadResults()
{
    std::vector<TContourType> Quantities;
    for (const TPlotFilter& Filter : FFilters)
        if (Filter.Quantity == ctCalcParameter)
            std::ranges::copy(
                FDocument.DataModel().CalculatedResults.GetCalcContourTypes(Filter.Parameter.FormulaIndex()),
                std::back_inserter(Quantities));
        else if (FactsOf(Filter.Test).ValuesAt)
            Quantities.push_back(Filter.Quantity);
    if (Quantities.empty()) {
        FWantedResults.reset();
        return true;
    }
    if (!FWantedResults)
        FWantedResults.emplace(FDocument.ProjectManager());
    return FWantedResults->Set(Quantities);
}

void TPlotFilters::ApplyTo(TEntityKind Kind)
{
    using enum TFilterRun::TOutcome;
    TVisibilityManager& Visibility = FDocument.VisibilityManager();
    const TLeafStates Before = Visibility.Leaves(Kind);
    if (!HasFilterOn(Kind) && Before.TrueCount(stFiltered) == Before.Count())
        return;
    std::vector<std::uint8_t> Outcomes(Before.Count(), On);
    if (AreHidden(Kind)) // what the user has hidden himself stays so
        for (int Index = 0; Index < Before.Count(); ++Index)
            if (!Before.Get(Index, stVisibility) && Before.Get(Index, stFiltered))
                Outcomes[Index] = Untouched;

    for (const TPlotFilter& Filter : FFilters) {
        if (KindOf(Filter) != Kind || !FHasResults)
            continue;
        if (Filter.HiddenBefore) {
            const TLeafStates& States = Filter.HiddenBefore->Leaves(Kind);
            for (int Index = 0; Index < Before.Count(); ++Index)
                if (!States.Get(Index, stVisibility) && !States.Get(Index, stAutomatic) &&
                    Outcomes[Index] == On)
                    Outcomes[Index] = Off;
        }
        TQueryOptions Options = FDocument.DisplayManager().QueryOptions();
        Options.Parameter = Filter.Parameter;
        TFilterRun Run{.Document = FDocument,
                       .Filter = TCoordinatesFilter(TBox(), FDocument.Is3D()),
                       .Quantity = Filter.Quantity,
                       .Options = Options,
                       .Outcomes = Outcomes};
        static_cast<TValueFilter&>(Run.Filter) = Filter.Settings;
        Run.Filter.TestValue = TypedValue(FDocument.DataModel(), Filter);
        Run.Filter.UsedContourType = Filter.Quantity;
        FactsOf(Filter.Test).Run(Run);
    }

    std::vector<int> Shown, Hidden;
    for (int Index = 0; Index < Before.Count(); ++Index)
        if (Outcomes[Index] == On && !Before.Get(Index, stFiltered))
            Shown.push_back(Index);
        else if (Outcomes[Index] == Off && Before.Get(Index, stFiltered))
            Hidden.push_back(Index);
    const auto Set = [&](std::vector<int>& Leaves, bool Passes) {
        if (Leaves.empty())
            return;
        const TLeafRange Range = TLeafRange::Of(Kind, Leaves);
        if (AreHidden(Kind) && Passes)
            FDocument.DefaultStatesOf(Kind).SetStates(Range, true);
        else if (AreHidden(Kind))
            Visibility.Visibilities.SetStates(Range, false);
        Visibility.FilterStates.SetStates(Range, Passes);
    };
    Set(Shown, true);
    Set(Hidden, false);
}

void TPlotFilters::FormulaDeleted(int Deleted)
{
    for (TPlotFilter& Filter : FFilters)
        if (Filter.Quantity == ctCalcParameter)
            Filter.Parameter = FormulaAfterDeletion(Filter.Parameter, Deleted);
    if (std::erase_if(FFilters, [](const TPlotFilter& Filter) {
            return Filter.Quantity == ctCalcParameter && !Filter.Parameter;
        }) > 0)
        FIsOutdated = true;
}

// ---- Texts ----

QString TPlotFilters::TextOf(const TPlotFilter& Filter) const
{
    const TDataModel& Model = FDocument.DataModel();
    const auto Name = [&] {
        switch (Filter.Quantity) {
        case ctX:
            return QString("X");
        case ctY:
            return QString("Y");
        case ctZ:
            return QString("Z");
        case ctStateParameter:
            return GetStateParameterData(Model, Filter.Parameter).Name;
        case ctCalcParameter:
            return GetCalcParameterData(Model, Filter.Parameter).Name;
        default:
            return CaptionOf(Filter.Quantity);
        }
    };
    static constexpr const char* Signs[] = {" < ", " = ", " > ", " <> "}; // by TFilterCompareType
    QString Condition =
        Name() + Signs[Filter.Settings.CompareType] + FormatGeneral(TypedValue(Model, Filter));
    if (const QString Unit = GetUnit(Model, Filter.Quantity, Filter.Parameter); !Unit.isEmpty())
        Condition += u' ' + Unit;
    if (Filter.Settings.EnableDisable == fedDisable)
        return TranslateFormat("Hidden: %s", Condition);
    return Filter.Settings.StartPos == fspNewSelection ? TranslateFormat("Shown: only %s", Condition)
                                                       : TranslateFormat("Shown: also %s", Condition);
}

QStringList TPlotFilters::Texts() const
{
    QStringList Result;
    for (const TPlotFilter& Filter : FFilters)
        if (FHasResults && IsDrawnAt(KindOf(Filter), FDocument.DisplayManager()))
            Result += TextOf(Filter);
    // A view that was stored without its filters has what they left out, until the next step.
    for (const TEntityKind Kind : {TEntityKind::Node, TEntityKind::StressPoint})
        if (const TLeafStates& States = FDocument.VisibilityManager().Leaves(Kind);
            !HasFilterOn(Kind) && IsDrawnAt(Kind, FDocument.DisplayManager()) &&
            States.TrueCount(stFiltered) < States.Count())
            Result += TranslateText("A filter is on");
    return Result;
}

// ---- Stored views ----

void TPlotFilters::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeStartElement("PlotFilters");
    for (const TPlotFilter& Filter : FFilters) {
        Writer.writeStartElement("PlotFilter");
        WriteXmlInteger(Writer, "Test", int(Filter.Test));
        WriteXmlString(Writer, "Quantity", IdentifierOf(Filter.Quantity));
        SaveParameterToXML(Writer, FDocument.DataModel(), {Filter.Quantity, Filter.Parameter});
        WriteXmlInteger(Writer, "StartPos", Filter.Settings.StartPos);
        WriteXmlInteger(Writer, "EnableDisable", Filter.Settings.EnableDisable);
        WriteXmlInteger(Writer, "CompareType", Filter.Settings.CompareType);
        WriteXmlInteger(Writer, "WholeOrOne", Filter.Settings.WholeorOne);
        WriteXmlNumber(Writer, "TestValue", Filter.Settings.TestValue);
        if (Filter.HiddenBefore)
            Filter.HiddenBefore->SaveToXML(Writer);
        Writer.writeEndElement();
    }
    Writer.writeEndElement();
}

void TPlotFilters::LoadFromXML(const TXmlNode& Root, const TModelPlaces& Places)
{
    FFilters.clear();
    const TXmlNode Stored = Root.FindNode(u"PlotFilters");
    for (const TXmlNode& Node : Stored.FindNodes(u"PlotFilter")) {
        const int Test = Node.Integer(u"Test", -1, 0, int(std::size(Tests)) - 1);
        TPlotFilter Filter{.Test = TFilterTest(std::max(Test, 0)),
                           .Quantity = StrToContourType(Node.String(u"Quantity"))};
        Filter.Parameter = LoadParameterFromXML(Node, FDocument.DataModel(), Filter.Quantity, -1);
        if (Test < 0 || Filter.Quantity == ctNone ||
            (Filter.Quantity == ctCalcParameter && !Filter.Parameter)) {
            Places.CountLost();
            continue;
        }
        TValueFilter& Settings = Filter.Settings;
        Settings.StartPos = Node.Ordinal(u"StartPos", Settings.StartPos);
        Settings.EnableDisable = Node.Ordinal(u"EnableDisable", Settings.EnableDisable);
        Settings.CompareType = Node.Ordinal(u"CompareType", Settings.CompareType);
        Settings.WholeorOne = Node.Ordinal(u"WholeOrOne", Settings.WholeorOne);
        Settings.TestValue = Node.Number(u"TestValue", Settings.TestValue);
        if (Node.FindNode(u"VisibilityManager")) {
            Filter.HiddenBefore = NothingHidden(*FDocument.VisibilityManager().Model());
            Filter.HiddenBefore->LoadFromXML(Node, Places);
        } else if (Node.FindNode(u"HiddenBefore")) {
            if (Stored.Attribute(u"mesh") == Places.Mesh())
                Filter.HiddenBefore = HiddenByNumbers(*FDocument.VisibilityManager().Model(), KindOf(Filter),
                                                      Node.String(u"HiddenBefore"));
            if (!Filter.HiddenBefore)
                Places.CountLost();
        }
        FFilters.push_back(std::move(Filter));
    }
    FIsOutdated = !FFilters.empty();
}
