#include "storage/project/XmlListFile.h"

#include "core/program/FileTools.h"
#include "core/text/NumberText.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "platform/ProjectFs.h"
#include "platform/SaveFile.h"
#include "storage/project/ReferenceFile.h"

#include <QDir>
#include <QFileInfo>
#include <QLockFile>
#include <QRegularExpression>
#include <QStringDecoder>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <algorithm>

namespace {

constexpr int Indent = 2;
constexpr int LockTimeOut = 5000;       // ms
const QString UnitAttribute = "metres"; // per unit of length

struct TContents
{
    enum class TState { Intact, Missing, Damaged, Unreadable };

    TState State = TState::Intact;
    QByteArray RootTag{}; // with the attributes that a newer program may have given it
    std::vector<QByteArray> Items{};
};

// Items are cut out of the text, not rebuilt from tokens, so that they can be written back unchanged.
TContents Parse(const QString& Text, const QString& RootName)
{
    QXmlStreamReader Reader(Text);
    Reader.setNamespaceProcessing(false);
    const auto TagEnd = [&] { return Text.lastIndexOf('>', Reader.characterOffset() - 1) + 1; };
    const auto TagStart = [&] { return Text.lastIndexOf('<', TagEnd() - 1); };
    const auto TextFrom = [&](qsizetype Start) {
        return QStringView(Text).mid(Start, TagEnd() - Start).toUtf8();
    };

    // Items may depend on the entities of a document type, which would be lost.
    while (!Reader.atEnd() && !Reader.isStartElement() && !Reader.isDTD())
        Reader.readNext();
    if (!Reader.isStartElement())
        return {.State = TContents::TState::Damaged};

    TContents Contents;
    const bool IsOurRoot = Reader.qualifiedName() == RootName;
    if (IsOurRoot) {
        Contents.RootTag = TextFrom(TagStart());
        if (Contents.RootTag.endsWith("/>"))
            Contents.RootTag.remove(Contents.RootTag.size() - 2, 1);
    }
    while (Reader.readNextStartElement()) {
        const qsizetype Start = TagStart();
        Reader.skipCurrentElement();
        if (!Reader.hasError())
            Contents.Items.push_back(TextFrom(Start));
    }
    while (!Reader.atEnd())
        Reader.readNext();
    if (Reader.hasError())
        Contents.State = TContents::TState::Damaged;
    return Contents;
}

// Calls Take with one piece of the file's text after the other.
template <typename F> void ForEachPiece(const QString& RootName, const TContents& Contents, const F& Take)
{
    Take("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n");
    Take(Contents.RootTag.isEmpty() ? '<' + RootName.toUtf8() + '>' : Contents.RootTag);
    for (const QByteArray& Item : Contents.Items) {
        Take('\n' + QByteArray(Indent, ' '));
        Take(Item);
    }
    Take("\n</" + RootName.toUtf8() + ">\n");
}

bool IsTextOf(const QString& RootName, const TContents& Contents, const QByteArray& Text)
{
    qsizetype Length = 0;
    bool IsSame = true;
    ForEachPiece(RootName, Contents, [&](const QByteArray& Piece) {
        IsSame = IsSame && QByteArrayView(Text).sliced(Length).startsWith(Piece);
        Length += IsSame ? Piece.size() : 0;
    });
    return IsSame && Length == Text.size();
}

// Not from a listing that was read before another program created the file.
QString FindNow(const QString& FileName)
{
    return QFileInfo::exists(FileName) ? FileName : ProjectFs::Find(FileName);
}

bool IsInWorkingCopy(const QString& FileName)
{
    return !FindNow(FileName).isEmpty() &&
           QFileInfo::exists(QFileInfo(FileName).dir().filePath(TReferenceFile::Name));
}

// Whether saving that copy will delete the project's file of this kind.
bool IsDeletedInWorkingCopy(const QString& FileName)
{
    const QFileInfo Info(FileName);
    const auto Note = TReferenceFile::Read(Info.dir().filePath(TReferenceFile::Name));
    const QStringList Deleted = TReferenceFile::Parse(Note.value_or(QByteArray())).Deleted;
    return std::ranges::any_of(Deleted, [End = '.' + Info.suffix()](const QString& Name) {
        return Name.endsWith(End, Qt::CaseInsensitive);
    });
}

// A large file takes seconds to parse, but not to compare with the items that it had last time.
TContents Read(const QString& FileName, const QString& RootName, const std::vector<QByteArray>& Former = {})
{
    const QString Found = FindNow(FileName);
    if (Found.isEmpty())
        return {.State = TContents::TState::Missing};
    QFile File(Found);
    const bool IsOpen = File.open(QIODevice::ReadOnly);
    const QByteArray Bytes = IsOpen ? File.readAll() : QByteArray();
    if (!IsOpen || File.error() != QFile::NoError)
        return {.State = TContents::TState::Unreadable};
    if (File.size() == 0)
        return {.State = TContents::TState::Missing};
    if (TContents Unchanged{.Items = Former}; IsTextOf(RootName, Unchanged, Bytes))
        return Unchanged;
    QStringDecoder Decode(QStringDecoder::Utf8);
    const QString Text = Decode(Bytes);
    TContents Contents = Parse(Text, RootName);
    if (Decode.hasError())
        Contents.State = TContents::TState::Damaged;
    return Contents;
}

[[noreturn]] void ThrowNotSaved(const QString& FileName, const QString& Reason)
{
    throw EXmlListFile(TranslateFormat("The file %s could not be saved.", FileName) + '\n' + Reason);
}

// Returns false if another program holds the lock.
bool TakeLock(QLockFile& Lock)
{
    const auto TryFor = [&](int Time) {
        return Lock.tryLock(Time) || Lock.error() != QLockFile::LockFailedError;
    };
    if (TryFor(LockTimeOut / 5))
        return true;
    // A program that was killed while it made its lock has left it without its name. That of a living one
    // cannot be removed.
    qint64 Process = 0;
    QString Host, Program;
    if (!Lock.getLockInfo(&Process, &Host, &Program))
        Lock.removeStaleLockFile();
    return TryFor(LockTimeOut);
}

void Write(const QString& FileName, const QString& RootName, const TContents& Contents)
{
    const bool IsNew = !QFileInfo::exists(FileName);
    QSaveFile File(FileName);
    const auto Check = [&](bool IsDone) {
        if (!IsDone)
            ThrowNotSaved(FileName, File.errorString());
    };
    Check(File.open(QIODevice::WriteOnly));
    ForEachPiece(RootName, Contents, [&](const QByteArray& Piece) { Check(WriteAll(File, Piece)); });
    Check(CommitFile(File));
    if (IsNew)
        ShareWithWritersOfFolder(FileName);
}

} // namespace

bool TXmlListFile::Load(const QString& FileName, const QString& Target, const TTakeItem& Take)
{
    FKnown.clear();
    FAtHome = Target == FileName ? std::vector<QByteArray>() : Read(Target, FRootName).Items;
    const TContents Contents = Read(FileName, FRootName);
    FKnownFile = Contents.State == TContents::TState::Missing ? Target : FileName;
    for (const QByteArray& Item : Contents.Items)
        if (const auto InMemory = Take(Item))
            FKnown.push_back({Item, *InMemory});
    return Contents.State == TContents::TState::Intact || Contents.State == TContents::TState::Missing;
}

void TXmlListFile::Offer(const QByteArray& Mark, const std::vector<QByteArray>& Items)
{
    FOffer = {Mark, Items};
}

void TXmlListFile::Save(const QString& Source, const QString& Target, const std::vector<QByteArray>& Items)
{
    std::vector<TKnownItem> Known, Removed = FKnown;
    std::vector<QByteArray> Added;
    for (const QByteArray& Item : Items) {
        if (const auto Same = std::ranges::find(Removed, Item, &TKnownItem::InMemory);
            Same != Removed.end()) {
            Known.push_back(*Same);
            Removed.erase(Same);
        } else {
            Known.push_back({Item, Item});
            Added.push_back(Item);
        }
    }
    // The project may have an older list than the working copy that has gone.
    const bool HasGone = !FKnown.empty() && FKnownFile != Target && FindNow(FKnownFile).isEmpty();
    const bool IsLost =
        !Known.empty() && (HasGone || (FindNow(Target).isEmpty() && FindNow(Source).isEmpty()));
    // It would replace the target when the working copy is saved, and is lost when that ends without.
    const bool HasCopy = Source != Target && IsInWorkingCopy(Source);
    if (Added.empty() && Removed.empty() && !IsLost && !HasCopy)
        return;

    // Beside the file, where the programs of all users find it. If it cannot be created, the file cannot be
    // written either, and will say why.
    QLockFile Lock(Target + ".lock");
    if (!TakeLock(Lock))
        ThrowNotSaved(Target, TranslateText("It is in use by another program."));
    ShareWithWritersOfFolder(Target + ".lock"); // they remove it after a crash
    // Only now: another program may have created the target since its name was chosen.
    const QString Existing = QFileInfo(FindNow(Target)).size() > 0 ? Target : Source;
    std::vector<QByteArray> Former;
    std::ranges::transform(FKnown, std::back_inserter(Former), &TKnownItem::InFile);
    TContents Contents = Read(Existing, FRootName, Former);
    if (Contents.State == TContents::TState::Unreadable)
        ThrowNotSaved(Target, TranslateText("The existing file cannot be read."));
    if (Contents.State == TContents::TState::Damaged &&
        !CopyFileTo(FindNow(Existing), UnusedBackupName(Target), true))
        ThrowNotSaved(Target,
                      TranslateText("The existing file is damaged, and no copy of it could be made."));

    const bool IsHomeIntact = Existing == Target && Contents.State == TContents::TState::Intact;
    const auto IsDeletedAtHome = [&, AtHome = Contents.Items](const QByteArray& Item) {
        return IsHomeIntact && std::ranges::count(FAtHome, Item) > 0 && std::ranges::count(AtHome, Item) == 0;
    };
    if (HasCopy)
        for (const QByteArray& Item : Read(Source, FRootName, Former).Items)
            if (std::ranges::count(Contents.Items, Item) == 0 && !IsDeletedAtHome(Item))
                Contents.Items.push_back(Item);

    // What another program has stored alike is the same item: it is neither added again nor left behind.
    const auto Surplus = [&](const QByteArray& Item) {
        return std::ranges::count(Contents.Items, Item) -
               std::ranges::count(Known, Item, &TKnownItem::InFile);
    };
    const auto Add = [&](const QByteArray& Item) {
        if (Surplus(Item) < 0)
            Contents.Items.push_back(Item);
    };
    for (const TKnownItem& Item : Removed)
        while (Surplus(Item.InFile) > 0)
            Contents.Items.erase(std::ranges::find(Contents.Items, Item.InFile));
    if (std::ranges::count(Contents.Items, FOffer.Mark) > 0)
        std::erase_if(Added, [&](const QByteArray& Item) {
            return Item != FOffer.Mark && std::ranges::count(FOffer.Items, Item) > 0;
        });
    std::ranges::for_each(Added, Add);
    // What an intact file lacks of the others, another program removed on purpose; here it was lost.
    if (HasGone || Contents.State != TContents::TState::Intact)
        for (const TKnownItem& Item : Known)
            if (!IsDeletedAtHome(Item.InFile))
                Add(Item.InFile);
    Write(Target, FRootName, Contents);
    if (HasCopy && (IsDeletedInWorkingCopy(Source) || !QFile::remove(FindNow(Source))))
        Write(Source, FRootName, Contents);
    FKnown = std::move(Known);
    FKnownFile = Target;
    FAtHome = HasCopy ? std::move(Contents.Items) : std::vector<QByteArray>();
    FOffer = {};
}

std::function<void()> TXmlListFile::PrepareSave(const QString& Source, const QString& Target,
                                                const std::vector<QByteArray>& Items, const QString& Folder)
{
    if (Folder.isEmpty())
        return [=, this] { Save(Source, Target, Items); };
    // Named as the list was, so that it replaces that and nothing else when it is copied back.
    const bool HadName =
        Target.isEmpty() || (!FKnown.empty() && QFileInfo(FKnownFile).path() == QFileInfo(Target).path());
    const QString Copy = Folder + '/' + QFileInfo(HadName ? FKnownFile : Target).fileName();
    return [=, List = *this]() mutable {
        if (Target.isEmpty()) {
            List.FKnownFile = Copy; // the other must not be looked for
            return List.Save(Copy, Copy, Items);
        }
        // With what the file holds, also if that could only be read.
        const QString Existing = FindNow(FindNow(Target).isEmpty() ? Source : Target);
        if (!Existing.isEmpty() && CopyFileTo(Existing, Copy, true))
            QFile::setPermissions(Copy, QFile::ReadOwner | QFile::WriteOwner);
        List.Save(Copy, Copy, Items);
    };
}

QByteArray WriteXmlItem(const std::function<void(QXmlStreamWriter&)>& Write, double UnitOfLength)
{
    QByteArray Text;
    QXmlStreamWriter Writer(&Text);
    Writer.setAutoFormatting(true);
    Writer.setAutoFormattingIndent(Indent);
    Writer.writeStartElement("List"); // only for the indentation
    Write(Writer);
    Writer.writeEndElement();
    const qsizetype Start = Text.indexOf('<', Text.indexOf('>'));
    if (Start < 0)
        return {};
    QByteArray Item = Text.mid(Start, Text.lastIndexOf('<') - Start).trimmed();
    if (UnitOfLength > 0) {
        const auto NameEnd = std::ranges::find_first_of(Item, QByteArrayView(" />"));
        Item.insert(NameEnd - Item.begin(),
                    QString(" %1=\"%2\"").arg(UnitAttribute, XmlNumber(UnitOfLength)).toUtf8());
    }
    return Item;
}

QByteArray WithLengthsIn(double UnitOfLength, const QByteArray& Item)
{
    QXmlStreamReader Reader(Item);
    Reader.setNamespaceProcessing(false);
    Reader.readNextStartElement();
    const double Stored =
        CheckedNumber(Reader.attributes().value(UnitAttribute).toString(), UnitOfLength, 1e-9, 1e9);
    if (Stored == UnitOfLength)
        return Item;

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
    for (; !Reader.atEnd(); Reader.readNext()) {
        if (Reader.isStartElement() && Reader.qualifiedName() == u"DiagramScale") {
            Reader.skipCurrentElement(); // it suits values in the other unit, and is chosen anew
        } else if (Reader.isStartElement()) {
            Open += Reader.qualifiedName().toString();
            Writer.writeStartElement(Open.back());
            for (const QXmlStreamAttribute& Attribute : Reader.attributes()) {
                const QString Name = Attribute.qualifiedName().toString(),
                              Value = Attribute.value().toString();
                if (Name != UnitAttribute)
                    Writer.writeAttribute(Name,
                                          Name == u"at" || Name == u"middle" ? Converted(Value) : Value);
            }
        } else if (Reader.isEndElement()) {
            Open.removeLast();
            Writer.writeEndElement();
        } else if (Reader.isCharacters()) {
            const bool IsLength = Open.back().contains(Length) && !Open.contains("StaticOffset"); // in pixels
            const QString Text = Reader.text().toString();
            Writer.writeCharacters(IsLength ? Converted(Text) : Text);
        }
    }
    return Result;
}
