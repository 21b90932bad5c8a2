#pragma once

#include "tools/ManipulatorPolyLine.h"
#include "visualization/annotations/PlotAnnotations.h"

// The tools that add, edit and move the annotations of a 2D view. An annotation on a node follows that node,
// and one on the soil hangs at that point of the material. While one is added, all nodes are visible.

// How the user left the dialog of an annotation.
enum class TAnnotationEdit { Cancel, Ok, Delete };

// What these tools ask of their view. All handlers must be set.
struct TAnnotationEvents
{
    // Shows the modal dialog, which changes the annotation only on Ok.
    std::function<TAnnotationEdit(TPlotAnnotation&, bool IsDeletable)> OnEditAnnotation;
    // It is new or has changed. A new one is in the document's own list by then.
    std::function<void(TPlotAnnotation&)> OnUpdatePlotAnnotation;

protected:
    void HandOver(std::unique_ptr<TPlotAnnotation> Annotation, TVisualizationData& Document) const;
};

class TManipulatorAddLabelAnnotation final : public TManipulatorPanRotate, public TAnnotationEvents
{
public:
    using TManipulatorPanRotate::TManipulatorPanRotate;
    QString IconName() const override { return QStringLiteral("tool-annotation-label"); }
    QString HintDescription() const override;

    void MouseDoubleClick(TManMouseButton Button, const TMouseState& Mouse) override;

private:
    std::vector<TEntityKind> ShownPoints() const override { return {TEntityKind::Node}; }
};

// Base of the annotation tools that take two points, by two clicks or one drag.
class TManipulatorTwoPointAnnotation : public TManipulatorPolyLine, public TAnnotationEvents
{
public:
    explicit TManipulatorTwoPointAnnotation(TVisualizationData& VisualizationData);

    // It selects no structure.
    void MouseDoubleClick(TManMouseButton, const TMouseState&) override {}
};

class TManipulatorAddLineAnnotation : public TManipulatorTwoPointAnnotation
{
public:
    using TManipulatorTwoPointAnnotation::TManipulatorTwoPointAnnotation;
    QString IconName() const override { return QStringLiteral("tool-annotation-line"); }
    QString HintDescription() const override;

protected:
    virtual std::unique_ptr<TLineAnnotation> CreateAnnotation() const;
    virtual bool ShowEditDialog() const { return true; }

private:
    void Finish() override;

    std::vector<TEntityKind> ShownPoints() const override { return {TEntityKind::Node}; }
};

class TManipulatorAddMeasurementAnnotation final : public TManipulatorAddLineAnnotation
{
public:
    using TManipulatorAddLineAnnotation::TManipulatorAddLineAnnotation;
    QString IconName() const override { return QStringLiteral("tool-annotation-measurement"); }
    QString HintDescription() const override;

private:
    std::unique_ptr<TLineAnnotation> CreateAnnotation() const override;
    bool ShowEditDialog() const override { return false; }
};

// A click on an annotation opens its dialog, and a drag moves a label. Elsewhere a drag pans.
class TManipulatorEditAnnotation final : public TManipulatorTwoPointAnnotation
{
public:
    using TManipulatorTwoPointAnnotation::TManipulatorTwoPointAnnotation;
    QString IconName() const override { return QStringLiteral("tool-annotation-edit"); }
    QString HintDescription() const override;

    void DeActivate() override;
    void MouseDown(TManMouseButton Button, const TMouseState& Mouse) override;
    void MouseUp(const TMouseState& Mouse) override;

    std::function<void(const TPlotAnnotation&)> OnDeletePlotAnnotation;

private:
    void Finish() override;
    TPlotAnnotation* Find(const T3DElemSide& Picked) const;
    // Ends the click or drag. Null if it was on no annotation.
    TPlotAnnotation* Release();

    T3DElemSide FAnnotation; // from press to release
};
