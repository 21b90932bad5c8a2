#pragma once

#include "builders/VisualizationBase.h"
#include "builders/structures/ViewStructures.h"

// The builder of the structures view of a 3D project.
class TVisualizationStructures : public TVisualizationBase
{
public:
    TVisualizationStructures(TOutputProjectManager& ProjectManager, const TViewParts& Parts,
                             const TViewStructures& Structures)
        : TVisualizationBase(ProjectManager, Parts), FStructures(Structures)
    {
    }

    bool CanDisplayScanline() const { return false; }
    bool IsStructureVisible(const TStructure& Structure) const override
    {
        return FStructures.Has(Structure.GlobalID) && TVisualizationBase::IsStructureVisible(Structure);
    }

protected:
    std::optional<TDisplayedRange> FindRange(const TPlotContext& Context) override
    {
        return Context.Values.Range({TValueSource::EnabledStructureNodes});
    }
    void DoDrawPlot(const TPlotContext& Context) override;

private:
    const TViewStructures& FStructures;
};
