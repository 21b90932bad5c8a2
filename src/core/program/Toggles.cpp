#include "core/program/Toggles.h"

#include "core/program/ParametersParser.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QHash>
#include <QRegularExpression>

#include <mutex>

namespace {

constexpr const char* KnownToggles[] = {
    "DISPLAY_BUILD_IN_CAPTION",
    "EmptyGuid",
    "FORMAT_DISABLED",
    "FORMULA_EDITOR",
    "MATERIALS_COPY_VALUE_ON_MODEL_CHANGE",
    "MATERIALS_NO_DRAINAGETYPE_HINT",
    "MODEL_EXPLORER_NO_JSON",
    "NO_WARNING_FOR_INVALID_UDSM_DLL",
    "OUTPUT_ANIMATION_DECIMAL_NUMBERING",
    "OUTPUT_ANIMATION_KEEP_IMAGES",
    "OUTPUT_FORMULA_EDITOR_EXPERIMENTAL",
    "OUTPUT_HIDE_PHREATIC_LEVEL_PP",
    "OUTPUT_HIDE_PHREATIC_LEVEL_WL",
    "OUTPUT_KNOWS_FSD_FILE",
    "OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_FAIL",
    "OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS",
    "PRETEND_HYPERTHREADING",
    "TASKS_FORCE_SINGLE_THREAD",
    "TRANSLATION_OFF",
    // Without effect, but commands that start the program may have them.
    "DUMP_CROSSSECTIONS",
    "LINECROSS_SECTION_REFERENCE_CHECK",
    "NO_LINECROSSSECTION_EXCEPTIONS",
    "USE_CROSSSECTION_NONCURVED_OPTIMIZATION",
};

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

bool IsKnownToggle(const QString& Key)
{
    static const QRegularExpression Processors("^PRETEND_\\d+_CPUS$",
                                               QRegularExpression::CaseInsensitiveOption);
    return Processors.match(Key).hasMatch() || std::ranges::any_of(KnownToggles, [&](const char* Known) {
               return Key.compare(QLatin1String(Known), Qt::CaseInsensitive) == 0;
           });
}

bool IsToggleOn(const QString& Key)
{
    Q_ASSERT(IsKnownToggle(Key));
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
