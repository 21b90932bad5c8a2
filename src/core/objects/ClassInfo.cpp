/*
 * Answers questions about a class by walking its parent links, and makes objects through its
 * stored factory function. Create builds on CreateEmpty and adds the default values.
 */
#include "core/objects/ClassInfo.h"

#include "core/objects/CoreErrors.h"
#include "core/objects/SvkObject.h"
#include "core/text/FormatText.h"

QString TClassInfo::TypeName() const
{
    for (const TClassInfo* Info = this; Info; Info = Info->FParent)
        if (Info->FTypeName)
            return QString::fromLatin1(Info->FTypeName);
    // Reached only if no class in the chain was given a type name.
    return QString::fromLatin1(*FName == 'T' ? FName + 1 : FName);
}

int TClassInfo::DistanceTo(const TClassInfo& Ancestor) const
{
    int Steps = 0;
    for (const TClassInfo* Info = this; Info; Info = Info->FParent, ++Steps)
        if (Info == &Ancestor)
            return Steps;
    return -1;
}

std::unique_ptr<TSvkObject> TClassInfo::Create(TSvkObjectManager* Manager) const
{
    std::unique_ptr<TSvkObject> Object = CreateEmpty(Manager);
    Object->AfterConstruction();
    return Object;
}

std::unique_ptr<TSvkObject> TClassInfo::CreateEmpty(TSvkObjectManager* Manager) const
{
    std::unique_ptr<TSvkObject> Object = FConstruct ? FConstruct(Manager) : nullptr;
    // A missing factory and one that returns null, as for an abstract class, both end here, so
    // callers never receive null.
    if (!Object)
        throw EObjectModel(FormatText(u"An object of class %s cannot be made by its name", Name()));
    return Object;
}
