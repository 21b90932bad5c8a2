#pragma once

#include <QString>

// The folder "Sorvik" with the files that this user has made or chosen, and the one that all users share.
// They may not exist yet.
QString UserFolder();
QString SharedFolder();

// Where programs keep copies that they can fetch again, as mail programs do with attachments.
QString CacheFolder();
