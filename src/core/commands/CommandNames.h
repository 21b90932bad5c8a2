#pragma once

#include <QString>

#include <span>

// A command of the command language that this program shares with the input program.
struct TCommandName
{
    const char* Name;
    const char* ShortName = "";
    const char* Caption = ""; // of its menu item; "&" marks the mnemonic
};

// All commands. Names are not unique: commands of different kinds of object may share one.
std::span<const TCommandName> CommandNames();

// Whether Text is the command's name or short name, case-insensitively.
bool MatchesCommandName(const TCommandName& Command, const QString& Text);
