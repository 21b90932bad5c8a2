#include "samples/OlderProjects.h"
#include "core/program/Toggles.h"
#include "loading/projects/ProjectLoader.h"
#include "loading/projects/ProjectNames.h"
#include "loading/projects/older/ProjectRecords.h"
#include "model/phases/PhaseData3DVarmon.h"
#include "model/structures/WorkplaneStructures.h"
#include "platform/CompoundFileWriter.h"
#include "results/ResultQuery.h"
#include "samples/ClosedForm.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>

#include <QDir>
#include <QFile>
#include <QtEndian>

#include <climits>

using testing::HasSubstr;

namespace {

// Bytes at given offsets, independent of the readers' order of fields.
struct TBytes : QByteArray
{
    explicit TBytes(int Size = 0) : QByteArray(Size, '\0') {}
    template <typename T> TBytes& At(int Offset, T Value)
    {
        qToLittleEndian(Value, data() + Offset);
        return *this;
    }
    TBytes& Text(int Offset, const QByteArray& Text)
    {
        replace(Offset + 1, Text.size(), Text);
        return At(Offset, quint8(Text.size()));
    }
    TBytes& Wide(const QStringList& Texts)
    {
        for (const QString& Text : Texts)
            append(TBytes(4).At(0, int(Text.size()))).append((const char*)Text.utf16(), 2 * Text.size());
        return *this;
    }
};

using TStreams = std::vector<std::pair<QString, QByteArray>>;

// A project that consists of its project file.
struct TProjectFile
{
    TProjectFile(const char* Name, const TStreams& Streams) : Dir(Folder(Name))
    {
        for (const auto& [Path, Bytes] : Streams)
            WriteCompoundStream(Folder(Name), Path, Bytes);
        RecognizeFlowProject(Dir);
        const TProjectLoader& Loader = *TProjectLoader::Find(Dir.ProjectType());
        IsLoaded = Loader.Load(Dir, Data, Message);
        HasPhases = Loader.LoadPhases(Dir, Phases, true);
    }
    std::string Units() const
    {
        return QStringList{Data.UnitL, Data.UnitF, Data.UnitT, Data.UnitTemp, Data.UnitMass}
            .join(' ')
            .toStdString();
    }

    TProjectFolder Folder;
    TProjectDir Dir;
    TProjectData Data;
    QString Message;
    TPhaseDataList Phases;
    bool IsLoaded, HasPhases;
};

// Of the flow at a stress point of each active element, or else of the settlement at a corner.
double LargestError(TProjectManager& Project, const TClosedForm& Exact)
{
    const bool IsFlow = Project.ProjectType() == ptSorvik2DFlow;
    const TContourType Quantity = IsFlow ? ctQx : ctUy;
    EXPECT_TRUE(Project.PrepareResultData({Quantity})) << Project.Problems().toStdString();
    const TResultQuery Query(Project.ResultData(), Quantity, {.IsSmoothed = true});
    const TMesh& Mesh = Project.DataModel().Mesh;
    std::vector<double> Values(IsFlow ? Mesh.ElementType().NrStressPoints : Mesh.ElementType().NrNodes);
    double Largest = NAN;
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element) {
        if (!Mesh.IsActive(Element))
            continue;
        Query.ElementValues(IsFlow ? nspStressPoint : nspNode, Element, Values);
        const double Expected = IsFlow
                                    ? Exact.GroundwaterFlow(Mesh.Element(Element).StressPoint(1).Coord()).X
                                    : Exact.TotalDisplacement(Mesh.Coords()[Mesh.ElementNodes(Element)[1]]).Y;
        if (std::isnan(Values[1]))
            return NAN;
        Largest = std::fmax(Largest, std::abs(Values[1] - Expected));
    }
    return Largest;
}

class OlderKinds : public testing::Test
{
protected:
    static void PassCompatibilityCheck(std::optional<bool> On)
    {
        OverrideToggle("OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS", On);
    }
    void TearDown() override { PassCompatibilityCheck({}); }
    const TProjectFolder Folder;
};

} // namespace

// --- Records

TEST(OlderRecords, GiveTitleCommentAndUnits)
{
    TBytes Classic(960);
    Classic.Text(102, "Caf\xE9")
        .Text(153, "a  ")
        .Text(254, "b")
        .Text(862, "ft")
        .Text(878, "lb")
        .Text(894, "s");
    Classic.Text(928, "K").Text(944, "123456789012345").At(944, quint8(200));
    const auto Wide2D = [](int Length, int Force, int Time) {
        return TBytes(31).At(19, Length).At(23, Force).At(27, Time).Wide({"user", "firm", "Café", "a b"});
    };
    const QByteArray Wide3D = TBytes(32).Wide({"user", "firm", "Café", "a b", "mm", "N", "h", "F", "t"});
    const struct
    {
        const char* Name;
        TStreams Streams;
        const char* Units;
    } Cases[] = {
        {"a.SVK", {{"GEO/GENERAL", Classic}}, "ft lb s °C Kg"},
        {"a.SVK", {{"GEO21/W_GENERAL", Wide2D(2, 3, 1)}, {"GEO21/SVKLEVEL", ""}}, "in lb min °C Kg"},
        {"a.Q2D", {{"GEO9/W_GENERAL", Wide2D(7, 9, -1)}, {"GEO9/SVKLEVEL", ""}}, "m kN day °C Kg"},
        {"a.QK3", {{"GEO/GENERAL", Classic}}, "ft lb s K 123456789012345"},
        {"a.QHF", {{"GEO/W_GENERAL", Wide3D}, {"GEO/GENERAL", Classic}}, "mm N h F t"},
    };
    for (auto [Name, Streams, Units] : Cases) {
        if (Streams[0].first.startsWith("GEO/"))
            for (const char* Path : {"GEO/SVKLEVEL", "GEO/CONTENT", "GEO/NUMSUBSEG"})
                Streams.push_back({Path, TBytes(4).At(0, INT_MAX)});
        const TProjectFile File(Name, Streams);
        EXPECT_TRUE(File.IsLoaded) << Units;
        EXPECT_EQ(File.Units(), Units);
        EXPECT_EQ(File.Data.Title + '|' + File.Data.Comment, "Café|a b") << Units;
    }
}

TEST(OlderRecords, NameWhatIsMissing)
{
    const struct
    {
        const char* Name;
        TStreams Streams;
        const char* Message;
    } Cases[] = {
        {"a.SVK", {}, "a.SVK: Unable to open the projectfile."},
        {"a.QK3", {{"GEO9/GENERAL", ""}}, "a.QK3: This project has been created with an unsupported version"},
        {"a.Q2D",
         {{"GEO/SVKLEVEL", ""}},
         "a.Q2D: Could not read units of force, distance and time.\r\nUnits"},
        {"a.SVK", {{"GEO/SVKLEVEL", ""}, {"GEO/W_GENERAL", TBytes(30)}}, "a.SVK: Could not read units"},
        {"a.SVK", {{"GEO/SVKLEVEL", ""}, {"GEO/GENERAL", TBytes(909)}}, "a.SVK: Could not read units"},
        {"a.QK3",
         {{"GEO/W_GENERAL", TBytes(32).Wide({"", "", "", "", "ft", "lb", "s"}).chopped(1)}},
         "a.QK3: Could not read units"},
        {"a.SVK", {{"GEO/GENERAL", TBytes(910)}}, "a.SVK: Unable to load this project"},
        {"a.QHF",
         {{"GEO/GENERAL", TBytes(960)}, {"GEO/SVKLEVEL", ""}, {"GEO/CONTENT", ""}},
         "a.QHF: Unable to load"},
    };
    for (const auto& [Name, Streams, Message] : Cases) {
        const TProjectFile File(Name, Streams);
        EXPECT_FALSE(File.IsLoaded) << Message;
        EXPECT_THAT(File.Message.toStdString(), testing::StartsWith(Message));
        EXPECT_EQ(File.HasPhases, !Streams.empty()) << Message;
    }
}

TEST(OlderRecords, OfPhasesHaveEachFieldInItsPlace)
{
    TBytes Classic(1712), Wide2D(942), Wide3D(948);
    Classic.At(0, 3)
        .Text(4, "desc")
        .Text(260, "note")
        .Text(516, "log")
        .At(772, quint16(5))
        .At(778, quint16(9));
    Classic.At(788, 4).At(792, -2).At(796, 202).At(800, 1).At(809, quint8(1)).At(811, qint8(-1));
    Classic.At(1132, 1.5).At(1292 + 19 * 8, 2.5).At(1452 + 16, 7).At(1532, 3.5).At(1711, quint8(1));
    Wide2D.At(0, 3).At(4, quint16(5)).At(10, quint16(9)).At(18, 4).At(22, qint16(-2)).At(24, 202).At(28, 1);
    Wide2D.At(37, quint8(2))
        .At(39, qint8(-1))
        .At(362, 1.5)
        .At(522 + 19 * 8, 2.5)
        .Wide({"desc", "note", "log"});
    Wide3D.At(0, 3).At(4, quint16(5)).At(10, quint16(9)).At(20, 4).At(24, -2).At(28, 202).At(36, 1);
    Wide3D.At(45, quint8(1))
        .At(47, qint8(-1))
        .At(368, 1.5)
        .At(528 + 19 * 8, 2.5)
        .Wide({"desc", "note", "log"});

    const TPhaseRecord Records[] = {ReadClassicPhaseRecord(Classic), ReadWidePhaseRecord2D(Wide2D),
                                    ReadWidePhaseRecord3D(Wide3D)};
    for (const TPhaseRecord& Record : Records) {
        const TPhaseParameters& P = Record.Parameters;
        EXPECT_THAT((std::vector<int>{P.ID, P.FirstDStep, P.LastWStep, P.CalcType, P.CalcSubType, P.LoadInput,
                                      P.StartPhase, P.GWFDefined, P.GWFError}),
                    testing::ElementsAre(3, 5, 9, 4, -2, 202, 1, true, -1))
            << &Record - Records;
        EXPECT_EQ(std::pair(P.RDumArray[0], P.ExpTotalMult[19]), std::pair(1.5, 2.5)) << &Record - Records;
        EXPECT_EQ(Record.Strings, (TPhaseParameterStrings{"desc", "note", "log"})) << &Record - Records;
    }
    const TPhaseParameters& P = Records[0].Parameters;
    EXPECT_EQ(std::tuple(P.IControl[4], P.RControl[0], P.BControl[19]), std::tuple(7, 3.5, true));
    EXPECT_FALSE(ReadWidePhaseRecord2D(Wide2D.At(37, quint8(1))).Parameters.GWFDefined);
    EXPECT_EQ(ReadWidePhaseRecord2D(Wide2D.At(942, INT_MAX)).Strings, TPhaseParameterStrings());
    EXPECT_EQ(ReadClassicPhaseRecord(Classic.left(7)).Strings.Desc.left(2), "de");
}

TEST(OlderRecords, OfPhasesAreCompletedAndEndAtTheFirstGap)
{
    const auto Phase = [](int ID, int Start, int LoadInput, double Total) {
        return TBytes(1712).At(0, ID).At(796, LoadInput).At(800, Start).At(808, quint8(1)).At(1348, Total);
    };
    const TProjectFile File("a.SVK", {{"BATCH/FLAGS", TBytes(4).At(0, 1)},
                                      {"BATCH/Initial phase", Phase(0, -1, 201, 1)},
                                      {"BATCH/W_Phase 1", TBytes(942).At(0, 99)},
                                      {"BATCH/Phase 1", Phase(5, 0, 202, 1.25)},
                                      {"BATCH/Phase 2", Phase(6, -1, 201, 3)},
                                      {"BATCH/Phase 4", Phase(7, 0, 201, 0)},
                                      {"STAGES/INITIAL/METAFILE", "first"},
                                      {"STAGES/Stage 5/METAFILE", "not staged"},
                                      {"STAGES/Stage 6/METAFILE", "last"}});
    ASSERT_EQ(File.Phases.Count(), 3);
    const auto Facts = [&](int Index) {
        const TPhaseParameters& P = File.Phases[Index].Parameters;
        return std::tuple(P.ID, P.StageDefined, P.IncMultipliers[7],
                          File.Phases[Index].PreviewPicture.toStdString());
    };
    EXPECT_EQ(Facts(0), std::tuple(0, false, 0., "first"));
    EXPECT_EQ(Facts(1), std::tuple(5, true, 0.25, ""));
    EXPECT_EQ(Facts(2), std::tuple(6, false, 0., "last"));
}

TEST(OlderRecords, OfFlowMakeAFlowProject)
{
    const TProjectFile File("a.SVK",
                            {{"BATCH/Initial phase", TBytes(1712).At(774, quint16(2)).At(778, quint16(4))},
                             {"BATCH/Initial GWF", TBytes(75).At(33, 60).At(62, 0.1).At(71, 3)}});
    EXPECT_EQ(File.Dir.ProjectType(), ptSorvik2DFlow);
    const auto& Phase = dynamic_cast<const TPhaseDataSorvFlow&>(File.Phases[0]);
    EXPECT_EQ(std::tuple(Phase.FirstStep, Phase.LastStep, Phase.CalcStatus()), std::tuple(2, 4, 2));
    EXPECT_EQ(std::pair(Phase.GWFParameters.MaxIter, Phase.GWFParameters.MaxPressureHead),
              std::pair(60, 0.1));
}

TEST(OlderRecords, OfHeatFlowCarryConditionsOverToTheNextPhase)
{
    const TProjectFile File("a.QHF", {{"BATCH/Initial phase/Params", TBytes(1712).At(788, 1).At(796, 201)},
                                      {"BATCH/Initial phase/Duration", TBytes(8).At(0, 12.)},
                                      {"BATCH/Initial phase/DurationUnit", TBytes(4).At(0, INT_MAX) + "d"},
                                      {"BATCH/Phase 1/W_Params", TBytes(948).At(0, 1)},
                                      {"BATCH/Phase 2/Duration", ""},
                                      {"BATCH/SysPhaseBC/BCType", TBytes(4).At(0, 257)},
                                      {"BATCH/SysPhaseBC/Energy/Tmax", TBytes(8).At(0, 30.)},
                                      {"BATCH/SysPhaseBC/RefTin/TimeProfile", TBytes(20).At(0, -1)},
                                      {"BATCH/EnvPhaseBC/VerticalProfile/VerticalProfile",
                                       TBytes(20).At(0, INT_MAX).At(12, 9.)}});
    ASSERT_EQ(File.Phases.Count(), 2);
    EXPECT_EQ(File.Phases[0].Parameters.CalcType, 104);
    EXPECT_EQ(File.Phases[0].Parameters.LoadInput, 304);
    TPhaseBC Expected;
    Expected.Duration = 12;
    Expected.Sys.BCType = sbEnergy;
    Expected.Sys.Energy.TMax = 30;
    Expected.Env.VerticalProfile = {{0, 9}};
    EXPECT_TRUE(dynamic_cast<const TPhaseData3DVarmon&>(File.Phases[1]).TempBC == Expected);
    Expected.DurationUnit = "d";
    EXPECT_TRUE(dynamic_cast<const TPhaseData3DVarmon&>(File.Phases[0]).TempBC == Expected);
}

// --- Whole projects

TEST_F(OlderKinds, OpenAndShowTheResultsOfEveryPhase)
{
    for (const TOlderSampleInfo& Sample : OlderSamples) {
        SCOPED_TRACE(Sample.Keyword);
        const TSampleModel Drawn(Sample.Drawing);
        const QString File = WriteOlderSampleProject(Folder(""), Sample);
        PassCompatibilityCheck({});
        TProjectManager Checked(File, catCalculationResults);
        EXPECT_EQ(Checked.ReadProjectFile(), Drawn.Is3D());
        QFile::remove(Checked.ProjectDir().OPI()); // so that the project file is read

        PassCompatibilityCheck(true);
        TProjectManager Project(File, catCalculationResultsPhase);
        ASSERT_TRUE(Project.InitializeProject(-1)) << Project.Problems().toStdString();
        EXPECT_EQ(Project.ProjectType(),
                  Sample.ProjectType == ptSorvik2DClassic ? ptSorvik2DVanilla : Sample.ProjectType);
        EXPECT_THAT(Drawn.Title, HasSubstr(Project.ProjectData().Title.toStdString()));
        EXPECT_EQ(Project.Step(), Drawn.HighestStep());
        const bool IsFlow = Sample.ProjectType == ptSorvik2DFlow;
        for (const TContourType Quantity : {ctGWHead, ctRelPermability, ctUtot, ctSigmaEffective3}) {
            EXPECT_EQ(Project.ResultData().IsContourTypePresent(Quantity), !IsFlow);
            ASSERT_TRUE(Project.PrepareResultData({Quantity}));
            const TResultQuery Query(Project.ResultData(), Quantity, {.IsSmoothed = true});
            EXPECT_EQ(std::isnan(Query.Value(TResultEntity::SoilNode(0, 0))), IsFlow) << Quantity;
        }
        ASSERT_EQ(Project.PhaseList().Count(), std::ssize(Drawn.Phases));

        for (int Phase = 1; Phase < std::ssize(Drawn.Phases); ++Phase) {
            ASSERT_EQ(Project.SetPhase(Phase), ceNone) << Project.Problems().toStdString();
            EXPECT_EQ(Project.PhaseList().GetPhase(Phase)->Description(), Drawn.Phases[Phase].Name);
            const TClosedForm Exact(Drawn, Drawn.Phases[Phase].LastStep);
            EXPECT_LT(LargestError(Project, Exact), 1e-9) << Phase;
            if (Sample.ProjectType == ptSorvik2DFlow) {
                EXPECT_GE(Project.DataModel().PhreaticLine.size(), 2u) << Phase;
                for (const TSvkPoint& P : Project.DataModel().PhreaticLine)
                    EXPECT_NEAR(P.Y, Exact.WaterLevel(P.X), 1e-9) << Phase;
            }
        }
        EXPECT_TRUE(TProjectManager(File, catPreview).InitializeProject(1));
    }
}

TEST_F(OlderKinds, LayeredProjectsHaveTheirStructuresOnWorkplanes)
{
    TProjectManager Project(WriteOlderSampleProject(Folder(""), OlderSamples[1]), catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(TSampleModel(skWedges).LastStep()))
        << Project.Problems().toStdString();
    const TDataModel& Model = Project.DataModel();
    ASSERT_THAT(Model.Workplanes.Levels(), testing::ElementsAre(-20, -12, -8, -4, 0));
    for (const int Plane : {-1, 0, 1, 5})
        EXPECT_EQ(IsOnBottom(Model, Plane), Plane == 0) << Plane;

    // The wall reaches from 0 to -12.
    const TWorkplaneStructures OnPlanes(Model);
    using enum TWorkplaneFlag;
    EXPECT_TRUE(OnPlanes.Flags(0).IsEmpty());
    EXPECT_TRUE((TWorkplaneFlags{HasWalls, HasInterfacesS, HasInterfacesW}).IsSubsetOf(OnPlanes.Flags(2)));
    ASSERT_TRUE(Model.Structures.Exists(fsNodeToNodeAnchor) && Model.Structures.Exists(fsFloor));
    // This anchor runs from the wall at -4 down to -12.
    const TStructure& Anchor = Model.Structures.Items(fsNodeToNodeAnchor)[0];
    EXPECT_EQ(std::pair(OnPlanes.WorkplaneA(Anchor), OnPlanes.WorkplaneB(Anchor)), std::pair(1, 3));
    const TStructure& Floor = Model.Structures.Items(fsFloor)[0];
    EXPECT_EQ(std::pair(OnPlanes.WorkplaneA(Floor), OnPlanes.WorkplaneB(Floor)), std::pair(4, 4));

    Project.DataModel().Structures.Items(fsFloor)[0].Enabled = false;
    EXPECT_EQ(TWorkplaneStructures(Model).WorkplaneA(Floor), -1);
}

TEST(ProjectNames, LeadIntoTheDataFolder)
{
    const QString Root = QDir::rootPath();
    EXPECT_EQ(GetProjectFileNameInDirectory(Root + "p/a.b.q2d"), Root + "p/a.b.Q2DAT/a.b.Q2D");
    EXPECT_EQ(CheckProjectSpecifications(Root + "p.q/a.CALC.L01"), Root + "p.q/a");
    EXPECT_EQ(CheckProjectSpecifications(Root + "p/XXVNKXX.001"), Root + "p/XXVNKXX.DK3/XXVNKXX");
    EXPECT_EQ(CheckProjectSpecifications("p.q/a"), "p.q/a");
}
