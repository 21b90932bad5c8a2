#pragma once

#include "core/objects/ObservableObject.h"

#include <QImage>

class THierarchicStorage;

// Preferences by case-insensitive name. Each becomes a typed property when it is first set.
class TSvkSettings : public TSvkObservableObject
{
    SVK_CLASS(TSvkSettings, TSvkObservableObject)

public:
    using TSvkObservableObject::TSvkObservableObject;
    ~TSvkSettings() override;

    // Return Default if the setting is missing or of another type.
    QString GetString(const QString& Name, const QString& Default) const;
    int GetInteger(const QString& Name, int Default) const;
    double GetDouble(const QString& Name, double Default) const;
    bool GetBoolean(const QString& Name, bool Default) const;
    // A null image when there is none, or a damaged one.
    QImage GetGraphic(const QString& Name) const;
    QByteArray GetBlob(const QString& Name) const;

    // A setting of another type is replaced.
    void SetString(const QString& Name, const QString& Value);
    void SetInteger(const QString& Name, int Value);
    void SetDouble(const QString& Name, double Value);
    void SetBoolean(const QString& Name, bool Value);
    void SetGraphic(const QString& Name, const QImage& Value);
    void SetBlob(const QString& Name, const QByteArray& Value);

    TSvkIntrinsicProperty& GetOrCreateProperty(const QString& Name, const TClassInfo& PropClass);
    // Replaces all settings by those of Source.
    void CopyIntrinsicPropertiesFrom(const TSvkObservableObject& Source, bool SkipReadOnly,
                                     bool FollowInheritance = false) override;

    // One element per setting, named after its type. Loading skips unknown elements, and throws for an
    // unreadable one only after loading the rest.
    void PersistSettings(THierarchicStorage& Node) const;
    void LoadSettings(const THierarchicStorage& Node);

private:
    struct TSetting
    {
        std::unique_ptr<TSvkIntrinsicPropertyDeclaration> Declaration;
        std::unique_ptr<TSvkIntrinsicProperty> Property;
    };
    void RemoveSetting(const TSvkIntrinsicProperty& Property);
    void RemoveSettings();

    std::vector<TSetting> FSettings;
};

// Settings with their own file, such as Sorvik/Output/Print.settings.xml. Read and write errors are ignored
// unless ReportPersistenceErrors is set; the next save keeps a backup of a damaged file.
class TSvkSettingsWithDefault : public TSvkSettings
{
    SVK_CLASS(TSvkSettingsWithDefault, TSvkSettings)

public:
    using TSvkSettings::TSvkSettings;
    ~TSvkSettingsWithDefault() override;

    bool ReportPersistenceErrors = false;
    bool AutoSaveOnDestroy = false;

    static QString MakeDefaultSettingsFileName(const QString& ApplicationID, const QString& SettingsID,
                                               bool PerUser);
    void LoadFromDefault(const QString& ApplicationID, const QString& SettingsID, bool PerUser);
    void SaveToDefault(const QString& ApplicationID, const QString& SettingsID, bool PerUser);

    // A missing file leaves everything as it is.
    void LoadFromFile(const QString& FileName);
    void SaveToFile(const QString& FileName);
    // Saves to the file used last.
    void SaveToCachedFileName();

private:
    // Remembers the file name; returns false for an unknown format.
    bool TakeFile(const QString& FileName);

    QString FCachedFileName;
    bool FFileIsDamaged = false;
};
