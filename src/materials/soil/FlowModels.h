#pragma once

#include "materials/MaterialChoices.h"

#include <QPoint>

#include <optional>
#include <vector>

// The flow parameters of one soil class of a data set.
struct TFlowPDBrec
{
    const char* Name;
    const char* Comments;
    const char* Classe;
    double Ga, Gl, Gn; // of the van Genuchten curve; Ga per metre
    double Thetar, Thetas;
    double Ks;     // permeability in m/s
    double Hs, Hk; // m
    double Csat = 0.0001;
    double Hmin = -10000;
};

// Hypres and Staring have a table for each layer.
const TFlowPDBrec& StandardFlowRecord(TFlowSoilType Type);
const TFlowPDBrec& HypresFlowRecord(TFlowSoilType Type, TLowerOrUpper Layer);
const TFlowPDBrec& UsdaFlowRecord(TUsdaSoilType Type);
const TFlowPDBrec& StaringFlowRecord(TStaringUpperSoilType Type);
const TFlowPDBrec& StaringFlowRecord(TStaringLowerSoilType Type);

// The texture of a soil in percent; sand is the rest.
struct TSoilTexture
{
    double Clay = 0;
    double Silt = 0;

    double Sand() const { return 100 - Clay - Silt; }
};

// The classes of the data sets Standard and Hypres, and of USDA.
TFlowSoilType StandardSoilType(const TSoilTexture& Texture);
TUsdaSoilType UsdaSoilType(const TSoilTexture& Texture);

// The texture triangle as it is drawn: side 100, y downwards, clay at (50, 0), sand at the lower left, silt
// at the lower right.
namespace TFlowTriangle {
// Returns nullopt for a point outside the triangle.
std::optional<TSoilTexture> TextureAt(double X, double Y);
// The corners of the class boundaries: 12 of the Standard triangle, then 26 of the USDA triangle, of which
// the last 9 lie inside.
std::vector<QPoint> GetTrianglePoints(const QPoint& Offset, double Scale);
} // namespace TFlowTriangle
