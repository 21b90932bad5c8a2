/*
 * Compares two tests, one with the user's setting and one with ssfnpAlways: what only the first
 * skips is hidden by the user's choice.
 */
#include "results/HiddenMaterial.h"

#include "core/text/Translate.h"
#include "results/SkippedResults.h"

bool IsHiddenByUser(const TDataModel& Model, const TExtendedContourType& Quantity, const TCluster& Cluster)
{
    return !Model.ShowStressForNonPorous && DoSkipResultDisplay(Model, Quantity, Cluster) &&
           !DoSkipResultDisplay(Model, Quantity, Cluster, ssfnpAlways);
}

QString HiddenMaterialText()
{
    return TranslateFormat("Hidden: %s", TranslateText("nonporous material"));
}
