#include "app/MainWindowFixture.h"
#include "widgets/MessageBoxes.h"

#include <QProcess>

namespace {

// The input program is a program of its own here, which knows this one only by what both have agreed on.
class InputProgram : public TMainWindowFixture
{
protected:
    // Returns what it has seen, when it ends.
    static std::string Ask(const QStringList& Arguments)
    {
        QProcess Program;
        Program.start(File(), Arguments);
        EXPECT_TRUE(QTest::qWaitFor([&] { return Program.state() == QProcess::NotRunning; }, 60'000));
        return Program.readAll().replace("\r\n", "|").toStdString();
    }
    static QString File() { return QCoreApplication::applicationDirPath() + "/peers/InputProgram.exe"; }
    std::string TakeOpened()
    {
        if (!WaitForProjects(1))
            return "nothing";
        const TOutputProjectManager& Project = Form.ActiveProject()->Manager;
        const QString Text = QString("%1 %2 %3")
                                 .arg(IdentifierOf(Project.CallType()))
                                 .arg(Project.Step())
                                 .arg(Project.OpenMode() == smAutomation ? "automation" : "");
        Form.CloseAllProjects();
        return Text.toStdString();
    }

    const QString Project = QDir::toNativeSeparators(Write(skFooting, "Dam é"));
};

TEST_F(InputProgram, HasProjectsOpenedThroughMemory)
{
    for (const char* Space : {"Local", "Global"}) {
        EXPECT_EQ(Ask({"memory", Project, "2", "3", Space}), "answer 1|answer 4|");
        EXPECT_EQ(TakeOpened(), "catCalculationResults 3 automation");
    }
}

TEST_F(InputProgram, KnowsFromTheReplyToAMessageWhetherAProjectIsOpen)
{
    EXPECT_EQ(Ask({"message", Project, "2", "3"}), "reply 0|");
    EXPECT_EQ(Form.Projects().Count(), 1);
    EXPECT_EQ(TakeOpened(), "catCalculationResults 3 automation");
    EXPECT_EQ(Ask({"message", Folder("missing/Dam.Q2DX"), "2", "3"}), "reply 1|");
    EXPECT_EQ(Ask({"message", Project, "2", "3", "9"}), "reply 1|") << "the name is cut off";
    EXPECT_TRUE(Form.Projects().IsEmpty());
}

} // namespace
