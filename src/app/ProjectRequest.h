#pragma once

#include "storage/project/IOCommunicationData.h"
#include "storage/project/ProjectDir.h"

#include <optional>

// What is to be opened. Every road into the program (command line, dialog, recent and dropped files, the
// input program) ends in one of these.
struct TProjectRequest
{
    QString FileName{}; // the project file
    int Step = -1;      // or phase, as the call type takes it
    TCallType CallType = catUndefined;
    bool ByInputProgram = false; // its user wants to get back there
    QString InputLink{};         // where the input program waits for an answer

    bool operator==(const TProjectRequest&) const = default;

    // Any file of a project; nothing when there is none.
    static std::optional<TProjectRequest> FromFile(const QString& FileName);
    // "/home/anna/Dam.Q2D (step 7)". The word may be of another language.
    static std::optional<TProjectRequest> FromRecentEntry(const QString& Entry);
    // The parameters of the program: a file, or file, step, call type and input link.
    static std::optional<TProjectRequest> FromArguments(const QStringList& Arguments);
    // The call type is catUndefined when the input program asks for what this program doesn't show.
    static std::optional<TProjectRequest> FromInputProgram(const TIOCommunicationData& Data);
};

// The name filters of all projects, for a file dialog.
QStringList ProjectNameFilters();
