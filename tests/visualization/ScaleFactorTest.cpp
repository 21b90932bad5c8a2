/*
 * Checks how TScaleFactorManager picks, applies, keeps and stores the factors of the scale groups.
 * Tests that need a manager build their own with a mesh diagonal of 100, so no state passes
 * between them, and the factors they expect belong to that size. The saving tests send one manager
 * through SavedXml and TXmlNode::Parse into a second one and mostly question the second, so a
 * setting counts as kept when it still has its effect after loading.
 */
#include "visualization/settings/ScaleFactorManager.h"

#include "XmlRoundTrip.h"
#include "catalogue/ReportCatalogue.h"

#include <gtest/gtest.h>

TEST(ScaleFactors, AutomaticFactorsAreRound)
{
    // The results are 1, 2 or 5 times a power of ten and may lie on either side of the value: 25
    // gives 20, but 400 gives 500. 0 and NaN have no size to round and give 1.
    for (const auto& [Value, Nice] :
         {std::pair{25.0, 20.0}, {0.3, 0.2}, {400, 500}, {3, 5}, {0.1, 0.05}, {0, 1}, {NAN, 1}})
        EXPECT_DOUBLE_EQ(RoundToNice(Value), Nice) << Value;

    TScaleFactorManager Factors(100);
    EXPECT_DOUBLE_EQ(Factors.GetScaleFactor(sgConnectivityPlot), 0.4);
    // A range of 0.05 drawn 50 times larger is 2.5 long in this mesh. 1e-14 still gets a real
    // factor, while 0 and NaN fall back to 1 instead of an infinite or undefined one.
    for (const auto& [Range, Factor] : {std::pair{0.05, 50.0}, {0, 1}, {1e-14, 2e14}, {NAN, 1}}) {
        Factors.SetAutoScaleFactor(sgTotalDisplacement, Range);
        EXPECT_DOUBLE_EQ(Factors.GetScaleFactor(sgTotalDisplacement), Factor) << Range;
    }
}

TEST(ScaleFactors, LogarithmicScalingIsInvertibleAndKeepsTheDirection)
{
    TScaleFactorManager Factors(100);
    Factors.SetScalingType(sgStress, stLogManualScaling);
    Factors.SetScaleFactorOfType(sgStress, stLogManualScaling, 3);
    for (const double Sign : {1, -1}) {
        // 3 * log10(1 + 99) = 6. The 1 keeps 0 at 0, and the logarithm takes the size alone, so
        // the sign has to be put back afterwards.
        EXPECT_NEAR(Factors.ScaleValue(sgStress, Sign * 99), Sign * 6, 1e-12);
        EXPECT_NEAR(Factors.InvertScaleValue(sgStress, Sign * 6), Sign * 99, 1e-10);
    }
    EXPECT_EQ(Factors.ScaleVector(sgStress, {0, -99, 0}), (TSvkPoint{0, -6, 0}));
    // A zero vector has no direction: dividing by its length would give NaN.
    EXPECT_EQ(Factors.ScaleVector(sgStress, {}), TSvkPoint());
}

TEST(ScaleFactors, OnlyAnotherMeshResetsManualFactors)
{
    TScaleFactorManager Factors(100);
    Factors.SetScaleFactorOfType(sgForce, stManualScaling, 7);
    Factors.SetMeshDiagonal(100);
    EXPECT_EQ(Factors.GetScaleFactorOfType(sgForce, stManualScaling), 7);
    Factors.SetMeshDiagonal(50);
    EXPECT_EQ(Factors.GetScaleFactorOfType(sgForce, stManualScaling), 1);
}

TEST(ScaleFactors, AManualGroupWithoutATypedFactorKeepsItsSizeWhenReloaded)
{
    TScaleFactorManager Saved(100), Loaded(100);
    Saved.SetAutoScaleFactor(sgDeformation, 0.05);
    Saved.SetScalingType(sgDeformation, stManualScaling);
    // Loaded never gets a range of its own, so the 50 can come only from the file.
    Loaded.LoadFromXML(TXmlNode::Parse(SavedXml(Saved)));
    EXPECT_EQ(Loaded.GetScaleFactor(sgDeformation), 50);
}

// Other programs take a missing factor for 0.
TEST(ScaleFactors, AFactorThatNobodyTypedIsStoredButFollowsTheValuesWhenReloaded)
{
    TScaleFactorManager Saved(100), Loaded(100);
    Saved.SetAutoScaleFactor(sgDeformation, 0.05);
    Saved.SetScaleFactorOfType(sgForce, stManualScaling, 7);
    const TXmlNode Xml = TXmlNode::Parse(SavedXml(Saved));
    // NAN is returned if the element is missing, and equals nothing, so absence fails here too.
    EXPECT_EQ(Xml.FindNode(u"sgDeformation").Number(u"ManualScaleFactor", NAN), 50);
    EXPECT_EQ(Xml.FindNodes(u"LogManualScaleFactor").size(), std::size_t(ScaleGroupCount));
    Loaded.LoadFromXML(Xml);
    // Ten times the range gives a tenth of the factor, 5 for 50. The stored 50 must not count as
    // typed, or it would stay; the 7 was typed and does.
    Loaded.SetAutoScaleFactor(sgDeformation, 0.5);
    EXPECT_EQ(Loaded.GetScaleFactorOfType(sgDeformation, stManualScaling), 5);
    EXPECT_EQ(Loaded.GetScaleFactorOfType(sgForce, stManualScaling), 7);
}

TEST(ScaleFactors, ATypedFactorIsStoredForWhatIsNotShownJustNow)
{
    TScaleFactorManager Saved(100), Loaded(100);
    const TReportInformation &Typed = ReportCatalogue()[riTotalDisplacements],
                             &Shown = ReportCatalogue()[riSteadyStatePorePressures];
    Saved.SetEntry(Typed);
    Saved.SetScalingType(Typed.ScaleGroup, stManualScaling);
    Saved.SetScaleFactorOfType(Typed.ScaleGroup, stManualScaling, 7);
    Saved.SetEntry(Shown);
    // The second round saves a manager that got the 7 by loading while another entry was shown, so
    // a factor lost on loading or on saving again is noticed.
    for (int Copies = 0; Copies < 2; ++Copies) {
        Loaded.SetEntry(Shown);
        Loaded.LoadFromXML(TXmlNode::Parse(SavedXml(Saved)));
        Saved = Loaded;
    }
    Loaded.SetEntry(Typed);
    EXPECT_EQ(Loaded.GetScaleFactor(Typed.ScaleGroup), 7);
}

TEST(ScaleFactors, ReadsTheOlderFormAndIgnoresDamagedValues)
{
    TScaleFactorManager Factors(100);
    Factors.SetScalingType(sgFlow, stTrueScaling);
    // A number directly in the group's element is its factor, and names match in any case. Type 9,
    // an infinite factor and a power of 1, whose logarithm is 0, are replaced by defaults. sgFlow
    // is not in the text and loses its earlier setting.
    Factors.LoadFromXML(ViewXml("<Scaling><sgDeformation Manual=''>250</sgDeformation><SGVELOCITY/>"
                                "<sgStress><Type>9</Type><ManualScaleFactor>inf</ManualScaleFactor>"
                                "<ScalePower>1</ScalePower></sgStress></Scaling>"));
    EXPECT_EQ(Factors.GetScaleFactor(sgDeformation), 250);
    EXPECT_EQ(Factors.GetScalingType(sgVelocity), stTrueScaling);
    EXPECT_EQ(Factors.GetScalingType(sgFlow), stAutoScaling);
    EXPECT_EQ(Factors.GetScalingType(sgStress), stAutoScaling);
    EXPECT_EQ(Factors.GetScaleFactorOfType(sgStress, stManualScaling), 1);
    EXPECT_EQ(Factors.GetScalePower(sgStress), 10);
}

TEST(ScaleFactors, OnlyLengthsCanBeDrawnAtTrueScale)
{
    // The table holds the same displacements as the plot, but draws no lengths.
    for (const auto& [ID, IsPossible] : {std::pair{riDeformedMesh, true},
                                         {riTotalDisplacements, true},
                                         {riConnectivityPlot, false},
                                         {riSteadyStatePorePressures, false},
                                         {riTableOfTotalDisplacements, false}})
        EXPECT_EQ(TScaleFactorManager::IsTrueScalingPossible(ReportCatalogue()[ID]), IsPossible) << ID;
}
