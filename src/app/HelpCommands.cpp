/*
 * Carries out the commands of the Help menu: opening manuals and web pages, and collecting facts
 * about the graphics card and the system for support. Addresses are read from the settings at each
 * use, so a change there works at once. Both kinds of document go through OpenDocument, which
 * reports a failed launch. The graphics report is put together from separate lists of lines and
 * joined at the end.
 */
#include "app/HelpCommands.h"

#include "core/program/ProgramInfo.h"
#include "core/program/ProgramLaunch.h"
#include "core/text/Translate.h"
#include "platform/Desktop.h"
#include "platform/SettingsStore.h"
#include "render/gl/OpenGLSupport.h"
#include "widgets/Clipboard.h"
#include "widgets/MessageBoxes.h"

#include <QDir>
#include <QGuiApplication>
#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QOpenGLFunctions>
#include <QScreen>
#include <QThread>

namespace {

// Spaces around the value are removed, so one that holds nothing else counts as not set. The
// callers test for an empty result.
QString AddressOf(const QString& Name)
{
    return TSettingsStore::User().ReadString("Output\\Addresses", Name).trimmed();
}

void OpenDocument(const QString& FileNameOrAddress, const QString& Caption)
{
    if (!ShellLaunch(FileNameOrAddress))
        ShowErrorMessage(TranslateFormat("No program was found to open %s.", FileNameOrAddress), Caption);
}

void OpenAddress(const QString& Name, const QString& Caption)
{
    const QString Address = AddressOf(Name);
    if (Address.isEmpty())
        ShowInfoMessage(TranslateText("No web address has been set for this in the program's settings."),
                        Caption);
    else
        OpenDocument(Address.contains("://") ? Address : "https://" + Address, Caption);
}

QString ManualOf(const QString& Language)
{
    return QCoreApplication::applicationDirPath() + "/Manuals/" + EnglishLanguageName(Language) +
           "/Contents.pdf";
}

QStringList SystemSummary()
{
    return {"[System Summary]",
            "Program: " + ProgramBuild(),
            "OS: " + QSysInfo::prettyProductName(),
            "Kernel: " + QSysInfo::kernelType() + u' ' + QSysInfo::kernelVersion(),
            QString("Processor: %1, %2 threads")
                .arg(QSysInfo::currentCpuArchitecture())
                .arg(QThread::idealThreadCount()),
            QString("Qt: %1, %2").arg(qVersion(), QGuiApplication::platformName())};
}

// Makes a small OpenGL context of its own, so the facts are available even when no view is open.
// If that fails, one line says so and the screens are still listed.
QStringList DisplaySummary()
{
    QStringList Lines{"[Display]"};
    QOffscreenSurface Surface;
    Surface.create();
    // Declared after Surface and therefore destroyed before it, since the context is current on
    // that surface.
    QOpenGLContext Context;
    if (Context.create() && Context.makeCurrent(&Surface)) {
        constexpr std::pair<const char*, GLenum> Texts[] = {
            {"Vendor: ", GL_VENDOR},
            {"Renderer: ", GL_RENDERER},
            {"OpenGL: ", GL_VERSION},
            {"Shading language: ", GL_SHADING_LANGUAGE_VERSION}};
        // glGetString returns null for a name it can't answer, and fromUtf8 makes an empty text of
        // that, so the label then stands alone.
        for (const auto& [Label, Name] : Texts)
            Lines << Label + QString::fromUtf8(
                                 reinterpret_cast<const char*>(Context.functions()->glGetString(Name)));
    } else {
        Lines << "OpenGL: not available";
    }
    // Qt gives the size in logical pixels: a screen listed as 1280 x 800 with scale 2 has about
    // 2560 x 1600 real ones.
    for (const QScreen* Screen : QGuiApplication::screens())
        Lines << QString("Screen: %1 x %2, %3 bits, scale %4")
                     .arg(Screen->size().width())
                     .arg(Screen->size().height())
                     .arg(Screen->depth())
                     .arg(Screen->devicePixelRatio());
    return Lines;
}

} // namespace

void OnManualClick()
{
    const QString Caption = TranslateText("Manuals");
    // The user's language comes first, and the first manual that exists is opened. If both are
    // missing, the message below names the file in the user's language.
    for (const QString& Manual : {ManualOf(StoredLanguage()), ManualOf({})})
        if (QFileInfo::exists(Manual))
            return OpenDocument(Manual, Caption);
    ShowInfoMessage(TranslateFormat("The manuals are not installed: %s was not found.",
                                    QDir::toNativeSeparators(ManualOf(StoredLanguage()))),
                    Caption);
}

void OpenWebSite()
{
    OpenAddress("WebSite", TranslateText("Web site"));
}

void OpenInstructionMovies()
{
    OpenAddress("InstructionMovies", TranslateText("Instruction movies"));
}

// The labels are not translated, so the report reads the same in every language of the program.
QString GraphicsCardInformation()
{
    const TOpenGLRenderSettings Stored;
    const QString Rule(65, u'=');
    QStringList Lines{Rule,
                      "Used settings:",
                      "AA mode = " + CaptionOf(Stored.AAMode()),
                      "Render mode = " + QString::number(Stored.HardwareMode()),
                      Rule,
                      "Card support:",
                      OpenGLSupportInstance().GetOpenGlSupportList().remove(u'\r'),
                      Rule,
                      "System information:"};
    Lines += SystemSummary() + DisplaySummary();
    // A system that yields no such report gets no heading for it either.
    if (const QString Report = SystemReport(); !Report.isEmpty())
        Lines << Rule << "MSInfo:" << Report;
    return Lines.join(u'\n') + u'\n';
}

void CopyGraphicsCardInformation()
{
    // Without this return the message would claim a copy that was not made.
    if (!PutOnClipboard(GraphicsCardInformation()))
        return;
    const QString Support = AddressOf("Support");
    // The request names the support address when the settings have one, and otherwise speaks of
    // support in general.
    ShowInfoMessage(TranslateText("Your graphics card information is now copied to the clipboard.") + u'\n' +
                        (Support.isEmpty() ? TranslateText("Please paste it into your message to support.")
                                           : TranslateFormat("Please send it to %s.", Support)),
                    TranslateText("Graphics card information"));
}
