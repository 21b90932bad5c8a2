#pragma once

#include <QFile>

#include <chrono>
#include <functional>

// Another program may have a file open at any moment: the input program, the kernel, a virus scanner. Windows
// then refuses to rename, replace or delete it, or even to read it, so there these functions repeat that.
// Reading may be refused on Linux, too, when the file lies on a server that both use.

// Opens a file for reading. Others can replace or delete it meanwhile.
[[nodiscard]] bool OpenToRead(QFile& File, std::chrono::milliseconds Patience = std::chrono::seconds(2));

enum class TExisting { Stays, IsReplaced };
// Whether to go on when others have held a file or folder for two seconds; asked again and again.
using TKeepWaiting = std::function<bool()>;
// Gives a file or folder another name on the same drive. Only a file can be replaced. A folder is held by
// whoever has a file in it open: after it was written, that may be a virus scanner for a minute.
[[nodiscard]] bool RenameFile(const QString& From, const QString& To, TExisting Existing,
                              const TKeepWaiting& KeepWaiting = {});
bool RemoveFile(const QString& FileName);
// Whether another program keeps a file open, so that it can't be replaced everywhere. The last error of the
// system then says so.
bool IsHeld(const QString& FileName, std::chrono::milliseconds Patience = std::chrono::seconds(2));
