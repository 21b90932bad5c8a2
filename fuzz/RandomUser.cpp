#include "RandomInput.h"
#include "ViewCheck.h"
#include "WindowUser.h"
#include "app/Application.h"
#include "app/MainWindow.h"
#include "core/program/Toggles.h"
#include "materials/MaterialClient.h"
#include "materials/MaterialList.h"
#include "render/gl/OffscreenContext.h"
#include "storage/quantities/UnitsTable.h"
#include "support/LeakSearch.h"
#include "widgets/FormPosition.h"
#include "widgets/MessageBoxes.h"
#include "widgets/ProgramStyle.h"
#include "widgets/TaskProgress.h"

#include <QElapsedTimer>
#include <QFile>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <clocale>
#include <cstdio>

// Uses the program's windows at random: menus, keys, text commands, mouse, dialogs, steps, views and projects
// of all sample kinds, also while it loads, prints or records. A crash, a hang, an unexpected exception or
// error message and a warning from Qt are finds, and so is a view that at the end looks otherwise than a
// fresh one. From the root of the sources:
//
//   cmake --build --preset sanitize --target random-user
//   scripts/display build/sanitize/bin/random-user 400 1 8        400 actions for each of the seeds 1 to 8
//   scripts/display build/sanitize/bin/random-user replay random-7.log
//   scripts/display build/sanitize/bin/random-user shorten random-7.log "Qt: "
//
// Each seed writes random-SEED.log, with every action before it runs. Shortening leaves out what the first
// find with that text does not need, and writes the rest beside the log. Each process needs a display of its
// own, because they take the focus from each other.

namespace {

constexpr int HangSeconds = 300; // without a new line in the log, on a busy machine

// --- The process that uses the windows

void NoteMessage(QtMsgType Type, const QMessageLogContext&, const QString& Text)
{
    // Without a window manager, a desktop or a printer
    static const QRegularExpression Harmless(
        "^(This plugin does not support|QStandardPaths: |QPageSetupDialog: Cannot be used on non-native|"
        "Unable to detect a launcher|ShellExecute )");
    if (Type >= QtWarningMsg && !Text.contains(Harmless))
        ReportFind("Qt: " + Text);
    else
        std::printf("    %s\n", Text.toUtf8().constData());
}

std::vector<TUserAction> ReadActions(const QString& LogFile)
{
    std::vector<TUserAction> Actions;
    QFile File(LogFile);
    if (!File.open(QIODevice::ReadOnly | QIODevice::Text))
        throw std::runtime_error("Cannot read " + LogFile.toStdString());
    static const QRegularExpression Line("^(\\d+) (.*)$");
    for (const QString& Text : QString::fromUtf8(File.readAll()).split('\n'))
        if (const auto Match = Line.match(Text); Match.hasMatch())
            Actions.push_back({Match.captured(1).toULongLong(), Match.captured(2)});
    return Actions;
}

// In the current folder. Arguments are a number of actions and a seed, or a log to replay.
int UseWindows(int ArgumentCount, char** Arguments)
{
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    QHashSeed::setDeterministicGlobalSeed();
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QCoreApplication::setAttribute(Qt::AA_DontUseNativeDialogs); // it can't use those of Windows
    QSurfaceFormat::setDefaultFormat(SvkSurfaceFormat());
    TSvkApplication Application(ArgumentCount, Arguments);
    Application.setQuitOnLastWindowClosed(false);
    std::setlocale(LC_NUMERIC, "C");
    qInstallMessageHandler(NoteMessage);
    QApplication::setStyle(new TProgramStyle);
    SetFormPositionRoot("Output\\FormPos\\");
    TfrmTaskProgress::Install();
    CreateUnitsFile();
    RegisterMaterialClasses();
    InitOutputMaterialClient(true, false);
    GetMaterialClient().Confirm = AskYesNo;

    OverrideToggle("OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS", true); // for the older samples

    TKnvOutMainForm Form;
    Form.resize(1500, 950);
    Form.show();
    TWindowUser User(Form, QDir::current());
    const QString First = Application.arguments().at(2), Second = Application.arguments().value(3);
    std::function<std::optional<TUserAction>()> Next;
    if (Second.isEmpty())
        Next = [Actions = ReadActions(First), Index = std::size_t(0)]() mutable {
            return Index < Actions.size() ? std::optional(Actions[Index++]) : std::nullopt;
        };
    else
        Next = [&User, Left = First.toInt(), Random = TRandom(Second.toULongLong())]() mutable {
            if (Left-- == 0)
                return std::optional<TUserAction>();
            TRandom Choice(Random());
            const std::uint64_t Seed = Choice();
            return std::optional<TUserAction>({Seed, User.Choose(Choice)});
        };
    User.Start(Next, [&] {
        CheckViews(Form);
        Form.Projects().Clear();
        QTimer::singleShot(0, qApp, &QCoreApplication::quit);
    });
    const int ExitCode = TSvkApplication::exec();
    std::puts("END");
    std::fflush(stdout); // Wine may lose it when other threads end
    return ExitCode;
}

// --- The process that watches it

struct TOutcome
{
    int ActionCount = 0;
    QStringList Finds;
};

TOutcome Watch(const QStringList& Arguments, const QString& LogFile)
{
    const QTemporaryDir Home;
    QProcess Process;
    QProcessEnvironment Environment = QProcessEnvironment::systemEnvironment();
    for (const char* Name : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_RUNTIME_DIR", "APPDATA"})
        Environment.insert(Name, Home.path());
    if (QSysInfo::kernelType() == "linux")       // elsewhere, the libraries lie there
        Environment.insert("PATH", Home.path()); // so that no other program starts
    Environment.insert("ASAN_OPTIONS", "handle_abort=1:" + qEnvironmentVariable("ASAN_OPTIONS"));
    Process.setProcessEnvironment(Environment);
    QDir(Home.path()).mkpath("projects/work"); // below it, so that "../x" stays inside
    Process.setWorkingDirectory(Home.filePath("projects/work"));
    Process.setProcessChannelMode(QProcess::MergedChannels);
    Process.setStandardOutputFile(LogFile);
    Process.start(QCoreApplication::applicationFilePath(), QStringList("use") + Arguments);

    QStringList Finds;
    QElapsedTimer Quiet;
    Quiet.start();
    for (qint64 Size = -1; !Process.waitForFinished(500) && Process.state() != QProcess::NotRunning;) {
        if (const qint64 NewSize = QFileInfo(LogFile).size(); NewSize != std::exchange(Size, NewSize))
            Quiet.restart();
        if (Quiet.elapsed() < HangSeconds * 1000)
            continue;
        Finds += "hangs";
        // On Linux, for the stack trace
        if (QProcess::execute("sh", {"-c", QString("kill -ABRT %1").arg(Process.processId())}) == 0 &&
            Process.waitForFinished(60000))
            break;
        Process.kill();
    }

    TOutcome Outcome{int(ReadActions(LogFile).size()), {}};
    QFile Log(LogFile);
    if (!Log.open(QIODevice::ReadOnly | QIODevice::Text))
        throw std::runtime_error("Cannot read " + LogFile.toStdString());
    const QString Text = QString::fromUtf8(Log.readAll()).replace(Home.path(), "~"); // another one each time
    static const QRegularExpression Find("^(?:FIND|SUMMARY:) (.*)$", QRegularExpression::MultilineOption);
    for (const auto& Match : Find.globalMatch(Text))
        Finds += Match.captured(1);
    if (Finds.isEmpty() && (Process.exitCode() != 0 || !Text.contains("\nEND\n")))
        Finds += QString("ended with code %1").arg(Process.exitCode());
    Finds.removeDuplicates();
    Outcome.Finds = Finds;
    return Outcome;
}

// Leaves out runs of actions, halved again and again, as long as the find stays.
void Shorten(const QString& LogFile, const QString& Text)
{
    const QString Trial = LogFile + ".trial", Result = LogFile + ".short";
    const auto Finds = [&](const std::vector<TUserAction>& Actions, const QString& Searched) {
        QFile File(Trial);
        if (!File.open(QIODevice::WriteOnly))
            throw std::runtime_error("Cannot write " + Trial.toStdString());
        for (const TUserAction& Each : Actions)
            File.write(QString("%1 %2\n").arg(Each.Seed).arg(Each.Text).toUtf8());
        File.close();
        const QStringList Found = Watch({QFileInfo(Trial).absoluteFilePath()}, Trial + ".log").Finds;
        return Searched.isEmpty() ? Found.filter(Text).value(0) : Found.filter(Searched).value(0);
    };
    std::vector<TUserAction> Actions = ReadActions(LogFile);
    const QString Searched = Finds(Actions, {});
    if (Searched.isEmpty())
        throw std::runtime_error("A replay finds nothing.");
    std::printf("Searching for: %s\n", Searched.toUtf8().constData());
    for (std::size_t Length = (Actions.size() + 1) / 2; Length > 0;
         Length = Length == 1 ? 0 : (Length + 1) / 2)
        for (std::size_t End = Actions.size(); End > 0;) {
            const std::size_t First = End > Length ? End - Length : 0;
            std::vector<TUserAction> Fewer = Actions;
            Fewer.erase(Fewer.begin() + First, Fewer.begin() + End);
            if (!Finds(Fewer, Searched).isEmpty()) {
                Actions = std::move(Fewer);
                std::printf("%zu actions\n", Actions.size());
            }
            End = First;
        }
    Finds(Actions, Searched);
    QFile::remove(Result);
    QFile::rename(Trial, Result);
    std::printf("The rest is in %s\n", Result.toUtf8().constData());
}

} // namespace

int main(int ArgumentCount, char** Arguments)
{
    const QString Verb = ArgumentCount > 1 ? Arguments[1] : "";
    if (Verb == "use")
        return UseWindows(ArgumentCount, Arguments);
    const QCoreApplication Application(ArgumentCount, Arguments);
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    const QStringList Words = Application.arguments().mid(1);
    int FindCount = 0;
    const auto Report = [&](const QString& LogFile, const TOutcome& Outcome) {
        std::printf("%s: %d actions, %d finds\n", LogFile.toUtf8().constData(), Outcome.ActionCount,
                    int(Outcome.Finds.size()));
        for (const QString& Find : Outcome.Finds)
            std::printf("  %s\n", Find.left(300).toUtf8().constData());
        FindCount += int(Outcome.Finds.size());
    };
    if (Words.size() >= 2 && Verb == "shorten") {
        Shorten(Words[1], Words.value(2));
    } else if (Words.size() == 2 && Verb == "replay") {
        const QString LogFile = Words[1] + ".replay";
        Report(LogFile, Watch({QFileInfo(Words[1]).absoluteFilePath()}, LogFile));
    } else if (Words.size() == 3 && Verb.toInt() > 0) {
        for (int Seed = Words[1].toInt(); Seed <= Words[2].toInt(); ++Seed) {
            const QString LogFile = QString("random-%1.log").arg(Seed);
            Report(LogFile, Watch({Verb, QString::number(Seed)}, LogFile));
        }
    } else {
        std::puts("random-user ACTIONS FIRST-SEED LAST-SEED | replay LOG | shorten LOG [TEXT]");
        return 2;
    }
    return FindCount > 0;
}
