#pragma once

#include <map>
#include <string>
#include <vector>

class TProjectManager;

// Everything that a project returns for its loaded step, as named lists of numbers. Loads all results.
using TModelDump = std::map<std::string, std::vector<double>>;
TModelDump DumpModel(TProjectManager& Project);
// The names of the lists that differ; NaN equals NaN.
std::vector<std::string> Differences(const TModelDump& A, const TModelDump& B);
