/*
 * Keeps an ordered list of shared pointers, which may hold an object more than once, have empty
 * slots, or refer to objects without owning them. Link and Unlink mirror each entry in the
 * object's FLists, so that a freed or dying object can leave through LetGo. The editing methods
 * open an undo snapshot, change FItems and the links, and then call ContentsChanged. Delete,
 * Remove, SetItem and Clear also pass what they take out to End, which frees it with undo; Extract
 * hands it to the caller instead.
 */
#include "core/objects/SvkObjectList.h"

#include "core/text/NaturalSort.h"

#include <set>

TSvkObjectList::~TSvkObjectList()
{
    BeginDestruction();
    // An item that ends may look at the list: it is empty by then.
    const TItems Items = std::exchange(FItems, {});
    // Dropping the links here keeps an item that ends with Items from calling LetGo on this list.
    // ItemRemoved is not called.
    for (const auto& Item : Items)
        if (Item)
            std::erase(Item->FLists, this);
}

int TSvkObjectList::IndexOf(const TSvkObject* Object) const
{
    // Null finds the first empty slot.
    const auto Found = std::ranges::find(FItems, Object, [](const auto& Item) { return Item.get(); });
    return Found == FItems.end() ? -1 : int(Found - FItems.begin());
}

int TSvkObjectList::IndexOfID(const TUniqueID& ID) const
{
    // UniqueID creates an ID for an item that has none yet, so a search can give IDs to the items
    // it passes.
    const auto Found =
        std::ranges::find_if(FItems, [&](const auto& Item) { return Item && Item->UniqueID() == ID; });
    return Found == FItems.end() ? -1 : int(Found - FItems.begin());
}

// An object knows the lists that hold it, once for every time they do.
void TSvkObjectList::Link(TSvkObject* Object)
{
    if (!Object)
        return;
    // Only the first entry of an object is reported: adding it twice gives two entries in FLists
    // but one ItemAdded.
    const bool IsNew = std::ranges::find(Object->FLists, this) == Object->FLists.end();
    Object->FLists.push_back(this);
    if (IsNew && !CreatedForRevert())
        ItemAdded(*Object);
}

void TSvkObjectList::Unlink(TSvkObject* Object)
{
    if (!Object)
        return;
    // Removes one entry only, and there must be one: each Unlink needs an earlier Link.
    // ItemRemoved follows when the last entry is gone.
    Object->FLists.erase(std::ranges::find(Object->FLists, this));
    if (!CreatedForRevert() && std::ranges::find(Object->FLists, this) == Object->FLists.end())
        ItemRemoved(*Object);
}

std::shared_ptr<TSvkObject> TSvkObjectList::TakeOut(int Index)
{
    // A bad index, negative ones included, makes at() throw before anything changes. The returned
    // share keeps the object alive while ItemRemoved runs.
    std::shared_ptr<TSvkObject> Item = std::move(FItems.at(std::size_t(Index)));
    FItems.erase(FItems.begin() + Index);
    Unlink(Item.get());
    return Item;
}

// What an owning list deletes can come back by undo. Without undo it ends with the last share.
void TSvkObjectList::End(const std::shared_ptr<TSvkObject>& Item)
{
    // The count is zero for an empty slot and for a pointer that does not own its object; neither
    // is freed. FreeWithUndo also takes the object out of its other lists.
    if (Item.use_count() > 0 && Item->RevertEnabled())
        Item->FreeWithUndo();
}

std::shared_ptr<TSvkObject> TSvkObjectList::LetGo(TSvkObject& Object)
{
    // No backup of the list is taken for an object that is already being destroyed.
    std::optional<TUndoSnapshot> Snapshot;
    if (!Object.IsBeingDestroyed())
        Snapshot.emplace(*this);
    std::shared_ptr<TSvkObject> Share;
    for (int Index; (Index = IndexOf(&Object)) >= 0;)
        Share = TakeOut(Index);
    ContentsChanged();
    return Share;
}

int TSvkObjectList::Insert(int Index, std::shared_ptr<TSvkObject> Object)
{
    if (Index < 0 || Index > Count())
        throw std::out_of_range("TSvkObjectList::Insert");
    const QString Name = Object ? Object->Name() : QStringLiteral("<not assigned>");
    const TUndoSnapshot Snapshot(*this, Index == Count()
                                            ? ActionName(u"Add %s", Name)
                                            : ActionName(u"Insert \"%s\" at position %d", Name, Index));
    // Kept because Object is empty after the move.
    TSvkObject* Added = Object.get();
    FItems.insert(FItems.begin() + Index, std::move(Object));
    Link(Added);
    ContentsChanged();
    return Index;
}

void TSvkObjectList::SetItem(int Index, std::shared_ptr<TSvkObject> Object)
{
    if (Object.get() == Item(Index))
        return;
    const TUndoSnapshot Snapshot(
        *this, ActionName(u"Set \"%s\" at position %d", Object ? Object->Name() : "", Index));
    // Object now holds the previous item and keeps it alive through Unlink and End.
    Object.swap(FItems[std::size_t(Index)]);
    Link(Item(Index));
    Unlink(Object.get());
    End(Object);
    ContentsChanged();
}

void TSvkObjectList::Delete(int Index)
{
    const TUndoSnapshot Snapshot(*this, ActionName(u"Delete %d", Index));
    End(TakeOut(Index));
    ContentsChanged();
}

int TSvkObjectList::Remove(const TSvkObject& Object)
{
    const int Index = IndexOf(&Object);
    if (Index >= 0) {
        const TUndoSnapshot Snapshot(*this, ActionName(u"Remove \"%s\"", Object.Name()));
        // Only the first occurrence is taken out here. Object may no longer exist after End, so
        // its name was read before.
        End(TakeOut(Index));
        ContentsChanged();
    }
    return Index;
}

std::shared_ptr<TSvkObject> TSvkObjectList::Extract(int Index)
{
    const TSvkObject* Object = Item(Index);
    const TUndoSnapshot Snapshot(*this, ActionName(u"Extract \"%s\"", Object ? Object->Name() : ""));
    std::shared_ptr<TSvkObject> Item = TakeOut(Index);
    ContentsChanged();
    return Item;
}

void TSvkObjectList::Clear()
{
    if (IsEmpty())
        return;
    const TUndoSnapshot Snapshot(*this, "Clear");
    const TItems Items = std::exchange(FItems, {});
    // Every link must go before the first End. Otherwise LeaveLists would still find this list in
    // FLists, LetGo would have no item to take out, and the loop there would not finish.
    for (const auto& Item : Items)
        Unlink(Item.get());
    for (const auto& Item : Items)
        End(Item);
    ContentsChanged();
}

void TSvkObjectList::Exchange(int Index1, int Index2)
{
    const TUndoSnapshot Snapshot(*this);
    // The same objects stay in the list, so the links need no change.
    FItems.at(std::size_t(Index1)).swap(FItems.at(std::size_t(Index2)));
    ContentsChanged();
}

void TSvkObjectList::Extend(const TSvkObjectList& Source)
{
    if (Source.IsEmpty())
        return;
    const TUndoSnapshot Snapshot(*this);
    // Works on a copy, so a list can be extended with itself: three items become six.
    for (const auto& Item : TItems(Source.FItems)) {
        FItems.push_back(Item);
        Link(Item.get());
    }
    ContentsChanged();
}

void TSvkObjectList::Sort(const std::function<bool(const TSvkObject&, const TSvkObject&)>& IsBefore)
{
    if (Count() < 2)
        return;
    const TUndoSnapshot Snapshot(*this, "Sort");
    // Missing items go to the end.
    std::ranges::stable_sort(FItems,
                             [&](const auto& A, const auto& B) { return A && (!B || IsBefore(*A, *B)); });
    ContentsChanged();
}

void TSvkObjectList::SortByName()
{
    Sort([](const TSvkObject& A, const TSvkObject& B) {
        return NaturalLess(A.Name().toLower(), B.Name().toLower());
    });
}

void TSvkObjectList::RemoveDuplicates()
{
    std::set<const TSvkObject*> Known;
    const TUndoSnapshot Snapshot(*this);
    // The index stays after a removal, as the next item moves into its place. In A, B, A, A,
    // position 2 is removed twice. End is not called, since the object stays in the list.
    for (int Index = 0; Index < Count();)
        if (Known.insert(Item(Index)).second)
            ++Index;
        else
            TakeOut(Index);
    ContentsChanged();
}

void TSvkObjectList::Pack()
{
    const TUndoSnapshot Snapshot(*this);
    // Empty slots have no links, so they can be erased without Unlink.
    if (std::erase(FItems, nullptr) > 0)
        ContentsChanged();
}

void TSvkObjectList::DoAssign(const TSvkObject& Source)
{
    // Throws std::bad_cast if Source is not a list, before the items change. The items themselves
    // are shared, not cloned.
    TItems Items = dynamic_cast<const TSvkObjectList&>(Source).FItems;
    std::erase_if(Items, [](const auto& Item) { return Item && Item->IsBeingDestroyed(); });
    FItems.swap(Items);
    // In this order an item that stays is not reported as removed.
    for (const auto& Item : TItems(FItems))
        Link(Item.get());
    // The old items are only unlinked, not passed to End, so they stay in their other lists.
    for (const auto& Item : Items)
        Unlink(Item.get());
    ContentsChanged();
}

void TSvkObjectList::MarkAsFreed()
{
    TSvkObject::MarkAsFreed();
    // Only owned items are freed with the list. Skipping those already freed also ends the
    // recursion when lists contain each other.
    for (const auto& Item : TItems(FItems))
        if (Item.use_count() > 0 && !Item->IsFreedOrBeingDestroyed())
            Item->MarkAsFreed();
}

void TSvkObjectList::RestoreFromFreed()
{
    TSvkObject::RestoreFromFreed();
    for (const auto& Item : TItems(FItems))
        if (Item.use_count() > 0)
            Item->RestoreFromFreed();
}

void TSvkObjectList::MigrateWithContentsToOtherManager(TSvkObjectManager* NewManager, bool AutoRename)
{
    MigrateToOtherManager(NewManager, AutoRename);
    // Unlike freeing, this includes items that the list does not own.
    for (const auto& Item : TItems(FItems))
        if (Item)
            Item->MigrateToOtherManager(NewManager, AutoRename);
}
