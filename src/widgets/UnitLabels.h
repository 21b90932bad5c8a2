#pragma once

class QWidget;
class TUnitConverter;

// Writes the chosen units into the labels of a form that are there for them. Their object names say so, and
// of what: "lblUnitFlowrate".
void ApplyUnits(QWidget& Form, const TUnitConverter& Units);
