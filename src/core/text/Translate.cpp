/*
 * Translates the program's texts with gettext catalogues held in one global Translation.
 * InitTranslation fills it and has to run before the first lookup; until then texts come back in
 * English. LoadCatalogue merges the built-in catalogue and the one beside the program in that
 * order, so the latter wins text by text. Add admits a translation only if its placeholders match
 * the original's, which lets TranslateFormat fill it with the same values.
 */
#include "core/text/Translate.h"

#include "core/program/Toggles.h"
#include "platform/SettingsStore.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QLocale>
#include <QRegularExpression>
#include <QStringDecoder>
#include <QtEndian>

namespace {

// Set once at start-up, then only read.
struct TTranslation
{
    // True once a language is chosen, even if no catalogue was found for it.
    bool Active = false;
    TMessageCatalogue Catalogue;
};
TTranslation Translation;

// The kinds of the places of a format, each with its number: a translation may change their order, not their
// kinds.
QStringList Places(const QString& Format)
{
    // "%%" is matched as a whole, so that its second sign can't begin a place; it has no letter
    // and is skipped below. Width and precision are matched but not compared.
    static const QRegularExpression Place("%(?:%|(?:(\\d+):)?-?\\d*(?:\\.\\d+)?([A-Za-z]))");
    QStringList Kinds;
    int Next = 0;
    for (auto Match = Place.globalMatch(Format); Match.hasNext();) {
        const QRegularExpressionMatch Found = Match.next();
        if (Found.captured(2).isEmpty())
            continue;
        // A place without a number follows the one before it. "%s of %d" gives "0s" and "1d", and
        // so does "%1:d / %0:s" once sorted, so the two are interchangeable.
        const int Number = Found.captured(1).isEmpty() ? Next : Found.captured(1).toInt();
        Next = Number + 1;
        Kinds += QString::number(Number) + Found.captured(2).toLower();
    }
    Kinds.sort();
    return Kinds;
}

const QString LanguageGroup = "Language";

QString ProgramFolder()
{
    return QCoreApplication::applicationDirPath() + '/';
}

// Built-in catalogues, then those installed beside the program.
QStringList CatalogueFolders()
{
    return {":/locale/", ProgramFolder() + "locale/"};
}

QString CatalogueFile(const QString& Language)
{
    return Language + "/LC_MESSAGES/default.mo";
}

} // namespace

void TMessageCatalogue::Add(const QByteArray& MoFile)
{
    const auto Size = static_cast<std::uint64_t>(MoFile.size());
    if (Size < 20)
        return;
    // The file begins with a magic number, whose byte order tells that of all its other numbers.
    const bool BigEndian = qFromBigEndian<std::uint32_t>(MoFile.constData()) == 0x950412DE;
    const auto Number = [&](std::uint64_t Offset) -> std::uint64_t {
        // An offset beyond the end yields Size, which makes Bytes return an empty text for that
        // entry instead of reading outside the file.
        if (Offset + 4 > Size)
            return Size;
        const char* Place = MoFile.constData() + Offset;
        return BigEndian ? qFromBigEndian<std::uint32_t>(Place) : qFromLittleEndian<std::uint32_t>(Place);
    };
    // Of a plural entry only the first form.
    const auto Bytes = [&](std::uint64_t Entry) {
        // An entry is a length followed by an offset. Going through constData ends the text at its
        // first zero byte, which is what separates plural forms.
        const std::uint64_t Length = Number(Entry), Start = Number(Entry + 4);
        return Start + Length > Size
                   ? QByteArray()
                   : QByteArray(MoFile.mid(qsizetype(Start), qsizetype(Length)).constData());
    };
    if (Number(0) != 0x950412DE)
        return;
    // Each text needs 8 bytes in the table of originals and 8 in that of translations, so a
    // damaged count can't make the loop longer than the file could hold.
    const std::uint64_t Count = std::min(Number(8), Size / 16);
    // The first entry, the translation of the empty string, is the file's header.
    static const QRegularExpression CharsetField("charset=([\\w.:-]+)");
    const QByteArray Named =
        CharsetField.match(QString::fromLatin1(Bytes(Number(16)))).captured(1).toLatin1();
    // A charset that Qt can't decode is replaced by UTF-8.
    const QByteArray Charset = QStringDecoder(Named.constData()).isValid() ? Named : "UTF-8";
    const auto Text = [&](std::uint64_t Entry) {
        return QString(QStringDecoder(Charset.constData())(Bytes(Entry)));
    };
    for (std::uint64_t I = 0; I < Count; ++I) {
        const QString Original = Text(Number(12) + 8 * I), Translated = Text(Number(16) + 8 * I);
        // Leaves out the header, whose original is empty, and texts not translated yet;
        // TranslateText then returns the original.
        if (!Original.isEmpty() && !Translated.isEmpty() && Places(Original) == Places(Translated))
            FTexts.insert(Original, Translated);
    }
}

std::optional<QString> TMessageCatalogue::Find(const QString& Text) const
{
    const auto Found = FTexts.constFind(Text);
    return Found == FTexts.constEnd() ? std::nullopt : std::optional(*Found);
}

QStringList TMessageCatalogue::SourcesOf(const QString& Translated) const
{
    QStringList Sources = FTexts.keys(Translated);
    Sources.sort();
    return Sources;
}

QString TranslateText(const QString& Text)
{
    QString Result = Text;
    if (Translation.Active)
        Result = Translation.Catalogue.Find(Text).value_or(Text);
    // This comes after the lookup, because catalogues hold the backslash form, and it applies to
    // untranslated texts too. A path must not pass through here: "C:\new" would be broken before
    // "ew".
    if (Result.contains('\\'))
        Result.replace("\\n", "\n").replace("\\t", "\t");
    return Result;
}

QStringList SourceTexts(const QString& Translated)
{
    const QStringList Sources =
        Translation.Active ? Translation.Catalogue.SourcesOf(Translated) : QStringList();
    return Sources.isEmpty() ? QStringList(Translated) : Sources;
}

void InitTranslation(const QString& Language)
{
    // Cleared first, so that with the toggle on all texts stay English. In that case Language
    // isn't stored either.
    Translation = {};
    if (IsToggleOn("TRANSLATION_OFF"))
        return;
    // Language is stored for later runs as well, then read back like one chosen earlier.
    if (!Language.isEmpty())
        StoreLanguage(Language);
    const QString Chosen = StoredLanguage();
    Translation = {!Chosen.isEmpty(), LoadCatalogue(Chosen)};
}

bool IsTranslationActive()
{
    return Translation.Active;
}

bool HasTranslation(const QString& Text)
{
    return Translation.Catalogue.Find(Text).has_value();
}

QStringList AvailableLanguages()
{
    QStringList Languages;
    for (const QString& Folder : CatalogueFolders())
        for (const QString& Language : QDir(Folder).entryList(QDir::Dirs | QDir::NoDotAndDotDot))
            if (QFile::exists(Folder + CatalogueFile(Language)))
                Languages += Language;
    Languages.removeDuplicates();
    Languages.sort();
    return Languages;
}

TMessageCatalogue LoadCatalogue(const QString& Language)
{
    TMessageCatalogue Catalogue;
    // Add replaces single texts, so a catalogue beside the program may be incomplete; the built-in
    // one supplies the rest.
    for (const QString& Folder : CatalogueFolders())
        if (QFile File(Folder + CatalogueFile(Language));
            !Language.isEmpty() && File.open(QIODevice::ReadOnly))
            Catalogue.Add(File.readAll());
    return Catalogue;
}

QString StoredLanguage()
{
    // The program's folder is the key, so installations in different folders keep separate
    // languages.
    return TSettingsStore::User().ReadString(LanguageGroup, ProgramFolder());
}

void StoreLanguage(const QString& Language)
{
    TSettingsStore::User().WriteString(LanguageGroup, ProgramFolder(), Language);
}

void DeleteStoredLanguage()
{
    TSettingsStore::User().DeleteValue(LanguageGroup, ProgramFolder());
}

QString EnglishLanguageName(const QString& Language)
{
    if (Language.isEmpty())
        return "English";
    const QLocale Locale(Language);
    // QLocale turns a code it doesn't know into the C locale; the code itself is then the best
    // name.
    return Locale.language() == QLocale::C ? Language : QLocale::languageToString(Locale.language());
}
