#pragma once

#include <QString>

#include <map>

class TDataModel;
class TResultData;

// The names of the state parameters of user-defined soil. Where a model's library is not installed, they are
// those that the kernel wrote down: one list for all models of the project, which doesn't say where each
// begins.

// Replaces the kernel's list by the parameters of the models that have soil in the step.
void DescribeStateParameters(TDataModel& Model, TResultData& Results);

// --- Before that, when the step's soil is known: other phases may have soil of the models that this one
// lacks. Whether it is open which lines of the list are those of a model with soil.
bool HasUnknownStateParameters(const TDataModel& Model);
using TStateParameterCounts = std::map<QString, int>; // by model, with its library
TStateParameterCounts CountStateParameters(const TDataModel& Model);
// Drops the lines of the models without soil, if the counts of other phases tell which they are.
void LeaveOutAbsentModels(TDataModel& Model, const TStateParameterCounts& Known);
