#pragma once

#include "visualization/settings/DisplayManagerModel.h"

// The display manager of views of a cut through the soil. A plane offers the plot types of a model view
// except iso-surfaces; a line offers distributions and principal directions.
class TDisplayManagerCrossSection final : public TDisplayManagerModel
{
public:
    // Shows what Source (may be null) shows if this type of cut can, else the total displacements.
    TDisplayManagerCrossSection(const TDisplayManager* Source, const TDisplayManProjectData& ProjectData);

    // For a document that has loaded another cut. Call SetPlotTypes next.
    void SetCrossSectionType(TCrossSectionType Value) { FCrossSectionType = Value; }
    // Also replaces the deformed mesh, which a text command or a stored view may ask for.
    void SetPlotTypes() override;
    bool IsScalable() const override { return !IsConnectivityPlot() && TDisplayManagerModel::IsScalable(); }

private:
    TPlotTypeOffer PlotTypeOffer() const override;

    TCrossSectionType FCrossSectionType;
};
