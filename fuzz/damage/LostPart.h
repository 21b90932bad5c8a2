#pragma once

#include "fuzz/damage/Damage.h"

// Removes one block of the step's or the phase's files, or one file of the project. Returns what.
QString LosePart(const QString& DataFolder, int Phase, int Step, TRandom& Random);

// Opens both projects at the step and compares their results. What is lost may be missing, but everything
// that is shown must be right, and the steps of other phases must still open. Returns what is wrong, and adds
// to Told what the user is told.
QString FindWrongResult(const QString& Sound, const QString& Damaged, int Step, QString& Told);
