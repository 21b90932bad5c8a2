#pragma once

class TDataModel;
class TResultData;

// The names of the state parameters of user-defined soil. Where a model's library is not installed, they are
// those that the kernel wrote down: one list for all models of the project, which doesn't say where each
// begins.

// Replaces the kernel's list by the parameters of the models that have soil in the step.
void DescribeStateParameters(TDataModel& Model, TResultData& Results);
