// Headers that nearly every source reads that works with a model and its results.
#pragma once

#include "platform.h"

#include "model/DataModel.h"
