#pragma once

#include "storage/settings/Settings.h"

#include <functional>
#include <memory>

class QWidget;

// Lets a dialog offer what the user entered last time: the values of its controls, under a setting's name
// each.
class TFormDefaultsManager
{
public:
    // Empty for a control that isn't remembered.
    using TSettingNameGetter = std::function<QString(const QObject& Control)>;
    // The control's own name, for dialogs that remember all that have one.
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
    // Both live longer than the manager.
    TFormDefaultsManager(QWidget& Form, TSvkSettingsWithDefault& Settings,
                         TSettingNameGetter SettingNameGetter = GetDefaultSettingNameForControl);

    // What was never stored, or is of another kind, stays as it is; a picture is taken away.
    void InitializeControlsFromSettings();
    // And writes the settings to their file.
    void SaveControlsToSettings();

private:
    QWidget& FForm;
    std::unique_ptr<TSvkSettingsWithDefault> FOwnedSettings;
    TSvkSettingsWithDefault& FSettings;
    TSettingNameGetter FSettingNameGetter;
};
