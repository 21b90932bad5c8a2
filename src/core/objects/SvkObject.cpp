/*
 * Handles the name, ID, undo records and end of a model object. SetName settles on a free name and
 * takes a backup, then ChangeName keeps the manager's registry in step with FName. RevertEnabled
 * reads FLocked, so nothing is recorded for an object while it is being built, assigned or
 * destroyed. FreeWithUndo takes the object out of its lists and marks it as freed, which lets an
 * undo step bring it back; destruction leaves the lists without a snapshot.
 */
#include "core/objects/SvkObject.h"

#include "core/objects/CoreErrors.h"
#include "core/objects/ObjectManager.h"
#include "core/objects/ObjectNames.h"
#include "core/objects/SvkObjectList.h"

const TClassInfo& TSvkObject::StaticClass()
{
    static const TClassInfo Info("TSvkObject", nullptr, &ConstructObject<TSvkObject>);
    return Info;
}

void TSvkObject::AfterConstruction()
{
    if (!FObjectManager)
        return;
    // The lock keeps the first naming from being recorded as a change next to the creation itself.
    const TLock Lock(*this);
    if (FObjectManager->RevertEnabled())
        FObjectManager->UndoAddCreation(*this);
    // FName is still null here, so SetName treats the object as unnamed: the empty value leads to
    // the default name, made unique if taken, and to registration.
    SetName({});
}

TSvkObject::~TSvkObject()
{
    BeginDestruction();
    if (FObjectManager)
        FObjectManager->ObjectRegistry().UnregisterObject(*this);
    if (!FUniqueID.IsEmpty())
        TUniqueIDRegister::Delete(*this, FUniqueID);
}

void TSvkObject::BeginDestruction()
{
    // Destructors of derived classes may have come here already; the later calls up the chain then
    // do nothing.
    if (std::exchange(FIsBeingDestroyed, true))
        return;
    FLocked = true;
    LeaveLists();
}

QString TSvkObject::DefaultName() const
{
    return ObjectTypeName() + "_1";
}

QString TSvkObject::Name() const
{
    return FName.isNull() ? DefaultName() : FName;
}

QString TSvkObject::DescriptiveCaption() const
{
    const QString Text = Caption();
    return Text == Name() ? Text : FormatText(u"%s [%s]", Text, Name());
}

void TSvkObject::SetName(const QString& Value)
{
    const bool IsNamed = !FObjectManager || !FName.isNull();
    QString Wanted = NormalizeObjectName(Value, false);
    if (!IsValidObjectName(Wanted)) {
        // An invalid name is refused, but an empty one asks a named object to go back to its
        // default name.
        if (IsNamed && !Wanted.isEmpty())
            return;
        Wanted = DefaultName();
    }
    if (IsNamed && Wanted == Name())
        return;

    // A new spelling with the same normalized key needs no search for a free name, where the
    // object's own entry would count as taken.
    const bool IsSameKey = IsNamed && NormalizeObjectName(Wanted) == NormalizeObjectName(Name());
    if (FObjectManager && !IsSameKey) {
        const QString Free = FObjectManager->ObjectRegistry().GetUniqueName(Wanted);
        if (IsNamed && Free != Wanted)
            return;
        Wanted = Free;
    }

    // The copy must be made before ChangeName, as it has to hold the old name.
    std::unique_ptr<TSvkObject> Backup = RevertEnabled() ? CopyForRevert() : nullptr;
    ChangeName(Wanted);
    if (Backup)
        FObjectManager->UndoAddChange(*this, std::move(Backup), "Rename");
}

void TSvkObject::ChangeName(const QString& Value)
{
    // Unregister while FName is still the registered name. A freed object only gets the new FName;
    // RestoreFromFreed registers it later.
    if (FObjectManager)
        FObjectManager->ObjectRegistry().UnregisterObject(*this);
    FName = Value;
    if (FObjectManager && !FIsFreed)
        FObjectManager->ObjectRegistry().RegisterObject(*this);
}

void TSvkObject::SetNameBasedOnString(const QString& Text)
{
    const auto RootOf = [](const QString& Name) {
        const auto Split = SplitInRootAndIndex(Name);
        return NormalizeObjectName(Split ? Split->Root : Name);
    };
    QString Candidate = MakeIdentifier(Text, icCapitals);
    const QString Root = RootOf(Name());
    // A name that differs only in its index is kept: Wall_3 stays when Text gives Wall or Wall_7.
    if (Root == NormalizeObjectName(Candidate) || Root == RootOf(Candidate))
        return;
    // SetName would refuse a taken name for an object that has one, so a free one is found first.
    if (FObjectManager)
        Candidate = FObjectManager->ObjectRegistry().GetUniqueName(Candidate);
    SetName(Candidate);
}

const TUniqueID& TSvkObject::UniqueID() const
{
    if (FUniqueID.IsEmpty()) {
        FUniqueID = TUniqueID::CreateNew();
        TUniqueIDRegister::Add(const_cast<TSvkObject&>(*this), FUniqueID);
    }
    return FUniqueID;
}

void TSvkObject::SetUniqueID(const TUniqueID& ID)
{
    if (ID == FUniqueID)
        return;
    if (!FUniqueID.IsEmpty())
        TUniqueIDRegister::Delete(*this, FUniqueID);
    FUniqueID = ID;
    if (!FUniqueID.IsEmpty())
        TUniqueIDRegister::Add(*this, FUniqueID);
}

void TSvkObject::Assign(const TSvkObject& Source)
{
    // The snapshot must come before the lock, since it records only while RevertEnabled is true.
    // The single backup it takes covers the name and the data.
    const TUndoSnapshot Snapshot(*this);
    const TLock Lock(*this);
    SetName(Source.Name());
    BeforeAssign();
    try {
        DoAssign(Source);
    } catch (...) {
        // Classes open an update in BeforeAssign and close it here, so this must also run when
        // copying fails.
        AfterAssign();
        throw;
    }
    AfterAssign();
}

bool TSvkObject::RevertEnabled() const
{
    return FObjectManager && !FLocked && FObjectManager->RevertEnabled();
}

std::unique_ptr<TSvkObject> TSvkObject::CopyForRevert() const
{
    std::unique_ptr<TSvkObject> Copy = Class().CreateEmpty();
    // Set before Assign, because a list that is a backup must not report the items it receives.
    Copy->FCreatedForRevert = true;
    Copy->Assign(*this);
    return Copy;
}

void TSvkObject::AddUndoBackup(const QString& ActionName)
{
    if (RevertEnabled() && !FIsFreed && !ObjectManager()->UndoSnapshotAlreadyContainsBackupOf(*this))
        ObjectManager()->UndoAddChange(*this, CopyForRevert(), ActionName);
}

void TSvkObject::FreeWithUndo()
{
    if (IsFreedOrBeingDestroyed())
        return;
    // Read now, and held by the snapshot instead of the object, which may no longer exist when the
    // step ends.
    TSvkObjectManager* Manager = RevertEnabled() ? ObjectManager() : nullptr;
    const TUndoSnapshot Snapshot(Manager, "Delete");
    // The object ends with the last of these unless an undo step has a share, too.
    const auto Shares = LeaveLists();
    if (Manager)
        Manager->UndoAddDeletion(*this);
    MarkAsFreed();
}

// Each LetGo removes every occurrence in one list and changes FLists, so the search starts afresh
// each time. With FLists holding A, A, B, two rounds empty it and return two shares.
std::vector<std::shared_ptr<TSvkObject>> TSvkObject::LeaveLists()
{
    std::vector<std::shared_ptr<TSvkObject>> Shares;
    // Backups keep what was freed, and only lose what ends.
    const auto HasToLetGo = [this](const TSvkObjectList* List) {
        return FIsBeingDestroyed || !List->CreatedForRevert();
    };
    for (;;) {
        const auto List = std::ranges::find_if(FLists, HasToLetGo);
        if (List == FLists.end())
            return Shares;
        Shares.push_back((*List)->LetGo(*this));
    }
}

void TSvkObject::MarkAsFreed()
{
    if (std::exchange(FIsFreed, true) || !FObjectManager)
        return;
    FObjectManager->ObjectRegistry().UnregisterObject(*this);
}

void TSvkObject::RestoreFromFreed()
{
    FIsFreed = false;
    if (FObjectManager)
        FObjectManager->ObjectRegistry().RegisterObject(*this);
}

void TSvkObject::MigrateToOtherManager(TSvkObjectManager* NewManager, bool AutoRename)
{
    const QString OldName = Name();
    if (FObjectManager)
        FObjectManager->ObjectRegistry().UnregisterObject(*this);
    FObjectManager = NewManager;
    // Fixes a name that was only a default so far, so that the object keeps it under the new
    // manager.
    FName = OldName;
    if (!NewManager || NewManager->ObjectRegistry().RegisterObject(*this))
        return;
    if (!AutoRename)
        throw EObjectModel(FormatText(u"Registration of object %s failed!", OldName));
    ChangeName(NewManager->ObjectRegistry().GetUniqueName(OldName));
}

TUndoSnapshot::TUndoSnapshot(TSvkObject& Object, const QString& ActionName)
    : TUndoSnapshot(Object.RevertEnabled() && !Object.IsFreed() ? Object.ObjectManager() : nullptr,
                    ActionName)
{
    // The step is already open, so the backup becomes part of it. If this throws, the destructor
    // still ends the step, because the delegated constructor has completed.
    if (FManager)
        Object.AddUndoBackup();
}

TUndoSnapshot::TUndoSnapshot(TSvkObjectManager* Manager, const QString& ActionName) : FManager(Manager)
{
    if (FManager)
        FManager->UndoBeginSnapshot(ActionName);
}

TUndoSnapshot::~TUndoSnapshot() noexcept(false)
{
    if (FManager)
        FEnd.Run([this] { FManager->UndoEndSnapshot(); });
}

void TUndoSnapshot::Rollback()
{
    // Clearing FManager keeps the destructor from ending the step a second time.
    if (TSvkObjectManager* Manager = std::exchange(FManager, nullptr))
        Manager->UndoEndSnapshotWithRollback();
}
