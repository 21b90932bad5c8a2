#pragma once

#include "platform/SvkException.h"

#include <array>
#include <cstdint>

// The kinds of project. Where several share an extension, the first is assumed until a loader has read the
// project.
enum TProjectType : std::uint8_t {
    ptUndefined,
    ptSorvik3DVarmon,
    ptSorvik3DKanvo,
    ptSorvik2DVanilla,
    ptSorvik2DVibra,
    ptSorvik2DFlow,
    ptSorvik3DR,
    ptSorvik3DComplete,
    ptSorvik3DMerla,
    ptSorvik3DQSMPM,
    ptSorvik3DDYNMPM,
    ptSorvik3DCompleteOld,
    ptSorvik2DClassic,
    ptSorvik2DX
};
inline constexpr int ProjectTypeCount = ptSorvik2DX + 1;

enum TProjectMode : std::uint8_t { pmFull, pmIntroductory, pmBeta, pmDevelopment };
inline constexpr TProjectMode ModesWithExtension[] = {pmFull, pmIntroductory};

// The constants of a kind of project.
struct TProjectTypeInfo
{
    struct TPerMode
    {
        const char* Full;
        const char* Introductory;
        const char* operator[](TProjectMode Mode) const
        {
            return Mode == pmIntroductory ? Introductory : Full;
        }
    };
    const char* Code;
    TPerMode ProjectExtension; // ".Q2D", with the dot
    TPerMode FolderExtension;  // ".Q2DAT"
    const char* PackedExtension;
    const char* Placeholder; // the name of a project that has none yet
    TPerMode Caption;
    bool Is2D;
};
extern const std::array<TProjectTypeInfo, ProjectTypeCount> ProjectTypes;
inline const TProjectTypeInfo& InfoOf(TProjectType ProjectType)
{
    return ProjectTypes.at(ProjectType);
}
constexpr bool IsDataFolderNamedAfterProject(TProjectType ProjectType)
{
    return ProjectType != ptUndefined && ProjectType != ptSorvik3DMerla && ProjectType != ptSorvik3DQSMPM &&
           ProjectType != ptSorvik3DDYNMPM;
}
QString CaptionOf(TProjectType ProjectType, TProjectMode Mode = pmFull);
// The input program for this kind of project, as configured by the installation; empty if there is none. It
// is also the name of that program's message channel.
QString InputProgramOf(TProjectType ProjectType);

// A project whose files can't be changed as asked.
class EProjectDir : public ESvkException
{
    using ESvkException::ESvkException;
};
