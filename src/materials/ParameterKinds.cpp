/*
 * Holds the fixed facts about the kinds of material parameters: name, caption, unit and limits,
 * plus a pair of units for the curves. The table is indexed by the kind itself, so its rows must
 * follow the enumeration, which is checked while compiling. TMatProperty takes name, caption and
 * unit from MatPropKindInfo when it is constructed, and comes back for the limits in WithinLimits.
 * The row of a curve names no unit; its points are converted with CurveUnits in both directions.
 * Nothing here changes at run time.
 */
#include "materials/ParameterKinds.h"

#include "core/text/SignificantDigits.h"
#include "materials/ParameterTolerances.h"

#include <algorithm>
#include <array>

namespace {
// Stands for no limit in the rows below. It is finite, so WithinLimits still clamps to it: 1e40 or
// infinity becomes 1e38. Limits of 0 and 0 mean something else, namely that the value isn't
// checked at all, so they can't be used to hold a quantity at zero. A row gives kind, name,
// caption, unit, lower and upper limit, and the limits are compared with the value as it is
// stored, in standard units and not in those on display.
constexpr double Unbounded = 1e38;

// clang-format off
constexpr std::array<TParameterInfo, MatPropKindCount> Infos{{
    {ppNull, "Not set", "Not set", unDummy, 0, 0},
    {ppInitialize, "Not set", "Not set", unDummy, 0, 0},
    {ppERef, "Eref", "E", unPressure, 0, Unbounded},
    {ppNu, "nu", "@n# (nu)", unDummy, 0, 0.499},
    {ppGRef, "Gref", "G", unPressure, 0, Unbounded},
    {ppEOed, "Eoed", "E_oed#", unPressure, 0, Unbounded},
    {ppRInter, "Rinter", "R_inter#", unDummy, 0.01, 1},
    {ppRInterRsdStrength, "RinterResidualStrength", "R_inter, residual#", unDummy, 0, 1},
    {ppConsiderGapClosure, "ConsiderGapClosure", "Consider gap closure", unDummy, 0, 0},
    {ppDInter, "Dinter", "@d#_inter#", unDummy, 0, Unbounded},
    {ppPhi, "phi", "@j# (phi)", unAngle, 0, 89},
    {ppKappa, "kappa", "@k# (kappa)", unDummy, MinPositiveParameter, Unbounded},
    {ppLambda, "lambda", "@l# (lambda)", unDummy, MinPositiveParameter, Unbounded},
    {ppKappaModified, "kappaModified", "@k#* (kappa*)", unDummy, -Unbounded, Unbounded},
    {ppLambdaModified, "lambdaModified", "@l#* (lambda*)", unDummy, -Unbounded, Unbounded},
    {ppCc, "Cc", "C_c#", unDummy, -Unbounded, Unbounded},
    {ppCs, "Cs", "C_s#", unDummy, -Unbounded, Unbounded},
    {ppCa, "Ca", "C_@a##", unDummy, -Unbounded, Unbounded},
    {ppCRef, "cref", "c_ref#", unPressure, 0, Unbounded},
    {ppPsi, "psi", "@y# (psi)", unAngle, -89, 89},
    {ppEAy, "EA", "EA_1#", unLinload, -Unbounded, Unbounded},
    {ppEI, "EI", "EI", unBendingStiffnessPerLength, -Unbounded, Unbounded},
    {ppD, "d", "d", unLength, -Unbounded, Unbounded},
    {ppEA, "EA", "EA", unForce, 0, Unbounded},
    {ppEAPerLength, "EAPerLength", "EA/L_spacing#", unLinload, -Unbounded, Unbounded},
    {ppLSpacing, "Lspacing", "L_spacing#", unLength, 0, Unbounded},
    {ppE50Ref, "E50ref", "E_50#^ref#", unPressure, 0, Unbounded},
    {ppEOedRef, "EoedRef", "E_oed#^ref#", unPressure, -Unbounded, Unbounded},
    {ppEUrRef, "EurRef", "E_ur#^ref#", unPressure, -Unbounded, Unbounded},
    {ppPower, "powerm", "power (m)", unDummy, 0, 1},
    {ppERef50, "Eref50", "E_ref50#", unPressure, -Unbounded, Unbounded},
    {ppERefOed, "ErefOed", "E_ref#^oed#", unPressure, -Unbounded, Unbounded},
    {ppERefUr, "ErefUr", "E_ur#^ref#", unPressure, -Unbounded, Unbounded},
    {ppERefOedDiv50, "ErefOed50", "E_oed#^ref#/E_50#^ref#", unDummy, -Unbounded, Unbounded},
    {ppERefUrDiv50, "ErefUr50", "E_ur#^ref#/E_50#^ref#", unDummy, -Unbounded, Unbounded},
    {ppLambdaDivKappa, "LambdaKappa", "@l#/@k#", unDummy, -Unbounded, Unbounded},
    {ppMp, "Mp", "M_p#", unBendingMomentPerLength, -Unbounded, Unbounded},
    {ppNp, "Np", "N_p,1#", unLinload, -Unbounded, Unbounded},
    {ppMaxTens, "FMaxTens", "| F_max,tens# |", unForce, 0, Unbounded},
    {ppMaxComp, "FMaxComp", "| F_max,comp# |", unForce, 0, Unbounded},
    {ppMaxTensPerLength, "FMaxTensPerLength", "FMaxTensPerLength", unLinload, -Unbounded, Unbounded},
    {ppMaxCompPerLength, "FMaxCompPerLength", "FMaxCompPerLength", unLinload, -Unbounded, Unbounded},
    {ppPref, "Pref", "p_ref#", unPressure, 0, Unbounded},
    {ppRf, "Rf", "R_f#", unDummy, 0.001, 1},
    {ppM, "M", "M", unDummy, 0, Unbounded},
    {ppKFac, "Kfac", "K_fac#", unDummy, -Unbounded, Unbounded},
    {ppGi0Ref, "Gi0ref", "G_i0#^ref#", unPressure, 0, Unbounded},
    {ppK0Nc, "K0nc", "K_0#^nc#", unDummy, 0, 1},
    {ppEinit, "einit", "e_init#", unDummy, 0, 999},
    {ppEMin, "emin", "e_min#", unDummy, 0, 999},
    {ppEMax, "emax", "e_max#", unDummy, 0, 999},
    {ppUser, "User", "User-defined", unDummy, -Unbounded, Unbounded},
    {ppAlpha, "alpha1", "@a#_1# (alpha 1)", unAngle, -180, 180},
    {ppAlpha2, "alpha2", "@a#_2# (alpha 2)", unAngle, -180, 180},
    {ppG, "G", "G", unPressure, 0, Unbounded},
    {ppMuModified, "MuModified", "@m#*", unDummy, -Unbounded, Unbounded},
    {ppG0ref, "G0ref", "G_0#^ref#", unPressure, -Unbounded, Unbounded},
    {ppGamma07, "gamma07", "@g#_0.7#", unDummy, -Unbounded, Unbounded},
    {ppVerticalRef, "verticalref", "verticalref", unLength, -Unbounded, Unbounded},
    {ppCIncr, "cinc", "c_inc#", unPressurePerLength, -Unbounded, Unbounded},
    {ppK0, "K0", "K_0#", unDummy, -Unbounded, Unbounded},
    {ppGammaUnsat, "gammaUnsat", "@g#_unsat#", unVolumetricWeight, 0, Unbounded},
    {ppGammaSat, "gammaSat", "@g#_sat#", unVolumetricWeight, 0, Unbounded},
    {ppPermPrimaryHorizontal, "perm_primary_horizontal_axis", "k_primary#", unSpeed, 0, Unbounded},
    {ppPermVertical, "perm_vertical_axis", "k_vertical#", unSpeed, 0, Unbounded},
    {ppPermSecondaryHorizontal, "perm_secondary_horizontal_axis", "k_secondary#", unSpeed, 0, Unbounded},
    {ppTension, "TensileStrength", "Tensile strength", unPressure, 0, Unbounded},
    {ppUDPower, "UDPower", "UD-Power", unDummy, 0, 1},
    {ppVerticalIncr, "verticalinc", "vertical_inc#", unDummy, -Unbounded, Unbounded},
    {ppGIncr, "Ginc", "G_inc#", unPressurePerLength, -Unbounded, Unbounded},
    {ppNinit, "ninit", "n_init#", unDummy, -Unbounded, Unbounded},
    {ppNMin, "nmin", "n_min#", unDummy, -Unbounded, Unbounded},
    {ppNMax, "nmax", "n_max#", unDummy, -Unbounded, Unbounded},
    {ppGammaPore, "gammaPore", "@g#_pore#", unDummy, 0, Unbounded},
    {ppRayleighAlpha, "RayleighAlpha", "Rayleigh @a#", unDummy, -1000, 1000},
    {ppRayleighBeta, "RayleighBeta", "Rayleigh @b#", unDummy, -1000, 1000},
    {ppCk, "ck", "c_k#", unDummy, -Unbounded, Unbounded},
    {ppNuU, "nuu", "@n#_u#", unDummy, 0, 0.499},
    {ppUDPRef, "UDPRef", "UD-P^ref#", unPressure, -Unbounded, Unbounded},
    {ppW2d, "w", "w", unLinloadPerLength, 0, Unbounded},
    {ppW3d, "w", "@g#", unVolumetricWeight, 0, Unbounded},
    {ppEAAnchor, "EA", "EA", unForce, 0, Unbounded},
    {ppFmaxAnchor, "Fmax", "| F_max# |", unForce, 0, Unbounded},
    {ppE, "E", "E", unPressure, 0, Unbounded},
    {ppA, "A", "A", unArea, 0, Unbounded},
    {ppTtop, "Ttop", "T_top, max#", unLinload, 0, Unbounded},
    {ppTbottom, "Tbottom", "T_bot, max#", unLinload, 0, Unbounded},
    {ppIyy, "Iyy", "I_3#", unLength4, 0, Unbounded},
    {ppIzz, "Izz", "I_2#", unLength4, 0, Unbounded},
    {ppIyz, "Iyz", "I_23#", unLength4, 0, Unbounded},
    {ppEAL, "EA", "EA/L", unLinload, 0, Unbounded},
    {ppEA1, "EA1", "EA_1#", unLinload, 0, Unbounded},
    {ppEA2, "EA2", "EA_2#", unLinload, 0, Unbounded},
    {ppNp1, "Np1", "N_p,1#", unLinload, 0, Unbounded},
    {ppNp2, "Np2", "N_p,2#", unLinload, 0, Unbounded},
    {ppGAShearStiffness, "GA", "GA", unLinload, 0, Unbounded},
    {ppExx, "E1", "E_1#", unPressure, 0, Unbounded},
    {ppEyy, "E2", "E_2#", unPressure, 0, Unbounded},
    {ppNuxx, "Nu12", "@n#_12#", unDummy, 0, 0.495},
    {ppNuyy, "Nu22", "@n#_22#", unDummy, 0, 0.495},
    {ppNuxz, "Nu13", "@n#_13#", unDummy, 0, 0.495},
    {ppGxx, "G12", "G_12#", unPressure, 0, Unbounded},
    {ppGyy, "G13", "G_13#", unPressure, 0, Unbounded},
    {ppGxy, "G23", "G_23#", unPressure, 0, Unbounded},
    {ppSize, "Size", "Size", unLength, 0, Unbounded},
    {ppDiameter, "Diameter", "Diameter", unLength, 0, Unbounded},
    {ppWidth, "Width", "Width", unLength, 0, Unbounded},
    {ppThickness, "Thickness", "Thickness", unLength, 0, Unbounded},
    {ppTmax, "Tmax", "T_max#", unLinload, 0, Unbounded},
    {ppFmax, "Fmax", "F_max#", unForce, 0, Unbounded},
    {ppVs, "Vs", "V_s#", unSpeedAlwaysPerSecond, -Unbounded, Unbounded},
    {ppVp, "Vp", "V_p#", unSpeedAlwaysPerSecond, -Unbounded, Unbounded},
    {ppEIncr, "Einc", "E_inc#", unPressurePerLength, -Unbounded, Unbounded},
    {ppSkemptonB, "SkemptonB", "Skempton-B", unDummy, 0, 0.995},
    {ppKwRefN, "KwRefN", "K_w,ref# / n", unPressure, -Unbounded, Unbounded},
    {ppCVRef, "CVRef", "C_v,ref#", unKinematicViscosity, -Unbounded, Unbounded},
    {ppColor, "Colour", "Colour", unDummy, 0, 0},
    {ppMaterialName, "MaterialName", "Identification", unDummy, 0, 0},
    {ppMaterialParValue, "MaterialParValue", "Material value", unDummy, 0, 0},
    {ppNormalX, "NormalX", "Normal X", unDummy, 0, 0},
    {ppNormalY, "NormalY", "Normal Y", unDummy, 0, 0},
    {ppNormalZ, "NormalZ", "Normal Z", unDummy, 0, 0},
    {ppIsLinear, "IsLinear", "Linear", unDummy, 0, 0},
    {ppSkinResistance, "SkinResistance", "Skin resistance", unDummy, 0, 0},
    {ppElasticity, "Elasticity", "Material type", unDummy, 0, 0},
    {ppIsIsotropic, "IsIsotropic", "Isotropic", unDummy, 0, 0},
    {ppIsEndBearing, "IsEndBearing", "End bearing", unDummy, 0, 0},
    {ppPileType, "PileType", "Pile type", unDummy, 0, 0},
    {ppPredefinedPileType, "PredefinedPileType", "Predefined pile type", unDummy, 0, 0},
    {ppUseAlternatives, "UseAlternatives", "Use alternatives", unDummy, 0, 0},
    {ppDilatancyCutOff, "DilatancyCutOff", "Dilatancy cut-off", unDummy, 0, 0},
    {ppSoilModel, "SoilModel", "Material model", unDummy, 0, 0},
    {ppUserDefinedIndex, "UserDefinedIndex", "User-defined index", unDummy, 0, 0},
    {ppDrainage, "DrainageType", "Drainage type", unDummy, 0, 0},
    {ppUndrainedBehaviour, "UndrainedBehaviour", "Undrained behaviour", unDummy, 0, 0},
    {ppInterfaceStrength, "InterfaceStrength", "Strength", unDummy, 0, 0},
    {ppTensionCutOff, "TensionCutOff", "Tension cut-off", unDummy, 0, 0},
    {ppFailureCriterion, "FailureCriterion", "Failure criterion", unDummy, 0, 0},
    {ppNumberOfPlanes, "NumberOfPlanes", "Number of planes", unDummy, 0, 0},
    {ppNumberOfPlanesIndex, "NumberOfPlanesIndex", "Number of planes", unDummy, 0, 0},
    {ppTensionCutOff1, "TensionCutOff1", "Tension cut-off", unDummy, 0, 0},
    {ppTensionCutOff2, "TensionCutOff2", "Tension cut-off", unDummy, 0, 0},
    {ppTensionCutOff3, "TensionCutOff3", "Tension cut-off", unDummy, 0, 0},
    {ppUserDLLName, "UserDLLName", "DLL file", unDummy, 0, 0},
    {ppUserModel, "UserModel", "Model in DLL", unDummy, 0, 0},
    {ppXYListNu, "XYListNu", "N#-u", unDummy, 0, 0},
    {ppXYListNXXEpsilonXX, "XYListNXXEpsilonXX", "N_1#-@e#_1#", unDummy, 0, 0},
    {ppXYListNYYEpsilonYY, "XYListNYYEpsilonYY", "N_2#-@e#_2#", unDummy, 0, 0},
    {ppXYListQXYGammaXX, "XYListQXYGammaXX", "Q_12#-@g#_12#", unDummy, 0, 0},
    {ppXYListQXZPsiXX, "XYListQXZPsiXX", "Q_13#-@g#_13#", unDummy, 0, 0},
    {ppXYListQYZPsiYX, "XYListQYZPsiYX", "Q_23#-@g#_23#", unDummy, 0, 0},
    {ppXYListMXXKappaXX, "XYListMXXKappaXX", "M_11#-@k#_11#", unDummy, 0, 0},
    {ppXYListMYYKappaYY, "XYListMYYKappaYY", "M_22#-@k#_22#", unDummy, 0, 0},
    {ppXYListMXYKappaXY, "XYListMXYKappaXY", "M_12#-@k#_12#", unDummy, 0, 0},
    {ppXYListNEpsilon, "XYListNEpsilon", "N-@e#", unDummy, 0, 0},
    {ppXYListMYYKappa, "XYListMYYKappa", "M_2#-@k#_2#", unDummy, 0, 0},
    {ppXYListMZZKappa, "XYListMZZKappa", "M_3#-@k#_3#", unDummy, 0, 0},
    {ppXYListMultiLinear, "XYListMultiLinear", "Multi-linear skin resistance", unDummy, 0, 0},
    {ppSetToDefaultsAdvanced, "DefaultValuesAdvanced", "Set to default values", unDummy, 0, 0},
    {ppK0CalculationType, "K0Determination", "K_0# determination", unDummy, 0, 0},
    {ppK0Primary, "K0Primary", "K_0,primary#", unDummy, 0, Unbounded},
    {ppK0Secondary, "K0Secondary", "K_0,secondary#", unDummy, 0, Unbounded},
    {ppK0PrimaryIsK0Secondary, "K0PrimaryIsK0Secondary", "K_0,primary# = K_0,secondary#", unDummy, 0, 0},
    {ppOCR, "OCR", "OCR", unDummy, 1, Unbounded},
    {ppPOP, "POP", "POP", unPressure, 0, Unbounded},
    {ppDataSetFlow, "DataSetFlow", "Data set", unDummy, 0, 0},
    {ppModelFlow, "ModelFlow", "Model", unDummy, 0, 0},
    {ppUDModelFlow, "UDModelFlow", "Model", unDummy, 0, 0},
    {ppLowerUpper, "LowerUpper", "Subsoil/Topsoil", unDummy, 0, 0},
    {ppSoilTypeFlow, "SoilTypeFlow", "Type", unDummy, 0, 0},
    {ppUsdaSoilType, "UsdaSoilType", "Type", unDummy, 0, 0},
    {ppStaringUpperSoilType, "StaringUpperSoilType", "Type", unDummy, 0, 0},
    {ppStaringLowerSoilType, "StaringLowerSoilType", "Type", unDummy, 0, 0},
    {ppM50, "M50", "M50", unDummy, 0, 0},
    {ppSoilRatioSmall, "SoilRatioSmall", "< 2 @m#m", unPercentage, 0, 100},
    {ppSoilRatioMedium, "SoilRatioMedium", "2 @m#m - 50 @m#m", unPercentage, 0, 100},
    {ppSoilRatioLarge, "SoilRatioLarge", "50 @m#m - 2 mm", unPercentage, 0, 100},
    {ppStaringSoilRatioSmall, "StaringSoilRatioSmall", "< 2 @m#m", unPercentage, 0, 100},
    {ppStaringSoilRatioMedium, "StaringSoilRatioMedium", "2 @m#m - 63 @m#m", unPercentage, 0, 100},
    {ppStaringSoilRatioLarge, "StaringSoilRatioLarge", "63 @m#m - 2 mm", unPercentage, 0, 100},
    {ppSetToDefaultsFlow, "DefaultValuesFlow", "Set to default values", unDummy, 0, 0},
    {ppPsiUnsat, "PsiUnsat", "-@y_unsat#", unLength, 0, Unbounded},
    {ppSres, "Sres", "S_res#", unDummy, 0, 1},
    {ppSsat, "Ssat", "S_sat#", unDummy, 0, 1},
    {ppGn, "Gn", "g_n#", unDummy, 0, 0},
    {ppGa, "Ga", "g_a#", unPerLength, 0, 0},
    {ppGl, "Gl", "g_l#", unDummy, 0, 0},
    {ppPsiS, "PsiS", "@y_s#", unLength, 0, 0},
    {ppPsiK, "PsiK", "@y_k#", unLength, 0, 0},
    {ppTablePsiPermSat, "TablePsiPermSat", "Table perm. / sat.", unDummy, 0, 0},
    {ppSplinePsiPerm, "SplinePsiPerm", "Spline perm.", unDummy, 0, 0},
    {ppSplinePsiSat, "SplinePsiSat", "Spline sat.", unDummy, 0, 0},
    {ppHydraulicModel, "HydraulicModel", "Hydraulic model", unDummy, 0, 0},
    {ppFlowDataModel, "FlowDataModel", "Flow data model", unDummy, 0, 0},
    {ppSigCi, "UnconfinedCompressiveStrength", "@s#_ci", unPressure, 0, Unbounded},
    {ppMi, "HoekBrownParameter", "m_i", unDummy, 0, Unbounded},
    {ppGSI, "GeologicalStrengthIndex", "GSI", unDummy, 0, 100},
    {ppDisturbance, "DisturbanceFactor", "D", unDummy, 0, 1},
    {ppPsiMax, "MaximumDilitationAngle", "@y#_max", unAngle, 0, 90},
    {ppSigPsi, "MinorPrincipalStress", "@s#_@y#", unPressure, 0, Unbounded},
    {ppGIni, "InitialStiffnessAtSigma0", "G_ini", unPressure, 0, 0},
    {ppSigCc, "CrackClosureStress", "@s#_cc", unPressure, 0, 0},
    {ppFS, "FactorOfSafety", "FS", unDummy, 0, 0},
    {ppXMod, "YieldSurfaceType", "xMod", unDummy, 0, 0},
    {ppIPot, "PotentialFunction", "iPot", unDummy, 0, 0},
    {ppGurSu, "UnloadingShearStiffness", "G_ur#/s_u#^A", unDummy, 0, Unbounded},
    {ppSuCTX, "RelativeTriaxialCompressiveShearStrength", "s_u#^C,TX#/S_u#^A", unDummy, 0, 0.99},
    {ppDSu, "IncreaseOfShearStrengthWithVerticalRef", "s_u#^A#_inc#", unPressurePerLength, -Unbounded, Unbounded},
    {ppSuARef, "ReferenceShearStrength", "s_u#^A#_ref#", unPressure, 0, Unbounded},
    {ppSuDSS, "RelativeDirectShearStrength", "s_u#^DSS#/s_u#^A", unDummy, 0, Unbounded},
    {ppSuP, "RelativePassiveStrength", "s_u#^P#/s_u#^A", unDummy, 0, 1},
    {ppTau0, "InitialMobilization", "@t#_0#/s_u#^A", unDummy, 0, 1},
    {ppEps1fCTX, "EpsilonAxialFailureStrainTriaxialCompression", "@e#_1f#^C,TX", unPercentage, 0, 100},
    {ppGammafA, "AxialFailureStrainTriaxialCompression", "@g#_f#^C", unPercentage, 0.1, 10},
    {ppGammafDSS, "ShearFailureStrainDirectSimpleShear", "@g#_f#^DSS", unPercentage, 0.1, 20},
    {ppEps1fETX, "EpsilonAxialFailureStrainTriaxialExtension", "@e#_1f#^E,TX", unPercentage, 0, 100},
    {ppGammafP, "AxialFailureStrainTriaxialExtension", "@g#_f#^E", unPercentage, 0.2, 20},
    {ppA2, "AdvancedParameterDivFailureStrainTriaxBiax", "a2", unDummy, 0, 1},
    {ppAlphaModified, "CoefficientOfSecondaryCompression", "@a#*", unDummy, 0, Unbounded},
    {ppDotV0, "InitialVolumetricStrainRate", "dot V_0#", unPerTime, 0, Unbounded},
    {ppI, "I", "I", unLength4, 0, Unbounded},
    {ppDefaultStiffnessFactors, "DefaultStiffnessFactors", "Default values", unDummy, 0, 0},
    {ppAxialSkinStiffnessFactor, "AxialSkinStiffnessFactor", "Axial skin stiffness factor", unDummy, 0, Unbounded},
    {ppLateralSkinStiffnessFactor, "LateralSkinStiffnessFactor", "Lateral skin stiffness factor", unDummy, 0, Unbounded},
    {ppPileBaseStiffnessfactor, "PileBaseStiffnessFactor", "Pile base stiffness factor", unDummy, 0, Unbounded},
    {ppAnchrResidualTens, "FResidualTens", "| F_residual,tens# |", unForce, 0, Unbounded},
    {ppAnchrResidualComp, "FResidualComp", "| F_residual,comp# |", unForce, 0, Unbounded},
    {ppAnchrResidualTensPerLength, "FResidualTensPerLength", "FResidualTensPerLength", unLinload, -Unbounded, Unbounded},
    {ppAnchrResidualCompPerLength, "FResidualCompPerLength", "FResidualCompPerLength", unLinload, -Unbounded, Unbounded},
}};
// clang-format on

constexpr bool RowsAreInOrder()
{
    // Compares the kind in each row with the row's position. With ppERef and ppNu exchanged, row 2
    // would hold kind 3 and the check would fail there. A row left out in the middle shifts all
    // later ones, and one left out at the end leaves the last entry without its kind, so both are
    // noticed too. A surplus row doesn't fit into the array and fails to compile by itself.
    for (std::size_t Row = 0; Row < Infos.size(); ++Row)
        if (Infos[Row].Kind != Row)
            return false;
    // This vouches for the order only. Names, units and limits aren't compared with anything.
    return true;
}
// Stops the build when table and enumeration have drifted apart; otherwise a property would
// silently get the name, unit and limits of its neighbour. This works because the table is
// constexpr, so whatever a row uses, such as MinPositiveParameter, has to be a compile-time
// constant. A new kind needs its row at the same place as in the enumeration.
static_assert(RowsAreInOrder());
} // namespace

// The reference is to static data and stays valid for the whole run, and TMatProperty keeps the
// name from it as a plain pointer. Names aren't unique among kinds: ppEAy, ppEA, ppEAAnchor and
// ppEAL are all called EA, so a name can only identify a property within one material. An indexer
// is appended to the name, so ppEA with indexer 1 would read EA1, which is also the name of ppEA1.
// Keep this in mind when giving a material class another kind, since properties are looked up by
// that text.
const TParameterInfo& MatPropKindInfo(TMatPropKind Kind)
{
    // The range is checked here, so a number beyond the last row that was cast to a kind throws
    // std::out_of_range, where plain indexing would read past the table. What comes back describes
    // the kind and not a single property: a declaration can replace caption and type, and limits
    // matter only for types that are parameters. The 0 and 100 of a percentage row clamp an
    // mptParameter but are ignored for an mptNumber.
    return Infos.at(Kind);
}

// Gives the unit of X first and that of Y second, the other way round than the captions, which
// name Y first: the N-u curve has the length u on X and the force N on Y. PresentationTable
// applies the pair on the way out and SetPoints on the way in, so both directions follow a change
// made here. Points that are stored already keep their numbers, though, and would then be shown
// with the new meaning.
TCurveUnits CurveUnits(TMatPropKind Kind)
{
    switch (Kind) {
    case ppXYListNu:
        // With lengths shown in mm, a point at 0.01 m and 50 kN appears as 10 and 50.
        return {unLength, unForce};
    case ppXYListNEpsilon:
        // A strain has no unit, so only the force on Y depends on the chosen units.
        return {unDummy, unForce};
    // Easily confused with ppXYListMYYKappaYY below: these two take a plain moment, that one a
    // moment per length. With the wrong pair the numbers on Y would be off by the ratio of the
    // length units, for instance by 1000 between m and mm.
    case ppXYListMYYKappa:
    case ppXYListMZZKappa:
        return {unPerLength, unMomentOfForce};
    // These five share a dimensionless X and a force per length on Y. Showing mm in place of m
    // turns 200 kN/m into 0.2 kN/mm and leaves X alone.
    case ppXYListNXXEpsilonXX:
    case ppXYListNYYEpsilonYY:
    case ppXYListQXYGammaXX:
    case ppXYListQXZPsiXX:
    case ppXYListQYZPsiYX:
        return {unDummy, unLinload};
    // Curvature on X is per length, so going from m to mm turns 0.002 1/m into 0.000002 1/mm. The
    // moment per length keeps its number, as kNm/m and kNmm/mm are the same.
    case ppXYListMXXKappaXX:
    case ppXYListMYYKappaYY:
    case ppXYListMXYKappaXY:
        return {unPerLength, unBendingMomentPerLength};
    case ppXYListMultiLinear:
        // Here the length unit enters both axes, in opposite ways: with mm in place of m, 2 m
        // becomes 2000 while 100 kN/m becomes 0.1 kN/mm.
        return {unLength, unLinload};
    // Reached for kinds that are no curves. A new curve kind needs its own case above: UsualType
    // makes it a curve by its place in the enumeration alone and doesn't notice when its units are
    // missing here.
    default:
        return {};
    }
}

// Expects a number that is already in the wanted units: nothing is converted here and no unit is
// added. To show the value of a property, convert it with PresentationValue first; otherwise an
// angle would appear as its sine and a void ratio as a porosity.
QString FormatMaterialValue(double Value)
{
    // The 4 is the number of significant digits, counted from the first digit that isn't zero, so
    // large and small values keep a similar relative precision. Values that differ only further
    // on, such as 1.23412 and 1.23413, can read the same, so the text is no replacement for the
    // value in comparisons or storage.
    return FormatSignificant(4, Value);
}
