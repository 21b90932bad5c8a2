#include "core/objects/UserFeature.h"

#include "core/objects/CoreErrors.h"
#include "core/properties/ObjectProperty.h"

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

TSvkObjectManager* TSvkUserFeatureList::ObjectManager() const
{
    return FParent ? FParent->ObjectManager() : nullptr;
}

bool TSvkUserFeatureList::RevertEnabled() const
{
    return !IsLocked() && FParent && FParent->RevertEnabled();
}

TSvkUserFeatureList::TAddResult TSvkUserFeatureList::AddFeatureOfType(const TClassInfo& FeatureClass)
{
    if (TSvkUserFeature* Known = GetFirstFeatureOfType(FeatureClass, true))
        return {*Known, false};
    const TUndoSnapshot Snapshot(*this);
    std::shared_ptr<TSvkObject> Feature = FeatureClass.Create(ObjectManager());
    auto& Result = dynamic_cast<TSvkUserFeature&>(*Feature);
    Add(std::move(Feature));
    return {Result, true};
}

namespace {
// The names of a feature and of all features inside it, by their types.
void CollectFeatureNames(const TSvkUserFeature& Feature, QHash<QString, QString>& Names)
{
    Names.insert(Feature.ObjectTypeName(), Feature.Name());
    for (int Index = 0; Index < Feature.UserFeaturesCount(); ++Index)
        CollectFeatureNames(*Feature.UserFeatures().GetUserFeature(Index), Names);
}
} // namespace

TSvkUserFeature* TSvkUserFeatureList::SwapFeature(const TClassInfo* CurrentClass, const TClassInfo* NewClass)
{
    TSvkUserFeature* Current = CurrentClass ? GetFirstFeatureOfType(*CurrentClass, false) : nullptr;
    if (CurrentClass == NewClass)
        return Current;
    if (NewClass && GetFirstFeatureOfType(*NewClass, true))
        throw EObjectModel(FormatText(u"Failed to add feature of %s", NewClass->Name()));

    const TUndoSnapshot Snapshot(*this);
    TSvkUserFeature* New = NewClass ? &AddFeatureOfType(*NewClass).Feature : nullptr;
    if (!Current)
        return New;
    if (New)
        New->CopyIntrinsicPropertiesAndUserFeaturesFrom(*Current, false, false);

    // A name is free for the new feature only when the old one has gone.
    QHash<QString, QString> Names;
    CollectFeatureNames(*Current, Names);
    Current->FreeWithUndo();
    for (auto Name = Names.cbegin(); New && Name != Names.cend(); ++Name) {
        const bool IsItself = Name.key() == New->ObjectTypeName();
        if (TSvkObject* Part = IsItself ? New : New->GetSubObjectByIdentifier(Name.key()))
            Part->SetName(*Name);
    }
    return New;
}

void TSvkUserFeatureList::AssignUserFeaturesFrom(const TSvkObservableObject& Source)
{
    const TUndoSnapshot Snapshot(*this, "Assign UFs");
    for (int Index = 0; Index < Source.UserFeaturesCount(); ++Index) {
        const TSvkUserFeature& Feature = *Source.UserFeatures().GetUserFeature(Index);
        if (const TAddResult Result = AddFeatureOfType(Feature.Class()); Result.Added)
            Result.Feature.CopyIntrinsicPropertiesAndUserFeaturesFrom(Feature, true, true);
    }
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
    if (auto* Feature = dynamic_cast<TSvkUserFeature*>(&Item))
        Feature->FParent = FParent;
    TSvkObservableObjectList::ItemAdded(Item);
}
