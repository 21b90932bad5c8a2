/*
 * Checks that a place read from the result table of a deformed sample leads to the same soil and
 * the same value in a cut, the table of a cut, the hint box and a centre line. Each row of Windows
 * joins a sample and a quantity to a reader function. A reader returns the place it really used
 * and the value found there, and the test compares both with the table, node by node. A second
 * test checks that structures on a horizontal cut lie at the height of that cut.
 */
#include "core/text/MarkupText.h"
#include "documents/ModelView.h"
#include "documents/cuts/VisualizationDataCrossSection.h"
#include "forces/SectionForces.h"
#include "support/ResultTables.h"
#include "tables/cuts/TableDataCrossSection.h"
#include "tables/results/TableDataModel.h"
#include "tools/PickedPlace.h"
#include "tools/hint/HitInformation.h"

#include <gtest/gtest.h>

// On an updated mesh the soil has moved since the mesh was made. The user reads a place in the table of
// results and types it elsewhere.

namespace {

struct TRead
{
    TSvkPoint Place;
    // A value left at NaN fails EXPECT_NEAR, so a reader that finds nothing cannot pass.
    double Value = NAN;
};

const TReportInformation& EntryOf(TContourType Quantity)
{
    return *ReportCatalogue().FindInformationOfContourType(otImage, Quantity);
}

// The cut starts at Place and runs 2 along X. Its first point is therefore the place itself, which
// is why the readers take element 0 or row 0 of what they get.
TCrossSectionPoints CutFrom(const TSvkPoint& Place, bool Is3D)
{
    const TSvkPoint End = Place + TSvkPoint{2, 0, 0};
    return Is3D ? CrossSectionPoints3DLine(Place, End, false) : CrossSectionPoints2D(Place, End, false);
}

TRead InCut(TView& View, TContourType Quantity, const TSvkPoint& Place)
{
    TVisualizationDataCrossSection Cut(*View.Project, nullptr, CutFrom(Place, View.Document.Is3D()));
    Cut.DisplayManager().SetDisplayType(EntryOf(Quantity));
    const std::vector<double> Values = Cut.GetValues();
    return {Cut.CrossSectionData().CrossSectionSoilElemList().Coords.at(0), Values.at(0)};
}

TRead InTableOfCut(TView& View, TContourType Quantity, const TSvkPoint& Place)
{
    TTableDataCrossSection Table(*View.Project, CutFrom(Place, View.Document.Is3D()), {}, 0,
                                 EntryOf(Quantity));
    Table.SetSmoothed(true);
    Table.Initialize();
    // Element, material, cluster, number, then the coordinates and the value.
    const auto Cell = [&](int Column) {
        return Table.TableManager().ColumnList().at(Column)->GetAsDouble(0);
    };
    // In 3D a Z column comes before the value and moves it from column 6 to column 7.
    return View.Document.Is3D() ? TRead{{Cell(4), Cell(5), Cell(6)}, Cell(7)}
                                : TRead{{Cell(4), Cell(5), 0}, Cell(6)};
}

// Of the node that a search for the place finds.
TRead InHintBox(TView& View, TContourType, const TSvkPoint& Place)
{
    const TNodeStressPoint Found = View.Document.GetClosestNodesandStressPoints(Place).at(0);
    const TPickedPlace Picked{.Material = TPickedPlotRec{T3DElemSide::Node(Found.ID()), {}, Place}};
    const THitInformation Hint = DescribeHit(View.Document, Picked.Hit(View.Document));
    std::map<QString, double> Numbers;
    double Last = 0; // the current value
    // Lines without a tab are headings or text and are skipped. The last line with a number wins,
    // so the current value must stay the last one in the hint.
    for (const QString& Line : Hint.Page->ToString(MarkupToPlainText).split('\n'))
        if (const QStringList Cells = Line.trimmed().split('\t'); Cells.size() > 1)
            Numbers[Cells[0]] = Last = Cells[1].toDouble();
    // A coordinate that the hint does not list reads as 0, since operator[] of a map inserts a
    // zero.
    return {{Numbers["X"], Numbers["Y"], Numbers["Z"]}, Last};
}

// A centre line of a thin layer, whose normal force is the stress times the thickness.
TRead AlongCenterLine(TView& View, TContourType, const TSvkPoint& Place)
{
    // The layer is 2 * 0.01 = 0.02 thick: a stress of -50 gives a normal force of -1, and -1 /
    // 0.02 is -50 again.
    constexpr double Radius = 0.01;
    TCenterLineSegment Line(Place, Place + TSvkPoint{2, 0, 0});
    Line.SetRadius(0, Radius);
    Line.SetRadius(1, Radius);
    const auto All = [](int) { return true; };
    const TSectionForces Forces = ComputeSectionForces(View.Project->ResultData(), All, Line, true);
    return {Forces.Stations.Coords.at(0), Forces[TSectionForce::N].at(0) / (2 * Radius)};
}

// Two of the readers ignore the quantity they are passed. The hint box takes it from what the view
// shows, so the view must show Quantity before Read is called.
const struct
{
    const char* Name;
    TSampleKind Kind;
    TContourType Quantity;
    TRead (*Read)(TView&, TContourType, const TSvkPoint&);
    double Tolerance = 1e-6; // of the value
} Windows[] = {
    {"cut", skSoftGround, ctSigyyE, InCut},
    {"table of the cut", skSoftGround, ctSigyyE, InTableOfCut},
    {"hint box", skSoftGround, ctSigyyE, InHintBox, 1e-3},
    {"centre line", skSoftGround, ctSigxxT, AlongCenterLine, 2e-2},
    {"cut in 3D", skSoftGround3D, ctSigyyE, InCut},
    {"table of the cut in 3D", skSoftGround3D, ctSigyyE, InTableOfCut},
    {"hint box in 3D", skSoftGround3D, ctSigyyE, InHintBox, 1e-3},
};

} // namespace

TEST(UpdatedMesh, APlaceOfTheResultTableMeansTheSameSoilInEveryWindow)
{
    for (const auto& Window : Windows) {
        TView View(Window.Kind);
        View.Show(Window.Quantity);
        const TSampleModel Sample(Window.Kind);
        const TSoilElem Element = View.Project->DataModel().FindSoilElementAt(
            Sample.Global({20.3, -3.1, Sample.Is3D() ? 11.1 : 0}));
        // Stops here if no element lies at the chosen point, because its nodes are used below.
        ASSERT_TRUE(Element);
        TTableDataModel Table(*View.Project, std::vector{Element.Index()}, EntryOf(Window.Quantity));
        Table.SetDisplayType(tdElementNodes);
        Table.SetSmoothed(true);
        Table.Initialize();
        int Compared = 0;
        for (int Row = 0; Row < Element.NrNodes(); ++Row) {
            constexpr double LayerThickness = 4;
            const double Height = Sample.Local(Element.Node(Row).Coord()).Y;
            // The remainder is the signed distance to the nearest multiple of 4: a height of -3.1
            // gives 0.9 and is compared, -4.005 gives -0.005 and is skipped.
            if (std::abs(std::remainder(Height, LayerThickness)) < 0.01)
                continue; // two soils meet there
            ++Compared;
            const TSvkPoint Place = PlaceOf(Table, Row);
            // The table must list the moved place. If it were that of the original node, the
            // comparisons below would also pass for windows that ignore the movement.
            ASSERT_GT(TSvkPoint::Distance(Place, Element.Node(Row).Coord()), 0.1);
            const TRead Read = Window.Read(View, Window.Quantity, Place);
            const double Value = CellOf(Table, Window.Quantity, Row);
            EXPECT_LT(TSvkPoint::Distance(Read.Place, Place), 0.01) << Window.Name << ' ' << Row;
            // The tolerance is relative: 1e-3 on a value of -200 allows a difference of 0.2.
            EXPECT_NEAR(Read.Value, Value, Window.Tolerance * std::abs(Value)) << Window.Name << ' ' << Row;
        }
        // Fails when every node was skipped, as the loop would then have checked nothing.
        EXPECT_GT(Compared, 0);
    }
}

TEST(UpdatedMesh, ACutListsItsStructuresWhereItCutsThem)
{
    constexpr double Height = -0.871;
    TView View(skSoftGround3D);
    TBaseCrossSection Cut(View.Project->DataModel(), 0, CrossSectionPointsHorizontal(false, Height),
                          csdmStructure);
    Cut.Build();
    // An empty cut would pass unnoticed, because the loops below would have nothing to run over.
    ASSERT_FALSE(Cut.IsEmpty());
    const TCutQuery Z = Cut.Query(View.Project->ResultData(), ctZ, {.IsSmoothed = true});
    for (const TCrossSectionStructure& Piece : Cut.CSStructureList())
        for (const TCSStructurePoint& Point : Piece.Points)
            EXPECT_NEAR(Z.Value(Point), Height, 0.01);
}
