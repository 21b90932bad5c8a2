/*
 * Holds the constants of each kind of project in one table and looks up two texts with them. The
 * rows stand in the order of TProjectType, because InfoOf uses the enum value as the index. A new
 * kind needs its row at the same position; a row missing at the end would compile and hold null
 * pointers. The table is initialised at compile time, so other static initialisers can use it.
 */
#include "storage/project/ProjectTypes.h"

#include "core/text/Translate.h"
#include "platform/SettingsStore.h"

// clang-format off
constinit const std::array<TProjectTypeInfo, ProjectTypeCount> ProjectTypes = {{
    {"",      {"Undefined", "Undefined"}, {"Undefined", "Undefined"}, "Undefined", "Undefined", {"Undefined", "Undefined"}, false},
    {"hf",    {".QHF", ".QHFI"},   {".DHF", ".DHF"},         ".QHDZIP", "XXFHQXX", {"Sorvik 3D Varmon", "Sorvik 3D Varmon Introductory"}, false},
    {"3dk",   {".QK3", ".QK3I"},   {".DK3", ".DK3"},         ".QK3ZIP", "XXVNKXX", {"Sorvik 3D Kanvo", "Sorvik 3D Kanvo Introductory"}, false},
    {"2d",    {".SVK", ".SVKI"},   {".DTA", ".DTA"},         ".SVKZIP", "XXRAVXX", {"SORVIK 2D", "SORVIK 2D Introductory"}, true},
    {"2d",    {".SVK", ".SVKI"},   {".DTA", ".DTA"},         ".SVKZIP", "XXRAVXX", {"SORVIK 2D", "SORVIK 2D Introductory"}, true},
    {"gwf",   {".SVK", ".SVKI"},   {".DTA", ".DTA"},         ".SVKZIP", "XXRAVXX", {"SorvFlow", "SorvFlow Introductory"}, true},
    {"",      {".QL3", ".QL3I"},   {".DR3", ".DR3"},         "", "", {"", ""}, false},
    {"3d",    {".Q3D", ".Q3DI"},   {".Q3DAT", ".Q3DATI"},    "", "", {"SORVIK 3D", "SORVIK 3D Introductory"}, false},
    {"merla", {".GIQ", ""},        {".GID", ".GID"},         "", "", {"Sorvik-Merla", "Sorvik-Merla Introductory"}, false},
    {"merla", {".GIQ", ""},        {".GID", ".GID"},         "", "", {"", ""}, false},
    {"merla", {".GIQ", ""},        {".GID", ".GID"},         "", "", {"", ""}, false},
    {"3d",    {".QX3", ".QX3I"},   {".QX3DAT", ".QX3DAT"},   "", "", {"Temporary", "Temporary"}, false},
    {"2d",    {".Q2D", ".Q2DI"},   {".Q2DAT", ".Q2DATI"},    "", "", {"", ""}, true},
    {"2d",    {".Q2DX", ".Q2DXI"}, {".Q2DXDAT", ".Q2DXDATI"}, "", "", {"SORVIK 2DX", "SORVIK 2DX Introductory"}, true},
}};
// clang-format on

QString CaptionOf(TProjectType ProjectType, TProjectMode Mode)
{
    // Only pmIntroductory has a caption of its own; pmBeta and pmDevelopment get the full one.
    // Some kinds have an empty caption.
    return TranslateText(InfoOf(ProjectType).Caption[Mode]);
}

QString InputProgramOf(TProjectType ProjectType)
{
    // The key is the full extension in every mode, so kinds that share one, such as the three with
    // ".GIQ", share the program too.
    return TSettingsStore::User().ReadString("Output\\Input programs",
                                             InfoOf(ProjectType).ProjectExtension[pmFull]);
}
