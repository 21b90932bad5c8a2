#include "platform/CodePage.h"

#include <gtest/gtest.h>

TEST(CodePage, OfManyLanguagesAreKnown)
{
    const struct
    {
        const char* CodePage;
        const char* Text;
        QByteArray Bytes;
    } Cases[] = {{"1252", "Dämme €", "D\xE4mme \x80"},
                 {"1250", "Kraków", "Krak\xF3w"},
                 {"1251", "Дамба", "\xC4\xE0\xEC\xE1\xE0"},
                 {"932", "表示ｱ~", "\x95\x5C\x8E\xA6\xB1~"},
                 {"936", "地基", "\xB5\xD8\xBB\xF9"},
                 {"950", "功能", "\xA5\x5C\xAF\xE0"},
                 {"949", "댐", "\xB4\xEF"}};
    for (const auto& Case : Cases) {
        EXPECT_TRUE(IsCodePage(Case.CodePage)) << Case.CodePage;
        EXPECT_EQ(FromCodePage(Case.CodePage, Case.Bytes), QString::fromUtf8(Case.Text)) << Case.CodePage;
        EXPECT_EQ(ToCodePage(Case.CodePage, QString::fromUtf8(Case.Text)), Case.Bytes) << Case.CodePage;
    }
    for (const char* Unknown : {"", "0", "none", "99999"})
        EXPECT_FALSE(IsCodePage(Unknown)) << Unknown;
    EXPECT_NE(ToCodePage("1252", QString::fromUtf8("∞")), "8") << "looks alike, but is another value";
}
