#pragma once

#include <QString>

class TOutputProjectManager;

// Names a plot or table of a cut through the soil: "Calculation results, cross section A-A*, Phase 1, Total
// displacements". The subject and the result are markup.
QString CutCaption(const TOutputProjectManager& Project, QChar Letter, const QString& Subject);
