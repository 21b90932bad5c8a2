// Headers that nearly every source reads that draws or exports a plot.
#pragma once

#include "results.h"

#include "builders/VisualizationBase.h"
