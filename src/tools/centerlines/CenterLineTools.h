#pragma once

#include "render/Renderer.h"
#include "tools/ManipulatorPolyLine.h"

class QWidget;
class TFrmCrossSectionPoint;
class TVisualizationSoilStructureForces;

// The tools of the view of structural forces in volumes. Owner is the parent of their dialogs and outlives
// them.

// Collects clicked or typed points. Enter, a double click and the dialog's OK fire OnFinished with them, as a
// std::vector<TSvkPoint>; Cancel fires it with none.
class TManipulatorCenterLine final : public TManipulatorPolyLine
{
public:
    TManipulatorCenterLine(TVisualizationData& VisualizationData, QWidget& Owner);
    ~TManipulatorCenterLine() override;
    QString IconName() const override { return QStringLiteral("tool-center-line"); }
    QString HintDescription() const override;

    void Activate() override;
    void DeActivate() override;
    bool KeyDown(int Key, Qt::KeyboardModifiers Modifiers) override;
    void MouseDown(TManMouseButton Button, const TMouseState& Mouse) override;
    void MouseMove(const TMouseState& Mouse) override;
    void MouseDoubleClick(TManMouseButton Button, const TMouseState& Mouse) override;

private:
    void Finish() override;
    void CreateDialog();
    void TrackMouse();

    QWidget& FOwner;
    std::unique_ptr<TFrmCrossSectionPoint> FCSPointDialog;
    std::vector<TEventLink> FLinks;
};

// Changes the radii of the segment under the mouse: by a drag, or in a dialog after a double click.
class TManipulatorEditRadii final : public TManipulatorPanRotate
{
public:
    TManipulatorEditRadii(TVisualizationData& VisualizationData, QWidget& Owner)
        : TManipulatorPanRotate(VisualizationData), FOwner(Owner)
    {
    }
    QString IconName() const override { return QStringLiteral("tool-radii"); }
    QString HintDescription() const override;

    void Activate() override;
    void DeActivate() override;
    void MouseDown(TManMouseButton Button, const TMouseState& Mouse) override;
    void MouseMove(const TMouseState& Mouse) override;
    void MouseUp(const TMouseState& Mouse) override;
    void MouseDoubleClick(TManMouseButton Button, const TMouseState& Mouse) override;

private:
    // What a drag changes.
    enum class THandle { None, StartRadius, EndRadius, BothRadii };

    TVisualizationSoilStructureForces& Builder() const;
    int SegmentAt(const QPoint& Pixel) const;
    TSvkPoint PointAt(const QPoint& Pixel) const;
    void DragRadii(const QPoint& Pixel);
    void Redraw(TVisChangeModes Change) const;

    QWidget& FOwner;
    THandle FPointIndex = THandle::None;
};
