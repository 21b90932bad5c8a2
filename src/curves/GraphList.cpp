#include "curves/GraphList.h"

#include "loading/projects/ProjectManager.h"
#include "loading/projects/UserFilePlaces.h"

#include <ranges>

namespace {

constexpr char Extension[] = ".GXL.xml";

} // namespace

QString TGraphList::FileName() const
{
    return FProject.ProjectDir().Charts();
}

bool TGraphList::Load()
{
    FIncomplete.clear();
    const TModelPlaces Places = FProject.Places();
    const int OwnCount = Count();
    const TUserFilePlace Place = FProject.ProjectDir().PlaceOf(Extension);
    return FFile.Load(Place, [&](const QByteArray& Item) -> std::optional<QByteArray> {
        QString Error;
        const TXmlNode Element = TXmlNode::ParseLeniently(WithLengthsIn(Places.UnitOfLength(), Item), Error);
        if (!Element.IsNamed(u"Chart"))
            return {};
        const int LostBefore = Places.LostCount();
        TGraph Graph = TGraph::FromXML(Element, Places);
        if (Places.LostCount() > LostBefore)
            FIncomplete += Graph.Name(Places.Model());
        const QByteArray InMemory = Graph.ToItem(Places);
        const auto IsSame = [&](const TGraph& Own) { return Own.ToItem(Places) == InMemory; };
        if (std::ranges::none_of(FGraphs | std::views::take(OwnCount), IsSame)) { // it may be saved already
            Graph.Key = ++FLastKey;
            FGraphs.push_back(std::move(Graph));
        }
        return InMemory;
    });
}

std::vector<int> TGraphList::FindSame(const TGraph& Graph) const
{
    const TModelPlaces Places = FProject.Places();
    const QByteArray Text = Graph.ToItem(Places);
    std::vector<int> Keys;
    for (const TGraph& Saved : FGraphs)
        if (Saved.ToItem(Places) == Text)
            Keys.push_back(Saved.Key);
    return Keys;
}

void TGraphList::Save(TGraph& Graph)
{
    const auto Found = std::ranges::find(FGraphs, Graph.Key, &TGraph::Key);
    if (Found == FGraphs.end()) {
        Graph.Key = ++FLastKey;
        FGraphs.push_back(Graph);
    } else {
        *Found = Graph;
    }
    OnChanged.Notify();
}

void TGraphList::Delete(int Index)
{
    Q_ASSERT(IsValidIndex(Index, Count()));
    FGraphs.erase(FGraphs.begin() + Index);
    OnChanged.Notify();
}

std::function<void()> TGraphList::PrepareSave(const QString& Folder)
{
    const TModelPlaces Places = FProject.Places();
    std::vector<QByteArray> Items;
    for (const TGraph& Graph : FGraphs)
        Items.push_back(Graph.ToItem(Places));
    return FFile.PrepareSave(PlaceToSave(FProject, Extension, Folder), Items, Folder);
}
