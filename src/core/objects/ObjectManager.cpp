#include "core/objects/ObjectManager.h"

#include "core/objects/CoreErrors.h"
#include "core/objects/ObjectNames.h"
#include "core/text/FormatText.h"

QString TSvkObjectRegistry::NormalKey(const QString& Name)
{
    return NormalizeObjectName(Name);
}

QString TSvkObjectRegistry::GetUniqueName(const QString& BaseName) const
{
    if (!GetObject(BaseName))
        return BaseName;

    const auto Split = SplitInRootAndIndex(BaseName);
    QString Root = Split ? Split->Root : BaseName;
    qint64 Number = Split ? Split->Index + 1LL : 1;
    while (Root.endsWith(u'_') || Root.endsWith(u' '))
        Root.chop(1);
    if (GetObject(Root))
        ++Number;

    const QString Prefix = Root + u'_';
    Number = std::max<qint64>(Number, FNextIndexes.value(NormalKey(Prefix)));
    while (GetObject(Prefix + QString::number(Number)))
        ++Number;
    return Prefix + QString::number(Number);
}

bool TSvkObjectRegistry::RegisterObject(TSvkObject& Object)
{
    const QString Key = NormalKey(Object.Name());
    if (const TSvkObject* Known = FObjects.value(Key))
        return Known == &Object;
    if (const auto Split = SplitInRootAndIndex(Key)) {
        int& Next = FNextIndexes[Split->Root];
        Next = std::max(Next, Split->Index + 1);
    }
    FObjects.insert(Key, &Object);
    return true;
}

void TSvkObjectRegistry::UnregisterObject(const TSvkObject& Object)
{
    const auto Known = FObjects.constFind(NormalKey(Object.Name()));
    if (Known == FObjects.constEnd() || *Known != &Object)
        return;
    FObjects.erase(Known);
    if (FBatchRenameLevel == 0)
        FNextIndexes.clear();
    else if (const auto Split = SplitInRootAndIndex(NormalKey(Object.Name())))
        if (const auto Next = FNextIndexes.find(Split->Root); Next != FNextIndexes.end())
            *Next = std::min(*Next, Split->Index);
}

void TSvkObjectRegistry::EndBatchRenameMode()
{
    if (FBatchRenameLevel == 0)
        throw EObjectModel("Unbalanced calls to end batch rename mode");
    --FBatchRenameLevel;
}

TSvkObjectManager::~TSvkObjectManager()
{
    LockRevert();
    DropSteps(FRedoSteps);
    DropSteps(FUndoSteps);
}

void TSvkObjectManager::UnlockRevert()
{
    if (FLockLevel == 0)
        throw EObjectModel("Did not expect to get revert lock < 0!");
    --FLockLevel;
}

void TSvkObjectManager::BeginHighPerformanceMode()
{
    LockRevert();
    FRegistry.BeginBatchRenameMode();
}

void TSvkObjectManager::EndHighPerformanceMode()
{
    UnlockRevert();
    FRegistry.EndBatchRenameMode();
}

void TSvkObjectManager::Undo()
{
    Revert(FUndoSteps, &FRedoSteps);
}

void TSvkObjectManager::Redo()
{
    Revert(FRedoSteps, &FUndoSteps);
}

void TSvkObjectManager::Revert(TSteps& From, TSteps* To)
{
    if (FSnapshotLevel > 0)
        throw EObjectModel("Trying to undo or redo while in a snapshot state");
    std::exception_ptr Problem;
    if (!From.empty()) {
        FIsReverting = true;
        LockRevert();
        const std::shared_ptr<void> Restore(nullptr, [this](void*) {
            UnlockRevert();
            FIsReverting = false;
        });

        TStep Step = std::move(From.back());
        From.pop_back();
        std::ranges::reverse(Step.Mementos);
        // An observer that fails must not leave half a step behind.
        for (TMemento& Memento : Step.Mementos)
            try {
                Memento.Invert(FRegistry);
            } catch (...) {
                Problem = std::current_exception();
            }
        if (To)
            To->push_back(std::move(Step));
    }
    StackChanged();
    if (Problem)
        std::rethrow_exception(Problem);
}

void TSvkObjectManager::TMemento::Invert(TSvkObjectRegistry& Registry)
{
    TSvkObject* Live = TUniqueIDRegister::Get(ObjectID);
    if (!Live)
        return;
    struct TBracket
    {
        explicit TBracket(TSvkObject& Live) : Live(Live) { Live.BeforeRevert(); }
        ~TBracket() noexcept(false)
        {
            End.Run([this] { Live.AfterRevert(); });
        }
        TSvkObject& Live;
        TBlockEnd End;
    } const Bracket(*Live);
    switch (Kind) {
    case mkChange: {
        // Backup and object change places; the object stays who it is.
        std::unique_ptr<TSvkObject> Current = Live->CopyForRevert();
        Live->Assign(*Backup);
        Backup = std::move(Current);
        break;
    }
    case mkCreation:
        Live->MarkAsFreed();
        Kind = mkDeletion;
        break;
    case mkDeletion:
        // Another object that took the name meanwhile is freed first.
        if (TSvkObject* Other = Registry.GetObject(Live->Name()); Other && Other != Live)
            Other->MarkAsFreed();
        Live->RestoreFromFreed();
        Kind = mkCreation;
        break;
    }
}

void TSvkObjectManager::UndoBeginSnapshot(const QString& ActionName)
{
    if (FLockLevel > 0 || FSnapshotLevel++ > 0)
        return;
    FUndoSteps.push_back({ActionName, {}, {}});
}

void TSvkObjectManager::UndoEndSnapshot()
{
    if (FLockLevel > 0)
        return;
    if (FSnapshotLevel == 0)
        throw EObjectModel("Unbalanced call to UndoEndSnapshot");
    if (--FSnapshotLevel > 0)
        return;
    if (FUndoSteps.back().Mementos.empty())
        FUndoSteps.pop_back();
    DropSteps(FUndoSteps, FMaxSteps);
    DropSteps(FRedoSteps);
    StackChanged();
}

void TSvkObjectManager::UndoEndSnapshotWithRollback()
{
    if (FSnapshotLevel == 0)
        throw EObjectModel("Unbalanced call to UndoEndSnapshotWithRollback");
    if (--FSnapshotLevel == 0)
        Revert(FUndoSteps, nullptr);
}

bool TSvkObjectManager::UndoSnapshotAlreadyContainsBackupOf(const TSvkObject& Object) const
{
    return FSnapshotLevel > 0 && FUndoSteps.back().Objects.contains(Object.UniqueID());
}

void TSvkObjectManager::UndoAddChange(TSvkObject& Object, std::unique_ptr<TSvkObject> Backup,
                                      const QString& ActionName)
{
    Add({Object.UniqueID(), TMemento::mkChange, std::move(Backup)}, ActionName);
}

void TSvkObjectManager::UndoAddCreation(TSvkObject& Object)
{
    Add({Object.UniqueID(), TMemento::mkCreation, nullptr}, {});
}

void TSvkObjectManager::UndoAddDeletion(TSvkObject& Object)
{
    Add({Object.UniqueID(), TMemento::mkDeletion, nullptr}, "Delete");
}

void TSvkObjectManager::Add(TMemento Memento, const QString& ActionName)
{
    if (FLockLevel > 0)
        return;
    const TUndoSnapshot Snapshot(this, ActionName);
    FUndoSteps.back().Objects.insert(Memento.ObjectID);
    FUndoSteps.back().Mementos.push_back(std::move(Memento));
}

void TSvkObjectManager::ClearRevertStacks()
{
    if (FSnapshotLevel > 0)
        throw EObjectModel("Trying to clear revert stacks while in a snapshot state");
    DropSteps(FRedoSteps);
    DropSteps(FUndoSteps);
}

// What only these steps kept alive ends here, and that must not make new ones.
void TSvkObjectManager::DropSteps(TSteps& Steps, int Keep)
{
    LockRevert();
    while (std::ssize(Steps) > Keep) {
        const TStep Oldest = std::move(Steps.front());
        Steps.pop_front();
    }
    UnlockRevert();
}

void TSvkObjectManager::StackChanged()
{
    if (FSnapshotLevel == 0)
        OnRevertStackChange.Notify();
}
