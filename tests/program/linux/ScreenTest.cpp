/*
 * Starts an X server of its own with 16-bit colours, lets a user work in the program on it and
 * judges plots by counting pixels of the legend's hues.
 */
#include "../ShownPlot.h"

#include "samples/SampleProject.h"
#include "support/ProjectFolder.h"

#include <QDir>
#include <QScopeGuard>

#include <gtest/gtest.h>

// Other screens are those of X.
TEST(Engineer, SeesEachPlotInItsOwnPlaceOnAScreenWith16BitColours)
{
    QProcess Screen;
    Screen.start("Xvfb", {"-displayfd", "1", "-screen", "0", "1280x1024x16", "-nolisten", "tcp"});
    // Declared before User and so destroyed after it: the server outlives the program. The guard
    // also runs when an ASSERT returns early.
    const auto End = qScopeGuard([&, Usual = qgetenv("DISPLAY")] {
        qputenv("DISPLAY", Usual);
        Screen.kill();
        Screen.waitForFinished();
    });
    ASSERT_TRUE(Screen.waitForReadyRead());
    // Xvfb writes the number of the display it took to descriptor 1, so "5" and a line end become
    // ":5".
    qputenv("DISPLAY", ':' + Screen.readLine().trimmed());

    const TProjectFolder Folder;
    const QString Home = Folder("Home");
    ASSERT_TRUE(QDir().mkpath(Home));
    TProgramUser User(Home,
                      {WriteSampleProject(Folder("Project")), "--TRANSLATION_OFF", "--OF_A_LATER_PROGRAM"});
    User.Begin("look at a plot");
    User.Choose({"I agree", "Deformations", "Total displacements", "u_y"});
    WaitForShading(User);
    User.Begin("cover it in part with a table");
    User.Click("Table");
    User.Find("TTableGrid");
    User.Choose({"Window", "Cascade"});
    const QString Title = "Footing - Calculation results, Safety (7/23), ";
    User.Click(Title + "Total displacements u_y");
    WaitForShading(User);
    User.Click(Title + "Table of total displacements");
    User.WaitUntil("The plot covers the table.", [&] {
        return CountPixels(User.Picture().copy(User.Find("TTableGrid").Place), 0, 40) == 0;
    });
}
