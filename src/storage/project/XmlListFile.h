#pragma once

#include "platform/SvkException.h"
#include "storage/project/UserFilePlace.h"

#include <QByteArray>
#include <QString>

#include <functional>
#include <optional>
#include <vector>

class QXmlStreamWriter;
struct TXmlListContents;

class EXmlListFile : public ESvkException
{
public:
    using ESvkException::ESvkException;
    [[noreturn]] static void ThrowNotSaved(const QString& FileName, const QString& Reason);
};

// A file with the user's own work (stored views, annotations, curve points): UTF-8 XML whose root element
// holds a list of items. An item is one child element, as XML text.
//
// Save does not rewrite the list from memory. It applies what was added and removed since Load to the file as
// it is on disk at that moment. So an unchanged list writes nothing, items that this program does not
// understand stay byte for byte, and two programs with the same project open keep each other's work. An
// item stays the same when another program writes it in its own way.
//
// What only a conflict copy has (TUserFilePlace::ConflictCopies) belongs to the list. The next Save writes it
// there, and then deletes the copy.
class TXmlListFile
{
public:
    // Takes one item of the file. Returns the item as the caller would pass it to Save while it is unchanged,
    // or nothing when the caller does not understand it.
    using TTakeItem = std::function<std::optional<QByteArray>(const QByteArray& Item)>;

    explicit TXmlListFile(const QString& RootName) : FRootName(RootName) {}

    // A missing file is an empty list. Returns false for an unreadable or damaged file; the items before the
    // damage have been taken.
    [[nodiscard]] bool Load(const TUserFilePlace& Place, const TTakeItem& Take);
    // Items that the program adds by itself. A list that has a file gets them at its next change, also if
    // that deletes them. Without one they count as loaded: when another program has written the file
    // meanwhile, what that lacks was deleted.
    void BeginWith(const std::vector<QByteArray>& Items);
    // Keeps what other programs have written until this moment. The file is replaced atomically, and a
    // damaged one is first copied to "NAME.bak". When the file that held the list has gone, an unchanged list
    // is written, too. Throws EXmlListFile when the changes could not be saved; the file is then as it was.
    void Save(const TUserFilePlace& Place, const std::vector<QByteArray>& Items);
    // The same for TUserFile: the result saves these items, or writes them into Folder when one is given, as
    // a conflict copy that the user can put into the project later. This list must outlive the result.
    std::function<void()> PrepareSave(const TUserFilePlace& Place, const std::vector<QByteArray>& Items,
                                      const QString& Folder);

private:
    struct TKnownItem
    {
        QByteArray InFile, InMemory;
    };
    struct TChanges
    {
        std::vector<TKnownItem> Unchanged{}, Removed{};
        std::vector<QByteArray> Added{};
    };
    TChanges ChangesTo(const std::vector<QByteArray>& Items) const;
    bool HasGone(const TUserFilePlace& Place) const;
    TXmlListContents ReadToReplace(const QString& FileName) const;
    using TConflictCopy = std::pair<QString, std::vector<QByteArray>>; // its name and items
    // Those that are complete. One that is still arriving comes next time.
    std::vector<TConflictCopy> ReadConflictCopies(const TUserFilePlace& Place) const;
    // Returns those that Contents has then.
    std::vector<TConflictCopy> AddConflictCopies(const TUserFilePlace& Place,
                                                 TXmlListContents& Contents) const;
    void Merge(const TChanges& Changes, TXmlListContents& Contents) const;
    void RemoveRewritten(const std::vector<QByteArray>& Items, const TChanges& Changes,
                         TXmlListContents& Contents) const;
    std::vector<QByteArray> LostItems(const TChanges& Changes, const TXmlListContents& Contents) const;

    QString FRootName;
    std::vector<TKnownItem> FKnown; // as of the last Load or Save
    QString FKnownFile;             // that had them
    // That could not be deleted. What the user deletes of them would return with each Save.
    std::vector<TConflictCopy> FTakenOver;
};

// The item that Write produces: one element, indented to stand in a list file. An item with lengths names
// their unit, in metres, because the user may choose another one for the project.
QByteArray WriteXmlItem(const std::function<void(QXmlStreamWriter&)>& Write, double UnitOfLength = 0);
// The item with its lengths in this unit. They are the attributes of places, and all elements whose names end
// in X, Y, Z, Radius or LayerDistance. Items without a unit are in the present one.
QByteArray WithLengthsIn(double UnitOfLength, const QByteArray& Item);
