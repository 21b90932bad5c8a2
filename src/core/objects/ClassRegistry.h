#pragma once

#include "core/objects/ClassInfo.h"
#include "core/objects/CoreErrors.h"
#include "core/text/FormatText.h"

#include <QHash>

#include <optional>

// The classes that stored objects can be made of again, by the type name that files have for them.
namespace TSvkObjectClassRegistry {
// A second class of the same type name throws EObjectModel.
void RegisterClass(const TClassInfo& Class);
// For types that older files call otherwise.
void RegisterCompatibility(const QString& LegacyTypeName, const QString& CurrentTypeName);
// Whatever the letter case; nothing for an unknown name.
const TClassInfo* GetClassByTypeName(const QString& TypeName);
// Those that descend from Ancestor, itself included, sorted by name.
std::vector<const TClassInfo*> EnumClasses(const TClassInfo& Ancestor);

// A list for developers: every registered class with the properties that it declares.
QString RegisteredObjectsAndProperties();
} // namespace TSvkObjectClassRegistry

// What serves the objects of a class: its persister, its editor, its tree. A class without an entry of its
// own has that of its nearest ancestor.
template <typename T> class TClassAssociations
{
public:
    void Register(const TClassInfo& Class, T Association)
    {
        if (FAssociations.contains(&Class))
            throw EObjectModel(FormatText(u"An association object of type \"%s\" has already been registered",
                                          Class.Name()));
        FAssociations.insert(&Class, std::move(Association));
    }

    void Unregister(const TClassInfo& Class) { FAssociations.remove(&Class); }

    std::optional<T> GetAssociationFor(const TClassInfo& Class) const
    {
        for (const TClassInfo* Info = &Class; Info; Info = Info->Parent())
            if (const auto Found = FAssociations.find(Info); Found != FAssociations.end())
                return *Found;
        return {};
    }

private:
    QHash<const TClassInfo*, T> FAssociations;
};
