/*
 * Decides which catalogue entry a view of structures shows and which plot types it offers for it.
 * Both constructors store the element types on show and then search the entry and its alternatives
 * for one that suits them. What the search yields passes a last test for results, with the
 * connectivity plot as the way out. Plot types follow from the chosen entry, so they are worked
 * out after it: in the constructor of a structure view, by a separate SetPlotTypes in a cross
 * section.
 */
#include "visualization/settings/DisplayManagerStructures.h"

#include "catalogue/PlotTypeFacts.h"
#include "catalogue/ReportCatalogue.h"
#include "visualization/settings/PlotTypeOffers.h"

namespace {

// Withdraws a plot type in favour of Successor, for the view's present plot type and for the default.
void Withdraw(TPlotTypeOffer& Offer, TPlotType& Present, TPlotType Withdrawn, TPlotType Successor)
{
    // Successor is not added to the offer here; a caller that needs it there includes it itself.
    Offer.PlotTypes.Exclude(Withdrawn);
    for (TPlotType* Type : {&Present, &Offer.Default})
        if (*Type == Withdrawn)
            *Type = Successor;
}

// An envelope needs the quantity's minimum or maximum, which follow it in the entry.
bool HasEnvelope(const TReportInformation& Entry, const TIsContourTypePresentFunction& IsPresent)
{
    const auto Scalars = Entry.ScalarContours();
    // The quantity itself is at index 0. The size is tested first because a shorter list has
    // nothing at 1 and 2; one of the two limits is enough.
    return Scalars.size() == 3 && (IsPresent(Scalars[1]) || IsPresent(Scalars[2]));
}

// Structures have no deformed mesh of their own.
const TReportInformation& InPlaceOfDeformedMesh(const TReportInformation& Entry)
{
    return Entry.ID == riDeformedMesh ? ReportCatalogue()[riTotalDisplacements] : Entry;
}

// Results that nobody has calculated would read as zeros: in a mesh or a preview, and structures in a
// groundwater-flow project.
const TReportInformation& UnlessUncalculated(const TReportInformation& Entry, TCallType CallType,
                                             const TIsContourTypePresentFunction& IsPresent)
{
    const bool HasResults = CallType == catCalculationResults || CallType == catPreviewIntermediateResults;
    // Views of results may show an entry whatever its CallTypeSet says; other views need their
    // call type in it. Values must be present in either case.
    return (HasResults || Entry.CallTypeSet.Has(CallType)) && IsPresent(Entry.PrimaryContourType())
               ? Entry
               : ReportCatalogue()[riConnectivityPlot];
}

// Another entry in place of Entry must be one that the menus of this project offer. The results of 2D and 3D
// structures share buffers, so one of the other kind has values, too, but a wrong name and table.
bool CanStandFor(const TReportInformation& Candidate, const TReportInformation& Entry,
                 const TDisplayManager& Display)
{
    // The comparison is by address: the entry that was asked for passes even if no menu offers it.
    return &Candidate == &Entry || (Candidate.OutputType == otImage &&
                                    Candidate.IsAvailable(Display.ProjectType(), Display.CallType()));
}

} // namespace

// ---- Structure views ----

TDisplayManagerStructures::TDisplayManagerStructures(const TDisplayManager* Source,
                                                     const TDisplayManProjectData& ProjectData,
                                                     const TModelComponentSet& ShownTypes)
    : TDisplayManager(TFlagManager::TKind::Structures, nullptr, Source, ProjectData)
{
    // Must come first: both calls below read StructureTypes, and the plot types depend on the
    // entry chosen before them.
    StructureTypes = ShownTypes;
    ChooseStructureDisplayType(InPlaceOfDeformedMesh(DisplayType()));
    OfferPlotTypes();
}

void TDisplayManagerStructures::ChooseStructureDisplayType(const TReportInformation& Entry)
{
    const TStructureTypeSet Shown = ElementTypesToStructureTypes(Is3DProject(), StructureTypes);
    const auto IsPresent = [this](TContourType Type) { return IsContourTypePresent(Type); };
    const TReportInformation* Found = Entry.FindAlternative([&](const TReportInformation& Candidate) {
        return Candidate.StructureTypeSet.Intersects(Shown) && IsPresent(Candidate.PrimaryContourType()) &&
               CanStandFor(Candidate, Entry, *this);
    });
    // An entry that was found has values already, so only the call type can still turn it into the
    // connectivity plot; the fallback can fail on both counts.
    SetDisplayType(
        UnlessUncalculated(Found ? *Found : ReportCatalogue()[riTotalDisplacements], CallType(), IsPresent));
}

void TDisplayManagerStructures::OfferPlotTypes()
{
    if (CurrentWorkplane() >= 0)
        return SetAvailablePlotTypes({}, ptNone);
    if (DisplayType().HasPlasticPoints())
        return SetAvailablePlotTypes({ptPlasticPoints}, ptPlasticPoints);

    // One area type among those shown is enough, so a mix of plates and line elements is treated
    // as areas.
    const bool HasAreas = StructureTypes.Intersects({esWall, esPlate, esInterface, esGeoGrid});
    TPlotTypeOffer Offer =
        OfferFor(Quantity(), HasAreas ? TPlotPlace::Areas : TPlotPlace::Lines, {PlotTypeSet(), PlotType()});
    TPlotTypes& Offered = Offer.PlotTypes;
    TPlotType Present = PlotType();
    if (ProjectType() != ptSorvik3DComplete && ProjectType() != ptSorvik3DMerla)
        Offered.Exclude(ptStressPointColoring);
    if (Is2DProject()) {
        // Planes are lines here.
        if (Offered.Has(ptDeformationsPlane)) {
            Withdraw(Offer, Present, ptDeformationsPlane, ptDeformation);
            Offered.Include(ptDeformation);
        }
        if (Offered.Has(ptDistributionPlane)) {
            Withdraw(Offer, Present, ptDistributionPlane, ptDistribution);
            Offered.Include(ptDistribution).Include(ptDistributionOpen);
        }
        // Comes after the successors were included, so that they have to pass this filter, too.
        Offered = Offered & PlotTypesWith(TPlotTrait::OnStructuresIn2D);
    } else if (Is3DProject() && HasAreas) {
        Offered = Offered - PlotTypesWith(TPlotTrait::IsEnvelope);
        Withdraw(Offer, Present, ptDistributionOpen, ptDistribution);
    }
    if (!HasEnvelope(DisplayType(), [this](TContourType Type) { return IsContourTypePresent(Type); }))
        Offered = Offered - PlotTypesWith(TPlotTrait::IsEnvelope);
    // In 2D, a view with ptDistributionPlane arrives here with ptDistribution as Present and keeps
    // it if it is still offered. A present type that was filtered out gives way to the default.
    SetAvailablePlotTypes(Offered, Offered.Has(Present) ? Present : Offer.Default);
}

// ---- Structures in a cross section ----

TDisplayManagerCSStructures::TDisplayManagerCSStructures(const TDisplayManager* Source,
                                                         const TDisplayManProjectData& ProjectData,
                                                         const TModelComponentSet& ShownTypes)
    : TDisplayManager(TFlagManager::TKind::Structures, nullptr, Source, ProjectData)
{
    StructureTypes = ShownTypes;
    ChooseStructureDisplayType(InPlaceOfDeformedMesh(DisplayType()));
}

void TDisplayManagerCSStructures::ChooseStructureDisplayType(const TReportInformation& Entry)
{
    const TStructureTypeSet Shown = ElementTypesToStructureTypes(Is3DProject(), StructureTypes);
    // Unlike in structure views, the search does not test for values: a suitable entry without
    // them ends as the connectivity plot, not as the next alternative.
    const TReportInformation* Found = Entry.FindAlternative([&](const TReportInformation& Candidate) {
        return Candidate.StructureTypeSet.Intersects(Shown) && CanStandFor(Candidate, Entry, *this);
    });
    SetDisplayType(UnlessUncalculated(Found ? *Found : ReportCatalogue()[riDeformedMesh], CallType(),
                                      [this](TContourType Type) { return IsContourTypePresent(Type); }));
}

void TDisplayManagerCSStructures::SetPlotTypes()
{
    if (DisplayType().HasPlasticPoints())
        return SetAvailablePlotTypes({ptPlasticPoints}, ptPlasticPoints);
    TPlotTypeOffer Offer = OfferFor(Quantity(), TPlotPlace::Cut, {});
    if (!HasEnvelope(DisplayType(), [this](TContourType Type) { return IsContourTypePresent(Type); }))
        Offer.PlotTypes = Offer.PlotTypes - PlotTypesWith(TPlotTrait::IsEnvelope);
    // The plot type shown so far is not looked at; the default of the offer is passed on each
    // time.
    SetAvailablePlotTypes(Offer.PlotTypes, Offer.Default);
}

bool TDisplayManagerCSStructures::IsDisplacement() const
{
    // Relies on the order of the quantities: those from ctIRelUx to ctIRelPUtot count as
    // displacements, both ends included.
    return TDisplayManager::IsDisplacement() || (Quantity() >= ctIRelUx && Quantity() <= ctIRelPUtot);
}
