#pragma once

#include <QByteArray>
#include <QString>

#include <variant>

class TSvkObject;

// A property value of any type, for generic editors and commands. std::monostate means no value.
using TVarRec = std::variant<std::monostate, bool, int, double, QString, TSvkObject*, QByteArray>;
