#pragma once

#include "storage/quantities/ContourTypes.h"

class QXmlStreamWriter;
class TDataModel;
class TXmlNode;

// State parameters and formulas in files. Their position alone could mean another one: each step has its own
// list of state parameters, and the formulas end with the project.

// For other programs; -1 if the loaded step or the project has none.
int PositionOf(const TDataModel& Model, const TExtendedContourType& Quantity);
// Appends an element that says which one it is.
void SaveParameterToXML(QXmlStreamWriter& Writer, const TExtendedContourType& Quantity);
// Older files have only the position of a state parameter.
TResultParameter LoadParameterFromXML(const TXmlNode& Node, const TDataModel& Model, TContourType Quantity,
                                      int Position);
