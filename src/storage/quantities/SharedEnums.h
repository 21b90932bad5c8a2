#pragma once

#include "core/EnumSet.h"

#include <QString>

#include <cstdint>

// The enumerations shared by the whole program. Their ordinals are used in files, settings and stored views
// and must not change. Captions are translated; identifiers are stored and are not.

// What the program was opened for.
enum TCallType : std::uint8_t {
    catUndefined,
    catGeneratedMesh,
    catMeshPointSelection,
    catWaterPreview,
    catPreview,
    catCalculationResults,
    catCurveResults,
    catSurface,
    catGeneratedMeshKNV2D,
    catGenerateLines,
    catCalculationResultsPhase,
    catPreviewIntermediateResults
};
using TCallTypeSet = TEnumSet<TCallType, 12>;
QString CaptionOf(TCallType CallType);
QString IdentifierOf(TCallType CallType);
// Case-insensitive; catUndefined if unknown. The empty string is how catCalculationResultsPhase is stored.
TCallType StrToCallType(const QString& Text);

enum TProjectStatus : std::uint8_t {
    psUndefined,
    psGeneratedModel,
    psGenerated2DMesh,
    psGenerated3DMesh,
    psStagedConstruction,
    psPhaseDef,
    psCalculated
};

enum TOpenMode : std::uint8_t { smStandalone, smAutomation };

enum TCopyDestination : std::uint8_t { cdPrinter, cdWMFFile, cdEMFFile, cdClipBoard, cdExport };

enum TChangeStepErrorType : std::uint8_t { ceNone, ceStepNotFound, ceDataModelError, ceProjectModified };

// Kinds of structures and loads.
enum TStructureType : std::uint8_t {
    fsNone,
    fsSoil,
    fsBeam,
    fsPlate,
    fsPlate2D,
    fsWall,
    fsInterface,
    fsGeoGrid,
    fsDistLoad,
    fsLineLoad,
    fsPointLoad,
    fsPointSupport,
    fsWDistLoad,
    fsPrediscDispl,
    fsWell,
    fsDrain,
    fsHeatpipe,
    fsEmbeddedPile,
    fsVolumePile,
    fsFixedAnchor,
    fsNodeToNodeAnchor,
    fsAnchorGroutBody,
    fsFloor,
    fsGeoGrid2D,
    fsHingePoint,
    fsSurfaceDrain,
    fsEmbeddedPileRow
};
constexpr int StructureTypeCount = 27;
using TStructureTypeSet = TEnumSet<TStructureType, StructureTypeCount>;
QString CaptionOf(TStructureType StructureType);

inline const TStructureTypeSet LineStructureTypes{fsBeam,         fsPlate2D,         fsHeatpipe,
                                                  fsEmbeddedPile, fsVolumePile,      fsNodeToNodeAnchor,
                                                  fsGeoGrid2D,    fsEmbeddedPileRow, fsAnchorGroutBody};
inline const TStructureTypeSet AreaStructureTypes{fsPlate,   fsWall,  fsInterface,
                                                  fsGeoGrid, fsFloor, fsSurfaceDrain};

// What can be picked, listed or hidden: the faces of soil elements, structures, loads and points.
// Ordinals 33 and 38 are unused.
enum TElementType : std::uint8_t {
    esNone,
    esPhreaticSurface,
    esModelSurface,
    esSoil_Triangle_2D,
    esSoil_Tr_Front,
    esSoil_Tr_Rear,
    esSoil_Rect_SideA,
    esSoil_Rect_SideB,
    esSoil_Rect_SideC,
    esSoil_TSide_1,
    esSoil_TSide_2,
    esSoil_TSide_3,
    esSoil_TSide_4,
    esDistWaterLoad,
    esDistLoad,
    esLineLoad,
    esPointLoad,
    esBeam,
    esWall,
    esPlate,
    esPointSupport,
    esInterface,
    esGeoGrid,
    esHeatpipe,
    esEmbeddedPile,
    esVolumePile,
    esFixedNodeAnchor,
    esNodeToNodeAnchor,
    esAnchorGroutBody,
    esNode,
    esStressPoint,
    esDrain,
    esWell,
    esPrescribedDispl = 34,
    esClusterBorder,
    esHingePoint,
    esEmbeddedPileRow
};
constexpr int ElementTypeCount = 39;
using TModelComponentSet = TEnumSet<TElementType, ElementTypeCount>;
QString CaptionOf(TElementType ElementType);
QString IdentifierOf(TElementType ElementType);

TElementType StructureTypeToElementType(TStructureType StructureType);
TStructureType ElementTypeToStructureType(bool Is3D, TElementType ElementType);
TStructureTypeSet ElementTypesToStructureTypes(bool Is3D, const TModelComponentSet& ElementTypes);

// The soil models as results and views know them. The materials file numbers its models differently.
enum TSoilModelType : std::uint8_t {
    smNone,
    smLinearElastic,
    smMohrCoulomb,
    smHardeningSoil,
    smHSSmall,
    smSoftSoil,
    smSoftSoilCreep,
    smJointedRock,
    smModifiedCamClay,
    smUserDefined,
    smAnisotropicShearStrength,
    smHoekBrown,
    smSekiguchiOhta,
    smSekiguchiOhtaEVP
};
using TSoilModelTypeSet = TEnumSet<TSoilModelType, 14>;

enum TCrossSectionType : std::uint8_t { cstNone, cstHorizontal, cstVertical, cstFree, cst2D, cst3DLine };
using TCrossSectionSet = TEnumSet<TCrossSectionType, 6>;
QString IdentifierOf(TCrossSectionType CrossSectionType);
TCrossSectionType StrToCrossSectionType(const QString& Text); // case-insensitive; cstNone if unknown

enum TSoilElemType : std::uint8_t {
    set3DTetra10Nodes,
    set3DPrism15Nodes,
    set3DTetra4Nodes,
    set2DTriangle3Nodes,
    set2DTriangle6Nodes,
    set2DTriangle15Nodes
};

// The two load systems of a 2D project.
enum TLoadType : std::uint8_t { LoadTypeNone, LoadTypeA, LoadTypeB };

enum TAnalysisType : std::uint8_t {
    atPlaneStrain,
    atAxisymmetric,
    atPlaneStrain3D,
    atAxisymmetric3D,
    atUndefined
};
QString CaptionOf(TAnalysisType AnalysisType);

enum TCalculationMode : std::uint8_t { cmClassic, cmAdvanced, cmFlow };

enum TCalculationType : std::uint8_t {
    calUndefined,
    calInitial,
    calUpdatedMesh,
    calElastic,
    calPlastic,
    calConsolidation,
    calViscous,
    calGroundwater,
    calDynamic,
    calCoupled,
    calTransient,
    calSteadyState
};
QString CaptionOf(TCalculationType CalculationType); // not translated

// The kinds of calculation that decide which results a 2D project offers.
enum TTestableCalculationType : std::uint8_t {
    tctOther,
    tct2DDynamics,
    tct2DFlow,
    tct2DAdvancedTPP,
    tct2DClassic,
    tct2DClassicEPP,
    tct2DAdvanced
};
using TTestableCalculationTypeSet = TEnumSet<TTestableCalculationType, 7>;

// The entities that have results.
enum TNSPType : std::uint8_t {
    nspNode,
    nspStressPoint,
    nspStructureNode,
    nspStructureStressPoint,
    nspSoilElement,
    nspStructureElement,
    nspSoilParticles
};
using TNSPTypeSet = TEnumSet<TNSPType, 7>;

// What a results table lists.
enum TTableDataType : std::uint8_t {
    tdtUndefined,
    tdElementNodes,
    tdElementStressPoints,
    tdStructureNodes,
    tdStructureStressPoints,
    tdSoilElements,
    tdStructureElements
};
TNSPType TableDataTypeToNSPType(TTableDataType TableDataType);

// The kind of unit in which a value is displayed.
enum TUnitType : std::uint8_t {
    utUndefined,
    utNone,
    utRatio,
    utPercentage,
    utTemperature,
    utDistance,
    utAngle,
    utVelocity,
    utAcceleration,
    utDeformation,
    utStrain,
    utStress,
    utRelativeStress,
    utLinearMoment,
    utPlaneMoment,
    utForce,
    utLinearForce,
    utEnergy,
    utFlowField,
    utTime,
    utPointForce,
    utVolume,
    utArea,
    utTotalDischarge,
    utDynamicTime,
    utTemperaturePerLength,
    utVapourflux,
    utGlobalLinearForce
};
constexpr int UnitTypeCount = 28;

// Quantities of one group are drawn with one scale factor.
enum TScaleGroup : std::uint8_t {
    sgUndefined,
    sgDeformation,
    sgConnectivityPlot,
    sgTotalDisplacement,
    sgIncrementalDisplacement,
    sgVelocity,
    sgAcceleration,
    sgTotalStrain,
    sgIncrementalStrain,
    sgPhaseStrain,
    sgStress,
    sgFlow,
    sgOCR,
    sgGWHead,
    sgSaturation,
    sgTemperature,
    sgForce,
    sgMoment,
    sgE,
    sgC,
    sgPhi,
    sgVoidRatio,
    sgStateParameter,
    sgPhaseDisplacement,
    sgLoadPoint,
    sgWaterLoad,
    sgForcesLoad,
    sgForcesForce,
    sgAngle,
    sgPrescDispl,
    sgAccelerationInG,
    sgVolume,
    sgArea,
    sgLoadLine,
    sgLoadArea,
    sgTemperaturePerLength,
    sgStructuralForcesNormalForce,
    sgStructuralForcesShearForce,
    sgStructuralForcesBendingMoment
};
constexpr int ScaleGroupCount = 39;
using TScaleGroupSet = TEnumSet<TScaleGroup, ScaleGroupCount>;
QString CaptionOf(TScaleGroup ScaleGroup);
QString IdentifierOf(TScaleGroup ScaleGroup);

// A set of plastic-point codes (PlasticPoints.h), and the caption of a code; empty for an invalid one.
using TPlasticPointSet = TEnumSet<std::uint8_t, 16>;
QString PlasticPointCaption(int State);
