#include "tools/ManipulatorBase.h"

#include "widgets/Pictures.h"

#include <QScopedValueRollback>

TToolCursors MakeToolCursors(double PixelRatio)
{
    constexpr const char* IconNames[] = {// as TToolCursor
                                         "tool-pan",           "tool-rotate",         "tool-zoom-in",
                                         "tool-polyline",      "tool-cut-horizontal", "tool-cut-free",
                                         "tool-cut-line-drag", "tool-scanline",       "tool-distance",
                                         "tool-cut-2d",        "tool-ruler"};
    std::vector<QPixmap> Icons;
    for (const char* Name : IconNames)
        Icons.push_back(SvkPicture(Name, {18, 18}, PixelRatio));
    return TToolCursors(Icons);
}

void TManipulatorBase::DeActivate()
{
    FIsActive = false;
    FCursor = TToolCursor::Arrow;
}

void TManipulatorBase::SetSuspended(bool IsSuspended)
{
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
