#pragma once

#include "materials/Material.h"

#include <QWidget>

class TMaterialPropertyXYList;

// The panel beside a window's property trees that shows the focused x-y list. It is hidden while empty.
class TMaterialPropertyControls : public QWidget
{
public:
    // Units must outlive the panel.
    explicit TMaterialPropertyControls(const TUnitConverter& Units, QWidget* Parent = nullptr);

    // The focused property has changed.
    void SetActiveMaterialProperty(TSvkMaterial& Material, const QString& PropertyName, bool ReadOnly);
    void ReleaseCurrentControl();
    // Null while the panel is empty.
    TMaterialPropertyXYList* CurrentControl() const { return FCurrentControl; }

private:
    const TUnitConverter& FUnits;
    TMaterialPropertyXYList* FCurrentControl = nullptr;
    const TMatProperty* FCurrentProperty = nullptr; // only compared
};
