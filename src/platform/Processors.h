#pragma once

// What this process may use of the machine's processors: threads that run at once, and the cores behind them.
int CountLogicalProcessors();
int CountPhysicalProcessors();
