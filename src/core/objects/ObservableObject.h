#pragma once

#include "core/objects/Observable.h"
#include "core/objects/SvkObjectList.h"
#include "core/properties/IntrinsicProperty.h"

class TSvkUserFeature;
class TSvkUserFeatureList;

// The base of user-visible data: an object with typed properties that notifies its observers, as the sender,
// when a property, a user feature or the name changes.
//
// Properties are declared once per class, in CreateIntrinsicPropertyDeclarations; an object creates each on
// first use. They are not available in constructors, where virtual calls do not reach the class: use them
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
    // Registers a function that modifies the declarations of a class and of its descendants that have no
    // modifier of their own. Allowed only while no objects of these classes exist. An empty function removes
    // the modifier.
    using TDeclarationsModifier = std::function<void(TSvkIntrinsicPropertyDeclarationList&)>;
    static void RegisterModifier(const TClassInfo& Class, TDeclarationsModifier Modify);
    int IntrinsicPropertiesCount() const;
    TSvkIntrinsicProperty& IntrinsicProperty(int Index) const;
    // Case-insensitive, ignoring leading and trailing blanks; null if there is none.
    virtual TSvkIntrinsicProperty* GetIntrinsicPropertyByName(const QString& Name) const;
    // The same for a property of type T; null if it has another type.
    template <typename T> T* GetIntrinsicPropertyAs(const QString& Name) const
    {
        return dynamic_cast<T*>(GetIntrinsicPropertyByName(Name));
    }

    // Lists a property of another owner (a soil model, a run-time setting) among this object's own. Ownership
    // does not change; the owner must remove the property before destroying it.
    void AddIntrinsicProperty(TSvkIntrinsicProperty& Property);
    void RemoveIntrinsicProperty(const TSvkIntrinsicProperty& Property);

    // Copies the values of the properties that both objects have. With FollowInheritance the classes must be
    // related, and only the ancestor's properties are copied.
    virtual void CopyIntrinsicPropertiesFrom(const TSvkObservableObject& Source, bool SkipReadOnly,
                                             bool FollowInheritance);
    // The same, also between the user features that both have.
    void CopyIntrinsicPropertiesAndUserFeaturesFrom(const TSvkObservableObject& Source, bool SkipReadOnly,
                                                    bool FollowInheritance);
    bool HasSameIntrinsicPropertyValues(const TSvkObservableObject& Other, bool CompareName) const;
    // With SkipIfDeclaredAsReadOnly, properties that are declared read-only stay so.
    virtual void MakeAllPropertiesWritable(bool SkipIfDeclaredAsReadOnly);

    // --- User features: optional parts, at most one of each kind
    TSvkUserFeatureList& UserFeatures() const;
    int UserFeaturesCount() const;
    // Finds a property, or the first feature with that type name; dots separate nested parts. Null if there
    // is none.
    TSvkObject* GetSubObjectByIdentifier(const QString& Identifier) const;

    // --- Changes
    void NotifyChanged() { NotifyObservers(*this); }
    // Called by a property after its value changed; with null if a whole part of the object changed.
    void NotifyIntrinsicPropertyChanged(TSvkIntrinsicProperty* Property);
    virtual void UserFeatureChanged(TSvkUserFeature&) { NotifyChanged(); }

protected:
    // Adds the declarations of the class to List, after those of its base. Runs once per class, for its first
    // object.
    virtual void CreateIntrinsicPropertyDeclarations(TSvkIntrinsicPropertyDeclarationList& List) const;
    // Sets the initial values of a new object; not recorded for undo.
    virtual void SetDefaultValues() {}
    // Overrides must call the base version, which notifies the observers.
    virtual void IntrinsicPropertyChanged(TSvkIntrinsicProperty*) { NotifyChanged(); }

    void MarkAsFreed() override;
    void RestoreFromFreed() override;
    void BeforeRevert() override { BeginUpdate(); }
    void AfterRevert() override { EndUpdate(); }

private:
    mutable std::vector<std::unique_ptr<TSvkIntrinsicProperty>>
        FOwnProperties; // by declaration; null until first use
    std::vector<TSvkIntrinsicProperty*> FAddedProperties;
    mutable std::unique_ptr<TSvkUserFeatureList> FUserFeatures;
};

// A list that notifies its observers when an item is added, removed or changed.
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
    // Overrides must call the base version.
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
