#pragma once

#include <QDir>
#include <QPointer>
#include <QTimer>

#include <cstdint>
#include <functional>
#include <map>
#include <random>

class QDialog;
class QMenu;
class TKnvOutMainForm;

// One action of the random user: a line of the log.
struct TUserAction
{
    std::uint64_t Seed; // of everything that the text leaves open, such as the answers to dialogs
    QString Text;       // "action mnuTable", "step 3", ...
};

// Uses the main window, and the dialogs that come up, as a user does who tries everything. It acts from the
// event loop, so also while the program loads, prints or records.
class TWindowUser : public QObject
{
public:
    using TRandom = std::mt19937_64;

    // Sample projects are written into the folder when they are first opened.
    TWindowUser(TKnvOutMainForm& Form, const QDir& Folder);

    // Performs the actions that Next returns, one after the other, until it returns nothing; then calls Done.
    void Start(std::function<std::optional<TUserAction>()> Next, std::function<void()> Done);
    // An action that makes sense now.
    QString Choose(TRandom& Random);

protected:
    bool eventFilter(QObject* Object, QEvent* Event) override;

private:
    void Look();
    void Later(std::function<void()> Act);
    void Do(const QString& Action);

    void Open(const QStringList& Words);
    void Recalculate(int Number);
    void Arrange(const QStringList& Words);
    void Trigger(const QString& Path);
    void UseMouse(const QStringList& Words);
    void UseFloatingWindow(int Number);

    void UsePopup(QWidget& Popup);
    void UseDialog(QDialog& Dialog);
    // The program works and handles events meanwhile.
    void Interrupt();

    TKnvOutMainForm& FForm;
    QDir FFolder;
    std::function<std::optional<TUserAction>()> FNext;
    std::function<void()> FDone;
    QTimer FTimer;
    TRandom FRandom;
    int FDepth = 0;        // of actions that are running
    int FQuietRounds = 0;  // of the event loop since the last action
    int FInterruptIn = -1; // rounds of the event loop within an action
    bool FIsPending = false;
    bool FHasArranged = false;     // the windows; the next action compares the screen
    bool FHasCancelled = false;    // work that the action had begun
    bool FHasRecalculated = false; // any project, so that messages about changed files are right

    struct TVisits
    {
        int Count = 0;
        int Patience = 0;      // visits until running work is cancelled
        bool IsAtWork = false; // one of its controls has been used and is not done yet
    };
    std::map<const QObject*, TVisits> FVisits; // to the dialogs that are open
};

// Writes a line that the run is searched for.
void ReportFind(const QString& What);
