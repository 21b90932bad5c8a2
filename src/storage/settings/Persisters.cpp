/*
 * Translates objects into storage nodes and back through a table that maps a class to a pair of
 * functions, one to write and one to read. PersistObject and LoadObject look up the object's own
 * class there, and the functions for lists and observable objects call them again for items and
 * properties, so a tree is handled by recursion. Reading fills objects that already exist, and a
 * missing property element leaves the present value in place. The table is shared by the whole
 * process, and RegisterPersister adds to it.
 */
#include "storage/settings/Persisters.h"

#include "core/objects/ClassRegistry.h"
#include "core/objects/UserFeature.h"
#include "core/program/Toggles.h"
#include "core/properties/BlobProperty.h"
#include "core/properties/EnumerationProperty.h"
#include "core/properties/ObjectProperty.h"
#include "core/text/Translate.h"

using namespace THierarchicPersisters;

namespace {
// These names are part of the file format: if one changes, existing files no longer load as
// before.
const QString NoObject = "NONE";
const QString ItemReference = "ItemID";
const QString UserFeatures = "UserFeatures";
const QString TextValue = "TextValue";
const QString IntegerValue = "IntegerValue";

// --- Objects and lists

void PersistList(const TSvkObject& Object, THierarchicStorage& Node)
{
    // Writes one child per item, in list order, so that positions survive. A null item becomes an
    // empty NONE element, an owned item is stored in full under its type name, and an item owned
    // elsewhere is stored as its ID alone, which avoids a second copy of it.
    PersistIDAndName(Object, Node);
    const auto& List = dynamic_cast<const TSvkObjectList&>(Object);
    for (int Index = 0; Index < List.Count(); ++Index)
        if (const TSvkObject* Item = List.Item(Index); !Item)
            Node.AddChild(NoObject);
        else if (List.OwnsItem(Index))
            PersistObject(*Item, Node.AddChild(Item->ObjectTypeName()));
        else
            Node.AddChild(ItemReference).SetValueAsString(Item->UniqueID().AsText());
}

// Replaces the content of the list by what the node holds. A child of an unknown type is reported
// and skipped if there is an error list, which makes the list shorter than the stored one; without
// an error list it throws, and the items read so far stay in the list.
void LoadList(TSvkObject& Object, const THierarchicStorage& Node, THPReadErrorList* Errors)
{
    LoadIDAndName(Object, Node);
    auto& List = dynamic_cast<TSvkObjectList&>(Object);
    List.Clear();
    const bool HoldsFeatures = Object.Is<TSvkUserFeatureList>(); // and nothing else, whatever a file says
    for (const auto& Child : Node.Children()) {
        const auto IsCalled = [&](const QString& Name) {
            return Child->Name().compare(Name, Qt::CaseInsensitive) == 0;
        };
        // May be null. The two reserved names are tested before it is used, so they take
        // precedence over a class of the same name.
        const TClassInfo* Class = TSvkObjectClassRegistry::GetClassByTypeName(Child->Name());
        if (!HoldsFeatures && IsCalled(NoObject))
            List.Add(std::shared_ptr<TSvkObject>());
        else if (!HoldsFeatures && IsCalled(ItemReference)) {
            // The reference is resolved at once, so the item must be registered by now. If it is
            // not found, a null entry takes its place and later items keep their positions.
            TSvkObject* Item = TUniqueIDRegister::Get(TUniqueID::FromText(Child->GetValueAsString()));
            Item ? List.Add(*Item) : List.Add(std::shared_ptr<TSvkObject>());
        } else if (Class && (!HoldsFeatures || Class->InheritsFrom(TSvkUserFeature::StaticClass()))) {
            // The new item joins the list before its own data is read, so it is already a member
            // while LoadObject fills it.
            const std::shared_ptr<TSvkObject> Item = Class->Create(List.ObjectManager());
            List.Add(Item);
            LoadObject(*Item, *Child, Errors);
        } else if (Errors)
            Errors->AddError(hresWarning,
                             TranslateFormat("Encountered unknown object type: %s.", Child->Name()),
                             List.Name());
        else
            throw EHierarchicStorage(
                FormatText(u"Unknown object type in %s: %s.", Node.Name(), Child->Name()));
    }
}

// Saving and loading both go through here, so they agree on which properties count. Derived ones
// are left out.
template <typename F> void ForEachStoredProperty(const TSvkObservableObject& Object, F Visit)
{
    for (int Index = 0; Index < Object.IntrinsicPropertiesCount(); ++Index)
        if (TSvkIntrinsicProperty& Property = Object.IntrinsicProperty(Index); !Property.IsDerived())
            Visit(Property);
}

void PersistObservable(const TSvkObject& Object, THierarchicStorage& Node)
{
    PersistIDAndName(Object, Node);
    const auto& Observable = dynamic_cast<const TSvkObservableObject&>(Object);
    // An empty property gets no element, so its absence in a file is normal.
    ForEachStoredProperty(Observable, [&](const TSvkIntrinsicProperty& Property) {
        if (!Property.IsEmpty())
            PersistObject(Property, Node.AddChild(Property.CleanName()));
    });
    if (Observable.UserFeaturesCount() > 0)
        PersistList(Observable.UserFeatures(), Node.AddChild(UserFeatures));
}

void LoadObservable(TSvkObject& Object, const THierarchicStorage& Node, THPReadErrorList* Errors)
{
    LoadIDAndName(Object, Node);
    auto& Observable = dynamic_cast<TSvkObservableObject&>(Object);
    // Goes by the object's properties, not by the file's elements: the order in the file does not
    // matter, and an element that matches no property is ignored. A missing element is reported
    // only if the property has a value to keep.
    ForEachStoredProperty(Observable, [&](TSvkIntrinsicProperty& Property) {
        if (const THierarchicStorage* Child = Node.GetChildByName(Property.CleanName()))
            LoadObject(Property, *Child, Errors);
        else if (Errors && !Property.IsEmpty())
            Errors->AddError(
                hresInfo,
                TranslateFormat("Data for property \"%s\" not found, keeping default value", Property.Name()),
                Observable.DescriptiveCaption());
    });
    // Calls LoadList directly, as PersistObservable calls PersistList, so the table is not
    // consulted for the feature list. Without this element the present features stay.
    if (const THierarchicStorage* Child = Node.GetChildByName(UserFeatures))
        LoadList(Observable.UserFeatures(), *Child, Errors);
}

// --- Property kinds: the value alone

// A kind whose value is one text: Write(Property, Node) and Read(Property, Node).
template <typename T, typename FWrite, typename FRead> TPersister ForProperty(FWrite Write, FRead Read)
{
    // Both functions are captured by value, because the persister in the table outlives this call.
    // The casts throw if the persister is registered for a class that is not a T. The error list
    // is dropped, so a malformed value is not reported.
    return {[Write](const TSvkObject& Object, THierarchicStorage& Node) {
                Write(dynamic_cast<const T&>(Object), Node);
            },
            [Read](TSvkObject& Object, const THierarchicStorage& Node, THPReadErrorList*) {
                Read(dynamic_cast<T&>(Object), Node);
            }};
}

void WriteEnumeration(const TIPEnumeration& Property, THierarchicStorage& Node)
{
    // Both forms are written, so that the number can serve when the text is no longer accepted.
    Node.AddChild(IntegerValue).SetValueAsInteger(Property.IntValue());
    Node.AddChild(TextValue).SetValueAsString(Property.StrValueOriginal());
}

// The text counts: ordinals may have moved since it was written.
void ReadEnumeration(TIPEnumeration& Property, const THierarchicStorage& Node)
{
    const THierarchicStorage* Text = Node.GetChildByName(TextValue);
    const THierarchicStorage* Ordinal = Node.GetChildByName(IntegerValue);
    // With the text "Sand" and the number 2 stored, "Sand" is set if the property still accepts
    // it, whatever its number is now. Otherwise 2 is set. An unreadable number gives 0, and a
    // missing one gives -1.
    if (Text && Property.WouldAcceptStringValue(Text->GetValueAsString()))
        Property.SetStrValue(Text->GetValueAsString());
    else
        Property.SetIntValue(Ordinal ? Ordinal->GetValueAsInt32(0) : -1);
}

TClassAssociations<TPersister>& Persisters()
{
    // Built at the first call, so RegisterPersister finds a filled table even if it runs during
    // static initialization.
    static auto Table = [] {
        TClassAssociations<TPersister> Result;
        // For a plain object the ID and name are the whole content.
        Result.Register(TSvkObject::StaticClass(),
                        {PersistIDAndName, [](TSvkObject& Object, const THierarchicStorage& Node,
                                              THPReadErrorList*) { LoadIDAndName(Object, Node); }});
        Result.Register(TSvkObjectList::StaticClass(), {PersistList, LoadList});
        Result.Register(TSvkObservableObject::StaticClass(), {PersistObservable, LoadObservable});
        // Kinds without a layout of their own, such as tables, are not stored.
        Result.Register(
            TSvkIntrinsicProperty::StaticClass(),
            ForProperty<TSvkIntrinsicProperty>([](const auto&, auto&) {}, [](auto&, const auto&) {}));
        // The present value serves as the default in the reader, so an unreadable text leaves the
        // property as it was. The integer, double, text and blob readers below do the same.
        Result.Register(
            TIPBoolean::StaticClass(),
            ForProperty<TIPBoolean>(
                [](const auto& Property, auto& Node) { Node.SetValueAsBoolean(Property.Value()); },
                [](auto& Property, const auto& Node) {
                    Property.SetValue(Node.GetValueAsBoolean(Property.Value()));
                }));
        Result.Register(TIPInteger::StaticClass(),
                        ForProperty<TIPInteger>([](const auto& Property,
                                                   auto& Node) { Node.SetValueAsInteger(Property.Value()); },
                                                [](auto& Property, const auto& Node) {
                                                    // Read as 32 bits, so a number outside that range
                                                    // keeps the present value and is not cut off.
                                                    Property.SetValue(Node.GetValueAsInt32(Property.Value()));
                                                }));
        Result.Register(TIPDouble::StaticClass(),
                        ForProperty<TIPDouble>(
                            [](const auto& Property, auto& Node) { Node.SetValueAsDouble(Property.Value()); },
                            [](auto& Property, const auto& Node) {
                                Property.SetValue(Node.GetValueAsDouble(Property.Value()));
                            }));
        Result.Register(TIPText::StaticClass(),
                        ForProperty<TIPText>(
                            [](const auto& Property, auto& Node) { Node.SetValueAsString(Property.Value()); },
                            [](auto& Property, const auto& Node) {
                                Property.SetValue(Node.GetValueAsString(Property.Value()));
                            }));
        // Stores the ID of the object referred to, not its content. The reader sets that ID
        // without looking the object up, so the order of objects in the file does not matter here.
        Result.Register(TIPSvkObject::StaticClass(),
                        ForProperty<TIPSvkObject>(
                            [](const auto& Property, auto& Node) {
                                if (!Property.IsEmpty())
                                    Node.SetValueAsString(Property.ValueID().AsText());
                            },
                            [](auto& Property, const auto& Node) {
                                const QString ID = Node.GetValueAsString();
                                // Unlike the kinds above, an element without text does not keep
                                // the present value but sets a default ID.
                                Property.SetValueID(ID.isEmpty() ? TUniqueID() : TUniqueID::FromText(ID));
                            }));
        // The one kind here that uses child elements for its value and not the node's own text.
        Result.Register(TIPEnumeration::StaticClass(),
                        ForProperty<TIPEnumeration>(WriteEnumeration, ReadEnumeration));
        Result.Register(TIPBlob::StaticClass(),
                        ForProperty<TIPBlob>(
                            [](const auto& Property, auto& Node) { Node.SetValueAsBlob(Property.Value()); },
                            [](auto& Property, const auto& Node) {
                                // Missing or damaged data gives no blob, and then the present one
                                // stays.
                                Property.SetValue(Node.GetValueAsBlob().value_or(Property.Value()));
                            }));
        return Result;
    }();
    return Table;
}
} // namespace

void THPReadErrorList::AddError(THPReadErrorSeverity Severity, const QString& Text, const QString& ObjectName)
{
    // Equal messages of equal severity share one entry. If three objects lack the same property,
    // the list shows one message with three object names.
    auto Known = std::ranges::find_if(
        *this, [&](const THPReadError& Error) { return Error.Severity == Severity && Error.Text == Text; });
    if (Known == end())
        Known = insert(end(), {Severity, Text, {}});
    // A name is added once, whatever its case. An error without an object name still gets its
    // entry.
    if (!ObjectName.isEmpty() && !Known->ObjectNames.contains(ObjectName, Qt::CaseInsensitive))
        Known->ObjectNames.append(ObjectName);
}

void THPReadErrorList::SortByDecreasingSeverity()
{
    // A stable sort, so errors of equal severity stay in the order in which they were found.
    std::ranges::stable_sort(*this, std::greater(), &THPReadError::Severity);
}

void THierarchicPersisters::RegisterPersister(const TClassInfo& Class, TPersister Persister)
{
    Persisters().Register(Class, std::move(Persister));
}

void THierarchicPersisters::PersistObject(const TSvkObject& Object, const QString& FileName,
                                          const QString& StorageName)
{
    // LoadObject derives the root name in the same way. A file saved under a StorageName must be
    // loaded with that name, or its root element is not found.
    THierarchicStorage Root(StorageName.isEmpty() ? Object.ObjectTypeName() : StorageName);
    PersistObject(Object, Root);
    Root.SaveToFile(FileName);
}

void THierarchicPersisters::LoadObject(TSvkObject& Object, const QString& FileName,
                                       const QString& StorageName, THPReadErrorList* Errors)
{
    THierarchicStorage Root(StorageName.isEmpty() ? Object.ObjectTypeName() : StorageName);
    // A file that cannot be read throws even if there is an error list. The object is still
    // unchanged then, as nothing is applied before the whole file has been parsed.
    Root.LoadFromFile(FileName);
    LoadObject(Object, Root, Errors);
}

void THierarchicPersisters::PersistObject(const TSvkObject& Object, THierarchicStorage& Node)
{
    // The class is that of the object at run time, so a caller may pass a reference to a base
    // class.
    Persisters().GetAssociationFor(Object.Class())->Persist(Object, Node);
}

void THierarchicPersisters::LoadObject(TSvkObject& Object, const THierarchicStorage& Node,
                                       THPReadErrorList* Errors)
{
    Persisters().GetAssociationFor(Object.Class())->Load(Object, Node, Errors);
}

void THierarchicPersisters::PersistIDAndName(const TSvkObject& Object, THierarchicStorage& Node)
{
    // Read at the first call and kept, so a later change of the toggle has no effect. When it is
    // on, each ID is written as "{}".
    static const bool WriteNoIDs = IsToggleOn("EmptyGuid");
    Node.SetNamedValue("ID", WriteNoIDs ? "{}" : Object.UniqueID().AsText());
    Node.SetNamedValue("Name", Object.Name());
}

void THierarchicPersisters::LoadIDAndName(TSvkObject& Object, const THierarchicStorage& Node)
{
    // A missing or empty ID or name keeps the present one. The list and observable loaders call
    // this first, so an object has its stored ID before its children are read.
    if (const QString ID = Node.GetNamedValue("ID"); !ID.isEmpty())
        Object.SetUniqueID(TUniqueID::FromText(ID));
    if (const QString Name = Node.GetNamedValue("Name"); !Name.isEmpty())
        Object.SetName(Name);
}
