/*
 * Decides what model, force and work-plane views show and which plot types they offer. A
 * constructor first settles on one entry, taken from the source view or the requested display
 * type, and passes it to the base class. ResolveDisplayType does the fitting for soil views: it
 * swaps an entry that the project cannot show, then searches for an alternative that suits soil,
 * project and cut, with the connectivity plot as last resort. SetPlotTypes has to follow a change
 * of quantity, since the offer is computed from it.
 */
#include "visualization/settings/DisplayManagerModel.h"

#include "catalogue/EntryData.h"
#include "catalogue/PlotTypeFacts.h"
#include "catalogue/ReportCatalogue.h"
#include "storage/quantities/QuantityFacts.h"
#include "visualization/settings/PlotTypeOffers.h"

namespace {

bool ShowsResults(TCallType CallType)
{
    return CallType == catCalculationResults || CallType == catPreviewIntermediateResults;
}

// The entry that takes the place of one which this kind of project, or its soil models, cannot show.
const TReportInformation& Substitute(const TReportInformation& Entry, const TDisplayManProjectData& Project)
{
    // The checks run in order and the first match wins. The result is a catalogue entry or Entry
    // itself, so it must not outlive Entry.
    const TOutputReportInfoManager& Catalogue = ReportCatalogue();
    if (Entry.ID == riQuality3D && InfoOf(Project.ProjectType).Is2D)
        return Catalogue[riQuality2D];
    if (Entry.ID == riDeformedMesh && Project.ProjectType == ptSorvik2DFlow)
        return Catalogue[riGroundwaterFlow];
    if (Project.ProjectType == ptSorvik3DVarmon && ShowsResults(Project.CallType))
        return Catalogue[riConnectivityPlot]; // their results are those of the structures

    const TContourType Quantity = Entry.PrimaryContourType();
    const TSoilNeed Soil = FactsOf(Quantity).Soil;
    // Either of the two models is enough for a HardeningSoil quantity: with UsesCamClayModel false
    // and UsesSofteningModel true the entry stays, and with both false it becomes the deformed
    // mesh.
    const bool HasNoValues =
        (Soil == TSoilNeed::HardeningSoil && !Project.UsesCamClayModel && !Project.UsesSofteningModel) ||
        (Soil == TSoilNeed::SoilWithState && !Project.UsesUserDefinedModel) || Quantity == ctUndefined ||
        Quantity == ctNone;
    return HasNoValues ? Catalogue[riDeformedMesh] : Entry;
}

// Otherwise it is the last resort of a project that has nothing else to show.
bool IsConnectivityChosen(const TDisplayManager& View, const TReportInformation* Usual)
{
    // Only the project type and call type are filled in, so Usual is resolved as for a view
    // without a cut and without special soil models. If even that ends at the connectivity plot,
    // the view counts as having had no other choice.
    const TDisplayManProjectData Project{.ProjectType = View.ProjectType(), .CallType = View.CallType()};
    return View.DisplayType().ID == riConnectivityPlot && Usual &&
           TDisplayManagerModel::ResolveDisplayType(*Usual, Project).ID != riConnectivityPlot;
}

const TReportInformation& InitialModelEntry(const TReportInformation* DisplayType,
                                            const TDisplayManager* Source,
                                            const TDisplayManProjectData& Project)
{
    if (Source) {
        const TReportInformation& Entry =
            TDisplayManagerModel::ResolveDisplayType(Source->DisplayType(), Project);
        // The connectivity plot is carried over only if Source could have shown DisplayType
        // instead. With a null DisplayType it counts as not chosen, but the fallback below is then
        // the same plot.
        const bool IsChosen = Entry.ID != riConnectivityPlot || IsConnectivityChosen(*Source, DisplayType);
        // Such as velocities, when the next project has no dynamic phase.
        const bool IsMissing =
            DisplayType && Project.IsContourTypePresent && !HasData(Entry, Project.IsContourTypePresent);
        // Missing data can reject the entry only if there is a DisplayType to fall back to and a
        // function to ask.
        if (IsChosen && !IsMissing)
            return Entry;
    }
    return DisplayType ? TDisplayManagerModel::ResolveDisplayType(*DisplayType, Project)
                       : ReportCatalogue()[riConnectivityPlot];
}

const TReportInformation& InitialForcesEntry(const TReportInformation* DisplayType,
                                             const TDisplayManager* Source)
{
    // Taken over without ResolveDisplayType, so the entry is not fitted to the project's soil.
    if (Source)
        return Source->DisplayType();
    return DisplayType ? *DisplayType : ReportCatalogue()[riConnectivityPlot];
}

} // namespace

TDisplayManagerModel::TDisplayManagerModel(const TReportInformation* DisplayType,
                                           const TDisplayManager* Source,
                                           const TDisplayManProjectData& ProjectData)
    : TDisplayManagerModel(TFlagManager::TKind::Model, InitialModelEntry(DisplayType, Source, ProjectData),
                           Source, ProjectData)
{
}

TDisplayManagerModel::TDisplayManagerModel(TFlagManager::TKind FlagKind, const TReportInformation& Entry,
                                           const TDisplayManager* Source,
                                           const TDisplayManProjectData& ProjectData)
    : TDisplayManager(FlagKind, &Entry, Source, ProjectData)
{
}

const TReportInformation& TDisplayManagerModel::ResolveDisplayType(const TReportInformation& Entry,
                                                                   const TDisplayManProjectData& ProjectData)
{
    const TReportInformation* Found =
        Substitute(Entry, ProjectData).FindAlternative([&](const auto& Candidate) {
            return Candidate.StructureTypeSet.Has(fsSoil) &&
                   Candidate.IsAvailable(ProjectData.ProjectType, ProjectData.CallType) &&
                   Candidate.CrossSectionModeSet.Has(ProjectData.CrossSectionType);
        });
    return Found ? *Found : ReportCatalogue()[riConnectivityPlot];
}

TPlotTypeOffer TDisplayManagerModel::PlotTypeOffer() const
{
    if (DisplayType().HasPlasticPoints())
        return {{ptPlasticPoints}, ptPlasticPoints};
    return DisplayType().HasVector ? TPlotTypeOffer()
                                   : OfferFor(Quantity(), TPlotPlace::Model, {PlotTypeSet(), PlotType()});
}

void TDisplayManagerModel::SetPlotTypes()
{
    TPlotTypeOffer Offer = PlotTypeOffer();
    if (Is2DProject() && Offer.Default == ptFilterShading)
        Offer = {{ptSoilFill}, ptSoilFill}; // a 2D plot of mesh quality has no cutoff
    // Default is not adjusted: if it is removed here and the current plot type is not offered
    // either, the view ends at ptNone.
    if (Is2DProject())
        Offer.PlotTypes = Offer.PlotTypes - PlotTypesWith(TPlotTrait::Only3D);
    SetAvailablePlotTypes(Offer.PlotTypes, Offer.Default);
}

bool TDisplayManagerModel::IsSmoothed() const
{
    return SmoothMode || TPlotTypes{ptNodeLabels, ptIsoAreas, ptSingleIsoArea}.Has(PlotType());
}

TDisplayManagerForces::TDisplayManagerForces(const TReportInformation* DisplayType,
                                             const TDisplayManager* Source,
                                             const TDisplayManProjectData& ProjectData)
    : TDisplayManagerModel(TFlagManager::TKind::Forces, InitialForcesEntry(DisplayType, Source), Source,
                           ProjectData)
{
    // Flags copied from Source stay as they are if they hold either of the two; otherwise the
    // defaults are added to the existing geometry flags, not put in their place.
    if (!FlagManager().GeometryFlags().Intersects({gfForcesAsLoads, gfForcesAsEquivalentForces}))
        FlagManager().SetForceFlags(FlagManager().GeometryFlags() | DefaultForceFlags());
}

TScaleGroup TDisplayManagerForces::GetScaleGroup() const
{
    // gfForcesAsLoads decides even when gfForcesAsEquivalentForces is set too.
    return FlagManager().IsGeometryFlagSet(gfForcesAsLoads) ? sgForcesLoad : sgForcesForce;
}

void TDisplayManagerWorkplane::SetPlotTypes()
{
    TDisplayManagerModel::SetPlotTypes();
    TPlotTypes Types = PlotTypeSet() - TPlotTypes{ptIsoAreas, ptFilterShading};
    // PlotTypeSet still holds the model's offer here, so the removed ptFilterShading is still
    // seen: {ptIsoAreas, ptFilterShading} becomes {ptShadings}.
    if (PlotTypeSet().Has(ptFilterShading))
        Types.Include(ptShadings);
    SetAvailablePlotTypes(Types, ptShadings);
}
