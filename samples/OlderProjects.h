#pragma once

#include "samples/SampleProject.h"
#include "storage/project/ProjectTypes.h"

// A sample project saved as one of the older kinds, whose project file is a compound file.
struct TOlderSampleInfo
{
    TProjectType ProjectType;
    const char* Keyword; // on the command line
    const char* Name;    // of the project's files
    TSampleKind Drawing;
    bool IsWide; // its records have UTF-16 texts
};
inline constexpr TOlderSampleInfo OlderSamples[] = {
    {ptSorvik3DVarmon, "old-heat", "OldHeatPipes", skHeatPipes, true},
    {ptSorvik3DKanvo, "old-layered", "OldWedges", skWedges, false},
    {ptSorvik2DVanilla, "old-2d", "OldCanal", skSlope, false},
    {ptSorvik2DVibra, "old-dynamics", "OldTunnel", skTunnel, true},
    {ptSorvik2DFlow, "old-flow", "OldDewatering", skDewatering, false},
    {ptSorvik2DClassic, "old-classic", "OldFooting", skFooting, true},
};

// Writes the project into the folder and returns the project file; Options.Kind is ignored. The 3D kinds also
// get a project information file, with which they pass the compatibility check. The 2D kinds never pass it:
// they open with the toggle OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS. A layered project was drawn on
// the Workplanes.
QString WriteOlderSampleProject(const QString& Folder, const TOlderSampleInfo& Sample,
                                TSampleOptions Options = {},
                                const std::vector<double>& Workplanes = {0, -4, -8, -12, -20});
