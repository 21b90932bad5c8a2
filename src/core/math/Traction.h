#pragma once

#include "core/math/Tensors.h"

// The tensor times a vector. For a stress and a unit normal: the traction on that surface.
inline TSvkPoint Traction(const TSymmetricTensor& S, const TSvkPoint& N)
{
    return {S.XX * N.X + S.XY * N.Y + S.ZX * N.Z, S.XY * N.X + S.YY * N.Y + S.YZ * N.Z,
            S.ZX * N.X + S.YZ * N.Y + S.ZZ * N.Z};
}
