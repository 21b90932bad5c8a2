#pragma once

#include "storage/quantities/SharedEnums.h"

#include <QString>

#include <optional>

// The page elements that a view draws when it is printed, copied or exported.
struct TPrintRecord
{
    bool PrintFrame = true;
    bool PrintProjectDirectory = false;
    bool PrintTitle = true;
    bool PrintLegend = true;
    bool PrintRulers = false;
    bool PrintCompanyLogo = false; // the user's logo instead of the program's
    int FontScaling = 150;         // the "text scale" of images, used as their pixels per inch
    QString ProjectDescription{};
};

// One switch for each thing that may surround a plot or chart.
struct TPlotElements
{
    bool Title = false, Legend = false, Rulers = false;
    bool Any() const { return Title || Legend || Rulers; }
};

// The user's choices in the print dialog.
class TPrintSettings
{
public:
    virtual ~TPrintSettings() = default;

    // Options that a project holds once for all kinds of output.
    virtual QString Description() const { return FValues.Description; }
    virtual bool DrawCompanyLogo() const { return FValues.DrawCompanyLogo; }
    virtual bool PrintAllWindows() const { return FValues.PrintAllWindows; }
    virtual void SetDescription(const QString& Value) { FValues.Description = Value; }
    virtual void SetDrawCompanyLogo(bool Value) { FValues.DrawCompanyLogo = Value; }
    virtual void SetPrintAllWindows(bool Value) { FValues.PrintAllWindows = Value; }

    // These have a value once the user has changed them; else they follow what is printed.
    std::optional<bool> DrawFrame() const { return FValues.DrawFrame; }
    std::optional<bool> DrawLegend() const { return FValues.DrawLegend; }
    std::optional<bool> DrawRulers() const { return FValues.DrawRulers; }
    std::optional<bool> DrawTitle() const { return FValues.DrawTitle; }
    std::optional<bool> WriteProjectDirectory() const { return FValues.WriteProjectDirectory; }
    void SetDrawFrame(std::optional<bool> Value) { FValues.DrawFrame = Value; }
    void SetDrawLegend(std::optional<bool> Value) { FValues.DrawLegend = Value; }
    void SetDrawRulers(std::optional<bool> Value) { FValues.DrawRulers = Value; }
    void SetDrawTitle(std::optional<bool> Value) { FValues.DrawTitle = Value; }
    void SetWriteProjectDirectory(std::optional<bool> Value) { FValues.WriteProjectDirectory = Value; }

    void Assign(const TPrintSettings& Source);
    void Reset() { Assign(TPrintSettings()); }
    // Only the values stored in this object count, not those that a derived class takes from elsewhere.
    bool IsDefault() const { return FValues == TValues(); }

private:
    struct TValues
    {
        QString Description;
        bool DrawCompanyLogo = false;
        bool PrintAllWindows = false;
        std::optional<bool> DrawFrame, DrawLegend, DrawRulers, DrawTitle, WriteProjectDirectory;
        bool operator==(const TValues&) const = default;
    };
    TValues FValues;
};
