/*
 * Streams JSON with no more state than the depth and whether the next value is the first in its
 * object or array. Each value, opening brackets included, passes through Write, which puts the
 * comma, line break and name before it. Nest runs the caller's function between the brackets, so
 * they balance unless it throws.
 */
#include "exporters/model/JSONWriter.h"

#include "core/text/NumberText.h"

namespace {
// Pure ASCII, so that the document is valid UTF-8 in every code page.
QString Quoted(QStringView Text)
{
    QString Result(u'"');
    // Works on UTF-16 units, so a character outside the basic plane becomes two escapes, as JSON
    // requires.
    for (const QChar Character : Text)
        if (Character < u' ' || Character > u'~' || Character == u'"' || Character == u'\\')
            Result += FormatText(u"\\u%.4x", int(Character.unicode()));
        else
            Result += Character;
    return Result + u'"';
}
} // namespace

void TJSONWriter::Object(QStringView Name, const std::function<void()>& WriteMembers)
{
    Nest(Name, u"{}", WriteMembers);
}

void TJSONWriter::Array(QStringView Name, const std::function<void()>& WriteItems)
{
    Nest(Name, u"[]", WriteItems);
}

void TJSONWriter::Integer(QStringView Name, int Value)
{
    Write(Name, QString::number(Value));
}

void TJSONWriter::Real(QStringView Name, double Value)
{
    Write(Name, std::isfinite(Value) ? FloatToStrDot(Value) : QStringLiteral("null"));
}

void TJSONWriter::Text(QStringView Name, QStringView Value)
{
    Write(Name, Quoted(Value));
}

void TJSONWriter::Boolean(QStringView Name, bool Value)
{
    Write(Name, Value ? u"true" : u"false");
}

void TJSONWriter::Point(QStringView Name, const TSvkPoint& Value)
{
    Object(Name, [&] {
        Real(u"x", Value.X);
        Real(u"y", Value.Y);
    });
}

void TJSONWriter::Write(QStringView Name, QStringView Token)
{
    if (!std::exchange(FIsFirst, false))
        FFile.WriteText(u",");
    // The outermost value starts the document without an empty line before it.
    if (FDepth > 0)
        NewLine();
    if (!Name.isEmpty())
        FFile.WriteText(Quoted(Name) + ": ");
    FFile.WriteText(Token);
}

void TJSONWriter::Nest(QStringView Name, QStringView Brackets, const std::function<void()>& WriteContents)
{
    Write(Name, Brackets.first(1));
    ++FDepth;
    FIsFirst = true;
    WriteContents();
    --FDepth;
    // If the flag is still set, nothing was written inside, and the brackets stay together as {}
    // or []. Clearing it makes the next value of the enclosing level start with a comma.
    if (!std::exchange(FIsFirst, false))
        NewLine();
    FFile.WriteText(Brackets.last(1));
}

void TJSONWriter::NewLine()
{
    FFile.WriteLine();
    FFile.WriteText(QString(FDepth, u' '));
}
