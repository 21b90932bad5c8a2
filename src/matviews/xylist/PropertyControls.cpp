/*
 * Holds at most one x-y list editor, replacing it when another property gets the focus. A property
 * that is unknown, not editable or no x-y list leaves the panel empty and hidden.
 */
#include "matviews/xylist/PropertyControls.h"

#include "matviews/xylist/XYListFrame.h"

TMaterialPropertyControls::TMaterialPropertyControls(const TUnitConverter& Units, QWidget* Parent)
    : QWidget(Parent), FUnits(Units)
{
    (new QVBoxLayout(this))->setContentsMargins({});
    hide();
}

void TMaterialPropertyControls::SetActiveMaterialProperty(TSvkMaterial& Material, const QString& PropertyName,
                                                          bool ReadOnly)
{
    const TMatProperty* Property = Material.GetIntrinsicPropertyByName(PropertyName);
    // Only the address counts, so the same property keeps its control until ReleaseCurrentControl
    // forgets it.
    if (Property == FCurrentProperty)
        return;
    // The member is null before the old control is destroyed, so CurrentControl cannot return a
    // dying one.
    delete std::exchange(FCurrentControl, nullptr);
    if (Property && Property->Editable() && GetFactoryFor(*Property)) {
        FCurrentControl = new TMaterialPropertyXYList(Material, PropertyName, FUnits, ReadOnly);
        layout()->addWidget(FCurrentControl);
    }
    FCurrentProperty = Property;
    setVisible(FCurrentControl != nullptr);
}

void TMaterialPropertyControls::ReleaseCurrentControl()
{
    delete std::exchange(FCurrentControl, nullptr);
    FCurrentProperty = nullptr;
    hide();
}
