#pragma once

#include "storage/settings/Settings.h"

#include <functional>
#include <memory>

class QWidget;

// Stores and restores the values of a dialog's controls, so that it offers what the user entered last time.
class TFormDefaultsManager
{
public:
    // Returns the setting name of a control, or an empty string if it is not stored.
    using TSettingNameGetter = std::function<QString(const QObject& Control)>;
    // The control's object name, for dialogs that store every named control.
    static QString GetDefaultSettingNameForControl(const QObject& Control);

    // Names one of the program's default settings files.
    struct TSettingsFile
    {
        QString ApplicationID, SettingsID;
        bool PerUser = true;
    };

    // Loads that file and owns the settings.
    TFormDefaultsManager(QWidget& Form, const TSettingsFile& File,
                         TSettingNameGetter SettingNameGetter = GetDefaultSettingNameForControl);
    // Form and Settings must outlive the manager.
    TFormDefaultsManager(QWidget& Form, TSvkSettingsWithDefault& Settings,
                         TSettingNameGetter SettingNameGetter = GetDefaultSettingNameForControl);

    // A control whose setting is missing or of another type is left unchanged; a picture is cleared.
    void InitializeControlsFromSettings();
    // Also writes the settings to their file, and throws EHierarchicStorage if that fails. A control that is
    // disabled or hidden was not offered, and its setting stays.
    void SaveControlsToSettings();

private:
    QWidget& FForm;
    std::unique_ptr<TSvkSettingsWithDefault> FOwnedSettings;
    TSvkSettingsWithDefault& FSettings;
    TSettingNameGetter FSettingNameGetter;
};
