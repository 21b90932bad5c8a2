#pragma once

#include "model/CalculatedResults.h"

class QXmlStreamWriter;
class TDataModel;
class TXmlNode;

// The key for what is derived from the user's formulas.
QString FormulasText(const TCalculatedResults& Formulas);

// Appends a copy of a formula from another list, after those that it uses and To lacks. Returns its position.
int AppendFormula(TCalculatedResults& To, const TCalculatedResults& From, int Position);

// --- State parameters and formulas in files. Their position alone could mean another one: each step has its
// own list of state parameters, and the formulas end with the project.
// For other programs; -1 if the loaded step or the project has none.
int PositionOf(const TDataModel& Model, TResultParameter Parameter);
// Appends an element that says which one it is.
void SaveParameterToXML(QXmlStreamWriter& Writer, const TDataModel& Model,
                        const TExtendedContourType& Quantity);
// Older files have only the position of a state parameter.
TResultParameter LoadParameterFromXML(const TXmlNode& Node, const TDataModel& Model, TContourType Quantity,
                                      int Position);
// Of a formula that the project lacks; empty for others, and if its file does not tell the name.
QString NameOfMissingFormula(const TDataModel& Model, TResultParameter Formula);
