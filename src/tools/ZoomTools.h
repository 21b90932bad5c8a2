#pragma once

#include "tools/ManipulatorUserIO.h"

#include <QRectF>

// Fills the view with a rectangle that the user drags. Fires OnFinished after each zoom.
class TManipulatorZoomWindow final : public TManipulatorUserIO
{
public:
    using TManipulatorUserIO::TManipulatorUserIO;
    QString IconName() const override { return QStringLiteral("tool-zoom-in"); }
    QString HintDescription() const override;

    void Paint() override;
    void MouseDown(TManMouseButton Button, const TMouseState& Mouse) override;
    void MouseMove(const TMouseState& Mouse) override;
    void MouseUp(const TMouseState& Mouse) override;

    // From the start of the drag towards Position, grown until it has the aspect ratio of the view.
    QRectF GetZoomRect(const QPoint& Position) const;

private:
    void ZoomTo(const QRectF& Rect) const;
};

// These two act when they are activated, and then fire OnFinished.

// Returns to the previous smaller zoom, or to the whole model.
class TManipulatorZoomOut final : public TManipulatorUserIO
{
public:
    using TManipulatorUserIO::TManipulatorUserIO;
    QString IconName() const override { return QStringLiteral("tool-zoom-out"); }
    QString HintDescription() const override;
    void Activate() override;
};

class TManipulatorZoomReset final : public TManipulatorUserIO
{
public:
    using TManipulatorUserIO::TManipulatorUserIO;
    QString IconName() const override { return QStringLiteral("reset-view"); }
    QString HintDescription() const override;
    void Activate() override;
};
