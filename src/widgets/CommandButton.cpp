/*
 * Mirrors the state of an action on a push button and passes its clicks back to the action.
 */
#include "widgets/CommandButton.h"

#include <QAction>

TCommandButton::TCommandButton(QAction& Action, QWidget* Parent) : QPushButton(Parent)
{
    setObjectName(Action.objectName());
    setAutoDefault(false);
    const auto Follow = [this, &Action] {
        setText(Action.text());
        setEnabled(Action.isEnabled());
        // Showing a button without a parent would make it a window.
        if (parentWidget() || !Action.isVisible())
            setVisible(Action.isVisible());
    };
    // The signal reports later changes only, so the present state is taken over here.
    Follow();
    connect(&Action, &QAction::changed, this, Follow);
    connect(this, &QPushButton::clicked, &Action, &QAction::trigger);
}
