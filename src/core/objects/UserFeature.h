#pragma once

#include "core/objects/ObservableObject.h"

class TSvkUserFeatureAccessStrategy_Virtual;

// An optional part of an observable object, with properties of its own. An object has at most one of each
// kind.
class TSvkUserFeature : public TSvkObservableObject
{
    SVK_CLASS(TSvkUserFeature, TSvkObservableObject, "Feature")

public:
    using TSvkObservableObject::TSvkObservableObject;

    // The object that it extends; set by the list that takes the feature.
    TSvkObservableObject* Parent() const { return FParent; }

    const TSvkUserFeatureAccessStrategy_Virtual* AccessStrategyClass = nullptr;

protected:
    void CreateIntrinsicPropertyDeclarations(TSvkIntrinsicPropertyDeclarationList& List) const override;
    void IntrinsicPropertyChanged(TSvkIntrinsicProperty* Property) override;

private:
    friend class TSvkUserFeatureList;

    TSvkObservableObject* FParent = nullptr;
};

// The user features of one object.
class TSvkUserFeatureList : public TSvkObservableObjectList
{
    SVK_CLASS(TSvkUserFeatureList, TSvkObservableObjectList)

public:
    TSvkUserFeatureList() = default; // for undo copies
    explicit TSvkUserFeatureList(TSvkObservableObject& Parent) : FParent(&Parent) {}

    // The parent's manager; the list itself is not registered there by name.
    TSvkObjectManager* ObjectManager() const override;
    bool RevertEnabled() const override;

    TSvkObservableObject* Parent() const { return FParent; }
    TSvkUserFeature* GetUserFeature(int Index) const { return ItemAs<TSvkUserFeature>(Index); }

    // Creates and adds a feature of the class. If the parent already has one of that class or a subclass,
    // returns that one with Added false.
    struct TAddResult
    {
        TSvkUserFeature& Feature;
        bool Added;
    };
    TAddResult AddFeatureOfType(const TClassInfo& FeatureClass);
    // Replaces the feature of CurrentClass by a new one of NewClass, keeping their common values and the
    // names of nested features. Either class may be null. Returns the new feature.
    TSvkUserFeature* SwapFeature(const TClassInfo* CurrentClass, const TClassInfo* NewClass);
    // Adds copies of another object's features, except those that the parent already has.
    void AssignUserFeaturesFrom(const TSvkObservableObject& Source);
    // The first feature from StartAtPos on of exactly that class or, with OrSubclass, of a subclass.
    TSvkUserFeature* GetFirstFeatureOfType(const TClassInfo& FeatureClass, bool OrSubclass,
                                           int StartAtPos = 0) const;

    void NotifyChanged() override;

protected:
    void ItemAdded(TSvkObject& Item) override;

private:
    friend class TSvkObservableObject; // frees and restores its features

    TSvkObservableObject* FParent = nullptr;
};
