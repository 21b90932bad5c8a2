#pragma once

#include "platform/MessageChannel.h"
#include "storage/project/OutputCommunicator.h"
#include "storage/project/ProjectTypes.h"

class TKnvOutMainForm;
struct TOpenProject;

// The conversation with the input program: its requests through shared memory or by message, and the way back
// to it.
class TInputProgramLink
{
public:
    // To the input program.
    static constexpr int ReadyMessage = 1195;

    explicit TInputProgramLink(TKnvOutMainForm& MainForm);

    void OnInputProgramRequest(const TIOCommunicationData& Data);
    // Closes the project and hands over to the input program; the main window closes with the last project.
    void ReturnToInputProgram(TOpenProject& Project);
    // Shows the names under which the input program has saved its projects meanwhile, and results that were
    // out of reach.
    void FollowProjects();
    // Asks, once per project, whether to close one whose running calculation has finished.
    void CheckIntermediateResults();
    static void InformOutputIsReady();

    // The file of the input program for a kind of project, from the settings group "Output\Input program
    // files" by project extension; relative to this program's folder. Empty if none is set.
    static QString ExecutableOf(TProjectType Kind);
    // Brings it to the front if it runs, and starts it otherwise.
    static void ActivateInputProgram(TProjectType Kind);

private:
    void ComeToFront();
    // The sender has its reply, and the user sees this program, before Open runs: a dialog that is open here
    // is finished first.
    void Accept(std::function<void()> Open);
    int OnMessage(int Message, const QByteArray& Data);
    // A request to open a project: the input program's call code (32 bits), the step (32 bits, both
    // little-endian), the length of the file name (8 bits) and the name in the code page of the system. The
    // reply is 0, or 1 for malformed data and for a project that does not open before the reply.
    int WMCopyData(const QByteArray& Record);
    // False when the project was not found or did not open, unless the user has cancelled that.
    bool OpenFromInputProgram(const TIOCommunicationData& Data);

    TKnvOutMainForm& FMainForm;
    TOutputCommunicator FCommunicator;
    TMessageChannel FChannel;
    QTimer FChecker;
};
