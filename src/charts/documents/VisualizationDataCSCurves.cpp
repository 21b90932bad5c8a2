/*
 * Charts a result over distance: along a line cut through the soil, along chains of structures, or
 * along the pieces that a cut shares with structures. TakeRequest or LoadFromXML fills the
 * quantity, cut, structures and steps. Initialize then reads the results of those steps into
 * FCurves, and ChartData, CommonSide and Refusal work from what it left there. The derived classes
 * replace CurvesOf and WhyNoDistance, so that reading, titles and storage are shared by the three
 * subjects.
 */
#include "charts/documents/VisualizationDataCSCurves.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "crosssections/CrossSection.h"
#include "curves/CurveQuantities.h"
#include "curves/CurvesManager.h"
#include "curves/PointValue.h"
#include "entities/selection/SelectionManager.h"
#include "entities/tree/EntityModel.h"
#include "loading/projects/ChosenSteps.h"
#include "model/FormulasText.h"
#include "project/OutputProjectManager.h"
#include "project/views/CutCaption.h"
#include "project/views/StructureIndexList.h"
#include "storage/quantities/PrincipalValues.h"
#include "visualization/settings/DisplayManager.h"
#include "windows/ViewFactory.h"

#include <map>
#include <set>

namespace {

// False for what the connectivity plot shows, which is zero everywhere.
bool IsResult(TContourType Quantity)
{
    // This rests on the order of the enumeration: whatever stands from ctCUx up to and including
    // ctCUtot is left out, so a constant inserted between them is left out too.
    return Quantity != ctNone && (Quantity < ctCUx || Quantity > ctCUtot);
}

// Markup: the kind, and the name that the chain has in the explorer.
QString NameOfChain(TOutputProjectManager& Project, TStructureType Type, int ChainNo)
{
    // The name is asked for by ids, so the elements of the chain are collected first. If that
    // gives no name, the kind and the chain number stand in for it.
    std::vector<int> IDs;
    for (const TStructure& Element : Project.DataModel().Structures.Items(Type))
        if (Element.ChainNo == ChainNo)
            IDs.push_back(Element.GlobalID);
    const QString Name = NameOfStructures(*Project.Model().EntityRegistry(), IDs);
    return Name.isEmpty() ? FormatText(u"%s %d", CaptionOf(Type), ChainNo)
                          : CaptionOf(Type) + ", " + EscapeMarkupText(Name);
}

// Three sources, in this order: the given indices, every structure of the given types, or what is
// selected. A list of indices that is present but empty gives no structures; it does not fall back
// to the selection.
std::vector<int> IDsOf(TOutputProjectManager& Project, const TStructureChoice& Choice)
{
    const TDataModel& Model = Project.DataModel();
    std::vector<int> IDs;
    const auto Add = [&](const TStructure* Structure) {
        // The types also filter given indices, and no types means that each structure passes. An
        // index without a structure is skipped.
        if (Structure && (Choice.Types.IsEmpty() || Choice.Types.Has(Structure->StructureType())))
            IDs.push_back(Structure->GlobalID);
    };
    if (Choice.Indices)
        for (const int Index : *Choice.Indices)
            Add(Model.Structures.Find(Index));
    else if (!Choice.Types.IsEmpty())
        Model.Structures.ForEach([&](const TStructure& Structure) { Add(&Structure); });
    else
        for (const T3DElemSide& Item : Project.SelectionManager().Elements())
            Add(StructureOf(Model, Item));
    return IDs;
}

} // namespace

// The document has no subject yet: TakeRequest or LoadFromXML has to fill it before Initialize can
// read anything of use.
std::unique_ptr<TVisualizationDataCSCurves>
TVisualizationDataCSCurves::CreateEmpty(TOutputProjectManager& ProjectManager)
{
    return std::make_unique<TVisualizationDataCSCurves>(ProjectManager);
}

void TVisualizationDataCSCurves::TakeRequest(const TViewRequest& Request)
{
    // Without a display manager the quantity stays what it was.
    if (const TDisplayManager* Display = Request.DisplayManager)
        FQuantity = {Display->Quantity(), Display->Parameter, Display->SmoothMode};
    FPoints = Request.CrossSectionPoints;
    // A curve through the soil keeps FStructures empty, and ChartData relies on that to caption
    // the axis without a structure type.
    if (Request.Kind != TViewKind::CSCurves)
        FStructures = IDsOf(ProjectManager(), Request.Structures);
    // Steps are kept as places in the phase list rather than as bare numbers, and Initialize looks
    // them up again. They are added to those already in FSteps, so this expects a new document.
    for (const int Step : FollowChosenSteps(ProjectManager(), Request.Steps))
        FSteps.emplace_back(ProjectManager().PhaseList(), Step);
}

void TVisualizationDataCSCurves::Initialize()
{
    // Starting from all steps of the project keeps them in its order. A step that was chosen twice
    // is read once, and a place that matches no step any more simply drops out.
    std::vector<TStep> Steps = StepsInOrder(ProjectManager());
    std::erase_if(Steps, [&](const TStep& Step) {
        return std::ranges::none_of(FSteps, [&](const TPlaceOfStep& Place) {
            return Place.IsAt(Step, ProjectManager().PhaseList());
        });
    });
    // The curves are collected aside and moved into FCurves at the end, so an exception while
    // reading leaves the former ones in place.
    decltype(FCurves) Curves;
    // If the subject has no distance or the quantity is not a result, nothing is read and the
    // chart ends up without curves.
    if (WhyNoDistance().isEmpty() && IsResult(FQuantity.Quantity))
        FOutcome = ProjectManager().CurvesManager().Reader().ForEachStep(
            Steps,
            {.Groups = ResultGroupsOf(DataModel(), FQuantity.Quantity, FQuantity.Parameter),
             .IsWholeMesh = true},
            [&](std::size_t Index, const TResultData& Results) {
                // Each step adds its curves per layer and, within a layer, per number of the
                // quantity. With two layers and the three numbers of a tensor, a cut through the
                // soil gives 2 * 3 = 6 entries per step. The layer is stored along with the curve
                // because ChartData names it in the title.
                for (const TCrossSectionPoints& Layer :
                     TBaseCrossSection(Results.Model(), 0, FPoints).PointsOfLayers())
                    for (const TContourType Number : NumbersOf(FQuantity.Quantity))
                        for (TDistanceCurve& Curve :
                             CurvesOf(Results, {Number, FQuantity.Parameter, FQuantity.IsSmoothed}, Layer))
                            Curves.push_back({Steps[Index], Number, std::move(Curve), Layer});
            });
    if (FOutcome.IsRefused)
        Curves.clear();
    // Outdated holds positions in Steps, not in Curves, where one step may have several entries.
    // They are therefore matched by the step itself.
    for (const std::size_t Index : FOutcome.Outdated)
        std::erase_if(Curves, [&](const TStepCurve& Item) { return Item.Step == Steps[Index]; });
    // Asked after the removals above, so that a curve which is not shown cannot set it.
    FOutcome.HidesMaterial =
        std::ranges::any_of(Curves, [](const TStepCurve& Item) { return Item.Curve.HidesMaterial; });
    FCurves = std::move(Curves);
    TChartDocument::Initialize();
}

// The missing distance comes first, since it also explains why there are no curves. Curves without
// values do not count as something to show.
QString TVisualizationDataCSCurves::Refusal() const
{
    if (const QString Reason = WhyNoDistance(); !Reason.isEmpty())
        return Reason;
    const bool HasPoints =
        std::ranges::any_of(FCurves, [](const TStepCurve& Item) { return !Item.Curve.Values.empty(); });
    return HasPoints ? QString() : TranslateText("There are no results to show in the selected steps.");
}

TChartData TVisualizationDataCSCurves::ChartData() const
{
    const TDataModel& Model = DataModel();
    // The type of the first structure stands for all of them when the caption and the unit of the
    // vertical axis are chosen.
    const TCurvePoint Place = FStructures.empty()
                                  ? TCurvePoint{}
                                  : TCurvePoint{.NodeType = nspStructureNode,
                                                .StructureType = Model.Structures.TypeOf(FStructures[0])};
    const TCurveSource Source =
        TCurveSource::Of(Place, FQuantity.Quantity, FQuantity.Parameter, FQuantity.IsSmoothed);
    const TUnitConversion X = ConversionOf(Model.GenInfo, utDistance), Y = ConversionOf(Model, Source);
    TChartData Data{.Title = DescriptionWithSubject(),
                    .X = {TranslateText("Distance"), Model.GenInfo.UnitTypeToString(utDistance)},
                    .Y = {CaptionOf(Model, Source), UnitOf(Model, Source)}};
    const auto ChainOf = [](const TStepCurve& Item) {
        return std::pair(Item.Curve.StructureType, Item.Curve.ChainNo);
    };
    // If any two chains differ, some neighbours in the list differ as well, so comparing
    // neighbours is enough: chains 1, 1, 2 stop at the second entry, while 1, 1, 1 reach the end.
    const bool HasSeveralChains =
        std::ranges::adjacent_find(FCurves, std::not_equal_to(), ChainOf) != FCurves.end();
    // This asks whether there is a common side at all. A common side with an empty text still
    // counts as one; only differing sides move into the titles of the series.
    const bool IsSideOfEachCurve = !CommonSide();
    // Finding a name goes through all structures of the type, so it is done once per chain and not
    // for every step.
    std::map<std::pair<TStructureType, int>, QString> Names;
    for (const auto& [Step, Quantity, Curve, Layer] : FCurves) {
        TChartData::TSeries& Series = Data.Series.emplace_back();
        Series.Title = TranslateFormat("Step %d", Step.Step);
        // The titles are markup, so the phase description, which is free text, has to be escaped.
        if (const TPhaseData* Phase = ProjectManager().PhaseList().GetPhase(Step.Phase))
            Series.Title += " (" + EscapeMarkupText(Phase->Description()) + ')';
        // The number differs from the chosen quantity when that stands for several, as with a
        // tensor; the title then tells them apart.
        if (Quantity != FQuantity.Quantity)
            Series.Title += ", " + ::CaptionOf(Quantity);
        if (FPoints.Layers.IsOn)
            Series.Title += ", " + PlaceOfCut(Layer, Model);
        if (IsSideOfEachCurve)
            Series.Title += SideOfCut(Curve.ShownSide);
        if (HasSeveralChains) {
            QString& Name = Names[{Curve.StructureType, Curve.ChainNo}];
            if (Name.isEmpty())
                Name = NameOfChain(ProjectManager(), Curve.StructureType, Curve.ChainNo);
            Series.Title += ", " + Name;
        }
        // Distances and Values run in parallel, one distance for each value. Both are converted to
        // the units of the project only here, so FCurves stays in the units of the results.
        for (std::size_t Index = 0; Index < Curve.Values.size(); ++Index)
            Series.Points.push_back({Step.Step, X(Curve.Distances[Index]), Y(Curve.Values[Index])});
    }
    return Data;
}

// The order of structures and steps is kept. Each is written both as a place and as a number,
// which gives LoadFromXML a second way to find a structure when the first one fails.
void TVisualizationDataCSCurves::SaveToXML(QXmlStreamWriter& Writer) const
{
    WriteXmlString(Writer, "Quantity", IdentifierOf(FQuantity.Quantity));
    SaveParameterToXML(Writer, {FQuantity.Quantity, FQuantity.Parameter});
    WriteXmlBoolean(Writer, "Smoothed", FQuantity.IsSmoothed);
    // Points that do not fit the dimension of the model are left out; LoadFromXML then falls back
    // to default points.
    if (FPoints.Fits(Is3D()))
        SaveCrossSectionPointsToXML(FPoints, Writer);
    const TModelPlaces Places = ProjectManager().Places();
    Writer.writeStartElement("Structures");
    for (const int ID : FStructures) {
        Writer.writeStartElement("Structure");
        const TStructure* Structure = DataModel().Structures.Find(ID);
        Places.OfStructure(ID).SaveToXML(Writer);
        WriteXmlInteger(Writer, "StructureType", DataModel().Structures.TypeOf(ID));
        // An id without a structure is still written, with number 0, so that its place is not
        // lost.
        WriteXmlInteger(Writer, "StructureNr", Structure ? Structure->ID : 0);
        Writer.writeEndElement();
    }
    Writer.writeEndElement();
    Writer.writeStartElement("Steps");
    for (const TPlaceOfStep& Step : FSteps) {
        Writer.writeStartElement("StepNr");
        Step.SaveToXML(Writer);
        Writer.writeCharacters(QString::number(Step.Find(ProjectManager().PhaseList())));
        Writer.writeEndElement();
    }
    Writer.writeEndElement();
}

void TVisualizationDataCSCurves::LoadFromXML(const TXmlNode& Root)
{
    // A curve source is made only to turn the stored identifier into a quantity; ctNone below
    // means that this did not work.
    const TCurveSource Source{.Identifier = Root.String(u"Quantity")};
    FQuantity = {Source.Quantity(), LoadParameterFromXML(Root, DataModel(), Source.Quantity(), -1),
                 Root.Boolean(u"Smoothed", true)};
    if (FQuantity.Quantity == ctNone)
        throw ESvkException(TranslateText("Unable to load the view setting"));
    ResultGroupsOf(DataModel(), FQuantity.Quantity, FQuantity.Parameter); // throws for what no view can show
    FPoints = LoadCrossSectionPointsFromXML(Root, DataModel().GenInfo).value_or(TCrossSectionPoints());
    FStructures.clear();
    const TModelPlaces Places = ProjectManager().Places();
    std::set<int> Found; // several places may lie on the same chain
    const auto Add = [&](const TStructure* Element) {
        if (Element && Found.insert(Element->GlobalID).second)
            FStructures.push_back(Element->GlobalID);
    };
    for (const TXmlNode& Structure : Root.FindNodes(u"Structure")) {
        const auto Type = Structure.Ordinal(u"StructureType", fsNone);
        const TPlaceInModel Place = TPlaceInModel::FromXML(Structure);
        // The place itself is tried first. If it gives nothing, the stored number is used, but
        // only when the place is not of another mesh, as numbers belong to the mesh they were
        // given in. For another mesh the chain at that place is taken, which may bring in several
        // elements.
        if (const int ID = Places.IDOfStructure(Type, Place); ID >= 0) {
            FStructures.push_back(ID);
        } else if (!Places.IsOfOtherMesh(Place)) {
            Add(DataModel().Structures.FindElement(Type, Structure.Integer(u"StructureNr", 0)));
        } else {
            for (const TStructure* Element : Places.FindChain(Type, Place))
                Add(Element);
        }
    }
    FSteps.clear();
    for (const TXmlNode& Step : Root.FindNodes(u"StepNr")) {
        FSteps.push_back(
            TPlaceOfStep::FromXML(Step, CheckedInteger(Step.Text(), -1, 0, INT_MAX), Places.Phases()));
        // A lost step stays in FSteps and is only counted. Initialize finds no match for it and
        // leaves it out.
        Places.CountIfLost(FSteps.back());
    }
    // Added after both loops, so that the places counted along the way are included.
    FLostPlaces += Places.LostCount();
}

// --- The three subjects

// With the place instead of a letter: the chart stays when its cut is closed, and the letter goes to another
// one.
QString TVisualizationDataCSCurves::GetDescription() const
{
    // Differing sides are left out here because ChartData then puts them in the titles of the
    // series. Before Initialize there are no curves, and the side is an empty text.
    return TranslateText("Cross section curves") + ", " + QuantityName() + ", " +
           PlaceOfCut(FPoints, DataModel()) + CommonSide().value_or(QString());
}

QString TVisualizationDataCSCurves::QuantityName() const
{
    return MarkupToPlainText(QuantityCaption(DataModel(), FQuantity.Quantity, FQuantity.Parameter));
}

// No value and an empty text mean different things to the callers. Sides "A" and "A" give "A", "A"
// and "B" give no value, and no curves with values give an empty text. Curves without values are
// passed over, since their side would not be seen in the chart.
std::optional<QString> TVisualizationDataCSCurves::CommonSide() const
{
    std::set<QString> Sides;
    for (const TStepCurve& Item : FCurves)
        if (!Item.Curve.Values.empty())
            Sides.insert(SideOfCut(Item.Curve.ShownSide));
    if (Sides.size() > 1)
        return {};
    return Sides.empty() ? QString() : *Sides.begin();
}

QString TVisualizationDataCSCurves::SubjectName() const
{
    return NameOfStructures(*ProjectManager().Model().EntityRegistry(), FStructures);
}

// A cut through the soil has one distance only if it is a line. The class for cut structures lifts
// this rule, as its curves follow the structures.
QString TVisualizationDataCSCurves::WhyNoDistance() const
{
    return FPoints.IsLine() ? QString() : TranslateText("Curves need a line cross section.");
}

std::vector<TDistanceCurve> TVisualizationDataCSCurves::CurvesOf(const TResultData& Results,
                                                                 const TDistanceQuantity& Quantity,
                                                                 const TCrossSectionPoints& Layer) const
{
    // One curve for each layer and number; the structure classes may return more from the same
    // call.
    return {CurveAlongCut(Results, Quantity, Layer)};
}

std::unique_ptr<TVisualizationDataStructureCurves>
TVisualizationDataStructureCurves::CreateEmpty(TOutputProjectManager& ProjectManager)
{
    return std::make_unique<TVisualizationDataStructureCurves>(ProjectManager);
}

QString TVisualizationDataStructureCurves::GetDescription() const
{
    return TranslateText("Structure curves") + ", " + QuantityName();
}

QString TVisualizationDataStructureCurves::WhyNoDistance() const
{
    // An area has no single direction to measure a distance in, so one area among the structures
    // refuses the whole chart. In 2D the types are not looked at.
    const bool HasAreas = Is3D() && std::ranges::any_of(FStructures, [this](int ID) {
                              return AreaStructureTypes.Has(DataModel().Structures.TypeOf(ID));
                          });
    return HasAreas ? TranslateText("These structures are areas. Make a cross section of them to get curves.")
                    : QString();
}

std::vector<TDistanceCurve> TVisualizationDataStructureCurves::CurvesOf(const TResultData& Results,
                                                                        const TDistanceQuantity& Quantity,
                                                                        const TCrossSectionPoints&) const
{
    // The layer plays no part, because the structures are followed over their own length and not
    // along a cut.
    return CurvesAlongStructures(Results, Quantity, FStructures);
}

std::unique_ptr<TVisualizationDataStructureCSCurves>
TVisualizationDataStructureCSCurves::CreateEmpty(TOutputProjectManager& ProjectManager)
{
    return std::make_unique<TVisualizationDataStructureCSCurves>(ProjectManager);
}

QString TVisualizationDataStructureCSCurves::GetDescription() const
{
    // The side is not mentioned here, even if all curves share it.
    return TranslateText("Structure cross section curves") + ", " + QuantityName() + ", " +
           PlaceOfCut(FPoints, DataModel());
}

std::vector<TDistanceCurve>
TVisualizationDataStructureCSCurves::CurvesOf(const TResultData& Results, const TDistanceQuantity& Quantity,
                                              const TCrossSectionPoints& Layer) const
{
    // Both the chosen structures and the layer limit the result, unlike in the other two classes,
    // which each use one of them.
    return CurvesAlongCutStructures(Results, Quantity, FStructures, Layer);
}
