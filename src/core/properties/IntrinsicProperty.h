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

// The declaration of a property, shared by all objects of a class: name, class, caption and flags.
class TSvkIntrinsicPropertyDeclaration
{
public:
    TSvkIntrinsicPropertyDeclaration(const QString& Name, const TClassInfo& PropClass,
                                     TSvkIntrinsicPropertyConfig Configuration = {},
                                     const QString& Caption = {}, const TClassInfo* AssociatedClass = nullptr,
                                     bool AllowSubclass = false);
    virtual ~TSvkIntrinsicPropertyDeclaration() = default;

    const QString& OriginalName() const { return FOriginalName; }
    // The name for comparisons: trimmed and in lower case.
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

    // Creates a property of PropClass for the owner, with its initial value.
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

    // Case-insensitive, ignoring leading and trailing blanks; -1 or null if the name is not declared.
    int GetIndexOfDeclarationFor(const QString& Name) const;
    TSvkIntrinsicPropertyDeclaration* GetDeclarationFor(const QString& Name) const;
    bool HasDeclarationFor(const QString& Name) const { return GetIndexOfDeclarationFor(Name) >= 0; }
    // For declaration modifiers (TSvkObservableObject::RegisterModifier). An undeclared name is ignored.
    void SetDeclarationVisibleAndEditableFor(const QString& Name, bool Value);
    void Remove(const QString& Name);

private:
    std::vector<std::unique_ptr<TSvkIntrinsicPropertyDeclaration>> FDeclarations;
    QHash<QString, int> FIndexes; // by clean name
};

// One typed property of an observable object. The subclasses (TIPBoolean, TIPDouble, ...) hold the value.
// Their setters clamp or clean it and, if it changed, record the undo step and notify the owner.
class TSvkIntrinsicProperty : public TSvkObject
{
    SVK_CLASS(TSvkIntrinsicProperty, TSvkObject, "Property")

public:
    TSvkIntrinsicProperty() = default;

    // Called once, by the declaration that creates the property.
    void Initialize(TSvkObservableObject& Owner, const TSvkIntrinsicPropertyDeclaration& Declaration);

    TSvkObservableObject* Owner() const { return FOwner; }
    QString OwnerName() const;
    const TSvkIntrinsicPropertyDeclaration* Declaration() const { return FDeclaration; }
    QString Name() const override { return FDeclaration ? FDeclaration->OriginalName() : QString(); }
    void SetName(const QString&) override {} // the declaration fixes the name
    QString CleanName() const { return FDeclaration ? FDeclaration->CleanName() : QString(); }

    // --- Presentation, initially as declared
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

    // --- The value, of any type
    // True after the first assignment, even of the same value.
    bool Initialized() const { return FInitialized; }
    // A derived property computes its value and is never copied or stored.
    virtual bool IsDerived() const { return false; }
    virtual bool IsEmpty() const { return false; }
    virtual bool HasSameValueAs(const TSvkIntrinsicProperty& Other) const;
    // Returns false if the type has no TVarRec form.
    virtual bool SaveValue(TVarRec&) const { return false; }
    // Returns false, and changes nothing, if the record has another type.
    virtual bool LoadValue(const TVarRec&) { return false; }
    // Returns 0 if there is nothing to store: the same value, or a record of another type.
    virtual int CompareValue(const TVarRec&) const { return 0; }

    // --- Notifications: deferred between BeginUpdate and EndUpdate, then sent once
    void BeginUpdate() { ++FLockLevel; }
    void EndUpdate();
    void EndUpdateNoNotification();
    void NotifyOwner();

    TSvkObjectManager* ObjectManager() const override;
    bool RevertEnabled() const override;

protected:
    // Sets an initial value other than the type's default, without notification.
    virtual void InitializeValue() {}
    // Copies everything but the value. Part of every assignment.
    virtual void AssignSettingsFrom(const TSvkIntrinsicProperty& Source);
    void DoAssign(const TSvkObject& Source) override;
    void BeforeRevert() override { BeginUpdate(); }
    void AfterRevert() override { EndUpdate(); }
    void SetInitialized() { FInitialized = true; }

    // One undoable change: Store() sets the new value, then the owner is notified. ValueText() describes the
    // value for the undo step and is called only if one is recorded.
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
