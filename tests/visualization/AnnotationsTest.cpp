/*
 * Checks plot annotations from their XML to the text that a label shows. The first tests load,
 * clone, move and save lists of annotations and check where these are shown. The others put a
 * label on a node of a small generated mesh or of a calculated sample, and compare its caption or
 * value with a formula that is known beforehand. Results are set before the display manager is
 * made from them, since the label needs both to find its quantity, value and unit.
 */
#include "XmlRoundTrip.h"
#include "catalogue/ReportCatalogue.h"
#include "core/text/MarkupText.h"
#include "loading/SampleCopy.h"
#include "loading/projects/ProjectManager.h"
#include "samples/ClosedForm.h"
#include "support/LoadedModel.h"
#include "visualization/annotations/PlotAnnotationPersister.h"
#include "visualization/settings/DisplayManagerModel.h"

#include <gtest/gtest.h>

namespace {

// Saving must give back this text byte for byte, so the order of the tags, the spelling of True
// and False and the form of the numbers all count.
const QByteArray ThreeKinds =
    "<View><PlotAnnotations>"
    "<Annotation type=\"label\"><Scope>2</Scope><ScopeId>14</ScopeId><ViewSpecific>True</ViewSpecific>"
    "<CaptionType>2</CaptionType><Caption>Crest "
    "&lt;A&gt;</Caption><HorizontalAlignment>1</HorizontalAlignment>"
    "<VerticalAlignment>0</VerticalAlignment><Position type=\"node\"><nodeid>999999</nodeid></Position>"
    "<StaticOffset><X>1</X><Y>-2.5</Y><Z>0</Z></StaticOffset><ContextType>1</ContextType><ContextID>5</"
    "ContextID>"
    "<SmartPositioning>False</SmartPositioning></Annotation>"
    "<Annotation type=\"line\"><Scope>0</Scope><ScopeId>-1</ScopeId><ViewSpecific>False</ViewSpecific>"
    "<StartPoint type=\"static\"><Point><X>3</X><Y>4</Y><Z>0</Z></Point><OnSoil>True</OnSoil></StartPoint>"
    "<EndPoint type=\"node\"><nodeid>2</nodeid></EndPoint><Thickness>1.5</Thickness><LineStyle>1</LineStyle>"
    "<StartCapStyle>1</StartCapStyle><EndCapStyle>2</EndCapStyle></Annotation>"
    "<Annotation type=\"measurement\"><Scope>1</Scope><ScopeId>3</ScopeId><ViewSpecific>False</ViewSpecific>"
    "<Thickness>3</Thickness><LineStyle>0</LineStyle><StartCapStyle>0</StartCapStyle><EndCapStyle>0</"
    "EndCapStyle>"
    "</Annotation></PlotAnnotations></View>";

// Element 3 is read from this mesh, so it must keep at least four elements.
TMesh Square()
{
    TBox Box;
    Box.Min = {0, 0, 0};
    Box.Max = {2, 2, 0};
    return GenerateTriangles(6, Box, 2, 2);
}

TEST(Annotations, LoadingCloningAndSavingLoseNothing)
{
    TPlotAnnotationList Loaded, Clones;
    // The model has no nodes, so neither node 999999 nor node 2 exists in it. Their numbers must
    // still survive loading and saving.
    const TDataModel Model;
    TPlotAnnotationListPersister::LoadFromXML(Loaded, TXmlNode::Parse(ThreeKinds), TModelPlaces(Model),
                                              u"PlotAnnotations");
    Clones.Assign(Loaded);
    // Writing the clones, and not the loaded list, lets one comparison cover loading, cloning and
    // saving.
    EXPECT_EQ(WrittenXml([&](QXmlStreamWriter& Writer) {
                  TPlotAnnotationListPersister::SaveToXML(Clones, Writer, TModelPlaces(Model),
                                                          "PlotAnnotations");
              }),
              ThreeKinds);

    const TMesh Mesh = Square();
    EXPECT_FALSE(Clones[0].CanBeDrawn(Mesh)); // its node is not in this mesh
    // The line goes from a fixed point to node 2, which this mesh does have.
    EXPECT_TRUE(Clones[1].CanBeDrawn(Mesh));
    EXPECT_TRUE(Clones[0].IsShownIn({14, 3}, {}));
    // The measurement has scope 1 and identifier 3. The 3 is in the pair, but in first place, and
    // that does not count for this scope. The label with scope 2 is found by its 14 in that same
    // place.
    EXPECT_FALSE(Clones[2].IsShownIn({3, 14}, {}));
}

TEST(Annotations, APickLeadsBackToItsAnnotationInWhicheverListItIs)
{
    TPlotAnnotationList Local, Global;
    TPlotAnnotation& Label = Local.Add(std::make_unique<TLabelAnnotation>());
    Global.Assign(Local);
    // Assign makes copies, and a copy has an identity of its own. A pick of the original therefore
    // finds nothing in the list of copies.
    EXPECT_EQ(Global.Find(Label.ElemSide()), nullptr);
    // Extract hands over the object itself, so the reference Label stays valid and its address is
    // the same in the new list.
    Global.Add(Local.Extract(Label));
    EXPECT_EQ(Global.Find(Label.ElemSide()), &Label);
    EXPECT_EQ(Local.Count(), 0);
}

TEST(Annotations, UnknownKindsAreSkippedAndBadOrdinalsGiveDefaults)
{
    TPlotAnnotationList List;
    TPlotAnnotationListPersister::LoadFromXML(
        List,
        ViewXml("<Annotation type='label'><Scope>3</Scope></Annotation><Annotation type='Label'/>"
                "<Annotation type='line'><LineStyle>2</LineStyle><Thickness>-1</Thickness></Annotation>"),
        TModelPlaces(TDataModel()));
    // Kinds are matched by case: 'label' and 'line' are loaded, 'Label' is skipped. The count must
    // be right before the list is indexed below.
    ASSERT_EQ(List.Count(), 2);
    EXPECT_EQ(List[0].Scope, asProject);
    // The cast also checks the kind, as it throws if the second annotation is not a line.
    EXPECT_EQ(dynamic_cast<TLineAnnotation&>(List[1]).LineStyle, lsSolid);
    EXPECT_EQ(dynamic_cast<TLineAnnotation&>(List[1]).Thickness, 3);
}

TEST(Annotations, ALabelShowsTheResultAtItsNodeOrSaysThatThereIsNone)
{
    TLoadedModel Loaded(Square());
    Loaded.Model.GenInfo.ProjectType = ptSorvik2DX;
    // X and Y have different factors, so a value from a wrong node or with swapped axes shows up:
    // at X = 2 and Y = 1 it is -12.5 - 2 - 3 = -17.5.
    Loaded.SetPorePressure([](const TSvkPoint& P, int) { return -12.5 - P.X - 3 * P.Y; });
    const TDisplayManagerModel Display(&ReportCatalogue()[riSteadyStatePorePressures], nullptr,
                                       TDisplayManager::FillDisplayManProjectData(Loaded.Results));
    // Indices in the mesh start at 0, but the numbers in captions, positions and contexts start at
    // 1. Hence the + 1 on Node and Element below.
    const int Element = 3, Node = Loaded.Model.Mesh.ElementNodes(Element)[1];
    const TSvkPoint& At = Loaded.Model.Mesh.Coords()[Node];

    TLabelAnnotation Label;
    const auto Caption = [&](TCaptionType Type, TContextType Context, int ID) {
        return Label.GetDisplayedCaption(Type, Context, ID, Loaded.Results, Display);
    };
    // The label has no position yet, so there is no node to name.
    EXPECT_EQ(Caption(ctID, ctSoilElement, 0), "ID n/a");
    Label.Position = TNodeAnnotationPoint{Node + 1};
    EXPECT_EQ(Caption(ctID, ctSoilElement, 0), "Node " + QString::number(Node + 1));
    EXPECT_EQ(Caption(ctResultValue, ctSoilElement, Element + 1),
              QString::number(-12.5 - At.X - 3 * At.Y, 'f', 2) + " kN/m^2#");
    Loaded.Model.Mesh.SetActive(Element, false);
    EXPECT_EQ(Caption(ctResultValue, ctSoilElement, Element + 1),
              QString::number(-12.5 - At.X - 3 * At.Y, 'f', 2) + " kN/m^2#")
        << "The soil around the node still has a value.";
    // Numbers start at 1, so 0 is just below the range, -1 is further out and 1000000 is beyond
    // the last element.
    for (const TContextType Context : {ctSoilElement, ctStructuralElement})
        for (const int ID : {-1, 0, 1000000})
            EXPECT_EQ(Caption(ctResultValue, Context, ID), "Result n/a");
    // This stays last, because it takes away the quantity that the checks above need.
    Loaded.Results.SetContourTypeNotPresent({ctPSteady});
    EXPECT_EQ(Caption(ctResultValue, ctSoilElement, Element + 1), "Result n/a");
}

TEST(Annotations, ALabelKeepsTheCharactersThatCanOnlyBeMeantAsTheyStand)
{
    const TLoadedModel Loaded(Square());
    const TDisplayManagerModel Display(&ReportCatalogue()[riSteadyStatePorePressures], nullptr,
                                       TDisplayManager::FillDisplayManProjectData(Loaded.Results));
    // A # that closes markup disappears and others stay: in the third row the ones after @g and ^3
    // go, while #5 is kept.
    for (const auto& [Typed, Shown] : {std::pair("3@2.5=7.5", "3@2.5=7.5"),
                                       {"#5@12, 2#", "#5@12, 2#"},
                                       {"@g# = 18 kN/m^3# #5", "γ = 18 kN/m^3 #5"},
                                       {"100\\% @", "100% @"}}) {
        TLabelAnnotation Label;
        Label.Caption = Typed;
        EXPECT_EQ(MarkupToPlainText(Label.GetDisplayedCaption(Loaded.Results, Display)), Shown);
    }
    // Real markup must come through unchanged, including underscores that are already escaped.
    const QString Formulas = R"(kN/m^2 u_x @s u_Rel_1## 2@D@s GEO\_2D\_1.pdf)";
    // The result is markup again, so characters meant literally get a backslash: underscores in a
    // file name, but not the one in u_x, each backslash of a path, and an @ inside an address or
    // before a whole word.
    for (const auto& [Typed, Markup] : {std::pair<QString, QString>(Formulas, Formulas),
                                        {"u_x: GEO_2D_014_rev2.pdf", R"(u_x: GEO\_2D\_014\_rev2.pdf)"},
                                        {R"(P:\Dam\plan.pdf)", R"(P:\\Dam\\plan.pdf)"},
                                        {R"(\\server\plan.pdf)", R"(\\\\server\\plan.pdf)"},
                                        {"smith@abc.com @site", R"(smith\@abc.com \@site)"}}) {
        TLabelAnnotation Label;
        Label.Caption = Typed;
        EXPECT_EQ(Label.GetDisplayedCaption(Loaded.Results, Display), Markup);
    }
}

TEST(Annotations, ALabelShowsTheUnitOfAUserFormula)
{
    TLoadedModel Loaded(Square());
    Loaded.Model.GenInfo.ProjectType = ptSorvik2DX;
    Loaded.SetPorePressure([](const TSvkPoint&, int) { return -12.5; });
    // The second formula doubles the pressure, 2 * -12.5 = -25.00, and its unit F/L is shown as
    // kN/m.
    Loaded.Model.CalculatedResults =
        TCalculatedResults({{{{ctPSteady}}, {}, "", "A", true}, {{{ctPSteady}}, {}, "F/L", "2*A", true}});
    TDisplayManagerModel Display(&ReportCatalogue()[riCalculatedResults], nullptr,
                                 TDisplayManager::FillDisplayManProjectData(Loaded.Results));
    // All user formulas share one report entry, so the parameter tells which of them is shown.
    Display.Parameter = Loaded.Model.CalculatedResults.At(1);
    TLabelAnnotation Label;
    Label.Position = TNodeAnnotationPoint{Loaded.Model.Mesh.ElementNodes(0)[0] + 1};
    EXPECT_EQ(Label.GetDisplayedCaption(ctResultValue, ctSoilElement, 1, Loaded.Results, Display),
              "-25.00 kN/m");
}

TEST(Annotations, ALabelOnAStructureShowsOnlyQuantitiesThatTheStructureHas)
{
    const TSampleCopy Sample(skFooting);
    TProjectManager Project(Sample.File, catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(1));
    const int Step = Project.ExistingSteps().back().Step;
    ASSERT_EQ(Project.SetStep(Step), ceNone);
    const TDataModel& Model = Project.DataModel();
    // Prepares the quantity before the display manager is made from the results, then reads it at
    // the first node of the structure. Each call uses a new label and a new manager, so no setting
    // carries over from one quantity to the next.
    const auto Value = [&](const TStructure& Structure, TContourType Quantity) {
        EXPECT_TRUE(Project.PrepareResultData({Quantity}));
        TDisplayManagerModel Display(nullptr, nullptr,
                                     TDisplayManager::FillDisplayManProjectData(Project.ResultData()));
        Display.SetDisplayType(*ReportCatalogue().FindInformationOfContourType(otImage, Quantity));
        TLabelAnnotation Label;
        Label.Position = TNodeAnnotationPoint{Structure.Nodes[0] + 1};
        return Label.GetResultValue(ctStructuralElement, Structure.GlobalID, Project.ResultData(), Display);
    };

    const TSampleModel Drawn(skFooting);
    const TClosedForm Exact(Drawn, Step);
    for (const TStructure& Plate : Model.Structures.Items(fsPlate2D)) {
        const TSvkPoint& At = Model.Mesh.Coords()[Plate.Nodes[0]];
        EXPECT_NEAR(Value(Plate, ctUy), Exact.TotalDisplacement(At).Y, 1e-6);
        // The plate of the mesh is matched by its chain number to the one in the sample, from
        // which the exact moment is computed.
        EXPECT_NEAR(Value(Plate, ct2DM), Exact.Forces(*Drawn.FindStructure(fsPlate2D, Plate.ChainNo), At).M,
                    1e-2);
    }
    const TStructure& Anchor = Model.Structures.Items(fsNodeToNodeAnchor).front();
    EXPECT_GT(Value(Anchor, ctLinearStructureN), 0);
    EXPECT_LT(Value(Model.Structures.Items(fsFixedAnchor).front(), ctLinearStructureN), 0); // a strut
    // The anchor shares its node with other parts of the model, so a value found there must not be
    // passed off as its own. NaN stands for no value.
    for (const TContourType Lacking : {ct2DM, ctInterfaceEffectiveNormalStress, ctSigxxE, ctCUx})
        EXPECT_TRUE(std::isnan(Value(Anchor, Lacking))) << Lacking;
}

} // namespace
