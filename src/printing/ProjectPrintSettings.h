#pragma once

#include "printing/PrintSettings.h"

#include <array>
#include <functional>
#include <memory>

enum TPrintSettingsGroup : std::uint8_t {
    psgMaster,
    psgTable,
    psgPlot,
    psgCurves,
    psgChart,
    psgCalculationInformation
};

// The print settings of one kind of output of a project. The description always is the project's; the company
// logo and "all windows" are the master's.
class TProjectPrintSettings : public TPrintSettings
{
public:
    using TDescriptionGetter = std::function<QString()>;

    // The master.
    explicit TProjectPrintSettings(TDescriptionGetter ProjectDescription);
    // Any other group. The master must outlive it.
    explicit TProjectPrintSettings(TProjectPrintSettings* MasterSettings);

    QString Description() const override;
    bool DrawCompanyLogo() const override;
    bool PrintAllWindows() const override;
    void SetDescription(const QString&) override {}
    void SetDrawCompanyLogo(bool Value) override;
    void SetPrintAllWindows(bool Value) override;

private:
    TProjectPrintSettings* FMasterSettings = nullptr;
    TDescriptionGetter FProjectDescription;
};

// All print settings of a project, by group.
class TProjectPrintSettingsList
{
public:
    explicit TProjectPrintSettingsList(TProjectPrintSettings::TDescriptionGetter ProjectDescription);

    TProjectPrintSettings& Items(TPrintSettingsGroup Group) { return *FList.at(Group); }
    void SetItems(TPrintSettingsGroup Group, const TPrintSettings& Value) { Items(Group).Assign(Value); }

private:
    std::array<std::unique_ptr<TProjectPrintSettings>, psgCalculationInformation + 1> FList;
};
