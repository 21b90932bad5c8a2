// Headers that nearly every test of a plot reads, compiled once.
#pragma once

#include "cmake/precompiled/results.h"

#include "support/OpenedSample.h"
#include "support/Printers.h"

#include <gmock/gmock.h>
