#pragma once

#include "widgets/PlacedDialog.h"
