/*
 * Checks the numbers and texts shown when a user points at a plot or measures in it. Charts,
 * distance tables and ruler scales are built straight from given values and compared with results
 * worked out by hand. The hit tests open a sample project, initialize a document and update its
 * scene, then turn a picked place into a hit and describe it as a page with an optional diagram.
 * Their expected values come from a separate result query or a closed-form solution. Several tests
 * also count what they compared, so that an empty loop cannot pass.
 */
#include "catalogue/ReportCatalogue.h"
#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "documents/VisualizationDataModel.h"
#include "documents/structures/VisualizationDataStructures.h"
#include "entities/selection/PickedItems.h"
#include "project/OutputProjectManager.h"
#include "support/HasMatch.h"
#include "support/OpenedSample.h"
#include "tools/hint/HintBox.h"
#include "tools/hint/HintTool.h"
#include "tools/hint/HitInformation.h"
#include "tools/hint/MohrDiagram.h"
#include "tools/measure/DistanceInfo.h"
#include "tools/measure/InteractiveRuler.h"

#include <gmock/gmock.h>

#include <QProgressDialog>

#include <numbers>

// The arithmetic of the hint, distance and ruler tools.

using testing::HasSubstr;
using testing::Not;

namespace {

// From a point of the stress axis to the nearest of the points.
double DistanceTo(const std::vector<QPointF>& Points, double Sigma)
{
    // Starts at infinity, so an empty list fails a nearness check instead of passing as 0.
    double Least = INFINITY;
    for (const QPointF& Point : Points)
        Least = std::min(Least, std::hypot(Point.x() - Sigma, Point.y()));
    return Least;
}

} // namespace

TEST(MohrDiagram, TheLargeCircleOfAFailingSoilTouchesTheLine)
{
    // Compression is negative. The large circle has its centre at -57.3205 and radius 37.3205; the
    // distance from that centre to the line is 10 * cos 30° + 57.3205 * sin 30° = 37.3205, so they
    // touch.
    const TChart Chart = MohrDiagram({-94.641, -50, -20, TShearStrength{10, std::numbers::pi / 6}}, "kPa");
    ASSERT_EQ(Chart.Series.size(), 2u);
    const QPointF Start = Chart.Series[1].Points.front(), End = Chart.Series[1].Points.back();
    // Valid because the line starts at x = 0. Sigma / End.x() may exceed 1, in which case lerp
    // extends the line.
    const auto Line = [&](double Sigma) { return std::lerp(Start.y(), End.y(), Sigma / End.x()); };
    EXPECT_EQ(Start, QPointF(0, 10));
    EXPECT_NEAR(Line(-100), 67.735, 1e-3);

    double Gap = INFINITY;
    std::vector<double> OnAxis;
    for (const QPointF& Point : Chart.Series[0].Points) {
        // The least height of the line above a circle point: 0 means touching, negative would mean
        // the circle crosses the line.
        Gap = std::min(Gap, Line(Point.x()) - Point.y());
        if (Point.y() <= 0)
            OnAxis.push_back(Point.x());
    }
    EXPECT_NEAR(Gap, 0, 1e-3);
    // The circles are one stroke of upper halves: over both small ones from -94.641 to -20, then
    // back over the large one. Other points on or below the axis would lengthen this list.
    EXPECT_THAT(OnAxis, testing::ElementsAre(-94.641, -50, -20, -94.641));
    // Three equal stresses give a circle without size, drawn as a single point.
    EXPECT_EQ(MohrDiagram({-5, -5, -5}, "").Series.at(0).Points.size(), 1u);
}

TEST(MohrDiagram, TheLineRunsOverTheCirclesAlsoWithTension)
{
    const struct
    {
        double Sigma1, Sigma3, From, To;
    } Cases[] = {{-30, 1e-14, -30, 0}, {-30, 2, -30, 34}, {1, 2, 0, 3}};
    // With tension the line runs past Sigma3 by the diameter of the circle: 2 + 32 = 34 and 2 + 1
    // = 3. The 1e-14 is rounding noise and must not count as tension, so that line stops at 0.
    for (const auto& [Sigma1, Sigma3, From, To] : Cases) {
        const TChart Chart = MohrDiagram({Sigma1, Sigma1, Sigma3, TShearStrength{10, 0.5}}, "");
        const auto [Least, Most] = std::ranges::minmax(Chart.Series.at(1).Points, {}, &QPointF::x);
        EXPECT_EQ(Least.x(), From) << Sigma3;
        EXPECT_EQ(Most.x(), To) << Sigma3;
    }
}

TEST(MohrDiagram, TheHoekBrownCurveEnvelopsTheFailureCirclesAndAlwaysEnds)
{
    // Intact rock fails at s1 = s3 - SigCi * sqrt(1 - Mi * s3 / SigCi); its tensile strength is 100.
    const THoekBrownEnvelope Rock{.SigCi = 1000, .Mi = 10, .GSI = 100};
    // With s3 = -300 the root is sqrt(1 + 3) = 2, so s1 = -300 - 2000 = -2300: this state just
    // fails. Its circle has centre -1300 and radius 1000, which the curve must touch.
    const auto Curve = MohrDiagram({-2300, -300, -300, Rock}, "").Series.at(1).Points;
    EXPECT_EQ(Curve.front(), QPointF(100, 0));
    EXPECT_NEAR(DistanceTo(Curve, -1300), 1000, 0.5);

    EXPECT_LE(MohrDiagram({100, 120, 150, Rock}, "").Series.at(1).Points.size(), 2000u); // a step of 0
    // An envelope without parameters gives an empty curve, though the series itself is still
    // there.
    EXPECT_TRUE(MohrDiagram({-9, -5, -1, THoekBrownEnvelope{}}, "").Series.at(1).Points.empty());
}

TEST(HitInformation, AMeshWithoutResultsShowsNoStresses)
{
    TOutputProjectManager Project(SampleFile(skFooting), catGeneratedMesh);
    ASSERT_TRUE(Project.InitializeProject(0)) << Project.Problems().toStdString();
    const auto Document = TVisualizationDataModel::CreateEmpty(Project);
    Document->Initialize();
    Document->UpdateScene();
    QWidget Owner;
    TManipulatorHint Tool(*Document, Owner);
    // Activating the tool must not record a problem merely because the project has a mesh and no
    // results.
    Tool.Activate();
    EXPECT_EQ(Project.Problems(), "");
    const THitInformation Hint = DescribeHit(
        *Document,
        TPickedPlace{.Material = TPickedPlotRec{T3DElemSide::StressPoint(1), {}, {}}}.Hit(*Document));
    EXPECT_THAT(Hint.Page->ToString().toStdString(),
                testing::AllOf(HasSubstr("Stress point number\t1"), Not(HasSubstr("Stress point values"))));
    EXPECT_FALSE(Hint.MohrDiagram);
}

TEST(HitInformation, SaysWhatPlotAndTableShow)
{
    TOutputProjectManager Project(SampleFile(skFooting), catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(TSampleModel(skFooting).LastStep()));
    const auto Document = TVisualizationDataModel::CreateEmpty(Project);
    // Returns the page text after the "Current value" heading, so a match further up the page does
    // not count. Without that heading the text is empty and the expectation fails. The display
    // type is set before the document is initialized and drawn for it.
    const auto CurrentAt = [&](TContourType Shown, int StressPoint) {
        Document->DisplayManager().SetDisplayType(
            *ReportCatalogue().FindInformationOfContourType(otImage, Shown));
        Document->Initialize();
        Document->UpdateScene();
        const TPickedPlace Place{.Material = TPickedPlotRec{T3DElemSide::StressPoint(StressPoint), {}, {}}};
        return DescribeHit(*Document, Place.Hit(*Document))
            .Page->ToString()
            .section(TranslateText("Current value"), 1)
            .toStdString();
    };
    // Showing the principal stresses together must list each of them, here with a minus sign as
    // all three are compressive.
    for (const TContourType Single : {ctSigmaEffective1, ctSigmaEffective2, ctSigmaEffective3})
        EXPECT_THAT(CurrentAt(ctPrincipalEffectiveStress, 1),
                    HasSubstr(CaptionOf(Single).toStdString() + "\t-"));

    const TMesh& Mesh = Project.DataModel().Mesh;
    int Failed = 0;
    // Finds the first stress point that has failed and lies in an active element. The assertion
    // checks the raised index before the loop condition uses it, so the search stops at the end of
    // the mesh. Indices count from 0 but point numbers from 1, hence Failed + 1 below.
    while (!(Mesh.PlasticHistory(Failed) & PlasticHistoryBit(TPlasticState::Failure)) ||
           !Mesh.IsActive(Mesh.StressPoint(Failed).ElementIndex()))
        ASSERT_LT(++Failed, Mesh.StressPointCount());
    EXPECT_THAT(CurrentAt(ctPlasticPointHistoryMohrCoulomb, Failed + 1),
                HasSubstr(CaptionOf(ctPlasticPointHistoryMohrCoulomb).toStdString() + "\tX"));
}

TEST(HitInformation, InASafetyAnalysisTheCircleUsesTheShownShareOfTheStrength)
{
    TOutputProjectManager Project(SampleFile(skFooting), catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(TSampleModel(skFooting).LastStep()));
    // With a factor near 1 the full and the reduced strength would almost coincide, and the
    // comparison could not tell which one the circle uses.
    ASSERT_GT(Project.DataModel().CalcInfo.SMSf, 1.2);
    const auto Document = TVisualizationDataModel::CreateEmpty(Project);
    Document->Initialize();
    // Loads results before the query below reads from the result data.
    ASSERT_TRUE(Project.PrepareResultData({ctSigxxE, ctC}));
    const TResultQuery Share(Project.ResultData(), ctRelativeShearStress, {.IsSmoothed = false});

    const TMesh& Mesh = Project.DataModel().Mesh;
    int Compared = 0;
    for (int Index = 0; Index < Mesh.StressPointCount(); Index += 50) {
        const TStressPoint Point = Mesh.StressPoint(Index);
        const double Expected =
            Share.Value(TResultEntity::SoilStressPoint(Point.ElementIndex(), Point.LocalIndex()));
        // Written as a negated range so that NaN, which fails both comparisons, is skipped too.
        // Very small shares and points practically at failure are left out.
        if (!Mesh.IsActive(Point.ElementIndex()) || !(Expected > 0.1 && Expected < 0.99))
            continue;
        const TPickedPlace Place{.Material =
                                     TPickedPlotRec{T3DElemSide::StressPoint(Point.Number()), {}, {}}};
        const auto Diagram = DescribeHit(*Document, Place.Hit(*Document)).MohrDiagram;
        ASSERT_TRUE(Diagram);
        // The outermost points on the axis belong to the large circle, so half their distance is
        // its radius.
        const auto [Left, Right] = std::ranges::minmax(Diagram->Series[0].Points, {}, &QPointF::x);
        const QPointF Start = Diagram->Series[1].Points.front(), End = Diagram->Series[1].Points.back();
        const double Slope = (End.y() - Start.y()) / (End.x() - Start.x());
        // Distance from the circle centre to the line: the height of the line there divided by
        // hypot(1, Slope). For a strength of 10 and 30° with centre -57.3205 this is 43.094 /
        // 1.1547 = 37.32. Radius over distance is the share of the strength in use.
        const double ToLine =
            (Start.y() + Slope * ((Left.x() + Right.x()) / 2 - Start.x())) / std::hypot(1, Slope);
        EXPECT_NEAR((Right.x() - Left.x()) / 2 / ToLine, Expected, 1e-3) << "stress point " << Point.Number();
        ++Compared;
    }
    // Guards against a pass in which nearly all points were skipped.
    EXPECT_GT(Compared, 10);
}

TEST(HitInformation, EveryPixelOfTheSoilHasAValueAlsoWhenTheElementsAreSmall)
{
    for (const TSampleKind Kind : {skFooting, skBlock, skWedges}) {
        TOutputProjectManager Project(SampleFile(Kind), catCalculationResults);
        ASSERT_TRUE(Project.InitializeProject(TSampleModel(Kind).LastStep()));
        const auto Document = TVisualizationDataModel::CreateEmpty(Project);
        Document->Initialize();
        // A coarse drawing makes elements small in pixels, so a pixel often lies close to an
        // element edge.
        Document->PlotWorld().SetDrawingSize(120, 90);
        Document->UpdateScene();
        int OnSoil = 0, WithValue = 0;
        for (int Pixel = 0; Pixel < 120 * 90; ++Pixel)
            if (const auto Place = TPickedPlace::At(*Document, {Pixel % 120, Pixel / 120});
                Place.Item && Place.Item->ElemSide.IsSoilSide()) {
                ++OnSoil;
                // Adds 1 for a finite value and 0 for NaN or infinity, so equal counts mean that
                // no soil pixel lacks a value.
                WithValue += std::isfinite(
                    Document->Visualization().GetHitDataContourTypeValues(ctUtot, Place.Hit(*Document)));
            }
        EXPECT_GT(OnSoil, 500);
        EXPECT_EQ(WithValue, OnSoil) << InfoOf(Kind).Name;
    }
}

// Their symbols cover much of a wall.
TEST(HitInformation, AStressPointOfAStructureHasAPageAPlaceAndADisplacement)
{
    const TSampleModel Drawn(skSoftGround3D);
    TOutputProjectManager Project(SampleFile(skSoftGround3D), catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(1)); // settles evenly with the height
    const TClosedForm Exact(Drawn, 1);
    const TDataModel& Model = Project.DataModel();
    // Each structure type is tried with a displacement and with a result of its own kind, as the
    // two get their expected values from different sources.
    for (const TStructureType Type : {fsPlate, fsInterface})
        for (const TContourType Shown :
             {ctUz, Type == fsPlate ? ctPlaneStructureM11 : ctInterfaceEffectiveNormalStress}) {
            const TStructure& Structure = Model.Structures.Items(Type)[3];
            // Local index 1 is the second point of the structure, so the page must say 2, while
            // picking uses the global number.
            const TStructureStressPoint Point(Model.Mesh, Model.Structures, Structure, 1);
            TVisualizationDataStructures Document(Project, nullptr, {Structure.ElementType()}, {});
            Document.Initialize();
            Document.DisplayManager().SetDisplayType(
                *ReportCatalogue().FindInformationOfContourType(otImage, Shown));
            // Initialized again because the display type has changed since the first call.
            Document.Initialize();
            Document.UpdateScene();
            const TPickedPlace Place{
                .Material = TPickedPlotRec{T3DElemSide::StressPoint(Point.GlobalID()), {}, Point.Coord()}};
            const THitData Hit = Place.Hit(Document);
            const double Value = Document.Visualization().GetHitDataContourTypeValues(Shown, Hit);
            const double Expected =
                Shown == ctUz ? Exact.TotalDisplacement(Point.Coord()).Z
                              : TResultQuery(Project.ResultData(), Shown, {.IsSmoothed = true})
                                    .Value(TResultEntity::StructureStressPoint(Structure.GlobalID, 1));
            // A result of 0 would also match a value that was never filled in.
            EXPECT_NE(Expected, 0);
            EXPECT_NEAR(Value, Expected, 1e-9);
            EXPECT_NEAR(Hit.Normal.GetLength(), 1, 1e-9); // for the ruler
            const std::string Page = DescribeHit(Document, Hit).Page->ToString().toStdString();
            EXPECT_THAT(Page, testing::AllOf(HasSubstr("Stress point number\t2"),
                                             HasSubstr("Structure number\t" + std::to_string(Structure.ID)),
                                             HasSubstr(TranslateText("Current value").toStdString())));

            // The measuring tools find the same point by its number; its deformed position must be
            // the original one plus the exact displacement.
            const TDistPoint Measured = FillDistPoint(Project.ResultData(), nspStressPoint, Point.GlobalID());
            EXPECT_LT(TSvkPoint::Distance(Measured.PosDeformed,
                                          Point.Coord() + Exact.TotalDisplacement(Point.Coord())),
                      1e-9);
        }
}

TEST(HitInformation, ANodeHasTheValueOfTheStructureUnderTheMouse)
{
    TOutputProjectManager Project(SampleFile(skTunnel), catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(TSampleModel(skTunnel).LastStep()));
    const TDataModel& Model = Project.DataModel();
    TVisualizationDataStructures Document(Project, nullptr, {esPlate}, {});
    Document.Initialize();
    Document.DisplayManager().SetDisplayType(*ReportCatalogue().FindInformationOfContourType(otImage, ct2DQ));
    Document.Initialize();
    Document.UpdateScene();
    // Values are rounded before they are collected, so tiny numerical differences at a shared node
    // do not count as different values.
    std::map<int, std::set<double>> ValuesAtNodes;
    for (const TStructure& Plate : Model.Structures.Items(fsPlate2D)) {
        const double Value = TResultQuery(Project.ResultData(), ct2DQ, {.IsSmoothed = true})
                                 .Value(TResultEntity::StructureNode(Plate.GlobalID, 0));
        const int Node = Plate.Nodes[0];
        ValuesAtNodes[Node].insert(std::round(Value));
        // The node alone does not tell which plate is meant, as several may meet there. The plate
        // listed in Nearby settles it, and the hit must return the value of that plate.
        const TPickedPlace Place{
            .Material = TPickedPlotRec{T3DElemSide::Node(Node + 1), {}, Model.Mesh.Coords()[Node]},
            .Nearby = {TPickedPlotRec{CreateDummyStructuralElementSide(Plate), {}, {}}}};
        const THitData Hit = Place.Hit(Document);
        EXPECT_EQ(Document.Visualization().GetHitDataContourTypeValues(ct2DQ, Hit), Value);
        EXPECT_THAT(DescribeHit(Document, Hit).Page->ToString().toStdString(),
                    HasSubstr("Structure number\t" + std::to_string(Plate.ID)));
    }
    // If all plates agreed at their shared nodes, taking the value from the wrong plate would go
    // unnoticed.
    EXPECT_TRUE(std::ranges::any_of(ValuesAtNodes, [](const auto& At) { return At.second.size() > 1; }))
        << "the plates must differ where they meet";
}

TEST(HintTool, EndsWhenTheUserCancelsLoading)
{
    TOutputProjectManager Project(SampleFile(skFooting), catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(TSampleModel(skFooting).LastStep()));
    const auto Document = TVisualizationDataModel::CreateEmpty(Project);
    Document->Initialize();
    // Removes the stresses so that activating the tool has to load them, which is what triggers
    // the handler below.
    Project.ResultData().UnloadResultGroups({rgStresses});
    QWidget Owner;
    TManipulatorHint Tool(*Document, Owner);
    bool Cancel = true, HasEnded = false;
    Tool.OnFinished = [&](const std::any&) { HasEnded = true; };
    // Runs while loading is being prepared, when the progress dialog must already exist as a child
    // of Owner; cancelling it there acts like the user.
    const TEventLink Loading = Project.OnPrepareLoading.AddHandler([&] {
        auto* Notice = Owner.findChild<QProgressDialog*>();
        ASSERT_TRUE(Notice);
        if (Cancel)
            Notice->cancel();
    });
    // Cancelling comes first: it leaves the stresses unloaded, so the second round still has
    // something to load. The other way round no loading would be left to cancel.
    for (const bool Value : {true, false}) {
        Cancel = Value;
        HasEnded = false;
        Tool.Activate();
        EXPECT_EQ(HasEnded, Cancel);
        EXPECT_EQ(Owner.findChild<TFormHintBox*>()->isVisible(), !Cancel);
        EXPECT_EQ(Project.ResultData().LoadedResultGroups().Has(rgStresses), !Cancel);
        Tool.DeActivate();
    }
}

TEST(DistanceInfo, ListsTheLineBeforeAndAfterDeformation)
{
    TOutputProjectManager Project(SampleFile(skFooting), catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(TSampleModel(skFooting).LastStep()));
    TGenInfo Info = Project.DataModel().GenInfo;
    // From (4, 3) to (4.4, 2.8): 0.2 longer along the line, and 0.4 to its right.
    const TDistPoint A{.PointType = nspNode, .PointNr = 7, .Position = {1, 1, 0}, .PosDeformed = {1, 0.5, 0}};
    const TDistPoint B{
        .PointType = nspStressPoint, .PointNr = 9, .Position = {5, 4, 0}, .PosDeformed = {5.4, 3.3, 0}};
    const auto Text = [&](const TDistPoint& Second,
                          const TDistanceMeasurementsInfoBuilder::TOptions& Options) {
        return TDistanceMeasurementsInfoBuilder::Build(Info, Project.PrintContext(), A, Second, Options)
            ->ToString(MarkupToPlainText)
            .toStdString();
    };
    // Tilt is the sideways movement over the original length, 0.4 / 5 = 8 % or 1 : 12.5. Rotation
    // is the difference of the orientations, 32.471 - 36.870 = -4.399. The movement (0.4, -0.2)
    // has length 0.447.
    for (const char* Row :
         {"Node 7", "Stress point 9", "Y\t4.000 m\t3.300 m", "Δx\t4.000 m\t4.400 m",
          "Distance\t5.000 m\t5.215 m", "Orientation\t36.870 °\t32.471 °", "Elongation\t0.200 m",
          "|Δu|\t0.447 m", "perpendicular\t-0.400 m", "Rotation\t-4.399 °", "Tilt\t8.000 % = 1 : 12.500"})
        EXPECT_THAT(Text(B, {}), HasSubstr(Row));
    // With an updated mesh the elongation is the plain difference in length, 5.215 - 5.000,
    // instead of the movement projected on the original line.
    EXPECT_THAT(Text(B, {.UpdatedMesh = true}), HasSubstr("Elongation\t0.215 m"));
    EXPECT_THAT(Text(B, {.ShowResults = false}), Not(HasMatch("Deformed|Elongation|5.215")));
    // Measuring from a point to itself gives length 0, so ratios to the length have no value and
    // must read N/A.
    EXPECT_THAT(Text(A, {}), testing::AllOf(HasSubstr("Tilt\tN/A"), Not(HasSubstr("NAN"))));
    EXPECT_THAT(Text(B, {.Step = "Safety (7/23)"}), HasSubstr("information, Safety (7/23)"));
    TDistPoint Unknown = B;
    Unknown.StructureType = fsPlate;
    Unknown.StructureNr = 12;
    // An unknown deformed position spoils just what depends on it: the distance before deformation
    // stays 5.000 m.
    Unknown.PosDeformed = {NAN, NAN, NAN};
    EXPECT_THAT(Text(Unknown, {}),
                testing::AllOf(HasSubstr("Stress point 9 [Plate 12]"), HasSubstr("Distance\t5.000 m\tN/A"),
                               HasSubstr("Elongation\tN/A"), HasSubstr("|Δu|\tN/A")));

    // Text holds Info by reference, so these changes reach the next call. In 3D the plane angles
    // are left out, and lengths follow the project unit: 0.2 m reads 200 mm.
    Info.Is3D = true;
    Info.PresentationUnits.SetProjectUnit(unLength, "mm");
    EXPECT_THAT(Text(B, {}), testing::AllOf(HasSubstr("Δz\t0.000 mm"), HasSubstr("Elongation\t200.000 mm"),
                                            Not(HasMatch("Orientation|Rotation|Tilt"))));
}

TEST(RulerScale, CoversTheValuesWithRoundPieces)
{
    // Read as pieces from First * Tick to (Last + 1) * Tick, the first three cases span 0 to 200,
    // -0.05 to 0 and -100 to 100, with five pieces on each side of zero in use. The others have no
    // extent, a minimum above the maximum or NaN; they give Last = -1 below First = 0, so a loop
    // over the pieces does nothing.
    const struct
    {
        double Min, Max, Tick;
        int First, Last;
    } Cases[] = {{0, 150, 40, 0, 4}, {-0.03, 0, 0.01, -5, -1},  {-45, 20, 20, -5, 4},
                 {0, 0, 0, 0, -1},   {1e100, -1e100, 0, 0, -1}, {NAN, NAN, 0, 0, -1}};
    for (const auto& Case : Cases) {
        const TRulerScale Scale = TRulerScale::Of(Case.Min, Case.Max);
        EXPECT_DOUBLE_EQ(Scale.Tick, Case.Tick) << Case.Min;
        EXPECT_EQ(std::pair(Scale.First, Scale.Last), std::pair(Case.First, Case.Last)) << Case.Min;
    }
}
