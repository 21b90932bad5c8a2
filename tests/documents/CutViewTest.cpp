#include "ModelView.h"
#include "documents/cuts/VisualizationDataCrossSection.h"
#include "documents/structures/VisualizationDataCSStructures.h"
#include "project/ResultMenuData.h"
#include "project/views/StoredView.h"
#include "results/SkippedResults.h"

#include <QPainter>
#include <QTemporaryDir>

namespace {

const TCrossSectionPoints Line2D = CrossSectionPoints2D({10.3, 1, 0}, {17, -19, 0}, false);
const TCrossSectionPoints Line3D = CrossSectionPoints3DLine({10.3, 11, 0}, {10.3, 11, -20}, false);
const TCrossSectionPoints Vertical = CrossSectionPointsVertical({-1, 9, 0}, {49, 13, 0}, false, false);
const TCrossSectionPoints Sloping = CrossSectionPointsFree({0, 0, -3}, {48, 0, -15}, {0, 24, -6});

struct TCutView
{
    TCutView(TSampleKind Kind, const TCrossSectionPoints& Points)
        : Drawn(Kind), Project(Open(Kind)), Document(*Project, nullptr, Points)
    {
        Document.Initialize();
    }
    void Show(const TReportInformation& Entry, std::optional<TPlotType> PlotType = {})
    {
        Display.SetDisplayType(Entry);
        Display.SetPlotTypes();
        Display.SetPlotType(PlotType.value_or(Display.PlotType()));
        Document.UpdateScene();
    }
    void Show(TContourType Quantity, std::optional<TPlotType> PlotType = {})
    {
        Show(*ReportCatalogue().FindInformationOfContourType(otImage, Quantity), PlotType);
    }
    QImage Picture(const QSize& Size = {400, 300})
    {
        Document.PlotWorld().SetDrawingSize(Size.width(), Size.height());
        Document.UpdateScene();
        return Document.Renderer().Picture(Size);
    }
    TBox BoxOf(TPlotRecLayer Layer) const
    {
        TBox Box;
        Document.PlotData().Layer(Layer).ForEachRecord([&](const auto& Rec) { Rec.ExpandBoundingBox(Box); });
        return Box;
    }
    std::vector<const TReportInformation*> Entries() const
    {
        TMenuVisibiltyData Data = ResultMenuDataOf(*Project);
        Data.OutputTypes = {otImage};
        Data.StructureTypeSet = {fsSoil};
        Data.CSType = Document.CrossSectionType();
        std::vector<const TReportInformation*> Found;
        const std::function<void(const std::vector<TResultMenuItem>&)> Add = [&](const auto& Items) {
            for (const TResultMenuItem& Item : Items)
                Item.Entry ? Found.push_back(Item.Entry) : Add(Item.Items);
        };
        Add(BuildResultMenus(Data));
        return Found;
    }

    const TSampleModel Drawn;
    std::unique_ptr<TOutputProjectManager> Project;
    TVisualizationDataCrossSection Document;
    TDisplayManager& Display = Document.DisplayManager();
    TBaseCrossSection& Cut = Document.CrossSectionData();
    const TDataModel& Model = Project->DataModel();
};

struct TCase
{
    const char* Name;
    TSampleKind Kind;
    TCrossSectionPoints Points;
};
const TCase Cases[] = {{"line2d", skFooting, Line2D},
                       {"vertical", skBlock, Vertical},
                       {"sloping", skBlock, Sloping},
                       {"line3d", skBlock, Line3D}};

// To look at the pictures, name a folder in SORVIK_GALLERY.
TEST(CutView, DrawsEveryResultOfItsMenusAndEveryPlotType)
{
    const QString Folder = qEnvironmentVariable("SORVIK_GALLERY");
    for (const auto& [Name, Kind, Points] : Cases) {
        TCutView View(Kind, Points);
        TPlotTypes Seen;
        QImage Former;
        const auto Entries = View.Entries();
        EXPECT_GT(Entries.size(), 40u);
        for (const TReportInformation* Entry : Entries) {
            SCOPED_TRACE(std::string(Name) + ", entry " + std::to_string(Entry->ID));
            View.Show(*Entry);
            EXPECT_TRUE(View.Display.PlotType() != ptNone || !Entry->HasScalar());
            EXPECT_FALSE(View.Display.PlotTypeSet().Has(ptIsoAreas));
            if (View.Display.PlotType() == ptDistribution && View.Display.HasMinMax()) {
                const TBox Box = View.BoxOf(layerGeo);
                EXPECT_LT(Box.Diagonal(), 2 * View.Model.Mesh.Bounds().Diagonal()) << "an unscaled diagram";
            }
            (View.Display.PlotTypeSet() - Seen).ForEach([&](TPlotType PlotType) {
                const bool HasLabels = PlotType == ptNodeLabels || PlotType == ptStressPointLabels;
                View.Document.VisibilityManager().Visibilities.SetStateByClass(
                    PlotType == ptNodeLabels ? TEntityClass::NodeGroupEntity
                                             : TEntityClass::StressPointGroupEntity,
                    HasLabels);
                View.Show(*Entry, PlotType);
                const QImage Picture = View.Picture(Folder.isEmpty() ? QSize(240, 180) : QSize(900, 600));
                EXPECT_NE(Picture, std::exchange(Former, Picture)) << IdentifierOf(PlotType).toStdString();
                if (!Folder.isEmpty())
                    Picture.save(QString("%1/cut-%2-%3.png").arg(Folder, Name, IdentifierOf(PlotType)));
                for (const auto Class : {TEntityClass::NodeGroupEntity, TEntityClass::StressPointGroupEntity})
                    View.Document.VisibilityManager().Visibilities.SetStateByClass(Class, false);
                Seen.Include(PlotType);
            });
        }
        EXPECT_EQ(Seen.Has(ptDistributionOpen), Points.IsLine());
        EXPECT_EQ(Seen.Has(ptContourLines), !Points.IsLine());
    }
}

TEST(CutView, ALineDoesNotCoverTheStressesAlongIt)
{
    for (const auto& [Kind, X, Y, Up] :
         {std::tuple(skFooting, 10.0, 0.0, TSvkPoint::UnitY()), {skBlock, 10.0, 11.0, TSvkPoint::UnitZ()}}) {
        SCOPED_TRACE(InfoOf(Kind).Keyword);
        const TSvkPoint Top{X, Y, 0}, Foot = Top - 20 * Up;
        TCutView View(Kind, InfoOf(Kind).Is3D ? CrossSectionPoints3DLine(Top, Foot, false)
                                              : CrossSectionPoints2D(Top, Foot, false));
        View.Show(ctPrincipalEffectiveStress, ptPrincipalDirectionsNoColour);
        const QImage Picture = View.Picture({900, 600});
        const QPoint From = *View.Document.Renderer().WorldToClient(Top),
                     To = *View.Document.Renderer().WorldToClient(Foot);
        const QRgb Stress = View.Project->ColorManager().Color(clStressDirections).rgb();
        int Rows = 0;
        for (int Row = From.y(); Row < To.y(); ++Row)
            for (int Beside = -1; Beside <= 1; ++Beside)
                if (Picture.pixel(From.x() + Beside, Row) == Stress) {
                    ++Rows;
                    break;
                }
        EXPECT_GT(Rows, (To.y() - From.y()) / 4);
    }
}

TEST(CutView, APickOnAPlaneOrADiagramAnswersTheValueOnTheCut)
{
    for (const auto& [Name, Kind, Points] : Cases) {
        SCOPED_TRACE(Name);
        TCutView View(Kind, Points);
        View.Show(Kind == skBlock ? ctUz : ctUy);
        View.Picture();
        const TClosedForm Exact(View.Drawn, View.Project->Step());
        const auto Settlement = [&](const TSvkPoint& P) {
            return View.Drawn.Local(Exact.TotalDisplacement(P)).Y;
        };
        const TSoilCut& Soil = View.Cut.CrossSectionSoilElemList();
        const TCrossSectionSoilElem Piece = Soil[Soil.Count() / 3];
        const TSvkPoint Base = 0.3 * Piece.GetCornerPoint(0) + 0.3 * Piece.GetCornerPoint(1) +
                               0.4 * Piece.GetCornerPoint(Piece.NrCornerPoints() - 1);
        const double Offset = Points.IsLine() ? View.Display.ScaleValue(Settlement(Base)) / 2 : 0;

        const QPoint Pixel = *View.Document.Renderer().WorldToClient(Base + Offset * View.Cut.Normal());
        const auto Picked = View.Document.Renderer().PlotRecsAt(Pixel.x(), Pixel.y());
        const auto OnSoil =
            std::ranges::find_if(Picked, [](const auto& P) { return P.ElemSide.IsSoilSide(); });
        ASSERT_NE(OnSoil, Picked.end());
        THitData Hit(View.Model, OnSoil->ElemSide, *OnSoil->WorldPoint);
        const TVisualizationBase& Builder = View.Document.Visualization();
        Builder.ProcessHitData(Hit);
        EXPECT_LT(TSvkPoint::Distance(Hit.Location, Base), 0.5);
        EXPECT_NEAR(View.Cut.Frame()->DistanceTo(Hit.Location), 0, 1e-9);
        EXPECT_EQ(Hit.Normal, View.Cut.Normal());
        EXPECT_NEAR(Builder.GetHitDataContourTypeValues(View.Display.Quantity(), Hit),
                    Settlement(Hit.Location), 0.02 * std::abs(View.Display.DisplayedRange().MinValue));

        THitData Beside(View.Model, {.Side = OnSoil->ElemSide.Side}, Base + 200 * View.Cut.Frame()->Tangent);
        Builder.ProcessHitData(Beside);
        EXPECT_TRUE(std::isnan(Builder.GetHitDataContourTypeValues(View.Display.Quantity(), Beside)));
    }
}

TEST(CutView, TheCameraFacesAPlaneWithItsFirstPointOnTheLeft)
{
    for (const auto& [Kind, Points] :
         {std::pair(skBlock, Vertical),
          {skBlock, CrossSectionPointsVertical({30, 24, 0}, {20, 0, 0}, false, false)},
          {skWedges, CrossSectionPointsVertical({30, 0, 24}, {20, 0, 0}, true, false)},
          {skBlock, Sloping}}) {
        TCutView View(Kind, Points);
        View.Picture();
        const auto& Camera = dynamic_cast<const TPlotWorldGimbleLock&>(View.Document.PlotWorld());
        const TSvkPoint Sight = (Camera.LookAtPoint() - Camera.CamPosition()).Normalized();
        EXPECT_NEAR(std::abs(TSvkPoint::InProd(Sight, View.Cut.Normal())), 1, 1e-9);
        EXPECT_LT(TSvkPoint::InProd(Sight, View.Cut.Frame()->Up), 1e-9) << "seen from below";
        TVisualizationDataCSStructures Structures(*View.Project, nullptr, {esPlate}, {}, 0, Points);
        for (int Pass = 0; Pass < 2; ++Pass, Structures.ResetView()) {
            EXPECT_EQ(Structures.PlotWorld().Alpha_1(), Camera.Alpha_1());
            EXPECT_EQ(Structures.PlotWorld().Alpha_2(), Camera.Alpha_2());
            Structures.PlotWorld().SetViewPoint(1, -1);
        }
        if (Points.CSType == cstVertical) {
            EXPECT_LT(View.Document.Renderer().WorldToClient(Points.P1)->x(),
                      View.Document.Renderer().WorldToClient(Points.P2)->x());
        }
    }
}

// A cut across a long model would else be seen from afar.
TEST(CutView, TheModelContourLiesInThePlaneOfTheCut)
{
    const TBox Model = TCutView(skBlock, Vertical).Model.Mesh.Bounds();
    for (const auto& [Points, Min, Max] :
         {std::tuple(CrossSectionPointsVertical({40, 0, 0}, {40, 24, 0}, false, false),
                     TSvkPoint{40, Model.Min.Y, Model.Min.Z}, TSvkPoint{40, Model.Max.Y, Model.Max.Z}),
          {CrossSectionPointsVertical({40, 3, 0}, {40, 9, 0}, false, false),
           {40, 3, Model.Min.Z},
           {40, 9, Model.Max.Z}},
          {CrossSectionPointsHorizontal(false, Model.Min.Z),
           Model.Min,
           {Model.Max.X, Model.Max.Y, Model.Min.Z}}}) {
        TCutView View(skBlock, Points);
        View.Show(ctUtot);
        TBox Contour;
        for (const TPlotRecLine& Line : View.Document.PlotData().Layer(layerGeo).Records<TPlotRecLine>())
            Line.ExpandBoundingBox(Contour);
        EXPECT_LT(TSvkPoint::Distance(Contour.Min, Min), 1e-9);
        EXPECT_LT(TSvkPoint::Distance(Contour.Max, Max), 1e-9);
        EXPECT_LT(View.Document.PlotWorld().BoundingBox().Diagonal(), 1.2 * Contour.Diagonal());
    }
}

TEST(CutView, TheSurfaceFollowsTheCutItsLayersAndTheVisibleSoil)
{
    TCutView View(skBlock, CrossSectionPointsHorizontal(false, -10));
    View.Show(ctUz);
    const double Deep = View.Display.DisplayedRange().MinValue;
    EXPECT_NEAR(View.BoxOf(layerSurface).Max.Z, -10, 1e-5);

    View.Cut.Move(9);
    View.Document.Initialize();
    View.Document.UpdateScene();
    EXPECT_NEAR(View.BoxOf(layerSurface).Min.Z, -1, 1e-5);
    EXPECT_LT(View.Display.DisplayedRange().MinValue, Deep);

    View.Cut.SetMultiLayer(true);
    View.Cut.SetLayerDistance(6);
    View.Document.Initialize();
    View.Document.UpdateScene();
    EXPECT_NEAR(View.BoxOf(layerSurface).Min.Z, -19, 1e-5);

    View.Document.VisibilityManager().Visibilities.SetStates(
        TLeafRange::Of(TEntityKind::SoilElem, View.Model.Mesh.ElementsOfCluster(scSand)), false);
    View.Document.UpdateScene();
    EXPECT_NEAR(View.BoxOf(layerSurface).Min.Z, -7, 1e-5);
    EXPECT_TRUE(View.Document.LeftOut().join(u' ').startsWith("Soil: "));

    View.Cut.SetMultiLayer(false);
    View.Document.Initialize();
    View.Document.UpdateScene();
    EXPECT_EQ(View.Document.LeftOut(), QStringList()) << "The cut is above the hidden soil.";

    View.Cut.Move(100);
    View.Document.Initialize();
    View.Document.UpdateScene();
    EXPECT_FALSE(View.Document.Visualization().HasCorrectData());
    EXPECT_EQ(View.Document.DetermineTitleText()[1], "No results");

    View.Cut.Move(-96);
    View.Cut.SetMultiLayer(true);
    View.Cut.SetLayerDistance(15);
    ASSERT_EQ(View.Cut.Outlines().size(), 1u);
    EXPECT_NEAR(View.Cut.Outlines()[0][0].Z, -12, 1e-5);
    EXPECT_TRUE(View.Document.GetDescription().endsWith(", Z = -12 m")) << "not 3 m, in the air";
}

TEST(CutView, LargerValuesAreDrawnLargerWhileTheCutMoves)
{
    TCutView View(skFooting, CrossSectionPoints2D({0, -14, 0}, {48, -14, 0}, false));
    View.Show(ctSigyyE, ptDistribution);
    const auto Largest = [&] { return std::abs(View.Display.DisplayedRange().MinValue); };
    const double Scale = View.Display.GetScaleFactor(), Deep = Largest();
    for (const double Distance : {6., 4., -15.}) {
        View.Cut.Move(Distance);
        View.Document.Initialize();
        View.Document.UpdateScene();
        EXPECT_EQ(View.Display.GetScaleFactor(), Scale) << Distance;
    }
    EXPECT_GT(Largest(), 1.2 * Deep);
    // Another quantity has a scale of its own.
    View.Show(ctUy, ptDistribution);
    EXPECT_GT(View.Display.GetScaleFactor(), 10 * Scale);
}

// From a place where next to nothing happens.
TEST(CutView, ACutThatStartsFarFromTheActionKeepsItsScaleToo)
{
    for (const TContourType Quantity : {ctUtot, ctTotalShearStrain, ctTotShearStress}) {
        TCutView View(skFooting, CrossSectionPoints2D({1, 1, 0}, {1, -21, 0}, false));
        View.Show(Quantity, ptDistribution);
        const auto Largest = [&] {
            const TDisplayedRange& Range = View.Display.DisplayedRange();
            return std::max(std::abs(Range.MinValue), std::abs(Range.MaxValue));
        };
        const double Scale = View.Display.GetScaleFactor(), AtStart = Largest();
        double Growth = 0;
        for (int Step = 0; Step < 12; ++Step) {
            View.Cut.Move(2);
            View.Document.Initialize();
            View.Document.UpdateScene();
            Growth = std::max(Growth, Largest() / AtStart);
            ASSERT_EQ(View.Display.GetScaleFactor(), Scale) << Quantity << " after " << Growth;
            ASSERT_LT(Largest() * Scale, 0.6 * View.Model.Mesh.Bounds().Diagonal()) << Quantity;
        }
        EXPECT_GT(Growth, Quantity == ctTotShearStress ? 2 : 20) << Quantity;
    }
}

// Former versions stored the largest value, which is another one after a new calculation.
TEST(CutView, AStoredCutHasTheAutomaticScaleOfItsPresentValues)
{
    TVisualizationDataManager::Register(TViewKind::CrossSection,
                                        TVisualizationDataBaseClass::Of<TVisualizationDataCrossSection>());
    TCutView View(skFooting, Line2D);
    View.Show(ctUtot, ptDistribution);
    const QString Former = QString("<DiagramScale><Phase>%1</Phase><Step>%2</Step>"
                                   "<LargestValue>1000</LargestValue></DiagramScale></VisualizationData>")
                               .arg(View.Project->Phase())
                               .arg(View.Project->Step());
    const QByteArray Xml = QByteArray(TStoredView(View.Document, "", false).Xml())
                               .replace("</VisualizationData>", Former.toUtf8());
    const auto Stored = TStoredView::LoadFromXML(Xml).CreateDocument(*View.Project);
    auto& Document = dynamic_cast<TVisualizationDataCrossSection&>(*Stored);
    Document.Initialize();
    Document.UpdateScene();
    EXPECT_EQ(Document.DisplayManager().GetScaleFactor(), View.Display.GetScaleFactor());
}

TEST(CutView, TheScaleFollowsFromWhatIsShownWhateverWasShownBefore)
{
    const std::tuple<TSampleKind, TCrossSectionPoints, TContourType> Rows[] = {
        {skFooting, Line2D, ctSigyyE},
        {skBlock, Vertical, ctPrincipalTotalStress},
        {skBlock, Vertical, ctUtot}};
    for (const auto& [Kind, Points, Quantity] : Rows) {
        TCutView Used(Kind, Points);
        Used.Show(Quantity);
        const TPlotTypes Offered = Used.Display.PlotTypeSet();
        Offered.ForEach([&](TPlotType PlotType) {
            TCutView Fresh(Kind, Points);
            Fresh.Show(Quantity, PlotType);
            Offered.ForEach([&](TPlotType Former) {
                Used.Show(Quantity, Former);
                Used.Show(Quantity, PlotType);
                EXPECT_EQ(Used.Display.GetScaleFactor(), Fresh.Display.GetScaleFactor())
                    << Quantity << ", " << PlotType << " after " << Former;
            });
        });
    }
}

TEST(CutView, PrincipalValuesLieAroundTheNormalStress)
{
    TCutView View(skBlock, Vertical);
    View.Show(ctTotNormalStress);
    const TDisplayedRange Normal = View.Display.DisplayedRange();
    View.Show(ctPrincipalTotalStress, ptPrincipalDirections);
    const TDisplayedRange Principal = View.Display.DisplayedRange();
    // The weight of 20 m of saturated soil.
    EXPECT_NEAR(Principal.MinValue, -400, 60);
    EXPECT_LT(Principal.MinValue, Normal.MinValue);
    EXPECT_GT(Principal.MaxValue, Normal.MaxValue - 1);
}

TEST(CutView, HasNoValuesWhereTheQuantityDoesNotApply)
{
    TCutView View(skPiles, {});
    const auto Concrete = std::ranges::find_if(View.Model.Clusters, [&](const TCluster& Cluster) {
        return Cluster.HasSoil && DoSkipResultDisplay(View.Model, {ctPActive}, Cluster);
    });
    ASSERT_NE(Concrete, View.Model.Clusters.end());
    View.Cut.SetCSPoints(CrossSectionPointsHorizontal(false, Concrete->CenterPoint.Z));
    View.Show(ctPActive);

    const TSoilCut& Soil = View.Cut.CrossSectionSoilElemList();
    std::size_t InSoil = 0;
    for (int Index = 0; Index < Soil.Count(); ++Index) {
        THitData Hit(View.Model, {.Side = esSoil_Tr_Front}, Soil[Index].GetPoint(0));
        Hit.SoilElem = Soil[Index].SoilElem();
        View.Document.Visualization().ProcessHitData(Hit);
        const bool IsSkipped =
            DoSkipResultDisplay(View.Model, {ctPActive}, View.Model.ClusterOf(Hit.SoilElem));
        EXPECT_EQ(std::isnan(View.Document.Visualization().GetHitDataContourTypeValues(ctPActive, Hit)),
                  IsSkipped);
        InSoil += IsSkipped ? 0 : Soil[Index].NrVisiblePoints();
    }
    EXPECT_LT(InSoil, Soil.Coords.size());
    EXPECT_EQ(View.Document.GetValues().size(), InSoil);
    const auto& Shading = View.Document.PlotData().Layer(layerSurface).Records<TPlotRecContourTris>().at(0);
    EXPECT_GT(Shading.Plain().Count(), 0) << "the concrete keeps its own colour";
}

TEST(CutView, ACopyGivesTheSamePicture)
{
    TVisualizationDataManager::Register(TViewKind::CrossSection,
                                        TVisualizationDataBaseClass::Of<TVisualizationDataCrossSection>());
    auto View = std::make_unique<TCutView>(skBlock, Vertical);
    View->Cut.SetMultiLayer(true);
    View->Cut.SetLayerDistance(5);
    View->Show(ctHorizontalShearStress, ptContourLines);
    const QImage Original = View->Picture();
    const auto Work = Open(skBlock);
    const auto Copy = View->Document.Clone(*Work);
    ASSERT_TRUE(Copy);
    View.reset();

    auto& Document = dynamic_cast<TVisualizationData&>(*Copy);
    Document.Initialize();
    Document.PlotWorld().SetDrawingSize(400, 300);
    Document.UpdateScene();
    EXPECT_EQ(Document.Renderer().Picture({400, 300}), Original);
}

} // namespace
