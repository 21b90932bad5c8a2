#pragma once

#include <QString>

#include <atomic>
#include <functional>
#include <vector>

// The client of a synchronised folder may leave a file on its server until somebody reads it, who then waits
// for it. That takes minutes for a large file, and nothing can end it.

// Where the contents of a file are. Linux doesn't tell.
enum class TFilePlace { Here, Online, Unknown };
TFilePlace PlaceOf(const QString& FileName);

// Lets other threads read these files, so that this one can do so at once afterwards. If it takes longer than
// a moment, events other than input are handled, and WhileWaiting is called again and again. Its exceptions
// end the wait; what is on its way then arrives all the same.
void FetchFiles(std::vector<QString> FileNames, const std::function<void()>& WhileWaiting);

// Reads files in another thread, for work that opens more of them than are worth opening twice. Events are
// handled as above, and WhileWaiting is called. When that throws, IsStopped becomes true, and the exception
// comes on as soon as Read has returned.
void ReadBeside(const std::function<void(const std::atomic<bool>& IsStopped)>& Read,
                const std::function<void()>& WhileWaiting);
