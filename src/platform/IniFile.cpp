#include "platform/IniFile.h"

#include "platform/SaveFile.h"

#include <QFile>
#include <QStringDecoder>

#include <algorithm>

namespace {
bool SameName(const QString& A, const QString& B)
{
    return A.compare(B, Qt::CaseInsensitive) == 0;
}

// The first item of that name, null when there is none. Nothing is named by an empty text.
template <typename T, typename TItem> auto FindNamed(T& Items, const QString& Name, QString TItem::*NameOf)
{
    const auto Found = std::ranges::find_if(
        Items, [&](const TItem& Item) { return !Name.isEmpty() && SameName(Item.*NameOf, Name); });
    return Found == Items.end() ? nullptr : &*Found;
}

QString Decode(const QByteArray& Bytes)
{
    QStringDecoder Utf8(QStringDecoder::Utf8);
    const QString Text = Utf8(Bytes);
    if (!Utf8.hasError())
        return Text;
    QStringDecoder Windows("windows-1252");
    return Windows.isValid() ? QString(Windows(Bytes)) : QString::fromLatin1(Bytes);
}
} // namespace

TIniFile::TIniFile(const QByteArray& Contents)
{
    QString Text = Decode(Contents);
    Text.remove(QChar::ByteOrderMark); // joined files have more of them, which would hide a section
    if (Text.endsWith('\n'))
        Text.chop(1);
    FSections.emplace_back();
    for (QStringView Line : QStringView(Text).split('\n')) {
        Line = Line.trimmed();
        const QStringView Key = Line.left(std::max<qsizetype>(Line.indexOf('='), 0)).trimmed();
        if (Line.startsWith('[') && Line.contains(']'))
            FSections.push_back({Line.mid(1, Line.lastIndexOf(']') - 1).trimmed().toString(), {}});
        else if (Key.isEmpty() || Line.startsWith(';'))
            FSections.back().Lines.push_back({{}, Line.toString()});
        else
            FSections.back().Lines.push_back(
                {Key.toString(), Line.mid(Line.indexOf('=') + 1).trimmed().toString()});
    }
}

TIniFile TIniFile::Load(const QString& FileName)
{
    QFile File(FileName);
    if (!File.open(QIODevice::ReadOnly))
        throw EIniFile(QString("%1: %2").arg(FileName, File.errorString()));
    return TIniFile(File.readAll());
}

const QString* TIniFile::FindValue(const QString& Section, const QString& Key) const
{
    const TSection* Found = FindNamed(FSections, Section, &TSection::Name);
    const TLine* Line = Found ? FindNamed(Found->Lines, Key, &TLine::Key) : nullptr;
    return Line ? &Line->Value : nullptr;
}

bool TIniFile::HasSection(const QString& Section) const
{
    return FindNamed(FSections, Section, &TSection::Name);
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
    if (const TSection* Found = FindNamed(FSections, Section, &TSection::Name))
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

    TSection* Target = FindNamed(FSections, Section, &TSection::Name);
    if (!Target)
        Target = &FSections.emplace_back(TSection{Section, {}});
    if (TLine* Line = FindNamed(Target->Lines, Key, &TLine::Key))
        Line->Value = Text;
    else
        Target->Lines.push_back({Key, Text});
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
    std::erase_if(FSections,
                  [&](const TSection& Item) { return !Section.isEmpty() && SameName(Item.Name, Section); });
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
    const QByteArray Bytes = Contents();
    if (!File.open(QIODevice::WriteOnly) || File.write(Bytes) != Bytes.size() || !CommitFile(File))
        throw EIniFile(QString("%1: %2").arg(FileName, File.errorString()));
}
