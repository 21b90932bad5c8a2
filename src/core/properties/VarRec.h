#pragma once

#include <QByteArray>
#include <QString>

#include <variant>

class TSvkObject;

// A value of any kind a property can have, for editors and commands that don't know the kind.
// std::monostate: no value.
using TVarRec = std::variant<std::monostate, bool, int, double, QString, TSvkObject*, QByteArray>;
