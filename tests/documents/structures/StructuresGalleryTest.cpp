/*
 * Runs one parameterised test per sample: it collects the kinds of enabled structures, opens a
 * TStructuresView on each kind and, in 3D, on a vertical cut as well, and walks the result menus
 * built for that view. Choose() has to come before ShowAll(), which needs a document. ShowMenus()
 * puts an entry on the view and Check() then tests the scene as it stands, so they work together
 * through View, FName and FSeen.
 */
#include "catalogue/ResultMenuTree.h"
#include "documents/PlotOutput.h"
#include "tests/documents/structures/StructuresView.h"

// Builds what the menus offer for every kind of structure of every sample. To look at the pictures, name a
// folder in SORVIK_GALLERY.

namespace {

class StructuresGallery : public testing::TestWithParam<TSampleKindInfo>
{
protected:
    void ShowAll(TElementType Kind, TCrossSectionType CutType)
    {
        const TDataModel& Model = View.Model();
        const TMenuVisibiltyData Menus{
            .ProjectType = View.Display().ProjectType(),
            .CallType = catCalculationResults,
            .StructureTypeSet = ElementTypesToStructureTypes(Model.GenInfo.Is3D, {Kind}),
            .OutputTypes = {otImage},
            .SoilModelTypes = {smNone},
            .CSType = CutType,
            .IsAxissymetricDependent = Model.GenInfo.Is3D || View.Drawn.IsAxisymmetric(),
            .IsContourTypePresent = [&](TContourType Quantity) {
                return View.Project->ResultData().IsContourTypePresent(Quantity);
            }};
        // Set before UpdateScene(), so that the first scene is already built with it.
        View.Display().FlagManager().AddGeometryFlag(gfStructureAxes);
        // The suffix keeps the pictures of the cut from overwriting those of the whole view, which
        // have the same sample and kind.
        FName = QStringLiteral("%1-%2%3").arg(GetParam().Keyword, IdentifierOf(Kind),
                                              CutType == cstNone ? "" : "-cut");
        // Starts afresh, so plot types seen on the whole view are shown again on its cut.
        FSeen = {};
        View.Document->UpdateScene();
        Check(true);
        ShowMenus(BuildResultMenus(Menus));
    }

    TStructuresView View{GetParam().Kind};

private:
    // Each entry once, and each plot type with one displacement and one other quantity.
    void ShowMenus(const std::vector<TResultMenuItem>& Items)
    {
        // Submenus come first; an item without an entry is just a heading to descend through.
        for (const TResultMenuItem& Item : Items) {
            ShowMenus(Item.Items);
            if (!Item.Entry)
                continue;
            View.Show(*Item.Entry);
            const TPlotType Default = View.Display().PlotType();
            // Index 1 gathers the plot types of displacements, index 0 those of other quantities.
            TPlotTypes& Seen = FSeen[View.Display().IsDisplacement()];
            // Each default plot is checked, but a displacement gets a picture only if its plot
            // type is new; other quantities get one regardless.
            Check(!View.Display().IsDisplacement() || !Seen.Has(Default));
            Seen.Include(Default);
            (View.Display().PlotTypeSet() - Seen).ForEach([&](TPlotType PlotType) {
                // The set walked here was computed before the loop, so adding to Seen doesn't
                // disturb it.
                View.Show(*Item.Entry, PlotType);
                Check(true);
                Seen.Include(PlotType);
            });
        }
    }

    void Check(bool IsWorthAPicture)
    {
        const TDisplayManager& Display = View.Display();
        const QString Name = QStringLiteral("%1-%2-%3")
                                 .arg(FName)
                                 .arg(Display.DisplayType().ID)
                                 .arg(IdentifierOf(Display.PlotType()));
        // Diagrams may reach beyond the model, but not far: with a mesh diagonal of 50, the
        // drawing's must stay below 75.
        const TBox Box = View.Document->PlotData().BoundingBox();
        EXPECT_LT(Box.Diagonal(), 1.5 * View.Model().Mesh.Bounds().Diagonal()) << Name.toStdString();
        EXPECT_GT(View.Document->PlotData().Layer(layerStructures).RecordCount(), 0) << Name.toStdString();
        // The catalogue offers anchors what only piles or point supports have, all shapes the quality of
        // triangles and the length of lines, and volume piles movements that the kernel doesn't write.
        const bool MayLackValues =
            Display.Quantity() == ctNone || Display.Quantity() == ctLength ||
            IsMeshQualityContourType(Display.Quantity()) ||
            View.Document->StructureTypes().Intersects({esNodeToNodeAnchor, esFixedNodeAnchor, esVolumePile});
        EXPECT_TRUE(MayLackValues || Display.DisplayedRange().MinValue <= Display.DisplayedRange().MaxValue)
            << Name.toStdString();

        // An unset variable reads as an empty string, which skips the file but not the
        // expectations above.
        const QString Folder = qEnvironmentVariable("SORVIK_GALLERY");
        if (Folder.isEmpty() || !IsWorthAPicture)
            return;
        View.Document->PlotWorld().SetDrawingSize(900, 600);
        View.Document->PlotWorld().ResetZoom();
        PlotToBitmap(*View.Document, {1000, 750}, {.PrintFrame = false, .FontScaling = 110})
            .save(Folder + u'/' + Name + ".png");
    }

    QString FName;
    std::array<TPlotTypes, 2> FSeen;
};

TEST_P(StructuresGallery, EveryOfferedPlotHasValuesAndStaysNearTheModel)
{
    // A set, so a kind with many elements is shown once.
    TModelComponentSet Kinds;
    View.Model().Structures.ForEach([&](const TStructure& Structure) {
        if (Structure.Enabled && Structure.ElementType() != esNone && Structure.ElementType() != esHingePoint)
            Kinds.Include(Structure.ElementType());
    });
    const TCrossSectionPoints Cut = CrossSectionPointsVertical(
        View.Drawn.Global({0, 0, 11}), View.Drawn.Global({48, 0, 11}), !View.Drawn.IsZUp(), true);
    Kinds.ForEach([&](TElementType Kind) {
        View.Choose(Kind);
        ShowAll(Kind, cstNone);
        // Leaves the lambda only; the next kind still follows.
        if (!View.Drawn.Is3D())
            return;
        View.Choose(Kind, {}, Cut);
        // The cut may miss this kind altogether, and Check() would then fail for want of records
        // in the structures layer.
        if (View.Document->Visualization().HasCorrectData())
            ShowAll(Kind, cstVertical);
    });
}

// GoogleTest needs unique names of letters, digits and underscores, so each Keyword has to keep to
// that.
INSTANTIATE_TEST_SUITE_P(Samples, StructuresGallery, testing::ValuesIn(SampleKinds),
                         [](const auto& Info) { return std::string(Info.param.Keyword); });

} // namespace
