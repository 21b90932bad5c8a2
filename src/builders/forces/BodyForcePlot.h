#pragma once

#include "builders/PlotContext.h"
#include "forces/BodyForces.h"

// The kinds of forces that the user has switched off, though a new view shows them.
QStringList HiddenForces(const TFlagManager& Flags);

// The forces on the shown soil of a view, and their picture: distributions along the boundary (in 3D, arrows)
// and one resultant per stretch, as the view's flags ask.
class TBodyForcePlot
{
public:
    // Computes what has changed and sets the automatic scale factors. Returns the range of the view's own
    // scale group.
    TDisplayedRange Update(const TPlotContext& Context, TDisplayManager& Display);
    void Draw(const TPlotContext& Context) const;

    // As of the last Update.
    const TBodyForces& Forces() const { return FForces; }

private:
    // The revisions of the results and of the elements' states; the smoothing switch.
    std::optional<std::tuple<std::uint64_t, std::uint64_t, bool>> FKey;
    TBodyForces FForces;
};
