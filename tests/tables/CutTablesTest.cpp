/*
 * Builds tables of results along a cut through sample models and compares them with the exact
 * solution of the sample, with the plot of the same cut, or with a copy restored from XML. A table
 * takes its cut and the entry of a plot, and has rows only after Initialize. The tests then read
 * cells by column index through Cell. Most concern the soil elements that are cut, the last one
 * the structures. Plumb is the cut for the 2D sample and Vertical the one for the block.
 */
#include "core/text/Xml.h"
#include "documents/cuts/VisualizationDataCrossSection.h"
#include "support/ResultTables.h"
#include "tables/cuts/TableDataCSStructures.h"
#include "tables/cuts/TableDataCrossSection.h"

#include <set>

namespace {

const TCrossSectionPoints Plumb = CrossSectionPoints2D({10.3, 0, 0}, {10.3, -20, 0}, false);
const TCrossSectionPoints Vertical = CrossSectionPointsVertical({0, 11, 0}, {48, 11, 0}, false, false);

const TReportInformation& PlotOf(TContourType Quantity)
{
    // Quantity must have an image plot in the catalogue, since the result of the search is
    // dereferenced.
    return *ReportCatalogue().FindInformationOfContourType(otImage, Quantity);
}

double Cell(const TTableDataBase& Table, int Column, int Row)
{
    // Column counts from 0 and includes the headers in parentheses: in a 2D soil table Y is 5 and
    // the value 6, in a 3D one Z is 6 and the value 7.
    return Table.TableManager().ColumnList()[Column]->GetAsDouble(Row);
}

void Reload(const TTableDataBase& From, TTableDataBase& To)
{
    QByteArray Xml;
    QXmlStreamWriter Writer(&Xml);
    // SaveToXML writes into an element that is already open, so the caller supplies the root.
    Writer.writeStartElement("View");
    From.SaveToXML(Writer);
    Writer.writeEndElement();
    To.LoadFromXML(TXmlNode::Parse(Xml));
    // Loading restores the settings of the table, and Initialize then builds the rows from them.
    To.Initialize();
}

void ExpectSameCells(const TTableDataBase& A, const TTableDataBase& B)
{
    // Headers and row counts come first, so that the cells compared below belong together. Of
    // these only the last column, the result value, is compared, and exactly.
    ASSERT_EQ(HeadersOf(A.TableManager()), HeadersOf(B.TableManager()));
    ASSERT_EQ(A.TableManager().RowCount(), B.TableManager().RowCount());
    const int Last = A.TableManager().ColumnCount() - 1;
    for (int Row = 0; Row < A.TableManager().RowCount(); ++Row)
        ASSERT_EQ(Cell(A, Last, Row), Cell(B, Last, Row)) << Row;
}

TEST(CutTable, ListsABorderOfTwoSoilsTwiceWithBothValues)
{
    TTabulatedSample Sample(skFooting);
    TTableDataCrossSection Table(Sample.Project, Plumb, {}, 2, PlotOf(ctEffNormalStress));
    Table.SetSmoothed(true);
    Table.Initialize();
    EXPECT_EQ(HeadersOf(Table.TableManager()), "Soil element|(Material)|(Cluster)|Local number|X|Y|σ'_N");
    EXPECT_TRUE(Table.GetDescription().contains("cross section C-C*"));

    std::vector<double> AtBorder;
    // The soils meet at Y = -12, where the table must give one row for each side.
    for (int Row = 0; Row < Table.TableManager().RowCount(); ++Row)
        if (std::abs(Cell(Table, 5, Row) + 12) < 1e-9)
            AtBorder.push_back(Cell(Table, 6, Row));
    ASSERT_EQ(AtBorder.size(), 2u);
    // The exact stresses 1 mm above and below the border. XX is the normal stress, as the cut is
    // vertical and its normal points along X.
    const double Above = Sample.Exact().EffectiveStress({10.3, -11.999, 0}).AsTensor().XX,
                 Below = Sample.Exact().EffectiveStress({10.3, -12.001, 0}).AsTensor().XX;
    // A tenth of the jump between the soils is allowed. A value averaged across the border would
    // be off by about half the jump and fail.
    EXPECT_NEAR(AtBorder[0], Above, 0.1 * std::abs(Above - Below));
    EXPECT_NEAR(AtBorder[1], Below, 0.1 * std::abs(Above - Below));
}

TEST(CutTable, ShowsTheValuesOfThePlotInDisplayUnitsWithoutTheCenterPoints)
{
    TTabulatedSample Sample(skBlock);
    Sample.Model().GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
    // Announces the new unit before the plot and the table are created, so that both work in
    // millimetres.
    Sample.Project.DisplayUnitsChanged();
    TVisualizationDataCrossSection Plot(Sample.Project, nullptr, Vertical);
    Plot.DisplayManager().SetDisplayType(PlotOf(ctUz));
    const std::vector<double> Plotted = Plot.GetValues();
    TTableDataCrossSection Table(Sample.Project, Vertical, {}, 0, PlotOf(ctUz));
    Table.Initialize();

    const TSoilCut& Cut = Table.CrossSectionData().CrossSectionSoilElemList();
    int Row = 0;
    // A piece has twice as many rows as corners, 6 for a triangle and 8 for four corners. Row runs
    // on over all pieces and also indexes the plotted values, so both must list the points in the
    // same order.
    for (int Piece = 0; Piece < Cut.Count(); ++Piece)
        for (int Point = 0; Point < 2 * Cut[Piece].NrCornerPoints(); ++Point, ++Row) {
            ASSERT_EQ(Cell(Table, 3, Row), Point + 1);
            // The cut lies at Y = 11 m, which is 11000 in display units.
            ASSERT_NEAR(Cell(Table, 5, Row), 11000, 1e-6);
            ASSERT_EQ(Cell(Table, 7, Row), Plotted[Row]);
        }
    // Rows beyond those counted, such as center points, would show up here.
    EXPECT_EQ(Table.TableManager().RowCount(), Row);
}

TEST(CutTable, NumbersThePointsOfACurvedElementThroughout)
{
    TTabulatedSample Sample(skPiles);
    const TBox Bounds = Sample.Model().Mesh.Bounds();
    const bool IsYUp = Sample.Model().GenInfo.IsYUP;
    const TSvkPoint Center = Bounds.CenterPoint();
    // The cut is horizontal, so its level is taken along whichever axis points up in this model.
    TTableDataCrossSection Table(Sample.Project,
                                 CrossSectionPointsHorizontal(IsYUp, (IsYUp ? Center.Y : Center.Z) + 0.1), {},
                                 0, PlotOf(ctUz));
    Table.Initialize();
    const auto Elements = Table.CrossSectionData().CrossSectionSoilElemList().Elements();
    // Without a curved element in the cut the check below would prove nothing.
    ASSERT_TRUE(
        std::ranges::any_of(Elements, [&](int Element) { return Sample.Model().Mesh.IsCurved(Element); }));
    std::set<std::pair<double, double>> Points;
    // An element number and a local number together identify a point, and emplace reports false
    // when a pair occurs twice.
    for (int Row = 0; Row < Table.TableManager().RowCount(); ++Row)
        EXPECT_TRUE(Points.emplace(Cell(Table, 0, Row), Cell(Table, 3, Row)).second) << Row;
}

TEST(CutTable, SpeaksOfSmoothingOnlyWhereItMakesADifference)
{
    TTabulatedSample Sample(skFooting);
    for (const auto& [Quantity, IsSmoothable] :
         {std::pair(ctUtot, false), {ctVtot, false}, {ctUxMin, false}, {ctPActive, true}}) {
        // Nothing but the quantity differs between the cases, and the description is available
        // without Initialize.
        TTableDataCrossSection Table(Sample.Project, Plumb, {}, 0, PlotOf(Quantity));
        EXPECT_EQ(Table.GetDescription().endsWith("smoothed"), IsSmoothable)
            << IdentifierOf(Quantity).toStdString();
    }
}

TEST(CutTable, ListsPrincipalValuesAtTheStressPointsOfTheCutElementsOnly)
{
    TTabulatedSample Sample(skFooting);
    TTableDataCrossSection Table(Sample.Project, Plumb, {}, 0, PlotOf(ctPrincipalEffectiveStress));
    Table.Initialize();
    EXPECT_TRUE(FindColumn(Table, ctSigmaEffective1));
    EXPECT_EQ(Table.TableManager().RowCount(), Table.CrossSectionData().CrossSectionSoilElemList().Count() *
                                                   Sample.Model().Mesh.ElementType().NrStressPoints);

    // This line at X = 99 cuts no element: Initialize has to cope with that and leave the table
    // empty.
    TTableDataCrossSection Beside(Sample.Project, CrossSectionPoints2D({99, 0, 0}, {99, 1, 0}, true), {}, 0,
                                  Table.TableType());
    Beside.Initialize();
    EXPECT_EQ(Beside.TableManager().RowCount(), 0);
}

TEST(CutTable, BuildsEveryEntryOfItsMenus)
{
    for (const auto& [Kind, Points] : {std::pair(skFooting, Plumb), {skBlock, Vertical}}) {
        TTabulatedSample Sample(Kind);
        TTableDataCrossSection Table(Sample.Project, Points, TResultParameter(), 0, PlotOf(ctUx));
        // The leaves are pointers to menu items, so the menus are kept in a variable that outlives
        // the loop. One table goes through all entries in turn, and each must give rows whatever
        // was shown before.
        const std::vector<TResultMenuItem> Menus = Table.ResultMenus();
        for (const TResultMenuItem* Item : LeavesOf(Menus)) {
            Table.SetTableType(*Item->Entry);
            Table.SetParameter(Item->Parameter);
            Table.Initialize();
            EXPECT_GT(Table.TableManager().RowCount(), 0) << Item->Entry->ID;
        }
    }
}

TEST(CutTable, AStoredTableShowsTheSameNumbers)
{
    TTabulatedSample Sample(skBlock);
    TTableDataCrossSection Table(Sample.Project, Vertical, {}, 0, PlotOf(ctVerticalShearStress));
    Table.SetSmoothed(true);
    Table.Initialize();
    const auto Stored = TTableDataCrossSection::CreateEmpty(Sample.Project);
    Reload(Table, *Stored);
    ExpectSameCells(Table, *Stored);

    // Only the type of the cut is stored here, so the rest falls back on defaults, and these
    // differ by table: infinite without Y up for the soil table, finite with Y up for the
    // structures.
    const TXmlNode Old = TXmlNode::Parse("<View><CSPoints><CSType>2</CSType></CSPoints></View>");
    Stored->LoadFromXML(Old);
    EXPECT_TRUE(Stored->CrossSectionData().IsInfinite() && !Stored->CrossSectionData().GetCSPoints().IsYUP);
    TTableDataCSStructures Structures(Sample.Project);
    Structures.LoadFromXML(Old);
    EXPECT_TRUE(!Structures.CrossSectionData().IsInfinite() &&
                Structures.CrossSectionData().GetCSPoints().IsYUP);
}

TEST(CutStructuresTable, ListsTheCutPointsOfItsOwnStructures)
{
    TTabulatedSample Sample(skBlock);
    TTableDataCSStructures Table(Sample.Project, Vertical, 0, std::nullopt, {esPlate}, PlotOf(ctUz));
    Table.Initialize();
    ASSERT_TRUE(HeadersOf(Table.TableManager()).startsWith("Structural element|Number|X|Y|Z|"));
    const std::vector<TResultMenuItem> Menus = Table.ResultMenus();
    for (const TResultMenuItem* Item : LeavesOf(Menus))
        EXPECT_TRUE(Item->Entry->StructureTypeSet.Has(fsPlate)) << Item->Entry->ID;
    TBaseCrossSection Cut(Sample.Model(), 0, Vertical);
    const TCrossSectionStructureList& All = Cut.BuildStructureList(Sample.Model().Structures);
    const auto Plates = std::ranges::count_if(All, [&](const TCrossSectionStructure& Piece) {
        return Sample.Model().Structures.Find(Piece.Structure)->StructureType() == fsPlate;
    });
    // The cut must also meet structures other than plates, or the row count below could not tell
    // whether they were left out.
    ASSERT_TRUE(Plates > 0 && Plates < std::ssize(All));
    // Each cut piece of a plate gives three points, numbered 1 to 3.
    ASSERT_EQ(Table.TableManager().RowCount(), 3 * Plates);
    int Paths = 0; // along the footing and down the wall
    TSvkPoint Last{NAN, NAN, NAN};
    for (int Row = 0; Row < 3 * Plates; ++Row) {
        const TSvkPoint Place{Cell(Table, 2, Row), Cell(Table, 3, Row), Cell(Table, 4, Row)};
        // A new path starts where the first point of a piece is not the last point of the piece
        // before. Last begins as NaN, and comparisons with NaN are false, so the negated test
        // counts the first piece too; ">=" would miss it.
        Paths += Row % 3 == 0 && !(TSvkPoint::Distance(Place, Last) < 1e-6);
        Last = Place;
        EXPECT_EQ(Cell(Table, 1, Row), Row % 3 + 1);
        EXPECT_NEAR(Place.Y, 11, 1e-9);
        const double Exact = Sample.Exact().TotalDisplacement(Place).Z;
        // The fixed part of the tolerance keeps the check usable where the exact displacement is
        // close to zero.
        EXPECT_NEAR(Cell(Table, 7, Row), Exact, 0.2 * std::abs(Exact) + 1e-3);
    }
    EXPECT_EQ(Paths, 2);

    TTableDataCSStructures Stored(Sample.Project);
    Reload(Table, Stored);
    ExpectSameCells(Table, Stored);
    EXPECT_EQ(Stored.ElementType(), esPlate); // its menus follow from it
}

} // namespace
