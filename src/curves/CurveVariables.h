#pragma once

#include "model/phases/CalcInfo.h"
#include "storage/project/ProjectTypes.h"

// A number that the kernel notes once per step: the step itself, a time, a summed multiplier or a force.
struct TCurveVariable
{
    enum class TOffer : std::uint8_t { Always, Deformation, In2D, In3D, WithLoadB, WithDynamics };

    const char* Identifier; // in chart files
    const char* CaptionText;
    double TCalcInfo::*Field; // null for the step number
    TUnitType UnitType;
    TOffer Offer;

    QString Caption() const; // translated markup
};

// Null for an unknown identifier.
const TCurveVariable* FindCurveVariable(const QString& Identifier);
// The variables that a kind of project has. The step comes first.
std::vector<const TCurveVariable*> CurveVariablesOf(TProjectType ProjectType);
