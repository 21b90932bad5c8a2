#include "core/program/ProgramInfo.h"

#include "core/program/Toggles.h"
#include "core/text/Translate.h"

TSourceRevision& SourceRevision()
{
    static TSourceRevision Revision;
    return Revision;
}

TProgramInfo GetProgramInfo()
{
    return {.Package = QStringLiteral("Sorvik"),
            .Program = TranslateText("Output"),
            .Version = ProgramVersion(),
            .FirstYear = 2026,
            .LastYear = 2026,
            .Revision = SourceRevision().Number};
}

QString ProgramBuild()
{
    const auto& [Number, Commit] = SourceRevision();
    QString Build = "Sorvik Output " + ProgramVersion().Text();
    if (Number > 0)
        Build += ", revision " + QString::number(Number);
    return Commit.isEmpty() ? Build : Build + " (" + Commit + ')';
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
