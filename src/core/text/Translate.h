#pragma once

#include "core/text/FormatText.h"

#include <QHash>
#include <QString>
#include <QStringList>

#include <optional>

// The text in the chosen language; "\n" and "\t" written with a backslash become a line break and a tab.
QString TranslateText(const QString& Text);

// Translates the format before filling it, so that backslashes in the values are preserved.
template <typename... T> QString TranslateFormat(const QString& Format, const T&... Values)
{
    return FormatText(TranslateText(Format), Values...);
}

// The texts that TranslateText turns into this one, in English; the text itself if there are none. Different
// texts may have the same translation.
QStringList SourceTexts(const QString& Translated);

// Sets the language for the rest of the run: Language, or the stored one. Without either the texts stay
// English.
void InitTranslation(const QString& Language = {});
bool IsTranslationActive();
// Whether the chosen catalogue knows the text.
bool HasTranslation(const QString& Text);

// The texts of GNU gettext catalogues (.mo).
class TMessageCatalogue
{
public:
    // Merges a catalogue file, replacing existing translations of the same texts. Damaged entries are
    // skipped.
    void Add(const QByteArray& MoFile);

    // Returns nullopt if the text is unknown, or if its translation does not match the format's placeholders.
    std::optional<QString> Find(const QString& Text) const;
    // All texts with that translation, sorted.
    QStringList SourcesOf(const QString& Translated) const;
    qsizetype Count() const { return FTexts.size(); }

private:
    QHash<QString, QString> FTexts;
};

// The codes ("en", "ja") that have a catalogue: built in, or locale/CODE/LC_MESSAGES/default.mo beside the
// program, which takes precedence.
QStringList AvailableLanguages();
TMessageCatalogue LoadCatalogue(const QString& Language);

// The language stored for this installation; empty when the user has not chosen yet.
QString StoredLanguage();
void StoreLanguage(const QString& Language);
void DeleteStoredLanguage();
// "Japanese" for "ja"; "English" for an empty code.
QString EnglishLanguageName(const QString& Language);
