#pragma once

#include "model/SoilStrength.h"
#include "widgets/chart/Chart.h"

#include <variant>

// Mohr's circles of a stress state, and the failure envelope of its material. Compression is negative, and
// all stresses are in one unit.

struct THoekBrownEnvelope
{
    double SigCi = 0, Mi = 0, GSI = 0, Disturbance = 0;
    double StrengthReduction = 1;
};

struct TMohrState
{
    double Sigma1 = 0, Sigma2 = 0, Sigma3 = 0; // effective principal stresses, the largest compression first
    std::variant<std::monostate, TShearStrength, THoekBrownEnvelope> Envelope = {};
};

// The first series is the three half circles; the second, if any, the envelope.
TChart MohrDiagram(const TMohrState& State, const QString& StressUnit);
