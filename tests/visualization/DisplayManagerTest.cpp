/*
 * Checks the managers that decide how a view is drawn: its report entry, plot type, legend, scale
 * factors and flags. A manager is made from an entry that is asked for, a source manager to take
 * settings from, and data on the project; either of the first two may be null. The tests then
 * change the entry, the range or the XML and look at what the manager settles on. Legend and
 * automatic scale follow from the range of values, so tests give that range first, often through
 * Redraw.
 */
#include "XmlRoundTrip.h"
#include "catalogue/ReportCatalogue.h"
#include "platform/SettingsStore.h"
#include "visualization/settings/DisplayManagerModel.h"
#include "visualization/settings/DisplayManagerStructures.h"

#include <gtest/gtest.h>

namespace {

// No project and no check for present quantities is set here. Tests that depend on them add them
// to the returned data.
TDisplayManProjectData Project(TProjectType Type = ptSorvik2DX, TCallType CallType = catCalculationResults)
{
    return {.ProjectType = Type, .CallType = CallType, .MeshDiagonal = 100};
}

// Several tests dereference the result at once, so the ID has to be in the catalogue.
const TReportInformation* Entry(int ID)
{
    return ReportCatalogue().FindID(ID);
}

const TReportInformation* ImageOf(TContourType Quantity)
{
    return ReportCatalogue().FindInformationOfContourType(otImage, Quantity);
}

// The typed limits -5 and 9 lie well outside the range of -1 to 1, so a test can tell whether a
// legend kept them or was derived from the values again.
void SetManualLegend(TDisplayManager& Manager)
{
    Manager.SetMinMaxValues({-1, 1});
    Manager.LegendData().SetManual(-5, 9, 7);
}

// What a builder does to the display manager.
void Redraw(TDisplayManager& Manager, double Min, double Max)
{
    Manager.LegendData().SetIsGradient(false);
    Manager.SetMinMaxValues({Min, Max});
    // Clears the mark, so that a later check sees just the changes made after this drawing.
    Manager.SetChangedDisplaySettings(false);
}

TEST(DisplayManager, ComesBackFromXmlEqualInEveryField)
{
    TDisplayManProjectData Data = Project();
    // Without this the state parameter is not offered and the view would open with the deformed
    // mesh instead.
    Data.UsesUserDefinedModel = true;
    TDisplayManagerModel Saved(Entry(riStateParameter), nullptr, Data), Loaded(nullptr, nullptr, Data);
    // A setting proves its round trip only if its value differs from the one a new manager starts
    // with. Keep to such values when adding settings here.
    SetManualLegend(Saved);
    Saved.Parameter = TResultParameter("[Clay] Void ratio");
    Saved.SetPlotType(ptContourLines);
    Saved.SetSoilTransparent(true);
    Saved.SetContourTransparent(true);
    Saved.SetColorScheme(4);
    Saved.SetCurrentWorkplane(2);
    Saved.SmoothMode = Saved.ScanlineLabel = false;
    Saved.StructureTypes = {esPlate, esEmbeddedPileRow};
    Saved.ResultGridOffSet = {-1, 2, 0.1};
    Saved.ResultGridStep = {4, 5, 6};
    Saved.ScanLineType = sltUser;
    Saved.UserScanline = {{-3, 0.25, 0}, {4, -5, 1}};
    Saved.ExplodeFactor = 1.25;
    Saved.SetScalingType(stLogManualScaling);
    // One third has no exact decimal form, and the comparison below is exact, so the factor must
    // be written with enough digits to come back as the same number.
    Saved.ScaleFactors().SetScaleFactorOfType(sgStateParameter, stLogManualScaling, 1 / 3.0);
    Saved.ScaleFactors().SetScalePower(sgStateParameter, 2);
    Saved.FlagManager().SwitchGeometryFlag(gfNodeNumbers);
    Saved.FlagManager().SwitchViewFlag(vfRulers);
    TLegendData& Legend = Saved.LegendData();
    Legend.SetIsGrayScale(true);
    Legend.SetColorMode(3);
    Legend.SetZebra(true);
    Legend.SetInverseLog(true);
    Legend.SetLogScale(4);
    Legend.SetIsoValue(0.7);
    Legend.IsoColor = 0x123456;

    Loaded.LoadFromXML(TXmlNode::Parse(SavedXml(Saved)));
    // Both managers get the same range, so whatever is derived from it is equal and a difference
    // must come from the loaded settings.
    Redraw(Loaded, -1, 1);
    Redraw(Saved, -1, 1);

    // A setting that is missing from this list can get lost without the test noticing. The legend
    // has its own comparison below.
    const auto Fields = [](const TDisplayManager& M) {
        return std::tuple(M.DisplayType().ID, M.Parameter, M.PlotType(), M.SoilTransparent(),
                          M.ContourTransparent(), M.ColorScheme(), M.CurrentWorkplane(), M.SmoothMode,
                          M.ScanlineLabel, M.StructureTypes, M.ResultGridOffSet, M.ResultGridStep,
                          M.ScanLineType, M.UserScanline, M.ExplodeFactor, M.ScaleValue(3),
                          M.FlagManager().GeometryFlags(), M.FlagManager().ViewFlags());
    };
    EXPECT_EQ(Fields(Loaded), Fields(Saved));
    EXPECT_TRUE(Loaded.LegendData() == Saved.LegendData());
    EXPECT_EQ(Loaded.LegendData().NumberIntervals(), 7);
    // The typed minimum holds, although Redraw gave a range that starts at -1.
    EXPECT_EQ(Loaded.LegendData().MinValue(), -5);
}

TEST(DisplayManager, ThePlotOfPlasticPointsHidesTheModelContourOnlyForItself)
{
    TDisplayManagerModel Manager(Entry(riDeformedMesh), nullptr, Project());
    const auto HasContour = [](const TDisplayManager& M) {
        return M.FlagManager().IsViewFlagSet(vfModelContour);
    };
    ASSERT_TRUE(HasContour(Manager));
    const TReportInformation& PlasticPoints = *std::ranges::find_if(
        ReportCatalogue().Entries(), [](const TReportInformation& Type) { return Type.HasPlasticPoints(); });
    Manager.SetDisplayType(PlasticPoints);
    EXPECT_FALSE(HasContour(Manager));
    // Written while the contour is hidden. A new manager must still show it, so hiding it for
    // plastic points may not reach the stored settings.
    Manager.WriteToRegistry();
    EXPECT_TRUE(HasContour(TDisplayManagerModel(Entry(riDeformedMesh), nullptr, Project())));
    // Removes what was just written, so that other tests do not start from it.
    TSettingsStore::User().DeleteGroup("Output");

    Manager.SetDisplayType(*Entry(riDeformedMesh));
    EXPECT_TRUE(HasContour(Manager));
    Manager.FlagManager().SwitchViewFlag(vfModelContour);
    // Going to the plastic points and back restores the flag as it was before, which is now off.
    // Simply switching it on again would undo the choice of the user.
    Manager.SetDisplayType(PlasticPoints);
    Manager.SetDisplayType(*Entry(riDeformedMesh));
    EXPECT_FALSE(HasContour(Manager)) << "the user switched it off";
}

TEST(DisplayManager, WhatTheUserTypedBelongsToHisQuantityAndProject)
{
    const TDataModel Other;
    TDisplayManProjectData OtherProject = Project();
    // The data differ from those of the source in nothing but the project they point to.
    OtherProject.Project = &Other;
    TDisplayManagerModel Source(Entry(riTotalDisplacements), nullptr, Project());
    SetManualLegend(Source);
    Source.SetScalingType(stManualScaling);
    Source.SetManualScaleFactor(7);
    // Made for the same project, so it takes over the typed limits and the typed factor.
    TDisplayManagerStructures Opened(&Source, Project(), {esPlate});
    for (TDisplayManager* Copy : std::initializer_list<TDisplayManager*>{&Source, &Opened})
        for (const double Max : {-1.0, 0.0, 2.0, 20.0}) { // another step, hidden soil, nothing at all
            // The maximum of -1 lies below the minimum of 0, which makes the range empty. Even
            // then the typed maximum 9 and the factor 7 must hold.
            Redraw(*Copy, 0, Max);
            EXPECT_EQ(Copy->LegendData().MaxValue(), 9);
            EXPECT_EQ(Copy->GetScaleFactor(), 7);
        }

    // With no entry asked for, the one of the source is taken over, but what was typed for the
    // first project is left behind.
    TDisplayManagerModel Elsewhere(nullptr, &Source, OtherProject);
    EXPECT_EQ(Elsewhere.DisplayType().ID, Source.DisplayType().ID);
    EXPECT_EQ(Elsewhere.GetScaleType(), stAutoScaling);
    Redraw(Elsewhere, 0, 0);
    EXPECT_TRUE(Elsewhere.LegendData().AutoScale() && Elsewhere.LegendData().HasSingleValue());

    // The model view cannot show bending moments, and their range must not stick to another quantity.
    Opened.SetDisplayType(*ImageOf(ct2DM));
    // These limits now belong to bending moments. The model view opens with the deformed mesh
    // instead, so it must start with an automatic legend.
    SetManualLegend(Opened);
    EXPECT_TRUE(TDisplayManagerModel(Entry(riDeformedMesh), &Opened, Project()).LegendData().AutoScale());
}

// Pressures and flow are in one group: a factor for one makes the arrows of the other invisible.
TEST(DisplayManager, ATypedScaleFactorIsThatOfItsEntry)
{
    // Looks for another image entry that shares the scale group of the first, because only there
    // could the typed factor of one reach the other.
    const TReportInformation &First = *Entry(riTotalDisplacements),
                             &Second =
                                 *std::ranges::find_if(ReportCatalogue().Entries(), [&](const auto&Each) {
                                     return Each.OutputType == otImage && Each.ID != First.ID &&
                                            Each.ScaleGroup == First.ScaleGroup;
                                 });
    TDisplayManagerModel Manager(&First, nullptr, Project());
    Manager.SetScalingType(stManualScaling);
    Manager.SetManualScaleFactor(7);
    Manager.SetDisplayType(Second);
    // The automatic factor depends on the range, so the second entry needs one before the factors
    // are compared.
    Redraw(Manager, 0, 1);
    const double Automatic = Manager.ScaleFactors().GetScaleFactorOfType(Second.ScaleGroup, stAutoScaling);
    EXPECT_EQ(Manager.GetScaleFactor(), Automatic);
    // A copy must not bring the typed factor back either.
    EXPECT_EQ(TDisplayManagerModel(nullptr, &Manager, Project()).GetScaleFactor(), Automatic);
    // The 7 was kept for the first entry and returns with it.
    Manager.SetDisplayType(First);
    EXPECT_EQ(Manager.GetScaleFactor(), 7);
}

TEST(DisplayManager, DamagedValuesDoNotStopTheRestFromLoading)
{
    TDisplayManagerModel Manager(Entry(riDeformedMesh), nullptr, Project());
    // The tags also differ in case from the usual spelling, and SMOOTHMODE sits one element
    // deeper. Both must still be found after the bad values before them.
    Manager.LoadFromXML(
        ViewXml("<a><displaymanager><CallType>77</CallType><DisplayType>99999</DisplayType>"
                "<ColorScheme>-1</ColorScheme><PlotType>22</PlotType><ScanLineType>4</ScanLineType>"
                "<ExplodeFactor>0</ExplodeFactor><b><SMOOTHMODE>False</SMOOTHMODE></b>"
                "<LegendData><Zebra>True</Zebra></LegendData></displaymanager></a>"));
    // Call type and entry stay as they were. The other bad values give defaults: colour scheme 2,
    // no plot type, scan line off and an explode factor of 1, as 0 is not accepted.
    EXPECT_EQ(std::tuple(Manager.CallType(), Manager.DisplayType().ID, Manager.ColorScheme(),
                         Manager.PlotType(), Manager.ScanLineType, Manager.ExplodeFactor),
              std::tuple(catCalculationResults, int(riDeformedMesh), 2, ptNone, sltOFF, 1.0));
    EXPECT_FALSE(Manager.SmoothMode);
    EXPECT_TRUE(Manager.LegendData().Zebra());
}

TEST(DisplayManager, TheOlderStructureTypesCountOnlyWithoutTheNewer)
{
    TDisplayManagerStructures Manager(nullptr, Project(), {esBeam});
    Manager.LoadFromXML(ViewXml("<DisplayManager><StructureTypes>5</StructureTypes></DisplayManager>"));
    // The older tag holds the set as bits: 5 is 4 + 1, so two members are set. They replace the
    // beam that the manager started with.
    EXPECT_EQ(Manager.StructureTypes, (TModelComponentSet{esNone, esModelSurface}));
    Manager.LoadFromXML(ViewXml("<DisplayManager><StructureTypes>5</StructureTypes><Structures><esPlate/></"
                                "Structures></DisplayManager>"));
    // With the newer tag present the 5 is ignored, and its two members do not join the plate.
    EXPECT_EQ(Manager.StructureTypes, TModelComponentSet{esPlate});
}

TEST(DisplayManager, TheRangeSetsLegendAndScaleUnlessItIsLocked)
{
    TDisplayManagerModel Manager(Entry(riTotalDisplacements), nullptr, Project());
    Redraw(Manager, 0.01, 0.05);
    EXPECT_EQ(Manager.LegendData().MinValue(), 0); // a magnitude
    // At this factor the largest value, 0.05, is drawn 2.5 long in a mesh with a diagonal of 100.
    EXPECT_EQ(Manager.GetScaleFactor(), 50);
    Manager.SetMinMaxValues({0.01, 0.05});
    Manager.SetDisplayType(*Entry(riTotalDisplacements));
    // Setting the same range and the same entry once more is no change, and must not be marked as
    // one.
    EXPECT_FALSE(Manager.ChangedDisplaySettings());

    const TLegendData Before = Manager.LegendData();
    Manager.LockMinMax();
    // The range is sixty times larger than before. Legend and scale stay as they are while locked,
    // but the manager still records the new range, as the element number 12 shows.
    Manager.SetMinMaxValues({.MinValue = 0, .MaxValue = 3, .MaxElement = 12});
    EXPECT_TRUE(Manager.LegendData() == Before);
    EXPECT_EQ(Manager.GetScaleFactor(), 50);
    EXPECT_EQ(Manager.DisplayedRange().MaxElement, 12);

    Manager.SetDisplayType(*ImageOf(ctUy)); // the lock does not hold another quantity to this range
    Manager.LegendData().SetIsGradient(true);
    Redraw(Manager, -250, -17);
    // Redraw turns the gradient off before it passes the range, so the limits are those of a
    // legend with intervals. They are rounded outwards, here from -250 to -260.
    EXPECT_NEAR(Manager.LegendData().MinValue(), -260, 1e-9);
}

TEST(DisplayManager, ANewViewOfValuesThatAreAllZeroGetsALegend)
{
    TDisplayManagerModel Manager(ImageOf(ctUy), nullptr, Project());
    Redraw(Manager, 0, 0);
    // Minimum and maximum are both 0, so there is nothing to divide into intervals and the legend
    // has to report a single value.
    EXPECT_TRUE(Manager.LegendData().HasSingleValue());
}

TEST(DisplayManager, InterfacesLoseTheirOffsetWhilePlasticPointsAreShown)
{
    const auto Entries = ReportCatalogue().Entries();
    TDisplayManagerModel Manager(nullptr, nullptr, Project());
    Manager.SetDisplayType(*std::ranges::find_if(Entries, &TReportInformation::HasPlasticPoints));
    // The plot type follows a new entry only when the offered types are determined again.
    Manager.SetPlotTypes();
    EXPECT_EQ(Manager.PlotType(), ptPlasticPoints);
    EXPECT_EQ(Manager.ScaleInterfaceDist(1), 0);
    Manager.SetDisplayType(*Entry(riDeformedMesh));
    EXPECT_DOUBLE_EQ(Manager.ScaleInterfaceDist(1), 0.4);

    // In a model view, the plastic points of structures give way to the connectivity plot.
    for (const TReportInformation& Plastic : Entries) {
        if (!Plastic.HasPlasticPoints())
            continue;
        Manager.SetDisplayType(Plastic);
        // One manager is asked for the entry and the other copies it from a manager that already
        // shows it, as the two ways of opening a view can differ in what they accept.
        const TDisplayManagerModel Opened(&Plastic, nullptr, Project()), Copied(nullptr, &Manager, Project());
        // The constructor may have replaced the entry, so the expected distance depends on what
        // the new view really shows and not on what was asked for.
        for (const TDisplayManager* New : {&Opened, &Copied})
            EXPECT_DOUBLE_EQ(New->ScaleInterfaceDist(1), New->DisplayType().HasPlasticPoints() ? 0 : 0.4)
                << Plastic.ID;
    }
}

// The factor starts at 1, and each row ends there after its fourth step. That lets one manager
// serve all rows: imploding inwards goes 1, 0.25, 0.5, 0.75 and back to 1, after which the next
// row starts afresh.
TEST(DisplayManager, ExplodingStepsThroughThreeSizesAndBack)
{
    const struct
    {
        TExplodeType Type;
        TExplodeDir Direction;
        std::array<double, 4> Factors;
    } Cases[] = {{exImplode, exIn, {0.25, 0.5, 0.75, 1}},
                 {exImplode, exOut, {0.75, 0.5, 0.25, 1}},
                 {exExplode, exIn, {2, 1.5, 1.25, 1}},
                 {exExplode, exOut, {1.25, 1.5, 2, 1}}};
    TDisplayManagerModel Manager(nullptr, nullptr, Project());
    for (const auto& Case : Cases)
        for (const double Factor : Case.Factors) {
            Manager.Explode(Case.Type, Case.Direction);
            EXPECT_EQ(Manager.ExplodeFactor, Factor);
        }
}

TEST(DisplayManager, AModelViewOpensWithWhatItsProjectCanShow)
{
    // An entry that the project cannot show is replaced: a flow project gives groundwater flow, a
    // mesh without results the connectivity plot, and the 3D quality becomes the 2D one. The last
    // three rows fall back to the deformed mesh.
    const struct
    {
        const TReportInformation* Asked;
        TDisplayManProjectData Project;
        int Shown;
    } Cases[] = {{nullptr, Project(), riConnectivityPlot},
                 {Entry(riDeformedMesh), Project(), riDeformedMesh},
                 {Entry(riDeformedMesh), Project(ptSorvik2DFlow), riGroundwaterFlow},
                 {Entry(riDeformedMesh), Project(ptSorvik2DX, catGeneratedMesh), riConnectivityPlot},
                 {Entry(riQuality3D), Project(), riQuality2D},
                 {Entry(riStateParameter), Project(), riDeformedMesh},
                 {ImageOf(ctIsotropicOCR), Project(), riDeformedMesh},
                 {Entry(riForcesPlot), Project(), riDeformedMesh}};
    // The difference of the two pointers is the index of the row, which tells the failing case
    // apart.
    for (const auto& Case : Cases)
        EXPECT_EQ(TDisplayManagerModel(Case.Asked, nullptr, Case.Project).DisplayType().ID, Case.Shown)
            << "row " << &Case - Cases;
}

TEST(DisplayManager, OnlyAConnectivityPlotThatWasChosenIsShownOfTheNextProject)
{
    // A connectivity plot passes to the next view only in the first row. In the other two it does
    // not count as chosen, so the next view shows the deformed mesh that it is asked for.
    const struct
    {
        TDisplayManProjectData Before;
        int Shown;
    } Cases[] = {{Project(), riConnectivityPlot},
                 {Project(ptSorvik3DVarmon), riDeformedMesh},
                 {Project(ptSorvik2DX, catGeneratedMesh), riDeformedMesh}};
    for (const auto& Case : Cases) {
        const TDisplayManagerModel Source(Entry(riConnectivityPlot), nullptr, Case.Before);
        const TDisplayManagerModel Next(Entry(riDeformedMesh), &Source, Project());
        EXPECT_EQ(Next.DisplayType().ID, Case.Shown) << "row " << &Case - Cases;
    }
}

TEST(DisplayManager, ANewViewDoesNotTakeOverAQuantityWithoutResults)
{
    const TDisplayManagerModel Source(ImageOf(ctVx), nullptr, Project());
    TDisplayManProjectData Next = Project();
    for (const bool IsDynamic : {true, false}) {
        // The flag is captured by value, so the function stored in the data does not depend on the
        // loop variable. When false, it reports ctVx alone as missing.
        Next.IsContourTypePresent = [=](TContourType Quantity) { return IsDynamic || Quantity != ctVx; };
        // A quantity of the source goes before the entry asked for, but only if the next project
        // has results for it.
        EXPECT_EQ(TDisplayManagerModel(Entry(riDeformedMesh), &Source, Next).Quantity() == ctVx, IsDynamic);
        // A copy asks for no entry of its own and keeps the quantity even without results.
        EXPECT_EQ(TDisplayManagerModel(nullptr, &Source, Next).Quantity(), ctVx) << "a copy";
    }
}

TEST(DisplayManager, ModelViewsOfferThePlotTypesOfTheQuantity)
{
    const struct
    {
        TProjectType Project;
        TContourType Quantity;
        TPlotTypes Offered;
        TPlotType Default;
    } Cases[] = {{ptSorvik2DX, ctSigxxE, {ptContourLines, ptShadings, ptStressPointLabels}, ptShadings},
                 {ptSorvik3DComplete,
                  ctUy,
                  {ptNodeArrows, ptContourLines, ptShadings, ptIsoAreas, ptNodeLabels},
                  ptShadings},
                 {ptSorvik3DComplete, ctQualityVolumeQ, {ptFilterShading}, ptFilterShading},
                 {ptSorvik2DX, ctQualityQ, {ptSoilFill}, ptSoilFill}, // it has no cutoff
                 {ptSorvik2DX, ctCUx, {}, ptNone}};
    for (const auto& Case : Cases) {
        TDisplayManagerModel Manager(ImageOf(Case.Quantity), nullptr, Project(Case.Project));
        // Determines the offered types for the entry and, with them, the type to draw. For ctCUx
        // nothing is offered, which must end in ptNone.
        Manager.SetPlotTypes();
        EXPECT_EQ(Manager.PlotTypeSet(), Case.Offered) << Case.Quantity;
        EXPECT_EQ(Manager.PlotType(), Case.Default) << Case.Quantity;
    }
}

TEST(DisplayManager, StructureViewsOfferPlanePlotsIn3DAndEnvelopesOnlyWithTheirData)
{
    // Shared by beams in 3D and plates in 2D, which are both drawn as lines.
    const TPlotTypes OnLines{ptDeformation, ptDistribution, ptDistributionOpen, ptNodeLabels};
    const struct
    {
        TProjectType Project;
        TElementType Shown;
        bool HasExtremes;
        TPlotTypes Offered;
        TPlotType Default;
    } Cases[] = {{ptSorvik3DComplete,
                  esPlate,
                  true,
                  {ptContourLines, ptShadings, ptDeformationsPlane, ptDistributionPlane, ptNodeLabels},
                  ptDeformationsPlane},
                 {ptSorvik3DComplete, esBeam, false, OnLines, ptDeformation},
                 {ptSorvik2DX, esPlate, false, OnLines, ptDeformation},
                 {ptSorvik2DX, esPlate, true,
                  OnLines | TPlotTypes{ptDistributionEnvelope, ptDistributionEnvelopeOpen}, ptDeformation}};
    for (const auto& Case : Cases) {
        TDisplayManProjectData Data = Project(Case.Project);
        // Envelopes need the extreme values next to the displacement itself. The plate in 3D has
        // these too, yet gets no envelopes, because it is drawn as a plane.
        Data.IsContourTypePresent = [&](TContourType Type) {
            return Type == ctUtot || (Case.HasExtremes && Type == ctUtotMax);
        };
        const TDisplayManagerModel Source(Entry(riDeformedMesh), nullptr, Data);
        // The deformed mesh of the source becomes total displacements in a view of structures. The
        // plot types are checked without a call to SetPlotTypes, so the constructor has to set
        // them.
        const TDisplayManagerStructures Manager(&Source, Data, {Case.Shown});
        EXPECT_EQ(Manager.DisplayType().ID, riTotalDisplacements);
        EXPECT_EQ(Manager.PlotTypeSet(), Case.Offered) << "row " << &Case - Cases;
        EXPECT_EQ(Manager.PlotType(), Case.Default) << "row " << &Case - Cases;
    }
}

TEST(DisplayManager, A2DStructureViewKeepsTheUsersPlotTypeAndNeverEndsUpWithNone)
{
    TDisplayManagerModel Source(Entry(riTotalDisplacements), nullptr, Project());
    Source.SetPlotType(ptShadings);
    TDisplayManagerStructures Manager(&Source, Project(), {esPlate});
    // Shadings are not offered for lines in 2D, so the type of the source cannot be kept.
    EXPECT_EQ(Manager.PlotType(), ptDeformation);
    // The first type is offered and stays. The second is meant for planes, and its counterpart for
    // lines takes its place.
    for (const TPlotType Chosen : {ptDistribution, ptDistributionPlane}) {
        Manager.SetPlotType(Chosen);
        Manager.SetPlotTypes();
        EXPECT_EQ(Manager.PlotType(), ptDistribution);
    }
}

// Also shows that no chain of alternatives is endless.
TEST(DisplayManager, EveryEntryLeadsToAnOfferedPlotTypeInEveryKindOfView)
{
    for (const TProjectType Type : {ptSorvik2DX, ptSorvik3DComplete})
        for (const TReportInformation& Asked : ReportCatalogue().Entries()) {
            // Every entry of the catalogue is tried as the source of three kinds of view,
            // including entries that such a view cannot show itself.
            TDisplayManagerForces Source(&Asked, nullptr, Project(Type));
            TDisplayManagerModel Model(nullptr, &Source, Project(Type));
            TDisplayManagerStructures Structures(&Source, Project(Type), {esInterface});
            TDisplayManagerCSStructures Cut(&Source, Project(Type), {esPlate});
            for (TDisplayManager* View : std::initializer_list<TDisplayManager*>{&Model, &Structures, &Cut}) {
                View->SetPlotTypes();
                // An empty set is allowed, since some quantities offer no plot at all. Otherwise
                // the chosen type must be in the set.
                EXPECT_TRUE(View->PlotTypeSet().IsEmpty() || View->PlotTypeSet().Has(View->PlotType()))
                    << Asked.ID;
            }
        }
}

// Its table would be that of another quantity.
TEST(DisplayManager, StructuresOnACutOpenWithAResultThatTheirProjectOffers)
{
    for (const TProjectType Type : {ptSorvik2DX, ptSorvik3DComplete})
        for (const TModelComponentSet& Shown : {TModelComponentSet{esPlate}, {esGeoGrid}, {esInterface}})
            for (const TReportInformation& Asked : ReportCatalogue().Entries()) {
                // Starts only from image entries that the project offers, so an unavailable result
                // must come from the choice made by the cut.
                if (Asked.OutputType != otImage || !Asked.IsAvailable(Type, catCalculationResults))
                    continue;
                TDisplayManagerForces Source(&Asked, nullptr, Project(Type));
                const TDisplayManagerCSStructures Cut(&Source, Project(Type), Shown);
                // The cut may replace the entry by one that suits its structures, and this
                // replacement has to be available as well.
                const TReportInformation& Chosen = Cut.DisplayType();
                EXPECT_TRUE(Chosen.IsAvailable(Type, catCalculationResults))
                    << Asked.ID << " became " << Chosen.ID;
            }
}

// Lines in 2D are not coloured by it, and nothing is drawn to scale.
TEST(DisplayManager, TheLengthOfLineElementsHasNoScaleIn2D)
{
    TDisplayManagerStructures Manager(nullptr, Project(ptSorvik2DX), {esPlate});
    // The bending moment is there for contrast: it must keep its scale and legend while both
    // lengths have neither.
    for (const TContourType Quantity : {ct2DM, ctLength, ctQualityLinLength}) {
        Manager.SetDisplayType(*ImageOf(Quantity));
        Manager.SetPlotTypes();
        // A proper range, so that a missing legend cannot be put down to a lack of values.
        Manager.SetMinMaxValues({0, 1});
        EXPECT_EQ(Manager.IsScalable(), Quantity == ct2DM);
        EXPECT_EQ(Manager.CanDisplayLegend(), Quantity == ct2DM);
    }
}

TEST(DisplayManager, ALegendNeedsARangeExceptForTheLengthScaleOf2DViews)
{
    // The minimum is 0 in every row. A maximum of 0 leaves a single value, enough for shadings but
    // not for contour lines, and -1 makes the range empty. Arrows have a legend in 2D, where it
    // serves as a length scale, and none in 3D.
    const struct
    {
        TProjectType Project;
        TPlotType PlotType;
        double Max;
        bool HasLegend;
    } Cases[] = {{ptSorvik2DX, ptShadings, 0, true},     {ptSorvik2DX, ptContourLines, 0, false},
                 {ptSorvik2DX, ptContourLines, 1, true}, {ptSorvik2DX, ptShadings, -1, false},
                 {ptSorvik2DX, ptNodeArrows, 1, true},   {ptSorvik3DComplete, ptNodeArrows, 1, false}};
    for (const auto& Case : Cases) {
        TDisplayManagerModel Manager(nullptr, nullptr, Project(Case.Project));
        Manager.SetDisplayType(*ImageOf(ctUy));
        // Set after the entry, because a change of entry may bring another plot type with it.
        Manager.SetPlotType(Case.PlotType);
        Manager.SetMinMaxValues({0, Case.Max});
        EXPECT_EQ(Manager.CanDisplayLegend(), Case.HasLegend) << "row " << &Case - Cases;
    }
}

} // namespace
