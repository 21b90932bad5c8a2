#pragma once

#include <QPushButton>

// A push button that runs an action and follows its text, and whether it is enabled and visible. It has the
// action's object name.
class TCommandButton : public QPushButton
{
public:
    explicit TCommandButton(QAction& Action, QWidget* Parent = nullptr);
};
