#include "core/properties/IntrinsicProperty.h"

#include "core/objects/CoreErrors.h"
#include "core/objects/ObjectNames.h"
#include "core/objects/ObservableObject.h"

TSvkIntrinsicPropertyDeclaration::TSvkIntrinsicPropertyDeclaration(
    const QString& Name, const TClassInfo& PropClass, TSvkIntrinsicPropertyConfig Configuration,
    const QString& Caption, const TClassInfo* AssociatedClass, bool AllowSubclass)
    : Configuration(Configuration), FOriginalName(Name), FCleanName(NormalizeObjectName(Name)),
      FCaption(Caption), FPropClass(&PropClass), FAssociatedClass(AssociatedClass),
      FAllowSubclass(AllowSubclass)
{
}

std::unique_ptr<TSvkIntrinsicProperty>
TSvkIntrinsicPropertyDeclaration::CreateInstanceOfProperty(TSvkObservableObject& Owner) const
{
    std::unique_ptr<TSvkObject> Object = FPropClass->Create();
    auto* Property = dynamic_cast<TSvkIntrinsicProperty*>(Object.get());
    if (!Property)
        throw EIntrinsicPropertyDeclaration(FormatText(u"%s is no property class", FPropClass->Name()));
    Property->Initialize(Owner, *this);
    Object.release();
    return std::unique_ptr<TSvkIntrinsicProperty>(Property);
}

TSvkIntrinsicPropertyDeclaration&
TSvkIntrinsicPropertyDeclarationList::Add(std::unique_ptr<TSvkIntrinsicPropertyDeclaration> Declaration)
{
    if (FIndexes.contains(Declaration->CleanName()))
        throw EIntrinsicPropertyDeclaration(
            FormatText(u"Cannot declare the same property twice: %s", Declaration->OriginalName()));
    FIndexes.insert(Declaration->CleanName(), Count());
    FDeclarations.push_back(std::move(Declaration));
    return *FDeclarations.back();
}

int TSvkIntrinsicPropertyDeclarationList::GetIndexOfDeclarationFor(const QString& Name) const
{
    return FIndexes.value(NormalizeObjectName(Name), -1);
}

TSvkIntrinsicPropertyDeclaration*
TSvkIntrinsicPropertyDeclarationList::GetDeclarationFor(const QString& Name) const
{
    const int Index = GetIndexOfDeclarationFor(Name);
    return Index < 0 ? nullptr : &(*this)[Index];
}

void TSvkIntrinsicPropertyDeclarationList::SetDeclarationVisibleAndEditableFor(const QString& Name,
                                                                               bool Value)
{
    if (TSvkIntrinsicPropertyDeclaration* Declaration = GetDeclarationFor(Name)) {
        Declaration->Set(ipkReadOnly, !Value);
        Declaration->Set(ipkNotPublished, !Value);
    }
}

void TSvkIntrinsicPropertyDeclarationList::Remove(const QString& Name)
{
    const int Removed = GetIndexOfDeclarationFor(Name);
    if (Removed < 0)
        return;
    FDeclarations.erase(FDeclarations.begin() + Removed);
    FIndexes.clear();
    for (int Index = 0; Index < Count(); ++Index)
        FIndexes.insert((*this)[Index].CleanName(), Index);
}

void TSvkIntrinsicProperty::Initialize(TSvkObservableObject& Owner,
                                       const TSvkIntrinsicPropertyDeclaration& Declaration)
{
    const TLock Lock(*this);
    FOwner = &Owner;
    FDeclaration = &Declaration;
    FReadOnly = Declaration.Has(ipkReadOnly);
    FPublished = !Declaration.Has(ipkNotPublished);
    BeginUpdate();
    InitializeValue();
    EndUpdateNoNotification();
}

QString TSvkIntrinsicProperty::OwnerName() const
{
    return FOwner ? FOwner->Name() : QStringLiteral("?");
}

QString TSvkIntrinsicProperty::Caption() const
{
    if (!FCaption.isNull())
        return FCaption;
    return FDeclaration && !FDeclaration->Caption().isEmpty() ? FDeclaration->Caption() : Name();
}

void TSvkIntrinsicProperty::SetPublishedAndEditable(bool Value)
{
    SetIsPublished(Value);
    SetReadOnly(!Value);
}

TSvkIntrinsicPropertyConfig TSvkIntrinsicProperty::Configuration() const
{
    TSvkIntrinsicPropertyConfig Result =
        FDeclaration ? FDeclaration->Configuration : TSvkIntrinsicPropertyConfig();
    ReadOnly() ? Result.Include(ipkReadOnly) : Result.Exclude(ipkReadOnly);
    IsPublished() ? Result.Exclude(ipkNotPublished) : Result.Include(ipkNotPublished);
    return Result;
}

bool TSvkIntrinsicProperty::HasSameValueAs(const TSvkIntrinsicProperty&) const
{
    throw EObjectModel(FormatText(u"Intrinsic property %s must implement HasSameValueAs", Name()));
}

void TSvkIntrinsicProperty::EndUpdate()
{
    if (FLockLevel > 0 && --FLockLevel == 0 && FNotificationsQueued)
        NotifyOwner();
}

void TSvkIntrinsicProperty::EndUpdateNoNotification()
{
    FLockLevel = std::max(FLockLevel - 1, 0);
    FNotificationsQueued = false;
}

void TSvkIntrinsicProperty::NotifyOwner()
{
    FNotificationsQueued = FLockLevel > 0;
    if (FOwner && !FNotificationsQueued)
        FOwner->NotifyIntrinsicPropertyChanged(this);
}

TSvkObjectManager* TSvkIntrinsicProperty::ObjectManager() const
{
    return FOwner ? FOwner->ObjectManager() : nullptr;
}

bool TSvkIntrinsicProperty::RevertEnabled() const
{
    return !IsLocked() && FOwner && FOwner->RevertEnabled();
}

void TSvkIntrinsicProperty::AssignSettingsFrom(const TSvkIntrinsicProperty& Source)
{
    FAccessStrategyClass = Source.FAccessStrategyClass;
    FReadOnly = Source.FReadOnly;
    FPublished = Source.FPublished;
    FCaption = Source.FCaption;
    FInitialized = Source.FInitialized;
}

void TSvkIntrinsicProperty::DoAssign(const TSvkObject& Source)
{
    AssignSettingsFrom(dynamic_cast<const TSvkIntrinsicProperty&>(Source));
}

QString TSvkIntrinsicProperty::SetActionName(const QString& ValueText) const
{
    return FormatText(u"Set %s.%s to \"%s\"", OwnerName(), Name(), ValueText);
}
