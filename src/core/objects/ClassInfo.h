#pragma once

#include <QString>

#include <memory>
#include <type_traits>

class TSvkObject;
class TSvkObjectManager;

// The run-time descriptor of a class: its name, parent and factory. Used by registries and by lookups of the
// nearest ancestor. There is one per class, compared by address.
class TClassInfo
{
public:
    using TConstruct = std::unique_ptr<TSvkObject> (*)(TSvkObjectManager*);

    constexpr TClassInfo(const char* Name, const TClassInfo* Parent, TConstruct Construct,
                         const char* TypeName = nullptr)
        : FName(Name), FTypeName(TypeName), FParent(Parent), FConstruct(Construct)
    {
    }
    TClassInfo(const TClassInfo&) = delete;
    TClassInfo& operator=(const TClassInfo&) = delete;

    QString Name() const { return QString::fromLatin1(FName); }
    const TClassInfo* Parent() const { return FParent; }

    // The name in default object names and in files: the one that the class or its nearest ancestor was
    // given, else the class name without its leading "T".
    QString TypeName() const;

    // The number of inheritance steps up to Ancestor: 0 for the class itself, -1 if it is no ancestor.
    int DistanceTo(const TClassInfo& Ancestor) const;
    bool InheritsFrom(const TClassInfo& Ancestor) const { return DistanceTo(Ancestor) >= 0; }

    // Creates an object. Throws EObjectModel if the class cannot be constructed from a manager alone.
    std::unique_ptr<TSvkObject> Create(TSvkObjectManager* Manager = nullptr) const;
    // The same without default values, for a caller that fills the object.
    std::unique_ptr<TSvkObject> CreateEmpty(TSvkObjectManager* Manager = nullptr) const;

private:
    const char* FName;
    const char* FTypeName;
    const TClassInfo* FParent;
    TConstruct FConstruct;
};

// The way to create a TSvkObject: constructs it, then runs AfterConstruction (name, default values).
template <typename T, typename... Args> std::unique_ptr<T> MakeObject(Args&&... Arguments)
{
    auto Object = std::make_unique<T>(std::forward<Args>(Arguments)...);
    Object->AfterConstruction();
    return Object;
}

template <typename T> std::unique_ptr<TSvkObject> ConstructObject([[maybe_unused]] TSvkObjectManager* Manager)
{
    if constexpr (std::is_abstract_v<T>)
        return nullptr;
    else if constexpr (std::is_constructible_v<T, TSvkObjectManager*>)
        return std::make_unique<T>(Manager);
    else if constexpr (std::is_default_constructible_v<T>)
        return std::make_unique<T>();
    else
        return nullptr;
}

// First line of every class that descends from TSvkObject, with its base and, when it has one, its type name:
//   class TMatSoil : public TSvkMaterial
//   {
//       SVK_CLASS(TMatSoil, TSvkMaterial, "SoilMat")
#define SVK_CLASS(ClassName, BaseClass, ...)                                                                 \
public:                                                                                                      \
    static const TClassInfo& StaticClass()                                                                   \
    {                                                                                                        \
        static const TClassInfo Info(#ClassName, &BaseClass::StaticClass(),                                  \
                                     &ConstructObject<ClassName> __VA_OPT__(, ) __VA_ARGS__);                \
        return Info;                                                                                         \
    }                                                                                                        \
    const TClassInfo& Class() const override                                                                 \
    {                                                                                                        \
        return StaticClass();                                                                                \
    }                                                                                                        \
                                                                                                             \
private:
