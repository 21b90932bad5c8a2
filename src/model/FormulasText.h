#pragma once

#include <QString>

class QXmlStreamWriter;
class TCalculatedResults;
class TXmlNode;

// The key for what is derived from the user's formulas. It holds all of them, because one may use another.
QString FormulasText(const TCalculatedResults& Formulas);

// Formulas are referred to by their position. Returns -1 for the deleted one.
int FormulaAfterDeletion(int Index, int Deleted);

// --- References in files, beside the number of the formula. That alone could mean another one, because the
// formulas end with the project.
void SaveFormulaToXML(QXmlStreamWriter& Writer, const TCalculatedResults& Formulas, int Index);
// The number that the formula has now; -1 if the project has no such formula.
int LoadFormulaFromXML(const TXmlNode& Node, const TCalculatedResults& Formulas);
// Empty if the file does not tell it.
QString StoredFormulaName(const TXmlNode& Node);
