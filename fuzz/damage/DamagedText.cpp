#include "fuzz/damage/Damage.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>

#include <vector>

namespace {

struct TPart
{
    qsizetype Start, Length;
};

std::vector<TPart> FindAll(const QString& Text, const QRegularExpression& Pattern, int Group = 0)
{
    std::vector<TPart> Found;
    for (const QRegularExpressionMatch& Match : Pattern.globalMatch(Text))
        Found.push_back({Match.capturedStart(Group), Match.capturedLength(Group)});
    return Found;
}

// What programs write where a number should be, and numbers that no program writes.
QString OddValue(const QString& Old, TRandom& Random)
{
    const QStringList Odd{"",
                          "-1",
                          "0",
                          "1",
                          "255",
                          "65536",
                          "2147483647",
                          "-2147483648",
                          "4294967296",
                          "99999999999999999999",
                          "1e308",
                          "-1e308",
                          "1e-320",
                          "nan",
                          "inf",
                          "-INF",
                          "1.#QNAN",
                          "1,5",
                          "true",
                          Old + "0",
                          '-' + Old,
                          Old + ' ' + Old,
                          QString(Old.size(), '9'),
                          QString(100'000, '7'),
                          QString(1000, u'\x6587'),
                          "%s%n%d"};
    return Odd[Random() % Odd.size()];
}

// Opened 200,000 times: a reader that recurses runs out of stack.
QByteArray Nested(const char* Open, const char* Close = "")
{
    constexpr int Depth = 200'000;
    return QByteArray(Open).repeated(Depth) + QByteArray(Close).repeated(Depth);
}

} // namespace

QString DamageText(QByteArray& Bytes, TRandom& Random)
{
    const int Kind = Random() % 8;
    if (Kind < 2 || Bytes.isEmpty())
        return DamageBytes(Bytes, Random);
    QString Text = QString::fromUtf8(Bytes), What;
    if (Kind < 6) {
        static const QRegularExpression Number(R"([-+]?\d[\d.]*([eE][-+]?\d+)?)");
        const auto Numbers = FindAll(Text, Number);
        if (Numbers.empty())
            return DamageBytes(Bytes, Random);
        const auto [Start, Length] = Numbers[Random() % Numbers.size()];
        const QString Old = Text.mid(Start, Length), New = OddValue(Old, Random);
        Text.replace(Start, Length, New);
        What = QString("%1 at %2 -> %3").arg(Old).arg(Start).arg(New.left(20));
    } else {
        QStringList Lines = Text.split('\n');
        const qsizetype From = Random() % Lines.size(), To = Random() % Lines.size();
        if (Kind == 6)
            Lines.insert(To, Lines[From]);
        else
            Lines.removeAt(From);
        What = Kind == 6 ? QString("line %1 again at %2").arg(From).arg(To) : QString("no line %1").arg(From);
        Text = Lines.join('\n');
    }
    Bytes = Text.toUtf8();
    return What;
}

QString DamageXml(QByteArray& Bytes, TRandom& Random)
{
    if (Random() % 2)
        return DamageText(Bytes, Random);
    QString Text = QString::fromUtf8(Bytes);
    static const QRegularExpression Element(R"(<(\w+)[^<>]*>[^<>]*</\1>)"), Tag(R"(</?\w+)"),
        Value(">[^<>]*</|=\"[^\"]*\"");
    const auto Elements = FindAll(Text, Element), Tags = FindAll(Text, Tag), Values = FindAll(Text, Value);
    if (Elements.empty() || Tags.empty() || Values.empty())
        return DamageBytes(Bytes, Random);
    const auto [Start, Length] = Elements[Random() % Elements.size()];
    const QString Old = Text.mid(Start, Length);
    const auto Put = [&](const QString& New) {
        Text.replace(Start, Length, New);
        Bytes = Text.toUtf8();
    };
    switch (Random() % 10) {
    case 0:
        Put("");
        return "without " + Old.left(40);
    case 1:
        Put(Old.repeated(OneOf(Random, {2, 3, 20'000})));
        return "repeated " + Old.left(40);
    case 2: {
        const TPart Other = Elements[Random() % Elements.size()];
        const QString New = Text.mid(Other.Start, Other.Length);
        Put(New);
        return Old.left(40) + " -> " + New.left(40);
    }
    case 3:
        Put(Nested("<Node>", "</Node>"));
        return "deep nesting for " + Old.left(40);
    case 4:
        Put(Nested("<Node>"));
        return "deep nesting without end for " + Old.left(40);
    case 5: {
        QString Entities = "<!DOCTYPE a [<!ENTITY e0 \"0123456789\">";
        for (int Level = 1; Level < 12; ++Level)
            Entities +=
                QString("<!ENTITY e%1 \"%2\">").arg(Level).arg(QString("&e%1;").arg(Level - 1).repeated(10));
        Put("<Description>&e11;</Description>");
        Text.insert(Text.startsWith("<?xml") ? Text.indexOf('>') + 1 : 0, Entities + "]>");
        Bytes = Text.toUtf8();
        return "growing entities";
    }
    case 6:
        Put("<Description>&file;</Description>");
        Text.insert(Text.startsWith("<?xml") ? Text.indexOf('>') + 1 : 0,
                    "<!DOCTYPE a [<!ENTITY file SYSTEM \"file:///etc/passwd\">]>");
        Bytes = Text.toUtf8();
        return "entity of a file";
    case 7: {
        const auto [NameStart, NameLength] = Tags[Random() % Tags.size()];
        Text.insert(NameStart + NameLength, OneOf<const char*>(Random, {"X", ":a", " a='1' a='2'", "\x01"}));
        Bytes = Text.toUtf8();
        return QString("other tag at %1").arg(NameStart);
    }
    case 8:
        Bytes = "\xFF\xFE" + QByteArray(reinterpret_cast<const char*>(Text.utf16()), Text.size() * 2);
        return "UTF-16";
    default: {
        const auto [ValueStart, ValueLength] = Values[Random() % Values.size()];
        const qsizetype From = Text.indexOf(Text[ValueStart] == '>' ? '>' : '"', ValueStart) + 1;
        const qsizetype To = Text.indexOf(Text[ValueStart] == '>' ? '<' : '"', From);
        const QString Former = Text.mid(From, To - From), New = OddValue(Former, Random);
        Text.replace(From, To - From, New);
        Bytes = Text.toUtf8();
        return QString("%1 at %2 -> %3").arg(Former.left(20)).arg(From).arg(New.left(20));
    }
    }
}

namespace {

// All names in the file, for references that form cycles.
void CollectNames(const QJsonValue& Value, QStringList& Names)
{
    if (Value.isArray())
        for (const QJsonValue& Item : Value.toArray())
            CollectNames(Item, Names);
    const QJsonObject Object = Value.toObject();
    for (auto Member = Object.begin(); Member != Object.end(); ++Member)
        if (Member->isString())
            Names += Member->toString();
        else
            CollectNames(*Member, Names);
}

QJsonValue OddJson(const QStringList& Names, TRandom& Random)
{
    const QString Name = Names.value(Random() % std::max<qsizetype>(Names.size(), 1));
    switch (Random() % 8) {
    case 0:
        return QJsonValue::Null;
    case 1:
        return OddValue("1", Random);
    case 2:
        return Damaged(Random, 1.);
    case 3:
        return double(Damaged(Random, 5));
    case 4:
        return QJsonArray{QJsonObject{{"ref", Name}}, QJsonObject{{"ref", Name}}};
    case 5:
        return QJsonObject{{"ref", Name}};
    case 6:
        return Name;
    default:
        return QJsonArray{QJsonArray{}, true, 1, QJsonObject{}};
    }
}

int CountOf(const QJsonValue& Value)
{
    int Count = 1;
    if (Value.isArray())
        for (const QJsonValue& Item : Value.toArray())
            Count += CountOf(Item);
    const QJsonObject Object = Value.toObject();
    for (const QJsonValue& Member : Object)
        Count += CountOf(Member);
    return Count;
}

// Replaces the value that is Left places after this one, in document order.
QJsonValue Replace(const QJsonValue& Value, int& Left, const QJsonValue& New)
{
    if (Left-- == 0)
        return New;
    if (Value.isArray()) {
        QJsonArray Array = Value.toArray();
        for (qsizetype Index = 0; Index < Array.size() && Left >= 0; ++Index)
            Array[Index] = Replace(Array[Index], Left, New);
        return Array;
    }
    if (!Value.isObject())
        return Value;
    QJsonObject Object = Value.toObject();
    for (auto Member = Object.begin(); Member != Object.end() && Left >= 0; ++Member)
        *Member = Replace(*Member, Left, New);
    return Object;
}

} // namespace

QString DamageJson(QByteArray& Bytes, TRandom& Random)
{
    const QJsonObject Root = QJsonDocument::fromJson(Bytes).object();
    const int Kind = Random() % 12;
    if (Kind < 3 || Root.isEmpty())
        return DamageText(Bytes, Random);
    if (Kind == 3) {
        Bytes = Nested(OneOf(Random, {"[", "{\"objects\":[", "{\"a\":"}));
        return "deep nesting";
    }
    QStringList Names;
    CollectNames(Root, Names);
    QJsonValue Changed = Root;
    for (int Changes = 1 + Random() % 3; Changes > 0; --Changes) {
        int Place = 1 + Random() % CountOf(Changed);
        Changed = Replace(Changed, Place, OddJson(Names, Random));
    }
    Bytes = Changed.isArray() ? QJsonDocument(Changed.toArray()).toJson()
                              : QJsonDocument(Changed.toObject()).toJson();
    return "other values";
}
