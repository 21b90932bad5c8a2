/*
 * Reads stresses at the nodes of soil elements, interpolates between them and turns them into
 * tractions on a surface. TElementStresses reads its nodes once, when it is built, so At can then
 * be called for many points without going back to the results.
 */
#include "forces/ElementStresses.h"

#include "core/math/Traction.h"
#include "results/SoilResultPoint.h"

bool HasStresses(const TResultData& Results)
{
    const TDataModel& Model = Results.Model();
    const TCallTypeSet Calculated{catCalculationResults, catCalculationResultsPhase, catCurveResults,
                                  catPreviewIntermediateResults};
    const TProjectType Project = Model.GenInfo.ProjectType;
    return Calculated.Has(Model.CallType) && Project != ptSorvik2DFlow && Project != ptSorvik3DVarmon &&
           Model.CalcInfo.CalcMode2D() != cmFlow;
}

TSoilStress TSoilStress::At(const TResultData& Results, const TResultEntity& Entity, bool IsSmoothed)
{
    const TSoilResultPoint Point(Results, Entity, {.IsSmoothed = IsSmoothed, .InStorageUnits = true});
    return {Point.Stress().AsTensor(), Point.IsDry() ? 0 : Point.Scalar(ctPActive)};
}

TSvkPoint TSoilStress::EffectiveTraction(const TSvkPoint& N) const
{
    return Traction(Effective, N);
}

TElementStresses::TElementStresses(const TResultData& Results, int Element, bool IsSmoothed,
                                   const TShapeData* Side)
{
    // Nodes that aren't read keep zero stress. With a side given, At is therefore right only where
    // the shape functions of the other nodes vanish.
    const auto Read = [&](int Local) {
        FNodes[Local] = TSoilStress::At(Results, TResultEntity::SoilNode(Element, Local), IsSmoothed);
    };
    if (Side)
        std::ranges::for_each(Side->NodeIndices, Read);
    else
        for (int Local = 0; Local < Results.Model().Mesh.ElementType().NrNodes; ++Local)
            Read(Local);
}

TSoilStress TElementStresses::At(const TShapeArray& Weights) const
{
    using T = TSymmetricTensor;
    TSoilStress Sum;
    // FNodes has room for as many nodes as a shape array has entries; those the element type lacks
    // hold zero and add nothing.
    for (std::size_t Node = 0; Node < FNodes.size(); ++Node) {
        if (std::abs(Weights[Node]) < NegligibleWeight)
            continue;
        // Each entry is interpolated by itself: weights of 0.25 and 0.75 on XX values of -100 and
        // -200 give -175.
        for (double T::*Entry : {&T::XX, &T::YY, &T::ZZ, &T::XY, &T::YZ, &T::ZX})
            Sum.Effective.*Entry += Weights[Node] * FNodes[Node].Effective.*Entry;
        Sum.PActive += Weights[Node] * FNodes[Node].PActive;
    }
    return Sum;
}
