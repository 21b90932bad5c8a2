#include "core/objects/ObservableObject.h"

#include "core/objects/ClassRegistry.h"
#include "core/objects/ObjectNames.h"
#include "core/objects/UserFeature.h"
#include "core/properties/ObjectProperty.h"
#include "core/properties/ScalarProperties.h"

namespace {
// A destructor can't pass on what an observer throws.
void SayGoodbye(TObservable& Subject) noexcept
{
    try {
        Subject.NotifyObserversDestroy();
    } catch (const std::exception&) {
    }
}
} // namespace

TSvkObservableObject::TSvkObservableObject(TSvkObjectManager* Manager) : TSvkObject(Manager) {}

TSvkObservableObject::~TSvkObservableObject()
{
    BeginDestruction();
    SayGoodbye(*this);
}

void TSvkObservableObject::AfterConstruction()
{
    TSvkObject::AfterConstruction();
    const TLock Lock(*this);
    SetDefaultValues();
}

void TSvkObservableObject::SetName(const QString& Value)
{
    const QString OldName = Name();
    TSvkObject::SetName(Value);
    if (Name() != OldName)
        NotifyChanged();
}

void TSvkObservableObject::MigrateToOtherManager(TSvkObjectManager* NewManager, bool AutoRename)
{
    TSvkObject::MigrateToOtherManager(NewManager, AutoRename);
    for (int Index = 0; Index < UserFeaturesCount(); ++Index)
        FUserFeatures->Item(Index)->MigrateToOtherManager(NewManager, AutoRename);
}

QString TSvkObservableObject::Comments() const
{
    const auto* Property = GetIntrinsicPropertyAs<TIPText>("Comments");
    return Property ? Property->Value() : QString();
}

void TSvkObservableObject::SetComments(const QString& Value)
{
    if (auto* Property = GetIntrinsicPropertyAs<TIPText>("Comments"))
        Property->SetValue(Value);
}

void TSvkObservableObject::CreateIntrinsicPropertyDeclarations(
    TSvkIntrinsicPropertyDeclarationList& List) const
{
    List.Add<TIPName>("Name", {ipkNotPublished}, "Name");
    List.Add<TIPLargeText>("Comments", {ipkNotPublished}, "Comments");
    List.Add<TIPSvkObservableUserFeaturesList>("UserFeatures", {ipkReadOnly, ipkNotPublished});
}

namespace {
struct TClassDeclarations
{
    std::unordered_map<const TClassInfo*, std::unique_ptr<TSvkIntrinsicPropertyDeclarationList>> Lists;
    TClassAssociations<TSvkObservableObject::TDeclarationsModifier> Modifiers;

    static TClassDeclarations& Instance()
    {
        static TClassDeclarations Declarations;
        return Declarations;
    }
};
} // namespace

TSvkIntrinsicPropertyDeclarationList& TSvkObservableObject::IntrinsicPropertyDeclarations() const
{
    auto& [Lists, Modifiers] = TClassDeclarations::Instance();
    auto& List = Lists[&Class()];
    if (!List) {
        auto Declarations = std::make_unique<TSvkIntrinsicPropertyDeclarationList>();
        CreateIntrinsicPropertyDeclarations(*Declarations);
        if (const auto Modify = Modifiers.GetAssociationFor(Class()))
            (*Modify)(*Declarations);
        List = std::move(Declarations);
    }
    return *List;
}

void TSvkObservableObject::RegisterModifier(const TClassInfo& Class, TDeclarationsModifier Modify)
{
    auto& [Lists, Modifiers] = TClassDeclarations::Instance();
    if (Modify)
        Modifiers.Register(Class, std::move(Modify));
    else
        Modifiers.Unregister(Class);
    std::erase_if(Lists, [&](const auto& List) { return List.first->InheritsFrom(Class); });
}

int TSvkObservableObject::IntrinsicPropertiesCount() const
{
    return IntrinsicPropertyDeclarations().Count() + int(FAddedProperties.size());
}

TSvkIntrinsicProperty& TSvkObservableObject::IntrinsicProperty(int Index) const
{
    const TSvkIntrinsicPropertyDeclarationList& Declarations = IntrinsicPropertyDeclarations();
    if (Index >= Declarations.Count())
        return *FAddedProperties.at(std::size_t(Index - Declarations.Count()));
    if (std::ssize(FOwnProperties) <= Index)
        FOwnProperties.resize(std::size_t(Declarations.Count()));
    std::unique_ptr<TSvkIntrinsicProperty>& Property = FOwnProperties.at(std::size_t(Index));
    if (!Property)
        Property = Declarations[Index].CreateInstanceOfProperty(const_cast<TSvkObservableObject&>(*this));
    return *Property;
}

TSvkIntrinsicProperty* TSvkObservableObject::GetIntrinsicPropertyByName(const QString& Name) const
{
    const QString Key = NormalizeObjectName(Name);
    if (const int Index = IntrinsicPropertyDeclarations().GetIndexOfDeclarationFor(Key); Index >= 0)
        return &IntrinsicProperty(Index);
    const auto Added = std::ranges::find(FAddedProperties, Key, &TSvkIntrinsicProperty::CleanName);
    return Added == FAddedProperties.end() ? nullptr : *Added;
}

void TSvkObservableObject::AddIntrinsicProperty(TSvkIntrinsicProperty& Property)
{
    FAddedProperties.push_back(&Property);
}

void TSvkObservableObject::RemoveIntrinsicProperty(const TSvkIntrinsicProperty& Property)
{
    std::erase(FAddedProperties, &Property);
}

void TSvkObservableObject::CopyIntrinsicPropertiesFrom(const TSvkObservableObject& Source, bool SkipReadOnly,
                                                       bool FollowInheritance)
{
    // The names to copy are those of the ancestor, whichever of the two it is.
    const TSvkObservableObject* Names = this;
    if (FollowInheritance && !Source.Class().InheritsFrom(Class())) {
        if (!Class().InheritsFrom(Source.Class()))
            return;
        Names = &Source;
    }

    const TUndoSnapshot Snapshot(*this, "Copy intrinsic properties");
    for (int Index = 0; Index < Names->IntrinsicPropertiesCount(); ++Index) {
        const QString Name = Names->IntrinsicProperty(Index).Name();
        TSvkIntrinsicProperty* Own = GetIntrinsicPropertyByName(Name);
        const TSvkIntrinsicProperty* Value = Source.GetIntrinsicPropertyByName(Name);
        if (Own && Value && !(SkipReadOnly && Own->ReadOnly()) && !Own->IsDerived() &&
            Own->Class().InheritsFrom(Value->Class()))
            Own->Assign(*Value);
    }
}

void TSvkObservableObject::CopyIntrinsicPropertiesAndUserFeaturesFrom(const TSvkObservableObject& Source,
                                                                      bool SkipReadOnly,
                                                                      bool FollowInheritance)
{
    const TUndoSnapshot Snapshot(*this, "Copy IPs and UFs");
    CopyIntrinsicPropertiesFrom(Source, SkipReadOnly, FollowInheritance);
    for (int Index = 0; Index < UserFeaturesCount() && Source.UserFeaturesCount() > 0; ++Index) {
        TSvkUserFeature& Own = *FUserFeatures->GetUserFeature(Index);
        if (const auto* Feature = Source.UserFeatures().GetFirstFeatureOfType(Own.Class(), false))
            Own.CopyIntrinsicPropertiesAndUserFeaturesFrom(*Feature, SkipReadOnly, FollowInheritance);
    }
}

bool TSvkObservableObject::HasSameIntrinsicPropertyValues(const TSvkObservableObject& Other,
                                                          bool CompareName) const
{
    if (&Other.Class() != &Class() || Other.IntrinsicPropertiesCount() != IntrinsicPropertiesCount() ||
        (CompareName && Other.Name() != Name()))
        return false;
    for (int Index = 0; Index < IntrinsicPropertiesCount(); ++Index) {
        const TSvkIntrinsicProperty& Property = IntrinsicProperty(Index);
        if (Property.IsDerived())
            continue;
        const TSvkIntrinsicProperty* Others = Other.GetIntrinsicPropertyByName(Property.Name());
        if (!Others || !Property.HasSameValueAs(*Others))
            return false;
    }
    return true;
}

void TSvkObservableObject::MakeAllPropertiesWritable(bool SkipIfDeclaredAsReadOnly)
{
    for (int Index = 0; Index < IntrinsicPropertiesCount(); ++Index)
        if (TSvkIntrinsicProperty& Property = IntrinsicProperty(Index);
            !SkipIfDeclaredAsReadOnly || !Property.IsDeclared(ipkReadOnly))
            Property.SetReadOnly(false);
}

TSvkUserFeatureList& TSvkObservableObject::UserFeatures() const
{
    if (!FUserFeatures)
        FUserFeatures = std::make_unique<TSvkUserFeatureList>(const_cast<TSvkObservableObject&>(*this));
    return *FUserFeatures;
}

int TSvkObservableObject::UserFeaturesCount() const
{
    return FUserFeatures ? FUserFeatures->Count() : 0;
}

TSvkObject* TSvkObservableObject::GetSubObjectByIdentifier(const QString& Identifier) const
{
    if (TSvkIntrinsicProperty* Property = GetIntrinsicPropertyByName(Identifier))
        return Property;
    const TClassInfo* Type = TSvkObjectClassRegistry::GetClassByTypeName(Identifier);
    if (Type && FUserFeatures)
        if (TSvkUserFeature* Feature = FUserFeatures->GetFirstFeatureOfType(*Type, false))
            return Feature;
    const qsizetype Dot = Identifier.indexOf(u'.');
    if (Dot < 0)
        return nullptr;
    const auto* Part = dynamic_cast<TSvkObservableObject*>(GetSubObjectByIdentifier(Identifier.left(Dot)));
    return Part ? Part->GetSubObjectByIdentifier(Identifier.mid(Dot + 1)) : nullptr;
}

void TSvkObservableObject::NotifyIntrinsicPropertyChanged(TSvkIntrinsicProperty* Property)
{
    if (!IsFreedOrBeingDestroyed())
        IntrinsicPropertyChanged(Property);
}

void TSvkObservableObject::MarkAsFreed()
{
    if (FUserFeatures)
        FUserFeatures->MarkAsFreed();
    TSvkObject::MarkAsFreed();
    NotifyChanged();
}

void TSvkObservableObject::RestoreFromFreed()
{
    TSvkObject::RestoreFromFreed();
    if (FUserFeatures)
        FUserFeatures->RestoreFromFreed();
}

TSvkObservableObjectList::TSvkObservableObjectList(TSvkObjectManager* Manager)
    : TSvkObjectList(Manager), FItemObserver([this](TObservable&, int) {
          if (FNotifyOnItemChange)
              NotifyChanged();
      })
{
}

TSvkObservableObjectList::~TSvkObservableObjectList()
{
    BeginDestruction();
    FItemObserver.DetachFromAll();
    SayGoodbye(*this);
}

void TSvkObservableObjectList::ItemAdded(TSvkObject& Item)
{
    if (auto* Subject = dynamic_cast<TObservable*>(&Item))
        Subject->AttachObserver(FItemObserver);
}

void TSvkObservableObjectList::ItemRemoved(TSvkObject& Item)
{
    if (auto* Subject = dynamic_cast<TObservable*>(&Item))
        Subject->DetachObserver(FItemObserver);
}

void TSvkObservableObjectList::AttachObserverToAllContents(TObserver& Observer) const
{
    for (int Index = 0; Index < Count(); ++Index)
        if (auto* Subject = ItemAs<TObservable>(Index))
            Subject->AttachObserver(Observer);
}

void TSvkObservableObjectList::DetachObserverFromAllContents(TObserver& Observer) const
{
    for (int Index = 0; Index < Count(); ++Index)
        if (auto* Subject = ItemAs<TObservable>(Index))
            Subject->DetachObserver(Observer);
}
