/*
 * Fixes the course of an export to one file: header, records, footer, commit. Derived classes
 * write through File(), which refers to a local object of Render and is set before the first of
 * their functions runs.
 */
#pragma once

#include "exporters/ExportFile.h"
#include "exporters/scene/SceneExporter.h"

// Base of the scene exporters that write one text file.
class TSceneFileExporter : public TSceneExporter
{
public:
    TSceneFileExporter(const TRenderedView& View, QString AFilename)
        : TSceneExporter(View), Filename(std::move(AFilename))
    {
    }

    QString Filename;

    void Render() final
    {
        TExportFile NewFile(Filename);
        FFile = &NewFile;
        WriteHeader();
        DrawPlotRecs();
        WriteFooter();
        // Reached only if nothing before it threw.
        NewFile.Commit();
    }

protected:
    virtual void WriteHeader() = 0;
    virtual void WriteFooter() = 0;
    // Valid during Render.
    TExportFile& File() const { return *FFile; }

private:
    TExportFile* FFile = nullptr;
};
