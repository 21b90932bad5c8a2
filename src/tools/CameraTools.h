#pragma once

#include "tools/ManipulatorUserIO.h"

// The tools that pan and rotate. With Ctrl, a drag or an arrow key does the other of the two; the middle
// button follows ManipulatorSettings. In a 2D view everything pans.

// Pans or rotates as the user's settings say. Most other tools derive from it.
class TManipulatorPanRotate : public TManipulatorUserIO
{
public:
    using TManipulatorUserIO::TManipulatorUserIO;

    bool KeyDown(int Key, Qt::KeyboardModifiers Modifiers) override;
    void KeyUp(int Key, Qt::KeyboardModifiers Modifiers) override;
    // A press of mmbNone starts no camera move.
    void MouseDown(TManMouseButton Button, const TMouseState& Mouse) override;
    void MouseMove(const TMouseState& Mouse) override;
    void MouseUp(const TMouseState& Mouse) override;

protected:
    // Whether a plain left drag pans.
    virtual bool PansByDefault() const;

private:
    bool IsDragging() const { return FMouseButton == mmbLeft || FMouseButton == mmbMiddle; }
    bool DragPans() const;
    void UpdateCursor();
};

// The first tool of every view, to which the view returns when another tool has finished.
class TManipulatorReset final : public TManipulatorPanRotate
{
public:
    using TManipulatorPanRotate::TManipulatorPanRotate;
    QString IconName() const override { return QStringLiteral("tool-select"); }
    QString HintDescription() const override { return {}; }
};

class TManipulatorRotate final : public TManipulatorPanRotate
{
public:
    using TManipulatorPanRotate::TManipulatorPanRotate;
    QString IconName() const override { return QStringLiteral("tool-rotate"); }
    QString HintDescription() const override;

private:
    bool PansByDefault() const override { return false; }
};

class TManipulatorPan : public TManipulatorPanRotate
{
public:
    using TManipulatorPanRotate::TManipulatorPanRotate;
    QString IconName() const override { return QStringLiteral("tool-pan"); }
    QString HintDescription() const override;

private:
    bool PansByDefault() const override { return true; }
};

// The middle button counts as the left one.
class TManipulatorPan2D final : public TManipulatorPan
{
public:
    using TManipulatorPan::TManipulatorPan;
    void MouseDown(TManMouseButton Button, const TMouseState& Mouse) override;
};
