#include "documents/cuts/CutOfDocument.h"

#include "documents/cuts/VisualizationDataCrossSection.h"
#include "documents/structures/VisualizationDataCSStructures.h"

const TBaseCrossSection* CutOf(const TVisualizationDataBase* Document)
{
    if (const auto* Soil = dynamic_cast<const TVisualizationDataCrossSection*>(Document))
        return &Soil->CrossSectionData();
    const auto* Structures = dynamic_cast<const TVisualizationDataCSStructures*>(Document);
    return Structures ? &Structures->CrossSectionData() : nullptr;
}
