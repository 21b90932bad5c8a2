#pragma once

#include <QString>

class TProjectDir;
class TProjectManager;

// Translated captions of what an open project is.
QString ProjectTypeName(const TProjectManager& Project);
QString AnalysisTypeName(const TProjectManager& Project);
QString CallTypeName(const TProjectManager& Project);

// The folder of the project file, also for a project that was opened from inside its data folder, as a
// running calculation is.
QString ProjectFolder(const TProjectDir& ProjectDir);
// The copy of a project file inside its data folder: "p/a.Q2DAT/a.Q2D" for "p/a.Q2D".
QString GetProjectFileNameInDirectory(const QString& ProjectFileName);
// The name cut at its first point: "p/a" for "p/a.CALC.L01". The files of a layered project that has no name
// yet are in its data folder.
QString CheckProjectSpecifications(const QString& ProjectFileName);
