/*
 * Collects the calculation types of a project: in 3D just that of the data model, in 2D also those
 * of the last phases' steps that have calculation info.
 */
#include "loading/projects/CalculationTypes.h"

TTestableCalculationTypeSet CalculationTypesOf(TProjectManager& Project)
{
    const TDataModel& Model = Project.DataModel();
    TTestableCalculationTypeSet Types{Model.CalcInfo.TestableCalculationType(Model.GenInfo.Is3D)};
    if (!Model.GenInfo.Is3D)
        for (const TStepResult& Step : Project.PhaseResults(TStepNotes::LastOfPhases).Steps)
            if (Step.HasCalcInfo)
                Types.Include(Step.CalcInfo.TestableCalculationType(false));
    return Types;
}
