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

void FaceCut(TPlotWorld& Camera, const TBaseCrossSection& Cut)
{
    const auto Frame = Cut.Frame();
    if (!Frame)
        return;
    const TSvkPoint Normal = Frame->IsLine() ? -Frame->Binormal() : Frame->Normal;
    constexpr double Level = 1e-9;
    const double Rise = TSvkPoint::InProd(Normal, Frame->Up);
    if (std::abs(Rise) > 1 - Level)
        return Camera.TopView();
    const TSvkPoint ToCamera = Rise > Level ? Normal : -Normal;
    const double ToFront = Camera.IsZUp() ? -ToCamera.Y : ToCamera.Z;
    Camera.SetViewPoint(std::atan2(-ToCamera.X, ToFront), -std::asin(std::abs(Rise)));
}
