#include "project/views/StoredViewList.h"

void TStoredViewList::Delete(int Index)
{
    Q_ASSERT(Index >= 0 && Index < Count());
    FViews.erase(FViews.begin() + Index);
}

void TStoredViewList::RemoveTemporaryViews()
{
    std::erase_if(FViews, [](const TStoredView& View) { return View.Temporary(); });
}

bool TStoredViewList::LoadFromFile(const QString& FileName)
{
    DeleteAll();
    return FFile.Load(FileName, [this](const QByteArray& Item) -> std::optional<QByteArray> {
        TStoredView View = TStoredView::LoadFromXML(Item);
        if (!TVisualizationDataManager::GetVisualizationDataBaseClass(View.Kind()))
            return {};
        Add(std::move(View));
        return Item;
    });
}

void TStoredViewList::SaveToFile(const QString& Source, const QString& Target)
{
    std::vector<QByteArray> Items;
    for (const TStoredView& View : FViews)
        if (!View.Temporary())
            Items.push_back(View.Xml());
    FFile.Save(Source, Target, Items);
}
