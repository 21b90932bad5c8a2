#include "core/properties/ObjectProperty.h"

#include "core/objects/CoreErrors.h"
#include "core/objects/UserFeature.h"

TSvkObject* TIPSvkObject::Value() const
{
    TSvkObject* Object = FValueID.IsEmpty() ? nullptr : TUniqueIDRegister::Get(FValueID);
    return Object && !Object->IsFreedOrBeingDestroyed() ? Object : nullptr;
}

void TIPSvkObject::SetValue(TSvkObject* Object)
{
    SetInitialized();
    if (Object == Value())
        return;
    if (!IsCompatibleValue(Object)) {
        const TClassInfo* Expected = Declaration()->AssociatedClass();
        throw EIntrinsicPropertyAssign(FormatText(u"Expected property of type %s, but got type %s",
                                                  Expected ? Expected->TypeName() : QString(),
                                                  Object->Class().Name()));
    }
    ChangeValue([&] { return Object ? Object->Name() : QStringLiteral("nil"); },
                [&] { FValueID = GetGUIDOrEmptyGUID(Object); });
}

void TIPSvkObject::SetValueID(const TUniqueID& ID)
{
    if (ID == FValueID)
        return;
    FValueID = ID;
    NotifyOwner();
}

bool TIPSvkObject::IsCompatibleValue(const TSvkObject* Object) const
{
    if (!Object || !Declaration())
        return true;
    const TClassInfo* Expected = Declaration()->AssociatedClass();
    const int Distance = Expected ? Object->Class().DistanceTo(*Expected) : -1;
    return Distance == 0 || (Distance > 0 && Declaration()->AllowSubclass());
}

bool TIPSvkObject::HasSameValueAs(const TSvkIntrinsicProperty& Other) const
{
    const auto* Same = dynamic_cast<const TIPSvkObject*>(&Other);
    return Same && Same->Value() == Value();
}

bool TIPSvkObject::SaveValue(TVarRec& Record) const
{
    Record = Value();
    return true;
}

bool TIPSvkObject::LoadValue(const TVarRec& Record)
{
    TSvkObject* const* Object = std::get_if<TSvkObject*>(&Record);
    if (Object)
        SetValue(*Object);
    return Object != nullptr;
}

int TIPSvkObject::CompareValue(const TVarRec& Record) const
{
    TSvkObject* const* Object = std::get_if<TSvkObject*>(&Record);
    if (!Object)
        throw EObjectModel(
            FormatText(u"Incorrect variant record type (%d) for object intrprop!", Record.index()));
    return *Object != Value();
}

void TIPSvkObject::DoAssign(const TSvkObject& Source)
{
    TSvkIntrinsicProperty::DoAssign(Source);
    SetValueID(dynamic_cast<const TIPSvkObject&>(Source).FValueID);
}

TSvkObject* TIPSvkObservableUserFeaturesList::Value() const
{
    return Owner() ? &Owner()->UserFeatures() : nullptr;
}

TSvkObject* TIPUserFeatureParent::Value() const
{
    const auto* Feature = dynamic_cast<const TSvkUserFeature*>(Owner());
    return Feature ? Feature->Parent() : nullptr;
}
