/*
 * Writes what the soil does in a step: movements of nodes, stresses and pore pressures, plastic
 * points, state parameters and volumes of clusters. The current values come from the last state of
 * the history, while extremes run over all of it or over the last phase. Values of stress points
 * are tabulated by a position that counts through the elements in file order, and three small
 * lookups turn that position into a point, a roughness factor or a cluster. The roughness factor
 * scales many of the results, so blocks that describe the same quantity have to use it alike.
 */
#include "samples/files/SampleFiles.h"

#include "model/mesh/SoilElem.h"
#include "samples/SampleMaterials.h"

namespace {
// The steps of the last phase, after the one that it starts from.
std::span<const TClosedForm> SincePhaseStart(std::span<const TClosedForm> History)
{
    // Walks back to the last state of another phase and includes it. For phases A, A, B, B the
    // result starts at the second A; with a single phase it is the whole history. Phases are
    // compared by address, and History must not be empty, or the subtraction wraps around.
    std::size_t First = History.size() - 1;
    while (First > 0 && &History[First].Phase() == &History.back().Phase())
        --First;
    return History.subspan(First);
}

int StateParameterCount(const TSampleSoil& Soil, bool Is3D)
{
    // These counts must equal the number of values that StateParameters returns, since they are
    // written to the file as the layout of those values. For small strains that is 6 strains and 2
    // stiffness values, after 2 leading zeros in 2D: 8 or 10.
    return Soil.Model == smvUserDefined ? 2 : Soil.Model != smvHSSmall ? 0 : Is3D ? 8 : 10;
}

double LargestShearStrain(std::span<const TClosedForm> History, const TSvkPoint& P)
{
    // Extremes gives the least and then the greatest of each value, so index 1 is the maximum over
    // the history.
    return Extremes(History, [&](const TClosedForm& Step) {
        const TStrainRec E = Step.TotalStrain(P);
        return std::array{E.Eps3() - E.Eps1()};
    })[1];
}

std::vector<double> StateParameters(const TSampleSoil& Soil, std::span<const TClosedForm> History,
                                    const TSvkPoint& P)
{
    // Every model other than the user-defined one is handled as small-strain soil below, so
    // callers first check that StateParameterCount is above zero.
    const TStrainRec E = History.back().TotalStrain(P);
    if (Soil.Model == smvUserDefined) {
        constexpr double VoidRatio = 0.75;
        const auto Mean = Extremes(History, [&](const TClosedForm& Step) {
            return std::array{Step.EffectiveStress(P).GetMeanEffectiveStress()};
        });
        // The void ratio follows the volumetric strain: a strain of -0.01 gives 0.75 - 1.75 * 0.01
        // = 0.7325. The second value is the least mean effective stress so far.
        return {VoidRatio + (1 + VoidRatio) * (E.Exx + E.Eyy + E.Ezz), Mean[0]};
    }
    // Small strains: the strain history, then the current stiffness, and the least so far over that for
    // unloading.
    const double Unloading = Soil.YoungsModulus / 2.4;
    // Stiffness as a multiple of that for unloading. It starts at SmallStrainStiffness without
    // strain, is divided by 1.385 at ThresholdStrain, and never drops below 1.
    const auto Stiffness = [](double Strain) {
        return std::max(1., SmallStrainStiffness / (1 + 0.385 * Strain / ThresholdStrain));
    };
    // Taking the mean off the normal strains leaves only the change of shape. With Eyy = -0.03 and
    // the other two zero, the mean is -0.01 and the three values are 0.01, -0.02 and 0.01.
    const double Mean = (E.Exx + E.Eyy + E.Ezz) / 3;
    std::vector<double> Result(History.back().Model().Is3D() ? 0 : 2);
    Append(Result,
           std::array{E.Exx - Mean, E.Eyy - Mean, E.Ezz - Mean, E.Gxy, E.Gyz, E.Gzx,
                      Unloading * Stiffness(E.Eps3() - E.Eps1()), Stiffness(LargestShearStrain(History, P))});
    return Result;
}
} // namespace

TSvkPoint TSampleFiles::StressPointAt(std::int64_t Position) const
{
    // With 12 stress points per element, position 30 is point 6 of the third element in the list.
    // That list holds mesh indices, so the quotient must go through it and cannot be used as an
    // element index itself.
    const int PerElement = Mesh.Mesh().ElementType().NrStressPoints;
    return Mesh.Mesh()
        .Element(Mesh.Elements()[Position / PerElement])
        .StressPoint(int(Position % PerElement))
        .Coord();
}

double TSampleFiles::RoughFactorAt(std::int64_t Position) const
{
    // The factor is taken at the element's centre, so all stress points of one element share it.
    const int Element = Mesh.Elements()[Position / Mesh.Mesh().ElementType().NrStressPoints];
    return Mesh.RoughFactor(Mesh.Mesh().Element(Element).CenterPoint());
}

const TDrawnCluster& TSampleFiles::ClusterOfStressPoint(std::int64_t Position) const
{
    return Model.Clusters[Mesh.Mesh().ClusterOf(
        Mesh.Elements()[Position / Mesh.Mesh().ElementType().NrStressPoints])];
}

void TSampleFiles::WriteMovements(TBlockWriter& Writer, const THistory& History) const
{
    const TClosedForm& Exact = History.back();
    using TMovement = TSvkPoint (TClosedForm::*)(const TSvkPoint&) const;
    // Positions count from 0 and node numbers from 1, hence the + 1 for both the factor and the
    // coordinates.
    const auto AtNode = [&](const TClosedForm& Step, TMovement Movement, std::int64_t Position) {
        return Mesh.MovementFactor(int(Position) + 1) * (Step.*Movement)(Mesh.Coord(int(Position) + 1));
    };
    const auto AtNodes = [&](TMovement Movement) {
        return Vectors(Is3D(), Mesh.NodeCount(),
                       [&](std::int64_t Position) { return AtNode(Exact, Movement, Position); });
    };
    if (HasOlderBlocks && !Is3D()) {
        // After a part that nobody reads.
        std::vector<double> Both(2 * std::size_t(Mesh.NodeCount()));
        Append(Both, AtNodes(&TClosedForm::IncrementalDisplacement));
        Append(Both, AtNodes(&TClosedForm::TotalDisplacement));
        Writer.Write("DISPE0T", Both);
    } else {
        Writer.Write("DUTOT__", AtNodes(&TClosedForm::IncrementalDisplacement));
        Writer.Write("UTOT___", AtNodes(&TClosedForm::TotalDisplacement));
    }
    Writer.Write("UTOTPH_", AtNodes(&TClosedForm::SumDisplacement));
    if (Exact.Phase().IsUpdatedMesh && !Is3D()) // where the nodes are now
        Writer.Write("PHICUSM", Vectors(false, Mesh.NodeCount(), [&](std::int64_t Position) {
                         return Mesh.Coord(int(Position) + 1) +
                                AtNode(Exact, &TClosedForm::SumDisplacement, Position);
                     }));
    Writer.Write("DUTOTPH", AtNodes(&TClosedForm::PhaseDisplacement));
    // Velocities, accelerations and their extremes exist only for dynamic phases; the other kinds
    // end with the displacements.
    if (!Exact.Phase().IsDynamic())
        return;

    const auto Velocities = AtNodes(&TClosedForm::Velocity),
               Accelerations = AtNodes(&TClosedForm::Acceleration);
    if (Is3D() && !HasOlderBlocks) {
        // The same against the bottom, which rests.
        for (const char* Name : {"VELOCIN", "VELOCIR"})
            Writer.Write(Name, Velocities);
        for (const char* Name : {"ACCELEN", "ACCELER"})
            Writer.Write(Name, Accelerations);
    } else {
        std::vector<double> Both(Velocities.begin(), Velocities.end());
        Append(Both, Accelerations);
        Writer.Write("VELACC1", Both);
    }

    // Both extremes of X and Y, in 3D totals also of Z, then the greatest length.
    const auto WriteExtremes = [&](const char* Name, TMovement Movement, bool IsOfPhase) {
        // The first state of a phase's span belongs to the phase before it, so its own movement
        // would be measured from another start. It counts as zero instead, which makes rest part
        // of the extremes. The test compares addresses, so it relies on Extremes passing the
        // elements of the span themselves.
        const std::span<const TClosedForm> Steps = IsOfPhase ? SincePhaseStart(History) : History;
        const auto ExtremesAt = [&](std::int64_t Position) {
            return Extremes(Steps, [&](const TClosedForm& Step) {
                const bool IsAtRest = IsOfPhase && &Step == &Steps.front();
                const TSvkPoint V = IsAtRest ? TSvkPoint() : AtNode(Step, Movement, Position);
                return std::array{V.X, V.Y, V.Z, V.GetLength()};
            });
        };
        const auto All = Tabulate(Mesh.NodeCount(), toByPlace, ExtremesAt);
        std::vector<double> Values;
        // Each node has 8 values: least and greatest of X, Y, Z and length. The first 4 or 6 are
        // kept, then the last one, so a node takes 5 values, or 7 for totals in 3D. The least
        // length is dropped.
        for (std::size_t First = 0; First < All.size(); First += 8) {
            Append(Values, std::span(&All[First], Is3D() && !IsOfPhase ? 6 : 4));
            Values.push_back(All[First + 7]);
        }
        Writer.Write(Name, Values);
    };
    WriteExtremes("UEXTRCA", &TClosedForm::TotalDisplacement, false);
    WriteExtremes("UEXTRPH", &TClosedForm::PhaseDisplacement, true);
    WriteExtremes("VEXTRCA", &TClosedForm::Velocity, false);
    WriteExtremes("VEXTRPH", &TClosedForm::Velocity, true);
    WriteExtremes("AEXTRCA", &TClosedForm::Acceleration, false);
    WriteExtremes("AEXTRPH", &TClosedForm::Acceleration, true);
}

// The result is the largest absolute excess pressure, already scaled by roughness. It is 0 if none
// of the clusters exists in this phase.
double TSampleFiles::WriteStresses(TBlockWriter& Writer, const THistory& History) const
{
    const TClosedForm& Exact = History.back();
    const std::int64_t Count = Mesh.StressPointCount();
    const auto Values = [&](auto Value) {
        return Tabulate(Count, toByPlace, [&](std::int64_t Position) {
            return RoughFactorAt(Position) * (Exact.*Value)(StressPointAt(Position));
        });
    };
    const auto WriteVectors = [&](const char* Name, auto Vector) {
        Writer.Write(Name, Vectors(Is3D(), Count, [&](std::int64_t Position) {
                         return RoughFactorAt(Position) * (Exact.*Vector)(StressPointAt(Position));
                     }));
    };

    // Computed before any block is written because it is used three times: in SOILSTP or SIG_WP0,
    // and for the result.
    const auto Excess = Values(&TClosedForm::ExcessPorePressure);
    if (Is3D() && HasOlderBlocks && Mesh.Mesh().ElementType().Family == efWedge)
        WriteNodeStresses(Writer, Exact);
    else if (Is3D()) {
        // Tabulated by value, all Sxx come first, then all Syy and so on. Each component is thus
        // one run of Count values and can be written as a slice: Szz starts at 2 * Count. The
        // names must keep the order of the array.
        const auto Stresses = Tabulate(Count, toByValue, [&](std::int64_t Position) {
            const TStressRec S = Exact.EffectiveStress(StressPointAt(Position));
            return Scaled(RoughFactorAt(Position), std::array{S.Sxx, S.Syy, S.Szz, S.Sxy, S.Syz, S.Szx});
        });
        constexpr const char* Names[] = {"SIG_XX0", "SIG_YY0", "SIG_ZZ0", "SIG_XY0", "SIG_YZ0", "SIG_ZX0"};
        for (std::size_t Index = 0; Index < std::size(Names); ++Index)
            Writer.Write(Names[Index], std::span<const double>(Stresses).subspan(Index * Count, Count));
    } else
        Writer.Write("SOILSTP", Tabulate(Count, toByValue, [&](std::int64_t Position) {
                         const TStressRec S = Exact.EffectiveStress(StressPointAt(Position));
                         // Szz comes after Sxy here, unlike in the 3D blocks, and the excess
                         // pressure is the fifth value of each point. It is not scaled again, as
                         // Excess already contains the factor.
                         const auto [XX, YY, XY, ZZ] =
                             Scaled(RoughFactorAt(Position), std::array{S.Sxx, S.Syy, S.Sxy, S.Szz});
                         return std::array{XX, YY, XY, ZZ, Excess[Position]};
                     }));
    if (Is3D())
        Writer.Write("SIG_WP0", Excess);
    Writer.Write("WPINIT_", Values(&TClosedForm::SteadyPorePressureWithSuction));
    Writer.Write("PHWPACT", Values(&TClosedForm::ActivePorePressure));
    Writer.Write("DSATURA", Values(&TClosedForm::Saturation));
    Writer.Write("SATEFFE", Values(&TClosedForm::EffectiveSaturation));
    Writer.Write("RELPERM", Values(&TClosedForm::RelativePermeability));
    WriteVectors("KXKYRES", &TClosedForm::Permeability);

    if (Model.RecordsHistory) {
        const auto WriteExtremes = [&](const char* Name, std::span<const TClosedForm> Steps) {
            Writer.Write(Name, Tabulate(Count, toByPlace, [&](std::int64_t Position) {
                             return Scaled(
                                 RoughFactorAt(Position),
                                 Extremes(Steps, [P = StressPointAt(Position)](const TClosedForm& Step) {
                                     return std::array{Step.ExcessPorePressure(P)};
                                 }));
                         }));
        };
        WriteExtremes("EPPEXTR", History);
        WriteExtremes("EPPEXTP", SincePhaseStart(History));
    }
    if (Exact.Phase().CalcType == TSamplePhase::Consolidation)
        WriteVectors("FLOWEPP", &TClosedForm::ExcessPressureFlow);
    double Largest = 0;
    // The blocks above contain every stress point, but soil that does not exist in this phase must
    // not determine the maximum.
    for (std::int64_t Position = 0; Position < Count; ++Position)
        if (ClusterOfStressPoint(Position).Exists(Exact.Phase().Parts))
            Largest = std::max(Largest, std::abs(Excess[Position]));
    return Largest;
}

void TSampleFiles::WriteNodeStresses(TBlockWriter& Writer, const TClosedForm& Exact) const
{
    const int PerElement = Mesh.Mesh().ElementType().NrNodes;
    const auto Write = [&](const char* Name, auto Choose) {
        // Each element has its own record for each of its nodes, so a node shared by several
        // elements occurs several times. The stress is taken a hundred-thousandth of the way from
        // the node to the centre, which puts the point inside the element whose record it is.
        Writer.Write(
            Name, Tabulate(std::ssize(Mesh.Elements()) * PerElement, toByPlace, [&](std::int64_t Pos) {
                const TSoilElem Element = Mesh.Mesh().Element(Mesh.Elements()[Pos / PerElement]);
                constexpr double Inwards = 1e-5;
                // Two layers have different stresses where they meet.
                return Scaled(
                    Mesh.RoughFactor(Element.CenterPoint()),
                    Choose(Exact.EffectiveStress((1 - Inwards) * Element.Node(int(Pos % PerElement)).Coord() +
                                                 Inwards * Element.CenterPoint())));
            }));
    };
    Write("FSNSTRS", [](const TStressRec& S) { return std::array{S.Sxx, S.Syy, S.Szz}; });
    Write("FSSSTRS", [](const TStressRec& S) { return std::array{S.Sxy, S.Syz, S.Szx}; });
}

void TSampleFiles::WritePlasticPoints(TBlockWriter& Writer, const THistory& History) const
{
    // Without a recorded history only the current state is looked at, so the flags then tell no
    // more than the current code.
    const std::span<const TClosedForm> Steps =
        std::span(History).last(Model.RecordsHistory ? History.size() : 1);
    // Soil that is absent or linear elastic gets code 0. Both are looked up for the step in
    // question, because a cluster may exist or have another material in only some of the phases.
    const auto SoilCode = [&](const TClosedForm& Step, std::int64_t Position) {
        const TDrawnCluster& Cluster = ClusterOfStressPoint(Position);
        const bool CanYield = Cluster.Exists(Step.Phase().Parts) &&
                              Model.Soils()[Cluster.SoilIn(Step.Phase().Parts)].Model != smvLinearElastic;
        return CanYield ? Step.PlasticPoint(StressPointAt(Position)) : 0;
    };
    // Wall is dereferenced without a test, so it must be set whenever there are stress points of
    // interfaces. Without such points this is not called.
    const auto InterfaceCode = [&](const TClosedForm& Step, const TSvkPoint& P) {
        return Step.Phase().Parts.Has(Structures.Wall->Part) ? Step.WallTraction(P).Plasticity : 0;
    };
    // Whether it has failed, been in tension, on the cap, or hardening.
    const auto Flags = [&](int CodeNow, const auto& CodeIn) {
        std::array<int, 4> Result{};
        for (const TClosedForm& Step : Steps) {
            const int Code = &Step == &Steps.back() ? CodeNow : CodeIn(Step);
            // Code 4 sets two flags, cap and hardening. A point that had codes 0, 1 and 4 ends
            // with 1, 0, 1, 1. Flags are never cleared, so a point that has failed once stays
            // marked.
            Result = {Result[0] || Code == 1, Result[1] || Code == 2, Result[2] || Code == 3 || Code == 4,
                      Result[3] || Code >= 4};
        }
        return Result;
    };

    // The interfaces' stress points follow those of the soil.
    const std::int64_t Count = Mesh.StressPointCount();
    const std::vector<TPlace> Points = Structures.InterfaceStressPoints();
    // The codes of the current step are kept, as both history blocks below reuse them for their
    // last step. Interfaces are found there at Count plus their own position.
    const auto Codes = Tabulate(Count + std::ssize(Points), toByPlace, [&](std::int64_t Position) {
        return Position < Count ? SoilCode(Steps.back(), Position)
                                : InterfaceCode(Steps.back(), Points[Position - Count].P);
    });
    Writer.Write("PLASGPS", Codes);
    Writer.Write("IPLHIST", Tabulate(Count, toByPlace, [&](std::int64_t Position) {
                     return Flags(Codes[Position],
                                  [&](const TClosedForm& Step) { return SoilCode(Step, Position); });
                 }));
    if (Model.RecordsHistory && !Is3D())
        Writer.Write("IPLIHIS", Tabulate(std::ssize(Points), toByPlace, [&](std::int64_t Position) {
                         const auto All = Flags(Codes[Count + Position], [&](const TClosedForm& Step) {
                             return InterfaceCode(Step, Points[Position].P);
                         });
                         return std::array{All[0], All[1]};
                     }));
}

void TSampleFiles::WriteSoilState(TBlockWriter& Writer, const THistory& History) const
{
    const TSampleParts& Parts = History.back().Phase().Parts;
    const std::int64_t Count = Mesh.StressPointCount();
    const auto SoilAt = [&](std::int64_t Position) -> const TSampleSoil& {
        return Model.Soils()[ClusterOfStressPoint(Position).SoilIn(Parts)];
    };
    // This asks for all soils of the model, not for those in the current phase. Whether a block is
    // present therefore does not change from one step to the next.
    const auto Uses = [&](const auto& Test) { return std::ranges::any_of(Model.Soils(), Test); };
    Writer.Write("E__C___", Tabulate(Count, toByPlace, [&](std::int64_t Position) {
                     return std::array{SoilAt(Position).YoungsModulus, SoilAt(Position).Cohesion};
                 }));

    if (Uses([](const TSampleSoil& Soil) { return Soil.CapShape > 0; })) {
        // The block covers all points, also those of soils without a cap. The value is the highest
        // cap stress in the history, so it does not fall on unloading.
        Writer.Write("CAMDPMD", Tabulate(Count, toByPlace, [&](std::int64_t Position) {
                         return RoughFactorAt(Position) *
                                Extremes(History, [P = StressPointAt(Position)](const TClosedForm& Step) {
                                    return std::array{Step.CapStress(P)};
                                })[1];
                     }));
        // Unloading is three times as stiff as first loading, so two thirds of the strain stay.
        Writer.Write("DUNCANH", Tabulate(Count, toByPlace, [&](std::int64_t Position) {
                         const TSoilModelValue Kind = SoilAt(Position).Model;
                         return Kind == smvHardeningSoil || Kind == smvHSSmall
                                    ? 2. / 3 * LargestShearStrain(History, StressPointAt(Position))
                                    : 0;
                     }));
    }
    if (Uses([](const TSampleSoil& Soil) { return Soil.Model == smvAnisotropicShearStrength; }))
        Writer.Write(
            "ADPSTVA", Tabulate(Count, toByPlace, [&](std::int64_t Position) {
                if (SoilAt(Position).Model != smvAnisotropicShearStrength)
                    return std::array{0., 0.};
                // The plastic shear strain, and how much of the strength it mobilizes.
                constexpr double AtFailure = 0.03;
                // The mobilized share is 2 * sqrt(x) / (1 + x), with x the strain over that at
                // failure. A largest shear strain of 0.015 gives a strain of 0.0075, x = 0.25 and
                // a share of 0.8. It peaks at 1 for x = 1 and falls again beyond that.
                const double Strain = LargestShearStrain(History, StressPointAt(Position)) / 2;
                return std::array{Strain, 2 * std::sqrt(Strain / AtFailure) / (1 + Strain / AtFailure)};
            }));

    if (!Uses([&](const TSampleSoil& Soil) { return StateParameterCount(Soil, Is3D()) > 0; }))
        return;
    // The parameters themselves are packed without gaps, and points without any are skipped.
    // Finding those of one point takes these counts per cluster and the knowledge of which
    // clusters exist.
    Writer.Write(
        "CLUSINF", Tabulate(Model.Clusters, [&](const TDrawnCluster& Cluster) {
            const int Soil = Cluster.SoilIn(Parts);
            return std::array{Model.NumberOfSoil(Soil), StateParameterCount(Model.Soils()[Soil], Is3D()), 0};
        }));
    std::vector<double> Values;
    // This order of positions is the only link between values and points, so the condition has to
    // agree with the counts in CLUSINF.
    for (std::int64_t Position = 0; Position < Count; ++Position)
        if (ClusterOfStressPoint(Position).Exists(Parts) && StateParameterCount(SoilAt(Position), Is3D()) > 0)
            Append(Values, StateParameters(SoilAt(Position), History, StressPointAt(Position)));
    Writer.Write(HasOlderBlocks && Is3D() ? "FSUSRSL" : "STVARAL", Values);
}

void TSampleFiles::WriteVolumes(TBlockWriter& Writer, const TClosedForm& Exact) const
{
    const std::size_t Count = Model.Clusters.size();
    // Changes has two halves, first the phase and then the total, so cluster Index is found at
    // Index and at Count + Index.
    std::vector<double> Volumes(Count), Changes(2 * Count); // relative: in the phase, then since the start
    for (const int Index : Mesh.Elements()) {
        const TSoilElem Element = Mesh.Mesh().Element(Index);
        const double Volume = Element.Det() * (Is3D() ? 1 : 0.5); // in 2D an area, also when axisymmetric
        Volumes[Element.ClusterIndex()] += Volume;
        if (!Model.RecordsHistory)
            continue;
        const auto Change = [&](const TStrainRec& E) { return Volume * (E.Exx + E.Eyy + E.Ezz); };
        // The strain at the centre stands for the whole element and is weighted by its volume.
        // Volumes of 2 and 6 with strains of -0.01 and -0.03 add up to -0.2, which the division
        // below turns into -0.025 for the cluster.
        Changes[Element.ClusterIndex()] += Change(Exact.PhaseStrain(Element.CenterPoint()));
        Changes[Count + Element.ClusterIndex()] += Change(Exact.TotalStrain(Element.CenterPoint()));
    }
    // The remainder maps both halves to the same volume. A cluster without elements has volume 0
    // and keeps a change of 0 instead of a division by zero.
    for (std::size_t Index = 0; Index < Changes.size(); ++Index)
        if (const double Volume = Volumes[Index % Count]; Volume > 0)
            Changes[Index] /= Volume;
    Writer.Write("V0CLUST", Volumes);
    if (Model.RecordsHistory)
        Writer.Write("DVOLCLU", Changes);
}
