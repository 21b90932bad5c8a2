#pragma once

#include "core/objects/Observable.h"
#include "core/objects/SvkObjectList.h"
#include "core/properties/IntrinsicProperty.h"

class TSvkUserFeature;
class TSvkUserFeatureList;

// Base of the data that users see: an object with typed properties that tells its observers when one of them,
// a user feature or the name changed. The sender of those notifications is the object.
//
// Properties are declared once per class, in CreateIntrinsicPropertyDeclarations; an object makes each of its
// own when it is first asked for. Virtual functions don't reach the class in its constructor: use properties
// from SetDefaultValues on.
class TSvkObservableObject : public TSvkObject, public TObservable
{
    SVK_CLASS(TSvkObservableObject, TSvkObject)

public:
    explicit TSvkObservableObject(TSvkObjectManager* Manager = nullptr);
    ~TSvkObservableObject() override;
    void AfterConstruction() override;

    void SetName(const QString& Value) override;
    QString Comments() const;
    void SetComments(const QString& Value);

    void MigrateToOtherManager(TSvkObjectManager* NewManager, bool AutoRename) override;

    // --- Properties: those of the class in the order of their declaration, then the added ones
    TSvkIntrinsicPropertyDeclarationList& IntrinsicPropertyDeclarations() const;
    // Changes from outside what a class declares, and those below it that have no modifier of their own. Only
    // while there are no objects of these classes. An empty function takes the modifier back.
    using TDeclarationsModifier = std::function<void(TSvkIntrinsicPropertyDeclarationList&)>;
    static void RegisterModifier(const TClassInfo& Class, TDeclarationsModifier Modify);
    int IntrinsicPropertiesCount() const;
    TSvkIntrinsicProperty& IntrinsicProperty(int Index) const;
    // By name, whatever its case and outer blanks; nothing when there is none.
    virtual TSvkIntrinsicProperty* GetIntrinsicPropertyByName(const QString& Name) const;
    // The same for a property of a known kind: nothing when it is of another.
    template <typename T> T* GetIntrinsicPropertyAs(const QString& Name) const
    {
        return dynamic_cast<T*>(GetIntrinsicPropertyByName(Name));
    }

    // Shows a property that belongs to somebody else (a soil model's, a run-time setting) among this object's
    // own. Its owner stays who it is, and takes it out before it ends.
    void AddIntrinsicProperty(TSvkIntrinsicProperty& Property);
    void RemoveIntrinsicProperty(const TSvkIntrinsicProperty& Property);

    // Copies the values of properties that both have. With FollowInheritance only between related classes,
    // and then those of the ancestor.
    virtual void CopyIntrinsicPropertiesFrom(const TSvkObservableObject& Source, bool SkipReadOnly,
                                             bool FollowInheritance);
    // The same, also between the user features that both have.
    void CopyIntrinsicPropertiesAndUserFeaturesFrom(const TSvkObservableObject& Source, bool SkipReadOnly,
                                                    bool FollowInheritance);
    bool HasSameIntrinsicPropertyValues(const TSvkObservableObject& Other, bool CompareName) const;
    // With SkipIfDeclaredAsReadOnly only those that were made read-only later.
    virtual void MakeAllPropertiesWritable(bool SkipIfDeclaredAsReadOnly);

    // --- User features: optional parts, at most one of each kind
    TSvkUserFeatureList& UserFeatures() const;
    int UserFeaturesCount() const;
    // A property, the first feature of that type name, or with dots a part of a part; nothing when there is
    // none.
    TSvkObject* GetSubObjectByIdentifier(const QString& Identifier) const;

    // --- Changes
    void NotifyChanged() { NotifyObservers(*this); }
    // Called by a property after its value changed; with nothing when a whole part of the object did.
    void NotifyIntrinsicPropertyChanged(TSvkIntrinsicProperty* Property);
    virtual void UserFeatureChanged(TSvkUserFeature&) { NotifyChanged(); }

protected:
    // Adds the declarations of the class to List, after those of its base. Runs once per class, for its first
    // object.
    virtual void CreateIntrinsicPropertyDeclarations(TSvkIntrinsicPropertyDeclarationList& List) const;
    // Sets what a new object starts with; nothing of it can be undone.
    virtual void SetDefaultValues() {}
    // Overrides call the inherited one, which tells the observers.
    virtual void IntrinsicPropertyChanged(TSvkIntrinsicProperty*) { NotifyChanged(); }

    void MarkAsFreed() override;
    void RestoreFromFreed() override;
    void BeforeRevert() override { BeginUpdate(); }
    void AfterRevert() override { EndUpdate(); }

private:
    mutable std::vector<std::unique_ptr<TSvkIntrinsicProperty>>
        FOwnProperties; // by declaration; empty until asked for
    std::vector<TSvkIntrinsicProperty*> FAddedProperties;
    mutable std::unique_ptr<TSvkUserFeatureList> FUserFeatures;
};

// A list that tells its observers when an item came, went or changed.
class TSvkObservableObjectList : public TSvkObjectList, public TObservable
{
    SVK_CLASS(TSvkObservableObjectList, TSvkObjectList)

public:
    explicit TSvkObservableObjectList(TSvkObjectManager* Manager = nullptr);
    ~TSvkObservableObjectList() override;

    bool NotifyOnItemChange() const { return FNotifyOnItemChange; }
    void SetNotifyOnItemChange(bool Value) { FNotifyOnItemChange = Value; }
    virtual void NotifyChanged() { NotifyObservers(*this); }

    void AttachObserverToAllContents(TObserver& Observer) const;
    void DetachObserverFromAllContents(TObserver& Observer) const;

protected:
    // Overrides call the inherited one.
    void ItemAdded(TSvkObject& Item) override;
    void ItemRemoved(TSvkObject& Item) override;
    void ContentsChanged() override { NotifyChanged(); }

    void BeforeAssign() override { BeginUpdate(); }
    void AfterAssign() override { EndUpdate(); }
    void BeforeRevert() override { BeginUpdate(); }
    void AfterRevert() override { EndUpdate(); }

private:
    TObserver FItemObserver;
    bool FNotifyOnItemChange = true;
};
