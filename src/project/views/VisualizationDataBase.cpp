#include "project/views/VisualizationDataBase.h"

#include "core/text/MarkupText.h"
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

QString TVisualizationDataBase::NameOnPaper() const
{
    QStringList Words;
    for (const QString& Text : LeftOut())
        Words += MarkupToPlainText(Text);
    return (Words + QStringList(DescriptionWithSubject())).join(", ");
}

std::unique_ptr<TVisualizationDataBase> TVisualizationDataBase::Clone(TOutputProjectManager& Project) const
{
    return TStoredView(*this, {}, true).CreateDocument(Project);
}
