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

    // The parent's: the list itself has no name among its objects.
    TSvkObjectManager* ObjectManager() const override;
    bool RevertEnabled() const override;

    TSvkObservableObject* Parent() const { return FParent; }
    TSvkUserFeature* GetUserFeature(int Index) const { return ItemAs<TSvkUserFeature>(Index); }

    // Makes and adds a feature of the class, unless the parent has one of it or of a class below it: that one
    // is answered, and Added is false.
    struct TAddResult
    {
        TSvkUserFeature& Feature;
        bool Added;
    };
    TAddResult AddFeatureOfType(const TClassInfo& FeatureClass);
    // A feature of NewClass in place of the one of CurrentClass, with what both have in common and the names
    // of the features inside; either may be missing. Answers the new one.
    TSvkUserFeature* SwapFeature(const TClassInfo* CurrentClass, const TClassInfo* NewClass);
    // Adds copies of the features of another object, but for those that the parent has already.
    void AssignUserFeaturesFrom(const TSvkObservableObject& Source);
    // The first one of exactly that class, or with OrSubclass of one below it, from StartAtPos on.
    TSvkUserFeature* GetFirstFeatureOfType(const TClassInfo& FeatureClass, bool OrSubclass,
                                           int StartAtPos = 0) const;

    void NotifyChanged() override;

protected:
    void ItemAdded(TSvkObject& Item) override;

private:
    friend class TSvkObservableObject; // frees and restores its features

    TSvkObservableObject* FParent = nullptr;
};
