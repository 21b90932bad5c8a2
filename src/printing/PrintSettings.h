#pragma once

#include "storage/quantities/SharedEnums.h"

#include <QString>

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

    bool DrawFrame() const { return FValues.DrawFrame; }
    bool DrawLegend() const { return FValues.DrawLegend; }
    bool DrawRulers() const { return FValues.DrawRulers; }
    bool DrawTitle() const { return FValues.DrawTitle; }
    bool WriteProjectDirectory() const { return FValues.WriteProjectDirectory; }
    void SetDrawFrame(bool Value) { FValues.DrawFrame = Value; }
    void SetDrawLegend(bool Value) { FValues.DrawLegend = Value; }
    void SetDrawRulers(bool Value) { FValues.DrawRulers = Value; }
    void SetDrawTitle(bool Value) { FValues.DrawTitle = Value; }
    void SetWriteProjectDirectory(bool Value) { FValues.WriteProjectDirectory = Value; }

    void Assign(const TPrintSettings& Source);
    void Reset() { Assign(TPrintSettings()); }
    // Only the values stored in this object count, not those that a derived class takes from elsewhere.
    bool IsDefault() const { return FValues == TValues(); }

private:
    struct TValues
    {
        QString Description;
        bool DrawCompanyLogo = false;
        bool DrawFrame = true;
        bool DrawLegend = true;
        bool DrawRulers = false;
        bool DrawTitle = true;
        bool PrintAllWindows = false;
        bool WriteProjectDirectory = true;
        bool operator==(const TValues&) const = default;
    };
    TValues FValues;
};
