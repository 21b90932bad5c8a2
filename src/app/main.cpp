/*
 * Starts the program, runs its event loop and returns the exit code. Requests that can be answered
 * in the terminal end it before any application object exists. After that the order matters:
 * settings that Qt reads while it constructs the application come first, then crash reporting,
 * language and message handlers, then the checks that may end the start, and last the main window.
 * The project arguments are read early but handed over only once the event loop runs.
 */
#include "app/Application.h"
#include "app/CommandLine.h"
#include "app/CrashReportWindow.h"
#include "app/Disclaimer.h"
#include "app/MainWindow.h"
#include "app/Splash.h"
#include "core/program/Log.h"
#include "core/program/Toggles.h"
#include "core/text/Translate.h"
#include "materials/MaterialClient.h"
#include "materials/MaterialList.h"
#include "platform/CrashReport.h"
#include "platform/Desktop.h"
#include "platform/Heap.h"
#include "platform/SettingsStore.h"
#include "platform/SoftwareDrawing.h"
#include "render/gl/OffscreenContext.h"
#include "render/gl/OpenGLSupport.h"
#include "results/FailedQuery.h"
#include "selftest/BuiltInTests.h"
#include "storage/quantities/UnitsTable.h"
#include "widgets/FormPosition.h"
#include "widgets/LanguageDialog.h"
#include "widgets/MessageBoxes.h"
#include "widgets/Pictures.h"
#include "widgets/ProgramStyle.h"
#include "widgets/TaskProgress.h"

#include <QFileInfo>
#include <QImageReader>
#include <QLibraryInfo>
#include <QTimer>
#include <QTranslator>
#include <QUrl>

#include <clocale>

extern const TSourceRevision BuiltRevision; // written by cmake/Revision.cmake

namespace {

QStringList ProjectArguments()
{
    // The first entry is the program itself. Toggles are removed before the first remaining
    // argument is taken for the project.
    QStringList Arguments = QCoreApplication::arguments().mid(1);
    Arguments.removeIf([](const QString& Argument) { return Argument.startsWith("--"); }); // toggles
    // A relative path would lose its meaning once main leaves the current folder. "@" and file
    // URLs are passed on unchanged.
    if (!Arguments.isEmpty() && Arguments[0] != "@" && !QUrl(Arguments[0]).isLocalFile())
        Arguments[0] = QFileInfo(Arguments[0]).absoluteFilePath();
    return Arguments;
}

} // namespace

int main(int ArgumentCount, char** Arguments)
{
    SourceRevision() = BuiltRevision;
    if (AnswerInTerminal({Arguments, std::size_t(ArgumentCount)}))
        return 0;
    ReserveHeap();
    // Views are moved between windows and share their GPU resources.
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    // With shared contexts, the application creates the global one in its constructor, so the
    // default format has to be set before that.
    QSurfaceFormat::setDefaultFormat(SvkSurfaceFormat());
    // Exists just while the application is being constructed; the reset below ends it.
    std::optional<TDisplayNotice> Notice(std::in_place);
    TSvkApplication Application(ArgumentCount, Arguments);
    Notice.reset();
    // Must precede LeaveCurrentFolder, because relative paths are resolved against the folder that
    // the user started from.
    const QStringList Parameters = ProjectArguments();
    LeaveCurrentFolder();
    AddReportLines(
        [] { return ProgramBuild() + '\n' + QSysInfo::prettyProductName() + ", Qt " + qVersion(); });
    AddReportLines(TakeFailedQuery);
    WatchForCrashes();
    // Has to follow the construction of the application, since Qt takes over the locale of the
    // environment there on Unix. A decimal comma would otherwise reach C functions such as strtod.
    std::setlocale(LC_NUMERIC, "C"); // libraries read and write files; people see QLocale
    QApplication::setStyle(new TProgramStyle);
    QApplication::setWindowIcon(SvkIcon("logo"));

    if (!IsToggleOn("TRANSLATION_OFF")) // then nobody is asked either
        InitTranslation(TFrmChooseLanguage::GetLanguage());
    // Installing a translator does not hand over its ownership, so it lives in main until the
    // event loop has ended.
    QTranslator ToolkitTexts; // of file dialogs and standard buttons, where they are installed
    if (IsTranslationActive() && ToolkitTexts.load(QLocale(StoredLanguage()), "qtbase", "_",
                                                   QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(&ToolkitTexts);
    RegisterBuiltInTests();
    SetFormPositionRoot("Output\\FormPos\\");
    TfrmTaskProgress::Install();
    LogSettings().ShowAlert = ShowInfoMessage;
    TSettingsStore::User().SetOnFailed([](const QString& FileName) {
        ShowErrorMessage(TranslateFormat("The file %s could not be saved.", FileName),
                         TranslateText("Error"));
    });

    // Without OpenGL and its framebuffer objects, the first window would end the program.
    const QOpenGLContext* Shared = QOpenGLContext::globalShareContext();
    if (!Shared || !Shared->isValid() || !OpenGLSupportInstance().SupportFBO) {
        ShowErrorMessage(
            TranslateText("Pictures need OpenGL, which this computer does not offer.") + "\n\n" +
                TranslateFormat("Try to start the program with the environment variable %s, which draws "
                                "without the graphics card. From another computer, use a remote desktop "
                                "instead of forwarding single windows.",
                                SoftwareDrawingVariable()),
            TranslateText("Error"));
        return 1;
    }
    if (!QImageReader::supportedImageFormats().contains("svg"))
        ShowWarningMessage(
            IconsPackage().isEmpty()
                ? TranslateText("Icons cannot be shown. Please install the program again.")
                : TranslateFormat("Icons cannot be shown. Please install the package %s.", IconsPackage()),
            TranslateText("Warning"));
    const TProgramInfo Info = GetProgramInfo();
    if (const QString Report = TakeReportOfLastCrash(); !Report.isEmpty())
        TFrmCrashReport(TranslateText("The program ended unexpectedly the last time."), {}, Report).exec();
    // Not accepting is a normal end, hence exit code 0, unlike the 1 for missing OpenGL.
    if (!ShowDisclaimerIfNeeded(Info))
        return 0;
    CreateUnitsFile();
    RegisterMaterialClasses();
    InitOutputMaterialClient(true, false);
    GetMaterialClient().Confirm = AskYesNo;

    if (Parameters.isEmpty())
        ShowSplash(Info);
    TKnvOutMainForm MainForm;
    MainForm.show();
    // Runs when the event loop starts, with the window already shown. Capturing by reference works
    // because Parameters and MainForm outlive exec.
    QTimer::singleShot(0, &MainForm, [&] { MainForm.HandleStartupMessage(Parameters); });
    const int ExitCode = TSvkApplication::exec();
    TSettingsStore::User().Save(); // while a failure can still be shown
    FreeTestCoverage();
    return ExitCode;
}
