// Headers that nearly every test of a window reads, compiled once.
#pragma once

#include "cmake/precompiled/tools.h"

#include "PlotWindowFixture.h"
#include "support/OpenedSample.h"
#include "windows/steps/SelectSteps.h"

#include <QTimer>
