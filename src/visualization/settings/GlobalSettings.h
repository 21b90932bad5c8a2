#pragma once

#include <QString>

#include <span>
#include <vector>

// The program-wide display options, kept in the user's settings. To add one, add an enumerator here and its
// row in GlobalSettings.cpp: the settings dialog makes the check box.
class TGlobalSettings
{
public:
    enum TOption {
        DisplayClusterBorder,
        StressForNonporus,
        DisplayNodes,
        DisplayStressPoints,
        DisplayDisabledStructures
    };
    struct TRow
    {
        TOption Option;
        const char* Name; // of the stored value
        bool Default;
        const char* PageText =
            nullptr; // of the settings dialog; null if the dialog does not offer the option
        const char* CaptionText = nullptr;

        QString Page() const;
        QString Caption() const;
    };
    // By TOption.
    static std::span<const TRow> Rows();

    // The defaults, overwritten by the stored values.
    TGlobalSettings();

    bool IsOn(TOption Option) const { return FStates[Option].Value; }
    void Set(TOption Option, bool Value);
    // For a value that a project has of its own: the user has not changed the option.
    void Show(TOption Option, bool Value) { FStates[Option].Value = Value; }
    // Since the last read or write. By this the settings dialog tells the open views what to refresh.
    bool HasChanged(TOption Option) const { return FStates[Option].Changed; }

    // False, with nothing changed, if no option was ever stored.
    bool ReadFromRegistry();
    void WriteToRegistry();

private:
    struct TState
    {
        bool Value;
        bool Changed = false;
    };
    std::vector<TState> FStates; // by TOption
};

// The program's instance, created on first use. Main thread only.
TGlobalSettings& GlobalSettings();
