#include "project/views/VisualizationDataBase.h"

#include "project/OutputProjectManager.h"
#include "project/views/StoredView.h"

bool TVisualizationDataBase::Is3D() const
{
    return FProjectManager.Is3D();
}

QString TVisualizationDataBase::DescriptionWithSubject() const
{
    const QString Subject = SubjectName();
    return Subject.isEmpty() ? GetDescription() : Subject + ", " + GetDescription();
}

std::unique_ptr<TVisualizationDataBase> TVisualizationDataBase::Clone(TOutputProjectManager& Project) const
{
    return TStoredView(*this, {}, true).CreateDocument(Project);
}
