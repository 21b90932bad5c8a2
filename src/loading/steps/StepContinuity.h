#pragma once

#include <QString>

#include <optional>

// Whether a step goes on where the one before it ended, so that both are of one calculation: its increments
// lead from the former displacements to its own. Nothing if the files don't tell, because they have no
// displacements, or nothing moves. Reads only a few nodes.
std::optional<bool> ContinuesStep(const QString& LaterFile, const QString& FormerFile);
