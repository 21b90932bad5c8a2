// A long model is looked at piece by piece, and each piece looks like that of a short model.
// To look at the pictures, name a folder in SORVIK_GALLERY.

#include "ModelView.h"
#include "documents/cuts/VisualizationDataCrossSection.h"
#include "documents/structures/VisualizationDataStructures.h"
#include "support/PictureDifference.h"
#include "support/PlacedSample.h"

namespace {

constexpr TPlacement Lengths[] = {{.Name = "short", .Length = 60}, {.Name = "long", .Length = 500}};
constexpr QSize Size(800, 560);

// Which of the marks in a dense field are shown depends on all of them, also on those far away.
constexpr double Same = 0.002, SameButForChosenMarks = 0.03;
struct TPlot
{
    TContourType Quantity;
    TPlotType PlotType;
    double MaxDifference;
    bool HasNumbers = false; // of the nodes, stress points, elements and clusters
};
constexpr TPlot Plots[] = {{ctPActive, ptShadings, Same},
                           {ctPActive, ptShadings, Same, true},
                           {ctUtot, ptNodeArrows, SameButForChosenMarks},
                           {ctUtot, ptGridArrows, SameButForChosenMarks}};

void Keep(const QImage& Picture, const QString& Name)
{
    if (const QString Folder = qEnvironmentVariable("SORVIK_GALLERY"); !Folder.isEmpty())
        Picture.save(Folder + '/' + Name + ".png");
}

class LongModels : public testing::TestWithParam<TSampleKindInfo>
{
protected:
    // With all symbols that can be drawn in and around the model.
    void ShowAll(TView& View, const TPlot& Plot)
    {
        TFlagManager& Flags = View.Display.FlagManager();
        for (int Flag = gfElementContours; Flag <= gfAnchors; ++Flag)
            Flags.AddGeometryFlag(TGeometryFlag(Flag));
        for (int Flag = gfNodeNumbers; Flag <= gfMaterialNumbers && !Plot.HasNumbers; ++Flag)
            Flags.RemoveGeometryFlag(TGeometryFlag(Flag));
        for (const TEntityClass Points :
             {TEntityClass::NodeGroupEntity, TEntityClass::StressPointGroupEntity})
            View.Document.VisibilityManager().Visibilities.SetStateByClass(Points, true);
        View.Show(Plot.Quantity, Plot.PlotType);
    }
    // Of the ground that is the same in both.
    QImage Picture(TView& View)
    {
        constexpr double End = TPlacement::LengthFrom - 8; // no element reaches from here to the other end
        TPlotWorld &World = View.Document.PlotWorld(), &InShort = Views[0]->Document.PlotWorld();
        World.SetDrawingSize(Size.width(), Size.height());
        World.ResetZoom();
        if (!World.Is3D()) {
            World.SetViewPort2D({0, -Drawn.Depth, 0}, {End, 2, 0});
            // Symbols keep their size on the screen, which depends a little on the shape of the model.
            const double Ratio = View.Document.Renderer().GetSymbolDrawFactor() /
                                 Views[0]->Document.Renderer().GetSymbolDrawFactor();
            EXPECT_NEAR(Ratio, 1, 0.15);
            TOpenGLRenderSettings& Settings = View.Project->RenderSettings();
            Settings.SetSymbolSize(Settings.SymbolSize() / Ratio);
        } else if (&View == Views[0].get()) {
            World.SetViewPoint(0, -0.6);
            World.Zoom(3.2);
            World.PanPointTo(Drawn.Global({End / 2, -Drawn.Depth / 2, Drawn.Breadth / 2}), Size.width() / 2.0,
                             Size.height() / 2.0);
        } else {
            EXPECT_NEAR(World.MeshDiag(), InShort.MeshDiag(), 1e-9);
            World.Assign(InShort); // a longer model is seen from farther away, in another perspective
        }
        return View.Document.Renderer().Picture(Size);
    }

    const TSampleModel Drawn{GetParam().Kind};
    const QTemporaryDir Folders[2]{};
    const std::unique_ptr<TView> Views[2] = {Open(0), Open(1)};

private:
    std::unique_ptr<TView> Open(int Index) const
    {
        return std::make_unique<TView>(Drawn.Kind,
                                       WritePlacedSample(Folders[Index].path(), Drawn.Kind, Lengths[Index]));
    }
};
INSTANTIATE_TEST_SUITE_P(All, LongModels, testing::ValuesIn(SampleKinds),
                         [](const auto& Info) { return Info.param.Keyword; });

} // namespace

TEST_P(LongModels, ShowTheSameOnTheSameGround)
{
    for (const TPlot& Plot : Plots) {
        QImage Pictures[2];
        for (int Index : {0, 1}) {
            ShowAll(*Views[Index], Plot);
            Pictures[Index] = Picture(*Views[Index]);
            Keep(Pictures[Index],
                 QString("%1-%2-%3")
                     .arg(GetParam().Keyword, IdentifierOf(Plot.PlotType), Lengths[Index].Name));
        }
        EXPECT_LT(SeenDifference(Pictures[0], Pictures[1]), Plot.MaxDifference)
            << IdentifierOf(Plot.PlotType).toStdString();
    }
}

// A view of a part doesn't take in the whole model, but can.
TEST_P(LongModels, OpenCutsAndStructuresAsLarge)
{
    // As they are drawn, from far outside to far outside: in 3D in the view from above, where a long model is
    // narrow.
    const TCrossSectionPoints Points =
        Drawn.Is3D() ? CrossSectionPointsVertical(Drawn.Global({10.3, 0, -100}), Drawn.Global({10.3, 0, 124}),
                                                  !Drawn.IsZUp(), false)
                     : CrossSectionPoints2D({10.3, 100, 0}, {10.3, -100, 0}, false);
    const TSvkPoint Near = Drawn.Global({10.3, 0, 0}),
                    Far = Drawn.Global({10.3, Drawn.Is3D() ? 0 : -Drawn.Depth, Drawn.Breadth});
    double Breadths[2][2]; // on the screen
    for (int Index : {0, 1}) {
        TOutputProjectManager& Project = *Views[Index]->Project;
        const TMesh& Mesh = Project.DataModel().Mesh;
        const TStructure* First = nullptr;
        Project.DataModel().Structures.ForEach([&](const TStructure& Structure) {
            if (!First && Structure.Enabled && Structure.ElementType() != esNone &&
                Mesh.Coords()[Structure.Nodes[0]].X < TPlacement::LengthFrom - 8)
                First = &Structure;
        });
        ASSERT_TRUE(First);
        const std::unique_ptr<TVisualizationData> Documents[] = {
            std::make_unique<TVisualizationDataCrossSection>(Project, nullptr, Points),
            std::make_unique<TVisualizationDataStructures>(
                Project, nullptr, TModelComponentSet{First->ElementType()}, std::vector{First->GlobalID})};
        for (int Kind : {0, 1}) {
            TVisualizationData& Document = *Documents[Kind];
            const auto Breadth = [&] {
                const QPoint Ends =
                    *Document.Renderer().WorldToClient(Far) - *Document.Renderer().WorldToClient(Near);
                return std::hypot(Ends.x(), Ends.y());
            };
            Document.Initialize();
            Document.PlotWorld().SetDrawingSize(Size.width(), Size.height());
            Document.UpdateScene();
            Keep(Document.Renderer().Picture(Size),
                 QString("%1-part%2-%3").arg(GetParam().Keyword).arg(Kind).arg(Lengths[Index].Name));
            Breadths[Index][Kind] = Breadth();
            for (const TSvkPoint& Corner : {Mesh.Bounds().Min, Mesh.Bounds().Max}) {
                const auto Window = Document.PlotWorld().ViewTransform().Project(Corner);
                EXPECT_TRUE(Window && Window->Z > 0 && Window->Z < 1) << "clipped away";
            }

            while (!Document.PlotWorld().IsCompleteZoomOut())
                Document.PlotWorld().KeyDown(Qt::Key_Minus, Qt::KeypadModifier);
            EXPECT_LT(Breadth(), (Index == 0 ? 1.01 : 0.5) * Breadths[Index][Kind]);
            Document.ResetView();
            EXPECT_NEAR(Breadth(), Breadths[Index][Kind], 2);
        }
    }
    for (int Kind : {0, 1})
        EXPECT_NEAR(Breadths[1][Kind] / Breadths[0][Kind], 1, 0.1) << Kind;
}
