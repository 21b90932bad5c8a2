#pragma once

#include <QMenu>

// The projects opened last, newest first, for opening them again. Kept in the user's settings.
class TRecentFilesMenu : public QMenu
{
    Q_OBJECT
public:
    explicit TRecentFilesMenu(QWidget* Parent = nullptr);

    QStringList Entries() const;
    void Add(const QString& Entry);

Q_SIGNALS:
    void Chosen(const QString& Entry);

private:
    void Show(const QStringList& Entries);
};
