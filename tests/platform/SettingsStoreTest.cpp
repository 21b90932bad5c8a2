#include "platform/SettingsStore.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

TEST(SettingsStore, KeepsEveryKindOfValue)
{
    const QTemporaryDir Folder;
    const QString Place = Folder.filePath("sub/Settings.ini"), Group = "\\Software\\Sorvik\\Output\\Colours";
    const QString Text = QString::fromUtf8("@a, b; \"ç\" = %2F\\n\n");
    {
        TSettingsStore Store(Place);
        Store.WriteInteger(Group, "Integer", -7);
        Store.WriteFloat(Group, "Float", 0.1 + 0.2);
        Store.WriteBool(Group, "Bool", true);
        Store.WriteString(Group, "/opt/sorvik 100%/", Text);
        Store.WriteString(Group + "\\Soil", "First", "below");
    }
    TSettingsStore Store(Place);
    EXPECT_EQ(Store.ReadInteger("Output/Colours", "Integer"), -7);
    EXPECT_EQ(Store.ReadFloat(Group, "Float"), 0.1 + 0.2);
    EXPECT_TRUE(Store.ReadBool(Group, "Bool"));
    EXPECT_EQ(Store.ReadString(Group, "/opt/sorvik 100%/"), Text);
    EXPECT_TRUE(Store.ValueNames(Group).contains("/opt/sorvik 100%/"));

    EXPECT_EQ(Store.ReadInteger(Group, "Missing", 3), 3);
    EXPECT_EQ(Store.ReadInteger(Group, "/opt/sorvik 100%/", 3), 3);
    Store.DeleteGroup(Group);
    EXPECT_TRUE(Store.ValueNames(Group).isEmpty());
    EXPECT_TRUE(Store.ValueNames(Group + "\\Soil").isEmpty());
}

} // namespace
