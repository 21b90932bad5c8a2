#pragma once

#include "core/MulticastEvent.h"
#include "core/objects/SvkObject.h"

#include <QHash>
#include <QSet>

#include <deque>

// Keeps the names of a manager's objects unique.
class TSvkObjectRegistry
{
public:
    // Case-insensitive; leading and trailing blanks are ignored.
    TSvkObject* GetObject(const QString& Name) const { return FObjects.value(NormalKey(Name)); }
    // The name itself when it is free, else the next free number of its root: Soil, Soil_2, Soil_3.
    QString GetUniqueName(const QString& BaseName) const;
    // Returns false if another object has the name.
    bool RegisterObject(TSvkObject& Object);
    void UnregisterObject(const TSvkObject& Object);

    // Keeps the cache of free numbers while many objects are removed or renamed.
    void BeginBatchRenameMode() { ++FBatchRenameLevel; }
    void EndBatchRenameMode();

private:
    static QString NormalKey(const QString& Name);

    QHash<QString, TSvkObject*> FObjects;
    // The lowest number that may be free, per root, so that a search need not start at 1.
    QHash<QString, int> FNextIndexes;
    int FBatchRenameLevel = 0;
};

// Provides unique names and undo for a set of objects. It must outlive them.
class TSvkObjectManager
{
public:
    TSvkObjectManager() = default;
    ~TSvkObjectManager();
    TSvkObjectManager(const TSvkObjectManager&) = delete;
    TSvkObjectManager& operator=(const TSvkObjectManager&) = delete;

    TSvkObjectRegistry& ObjectRegistry() { return FRegistry; }

    void Undo();
    void Redo();
    int UndoCount() const { return int(FUndoSteps.size()); }
    int RedoCount() const { return int(FRedoSteps.size()); }
    // Index 0 is the newest step.
    QString GetUndoName(int Index) const { return FUndoSteps.at(FUndoSteps.size() - 1 - Index).Name; }
    QString GetRedoName(int Index) const { return FRedoSteps.at(FRedoSteps.size() - 1 - Index).Name; }
    int MaxRevertStack() const { return FMaxSteps; }
    void SetMaxRevertStack(int Value) { FMaxSteps = std::max(Value, 0); }
    // Must not be called while an undo step is open.
    void ClearRevertStacks();
    TMulticastEvent<> OnRevertStackChange;

    // While locked, changes are not recorded.
    void LockRevert() { ++FLockLevel; }
    void UnlockRevert();
    bool RevertEnabled() const { return FLockLevel == 0; }
    bool IsReverting() const { return FIsReverting; }
    bool IsRevertingOrLocked() const { return FIsReverting || FLockLevel > 0; }
    // Locks undo and speeds up naming, for changes to many objects at once.
    void BeginHighPerformanceMode();
    void EndHighPerformanceMode();

    // --- Called by the objects. An undo step collects the changes between its begin and end; nested steps
    // merge into it.
    void UndoBeginSnapshot(const QString& ActionName);
    void UndoEndSnapshot();
    // Reverts the step's changes and discards the step.
    void UndoEndSnapshotWithRollback();
    bool UndoSnapshotAlreadyContainsBackupOf(const TSvkObject& Object) const;
    // Backup is the state of Object before the change.
    void UndoAddChange(TSvkObject& Object, std::unique_ptr<TSvkObject> Backup, const QString& ActionName);
    void UndoAddCreation(TSvkObject& Object);
    void UndoAddDeletion(TSvkObject& Object);

private:
    // One change to one object. A deleted object is kept alive by the backups of the lists that held it.
    struct TMemento
    {
        enum TKind : std::uint8_t { mkChange, mkCreation, mkDeletion };

        void Invert(TSvkObjectRegistry& Registry);

        TUniqueID ObjectID;
        TKind Kind;
        std::unique_ptr<TSvkObject> Backup; // of a change
    };
    struct TStep
    {
        QString Name;
        std::vector<TMemento> Mementos;
        QSet<TUniqueID> Objects; // of the mementos
    };
    using TSteps = std::deque<TStep>; // the newest last

    void Add(TMemento Memento, const QString& ActionName);
    void Revert(TSteps& From, TSteps* To);
    // Drops all but the newest Keep steps.
    void DropSteps(TSteps& Steps, int Keep = 0);
    void StackChanged();

    TSvkObjectRegistry FRegistry;
    TSteps FUndoSteps;
    TSteps FRedoSteps;
    int FMaxSteps = 50;
    int FSnapshotLevel = 0;
    int FLockLevel = 0;
    bool FIsReverting = false;
};
