#include "platform/Desktop.h"

#include <QDir>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QTextStream>
#include <QThread>

#include <windows.h>

// Drivers look for these in the program's file. Laptops with two graphics cards then use the faster one.
extern "C" {
__declspec(dllexport) unsigned long NvOptimusEnablement = 1;
__declspec(dllexport) int AmdPowerXpressRequestHighPerformance = 1;
}

namespace {

QString ReadSystemSetting(const wchar_t* Key, const wchar_t* Name)
{
    wchar_t Text[MAX_PATH];
    DWORD Size = sizeof(Text);
    return RegGetValueW(HKEY_LOCAL_MACHINE, Key, Name, RRF_RT_REG_SZ, nullptr, Text, &Size) == ERROR_SUCCESS
               ? QString::fromWCharArray(Text)
               : QString();
}

// "MSInfo32", which comes with Windows.
QString InformationTool()
{
    const QString Tool = ReadSystemSetting(LR"(Software\Microsoft\Shared Tools\MSInfo)", L"Path");
    if (!Tool.isEmpty())
        return Tool;
    const QString Folder = ReadSystemSetting(LR"(Software\Microsoft\Shared Tools Location)", L"MSInfo");
    return Folder.isEmpty() ? Folder : Folder + "/MSInfo32.exe";
}

// Both sections, or everything where they have other names, as on a Japanese Windows.
QString SummaryAndDisplay(const QString& Report)
{
    QString Kept;
    bool IsKept = true, HasSection = false;
    for (const QString& Line : Report.split(u'\n')) {
        if (Line.size() >= 3 && Line.startsWith(u'[') && Line.endsWith(u']')) {
            IsKept = Line == "[System Summary]" || Line == "[Display]";
            HasSection |= IsKept;
        }
        if (IsKept)
            Kept += Line + u'\n';
    }
    return HasSection ? Kept : Report;
}

} // namespace

QString LoginName()
{
    return qEnvironmentVariable("USERNAME");
}

QString FirstFolder()
{
    return QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
}

void LeaveCurrentFolder()
{
    QDir::setCurrent(QDir::homePath());
}

QString WidgetStyle()
{
    return "fusion"; // Qt's styles for Windows 10 stay light when the desktop is dark
}

QString IconsPackage()
{
    return {};
}

bool HasReliableFileDialogs()
{
    return true;
}

bool IsAltGrCtrlAlt()
{
    return true;
}

QString SystemReport()
{
    const QString Tool = InformationTool();
    const QTemporaryDir Folder;
    if (!QFileInfo(Tool).isFile() || !Folder.isValid())
        return {};
    QFile Report(Folder.filePath("Report.txt"));
    QProcess::execute(
        Tool, {"/report", QDir::toNativeSeparators(Report.fileName()), "/categories", "+ComponentsDisplay"});
    // A second process may write it.
    constexpr int ShortestReport = 11, Patience = 60;
    for (int Seconds = 0; Seconds < Patience && Report.size() < ShortestReport; ++Seconds)
        QThread::sleep(1);
    return Report.open(QFile::ReadOnly | QFile::Text) ? SummaryAndDisplay(QTextStream(&Report).readAll())
                                                      : QString();
}
