#pragma once

#include "catalogue/ReportInformation.h"
#include "model/DataModel.h"

// The quantities that must be loaded to plot the entry. Parameter selects the user formula.
inline TContourTypeArray PlotQuantities(const TDataModel& Model, const TReportInformation& Entry,
                                        int Parameter)
{
    return Entry.PrimaryContourType() == ctCalcParameter
               ? Model.CalculatedResults.GetCalcContourTypes(Parameter)
               : Entry.ContourTypes;
}
