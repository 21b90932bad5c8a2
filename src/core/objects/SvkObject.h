#pragma once

#include "core/objects/BlockEnd.h"
#include "core/objects/ClassInfo.h"
#include "core/objects/UniqueID.h"
#include "core/text/FormatText.h"

#include <vector>

class TSvkObjectList;

// Base of every model object that has an identity: a name, a GUID, a place in lists, and undo when its family
// has a TSvkObjectManager. Names and IDs come into being when they are first asked for. Make objects with
// MakeObject<T>(...): a plain constructor leaves out what AfterConstruction does.
class TSvkObject
{
public:
    explicit TSvkObject(TSvkObjectManager* Manager = nullptr) : FObjectManager(Manager) {}
    virtual ~TSvkObject();
    TSvkObject(const TSvkObject&) = delete;
    TSvkObject& operator=(const TSvkObject&) = delete;

    static const TClassInfo& StaticClass();
    virtual const TClassInfo& Class() const { return StaticClass(); }
    template <typename T> bool Is() const { return Class().InheritsFrom(T::StaticClass()); }
    QString ObjectTypeName() const { return Class().TypeName(); }

    // --- Identity
    virtual QString Name() const;
    // An invalid name, or one that another object of the manager has, leaves a named object as it is.
    virtual void SetName(const QString& Value);
    // Makes an identifier of any text and takes it as name, numbered when it is taken.
    void SetNameBasedOnString(const QString& Text);
    // The type name with "_1": LoadCase_1.
    QString DefaultName() const;
    virtual QString Caption() const { return Name(); }
    // "Caption [Name]", or the name when both are the same.
    QString DescriptiveCaption() const;

    const TUniqueID& UniqueID() const;
    // For readers that restore stored IDs.
    void SetUniqueID(const TUniqueID& ID);
    static TUniqueID GetGUIDOrEmptyGUID(const TSvkObject* Object)
    {
        return Object ? Object->UniqueID() : TUniqueID();
    }

    // --- Copying: name and data of Source, as one undo step. Classes copy their data in DoAssign.
    void Assign(const TSvkObject& Source);

    // --- Undo; all of this does nothing for an object without a manager.
    virtual TSvkObjectManager* ObjectManager() const { return FObjectManager; }
    virtual bool RevertEnabled() const;
    // Remembers the object as it is now, once per undo step. TUndoSnapshot does so, too.
    void AddUndoBackup(const QString& ActionName = {});
    // Leaves every list. Lists that own the object let go of it, which ends it unless an undo step keeps it.
    void FreeWithUndo();
    // Without AutoRename a name that is taken there is refused with an exception.
    virtual void MigrateToOtherManager(TSvkObjectManager* NewManager, bool AutoRename);

    bool IsFreed() const { return FIsFreed; }
    bool IsBeingDestroyed() const { return FIsBeingDestroyed; }
    bool IsFreedOrBeingDestroyed() const { return FIsFreed || FIsBeingDestroyed; }
    // The object is the copy that an undo step keeps.
    bool CreatedForRevert() const { return FCreatedForRevert; }

    // Called once by MakeObject. A class that sets itself up with the help of its own virtual functions does
    // it here.
    virtual void AfterConstruction();

    // While one lives, changes of the object record no undo.
    class TLock
    {
    public:
        explicit TLock(TSvkObject& Object) : FObject(Object), FWasLocked(Object.FLocked)
        {
            Object.FLocked = true;
        }
        ~TLock() { FObject.FLocked = FWasLocked; }
        TLock(const TLock&) = delete;
        TLock& operator=(const TLock&) = delete;

    private:
        TSvkObject& FObject;
        bool FWasLocked;
    };

protected:
    virtual void BeforeAssign() {}
    virtual void DoAssign(const TSvkObject&) {}
    virtual void AfterAssign() {}

    // The object leaves the living, as far as names and lists go, and comes back when that is undone.
    virtual void MarkAsFreed();
    virtual void RestoreFromFreed();
    // Around everything that undo does to the object.
    virtual void BeforeRevert() {}
    virtual void AfterRevert() {}

    // First line of the destructor of a class whose lists must still see an object of that class.
    void BeginDestruction();

    bool IsLocked() const { return FLocked; }
    // The name of an undo step, made only when there will be one.
    template <typename... T> QString ActionName(QStringView Format, const T&... Values) const
    {
        return RevertEnabled() ? FormatText(Format, Values...) : QString();
    }

private:
    friend class TSvkObjectList;
    friend class TSvkObjectManager;

    std::unique_ptr<TSvkObject> CopyForRevert() const;
    // Answers the shares that the lists had in the object.
    std::vector<std::shared_ptr<TSvkObject>> LeaveLists();
    void ChangeName(const QString& Value);

    QString FName; // null: the default name
    mutable TUniqueID FUniqueID;
    TSvkObjectManager* FObjectManager;
    std::vector<TSvkObjectList*> FLists; // that hold this object
    bool FLocked = false;
    bool FCreatedForRevert = false;
    bool FIsFreed = false;
    bool FIsBeingDestroyed = false;
};

// One undo step for the length of a block; blocks inside it join it.
class TUndoSnapshot
{
public:
    explicit TUndoSnapshot(TSvkObject& Object, const QString& ActionName = {});
    TUndoSnapshot(TSvkObjectManager* Manager, const QString& ActionName);
    ~TUndoSnapshot() noexcept(false);
    // Ends the step now, takes back what it did and forgets it.
    void Rollback();
    TUndoSnapshot(const TUndoSnapshot&) = delete;
    TUndoSnapshot& operator=(const TUndoSnapshot&) = delete;

private:
    TSvkObjectManager* FManager; // nothing when the object records no undo
    TBlockEnd FEnd;
};
