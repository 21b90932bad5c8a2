#pragma once

class QWidget;
class TUnitConverter;

// Writes the units into a form's unit labels, recognised by object name: "lblUnitFlowrate".
void ApplyUnits(QWidget& Form, const TUnitConverter& Units);
