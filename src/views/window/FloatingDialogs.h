#pragma once

#include <QWidget>

#include <memory>
#include <vector>

// The tool windows of a view. They hide while the view is inactive or a modal dialog is open, and come back
// afterwards. They start out hidden in this sense.
class TFloatingDialogs
{
public:
    // The dialog exists until Clear.
    template <typename T> T* Add(std::unique_ptr<T> Dialog)
    {
        return static_cast<T*>(FDialogs.emplace_back(TEntry{std::move(Dialog)}).Dialog.get());
    }
    void Clear() { FDialogs.clear(); }

    // While the dialogs are hidden, it takes effect when they are restored. The focus stays where it is.
    void SetShown(QWidget& Dialog, bool IsShown);
    void HideFloatingDialogs();
    void RestoreFloatingDialogs();
    // Whether the window belongs to one of them, as their own message boxes do.
    bool Owns(const QWidget* Window) const;

private:
    struct TEntry
    {
        std::unique_ptr<QWidget> Dialog;
        bool NeedRestore = false;
    };

    std::vector<TEntry> FDialogs;
    bool FAreHidden = true;
};
