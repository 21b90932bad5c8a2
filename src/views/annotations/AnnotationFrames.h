#pragma once

#include "visualization/annotations/PlotAnnotations.h"

#include <QWidget>

class QComboBox;
class QLineEdit;
class TSvkValueEdit;

// The part of the annotation dialog that differs by kind of annotation.
class TFraEditAnnotationBase : public QWidget
{
public:
    virtual void LoadAnnotation() = 0;
    // Returns false, and changes nothing, if what was typed is not valid.
    [[nodiscard]] virtual bool SaveAnnotation() = 0;
};

// The caption of a label, or what it shows in its place, and the element that supplies a result.
class TFraEditLabelAnnotation : public TFraEditAnnotationBase
{
public:
    TFraEditLabelAnnotation(TLabelAnnotation& Annotation, const TResultData& Results,
                            const TDisplayManager& DisplayManager);

    void LoadAnnotation() override;
    bool SaveAnnotation() override;

private:
    void FillContextTypes();
    void FillContextIDs();
    void ShowCaption();

    TLabelAnnotation& FAnnotation;
    const TResultData& FResults;
    const TDisplayManager& FDisplayManager;
    QString FUserCaption; // kept while another type of caption is shown
    QLineEdit* FCaption;
    QComboBox *FCaptionType, *FContextType, *FContextID;
};

// The caps, style and thickness of a line or measurement.
class TFraEditLineAnnotation : public TFraEditAnnotationBase
{
public:
    explicit TFraEditLineAnnotation(TLineAnnotation& Annotation);

    void LoadAnnotation() override;
    bool SaveAnnotation() override;

private:
    TLineAnnotation& FAnnotation;
    QComboBox *FStartCapStyle, *FEndCapStyle, *FLineStyle;
    TSvkValueEdit* FThickness;
};
