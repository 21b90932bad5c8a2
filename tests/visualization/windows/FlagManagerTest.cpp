/*
 * Checks that the settings TFlagManager writes also read correctly where a missing value means
 * off. As soon as one change creates a group, the flags that are on by default must be written out
 * with it. The test reads the raw integers from the user's settings store, which all managers
 * share.
 */
#include "visualization/settings/FlagManager.h"
#include "platform/SettingsStore.h"

#include <gtest/gtest.h>

namespace {

using enum TFlagManager::TKind;

// As older versions do: what is missing is off as soon as the group exists.
bool IsOnForOlderVersions(const char* Group, const char* Name)
{
    return TSettingsStore::User().ReadInteger(Group, Name) != 0;
}

TEST(OlderVersions, ShowWhatTheUserLeftOn)
{
    for (const TFlagManager::TKind Kind : {Model, Structures}) {
        // Without this, the second kind would find the values written by the first and could pass
        // without writing them itself.
        TSettingsStore::User().DeleteGroup("Output");
        TFlagManager Flags(Kind, catCalculationResults, ptSorvik2DX);
        Flags.AddGeometryFlag(Kind == Model ? gfNodeNumbers : gfStructureAxes);
        Flags.WriteToRegistry();
        for (const char* Name : {"Axes", "ModelContour", "Legend", "Title"})
            EXPECT_TRUE(IsOnForOlderVersions("Output\\ViewSettings", Name)) << Name;
        EXPECT_FALSE(IsOnForOlderVersions("Output\\ViewSettings", "Rulers"));
        for (const char* Name : {"ElementContours", "Materials", "ClusterContours", "PhreaticSurface"})
            EXPECT_TRUE(IsOnForOlderVersions("Output\\GeometrySettings", Name)) << Name;
        EXPECT_FALSE(IsOnForOlderVersions("Output\\GeometrySettings", "Fixities"));
        // That was no choice of the user.
        EXPECT_TRUE(TFlagManager(Model, catPreview, ptSorvik2DX).IsGeometryFlagSet(gfFixities));
    }
    // The store outlives the test, so later ones would otherwise start with these flags.
    TSettingsStore::User().DeleteGroup("Output");
}

} // namespace
