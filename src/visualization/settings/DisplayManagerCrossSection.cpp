/*
 * Picks the quantity and the plot types for a view of a cut through the soil. On construction, the
 * source view's quantity is resolved for the project and handed to the base class as the starting
 * entry. SetPlotTypes later runs the base class's version, which calls back into PlotTypeOffer
 * here to narrow the choice by the kind of cut.
 */
#include "visualization/settings/DisplayManagerCrossSection.h"

#include "catalogue/PlotTypeFacts.h"
#include "catalogue/ReportCatalogue.h"
#include "visualization/settings/PlotTypeOffers.h"

namespace {

const TReportInformation& InitialEntry(const TDisplayManager* Source, const TDisplayManProjectData& Project)
{
    if (Source && !Source->IsDeformedMesh()) {
        const TReportInformation& Entry =
            TDisplayManagerModel::ResolveDisplayType(Source->DisplayType(), Project);
        // Resolving ends at the connectivity plot when nothing else fits, so that result counts
        // only if Source showed it itself.
        if (Entry.ID != riConnectivityPlot || Source->IsConnectivityPlot())
            return Entry;
    }
    return TDisplayManagerModel::ResolveDisplayType(ReportCatalogue()[riTotalDisplacements], Project);
}

} // namespace

TDisplayManagerCrossSection::TDisplayManagerCrossSection(const TDisplayManager* Source,
                                                         const TDisplayManProjectData& ProjectData)
    : TDisplayManagerModel(TFlagManager::TKind::CrossSection, InitialEntry(Source, ProjectData), Source,
                           ProjectData),
      FCrossSectionType(ProjectData.CrossSectionType)
{
}

void TDisplayManagerCrossSection::SetPlotTypes()
{
    // Must precede the base call, which derives its offer from the current quantity.
    if (IsDeformedMesh())
        SetDisplayType(ReportCatalogue()[riTotalDisplacements]);
    TDisplayManagerModel::SetPlotTypes();
}

TPlotTypeOffer TDisplayManagerCrossSection::PlotTypeOffer() const
{
    const bool IsOnlyOnCuts = !DisplayType().CrossSectionModeSet.Has(cstNone);
    const TPlotTypeOffer InModel = IsOnlyOnCuts ? TPlotTypeOffer{{ptContourLines, ptShadings}, ptShadings}
                                                : TDisplayManagerModel::PlotTypeOffer();
    if (FCrossSectionType != cst2D && FCrossSectionType != cst3DLine)
        return {InModel.PlotTypes - TPlotTypes{ptIsoAreas}, InModel.Default};
    if (!DisplayType().HasScalar() || DisplayType().HasPlasticPoints() || Is3AxesPrincipalDirections())
        return InModel;

    // Of the model's offer, only plot types with directions survive on a line; the two
    // distributions are added whatever the model offers.
    return {TPlotTypes{ptDistribution, ptDistributionOpen} |
                (InModel.PlotTypes & PlotTypesWith(TPlotTrait::HasDirections)),
            ptDistribution};
}
