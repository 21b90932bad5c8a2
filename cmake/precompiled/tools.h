// Headers that nearly every window of a plot reads, with its tools.
#pragma once

#include "results.h"
#include "widgets.h"
