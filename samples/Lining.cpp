/*
 * Measures points against the tunnel lining, with the circle's rule above the tunnel's centre and
 * the legs' rule at and below it; the functions must agree on that split.
 */
#include "samples/Lining.h"

#include <algorithm>
#include <cmath>

TSvkPoint TunnelCrown(const TSampleModel& Model)
{
    return Model.TunnelCenter + TSvkPoint{0, Model.TunnelRadius, 0};
}

TSvkPoint LiningNormal(const TSampleModel& Model, const TSvkPoint& P)
{
    const TSvkPoint Outwards = P - Model.TunnelCenter;
    return Outwards.Y > 0 ? Outwards.Normalized() : TSvkPoint{Outwards.X > 0 ? 1. : -1, 0, 0};
}

double DistanceToLining(const TSampleModel& Model, const TSvkPoint& P)
{
    const TSvkPoint Outwards = P - Model.TunnelCenter;
    const double Radius = Model.TunnelRadius;
    // Beyond the feet of the legs the height counts too: at radius 4, {5, -6} is hypot(1, 2),
    // about 2.24, away.
    return Outwards.Y > 0 ? std::abs(Outwards.GetLength() - Radius)
                          : std::hypot(std::abs(Outwards.X) - Radius, std::max(0., -Radius - Outwards.Y));
}

bool IsInTunnel(const TSampleModel& Model, const TSvkPoint& P)
{
    const TSvkPoint Outwards = P - Model.TunnelCenter;
    const double Radius = Model.TunnelRadius;
    return Outwards.Y > 0 ? Outwards.GetLength() < Radius
                          : std::abs(Outwards.X) < Radius && Outwards.Y > -Radius;
}
