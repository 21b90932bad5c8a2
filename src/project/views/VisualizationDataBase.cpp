#include "project/views/VisualizationDataBase.h"

#include "project/OutputProjectManager.h"

bool TVisualizationDataBase::Is3D() const
{
    return FProjectManager->Is3D();
}

QString TVisualizationDataBase::DescriptionWithSubject() const
{
    const QString Subject = SubjectName();
    return Subject.isEmpty() ? GetDescription() : Subject + ", " + GetDescription();
}
