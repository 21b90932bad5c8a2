#pragma once

#include "catalogue/ReportInformation.h"

// Entries that the program itself refers to.
enum TFixedReportInformation : int {
    riGeneralProjectInformation = 5,
    riTotalDisplacements = 41, // structures and cross sections show it instead of the deformed mesh
    riSteadyStatePorePressures = 128,
    riGroundwaterHead = 129,
    riTableOfDrains = 148,
    riTableOfInputNodes = 170,
    riTableOfNodeFixities = 182,
    riTableOfStepInfo = 191,
    riTableOfActivePointLoads = 196,
    riTableOfActiveLineLoads = 197,
    riTableOfActiveDistributedLoads = 198,
    riTableOfActiveStructures = 199,
    riStateParameter = 222, // one menu item per state parameter
    riTableOfStateParameters = 223,
    riTableOfTotalDisplacements = 225, // the default table
    riDeformedMesh = 235,
    riConnectivityPlot = 278, // the default image
    riTableOfSpringForces = 355,
    riGroundwaterFlow = 369,
    riQuality2D = 385,
    riQuality3D = 387,
    riMaterialInformation = 389,
    riCalculationInformation = 390,
    riCalculationInformationPerStep = 391,
    riTableOfWaterloads = 392,
    riTableOfPrescribedDisplacements = 393,
    riForcesPlot = 395,
    riTableOfNodeToNodeAnchors2D = 424,
    riTableOfVirtualInterfaceThickness = 455,
    riTableOfClusterVolumes = 477,
    riVolumeInformation = 478,
    riTableOfWells = 479,
    riTableOfNodeToNodeAnchors3D = 493,
    riCalculatedResults = 527, // one menu item per user formula
    riTableOfCalculatedResults = 528,
    riTableOfFixedEndAnchors2D = 550
};

// Everything that can be shown or tabulated. It is immutable, so pointers to its entries stay valid.
class TOutputReportInfoManager
{
public:
    std::span<const TReportCategory> Categories() const { return FCategories; }
    std::span<const TReportInformation> Entries() const { return FEntries; }

    // Null for an unknown ID, which a stored view may contain.
    const TReportInformation* FindID(int ID) const;
    const TReportInformation& operator[](TFixedReportInformation ID) const { return *FindID(ID); }

    // Lookups of an image or a table never fail: they fall back on the connectivity plot or the table of
    // total displacements. For other output types they may return null.

    // The first entry whose primary quantity this is.
    const TReportInformation* FindInformationOfContourType(TOutputType OutputType,
                                                           TContourType ContourType) const;
    // The entry with this ID, of any output type; else the last one whose primary quantity this is.
    const TReportInformation* FindInformationOfContourTypeOrID(TOutputType OutputType,
                                                               TContourType ContourType, int ID) const;
    // An entry that shows the same as BaseInformation in another form: its alternative, else a suitable entry
    // of its category or the nearest parent category. An empty set of structures means any.
    const TReportInformation* FindRelatedInformation(TOutputType OutputType,
                                                     const TReportInformation& BaseInformation,
                                                     TProjectType CurrentProjectType,
                                                     TCallType CurrentCallType,
                                                     const TStructureTypeSet& CurrentStructureTypeSet) const;

private:
    TOutputReportInfoManager();
    const TReportInformation* Default(TOutputType OutputType) const;

    std::vector<TReportCategory> FCategories;
    std::vector<TReportInformation> FEntries;

    friend const TOutputReportInfoManager& ReportCatalogue();
};

const TOutputReportInfoManager& ReportCatalogue();
