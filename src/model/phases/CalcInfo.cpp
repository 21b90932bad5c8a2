/*
 * Sets the calculation mode with the cut-offs it implies, and maps mode, phase type and dimension
 * to a TTestableCalculationType.
 */
#include "model/phases/CalcInfo.h"

void TCalcInfo::SetCalcMode2D(TCalculationMode Value)
{
    FCalcMode2D = Value;
    if (Value != cmClassic)
        return;
    if (!UseTensionCutoff)
        TensionCutoffValue = 0;
    if (!UseCavitationCutoff)
        CavitationCutoffValue = 0;
    // Set last, because the tests above need the old flags: a cut-off that was off with value 50
    // ends on with 0.
    UseTensionCutoff = UseCavitationCutoff = true;
}

TTestableCalculationType TCalcInfo::TestableCalculationType(bool Is3D) const
{
    // Numbers of TPhaseData::CalculationTypeName.
    constexpr int Consolidation = 2, Dynamic = 4, FreeVibration = 10, ConsolidationTotalPorePressures = 13;
    const int Type = CalculationTypeFromPhase;
    if (Is3D)
        return tctOther;
    // Decided before the mode, which makes no difference for these types.
    if (Type == Dynamic || Type == FreeVibration)
        return tct2DDynamics;
    switch (FCalcMode2D) {
    case cmClassic:
        return Type == Consolidation ? tct2DClassicEPP : tct2DClassic;
    case cmFlow:
        return tct2DFlow;
    case cmAdvanced:
        return Type == ConsolidationTotalPorePressures ? tct2DAdvancedTPP : tct2DAdvanced;
    }
    return tctOther;
}
