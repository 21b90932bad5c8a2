#pragma once

#include "app/opening/ProjectRequest.h"

class TKnvOutMainForm;
struct TOpenProject;

// What becomes of an open project that was generated or calculated again since.
enum class TModifiedProjectChoice {
    Reload,   // it was opened again, with its views
    Continue, // it stays, marked as outdated
    Close     // it was closed
};
// Asks the user and does it. Request is what to open in place of the project; by default the step that it
// shows.
TModifiedProjectChoice HandleModifiedProject(TKnvOutMainForm& MainForm, TOpenProject& Project,
                                             const std::optional<TProjectRequest>& Request = {});
// The same for every open project that needs it.
void HandleModifiedProjects(TKnvOutMainForm& MainForm);
