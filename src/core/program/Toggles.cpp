#include "core/program/Toggles.h"

#include "core/program/ParametersParser.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QHash>

#include <mutex>

namespace {

struct TOverrides
{
    std::mutex Mutex;
    QHash<QString, bool> Toggles;
};

TOverrides& Overrides()
{
    static TOverrides Instance;
    return Instance;
}

} // namespace

bool IsToggleOn(const QString& Key)
{
    {
        const std::lock_guard Guard(Overrides().Mutex);
        const auto Found = Overrides().Toggles.constFind(Key.toLower());
        if (Found != Overrides().Toggles.constEnd())
            return *Found;
    }
    const TParametersParser& Parser = TParametersParser::GetParser();
    if (Parser.HasKey(Key))
        return Parser.GetParamBoolValue(Key, true);
    // Every parallel loop asks, and hardly anybody has this folder.
    static const QString Folder = QCoreApplication::applicationDirPath() + "/Toggles";
    return QFileInfo::exists(Folder) &&
           QDir(Folder).entryList(QDir::Files | QDir::Hidden).contains(Key, Qt::CaseInsensitive);
}

void OverrideToggle(const QString& Key, std::optional<bool> On)
{
    const std::lock_guard Guard(Overrides().Mutex);
    if (On)
        Overrides().Toggles[Key.toLower()] = *On;
    else
        Overrides().Toggles.remove(Key.toLower());
}
