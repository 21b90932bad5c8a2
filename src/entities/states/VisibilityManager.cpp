#include "entities/states/VisibilityManager.h"

#include "core/text/Xml.h"
#include "model/ModelPlaces.h"

#include <QStringTokenizer>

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

// How many leaves in a row lack the state, then how many have it, and so on.
void WriteRuns(QXmlStreamWriter& Writer, const char* Element, const TLeafRange& Range, TStructureType Type,
               const TLeafStates& States, TStateType State)
{
    if (Range.Count == 0)
        return;
    QString Text;
    for (int Position = 0, Run = 0; Position < Range.Count; ++Run) {
        const int First = Position;
        while (Position < Range.Count && States.Get(Range[Position], State) == (Run % 2 == 1))
            ++Position;
        if (Run > 0)
            Text += u' ';
        Text += QString::number(Position - First);
    }
    Writer.writeStartElement(Element);
    Writer.writeAttribute("kind", KindNames[int(Range.Kind)]);
    if (Range.Kind == Structure)
        Writer.writeAttribute("type", QString::number(Type));
    Writer.writeCharacters(Text);
    Writer.writeEndElement();
}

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
        Visibilities.SetStates({.Kind = Kind, .Count = Leaves(Kind).Count()}, true);
    }
}

void TVisibilityManager::EndShowingPoints()
{
    if (FBeforeShowingPoints.empty())
        return;
    const TStateUpdate Update(*this);
    for (const auto& [Kind, Before] : std::exchange(FBeforeShowingPoints, {})) {
        std::vector<std::uint8_t> IsVisible(Leaves(Kind).Count()), IsAutomatic(IsVisible.size());
        for (int Index = 0; Index < std::min(Leaves(Kind).Count(), Before.Count()); ++Index) {
            IsVisible[Index] = Before.Get(Index, stVisibility);
            IsAutomatic[Index] = Before.Get(Index, stAutomatic);
        }
        Visibilities.SetStates(Kind, IsVisible);
        AutomaticStates.SetStates(Kind, IsAutomatic);
    }
}

void TVisibilityManager::SaveToXML(QXmlStreamWriter& Writer) const
{
    if (!FBeforeShowingPoints.empty())
        return Clone()->SaveToXML(Writer);
    Writer.writeStartElement("VisibilityManager");
    if (const TEntityRegistry* Registry = EntityRegistry()) {
        const TModelPlaces Places(Registry->DataModel());
        Writer.writeAttribute("mesh", Places.Mesh());
        const auto SaveByName = [&](const TEntity& Entity) {
            Writer.writeEmptyElement("Entity");
            Writer.writeAttribute("uid", XmlText(Entity.Name()));
            Writer.writeAttribute("state", QString::number(Visibilities.GetTriState(Entity)));
        };
        const bool ByName = Registry->LeafCount() <= MaxLeavesStoredByName;
        if (ByName) {
            for (const TEntityKind Kind : {SoilElem, Node, StressPoint, Structure})
                Registry->ForEachEntity(Kind, SaveByName);
        } else {
            for (const TEntityKind Kind : {SoilElem, Node, StressPoint})
                SaveRuns(Writer, StoredRange(*Registry, Kind));
        }
        Registry->ForEachEntity(Named, SaveByName);
        Registry->ForEachEntity(Group, SaveByName);
        // Last, so that they correct names that hold the id of another session. Water loads are not named by
        // id.
        for (int Type = 0; Type < StructureTypeCount; ++Type)
            if (!ByName || Type != fsWDistLoad)
                SaveRuns(Writer, StoredRange(*Registry, Structure, TStructureType(Type)),
                         TStructureType(Type));
        // Without these, the view would show in every step what existed in the one that it is stored in.
        for (const TEntityKind Kind : {SoilElem, Node, StressPoint})
            WriteRuns(Writer, "Automatic", StoredRange(*Registry, Kind), fsNone, Leaves(Kind), stAutomatic);
        for (int Type = 0; Type < StructureTypeCount; ++Type)
            WriteRuns(Writer, "Automatic", StoredRange(*Registry, Structure, TStructureType(Type)),
                      TStructureType(Type), Leaves(Structure), stAutomatic);
        SavePlaces(Writer, Places);
    }
    Writer.writeEndElement();
}

void TVisibilityManager::SaveRuns(QXmlStreamWriter& Writer, const TLeafRange& Range,
                                  TStructureType Type) const
{
    WriteRuns(Writer, "Runs", Range, Type, Leaves(Range.Kind), stVisibility);
}

void TVisibilityManager::LoadFromXML(const TXmlNode& Root)
{
    const TXmlNode Stored = Root.FindNode(u"VisibilityManager");
    if (!Stored || !EntityRegistry())
        return;
    if (const TModelPlaces Places(EntityRegistry()->DataModel());
        Stored.HasAttribute(u"mesh") && Stored.Attribute(u"mesh") != Places.Mesh())
        return LoadPlaces(Stored.FindNode(u"Places"), Places);
    const TLeafFinder Finder(*EntityRegistry());
    const TStateUpdate Update(*this, {auaPropagation});
    for (const TXmlNode& Child : Stored.Children()) {
        if (!Child.HasAttribute(u"uid")) {
            if (Child.IsNamed(u"Runs") || Child.IsNamed(u"Automatic"))
                LoadRuns(Child);
        } else if (const int State = CheckedInteger(Child.Attribute(u"state"), INT_MIN, INT_MIN, INT_MAX);
                   State != INT_MIN) {
            for (const TEntity& Leaf : Finder.Find(Child.Attribute(u"uid")))
                Visibilities.SetState(Leaf, State != 0);
        }
    }
}

void TVisibilityManager::LoadRuns(const TXmlNode& Runs)
{
    const QString KindName = Runs.Attribute(u"kind");
    const auto Kind = std::ranges::find_if(KindNames, [&](const char* Name) { return KindName == Name; });
    if (Kind == std::end(KindNames))
        return;
    const auto Type =
        TStructureType(CheckedInteger(Runs.Attribute(u"type"), fsNone, 0, StructureTypeCount - 1));
    const TLeafRange Range = StoredRange(*EntityRegistry(), TEntityKind(Kind - KindNames), Type);

    TStateAccessor& States = Runs.IsNamed(u"Automatic") ? AutomaticStates : Visibilities;
    const QString Text = Runs.Text().simplified();
    int Position = 0;
    bool State = false;
    for (const QStringView Word : qTokenize(Text, u' ')) {
        const int Length = std::min(CheckedInteger(Word, -1, 0, INT_MAX), Range.Count - Position);
        if (Length < 0)
            break;
        States.SetStates({.Kind = Range.Kind,
                          .Count = Length,
                          .First = Position,
                          .Indices = Range.Indices ? Range.Indices + Position : nullptr},
                         State);
        Position += Length;
        State = !State;
    }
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
    Places.SaveClustersToXML(Writer, [&](int Element) { return !IsHidden(SoilElem, Element); });
    Places.SaveChainsToXML(Writer, [&](int GlobalID) { return !IsHidden(Structure, GlobalID); });
    Writer.writeEndElement();
}

void TVisibilityManager::LoadPlaces(const TXmlNode& Stored, const TModelPlaces& Places)
{
    const TStateUpdate Update(*this, {auaPropagation});
    for (const TEntityKind Kind : {Node, StressPoint}) {
        const TLeafRange All{.Kind = Kind, .Count = Leaves(Kind).Count()};
        if (const QString Shown = Stored.Attribute(QString(KindNames[int(Kind)])); Shown.isEmpty())
            TLostPlaces::Add(); // a choice of single ones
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
