/*
 * Tests the tables that list a model's input, loads, steps, phases and structures. Changes to the
 * sample's model or files come before the document is built, because Initialize fills the rows and
 * a later change of phase is expected to leave them alone. Cells are then compared with the drawn
 * sample, the loaded model or numbers worked out by hand, either as numbers through Cell or as
 * joined text through ShownRows.
 */
#include "printing/ReportResultData.h"
#include "storage/blocks/BinaryFile.h"
#include "support/ResultTables.h"
#include "tablekit/TableText.h"
#include "tables/model/ActiveStructuresTable.h"
#include "tables/model/ForcesTable.h"
#include "tables/model/InputTables.h"
#include "tables/model/LoadTables.h"
#include "tables/model/StepTables.h"

#include <gmock/gmock.h>

#include <QFile>

namespace {

template <typename TDocument> std::unique_ptr<TDocument> Tabulate(TTabulatedSample& Sample)
{
    // The document is built on Sample.Project, so the sample has to outlive what is returned here.
    auto Document = std::make_unique<TDocument>(Sample.Project);
    Document->Initialize();
    return Document;
}

// Takes the first column whose header matches exactly, markup included, as in "U_z#". A missing
// column fails the test without stopping it, and the 0 returned then only lets it go on.
double Cell(const TTableManager& Table, const QString& Header, int Row)
{
    for (const auto& Column : Table.ColumnList())
        if (Column->Header == Header)
            return Column->GetAsDouble(Row);
    ADD_FAILURE() << "No column " << Header.toStdString();
    return 0;
}

// The first rows as they are shown: "1|12|X|".
QStringList ShownRows(const TTableManager& Table, int Count)
{
    // The first line holds the headers and is cut off. RowEnd is the last row itself, hence Count
    // - 1. A Count beyond the table gives just the rows there are: the fixities test asks for 9
    // and gets 2.
    QStringList Rows = GetContentAsFormattedText(Table, {.RowEnd = Count - 1}).mid(1);
    for (QString& Row : Rows)
        Row.remove(' ').replace('\t', '|');
    return Rows;
}

} // namespace

TEST(ModelTables, InputNodesKeepTheirPositionsAndFollowTheDisplayUnits)
{
    TTabulatedSample Sample(skFooting);
    // Only 7 and 2 are nodes of the mesh; the other three entries get no row. The rest keep their
    // position in this list, counted from 0, so node 2 is in the second row and still has index 4.
    Sample.Model().InputNodes = {0, 7, -3, 1'000'000'000, 2};
    Sample.Model().GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
    const auto Nodes = Tabulate<TTableDataInputNodes>(Sample);
    const TTableManager& Table = Nodes->TableManager(0);
    EXPECT_EQ(HeadersOf(Table), "Index|Node|X|Y");
    ASSERT_EQ(Nodes->GetRowHint(0), 2);
    EXPECT_EQ(Cell(Table, "Index", 1), 4);
    EXPECT_EQ(Cell(Table, "Node", 0), 7);
    EXPECT_EQ(Table.ColumnList()[3]->DataUnit, "mm");
    // Node numbers count from 1 and the coordinates from 0, so node 7 is at [6]. The factor 1000
    // below converts metres to the millimetres set above.
    const TSvkPoint Place = Sample.Model().Mesh.Coords()[6];
    EXPECT_NEAR(Cell(Table, "X", 0) + Cell(Table, "Y", 0), 1000 * (Place.X + Place.Y), 1e-6);
}

TEST(ModelTables, ForcesStayAboveTheirSumHoweverTheyAreSorted)
{
    TTabulatedSample Sample(skFooting);
    TBodyForces Forces;
    // Sorted like an ordinary row, the sum -2 + 3 = 1 would land between these two forces. It has
    // to stay last, while the rows above it are ordered and the weight with -2 comes first.
    Forces[TForceKind::Weight].Force.X = -2;
    Forces[TForceKind::Load].Force.X = 3;
    Forces.Centroid = {21.2, -11.25, 0};
    TTableDataForces Document(Sample.Project, Forces);
    Document.Initialize();
    TTableManager& Table = Document.TableManager(0);
    EXPECT_EQ(HeadersOf(Table), "Force|F_x|F_y|M about (21.200 / -11.250) m");
    Table.SortBy({{Table.ColumnList()[1].get()}});
    EXPECT_EQ(ShownRows(Table, 9).last().section('|', 0, 0), "Outofbalance");
    EXPECT_EQ(ShownRows(Table, 9).first().section('|', 0, 0), "Gravityforce");
}

TEST(ModelTables, FixitiesHaveARotationColumnOnlyWhenANodeNeedsIt)
{
    TTabulatedSample Sample(skFooting);
    // The rows are the union of the lists in order of node number. Node 9 is in two lists and gets
    // one row, node 3 is fixed in Y only, and 0 and 1000000000 are dropped because they are no
    // nodes.
    Sample.Model().Fixities = {.X = {9, 0, 1'000'000'000}, .Y = {9, 3}, .Z = {}, .Rotation = {}};
    auto Fixities = Tabulate<TTableDataNodeFixities>(Sample);
    EXPECT_EQ(ShownRows(Fixities->TableManager(0), 9), QStringList({"3||X", "9|X|X"}));

    Sample.Model().Fixities.Rotation = {5};
    Fixities = Tabulate<TTableDataNodeFixities>(Sample);
    EXPECT_EQ(ShownRows(Fixities->TableManager(0), 9), QStringList({"3||X|", "5|||X", "9|X|X|"}));
}

TEST(ModelTables, ClusterChangesAreGivenInPercentAndAsAreas)
{
    TTabulatedSample Sample(skFooting);
    TCluster& Cluster = Sample.Model().Clusters.front();
    // The strains are fractions: -0.02 is listed as -2 percent and, times the volume of 10, as a
    // change of -0.2. Likewise 0.05 gives 5 and 0.5. The leading 1 in the expected row is the
    // cluster number.
    Cluster.Volume = 10, Cluster.dVolume = -0.02, Cluster.ddVolume = 0.05;
    const auto Volumes = Tabulate<TTableDataClusterVolumes>(Sample);
    std::vector<double> Row;
    for (const auto& Column : Volumes->TableManager(0).ColumnList())
        Row.push_back(Column->GetAsDouble(0));
    EXPECT_THAT(Row, testing::Pointwise(testing::DoubleEq(), std::vector<double>{1, 10, -2, -0.2, 5, 0.5}));
}

TEST(ModelTables, LoadsAreThoseThatWereDrawn)
{
    for (const TSampleKindInfo& Kind : SampleKinds) {
        SCOPED_TRACE(Kind.Name);
        TTabulatedSample Sample(Kind.Kind);
        const auto Loads = Tabulate<TTableDataLoads>(Sample);
        int Index = 0;
        for (const TStructureType Type : {fsPointLoad, fsLineLoad, fsDistLoad}) {
            const TTableManager& Table = Loads->TableManager(Index++);
            // The drawn sample keeps the vertical component in Vector.Y whichever axis points up,
            // so only the header depends on the axis.
            const QString Vertical =
                QString(Type == fsPointLoad ? "F_" : "q_") + (Sample.Drawn.IsZUp() ? "z#" : "y#");
            // Sets, because a load has a row for each of its nodes and repeats its value there.
            // Drawn takes only loads whose part exists in the last phase, which is the one the
            // sample opens in.
            std::set<double> Drawn, Shown;
            for (const TDrawnStructure& Load : Sample.Drawn.Structures)
                if (Load.Type == Type && Sample.Drawn.LastPhase().Parts.Has(Load.Part))
                    Drawn.insert(Load.Vector.Y);
            for (int Row = 0; Row < Table.AllRowCount(); ++Row)
                Shown.insert(Cell(Table, Vertical, Row));
            EXPECT_EQ(Shown, Drawn) << Table.Caption.toStdString();
        }
    }
}

// The windows stay open, and their rows as they are, when the phase changes.
TEST(ModelTables, TitlesNameTheStepThatTheRowsAreFrom)
{
    TTabulatedSample Sample(skFooting);
    // Taken before the phase changes, since the documents must go on naming the step they were
    // filled from.
    const QString Step = Sample.Project.GetPhaseStepDescription();
    const auto Loads = Tabulate<TTableDataLoads>(Sample);
    const auto Volumes = Tabulate<TTableDataClusterVolumes>(Sample);
    const auto Nodes = Tabulate<TTableDataInputNodes>(Sample);
    ASSERT_EQ(Sample.Project.SetPhase(1), ceNone);
    EXPECT_EQ(Loads->GetDescription(), "Load information, " + Step);
    EXPECT_EQ(Loads->TitleOf(Loads->TableManager(1)), "Line load, " + Step);
    EXPECT_EQ(Volumes->GetDescription(), "Applied volume strain, " + Step);
    EXPECT_EQ(Nodes->GetDescription(), "Input nodes");
}

TEST(ModelTables, LoadColumnsDependOnTheModelAndALoadIsNumberedOnce)
{
    TTabulatedSample Sample(skTank);
    // With the flag off there is one set of force columns. The layered model further on keeps the
    // flag as the sample has it and gets the F_a and F_d columns too.
    Sample.Model().GenInfo.HasAppliedLoads = false;
    auto Loads = Tabulate<TTableDataLoads>(Sample);
    EXPECT_EQ(HeadersOf(Loads->TableManager(0)), "ID|Node|X|Y|F_x|F_y|M");
    EXPECT_EQ(HeadersOf(Loads->TableManager(1)), "ID|Node|Local node|X|Y|q_x|q_y");
    QStringList Numbers;
    // Pairs the ID with the local node. The ID stands only in the first row of a load, so the five
    // nodes of load 1 give "1/1" and "/2" to "/5", and the sixth row starts load 2.
    for (const QString& Row : ShownRows(Loads->TableManager(1), 6))
        Numbers += Row.section('|', 0, 0) + '/' + Row.section('|', 2, 2);
    EXPECT_EQ(Numbers, QStringList({"1/1", "/2", "/3", "/4", "/5", "2/1"}));

    TTabulatedSample Layered(skPiles);
    Layered.Model().GenInfo.ProjectType = ptSorvik3DKanvo;
    Loads = Tabulate<TTableDataLoads>(Layered);
    EXPECT_EQ(HeadersOf(Loads->TableManager(0)),
              "ID|Node|Work plane|X|Y|Z|F_x|F_y|F_z|F_a,x|F_a,y|F_a,z|F_d,x|F_d,y|F_d,z");
    EXPECT_EQ(ShownRows(Loads->TableManager(0), 1).value(0).section('|', 2, 2), "N/A");
}

TEST(ModelTables, FreeDirectionsAndVanishingWaterLoads)
{
    TTabulatedSample Sample(skPiles);
    // Goes back phase by phase to one that has prescribed displacements. The assertion ends the
    // search if a phase cannot be loaded.
    while (!Sample.Model().Structures.Exists(fsPrediscDispl))
        ASSERT_EQ(Sample.Project.SetPhase(Sample.Project.Phase() - 1), ceNone);
    const auto Displacements = Tabulate<TTableDataDisplacements>(Sample);
    const TTableManager& Table = Displacements->TableManager(0);
    // A direction that is not prescribed reads Free, because a 0 would mean that it is held in
    // place.
    EXPECT_THAT(ShownRows(Table, 1).value(0).toStdString(), testing::HasSubstr("|Free|Free|-"));
    EXPECT_DOUBLE_EQ(Cell(Table, "U_z#", 0), Sample.Drawn.FindStructure(fsPrediscDispl, 1)->Vector.Y);

    EXPECT_TRUE(Tabulate<TTableDataWaterLoads>(Sample)->HasData());
    for (const TForceField Field : {ffExternalForce, ffExternalForceY, ffExternalForceZ})
        std::ranges::fill(Sample.Model().Structures.Kind(fsWDistLoad).Forces.Edit(Field), 0);
    EXPECT_FALSE(Tabulate<TTableDataWaterLoads>(Sample)->HasData());
}

TEST(ModelTables, EachMultiplierColumnShowsItsOwnValue)
{
    TTabulatedSample Sample(skBlock);
    TCalcInfo& Info = const_cast<TCalcInfo&>(Sample.Project.PhaseResults().Steps.front().CalcInfo);
    // The values differ from one another, so that a column bound to the wrong field is noticed.
    // FacPre halves M_Stage from 6 to 3 but leaves M_Area and the sums as they are.
    Info.SMDisplX = 12, Info.MArea = 25, Info.SMArea = 18, Info.MStage = 6, Info.SMStage = 24,
    Info.FacPre = 0.5;
    const auto Steps = Tabulate<TTableDataStepResultsAll>(Sample);
    ASSERT_EQ(Steps->GetRowHint(1), std::ssize(Sample.Project.ExistingSteps()));
    EXPECT_EQ(Cell(Steps->TableManager(1), "@S#M_Disp#", 0), 12);
    for (const auto& [Header, Value] :
         {std::pair{"M_Area#", 25}, {"@S#M_Area#", 18}, {"M_Stage#", 3}, {"@S#M_Stage#", 24}})
        EXPECT_EQ(Cell(Steps->TableManager(3), Header, 0), Value) << Header;

    EXPECT_EQ(HeadersOf(Steps->TableManager(4)), "Step|Phase|F_X|F_Y|F_Z");
    TTabulatedSample Plain(skFooting);
    EXPECT_EQ(Tabulate<TTableDataStepResultsAll>(Plain)->TableManager(1).ColumnCount(), 14);
    Plain.Model().GenInfo.ProjectType = ptSorvik2DVibra;
    EXPECT_EQ(Tabulate<TTableDataStepResultsAll>(Plain)->TableManager(1).ColumnCount(), 16);
}

TEST(ModelTables, APhaseWithoutSavedStepsKeepsItsRow)
{
    const QTemporaryDir Folder;
    const TSampleModel Drawn(skFooting);
    // Not every phase has a saved step this way, yet the table must have a row for each drawn
    // phase, with N/A for what is not known of the first one.
    TOutputProjectManager Project(WriteSampleProject(Folder.path(), {.StepCount = 1}), catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(Drawn.LastStep()));
    TTableDataPhaseResultsAll Phases(Project);
    Phases.Initialize();
    ASSERT_EQ(Phases.GetRowHint(0), std::ssize(Drawn.Phases));
    const QStringList Initial = ShownRows(Phases.TableManager(0), 1).value(0).split('|');
    EXPECT_EQ(Initial.value(2) + Initial.value(4) + Initial.value(6), "N/AN/AN/A"); // start, input, time step
    EXPECT_EQ(Cell(Phases.TableManager(0), "Last step", Phases.GetRowHint(0) - 1), Drawn.LastStep());
}

TEST(ModelTables, IterationsAddTheirCountsAndOutliveTheStep)
{
    TTabulatedSample Sample(skFooting);
    // A single iteration. Some counts are added in pairs: 10 + 200 = 210, 4 + 80 = 84 and 5 + 90 =
    // 95. The 77 is not listed, and 2.5 appears without decimals as 2.
    Sample.Model().CalcInfo.IterInfo = {{{1.5, 77, 2.5, 3, 4, 5, 6, 7, 80, 90, 10, 200}}};
    const auto Info = Tabulate<TTableDataStepInfo>(Sample);
    ASSERT_EQ(Sample.Project.SetPhase(1), ceNone);
    EXPECT_EQ(ShownRows(Info->TableManager(0), 9), QStringList{"1|1.500|2|210|3|6|7|84|95"});
}

TEST(ModelTables, ActiveStructuresAreThoseOfEachLoadedPhase)
{
    for (const TSampleKindInfo& Kind : SampleKinds) {
        TTabulatedSample Sample(Kind.Kind);
        // Built once, since its columns already cover the phases. The loop then loads one phase
        // after the other and compares its column with the structures in the model.
        const auto Active = Tabulate<TTableDataActiveStructures>(Sample);
        for (int Phase = 0; Phase < std::ssize(Sample.Drawn.Phases); ++Phase) {
            ASSERT_EQ(Sample.Project.SetPhase(Phase), ceNone);
            // Column 0 is taken by the structure itself. The phases follow in the order of the
            // list, so the place in the list is looked up instead of using the number.
            const int Column = 1 + Sample.Project.PhaseList().GetIndexOfPhase(Phase);
            for (int Index = 0; Index < Active->NrTabels(); ++Index) {
                const TStructureType Type = Active->TableType(Index);
                QStringList Shown, Loaded;
                for (int Row = 0; Row < Active->GetRowHint(Index); ++Row)
                    Shown += Active->TableManager(Index).ColumnList()[Column]->GetAsString(Row);
                for (const TStructure& Structure : Sample.Model().Structures.Items(Type))
                    Loaded += Structure.Enabled ? "X" : "";
                if (Type == fsHeatpipe || Type == fsVolumePile) // not recorded per phase
                    Loaded = QStringList(Shown.size(), "N/A");
                EXPECT_EQ(Shown, Loaded) << Kind.Name << ", phase " << Phase << ", "
                                         << Active->TableManager(Index).Caption.toStdString();
            }
        }
    }
}

TEST(ModelTables, NothingIsSaidOfStructuresThatAPhaseDoesNotName)
{
    const QTemporaryDir Folder;
    const QString File = WriteSampleProject(Folder.path(), {.Kind = skFooting});
    const TSampleModel Drawn(skFooting);
    const auto StepFile = [&](const TSamplePhase& Phase) {
        return TProjectDir(File).StepFile(Phase.LastStep);
    };
    // The first phase has no results, and in the last one the anchors have no switches.
    for (int Step = Drawn.Phases[0].FirstStep; Step <= Drawn.Phases[0].LastStep; ++Step)
        QFile::remove(TProjectDir(File).StepFile(Step));
    {
        // The record has to be gone from the file before the project below opens it, so this block
        // saves the file and ends its use first.
        TBinaryFile Data(StepFile(Drawn.Phases.back()));
        Data.Delete("NNANSET", btInteger);
        Data.Save();
    }
    TOutputProjectManager Project(File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(Drawn.Phases.back().LastStep));
    TTableDataActiveStructures Active(Project);
    Active.Initialize();
    for (int Index = 0; Index < Active.NrTabels(); ++Index) {
        const TTableManager& Table = Active.TableManager(Index);
        if (Active.GetRowHint(Index) == 0)
            continue;
        const QString Caption = Table.Caption;
        EXPECT_EQ(Table.ColumnList()[1]->GetAsString(0), "N/A") << Caption.toStdString();
        // Both sides must be true or false together: the last phase is unknown for the anchors and
        // known for the other kinds.
        EXPECT_EQ(Table.ColumnList().back()->GetAsString(0) == "N/A",
                  Active.TableType(Index) == fsNodeToNodeAnchor)
            << Caption.toStdString();
    }
}

TEST(ModelTables, AReportChapterIsNamedAfterItsTable)
{
    TTabulatedSample Sample(skFooting);
    const QTemporaryDir Folder;
    TReportResultData Report;
    Report.SetWorkingDirectory(Folder.path());
    // The document is a temporary that is not initialized here, so AddTableToReport has to see to
    // the rows itself, and the report must not need the document afterwards.
    TTableDataInputNodes(Sample.Project).AddTableToReport(Report, 0, true, "2.1");
    EXPECT_EQ(Report.Chapters().at(0).Description, "2.1 Input nodes");
    QFile File(Folder.filePath("2.1 Input nodes.TXT"));
    ASSERT_TRUE(File.open(QIODevice::ReadOnly));
    const QByteArray Text = File.readAll();
    EXPECT_TRUE(Text.startsWith("\xEF\xBB\xBF"
                                "Index\t"));
    EXPECT_EQ(Text.count("\r\n"), 1 + std::ssize(Sample.Model().InputNodes));
}
