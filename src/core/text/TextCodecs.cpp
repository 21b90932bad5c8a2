/*
 * Converts text between QString and bytes in UTF-7, UTF-8 and the Windows code pages. Decoding
 * runs down a chain: DecodeUTF7 throws on malformed input, DecodeUTF7WithFallback catches that and
 * tries UTF-8, and a UTF-8 result that is empty or holds replacement characters gives way to the
 * code page. That page is looked up anew on every call by CodePageOfOldFiles, which prefers the
 * thread's own value, set by TCodePageInUse, to the stored setting, the system and the languages.
 */
#include "core/text/TextCodecs.h"

#include "core/text/Translate.h"
#include "platform/CodePage.h"
#include "platform/SettingsStore.h"

#include <QLocale>

#include <array>
#include <map>

namespace {

constexpr std::string_view Base64 = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// What each 7-bit character is for UTF-7: its value in base64 (or -1), and whether it may stand for itself.
struct TCharacters
{
    std::array<signed char, 128> Value{};
    std::array<bool, 128> Direct{};

    constexpr TCharacters()
    {
        Value.fill(-1);
        for (std::size_t I = 0; I < Base64.size(); ++I)
            Value[static_cast<std::size_t>(Base64[I])] = static_cast<signed char>(I);
        for (const char C : std::string_view("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789"
                                             "',-./:?\t\r\n !\"#$%&*;<=>@[]^_`{|}"))
            Direct[static_cast<std::size_t>(C)] = true;
    }
};
constexpr TCharacters Characters;

} // namespace

QByteArray EncodeUTF7(QStringView Text)
{
    QByteArray Bytes;
    Bytes.reserve(Text.size() + 8);
    bool Shifted = false;
    std::uint32_t Buffer = 0;
    int BitCount = 0;
    // Writes the complete 6-bit groups, highest first, and leaves 0 to 5 bits pending. Bits
    // already written stay in Buffer above BitCount and are masked out here; at most 5 + 16 = 21
    // bits matter, so 32 are enough.
    const auto WriteGroups = [&] {
        for (; BitCount >= 6; BitCount -= 6)
            Bytes += Base64[(Buffer >> (BitCount - 6)) & 63];
    };
    // Fills the last group with zero bits. One unit such as U+00E9 leaves 4 of its 16 bits after
    // "AO"; two zeros complete them to 36, "k", so that the run is "+AOk". Buffer must be shifted
    // before BitCount grows, since both amounts come from the old BitCount.
    const auto EndShift = [&] {
        Buffer <<= (6 - BitCount % 6) % 6;
        BitCount += (6 - BitCount % 6) % 6;
        WriteGroups();
        Shifted = false;
    };
    for (const QChar Char : Text) {
        const char16_t Unit = Char.unicode();
        if (Unit < 128 && Characters.Direct[Unit]) {
            if (Shifted) {
                EndShift();
                // The closing minus is written only where the next character would otherwise be
                // read as part of the run, or be swallowed as its end: U+00E9 before "a" gives
                // "+AOk-a", but before a space "+AOk ".
                if (Characters.Value[Unit] >= 0 || Unit == u'-')
                    Bytes += '-';
            }
            Bytes += static_cast<char>(Unit);
        } else if (!Shifted && Unit == u'+') {
            Bytes += "+-";
        } else {
            if (!Shifted)
                Bytes += '+';
            Shifted = true;
            Buffer = (Buffer << 16) | Unit;
            BitCount += 16;
            WriteGroups();
        }
    }
    // The end of the text closes a run without a minus. Two encoded texts therefore can't simply
    // be joined: "+AOk" followed by "a" would be read as one longer run.
    if (Shifted)
        EndShift();
    return Bytes;
}

QByteArray EncodeUTF7Limited(QStringView Text, qsizetype MaxBytes)
{
    // Each UTF-16 unit takes at least one byte, so no longer prefix can fit. MaxBytes must not be
    // negative; with 0 the loop ends at the empty text.
    Text = Text.first(std::min(Text.size(), MaxBytes));
    for (;; Text.chop(1)) {
        // Half a character would come back as none.
        if (!Text.isEmpty() && Text.back().isHighSurrogate())
            continue;
        if (const QByteArray Bytes = EncodeUTF7(Text); Bytes.size() <= MaxBytes)
            return Bytes;
    }
}

QString DecodeUTF7(QByteArrayView Bytes)
{
    QString Text;
    Text.reserve(Bytes.size());
    bool Corrupt = false;
    const qsizetype Size = Bytes.size();
    for (qsizetype Pos = 0; Pos < Size;) {
        const auto Byte = static_cast<unsigned char>(Bytes[Pos++]);
        if (Byte != '+') {
            // An error is only noted here; decoding goes on, and the exception comes after the
            // loop.
            Corrupt |= Byte > 127;
            Text += QChar(Byte);
            continue;
        }
        const qsizetype Start = Pos;
        std::uint32_t Buffer = 0;
        int BitCount = 0;
        bool WroteOne = false;
        for (; Pos < Size; ++Pos) {
            const auto Digit = static_cast<unsigned char>(Bytes[Pos]);
            if (Digit > 127 || Characters.Value[Digit] < 0)
                break;
            Buffer = (Buffer << 6) | static_cast<std::uint32_t>(Characters.Value[Digit]);
            BitCount += 6;
            if (BitCount >= 16) {
                BitCount -= 16;
                // The cast drops the bits of earlier units, which are still in Buffer. For "AOk"
                // there are 18 bits: the upper 16 are U+00E9 and 2 stay behind.
                Text += QChar(static_cast<char16_t>(Buffer >> BitCount));
                WroteOne = true;
            }
        }
        // The bits left over are padding and must be zero.
        Corrupt |= (Buffer & ((1u << BitCount) - 1)) != 0;
        // "+-" stands for a plus sign. Any other run must have given at least one unit, so "1+1"
        // is invalid UTF-7, and DecodeUTF7WithFallback then reads it as UTF-8.
        const bool EndsWithMinus = Pos < Size && Bytes[Pos] == '-';
        if (EndsWithMinus && Pos == Start)
            Text += u'+';
        else
            Corrupt |= !WroteOne;
        // Only a minus belongs to the run; any other character that ended it is read again as
        // ordinary text.
        Pos += EndsWithMinus;
    }
    if (Corrupt)
        throw ETextCodec("Invalid UTF7");
    return Text;
}

QString DecodeUTF7WithFallback(QByteArrayView Bytes)
{
    try {
        return DecodeUTF7(Bytes);
    } catch (const ETextCodec&) {
        return DecodeUTF8WithFallback(Bytes);
    }
}

QString DecodeUTF8WithFallback(QByteArrayView Bytes)
{
    const QString Text = QString::fromUtf8(Bytes);
    return Text.isEmpty() || Text.contains(QChar::ReplacementCharacter) ? DecodeCodePage(Bytes) : Text;
}

namespace {

constexpr char SettingsGroup[] = "Output", CodePageSetting[] = "Old files code page";

// Programs for Windows wrote the code page of its language.
QByteArray CodePageOf(const QLocale& Locale)
{
    switch (Locale.language()) {
    case QLocale::Japanese:
        return "932";
    case QLocale::Chinese:
        return Locale.script() == QLocale::TraditionalHanScript ? "950" : "936";
    case QLocale::Korean:
        return "949";
    case QLocale::Russian:
    case QLocale::Ukrainian:
    case QLocale::Bulgarian:
        return "1251";
    case QLocale::Polish:
    case QLocale::Czech:
    case QLocale::Hungarian:
    case QLocale::Romanian:
        return "1250";
    default:
        return {};
    }
}

// Empty in each new thread, so a TCodePageInUse has no effect on work handed to another thread.
thread_local QByteArray CodePageInUse;

} // namespace

// Scopes may be nested, as each restores what it found. They must end in reverse order and on the
// thread that began them.
TCodePageInUse::TCodePageInUse(const QByteArray& CodePage) : FFormer(std::exchange(CodePageInUse, CodePage))
{
}

TCodePageInUse::~TCodePageInUse()
{
    CodePageInUse = FFormer;
}

QByteArray CodePageOfOldFiles()
{
    if (!CodePageInUse.isEmpty())
        return CodePageInUse;
    // The first candidate that IsCodePage accepts wins. All four are worked out before the loop
    // starts, so the settings are read even if the first one fits.
    for (const QByteArray& Wanted : {StoredCodePage().toLatin1(), SystemCodePage(),
                                     CodePageOf(QLocale(StoredLanguage())), CodePageOf(QLocale())})
        if (IsCodePage(Wanted))
            return Wanted;
    return "1252";
}

QString StoredCodePage()
{
    return TSettingsStore::User().ReadString(SettingsGroup, CodePageSetting);
}

void StoreCodePage(const QString& CodePage)
{
    TSettingsStore::User().WriteString(SettingsGroup, CodePageSetting, CodePage);
}

QString DecodeCodePage(QByteArrayView Bytes)
{
    return FromCodePage(CodePageOfOldFiles(), Bytes);
}

QByteArray EncodeCodePage(const QString& Text)
{
    return ToCodePage(CodePageOfOldFiles(), Text);
}

QString DecodeConsoleCodePage(QByteArrayView Bytes)
{
    // The others have one for both.
    static const std::map<QByteArray, QByteArray> Consoles{{"1250", "852"}, {"1251", "866"}, {"1252", "850"},
                                                           {"1253", "737"}, {"1254", "857"}, {"1255", "862"},
                                                           {"1256", "720"}, {"1257", "775"}};
    // Pages missing from the table are used as they are: with "1251" in use the bytes are read as
    // 866, with "932" as 932.
    const QByteArray CodePage = CodePageOfOldFiles();
    const auto Console = Consoles.find(CodePage);
    return FromCodePage(Console == Consoles.end() ? CodePage : Console->second, Bytes);
}
