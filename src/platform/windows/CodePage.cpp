#include "platform/CodePage.h"

#include <array>
#include <stdexcept>
#include <utility>

#include <windows.h>

namespace {
int LengthOf(const auto& Text)
{
    if (!std::in_range<int>(Text.size()))
        throw std::length_error("The text is too long for a code page.");
    return int(Text.size());
}
} // namespace

QByteArray SystemCodePage()
{
    // GetACP would name UTF-8 where the user or this program's manifest prefers that, but files are older.
    std::array<wchar_t, 8> Number{};
    GetLocaleInfoEx(LOCALE_NAME_SYSTEM_DEFAULT, LOCALE_IDEFAULTANSICODEPAGE, Number.data(),
                    int(Number.size()));
    return QString::fromWCharArray(Number.data()).toLatin1();
}

bool IsCodePage(const QByteArray& CodePage)
{
    // Longer characters are those of Unicode, and 0 stands for the system's own page.
    CPINFO Facts = {};
    const UINT Number = CodePage.toUInt();
    return Number > 0 && GetCPInfo(Number, &Facts) && Facts.MaxCharSize <= 2;
}

QString FromCodePage(const QByteArray& CodePage, QByteArrayView Bytes)
{
    if (!IsCodePage(CodePage))
        return QString::fromLatin1(Bytes);
    const auto Convert = [&](QString& Text) {
        return MultiByteToWideChar(CodePage.toUInt(), 0, Bytes.data(), LengthOf(Bytes),
                                   reinterpret_cast<wchar_t*>(Text.data()), int(Text.size()));
    };
    QString Text;
    Text.resize(Convert(Text)); // returns the length when there is no room yet
    Convert(Text);
    return Text;
}

QByteArray ToCodePage(const QByteArray& CodePage, const QString& Text)
{
    if (!IsCodePage(CodePage))
        return Text.toLatin1();
    // Without the flag an infinity becomes an 8.
    const auto Convert = [&](QByteArray& Bytes) {
        return WideCharToMultiByte(CodePage.toUInt(), WC_NO_BEST_FIT_CHARS,
                                   reinterpret_cast<const wchar_t*>(Text.utf16()), LengthOf(Text),
                                   Bytes.data(), int(Bytes.size()), nullptr, nullptr);
    };
    QByteArray Bytes;
    Bytes.resize(Convert(Bytes));
    Convert(Bytes);
    return Bytes;
}

std::optional<QByteArray> ToPresentCodePage(QByteArrayView Utf8)
{
    const QByteArray CodePage = QByteArray::number(GetACP());
    const QString Text = QString::fromUtf8(Utf8);
    const QByteArray Bytes = ToCodePage(CodePage, Text);
    return IsCodePage(CodePage) && FromCodePage(CodePage, Bytes) == Text ? std::optional(Bytes)
                                                                         : std::nullopt;
}
