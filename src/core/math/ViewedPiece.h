#pragma once

#include "core/math/ViewedSize.h"

#include <cmath>

// The piece of a long model that is looked at together with a place in it (see ViewedSize); all of another
// model. There are two such pieces per length, so that it stays while the place moves a little.
inline TBox ViewedPiece(const TBox& Model, const TSvkPoint& Place)
{
    const TSvkPoint Size = Model.Max - Model.Min;
    const double Whole = Model.Diagonal(), Viewed = ViewedSize(Model);
    TBox Piece = Model;
    if (!(Viewed < (1 - 1e-9) * Whole))
        return Piece;
    const auto Along = Size.X >= std::max(Size.Y, Size.Z) ? &TSvkPoint::X
                       : Size.Y >= Size.Z                 ? &TSvkPoint::Y
                                                          : &TSvkPoint::Z;
    const double Length = std::sqrt(Viewed * Viewed - (Whole * Whole - Size.*Along * Size.*Along));
    const double Half = Length / 2, Start = Half * std::round((Place.*Along - Model.Min.*Along) / Half - 1);
    Piece.Min.*Along += std::clamp(Start, 0.0, Size.*Along - Length);
    Piece.Max.*Along = Piece.Min.*Along + Length;
    return Piece;
}
