#pragma once

#include "catalogue/ColorManager.h"
#include "render/RenderSettings.h"
#include "tools/ManipulatorSettings.h"
#include "visualization/settings/GlobalSettings.h"

#include <QDialog>

#include <functional>
#include <map>

class QCheckBox;
class QComboBox;
class QPushButton;
class QRadioButton;
class QSlider;
class QTabWidget;

// Edits the program-wide display settings: those it is given, GlobalSettings and ManipulatorSettings. It
// stores nothing on disk.
class TFrmSettingsDialog : public QDialog
{
    Q_OBJECT
public:
    // Both must outlive the dialog.
    TFrmSettingsDialog(QWidget* Owner, TOpenGLRenderSettings& RenderSettings, TColorManager& ColorManager);

    // Called by OK and Apply once the settings are changed, and by Cancel with the former ones.
    void SetOnApply(std::function<void()> OnApply);
    void ShowApply(bool Visible);

    void done(int Result) override;

private:
    QWidget* CreateVisualizationPage();
    QWidget* CreateManipulationPage();
    void AddOptionPages(QTabWidget& Pages);
    void LoadControls();
    void OnApplyClick();

    TOpenGLRenderSettings& FOpenGLRenderSettings;
    TColorManager& FColorManager;
    // What Cancel brings back after Apply.
    const TColorManager FBackupColorManager;
    const TOpenGLRenderSettings FBackupRenderSettings;
    const TManipulatorSettings FBackupManipulatorSettings = ManipulatorSettings();
    const TGlobalSettings FBackupOptions = GlobalSettings();
    std::function<void()> FOnApply;
    bool FHasApplied = false;

    QSlider *FSymbolSize, *FDiffuseShading;
    QComboBox *FAntiAliasing, *FMethod;
    QRadioButton *FPan, *FRotate, *FMiddleSame, *FMiddleSwitches;
    std::map<TGlobalSettings::TOption, QCheckBox*> FOptions;
    QPushButton* FApply;
};
