/*
 * Checks the tables behind the contour, call, cross-section, element and structure enumerations,
 * and the comparison and repair of a structure's axes. Several tests walk over all ordinals below
 * a count and compare two independent routes to the same fact, such as name to value and value to
 * name, so a row that is missing or out of place shows up without a list to maintain. Rows written
 * out by hand then pin the texts, units and numbers that such a comparison cannot judge. The tests
 * share no state and need no order among themselves.
 */
#include "storage/quantities/SharedEnums.h"
#include "core/Enumerators.h"
#include "storage/quantities/QuantityFacts.h"
#include "storage/quantities/StructureCoordSystem.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(ContourTypes, EveryIdentifierIsFoundCaseInsensitively)
{
    // Ordinals without a row have an empty identifier, and an empty name has to come back as
    // ctNone. So gaps in the numbering pass without being listed here.
    for (int Ordinal = 0; Ordinal < ContourTypeCount; ++Ordinal) {
        const QString Identifier = IdentifierOf(TContourType(Ordinal));
        EXPECT_EQ(StrToContourType(Identifier.toUpper()), Identifier.isEmpty() ? ctNone : Ordinal) << Ordinal;
    }
    // The loop above would still pass if names and values moved together. These two numbers fail
    // as soon as an enumerator is inserted before them.
    EXPECT_EQ(StrToContourType("ctGWHEAD"), 182);
    EXPECT_EQ(StrToContourType("ctPAgtotMin"), 431);
    for (const char* Unknown : {"nothing of ours", ""})
        EXPECT_EQ(StrToContourType(Unknown), ctNone) << Unknown;
}

TEST(ContourTypes, CaptionsAndFacts)
{
    struct TRow
    {
        TContourType ContourType;
        const char* Caption;
        const char* ColumnCaption;
        TUnitType UnitType;
        TContourType Vector;
    };
    // The rows cover what differs between quantities: a column caption that is shorter than the
    // caption or stands alone, components that name their vector, and ordinals cast from plain
    // numbers. Those last ones must answer with empty texts and undefined values.
    for (const TRow& Row : std::initializer_list<TRow>{
             {ctPUy, "Pu_y#", "Pu_y#", utDeformation, ctPUtot},
             {ctdUtot, "|@D#u|", "|@D#u|", utDeformation, ctUndefined},
             {ctSPUx, "@S#Pu_x#", "@S#Pu_x#", utDeformation, ctSPUtot},
             {ctAgxMin, "a_x,min#('g')", "a_x,min#('g')", utRatio, ctUndefined},
             {ctSigmaTSum2, "(@s#_1#+@s#_3#)/2", "(@s#_1#+@s#_3#)/2", utStress, ctUndefined},
             {ctPExcessPhaseMax, "p_excess,phase,max#", "p_excess,phase,max#", utStress, ctUndefined},
             {ctGWHead, "Groundwater head", "Head", utDistance, ctUndefined},
             {ctIsotropicOCR, "", "OCR", utRatio, ctUndefined},
             {ctEpsRotation, "Principal strain rotation", "Principal strain rotation", utAngle, ctEps},
             {ctLinearStructureN_EnvelopeMax, "", "", utUndefined, ctUndefined},
             {ctLength, "Length", "Length", utDeformation, ctUndefined},
             {TContourType(175), "", "", utUndefined, ctUndefined},
             {TContourType(60000), "", "", utUndefined, ctUndefined}}) {
        EXPECT_EQ(CaptionOf(Row.ContourType), Row.Caption);
        EXPECT_EQ(ColumnCaptionOf(Row.ContourType), Row.ColumnCaption);
        EXPECT_EQ(ContourTypeUnitType(Row.ContourType), Row.UnitType) << Row.Caption;
        EXPECT_EQ(GetVectorContourType(Row.ContourType), Row.Vector) << Row.Caption;
    }
}

TEST(ContourTypes, EveryNameOfTheEnumerationHasARow)
{
    constexpr int SomeMore = 20; // for the quantity whose author forgot to raise the count
    // Comes from the enumeration itself at compile time, not from the table, so the two can
    // contradict each other. An enumerator equal to ContourTypeCount gives true here but has no
    // identifier, and the test fails until the count is raised.
    constexpr auto& IsNamed = EnumeratorsBelow<TContourType, ContourTypeCount + SomeMore>;
    for (int Ordinal = 0; Ordinal < std::ssize(IsNamed); ++Ordinal)
        EXPECT_EQ(IsNamed[Ordinal], !IdentifierOf(TContourType(Ordinal)).isEmpty()) << Ordinal;
}

TEST(ContourTypes, ComponentsShareTheFactsOfTheirVector)
{
    for (int Ordinal = 0; Ordinal < ContourTypeCount; ++Ordinal) {
        const TQuantityFacts& Component = FactsOf(TContourType(Ordinal));
        const TQuantityFacts& Vector = FactsOf(Component.Vector);
        // Quantities without a vector, and vectors that are no result themselves, have nothing to
        // share. The vector's facts are fetched before this check, so FactsOf has to accept
        // ctUndefined as well.
        if (Component.Vector == ctUndefined || Vector.Is(TQuantityKind::NotAResult))
            continue;
        EXPECT_EQ(Component.UnitType, Vector.UnitType) << Component.Identifier;
        EXPECT_EQ(Component.Results.Bits, Vector.Results.Bits) << Component.Identifier;
        EXPECT_EQ(Component.Soil, Vector.Soil) << Component.Identifier;
    }
}

TEST(ContourTypes, FixedLegendBounds)
{
    for (const TContourType Length : {ctUtot, ctUtotMax, ctPAgtotMax})
        EXPECT_EQ(GetContourTypeLowerBound(Length), 0);
    // No value means that there is no fixed bound, which is not the same as a bound of 0: ctUtot
    // starts at 0 but is open upwards.
    EXPECT_EQ(GetContourTypeUpperBound(ctUtot), std::nullopt);
    EXPECT_EQ(GetContourTypeUpperBound(ctEffSaturation), 100);
    EXPECT_EQ(GetContourTypeLowerBound(ctEpsAngle), -90);
    EXPECT_EQ(GetContourTypeLowerBound(ctUx), std::nullopt);
}

TEST(SharedEnums, StoredNamesAreFound)
{
    EXPECT_EQ(StrToCallType("CATPREVIEW"), catPreview);
    // An unknown name and an empty one have different results here, so the two cases must not be
    // merged in the lookup.
    EXPECT_EQ(StrToCallType("catGenerateLines"), catUndefined);
    EXPECT_EQ(StrToCallType(""), catCalculationResultsPhase);
    EXPECT_EQ(StrToCrossSectionType("cst3dline"), cst3DLine);
    EXPECT_EQ(StrToCrossSectionType("cst4D"), cstNone);
    EXPECT_EQ(IdentifierOf(esEmbeddedPileRow), "esEmbeddedPileRow");
    EXPECT_EQ(IdentifierOf(sgStructuralForcesBendingMoment), "sgStructuralForcesBendingMoment");
}

TEST(SharedEnums, ElementsAndStructuresMapToEachOther)
{
    // The flag says whether the project is 3D. The same element leads to another structure in 2D,
    // or to none at all, as the embedded pile row does in 3D.
    EXPECT_EQ(ElementTypeToStructureType(true, esPlate), fsPlate);
    EXPECT_EQ(ElementTypeToStructureType(false, esPlate), fsPlate2D);
    EXPECT_EQ(ElementTypeToStructureType(true, esEmbeddedPileRow), fsNone);
    EXPECT_EQ(ElementTypesToStructureTypes(false, {esGeoGrid, esEmbeddedPileRow}),
              (TStructureTypeSet{fsGeoGrid2D, fsEmbeddedPileRow}));
    // A structure that can be picked is found again through its shape.
    for (const bool Is3D : {false, true})
        for (int Ordinal = 0; Ordinal < ElementTypeCount; ++Ordinal) {
            // The way back may end at esNone, because not each structure leads to an element. What
            // must not happen is that it ends at a different element than the one it started from.
            const auto Structure = ElementTypeToStructureType(Is3D, TElementType(Ordinal));
            const auto Element = StructureTypeToElementType(Structure);
            EXPECT_TRUE(Element == esNone || Element == Ordinal) << Ordinal;
        }
}

TEST(SharedEnums, PlasticPointCaptions)
{
    EXPECT_EQ(PlasticPointCaption(0), "Elastic");
    EXPECT_EQ(PlasticPointCaption(14), "Cap + Hardening *");
    EXPECT_EQ(PlasticPointCaption(128 + 1), "Failure");
    // States without a caption give an empty text, also a negative one, rather than the caption of
    // a neighbour.
    for (const int State : {6, 10, 16, -1})
        EXPECT_EQ(PlasticPointCaption(State), "") << State;
}

TEST(StructureCoordSystem, ComparesAxesOrTheLocationOfCircles)
{
    TStructureCoordSystem A, B;
    EXPECT_EQ(A.ToString(), "Axis1: 1 0 0\nAxis2: 0 1 0\nAxis3: 0 0 1");
    // Neither system is a circle yet, so only the axes count and the distance of 5 between the
    // locations is ignored.
    B.Location = {5, 0, 0};
    EXPECT_TRUE(A.IsEqual(B));
    // A deviation of 0.011 in one component is already beyond the tolerance for axes.
    B.Axis1 = {1, 0.011, 0};
    EXPECT_FALSE(A.IsEqual(B));
    // A circle never equals a system that is none, whatever the axes and locations are.
    B.IsCircle = true;
    EXPECT_FALSE(A.IsEqual(B));
    A.IsCircle = true;
    EXPECT_FALSE(A.IsEqual(B));
    // Both are circles now and only the location counts: 5.001 and 5 are within the tolerance,
    // while the first axes still differ by the 0.011 that made them unequal before.
    A.Location = {5.001, 0, 0};
    EXPECT_TRUE(A.IsEqual(B));
}

TEST(StructureCoordSystem, RepairsUnusableAxes)
{
    TStructureCoordSystem System;
    // Twice the unit length and parallel to the second axis, yet valid: the check asks neither for
    // unit vectors nor for right angles.
    System.Axis1 = {0, 2, 0};
    EXPECT_TRUE(System.TestValid());
    // No length, not a number, and infinite. One bad axis resets the whole system: in the first
    // round Axis1 is still {0, 2, 0}, and the comparison with a new system passes only when that
    // is replaced, too.
    for (const TSvkPoint& Bad : {TSvkPoint{}, TSvkPoint{0, std::nan(""), 1}, TSvkPoint{INFINITY, 0, 0}}) {
        System.Axis3 = Bad;
        EXPECT_FALSE(System.TestValid());
        EXPECT_TRUE(System.IsEqual({}));
    }
}
