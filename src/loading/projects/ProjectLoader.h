#pragma once

#include "loading/projects/ProjectManager.h"

#include <QImage>

// How a kind of project tells about itself, without its results. Kinds of older programs keep it in files of
// their own: each is a row of the table in ProjectLoader.cpp.
struct TProjectLoader
{
    // False when there is nothing that can be read, with a text for the user where the kind has one.
    bool (*Load)(const TProjectDir& ProjectDir, TProjectData& Data, QString& ErrorMessage);
    // Appends the phases; false when there is no source for them. Their pictures take most of the time.
    bool (*LoadPhases)(const TProjectDir& ProjectDir, TPhaseDataList& Phases, bool IsWithPictures);

    // Null for a kind that this program doesn't open.
    static const TProjectLoader* Find(TProjectType ProjectType);
};

// The one phase that a running calculation works on, with the steps that its log counts.
bool LoadPhasesFromLog(const TProjectDir& ProjectDir, TPhaseDataList& Phases, bool IsWithPictures);
// Whether a phase shakes: such a 2D project offers the menus of ptSorvik2DVibra.
bool HasDynamics(const TPhaseDataList& Phases);
// The picture that the input program left of the project; null without one that can be shown.
QImage LoadProjectPreview(const TProjectDir& ProjectDir);
