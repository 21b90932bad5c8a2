#include "app/settings/ApplySettings.h"

#include "app/MainWindow.h"
#include "app/settings/SettingsDialog.h"
#include "platform/SettingsStore.h"
#include "tools/ManipulatorSettings.h"
#include "visualization/settings/GlobalSettings.h"

namespace {

// Anti-aliasing too takes effect at once, since views draw into a buffer of their own.
void ApplySettings(TProjectManagerList& Projects, TColorManager& Colors, const TOpenGLRenderSettings& Render)
{
    const TGlobalSettings& Global = GlobalSettings();
    for (const auto& Project : Projects) {
        if (Colors.IsChanged())
            Project->Manager.ColorManager().Assign(Colors);
        Project->Manager.RenderSettings() = Render;
        if (Global.HasChanged(TGlobalSettings::StressForNonporus))
            Project->Manager.SetShowStressForNonPorous(Global.IsOn(TGlobalSettings::StressForNonporus));
        for (TFrmMDIViewBase* View : Project->Views.Views())
            View->ApplySettings(Global);
    }
    Colors.SetIsChanged(false);
}

// The settings of the dialog that are kept for the user.
struct TUserSettings
{
    TColorManager Colors;
    TOpenGLRenderSettings Render;
    TManipulatorSettings Manipulator;
    TGlobalSettings Global;
};

// Stores what differs from Former. The rest may have been changed in another window of the program since,
// whose settings this one has not seen.
void StoreChanges(const TUserSettings& Former, const TUserSettings& Chosen)
{
    TSettingsStore::User().Update([&] {
        TUserSettings Stored;
        for (int Index = 0; Index < ColorCount; ++Index)
            if (Chosen.Colors.Color(Index) != Former.Colors.Color(Index))
                Stored.Colors.SetColor(Index, Chosen.Colors.Color(Index));
        Stored.Colors.WriteToRegistry();

        const TOpenGLRenderSettings &Before = Former.Render, &Render = Chosen.Render;
        if (Render.SymbolSize() != Before.SymbolSize())
            Stored.Render.SetSymbolSize(Render.SymbolSize());
        if (Render.DiffuseFactor() != Before.DiffuseFactor())
            Stored.Render.SetDiffuseFactor(Render.DiffuseFactor());
        if (Render.AAMode() != Before.AAMode())
            Stored.Render.SetAAMode(Render.AAMode());
        if (Render.HardwareMode() != Before.HardwareMode())
            Stored.Render.SetHardwareMode(Render.HardwareMode());
        Stored.Render.WriteToRegistry();

        for (const auto Option :
             {&TManipulatorSettings::PanDefault, &TManipulatorSettings::MiddleMouseInvertMan})
            if (Chosen.Manipulator.*Option != Former.Manipulator.*Option)
                Stored.Manipulator.*Option = Chosen.Manipulator.*Option;
        Stored.Manipulator.WriteToRegistry();

        for (const TGlobalSettings::TRow& Row : TGlobalSettings::Rows())
            if (Chosen.Global.HasChanged(Row.Option))
                Stored.Global.Set(Row.Option, Chosen.Global.IsOn(Row.Option));
        Stored.Global.WriteToRegistry();
    });
}

} // namespace

void EditSettings(TKnvOutMainForm& MainForm)
{
    TColorManager Colors;
    TOpenGLRenderSettings Render;
    TOpenProject* Active = MainForm.ActiveProject();
    if (Active) {
        Colors.Assign(Active->Manager.ColorManager());
        Render = Active->Manager.RenderSettings();
    }

    // A key changes this one for a single project. It stays so unless the user changes it here.
    constexpr auto OfProject = TGlobalSettings::StressForNonporus;
    const TUserSettings Former{Colors, Render, ManipulatorSettings(), GlobalSettings()};
    if (Active)
        GlobalSettings().Show(OfProject, Active->Manager.DataModel().ShowStressForNonPorous);

    std::vector<std::pair<TOutputProjectManager*, bool>> OfProjects;
    for (const auto& Project : MainForm.Projects())
        OfProjects.emplace_back(&Project->Manager, Project->Manager.DataModel().ShowStressForNonPorous);

    TFrmSettingsDialog Dialog(&MainForm, Render, Colors);
    Dialog.SetOnApply([&] { ApplySettings(MainForm.Projects(), Colors, Render); });
    Dialog.ShowApply(Active != nullptr);
    if (Dialog.exec() != QDialog::Accepted) {
        GlobalSettings() = Former.Global;
        for (const auto& [Project, Showed] : OfProjects)
            Project->SetShowStressForNonPorous(Showed);
        return;
    }
    StoreChanges(Former, {Colors, Render, ManipulatorSettings(), GlobalSettings()});
    GlobalSettings().ReadFromRegistry();
}
