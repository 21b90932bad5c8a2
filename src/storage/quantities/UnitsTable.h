#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

// The units that a base quantity can be shown in: the built-in table, and the file in which the user may add
// some or change them.

struct TUnitDefinition
{
    double Factor = 1; // what one such unit is in the default unit
    double Offset = 0; // added to a value before the factor: degrees Fahrenheit have -32
};

// The unit by its name in any letter case: the user's, else the built-in one. A unit whose number can't be
// read is none.
std::optional<TUnitDefinition> FindUnit(const QString& BaseQuantity, const QString& Name);

// The user's file, whether it exists or not.
QString UnitsFileName();
// Gives the user a file to start from when there is none; without the right to write one it stays so.
void CreateUnitsFile();
QByteArray BuiltInUnits();
