#include "tools/selection/SelectionVolume.h"

#include "render/Renderer.h"

#include <QRect>

std::optional<TSelectionVolume> TSelectionVolume::Of(const TRenderer& Renderer, const QRect& Rect)
{
    const TPlotWorld& World = *Renderer.View().PlotWorld;
    const QPoint Corners[SideCount] = {Rect.topLeft(), Rect.topRight(), Rect.bottomRight(),
                                       Rect.bottomLeft()};
    TSelectionVolume Volume;
    for (int Side = 0; Side < SideCount; ++Side) {
        const QPoint From = Corners[Side], To = Corners[(Side + 1) % SideCount];
        const auto A = Renderer.ClientToWorldNoHit(From.x(), From.y());
        const auto B = Renderer.ClientToWorldNoHit(To.x(), To.y());
        if (!A || !B)
            return {};
        const TSvkPoint Eye = World.Is3D() ? World.CamPosition() : *A + TSvkPoint::UnitZ();
        // Not normalised: only signs and ratios count, and after a deep zoom it is shorter than any
        // tolerance.
        Volume.FSideNormals[Side] = TSvkPoint::CrossProd(Eye - *A, *B - *A);
        Volume.FSideGamma[Side] = TSvkPoint::InProd(Volume.FSideNormals[Side], *A);
    }
    return Volume;
}

double TSelectionVolume::Distance(int Side, const TSvkPoint& Point) const
{
    return TSvkPoint::InProd(FSideNormals[Side], Point) - FSideGamma[Side];
}

bool TSelectionVolume::Contains(const TSvkPoint& Point) const
{
    for (int Side = 0; Side < SideCount; ++Side)
        if (!(Distance(Side, Point) < 0))
            return false;
    return true;
}

bool TSelectionVolume::IsCrossedBy(const TSvkPoint& A, const TSvkPoint& B) const
{
    for (int Side = 0; Side < SideCount; ++Side) {
        const double AtA = Distance(Side, A), AtB = Distance(Side, B);
        if ((AtA < 0) == (AtB < 0))
            continue;
        const TSvkPoint Crossing = A + AtA / (AtA - AtB) * (B - A);
        if (Distance((Side + 1) % SideCount, Crossing) < 0 && Distance((Side + 3) % SideCount, Crossing) < 0)
            return true;
    }
    return false;
}
