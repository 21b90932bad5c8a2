/*
 * Builds a submenu per quantity with a checkable entry per unit. A click changes the presentation
 * converter, then NotifyChange sets the checks anew and calls OnChange.
 */
#include "widgets/UnitsSelector.h"

#include "core/text/Translate.h"

namespace {

const struct
{
    TUnit Quantity;
    const char* Caption;
    std::vector<const char*> Units;
} OfferedUnits[] = {
    {unLength, "&Length", {"mm", "cm", "m", "km", "in", "ft", "yd"}},
    {unForce, "&Force", {"N", "kN", "MN", "lbf", "kip"}},
    {unTime, "&Time", {"s", "min", "h", "day"}},
};

} // namespace

TUnitsSelector::TUnitsSelector(QWidget* Parent) : QMenu(Parent)
{
    setTitle(TranslateText("Display units"));
    addAction(TranslateText("&Back to project units"), this, [this] {
        FPresentation->CopyUnitsFrom(*FProject);
        NotifyChange();
    });
    addSeparator();
    for (const auto& [Quantity, Caption, Units] : OfferedUnits) {
        QMenu* Menu = addMenu(TranslateText(Caption));
        for (const char* Unit : Units) {
            // Unit points to a string literal, so the handler may keep the bare pointer.
            QAction* Action = Menu->addAction(Unit, this, [this, Quantity = Quantity, Unit] {
                FPresentation->SetProjectUnit(Quantity, Unit);
                NotifyChange();
            });
            Action->setCheckable(true);
            FChoices.push_back({Action, Quantity});
        }
    }
    // Units may have changed elsewhere.
    connect(this, &QMenu::aboutToShow, this, &TUnitsSelector::UpdateChecks);
    SetConverters(nullptr, nullptr);
}

void TUnitsSelector::SetConverters(TUnitConverter* Presentation, const TUnitConverter* Project)
{
    FPresentation = Presentation;
    FProject = Project;
    // The entries use both converters without a check, so the menu is enabled just when both are
    // set.
    menuAction()->setEnabled(Presentation && Project);
    UpdateChecks();
}

void TUnitsSelector::UpdateChecks()
{
    // A unit in use that isn't offered leaves its group without a check.
    for (const auto& [Action, Quantity] : FChoices)
        Action->setChecked(FPresentation && FPresentation->ProjectUnit(Quantity).compare(
                                                Action->text(), Qt::CaseInsensitive) == 0);
}

void TUnitsSelector::NotifyChange()
{
    // Needed even for the unit already in use: the click has switched its check off.
    UpdateChecks();
    if (OnChange)
        OnChange();
}
