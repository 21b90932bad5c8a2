/*
 * Checks that a file in a folder open to everybody becomes writable for them, while a link there
 * doesn't pass these rights on to its target.
 */
#include "platform/SaveFile.h"
#include "support/ProjectFolder.h"

#include <gtest/gtest.h>

// On Windows, a file has the rights that its folder gives.
TEST(SaveFile, OnlyTheFileItselfIsSharedAndNotWhatALinkInItsPlaceLeadsTo)
{
    const TProjectFolder Folder({"shared/list", "private"});
    const QFile::Permissions Private = QFile::ReadOwner | QFile::WriteOwner;
    // Everybody may write in the folder, which is the condition for sharing its files.
    ASSERT_TRUE(QFile::setPermissions(Folder("shared"), QFile::Permissions(0x7777)));
    ASSERT_TRUE(QFile::setPermissions(Folder("private"), Private));
    ASSERT_TRUE(QFile::link(Folder("private"), Folder("shared/link")));
    ShareWithWritersOfFolder(Folder("shared/list"));
    ShareWithWritersOfFolder(Folder("shared/link"));
    EXPECT_TRUE(QFile::permissions(Folder("shared/list")).testFlag(QFile::WriteOther));
    EXPECT_FALSE(QFile::permissions(Folder("private")).testFlag(QFile::ReadOther));
}
