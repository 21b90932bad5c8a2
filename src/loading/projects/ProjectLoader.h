#pragma once

#include "loading/projects/ProjectManager.h"

#include <QImage>

// Reads the description of one kind of project, without results. Older kinds keep it in their own files; each
// kind is a row of the table in ProjectLoader.cpp.
struct TProjectLoader
{
    // Returns false if nothing can be read, with a message for the user if the kind has one.
    bool (*Load)(const TProjectDir& ProjectDir, TProjectData& Data, QString& ErrorMessage);
    // Appends the phases; false when there is no source for them. Their pictures take most of the time.
    bool (*LoadPhases)(const TProjectDir& ProjectDir, TPhaseDataList& Phases, bool IsWithPictures);

    // Null for a kind that this program doesn't open.
    static const TProjectLoader* Find(TProjectType ProjectType);
};

// Loads the one phase that a running calculation works on, with the steps listed in its log.
bool LoadPhasesFromLog(const TProjectDir& ProjectDir, TPhaseDataList& Phases, bool IsWithPictures);
// Whether any phase is dynamic; such a 2D project offers the menus of ptSorvik2DVibra.
bool HasDynamics(const TPhaseDataList& Phases);
// The project preview saved by the input program; a null image if there is no readable one.
QImage LoadProjectPreview(const TProjectDir& ProjectDir);
