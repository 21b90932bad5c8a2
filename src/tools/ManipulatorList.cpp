/*
 * Owns the tools of a view and hands the active role from one to another, notifying the
 * subscribers after a change.
 */
#include "tools/ManipulatorList.h"

TManipulatorUserIO& TManipulatorList::Add(std::unique_ptr<TManipulatorUserIO> Manipulator)
{
    TManipulatorUserIO& Added = *FManipulators.emplace_back(std::move(Manipulator));
    if (Count() == 1) {
        FActiveManipulator = &Added;
        Added.FIsActive = true;
    }
    return Added;
}

TManipulatorUserIO& TManipulatorList::GetManipulator(int Index) const
{
    Q_ASSERT(Index >= 0 && Index < Count());
    return *FManipulators[Index];
}

void TManipulatorList::SetActiveManipulator(const TManipulatorBase* Manipulator)
{
    const auto Found =
        std::ranges::find_if(FManipulators, [&](const auto& Tool) { return Tool.get() == Manipulator; });
    TManipulatorUserIO* New = Found == FManipulators.end() ? &FNullManipulator : Found->get();
    if (New == FActiveManipulator)
        return;
    // The pointer moves before DeActivate runs, so a handler called from there already sees the
    // new tool and may choose another.
    std::exchange(FActiveManipulator, New)->DeActivate();
    if (New == FActiveManipulator) // a handler of the old tool may have chosen yet another one
        New->Activate();
    FNotifyChangedList.Notify();
}
