/*
 * Attaches features to an owning observable object and reports their changes to it.
 * AddFeatureOfType creates a feature unless a fitting one is listed, and ItemAdded gives an added
 * feature the list's owner. From then on a changed property of the feature reaches the owner
 * through UserFeatureChanged, and a change of the list reaches it through NotifyChanged.
 */
#include "core/UserFeature.h"

#include "core/ObjectProperty.h"

void TSvkUserFeature::CreateIntrinsicPropertyDeclarations(TSvkIntrinsicPropertyDeclarationList& List) const
{
    TSvkObservableObject::CreateIntrinsicPropertyDeclarations(List);
    List.Add<TIPUserFeatureParent>("Parent", {ipkReadOnly, ipkNotPublished});
}

void TSvkUserFeature::IntrinsicPropertyChanged(TSvkIntrinsicProperty* Property)
{
    if (FParent)
        FParent->UserFeatureChanged(*this);
    TSvkObservableObject::IntrinsicPropertyChanged(Property);
}

TSvkUserFeatureList::TSvkUserFeatureList(TSvkObservableObject& Parent)
    : TSvkObservableObjectList(Parent.ObjectManager()), FParent(&Parent)
{
}

TSvkUserFeatureList::TAddResult TSvkUserFeatureList::AddFeatureOfType(const TClassInfo& FeatureClass)
{
    // A listed instance of a subclass also counts, so asking for its base class creates nothing.
    if (TSvkUserFeature* Known = GetFirstFeatureOfType(FeatureClass, true))
        return {*Known, false};
    std::shared_ptr<TSvkObject> Feature = FeatureClass.Create(ObjectManager());
    // For a class that is no TSvkUserFeature this cast throws std::bad_cast before the list is
    // touched.
    auto& Result = dynamic_cast<TSvkUserFeature&>(*Feature);
    Add(std::move(Feature));
    return {Result, true};
}

TSvkUserFeature* TSvkUserFeatureList::GetFirstFeatureOfType(const TClassInfo& FeatureClass, bool OrSubclass,
                                                            int StartAtPos) const
{
    for (int Index = StartAtPos; Index < Count(); ++Index)
        if (TSvkUserFeature* Feature = GetUserFeature(Index))
            if (const int Distance = Feature->Class().DistanceTo(FeatureClass);
                Distance == 0 || (OrSubclass && Distance > 0))
                return Feature;
    return nullptr;
}

void TSvkUserFeatureList::NotifyChanged()
{
    if (FParent)
        FParent->NotifyIntrinsicPropertyChanged(nullptr);
    TSvkObservableObjectList::NotifyChanged();
}

void TSvkUserFeatureList::ItemAdded(TSvkObject& Item)
{
    // The owner is set before the base class runs, so code called from there already finds it.
    if (auto* Feature = dynamic_cast<TSvkUserFeature*>(&Item))
        Feature->FParent = FParent;
    TSvkObservableObjectList::ItemAdded(Item);
}
