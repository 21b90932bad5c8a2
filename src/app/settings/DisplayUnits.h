#pragma once

#include <QString>

#include <array>

class TOutputProjectManager;

// The display units of length, force and time that the user chose; empty where he sees those of the project.
using TDisplayUnits = std::array<QString, 3>;
TDisplayUnits DisplayUnitsOf(const TOutputProjectManager& Project);
// Ignores a unit that the program does not know.
void ShowInUnits(TOutputProjectManager& Project, const TDisplayUnits& Units);

// For the next project. A stored unit stays where this project has it by itself.
void StoreDisplayUnits(const TOutputProjectManager& Project);
TDisplayUnits StoredDisplayUnits();
