#include "core/properties/IntrinsicPropertyAccess.h"

#include "core/objects/ObservableObject.h"
#include "core/properties/EnumerationProperty.h"
#include "core/properties/ObjectProperty.h"
#include "core/properties/ScalarProperties.h"
#include "core/properties/TableProperty.h"

TIntrinsicPropertyAccess::TIntrinsicPropertyAccess(TSvkIntrinsicProperty& Property)
    : FProperty(Property), FHasOwner(Property.Owner() != nullptr)
{
    if (FHasOwner)
        Property.Owner()->AttachObserver(FOwnerObserver);
}

bool TIntrinsicPropertyAccess::Exists() const
{
    return !FHasOwner || (FOwnerObserver.IsAttached() && !FProperty.Owner()->IsFreedOrBeingDestroyed());
}

TSvkObject* TIntrinsicPropertyAccess::Owner() const
{
    return FProperty.Owner();
}

TObservable* TIntrinsicPropertyAccess::Observable() const
{
    return FProperty.Owner();
}

TPropertyKind TIntrinsicPropertyAccess::Kind() const
{
    using enum TPropertyKind;
    // Subclasses come before their bases.
    const std::pair<const TClassInfo&, TPropertyKind> Kinds[] = {
        {TIPBoolean::StaticClass(), Boolean},         {TIPColor::StaticClass(), Color},
        {TIPInteger::StaticClass(), Integer},         {TIPDouble::StaticClass(), Double},
        {TIPLargeText::StaticClass(), LargeText},     {TIPText::StaticClass(), Text},
        {TIPEnumeration::StaticClass(), Enumeration}, {TIPSvkObject::StaticClass(), Object},
        {TIPXYList::StaticClass(), XYList},           {TIPTable::StaticClass(), Table}};
    for (const auto& [Class, Kind] : Kinds)
        if (FProperty.Class().InheritsFrom(Class))
            return Kind;
    return Other;
}

QString TIntrinsicPropertyAccess::Name() const
{
    return FProperty.Name();
}

QString TIntrinsicPropertyAccess::Caption() const
{
    return FProperty.Caption();
}

bool TIntrinsicPropertyAccess::IsPublished() const
{
    return FProperty.IsPublished();
}

bool TIntrinsicPropertyAccess::ReadOnly() const
{
    return FProperty.ReadOnly();
}

bool TIntrinsicPropertyAccess::AlternativesArePossible() const
{
    return FProperty.AlternativesArePossible();
}

const TAccessStrategyIP_Virtual* TIntrinsicPropertyAccess::AccessStrategyClass() const
{
    return FProperty.AccessStrategyClass();
}

bool TIntrinsicPropertyAccess::SaveValue(TVarRec& Value) const
{
    return FProperty.SaveValue(Value);
}

bool TIntrinsicPropertyAccess::LoadValue(const TVarRec& Value)
{
    return FProperty.LoadValue(Value);
}

int TIntrinsicPropertyAccess::CompareValue(const TVarRec& Value) const
{
    return FProperty.CompareValue(Value);
}

std::vector<TPropertyChoice> TIntrinsicPropertyAccess::Choices() const
{
    std::vector<TPropertyChoice> Result;
    if (const auto* Enumeration = dynamic_cast<const TIPEnumeration*>(&FProperty))
        for (int Ordinal = 0; Ordinal < Enumeration->EnumerationCount(); ++Ordinal)
            Result.push_back({Ordinal, Enumeration->EnumerationStringOriginal(Ordinal),
                              !Enumeration->IsDisabledIntValue(Ordinal)});
    return Result;
}

QString TIntrinsicPropertyAccess::ChoiceText() const
{
    const auto* Enumeration = dynamic_cast<const TIPEnumeration*>(&FProperty);
    return Enumeration ? Enumeration->StrValueOriginal() : QString();
}

std::pair<double, double> TIntrinsicPropertyAccess::Limits() const
{
    if (const auto* Integer = dynamic_cast<const TIPInteger*>(&FProperty))
        return {Integer->MinValue(), Integer->MaxValue()};
    if (const auto* Double = dynamic_cast<const TIPDouble*>(&FProperty))
        return {Double->MinValue(), Double->MaxValue()};
    return {};
}
