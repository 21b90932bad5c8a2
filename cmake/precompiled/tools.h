// Headers that nearly every window of a plot reads, with its tools.
#pragma once

#include "widgets.h"

#include "documents/VisualizationData.h"
#include "project/OutputProjectManager.h"
