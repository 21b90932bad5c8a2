#include "visualization/settings/FlagManager.h"

#include "XmlRoundTrip.h"
#include "platform/SettingsStore.h"
#include "visualization/settings/GlobalSettings.h"

#include <gtest/gtest.h>

namespace {

using enum TFlagManager::TKind;

struct Flags : testing::Test
{
    ~Flags() override { TSettingsStore::User().DeleteGroup("Output"); }

    const TGeometryFlagSet ResultDefaults{gfElementContours, gfMaterials,        gfPhreaticSurface,
                                          gfClusterContours, gfInputNodeNumbers, gfFrames,
                                          gfSelectionLabels};
};

TEST_F(Flags, ANewResultViewGetsTheFlagsThatItsKindLastHad)
{
    TFlagManager First(Model, catCalculationResults, true);
    EXPECT_EQ(First.GeometryFlags, ResultDefaults);
    First.RemoveGeometryFlag(gfMaterials);
    First.AddGeometryFlag(gfNodeNumbers);
    First.RemoveViewFlag(vfTitle);
    First.WriteToRegistry();

    const TFlagManager Second(Model, catCalculationResults, true);
    EXPECT_EQ(Second.GeometryFlags, First.GeometryFlags); // frames are not stored, and must not be lost
    EXPECT_EQ(Second.ViewFlags, First.ViewFlags);
    EXPECT_EQ(TFlagManager(Structures, catCalculationResults, true).GeometryFlags, ResultDefaults);
    EXPECT_TRUE(TFlagManager(Model, catGeneratedMesh, true).IsGeometryFlagSet(gfMaterials));
}

TEST_F(Flags, ClosingAStructureViewFirstDoesNotBlankLaterModelViews)
{
    TSettingsStore::User().WriteBool("Output\\ViewSettings", "HintBox", true);
    TFlagManager StructureView(Structures, catCalculationResults, true);
    StructureView.RemoveViewFlag(vfLegend);
    StructureView.WriteToRegistry();
    const TFlagManager ModelView(Model, catCalculationResults, true);
    EXPECT_EQ(ModelView.GeometryFlags, ResultDefaults);
    EXPECT_TRUE(ModelView.IsViewFlagSet(vfLegend));
}

TEST_F(Flags, AStoredViewHoldsOnlyTheFlagsOfItsKindAndKeepsTheOtherDefaults)
{
    TFlagManager Saved(CrossSection, catCalculationResults, true),
        Loaded(CrossSection, catCalculationResults, true);
    Saved.GeometryFlags = {gfCSElementContours, gfNodeNumbers};
    Saved.ViewFlags = {vfRulers};
    const QByteArray Xml = SavedXml(Saved);
    EXPECT_EQ(Xml, "<View><Flags><CSElementContours>True</CSElementContours><Axes>False</Axes>"
                   "<ModelContour>False</ModelContour><Rulers>True</Rulers><Legend>False</Legend>"
                   "<Title>False</Title></Flags></View>");
    Loaded.AddGeometryFlag(gfCrossSectionContour);
    Loaded.LoadFromXML(TXmlNode::Parse(Xml));
    EXPECT_EQ(Loaded.GeometryFlags, ResultDefaults | TGeometryFlagSet{gfCSElementContours});
    EXPECT_EQ(Loaded.ViewFlags, Saved.ViewFlags);
}

TEST_F(Flags, GeometryFlagsAreCopiedOnlyWithinAKind)
{
    TFlagManager Source(Model, catCalculationResults, true), Same(Model, catCalculationResults, true),
        Other(Structures, catCalculationResults, true);
    Source.GeometryFlags = {gfGroupIds, gfElementNumbers, gfMaterials};
    Same.Assign(Source);
    Other.Assign(Source);
    EXPECT_EQ(Same.GetMaterialInfoText(), mitGroup);
    EXPECT_EQ(Other.GeometryFlags, ResultDefaults);
}

TEST_F(Flags, OnlyARealChangeIsReported)
{
    TFlagManager Manager(Model, catCalculationResults, true);
    int Events = 0;
    const TEventLink Link = Manager.OnChange.AddHandler([&](TFlagManager&) { ++Events; });
    Manager.Changed = false;
    Manager.RemoveGeometryFlag(gfWells);
    EXPECT_FALSE(Manager.Changed);
    Manager.SwitchGeometryFlag(gfWells);
    EXPECT_TRUE(Manager.Changed);
    EXPECT_EQ(Events, 1);
}

TEST_F(Flags, GlobalOptionsAreStoredAndReportTheirChanges)
{
    TGlobalSettings Settings;
    EXPECT_TRUE(Settings.DisplayClusterBorder() && Settings.StressForNonporus() && !Settings.DisplayNodes());
    Settings.SetDisplayNodes(true);
    Settings.SetStressForNonporus(true);
    EXPECT_TRUE(Settings.DisplayNodesChanged());
    EXPECT_FALSE(Settings.StressForNonporusChanged());
    Settings.WriteToRegistry();
    EXPECT_FALSE(Settings.DisplayNodesChanged());
    EXPECT_TRUE(TGlobalSettings().DisplayNodes());
}

} // namespace
