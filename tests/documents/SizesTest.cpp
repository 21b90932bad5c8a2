// Sizes and first views of short and long models. To look at the pictures, name a folder in SORVIK_GALLERY.

#include "ModelView.h"
#include "documents/cuts/VisualizationDataCrossSection.h"
#include "documents/forces/VisualizationDataForces.h"
#include "documents/structures/VisualizationDataStructures.h"
#include "support/PlacedSample.h"

namespace {

// A factor above 10, as the nearest of 1, 2 and 5 times a power of ten by the logarithm.
double Rounded(double Factor)
{
    // For 30 the power is 10 and the mantissa 3, which lies between the square roots of 2 and 10,
    // so the result is 20. For 40 the mantissa 4 is past the second root and gives 50.
    const double Power = std::pow(10, std::floor(std::log10(Factor))), Mantissa = Factor / Power;
    return Power * (Mantissa < std::sqrt(2) ? 1 : Mantissa < std::sqrt(10) ? 2 : 5);
}

class Sizes : public testing::TestWithParam<std::tuple<TSampleKind, double>>
{
};
// Two kinds of sample times three lengths make six runs.
INSTANTIATE_TEST_SUITE_P(All, Sizes,
                         testing::Combine(testing::Values(skFooting, skBlock),
                                          testing::Values(48, 100, 400)));

} // namespace

TEST_P(Sizes, FollowTheDiagonalOfTheMeshAndEveryViewOpensOnTheWhole)
{
    const auto [Kind, Length] = GetParam();
    const TSampleModel Drawn(Kind);
    const QTemporaryDir Folder;
    TView View(Kind, WritePlacedSample(Folder.path(), Kind, {.Length = Length}));
    const TBox& Model = View.Mesh.Bounds();
    // The requested length is the extent along X. If the sample had another size, the diagonal and
    // all that is derived from it would be meaningless, so the test stops here.
    ASSERT_NEAR(Model.Max.X - Model.Min.X, Length, 1e-6);
    const double Diagonal = TSvkPoint::Distance(Model.Min, Model.Max);

    View.Show(ctUtot, ptNodeArrows);
    // The longest arrow is to take about 3% of the diagonal, with the factor rounded to a number
    // that reads well.
    EXPECT_DOUBLE_EQ(View.Display.GetScaleFactor(),
                     Rounded(0.03 * Diagonal / View.Display.DisplayedRange().MaxValue));
    EXPECT_DOUBLE_EQ(View.Display.ScaleFactors().GetScaleFactor(sgConnectivityPlot), 0.004 * Diagonal);

    const TCrossSectionPoints Across =
        Drawn.Is3D() ? CrossSectionPointsVertical(Drawn.Global({10.3, 0, 0}), Drawn.Global({10.3, 0, 9}),
                                                  !Drawn.IsZUp(), true)
                     : CrossSectionPoints2D({10.3, 0, 0}, {10.3, -9, 0}, true);
    TVisualizationDataCrossSection Cut(*View.Project, nullptr, Across);
    TVisualizationDataStructures Structures(*View.Project, nullptr, {esPlate}, std::nullopt);
    TVisualizationDataForces Forces(*View.Project, nullptr);
    Forces.DisplayManager().FlagManager().SetForceFlags(ForceFlags() - TGeometryFlagSet{gfForcesTotalStress});
    int Pictures = 0;
    for (TVisualizationData* Document :
         std::initializer_list<TVisualizationData*>{&View.Document, &Cut, &Structures, &Forces}) {
        TPlotWorld& World = Document->PlotWorld();
        World.SetDrawingSize(800, 560);
        // The drawing size is set first, then the scene is built, and only then are zoom and
        // transform read.
        Document->Initialize();
        Document->UpdateScene();
        EXPECT_EQ(World.ZoomInfo().Factor, 1);
        EXPECT_DOUBLE_EQ(World.MeshDiag(), Diagonal);
        // The centre of the bounding box has to land in the middle of the drawing, at 400 and 280
        // of 800 x 560, give or take a pixel.
        const auto Middle = World.ViewTransform().Project(World.BoundingBox().CenterPoint());
        ASSERT_TRUE(Middle);
        EXPECT_NEAR(Middle->X, 400, 1);
        EXPECT_NEAR(Middle->Y, 280, 1);
        // Saves only when the variable is set. The first picture of the short 2D model becomes
        // "2D-48 m-1.png", and the last number counts the four documents.
        if (const QString Gallery = qEnvironmentVariable("SORVIK_GALLERY"); !Gallery.isEmpty())
            Document->Renderer()
                .Picture({800, 560})
                .save(QString("%1/%2-%3 m-%4.png")
                          .arg(Gallery, Drawn.Is3D() ? "3D" : "2D")
                          .arg(Length)
                          .arg(++Pictures));
    }
}
