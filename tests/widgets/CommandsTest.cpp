/*
 * Checks that TCommands takes check marks and enabled states from the callbacks of the commands,
 * when a menu opens and after a command has run.
 */
#include "widgets/Commands.h"

#include <gtest/gtest.h>

#include <QAction>
#include <QMenu>
#include <QWidget>

TEST(Commands, ShowTheStateOfTheWindowNotTheClick)
{
    QWidget Window;
    QMenu Menu;
    TCommands Commands(Window);
    bool IsOn = false, IsLocked = true;
    QAction* Toggle = Commands.Add(
        Menu, {.Name = "Toggle", .IsChecked = [&] { return IsOn; }, .Run = [&] { IsOn = !IsLocked; }});
    const QAction* Dependent =
        Commands.Add(Menu, {.Name = "Dependent", .IsEnabled = [&] { return IsOn; }, .Run = [] {}});

    Q_EMIT Menu.aboutToShow();
    EXPECT_FALSE(Dependent->isEnabled());
    // Qt flips the check mark before Run is called, so it must be set back when IsOn stays false.
    Toggle->trigger();
    EXPECT_FALSE(Toggle->isChecked()) << "the command refused";
    IsLocked = false;
    Toggle->trigger();
    EXPECT_TRUE(Toggle->isChecked());
    EXPECT_TRUE(Dependent->isEnabled());
}
