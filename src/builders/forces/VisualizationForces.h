#pragma once

#include "builders/forces/BodyForcePlot.h"
#include "builders/model2d/VisualizationModel2D.h"
#include "builders/model3d/VisualizationModel3D.h"

// The builder of a forces view: the picture of a model view, and the forces on its shown soil.
template <typename TModelBuilder> class TVisualizationForces final : public TModelBuilder
{
public:
    using TModelBuilder::TModelBuilder;

    const TBodyForces& Forces() const { return FPlot.Forces(); }

    // The plot has the loads that act on the body, to the scale of the other forces.
    bool IsStructureVisible(const TStructure& Structure) const override
    {
        return !TStructureTypeSet{fsPointLoad, fsLineLoad, fsDistLoad, fsWDistLoad}.Has(
                   Structure.StructureType()) &&
               TModelBuilder::IsStructureVisible(Structure);
    }

private:
    TContourTypeArray WantedQuantities() const override { return ForceQuantities(); }
    std::optional<TDisplayedRange> FindRange(const TPlotContext& Context) override
    {
        return FPlot.Update(Context, this->DisplayManager());
    }
    void DoDrawPlot(const TPlotContext& Context) override
    {
        TModelBuilder::DoDrawPlot(Context);
        FPlot.Draw(Context);
    }

    TBodyForcePlot FPlot;
};

using TVisualizationForces2D = TVisualizationForces<TVisualizationModel2D>;
using TVisualizationForces3D = TVisualizationForces<TVisualizationModel3D>;
