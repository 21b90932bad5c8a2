#pragma once

#include "platform/SvkException.h"

#include <array>
#include <cstdint>

// The kinds of project. Several share one extension, of which the first stands for all until a loader has
// looked into the project.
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

// What is fixed for a kind of project.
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
    TPerMode ProjectExtension; // ".Q2D", with its point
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
// The program in which such projects are made, as the installation has set it; empty when there is none. It
// is also the name under which that program listens to messages.
QString InputProgramOf(TProjectType ProjectType);

// A project whose files can't be changed as asked.
class EProjectDir : public ESvkException
{
    using ESvkException::ESvkException;
};
