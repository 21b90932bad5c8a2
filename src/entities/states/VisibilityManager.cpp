#include "entities/states/VisibilityManager.h"

#include "core/text/Runs.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "model/ModelPlaces.h"

using enum TEntityKind;

namespace {

// By TEntityKind.
constexpr const char* KindNames[] = {"SoilElem", "Node", "StressPoint", "Structure"};

TLeafRange StoredRange(const TEntityRegistry& Registry, TEntityKind Kind, TStructureType Type = fsNone)
{
    // The id of a load or volume pile depends on which steps were opened before; its position within its type
    // does not.
    return Kind == Structure ? TLeafRange::Of(Structure, Registry.StructuresOf(Type))
                             : TLeafRange{.Kind = Kind, .Count = Registry.Count(Kind)};
}

// Of the structures that runs are about.
TStructureType TypeOf(const TXmlNode& Runs)
{
    return TStructureType(CheckedInteger(Runs.Attribute(u"type"), fsNone, 0, StructureTypeCount - 1));
}

// By TStateType. Activity is that of the loaded step.
constexpr const char* RunsOfStates[] = {nullptr, "Automatic", "Runs", "Filtered"};

} // namespace

std::unique_ptr<TVisibilityManager> TVisibilityManager::Clone() const
{
    auto Result = std::make_unique<TVisibilityManager>();
    Result->Assign(*this);
    return Result;
}

void TVisibilityManager::Assign(const TVisibilityManager& Source)
{
    TStateManager::Assign(Source);
    FilterTexts = Source.FilterTexts;
    FBeforeShowingPoints = Source.FBeforeShowingPoints;
    EndShowingPoints();
}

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

void TVisibilityManager::EndShowingPoints()
{
    if (FBeforeShowingPoints.empty())
        return;
    const TStateUpdate Update(*this);
    for (const auto& [Kind, Before] : std::exchange(FBeforeShowingPoints, {})) {
        const TLeafStates Now = Leaves(Kind);
        std::vector<std::uint8_t> IsVisible(Now.Count()), IsAutomatic(IsVisible.size());
        for (int Index = 0; Index < Now.Count(); ++Index) {
            const bool IsAsShown = Now.Get(Index, stAutomatic);
            if (IsAsShown && Index >= Before.Count())
                continue;
            const TLeafStates& Kept = IsAsShown ? Before : Now;
            IsVisible[Index] = Kept.Get(Index, stVisibility);
            IsAutomatic[Index] = Kept.Get(Index, stAutomatic);
        }
        Visibilities.SetStates(Kind, IsVisible);
        AutomaticStates.SetStates(Kind, IsAutomatic);
    }
}

bool TVisibilityManager::HasFiltered(TEntityKind Kind) const
{
    return Leaves(Kind).CountOf(BitOf(stActive) | BitOf(stFiltered), BitOf(stActive)) > 0;
}

QStringList TVisibilityManager::HiddenParts(const std::vector<int>* Soil) const
{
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
        const TStructureType Type = EntityRegistry()->StructureTypeOf(ID);
        if (!Structures.Get(ID, stActive) || Signs.Has(Type))
            continue;
        auto& Count = Loads.Has(Type) ? OfLoads : OfStructures;
        ++Count.Active;
        Count.Hidden += (Structures[ID] & Shown) == Hidden;
        Count.Shown += (Structures[ID] & Shown) == Shown;
    }
    if (OfStructures.Hidden > 0)
        Add(TranslateText("Structures"), OfStructures.Shown, OfStructures.Active);
    // A menu item switches all loads off, and says so.
    if (OfLoads.Hidden > 0 && OfLoads.Shown > 0)
        Add(TranslateText("Loads"), OfLoads.Shown, OfLoads.Active);
    return Texts;
}

void TVisibilityManager::SaveToXML(QXmlStreamWriter& Writer) const
{
    if (!FBeforeShowingPoints.empty())
        return Clone()->SaveToXML(Writer);
    Writer.writeStartElement("VisibilityManager");
    if (const TEntityRegistry* Registry = EntityRegistry()) {
        const TModelPlaces Places(Registry->DataModel());
        Writer.writeAttribute("mesh", Places.Mesh());
        SaveNames(Writer);
        SaveRuns(Writer, Places);
        SaveAbsent(Writer);
        SavePlaces(Writer, Places);
    }
    Writer.writeEndElement();
}

// A new view shows what exists in the step, but no nodes and stress points.
bool TVisibilityManager::DiffersFromNewView(TEntityKind Kind, int Index) const
{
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
    for (const TEntityKind Kind : {SoilElem, Structure, Node, StressPoint}) {
        std::vector<int> Different;
        for (int Index = 0; Index < Registry.Count(Kind); ++Index)
            if (Registry.Has(Kind, Index) && DiffersFromNewView(Kind, Index))
                Different.push_back(Index);
        if (Kind == SoilElem || Kind == Structure || Different.size() <= MaxNamedPoints)
            for (const int Index : Different)
                SaveByName({Registry, Kind, Index});
    }
    Registry.ForEachEntity(Named, SaveByName);
    Registry.ForEachEntity(Group, SaveByName);
}

// After the names, which they correct: the id in a structure's name can be that of another session. Automatic
// states after visibilities, which end them.
void TVisibilityManager::SaveRuns(QXmlStreamWriter& Writer, const TModelPlaces& Places) const
{
    const TEntityRegistry& Registry = *EntityRegistry();
    for (const TStateType State : {stVisibility, stAutomatic, stFiltered}) {
        const auto Save = [&](TEntityKind Kind, TStructureType Type = fsNone) {
            const TLeafRange Range = StoredRange(Registry, Kind, Type);
            const TLeafStates& States = Leaves(Kind);
            if (Range.Count == 0 || (State == stFiltered && States.TrueCount(State) == States.Count()))
                return;
            Writer.writeStartElement(RunsOfStates[State]);
            Writer.writeAttribute("kind", KindNames[int(Kind)]);
            if (State == stFiltered)
                Writer.writeAttribute("text", XmlText(FilterTexts[int(Kind)]));
            if (Kind == Structure) {
                Writer.writeAttribute("type", QString::number(Type));
                Writer.writeAttribute("structures", Places.StructuresOf(Type));
            }
            Writer.writeCharacters(
                RunsOf(Range.Count, [&](int Position) { return States.Get(Range[Position], State); }));
            Writer.writeEndElement();
        };
        for (const TEntityKind Kind : {SoilElem, Node, StressPoint})
            Save(Kind);
        for (int Type = 0; Type < StructureTypeCount; ++Type)
            Save(Structure, TStructureType(Type));
    }
}

void TVisibilityManager::SaveAbsent(QXmlStreamWriter& Writer) const
{
    for (const auto& [Key, Bits] : FEntityStateTracker.Absent) {
        if (Bits & (BitOf(stVisibility) | BitOf(stAutomatic)))
            continue;
        QString Text = QString::number(Key.Type);
        for (const int Number : Key.Numbers)
            Text += u' ' + QString::number(Number);
        Writer.writeTextElement("Absent", Text);
    }
}

// The loaded step may have it.
void TVisibilityManager::LoadAbsent(const TXmlNode& Absent)
{
    const QStringList Words = Absent.Text().split(u' ');
    TStructureKey Key;
    if (Words.size() != 1 + std::ssize(Key.Numbers))
        return;
    Key.Type = TStructureType(CheckedInteger(Words[0], fsNone, 0, StructureTypeCount - 1));
    std::transform(Words.begin() + 1, Words.end(), Key.Numbers.begin(),
                   [](const QString& Word) { return CheckedInteger(Word, 0, INT_MIN, INT_MAX); });
    const auto Keys = EntityRegistry()->StructureKeys();
    if (const auto Here = std::ranges::find(Keys, Key, &std::pair<int, TStructureKey>::second);
        Here != Keys.end())
        Visibilities.SetState(Structure, Here->first, false);
    else
        FEntityStateTracker.Absent[Key] = BitOf(stFiltered);
}

void TVisibilityManager::LoadFromXML(const TXmlNode& Root, const TModelPlaces& Places)
{
    const TXmlNode Stored = Root.FindNode(u"VisibilityManager");
    if (!Stored || !EntityRegistry())
        return;
    if (Stored.HasAttribute(u"mesh") && Stored.Attribute(u"mesh") != Places.Mesh()) {
        if (Stored.FindNode(QString(RunsOfStates[stFiltered])))
            Places.CountLost();
        return LoadPlaces(Stored.FindNode(u"Places"), Places);
    }
    const TLeafFinder Finder(*EntityRegistry());
    const TStateUpdate Update(*this, {auaPropagation});
    TStructureTypeSet Changed; // the mesh has others of them
    for (const TXmlNode& Child : Stored.Children()) {
        if (const TStructureType Type = TypeOf(Child);
            Child.HasAttribute(u"structures") &&
            Child.Attribute(u"structures") != Places.StructuresOf(Type)) {
            Changed.Include(Type);
            if (Child.IsNamed(QString(RunsOfStates[stFiltered])))
                Places.CountLost();
        } else if (!Child.HasAttribute(u"uid")) {
            LoadRuns(Child);
        } else if (const int State = CheckedInteger(Child.Attribute(u"state"), INT_MIN, INT_MIN, INT_MAX);
                   State != INT_MIN) {
            for (const TEntity& Leaf : Finder.Find(Child.Attribute(u"uid")))
                Visibilities.SetState(Leaf, State != 0);
        }
    }
    const auto IsShown = Changed.IsEmpty() ? std::vector<std::uint8_t>()
                                           : Places.StructuresFromXML(Stored.FindNode(u"Places"));
    Changed.ForEach([&](TStructureType Type) {
        for (const int GlobalID : EntityRegistry()->StructuresOf(Type))
            (IsShown[GlobalID] ? AutomaticStates : Visibilities)
                .SetState(Structure, GlobalID, bool(IsShown[GlobalID]));
    });
    for (const TXmlNode& Absent : Stored.FindNodes(u"Absent"))
        LoadAbsent(Absent);
}

void TVisibilityManager::LoadRuns(const TXmlNode& Runs)
{
    const QString KindName = Runs.Attribute(u"kind");
    const auto Kind = std::ranges::find_if(KindNames, [&](const char* Name) { return KindName == Name; });
    if (Kind == std::end(KindNames))
        return;
    const TLeafRange Range = StoredRange(*EntityRegistry(), TEntityKind(Kind - KindNames), TypeOf(Runs));
    if (Runs.IsNamed(QString(RunsOfStates[stFiltered])))
        FilterTexts[int(Range.Kind)] = Runs.Attribute(u"text");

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
        if (!IsAnyShown || std::ranges::all_of(All, IsShown))
            Writer.writeAttribute(KindNames[int(Kind)], IsAnyShown ? "1" : "0");
    }
    // A filter has judged this mesh.
    const auto IsChosen = [&](TEntityKind Kind, int Index) {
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
        if (const QString Shown = Stored.Attribute(QString(KindNames[int(Kind)])); Shown.isEmpty())
            Places.CountLost(); // a choice of single ones
        else if (Shown == u"1")
            AutomaticStates.SetStates(All, true);
        else
            Visibilities.SetStates(All, false);
    }
    const auto Hide = [&](TEntityKind Kind, const std::vector<std::uint8_t>& IsShown) {
        std::vector<int> Hidden;
        for (int Index = 0; Index < std::ssize(IsShown); ++Index)
            if (!IsShown[Index])
                Hidden.push_back(Index);
        Visibilities.SetStates(TLeafRange::Of(Kind, Hidden), false);
    };
    Hide(SoilElem, Places.ElementsFromXML(Stored));
    Hide(Structure, Places.StructuresFromXML(Stored));
}
