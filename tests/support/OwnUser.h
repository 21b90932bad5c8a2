#pragma once

#include <vector>

// Tests neither see nor change the user's settings and files: these variables of the environment lead to
// those of a user of their own, also in the programs that they start.
std::vector<const char*> UserVariables();
// Call it after these are set. Windows keeps settings elsewhere, too.
void UseOwnSettings();
