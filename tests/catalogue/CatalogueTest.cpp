/*
 * Checks the report catalogue as data: unique IDs, alternatives that come to an end, units that
 * suit the structures, and lookups with their fallbacks. The tests all read one constant catalogue
 * and change nothing, so their order doesn't matter. Many expectations are literal IDs or counts,
 * which have to follow when the entries change.
 */
#include "catalogue/ReportCatalogue.h"

#include <gtest/gtest.h>

#include <QRegularExpression>

#include <set>

namespace {

const TOutputReportInfoManager& Catalogue = ReportCatalogue();

// Gives 0 for a lookup without a result, so that a test reports a wrong ID instead of crashing.
int IDOf(const TReportInformation* Entry)
{
    return Entry ? Entry->ID : 0;
}

TEST(Catalogue, HoldsEveryEntryOnceWithRealQuantities)
{
    std::set<int> IDs;
    for (const TReportInformation& Entry : Catalogue.Entries()) {
        EXPECT_TRUE(IDs.insert(Entry.ID).second) << Entry.ID;
        // Compares addresses: the lookup must return the entry itself, not an equal one.
        EXPECT_EQ(Catalogue.FindID(Entry.ID), &Entry) << Entry.ID;
        // Only an entry that belongs to no project type may do without a menu text.
        EXPECT_TRUE(Entry.ProjectTypeSet.IsEmpty() || !Entry.MenuTextWithUnits().isEmpty()) << Entry.ID;
        for (TContourType ContourType : Entry.ContourTypes)
            EXPECT_FALSE(IdentifierOf(ContourType).isEmpty()) << Entry.ID;
        // No way back to itself over the alternatives.
        int Steps = 0;
        // The chain counts the entry itself, and up to ten entries pass. The assertion also ends
        // the walk, which would never stop on a loop.
        for (const auto* Other = &Entry; Other; Other = Other->AlternativeReportInformation)
            ASSERT_LT(Steps++, 10) << Entry.ID;
    }
}

// Rows in which most differs from their category.
TEST(Catalogue, AppliesWhatAnEntryChanges)
{
    const TReportInformation& Plot = Catalogue[riConnectivityPlot];
    EXPECT_TRUE(Plot.HasVector);
    EXPECT_FALSE(Plot.HasScalar());
    EXPECT_EQ(Plot.PrimaryContourType(), ctCUx);
    EXPECT_STREQ(Plot.Shortcut, "Ctrl+0");
    // Compares the whole set, so an additional flag fails as well as a missing one.
    EXPECT_EQ(Plot.EnabledGeometryFlags, TGeometryFlagSet{gfInterfaces});
    EXPECT_EQ(Plot.CallTypeSet.Count(), 10u);
    EXPECT_FALSE(Plot.CallTypeSet.Has(catCalculationResultsPhase));
    EXPECT_TRUE(Plot.ProjectTypeSet.Has(ptSorvik3DVarmon));
    EXPECT_FALSE(Plot.StructureTypeSet.Has(fsNodeToNodeAnchor));
    EXPECT_EQ(Plot.CrossSectionModeSet.Count(), 6u);

    const TReportInformation& Mesh = Catalogue[riDeformedMesh];
    EXPECT_EQ(Mesh.PrimaryContourType(), ctUtot);
    // The primary quantity is the total, while the vector is made of the three components.
    EXPECT_EQ(Mesh.VectorContour(), (TContourVectorType{ctUx, ctUy, ctUz}));
    EXPECT_EQ(Mesh.DescriptionWithUnits(), "Deformed mesh |u|");

    // Reached from elsewhere, never from a menu.
    EXPECT_TRUE(Catalogue[riTableOfDrains].ProjectTypeSet.IsEmpty());
    EXPECT_TRUE(Catalogue[riForcesPlot].CallTypeSet.IsEmpty());

    const TReportInformation& PlasticPoints = *Catalogue.FindID(121);
    EXPECT_TRUE(PlasticPoints.HasPlasticPoints());
    EXPECT_EQ(PlasticPoints.DisabledViewFlags, TViewFlagSet{vfModelContour});
    EXPECT_EQ(IDOf(PlasticPoints.AlternativeReportInformation), 99);
}

// A cross section opened from an extreme value shows the same component.
TEST(Catalogue, ExtremeValuesLeadToTheirOwnComponent)
{
    // The optional P stands outside the groups, so ctPUxMax captures U and x and must lead to
    // ctUx. For ctAgxMax the group first tries A, fails on the g and goes back to Ag.
    const QRegularExpression Extreme("^ctP?(U|V|A|Ag)(x|y|z|tot)(Min|Max)$");
    // Makes the test fail if the pattern no longer matches anything, as the loop alone would then
    // pass.
    bool HasExtremes = false;
    for (const TReportInformation& Entry : Catalogue.Entries()) {
        const auto Match = Extreme.match(IdentifierOf(Entry.PrimaryContourType()));
        if (Entry.OutputType != otImage || !Match.hasMatch())
            continue;
        HasExtremes = true;
        ASSERT_TRUE(Entry.AlternativeReportInformation) << Entry.ID;
        EXPECT_EQ(IdentifierOf(Entry.AlternativeReportInformation->PrimaryContourType()),
                  "ct" + Match.captured(1) + Match.captured(2))
            << Entry.ID;
    }
    EXPECT_TRUE(HasExtremes);
}

// Per metre of the third direction in 2D, but of the whole anchor, beam or pile in 3D.
TEST(Catalogue, OffersForcesInTheUnitOfTheDimension)
{
    // Node-to-node anchors are in this set and in Lines3D, so both dimensions are checked for
    // them.
    const TStructureTypeSet In2D{fsPlate2D, fsGeoGrid2D, fsEmbeddedPileRow, fsNodeToNodeAnchor};
    const TStructureTypeSet Lines3D{fsBeam,        fsEmbeddedPile,     fsVolumePile,
                                    fsFixedAnchor, fsNodeToNodeAnchor, fsAnchorGroutBody,
                                    fsPointSupport};
    const TStructureTypeSet Areas3D{fsPlate, fsWall, fsFloor, fsGeoGrid, fsInterface};
    for (const TReportInformation& Entry : Catalogue.Entries())
        for (const TContourType Quantity : Entry.ContourTypes) {
            const TUnitType Unit = ContourTypeUnitType(Quantity);
            // Quantities in other units make both false and pass all three checks. A utForce
            // passes for a beam in 3D but fails for a plate. An entry that holds both a line and
            // an area can offer forces in neither unit there.
            const bool IsWhole = Unit == utForce || Unit == utLinearMoment,
                       IsPerMetre = Unit == utLinearForce || Unit == utPlaneMoment;
            // A function, because GoogleTest evaluates the streamed message only on failure, and
            // this spares building the text for every quantity.
            const auto Where = [&] {
                return IdentifierOf(Quantity).toStdString() + " of " + std::to_string(Entry.ID);
            };
            EXPECT_FALSE(IsWhole && Entry.ProjectTypeSet.Has(ptSorvik2DX) &&
                         Entry.StructureTypeSet.Intersects(In2D))
                << Where() << " in 2D";
            EXPECT_FALSE(IsPerMetre && Entry.ProjectTypeSet.Has(ptSorvik3DComplete) &&
                         Entry.StructureTypeSet.Intersects(Lines3D))
                << Where() << " in 3D";
            EXPECT_FALSE(IsWhole && Entry.ProjectTypeSet.Has(ptSorvik3DComplete) &&
                         Entry.StructureTypeSet.Intersects(Areas3D))
                << Where() << " of an area";
        }
}

TEST(Catalogue, FindsByQuantityAndID)
{
    // Several images show the shear stress: one lookup takes the first, the other the last.
    EXPECT_EQ(IDOf(Catalogue.FindInformationOfContourType(otImage, ctSigxy)), 236);
    EXPECT_EQ(IDOf(Catalogue.FindInformationOfContourTypeOrID(otImage, ctSigxy, 0)), 109);
    // An ID that exists goes before the quantity; the 0 above names no entry and leaves the choice
    // to the quantity.
    EXPECT_EQ(IDOf(Catalogue.FindInformationOfContourTypeOrID(otImage, ctSigxy, 225)), 225);
    // What a damaged view may ask for.
    EXPECT_EQ(Catalogue.FindID(-7), nullptr);
    // With neither a known ID nor a quantity, images fall back to one fixed entry and tables to
    // another.
    EXPECT_EQ(IDOf(Catalogue.FindInformationOfContourTypeOrID(otImage, ctNone, 9999)), riConnectivityPlot);
    EXPECT_EQ(IDOf(Catalogue.FindInformationOfContourType(otTable, ctNone)), riTableOfTotalDisplacements);
    // Here there is no fallback, so callers have to expect null.
    EXPECT_EQ(Catalogue.FindInformationOfContourType(otNameValuePair, ctUx), nullptr);
}

TEST(Catalogue, FindsRelatedInformation)
{
    // ID must exist, since the result of FindID is dereferenced at once. Project type and call
    // type stay the same unless a case changes the former.
    const auto Related = [](int ID, TOutputType OutputType, const TStructureTypeSet& Structures,
                            TProjectType ProjectType = ptSorvik3DComplete) {
        return IDOf(Catalogue.FindRelatedInformation(OutputType, *Catalogue.FindID(ID), ProjectType,
                                                     catCalculationResults, Structures));
    };
    EXPECT_EQ(Related(93, otImage, {fsInterface}), 156); // its alternative
    EXPECT_EQ(Related(93, otImage, {fsSoil}), 93);       // which soil hasn't: the first of the category
    EXPECT_EQ(Related(93, otTable, {}), 99);
    EXPECT_EQ(Related(245, otTable, {fsSoil}), 248); // of the category above
    // The other project type leaves no related table, and the result is the one an unmatched table
    // lookup gives above.
    EXPECT_EQ(Related(93, otTable, {fsSoil}, ptSorvik3DR), riTableOfTotalDisplacements);
}

} // namespace
