/*
 * Writes the visible, automatic and filtered states of a view's leaves to XML, reads them back,
 * and brings points into view while a tool needs them. The same choices are stored as runs by
 * position, as places for another mesh, and as names. Loading compares the stored mesh with the
 * present one and then takes either the places alone or the entries in the order of the file. A
 * run only makes sense if writer and reader number the leaves alike, so both get their range from
 * LastingLeaves.
 */
#include "entities/states/VisibilityManager.h"

#include "core/text/Runs.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "model/FormulasText.h"
#include "model/ModelPlaces.h"

using enum TEntityKind;

namespace {

// By TEntityKind.
constexpr const char* KindNames[] = {"SoilElem", "Node", "StressPoint", "Structure"};

// The leaves that have runs: of the structures, those that the mesh fixes, in an order that loads and the
// like do not change. Their ids go into IDs.
TLeafRange LastingLeaves(const TEntityRegistry& Registry, TEntityKind Kind, std::vector<int>& IDs)
{
    // For the other kinds a position is the index itself, so IDs stays empty and the range has no
    // Indices. For structures the range refers to IDs, which the caller must keep alive while it
    // uses the range.
    if (Kind != Structure)
        return {.Kind = Kind, .Count = Registry.Count(Kind)};
    // Ordered by type, then as the registry lists them. If one type has the ids 7 and 9 and the
    // next has 3, the positions 0, 1 and 2 mean 7, 9 and 3. With another order on loading, runs
    // would land on other structures.
    for (int Type = 0; Type < StructureTypeCount; ++Type)
        if (!StructuresOfSteps.Has(TStructureType(Type)))
            std::ranges::copy(Registry.StructuresOf(TStructureType(Type)), std::back_inserter(IDs));
    return TLeafRange::Of(Structure, IDs);
}

// By TStateType. Activity is that of the loaded step.
constexpr const char* RunsOfStates[] = {nullptr, "Automatic", "Runs", "Filtered"};

// Attributes and children of the open element "Filtered", before its runs.
void SaveCriterion(const TFilterCriterion& Filter, QXmlStreamWriter& Writer)
{
    // The writer takes attributes only until the first child or text, so SaveParameterToXML, which
    // may add children, comes last here, and the caller adds the runs after that.
    Writer.writeAttribute("quantity", QString::number(Filter.Quantity.ContourType));
    Writer.writeAttribute("comparison", Filter.Comparison);
    Writer.writeAttribute("limit", XmlNumber(Filter.Limit));
    Writer.writeAttribute("limitunit", XmlText(Filter.Unit));
    if (Filter.HasOthers)
        Writer.writeAttribute("others", "1");
    Filter.Step.SaveToXML(Writer);
    if (!Filter.Calculation.isEmpty())
        Writer.writeAttribute("calculation", Filter.Calculation);
    SaveParameterToXML(Writer, Filter.Quantity);
}

// A quantity that is missing, malformed or out of range becomes ctNone, so the cast yields a known
// type. IsOutdated is not stored and starts as false.
TFilterCriterion LoadCriterion(const TXmlNode& Runs, const TModelPlaces& Places)
{
    TFilterCriterion Filter;
    const auto Quantity =
        TContourType(CheckedInteger(Runs.Attribute(u"quantity"), ctNone, 0, ContourTypeCount - 1));
    Filter.Quantity = {Quantity, LoadParameterFromXML(Runs, Places.Model(), Quantity, -1)};
    Filter.Comparison = Runs.Attribute(u"comparison");
    Filter.Limit = CheckedNumber(Runs.Attribute(u"limit"), 0, -1e300, 1e300);
    Filter.Unit = Runs.Attribute(u"limitunit");
    Filter.HasOthers = Runs.HasAttribute(u"others");
    Filter.Step = TPlaceOfStep::FromXML([&](QStringView Name) { return Runs.Attribute(Name); }, -1);
    Filter.Calculation = Runs.Attribute(u"calculation");
    return Filter;
}

} // namespace

std::unique_ptr<TVisibilityManager> TVisibilityManager::Clone() const
{
    auto Result = std::make_unique<TVisibilityManager>();
    Result->Assign(*this);
    return Result;
}

// The source may be showing points for a tool. Its states and its snapshot come over first, then
// EndShowingPoints merges the two in the copy. So the source keeps its display, and the copy has
// the states from before.
void TVisibilityManager::Assign(const TVisibilityManager& Source)
{
    TStateManager::Assign(Source);
    LastFilters = Source.LastFilters;
    FBeforeShowingPoints = Source.FBeforeShowingPoints;
    EndShowingPoints();
}

// A filled FBeforeShowingPoints is the sign that points are shown. A second snapshot would take
// the tool's display for the user's own choice, hence the early return.
void TVisibilityManager::ShowPoints(std::span<const TEntityKind> Kinds)
{
    if (!FBeforeShowingPoints.empty() || !EntityRegistry())
        return;
    const TStateUpdate Update(*this);
    for (const TEntityKind Kind : Kinds) {
        FBeforeShowingPoints[Kind] = Leaves(Kind);
        // As the user's keys do, so that the next one hides them.
        AutomaticStates.SetStates({.Kind = Kind, .Count = Leaves(Kind).Count()}, true);
    }
}

// Decides leaf by leaf: one that is still automatic counts as untouched and goes back to the
// snapshot, one that is not was changed since and keeps what it has now.
void TVisibilityManager::EndShowingPoints()
{
    if (FBeforeShowingPoints.empty())
        return;
    const TStateUpdate Update(*this);
    // The exchange empties the member before any state is set, so the manager no longer counts as
    // showing points, while the loop works on the old map.
    for (const auto& [Kind, Before] : std::exchange(FBeforeShowingPoints, {})) {
        const TLeafStates Now = Leaves(Kind);
        std::vector<std::uint8_t> IsVisible(Now.Count()), IsAutomatic(IsVisible.size());
        for (int Index = 0; Index < Now.Count(); ++Index) {
            // An automatic leaf that came after the snapshot has no earlier state to go back to.
            // With 3 leaves then and 5 now, 3 and 4 stay at the zeros of the vectors: hidden and
            // not automatic.
            const bool IsAsShown = Now.Get(Index, stAutomatic);
            if (IsAsShown && Index >= Before.Count())
                continue;
            const TLeafStates& Kept = IsAsShown ? Before : Now;
            IsVisible[Index] = Kept.Get(Index, stVisibility);
            IsAutomatic[Index] = Kept.Get(Index, stAutomatic);
        }
        // Automatic states go last, since setting the visibilities would end them again.
        Visibilities.SetStates(Kind, IsVisible);
        AutomaticStates.SetStates(Kind, IsAutomatic);
    }
}

bool TVisibilityManager::HasFiltered(TEntityKind Kind) const
{
    // stFiltered is set for the leaves that pass. The mask looks at both bits and the second
    // argument wants only stActive, which leaves those that exist but fail.
    return Leaves(Kind).CountOf(BitOf(stActive) | BitOf(stFiltered), BitOf(stActive)) > 0;
}

QStringList TVisibilityManager::HiddenParts(const std::vector<int>* Soil) const
{
    // Both are compared under the mask Shown: an active leaf without visibility gives Hidden, one
    // with it gives Shown, and an inactive leaf matches neither.
    constexpr TStateBits Hidden = BitOf(stActive), Shown = Hidden | BitOf(stVisibility);
    QStringList Texts;
    const auto Add = [&](const QString& Name, int ShownCount, int All) {
        Texts += Name + ": " + TranslateFormat("%d of %d elements", ShownCount, All);
    };
    const TLeafStates& Elements = Leaves(SoilElem);
    const auto CountSoil = [&](TStateBits Mask, TStateBits Bits) {
        if (!Soil)
            return Elements.CountOf(Mask, Bits);
        return int(std::ranges::count_if(*Soil, [&](int Element) {
            return Element < Elements.Count() && (Elements[Element] & Mask) == Bits;
        }));
    };
    if (CountSoil(Shown, Hidden) > 0)
        Add(TranslateText("Soil"), CountSoil(Shown, Shown), CountSoil(BitOf(stActive), BitOf(stActive)));

    const TLeafStates& Structures = Leaves(Structure);
    if (Structures.CountOf(Shown, Hidden) == 0)
        return Texts;
    const TStructureTypeSet Loads{fsDistLoad, fsLineLoad, fsPointLoad};
    const TStructureTypeSet Signs{fsWDistLoad, fsPrediscDispl, fsHingePoint}; // as much as fixities
    struct
    {
        int Active = 0, Hidden = 0, Shown = 0;
    } OfStructures, OfLoads;
    for (int ID = 0; ID < Structures.Count(); ++ID) {
        if (!Structures.Get(ID, stActive))
            continue;
        const TStructureType Type = EntityRegistry()->StructureTypeOf(ID);
        if (Signs.Has(Type))
            continue;
        auto& Count = Loads.Has(Type) ? OfLoads : OfStructures;
        ++Count.Active;
        Count.Hidden += (Structures[ID] & Shown) == Hidden;
        Count.Shown += (Structures[ID] & Shown) == Shown;
    }
    // Structures are reported even when all are hidden, loads only when some are still shown: of 5
    // active loads with 2 hidden the text says 3 of 5, with 5 hidden there is none.
    if (OfStructures.Hidden > 0)
        Add(TranslateText("Structures"), OfStructures.Shown, OfStructures.Active);
    // A menu item switches all loads off, and says so.
    if (OfLoads.Hidden > 0 && OfLoads.Shown > 0)
        Add(TranslateText("Loads"), OfLoads.Shown, OfLoads.Active);
    return Texts;
}

void TVisibilityManager::SaveToXML(QXmlStreamWriter& Writer) const
{
    // Assign has already ended the display in the clone, so its snapshot is empty and this call
    // does not recurse a second time.
    if (!FBeforeShowingPoints.empty())
        return Clone()->SaveToXML(Writer);
    Writer.writeStartElement("VisibilityManager");
    if (const TEntityRegistry* Registry = EntityRegistry()) {
        const TModelPlaces Places(Registry->DataModel());
        Writer.writeAttribute("mesh", Places.Mesh());
        // Runs have to precede the names, because LoadFromXML ignores the names of soil elements,
        // structures and points only after it has read visible runs.
        SaveRuns(Writer, Places);
        SaveChoicesOfSteps(Writer, Places);
        SavePlaces(Writer, Places);
        SaveNames(Writer);
    }
    Writer.writeEndElement();
}

// A new view shows what exists in the step, but no nodes and stress points.
bool TVisibilityManager::DiffersFromNewView(TEntityKind Kind, int Index) const
{
    // Points differ as soon as they are visible. Other leaves differ when the user hid them or
    // when they are visible without being active; one that is merely automatic and absent does
    // not.
    const TLeafStates& States = Leaves(Kind);
    if (Kind == Node || Kind == StressPoint)
        return States.Get(Index, stVisibility);
    return IsHidden(Kind, Index) || (States.Get(Index, stVisibility) && !States.Get(Index, stActive));
}

void TVisibilityManager::SaveNames(QXmlStreamWriter& Writer) const
{
    const TEntityRegistry& Registry = *EntityRegistry();
    const auto SaveByName = [&](const TEntity& Entity) {
        Writer.writeEmptyElement("Entity");
        Writer.writeAttribute("uid", XmlText(Entity.Name()));
        Writer.writeAttribute("state", QString::number(Visibilities.GetTriState(Entity)));
    };
    Registry.ForEachEntity(Named, SaveByName); // first, because they have no runs
    for (const TEntityKind Kind : {SoilElem, Structure, Node, StressPoint}) {
        std::vector<int> Different;
        for (int Index = 0; Index < Registry.Count(Kind); ++Index)
            if (Registry.Has(Kind, Index) && DiffersFromNewView(Kind, Index))
                Different.push_back(Index);
        // Points are named all or not at all: 2000 visible nodes give 2000 entries, 2001 give
        // none, and then only runs and places tell of them.
        if (Kind == SoilElem || Kind == Structure || Different.size() <= MaxNamedPoints)
            for (const int Index : Different)
                SaveByName({Registry, Kind, Index});
    }
    Registry.ForEachEntity(Group, SaveByName);
}

// Automatic states after visibilities, which end them.
void TVisibilityManager::SaveRuns(QXmlStreamWriter& Writer, const TModelPlaces& Places) const
{
    for (const TStateType State : {stVisibility, stAutomatic, stFiltered})
        for (const TEntityKind Kind : {SoilElem, Node, StressPoint, Structure}) {
            const TLeafStates& States = Leaves(Kind);
            // The count covers all structures, also those without runs, so a single one of these
            // that fails the filter is enough to have the criterion stored.
            if (State == stFiltered && States.TrueCount(State) == States.Count())
                continue;
            Writer.writeStartElement(RunsOfStates[State]);
            Writer.writeAttribute("kind", KindNames[int(Kind)]);
            if (Kind == Structure)
                Writer.writeAttribute("structures", Places.StructuresOfMesh());
            if (State == stFiltered)
                SaveCriterion(LastFilters[int(Kind)], Writer);
            std::vector<int> IDs;
            const TLeafRange Range = LastingLeaves(*EntityRegistry(), Kind, IDs);
            Writer.writeCharacters(
                RunsOf(Range.Count, [&](int Position) { return States.Get(Range[Position], State); }));
            Writer.writeEndElement();
        }
}

// Also those that the loaded step lacks. Water loads are many, and never there while they are inactive.
void TVisibilityManager::SaveChoicesOfSteps(QXmlStreamWriter& Writer, const TModelPlaces& Places) const
{
    for (int ID = 0; ID < Leaves(Structure).Count(); ++ID) {
        // Automatic is the normal case and is not stored. What remains is an explicit choice,
        // written as Shown or Hidden.
        if (AutomaticStates.GetState(Structure, ID))
            continue;
        const TStructureType Type = Places.Model().Structures.TypeOf(ID);
        const bool IsShown = Visibilities.GetState(Structure, ID);
        if (!StructuresOfSteps.Has(Type) || (IsShown && Type == fsWDistLoad))
            continue;
        Writer.writeEmptyElement(IsShown ? "Shown" : "Hidden");
        Writer.writeAttribute("type", QString::number(Type));
        if (!FilterStates.GetState(Structure, ID))
            Writer.writeAttribute("filtered", "1");
        Places.OfStructure(ID).SaveToXML(Writer);
    }
}

void TVisibilityManager::LoadFromXML(const TXmlNode& Root, const TModelPlaces& Places)
{
    const TXmlNode Stored = Root.FindNode(u"VisibilityManager");
    if (!Stored || !EntityRegistry())
        return;
    // On another mesh the positions in the runs would mean other leaves, so only the places are
    // used. Lost filters count once, however many kinds had one. Without this attribute the
    // entries are read as for the same mesh.
    if (Stored.HasAttribute(u"mesh") && Stored.Attribute(u"mesh") != Places.Mesh()) {
        if (Stored.FindNode(QString(RunsOfStates[stFiltered])))
            Places.CountLost();
        return LoadPlaces(Stored.FindNode(u"Places"), Places);
    }
    const TLeafFinder Finder(*EntityRegistry());
    const TStateUpdate Update(*this, {auaPropagation});
    bool HasRuns = false, HasOtherStructures = false;
    for (const TXmlNode& Child : Stored.Children()) {
        if (Child.HasAttribute(u"uid")) {
            const std::vector<TEntity> Leaves = Finder.Find(Child.Attribute(u"uid"));
            // SaveNames puts the named leaves first, so they are applied before this ends the
            // loop. Setting the visibilities of the other leaves again would end the automatic
            // states just read.
            if (HasRuns && !Leaves.empty() && Leaves[0].Kind() != Named)
                break; // the others have runs
            // INT_MIN marks a state that is missing or malformed and leaves the leaf alone; any
            // other value but 0 shows it.
            const int State = CheckedInteger(Child.Attribute(u"state"), INT_MIN, INT_MIN, INT_MAX);
            for (const TEntity& Leaf : Leaves)
                if (State != INT_MIN)
                    Visibilities.SetState(Leaf, State != 0);
        } else if (Child.HasAttribute(u"structures") &&
                   Child.Attribute(u"structures") != Places.StructuresOfMesh()) {
            // The positions belong to another set of structures, so these runs are skipped and the
            // places are used after the loop. Soil, nodes and stress points still have their runs.
            HasOtherStructures = true;
            if (Child.IsNamed(QString(RunsOfStates[stFiltered])))
                Places.CountLost();
        } else if (Child.IsNamed(u"Hidden") || Child.IsNamed(u"Shown")) {
            LoadChoiceOfStep(Child, Places);
        } else {
            LoadRuns(Child, Places);
            HasRuns |= Child.IsNamed(QString(RunsOfStates[stVisibility]));
        }
    }
    if (HasOtherStructures)
        HideOthers(Structure, Places.StructuresFromXML(Stored.FindNode(u"Places")));
}

void TVisibilityManager::LoadRuns(const TXmlNode& Runs, const TModelPlaces& Places)
{
    const QString KindName = Runs.Attribute(u"kind");
    // The position in KindNames becomes the enumerator, so the table must keep the order of
    // TEntityKind.
    const auto Kind = std::ranges::find_if(KindNames, [&](const char* Name) { return KindName == Name; });
    if (Kind == std::end(KindNames))
        return;
    std::vector<int> IDs;
    const TLeafRange Range = LastingLeaves(*EntityRegistry(), TEntityKind(Kind - KindNames), IDs);
    if (Runs.IsNamed(QString(RunsOfStates[stFiltered])))
        LastFilters[int(Range.Kind)] = LoadCriterion(Runs, Places);

    TStateAccessor* const Accessors[] = {nullptr, &AutomaticStates, &Visibilities, &FilterStates};
    for (const TStateType State : {stAutomatic, stVisibility, stFiltered})
        if (Runs.IsNamed(QString(RunsOfStates[State])))
            ForEachRun(Runs.Text(), Range.Count, [&](int First, int Length, bool Has) {
                Accessors[State]->SetStates({.Kind = Range.Kind,
                                             .Count = Length,
                                             .First = First,
                                             .Indices = Range.Indices ? Range.Indices + First : nullptr},
                                            Has);
            });
}

void TVisibilityManager::LoadChoiceOfStep(const TXmlNode& Choice, const TModelPlaces& Places)
{
    const int Type = CheckedInteger(Choice.Attribute(u"type"), fsNone, 0, StructureTypeCount - 1);
    const int ID = Places.IDOfStructure(TStructureType(Type), TPlaceInModel::FromXML(Choice));
    if (ID < 0)
        return;
    // Room comes first, as the ID may lie beyond those tracked so far. Setting the visibility also
    // ends the automatic state, which makes this an explicit choice again.
    FEntityStateTracker.MakeRoomFor(ID);
    Visibilities.SetState(Structure, ID, Choice.IsNamed(u"Shown"));
    if (Choice.HasAttribute(u"filtered"))
        FilterStates.SetState(Structure, ID, false);
}

// --- For other meshes

// By the user; what does not exist in the step is only absent.
bool TVisibilityManager::IsHidden(TEntityKind Kind, int Index) const
{
    return !Visibilities.GetState(Kind, Index) && !AutomaticStates.GetState(Kind, Index);
}

void TVisibilityManager::SavePlaces(QXmlStreamWriter& Writer, const TModelPlaces& Places) const
{
    Writer.writeStartElement("Places");
    for (const TEntityKind Kind : {Node, StressPoint}) {
        const auto All = std::views::iota(0, Leaves(Kind).Count());
        const auto IsShown = [&](int Index) { return !IsHidden(Kind, Index); };
        const bool IsAnyShown = std::ranges::any_of(All, IsShown);
        // All shown gives "1", none gives "0", also for a kind without leaves. A mixture gives no
        // attribute, and LoadPlaces counts that as lost.
        if (!IsAnyShown || std::ranges::all_of(All, IsShown))
            Writer.writeAttribute(KindNames[int(Kind)], IsAnyShown ? "1" : "0");
    }
    // A filter has judged this mesh.
    const auto IsChosen = [&](TEntityKind Kind, int Index) {
        // A leaf that a filter rejected counts as chosen even when it is hidden, so that another
        // mesh does not inherit a judgement made on this one.
        return !IsHidden(Kind, Index) || !FilterStates.GetState(Kind, Index);
    };
    Places.SaveClustersToXML(Writer, [&](int Element) { return IsChosen(SoilElem, Element); });
    Places.SaveChainsToXML(Writer, [&](int GlobalID) { return IsChosen(Structure, GlobalID); });
    Writer.writeEndElement();
}

void TVisibilityManager::LoadPlaces(const TXmlNode& Stored, const TModelPlaces& Places)
{
    const TStateUpdate Update(*this, {auaPropagation});
    for (const TEntityKind Kind : {Node, StressPoint}) {
        const TLeafRange All{.Kind = Kind, .Count = Leaves(Kind).Count()};
        // "1" makes the points automatic rather than visible, so they show while they exist.
        // Without the attribute their states stay as they are.
        if (const QString Shown = Stored.Attribute(QString(KindNames[int(Kind)])); Shown.isEmpty())
            Places.CountLost(); // a choice of single ones
        else if (Shown == u"1")
            AutomaticStates.SetStates(All, true);
        else
            Visibilities.SetStates(All, false);
    }
    HideOthers(SoilElem, Places.ElementsFromXML(Stored));
    HideOthers(Structure, Places.StructuresFromXML(Stored));
}

void TVisibilityManager::HideOthers(TEntityKind Kind, const std::vector<std::uint8_t>& IsShown)
{
    // IsShown has one byte for each index: 1, 0, 0, 1 hides the leaves 1 and 2. The others keep
    // their states; nothing is switched on here.
    std::vector<int> Hidden;
    for (int Index = 0; Index < std::ssize(IsShown); ++Index)
        if (!IsShown[Index])
            Hidden.push_back(Index);
    Visibilities.SetStates(TLeafRange::Of(Kind, Hidden), false);
}
