/*
 * Opens result tables for soil, structures and heat pipes on small sample projects and checks what
 * they show against closed-form solutions, the mesh and the structures of the model. A test makes
 * a sample, builds a document on its project from a catalogue entry, picks a table type, display
 * type or smoothing, and then reads cells by column and row. Helpers write a document to XML and
 * read it back, so that stored views can be compared with the table they came from. Other tests
 * change the step, phase, selection, language or model data in between and check that filters,
 * headers, captions and report files follow.
 */
#include "support/ResultTables.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "entities/selection/PickedItems.h"
#include "entities/selection/SelectionManager.h"
#include "materials/Material.h"
#include "model/structures/LocalAxes.h"
#include "printing/ReportResultData.h"
#include "results/SkippedResults.h"
#include "results/StructureResults.h"
#include "tablekit/TableText.h"
#include "tablekit/filters/ColumnFilters.h"
#include "tables/results/SoilRows.h"
#include "tables/results/TableDataHeatpipes.h"
#include "tables/results/TableDataModel.h"
#include "tables/results/TableDataStructures.h"

#include <gmock/gmock.h>

#include <QScopeGuard>

#include <numeric>
#include <set>

namespace {

// Catalogue numbers as CatalogueEntry takes them. Some stored views further down spell the same
// numbers as text, 347 and 460, so a change here has to be made there as well.
enum TEntryID {
    EffectiveStresses = 99,
    InterfaceStresses = 166,
    PrincipalStresses = 248,
    PlateForces2D = 347,
    AreaTable = 460,
    LocalDisplacements = 464,
    LengthTable = 549
};

// Index is the place in ColumnList, not the place on the screen: after MoveColumn the two differ,
// and GetMappedColumn is the one that goes by what is shown. Columns whose header stands in
// parentheses in the expected texts count here too.
const TColumn& ColumnOf(const TTableDataBase& Document, int Index)
{
    return *Document.TableManager().ColumnList().at(Index);
}

// As they are shown, with the place of each row in its group.
QStringList FirstTexts(const TTableDataBase& Document, int Index, int Count)
{
    // Reading through RowMap means that row 0 is the first row shown, so a filter or a sort order
    // changes the result.
    const TColumn& Column = ColumnOf(Document, Index);
    QStringList Texts;
    for (const TTableCell& Cell : Column.GetCells(Document.TableManager().RowMap(), 0, Count, 0))
        Texts += Column.GetAsString(Cell);
    return Texts;
}

// Soil tables have rows for active elements only, while GetRowHint goes by the number of all
// elements. Adding the result of IsActive counts 1 for an active element and 0 for another.
int ActiveElementCount(const TMesh& Mesh)
{
    int Count = 0;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        Count += Mesh.IsActive(Element);
    return Count;
}

// Loading comes before Initialize, because the document starts empty and has to know its table
// type and elements when it builds the rows. Nothing is caught here: the tests of unsuitable table
// types rely on the exception reaching them. Text from XmlOf arrives with its own Document element
// inside View, whereas other tests parse it without View, so loading has to cope with both depths.
template <typename TDocument>
std::unique_ptr<TDocument> FromXml(TTabulatedSample& Sample, const QByteArray& Xml)
{
    auto Document = TDocument::CreateEmpty(Sample.Project);
    Document->LoadFromXML(TXmlNode::Parse("<View>" + Xml + "</View>"));
    Document->Initialize();
    return Document;
}

// The writer gets no writeStartDocument call, so the text has no XML declaration. FromXml depends
// on that, as a declaration inside its View element would not be well-formed. SaveToXML needs an
// open element to write into, hence the Document around it.
QByteArray XmlOf(const TTableDataBase& Document)
{
    QByteArray Xml;
    QXmlStreamWriter Writer(&Xml);
    Writer.writeStartElement("Document");
    Document.SaveToXML(Writer);
    Writer.writeEndElement();
    return Xml;
}

// Tests of this suite run once for each kind in SampleKinds, so what they expect has to come from
// the sample itself and not from numbers that suit one kind.
class ResultTablesOfSample : public testing::TestWithParam<TSampleKindInfo>
{
};
// The Keyword becomes the end of the test name. GoogleTest wants these names unique and made of
// letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(All, ResultTablesOfSample, testing::ValuesIn(SampleKinds),
                         [](const auto& Info) { return Info.param.Keyword; });

} // namespace

// --- Soil

TEST_P(ResultTablesOfSample, EveryRowHoldsTheClosedFormAtItsNodeOrStressPoint)
{
    // Each row names its node or stress point, and the test looks up the place of that point in
    // the mesh, works out the exact value there and compares it with the cells. It therefore
    // notices wrong values as well as right values in the wrong row.
    TTabulatedSample Sample(GetParam().Kind);
    const TMesh& Mesh = Sample.Model().Mesh;
    const TClosedForm Exact = Sample.Exact();
    TTableDataModel Document(Sample.Project, {}, CatalogueEntry(riTotalDisplacements)); // an image
    // Displacements belong to the nodes, so smoothing must leave them alone: both passes expect
    // the same rows and the same exact values.
    for (const bool Smoothed : {false, true}) {
        Document.SetSmoothed(Smoothed);
        Document.Initialize();
        // A node has a row in each active element that it belongs to. Two active triangles of six
        // nodes with a common side give 12 rows, although they have nine different nodes. The hint
        // below counts inactive elements as well, since another step may activate them.
        ASSERT_EQ(Document.TableManager().RowCount(), ActiveElementCount(Mesh) * Mesh.ElementType().NrNodes);
        ASSERT_EQ(Document.GetRowHint(), Mesh.ElementCount() * Mesh.ElementType().NrNodes) << "for any step";
        for (int Row = 0; Row < Document.TableManager().RowCount(); ++Row) {
            // Tables number nodes from 1 and the mesh from 0.
            const int Node = int(ColumnOf(Document, 3).GetAsDouble(Row)) - 1;
            // The exact solution takes the undeformed place, but the table shows the coordinates
            // that UpdatedMesh selects. Using one set for both would fail as soon as a sample
            // works with an updated mesh.
            const TSvkPoint Place = Mesh.Coords()[Node];
            ASSERT_LT(TSvkPoint::Distance(PlaceOf(Document, Row),
                                          Mesh.Coords(Sample.Model().CalcInfo.UpdatedMesh)[Node]),
                      1e-9)
                << Row;
            // A plane sample has no u_z column, so this relies on CellOf giving a number for a
            // quantity without a column. With NaN the distance would be NaN too, and the
            // comparison would fail.
            const TSvkPoint Shown{CellOf(Document, ctUx, Row), CellOf(Document, ctUy, Row),
                                  CellOf(Document, ctUz, Row)};
            ASSERT_LT(TSvkPoint::Distance(Shown, Exact.TotalDisplacement(Place)), 1e-9) << Row;
        }
    }

    // The same document now turns from nodes to stress points, so the number of rows and the
    // meaning of column 3 change with it.
    Document.SetTableType(CatalogueEntry(EffectiveStresses));
    Document.Initialize();
    ASSERT_EQ(Document.TableManager().RowCount(),
              ActiveElementCount(Mesh) * Mesh.ElementType().NrStressPoints);
    for (int Row = 0; Row < Document.TableManager().RowCount(); ++Row) {
        // Column 3 now holds a stress point number from 1. The element that the mesh gives for
        // this point has to be the one in column 0, which shows that rows and elements have not
        // shifted against each other.
        const TStressPoint Point = Mesh.StressPoint(int(ColumnOf(Document, 3).GetAsDouble(Row)) - 1);
        ASSERT_EQ(Point.ElementIndex() + 1, ColumnOf(Document, 0).GetAsDouble(Row));
        const double Shown = CellOf(Document, ctSigyyE, Row);
        // Where results are skipped for the material of a cluster, the cell has to be NaN and not
        // zero, since zero would pass for a calculated stress.
        if (DoSkipResultDisplay(Sample.Model(), {ctSigyyE},
                                Sample.Model().Clusters[Mesh.ClusterOf(Point.ElementIndex())]))
            ASSERT_TRUE(std::isnan(Shown)) << Row;
        else
            ASSERT_NEAR(Shown, Exact.EffectiveStress(Point.Coord()).Syy, 1e-3) << Row;
    }
}

// A menu item must never throw, or lead to a table without results.
TEST_P(ResultTablesOfSample, EveryOfferedTableHasResults)
{
    TTabulatedSample Sample(GetParam().Kind);
    const TReportInformation& First = CatalogueEntry(riTableOfTotalDisplacements);
    std::vector<std::unique_ptr<TTableDataBase>> Documents;
    Documents.push_back(std::make_unique<TTableDataModel>(Sample.Project, std::nullopt, First));
    // Makes one document for each structure type in the model. Types that map to a kind before
    // esBeam, or to prescribed displacements, get no document. If two types map to the same kind,
    // that kind is simply gone through twice.
    for (int Type = fsBeam; Type < StructureTypeCount; ++Type)
        if (const TElementType Kind = StructureTypeToElementType(TStructureType(Type));
            Kind >= esBeam && Kind != esPrescribedDispl &&
            Sample.Model().Structures.Exists(TStructureType(Type)))
            Documents.push_back(std::make_unique<TTableDataStructures>(Sample.Project, std::nullopt,
                                                                       TModelComponentSet{Kind}, First));
    // Without this check an empty menu would let the loops below pass without testing a single
    // table.
    ASSERT_GT(LeavesOf(Documents[0]->ResultMenus()).size(), 10u);
    // LeavesOf hands out pointers to menu items, so the menus need a variable that lives as long
    // as the loop. As a copy, the list also stays the same while SetTableType changes the
    // document.
    for (const auto& Document : Documents)
        for (const auto Menus = Document->ResultMenus(); const TResultMenuItem* Item : LeavesOf(Menus)) {
            SCOPED_TRACE(IdentifierOf(Document->ElementType()).toStdString() + ' ' +
                         std::to_string(Item->Entry->ID));
            Document->SetTableType(*Item->Entry);
            Document->Initialize();
            // Initialize must not fall back to some other table when the chosen one does not suit
            // the elements.
            EXPECT_EQ(Document->TableType().ID, Item->Entry->ID);
            EXPECT_GT(Document->TableManager().RowCount(), 0);
            // Columns up to ctZ, the coordinates among them, are no results. At least one quantity
            // beyond them has to have found its way from the entry into a column.
            EXPECT_TRUE(std::ranges::any_of(Item->Entry->ContourTypes, [&](TContourType Quantity) {
                return Quantity > ctZ && FindColumn(*Document, Quantity);
            }));
            // RowEnd 0 asks for no rows, so what remains are the two texts that stand above them.
            EXPECT_EQ(GetContentAsText(Document->TableManager(), {.RowEnd = 0}).size(), 2);
            std::set<QString> Headers;
            for (const auto& Column : Document->TableManager().ColumnList())
                EXPECT_TRUE(Headers.insert(Column->Header).second) << Column->Header.toStdString();
        }
}

// Takes the steps of a user who opens the list of a column filter and confirms it untouched. If a
// value in the table were missing from the list, its rows would disappear here.
TEST_P(ResultTablesOfSample, AnUnchangedListOfMaterialsOrClustersHidesNoRow)
{
    TTabulatedSample Sample(GetParam().Kind);
    const TReportInformation& Entry = CatalogueEntry(riTableOfTotalDisplacements);
    // One document lists all kinds of the sample together, unlike the test before, so a filter has
    // to cope with materials of different kinds of structure in one column. Including a kind twice
    // makes no difference to the set.
    TModelComponentSet Kinds;
    for (int Type = fsBeam; Type < StructureTypeCount; ++Type)
        if (const TElementType Kind = StructureTypeToElementType(TStructureType(Type));
            Kind >= esBeam && Kind != esPrescribedDispl &&
            Sample.Model().Structures.Exists(TStructureType(Type)))
            Kinds.Include(Kind);
    TTableDataModel Soil(Sample.Project, {}, Entry);
    TTableDataStructures Structures(Sample.Project, std::nullopt, Kinds, Entry);
    for (TTableDataBase* Document :
         {static_cast<TTableDataBase*>(&Soil), static_cast<TTableDataBase*>(&Structures)}) {
        Document->Initialize();
        TTableManager& Table = Document->TableManager();
        const int Rows = Table.RowCount();
        // The cast gives null for a column without a filter as well as for one with another sort
        // of filter, so both are passed over.
        for (const auto& Column : Table.ColumnList())
            if (const auto* Own = dynamic_cast<const TEnumColumnFilter*>(Column->Filter.get())) {
                // Initialize collects the values from the rows shown at that moment, hence before
                // the filter is applied. The clone is what gets applied, yet Own is read again
                // afterwards, so ApplyColumnFilter has to leave the filter object of the column in
                // place.
                const auto Filter = Own->Clone();
                Filter->Initialize(Table.RowMap());
                Table.ApplyColumnFilter(*Filter);
                EXPECT_EQ(Table.RowCount(), Rows) << Column->Header.toStdString();
                for (const TEnumColumnFilterValue& Value : Own->Values())
                    EXPECT_FALSE(Value.Description.isEmpty() || Value.Description.contains("Mat. Set"));
            }
    }
}

// Stresses exist at both places and so need the words, displacements do not, and plate forces name
// the nodes but not the smoothing.
TEST(ResultTables, CaptionsSayWhereTheValuesAreIfThatMakesADifference)
{
    TTabulatedSample Flat(skFooting);
    // Returns the last two parts of the caption between commas: "Stresses, at nodes, smoothed"
    // gives "at nodes, smoothed". Without a Type the document keeps its display type.
    const auto EndOf = [](TTableDataBase& Document, std::optional<TTableDataType> Type, bool Smoothed) {
        if (Type)
            Document.SetDisplayType(*Type);
        Document.SetSmoothed(Smoothed);
        Document.Initialize();
        return Document.GetDescription().section(", ", -2).toStdString();
    };
    TTableDataModel Soil(Flat.Project, {}, CatalogueEntry(EffectiveStresses));
    // Smoothing is switched on here, yet the caption has to end with the place, because smoothing
    // plays no part at stress points.
    EXPECT_THAT(EndOf(Soil, tdElementStressPoints, true), testing::EndsWith(", at stress points"));
    EXPECT_EQ(EndOf(Soil, tdElementNodes, true), "at nodes, smoothed");
    EXPECT_EQ(EndOf(Soil, tdElementNodes, false), "at nodes, not smoothed");
    Soil.SetTableType(CatalogueEntry(riTableOfTotalDisplacements));
    EXPECT_THAT(EndOf(Soil, {}, true), testing::EndsWith(", Table of total displacements"));
    TTableDataStructures Plates(Flat.Project, std::nullopt, {esPlate}, CatalogueEntry(PlateForces2D));
    EXPECT_THAT(EndOf(Plates, {}, true), testing::EndsWith(", at nodes"));
}

// Each table is built twice, with and without smoothing, and both its content and its title are
// compared. The title may not stay the same when the numbers change.
TEST(ResultTables, SpeakOfSmoothingWhereItChangesTheirNumbers)
{
    const QTemporaryDir Folder;
    // Folder is declared first and so destroyed last, which keeps the files in place as long as
    // the project is open.
    TTabulatedSample Sample(skPiles, WriteSampleProject(Folder.path(), {.Kind = skPiles, .Roughness = 1}));
    for (const TElementType Kind : {esPlate, esBeam, esEmbeddedPile, esInterface, esNodeToNodeAnchor}) {
        TTableDataStructures Table(Sample.Project, std::nullopt, {Kind},
                                   CatalogueEntry(riTableOfTotalDisplacements));
        const auto With = [&](bool IsSmoothed) {
            Table.SetSmoothed(IsSmoothed);
            Table.Initialize();
            return std::pair(GetContentAsText(Table.TableManager()), Table.GetDescription());
        };
        // Both flags gather over all tables of one kind of structure, as the last check of the
        // loop compares them per kind.
        bool Changes = false, SaysSo = false;
        for (const auto Menus = Table.ResultMenus(); const TResultMenuItem* Item : LeavesOf(Menus)) {
            Table.SetTableType(*Item->Entry);
            const auto [Smooth, SmoothTitle] = With(true);
            const auto [Own, OwnTitle] = With(false);
            // Fails only if the numbers differ under one and the same title. A title that speaks
            // of smoothing without any effect is let through here, since a single table may happen
            // to hold equal values.
            EXPECT_TRUE(Smooth == Own || SmoothTitle != OwnTitle) << qPrintable(OwnTitle);
            Changes |= Smooth != Own;
            SaysSo |= SmoothTitle != OwnTitle;
        }
        // Works both ways for the kind as a whole: if smoothing changes no table of it, no title
        // may mention smoothing, and if it changes one, some title has to.
        EXPECT_EQ(SaysSo, Changes) << IdentifierOf(Kind).toStdString();
    }
}

TEST(SoilTable, ColumnsFollowTheDimensionAndTheKindOfRow)
{
    // HeadersOf joins the headers with bars and puts some of them in parentheses. The length of
    // the displacement is itself written with bars, so "u_y||u|" means the two headers "u_y" and
    // "|u|".
    const struct
    {
        TSampleKind Kind;
        int Entry;
        const char* Headers;
    } Cases[] = {
        {skFooting, riTableOfTotalDisplacements,
         "Soil element|(Material)|(Cluster)|Node|Local number|X|Y|u_x|u_y||u|"},
        {skBlock, riTableOfTotalDisplacements,
         "Soil element|(Material)|(Cluster)|Node|Local number|X|Y|Z|u_x|u_y|u_z||u|"},
        {skFooting, 59, "Soil element|(Material)|(Cluster)|Stress point|Local number|X|Y|ε_xx|ε_yy|γ_xy"},
        {skTank, 59, "Soil element|(Material)|(Cluster)|Stress point|Local number|X|Y|ε_xx|ε_yy|ε_zz|γ_xy"},
        {skFooting, AreaTable, "Soil element|Material|Area|(Cluster)"},
    };
    for (const auto& Case : Cases) {
        TTabulatedSample Sample(Case.Kind);
        TTableDataModel Document(Sample.Project, {}, CatalogueEntry(Case.Entry));
        Document.Initialize();
        EXPECT_EQ(HeadersOf(Document.TableManager()), Case.Headers);

        // The document is used again for another table, so columns left over from the first one
        // would show up in these checks.
        Document.SetTableType(CatalogueEntry(PrincipalStresses));
        Document.Initialize();
        // The angle has a column in plane models and none in three dimensions.
        EXPECT_EQ(FindColumn(Document, ctSigmaTAngle) == nullptr, Sample.Project.Is3D());
        // A quantity that the results report as not present must lose its column, but not before
        // the next Initialize, which is where the columns are chosen.
        Sample.Project.ResultData().SetContourTypeNotPresent({ctSigmaEffective1});
        Document.Initialize();
        EXPECT_FALSE(FindColumn(Document, ctSigmaEffective1));
    }
}

TEST(SoilTable, DescribesEachElementOnItsFirstTwoRowsAndFiltersByHiddenColumns)
{
    TTabulatedSample Sample(skSlope);
    const TDataModel& Model = Sample.Model();
    // The two elements lie in different clusters with different soils, so each filter below can
    // tell them apart. Sand comes first in the list although its cluster has the higher number,
    // and the table has to keep that order.
    const int Sand = Model.Mesh.ElementsOfCluster(scSand)[0],
              Fill = Model.Mesh.ElementsOfCluster(scFillLeft)[0];
    TTableDataModel Document(Sample.Project, std::vector{Sand, Fill},
                             CatalogueEntry(riTableOfTotalDisplacements));
    // Two elements of six nodes each.
    EXPECT_EQ(Document.GetRowHint(), 12);
    std::vector<int> Percentages;
    // Collects the progress reports. They have to run from 0 to 100 and rise each time:
    // adjacent_find with greater_equal looks for a value that is not below its successor, so
    // reaching the end means that there is none.
    Document.Initialize({.Filling = [&](int Percent, const QString&) { Percentages.push_back(Percent); }});
    EXPECT_EQ(Percentages.front(), 0);
    EXPECT_EQ(Percentages.back(), 100);
    EXPECT_EQ(std::ranges::adjacent_find(Percentages, std::greater_equal()), Percentages.end());

    const QString SandName = Sample.Drawn.Soils()[2].Name;
    // The six rows of an element share one description: the cluster and element number stand on
    // its first row, the name of the soil on the second, and the other four are empty. The second
    // element therefore starts at index 6.
    EXPECT_EQ(FirstTexts(Document, 0, 8),
              QStringList({QString("Clus. 6 - El. %1").arg(Sand + 1), SandName, "", "", "", "",
                           QString("Clus. 1 - El. %1").arg(Fill + 1), Sample.Drawn.Soils()[0].Name}));
    EXPECT_EQ(ColumnOf(Document, 0).ColumnFormatter.Color(0), QColor(Sample.Drawn.Soils()[2].Colour));

    TTableManager& Table = Document.TableManager();
    // Columns 1 and 2 take no space in the table but can still be filtered by. Unticking the sand
    // by its material or by its cluster has to hide the same rows, 0 to 5, and leave row 6 as the
    // first one shown.
    for (const auto& [Column, Name] : {std::pair(1, SandName), std::pair(2, QString("Cluster 6"))}) {
        // Brings back the rows that the first pass has hidden. Otherwise the second filter would
        // find no sand in its list of values.
        Table.ShowAllRows();
        auto& Filter = static_cast<TEnumColumnFilter&>(*ColumnOf(Document, Column).Filter);
        Filter.Initialize(Table.RowMap());
        for (int Index = 0; Index < std::ssize(Filter.Values()); ++Index)
            Filter.SetChecked(Index, Filter.Values()[Index].Description != Name);
        Table.ApplyColumnFilter(Filter);
        EXPECT_EQ(Table.RowCount(), 6) << Column;
        EXPECT_EQ(Table.GetMappedRowIndex(0), 6) << Column;
    }

    ASSERT_EQ(Sample.Project.SetStep(Sample.Project.Step() - 1, {}), ceNone);
    // Table was taken before the step changed, so ReInitialize has to refill the same manager. It
    // also has to apply the filter again, or all 12 rows would be back.
    Document.ReInitialize();
    EXPECT_EQ(Table.RowCount(), 6);
}

TEST(SoilTable, HasNoValuesWhereAQuantityDoesNotApply)
{
    TTabulatedSample Sample(skFooting);
    Sample.Model().Clusters[scSand].HasSoil = false;
    // The cluster was changed directly in the model, so the results have to be told before a table
    // reads them.
    Sample.Project.ResultData().ModelChanged();
    TTableDataModel Document(Sample.Project, {}, CatalogueEntry(EffectiveStresses));
    Document.SetSmoothed(true);
    for (const TTableDataType Type : {tdElementStressPoints, tdElementNodes}) {
        Document.SetDisplayType(Type);
        Document.Initialize();
        const TColumn& Stress = *FindColumn(Document, ctSigyyE);
        const int Count = Stress.Count();
        // Values can be read cell by cell or in bulk, and the two have to agree in each row. The
        // comparison accepts NaN on both sides, which an ordinary one would reject because NaN is
        // not equal to itself.
        std::vector<double> Bulk(Count);
        Stress.ValueSource(INT_MAX)(0, Bulk); // what sorting and export read
        for (int Row = 0; Row < Count; ++Row) {
            // Column 2 holds the cluster number from 1, scSand counts from 0.
            const bool IsHidden = ColumnOf(Document, 2).GetAsDouble(Row) == scSand + 1;
            ASSERT_EQ(Stress.GetAsString(Row) == "N/A", IsHidden) << Row;
            ASSERT_THAT(Bulk[Row], testing::NanSensitiveDoubleEq(Stress.GetAsDouble(Row))) << Row;
        }
    }
}

TEST(SoilTable, LeavesOutAQuantityThatFailsInOneCluster)
{
    // Asks for three quantities, of which ctUy throws for rows in the sand while the others give 1
    // everywhere. A quantity that cannot be worked out for one cluster has to cost its own column
    // and no more.
    struct TFailingConstructor : TTableConstructorReport
    {
        TFailingConstructor(const TResultData& Results, std::vector<int> Elements)
            : TTableConstructorReport(Results, {.ContourTypes = {ctUx, ctUy, ctUtot}}),
              Rows(Results.Model(), std::move(Elements), nspNode)
        {
        }
        void CreateRows() override {}
        // Passes the first row of each cluster along, so that a failure in a later cluster can be
        // noticed while the columns are made.
        void CreateColumns() override { AddContourTypeColumns(Rows, nspNode, Rows.FirstRowsOfClusters()); }
        TColumnDataAdaptor ValueAdaptor(const TResultColumn& Column) const override
        {
            // The capture copies Column, as the adaptor may be used after the argument is gone.
            // Rows is reached through this, so the constructor object has to live as long as the
            // adaptor.
            return TColumnDataAdaptorDouble(Rows.ByRow([=, this](const TElementColumnData& Row) {
                return Column.Quantity == ctUy && Rows.Cluster(Row) == scSand ? throw ESvkException("Failed")
                                                                              : 1;
            }));
        }
        TElementColumnDataSoilElement Rows;
    };
    TTabulatedSample Sample(skSlope);
    const TMesh& Mesh = Sample.Model().Mesh;
    // The fill comes first and the sand second. A trial of nothing but the first row would succeed
    // and miss the failure.
    TFailingConstructor Constructor(Sample.Project.ResultData(), {Mesh.ElementsOfCluster(scFillLeft)[0],
                                                                  Mesh.ElementsOfCluster(scSand)[0]});
    TTableManager Table;
    Constructor.Construct(Table);
    ASSERT_EQ(HeadersOf(Table), "u_x||u|");
    // With ctUy gone, the second column is ctUtot. Looking the quantity up by its place in the
    // requested list would give ctUy instead.
    EXPECT_EQ(Constructor.QuantityOf(*Table.ColumnList()[1]).ContourType, ctUtot);
}

// At a node between two soils the stress may differ from one to the other, so values are compared
// per material and node.
TEST(SoilTable, SmoothingGivesANodeOneValuePerSoil)
{
    TTabulatedSample Sample(skSlope);
    TTableDataModel Document(Sample.Project, {}, CatalogueEntry(EffectiveStresses));
    Document.SetDisplayType(tdElementNodes);
    // Smoothing does not reach these nodes, so their values may differ in both passes and are left
    // out. The list counts nodes from 0, hence the subtraction below.
    const std::vector<int> Exempt = UnsmoothedStructureNodes(Sample.Model());
    for (const bool Smoothed : {false, true}) {
        Document.SetSmoothed(Smoothed);
        Document.Initialize();
        std::map<std::pair<double, double>, double> Values; // by material and node
        double Jump = 0;
        for (int Row = 0; Row < Document.TableManager().RowCount(); ++Row) {
            const double Value = CellOf(Document, ctSigxxE, Row);
            const std::pair Key(ColumnOf(Document, 1).GetAsDouble(Row),
                                ColumnOf(Document, 3).GetAsDouble(Row));
            // try_emplace keeps the first value of a key, and later rows are measured against that
            // one: 10, 10 and 12 give a jump of 2. A NaN difference leaves Jump as it is, since
            // std::max returns its first argument unless that is smaller.
            if (std::ranges::count(Exempt, int(Key.second) - 1) == 0)
                Jump = std::max(Jump, std::abs(Values.try_emplace(Key, Value).first->second - Value));
        }
        // Also fails if the unsmoothed table shows no jump at all, because smoothing would then
        // have nothing to prove.
        EXPECT_EQ(Jump < 1e-9, Smoothed) << Jump;
    }
}

TEST(SoilTable, AFilterTellsMaterialsOfOneNameApartInEveryPhase)
{
    const QTemporaryDir Folder;
    const QString File =
        WriteSampleProject(Folder.path(), {.Kind = skFooting, .Edit = [](TSampleModel& Model) {
                                               // Two soils now share a name, so a filter that
                                               // remembers its choice by name would hide both.
                                               Model.SoilSets[1].Name = Model.SoilSets[0].Name;
                                           }});
    TOutputProjectManager Project(File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(0)) << Project.Problems().toStdString();
    TTableDataModel Document(Project, {}, CatalogueEntry(EffectiveStresses));
    Document.Initialize();
    auto& Filter = static_cast<TEnumColumnFilter&>(*ColumnOf(Document, 1).Filter);
    Filter.Initialize(Document.TableManager().RowMap());
    // The shared name has to appear twice, once for each material.
    ASSERT_EQ(Filter.Values().size(), 3u);
    Filter.SetChecked(0, false);
    Document.TableManager().ApplyColumnFilter(Filter);
    // The filter was set in the step opened first and has to hold in other phases without being
    // set again. Materials 2 and 3 must stay, although material 2 bears the name of the hidden
    // one.
    for (const int Phase : {0, 2}) {
        ASSERT_EQ(Project.SetPhase(Phase), ceNone);
        Document.ReInitialize();
        std::set<double> Materials;
        // RowMap turns the place of a shown row into its place in the table. Reading by Row alone
        // would take in rows that the filter hides.
        for (int Row = 0; Row < Document.TableManager().RowCount(); ++Row)
            Materials.insert(ColumnOf(Document, 1).GetAsDouble(Document.TableManager().RowMap()[Row]));
        EXPECT_EQ(Materials, (std::set<double>{2, 3})) << Phase;
    }
}

TEST(SoilTable, ShowsPlasticPointsByNameAndFiltersThem)
{
    TTabulatedSample Sample(skTank);
    TTableDataModel Document(Sample.Project, {}, CatalogueEntry(EffectiveStresses));
    Document.Initialize();
    const TColumn& Status = *FindColumn(Document, ctPlasticPointTypeText);
    int Plastic = 0;
    for (int Row = 0; Row < Status.Count(); ++Row) {
        // The code comes straight from the mesh, by the stress point number in column 3, so the
        // text is checked against the point that the row claims to show.
        const int Code = Sample.Model().Mesh.Plasticity(int(ColumnOf(Document, 3).GetAsDouble(Row)) - 1);
        ASSERT_EQ(Status.GetAsString(Row), PlasticPointCaption(Code));
        Plastic += Code != 0;
    }
    // Otherwise the last check could pass with a table that the filter has emptied.
    ASSERT_GT(Plastic, 0);
    auto& Filter = static_cast<TEnumColumnFilter&>(*Status.Filter);
    Filter.Initialize(Document.TableManager().RowMap());
    ASSERT_EQ(Filter.Values().size(), 11u);
    // The first value stands for points with code 0. Without them exactly the rows counted above
    // have to remain.
    Filter.SetChecked(0, false);
    Document.TableManager().ApplyColumnFilter(Filter);
    EXPECT_EQ(Document.TableManager().RowCount(), Plastic);
}

TEST(SoilTable, GivesEachStateParameterAndFormulaItsOwnColumn)
{
    TTabulatedSample Sample(skTunnel);
    const auto& Parameters = Sample.Model().StateParameters.Descriptions;
    ASSERT_GT(Parameters.size(), 1u);
    TTableDataModel Document(Sample.Project, {}, CatalogueEntry(riTableOfStateParameters));
    Document.Initialize();
    // Seven columns describe the row, so parameter 0 has column 7, parameter 1 column 8 and so on.
    ASSERT_EQ(Document.TableManager().ColumnCount(), 7 + std::ssize(Parameters));
    for (int Index = 0; Index < std::ssize(Parameters); ++Index) {
        const TColumn& Column = ColumnOf(Document, 7 + Index);
        EXPECT_EQ(Column.Header, Parameters[Index].Name);
        // Takes the values directly from the results, one query per parameter, to show that no
        // column repeats the numbers of its neighbour.
        const TResultQuery Query(Sample.Project.ResultData(), ctStateParameter,
                                 {.IsSmoothed = true, .Parameter = Parameters[Index].Parameter});
        for (int Row = 0; Row < Column.Count(); ++Row) {
            const TSoilElem Element =
                Sample.Model().Mesh.Element(int(ColumnOf(Document, 0).GetAsDouble(Row)) - 1);
            // A soil without state parameters still has its rows, but they say "N/A". The other
            // rows follow each other point by point within an element, so the remainder gives the
            // local point: with three points per element, row 7 is point 1.
            if (Sample.Model().ClusterOf(Element).StateParameterCount == 0)
                ASSERT_EQ(Column.GetAsString(Row), "N/A");
            else
                ASSERT_EQ(Column.GetAsDouble(Row), Query.Value(TResultEntity::SoilStressPoint(
                                                       Element.Index(), Row % Element.NrStressPoints())));
        }
    }

    // The table must load what the formulas need.
    Sample.Model().CalculatedResults =
        TCalculatedResults({{{{ctX}}, "Twice", "L", "2*A", true}, {{{ctVy}}, "Speed", "", "A", true}});
    // Columns 7 and 8 are now the two formulas in the order given above. In each of them A stands
    // for its one input, X in the first and the velocity in the second, and the length "L" has to
    // become the unit of the project in the header.
    Document.SetTableType(CatalogueEntry(riTableOfCalculatedResults));
    Document.SetDisplayType(tdElementNodes);
    Document.Initialize();
    EXPECT_EQ(ColumnOf(Document, 7).GetHeaderAsText(), "Twice [m]");
    EXPECT_DOUBLE_EQ(ColumnOf(Document, 7).GetAsDouble(40), 2 * PlaceOf(Document, 40).X);
    EXPECT_NEAR(ColumnOf(Document, 8).GetAsDouble(40), Sample.Exact().Velocity(PlaceOf(Document, 40)).Y,
                1e-9);
}

TEST(SoilTable, ReadsStoredViewsWithCare)
{
    TTabulatedSample Sample(skSlope);
    const TMesh& Mesh = Sample.Model().Mesh;
    // Stored views number the elements from 1.
    const QByteArray Active = QByteArray::number(Mesh.ElementsOfCluster(scSand)[0] + 1);
    const QByteArray Dug = QByteArray::number(Mesh.ElementsOfCluster(scFillRight)[0] + 1);
    ASSERT_FALSE(Mesh.IsActive(Dug.toInt() - 1));
    // Builds the list as a stored view has it. The numbers are texts, so that a case can also hold
    // something that is no number.
    const auto Elements = [](std::initializer_list<QByteArray> Numbers) {
        QByteArray Xml = "<SoilElements>";
        for (const QByteArray& Number : Numbers)
            Xml += "<SoilId>" + Number + "</SoilId>";
        return Xml + "</SoilElements>";
    };
    // The cases expect six rows per element at nodes and three at stress points. Numbers that are
    // unreadable, out of range or of an inactive element are passed over. A list with nothing but
    // an inactive element gives an empty table, whereas an empty list means all elements. Display
    // types 77 and 3 do not suit the table and fall back to the nodes.
    const int All = ActiveElementCount(Mesh);
    const std::pair<QByteArray, int> Cases[] = {
        {"", 6 * All},
        {Elements({"-3", "0", "x", "99999999", Dug, Active}), 6},
        {Elements({Dug}), 0},
        {"<SoilElements/>", 6 * All},
        {"<DisplayType>2</DisplayType>" + Elements({Active}), 3},
        {"<DisplayType>77</DisplayType>" + Elements({Active}), 6},
        {"<DisplayType>3</DisplayType>" + Elements({Active}), 6},
    };
    for (const auto& [Xml, Rows] : Cases)
        EXPECT_EQ(
            FromXml<TTableDataModel>(Sample, "<TableType>225</TableType>" + Xml)->TableManager().RowCount(),
            Rows)
            << Xml.toStdString();

    // ThrowsMessage has to call something, so this returns a function that loads the view later.
    // It copies the pointer Xml, since the parameter is gone by then, and takes the sample by
    // reference.
    const auto Loading = [&](const char* Xml) { return [&, Xml] { FromXml<TTableDataModel>(Sample, Xml); }; };
    EXPECT_THAT(Loading("<TableType>99999</TableType>"),
                testing::ThrowsMessage<EResultTable>("Unable to find TableType"));
    // 347 is the table of plate forces, which exists in the catalogue but belongs to structures,
    // so it fails with another message than an unknown number.
    EXPECT_THAT(Loading("<TableType>347</TableType>"),
                testing::ThrowsMessage<EResultTable>("SetTableType with unexpected source type"));
}

TEST(SoilTable, StoresEachListedElement)
{
    TTabulatedSample Sample(skSlope);
    for (const int Count : {0, 6000}) { // most are beyond this mesh
        // Elements that the mesh does not have are kept in the file as well, so storing must write
        // the list as it was given and not the rows that came of it. With a count of 0, an empty
        // list has to show the same table before and after the round trip.
        std::vector<int> Elements(Count);
        std::iota(Elements.begin(), Elements.end(), 1);
        TTableDataModel Document(Sample.Project, std::move(Elements), CatalogueEntry(AreaTable));
        Document.Initialize();
        const QByteArray Xml = XmlOf(Document);
        EXPECT_EQ(Xml.count("<SoilId>"), Count);
        EXPECT_EQ(GetContentAsText(FromXml<TTableDataModel>(Sample, Xml)->TableManager()),
                  GetContentAsText(Document.TableManager()));
    }
}

TEST(ResultTables, StoredViewsShowTheSameTable)
{
    TTabulatedSample Sample(skFooting);
    const auto Sand = Sample.Model().Mesh.ElementsOfCluster(scSand);
    // Listed out of order, so that sorting the elements on the way would change the table.
    TTableDataModel Soil(Sample.Project, std::vector{Sand[2], Sand[0]}, CatalogueEntry(EffectiveStresses));
    Soil.SetDisplayType(tdElementNodes);
    TTableDataStructures Plates(Sample.Project, std::nullopt, {esPlate}, CatalogueEntry(PlateForces2D));
    // The template parameter tells FromXml which document to create, so one check serves soil and
    // structures. A failing ASSERT leaves this lambda only, and the next document is still
    // checked.
    const auto Check = [&]<typename TDocument>(TDocument& Document) {
        Document.SetSmoothed(true);
        Document.Initialize();
        TTableManager& Table = Document.TableManager();
        // Takes the limit from a row in the middle of the last column, so that some rows pass and
        // others do not, whatever the size of the values. The check after it makes sure that rows
        // are really hidden, as the comparison would otherwise say nothing about filters.
        TDoubleColumnFilter Filter(*Table.ColumnList().back());
        Filter.TestValue = Filter.Column().GetAsDouble(Table.RowCount() / 2);
        Table.ApplyColumnFilter(Filter);
        ASSERT_LT(Table.RowCount(), Table.AllRowCount());
        const auto Stored = FromXml<TDocument>(Sample, XmlOf(Document));
        EXPECT_EQ(GetContentAsText(Stored->TableManager()), GetContentAsText(Document.TableManager()));
        EXPECT_EQ(Stored->GetDescription(), Document.GetDescription());
        EXPECT_EQ(Stored->ResultMenus(), Document.ResultMenus());
    };
    Check(Soil);
    Check(Plates);
}

// The column of the filter is gone, but its rows are those that the user looks at.
TEST(ResultTables, StoredViewsListTheRowsThatAnotherQuantityFiltered)
{
    TTabulatedSample Sample(skFooting);
    TTableDataModel Document(Sample.Project, {}, CatalogueEntry(EffectiveStresses));
    Document.Initialize();
    TDoubleColumnFilter Deep(*Document.TableManager().ColumnList().back());
    Deep.TestValue = Deep.Column().GetAsDouble(Document.TableManager().RowCount() / 2);
    Document.TableManager().ApplyColumnFilter(Deep);
    // The change of table removes the filtered column while the rows are the same stress points as
    // before, so the hidden ones have to stay hidden.
    Document.SetTableType(CatalogueEntry(PrincipalStresses));
    Document.Initialize();
    const TTableManager& Table = Document.TableManager();
    ASSERT_LT(Table.RowCount(), Table.AllRowCount());

    const QByteArray Xml = XmlOf(Document);
    const auto Stored = FromXml<TTableDataModel>(Sample, Xml);
    // Storing what was just read has to give the very same text, so a view can be opened and saved
    // again without losing its rows.
    EXPECT_EQ(XmlOf(*Stored), Xml);
    EXPECT_EQ(GetContentAsText(Stored->TableManager()), GetContentAsText(Table));

    // In a phase with other soil they would be any rows.
    ASSERT_EQ(Sample.Project.SetPhase(0), ceNone);
    const auto Elsewhere = FromXml<TTableDataModel>(Sample, Xml);
    // Makes sure that the number of rows really differs in this phase. The stored rows must then
    // be dropped and the whole table shown.
    ASSERT_NE(Elsewhere->TableManager().AllRowCount(), Table.AllRowCount());
    EXPECT_EQ(Elsewhere->TableManager().RowCount(), Elsewhere->TableManager().AllRowCount());
}

TEST(ResultTables, FiltersOfStoredViewsHoldInEveryLanguage)
{
    TTabulatedSample Sample(skTank);
    TTableDataModel Document(Sample.Project, {}, CatalogueEntry(EffectiveStresses));
    Document.Initialize();
    TTableManager& Table = Document.TableManager();
    // One filter is found by the text of its header and tests a number, the other unticks a value
    // from a list of names. Both kinds of text change with the language.
    TDoubleColumnFilter Points(*Table.FindColumn("Stress point", 0));
    Points.TestValue = 20;
    Table.ApplyColumnFilter(Points);
    auto& Status = static_cast<TEnumColumnFilter&>(*FindColumn(Document, ctPlasticPointTypeText)->Filter);
    Status.Initialize(Table.RowMap());
    Status.SetChecked(0, false);
    Table.ApplyColumnFilter(Status);
    const int Rows = Table.RowCount();
    // The filters have to leave some rows and hide others, or an equal count after loading would
    // prove nothing.
    ASSERT_TRUE(0 < Rows && Rows < Table.AllRowCount());

    // Goes back to English however the test ends, since the language would otherwise carry over to
    // the tests that follow. It has to stand before the first change of language.
    const auto English = qScopeGuard([] { InitTranslation("en"); });
    QByteArray Xml = XmlOf(Document);
    for (const char* Language :
         {"ja", "es", "zh", "en"}) { // "Stress point" and "Stress points" are one word there
        // Each round reads the text that the round before wrote in its own language: English is
        // read in Japanese, Japanese in Spanish, and so on back to English. A header stored in one
        // language thus has to be found in the next.
        InitTranslation(Language);
        const auto Stored = FromXml<TTableDataModel>(Sample, Xml);
        EXPECT_EQ(Stored->TableManager().RowCount(), Rows) << Language;
        Xml = XmlOf(*Stored);
        EXPECT_FALSE(Xml.contains("HiddenRows")) << "A filter has no column.";
    }
}

TEST(ResultTables, StoredViewsAndReportsKeepTheChoicesAboutColumns)
{
    TTabulatedSample Sample(skFooting);
    TTableDataModel Document(Sample.Project, {}, CatalogueEntry(riTableOfTotalDisplacements));
    Document.Initialize();
    TTableManager& Table = Document.TableManager();
    EXPECT_FALSE(XmlOf(Document).contains("ColumnLayout")) << "There is no choice yet.";
    const int Last = Table.ColumnCount() - 1;
    // A reference to the column itself, so it still means the length of the displacement after
    // MoveColumn has put it elsewhere.
    TColumn& Length = *Table.GetMappedColumn(Last);
    Length.ColumnFormatter.DoubleDigits = 6;
    Length.ColumnFormatter.ChooseDoubleExpFactor(-6);
    Table.MoveColumn(Last, Last - 2);
    Table.SortBy({{&Length, false}});
    // Taken after the digits, the factor, the move and the sorting, so that it holds all the
    // choices. The check that follows makes sure that the sorting has changed the order of the
    // rows.
    const QStringList Shown = GetContentAsFormattedText(Table);
    ASSERT_FALSE(Table.RowMap().IsIdentity());

    const auto English = qScopeGuard([] { InitTranslation("en"); });
    QByteArray Xml = XmlOf(Document);
    for (const char* Language : {"es", "zh", "en"}) {
        InitTranslation(Language);
        // Loads and stores without Initialize, which is why FromXml does not serve here. The
        // choices have to survive in a document that has no columns yet to apply them to, and in
        // changing languages.
        auto Stored = TTableDataModel::CreateEmpty(Sample.Project);
        Stored->LoadFromXML(TXmlNode::Parse(Xml));
        Xml = XmlOf(*Stored); // before there are columns
    }
    const auto Stored = TTableDataModel::CreateEmpty(Sample.Project);
    Stored->LoadFromXML(TXmlNode::Parse(Xml));
    const QTemporaryDir Folder;
    TReportResultData Report;
    Report.SetWorkingDirectory(Folder.path());
    // Nobody has initialized the document, so writing the report has to build the table first and
    // apply the stored choices to it.
    Stored->AddTableToReport(Report, "1", true);
    EXPECT_EQ(GetContentAsFormattedText(Stored->TableManager()), Shown);
    QFile File(Report.Chapters().at(0).Filename);
    ASSERT_TRUE(File.open(QFile::ReadOnly));
    // Compares the second line of the file, as section counts from 0, with the second text of the
    // original table. Simplifying both makes the kind and amount of white space between the cells
    // irrelevant.
    EXPECT_EQ(QString::fromUtf8(File.readAll()).section("\r\n", 1, 1).simplified(), Shown[1].simplified());
}

TEST(ResultTables, WritesAReportChapterForTheStepOfAWorkCopy)
{
    TTabulatedSample Sample(skSlope);
    const auto Work = Sample.Project.GetWorkProject();
    // The work copy stands at the end of phase 1 while Sample keeps its own step. Caption and
    // values below have to be those of the copy. The element number comes from the mesh of Sample
    // and is taken to mean the same element in both.
    ASSERT_TRUE(Work->InitializeProject(Sample.Drawn.Phases[1].LastStep));
    TTableDataModel Document(*Work, std::vector{Sample.Model().Mesh.ElementsOfCluster(scSand)[0]},
                             CatalogueEntry(riTableOfTotalDisplacements));

    const QTemporaryDir Folder;
    TReportResultData Report;
    Report.SetWorkingDirectory(Folder.path());
    Document.AddTableToReport(Report, "2.1", true);
    const TChapter Chapter = Report.Chapters().at(0);
    EXPECT_EQ(Document.GetDescription(),
              "Calculation results, " + Work->GetPhaseStepDescription() + ", Table of total displacements");
    EXPECT_TRUE(Chapter.Description.contains("2.1 Calculation results"));
    EXPECT_EQ(QFileInfo(Chapter.Filename).path(), Folder.path()); // although the title has a slash
    QFile File(Chapter.Filename);
    ASSERT_TRUE(File.open(QFile::ReadOnly));
    const QByteArray Text = File.readAll();
    // These three bytes are the UTF-8 byte order mark, by which other programs recognise the
    // encoding of the text.
    EXPECT_TRUE(Text.startsWith("\xEF\xBB\xBF"));
    EXPECT_EQ(Text.count("\r\n"), 7);
    EXPECT_FALSE(Text.contains("E+0"));
    // The exact solution is made for the step of the work copy, as the one that belongs to Sample
    // would be for another step.
    EXPECT_NEAR(CellOf(Document, ctUy, 2),
                TClosedForm(Sample.Drawn, Work->Step()).TotalDisplacement(PlaceOf(Document, 2)).Y, 1e-12);

    // Hiding a row shows in the table after CreateRowMap has been called. One of the six nodes is
    // gone then, hence "5 of 6 rows".
    Document.TableManager().SetRowVisible(0, false);
    Document.TableManager().CreateRowMap();
    Document.AddTableToReport(Report, "2.2", true);
    EXPECT_TRUE(Report.Chapters().at(1).Description.endsWith(", 5 of 6 rows"))
        << "the filter of a stored view";
    // The file name carries the number of rows in front of the title, whereas the description has
    // it at the end.
    EXPECT_TRUE(Report.Chapters().at(1).Filename.contains("5 of 6 rows_ Calculation results"));
}

TEST(ResultTables, ListWhatThePlotShowsThatTheyAreOpenedFrom)
{
    // Pairs an image with the quantity that it draws. The table opened from the image has to have
    // a column for just that quantity. An element of esNone stands for a plot of the soil.
    const struct
    {
        TSampleKind Sample;
        TElementType Element;
        int Image;
        TContourType Shown;
    } Plots[] = {{skTank, esGeoGrid, 149, ct2DNz},
                 {skPiles, esBeam, 543, ctLength},
                 {skTank, esNone, 485, ctEur},
                 {skPiles, esNone, 425, ctQualityVolumeQ}};
    for (const auto& [Kind, Element, Image, Shown] : Plots) {
        TTabulatedSample Sample(Kind);
        const TReportInformation& Entry = CatalogueEntry(Image);
        std::unique_ptr<TTableDataBase> Table;
        if (Element == esNone)
            Table = std::make_unique<TTableDataModel>(Sample.Project, std::nullopt, Entry);
        else
            Table = std::make_unique<TTableDataStructures>(Sample.Project, std::nullopt,
                                                           TModelComponentSet{Element}, Entry);
        Table->Initialize();
        EXPECT_GT(Table->TableManager().RowCount(), 0) << Image;
        EXPECT_TRUE(FindColumn(*Table, Shown)) << Image;
    }
}

// --- Structures

TEST_P(ResultTablesOfSample, NoColumnIsWithoutAnyValue)
{
    TTabulatedSample Sample(GetParam().Kind);
    TModelComponentSet Listed;
    // Collects the kinds that have an enabled structure in this step. A kind with disabled ones
    // alone would have NaN in all its results and fail for no reason.
    Sample.Model().Structures.ForEach([&](const TStructure& Structure) {
        if (Structure.Enabled)
            Listed.Include(StructureTypeToElementType(Structure.StructureType()));
    });
    for (int Type = 0; Type < ElementTypeCount; ++Type) {
        if (!Listed.Has(TElementType(Type)))
            continue;
        TTableDataStructures Document(Sample.Project, std::nullopt, {TElementType(Type)},
                                      CatalogueEntry(riTableOfTotalDisplacements));
        const auto Menus = Document.ResultMenus();
        for (const TResultMenuItem* Item : LeavesOf(Menus)) {
            Document.SetTableType(*Item->Entry);
            Document.Initialize();
            for (const auto& Column : Document.TableManager().ColumnList()) {
                // Quadrilaterals have no quality.
                bool HasValue = !Column->HasDoubles() ||
                                IsMeshQualityOrGeometryContourType(
                                    Document.TableConstructor()->QuantityOf(*Column).ContourType);
                // Starts only for a column of numbers that may not be empty, and stops at the
                // first finite value. Text columns and those of mesh quality or geometry count as
                // filled from the beginning.
                for (int Row = 0; Row < Column->Count() && !HasValue; ++Row)
                    HasValue = std::isfinite(Column->GetAsDouble(Row));
                EXPECT_TRUE(HasValue)
                    << IdentifierOf(TElementType(Type)).toStdString() << ", "
                    << Item->Entry->Description().toStdString() << ", " << Column->Header.toStdString();
            }
        }
    }
}

TEST(StructureTable, ListsForcesPerElementAndNoneForDisabledOnes)
{
    TTabulatedSample Sample(skFooting);
    const auto Plates = Sample.Model().Structures.Items(fsPlate2D);
    TTableDataStructures Document(Sample.Project, std::nullopt, {esPlate}, CatalogueEntry(PlateForces2D));
    // Each plate has five nodes and so five rows. Further down, Row / 5 finds the plate of a row:
    // row 12 belongs to plate 2.
    ASSERT_EQ(Document.GetRowHint(), 5 * std::ssize(Plates));
    EXPECT_TRUE(HeadersOf(Document.TableManager())
                    .startsWith("Structural element|(Material)|Node|Local number|X|Y|N|"));
    EXPECT_EQ(
        FirstTexts(Document, 0, 3),
        QStringList({QString("Plate %1-%2").arg(Plates[0].ChainNo).arg(Plates[0].ID),
                     '(' + Sample.Model().GetStructureMaterial(Plates[0])->Identification() + ')', ""}));
    for (int Row = 0; Row < Document.TableManager().RowCount(); ++Row) {
        // The exact forces need the structure as it was drawn, which the chain number of the plate
        // leads to.
        const TDrawnStructure& Drawn = *Sample.Drawn.FindStructure(fsPlate2D, Plates[Row / 5].ChainNo);
        ASSERT_NEAR(CellOf(Document, ct2DM, Row), Sample.Exact().Forces(Drawn, PlaceOf(Document, Row)).M,
                    1e-3)
            << Row;
    }

    ASSERT_EQ(Sample.Project.SetPhase(1), ceNone);
    // Plates was taken before the phase changed and shows the new state because it looks at the
    // structures of the model. The check makes sure that the phase has both enabled and disabled
    // plates.
    const auto Enabled = std::ranges::count_if(Plates, &TStructure::Enabled);
    ASSERT_TRUE(Enabled > 0 && Enabled < std::ssize(Plates));
    Document.ReInitialize();
    // Disabled plates keep their rows but have no forces.
    for (int Row = 0; Row < 5 * std::ssize(Plates); ++Row)
        ASSERT_EQ(std::isnan(CellOf(Document, ct2DM, Row)), !Plates[Row / 5].Enabled) << Row;
    const TColumn& Moment = *FindColumn(Document, ct2DM);
    // The smallest and the largest value have to skip the NaN of disabled plates. The common
    // factor of ten is remembered here to show that leaving those plates out does not change how
    // the moments are written.
    const int Factor = Moment.ColumnFormatter.DoubleExpFactor();
    for (const int Extreme : {Moment.GetIndexOfMinimum(Document.TableManager().RowMap()),
                              Moment.GetIndexOfMaximum(Document.TableManager().RowMap())})
        EXPECT_TRUE(std::isfinite(Moment.GetAsDouble(Extreme)));
    Document.SetShowDisabledStructures(false);
    EXPECT_EQ(Document.GetRowHint(), 5 * Enabled);
    // Looks the column up again, as the table may have been rebuilt without the disabled plates
    // and Moment may be out of date.
    EXPECT_EQ(FindColumn(Document, ct2DM)->ColumnFormatter.DoubleExpFactor(), Factor);

    Document.SetTableType(CatalogueEntry(LengthTable));
    // Lengths have one row per plate instead of one per node, and the choice to leave out disabled
    // plates stays in force when the table type changes.
    EXPECT_EQ(Document.GetRowHint(), Enabled);
    EXPECT_EQ(HeadersOf(Document.TableManager()), "Structural element|(Material)|Length");
}

// A selection lists them as they were found, and interfaces lie in their file as the soil does.
TEST(StructureTable, FollowsAStructureFromEndToEnd)
{
    TTabulatedSample Sample(skTunnel);
    for (const auto& [Type, Kind] : {std::pair{fsPlate2D, esPlate}, {fsInterface, esInterface}}) {
        std::vector<int> IDs;
        for (const TStructure& Element : Sample.Model().Structures.Items(Type))
            if (Element.ChainNo == 1)
                IDs.push_back(Element.GlobalID);
        // Starts the list in the middle of the chain: eight elements 1 to 8 become 6, 7, 8, 1 to
        // 5. The table has to put them back in order from one end to the other. The chain needs at
        // least five elements for this.
        std::ranges::rotate(IDs, IDs.begin() + 5);
        TTableDataStructures Document(Sample.Project, IDs, {Kind},
                                      CatalogueEntry(riTableOfTotalDisplacements));
        Document.Initialize();
        const int Nodes = Sample.Model().Structures.Find(IDs[0])->NodeCount,
                  Sides = Type == fsInterface ? 2 : 1;
        // Compares the last row of one element with the first row of the next, which have to lie
        // at the same place. An interface lists its nodes once per side: with five nodes, element
        // 1 starts at row 10 and is compared with row 9. All elements are taken to have as many
        // nodes as the first.
        for (std::size_t Element = 1; Element < IDs.size(); ++Element) {
            const int Row = int(Element) * Sides * Nodes;
            EXPECT_LT(TSvkPoint::Distance(PlaceOf(Document, Row - 1), PlaceOf(Document, Row)), 1e-6)
                << CaptionOf(Type).toStdString() << ' ' << Element;
        }
    }
}

TEST(StructureTable, ListsTheDisplacementsOfBothSidesOfAnInterface)
{
    TTabulatedSample Sample(skTunnel);
    const TStructure& Interface = Sample.Model().Structures.Items(fsInterface)[0];
    const int Nodes = Interface.NodeCount;
    // The selection is made before the document, which gets no list of its own and has to take it
    // up. The table therefore has the rows of one interface and not of all.
    Sample.Project.SelectionManager().AddElement(CreateDummyStructuralElementSide(Interface));
    TTableDataStructures Document(Sample.Project, std::nullopt, {esInterface},
                                  CatalogueEntry(InterfaceStresses));
    EXPECT_EQ(Document.GetRowHint(), Nodes);

    // Lengths are shown in mm from here on, which is why the coordinates below are multiplied by
    // 1000. The displacements are compared without a factor, as this unit does not apply to them.
    Sample.Model().GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
    const TResultQuery Displacement(Sample.Project.ResultData(), ctUtot, {.IsSmoothed = true});
    for (const int Entry : {int(riTableOfTotalDisplacements), int(LocalDisplacements)}) {
        Document.SetTableType(CatalogueEntry(Entry));
        ASSERT_EQ(Document.GetRowHint(), 2 * Nodes);
        EXPECT_EQ(ColumnOf(Document, 3).Header, "Wall node");
        for (int Row = 0; Row < 2 * Nodes; ++Row) {
            // The first half of the rows is the side of the interface nodes, the second half that
            // of the wall nodes. With five nodes, row 7 shows wall node 2 and has local number 3.
            // Column 3 names the wall node on both halves, so the two rows of a pair can be
            // matched.
            const int Node = Row < Nodes ? Interface.Nodes[Row] : Interface.NodesW[Row - Nodes];
            const TSvkPoint U = Displacement.Vector(TResultEntity::Node(Node));
            EXPECT_EQ(ColumnOf(Document, 2).GetAsDouble(Row), Node + 1);
            EXPECT_EQ(ColumnOf(Document, 3).GetAsDouble(Row), Interface.NodesW[Row % Nodes] + 1);
            EXPECT_EQ(ColumnOf(Document, 4).GetAsDouble(Row), Row % Nodes + 1);
            EXPECT_NEAR(CellOf(Document, ctY, Row), 1000 * Sample.Model().Mesh.Coords()[Node].Y, 1e-9);
            // Local displacements are the global ones projected on the axis at that node. Both
            // sides use the same axis, so their difference is the slip.
            if (Entry == LocalDisplacements)
                EXPECT_NEAR(
                    CellOf(Document, ctU1, Row),
                    TSvkPoint::InProd(U, LocalAxesAtNode(Interface, Sample.Model().Mesh, Row % Nodes).Axis1),
                    1e-9);
            else
                EXPECT_NEAR(CellOf(Document, ctUy, Row), U.Y, 1e-9);
        }
        // If both sides moved alike, a table that listed one side twice would pass the checks
        // above.
        EXPECT_NE(CellOf(Document, ctUtot, 1), CellOf(Document, ctUtot, Nodes + 1)) << "the sample must slip";
    }
}

TEST(StructureTable, ReadsStoredViewsWithCare)
{
    TTabulatedSample Sample(skFooting);
    const QByteArray Plate = QByteArray::number(Sample.Model().Structures.Items(fsPlate2D)[0].GlobalID);
    // The kinds are stored as empty elements and the structures by number. Both kinds have to be
    // kept, the two numbers without a structure passed over, and the display type 99 ignored,
    // which leaves the five nodes of the one plate.
    const auto Listed = FromXml<TTableDataStructures>(
        Sample, "<Structures><esInterface/><esPlate/><StrId>-1</StrId><StrId>99999999</StrId><StrId>" +
                    Plate + "</StrId></Structures><DisplayType>99</DisplayType>");
    EXPECT_EQ(Listed->StructureTypes(), (TModelComponentSet{esPlate, esInterface}));
    // Both kinds are allowed, but the only structure found is a plate, so the document has to act
    // as a table of plates. Without a stored table type it shows the length of the displacement.
    EXPECT_EQ(Listed->ElementType(), esPlate);
    EXPECT_EQ(Listed->TableManager().RowCount(), 5);
    EXPECT_EQ(HeadersOf(Listed->TableManager()), "Structural element|(Material)|Node|Local number||u|");

    // Older views store the kinds as one number with a bit for each kind: kinds 3 and 5 would be 8
    // + 32 = 40. Here neither kind is in the sample, which has to give an empty table and no
    // exception.
    const auto Older = FromXml<TTableDataStructures>(
        Sample, "<StructureTypes>" + QByteArray::number(1 << esGeoGrid | 1 << esDrain) + "</StructureTypes>");
    EXPECT_EQ(Older->StructureTypes(), (TModelComponentSet{esGeoGrid, esDrain}));
    EXPECT_EQ(Older->TableManager().RowCount(), 0);
    // 460 is the table of areas, which belongs to the soil.
    EXPECT_THAT([&] { FromXml<TTableDataStructures>(Sample, "<TableType>460</TableType>"); },
                testing::ThrowsMessage<EResultTable>("TTableDataStructures: Wrong Table Type 4"));
}

// Volume piles get their ids when a step first has them, so the ids depend on the steps that were visited.
TEST(StructureTable, StoredViewsLeaveOutDisabledStructuresToo)
{
    TTabulatedSample Sample(skTunnel);
    // In this phase some plates are disabled, which the comparison of the two hints confirms.
    ASSERT_EQ(Sample.Project.SetPhase(1), ceNone);
    TTableDataStructures Document(Sample.Project, std::nullopt, {esPlate}, CatalogueEntry(PlateForces2D));
    const int All = Document.GetRowHint();
    Document.SetShowDisabledStructures(false);
    const int Enabled = Document.GetRowHint();
    ASSERT_LT(Enabled, All);
    EXPECT_EQ(FromXml<TTableDataStructures>(Sample, XmlOf(Document))->TableManager().RowCount(), Enabled);
    // Renaming the element makes the text look like a view from before the setting existed.
    // Reading it has to show disabled structures, so the default is the full list.
    QByteArray Older = XmlOf(Document);
    Older.replace("ShowDisabledStructures", "Unknown");
    EXPECT_EQ(FromXml<TTableDataStructures>(Sample, Older)->TableManager().RowCount(), All);
}

TEST(StructureTable, AStoredViewFindsItsVolumePilesWhateverStepWasOpenedFirst)
{
    TTabulatedSample Sample(skPiles);
    const int LastStep = Sample.Project.Step();
    // The number that this project has given to the second pile. In another project, opened at
    // another step, the same pile may have a different one.
    const std::vector Second{Sample.Model().Structures.Items(fsVolumePile)[1].GlobalID};
    TTableDataStructures Document(Sample.Project, Second, {esVolumePile}, CatalogueEntry(riDeformedMesh));
    Document.Initialize();
    for (int FirstStep = 0; FirstStep < LastStep; ++FirstStep) {
        TOutputProjectManager Other(SampleFile(skPiles), catCalculationResults);
        ASSERT_TRUE(Other.InitializeProject(FirstStep));
        // The view is loaded while the project stands at FirstStep, where the pile may not exist
        // yet. The document therefore has to keep what it read and look for the pile in
        // Initialize, after the last step has been set.
        TTableDataStructures Stored(Other);
        Stored.LoadFromXML(TXmlNode::Parse(XmlOf(Document)));
        ASSERT_EQ(Other.SetStep(LastStep, {}), ceNone);
        Stored.Initialize();
        EXPECT_EQ(GetContentAsText(Stored.TableManager()), GetContentAsText(Document.TableManager()))
            << FirstStep;
    }
}

// --- Heat pipes

TEST(HeatpipeTable, HasOneRowPerEnabledPipe)
{
    TTabulatedSample Sample(skHeatPipes);
    TTableDataHeatpipes Document(Sample.Project);
    ASSERT_EQ(Document.GetRowHint(), 2);
    EXPECT_EQ(FirstTexts(Document, 0, 2), QStringList({"Heat pipe 1", "Heat pipe 2"}));
    // 2600 times 12 per day, divided by the 86400 seconds of a day, gives about 0.361 kW. The
    // decimal point after 2600 matters, since whole numbers would divide to 0. Over 180 days this
    // makes 0.361 * 24 * 180 = 1560 kWh in column 6, and per metre of the 12 m long pipe about
    // 0.030 kW/m in column 12.
    const double KiloWatts = 2600. * 12 / 86400, Hours = 24 * Sample.Exact().StepDays();
    const std::pair<int, double> Cells[] = {{1, 20},
                                            {2, 12},
                                            {3, -12},
                                            {4, 0},
                                            {5, KiloWatts * Hours},
                                            {6, KiloWatts * 24 * 180},
                                            {9, Sample.Exact().Temperature({20, 0, 12})},
                                            {10, 12},
                                            {11, KiloWatts},
                                            {12, KiloWatts / 12}};
    for (const auto& [Column, Value] : Cells)
        EXPECT_NEAR(ColumnOf(Document, Column).GetAsDouble(0), Value, 1e-6) << Column;
    // Both pipes have to show the same differences of 5 and 2 degrees, so the table may not take
    // the first listed node of a pipe for its top.
    for (const int Pipe : {0, 1}) { // the files list the second one from its foot
        EXPECT_NEAR(ColumnOf(Document, 7).GetAsDouble(Pipe), ColumnOf(Document, 9).GetAsDouble(Pipe) - 5,
                    1e-6);
        EXPECT_NEAR(ColumnOf(Document, 8).GetAsDouble(Pipe), ColumnOf(Document, 9).GetAsDouble(Pipe) - 2,
                    1e-6);
    }
    EXPECT_EQ(ColumnOf(Document, 12).DataUnit, "kW/m");

    const double Temperature = ColumnOf(Document, 7).GetAsDouble(0);
    // Goes one step back to see the temperature follow, and then forward again, so that the
    // changes below are made to the data of the last step.
    ASSERT_EQ(Sample.Project.SetStep(Sample.Project.Step() - 1, {}), ceNone);
    Document.ReInitialize();
    EXPECT_NE(ColumnOf(Document, 7).GetAsDouble(0), Temperature);
    ASSERT_EQ(Sample.Project.SetStep(Sample.Project.Step() + 1, {}), ceNone);

    TVarmonData& Data = Sample.Model().VarmonData;
    // With the first pipe disabled, row 0 is now the second pipe, and pop_back takes away just
    // that pipe's entries in both lists.
    Sample.Model().Structures.Items(fsHeatpipe)[0].Enabled = false;
    Data.StepDuration = 0;
    Data.HPTemp.pop_back();
    Data.MshHPProps.pop_back();
    ASSERT_EQ(Document.GetRowHint(), 1);
    // Columns 1 and 2, the place and the depth, and the amounts of energy in 5 and 6 still have a
    // value. The rest, which needs the removed entries or the duration of the step, has to say
    // "N/A" instead of showing a number or reading past the end of a list.
    for (int Column = 1; Column <= 12; ++Column)
        EXPECT_EQ(ColumnOf(Document, Column).GetAsString(0) == "N/A",
                  Column > 2 && Column != 5 && Column != 6)
            << Column;
}
