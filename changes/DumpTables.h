#pragma once

#include "changes/Answers.h"

class TOutputProjectManager;
class TTableManager;

// The columns, the number of rows, and the first of them. Few are enough for results, whose numbers are those
// of their quantities.
void DumpTable(const TTableManager& Table, const QString& Name, int RowCount, TAnswerWriter& Answers);
// The tables of the model, the information trees, and charts over all steps.
void DumpInformation(TOutputProjectManager& Project, TAnswerWriter& Answers);
