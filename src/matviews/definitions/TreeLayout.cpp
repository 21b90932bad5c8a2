/*
 * Builds the rows that the layout lists consist of. Group and Advanced take over the rows they are
 * given, and After names its reference by the same lookup that names the properties themselves, so
 * the two can be matched as text.
 */
#include "matviews/definitions/TreeLayout.h"

TLayoutRow Group(const QString& Caption, TLayoutRows Rows)
{
    TLayoutRow Result(Caption);
    Result.IsGroup = true;
    Result.Rows = std::move(Rows);
    return Result;
}

TLayoutRow Advanced(TLayoutRows Rows)
{
    TLayoutRow Result = Group("Advanced", std::move(Rows));
    Result.IsAdvanced = true;
    return Result;
}

TLayoutRow After(TMatPropKind Reference, TMatPropKind Kind)
{
    TLayoutRow Result(Kind);
    Result.Reference = TMaterialTreeController::ParameterName(Reference);
    return Result;
}

TLayoutRow CommentsRow()
{
    return TLayoutRow("Comments");
}

QString FamilyCaption(TControllerFamily Family)
{
    // Indexed by the family's numeric value, so the order must match the enumerators.
    constexpr const char* Captions[] = {"",           "General", "Parameters", "Flow parameters",
                                        "Interfaces", "Initial"};
    return Captions[int(Family)];
}
