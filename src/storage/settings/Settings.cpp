/*
 * Keeps preferences as typed properties that come into being when they are first set, and stores
 * them in a file of their own. Setters and loading go through GetOrCreateProperty, which registers
 * a property with the base class while FSettings owns it, so the two lists have to change
 * together. Getters only look up. For a file, the settings are first turned into a tree of nodes
 * in memory, and that tree is written or read as a whole, with retries while the file is busy. The
 * last file name and whether reading it failed are remembered, and the next save depends on both.
 */
#include "storage/settings/Settings.h"

#include "core/objects/ClassRegistry.h"
#include "core/properties/BlobProperty.h"
#include "core/properties/EnumerationProperty.h"
#include "core/text/Translate.h"
#include "platform/SaveFile.h"
#include "platform/UserFolders.h"
#include "storage/settings/Persisters.h"

#include <QFile>
#include <QFileInfo>
#include <QThread>

namespace {
// Reads without creating, so asking for an unknown name adds no setting that would be stored
// later. T comes from Default alone, which therefore also fixes the type that the getter returns.
template <typename TProperty, typename T>
T ValueOr(const TSvkSettings& Settings, const QString& Name, const T& Default)
{
    const auto* Property = Settings.GetIntrinsicPropertyAs<TProperty>(Name);
    return Property ? Property->Value() : Default;
}

template <typename TProperty> TProperty& PropertyOf(TSvkSettings& Settings, const QString& Name)
{
    // The cast holds because GetOrCreateProperty returns a property of the requested class or a
    // descendant, or else throws.
    return dynamic_cast<TProperty&>(Settings.GetOrCreateProperty(Name, TProperty::StaticClass()));
}
} // namespace

TSvkSettings::~TSvkSettings()
{
    // The base class still has the properties registered that FSettings owns. FSettings is
    // destroyed before the base class destructor runs, so they have to be unregistered here, while
    // both sides exist.
    RemoveSettings();
}

QString TSvkSettings::GetString(const QString& Name, const QString& Default) const
{
    return ValueOr<TIPText>(*this, Name, Default);
}

int TSvkSettings::GetInteger(const QString& Name, int Default) const
{
    return ValueOr<TIPInteger>(*this, Name, Default);
}

double TSvkSettings::GetDouble(const QString& Name, double Default) const
{
    return ValueOr<TIPDouble>(*this, Name, Default);
}

bool TSvkSettings::GetBoolean(const QString& Name, bool Default) const
{
    return ValueOr<TIPBoolean>(*this, Name, Default);
}

QByteArray TSvkSettings::GetBlob(const QString& Name) const
{
    return ValueOr<TIPBlob>(*this, Name, QByteArray());
}

QImage TSvkSettings::GetGraphic(const QString& Name) const
{
    const auto* Property = GetIntrinsicPropertyAs<TIPImage>(Name);
    // Only EObjectModel counts as a damaged picture; other exceptions go on to the caller.
    try {
        return Property ? Property->GetImage() : QImage();
    } catch (const EObjectModel&) {
        return {};
    }
}

void TSvkSettings::SetString(const QString& Name, const QString& Value)
{
    PropertyOf<TIPText>(*this, Name).SetValue(Value);
}

void TSvkSettings::SetInteger(const QString& Name, int Value)
{
    PropertyOf<TIPInteger>(*this, Name).SetValue(Value);
}

void TSvkSettings::SetDouble(const QString& Name, double Value)
{
    PropertyOf<TIPDouble>(*this, Name).SetValue(Value);
}

void TSvkSettings::SetBoolean(const QString& Name, bool Value)
{
    PropertyOf<TIPBoolean>(*this, Name).SetValue(Value);
}

void TSvkSettings::SetGraphic(const QString& Name, const QImage& Value)
{
    PropertyOf<TIPImage>(*this, Name).SetImage(Value);
}

void TSvkSettings::SetBlob(const QString& Name, const QByteArray& Value)
{
    PropertyOf<TIPBlob>(*this, Name).SetValue(Value);
}

// A known property of the requested class or a descendant is returned with its value. If the name
// belongs to a declared property of another type, this throws, because such a property isn't a
// setting that could be exchanged. Any other is deleted with its value: SetInteger on a name that
// holds a text leaves an integer setting, and references to the old property are dead.
TSvkIntrinsicProperty& TSvkSettings::GetOrCreateProperty(const QString& Name, const TClassInfo& PropClass)
{
    if (TSvkIntrinsicProperty* Known = GetIntrinsicPropertyByName(Name)) {
        if (Known->Class().InheritsFrom(PropClass))
            return *Known;
        if (IntrinsicPropertyDeclarations().HasDeclarationFor(Name))
            throw EObjectModel(FormatText(u"\"%s\" cannot be the name of a setting of this kind", Name));
        RemoveSetting(*Known);
    }
    // The declaration creates the property, so it is made first and then kept beside it in
    // FSettings.
    auto Declaration = std::make_unique<TSvkIntrinsicPropertyDeclaration>(Name, PropClass);
    auto Property = Declaration->CreateInstanceOfProperty(*this);
    AddIntrinsicProperty(*Property);
    FSettings.push_back({std::move(Declaration), std::move(Property)});
    // The reference stays valid when FSettings grows: the vector moves the owning pointers, not
    // the property.
    return *FSettings.back().Property;
}

void TSvkSettings::RemoveSetting(const TSvkIntrinsicProperty& Property)
{
    // Unregistering comes first, while the property still exists. The erase then deletes it, so
    // Property must not be used afterwards; the lambda compares addresses only.
    RemoveIntrinsicProperty(Property);
    std::erase_if(FSettings, [&](const TSetting& Setting) { return Setting.Property.get() == &Property; });
}

void TSvkSettings::RemoveSettings()
{
    // Each pass removes the last element, so no others have to be shifted.
    while (!FSettings.empty())
        RemoveSetting(*FSettings.back().Property);
}

void TSvkSettings::CopyIntrinsicPropertiesFrom(const TSvkObservableObject& Source, bool SkipReadOnly, bool)
{
    // Without this test, RemoveSettings would delete the very settings that are to be copied.
    if (&Source == this)
        return;
    RemoveSettings();
    // Creates a counterpart with the same name and class for each setting, so that the base class
    // has somewhere to copy the values. Source has to be a TSvkSettings too, or the cast throws
    // std::bad_cast.
    for (const TSetting& Setting : dynamic_cast<const TSvkSettings&>(Source).FSettings)
        GetOrCreateProperty(Setting.Property->Name(), Setting.Property->Class());
    TSvkObservableObject::CopyIntrinsicPropertiesFrom(Source, SkipReadOnly, false);
}

void TSvkSettings::PersistSettings(THierarchicStorage& Node) const
{
    THierarchicPersisters::PersistIDAndName(*this, Node);
    for (const TSetting& Setting : FSettings) {
        THierarchicStorage& Child = Node.AddChild(Setting.Property->ObjectTypeName());
        THierarchicPersisters::PersistIDAndName(*Setting.Property, Child);
        THierarchicPersisters::PersistObject(*Setting.Property, Child);
    }
}

// Merges the nodes into the present settings: those that Node doesn't mention stay. If two nodes
// carry the same name, the later one overwrites or replaces the earlier.
void TSvkSettings::LoadSettings(const THierarchicStorage& Node)
{
    std::exception_ptr Problem;
    // Runs one step and lets the loading go on if it fails. Only the first exception is kept for
    // the rethrow at the end; later ones are dropped.
    const auto Try = [&](const auto& Load) {
        try {
            Load();
        } catch (const std::exception&) {
            if (!Problem)
                Problem = std::current_exception();
        }
    };
    Try([&] { THierarchicPersisters::LoadIDAndName(*this, Node); });
    for (const auto& Child : Node.Children())
        Try([&] {
            const TClassInfo* Kind = TSvkObjectClassRegistry::GetClassByTypeName(Child->Name());
            const QString Name = Child->GetNamedValue("Name");
            if (!Kind || Kind == &TSvkIntrinsicProperty::StaticClass() ||
                !Kind->InheritsFrom(TSvkIntrinsicProperty::StaticClass()) || Name.isEmpty())
                return;
            // The file doesn't say what an enumeration's values are: only one that is there already can be
            // read.
            const TSvkIntrinsicProperty* Known = GetIntrinsicPropertyByName(Name);
            if (Kind->InheritsFrom(TIPEnumeration::StaticClass()) &&
                !(Known && Known->Class().InheritsFrom(*Kind)))
                return;
            // The property exists before its value is read. If reading then fails, the setting
            // stays in the list all the same.
            TSvkIntrinsicProperty& Property = GetOrCreateProperty(Name, *Kind);
            THierarchicPersisters::LoadIDAndName(Property, *Child);
            THierarchicPersisters::LoadObject(Property, *Child);
        });
    if (Problem)
        std::rethrow_exception(Problem);
}

namespace {
// Another program that runs may have the file open for a moment.
template <typename F> void RetryOperation(F Operation)
{
    // Ten attempts have nine pauses between them, so a file that stays locked holds up the calling
    // thread for at least 450 ms before the last EStorageAccess is passed on. Other exceptions end
    // the loop at once.
    constexpr int Attempts = 10;
    constexpr unsigned long PauseMs = 50;
    for (int Attempt = 1;; ++Attempt)
        try {
            return Operation();
        } catch (const EStorageAccess&) {
            if (Attempt == Attempts)
                throw;
            QThread::msleep(PauseMs);
        }
}

const QString RootName = "Settings";
} // namespace

// A refused name leaves the former one in place for SaveToCachedFileName. The message quotes the
// name from its last dot on: "Print.settings.abc" gives ".abc".
bool TSvkSettingsWithDefault::TakeFile(const QString& FileName)
{
    const bool IsKnown = THierarchicStorage::KnowsFormatOf(FileName);
    if (IsKnown)
        FCachedFileName = FileName;
    else if (ReportPersistenceErrors)
        throw EHierarchicStorage(FormatText(u"Did not find storage class for file type \"%s\"",
                                            FileName.mid(FileName.lastIndexOf('.'))));
    return IsKnown;
}

TSvkSettingsWithDefault::~TSvkSettingsWithDefault()
{
    // An exception that leaves a destructor ends the program, so SaveToFile is made to swallow its
    // errors. The settings still exist here, as the base class destructor removes them later.
    ReportPersistenceErrors = false;
    if (AutoSaveOnDestroy && !FCachedFileName.isEmpty())
        SaveToFile(FCachedFileName);
}

QString TSvkSettingsWithDefault::MakeDefaultSettingsFileName(const QString& ApplicationID,
                                                             const QString& SettingsID, bool PerUser)
{
    // With "App" and "Print" the path ends in "/App/Print.settings.xml". An empty application ID
    // adds no slash of its own, so the file lies directly in the folder.
    const QString Folder = ApplicationID.isEmpty() ? QString() : ApplicationID + u'/';
    return (PerUser ? UserFolder() : SharedFolder()) + '/' + Folder + SettingsID + ".settings.xml";
}

void TSvkSettingsWithDefault::LoadFromDefault(const QString& ApplicationID, const QString& SettingsID,
                                              bool PerUser)
{
    LoadFromFile(MakeDefaultSettingsFileName(ApplicationID, SettingsID, PerUser));
}

void TSvkSettingsWithDefault::SaveToDefault(const QString& ApplicationID, const QString& SettingsID,
                                            bool PerUser)
{
    SaveToFile(MakeDefaultSettingsFileName(ApplicationID, SettingsID, PerUser));
}

void TSvkSettingsWithDefault::LoadFromFile(const QString& FileName)
{
    if (!TakeFile(FileName))
        return;
    // Cleared before the file is looked for, since the flag belongs to the name just taken and a
    // missing file isn't damaged. The name is remembered even then, so a later save can create the
    // file.
    FFileIsDamaged = false;
    if (!QFileInfo::exists(FileName))
        return;
    try {
        THierarchicStorage Root(RootName);
        RetryOperation([&] { Root.LoadFromFile(FileName); });
        LoadSettings(Root);
    } catch (const std::exception& E) {
        // Also set when LoadSettings kept what it could and rethrew one problem, or when the file
        // stayed locked: in both cases a save would overwrite contents that were not fully read.
        FFileIsDamaged = true;
        if (ReportPersistenceErrors)
            throw EHierarchicStorage(TranslateFormat("File \"%s\" is corrupt,\r\n%s", FileName, E.what()));
    }
}

void TSvkSettingsWithDefault::SaveToFile(const QString& FileName)
{
    // Has to be worked out before TakeFile, which sets FCachedFileName to FileName and so would
    // make the comparison true for any file.
    const bool IsDamaged = FFileIsDamaged && FileName == FCachedFileName;
    if (!TakeFile(FileName))
        return;
    try {
        // The tree is complete before the file is touched, so a setting that cannot be stored
        // leaves the old file as it was.
        THierarchicStorage Root(RootName);
        PersistSettings(Root);
        // A failed copy throws before the write, so the damaged file isn't overwritten, even when
        // the error itself is ignored below.
        if (IsDamaged && QFileInfo::exists(FileName) && !CopyFileTo(FileName, FileName + ".damaged", false))
            throw EHierarchicStorage(
                TranslateText("The existing file is damaged, and no copy of it could be made."));
        RetryOperation([&] { Root.SaveToFile(FileName); });
        FFileIsDamaged = false;
    } catch (const std::exception& E) {
        if (ReportPersistenceErrors)
            throw EHierarchicStorage(
                TranslateFormat("Cannot write to file \"%s\",\r\n%s", FileName, E.what()));
    }
}

// Throws for a missing name even when ReportPersistenceErrors is off; errors of the save itself
// still follow that flag.
void TSvkSettingsWithDefault::SaveToCachedFileName()
{
    if (FCachedFileName.isEmpty())
        throw EHierarchicStorage(FormatText(
            u"Cannot persist %s to cached file name because it hasn't been cached yet", Class().Name()));
    SaveToFile(FCachedFileName);
}
