#pragma once

#include <QString>

#include <compare>
#include <optional>

// The version of a program, as files and kernels note it.
struct TVersionInfo
{
    int Major = 0, Minor = 0, UpdatePack = 0, Build = 0;

    // Parses "1.2.3.4"; nullopt if the text is not a version.
    static std::optional<TVersionInfo> FromText(const QString& Text);
    QString Text() const;

    auto operator<=>(const TVersionInfo&) const = default;
};

// The version of the running program.
TVersionInfo ProgramVersion();
