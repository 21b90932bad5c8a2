/*
 * Checks the tables between names and enumerators and the choice of a flag for the state of a
 * plastic point. An unknown name gives a fixed fallback, not an error.
 */
#include "catalogue/DisplayVocabulary.h"

#include <gtest/gtest.h>

namespace {

TEST(DisplayVocabulary, FindsNamesCaseInsensitively)
{
    EXPECT_EQ(PlotTypeFromName("PTSHADINGS"), ptShadings);
    EXPECT_EQ(GeometryFlagFromName("plasticpointscap"), gfPlasticPointsCap);
    EXPECT_EQ(ViewFlagFromName("vflegend"), vfLegend);
    EXPECT_EQ(PlotTypeFromName("?"), ptNone);
    // The fallbacks for flags are ordinary flags, so the result alone doesn't tell that a name was
    // unknown.
    EXPECT_EQ(GeometryFlagFromName("?"), gfElementContours);
    EXPECT_EQ(ViewFlagFromName("?"), vfAxes);
}

// The enumerators count through the tables: a gap in one of them would shift the rest.
TEST(DisplayVocabulary, NamesBelongToTheirNumbers)
{
    EXPECT_EQ(IdentifierOf(ptDistributionEnvelopeOpen), "ptDistributionEnvelopeOpen");
    EXPECT_EQ(CaptionOf(ptColoredDistribution), "Colored distribution");
    EXPECT_EQ(PlotTypeFromName(IdentifierOf(ptColoredDistribution)), ptColoredDistribution);
    EXPECT_EQ(int(gfEmbeddedPileRows), 84);
    EXPECT_EQ(IdentifierOf(gfEmbeddedPileRows), "EmbeddedPileRows");
    EXPECT_EQ(IdentifierOf(gfHeadBoundary), "HeadBoundary");
    EXPECT_EQ(IdentifierOf(gfSignificantNodes), "SignificantNodes");
}

TEST(DisplayVocabulary, PlasticPointFlags)
{
    // States 1 to 5 start at flag 40 and 11 to 15 at 76; 0, 6 and 16 lie just outside and give 85.
    // State 131 is 128 + 3 and gets 42, the place of 3 in the first run.
    const std::pair<int, int> Cases[] = {{1, 40},  {5, 44}, {131, 42}, {11, 76},
                                         {15, 80}, {0, 85}, {6, 85},   {16, 85}};
    for (const auto& [State, Flag] : Cases)
        EXPECT_EQ(int(PlasticPointGeometryFlag(State)), Flag) << State;
}

} // namespace
