#pragma once

#include "crosssections/geometry/Slice.h"
#include "model/mesh/SoilElem.h"

// A soil element as a cut sees it: where it is in the loaded step, with straight edges between its corners.
class TStraightElement
{
public:
    explicit TStraightElement(const TSoilElem& Element);
    // A part of it, such as TCurvedElement::Parts returns.
    TStraightElement(const TSoilElem& Element, const TCorners& Part) : FElement(Element), FCorners(Part) {}

    // The edges and faces between the corners of an element type. Corners are the first nodes.
    static const TShapeData& ShapeOf(const TElementTraits& Type);
    const TShapeData& Shape() const { return ShapeOf(FElement.Type()); }
    const TCorners& Corners() const { return FCorners; }

    // False if it is no thicker than Tolerance, or a corner is not finite.
    bool HasVolume(double Tolerance) const;
    TSlice Slice(const TCutFrame& Frame) const { return SliceOf(Frame, FCorners, Shape().Edges); }
    // The local position of a point in the element or on its border. The element must have volume.
    TLocalPos LocalPosition(const TSvkPoint& P) const;

private:
    TLocalPos StraightPosition(const TSvkPoint& P) const;

    TSoilElem FElement;
    TCorners FCorners;
};
