#pragma once

#include "storage/project/ProjectTypes.h"

#include <QStringList>

#include <vector>

class TProjectDir;
struct TProjectLoader;

// A family of project kinds, as the open dialog offers it.
class TFileReader
{
public:
    // ".Q2D", ...: its project files and packed projects.
    const QStringList& Extensions() const { return FExtensions; }
    // The name filter for a file dialog.
    QString Filter() const { return MakeFilter(FCaption, FExtensions); }
    bool Supports(const QString& ProjectFile) const;
    // Null when projects of this kind cannot be read.
    static const TProjectLoader* GetProjectLoader(const TProjectDir& ProjectDir);

    static QString MakeFilter(const QString& Caption, const QStringList& Extensions);

protected:
    TFileReader(const QString& Caption, std::initializer_list<TProjectType> Kinds);

private:
    QString FCaption;
    QStringList FExtensions;
};

struct T3DKanvoFileReader : TFileReader
{
    T3DKanvoFileReader();
};
struct T2DFileReader : TFileReader
{
    T2DFileReader();
};
struct TMerlaFileReader : TFileReader
{
    TMerlaFileReader();
};
struct TQX3FileReader : TFileReader
{
    TQX3FileReader();
};
struct TVarmonFileReader : TFileReader
{
    TVarmonFileReader();
};

// All of them, in the order of the dialog's filters.
std::vector<TFileReader> AllFileReaders();
