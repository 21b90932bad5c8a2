/*
 * Lets the print settings of a project's groups share some options. A group forwards the logo and
 * "all windows" to its master, for reading and writing, while the master uses its own stored
 * values. The description comes from the project's getter by way of the master, and the remaining
 * options stay with each group.
 */
#include "printing/ProjectPrintSettings.h"

TProjectPrintSettings::TProjectPrintSettings(TDescriptionGetter ProjectDescription)
    : FProjectDescription(std::move(ProjectDescription))
{
    Q_ASSERT(FProjectDescription);
}

TProjectPrintSettings::TProjectPrintSettings(TProjectPrintSettings* MasterSettings)
    : FMasterSettings(MasterSettings)
{
    Q_ASSERT(MasterSettings);
}

QString TProjectPrintSettings::Description() const
{
    return FMasterSettings ? FMasterSettings->Description() : FProjectDescription();
}

bool TProjectPrintSettings::DrawCompanyLogo() const
{
    return FMasterSettings ? FMasterSettings->DrawCompanyLogo() : TPrintSettings::DrawCompanyLogo();
}

bool TProjectPrintSettings::PrintAllWindows() const
{
    return FMasterSettings ? FMasterSettings->PrintAllWindows() : TPrintSettings::PrintAllWindows();
}

void TProjectPrintSettings::SetDrawCompanyLogo(bool Value)
{
    FMasterSettings ? FMasterSettings->SetDrawCompanyLogo(Value) : TPrintSettings::SetDrawCompanyLogo(Value);
}

// Assigning to or resetting one group therefore changes this option for all groups.
void TProjectPrintSettings::SetPrintAllWindows(bool Value)
{
    FMasterSettings ? FMasterSettings->SetPrintAllWindows(Value) : TPrintSettings::SetPrintAllWindows(Value);
}

TProjectPrintSettingsList::TProjectPrintSettingsList(
    TProjectPrintSettings::TDescriptionGetter ProjectDescription)
{
    // The master comes first because the other groups keep a pointer to it; the loop then skips
    // its filled slot.
    FList[psgMaster] = std::make_unique<TProjectPrintSettings>(std::move(ProjectDescription));
    for (auto& Group : FList)
        if (!Group)
            Group = std::make_unique<TProjectPrintSettings>(FList[psgMaster].get());
}
