#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

// The units that a base quantity can be shown in: the built-in table, and the file in which the user may add
// some or change them.

struct TUnitDefinition
{
    double Factor = 1; // the size of this unit in the default unit
    double Offset = 0; // added to a value before the factor: degrees Fahrenheit have -32
};

// Finds a unit by its case-insensitive name, in the file or else the built-in table. A unit with an
// unreadable factor counts as unknown.
std::optional<TUnitDefinition> FindUnit(const QString& FileName, const QString& BaseQuantity,
                                        const QString& Name);

// The user's file, whether it exists or not.
QString UnitsFileName();
// Creates the user's file from the built-in table if it is missing. Failure to write it is ignored.
void CreateUnitsFile();
QByteArray BuiltInUnits();
