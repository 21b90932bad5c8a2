#pragma once

#include "app/opening/ProjectRequest.h"

class TKnvOutMainForm;
struct TIOCommunicationData;
struct TOpenProject;
struct TStep;

// When an open project was generated or calculated again since, the user chooses: "Reload" opens it again
// with its views, "Continue" leaves it as it is, marked as outdated, and "Close" closes it.

// Wanted is the step or phase to show after "Reload", as the open project numbers it.
void AskAboutModifiedProject(TKnvOutMainForm& MainForm, TOpenProject& Project, const TStep& Wanted);
// About each open project whose user has not decided yet.
void AskAboutModifiedProjects(TKnvOutMainForm& MainForm);
// About each earlier version of a project that is to be opened now. Returns what has become of "Reload",
// which opens it with this request, from the viewpoint of the input program; nullopt if the user has chosen
// nothing of the kind, so that the project is still to be opened.
std::optional<TOpening> OpenInPlaceOfEarlierVersion(TKnvOutMainForm& MainForm, const TProjectRequest& Request,
                                                    const TIOCommunicationData* InputRecord = nullptr);
