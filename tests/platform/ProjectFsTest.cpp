#include "platform/ProjectFs.h"

#include "support/ProjectFolder.h"

#include <QDir>

#include <gtest/gtest.h>

#include <filesystem>

TEST(ProjectFs, FindsNamesCaseInsensitively)
{
    const TProjectFolder Folder({"Große Dämme/Tunnel 中文.Q3Dat/data.L01", "a/Same.txt", "a/Other.txt"});
    const QString Real = Folder("Große Dämme/Tunnel 中文.Q3Dat/data.L01");
    EXPECT_EQ(ProjectFs::Find(Folder("GROßE DÄMME/tunnel 中文.q3dat/DATA.l01")), Real);
    EXPECT_EQ(ProjectFs::Find(Folder("große da\u0308mme\\Tunnel 中文.Q3DAT\\data.L01")), Real);
    EXPECT_EQ(ProjectFs::Find(Folder("A/SAME.TXT")), Folder("a/Same.txt"));
    EXPECT_EQ(ProjectFs::Find(Folder("a/none.txt")), "");
    EXPECT_EQ(ProjectFs::Find(Folder("none/Same.txt")), "");
    EXPECT_EQ(ProjectFs::Find(""), "");
    EXPECT_EQ(ProjectFs::Find(QDir::rootPath()), QDir::rootPath());
    EXPECT_EQ(ProjectFs::Target(Folder("A/new.txt")), Folder("a/new.txt"));
    EXPECT_EQ(ProjectFs::FileNames(Folder("A")).size(), 2);
    EXPECT_EQ(ProjectFs::FileNames(Folder("")), QStringList());
}

TEST(ProjectFs, SeesChangesAtOnce)
{
    const TProjectFolder Folder({"a.001"});
    for (int Step = 2; Step < 50; ++Step) {
        const QString Name = Folder(QString("A.%1").arg(Step));
        ASSERT_FALSE(ProjectFs::Exists(Folder(QString("a.%1").arg(Step))));
        Folder.Write(QString("A.%1").arg(Step));
        ASSERT_TRUE(ProjectFs::Exists(Folder(QString("a.%1").arg(Step)))) << Step;
        ASSERT_TRUE(QFile::remove(Name));
        ASSERT_FALSE(ProjectFs::Exists(Name)) << Step;
    }
}
