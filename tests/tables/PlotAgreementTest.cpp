/*
 * Holds the tables against plots of the same results, for whole models, cuts and structures. The
 * tests walk through the result menus, give plot and table the same quantity and smoothing,
 * rebuild both, and compare the range and title of the plot with the extremes of the column. For
 * soil they also compare cells with the value that a pick with the mouse gives there and, where
 * the quantity has curves, with the value in a chart. The last test compares a table that stays
 * open over phase changes with a new one.
 */
#include "curves/CurveQuantities.h"
#include "curves/PointValue.h"
#include "documents/VisualizationDataModel.h"
#include "documents/cuts/VisualizationDataCrossSection.h"
#include "documents/structures/VisualizationDataCSStructures.h"
#include "model/mesh/SoilElem.h"
#include "project/ResultMenuData.h"
#include "support/ResultTables.h"
#include "tablekit/TableText.h"
#include "tables/cuts/TableDataCSStructures.h"
#include "tables/cuts/TableDataCrossSection.h"
#include "tables/results/TableDataModel.h"

#include <gmock/gmock.h>

namespace {

// The plot's table, with the same rows as the plot has points. A quantity that it lacks is added.
std::unique_ptr<TTableDataModel> TableOf(TVisualizationDataModel& Plot, TTableDataType Rows)
{
    const TDisplayManager& Display = Plot.DisplayManager();
    auto Table = std::make_unique<TTableDataModel>(Plot.ProjectManager(), Plot.GetVisibleSoilElements(true),
                                                   Display.DisplayType());
    // Entry is a copy, so it has to be handed back with SetTableType. Without the quantity in it
    // the table would have no column to compare with the plot.
    if (TReportInformation Entry = Table->TableType();
        !std::ranges::count(Entry.ContourTypes, Display.Quantity())) {
        Entry.ContourTypes = {Display.Quantity()};
        Table->SetTableType(Entry);
    }
    Table->SetDisplayType(Rows);
    Table->SetSmoothed(Display.SmoothMode);
    Table->Initialize();
    return Table;
}

void ExpectSameExtremes(const TVisualizationData& Plot, const TColumn& Column)
{
    // The two stay inverted if the column has no finite value. Max < Min below takes that as the
    // sign that the plot must say so in its title.
    double Min = INFINITY, Max = -INFINITY;
    Column.ForAllValues([&](int, std::span<const double> Values) {
        for (const double Value : Values)
            if (std::isfinite(Value))
                std::tie(Min, Max) = std::pair(std::min(Min, Value), std::max(Max, Value));
    });
    const TTitleTextArray Title = Plot.DetermineTitleText();
    if (Max < Min) {
        EXPECT_EQ(Title[1], "No results");
        return;
    }
    const TDisplayedRange& Range = Plot.DisplayManager().DisplayedRange();
    EXPECT_DOUBLE_EQ(Range.MinValue, Min);
    EXPECT_DOUBLE_EQ(Range.MaxValue, Max);
    const auto InTitle = [&](double Value) {
        // With extremes of -250 and 1e-11 the limit is 2.5e-10, so the title is expected to give
        // the maximum as 0.
        if (std::abs(Value) <= 1e-12 * std::max(std::abs(Min), std::abs(Max)))
            Value = 0; // the title states no rounding noise
        const QString Unit = Column.DataUnit.isEmpty() ? QString() : ' ' + Column.DataUnit;
        // The blank in front keeps 2.500 from being found at the end of 12.500.
        return testing::HasSubstr((' ' + FloatToMarkupText(4, Value) + Unit).toStdString());
    };
    EXPECT_THAT(Title[1].toStdString(), InTitle(Max));
    if (!Title[2].trimmed().isEmpty()) {
        EXPECT_THAT(Title[2].toStdString(), InTitle(Min));
    }
}

// What a chart that is created on the cell shows for this step.
double ValueInChart(const TVisualizationDataModel& Plot, const TTableDataModel& Table, const TColumn& Column,
                    int Row)
{
    // The table turns column and row into a quantity and a curve point, and these make the source
    // of the curve. Its value is read from the loaded results and converted to the units on
    // display, so that it can be compared with the cell itself.
    const TTableConstructor& Cells = *Table.TableConstructor();
    const TExtendedContourType Quantity = Cells.QuantityOf(Column);
    const TCurveSource Curve = TCurveSource::Of(Cells.CurvePointOf(Row)->ToCurvePoint(), Quantity.ContourType,
                                                Quantity.Parameter, Table.Smoothed());
    const TPointValue Value(Plot.DataModel(), Curve.Point, Curve.Quantity(), Curve.Parameter,
                            Curve.IsSmoothed);
    return ConversionOf(Plot.DataModel(), Curve)(Value.Of(Plot.ProjectManager().ResultData()));
}

// What the hint box and charts say at some rows of the table. A cell without a number means that the hint box
// says nothing.
void ExpectSamePicks(TVisualizationDataModel& Plot, const TTableDataModel& Table, const TColumn& Column,
                     TTableDataType Rows)
{
    if (Rows == tdSoilElements)
        return;
    const TMesh& Mesh = Plot.DataModel().Mesh;
    // Rebuilds the order of the table's rows: the visible elements without the inactive ones, with
    // the same number of rows for each. At least one must remain, because PerElement is divided by
    // their number. With 6 nodes per element, row 74 is node 2, counted from 0, of the element at
    // index 12.
    std::vector<int> Listed = Plot.GetVisibleSoilElements(true);
    std::erase_if(Listed, [&](int Element) { return !Mesh.IsActive(Element); });
    const int PerElement = Column.Count() / int(Listed.size());
    const bool HasCurves =
        IsCurveQuantity(Plot.DisplayManager().Quantity(), Rows == tdElementNodes ? nspNode : nspStressPoint);
    // The step is no multiple of the rows per element, so the picks move through the local
    // positions too: with 6 nodes, rows 0, 37 and 74 are nodes 0, 1 and 2.
    for (int Row = 0; Row < Column.Count(); Row += 37) {
        const TSoilElem Element = Mesh.Element(Listed[Row / PerElement]);
        THitData Hit;
        Hit.SoilElem = Element;
        Hit.ComponentType = Rows == tdElementNodes ? esNode : esStressPoint;
        if (Rows == tdElementNodes)
            Hit.Node = Element.Node(Row % PerElement);
        else
            Hit.StressPoint = Element.StressPoint(Row % PerElement);
        // For a cell without a number the hit is not processed, but its value is still asked for
        // and must not be finite either.
        const double Cell = Column.GetAsDouble(Row);
        if (std::isfinite(Cell))
            Plot.Visualization().ProcessHitData(Hit);
        const double Picked =
            Plot.Visualization().GetHitDataContourTypeValues(Plot.DisplayManager().Quantity(), Hit);
        ASSERT_EQ(std::isfinite(Picked), std::isfinite(Cell)) << "element " << Element.Number();
        if (std::isfinite(Cell)) {
            ASSERT_DOUBLE_EQ(Picked, Cell) << "element " << Element.Number();
            ASSERT_EQ(Hit.SoilElem, Element) << "under the mouse";
            if (HasCurves) {
                ASSERT_NEAR(ValueInChart(Plot, Table, Column, Row), Cell, 1e-9 * std::abs(Cell))
                    << "element " << Element.Number();
            }
        }
    }
}

class PlotAndTable : public testing::TestWithParam<TSampleKindInfo>
{
};
// Makes one test per sample kind. GoogleTest needs unique names of letters and digits, so the
// keywords have to be that.
INSTANTIATE_TEST_SUITE_P(All, PlotAndTable, testing::ValuesIn(SampleKinds),
                         [](const auto& Info) { return Info.param.Keyword; });

} // namespace

TEST_P(PlotAndTable, HaveTheSameExtremesAndValuesForEveryOfferedQuantity)
{
    // Rough, because in a smooth field the value of the element beside is nearly the same.
    const QTemporaryDir Folder;
    const TSampleKind Kind = GetParam().Kind;
    TTabulatedSample Sample(Kind, WriteSampleProject(Folder.path(), {.Kind = Kind, .Roughness = 1}));
    // With lengths in millimetres, a conversion that is left out on one side shows up as a factor
    // of 1000 or a power of it.
    Sample.Model().GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
    TVisualizationDataModel Plot(Sample.Project, nullptr, nullptr);
    Plot.Initialize();
    // Hides the cluster of element 1, so that table rows and element numbers no longer run in step
    // and a mix-up of the two is noticed.
    Plot.DeleteSoilElementCluster(1);
    TDisplayManager& Display = Plot.DisplayManager();

    TMenuVisibiltyData Offered = ResultMenuDataOf(Sample.Project);
    Offered.StructureTypeSet = {fsNone, fsSoil};
    Offered.OutputTypes = {otImage};
    // Pairs a plot type with the table rows that carry the same values: shadings go with nodes,
    // labels with stress points and fills with elements.
    const struct
    {
        TPlotType PlotType;
        TTableDataType Rows;
        bool Smoothed;
    } Forms[] = {{ptShadings, tdElementNodes, true},
                 {ptShadings, tdElementNodes, false},
                 {ptStressPointLabels, tdElementStressPoints, true},
                 {ptSoilFill, tdSoilElements, true}};
    int Compared = 0;
    // Menus has to live as long as the loop, because the items are pointers into it.
    for (const auto Menus = BuildResultMenus(Offered); const TResultMenuItem* Item : LeavesOf(Menus))
        for (const auto& Form : Forms) {
            // The available plot types depend on the quantity, so SetPlotTypes comes after it and
            // before the set is asked. The plot is rebuilt before TableOf is called, which copies
            // its settings, and before its range and title are read.
            Display.SetDisplayType(*Item->Entry);
            Display.Parameter = Item->Parameter;
            Display.SetPlotTypes();
            if (!Display.PlotTypeSet().Has(Form.PlotType) || Display.Is3AxesPrincipalDirections())
                continue;
            SCOPED_TRACE(testing::Message()
                         << IdentifierOf(Display.Quantity()).toStdString() << ", plot type "
                         << int(Form.PlotType) << ", smoothed " << Form.Smoothed);
            Display.SetPlotType(Form.PlotType);
            Display.SmoothMode = Form.Smoothed;
            Plot.Initialize();
            Plot.UpdateScene();
            const auto Table = TableOf(Plot, Form.Rows);
            if (const TColumn* Column = FindColumn(*Table, Display.Quantity(), Item->Parameter)) {
                ExpectSameExtremes(Plot, *Column);
                ExpectSamePicks(Plot, *Table, *Column, Form.Rows);
                ++Compared;
            } else { // 2D projects can plot u_z, which is 0
                EXPECT_TRUE(!Plot.Is3D() && IsZComponentContourType(Display.Quantity())) << "No column";
            }
        }
    EXPECT_GT(Compared, 50);
}

// Except principal values, which are listed at stress points beside the cut.
TEST(CutAndTable, HaveTheSameExtremesAndValuesForEveryOfferedQuantity)
{
    // A cut through a 2D model is a line, so its values are plotted as a distribution along it.
    // Cuts through solids are surfaces and have shadings.
    const struct
    {
        TSampleKind Kind;
        TCrossSectionPoints Cut;
        TPlotType PlotType;
    } Cases[] = {{skFooting, CrossSectionPoints2D({10.3, 1, 0}, {17, -19, 0}, false), ptDistribution},
                 {skPiles, CrossSectionPointsVertical({-1, 9, 0}, {49, 13, 0}, false, false), ptShadings},
                 {skWedges, CrossSectionPointsVertical({-1, 0, 11}, {49, 0, 11}, true, false), ptShadings}};
    for (const auto& [Kind, Points, PlotType] : Cases) {
        const QTemporaryDir Folder;
        TTabulatedSample Sample(Kind, WriteSampleProject(Folder.path(), {.Kind = Kind, .Roughness = 1}));
        TVisualizationDataCrossSection Plot(Sample.Project, nullptr, Points);
        TDisplayManager& Display = Plot.DisplayManager();
        // One plot and one table serve all entries of a case. Each round therefore sets type,
        // parameter and smoothing again on both and calls Initialize after that.
        TTableDataCrossSection Table(Sample.Project, Points, {}, 0, Display.DisplayType());
        int Compared = 0;
        for (const auto Menus = Table.ResultMenus(); const TResultMenuItem* Item : LeavesOf(Menus))
            for (const bool IsSmoothed : {true, false}) {
                SCOPED_TRACE(testing::Message() << "Sample " << int(Kind) << ", entry " << Item->Entry->ID
                                                << ", smoothed " << IsSmoothed);
                Table.SetTableType(*Item->Entry);
                Display.SetDisplayType(*Item->Entry);
                Display.SetPlotTypes();
                if (Table.TableType().OutputType == otTable || !Display.PlotTypeSet().Has(PlotType))
                    continue;
                Display.SetPlotType(PlotType);
                Display.Parameter = Item->Parameter;
                Display.SmoothMode = IsSmoothed;
                Plot.Initialize();
                Plot.UpdateScene();
                Table.SetParameter(Item->Parameter);
                Table.SetSmoothed(IsSmoothed);
                Table.Initialize();

                // The first one behind the coordinates.
                const TColumn& Values = *Table.TableManager().ColumnList().at(Plot.Is3D() ? 7 : 6);
                ExpectSameExtremes(Plot, Values);
                // Only records with values at their corners are looked at. A value outside the
                // range differs from its clamped self, and so does NaN, which is unequal even to
                // itself.
                Plot.PlotData().Layer(layerSurface).ForEachRecord([&](const auto& Record) {
                    if constexpr (requires { Record.CornerValues(0); }) {
                        for (const double Value : Record.Values())
                            ASSERT_EQ(Value, std::clamp(Value, Display.DisplayedRange().MinValue,
                                                        Display.DisplayedRange().MaxValue))
                                << "may be a hole in the shading";
                    }
                });
                const TSoilCut& Cut = Table.CrossSectionData().CrossSectionSoilElemList();
                // Row is kept at the first row of the piece: with pieces of 3, 4 and 3 visible
                // points it is 0, 3 and 7.
                for (int Piece = 0, Row = 0; Piece < Cut.Count(); Row += Cut[Piece++].NrVisiblePoints()) {
                    THitData Hit(Sample.Model(), {.Side = esSoil_Tr_Front}, Cut[Piece].GetPoint(0));
                    // Neighbouring pieces can share this point, so the element is set explicitly
                    // to get the value on this side.
                    Hit.SoilElem = Cut[Piece].SoilElem();
                    Plot.Visualization().ProcessHitData(Hit);
                    const double Picked =
                        Plot.Visualization().GetHitDataContourTypeValues(Display.Quantity(), Hit);
                    const double Cell = Values.GetAsDouble(Row);
                    ASSERT_EQ(std::isfinite(Picked), std::isfinite(Cell)) << Row;
                    if (std::isfinite(Cell)) {
                        // The relative part allows 2e-4 at a value of 200, and the absolute part
                        // leaves room where the cell is 0.
                        ASSERT_NEAR(Picked, Cell, 1e-6 * std::abs(Cell) + 1e-9) << Row;
                    }
                }
                ++Compared;
            }
        EXPECT_GT(Compared, 50);
    }
}

// Except displacements of interfaces, of which a plot shows one side and a table both.
TEST(StructuresAndTable, HaveTheSameExtremesAlsoOnACut)
{
    const QTemporaryDir Folder;
    TTabulatedSample Sample(skPiles, WriteSampleProject(Folder.path(), {.Kind = skPiles, .Roughness = 1}));
    const TCrossSectionPoints Cut = CrossSectionPointsVertical({-1, 9, 0}, {49, 13, 0}, false, false);
    const auto Compare = [&](TVisualizationDataStructures& Plot, TTableDataStructures& Table) {
        TDisplayManager& Display = Plot.DisplayManager();
        TMenuVisibiltyData Offered = ResultMenuDataOf(Sample.Project);
        Offered.OutputTypes = {otImage};
        Offered.StructureTypeSet = ElementTypesToStructureTypes(true, Table.StructureTypes());
        Offered.CSType = Table.CrossSectionType();
        int Compared = 0;
        for (const auto Menus = BuildResultMenus(Offered); const TResultMenuItem* Item : LeavesOf(Menus))
            for (const bool IsSmoothed : {true, false}) {
                SCOPED_TRACE(testing::Message() << Plot.GetDescription().toStdString() << ", entry "
                                                << Item->Entry->ID << ", smoothed " << IsSmoothed);
                Display.SetDisplayType(*Item->Entry);
                Display.SetPlotTypes();
                Display.SmoothMode = IsSmoothed;
                Plot.Initialize();
                Plot.UpdateScene();
                Table.SetTableType(*Item->Entry);
                Table.SetSmoothed(IsSmoothed);
                Table.Initialize();
                const auto& Columns = Table.TableManager().ColumnList();
                // Looked up by caption, because the place of the column can differ between
                // entries. An entry whose quantity has no column here is passed over.
                const auto Column =
                    std::ranges::find(Columns, ColumnCaptionOf(Display.Quantity()), &TColumn::Header);
                // On a cut the displacements of interfaces are compared like the rest; only the
                // table of whole interfaces is left out for them.
                const bool ListsBothSides =
                    Table.ElementType() == esInterface && !Table.IsCrossection() &&
                    TContourTypeSet{ctUtot, ctPUtot, ctdUtot}.Has(Table.TableType().ContourTypes.back());
                if (Column == Columns.end() || ListsBothSides)
                    continue;
                ExpectSameExtremes(Plot, **Column);
                ++Compared;
            }
        // Counted per call, so whole structures and those on the cut must each reach it for every
        // type. Entries are passed over silently above, and a run that compares next to nothing
        // would otherwise succeed.
        EXPECT_GT(Compared, 30);
    };
    const TReportInformation& Entry = CatalogueEntry(riTotalDisplacements);
    for (const TElementType Type : {esPlate, esBeam, esGeoGrid, esInterface, esEmbeddedPile, esVolumePile}) {
        TVisualizationDataStructures Plot(Sample.Project, nullptr, {Type}, {});
        TTableDataStructures Table(Sample.Project, {}, {Type}, Entry);
        Compare(Plot, Table);
        TVisualizationDataCSStructures PlotOfCut(Sample.Project, nullptr, {Type}, {}, 0, Cut);
        TTableDataCSStructures TableOfCut(Sample.Project, Cut, 0, {}, {Type}, Entry);
        Compare(PlotOfCut, TableOfCut);
    }
}

TEST(TableOfAPlot, FollowsThePhasesLikeOneThatIsOpenedAfresh)
{
    for (const bool HidesSand : {false, true}) {
        TTabulatedSample Sample(skFooting);
        const TMesh& Mesh = Sample.Model().Mesh;
        TVisualizationDataModel Plot(Sample.Project, nullptr, nullptr);
        Plot.Initialize();
        // The call takes the number of an element, counted from 1, and hides the whole cluster
        // that it is in. Hence the + 1 to the index from the mesh.
        if (HidesSand)
            Plot.DeleteSoilElementCluster(Mesh.ElementsOfCluster(scSand)[0] + 1);
        // Stays open over all phases of the loop, while a table made afresh in each of them gives
        // the text to expect.
        const auto LongOpen = TableOf(Plot, tdElementNodes);
        std::set<int> RowCounts;
        // Runs backwards from the last phase, so soil that a later phase excavates comes back and
        // the open table must be able to gain rows.
        for (int Phase = Sample.Project.PhaseList().Count() - 1; Phase > 0; --Phase) {
            SCOPED_TRACE(testing::Message() << "phase " << Phase << ", sand hidden " << HidesSand);
            ASSERT_EQ(Sample.Project.SetPhase(Phase), ceNone);
            // The plot goes first, because TableOf takes the visible elements from it.
            Plot.ReInitialize();
            LongOpen->ReInitialize();
            EXPECT_EQ(GetContentAsText(LongOpen->TableManager()),
                      GetContentAsText(TableOf(Plot, tdElementNodes)->TableManager()));
            int Listed = 0;
            // Counted from the mesh itself, since two tables with the same mistake would still
            // agree with each other.
            for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
                Listed += Mesh.IsActive(Element) && !(HidesSand && Mesh.ClusterOf(Element) == scSand);
            EXPECT_EQ(LongOpen->TableManager().RowCount(), Listed * Mesh.ElementType().NrNodes);
            RowCounts.insert(Listed);
        }
        EXPECT_GT(RowCounts.size(), 1u) << "the phases must differ in soil";
    }
}
