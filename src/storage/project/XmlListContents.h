#pragma once

#include "platform/FileVersion.h"

#include <QByteArray>
#include <QString>

#include <algorithm>
#include <optional>
#include <vector>

// What a file of TXmlListFile holds. Items are cut out of its text, not rebuilt, so that they can be written
// back unchanged.
struct TXmlListContents
{
    enum class TState {
        Intact,
        Missing, // or empty
        Damaged, // Items are those before the damage
        Unreadable,
        NoList // a link leads to something else, which is not ours to replace
    };

    static constexpr int Indent = 2;

    // A large file takes seconds to parse, but not to compare with the items that it had last time.
    static TXmlListContents Read(const QString& FileName, const QString& RootName,
                                 const std::vector<QByteArray>& Former = {});
    // Nothing for what is no list, or not complete. Follows no link, and waits for nobody.
    static std::optional<TXmlListContents> ReadComplete(const QString& FileName, const QString& RootName);
    // Writes the file atomically. Returns false if Target is not as it was before, when Former was taken.
    // Throws EXmlListFile.
    [[nodiscard]] bool Write(const QString& Target, const QString& RootName,
                             const TFileVersion& Former) const;

    auto Count(const QByteArray& Item) const { return std::ranges::count(Items, Item); }
    bool Has(const QByteArray& Item) const { return Count(Item) > 0; }

    TState State = TState::Intact;
    QString FileName{};   // that was read
    QString RealName{};   // of the file itself, where that is a link
    QByteArray RootTag{}; // with the attributes that a newer program may have given it
    std::vector<QByteArray> Items{};
};
