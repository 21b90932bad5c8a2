#pragma once

#include "storage/project/IOCommunicationData.h"
#include "storage/project/ProjectDir.h"

#include <optional>

struct TOpenProject;

// What is to be opened. Every way into the program (command line, dialog, recent and dropped files, the input
// program) ends in one of these.
struct TProjectRequest
{
    QString FileName{}; // the project file
    int Step = -1;      // or phase, as the call type takes it
    TCallType CallType = catUndefined;
    TOpenMode OpenMode = smStandalone;
    QString InputLink{};              // where the input program waits for an answer
    std::optional<int> MissingStep{}; // that the user wants; Step takes its place

    bool operator==(const TProjectRequest&) const = default;

    // From any file of a project; nullopt if there is no such project.
    static std::optional<TProjectRequest> FromFile(const QString& FileName);
    // The parameters of the program: a file, or file, step, call type and input link.
    static std::optional<TProjectRequest> FromArguments(const QStringList& Arguments);
    // The call type is catUndefined when the input program asks for what this program doesn't show.
    static std::optional<TProjectRequest> FromInputProgram(const TIOCommunicationData& Data);
};

// What has become of it.
struct TOpening
{
    TOpenProject* Project = nullptr;
    bool IsCancelled = false; // by the user; without a project, what failed has been reported otherwise

    operator TOpenProject*() const { return Project; }
    TOpenProject* operator->() const { return Project; }
};
