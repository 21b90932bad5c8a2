#pragma once

#include "catalogue/ResultMenuTree.h"

class TProjectManager;

// What a project and its loaded step decide about the result menus. The view adds what it shows:
// StructureTypeSet, OutputTypes and CSType. The record must not outlive the project.
TMenuVisibiltyData ResultMenuDataOf(const TProjectManager& Project);
