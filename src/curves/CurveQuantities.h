#pragma once

#include "curves/Graph.h"
#include "storage/quantities/UnitConversion.h"

// Which results can be charted where, and how they are named.

class TProjectManager;

// Whether the quantity has one number per step at this kind of point.
bool IsCurveQuantity(TContourType Quantity, TNSPType Kind);

struct TOfferedQuantity
{
    QString Group; // the result table that lists it
    TContourType Quantity;
    TResultParameter Parameter{};
};
// The quantities to choose from at a point, in the order of the result tables.
std::vector<TOfferedQuantity> OfferedQuantities(TProjectManager& Project, const TCurvePoint& Point);

// Whether the project has the source's variable, or its quantity and its point.
bool IsAvailable(const TDataModel& Model, const TCurveSource& Source);

// These are markup. "u_y#"
QString QuantityCaption(const TDataModel& Model, TContourType Quantity, TResultParameter Parameter);
QString CaptionOf(const TDataModel& Model, const TCurveSource& Source);
// The display unit; empty for a plain number.
QString UnitOf(const TDataModel& Model, const TCurveSource& Source);
// "u_y# [m]"
QString WithUnit(const QString& Caption, const QString& Unit);
// "Node 57 [Plate 12]", "Node 57 [Soil element 70]"
QString NameOf(const TCurvePoint& Point);
// With as many coordinates as the model has, in display units: "Node 57 (1.50 / -2.00)"
QString DescriptionOf(const TDataModel& Model, const TCurvePoint& Point);
// "u_y#, Node 57", with the place of a volume pile
QString NameOf(const TDataModel& Model, const TCurveSource& Source);
// Its y, and its x too when that is a result. A curve that is not available says so.
QString NameOf(const TDataModel& Model, const TCurve& Curve);

// From storage units to the display unit.
TUnitConversion ConversionOf(const TDataModel& Model, const TCurveSource& Source);
// Whether the available curves share one unit on each axis.
bool HaveCommonUnits(const TDataModel& Model, std::span<const TCurve> Curves);
