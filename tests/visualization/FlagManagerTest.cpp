/*
 * Follows the flags of a view on their ways to another one: directly with TakeChoices, through the
 * user settings with WriteToRegistry, and through the XML of a stored view. A manager picks up the
 * settings when it is constructed, so the order of constructing and writing decides what it knows.
 * Expected flags are mostly the defaults of an untouched manager with the user's changes laid over
 * them. The settings are shared by the tests, so the fixture clears their group.
 */
#include "visualization/settings/FlagManager.h"

#include "XmlRoundTrip.h"
#include "platform/SettingsStore.h"
#include "visualization/settings/GlobalSettings.h"

#include <gtest/gtest.h>

namespace {

using enum TFlagManager::TKind;

struct Flags : testing::Test
{
    // Choices left in the store would change the defaults that the next test starts from.
    ~Flags() override { TSettingsStore::User().DeleteGroup("Output"); }

    // Holds no plastic point flags; comparisons with it go through WithoutPlasticPoints, which
    // takes them out of the other side.
    const TGeometryFlagSet ResultDefaults{gfElementContours, gfMaterials,        gfPhreaticSurface,
                                          gfClusterContours, gfInputNodeNumbers, gfFrames,
                                          gfSelectionLabels};
};

TGeometryFlagSet WithoutPlasticPoints(const TFlagManager& Manager)
{
    return Manager.GeometryFlags() - PlasticPointFlags();
}

TEST_F(Flags, ANewViewShowsWhatTheUserChoseAndElseTheDefaultsOfItsCallType)
{
    // An override is temporary: it hides the soil during point selection but must not be
    // remembered as the user's choice.
    const TFlagManager::TOverridden NoSoil{.GeometryFlags = {.Off = {gfMaterials}}};
    struct TCase
    {
        const char* Event;
        std::function<void(TFlagManager&)> Happens;
        // Only the difference to the defaults is expected to travel, not the whole set. An empty
        // layer means that the next view shows its plain defaults.
        TFlagLayer<TGeometryFlagSet> Chosen{};
        TFlagLayer<TViewFlagSet> ChosenInView{};
    };
    const TCase Cases[] = {
        {"nothing is changed", [](TFlagManager&) {}},
        {"soil and title are switched off",
         [](TFlagManager& Flags) {
             Flags.RemoveGeometryFlag(gfMaterials);
             Flags.RemoveViewFlag(vfTitle);
         },
         {.Off = {gfMaterials}},
         {.Off = {vfTitle}}},
        {"numbers are switched on",
         [](TFlagManager& Flags) { Flags.AddGeometryFlag(gfNodeNumbers); },
         {.On = {gfNodeNumbers}}},
        {"fixities are switched twice",
         [](TFlagManager& Flags) {
             // Switching back cancels the first switch, so no choice remains to be handed on.
             Flags.SwitchGeometryFlag(gfFixities);
             Flags.SwitchGeometryFlag(gfFixities);
         }},
        {"the view closes while points are being selected",
         [&](TFlagManager& Flags) { Flags.Override(TFlagOverride::PointSelection, NoSoil); }},
        {"the soil is shown and hidden while points are being selected",
         [&](TFlagManager& Flags) {
             Flags.Override(TFlagOverride::PointSelection, NoSoil);
             Flags.SwitchGeometryFlag(gfMaterials);
             // The user can still switch the soil on during the override. Hiding it again restores
             // the state before, so this leaves no choice either.
             EXPECT_TRUE(Flags.IsGeometryFlagSet(gfMaterials));
             Flags.SwitchGeometryFlag(gfMaterials);
         }},
        {"the soil was off before points are selected",
         [&](TFlagManager& Flags) {
             Flags.RemoveGeometryFlag(gfMaterials);
             Flags.Override(TFlagOverride::PointSelection, NoSoil);
             // Ending the override must uncover the earlier choice, with the soil still off,
             // rather than the default.
             Flags.EndOverride(TFlagOverride::PointSelection);
         },
         {.Off = {gfMaterials}}},
    };
    for (const TCallType First : {catCalculationResults, catPreview, catMeshPointSelection})
        for (const TCallType Next : {catCalculationResults, catWaterPreview})
            for (const auto& [Event, Happens, Chosen, ChosenInView] : Cases) {
                SCOPED_TRACE(
                    QStringLiteral("%1, from %2 to %3").arg(Event).arg(First).arg(Next).toStdString());
                // Wipes what the previous combination wrote, before Untouched reads the settings.
                // Beside is constructed before the writing and learns the choices only through
                // TakeChoices; NextDay comes after it and learns them only from the settings.
                TSettingsStore::User().DeleteGroup("Output");
                const TFlagManager Untouched(Model, Next, ptSorvik2DX);
                TFlagManager Manager(Model, First, ptSorvik2DX), Beside(Model, Next, ptSorvik2DX);
                Happens(Manager);
                Beside.TakeChoices(Manager);
                Manager.WriteToRegistry();
                const TFlagManager NextDay(Model, Next, ptSorvik2DX);

                const bool IsMesh = First == catMeshPointSelection; // its flags are its own
                for (const TFlagManager& Opened : {std::cref<TFlagManager>(Beside), std::cref(NextDay)}) {
                    // With the soil switched off in a preview, a water preview is expected to show
                    // its own defaults without gfMaterials. Choices made in the mesh view change
                    // nothing elsewhere.
                    EXPECT_EQ(Opened.GeometryFlags(),
                              IsMesh ? Untouched.GeometryFlags() : Chosen.Over(Untouched.GeometryFlags()));
                    EXPECT_EQ(Opened.ViewFlags(),
                              IsMesh ? Untouched.ViewFlags() : ChosenInView.Over(Untouched.ViewFlags()));
                }
            }
}

TEST_F(Flags, TheLatestChoiceInAnyViewCounts)
{
    TFlagManager First(Model, catCalculationResults, ptSorvik2DX),
        Second(Model, catCalculationResults, ptSorvik2DX);
    First.RemoveViewFlag(vfLegend);
    First.WriteToRegistry();
    // This manager was constructed with the legend on, so adding the flag alone would change
    // nothing. Removing it first makes the adding a real choice, later than the one in First.
    Second.RemoveViewFlag(vfLegend);
    Second.AddViewFlag(vfLegend);
    Second.WriteToRegistry();
    First.WriteToRegistry(); // it closes last, but nothing was changed there since
    EXPECT_TRUE(TFlagManager(Model, catCalculationResults, ptSorvik2DX).IsViewFlagSet(vfLegend));
}

TEST_F(Flags, ClosingAStructureViewFirstDoesNotBlankLaterModelViews)
{
    // Puts something into the settings that is not a flag, so the existence of stored settings
    // must not be taken for stored flags.
    TSettingsStore::User().WriteBool("Output\\ViewSettings", "HintBox", true);
    TFlagManager StructureView(Structures, catCalculationResults, ptSorvik2DX);
    StructureView.RemoveViewFlag(vfLegend);
    StructureView.WriteToRegistry();
    const TFlagManager ModelView(Model, catCalculationResults, ptSorvik2DX);
    EXPECT_EQ(WithoutPlasticPoints(ModelView), ResultDefaults);
    EXPECT_TRUE(ModelView.IsViewFlagSet(vfLegend));
}

TEST_F(Flags, AStoredViewHoldsTheFlagsOfItsKindAndWhatElseTheUserSwitched)
{
    TFlagManager Saved(CrossSection, catCalculationResults, ptSorvik2DX),
        Loaded(CrossSection, catCalculationResults, ptSorvik2DX);
    Saved.AddGeometryFlag(gfCSElementContours);
    Saved.AddGeometryFlag(gfNodeNumbers);
    Saved.AddGeometryFlag(gfFrostLine); // has no name
    Saved.RemoveGeometryFlag(gfPhreaticSurface);
    Saved.SetViewFlags({vfRulers});
    const QByteArray Xml = SavedXml(Saved);
    // Flags that belong to this kind of view get an element with their value, on or off. Others
    // appear in the attributes only if switched, by name or, lacking one, by number.
    EXPECT_EQ(Xml, "<View><Flags switchedOn=\"NodeNumbers " + QByteArray::number(gfFrostLine) +
                       "\" switchedOff=\"PhreaticSurface\">"
                       "<CSElementContours>True</CSElementContours><Axes>False</Axes>"
                       "<ModelContour>False</ModelContour><Rulers>True</Rulers><Legend>False</Legend>"
                       "<Title>False</Title></Flags></View>");
    // Saved does not have this flag, so the equality below shows that loading replaces the flags
    // instead of adding to them.
    Loaded.AddGeometryFlag(gfCrossSectionContour);
    Loaded.LoadFromXML(TXmlNode::Parse(Xml));
    EXPECT_EQ(Loaded.GeometryFlags(), Saved.GeometryFlags());
    EXPECT_EQ(Loaded.ViewFlags(), Saved.ViewFlags());
    // The stored view has its legend off. That is no choice of the user, so writing now must leave
    // the legend on for new views.
    Loaded.WriteToRegistry();
    EXPECT_TRUE(TFlagManager(CrossSection, catCalculationResults, ptSorvik2DX).IsViewFlagSet(vfLegend))
        << "Opening a stored view changed the settings.";

    TFlagManager Other(CrossSection, catCalculationResults, ptSorvik2DX);
    Other.LoadFromXML(
        TXmlNode::Parse("<View><Flags><CSElementContours>True</CSElementContours></Flags></View>"));
    EXPECT_EQ(WithoutPlasticPoints(Other), ResultDefaults | TGeometryFlagSet{gfCSElementContours})
        << "Views of other programs keep the defaults of what they do not name.";

    TFlagManager Plot(Model, catCalculationResults, ptSorvik2DX);
    const QByteArray Former = SavedXml(Plot);
    // Former was saved while the frost line was off. Opened starts with it on from the settings,
    // and loading has to switch it off again.
    Plot.AddGeometryFlag(gfFrostLine);
    Plot.WriteToRegistry();
    TFlagManager Opened(Model, catCalculationResults, ptSorvik2DX);
    ASSERT_TRUE(Opened.IsGeometryFlagSet(gfFrostLine));
    Opened.LoadFromXML(TXmlNode::Parse(Former));
    EXPECT_FALSE(Opened.IsGeometryFlagSet(gfFrostLine));
}

TEST_F(Flags, GeometryFlagsAreCopiedOnlyWithinAKind)
{
    TFlagManager Source(Model, catCalculationResults, ptSorvik2DX),
        Same(Model, catCalculationResults, ptSorvik2DX),
        Other(Structures, catCalculationResults, ptSorvik2DX);
    // The group ids show up as the material info text, which makes the copy visible in Same. Other
    // is of another kind and keeps its defaults.
    Source.SetGeometryFlags({gfGroupIds, gfElementNumbers, gfMaterials});
    Same.TakeChoices(Source);
    Other.TakeChoices(Source);
    EXPECT_EQ(Same.GetMaterialInfoText(), mitGroup);
    EXPECT_EQ(WithoutPlasticPoints(Other), ResultDefaults);
}

TEST_F(Flags, AChoiceLastsWhereTheUserCanUndoItAndResultsStay)
{
    const struct
    {
        TGeometryFlag Flag;
        TProjectType ChosenIn, OpenedIn;
        bool Lasts;
    } Cases[] = {{gfClusterSubClusterNumbers, ptSorvik3DKanvo, ptSorvik3DKanvo, true},
                 {gfClusterSubClusterNumbers, ptSorvik3DKanvo, ptSorvik2DX, false},
                 {gfMaterials, ptSorvik2DX, ptSorvik2DX, true},
                 {gfMaterials, ptSorvik2DX, ptSorvik3DComplete, false},
                 {gfMaterials, ptSorvik3DComplete, ptSorvik3DComplete, false},
                 {gfMaterials, ptSorvik3DComplete, ptSorvik2DX, false},
                 {gfFrostLine, ptSorvik2DX, ptSorvik2DX, true}};
    for (const auto& [Flag, ChosenIn, OpenedIn, Lasts] : Cases) {
        SCOPED_TRACE(
            (CaptionOf(Flag) + ", from " + CaptionOf(ChosenIn) + " to " + CaptionOf(OpenedIn)).toStdString());
        TSettingsStore::User().DeleteGroup("Output");
        TFlagManager Chosen(Model, catCalculationResults, ChosenIn),
            Beside(Model, catCalculationResults, ChosenIn);
        const bool Usual = TFlagManager(Model, catCalculationResults, OpenedIn).IsGeometryFlagSet(Flag);
        Chosen.SwitchGeometryFlag(Flag);
        Beside.TakeChoices(Chosen);
        // Beside an open view of the same project type the choice is taken over in all cases, also
        // in those that do not last until the next day.
        EXPECT_EQ(Beside.GeometryFlags(), Chosen.GeometryFlags());
        Chosen.WriteToRegistry();
        const TFlagManager NextDay(Model, catCalculationResults, OpenedIn);
        // Usual was read before anything was written. A lasting choice is its opposite: soil
        // usually on and switched off gives true != true, so off. One that does not last leaves
        // the usual state.
        EXPECT_EQ(NextDay.IsGeometryFlagSet(Flag), Usual != Lasts);
    }
}

TEST_F(Flags, OnlyARealChangeIsReported)
{
    TFlagManager Manager(Model, catCalculationResults, ptSorvik2DX);
    int Events = 0;
    const TEventLink Link = Manager.OnChange.AddHandler([&](TFlagManager&) { ++Events; });
    Manager.Changed = false;
    // The wells are off already, so this neither marks a change nor raises an event; the single
    // event counted below belongs to the switch that follows.
    Manager.RemoveGeometryFlag(gfWells);
    EXPECT_FALSE(Manager.Changed);
    Manager.SwitchGeometryFlag(gfWells);
    EXPECT_TRUE(Manager.Changed);
    EXPECT_EQ(Events, 1);
}

TEST_F(Flags, GlobalOptionsAreStoredAndReportTheirChanges)
{
    using enum TGlobalSettings::TOption;
    TGlobalSettings Settings;
    EXPECT_TRUE(Settings.IsOn(DisplayClusterBorder) && Settings.IsOn(StressForNonporus));
    EXPECT_FALSE(Settings.IsOn(DisplayNodes));
    Settings.Set(DisplayNodes, true);
    // This option is on already, so setting it again is no change. Writing clears the mark of the
    // one that did change.
    Settings.Set(StressForNonporus, true);
    EXPECT_TRUE(Settings.HasChanged(DisplayNodes));
    EXPECT_FALSE(Settings.HasChanged(StressForNonporus));
    Settings.WriteToRegistry();
    EXPECT_FALSE(Settings.HasChanged(DisplayNodes));
    EXPECT_TRUE(TGlobalSettings().IsOn(DisplayNodes));
}

} // namespace
