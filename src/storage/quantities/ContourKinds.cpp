#include "storage/quantities/ContourTypes.h"
#include "storage/quantities/QuantityRuns.h"

bool HasStressUnit(TContourType ContourType)
{
    return ContourTypeUnitType(ContourType) == utStress;
}

// clang-format off
bool IsZComponentContourType(TContourType ContourType)
{
    return IsIn(ContourType, {
        ctZ, ctUz, ctdUz, ctPUz, ctVz, ctAz, ctEpszz, ctGamyz, ctGamzx, ctdEpszz, ctdGamyz,
        ctdGamzx, ctPEpszz, ctPGamyz, ctPGamzx, ctSigyz, ctSigzx, ctHorizontalShearStress,
        ctIRelUz, ctIReldUz, ctIRelPUz, ct2DNz, ct2DNz_EnvelopeMin, ct2DNz_EnvelopeMax, ctQz,
        ctAgz, ctU3, ctdU3, ctPU3, ctQtz, ctQEPPz, ctActualPermabilityZ, ctVapourFluxZ, ctUzMin,
        ctUzMax, ctVzMin, ctVzMax, ctAzMin, ctAzMax, ctAgzMin, ctAgzMax, ctPUzMin, ctPUzMax,
        ctPVzMin, ctPVzMax, ctPAzMin, ctPAzMax, ctPAgzMin, ctPAgzMax, ctSPUz});
}
// clang-format on

bool IsPrincipalDirectionContourType(TContourType ContourType)
{
    return IsIn(ContourType, {ctSigmaTAngle, ctEpsAngle, ctdEpsAngle, ctPEpsAngle});
}

bool IsZZNormalContourType(TContourType ContourType)
{
    return IsIn(ContourType, {ctEpszz, ctdEpszz, ctPEpszz, ctSigzzE, ctSigzzT, ct2DNz, ct2DNz_EnvelopeMin,
                              ct2DNz_EnvelopeMax});
}

bool IsMeshQualityOrGeometryContourType(TContourType ContourType)
{
    return IsIn(
        ContourType,
        {{ctQualityLength, ctQualityVolumeQ}, ctVolume, ctArea, ctIsCurved, ctCurvedFac, ctQualityMesh});
}

bool IsMeshQualityContourType(TContourType ContourType)
{
    return IsIn(ContourType, {{ctQualityLength, ctQualityVolumeQ}, ctQualityLinLength, ctQualityMesh});
}

bool IsStructureStressPointContourType(TContourType ContourType)
{
    return IsIn(
        ContourType,
        {{ctX, ctZ}, ctLinearStructureQ12, ctLinearStructureQ13, {ctPlaneStructureN11, ctPlaneStructureM12}});
}

bool IsGroundwaterContourType(TContourType ContourType)
{
    return IsIn(ContourType, {{ctPExcess, ctPSteady},
                              {ctFlowField, ctQz},
                              ctPSteadyWithSuction,
                              {ctQEPP, ctQEPPz},
                              ctPExcessMin,
                              ctPExcessMax,
                              ctPExcessPhaseMin,
                              ctPExcessPhaseMax,
                              ctPActivePhase,
                              ctPWater});
}

bool IsFluxContourType(TContourType ContourType)
{
    return IsIn(ContourType,
                {{ctFlowField, ctQz}, {ctQtx, ctQtTot}, {ctQEPP, ctQEPPz}, {ctVapourFluxX, ctVapourFluxTot}});
}

bool IsPlasticPointContourType(TContourType ContourType)
{
    return IsIn(ContourType, {ctPlasticPointTypeText,
                              {ctPlasticPointHistoryMohrCoulomb, ctPlasticPointHistoryCapHardening}});
}

bool IsPlasticPointHistoryContourType(TContourType ContourType)
{
    return IsIn(ContourType, {{ctPlasticPointHistoryMohrCoulomb, ctPlasticPointHistoryCapHardening}});
}

bool IsDisplacementContourType(TContourType ContourType)
{
    return IsIn(ContourType,
                {{ctUx, ctPUtot}, {ctUxMin, ctUtotMax}, {ctPUxMin, ctPUtotMax}, {ctSPUx, ctSPUtot}});
}

bool IsVelocityContourType(TContourType ContourType)
{
    return IsIn(ContourType, {{ctVx, ctVtot}, {ctVxMin, ctVtotMax}});
}

bool IsAccelerationContourType(TContourType ContourType)
{
    return IsIn(ContourType,
                {{ctAx, ctAtot}, {ctAgx, ctAgtot}, {ctAxMin, ctAgtotMax}, {ctPAxMin, ctPAgtotMax}});
}

bool IsStrainContourType(TContourType ContourType)
{
    return IsIn(ContourType, {{ctEpsxx, ctTotalVolumetricStrain},
                              {ctTotalShearStrain, ctIncrementalShearStrain},
                              ctTotPrincipalStrain,
                              ctIncPrincipalStrain,
                              ctVoidRatio});
}

bool IsStressContourType(TContourType ContourType)
{
    return IsIn(ContourType, {{ctSigxxE, ctTotShearStress},
                              {ctSigmaTotal1, ctPrincipalTotalStress},
                              ctMobilizedShearStrength,
                              {ctPrincipalEffectiveStress, ctIsotropicPreconsolidationStress},
                              ctHardParam,
                              ctTotalShearStrength});
}

bool IsMaterialParameterContourType(TContourType ContourType)
{
    return IsIn(ContourType, {ctIsotropicOCR, {ctE, ctPhi}, ctEur});
}

bool IsPorePressureContourType(TContourType ContourType)
{
    return IsIn(
        ContourType,
        {{ctPExcess, ctPSteady}, ctPSteadyWithSuction, ctPExcessMin, ctPExcessMax, ctPActivePhase, ctPWater});
}

bool IsGroundwaterFlowContourType(TContourType ContourType)
{
    return IsIn(ContourType, {{ctFlowField, ctQz}, {ctQEPP, ctQEPPz}});
}

bool IsInterfaceContourType(TContourType ContourType)
{
    return IsIn(ContourType, {{ctUrel1, ctIRelPUtot},
                              {ctInterfaceEffectiveNormalStress, ctInterfaceRelativeShearStress},
                              {ctStructureEnergyGain, ctPSteady},
                              ctSuction,
                              ctEffSaturation,
                              {ctU1, ctPU3},
                              ctPSteadyWithSuction,
                              ctInterfaceTauMax,
                              ctPWater,
                              ctEffSuction});
}

bool IsStructureForceContourType(TContourType ContourType)
{
    return IsIn(
        ContourType,
        {{ctSpringForce, ctPlaneStructureM12_EnvelopeMax}, ct3DAnchorForce, {ctPlateRot2D, ctIncPlateRotZ}});
}

bool IsStructureNodeContourType(TContourType ContourType)
{
    return IsIn(ContourType, {{ctX, ctAtot},
                              {ctUrel1, ctInterfaceRelativeShearStress},
                              {ctPExcess, ctPSteady},
                              {ctCUx, ctCUz},
                              {ctAgx, ctAgtot},
                              ctSuction,
                              ctEffSaturation,
                              {ctU1, ctPU3},
                              ctPSteadyWithSuction,
                              ct3DAnchorForce,
                              ctInterfaceTauMax,
                              {ctPlateRot2D, ctIncPlateRotZ},
                              {ctUxMin, ctAgtotMax},
                              {ctPUxMin, ctSPUtot},
                              {ctTMax, ctPWater},
                              ctEffSuction});
}

bool IsSoilNodeContourType(TContourType ContourType)
{
    return IsIn(ContourType, {{ctX, ctAtot},
                              ctPActive,
                              ctGWHead,
                              {ctAgx, ctAgtot},
                              {ctUxMin, ctAgtotMax},
                              {ctUtotMin, ctAgtotMin},
                              {ctPUxMin, ctSPUtot},
                              ctPWater});
}

bool ShowsMaximumValue(TContourType ContourType)
{
    return !IsIn(ContourType, {{ctCUx, ctCUtot}});
}

bool ShowsMinimumValue(TContourType ContourType)
{
    return !IsIn(
        ContourType,
        {ctUtot, ctdUtot, ctPUtot, ctVtot, ctAtot, ctIRelUtot, ctIReldUtot, ctIRelPUtot, {ctCUx, ctCUtot}});
}

namespace {

bool IsRatio(TContourType ContourType)
{
    return IsIn(ContourType, {ctRelativeShearStress,
                              {ctQualityLength, ctQualityVolumeQ},
                              ctRelPermability,
                              ctQualityLinLength,
                              ctQualityMesh});
}

bool IsSaturation(TContourType ContourType)
{
    return IsIn(ContourType, {ctSaturation, ctEffSaturation});
}

} // namespace

std::optional<double> GetContourTypeLowerBound(TContourType ContourType)
{
    if (IsRatio(ContourType) || IsSaturation(ContourType) ||
        IsIn(ContourType, {ctUtot,
                           ctdUtot,
                           ctPUtot,
                           ctVtot,
                           ctAtot,
                           ctIRelUtot,
                           ctIReldUtot,
                           ctIRelPUtot,
                           ctFlowField,
                           ctAgtot,
                           ctSuction,
                           ctVolume,
                           ctArea,
                           ctLength,
                           ctEffSuction,
                           {ctActualPermabilityX, ctActualPermabilityZ}}))
        return 0;
    if (IsPrincipalDirectionContourType(ContourType))
        return -90;
    if (ContourType == ctMinRelStiff)
        return 1;
    return std::nullopt;
}

std::optional<double> GetContourTypeUpperBound(TContourType ContourType)
{
    if (IsRatio(ContourType))
        return 1;
    if (IsSaturation(ContourType))
        return 100;
    if (IsPrincipalDirectionContourType(ContourType))
        return 90;
    return std::nullopt;
}
