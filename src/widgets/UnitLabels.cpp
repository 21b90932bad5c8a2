/*
 * Finds labels by object name and sets their text to the project's unit for the quantity that the
 * name mentions. Labels without "unit" in the name, or with no known quantity, stay as they are.
 */
#include "widgets/UnitLabels.h"

#include "storage/quantities/UnitConverter.h"

#include <QLabel>

#include <algorithm>

// The first that occurs in the name counts.
static constexpr struct
{
    // Lower case, as the object name is lowered before the search. A longer name must come before
    // one it contains: dynamicviscosity would otherwise catch dynamicviscosity_mass.
    const char* Name;
    TUnit Quantity;
} Quantities[] = {
    {"diameter", unLength},
    {"thickness", unLength},
    {"flowrate", unFlowrate},
    {"length", unLength},
    {"speed", unSpeed},
    {"thermalconductivity", unThermalConductivity},
    {"heatinteraction", unHeatInteraction},
    {"massdensity", unMassDensity},
    {"specificheat", unSpecificHeat},
    {"dynamicviscosity_mass", unDynamicViscosity_Mass},
    {"dynamicviscosity", unDynamicViscosity},
    {"kinematicviscosity", unKinematicViscosity},
    {"permeability", unSpeed},
    {"temperature", unTemperature},
    {"time", unTime},
};

void ApplyUnits(QWidget& Form, const TUnitConverter& Units)
{
    for (QLabel* Label : Form.findChildren<QLabel*>()) {
        const QString Name = Label->objectName().toLower();
        const auto Quantity =
            std::ranges::find_if(Quantities, [&](const auto& Known) { return Name.contains(Known.Name); });
        if (Name.contains("unit") && Quantity != std::end(Quantities))
            Label->setText(Units.ProjectUnit(Quantity->Quantity));
    }
}
