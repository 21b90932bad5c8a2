#pragma once

#include "core/objects/SvkObject.h"

#include <functional>

// A list of objects that is itself an object: its changes can be undone, and a destroyed item is removed from
// it. Items are owned (added as a smart pointer) or only referenced (added as a reference). An owned item
// lives until the list and all undo steps have released it.
class TSvkObjectList : public TSvkObject
{
    SVK_CLASS(TSvkObjectList, TSvkObject)

public:
    using TSvkObject::TSvkObject;
    ~TSvkObjectList() override;

    int Count() const { return int(FItems.size()); }
    bool IsEmpty() const { return FItems.empty(); }
    // Throws std::out_of_range for an invalid index. An item of a list read from a file may be null.
    TSvkObject* Item(int Index) const { return FItems.at(std::size_t(Index)).get(); }
    template <typename T> T* ItemAs(int Index) const { return dynamic_cast<T*>(Item(Index)); }
    TSvkObject* First() const { return Item(0); }
    TSvkObject* Last() const { return Item(Count() - 1); }
    int IndexOf(const TSvkObject* Object) const;
    int IndexOfID(const TUniqueID& ID) const;
    bool OwnsItem(int Index) const { return FItems.at(std::size_t(Index)).use_count() > 0; }

    // Add returns the new item's index; Insert puts it before the item at Index.
    int Add(std::shared_ptr<TSvkObject> Object) { return Insert(Count(), std::move(Object)); }
    int Add(TSvkObject& Object) { return Add(Reference(&Object)); }
    int Insert(int Index, std::shared_ptr<TSvkObject> Object);
    int Insert(int Index, TSvkObject& Object) { return Insert(Index, Reference(&Object)); }
    void SetItem(int Index, std::shared_ptr<TSvkObject> Object);
    void Delete(int Index);
    // Returns the index that the object had, or -1.
    int Remove(const TSvkObject& Object);
    // Removes the item without destroying it; the list's ownership, if any, passes to the caller.
    std::shared_ptr<TSvkObject> Extract(int Index);
    virtual void Clear();
    void Exchange(int Index1, int Index2);
    // Appends the items of Source, sharing those that it owns.
    void Extend(const TSvkObjectList& Source);
    void Sort(const std::function<bool(const TSvkObject&, const TSvkObject&)>& IsBefore);
    // Numbers inside names count as numbers: Soil_2 comes before Soil_10.
    void SortByName();
    void RemoveDuplicates();
    // Removes null items.
    void Pack();

    void MigrateWithContentsToOtherManager(TSvkObjectManager* NewManager, bool AutoRename);

protected:
    void DoAssign(const TSvkObject& Source) override;
    void MarkAsFreed() override;
    void RestoreFromFreed() override;

    // Called for every non-null item that is added or removed. The item may be in its destructor.
    virtual void ItemAdded(TSvkObject&) {}
    virtual void ItemRemoved(TSvkObject&) {}
    // Called once after every change of the contents.
    virtual void ContentsChanged() {}

private:
    friend class TSvkObject;

    using TItems = std::vector<std::shared_ptr<TSvkObject>>;
    static std::shared_ptr<TSvkObject> Reference(TSvkObject* Object)
    {
        return {std::shared_ptr<void>(), Object};
    }
    void Link(TSvkObject* Object);
    void Unlink(TSvkObject* Object);
    std::shared_ptr<TSvkObject> TakeOut(int Index);
    static void End(const std::shared_ptr<TSvkObject>& Item);
    // Removes an object that is being freed and returns the list's pointer to it.
    std::shared_ptr<TSvkObject> LetGo(TSvkObject& Object);

    TItems FItems;
};
