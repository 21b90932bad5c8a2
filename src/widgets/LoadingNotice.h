#pragma once

#include <QDeadlineTimer>
#include <QProgressDialog>
#include <QScopedValueRollback>

// A progress dialog with a cancel button that appears when loading takes long; pass std::ref(Notice) as the
// TLoadProgress. It processes events, so no other operation may start while IsLoading.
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
    static inline bool FIsLoading = false;

    static constexpr int Patience = 500; // milliseconds, before it appears

    const QScopedValueRollback<bool> FLoading{FIsLoading, true};
    const QDeadlineTimer FIsLong{Patience};
    QProgressDialog FDialog;
};
