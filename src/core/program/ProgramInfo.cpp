#include "core/program/ProgramInfo.h"

#include "core/program/Toggles.h"
#include "core/text/Translate.h"

TProgramInfo GetProgramInfo()
{
    return {QStringLiteral("Sorvik"), TranslateText("Output"), ProgramVersion(), 2026, 2026};
}

QString TProgramInfo::ShortVersion() const
{
    return Version.Minor > 0 ? FormatText(u"%d.%.2d", Version.Major, Version.Minor)
                             : QString::number(Version.Major);
}

QString TProgramInfo::Caption() const
{
    const QString Name = TranslateText("SORVIK Output");
    return IsToggleOn("DISPLAY_BUILD_IN_CAPTION") ? Name + " V" + Version.Text()
                                                  : Name + ' ' + ShortVersion();
}

QString TProgramInfo::Years() const
{
    return FirstYear < LastYear ? FormatText(u"%d-%d", FirstYear, LastYear) : QString::number(FirstYear);
}
