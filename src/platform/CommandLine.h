#pragma once

#include <QList>
#include <QString>

#include <utility>

class QProcess;

// Sets what Process starts: a program that wants switches, each with a value. On Windows it reads its command
// line itself, and expects every value in quotes, whatever is inside.
using TSwitches = QList<std::pair<QString, QString>>;
void SetCommandLine(QProcess& Process, const QString& Program, const TSwitches& Switches);
