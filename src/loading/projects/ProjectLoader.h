#pragma once

#include "loading/projects/ProjectManager.h"

#include <QImage>

// Reads the description of one kind of project, without results. Older kinds keep it in a compound file,
// which the classes in older/ read.
struct TProjectLoader
{
    // Returns false if nothing can be read, with a message for the user if the kind has one.
    bool (*Load)(const TProjectDir& ProjectDir, TProjectData& Data, QString& ErrorMessage);
    // Reads the phases into an empty list; false when there is no source for them. Their pictures take most
    // of the time.
    bool (*LoadPhases)(const TProjectDir& ProjectDir, TPhaseDataList& Phases, bool IsWithPictures);

    // Null for a kind that this program doesn't open.
    static const TProjectLoader* Find(TProjectType ProjectType);
};

// Projects of the groundwater-flow program have the extension of other 2D kinds; only their project file
// tells them apart. Call it before loading, because it changes the names of their phase and step files.
void RecognizeFlowProject(TProjectDir& ProjectDir);
// Sets HasResults and HasPreviewData.
void UpdatePhaseFileFlags(const TProjectDir& ProjectDir, TPhaseData& Phase);
// Loads the one phase that a running calculation works on, with the steps listed in its log.
bool LoadPhasesFromLog(const TProjectDir& ProjectDir, TPhaseDataList& Phases, bool IsWithPictures);
// Whether any phase is dynamic; such a 2D project offers the menus of ptSorvik2DVibra.
bool HasDynamics(const TPhaseDataList& Phases);
// The project preview saved by the input program; a null image if there is no readable one.
QImage LoadProjectPreview(const TProjectDir& ProjectDir);
