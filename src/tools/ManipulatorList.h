#pragma once

#include "tools/ManipulatorUserIO.h"

#include <algorithm>
#include <memory>
#include <vector>

// The mouse tools of one view, in the order of their buttons. Exactly one tool is active, if need be a
// TManipulatorNull that is not in the list.
//
//   auto& Zoom = Tools.Add<TManipulatorZoomWindow>(Document);
//   Zoom.OnCameraChanged = [this] { Redraw(); };
//   Tools.ActivateManipulatorType<TManipulatorZoomWindow>();
class TManipulatorList
{
public:
    TManipulatorList() = default;
    Q_DISABLE_COPY_MOVE(TManipulatorList)

    // The first tool becomes the active one, without Activate and without notification.
    TManipulatorUserIO& Add(std::unique_ptr<TManipulatorUserIO> Manipulator);
    template <typename T, typename... TArgs> T& Add(TArgs&&... Args)
    {
        return static_cast<T&>(Add(std::make_unique<T>(std::forward<TArgs>(Args)...)));
    }
    int Count() const { return int(FManipulators.size()); }
    TManipulatorUserIO& GetManipulator(int Index) const;

    TManipulatorUserIO& ActiveManipulator() const { return *FActiveManipulator; }
    // Null, or a tool that is not in the list, activates the null tool.
    void SetActiveManipulator(const TManipulatorBase* Manipulator);

    // --- By class; subclasses count too
    // The last such tool, or null.
    template <typename T> T* Find() const
    {
        const std::vector<T*> Found = OfType<T>();
        return Found.empty() ? nullptr : Found.back();
    }
    // Activates each in turn, so that the last one stays active.
    template <typename T> void ActivateManipulatorType()
    {
        for (const T* Manipulator : OfType<T>())
            SetActiveManipulator(Manipulator);
    }
    template <typename T> void EnableManipulatorbyType(bool Enable)
    {
        const std::vector<T*> Found = OfType<T>();
        if (std::ranges::all_of(Found, [Enable](const T* Tool) { return Tool->Enabled() == Enable; }))
            return;
        for (T* Manipulator : Found)
            Manipulator->SetEnabled(Enable);
        FNotifyChangedList.Notify();
    }

    // Handler is called after the active tool or an enabled state changed, for as long as the link exists.
    [[nodiscard]] TEventLink AddNotifyChangeHandler(std::function<void()> Handler)
    {
        return FNotifyChangedList.AddHandler(std::move(Handler));
    }

private:
    template <typename T> std::vector<T*> OfType() const
    {
        std::vector<T*> Found;
        for (const auto& Manipulator : FManipulators)
            if (auto* Tool = dynamic_cast<T*>(Manipulator.get()))
                Found.push_back(Tool);
        return Found;
    }

    std::vector<std::unique_ptr<TManipulatorUserIO>> FManipulators;
    TManipulatorNull FNullManipulator;
    TManipulatorUserIO* FActiveManipulator = &FNullManipulator;
    TMulticastEvent<> FNotifyChangedList;
};
