/*
 * Starts the program as a separate process and operates it through a local socket. The program is
 * told by its environment to load a plug-in and where to connect; after that, requests go out as
 * variant lists. Looking, pictures and the clipboard wait for an answer, whereas mouse and keys
 * are sent without one, so their effect has to be awaited with Find or WaitUntil. Whatever goes
 * wrong ends in Fail, which throws.
 */
#include "ProgramUser.h"

#include "core/text/MarkupText.h"
#include "support/MenuTexts.h"
#include "support/OwnUser.h"

#include <QDataStream>
#include <QDeadlineTimer>
#include <QDir>
#include <QLocalSocket>
#include <QThread>

namespace {

// For a machine that is busy with other tests; nothing takes as long otherwise.
constexpr int LongestWait = 60'000;
constexpr int BetweenLooks = 20;

// As the user reads it, without mnemonics and markup.
QString PlainText(QString Text)
{
    Text = WithoutMarkupMark(Text.remove('&'));
    return HasMarkup(Text) ? MarkupToPlainText(Text) : Text;
}

bool IsMeant(const TOnScreen& Item, const QString& What)
{
    return Item.Name == What || Item.Class == What || Item.Text == What;
}

} // namespace

TProgramUser::TProgramUser(const QString& Home, const QStringList& Arguments, const QStringList& Starter)
{
    // Must listen before the program starts, as the program is the one that connects.
    FServer.listen(Home + "/test");
    QProcessEnvironment Environment = QProcessEnvironment::systemEnvironment();
    Environment.insert("HOME", Home);
    // Keeps the settings of whoever runs the tests out of reach.
    for (const char* Folder : UserVariables())
        Environment.insert(Folder, Home);
    Environment.insert("QT_PLUGIN_PATH", PLUGIN_FOLDER);
    Environment.insert("QT_QPA_GENERIC_PLUGINS", "remoteuser:" + FServer.fullServerName());
    FProgram.setProcessEnvironment(Environment);
    FProgram.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    // The first entry is what gets started: the starter if there is one, with the program and its
    // arguments passed on to it, or else the program itself.
    QStringList Command = Starter + QStringList(PROGRAM_FILE) + Arguments;
    const QString Program = Command.takeFirst();
    FProgram.start(Program, Command);
    if (!FProgram.waitForStarted() || !FServer.waitForNewConnection(LongestWait))
        Fail("The program does not start.");
    FSocket = FServer.nextPendingConnection();
}

TProgramUser::~TProgramUser()
{
    FProgram.kill();
    FProgram.waitForFinished();
}

void TProgramUser::Begin(const QString& Step)
{
    // Taken before the name changes, so the picture shows how the former step ended and bears its
    // name.
    KeepPicture();
    FStep = Step;
}

void TProgramUser::Fail(const QString& What)
{
    // Taking the picture asks the program, which can fail and come back here. The flag is set
    // first, so the second call goes straight to the exception.
    if (!std::exchange(FHasFailed, true))
        KeepPicture();
    throw std::runtime_error(("In the step \"" + FStep + "\": " + What).toStdString());
}

void TProgramUser::KeepPicture()
{
    const QString Folder = qEnvironmentVariable("SORVIK_SCREENSHOTS");
    if (Folder.isEmpty() || !FSocket || FProgram.state() != QProcess::Running)
        return;
    static int Number = 0; // goes on when the program is started again
    QDir().mkpath(Folder);
    Picture().save(QString("%1/%2 %3.png").arg(Folder).arg(++Number, 2, 10, QChar('0')).arg(FStep));
}

// --- Seeing

QList<TOnScreen> TProgramUser::Look()
{
    QList<TOnScreen> Seen;
    for (const QVariant& Each : Ask({"look"})) {
        const QVariantList Item = Each.toList();
        // The positions are the order in which the program sends the fields; both sides must agree
        // on them.
        Seen += {.Name = Item[0].toString(),
                 .Text = PlainText(Item[1].toString()),
                 .Value = Item[2].toString(),
                 .Place = Item[3].toRect(),
                 .IsEnabled = Item[4].toBool(),
                 .IsChecked = Item[5].toBool(),
                 .Class = Item[6].toString()};
    }
    return Seen;
}

TOnScreen TProgramUser::Find(const QString& What, int After)
{
    TOnScreen Found;
    WaitUntil("There is no \"" + What + "\".", [&] {
        int Skipped = 0;
        for (const TOnScreen& Item : Look())
            if (Item.IsEnabled && IsMeant(Item, What) && Skipped++ == After)
                return std::exchange(Found, Item).Place == Item.Place; // a new window may still move
        return false;
    });
    return Found;
}

void TProgramUser::WaitUntil(const QString& Otherwise, const std::function<bool()>& Holds)
{
    // The condition is tested before the time, so it is tried at least once, and once more after
    // the last pause.
    for (const QDeadlineTimer Patience(LongestWait); !Holds(); QThread::msleep(BetweenLooks))
        if (Patience.hasExpired())
            Fail(Otherwise);
}

QImage TProgramUser::Picture()
{
    return QImage::fromData(Ask({"picture"}).value(0).toByteArray());
}

QString TProgramUser::Clipboard()
{
    return Ask({"clipboard"}).value(0).toString();
}

QByteArray TProgramUser::TakeOutput()
{
    FProgram.waitForReadyRead(0); // no event loop runs here
    return FProgram.readAllStandardOutput();
}

// --- Doing

void TProgramUser::Click(const QString& What, int After)
{
    ClickAt(Find(What, After).Place.center());
}

void TProgramUser::Tick(const QString& What)
{
    const QRect Row = Find(What).Place;
    // Near the left edge, where the box is; the centre of the row would hit its text.
    ClickAt({Row.left() + 8, Row.center().y()});
}

void TProgramUser::MoveTo(const QPoint& Place)
{
    Send({"move", Place});
}

void TProgramUser::ClickAt(const QPoint& Place)
{
    for (const char* Act : {"move", "press", "release"})
        Send({Act, Place});
}

void TProgramUser::DoubleClickAt(const QPoint& Place)
{
    for (const char* Act : {"move", "press", "second click"})
        Send({Act, Place});
}

void TProgramUser::Choose(const QStringList& Items)
{
    // Click waits for its item, so a submenu has time to open before the next click.
    for (const QString& Item : Items)
        Click(Item);
}

void TProgramUser::Press(Qt::Key Key, Qt::KeyboardModifiers Modifiers)
{
    Send({"key", int(Key), int(Modifiers)});
}

void TProgramUser::Write(const QString& Text)
{
    // Selects the old text, so that the new one replaces it.
    Press(Qt::Key_A, Qt::ControlModifier);
    Send({"text", Text});
}

void TProgramUser::WaitForEnd()
{
    if (!FProgram.waitForFinished(LongestWait))
        Fail("The program does not end.");
    if (FProgram.exitStatus() != QProcess::NormalExit || FProgram.exitCode() != 0)
        Fail(QString("The program ended with code %1.").arg(FProgram.exitCode()));
}

// --- The connection to the program

void TProgramUser::Send(const QVariantList& Request)
{
    QDataStream Stream(FSocket);
    Stream << Request;
    // flush also returns false when there is nothing left to write, so only a lost connection
    // counts as a failure.
    if (!FSocket->flush() && FSocket->state() != QLocalSocket::ConnectedState)
        Fail("The program is gone.");
}

QVariantList TProgramUser::Ask(const QVariantList& Request)
{
    Send(Request);
    QDataStream Stream(FSocket);
    while (true) {
        QVariantList Answer;
        // An answer such as a picture can arrive in pieces. If it is incomplete, the commit fails
        // and puts the bytes back, and the next round reads from the start again.
        Stream.startTransaction();
        Stream >> Answer;
        if (Stream.commitTransaction())
            return Answer;
        if (!FSocket->waitForReadyRead(LongestWait))
            Fail(FSocket->state() == QLocalSocket::ConnectedState ? "The program does not respond."
                                                                  : "The program is gone.");
    }
}
