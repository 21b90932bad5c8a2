/*
 * Turns the state of a loaded step into named lists of numbers, so that two states can be compared
 * without knowing their types. DumpModel first has the project load one quantity after another
 * until the result groups they need have been asked for, then lets a function for each part of the
 * model write into one TDumper, whose lists it returns. Differences compares two such dumps and
 * names the lists that aren't the same. A new field of the model shows up in a comparison once one
 * of these functions adds it.
 */
#include "ModelDump.h"

#include "loading/projects/ProjectManager.h"
#include "results/ResultQuery.h"

#include <set>

namespace {

// Calls with the same name extend one list, so a loop over elements gives one long list and the
// order of the calls is part of the result.
class TDumper
{
public:
    TModelDump Lists;

    // Appends numbers, points, texts and ranges of them.
    template <typename... T> void Add(const std::string& Name, const T&... Values)
    {
        std::vector<double>& List = Lists[Name];
        (Append(List, Values), ...);
    }

private:
    // Goes down through nested ranges until single values remain. The kinds are told apart at
    // compile time; what is left for the last branch, such as flags and enumerations, must convert
    // to double.
    template <typename T> static void Append(std::vector<double>& List, const T& Value)
    {
        if constexpr (std::is_same_v<T, TSvkPoint>) {
            List.insert(List.end(), {Value.X, Value.Y, Value.Z});
        } else if constexpr (std::is_same_v<T, QChar>) {
            List.push_back(Value.unicode());
        } else if constexpr (std::ranges::range<T>) {
            // The length goes in first so that the borders between ranges count too: the ranges 1
            // and 2, 3 give 1, 1, 2, 2, 3, but 1, 2 and 3 give 2, 1, 2, 1, 3.
            List.push_back(double(std::ranges::size(Value)));
            for (const auto& Item : Value)
                Append(List, Item);
        } else {
            List.push_back(double(Value));
        }
    }
};

// Each list gathers the fields of one subject, since a comparison tells no more than the name of
// the list in which something differs.
void DumpInfo(TDumper& Dump, const TDataModel& Model)
{
    const TLoadedStep& Step = Model.LoadedStep;
    Dump.Add("loaded step", Step.Phase, Step.Step, Step.NSteps, Step.NStep, Step.LFile, Step.WFile);
    const TGenInfo& G = Model.GenInfo;
    Dump.Add("general flags", G.IsOld2D, G.HasDynamicResults, G.HasEffectiveSaturation, G.HasAppliedLoads,
             G.HasDynamicLoads);
    const TCalcInfo& C = Model.CalcInfo;
    Dump.Add("multipliers", C.MDisplX, C.MDisplY, C.MLoadA, C.MLoadB, C.MTime, C.MDynTime, C.MWeight,
             C.MAccel, C.MSf, C.MStage, C.MArea, C.SMDisplX, C.SMDisplY, C.SMLoadA, C.SMLoadB, C.SMTime,
             C.SMDynTime, C.SMWeight, C.SMAccel, C.SMArea, C.SMSf, C.SMStage);
    Dump.Add("reached values", C.PPMax, C.ForceX, C.ForceY, C.ForceZ, C.RelStiff, C.GlobalError, C.ReachedAcc,
             C.BeginTime, C.EndTime, C.TotalWaterTime, C.IterInfo.size(), C.NrIterations, C.FacPre,
             C.ExtraPol);
    Dump.Add("calculation", C.MaxNIter, C.ArcLengthControl, C.MinIter, C.MaxIter, C.TolError,
             C.RelaxationFactor, C.KernelVersion, C.Is64Bits, C.SolverType, C.MaximumCPUs, C.CalculationType,
             C.CalculationTypeFromPhase, C.UpdatedMesh, C.CalcMode2D(), C.HasDesignApproachInfo,
             C.DesignApproachIndex, C.DesignApproachName);
    Dump.Add("cut-offs", C.UseTensionCutoff, C.TensionCutoffValue, C.UseCavitationCutoff,
             C.CavitationCutoffValue);
}

void DumpSoil(TDumper& Dump, const TDataModel& Model)
{
    const TMesh& Mesh = Model.Mesh;
    Dump.Add("nodes", Mesh.Coords(), Mesh.UpdatedCoords(), Mesh.Bounds().Min, Mesh.Bounds().Max);
    // Used twice: std::exchange below hands over the first contents and leaves the vector empty
    // for the plastic points.
    std::vector<int> Flags;
    for (int Node = 0; Node < Mesh.NodeCount(); ++Node)
        Flags.push_back(Mesh.IsSoilNode(Node));
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element)
        Flags.push_back(Mesh.IsActive(Element));
    Dump.Add("active soil", std::exchange(Flags, {}));
    for (int Point = 0; Point < Mesh.StressPointCount(); ++Point)
        Flags.insert(Flags.end(), {Mesh.Plasticity(Point), Mesh.PlasticHistory(Point)});
    Dump.Add("plastic points", Flags);
    for (const TCluster& C : Model.Clusters) {
        Dump.Add("cluster volumes", C.Volume, C.dVolume, C.ddVolume, C.CenterPoint);
        Dump.Add("cluster soil", C.DoDraw, C.HasSoil, C.SoilMatNo(), C.UDSMOffset, C.StateParameterCount);
        Dump.Add("cluster water", C.IsDry, C.PhreaticSurfaceType, C.PhreaticLine);
    }
    for (const auto* Lines : {&Model.ClusterBorder.HardLines, &Model.ClusterBorder.SoftLines})
        for (const TClusterLinePiece& Line : *Lines)
            Dump.Add("cluster border", Line.P1, Line.P2);
    // Just the count goes in, so exchanging one soil model for another doesn't show in this list.
    Dump.Add("soil models", Model.SoilModelTypes.Count());
    Dump.Add("state parameters", Model.StateParameters.CountOfMaterial,
             Model.StateParameters.OffsetOfMaterial);
    for (const TStateParameterRec& Parameter : Model.StateParameters.Descriptions)
        Dump.Add("state parameters", Parameter.Name, Parameter.Units, Parameter.Parameter.Name());
    Dump.Add("levels", Model.InputPhreaticLine, Model.PhreaticLine, Model.FrostLine,
             Model.PhreaticSurface.Points);
}

void DumpConditions(TDumper& Dump, const TDataModel& Model)
{
    Dump.Add("fixities", Model.Fixities.X, Model.Fixities.Y, Model.Fixities.Z, Model.Fixities.Rotation);
    const TBoundaryConditions& B = Model.BoundaryConditions;
    Dump.Add("boundary conditions", B.ViscousNodes, B.ConsolidationNodes, B.ClosedNodes, B.SeepageNodes,
             B.InfiltrationNodes, B.InfiltrationValues, B.FluxNodes, B.FluxValues, B.HeadNodes, B.HeadValues);
    Dump.Add("flow sides", B.FlowNodes);
    // Without any forces this list isn't created at all, and a comparison with a model that has
    // some reports its name.
    for (const auto& [Node, Force] : Model.BoundaryForces)
        Dump.Add("boundary forces", Node, Force);
    const TMaximumLoads& M = Model.MaximumLoads;
    Dump.Add("maximum loads", M.Point, M.Line, M.Area, M.Water, M.PrescribedDisplacement);
}

// The facts are a variant, so at most one of these branches applies to a structure. Facts of a
// type that has no branch here add nothing.
void DumpFacts(TDumper& Dump, const std::string& Name, const TStructureFacts& Facts)
{
    if (const auto* Tunnel = std::get_if<TTunnelFacts>(&Facts))
        Dump.Add(Name, Tunnel->TunnelID, Tunnel->RealizedContraction, Tunnel->TotalContraction);
    if (const auto* Flow = std::get_if<TFlowFacts>(&Facts))
        Dump.Add(Name, Flow->TotalDischarge, Flow->Head, Flow->QWell);
    if (const auto* Support = std::get_if<TPointSupportFacts>(&Facts))
        Dump.Add(Name, Support->PSForce);
    if (const auto* Row = std::get_if<TPileRowFacts>(&Facts))
        Dump.Add(Name, Row->Soil1, Row->Soil2);
    if (const auto* Connection = std::get_if<TConnectionFacts>(&Facts))
        for (const TConnectionNodePair& Pair : Connection->NodePairs)
            Dump.Add(Name, Pair.LeadingNode, Pair.SlaveNode, Pair.LeadingStructure, Pair.SlaveStructure);
    if (const auto* Hinge = std::get_if<THingeFacts>(&Facts)) {
        Dump.Add(Name, Hinge->Plates.size());
        for (const TRotationSpring& Spring : Hinge->RotationSprings)
            Dump.Add(Name, Spring.BendingMoment);
    }
}

// Without ids: those of elements that come with a step depend on the steps that were shown before.
void DumpStructures(TDumper& Dump, const TDataModel& Model)
{
    for (int Type = 0; Type < StructureTypeCount; ++Type) {
        const TStructureKind& Kind = Model.Structures.Kind(TStructureType(Type));
        const std::string Name = "structure type " + std::to_string(Type);
        for (const TStructure& S : Kind.Items) {
            Dump.Add(Name + " elements", S.ID, S.ChainNo, S.Nodes, S.NodesW);
            Dump.Add(Name + " axes", S.LocalCoords.Location, S.LocalCoords.Axis1, S.LocalCoords.Axis2,
                     S.LocalCoords.Axis3);
            Dump.Add(Name + " switches", S.Enabled, S.MaterialID, S.PreStress, S.AnchorLength);
            Dump.Add(Name + " groups", S.SmallGroup, S.LargeGroup, S.CurvedGroup);
            // The global id serves to look up the adjoining soil and isn't written itself, as it
            // may differ between equal steps.
            for (const TSoilElemSide& Side : Model.SoilStructureLink.GetLinkedSoil(S.GlobalID))
                Dump.Add(Name + " soil", Side.Element, Side.Side);
            DumpFacts(Dump, Name + " facts", S.Facts);
        }
        // Outside the loop over the elements, because a kind keeps the forces of its elements
        // together. Kinds without elements get these lists too.
        for (int Field = 0; Field < ForceFieldCount; ++Field)
            Dump.Add(Name + " forces", Kind.Forces.Field(TForceField(Field)),
                     Kind.StressPointForces.Field(TForceField(Field)));
        Dump.Add(Name + " plastic points", Kind.StressPointPlasticity, Kind.StressPointPlasticHistory);
    }
    for (const TStructureFootData& Foot : Model.EmbeddedPileFeet.Forces)
        Dump.Add("pile feet", Foot.NodeNo, Foot.ChainNo, Foot.FNValue, Foot.FSValue, Foot.FTValue);

    const TVarmonData& V = Model.VarmonData;
    Dump.Add("heat pipes", V.FoundBlocks.Count(), V.StepDuration, V.HeatFlowIsSteadyState,
             V.HeatFlowReadBCENVERR, V.HeatFlowReadBCSYREFR, V.HeatFlowTopType, V.HPStepConfiguration.size());
    for (const THeatpipeTemp& Along : V.HPTemp)
        for (const THeatpipeNodeTemp& Node : Along)
            Dump.Add("heat pipes", Node.RefIn, Node.RefOut, Node.Grout);
    for (const THeatpipeEnergy& Energy : V.HPEnergy)
        Dump.Add("heat pipes", Energy.Step, Energy.Phase);
}

// The buffers whole, and every quantity at a few places, which shows what queries have cached.
void DumpResults(TDumper& Dump, const TResultData& Results)
{
    for (int Buffer = 0; Buffer < ResultBufferCount; ++Buffer)
        Dump.Add("buffer " + std::to_string(Buffer), Results.Values(TResultBuffer(Buffer)));

    const TDataModel& Model = Results.Model();
    // Takes the last element of each cluster that has elements and the last structure of each kind
    // that has any; back() must not be called on an empty list.
    std::vector<TResultEntity> Places;
    for (int Cluster = 0; Cluster < std::ssize(Model.Clusters); ++Cluster)
        if (const auto Elements = Model.Mesh.ElementsOfCluster(Cluster); !Elements.empty())
            Places.insert(Places.end(), {TResultEntity::SoilNode(Elements.back(), 0),
                                         TResultEntity::SoilStressPoint(Elements.back(), 0)});
    for (int Type = 0; Type < StructureTypeCount; ++Type)
        if (const auto Items = Model.Structures.Items(TStructureType(Type)); !Items.empty())
            Places.push_back(TResultEntity::StructureNode(Items.back().GlobalID, 0));
    for (int Number = 0; Number < ContourTypeCount; ++Number) {
        const TResultQuery Query(Results, TContourType(Number), {.IsSmoothed = true});
        // The first number tells whether the quantity is present; the values at the places follow,
        // asked for in either case.
        std::vector<double> Values{double(Results.IsContourTypePresent(TContourType(Number)))};
        for (const TResultEntity& Place : Places)
            Values.push_back(Query.Value(Place));
        Dump.Add("quantity " + std::to_string(Number), Values);
    }
}

// One quantity for each result group.
std::vector<TContourType> QuantitiesOfAllGroups()
{
    std::vector<TContourType> Result;
    TResultGroupSet Groups;
    for (int Number = 0; Number < ContourTypeCount; ++Number)
        try {
            const std::array Quantity{TContourType(Number)};
            // A quantity is taken if it needs at least one group that those before it didn't: with
            // needs of a, then a and b, then b, the first two are taken and the third is passed
            // over. Together the taken ones need every group that any of the quantities needs.
            if (const TResultGroupSet Needed = ResultGroupsOfContourTypes(Quantity);
                !Needed.IsSubsetOf(Groups)) {
                Groups = Groups | Needed;
                Result.push_back(Quantity[0]);
            }
        } catch (const EDataLoader&) { // no view can ask for it
        }
    return Result;
}

} // namespace

TModelDump DumpModel(TProjectManager& Project)
{
    // Depends on no project, so it is worked out once, at the first call.
    static const std::vector<TContourType> Quantities = QuantitiesOfAllGroups();
    TDumper Dump;
    // One by one: a step that lacks a required block has all the other groups.
    for (const TContourType Quantity : Quantities)
        Dump.Add("readable groups", Project.PrepareResultData({Quantity}));
    // Has to come before DumpSoil, which writes the points of the model's phreatic surface.
    Project.PhreaticSurface();
    DumpInfo(Dump, Project.DataModel());
    DumpSoil(Dump, Project.DataModel());
    DumpConditions(Dump, Project.DataModel());
    DumpStructures(Dump, Project.DataModel());
    DumpResults(Dump, Project.ResultData());
    // A member of a local object isn't moved by itself on return; without std::move the lists
    // would be copied.
    return std::move(Dump.Lists);
}

// Compares both ways, as a single pass over A wouldn't find a name that only B has. Lists of
// different length differ, numbers must agree exactly, and the set returns a name once, in
// alphabetical order, although an unequal list is met twice.
std::vector<std::string> Differences(const TModelDump& A, const TModelDump& B)
{
    const auto IsSame = [](double X, double Y) { return X == Y || (std::isnan(X) && std::isnan(Y)); };
    std::set<std::string> Names;
    for (const auto& [One, Other] : {std::pair(&A, &B), std::pair(&B, &A)})
        for (const auto& [Name, Values] : *One)
            if (!Other->contains(Name) || !std::ranges::equal(Values, Other->at(Name), IsSame))
                Names.insert(Name);
    return {Names.begin(), Names.end()};
}
