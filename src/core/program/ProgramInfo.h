#pragma once

#include "core/program/VersionInfo.h"

// The commit that a program was built from.
struct TSourceRevision
{
    int Number = 0;   // of commits up to this one; 0 if unknown
    QString Commit{}; // "1a2b3c4d5e", with "-changed" if files differed from it; empty if unknown
};
// The program sets it when it starts. Libraries and tests don't know it: they would be linked again after
// every commit.
TSourceRevision& SourceRevision();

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

// Tells one build from another: "Sorvik Output 1.0.0.0, revision 1234 (1a2b3c4d5e)".
QString ProgramBuild();
