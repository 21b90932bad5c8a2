#pragma once

#include "storage/quantities/SharedEnums.h"

class TKnvOutMainForm;

// Asks for the page options, then prints, copies or exports the active view, or prints all views. The active
// view must serve the destination.
void PrintOrCopy(TKnvOutMainForm& MainForm, TCopyDestination Destination);
