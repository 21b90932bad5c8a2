#pragma once

#include <QString>

#include <functional>

// Hears how far loading is, from 0 to 1, and answers whether to go on. It is asked between two blocks of a
// file, on the caller's thread. After a stop a project keeps the step that it had.
using TLoadProgress = std::function<bool(double Done, const QString& Activity)>;
