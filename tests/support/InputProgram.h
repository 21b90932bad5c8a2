/*
 * Turns a sample project into a working copy in the folder "work" and then saves it or deletes
 * files from it through TProjectFiler. The constructor must have moved the files before anything
 * else is called, and after End there is no working copy left to save.
 */
#pragma once

#include "samples/SampleProject.h"
#include "storage/project/ProjectDir.h"
#include "support/ProjectFolder.h"

#include <QDir>
#include <QFile>

#include <gtest/gtest.h>

// Plays the input program, which edits a project in a working copy. It begins with one that is calculated,
// but was never saved.
class TInputProgram
{
public:
    TInputProgram(const TProjectFolder& Folder, TSampleKind Kind) : FFolder(Folder)
    {
        const QString Drawn = WriteSampleProject(Folder("drawn"), {.Kind = Kind});
        FExtension = Drawn.mid(Drawn.lastIndexOf('.'));
        const QString Stem = InfoOf(Kind).Name;
        QDir().mkpath(Folder("work"));
        QDir Data(QFileInfo(TProjectDir(Drawn).OPI()).path());
        // Only the part after the stem is kept: with a stem "Dam", "Dam.L01" would become
        // "work/data.L01".
        for (const QString& Name : Data.entryList(QDir::Files))
            EXPECT_TRUE(QFile::rename(Data.filePath(Name), Folder("work/data" + Name.mid(Stem.size()))));
        QFile::rename(Drawn, ProjectFile());
        // The star stands where a saved project has its path.
        Folder.Write("work/__reference_project__", "[Version:1.0]\r\n*\r\n");
    }

    // What it asks this program to open.
    QString ProjectFile() const { return FFolder("work/data" + FExtension); }
    QString Saved(const QString& Name) const { return FFolder(Name + FExtension); }

    void SaveAs(const QString& Name) const
    {
        QStringList Errors;
        EXPECT_TRUE(Filer().SaveProject(Saved(Name), Errors)) << Errors.join(' ').toStdString();
    }
    void Save() const
    {
        QStringList Errors;
        EXPECT_TRUE(Filer().SaveProject(Errors)) << Errors.join(' ').toStdString();
    }
    // The extension is first resolved to the file that is read, which may lie in the saved project
    // rather than in "work".
    void Delete(const QString& Extension) const { Filer().DeleteFile(Filer().GetFileRead(Extension)); }
    // Without saving.
    void End() const { EXPECT_TRUE(QDir(FFolder("work")).removeRecursively()); }

private:
    // A new one for each call, so that every step starts from what is on disk.
    TProjectFiler Filer() const
    {
        return {ProjectFile(), TProjectDir::DetermineProjectTypeFromFileExtension(FExtension), pmFull};
    }

    // Only referred to, so the folder must outlive this object.
    const TProjectFolder& FFolder;
    QString FExtension;
};
