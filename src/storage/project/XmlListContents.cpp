/*
 * Reads a list as pieces of its own UTF-8 text, one per item, and writes such pieces back. Read
 * finds the file and looks behind links; ReadOnce then either recognises the former items in the
 * bytes or takes out the stored views and parses the rest. ForEachPiece alone sets the layout, so
 * that what Write produces is what IsTextOf compares with.
 */
#include "storage/project/XmlListContents.h"

#include "platform/Links.h"
#include "platform/SaveFile.h"
#include "platform/ShownPath.h"
#include "storage/project/XmlListFile.h"

#include <QStringDecoder>
#include <QThread>
#include <QXmlStreamReader>

namespace {

using TState = TXmlListContents::TState;

struct TParsed
{
    TXmlListContents Contents{};
    bool IsOurs = false; // by its root element
    bool IsCut = false;  // it ends too early
};

// A stored view names every hidden element, which takes a second to parse in a large model. That is left to
// whoever opens it.
std::vector<QByteArray> TakeOutViews(QByteArray& Text)
{
    constexpr QByteArrayView EndTag = "</StoredView>";
    std::vector<QByteArray> Views;
    QByteArray Rest;
    qsizetype Done = 0;
    // Done is the end of the last view taken. "<L><StoredView a>x</StoredView><I/></L>" yields one
    // view and leaves "<L><I/></L>" for the parser.
    for (qsizetype End; (End = Text.indexOf(EndTag, Done)) >= 0; Done = End) {
        const qsizetype Start = Text.lastIndexOf("<StoredView ", End);
        // No start tag belongs to this end tag, so the text from Done on stays in place and the
        // parser judges it.
        if (Start < Done)
            break;
        End += EndTag.size();
        Views.push_back(Text.sliced(Start, End - Start));
        Rest += QByteArrayView(Text).sliced(Done, Start - Done);
    }
    Text = Rest + Text.sliced(Done);
    return Views;
}

TParsed Parse(const QString& Text, const QString& RootName)
{
    QXmlStreamReader Reader(Text);
    Reader.setNamespaceProcessing(false);
    const auto TagEnd = [&] { return Text.lastIndexOf('>', Reader.characterOffset() - 1) + 1; };
    // XML allows a bare ">" in an attribute value but no "<", so the search backwards for "<" ends
    // at the start of the tag itself.
    const auto TagStart = [&] { return Text.lastIndexOf('<', TagEnd() - 1); };
    const auto TextFrom = [&](qsizetype Start) {
        return QStringView(Text).mid(Start, TagEnd() - Start).toUtf8();
    };

    // Items may depend on the entities of a document type, which would be lost.
    while (!Reader.atEnd() && !Reader.isStartElement() && !Reader.isDTD())
        Reader.readNext();
    // Also reached for a document type, and for text that ends or breaks before its root. IsCut
    // stays false then, so Read does not try again.
    if (!Reader.isStartElement())
        return {.Contents = {.State = TState::Damaged}};

    TXmlListContents Contents;
    const bool IsOurs = Reader.qualifiedName() == RootName;
    if (IsOurs) {
        Contents.RootTag = TextFrom(TagStart());
        // ForEachPiece adds an end tag of its own, so the root tag of an empty list, "<List/>",
        // has to become "<List>".
        if (Contents.RootTag.endsWith("/>"))
            Contents.RootTag.remove(Contents.RootTag.size() - 2, 1);
    }
    while (Reader.readNextStartElement()) {
        // The start must be noted before skipCurrentElement moves the reader to the end tag.
        const qsizetype Start = TagStart();
        Reader.skipCurrentElement();
        // An element in which the error occurs is dropped; those before it are kept.
        if (!Reader.hasError())
            Contents.Items.push_back(TextFrom(Start));
    }
    // The loop above stops at the root's end tag. Only reading on reveals an error behind it.
    while (!Reader.atEnd())
        Reader.readNext();
    if (Reader.hasError())
        Contents.State = TState::Damaged;
    const bool IsCut = IsOurs && Reader.error() == QXmlStreamReader::PrematureEndOfDocumentError;
    return {std::move(Contents), IsOurs, IsCut};
}

// Calls Take with one piece of the file's text after the other.
template <typename F>
void ForEachPiece(const QString& RootName, const TXmlListContents& Contents, const F& Take)
{
    Take("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n");
    Take(Contents.RootTag.isEmpty() ? '<' + RootName.toUtf8() + '>' : Contents.RootTag);
    for (const QByteArray& Item : Contents.Items) {
        Take('\n' + QByteArray(TXmlListContents::Indent, ' '));
        Take(Item);
    }
    Take("\n</" + RootName.toUtf8() + ">\n");
}

bool IsTextOf(const QString& RootName, const TXmlListContents& Contents, const QByteArray& Text)
{
    qsizetype Length = 0;
    bool IsSame = true;
    ForEachPiece(RootName, Contents, [&](const QByteArray& Piece) {
        // After the first difference Length stays put and nothing is sliced any more, so the
        // position cannot pass the end of Text.
        IsSame = IsSame && QByteArrayView(Text).sliced(Length).startsWith(Piece);
        Length += IsSame ? Piece.size() : 0;
    });
    // The length check rejects a file that goes on after the last piece.
    return IsSame && Length == Text.size();
}

TParsed ReadOnce(const QString& FileName, const QString& RootName, const std::vector<QByteArray>& Former)
{
    QFile File(FileName);
    const bool IsOpen = OpenUnlessLinked(File);
    QByteArray Bytes = IsOpen ? File.readAll() : QByteArray();
    if (!IsOpen || File.error() != QFile::NoError)
        return {.Contents = {.State = TState::Unreadable}};
    // An empty file may be one that is just being written, so it counts as cut and Read tries
    // again.
    if (Bytes.isEmpty())
        return {.Contents = {.State = TState::Missing}, .IsCut = true};
    // Unchanged has no RootTag, so a file whose root has attributes never matches and is parsed
    // each time.
    if (TXmlListContents Unchanged{.Items = Former}; IsTextOf(RootName, Unchanged, Bytes))
        return {.Contents = std::move(Unchanged), .IsOurs = true};
    const std::vector<QByteArray> Views = TakeOutViews(Bytes);
    QStringDecoder Decode(QStringDecoder::Utf8);
    const QString Text = Decode(Bytes);
    TParsed Parsed = Parse(Text, RootName);
    // Views come first in Items, wherever they stood in the file, so writing the list back can
    // change the order.
    Parsed.Contents.Items.insert(Parsed.Contents.Items.begin(), Views.begin(), Views.end());
    if (Decode.hasError())
        Parsed.Contents.State = TState::Damaged;
    return Parsed;
}

} // namespace

TXmlListContents TXmlListContents::Read(const QString& FileName, const QString& RootName,
                                        const std::vector<QByteArray>& Former)
{
    const QString Found = TUserFilePlace::Find(FileName);
    // RealName is set here too, because Write uses it to create the file.
    if (Found.isEmpty())
        return {.State = TState::Missing, .FileName = FileName, .RealName = FileName};
    const QString RealName = BehindLinks(Found);
    TParsed Parsed = ReadOnce(RealName, RootName, Former);
    // When a colleague has just saved it, a network drive may cut it to its former size for a second.
    constexpr int Tries = 6, Interval = 250; // ms
    // Waits up to 6 times 250 ms, so 1.5 seconds, on the calling thread. After that the last
    // result counts.
    for (int Try = 0; Try < Tries && Parsed.IsCut; ++Try) {
        QThread::msleep(Interval);
        Parsed = ReadOnce(RealName, RootName, Former);
    }
    // What a link leads to is accepted only as an intact list; a damaged or empty file gives
    // NoList, without items.
    if (RealName != Found && !(Parsed.IsOurs && Parsed.Contents.State == TState::Intact))
        return {.State = TState::NoList, .FileName = FileName};
    Parsed.Contents.FileName = FileName;
    Parsed.Contents.RealName = RealName;
    return std::move(Parsed.Contents);
}

std::optional<TXmlListContents> TXmlListContents::ReadComplete(const QString& FileName,
                                                               const QString& RootName)
{
    // FileName and RealName stay empty in what this returns.
    TParsed Parsed = ReadOnce(FileName, RootName, {});
    if (!Parsed.IsOurs || Parsed.Contents.State != TState::Intact)
        return {};
    return std::move(Parsed.Contents);
}

bool TXmlListContents::Write(const QString& Target, const QString& RootName, const TFileVersion& Former) const
{
    // Writing to RealName keeps a link in place and replaces the file behind it.
    QSaveFile File(Target == FileName ? RealName : Target);
    const auto Check = [&](bool IsDone) {
        if (!IsDone) // Qt may name the file once more
            EXmlListFile::ThrowNotSaved(
                Target, File.errorString().replace(File.fileName(), ShownPath(File.fileName())));
    };
    Check(OpenUnlessLinked(File));
    ForEachPiece(RootName, *this, [&](const QByteArray& Piece) { Check(WriteAll(File, Piece)); });
    const TCommitted Committed = CommitInPlaceOf(Former, File);
    // No throws, but an outcome that is neither No nor Yes passes and makes the function return
    // false. A caller has to handle both.
    Check(Committed != TCommitted::No);
    if (Committed == TCommitted::Yes && Former.Size < 0)
        ShareWithWritersOfFolder(Target);
    return Committed == TCommitted::Yes;
}
