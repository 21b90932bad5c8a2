#include "app/opening/FileReaders.h"

#include "core/text/Translate.h"
#include "loading/projects/ProjectLoader.h"

TFileReader::TFileReader(const QString& Caption, std::initializer_list<TProjectType> Kinds)
    : FCaption(Caption)
{
    for (const TProjectType Kind : Kinds) {
        const TProjectTypeInfo& Info = InfoOf(Kind);
        FExtensions +=
            {Info.ProjectExtension[pmFull], Info.ProjectExtension[pmIntroductory], Info.PackedExtension};
    }
    FExtensions.removeAll({});
}

bool TFileReader::Supports(const QString& ProjectFile) const
{
    return std::ranges::any_of(FExtensions, [&](const QString& Extension) {
        return ProjectFile.endsWith(Extension, Qt::CaseInsensitive);
    });
}

const TProjectLoader* TFileReader::GetProjectLoader(const TProjectDir& ProjectDir)
{
    return TProjectLoader::Find(ProjectDir.ProjectType());
}

// The dialog matches the last brackets, case-insensitively, and shows what stands before them.
QString TFileReader::MakeFilter(const QString& Caption, const QStringList& Extensions)
{
    return QString("%1 (*%2) (*%3)").arg(Caption, Extensions.join(";*"), Extensions.join(" *"));
}

T3DKanvoFileReader::T3DKanvoFileReader()
    : TFileReader(TranslateText("Sorvik 3D Kanvo project files"), {ptSorvik3DKanvo})
{
}

T2DFileReader::T2DFileReader()
    : TFileReader(TranslateText("SORVIK 2D project files"),
                  {ptSorvik2DX, ptSorvik2DClassic, ptSorvik2DVanilla})
{
}

TMerlaFileReader::TMerlaFileReader()
    : TFileReader(TranslateText("Sorvik-Merla project files"), {ptSorvik3DMerla})
{
}

TQX3FileReader::TQX3FileReader()
    : TFileReader(TranslateText("SORVIK 3D project files"), {ptSorvik3DComplete, ptSorvik3DCompleteOld})
{
}

TVarmonFileReader::TVarmonFileReader()
    : TFileReader(TranslateText("Sorvik 3D Varmon project files"), {ptSorvik3DVarmon})
{
}

std::vector<TFileReader> AllFileReaders()
{
    return {T3DKanvoFileReader(), T2DFileReader(), TMerlaFileReader(), TQX3FileReader(), TVarmonFileReader()};
}
