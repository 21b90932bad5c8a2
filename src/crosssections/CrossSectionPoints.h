#pragma once

#include "core/math/SvkPoint.h"
#include "platform/SvkException.h"
#include "storage/quantities/SharedEnums.h"

#include <QChar>

#include <optional>

class QXmlStreamWriter;
struct TGenInfo;
class TXmlNode;

// A text or a stored view does not define a cut of this project; the message says why.
class ECrossSection : public ESvkException
{
    using ESvkException::ESvkException;
};

// Parallel copies of a cut at every whole multiple of a distance. The distance is kept while they are off.
struct TCutLayers
{
    bool IsOn = false;
    double Distance = 0;

    bool operator==(const TCutLayers& Other) const
    {
        return IsOn == Other.IsOn && (!IsOn || Distance == Other.Distance);
    }
};

// The definition of a cut: what a mouse tool or a text command produces and a stored view keeps. The default
// is a finite horizontal cut at height 0 with Y up.
struct TCrossSectionPoints
{
    TCrossSectionType CSType = cstHorizontal;
    // A horizontal cut keeps its height in P1; only a free cut uses P3.
    TSvkPoint P1{}, P2{}, P3{};
    bool IsYUP = true;
    bool IsInfinite = false;
    TCutLayers Layers{};

    bool IsLine() const { return CSType == cst2D || CSType == cst3DLine; }
    // Whether a model of that dimension can be cut by this type.
    bool Fits(bool Is3D) const { return CSType != cstNone && (CSType != cst2D) == Is3D; }
    void Clear() { *this = {}; }
    bool operator==(const TCrossSectionPoints&) const = default;
};

inline TCrossSectionPoints CrossSectionPointsHorizontal(bool IsYUP, double Height)
{
    return {.P1 = IsYUP ? TSvkPoint{0, Height, 0} : TSvkPoint{0, 0, Height}, .IsYUP = IsYUP};
}
inline TCrossSectionPoints CrossSectionPointsVertical(const TSvkPoint& P1, const TSvkPoint& P2, bool IsYUP,
                                                      bool IsInfinite)
{
    return {.CSType = cstVertical, .P1 = P1, .P2 = P2, .IsYUP = IsYUP, .IsInfinite = IsInfinite};
}
inline TCrossSectionPoints CrossSectionPointsFree(const TSvkPoint& P1, const TSvkPoint& P2,
                                                  const TSvkPoint& P3)
{
    return {.CSType = cstFree, .P1 = P1, .P2 = P2, .P3 = P3};
}
inline TCrossSectionPoints CrossSectionPoints2D(const TSvkPoint& P1, const TSvkPoint& P2, bool IsInfinite)
{
    return {.CSType = cst2D, .P1 = P1, .P2 = P2, .IsInfinite = IsInfinite};
}
inline TCrossSectionPoints CrossSectionPoints3DLine(const TSvkPoint& P1, const TSvkPoint& P2, bool IsInfinite)
{
    return {.CSType = cst3DLine, .P1 = P1, .P2 = P2, .IsInfinite = IsInfinite};
}

// The name of a type and its numbers, separated by blanks: "cstHorizontal -2.5", two points for the vertical
// and line types, three for "cstFree". Throws ECrossSection for any other text, and for a type that does not
// fit the project.
TCrossSectionPoints StrToCrossSectionPoints(const QString& Text, const TGenInfo& Project);

// The elements "Layers", "LayerDistance" and "CSPoints" of stored views.
void SaveCrossSectionPointsToXML(const TCrossSectionPoints& Points, QXmlStreamWriter& Writer);
// Returns nothing if Root has no "CSPoints". Defaults supplies the type and the two switches where they are
// missing or malformed; missing coordinates are 0. Throws ECrossSection for a type that does not fit the
// project.
std::optional<TCrossSectionPoints> LoadCrossSectionPointsFromXML(const TXmlNode& Root,
                                                                 const TGenInfo& Project,
                                                                 const TCrossSectionPoints& Defaults = {});
