#pragma once

#include "crosssections/SoilCut.h"

#include <optional>

// A place on a cut.
struct TCutPosition
{
    int Element = -1;
    TSvkPoint Coord;
    TLocalPos Local;
};

// The place of a cut that a picked point stands for: its projection onto a plane or a line, so that the tip
// of a diagram leads to its base. With an Element (else -1) only that one's pieces are searched, and the
// nearest place is taken. Without one it returns nothing outside the cut soil.
std::optional<TCutPosition> FindCutPosition(const TSoilCut& Cut, const TCutFrame& Frame,
                                            const TSvkPoint& Point, int Element);
