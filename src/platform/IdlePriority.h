#pragma once

#include <functional>

// Runs Work on a thread of the lowest priority and waits for it. Processes that Work starts inherit that
// priority. Work must not throw.
void RunAtIdlePriority(const std::function<void()>& Work);
