#pragma once

#include "core/program/VersionInfo.h"

// The program's name and version for the splash screen, the disclaimer and the About box.
struct TProgramInfo
{
    QString Package{}; // "Sorvik"
    QString Program{}; // "Output"
    TVersionInfo Version{};
    int FirstYear = 0, LastYear = 0;

    QString Caption() const;      // "SORVIK Output 1.05"
    QString ShortVersion() const; // "1.05"; the minor number only when there is one
    QString Years() const;        // "2026-2028"
};
TProgramInfo GetProgramInfo();
