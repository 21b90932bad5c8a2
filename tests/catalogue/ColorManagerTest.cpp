/*
 * Checks the arithmetic on colours and how a TColorManager keeps its colours in the user's
 * settings. The two tests on settings delete the same group before and after their work, so
 * leftovers can't influence them, but two processes running them at once would disturb each other.
 * They use EXPECT throughout, so a failed check still reaches the cleanup.
 */
#include "catalogue/ColorManager.h"
#include "core/Colours.h"
#include "platform/SettingsStore.h"

#include <QGuiApplication>
#include <QPalette>

#include <gtest/gtest.h>

namespace {

const QString Group = "Output\\ColorSettings";

TEST(Colors, PaleAndShaded)
{
    EXPECT_EQ(GetPaleColor({255, 0, 0}), QColor(191, 64, 64));
    // The expected colour has about half the saturation, and its lightness lies halfway to the
    // middle: 64 becomes about 96.
    EXPECT_EQ(GetPaleColor({0, 0, 128}), QColor(48, 48, 145)); // fails when the division rounds down
    // A negative step lightens and a positive one darkens.
    EXPECT_EQ(AdjustColorLightness({0, 0, 255}, -3), QColor(102, 102, 255));
    EXPECT_EQ(AdjustColorLightness({0, 0, 255}, 9), QColor(0, 0, 153));
}

TEST(Colors, AreStoredPerUser)
{
    TSettingsStore& Store = TSettingsStore::User();
    Store.DeleteGroup(Group);
    TColorManager Defaults;
    // With nothing stored, the defaults count as changes still to be written.
    EXPECT_TRUE(Defaults.IsChanged());
    EXPECT_EQ(Defaults.Color(clLoad), QColor(0, 0, 128));

    Defaults.SetColor(clLoad, {1, 2, 3});
    Defaults.WriteToRegistry();
    // Red is in the lowest byte: 1 + 2 * 256 + 3 * 65536.
    EXPECT_EQ(Store.ReadInteger(Group, "clLoad"), 0x030201);
    EXPECT_LT(Store.ReadInteger(Group, "clPlotBackground"), 0)
        << "The desktop's color was stored as a fixed one.";
    // Foreign and missing values give the default.
    Store.WriteString(Group, "clWell", "blue");
    Store.WriteInteger(Group, "clDrain", int(0xFF00000F));
    Store.DeleteValue(Group, "clNodes");

    TColorManager Stored;
    EXPECT_FALSE(Stored.IsChanged());
    EXPECT_EQ(Stored.Color(clLoad), QColor(1, 2, 3));
    EXPECT_EQ(Stored.Color(clWell), QColor(0, 0, 255));
    EXPECT_EQ(Stored.Color(clDrain), QColor(0, 190, 245));
    EXPECT_EQ(Stored.Color(clNodes), QColor(190, 0, 0));

    // Setting the colour it already has is no change, and an index past the last one is ignored.
    Stored.SetColor(clLoad, {1, 2, 3});
    Stored.SetColor(ColorCount, Qt::red);
    EXPECT_FALSE(Stored.IsChanged());
    EXPECT_EQ(Stored.Color(-1), QColor(Qt::black));
    Store.DeleteGroup(Group);
}

// The colours of the model are made for a light background, and paper has one, too.
TEST(Colors, ThePlotStaysLightOnADarkDesktop)
{
    TSettingsStore::User().DeleteGroup(Group);
    const QPalette Former = QGuiApplication::palette();
    // Dark buttons give a light plot, while light buttons pass their own colour on. The dark case
    // returns at the end to show that the stored value of the light one doesn't stick.
    const std::pair<QColor, QColor> ButtonsAndPlots[] = {
        {{49, 54, 59}, {240, 240, 240}}, {{220, 225, 230}, {220, 225, 230}}, {{49, 54, 59}, {240, 240, 240}}};
    for (const auto& [Buttons, Plot] : ButtonsAndPlots) {
        QGuiApplication::setPalette(QPalette(Buttons));
        const TColorManager Colors; // the second and third time from the settings
        EXPECT_EQ(Colors.Color(clPlotBackground), Plot);
        Colors.WriteToRegistry();
    }
    // The palette belongs to the whole application, so later tests would see the last one set
    // here.
    QGuiApplication::setPalette(Former);
    TSettingsStore::User().DeleteGroup(Group);
}

} // namespace
