#pragma once

#include "storage/quantities/UnitConverter.h"

#include <QMenu>

#include <functional>

// The menu that changes the units on display, or returns to those of the project.
class TUnitsSelector : public QMenu
{
    Q_OBJECT
public:
    explicit TUnitsSelector(QWidget* Parent = nullptr);

    // The menu changes Presentation. Both converters must stay valid while the menu is used; null disables
    // it.
    void SetConverters(TUnitConverter* Presentation, const TUnitConverter* Project);

    // After every change.
    std::function<void()> OnChange;

private:
    void UpdateChecks();
    void NotifyChange();

    TUnitConverter* FPresentation = nullptr;
    const TUnitConverter* FProject = nullptr;
    struct TChoice
    {
        QAction* Action;
        TUnit Quantity;
    };
    std::vector<TChoice> FChoices;
};
