#pragma once

#include "catalogue/ReportInformation.h"
#include "model/DataModel.h"

// The quantities that must be loaded to plot the entry.
inline TContourTypeArray PlotQuantities(const TDataModel& Model, const TReportInformation& Entry,
                                        TResultParameter Parameter)
{
    return Entry.PrimaryContourType() == ctCalcParameter
               ? Model.CalculatedResults.GetCalcContourTypes(Parameter)
               : Entry.ContourTypes;
}
