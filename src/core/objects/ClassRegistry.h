#pragma once

#include "core/objects/ClassInfo.h"
#include "core/objects/CoreErrors.h"
#include "core/text/FormatText.h"

#include <QHash>

#include <optional>

// The classes that stored objects are restored to, by their type name in files.
namespace TSvkObjectClassRegistry {
// Throws EObjectModel for a second class with the same type name.
void RegisterClass(const TClassInfo& Class);
// Registers the type name that older files use for a class.
void RegisterCompatibility(const QString& LegacyTypeName, const QString& CurrentTypeName);
// Case-insensitive; null for an unknown name.
const TClassInfo* GetClassByTypeName(const QString& TypeName);
// The registered descendants of Ancestor, itself included, sorted by name.
std::vector<const TClassInfo*> EnumClasses(const TClassInfo& Ancestor);

// A list for developers: every registered class with the properties that it declares.
QString RegisteredObjectsAndProperties();
} // namespace TSvkObjectClassRegistry

// Associates a value with a class, such as its persister, editor or tree. A class without an entry inherits
// that of its nearest ancestor.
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
