#pragma once

#include <QString>

class TProjectManager;

// Translated captions of what an open project is.
QString ProjectTypeName(const TProjectManager& Project);
QString AnalysisTypeName(const TProjectManager& Project);
QString CallTypeName(const TProjectManager& Project);

// The copy of a project file inside its data folder: "p/a.Q2DAT/a.Q2D" for "p/a.Q2D".
QString GetProjectFileNameInDirectory(const QString& ProjectFileName);
// The name cut at its first point: "p/a" for "p/a.CALC.L01". The files of a layered project that has no name
// yet are in its data folder.
QString CheckProjectSpecifications(const QString& ProjectFileName);
