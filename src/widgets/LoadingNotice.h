#pragma once

#include <QDeadlineTimer>
#include <QProgressDialog>
#include <QScopedValueRollback>

// A progress dialog with a cancel button that appears when loading takes long; pass std::ref(Notice) as the
// TLoadProgress. It stays after "Cancel", because the work may have to finish a file first. It processes
// events, so no other operation may start while IsLoading.
class TLoadingNotice
{
public:
    explicit TLoadingNotice(QWidget* Parent);

    // Returns false if the user cancelled. Done goes from 0 to 1.
    bool operator()(double Done, const QString& Activity);
    // For work that is known to take long: otherwise the dialog appears only after the first piece of it.
    void ShowAtOnce() { FDialog.show(); }
    // For work that cannot stop half-way.
    void HideCancel() { FDialog.setCancelButton(nullptr); }

    static bool IsLoading() { return FIsLoading; }

private:
    // Only its end closes it.
    class TDialog : public QProgressDialog
    {
    public:
        using QProgressDialog::QProgressDialog;
        void setVisible(bool Visible) override
        {
            if (Visible)
                QProgressDialog::setVisible(true);
        }
        void reject() override {}
    };

    static inline bool FIsLoading = false;

    static constexpr int Patience = 500; // milliseconds, before it appears

    const QScopedValueRollback<bool> FLoading{FIsLoading, true};
    const QDeadlineTimer FIsLong{Patience};
    TDialog FDialog;
};
