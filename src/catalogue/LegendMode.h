#pragma once

#include <cstdint>

// What the legend of a plot type looks like.
enum TLegendMode : std::uint8_t {
    lmShading,    // a colour bar
    lmShadingIso, // the same with the iso value marked
    lmLines,      // a lettered list of contour values
    lmColorLines, // a list of colour swatches
    lmDistance,   // a length scale, for arrows and distributions
    lmQuality     // a colour bar with the cut-off value marked
};
