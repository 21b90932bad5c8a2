#pragma once

#include "visualization/settings/DisplayManager.h"

// The display manager of structure views.
class TDisplayManagerStructures final : public TDisplayManager
{
public:
    // Shows what Source (may be null) shows, or the nearest quantity that these structures have.
    TDisplayManagerStructures(const TDisplayManager* Source, const TDisplayManProjectData& ProjectData,
                              const TModelComponentSet& ShownTypes);

    // Shows Entry or the first of its alternatives that suits the structures, else their total displacements.
    void ChooseStructureDisplayType(const TReportInformation& Entry);
    void SetPlotTypes() override { OfferPlotTypes(); }

private:
    void OfferPlotTypes();
};

// The display manager of views of the structures in a cross section.
class TDisplayManagerCSStructures final : public TDisplayManager
{
public:
    // As for structure views, but the caller calls SetPlotTypes.
    TDisplayManagerCSStructures(const TDisplayManager* Source, const TDisplayManProjectData& ProjectData,
                                const TModelComponentSet& ShownTypes);

    // Shows Entry or the first of its alternatives that suits the structures, else the deformed mesh.
    void ChooseStructureDisplayType(const TReportInformation& Entry);
    void SetPlotTypes() override;
    bool IsDisplacement() const override;
};
