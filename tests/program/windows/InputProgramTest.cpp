#include "../ShownPlot.h"

#include "platform/SettingsStore.h"
#include "samples/SampleProject.h"
#include "support/OwnUser.h"
#include "support/ProjectFolder.h"

#include <QCoreApplication>
#include <QDir>

#include <gtest/gtest.h>

// Another program starts this one with a project, as the input program does, and says what it hears from it.
TEST(InputProgram, StartsThisProgramHearsWhenItIsReadyAndWhenItEndsAndIsReachedFromIt)
{
    const QString Class = "TInputMainForm";
    TSettingsStore& Settings = TSettingsStore::User();
    Settings.WriteString("Output\\Input programs", ".Q2DX", Class);
    Settings.WriteString("Output\\Input program files", ".Q2DX", "only needed if none runs");
    Settings.Save();

    const TProjectFolder Folder;
    const QString Project = QDir::toNativeSeparators(WriteSampleProject(Folder("Dam é (new)")));
    const QString Starter = QCoreApplication::applicationDirPath() + "/peers/InputProgram.exe";
    TProgramUser User(qEnvironmentVariable(UserVariables()[0]), {Project, "11", "5", "", "--TRANSLATION_OFF"},
                      {Starter, "window", Class + ".UnicodeClass"});
    // Short, because Wine ends the connection to a program that is asked nothing for some seconds.
    const auto WaitToHear = [&](const char* What) {
        QByteArray Heard;
        User.WaitUntil(QString("The input program does not see: ") + What, [&] {
            Heard += User.TakeOutput();
            return Heard.contains(What);
        });
    };
    const auto WaitForStep = [&](const char* Title) {
        User.WaitUntil(QString("The project is not opened in the step ") + Title, [&] {
            return std::ranges::any_of(User.Look(),
                                       [&](const TOnScreen& Item) { return Item.Value.contains(Title); });
        });
    };
    User.Click("I agree");
    WaitForStep("Excavation to -8 m (4/11)");
    WaitToHear("message 1195");
    User.Click("Go to input program");
    WaitToHear("in front");
    QProcess Request;
    Request.start(Starter, {"message", Project, "2", "3"}); // brings this program back
    WaitForStep("(2/3)");
    User.Choose({"File", "Exit"});
    User.WaitForEnd();
    WaitToHear("message 1195");
}
