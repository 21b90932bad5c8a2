#pragma once

#include "storage/project/ProjectDir.h"

class TProjectManager;

// The names of a list with the user's own work, for TXmlListFile::PrepareSave: where it is, and where it will
// be written. While the project's drive does not answer, they are empty for a copy in CopyFolder; without
// one, this throws the reason for the user.
struct TUserFileNames
{
    using TFile = QString (TProjectDir::*)(TProjectDir::TFileUse) const;
    TUserFileNames(const TProjectManager& Project, TFile File, const QString& CopyFolder);

    QString Source, Target;
};
