#pragma once

#include <QProgressDialog>
#include <QScopedValueRollback>

// Tells how far loading is as soon as it takes long, and lets the user stop it; std::ref(Notice) is the
// progress that loaders ask for. Events are handled meanwhile: as long as IsLoading nothing else may begin.
class TLoadingNotice
{
public:
    explicit TLoadingNotice(QWidget* Parent);

    // False when the user wants to stop. Done goes from 0 to 1.
    bool operator()(double Done, const QString& Activity);

    static bool IsLoading() { return FIsLoading; }

private:
    static inline bool FIsLoading = false;

    const QScopedValueRollback<bool> FLoading{FIsLoading, true};
    QProgressDialog FDialog;
};
