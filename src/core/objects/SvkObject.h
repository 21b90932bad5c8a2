#pragma once

#include "core/objects/BlockEnd.h"
#include "core/objects/ClassInfo.h"
#include "core/objects/UniqueID.h"
#include "core/text/FormatText.h"

#include <vector>

class TSvkObjectList;

// The base of every model object with an identity: a name, a GUID, membership of lists, and undo if it has a
// TSvkObjectManager. Name and ID are generated on first use. Create objects with MakeObject<T>(...): a plain
// constructor call skips AfterConstruction.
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
    // An object that has a name keeps it if the new one is invalid or taken by another object of the manager.
    virtual void SetName(const QString& Value);
    // Converts any text to an identifier and uses it as the name, with a number if it is taken.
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
    // Records the object's current state, once per undo step. TUndoSnapshot does this too.
    void AddUndoBackup(const QString& ActionName = {});
    // Removes the object from every list. If lists owned it, that destroys it unless an undo step keeps it.
    void FreeWithUndo();
    // Without AutoRename, throws if the name is taken in the new manager.
    virtual void MigrateToOtherManager(TSvkObjectManager* NewManager, bool AutoRename);

    bool IsFreed() const { return FIsFreed; }
    bool IsBeingDestroyed() const { return FIsBeingDestroyed; }
    bool IsFreedOrBeingDestroyed() const { return FIsFreed || FIsBeingDestroyed; }
    // Whether this is the backup copy held by an undo step.
    bool CreatedForRevert() const { return FCreatedForRevert; }

    // Called once by MakeObject, for initialisation that needs virtual calls.
    virtual void AfterConstruction();

    // Scope guard that suspends undo recording for the object.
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

    // Takes the object out of the name registry and its lists, and puts it back on undo.
    virtual void MarkAsFreed();
    virtual void RestoreFromFreed();
    // Called before and after undo or redo changes the object.
    virtual void BeforeRevert() {}
    virtual void AfterRevert() {}

    // Call this first in the destructor of a class whose lists must still see an object of that class.
    void BeginDestruction();

    bool IsLocked() const { return FLocked; }
    // Formats the name of an undo step, only if one will be recorded.
    template <typename... T> QString ActionName(QStringView Format, const T&... Values) const
    {
        return RevertEnabled() ? FormatText(Format, Values...) : QString();
    }

private:
    friend class TSvkObjectList;
    friend class TSvkObjectManager;

    std::unique_ptr<TSvkObject> CopyForRevert() const;
    // Returns the owning pointers that the lists held.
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

// Scope guard for one undo step; nested guards merge into it.
class TUndoSnapshot
{
public:
    explicit TUndoSnapshot(TSvkObject& Object, const QString& ActionName = {});
    TUndoSnapshot(TSvkObjectManager* Manager, const QString& ActionName);
    ~TUndoSnapshot() noexcept(false);
    // Ends the step now, reverts its changes and discards it.
    void Rollback();
    TUndoSnapshot(const TUndoSnapshot&) = delete;
    TUndoSnapshot& operator=(const TUndoSnapshot&) = delete;

private:
    TSvkObjectManager* FManager; // null if the object records no undo
    TBlockEnd FEnd;
};
