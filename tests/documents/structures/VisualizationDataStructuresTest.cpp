/*
 * Tests the documents that show structures, whole or on a cut: how they take their structures from
 * a selection, a kind or stored XML, and what titles, filters, scan lines and shadings they then
 * give. Most tests choose structures through TStructuresView, show a quantity and compare the
 * records or states with values known from the sample. The helpers save a document, load it and
 * render it at a fixed size, which lets two views be compared as images.
 */
#include "core/text/Xml.h"
#include "entities/selection/PickedItems.h"
#include "entities/selection/SelectionManager.h"
#include "tests/documents/structures/StructuresView.h"
#include "visualization/settings/GlobalSettings.h"

#include <QScopeGuard>

namespace {

// The writer needs an open element to write into; the root has the same name as in the XML written
// by hand below.
QString XmlOf(const TVisualizationData& Document)
{
    QByteArray Xml;
    QXmlStreamWriter Writer(&Xml);
    Writer.writeStartElement("View");
    Document.SaveToXML(Writer);
    Writer.writeEndElement();
    return QString::fromUtf8(Xml);
}

// Initialize() comes second, so that it works on the loaded structures.
void Load(TVisualizationData& Document, const QString& Xml)
{
    Document.LoadFromXML(TXmlNode::Parse(Xml.toUtf8()));
    Document.Initialize();
}

// Size and zoom are set here on each call, so two documents can differ only by their content.
QImage Picture(TVisualizationData& Document)
{
    Document.PlotWorld().SetDrawingSize(320, 240);
    Document.UpdateScene();
    Document.PlotWorld().ResetZoom();
    return Document.Renderer().Picture({320, 240});
}

TEST(StructuresDocument, TakesTheSelectionInItsOrderAndNamesTheKindsInTheirs)
{
    TStructuresView View(skPiles);
    const std::vector<int> Plates = View.IDsOf("Platform");
    // Neither sorted nor grouped: the beam stands between plates. The indices have to keep this
    // order, while the description lists Beam before Plate although a plate was chosen first.
    const std::vector<int> Chosen{Plates[2], Plates[0], View.IDsOf("Tie beam")[0], Plates[1]};
    TSelectionManager& Selection = View.Project->SelectionManager();
    // Comes before the elements are added, as the choice mixes plates with a beam.
    Selection.SetElementSelectionMode(esMultiTypeSelection);
    for (const int ID : Chosen)
        Selection.AddElement(CreateDummyStructuralElementSide(*View.Model().Structures.Find(ID)));

    const auto Document = TVisualizationDataStructures::CreateEmpty(*View.Project);
    Document->Initialize();
    EXPECT_EQ(Document->StructureIndices(), Chosen);
    EXPECT_TRUE(Document->GetDescription().contains(", Beam, Plate, Crane swings"))
        << Document->GetDescription().toStdString();

    // With the selection empty, the next view can take its structures from the kind alone, and has
    // to hold all interfaces of the model.
    Selection.RemoveAllElements();
    View.Choose(esInterface);
    EXPECT_EQ(std::ssize(View.Document->StructureIndices()), View.Model().Structures.Count(fsInterface));
}

TEST(StructuresDocument, AStoredViewGivesTheSamePicture)
{
    const TCrossSectionPoints Cut = CrossSectionPointsVertical({0, 11, 0}, {48, 11, 0}, false, true);
    for (const auto& [Kind, Name, Quantity, IsCut] : {std::tuple{skTunnel, "Lining", ct2DM, false},
                                                      {skPiles, "Pier", ctLinearStructureM3, false},
                                                      {skPiles, "Platform", ctPlaneStructureM11, true}}) {
        TStructuresView View(Kind);
        View.Choose(Name, IsCut ? std::optional(Cut) : std::nullopt);
        // Null for the cases without a cut. The layers are changed from the test so that the
        // stored view has cut settings to carry over.
        if (auto* OnCut = dynamic_cast<TVisualizationDataCSStructures*>(View.Document.get())) {
            OnCut->CrossSectionData().SetMultiLayer(true);
            OnCut->CrossSectionData().SetLayerDistance(2.5);
        }
        const std::vector<int> IDs = View.Document->StructureIndices();
        // Hides the first half, rounded down: 2 of 5 elements, none of 1. The picture can match
        // only if the hidden elements are stored as well.
        for (std::size_t Hidden = 0; Hidden < IDs.size() / 2; ++Hidden)
            View.Document->VisibilityManager().Visibilities.SetState(TEntityKind::Structure, IDs[Hidden],
                                                                     false);
        View.Show(Quantity, ptDistributionOpen);
        const QImage Expected = Picture(*View.Document);

        // A project of its own, so that visibilities and cut settings reach the second view
        // through the XML and not through shared objects.
        const auto Other = Open(Kind);
        // The empty document has to be of the class that wrote the XML, or the cut would have no
        // place to go.
        const std::unique_ptr<TVisualizationDataStructures> Stored =
            IsCut ? TVisualizationDataCSStructures::CreateEmpty(*Other)
                  : TVisualizationDataStructures::CreateEmpty(*Other);
        Load(*Stored, XmlOf(*View.Document));
        EXPECT_TRUE(Picture(*Stored) == Expected) << Name;
        EXPECT_TRUE(Stored->DisplayManager().PlotTypeSet() == View.Display().PlotTypeSet()) << Name;
    }
}

TEST(StructuresDocument, ShowsItsWallsBesideStressPoints)
{
    // The settings are global, so they are copied before the change and put back however the test
    // ends. Declared before View, the guard acts after the view is gone.
    const auto Restore = qScopeGuard([Before = GlobalSettings()] { GlobalSettings() = Before; });
    GlobalSettings().Set(TGlobalSettings::DisplayStressPoints, true);
    const TCrossSectionPoints Cut = CrossSectionPointsVertical({0, 11, 0}, {48, 11, 0}, false, true);
    TStructuresView View(skPiles);
    for (const bool IsCut : {false, true}) {
        View.Choose("Platform", IsCut ? std::optional(Cut) : std::nullopt);
        EXPECT_TRUE(View.Display().FlagManager().IsGeometryFlagSet(gfMaterials)) << IsCut;
    }
}

TEST(StructuresDocument, SkipsStoredIndicesThatNameNoStructure)
{
    TStructuresView View(skFooting);
    const int Valid = View.IDsOf("Footing")[0];
    View.Choose(esPlate);
    // Negative, far too large, not a number, and an unknown index of a type: each has to be passed
    // over without ending the reading, as the valid ID stands in a second list. The result also
    // has to replace the plates chosen above.
    Load(*View.Document, QStringLiteral("<View><Structures><StrId>-1</StrId><StrId>2000000000</StrId>"
                                        "<StrId>x</StrId><StrId Type='2' Index='99999'>0</StrId></Structures>"
                                        "<Structures><StrId>%1</StrId></Structures></View>")
                             .arg(Valid));
    EXPECT_EQ(View.Document->StructureIndices(), std::vector{Valid});

    // A view stored without a list still has to open, and says so in its title.
    Load(*View.Document, "<View/>");
    View.Show(ct2DM);
    EXPECT_EQ(View.Title(1), "No results");
    EXPECT_THAT(View.Title(0), testing::Not(testing::HasSubstr("scaled"))) << "nothing is drawn to a scale";
}

TEST(StructuresDocument, ACutHasDataOnlyWhileItMeetsAnActiveStructureOfTheView)
{
    TStructuresView View(skPiles);
    View.Choose("Platform", CrossSectionPointsVertical({0, 3, 0}, {48, 3, 0}, false, true));
    EXPECT_FALSE(View.Document->Visualization().HasCorrectData()) << "it meets the wall only";

    // Moves the cut from y = 3 to y = 11, where the other tests cut the platform. Show() then
    // rebuilds the document, so the new place takes effect.
    dynamic_cast<TVisualizationDataCSStructures&>(*View.Document).CrossSectionData().Move(8);
    View.Show(ctPlaneStructureM11);
    EXPECT_TRUE(View.Document->Visualization().HasCorrectData());

    // The platform is not active in this phase, so the same cut loses its data. The document
    // learns of the phase by Rebuild().
    ASSERT_EQ(View.Project->SetPhase(1), ceNone);
    View.Rebuild();
    EXPECT_FALSE(View.Document->Visualization().HasCorrectData());
    EXPECT_EQ(View.Title(1), "No results");
}

TEST(StructuresDocument, TheTitleOfOneTunnelHasItsContraction)
{
    TStructuresView View(skTunnel);
    View.Choose("Lining");
    View.Show(ct2DM);
    EXPECT_EQ(View.Title(3), "Realised contraction increment 0.400% - Total realised contraction 0.400%");
    // A total displacement has its contraction one line higher than the moment above.
    View.Show(ReportCatalogue()[riTotalDisplacements]);
    EXPECT_EQ(View.Title(2).substr(0, 8), "Realised") << "in place of the minimum";

    // More than the one tunnel is in view now, so no single contraction could be named.
    View.Choose(esPlate); // with the deck
    View.Show(ct2DM);
    EXPECT_EQ(View.Title(3), "");
}

TEST(StructuresDocument, FiltersTestTheForcesOfTheStructuresInDisplayUnits)
{
    // The slab's moment rises from -160 kNm/m at the axis to 0 at the edge, and is -120 at x = 5.
    TStructuresView View(skTank);
    View.Choose("Base slab");
    // Sets the limit in the units on display: 1 kNm/m is 1000 N mm/mm, so -120.01e3 stands for
    // -120.01 kNm/m. That is just below the -120 at x = 5, which keeps rounding from hiding the
    // points there. If the filter read the value in kNm/m, it would hide nothing.
    const auto HideBelow = [&](TPlotType PlotType) {
        View.Show(ct2DM, PlotType);
        View.ShowInNewtonsAndMillimetres();
        const TFilterList Filters = View.Document->GetFilters();
        dynamic_cast<TValueFilter&>(Filters.at(1).Filter()).TestValue = -120.01e3;
        Filters[1].ExecuteFilter();
    };
    const TVisibilityManager& States = View.Document->VisibilityManager();

    // With node labels the filter works on nodes: those from x = 5 outwards stay.
    HideBelow(ptNodeLabels);
    for (const TStructure& Structure : View.Structures())
        EXPECT_EQ(States.FilterStates.GetState(View.Model().Mesh.Node(Structure.Nodes[1])),
                  View.Coord(Structure, 1).X >= 5);

    // With a distribution it works on whole elements. One that ends at x = 5 stays, although its
    // other nodes lie below the limit; 4.9999 allows for rounding of the coordinates.
    HideBelow(ptDistribution);
    for (const TStructure& Structure : View.Structures())
        EXPECT_EQ(States.Visibilities.GetState(Structure),
                  View.Coord(Structure, Structure.NodeCount - 1).X >= 4.9999);

    // Curve points come from what is left.
    const std::vector<TNodeStressPoint> Points = View.Document->GetClosestNodesandStressPoints({0, 0, 0});
    // Stops the test here if the count differs, since Points[0] is read next. A point beyond x = 2
    // for a click at the axis shows that the hidden elements were passed over.
    ASSERT_EQ(Points.size(), 11u);
    EXPECT_GT(Points[0].Coord().X, 2);
    EXPECT_EQ(Points[0].StructureType(), fsPlate2D);

    // Has to undo both runs: the hidden elements and the filtered nodes.
    View.Document->ShowAllFiltered();
    for (const TStructure& Structure : View.Structures())
        EXPECT_TRUE(States.Visibilities.GetState(Structure) &&
                    States.FilterStates.GetState(View.Model().Mesh.Node(Structure.Nodes[1])));
}

TEST(StructuresDocument, SaysOnlyWhatIsMissingOfTheWallThatItNames)
{
    TStructuresView View(skTank); // whose walls are plates, too
    View.Choose("Base slab");
    EXPECT_EQ(View.Document->LeftOut(), QStringList());
    const std::vector<int> IDs = View.IDsOf("Base slab");
    // One hidden element has to be reported against the slab's own count, say 9 of 10; the walls,
    // also plates but not in this view, must not enter either number.
    View.Document->VisibilityManager().Visibilities.SetState(TEntityKind::Structure, IDs[0], false);
    EXPECT_EQ(View.Document->LeftOut(), QStringList(QString("%1: %2 of %3 elements")
                                                        .arg(View.Document->SubjectName())
                                                        .arg(IDs.size() - 1)
                                                        .arg(IDs.size())));
}

TEST(StructuresDocument, AScanLineNeedsContourLinesOnOneFlatStructure)
{
    TStructuresView View(skPiles);
    View.Choose("Platform");
    View.Show(ctPlaneStructureM11, ptShadings);
    EXPECT_FALSE(View.Document->CanDisplayScanline());
    View.Show(ctPlaneStructureM11, ptContourLines);
    EXPECT_TRUE(View.Document->CanDisplayScanline());
    EXPECT_FALSE(View.Records<TPlotRecScanline>(layerScanLine).at(0).Crossings().empty()) << "no letters";

    // Rebuild() instead of Show(), which would set the plot type back to its default and lose the
    // contour lines.
    View.Display().ScanLineType = sltUser;
    View.Display().UserScanline = {{12, 12.1, 0}, {18, 12.1, 0}};
    View.Rebuild();
    const auto Crossings = View.Records<TPlotRecScanline>(layerScanLine).at(0).Crossings();
    // The user's line need not meet the outermost contours: with 10 intervals, 8 crossings are
    // enough.
    EXPECT_GE(std::ssize(Crossings), View.Display().LegendData().NumberIntervals() - 2);

    // All plates together no longer lie in one plane, so the same plot type now has no scan line.
    View.Choose(esPlate);
    View.Show(ctPlaneStructureM11, ptContourLines);
    EXPECT_FALSE(View.Document->CanDisplayScanline());
}

TEST(StructuresDocument, BackToBackInterfacesShowTheSideThatFacesTheCamera)
{
    TStructuresView View(skBlock);
    View.Choose(esInterface);
    View.Show(ctInterfaceEffectiveNormalStress, ptShadings);
    const double WallX = View.Drawn.WallX(0);
    int OneSided = 0;
    // Two-sided shadings are skipped by the inner condition; OneSided counts the triangles that
    // were really tested.
    for (const TPlotRecContourTris& Shading : View.Records<TPlotRecContourTris>(layerSurface))
        for (int Tri = 0; !Shading.IsTwoSided && Tri < Shading.Count(); ++Tri, ++OneSided) {
            const TSvkPoint A = Shading.Corner(Tri, 0), B = Shading.Corner(Tri, 1),
                            C = Shading.Corner(Tri, 2);
            // The cross product gives the triangle's normal, the bracket three times the distance
            // of its centre from the wall. With the wall at 10 and corners at 10.1 the bracket is
            // 0.3, so the normal must not point to negative X: each side faces away from the wall.
            ASSERT_GE(TSvkPoint::CrossProd(B - A, C - A).X * (A.X + B.X + C.X - 3 * WallX), 0);
        }
    // Without this the test would pass if no one-sided triangle had been drawn.
    EXPECT_GT(OneSided, 0);
}

TEST(StructuresDocument, SlippingInterfacesShowTheirPlasticPoints)
{
    constexpr int InterfacePlasticPoints = 264;
    for (const TSampleKind Kind : {skSlope, skBlock}) {
        TStructuresView View(Kind);
        // A reference into the project's own model, so that states written below reach the
        // document.
        TStructureKind& Interfaces = View.Project->DataModel().Structures.Kind(fsInterface);
        View.Choose(esInterface);
        View.Show(*ReportCatalogue().FindID(InterfacePlasticPoints));
        // Gives each interface stress point the same state, one entry per force record, and counts
        // the shapes drawn. Each call sets the state itself, so the two calls below may run in
        // either order.
        const auto ShapesWith = [&](std::uint8_t State) {
            Interfaces.StressPointPlasticity.assign(Interfaces.StressPointForces.RecordCount(), State);
            View.Rebuild();
            return View.Document->PlotData().ShapeCount();
        };
        // The rest of the picture is the same in both counts, so the difference comes from the
        // plastic points alone.
        EXPECT_GT(ShapesWith(1), ShapesWith(0) + 10) << InfoOf(Kind).Name;
    }
}

} // namespace
