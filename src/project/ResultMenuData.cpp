/*
 * Collects from a project manager and its data model the facts by which the result menus are
 * built, changing neither.
 */
#include "project/ResultMenuData.h"

#include "loading/projects/ProjectManager.h"
#include "results/ResultInfo.h"

TMenuVisibiltyData ResultMenuDataOf(const TProjectManager& Project)
{
    const TDataModel& Model = Project.DataModel();
    TMenuVisibiltyData Data;
    Data.ProjectType = Project.ProjectType();
    Data.CallType = Project.CallType();
    Data.SoilModelTypes = Model.SoilModelTypes;
    Data.TestableCalculationType = Model.CalcInfo.TestableCalculationType(Model.GenInfo.Is3D);
    Data.IsAxissymetricDependent = Model.GenInfo.Is3D || Model.GenInfo.IsAxisymmetric();
    Data.StateParameters = Model.StateParameters.Descriptions;
    for (const TResultParameter Formula : ParametersOf(Model, ctCalcParameter))
        Data.CalcParameters.push_back({GetCalcParameterData(Model, Formula).Name, Formula});
    // Holds a reference to the result data and asks it at each call, so nothing is computed here,
    // and calling it after the project is gone would read freed memory.
    Data.IsContourTypePresent = [&Results = Project.ResultData()](TContourType Quantity) {
        return Results.IsContourTypePresent(Quantity);
    };
    return Data;
}
