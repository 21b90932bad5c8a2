#include "platform/Desktop.h"

#include <QDir>
#include <QProcess>
#include <QSettings>
#include <QTemporaryDir>
#include <QTextStream>
#include <QThread>

namespace {

// "MSInfo32", which comes with Windows.
QString InformationTool()
{
    const QSettings Tools(R"(HKEY_LOCAL_MACHINE\Software\Microsoft\Shared Tools)", QSettings::NativeFormat);
    const QString Tool = Tools.value("MSInfo/Path").toString();
    if (!Tool.isEmpty())
        return Tool;
    const QSettings Folders(R"(HKEY_LOCAL_MACHINE\Software\Microsoft\Shared Tools Location)",
                            QSettings::NativeFormat);
    const QString Folder = Folders.value("MSInfo").toString();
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
