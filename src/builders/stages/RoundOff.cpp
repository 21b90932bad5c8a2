#include "builders/stages/RoundOff.h"

#include "builders/PlotContext.h"
#include "core/math/FieldSize.h"
#include "materials/Material.h"
#include "results/SoilResultPoint.h"
#include "storage/quantities/QuantityFacts.h"

namespace {

// Only the groups that the quantity itself needs are sure to be loaded.
constexpr std::pair<TResultGroup, TResultBuffer> Stresses[] = {{rgStresses, rbStress},
                                                               {rgSteadyPorePressure, rbPSteadyWithSuction},
                                                               {rgExcessPorePressure, rbPExcess},
                                                               {rgActivePorePressure, rbPActivePhase}};

// How large the numbers are that a quantity is made of, over the whole mesh and in storage units. Rounding
// errors are relative to it. Values of Spread are to be told from them; 0 if that needs no look at the
// results.
double SizeOfField(const TResultData& Results, TContourType Quantity, double Spread)
{
    const TDataModel& Model = Results.Model();
    const TQuantityFacts& Facts = FactsOf(Quantity);
    const TContourType Whole = Facts.Vector == ctUndefined ? Quantity : Facts.Vector;
    if (Facts.UnitType == utDeformation)
        return Model.Mesh.Bounds().Diagonal();
    if (Facts.UnitType == utStrain)
        return 1;
    if (Facts.UnitType == utStress) {
        const double Usual = UsualPressure(Model); // stresses are not millions of times larger
        if (Usual > 0 && Spread > 1e-6 * Usual)
            return 0;
        double Largest = Usual;
        for (const auto& [Group, Buffer] : Stresses)
            if (Facts.Results.Has(Group))
                Largest = std::max(Largest, FieldSize(Results.Values(Buffer)));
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
        return FieldSize(Results.Values(rbAccelerations)) / Model.GenInfo.Gravity;
    const std::optional<TResultBuffer> Vectors = VectorBufferOf(Whole);
    return Vectors ? FieldSize(Results.Values(*Vectors)) : 0;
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
