#pragma once

#include "storage/project/UserFilePlace.h"

class TProjectDir;
class TProjectManager;

// Where a list of the user's work is saved, for TXmlListFile::PrepareSave. While the project's drive does not
// answer, that is CopyFolder; without one, this throws the reason for the user.
TUserFilePlace PlaceToSave(const TProjectManager& Project, const QString& Extension,
                           const QString& CopyFolder);
// Whatever is read to know the user's work, for TLoadSteps::Fetch.
QStringList FilesOfTheUser(const TProjectDir& Files);
