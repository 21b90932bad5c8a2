#pragma once

#include <QString>

#include <any>
#include <functional>

// A mouse tool of a plot. It knows no window: it reports through its events, which may be left unset.
class TManipulatorBase
{
public:
    TManipulatorBase() = default;
    virtual ~TManipulatorBase() = default;
    Q_DISABLE_COPY_MOVE(TManipulatorBase)

    // --- What the user sees of it
    // Its picture, for SvkIcon. It identifies the kind of tool: a view names the action of the button after
    // it.
    virtual QString IconName() const = 0;
    // The translated tool tip; its first line is the name of the tool.
    virtual QString HintDescription() const = 0;
    // The name of the menu item that activates the tool, such as "mnuHintBox", if there is one.
    virtual QString MenuItem() const { return {}; }
    bool Enabled() const { return FEnabled; }
    void SetEnabled(bool Value) { FEnabled = Value; }

    // --- While it is the active tool of its list
    bool IsActive() const { return FIsActive; }
    virtual void Activate() { FIsActive = true; }
    virtual void DeActivate();
    // Deactivates the tool while a modal dialog is open or its view is inactive, and activates it again.
    void SetSuspended(bool IsSuspended);
    // Adds the tool's overlay to layerInteraction.
    virtual void Paint() {}
    // Returns true if the tool used the key.
    virtual bool KeyDown(int /*Key*/, Qt::KeyboardModifiers) { return false; }
    virtual void KeyUp(int /*Key*/, Qt::KeyboardModifiers) {}
    // The icon below the arrow of the mouse; empty for the arrow alone. The plot panel shows it after each
    // input and each change of tool.
    const QString& Cursor() const { return FCursor; }

    // --- Events. A handler may activate another tool.
    std::function<void()> OnCameraChanged;                // the view must be redrawn
    std::function<void(const std::any& Data)> OnUpdate;   // there is intermediate data to show
    std::function<void(const std::any& Data)> OnFinished; // an action is complete; Data is its result, if any
    std::function<void()> OnSelection;                    // the tool changed the selection

protected:
    // True during an Activate or DeActivate that SetSuspended called: the user's unfinished work should stay.
    bool IsSuspension() const { return FIsSuspension; }
    void SetCursor(const QString& Icon) { FCursor = Icon; }
    void DoCameraChanged() const;
    void DoUpdate(const std::any& Data = {}) const;
    void DoFinished(const std::any& Data = {}) const;
    void DoSelection() const;

private:
    friend class TManipulatorList;

    bool FEnabled = true;
    bool FIsActive = false;
    bool FIsSuspension = false;
    QString FCursor;
};
