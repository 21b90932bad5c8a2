#pragma once

// The numbers of hardware threads and of physical cores available to this process.
int CountLogicalProcessors();
int CountPhysicalProcessors();
