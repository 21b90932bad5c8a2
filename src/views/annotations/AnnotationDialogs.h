#pragma once

#include "platform/SvkException.h"
#include "visualization/annotations/PlotAnnotations.h"
#include "widgets/PlacedDialog.h"

class QButtonGroup;
class QCheckBox;
class TFraEditAnnotationBase;
class TProjectManager;

class EInvalidPlotAnnotationType : public ESvkException
{
    using ESvkException::ESvkException;
};

// Edits one annotation. Only OK changes it.
class TFrmEditAnnotation : public TPlacedDialog
{
    Q_OBJECT
public:
    // The result of exec when the caller is to delete the annotation.
    static constexpr int Deleted = 3;

    // Throws EInvalidPlotAnnotationType and EInvalidScope.
    TFrmEditAnnotation(QWidget* Owner, TPlotAnnotation& Annotation, const TResultData& Results,
                       const TDisplayManager& DisplayManager);
    void SetDeletable(bool Value);

    void accept() override;

private:
    void LoadCommonSettings();

    TPlotAnnotation& FAnnotation;
    TFraEditAnnotationBase* FFrame;
    QButtonGroup* FScopes; // by TAnnotationScope
    QCheckBox* FViewSpecific;
    QPushButton* FDelete;
};

// Asks which annotations to remove. It removes none itself.
class TFrmRemoveAnnotations : public TPlacedDialog
{
    Q_OBJECT
public:
    explicit TFrmRemoveAnnotations(QWidget* Owner);

    // Annotations of other phases and steps than the project's current ones never are.
    bool ShouldBeRemoved(const TPlotAnnotation& Annotation, const TProjectManager& ProjectManager) const;

private:
    QButtonGroup* FTypes;
    QButtonGroup* FScopes; // by TAnnotationScope
    QCheckBox* FViewSpecific;
};
