#pragma once

#include "core/MulticastEvent.h"
#include "core/objects/SvkObject.h"

#include <QHash>
#include <QSet>

#include <deque>

// Keeps the names of a family of objects unique.
class TSvkObjectRegistry
{
public:
    // By name, whatever its case and outer blanks.
    TSvkObject* GetObject(const QString& Name) const { return FObjects.value(NormalKey(Name)); }
    // The name itself when it is free, else the next free number of its root: Soil, Soil_2, Soil_3.
    QString GetUniqueName(const QString& BaseName) const;
    // False when another object has the name.
    bool RegisterObject(TSvkObject& Object);
    void UnregisterObject(const TSvkObject& Object);

    // While many objects go and are renamed, the free numbers of the others are remembered.
    void BeginBatchRenameMode() { ++FBatchRenameLevel; }
    void EndBatchRenameMode();

private:
    static QString NormalKey(const QString& Name);

    QHash<QString, TSvkObject*> FObjects;
    // The lowest number that may still be free, by root: new objects of a kind don't probe from the start.
    QHash<QString, int> FNextIndexes;
    int FBatchRenameLevel = 0;
};

// The home of a family of objects: their names are unique in it, and their changes can be undone. It must
// outlive them.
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
    // Of the newest step (0) and those before it.
    QString GetUndoName(int Index) const { return FUndoSteps.at(FUndoSteps.size() - 1 - Index).Name; }
    QString GetRedoName(int Index) const { return FRedoSteps.at(FRedoSteps.size() - 1 - Index).Name; }
    int MaxRevertStack() const { return FMaxSteps; }
    void SetMaxRevertStack(int Value) { FMaxSteps = std::max(Value, 0); }
    // Not while a step is open.
    void ClearRevertStacks();
    TMulticastEvent<> OnRevertStackChange;

    // While locked, changes are not recorded.
    void LockRevert() { ++FLockLevel; }
    void UnlockRevert();
    bool RevertEnabled() const { return FLockLevel == 0; }
    bool IsReverting() const { return FIsReverting; }
    bool IsRevertingOrLocked() const { return FIsReverting || FLockLevel > 0; }
    // The same for many objects at once, whose names are found faster as well.
    void BeginHighPerformanceMode();
    void EndHighPerformanceMode();

    // --- What objects call. One step collects what happens between its begin and its end; steps inside it
    // join it.
    void UndoBeginSnapshot(const QString& ActionName);
    void UndoEndSnapshot();
    // Takes back what the step did, and forgets it.
    void UndoEndSnapshotWithRollback();
    bool UndoSnapshotAlreadyContainsBackupOf(const TSvkObject& Object) const;
    // Object changed, and Backup is what it was.
    void UndoAddChange(TSvkObject& Object, std::unique_ptr<TSvkObject> Backup, const QString& ActionName);
    void UndoAddCreation(TSvkObject& Object);
    void UndoAddDeletion(TSvkObject& Object);

private:
    // One change of one object. Lists that it left keep a deleted object alive, in their own backups.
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
    // All but the newest Keep.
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
