#pragma once

#include "materials/Material.h"

// The column headers of one kind of x-y list, on screen and on paper.
struct TMPXYListFactory
{
    TMatPropKind Kind;
    const char* XHeader; // markup
    const char* YHeader;

    TUnit XUnitType() const { return CurveUnits(Kind).X; }
    TUnit YUnitType() const { return CurveUnits(Kind).Y; }

    // For column 0 (x) or 1 (y), as markup: "u" and "[m]".
    QString Header(int Column) const { return Column == 0 ? XHeader : YHeader; }
    QString UnitText(int Column, const TUnitConverter& Units) const;
};

// Null for a property that is no x-y list.
const TMPXYListFactory* GetFactoryFor(const TMatProperty& Property);
