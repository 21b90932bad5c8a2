#include "platform/IniFile.h"

#include "platform/CodePage.h"
#include "platform/HeldFiles.h"
#include "platform/SaveFile.h"
#include "platform/ShownPath.h"

#include <QFileInfo>
#include <QStringDecoder>

#include <algorithm>

namespace {
QString Decode(const QByteArray& Bytes)
{
    QStringDecoder Utf8(QStringDecoder::Utf8);
    const QString Text = Utf8(Bytes);
    if (!Utf8.hasError())
        return Text;
    return FromCodePage("1252", Bytes);
}
} // namespace

TIniFile::TIniFile(const QByteArray& Contents)
{
    QString Text = Decode(Contents);
    Text.remove(QChar::ByteOrderMark); // joined files have more of them, which would hide a section
    if (Text.endsWith('\n'))
        Text.chop(1);
    AddSection({});
    for (QStringView Line : QStringView(Text).split('\n')) {
        Line = Line.trimmed();
        const QStringView Key = Line.left(std::max<qsizetype>(Line.indexOf('='), 0)).trimmed();
        if (Line.startsWith('[') && Line.contains(']'))
            AddSection(Line.mid(1, Line.lastIndexOf(']') - 1).trimmed().toString());
        else if (Key.isEmpty() || Line.startsWith(';'))
            AddLine(FSections.back(), {}, Line.toString());
        else
            AddLine(FSections.back(), Key.toString(), Line.mid(Line.indexOf('=') + 1).trimmed().toString());
    }
}

TIniFile TIniFile::Load(const QString& FileName)
{
    QFile File(FileName);
    if (const QFileInfo Info(FileName); Info.exists() && !Info.isFile()) // a pipe would be waited for
        throw EIniFile(FileName);
    const QByteArray Text = OpenToRead(File) ? File.readAll() : QByteArray();
    if (File.error() != QFile::NoError)
        throw EIniFile(QString("%1: %2").arg(ShownPath(FileName), File.errorString()));
    return TIniFile(Text);
}

// Nothing is named by an empty text.
TIniFile::TSection& TIniFile::AddSection(const QString& Name)
{
    if (const QString Folded = Name.toCaseFolded(); !Name.isEmpty() && !FSectionOfName.contains(Folded))
        FSectionOfName[Folded] = int(FSections.size());
    return FSections.emplace_back(TSection{Name, {}, {}});
}

void TIniFile::AddLine(TSection& Section, const QString& Key, const QString& Value)
{
    if (const QString Folded = Key.toCaseFolded(); !Key.isEmpty() && !Section.LineOfKey.contains(Folded))
        Section.LineOfKey[Folded] = int(Section.Lines.size());
    Section.Lines.push_back({Key, Value});
}

const TIniFile::TSection* TIniFile::FindSection(const QString& Name) const
{
    const auto Found = FSectionOfName.constFind(Name.toCaseFolded());
    return Found == FSectionOfName.cend() ? nullptr : &FSections[*Found];
}

const QString* TIniFile::FindValue(const QString& Section, const QString& Key) const
{
    const TSection* Named = FindSection(Section);
    if (!Named)
        return nullptr;
    const auto Found = Named->LineOfKey.constFind(Key.toCaseFolded());
    return Found == Named->LineOfKey.cend() ? nullptr : &Named->Lines[*Found].Value;
}

bool TIniFile::HasSection(const QString& Section) const
{
    return FindSection(Section);
}

bool TIniFile::HasKey(const QString& Section, const QString& Key) const
{
    return FindValue(Section, Key);
}

QStringList TIniFile::Sections() const
{
    QStringList Names;
    for (const TSection& Section : FSections)
        if (!Section.Name.isEmpty())
            Names += Section.Name;
    return Names;
}

QStringList TIniFile::Keys(const QString& Section) const
{
    QStringList Names;
    if (const TSection* Found = FindSection(Section))
        for (const TLine& Line : Found->Lines)
            if (!Line.Key.isEmpty())
                Names += Line.Key;
    return Names;
}

QString TIniFile::ReadString(const QString& Section, const QString& Key, const QString& Default) const
{
    const QString* Value = FindValue(Section, Key);
    return Value ? *Value : Default;
}

int TIniFile::ReadInteger(const QString& Section, const QString& Key, int Default) const
{
    bool Ok = false;
    const int Value = ReadString(Section, Key).toInt(&Ok);
    return Ok ? Value : Default;
}

double TIniFile::ReadFloat(const QString& Section, const QString& Key, double Default) const
{
    bool Ok = false;
    const double Value = ReadString(Section, Key).toDouble(&Ok);
    return Ok ? Value : Default;
}

QByteArray TIniFile::ReadBinary(const QString& Section, const QString& Key) const
{
    return QByteArray::fromHex(ReadString(Section, Key).toLatin1());
}

void TIniFile::WriteString(const QString& Section, const QString& Key, const QString& Value)
{
    QString Text = Value;
    Text.replace("\r\n", " ").replace('\n', ' ').replace('\r', ' ');

    if (const QString* Known = FindValue(Section, Key)) {
        const_cast<QString&>(*Known) = Text;
        return;
    }
    const TSection* Found = FindSection(Section);
    AddLine(Found ? FSections[Found - FSections.data()] : AddSection(Section), Key, Text);
}

void TIniFile::WriteInteger(const QString& Section, const QString& Key, int Value)
{
    WriteString(Section, Key, QString::number(Value));
}

void TIniFile::WriteBinary(const QString& Section, const QString& Key, const QByteArray& Value)
{
    WriteString(Section, Key, QString::fromLatin1(Value.toHex().toUpper()));
}

void TIniFile::EraseSection(const QString& Section)
{
    const QString Folded = Section.toCaseFolded();
    const std::vector<TSection> Old = std::exchange(FSections, {});
    FSectionOfName.clear();
    for (const TSection& Item : Old)
        if (Section.isEmpty() || Item.Name.toCaseFolded() != Folded)
            AddSection(Item.Name) = Item;
}

QByteArray TIniFile::Contents() const
{
    QString Text;
    for (const TSection& Section : FSections) {
        if (!Section.Name.isEmpty())
            Text += '[' + Section.Name + "]\r\n";
        for (const TLine& Line : Section.Lines)
            Text += (Line.Key.isEmpty() ? Line.Value : Line.Key + '=' + Line.Value) + "\r\n";
    }
    return Text.toUtf8();
}

void TIniFile::Save(const QString& FileName) const
{
    QSaveFile File(FileName);
    if (!File.open(QIODevice::WriteOnly) || !WriteAll(File, Contents()) || !CommitFile(File))
        throw EIniFile(QString("%1: %2").arg(ShownPath(FileName), File.errorString()));
}
