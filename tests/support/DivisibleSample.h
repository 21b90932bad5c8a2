#pragma once

#include "samples/SampleProject.h"
#include "storage/blocks/BinaryFile.h"

#include <QDirIterator>
#include <QRegularExpression>

// Writes a 3D sample without what the sub-mesh exporter refuses, and returns its project file. The step files
// are left as they are and no longer load: open it as a mesh or a preview.
inline QString WriteDivisibleSample(const QString& Folder, TSampleKind Kind)
{
    const QString Project = WriteSampleProject(Folder, {.Kind = Kind});
    const QRegularExpression IsInput(R"(\.(ZMS|H00|[LW]\d\d)$)");
    const QRegularExpression IsRefused(
        "^(FSBEAM|FSEPIL|FSSUP1|NODANCH|FSANCH|FSLOA1C|FSLOAD1|WELLS|DRAIN|CONNEC|GWFBC|"
        "PRSTR|SPRIDIR|FIXANCH)");
    for (QDirIterator Files(Folder, QDir::Files, QDirIterator::Subdirectories); Files.hasNext();) {
        if (!Files.next().contains(IsInput))
            continue;
        TBinaryFile File(Files.filePath());
        for (qint64 Block = File.Count() - 1; Block >= 0; --Block)
            if (File.Get(Block).Name().contains(IsRefused))
                File.Delete(Block);
        File.Save();
    }
    return Project;
}
