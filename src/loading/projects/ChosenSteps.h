#pragma once

#include <vector>

class TProjectManager;

// Reads the phases anew, with what was calculated since the user chose these steps, and returns their present
// numbers: -1 for those that are gone, and for previews.
std::vector<int> FollowChosenSteps(TProjectManager& Project, std::vector<int> Steps);
