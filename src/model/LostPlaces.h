#pragma once

#include <QStringList>

#include <vector>

// Things in one of the user's files whose places the model no longer has. They stay there, as the file has
// them, until the user deletes them.
struct TLostItems
{
    QStringList Names{};
    std::vector<QByteArray> Items{};

    void Add(const QString& Name, const QByteArray& Item)
    {
        Names += Name;
        Items.push_back(Item);
    }
};

// Tells the user that so many things that he has stored have no place in the model any more. Empty for none.
QString LostPlacesMessage(int Count);
// The same with the names of the things. Empty if this user has read it about this project and mesh, so that
// it does not come at every opening.
QString FirstLostPlacesMessage(const QString& ProjectFileName, const QString& Mesh, const QStringList& Names);
