#pragma once

#include "core/MulticastEvent.h"
#include "entities/tree/Entity.h"
#include "render/camera/ViewTransform.h"
#include "render/scene/PickedItem.h"
#include "tools/ManipulatorBase.h"

#include <QElapsedTimer>
#include <QPoint>

#include <optional>

class TVisualizationData;

enum TManMouseButton : std::uint8_t { mmbNone, mmbLeft, mmbRight, mmbMiddle };

// Where the mouse is, in device pixels from the upper left corner of the plot, and which keys are held.
struct TMouseState
{
    QPoint Position;
    Qt::KeyboardModifiers Shift = {};
};

// A tool that takes mouse input for one plot document. Unless overridden, the wheel zooms and a double click
// selects structures. Overrides of MouseDown, MouseMove and MouseUp call the inherited function.
//
// While the tool is active, the document's UpdateScene calls Paint whenever it has emptied layerInteraction.
// Destroy a tool before its document, or do not use it afterwards.
class TManipulatorUserIO : public TManipulatorBase
{
public:
    explicit TManipulatorUserIO(TVisualizationData& VisualizationData);

    void Activate() override;
    // Also ends a drag.
    void DeActivate() override;

    // 120 per notch; negative zooms in. The point under the mouse stays there; with Shift, the view's centre.
    virtual void MouseWheel(int WheelDelta, const TMouseState& Mouse);
    virtual void MouseDown(TManMouseButton Button, const TMouseState& Mouse);
    virtual void MouseMove(const TMouseState& Mouse);
    virtual void MouseUp(const TMouseState& Mouse);
    virtual void MouseDoubleClick(TManMouseButton Button, const TMouseState& Mouse);

    // The button held since the last MouseDown.
    TManMouseButton MouseButton() const { return FMouseButton; }

protected:
    // For the null tool, which has no document.
    TManipulatorUserIO() = default;

    // The points that are all visible while the tool is active; also behind a dialog or in an inactive view.
    virtual std::vector<TEntityKind> ShownPoints() const { return {}; }

    TVisualizationData& Document() const;
    int DrawingWidth() const;
    int DrawingHeight() const;
    // A pan follows the mouse; a drag over the full width rotates by half a turn.
    void PanByPixels(const QPoint& Delta);
    void RotateByPixels(const QPoint& Delta);
    // Keeps the zoom for "Zoom out", once for all the events of a gesture or a key that repeats.
    void BackupZoom();
    // For when Paint would now draw something else and neither OnUpdate nor OnCameraChanged says so.
    void InvalidateOverlay() const;
    // Only Shift, Alt and Ctrl count.
    static Qt::KeyboardModifiers ShiftStateOf(Qt::KeyboardModifiers Modifiers);

    TManMouseButton FMouseButton = mmbNone;
    Qt::KeyboardModifiers FShiftState; // at the last MouseDown
    QPoint FStartMousePos;             // of the last MouseDown
    QPoint FPreviousMousePos;          // of the last MouseDown or MouseMove

private:
    void ZoomAbout(int WheelDelta, const QPoint& Pixel);
    // Returns false for an item that is no structure.
    bool SelectStructure(const T3DElemSide& Item, Qt::KeyboardModifiers Shift) const;

    TVisualizationData* FVisualizationData = nullptr;
    TEventLink FDrawInteractive;

    // Picking draws the whole scene, so a run of wheel steps picks only once.
    struct TZoomAnchor
    {
        QPoint Pixel;
        TViewTransform View; // after the last step
        std::optional<TSvkPoint> Point;
    };
    std::optional<TZoomAnchor> FZoomAnchor;
    QElapsedTimer FSinceZoomStep;
};

// Stands in when no tool of a list is active. It does nothing.
class TManipulatorNull final : public TManipulatorUserIO
{
public:
    QString IconName() const override { return {}; }
    QString HintDescription() const override { return {}; }
};
