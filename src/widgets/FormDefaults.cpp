/*
 * Copies values between a dialog's controls and a settings object, in both directions. The two
 * public operations walk the objects below the form, ask the name getter for a setting name, skip
 * those with an empty one and hand the rest to Move, which picks the value type by the control's
 * class. FSettings refers either to the caller's object or to the manager's own.
 */
#include "widgets/FormDefaults.h"

#include "widgets/ValueEdit.h"

#include <QAbstractButton>
#include <QAction>
#include <QComboBox>
#include <QLabel>
#include <QScopedValueRollback>

namespace {

// Ignores case and surrounding blanks, so a stored " Red" finds "red". The first match wins;
// without one the box keeps its selection.
void SelectItem(QComboBox& Box, const QString& Text)
{
    for (int Item = 0; Item < Box.count(); ++Item)
        if (Box.itemText(Item).trimmed().compare(Text.trimmed(), Qt::CaseInsensitive) == 0) {
            Box.setCurrentIndex(Item);
            return;
        }
}

// Triggered rather than set, so that what the action stands for follows.
void SetChecked(QAction& Action, bool Checked)
{
    if (Action.isChecked() != Checked)
        Action.trigger();
    // Matters only where trigger() did not lead to the wanted state, as with a disabled action,
    // which ignores it.
    Action.setChecked(Checked);
}

enum TDirection : std::uint8_t { ToControl, ToSettings };

// The first kind that fits decides.
void Move(TDirection Direction, QObject& Control, TSvkSettings& Settings, const QString& Name)
{
    // Numbers, texts and check states are read with the present value as the default, so a missing
    // setting changes nothing. An object that fits no branch, such as a label with text, is passed
    // over.
    const bool Store = Direction == ToSettings;
    if (auto* Number = qobject_cast<TSvkValueEdit*>(&Control))
        Store ? Settings.SetDouble(Name, Number->Value())
              : Number->SetValue(Settings.GetDouble(Name, Number->Value()));
    else if (auto* List = qobject_cast<QComboBox*>(&Control))
        Store ? Settings.SetString(Name, List->currentText())
              : SelectItem(*List, Settings.GetString(Name, "(no such entry)"));
    else if (auto* Edit = qobject_cast<QLineEdit*>(&Control))
        Store ? Settings.SetString(Name, Edit->text())
              : Edit->setText(Settings.GetString(Name, Edit->text()));
    else if (auto* Action = qobject_cast<QAction*>(&Control); Action && Action->isCheckable())
        Store ? Settings.SetBoolean(Name, Action->isChecked())
              : SetChecked(*Action, Settings.GetBoolean(Name, Action->isChecked()));
    else if (auto* Picture = qobject_cast<QLabel*>(&Control); Picture && Picture->text().isEmpty())
        Store ? Settings.SetGraphic(Name, Picture->pixmap().toImage())
              : Picture->setPixmap(QPixmap::fromImage(Settings.GetGraphic(Name)));
    else if (auto* Box = qobject_cast<QAbstractButton*>(&Control); Box && Box->isCheckable())
        Store ? Settings.SetBoolean(Name, Box->isChecked())
              : Box->setChecked(Settings.GetBoolean(Name, Box->isChecked()));
}

} // namespace

QString TFormDefaultsManager::GetDefaultSettingNameForControl(const QObject& Control)
{
    // Qt names the parts of its own controls.
    return Control.objectName().startsWith("qt_") ? QString() : Control.objectName();
}

TFormDefaultsManager::TFormDefaultsManager(QWidget& Form, TSvkSettingsWithDefault& Settings,
                                           TSettingNameGetter SettingNameGetter)
    : FForm(Form), FSettings(Settings), FSettingNameGetter(std::move(SettingNameGetter))
{
}

// FOwnedSettings must stay declared before FSettings: members are initialized in that order, and
// the reference is bound to the object just made.
TFormDefaultsManager::TFormDefaultsManager(QWidget& Form, const TSettingsFile& File,
                                           TSettingNameGetter SettingNameGetter)
    : FForm(Form), FOwnedSettings(std::make_unique<TSvkSettingsWithDefault>()), FSettings(*FOwnedSettings),
      FSettingNameGetter(std::move(SettingNameGetter))
{
    FSettings.LoadFromDefault(File.ApplicationID, File.SettingsID, File.PerUser);
}

void TFormDefaultsManager::InitializeControlsFromSettings()
{
    for (QObject* Control : FForm.findChildren<QObject*>())
        if (const QString Name = FSettingNameGetter(*Control); !Name.isEmpty())
            Move(ToControl, *Control, FSettings, Name);
}

void TFormDefaultsManager::SaveControlsToSettings()
{
    // isVisibleTo asks whether the control would show if the form did, so this also works once the
    // dialog has closed, when isVisible would be false. Objects that are no widgets, such as
    // actions, always count as offered.
    const auto IsOffered = [this](const QObject& Control) {
        const auto* Widget = qobject_cast<const QWidget*>(&Control);
        return !Widget || (Widget->isEnabled() && Widget->isVisibleTo(&FForm));
    };
    for (QObject* Control : FForm.findChildren<QObject*>())
        if (const QString Name = FSettingNameGetter(*Control); !Name.isEmpty() && IsOffered(*Control))
            Move(ToSettings, *Control, FSettings, Name);
    // The old value returns when the function is left, even by an exception; the settings may
    // belong to the caller.
    const QScopedValueRollback Reports(FSettings.ReportPersistenceErrors, true);
    FSettings.SaveToCachedFileName();
}
