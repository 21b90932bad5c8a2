#include "builders/stages/RoundOff.h"

#include "builders/PlotContext.h"
#include "core/tasks/Tasks.h"
#include "materials/Material.h"
#include "results/SoilResultPoint.h"
#include "storage/quantities/QuantityFacts.h"

#include <mutex>

namespace {

// Only the groups that the quantity itself needs are sure to be loaded.
constexpr std::pair<TResultGroup, TResultBuffer> Stresses[] = {{rgStresses, rbStress},
                                                               {rgSteadyPorePressure, rbPSteadyWithSuction},
                                                               {rgExcessPorePressure, rbPExcess},
                                                               {rgActivePorePressure, rbPActivePhase}};

double LargestOf(std::span<const double> Values)
{
    std::mutex Lock;
    double Largest = 0;
    ParallelFor(
        std::ssize(Values),
        [&](std::int64_t First, std::int64_t End) {
            double LargestHere = 0;
            for (const double Value : Values.subspan(First, End - First))
                if (const double Size = std::abs(Value); Size > LargestHere && Size < HUGE_VAL)
                    LargestHere = Size;
            const std::lock_guard Guard(Lock);
            Largest = std::max(Largest, LargestHere);
        },
        10'000);
    return Largest;
}

// How large the numbers are that a quantity is made of, over the whole mesh and in storage units. Rounding
// errors are relative to it. Values of Spread are to be told from them; 0 if that needs no look at the
// results.
double SizeOfField(const TResultData& Results, TContourType Quantity, double Spread)
{
    const TDataModel& Model = Results.Model();
    const double Length = Model.Mesh.Bounds().Diagonal();
    const TQuantityFacts& Facts = FactsOf(Quantity);
    const TContourType Whole = Facts.Vector == ctUndefined ? Quantity : Facts.Vector;
    if (Facts.UnitType == utDeformation)
        return Length;
    if (Facts.UnitType == utStrain)
        return 1;
    if (Facts.UnitType == utStress) {
        // The pressure of water as deep as the model is large. Stresses are not millions of times larger.
        const double Usual = Model.GenInfo.WWater * Length;
        if (Usual > 0 && Spread > 1e-6 * Usual)
            return 0;
        double Largest = Usual;
        for (const auto& [Group, Buffer] : Stresses)
            if (Facts.Results.Has(Group))
                Largest = std::max(Largest, LargestOf(Results.Values(Buffer)));
        return Largest;
    }
    if (Whole == ctActualPermability) // it follows from materials that may differ as much
        return 0;
    if (Facts.UnitType == utFlowField) { // the flow at a gradient of 1
        double Largest = 0;
        for (const TCluster& Cluster : Model.Clusters)
            for (const TMatPropKind Permeability : {ppPermPrimaryHorizontal, ppPermVertical})
                if (Cluster.Material)
                    Largest = std::max(Largest,
                                       Cluster.Material->ValueIn(Model.GenInfo.StorageUnits, Permeability));
        return Largest;
    }
    if (Whole == ctAgtot)
        return LargestOf(Results.Values(rbAccelerations)) / Model.GenInfo.Gravity;
    const std::optional<TResultBuffer> Vectors = VectorBufferOf(Whole);
    return Vectors ? LargestOf(Results.Values(*Vectors)) : 0;
}

} // namespace

double RoundOffOf(const TPlotContext& Context, const TDisplayedRange& Range)
{
    if (Range.IsEmpty())
        return 0;
    const double UnitFactor = Context.DisplayedQuantity().UnitFactor(),
                 Spread = Range.MaxValue - Range.MinValue;
    const double RoundOff =
        RelativeFieldRoundOff * UnitFactor *
        SizeOfField(Context.ResultData, Context.DisplayManager.Quantity(), Spread / UnitFactor);
    return Spread <= RoundOff ? RoundOff : 0;
}
