/*
 * Runs a separate program against the main window of this process and checks that the projects it
 * names get opened, through memory and through a message; a file drop and a close are sent to the
 * window directly, found by its class name. Ask runs the program to its end and returns its output
 * with line ends as bars. TakeOpened then waits for the project, describes it and closes all, so
 * that the next request starts from none.
 */
#include "app/MainWindowFixture.h"
#include "widgets/MessageBoxes.h"

#include <QProcess>

#include <cstring>

#include <windows.h>

#include <shlobj.h>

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
        // Waits in the event loop, because this process has to answer the program while it runs;
        // QProcess::waitForFinished would block the window's thread.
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
    // Read without waiting: the project must be open by the time the program has its reply and
    // ends.
    EXPECT_EQ(Ask({"message", Project, "2", "3"}), "reply 0|");
    EXPECT_EQ(Form.Projects().Count(), 1);
    EXPECT_EQ(TakeOpened(), "catCalculationResults 3 automation");
    EXPECT_EQ(Ask({"message", Folder("missing/Dam.Q2DX"), "2", "3"}), "reply 1|");
    EXPECT_EQ(Ask({"message", Project, "2", "3", "9"}), "reply 1|") << "the name is cut off";
    EXPECT_TRUE(Form.Projects().IsEmpty());
}

TEST_F(InputProgram, DropsProjectsOnTheWindowThatItKnowsAndClosesIt)
{
    const HWND Window = FindWindowW(L"TKnvOutMainForm", nullptr);
    const std::wstring Name = Project.toStdWString() + L'\0'; // the list ends with an empty one
    // Counts the terminator that c_str() adds as well: a path of 10 characters makes 11 in Name
    // and 12 copied.
    const std::size_t Size = (Name.size() + 1) * sizeof(wchar_t);
    const HGLOBAL Dropped = GlobalAlloc(GMEM_MOVEABLE, sizeof(DROPFILES) + Size);
    auto* const Header = static_cast<DROPFILES*>(GlobalLock(Dropped));
    *Header = {};
    Header->pFiles = sizeof(DROPFILES);
    Header->fWide = TRUE;
    std::memcpy(Header + 1, Name.c_str(), Size);
    GlobalUnlock(Dropped);
    // By the convention of WM_DROPFILES the memory now belongs to the receiver, which is why
    // nothing frees it here.
    SendMessageW(Window, WM_DROPFILES, WPARAM(Dropped), 0);
    EXPECT_THAT(TakeOpened(), testing::StartsWith("catCalculationResults "));

    SendMessageW(Window, WM_CLOSE, 0, 0);
    EXPECT_TRUE(QTest::qWaitFor([&] { return !Form.isVisible(); }));
}

} // namespace
