#pragma once

#include <QString>

// Whether the drive of that folder answers, also if with an error. A network drive whose server has gone can
// stop whoever asks it for minutes, so a thread of its own does the asking. Returns false after three
// seconds, and then at once until the drive has answered. Ask this before the main thread reads or writes
// files; their names it gets from ProjectFs all the same.
bool IsDriveResponding(const QString& Folder);

// The same for a folder that the user wants to open: gives a drive that sleeps twenty seconds to wake up.
bool WakeDrive(const QString& Folder);
