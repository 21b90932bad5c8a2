#pragma once

#include <QFileIconProvider>
#include <QHash>
#include <QSortFilterProxyModel>

// How a file dialog shows projects: with the picture and the name of their kind.
class TProjectIconProvider : public QFileIconProvider
{
public:
    TProjectIconProvider();

    // The dialog calls them in a thread of its own.
    QIcon icon(const QFileInfo& File) const override;
    QString type(const QFileInfo& File) const override;
    using QFileIconProvider::icon;

private:
    struct TKind
    {
        QIcon Icon;
        QString Caption;
    };
    const TKind* KindOf(const QFileInfo& File) const;

    QHash<QString, TKind> FKinds; // by lower-case extension
};

// The project file beside its data folder; empty for any other folder.
QString ProjectOfDataFolder(const QString& Folder);

// The folders of a file dialog without the data folders of the projects in them, which hold nothing to open.
class TProjectFolderModel : public QSortFilterProxyModel
{
    Q_OBJECT
public:
    using QSortFilterProxyModel::QSortFilterProxyModel;

    void sort(int Column, Qt::SortOrder Order) override; // by size and date, not by their texts

protected:
    bool filterAcceptsRow(int Row, const QModelIndex& Parent) const override;
};
