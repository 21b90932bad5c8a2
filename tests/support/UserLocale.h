#pragma once

#include <QLocale>

// The user's notation of numbers, until the end of the scope.
class TUserLocale
{
public:
    explicit TUserLocale(QLocale::Language Language = QLocale::German) { QLocale::setDefault(Language); }
    ~TUserLocale() { QLocale::setDefault(FBefore); }
    Q_DISABLE_COPY_MOVE(TUserLocale)

private:
    const QLocale FBefore;
};
