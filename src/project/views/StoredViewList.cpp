#include "project/views/StoredViewList.h"

namespace {

std::vector<TFileVersion> VersionsOf(const TUserFilePlace& Place)
{
    std::vector<TFileVersion> Versions{TFileVersion(Place.Home)};
    for (const QString& Copy : Place.ConflictCopies())
        Versions.emplace_back(Copy);
    return Versions;
}

} // namespace

void TStoredViewList::Add(TStoredView View)
{
    FViews.push_back(std::move(View));
    OnChanged.Notify();
}

void TStoredViewList::Delete(int Index)
{
    Q_ASSERT(Index >= 0 && Index < Count());
    FViews.erase(FViews.begin() + Index);
    OnChanged.Notify();
}

void TStoredViewList::RemoveTemporaryViews()
{
    std::erase_if(FViews, [](const TStoredView& View) { return View.Temporary(); });
    OnChanged.Notify();
}

bool TStoredViewList::LoadFromFile(const TUserFilePlace& Place)
{
    FViews.clear();
    FVersions = VersionsOf(Place); // before they are read: they may change meanwhile
    return FFile.Load(Place, [this](const QByteArray& Item) -> std::optional<QByteArray> {
        TStoredView View = TStoredView::LoadFromXML(Item);
        if (!TVisualizationDataManager::GetVisualizationDataBaseClass(View.Kind()))
            return {};
        FViews.push_back(std::move(View));
        return Item;
    });
}

void TStoredViewList::Follow(const TUserFilePlace& Place)
{
    // One that is away, or damaged, says nothing about the views.
    const std::vector<TFileVersion> Versions = VersionsOf(Place);
    TStoredViewList Now;
    Now.FFile = FFile; // knows which copies it has taken over
    if (Versions == FVersions || Versions.front().Size <= 0 || !Now.LoadFromFile(Place))
        return;
    std::ranges::copy_if(FViews, std::back_inserter(Now.FViews), &TStoredView::Temporary);
    FViews = std::move(Now.FViews);
    FFile = std::move(Now.FFile);
    FVersions = std::move(Now.FVersions);
}

std::function<void()> TStoredViewList::PrepareSave(const TUserFilePlace& Place, const QString& Folder)
{
    std::vector<QByteArray> Items;
    for (const TStoredView& View : FViews)
        if (!View.Temporary())
            Items.push_back(View.Xml());
    return FFile.PrepareSave(Place, Items, Folder);
}
