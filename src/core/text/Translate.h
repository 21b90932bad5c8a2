#pragma once

#include "core/text/FormatText.h"

#include <QHash>
#include <QString>
#include <QStringList>

#include <optional>

// The text in the chosen language; "\n" and "\t" written with a backslash become a line break and a tab.
QString TranslateText(const QString& Text);

// Translates the format and then fills it, so that a backslash in a value stays what it is.
template <typename... T> QString TranslateFormat(const QString& Format, const T&... Values)
{
    return FormatText(TranslateText(Format), Values...);
}

// Chooses the language for the program's life: Language, or the stored one. Without either the texts stay
// English.
void InitTranslation(const QString& Language = {});
bool IsTranslationActive();
// Whether the chosen catalogue knows the text.
bool HasTranslation(const QString& Text);

// The texts of GNU gettext catalogues (.mo).
class TMessageCatalogue
{
public:
    // Takes over what a file has, in place of what was there for the same texts; damaged entries are passed
    // over.
    void Add(const QByteArray& MoFile);

    // Nothing when the text is unknown, or when its translation would break the places of a format.
    std::optional<QString> Find(const QString& Text) const;
    qsizetype Count() const { return FTexts.size(); }

private:
    QHash<QString, QString> FTexts;
};

// The codes ("en", "ja") for which there is a catalogue: built in, or as locale/CODE/LC_MESSAGES/default.mo
// beside the program. Where there are both, the latter counts first.
QStringList AvailableLanguages();
TMessageCatalogue LoadCatalogue(const QString& Language);

// The language stored for this installation; empty when the user has not chosen yet.
QString StoredLanguage();
void StoreLanguage(const QString& Language);
void DeleteStoredLanguage();
// "Japanese" for "ja"; "English" for an empty code.
QString EnglishLanguageName(const QString& Language);
