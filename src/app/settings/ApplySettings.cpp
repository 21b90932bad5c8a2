#include "app/settings/ApplySettings.h"

#include "app/MainWindow.h"
#include "app/settings/SettingsDialog.h"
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
    const TGlobalSettings Former = GlobalSettings();
    if (Active)
        GlobalSettings().Show(OfProject, Active->Manager.DataModel().ShowStressForNonPorous);

    std::vector<std::pair<TOutputProjectManager*, bool>> OfProjects;
    for (const auto& Project : MainForm.Projects())
        OfProjects.emplace_back(&Project->Manager, Project->Manager.DataModel().ShowStressForNonPorous);

    TFrmSettingsDialog Dialog(&MainForm, Render, Colors);
    Dialog.SetOnApply([&] { ApplySettings(MainForm.Projects(), Colors, Render); });
    Dialog.ShowApply(Active != nullptr);
    if (Dialog.exec() != QDialog::Accepted) {
        GlobalSettings() = Former;
        for (const auto& [Project, Showed] : OfProjects)
            Project->SetShowStressForNonPorous(Showed);
        return;
    }
    if (!GlobalSettings().HasChanged(OfProject))
        GlobalSettings().Show(OfProject, Former.IsOn(OfProject));
    Colors.WriteToRegistry();
    Render.WriteToRegistry();
    ManipulatorSettings().WriteToRegistry();
    GlobalSettings().WriteToRegistry();
}
