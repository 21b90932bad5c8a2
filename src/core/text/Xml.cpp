/*
 * Parses XML into a flat array of elements in document order, and writes elements and values back.
 * A TXmlNode is an index into that array plus shared ownership of it, so a node keeps its whole
 * document alive. An element's descendants follow it directly up to its End, which turns searches
 * into plain loops and lets Children jump over subtrees. A search without a result gives an empty
 * node, from which the typed getters arrive at their defaults.
 */
#include "core/text/Xml.h"

#include "core/text/Translate.h"

#include <QHash>
#include <QLocale>
#include <QXmlStreamReader>

#include <algorithm>

struct TXmlNode::TElement
{
    QString Name;
    QString Text;
    std::vector<std::pair<QString, QString>> Attributes;
    int End = 0; // index after the last descendant
};

namespace {

// Deeper text is damaged. Written back with its indentation, it would fill the memory.
constexpr std::size_t MaxDepth = 1000;

bool IsSameName(QStringView A, QStringView B)
{
    return A.size() == B.size() && A.compare(B, Qt::CaseInsensitive) == 0;
}

} // namespace

TXmlNode::TXmlNode(std::shared_ptr<const TDocument> Document, int Index)
    : FDocument(std::move(Document)), FIndex(Index)
{
}

TXmlNode TXmlNode::Parse(const QByteArray& Xml)
{
    QString Error;
    // Unlike ParseLeniently, gives up the elements read before the error.
    TXmlNode Root = ParseLeniently(Xml, Error);
    if (!Error.isEmpty())
        throw EXmlError(Error);
    return Root;
}

TXmlNode TXmlNode::ParseLeniently(const QByteArray& Xml, QString& Error)
{
    TDocument Elements;
    std::vector<std::size_t> Open;
    QHash<QStringView, QString> Names; // large documents repeat a few names, which then share their memory
    const auto Shared = [&](QStringView Name) {
        auto Known = Names.constFind(Name);
        if (Known == Names.cend()) {
            const QString Copy = Name.toString();
            // The key is only a view into Copy's characters. The value stored with it shares them
            // and so keeps the key valid.
            Known = Names.insert(Copy, Copy);
        }
        return *Known;
    };
    const auto Close = [&] {
        TElement& Closed = Elements[Open.back()];
        // Everything added since this element was opened is its descendant, so the current size is
        // its End.
        Closed.End = static_cast<int>(Elements.size());
        // An element without children keeps its text even if it is blank.
        if (Open.back() + 1 < Elements.size() && QStringView(Closed.Text).trimmed().isEmpty())
            Closed.Text.clear(); // only the indentation of its children
        Open.pop_back();
    };

    QXmlStreamReader Reader(Xml);
    // Prefixes stay part of the names, as in "a:b", and needn't be declared.
    Reader.setNamespaceProcessing(false);
    while (!Reader.atEnd()) {
        Reader.readNext();
        if (Reader.isStartElement()) {
            if (Open.size() == MaxDepth) {
                Reader.raiseError(TranslateText("The elements are nested too deeply."));
                break;
            }
            // Open holds indexes because adding an element may move the others in memory. The
            // index is taken before the element is added, when it equals the size.
            Open.push_back(Elements.size());
            TElement& Added = Elements.emplace_back();
            Added.Name = Shared(Reader.qualifiedName());
            const QXmlStreamAttributes Attributes = Reader.attributes();
            Added.Attributes.reserve(Attributes.size());
            for (const QXmlStreamAttribute& Attribute : Attributes)
                Added.Attributes.emplace_back(Shared(Attribute.qualifiedName()),
                                              Attribute.value().toString());
        } else if (Reader.isEndElement())
            Close();
        else if (Reader.isCharacters() && !Open.empty())
            Elements[Open.back()].Text += Reader.text();
    }

    // The caller's string may hold an old message; empty must mean success.
    Error.clear();
    if (Reader.hasError())
        Error = TranslateFormat("Line %d: %s", static_cast<int>(Reader.lineNumber()), Reader.errorString());
    // The text of an element that was cut off may be half a number.
    if (!Open.empty() && Open.back() + 1 == Elements.size()) {
        Elements.pop_back();
        Open.pop_back();
    }
    // Of "<a><b>1</b><c>12" the element c is dropped, while a is closed here with b as its only
    // child.
    while (!Open.empty())
        Close();
    if (Elements.empty())
        return {};
    return {std::make_shared<const TDocument>(std::move(Elements)), 0};
}

const TXmlNode::TElement& TXmlNode::Element() const
{
    // Serves an empty node, so that its name, text and attributes are empty and FDocument isn't
    // touched.
    static const TElement Empty;
    return FDocument ? (*FDocument)[FIndex] : Empty;
}

QString TXmlNode::Name() const
{
    return Element().Name;
}

bool TXmlNode::IsNamed(QStringView Name) const
{
    return IsSameName(Element().Name, Name);
}

QString TXmlNode::Text() const
{
    return Element().Text;
}

bool TXmlNode::HasAttribute(QStringView Name) const
{
    return std::ranges::any_of(Element().Attributes,
                               [&](const auto& Attribute) { return IsSameName(Attribute.first, Name); });
}

QString TXmlNode::Attribute(QStringView Name) const
{
    for (const auto& [Key, Value] : Element().Attributes)
        if (IsSameName(Key, Name))
            return Value;
    return {};
}

std::vector<TXmlNode> TXmlNode::Children() const
{
    std::vector<TXmlNode> Result;
    // Moving to a child's End skips its subtree. In "<a><b><c/></b><d/></a>" b is 1 with End 3 and
    // d is 3 with End 4, so the children of a are 1 and 3.
    for (int Index = FIndex + 1; Index < Element().End; Index = (*FDocument)[Index].End)
        Result.push_back({FDocument, Index});
    return Result;
}

TXmlNode TXmlNode::FindNode(QStringView Name) const
{
    // Searches all depths in document order, without the node itself. A match inside the first
    // child thus comes before a later direct child.
    for (int Index = FIndex + 1, End = Element().End; Index < End; ++Index)
        if (IsSameName((*FDocument)[Index].Name, Name))
            return {FDocument, Index};
    return {};
}

std::vector<TXmlNode> TXmlNode::FindNodes(QStringView Name) const
{
    std::vector<TXmlNode> Result;
    for (int Index = FIndex + 1, End = Element().End; Index < End; ++Index)
        if (IsSameName((*FDocument)[Index].Name, Name))
            Result.push_back({FDocument, Index});
    return Result;
}

QString TXmlNode::String(QStringView Name, const QString& Default) const
{
    const TXmlNode Found = FindNode(Name);
    // Default is for a missing element only; one that is present but empty gives an empty text.
    return Found ? Found.Text() : Default;
}

double TXmlNode::Number(QStringView Name, double Default, double Min, double Max) const
{
    // A missing element is passed on as an empty text, so it is treated like an empty one.
    return CheckedNumber(String(Name), Default, Min, Max);
}

int TXmlNode::Integer(QStringView Name, int Default, int Min, int Max) const
{
    return CheckedInteger(String(Name), Default, Min, Max);
}

bool TXmlNode::Boolean(QStringView Name, bool Default) const
{
    return CheckedBoolean(String(Name), Default);
}

void TXmlNode::WriteTo(QXmlStreamWriter& Writer) const
{
    std::vector<int> OpenUntil;
    for (int Index = FIndex; Index < Element().End; ++Index) {
        const TElement& Next = (*FDocument)[Index];
        Writer.writeStartElement(Next.Name);
        for (const auto& [Key, Value] : Next.Attributes)
            Writer.writeAttribute(Key, Value);
        if (!Next.Text.isEmpty())
            Writer.writeCharacters(Next.Text);
        // OpenUntil holds the End of each element still open. With a, b, c and d as 0 to 3 in
        // "<a><b><c/></b><d/></a>", nothing closes after a or b; after c both c and b end at 3,
        // and after d both d and a end at 4.
        for (OpenUntil.push_back(Next.End); !OpenUntil.empty() && OpenUntil.back() == Index + 1;
             OpenUntil.pop_back())
            Writer.writeEndElement();
    }
}

// ---- Writing ----

QString XmlText(const QString& Text)
{
    QString Result;
    Result.reserve(Text.size());
    // Going by code points keeps surrogate pairs whole. XML 1.0 has no way to write the other
    // control characters, not even escaped, so they are dropped.
    for (const char32_t C : Text.toStdU32String())
        if (C >= 0x20 ? C != 0xFFFE && C != 0xFFFF && !QChar::isSurrogate(C)
                      : C == '\t' || C == '\n' || C == '\r')
            Result += QChar::fromUcs4(C);
    return Result;
}

void WriteXmlString(QXmlStreamWriter& Writer, const QString& Name, const QString& Value)
{
    Writer.writeTextElement(Name, XmlText(Value));
}

void WriteXmlNumber(QXmlStreamWriter& Writer, const QString& Name, double Value)
{
    Writer.writeTextElement(Name, XmlNumber(Value));
}

void WriteXmlInteger(QXmlStreamWriter& Writer, const QString& Name, int Value)
{
    Writer.writeTextElement(Name, QString::number(Value));
}

void WriteXmlBoolean(QXmlStreamWriter& Writer, const QString& Name, bool Value)
{
    Writer.writeTextElement(Name, Value ? "True" : "False");
}

QString XmlNumber(double Value)
{
    // The fewest digits that read back as the same double, with a point in every locale: 0.1 is
    // written as "0.1".
    return QString::number(Value, 'g', QLocale::FloatingPointShortest);
}

void SavePointRecToXML(const TSvkPoint& Point, QXmlStreamWriter& Writer, const QString& Name)
{
    // Without a name the coordinates go straight into the element that the caller has open;
    // LoadPointRecFromXML must then be called without one too.
    if (!Name.isEmpty())
        Writer.writeStartElement(Name);
    WriteXmlNumber(Writer, "X", Point.X);
    WriteXmlNumber(Writer, "Y", Point.Y);
    WriteXmlNumber(Writer, "Z", Point.Z);
    if (!Name.isEmpty())
        Writer.writeEndElement();
}

TSvkPoint LoadPointRecFromXML(const TXmlNode& Node, QStringView Name)
{
    // If the named element is missing, Point is empty and all three coordinates become 0.
    const TXmlNode Point = Name.isEmpty() ? Node : Node.FindNode(Name);
    return {Point.Number(u"X", 0), Point.Number(u"Y", 0), Point.Number(u"Z", 0)};
}
