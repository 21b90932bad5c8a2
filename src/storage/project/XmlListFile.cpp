/*
 * Saves a list of XML items by applying this program's changes to whatever the file holds at that
 * moment, instead of overwriting it. Load and BeginWith fill FKnown, which pairs the text of an
 * item in the file with its text in memory. Save compares the caller's items with FKnown, takes
 * the lock, reads the file anew, merges conflict copies and changes into it, and writes it. FKnown
 * follows only after a successful write, so a failed Save can be repeated with the same changes.
 * The free functions at the end produce the text of one item and convert its lengths to another
 * unit.
 */
#include "storage/project/XmlListFile.h"

#include "core/program/FileTools.h"
#include "core/text/NumberText.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "platform/HeldFiles.h"
#include "platform/SaveFile.h"
#include "platform/SharedLock.h"
#include "storage/project/XmlListContents.h"
#include "storage/project/XmlListItem.h"

#include <QRegularExpression>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

namespace {

using TState = TXmlListContents::TState;

const QString UnitAttribute = "metres"; // per unit of length

// Before another list takes its place.
void CheckReplaceable(const TXmlListContents& Contents)
{
    const QString& Target = Contents.FileName;
    if (Contents.State == TState::Unreadable)
        EXmlListFile::ThrowNotSaved(Target, TranslateText("The existing file cannot be read."));
    if (Contents.State == TState::NoList)
        EXmlListFile::ThrowNotSaved(Target, TranslateText("It is a link to a file of another kind."));
    // The copy is made inside the condition, so a damaged list gets past this point only when its
    // backup exists. Intact and missing lists pass without any action.
    if (Contents.State == TState::Damaged &&
        !CopyFileTo(TUserFilePlace::Find(Target), UnusedBackupName(Target), true))
        EXmlListFile::ThrowNotSaved(
            Target, TranslateText("The existing file is damaged, and no copy of it could be made."));
}

// Without a file Find returns an empty name, and the version is then that of no file. A file that
// appears later therefore differs from it.
TFileVersion VersionOf(const QString& List)
{
    return TFileVersion(QFileInfo(TUserFilePlace::Find(List)));
}

// A list has one lock, also for those who reach it by a link. Beside a file of another kind nothing is ours.
QString NameToLock(const QString& Target, const QString& RootName)
{
    // Only a link has to be read to learn its real name. A plain file is locked under the target's
    // own name, without reading it.
    if (!QFileInfo(TUserFilePlace::Find(Target)).isSymLink())
        return Target;
    const QString RealName = TXmlListContents::Read(Target, RootName).RealName;
    return RealName.isEmpty() ? Target : RealName;
}

// Adds the items that Contents lacks, and what others say beyond its own.
void AddMissing(const std::vector<QByteArray>& Items, TXmlListContents& Contents)
{
    // Reading long items takes a while, and most are equal.
    std::vector<std::pair<QByteArray*, TXmlListItem>> Others;
    // Others points into Contents.Items. Items whose exact text also occurs in the incoming list
    // are left out, so they are neither parsed nor replaced.
    for (QByteArray& Text : Contents.Items)
        if (std::ranges::count(Items, Text) == 0)
            Others.emplace_back(&Text, Text);
    // Collected apart and appended after the loop: growing Contents.Items here could move its
    // elements and leave the pointers in Others dangling.
    std::vector<QByteArray> Missing;
    for (const QByteArray& Text : Items) {
        if (Contents.Has(Text))
            continue;
        const TXmlListItem Item(Text);
        const auto Same =
            std::ranges::find_if(Others, [&](const auto& Other) { return Item.SaysTheSameAs(Other.second); });
        if (Same == Others.end())
            Missing.push_back(Text);
        else if (Item.SaysMoreThan(Same->second)) {
            *Same->first = Text;
            // The parsed form has to follow the replaced text, or a later item would be compared
            // with what no longer stands there.
            Same->second = Item;
        }
    }
    Contents.Items.insert(Contents.Items.end(), Missing.begin(), Missing.end());
}

} // namespace

void EXmlListFile::ThrowNotSaved(const QString& FileName, const QString& Reason)
{
    throw EXmlListFile(TranslateFormat("The file %s could not be saved.", FileName) + '\n' + Reason);
}

// The items are taken even when the result is false. One that Take does not return stays out of
// FKnown, so Save never counts it among the removed ones.
bool TXmlListFile::Load(const TUserFilePlace& Place, const TTakeItem& Take)
{
    FKnown.clear();
    FKnownFile = Place.Home;
    TXmlListContents Contents = TXmlListContents::Read(Place.Home, FRootName);
    // Items from conflict copies become known like those of the file. Save adds the copies again
    // to what it reads, so it finds these items there, too.
    AddConflictCopies(Place, Contents);
    for (const QByteArray& Item : Contents.Items)
        if (const auto InMemory = Take(Item))
            FKnown.push_back({Item, *InMemory});
    return Contents.State == TState::Intact || Contents.State == TState::Missing;
}

void TXmlListFile::BeginWith(const std::vector<QByteArray>& Items)
{
    // With a file, the text in memory stays empty and matches no item passed to Save. The item
    // then counts as added if the caller still has it, and its known entry as removed. Without a
    // file both texts are equal, and the item counts as unchanged.
    const bool HasFile = !TUserFilePlace::Find(FKnownFile).isEmpty();
    for (const QByteArray& Item : Items)
        FKnown.push_back({Item, HasFile ? QByteArray() : Item});
}

// The steps depend on their order: changes first, as they need no file, then the lock, then
// reading, merging and writing behind it. Conflict copies are deleted only after the list that
// contains their items has been written.
void TXmlListFile::Save(const TUserFilePlace& Place, const std::vector<QByteArray>& Items)
{
    TChanges Changes = ChangesTo(Items);
    // Unchanged items have to be written again when their file has gone. An empty list has nothing
    // to restore, so a missing file alone is no reason to write.
    const bool IsLost = !Changes.Unchanged.empty() && HasGone(Place);
    if (Changes.Added.empty() && Changes.Removed.empty() && !IsLost)
        return;

    // Only behind the lock: another program may have created the target since its name was chosen.
    const QString Target = Place.Home;
    const TSharedLock Lock(NameToLock(Target, FRootName));
    if (!Lock.IsFree())
        EXmlListFile::ThrowNotSaved(Target, TranslateText("It is in use by another program."));
    std::vector<TConflictCopy> TakenOver;
    const auto SaveMerged = [&] {
        // Taken before the file is read. If it were taken afterwards, a list written between the
        // two would pass for the one that was merged, and would be overwritten.
        const TFileVersion Former = VersionOf(Target);
        TXmlListContents Contents = ReadToReplace(Target);
        TakenOver = AddConflictCopies(Place, Contents);
        // Merge leaves Changes as they are, so the second attempt can apply them to a fresh
        // reading of the file.
        Merge(Changes, Contents);
        return Contents.Write(Target, FRootName, Former);
    };
    // A colleague's list may have come meanwhile. If it is still unseen, that is for the next attempt: a wait
    // with the lock would stop him, too.
    if (!SaveMerged() && !SaveMerged())
        EXmlListFile::ThrowNotSaved(Target, TranslateText("It is in use by another program."));
    // A copy is deleted only if its name and items equal what was merged; one with new content
    // stays for the next Save. Copies that resist deletion are remembered, so that
    // AddConflictCopies skips them while their content is the same.
    FTakenOver.clear();
    for (const TConflictCopy& Copy : ReadConflictCopies(Place)) // the client may have replaced one
        if (std::ranges::count(TakenOver, Copy) > 0 && !RemoveFile(Copy.first))
            FTakenOver.push_back(Copy);

    // Unchanged items keep the text that they have in the file, which may differ from the one in
    // memory. Added ones were written as they are, so both texts are equal.
    FKnown = std::move(Changes.Unchanged);
    for (const QByteArray& Item : Changes.Added)
        FKnown.push_back({Item, Item});
    FKnownFile = Target;
}

// Starts with all known items as removed, and takes one out for each item that is found.
// Duplicates are thus counted: with A known twice and passed once, one A is unchanged and the
// other removed.
TXmlListFile::TChanges TXmlListFile::ChangesTo(const std::vector<QByteArray>& Items) const
{
    TChanges Changes{.Removed = FKnown};
    for (const QByteArray& Item : Items)
        if (const auto Same = std::ranges::find(Changes.Removed, Item, &TKnownItem::InMemory);
            Same != Changes.Removed.end()) {
            // Copied before the erasure, which invalidates Same.
            Changes.Unchanged.push_back(*Same);
            Changes.Removed.erase(Same);
        } else {
            Changes.Added.push_back(Item);
        }
    return Changes;
}

bool TXmlListFile::HasGone(const TUserFilePlace& Place) const
{
    const auto IsMissing = [](const QString& Name) { return TUserFilePlace::Find(Name).isEmpty(); };
    // Both names matter: the list may have been loaded from one place and now be saved to another
    // that has no file yet.
    return IsMissing(FKnownFile) || IsMissing(Place.Home);
}

TXmlListContents TXmlListFile::ReadToReplace(const QString& FileName) const
{
    std::vector<QByteArray> Former;
    std::ranges::transform(FKnown, std::back_inserter(Former), &TKnownItem::InFile);
    TXmlListContents Contents = TXmlListContents::Read(FileName, FRootName, Former);
    // Checked at each attempt, because the file may have changed its state since the first one.
    CheckReplaceable(Contents);
    return Contents;
}

std::vector<TXmlListFile::TConflictCopy> TXmlListFile::ReadConflictCopies(const TUserFilePlace& Place) const
{
    std::vector<TConflictCopy> Copies;
    for (const QString& Name : Place.ConflictCopies())
        if (auto Copy = TXmlListContents::ReadComplete(Name, FRootName))
            Copies.emplace_back(Name, std::move(Copy->Items));
    return Copies;
}

std::vector<TXmlListFile::TConflictCopy> TXmlListFile::AddConflictCopies(const TUserFilePlace& Place,
                                                                         TXmlListContents& Contents) const
{
    std::vector<TConflictCopy> Copies = ReadConflictCopies(Place);
    // Name and items are compared together. A copy that is known by name but has other items now
    // is merged again.
    for (const TConflictCopy& Copy : Copies)
        if (std::ranges::count(FTakenOver, Copy) == 0)
            AddMissing(Copy.second, Contents);
    return Copies;
}

void TXmlListFile::Merge(const TChanges& Changes, TXmlListContents& Contents) const
{
    // What another program has stored alike is the same item: it is neither added again nor left behind.
    const auto Surplus = [&](const QByteArray& Item) {
        // Copies in the file minus those wanted there. With A twice in the file, one A unchanged
        // and none added, the surplus is 2 - 0 - 1 = 1, and one is erased if an A was removed. A
        // negative result means that one is missing. It is counted anew at each call, as Contents
        // changes in between.
        return Contents.Count(Item) - std::ranges::count(Changes.Added, Item) -
               std::ranges::count(Changes.Unchanged, Item, &TKnownItem::InFile);
    };
    const auto Add = [&](const QByteArray& Item) {
        if (Surplus(Item) < 0)
            Contents.Items.push_back(Item);
    };
    // Determined before anything is erased, since LostItems looks for known items in the file as
    // it was read.
    const std::vector<QByteArray> Lost = LostItems(Changes, Contents);
    std::vector<QByteArray> Rewritten;
    for (const TKnownItem& Item : Changes.Removed) {
        if (!Contents.Has(Item.InFile))
            Rewritten.push_back(Item.InFile);
        while (Surplus(Item.InFile) > 0)
            Contents.Items.erase(std::ranges::find(Contents.Items, Item.InFile));
    }
    // Before the additions, or an added item that says the same as a removed one could be taken
    // out again.
    RemoveRewritten(Rewritten, Changes, Contents);
    std::ranges::for_each(Changes.Added, Add);
    std::ranges::for_each(Lost, Add);
}

// Another program has written these items in its own way since, or has removed them, too.
void TXmlListFile::RemoveRewritten(const std::vector<QByteArray>& Items, const TChanges& Changes,
                                   TXmlListContents& Contents) const
{
    if (Items.empty())
        return; // reading long lists takes a while
    // Present runs parallel to Contents.Items: index by index the same item. Both have to be
    // erased at the same position, as below.
    std::vector<TXmlListItem> Present(Contents.Items.begin(), Contents.Items.end()), Kept;
    for (const TKnownItem& Item : Changes.Unchanged)
        Kept.emplace_back(Item.InFile);
    for (const QByteArray& Removed : Items) {
        const TXmlListItem Item(Removed);
        // Unchanged items that say the same keep their place. With two such items present and one
        // kept, the first one found is erased and the loop ends.
        while (Item.CountIn(Present) > Item.CountIn(Kept)) {
            const auto Found = std::ranges::find_if(
                Present, [&](const TXmlListItem& Other) { return Other.SaysTheSameAs(Item); });
            Contents.Items.erase(Contents.Items.begin() + (Found - Present.begin()));
            Present.erase(Found);
        }
    }
}

// What an intact file lacks of the known items, another program has removed on purpose.
std::vector<QByteArray> TXmlListFile::LostItems(const TChanges& Changes,
                                                const TXmlListContents& Contents) const
{
    std::vector<QByteArray> Items;
    std::ranges::transform(Changes.Unchanged, std::back_inserter(Items), &TKnownItem::InFile);
    // A missing file has none of the items, and a damaged one may have lost some. All are
    // returned, and Merge adds back just those that the file lacks.
    if (Contents.State != TState::Intact)
        return Items;
    // When the known file has gone, this one has taken its place, unless they have nothing in common.
    const bool IsSuccessor = std::ranges::any_of(Items, std::bind_front(&TXmlListContents::Has, &Contents));
    return IsSuccessor || !TUserFilePlace::Find(FKnownFile).isEmpty() ? std::vector<QByteArray>() : Items;
}

// The result holds its own copies of the arguments but uses this list's state when it runs.
// Writing into Folder leaves FKnown alone, so the changes are still pending for the next Save.
// Such a copy cannot express a removal: the item is merely absent from it.
std::function<void()> TXmlListFile::PrepareSave(const TUserFilePlace& Place,
                                                const std::vector<QByteArray>& Items, const QString& Folder)
{
    if (Folder.isEmpty())
        return [=, this] { Save(Place, Items); };
    return [=, this] {
        const TChanges Changes = ChangesTo(Items);
        TXmlListContents Copy{.Items = Changes.Added};
        std::ranges::transform(Changes.Unchanged, std::back_inserter(Copy.Items), &TKnownItem::InFile);
        const QString Name = Folder + '/' + Place.NameOfCopy();
        if (!Copy.Write(Name, FRootName, {}))
            EXmlListFile::ThrowNotSaved(Name, TranslateText("It is in use by another program."));
    };
}

QByteArray WriteXmlItem(const std::function<void(QXmlStreamWriter&)>& Write, double UnitOfLength)
{
    QByteArray Text;
    QXmlStreamWriter Writer(&Text);
    Writer.setAutoFormatting(true);
    Writer.setAutoFormattingIndent(TXmlListContents::Indent);
    Writer.writeStartElement("List"); // only for the indentation
    Write(Writer);
    Writer.writeEndElement();
    // Skips the tag of the outer element, to the first tag that Write produced. If it wrote
    // nothing, the outer element closes itself and no further tag follows, hence the empty result.
    const qsizetype Start = Text.indexOf('<', Text.indexOf('>'));
    if (Start < 0)
        return {};
    QByteArray Item = Text.mid(Start, Text.lastIndexOf('<') - Start).trimmed();
    if (UnitOfLength > 0) {
        // The name of the element ends at a space, a slash or a closing bracket, depending on
        // whether attributes, nothing or content follows. The unit becomes the first attribute.
        const auto NameEnd = std::ranges::find_first_of(Item, QByteArrayView(" />"));
        Item.insert(NameEnd - Item.begin(),
                    QString(" %1=\"%2\"").arg(UnitAttribute, XmlNumber(UnitOfLength)).toUtf8());
    }
    return Item;
}

// The result no longer names a unit, so it counts as being in the present one. Whitespace is
// passed on as text, which preserves the indentation.
QByteArray WithLengthsIn(double UnitOfLength, const QByteArray& Item)
{
    QXmlStreamReader Reader(Item);
    Reader.setNamespaceProcessing(false);
    Reader.readNextStartElement();
    const double Stored =
        CheckedNumber(Reader.attributes().value(UnitAttribute).toString(), UnitOfLength, 1e-9, 1e9);
    if (Stored == UnitOfLength)
        return Item;

    // From a stored unit of 1 to a present one of 0.5 the factor is 2, so "3 4" becomes "6 8".
    // Words that are no numbers stay as they are.
    const auto Converted = [Factor = Stored / UnitOfLength](const QString& Numbers) {
        QStringList Words = Numbers.split(u' ');
        for (QString& Word : Words)
            if (double Value = 0; TryStrToFloatDot(Word, Value))
                Word = XmlNumber(Value * Factor);
        return Words.join(u' ');
    };
    static const QRegularExpression Length("(X|Y|Z|Radius|LayerDistance)$");
    QByteArray Result;
    QXmlStreamWriter Writer(&Result);
    QStringList Open;
    // The reader already stands on the root element, so the first pass handles that before reading
    // on.
    for (; !Reader.atEnd(); Reader.readNext()) {
        if (Reader.isStartElement()) {
            Open += Reader.qualifiedName().toString();
            Writer.writeStartElement(Open.back());
            for (const QXmlStreamAttribute& Attribute : Reader.attributes()) {
                const QString Name = Attribute.qualifiedName().toString(),
                              Value = Attribute.value().toString();
                if (Name != UnitAttribute)
                    Writer.writeAttribute(Name, Name == u"at" || Name == u"middle" || Name == u"from" ||
                                                        Name == u"to"
                                                    ? Converted(Value)
                                                    : Value);
            }
        } else if (Reader.isEndElement()) {
            Open.removeLast();
            Writer.writeEndElement();
        } else if (Reader.isCharacters()) {
            // The innermost open element decides whether its text is a length, but StaticOffset at
            // any level above it rules that out.
            const bool IsLength = Open.back().contains(Length) && !Open.contains("StaticOffset"); // in pixels
            const QString Text = Reader.text().toString();
            Writer.writeCharacters(IsLength ? Converted(Text) : Text);
        }
    }
    return Result;
}
