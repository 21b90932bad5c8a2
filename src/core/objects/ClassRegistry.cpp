#include "core/objects/ClassRegistry.h"

#include "core/objects/ObjectNames.h"
#include "core/objects/UserFeature.h"
#include "core/properties/BlobProperty.h"
#include "core/properties/EnumerationProperty.h"
#include "core/properties/ObjectProperty.h"
#include "core/properties/ScalarProperties.h"
#include "core/properties/TableProperty.h"

namespace {
struct TRegistry
{
    TRegistry()
    {
        for (const TClassInfo* Class :
             {&TSvkObject::StaticClass(), &TSvkObjectList::StaticClass(),
              &TSvkObservableObject::StaticClass(), &TSvkObservableObjectList::StaticClass(),
              &TSvkIntrinsicProperty::StaticClass(), &TSvkUserFeature::StaticClass(),
              &TSvkUserFeatureList::StaticClass(), &TIPBoolean::StaticClass(), &TIPInteger::StaticClass(),
              &TIPDouble::StaticClass(), &TIPColor::StaticClass(), &TIPText::StaticClass(),
              &TIPLargeText::StaticClass(), &TIPEnumeration::StaticClass(), &TIPClassEnum::StaticClass(),
              &TIPSvkObject::StaticClass(), &TIPTable::StaticClass(), &TIPBlob::StaticClass(),
              &TIPImage::StaticClass()})
            Add(*Class);
    }

    void Add(const TClassInfo& Class)
    {
        const QString Name = Class.TypeName();
        if (!IsValidObjectName(Name))
            throw EObjectModel(FormatText(u"Invalid registration name \"%s\"", Name));
        if (Classes.contains(Name.toLower()))
            throw EObjectModel(FormatText(u"Cannot register two classes by the name %s.", Name));
        Classes.insert(Name.toLower(), &Class);
    }

    QHash<QString, const TClassInfo*> Classes;
    QHash<QString, QString> CurrentNames;
};

TRegistry& Registry()
{
    static TRegistry Instance;
    return Instance;
}
} // namespace

void TSvkObjectClassRegistry::RegisterClass(const TClassInfo& Class)
{
    Registry().Add(Class);
}

void TSvkObjectClassRegistry::RegisterCompatibility(const QString& LegacyTypeName,
                                                    const QString& CurrentTypeName)
{
    Registry().CurrentNames.insert(LegacyTypeName.toLower(), CurrentTypeName.toLower());
}

const TClassInfo* TSvkObjectClassRegistry::GetClassByTypeName(const QString& TypeName)
{
    const QString Key = TypeName.toLower();
    const TRegistry& Known = Registry();
    const TClassInfo* Class = Known.Classes.value(Key);
    return Class ? Class : Known.Classes.value(Known.CurrentNames.value(Key));
}

std::vector<const TClassInfo*> TSvkObjectClassRegistry::EnumClasses(const TClassInfo& Ancestor)
{
    std::vector<const TClassInfo*> Classes;
    for (const TClassInfo* Class : std::as_const(Registry().Classes))
        if (Class->InheritsFrom(Ancestor))
            Classes.push_back(Class);
    std::ranges::sort(Classes, {}, &TClassInfo::Name);
    return Classes;
}

QString TSvkObjectClassRegistry::RegisteredObjectsAndProperties()
{
    QString Text;
    int ClassNr = 0;
    for (const TClassInfo* Class : EnumClasses(TSvkObservableObject::StaticClass())) {
        Text += FormatText(u"%d. %s\n", ++ClassNr, Class->TypeName());
        const std::unique_ptr<TSvkObject> Object = Class->CreateEmpty();
        const auto& Declarations =
            dynamic_cast<const TSvkObservableObject&>(*Object).IntrinsicPropertyDeclarations();
        for (int Index = 0; Index < Declarations.Count(); ++Index)
            Text += FormatText(u"  %d. %s (%s)\n", Index + 1, Declarations[Index].OriginalName(),
                               Declarations[Index].CleanName());
    }
    return Text;
}
