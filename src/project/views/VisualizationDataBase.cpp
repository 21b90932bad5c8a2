#include "project/views/VisualizationDataBase.h"

#include "project/OutputProjectManager.h"

bool TVisualizationDataBase::Is3D() const
{
    return FProjectManager->Is3D();
}
