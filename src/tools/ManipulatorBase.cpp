/*
 * Switches a tool off, suspends and resumes it, and passes its events to whichever handlers are
 * set.
 */
#include "tools/ManipulatorBase.h"

#include <QScopedValueRollback>

void TManipulatorBase::DeActivate()
{
    FIsActive = false;
    FCursor.clear();
}

void TManipulatorBase::SetSuspended(bool IsSuspended)
{
    // Goes on only where there is something to change: suspending needs an active tool, resuming
    // an inactive one. A repeated call does nothing.
    if (IsActive() != IsSuspended)
        return;
    const QScopedValueRollback Suspension(FIsSuspension, true);
    IsSuspended ? DeActivate() : Activate();
}

void TManipulatorBase::DoCameraChanged() const
{
    if (OnCameraChanged)
        OnCameraChanged();
}

void TManipulatorBase::DoUpdate(const std::any& Data) const
{
    if (OnUpdate)
        OnUpdate(Data);
}

void TManipulatorBase::DoFinished(const std::any& Data) const
{
    if (OnFinished)
        OnFinished(Data);
}

void TManipulatorBase::DoSelection() const
{
    if (OnSelection)
        OnSelection();
}
