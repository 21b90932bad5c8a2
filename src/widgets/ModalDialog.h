#pragma once

#include <QDialog>
#include <QPointer>

// A modal dialog whose parent may be deleted while it runs, as when another program closes the project. A
// dialog on the stack would be deleted twice then.
template <typename T> class TModalDialog
{
public:
    template <typename... TArgs>
    explicit TModalDialog(TArgs&&... Args) : FDialog(new T(std::forward<TArgs>(Args)...))
    {
    }
    ~TModalDialog() { delete FDialog.data(); }
    Q_DISABLE_COPY_MOVE(TModalDialog)

    T* operator->() const { return FDialog; }
    // Whether it was accepted. After false, the dialog and its parent may be gone.
    [[nodiscard]] bool Run() const { return FDialog->exec() == QDialog::Accepted && FDialog; }

private:
    QPointer<T> FDialog;
};

// Cancels the dialogs that a window has open, and closes it.
inline void CloseWithDialogs(QWidget& Form)
{
    for (QDialog* Dialog : Form.findChildren<QDialog*>())
        Dialog->reject();
    Form.close();
}
