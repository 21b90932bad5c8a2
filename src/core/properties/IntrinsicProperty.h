#pragma once

#include "core/EnumSet.h"
#include "core/objects/SvkObject.h"
#include "core/properties/VarRec.h"

#include <QHash>

class TAccessStrategyIP_Virtual;
class TSvkIntrinsicProperty;
class TSvkObservableObject;

enum TSvkIntrinsicPropertyKind : std::uint8_t {
    ipkReadOnly,
    ipkStaged,
    ipkDebugOnly,
    ipkNotPublished,
    ipkAdvanced
};
using TSvkIntrinsicPropertyConfig = TEnumSet<TSvkIntrinsicPropertyKind, 5>;

// What the objects of a class have in common about one of their properties: its name, class, caption and
// flags.
class TSvkIntrinsicPropertyDeclaration
{
public:
    TSvkIntrinsicPropertyDeclaration(const QString& Name, const TClassInfo& PropClass,
                                     TSvkIntrinsicPropertyConfig Configuration = {},
                                     const QString& Caption = {}, const TClassInfo* AssociatedClass = nullptr,
                                     bool AllowSubclass = false);
    virtual ~TSvkIntrinsicPropertyDeclaration() = default;

    const QString& OriginalName() const { return FOriginalName; }
    // Lower case, without outer blanks: what names are compared by.
    const QString& CleanName() const { return FCleanName; }
    const TClassInfo& PropClass() const { return *FPropClass; }
    // The class of the objects that the property refers to, for properties that refer to objects.
    const TClassInfo* AssociatedClass() const { return FAssociatedClass; }
    bool AllowSubclass() const { return FAllowSubclass; }
    const QString& Caption() const { return FCaption; }

    TSvkIntrinsicPropertyConfig Configuration;
    bool Has(TSvkIntrinsicPropertyKind Kind) const { return Configuration.Has(Kind); }
    void Set(TSvkIntrinsicPropertyKind Kind, bool On)
    {
        On ? Configuration.Include(Kind) : Configuration.Exclude(Kind);
    }

    // A property of PropClass for the owner, with its initial value.
    virtual std::unique_ptr<TSvkIntrinsicProperty>
    CreateInstanceOfProperty(TSvkObservableObject& Owner) const;

private:
    QString FOriginalName;
    QString FCleanName;
    QString FCaption;
    const TClassInfo* FPropClass;
    const TClassInfo* FAssociatedClass;
    bool FAllowSubclass;
};

// The declarations of one class, shared by all its objects for as long as the program runs.
class TSvkIntrinsicPropertyDeclarationList
{
public:
    int Count() const { return int(FDeclarations.size()); }
    TSvkIntrinsicPropertyDeclaration& operator[](int Index) const
    {
        return *FDeclarations.at(std::size_t(Index));
    }

    // A second declaration of a name throws EIntrinsicPropertyDeclaration.
    TSvkIntrinsicPropertyDeclaration& Add(std::unique_ptr<TSvkIntrinsicPropertyDeclaration> Declaration);
    // Add<TIPBoolean>("Dynamic", {ipkAdvanced}, "Dynamic")
    template <typename TProperty>
    TSvkIntrinsicPropertyDeclaration&
    Add(const QString& Name, TSvkIntrinsicPropertyConfig Configuration = {}, const QString& Caption = {},
        const TClassInfo* AssociatedClass = nullptr, bool AllowSubclass = false)
    {
        return Add(std::make_unique<TSvkIntrinsicPropertyDeclaration>(
            Name, TProperty::StaticClass(), Configuration, Caption, AssociatedClass, AllowSubclass));
    }

    // By name, whatever its case and outer blanks; -1, or nothing, when it isn't declared.
    int GetIndexOfDeclarationFor(const QString& Name) const;
    TSvkIntrinsicPropertyDeclaration* GetDeclarationFor(const QString& Name) const;
    bool HasDeclarationFor(const QString& Name) const { return GetIndexOfDeclarationFor(Name) >= 0; }
    // For those who change the declarations of a class that isn't theirs; a name that isn't declared is
    // ignored.
    void SetDeclarationVisibleAndEditableFor(const QString& Name, bool Value);
    void Remove(const QString& Name);

private:
    std::vector<std::unique_ptr<TSvkIntrinsicPropertyDeclaration>> FDeclarations;
    QHash<QString, int> FIndexes; // by clean name
};

// One typed property of an observable object. The kinds (TIPBoolean, TIPDouble, ...) hold the value: their
// setters clamp or clean it, and when it changed, record the undo step and tell the owner.
class TSvkIntrinsicProperty : public TSvkObject
{
    SVK_CLASS(TSvkIntrinsicProperty, TSvkObject, "Property")

public:
    TSvkIntrinsicProperty() = default;

    // Called once, by the declaration that makes the property.
    void Initialize(TSvkObservableObject& Owner, const TSvkIntrinsicPropertyDeclaration& Declaration);

    TSvkObservableObject* Owner() const { return FOwner; }
    QString OwnerName() const;
    const TSvkIntrinsicPropertyDeclaration* Declaration() const { return FDeclaration; }
    QString Name() const override { return FDeclaration ? FDeclaration->OriginalName() : QString(); }
    void SetName(const QString&) override {} // the declaration's name is the name
    QString CleanName() const { return FDeclaration ? FDeclaration->CleanName() : QString(); }

    // --- How it is shown; starts as declared
    QString Caption() const override;
    void SetCaption(const QString& Value) { FCaption = Value; }
    virtual bool ReadOnly() const { return FReadOnly; }
    void SetReadOnly(bool Value) { FReadOnly = Value; }
    bool IsPublished() const { return FPublished; }
    void SetIsPublished(bool Value) { FPublished = Value; }
    void SetPublishedAndEditable(bool Value);
    TSvkIntrinsicPropertyConfig Configuration() const;
    // The flags that only the declaration has: ipkStaged, ipkDebugOnly, ipkAdvanced.
    bool IsDeclared(TSvkIntrinsicPropertyKind Kind) const { return FDeclaration && FDeclaration->Has(Kind); }
    // False when the user has nothing to choose.
    virtual bool AlternativesArePossible() const { return true; }
    // How editors and commands reach the value; null for the default strategy.
    const TAccessStrategyIP_Virtual* AccessStrategyClass() const { return FAccessStrategyClass; }
    void SetAccessStrategyClass(const TAccessStrategyIP_Virtual* Value) { FAccessStrategyClass = Value; }

    // --- The value, whatever its kind
    // True from the first assignment on, even of the same value.
    bool Initialized() const { return FInitialized; }
    // A derived property computes its value and is never copied or stored.
    virtual bool IsDerived() const { return false; }
    virtual bool IsEmpty() const { return false; }
    virtual bool HasSameValueAs(const TSvkIntrinsicProperty& Other) const;
    // False when the kind has no such record.
    virtual bool SaveValue(TVarRec&) const { return false; }
    // False, and nothing changed, when the record is of another kind.
    virtual bool LoadValue(const TVarRec&) { return false; }
    // 0 when there is nothing to store: the same value, or a record of another kind.
    virtual int CompareValue(const TVarRec&) const { return 0; }

    // --- Changes: held back between BeginUpdate and EndUpdate, then told once
    void BeginUpdate() { ++FLockLevel; }
    void EndUpdate();
    void EndUpdateNoNotification();
    void NotifyOwner();

    TSvkObjectManager* ObjectManager() const override;
    bool RevertEnabled() const override;

protected:
    // The initial value, when it is not the kind's default. Nobody is told of it.
    virtual void InitializeValue() {}
    // Everything about the property but its value. Part of every copy.
    virtual void AssignSettingsFrom(const TSvkIntrinsicProperty& Source);
    void DoAssign(const TSvkObject& Source) override;
    void BeforeRevert() override { BeginUpdate(); }
    void AfterRevert() override { EndUpdate(); }
    void SetInitialized() { FInitialized = true; }

    // One undoable change: Store() puts the new value in place, then the owner is told. ValueText() names the
    // new value in the undo step and is only asked for when there is one.
    template <typename TText, typename TStore> void ChangeValue(TText ValueText, TStore Store)
    {
        const TUndoSnapshot Snapshot(*this, RevertEnabled() ? SetActionName(ValueText()) : QString());
        Store();
        NotifyOwner();
    }

private:
    QString SetActionName(const QString& ValueText) const;

    TSvkObservableObject* FOwner = nullptr;
    const TSvkIntrinsicPropertyDeclaration* FDeclaration = nullptr;
    const TAccessStrategyIP_Virtual* FAccessStrategyClass = nullptr;
    QString FCaption; // null: the declaration's
    int FLockLevel = 0;
    bool FReadOnly = false;
    bool FPublished = true;
    bool FInitialized = false;
    bool FNotificationsQueued = false;
};
