/*
 * Gives the tests of lists one list type and one temporary folder. TList loads its file while it
 * is constructed and writes all its items back on Save, so a test makes a list, changes Items,
 * saves, and then reads the file with Bytes or a second TList.
 */
#pragma once

#include "storage/project/XmlListFile.h"
#include "support/ProjectFolder.h"

#include <QFile>

#include <gmock/gmock.h>

// A list that understands the items called "A".
struct TList
{
    explicit TList(const QString& FileName)
        : TList(TUserFilePlace{.Home = FileName, .HasConflictCopies = true})
    {
    }
    explicit TList(TUserFilePlace ItsPlace) : Place(std::move(ItsPlace))
    {
        // Each item that begins with "<A" is kept and handed back. For others the answer is
        // nullopt, which says that this list doesn't know them.
        IsIntact = File.Load(Place, [this](const QByteArray& Item) -> std::optional<QByteArray> {
            return Item.startsWith("<A") ? std::optional(Items.emplace_back(Item)) : std::nullopt;
        });
    }
    void Save() { File.Save(Place, Items); }

    TUserFilePlace Place;
    TXmlListFile File{"List"};
    std::vector<QByteArray> Items;
    bool IsIntact;
};

class XmlListFile : public testing::Test
{
protected:
    std::string Bytes(const QString& Name = "list.xml") const
    {
        QFile File(Folder(Name));
        return File.open(QIODevice::ReadOnly) ? File.readAll().toStdString() : "missing";
    }

    const TProjectFolder Folder;
    const QString Name = Folder("list.xml");
};
