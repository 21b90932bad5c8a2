#pragma once

#include "core/objects/ObservableObject.h"

#include <QImage>

class THierarchicStorage;

// Preferences by name: each becomes a typed property when it is first set. Names count whatever their case.
class TSvkSettings : public TSvkObservableObject
{
    SVK_CLASS(TSvkSettings, TSvkObservableObject)

public:
    using TSvkObservableObject::TSvkObservableObject;
    ~TSvkSettings() override;

    // The default for a setting that is missing or of another kind.
    QString GetString(const QString& Name, const QString& Default) const;
    int GetInteger(const QString& Name, int Default) const;
    double GetDouble(const QString& Name, double Default) const;
    bool GetBoolean(const QString& Name, bool Default) const;
    // A null image when there is none, or a damaged one.
    QImage GetGraphic(const QString& Name) const;
    QByteArray GetBlob(const QString& Name) const;

    // A setting of another kind is replaced.
    void SetString(const QString& Name, const QString& Value);
    void SetInteger(const QString& Name, int Value);
    void SetDouble(const QString& Name, double Value);
    void SetBoolean(const QString& Name, bool Value);
    void SetGraphic(const QString& Name, const QImage& Value);
    void SetBlob(const QString& Name, const QByteArray& Value);

    TSvkIntrinsicProperty& GetOrCreateProperty(const QString& Name, const TClassInfo& PropClass);
    // Takes over all settings of Source in place of its own.
    void CopyIntrinsicPropertiesFrom(const TSvkObservableObject& Source, bool SkipReadOnly,
                                     bool FollowInheritance = false) override;

    // An element for each setting, called by its kind. Loading passes over what it doesn't know; what can't
    // be read is thrown when the rest has been.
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

// Settings with a file of their own, such as Sorvik/Output/Print.settings.xml. A file that can't be read or
// written leaves the program running with the values it has, unless errors are asked for; the next save keeps
// a damaged one beside it.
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
    // To the file used last.
    void SaveToCachedFileName();

private:
    // Remembers the file; false for one of a format that is not known.
    bool TakeFile(const QString& FileName);

    QString FCachedFileName;
    bool FFileIsDamaged = false;
};
