#pragma once

#include "fuzz/damage/Damage.h"
#include "project/OutputProjectManager.h"
#include "project/views/VisualizationDataBase.h"

#include <functional>
#include <memory>
#include <vector>

// What an engineer does with an open project, on documents, without their windows.

// Every kind of view that the project can have, at random places and with a random result. Document
// classes that refuse the project are left out.
std::vector<std::unique_ptr<TVisualizationDataBase>> DocumentsOf(TOutputProjectManager& Project,
                                                                 TRandom& Random);

// Adds one of each thing that the user can store in a project: views, annotations, curve points and a chart.
void AddUserWork(TOutputProjectManager& Project, TRandom& Random);

// Runs one part of the work. What it throws for the user is returned; anything else ends the program.
using TAttempt = std::function<void(const char* What, const std::function<void()>& Work)>;

// Pictures with several results, cuts, structures, tables, information trees, stored views, charts; then all
// that again in other steps.
void UseProject(TOutputProjectManager& Project, const std::vector<int>& Steps, TRandom& Random,
                const TAttempt& Try);
