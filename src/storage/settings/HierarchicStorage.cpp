/*
 * Keeps a settings tree in memory and moves it to and from XML. A node holds its text and named
 * values as strings; the typed getters and setters convert on access, so a malformed number shows
 * up as the default when it is read and not as an error while loading. Loading builds a second
 * tree with a stack of open elements and moves it into this node at the end, while writing
 * recurses through WriteElement.
 */
#include "storage/settings/HierarchicStorage.h"

#include "core/text/FormatText.h"
#include "core/text/NumberText.h"
#include "core/text/Xml.h"
#include "platform/HeldFiles.h"
#include "platform/SaveFile.h"

#include <QDir>
#include <QFileInfo>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

namespace {
// The named value that tells Base64 data from plain text. It must stay in lower case, because
// SetValueAsString compares it directly with names that Key has lowered.
const QString BlobMark = "node_type_blob";
constexpr int Base64LineLength = 76;
// The root counts as the first level, so the 201st is refused. This also bounds the recursion of
// WriteElement and SameAs on a loaded tree.
constexpr int MaxDepth = 200;             // of nodes, as no object is built
constexpr qint64 MaxFileSize = 1LL << 28; // far more than settings with pictures need

QString Key(const QString& Name)
{
    return Name.trimmed().toLower();
}

} // namespace

QString THierarchicStorage::GetNamedValue(const QString& Name, const QString& Default) const
{
    // An empty named value counts as missing and gives the default too.
    const auto Found = std::ranges::find(FNamedValues, Key(Name), &std::pair<QString, QString>::first);
    return Found == FNamedValues.end() || Found->second.isEmpty() ? Default : Found->second;
}

void THierarchicStorage::SetNamedValue(const QString& Name, const QString& Value)
{
    const auto Found = std::ranges::find(FNamedValues, Key(Name), &std::pair<QString, QString>::first);
    if (Found == FNamedValues.end())
        FNamedValues.emplace_back(Key(Name), Value);
    else
        Found->second = Value;
}

void THierarchicStorage::SetValueAsString(const QString& Value)
{
    // Without the mark, GetValueAsBlob no longer tries to decode the new text as Base64.
    std::erase_if(FNamedValues, [](const auto& Named) { return Named.first == BlobMark; });
    FValue = Value;
}

bool THierarchicStorage::GetValueAsBoolean(bool Default) const
{
    // The first letter decides: "yes" and "True" are true, "no" and "false" are false. Anything
    // else, such as "1" or an empty value, gives the default.
    const QChar First = FValue.isEmpty() ? QChar() : FValue.front().toUpper();
    return First == u'T' || First == u'Y' || (Default && First != u'F' && First != u'N');
}

qint64 THierarchicStorage::GetValueAsInteger(qint64 Default) const
{
    bool IsNumber;
    const qint64 Value = FValue.toLongLong(&IsNumber);
    return IsNumber ? Value : Default;
}

int THierarchicStorage::GetValueAsInt32(int Default) const
{
    bool IsNumber;
    // A number beyond the range of int, such as 3000000000, gives the default and is not cut off.
    const int Value = FValue.toInt(&IsNumber);
    return IsNumber ? Value : Default;
}

double THierarchicStorage::GetValueAsDouble(double Default) const
{
    return StrToFloatDefDot(FValue, Default);
}

void THierarchicStorage::SetValueAsDouble(double Value)
{
    SetValueAsString(XmlNumber(Value));
}

QDateTime THierarchicStorage::GetValueAsDateTime(const QDateTime& Default) const
{
    const QDateTime Value = QDateTime::fromString(FValue.trimmed(), Qt::ISODateWithMs);
    return Value.isValid() ? Value : Default;
}

void THierarchicStorage::SetValueAsDateTime(const QDateTime& Value)
{
    SetValueAsString(Value.toString(Qt::ISODateWithMs));
}

std::optional<QByteArray> THierarchicStorage::GetValueAsBlob() const
{
    if (GetNamedValue(BlobMark).isEmpty())
        return {};
    // The decoder is strict, so the line breaks that SetValueAsBlob inserts must go first. They
    // are removed from a copy, which leaves the node unchanged.
    const QByteArray Text = QString(FValue).removeIf([](QChar C) { return C.isSpace(); }).toLatin1();
    auto Decoded = QByteArray::fromBase64Encoding(Text, QByteArray::AbortOnBase64DecodingErrors);
    if (!Decoded)
        return {};
    return *Decoded;
}

void THierarchicStorage::SetValueAsBlob(const QByteArray& Value)
{
    const QByteArray Text = Value.toBase64();
    FValue.clear();
    // A line of 76 characters holds 57 bytes. So 100 bytes give 136 characters: one line of 76 and
    // one of 60, with a break between them and none at the end.
    for (qsizetype Line = 0; Line < Text.size(); Line += Base64LineLength)
        FValue += (Line > 0 ? "\n" : "") + QString::fromLatin1(Text.mid(Line, Base64LineLength));
    // Set even for empty data, so that an empty blob is read back as such and not as a node
    // without data.
    SetNamedValue(BlobMark, "true");
}

THierarchicStorage& THierarchicStorage::AddChild(const QString& Name)
{
    // The reference stays valid while more children are added: the vector moves its pointers, not
    // the nodes. LoadFromXml relies on this for its path.
    return *FChildren.emplace_back(std::make_unique<THierarchicStorage>(Name));
}

const THierarchicStorage* THierarchicStorage::GetChildByName(const QString& Name) const
{
    const auto Found = std::ranges::find_if(
        FChildren, [&](const auto& Child) { return Child->FName.compare(Name, Qt::CaseInsensitive) == 0; });
    return Found == FChildren.end() ? nullptr : Found->get();
}

bool THierarchicStorage::SameAs(const THierarchicStorage& Other) const
{
    // Named values may be in any order, as XML gives attributes none. Values are compared exactly,
    // the node names without case.
    return FName.compare(Other.FName, Qt::CaseInsensitive) == 0 && FValue == Other.FValue &&
           std::ranges::is_permutation(FNamedValues, Other.FNamedValues) &&
           std::ranges::equal(FChildren, Other.FChildren,
                              [](const auto& A, const auto& B) { return A->SameAs(*B); });
}

void THierarchicStorage::LoadFromXml(const QByteArray& Xml)
{
    // Filled instead of this node, so that an exception on the way leaves this node as it was.
    THierarchicStorage Root(FName);
    // The open elements from the root down. The last one receives attributes, text and new
    // children.
    std::vector<THierarchicStorage*> Path;
    QXmlStreamReader Reader(Xml);
    while (!Reader.atEnd()) {
        const auto Token = Reader.readNext();
        if (Token == QXmlStreamReader::StartElement) {
            const QString Name = Reader.name().toString().toLower();
            // A node without a name takes that of the root element, which ConvertFromTo needs to
            // write the same element again.
            if (Path.empty() && FName.isEmpty())
                Root.FName = Name;
            else if (Path.empty() && Name != FName.toLower())
                throw EHierarchicStorage(FormatText(u"Could not find node: %s", FName));
            if (Path.size() == MaxDepth)
                throw EHierarchicStorage("The elements are nested too deeply");
            Path.push_back(Path.empty() ? &Root : &Path.back()->AddChild(Name));
            for (const QXmlStreamAttribute& Attribute : Reader.attributes())
                Path.back()->SetNamedValue(Attribute.name().toString(), Attribute.value().toString());
        } else if (Token == QXmlStreamReader::Characters && !Path.empty())
            Path.back()->FValue += Reader.text();
        else if (Token == QXmlStreamReader::EndElement) {
            // Between elements there is only layout.
            if (!Path.back()->FChildren.empty())
                Path.back()->FValue = Path.back()->FValue.trimmed();
            // An element without children keeps its blanks, since they may belong to a text value.
            Path.pop_back();
        }
    }
    // An XML error also ends the loop, so it is tested here, before the incomplete tree could
    // replace this one.
    if (Reader.hasError())
        throw EHierarchicStorage(Reader.errorString());
    *this = std::move(Root);
}

void THierarchicStorage::WriteElement(QXmlStreamWriter& Writer, const QString& ElementName) const
{
    Writer.writeStartElement(ElementName);
    // Attributes must come first: the writer can add them only while the start tag is open.
    for (const auto& [Name, Value] : FNamedValues)
        Writer.writeAttribute(Name, XmlText(Value));
    if (!FValue.isEmpty())
        Writer.writeCharacters(XmlText(FValue));
    for (const auto& Child : FChildren)
        Child->WriteElement(Writer, Child->FName);
    Writer.writeEndElement();
}

QByteArray THierarchicStorage::ToXml() const
{
    QByteArray Xml;
    QXmlStreamWriter Writer(&Xml);
    Writer.setAutoFormatting(true);
    Writer.writeStartDocument();
    // Only the root's name is lowered here; children are written as AddChild received them.
    // Lookups ignore case, so both forms can be read.
    WriteElement(Writer, FName.toLower());
    Writer.writeEndDocument();
    return Xml;
}

void THierarchicStorage::LoadFromFile(const QString& FileName)
{
    const QString Problem = "Error reading \"%s\": %s";
    QFile File(FileName);
    if (!OpenToRead(File))
        throw EStorageAccess(FormatText(Problem, FileName, File.errorString()));
    try {
        // Tested before reading, so that a huge file is not taken into memory.
        if (File.size() > MaxFileSize)
            throw EHierarchicStorage("The file is too large");
        LoadFromXml(File.readAll());
    } catch (const EHierarchicStorage& E) {
        // Adds the file name to the parser's message. The access error above is thrown outside the
        // try block and so keeps its own type, by which callers can tell a file in use from a bad
        // one.
        throw EHierarchicStorage(FormatText(Problem, FileName, E.Message()));
    }
}

void THierarchicStorage::SaveToFile(const QString& FileName) const
{
    // The result is not needed: if the folder is missing, opening the file fails and reports it.
    QDir().mkpath(QFileInfo(FileName).path());
    QSaveFile File(FileName);
    if (!File.open(QIODevice::WriteOnly) || !WriteAll(File, ToXml()) || !CommitFile(File))
        throw EStorageAccess(File.errorString());
}

bool THierarchicStorage::KnowsFormatOf(const QString& FileName)
{
    return FileName.trimmed().endsWith(".xml", Qt::CaseInsensitive);
}

void THierarchicStorage::ConvertFromTo(const QString& SourceFile, const QString& TargetFile)
{
    if (QFileInfo(SourceFile) == QFileInfo(TargetFile))
        throw EHierarchicStorage(FormatText(u"Cannot convert files in-place: %s", SourceFile));
    for (const QString& FileName : {SourceFile, TargetFile})
        if (!KnowsFormatOf(FileName))
            throw EHierarchicStorage(FormatText(u"Unkown file format: %s", FileName));
    // Having no name, it accepts a file with any root element.
    THierarchicStorage Root{QString()};
    Root.LoadFromFile(SourceFile);
    Root.SaveToFile(TargetFile);
}
