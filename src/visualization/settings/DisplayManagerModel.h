#pragma once

#include "visualization/settings/DisplayManager.h"

struct TPlotTypeOffer;

// The display manager of model views.
class TDisplayManagerModel : public TDisplayManager
{
public:
    // Shows what Source shows if a model view can, else DisplayType, else the connectivity plot. Both may be
    // null. Call SetPlotTypes next.
    TDisplayManagerModel(const TReportInformation* DisplayType, const TDisplayManager* Source,
                         const TDisplayManProjectData& ProjectData);

    // The entry that a view of this project's soil shows when it is asked for Entry.
    static const TReportInformation& ResolveDisplayType(const TReportInformation& Entry,
                                                        const TDisplayManProjectData& ProjectData);
    void SetPlotTypes() override;
    // Always where a node has one value for all its elements.
    bool IsSmoothed() const override;

protected:
    // Shows Entry as it is.
    TDisplayManagerModel(TFlagManager::TKind FlagKind, const TReportInformation& Entry,
                         const TDisplayManager* Source, const TDisplayManProjectData& ProjectData);
    // What SetPlotTypes offers for the quantity.
    virtual TPlotTypeOffer PlotTypeOffer() const;
};

// The display manager of force views. Their flags choose what is drawn, so they offer no plot types.
class TDisplayManagerForces final : public TDisplayManagerModel
{
public:
    TDisplayManagerForces(const TReportInformation* DisplayType, const TDisplayManager* Source,
                          const TDisplayManProjectData& ProjectData);

    void SetPlotTypes() override { SetAvailablePlotTypes({}, ptNone); }
    bool IsScalable() const override { return true; }
    // That of the distributions, unless only the resultants are shown.
    TScaleGroup GetScaleGroup() const override;
};

// The display manager of work-plane views: no plot types that look into the volume.
class TDisplayManagerWorkplane final : public TDisplayManagerModel
{
public:
    using TDisplayManagerModel::TDisplayManagerModel;

    void SetPlotTypes() override;
};
