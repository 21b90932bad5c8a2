/*
 * Checks that labels on a form receive the unit of the quantity their object name mentions, while
 * other labels keep their text.
 */
#include "widgets/UnitLabels.h"
#include "storage/quantities/UnitConverter.h"

#include <gtest/gtest.h>

#include <QLabel>

TEST(UnitLabels, ShowTheUnitOfWhatTheyAreNamedFor)
{
    TUnitConverter Units;
    // Only the length unit is set, so the centimetres in cm³/s and kg/cm·s show that derived units
    // follow it.
    Units.SetProjectUnit(unLength, "cm");
    QWidget Form;
    const struct
    {
        const char* Name;
        const char* Text;
    } Cases[] = {{"lblUnitFlowRate", "cm³/s"}, {"LabelThicknessUnit", "cm"},
                 {"UnitPermeability", "cm/s"}, {"unitDynamicViscosity_Mass", "kg/cm·s"},
                 {"lblFlowRate", "as it was"}, {"lblUnitColour", "as it was"}};
    for (const auto& Case : Cases)
        (new QLabel("as it was", &Form))->setObjectName(Case.Name);
    ApplyUnits(Form, Units);
    for (const auto& Case : Cases)
        EXPECT_EQ(Form.findChild<QLabel*>(Case.Name)->text(), Case.Text) << Case.Name;
}
