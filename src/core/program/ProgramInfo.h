#pragma once

#include "core/program/VersionInfo.h"

// The program's name and version for the splash screen, the disclaimer and the About box.
struct TProgramInfo
{
    QString Package{}; // "Sorvik"
    QString Program{}; // "Output"
    TVersionInfo Version{};
    int FirstYear = 0, LastYear = 0;
    bool IsBeta = false; // shows the label "Beta version"
    int Revision = 0;    // of the sources; 0 is not shown

    QString Caption() const;      // "SORVIK Output 1.05"
    QString ShortVersion() const; // "1.05"; the minor number only when there is one
    QString Years() const;        // "2026-2028"
};
TProgramInfo GetProgramInfo();
