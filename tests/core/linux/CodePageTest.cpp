/*
 * Checks which code page old texts are read in when none is chosen: the program's language
 * decides, except that English says nothing about the files and leaves it to the region. The guard
 * clears the stored language afterwards.
 */
#include "core/text/TextCodecs.h"
#include "core/text/Translate.h"

#include "support/UserLocale.h"

#include <QScopeGuard>

#include <gtest/gtest.h>

// Windows has a code page of its own.
TEST(TextCodecs, ReadTextsOfOldFilesInTheCodePageOfTheLanguageOrRegion)
{
    const auto Restore = qScopeGuard([] { StoreLanguage({}); });
    const QByteArray Japanese = "\x95\x5C\x8E\xA6", Chinese = "\xB5\xD8\xBB\xF9";
    const TUserLocale Region(QLocale::Japanese);
    EXPECT_EQ(DecodeCodePage(Japanese), QString::fromUtf8("表示"));
    StoreLanguage("en");
    EXPECT_EQ(DecodeCodePage(Japanese), QString::fromUtf8("表示")) << "English is used everywhere";
    StoreLanguage("zh");
    EXPECT_EQ(DecodeCodePage(Chinese), QString::fromUtf8("地基"));
    EXPECT_EQ(EncodeCodePage(QString::fromUtf8("地基")), Chinese);
}
