#include "core/program/VersionInfo.h"

#include "core/text/FormatText.h"
#include "core/text/NumberText.h"

std::optional<TVersionInfo> TVersionInfo::FromText(const QString& Text)
{
    const QStringList Parts = Text.split('.');
    TVersionInfo Version;
    int* const Numbers[] = {&Version.Major, &Version.Minor, &Version.UpdatePack, &Version.Build};
    if (Parts.size() != std::ssize(Numbers))
        return {};
    for (int I = 0; I < std::ssize(Numbers); ++I)
        if (!TryStrToInt(Parts[I], *Numbers[I]))
            return {};
    return Version;
}

QString TVersionInfo::Text() const
{
    return FormatText(u"%d.%d.%d.%d", Major, Minor, UpdatePack, Build);
}

TVersionInfo ProgramVersion()
{
    return *TVersionInfo::FromText(SORVIK_VERSION);
}
