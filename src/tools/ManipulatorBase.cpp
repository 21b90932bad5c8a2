#include "tools/ManipulatorBase.h"

#include "widgets/Pictures.h"

TToolCursors MakeToolCursors(double PixelRatio)
{
    constexpr const char* IconNames[] = {"tool-pan", "tool-rotate", "tool-zoom-in"}; // as TToolCursor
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
