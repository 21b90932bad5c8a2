/*
 * Collects the texts below one named XML element into a flat list of name and text pairs and
 * answers lookups from it. The constructor fills FValues in one pass over the stream. Text and the
 * typed readers all go through Find, so they share its first match in file order. The typed
 * readers trim the text and fall back to the default if it does not convert.
 */
#include "core/text/XmlValues.h"

#include <QLocale>
#include <QXmlStreamReader>

#include <cmath>

TXmlValues::TXmlValues(QXmlStreamReader& Reader, QStringView Name)
{
    // The open elements inside the one that is looked for, as places in FValues.
    std::vector<std::size_t> Open;
    int Depth = 0;
    // Stays -1 until the element is found. Depth counts from the reader's own element, so that one
    // matches at 0 and a child of it at 1.
    int FoundDepth = -1;
    bool IsDone = false;
    const auto Enter = [&] {
        if (FoundDepth >= 0 && !IsDone) {
            Open.push_back(FValues.size());
            FValues.emplace_back(Reader.name().toString(), QString());
        } else if (!IsDone && Reader.name().compare(Name, Qt::CaseInsensitive) == 0)
            FoundDepth = Depth;
        ++Depth;
    };

    if (Reader.isStartElement())
        Enter();
    while (!Reader.atEnd()) {
        switch (Reader.readNext()) {
        case QXmlStreamReader::StartElement:
            Enter();
            break;
        case QXmlStreamReader::Characters:
            if (!Open.empty())
                FValues[Open.back()].second += Reader.text();
            // Only the innermost open element gets the text, appended because the reader may
            // deliver it in pieces.
            break;
        case QXmlStreamReader::EndElement:
            --Depth;
            if (!Open.empty())
                Open.pop_back();
            // Once the found element has closed, later ones of the same name are ignored, but
            // reading goes on to the end of the reader's own element.
            IsDone = IsDone || Depth == FoundDepth;
            if (Depth <= 0)
                return;
            break;
        default:
            break;
        }
    }
}

const QString* TXmlValues::Find(QStringView Name) const
{
    for (const auto& [Key, Value] : FValues)
        if (Name.compare(Key, Qt::CaseInsensitive) == 0)
            return &Value;
    return nullptr;
}

QString TXmlValues::Text(QStringView Name, const QString& Default) const
{
    const QString* Value = Find(Name);
    return Value ? *Value : Default;
}

double TXmlValues::Number(QStringView Name, double Default, double Min, double Max) const
{
    bool IsNumber = false;
    const double Value = Text(Name).trimmed().toDouble(&IsNumber);
    return IsNumber && std::isfinite(Value) && Value >= Min && Value <= Max ? Value : Default;
}

int TXmlValues::Integer(QStringView Name, int Default, int Min, int Max) const
{
    bool IsNumber = false;
    const int Value = Text(Name).trimmed().toInt(&IsNumber);
    return IsNumber && Value >= Min && Value <= Max ? Value : Default;
}

bool TXmlValues::Boolean(QStringView Name, bool Default) const
{
    const QString Value = Text(Name).trimmed().toLower();
    if (Value == QLatin1String("true") || Value == QLatin1String("1") || Value == QLatin1String("-1"))
        return true;
    if (Value == QLatin1String("false") || Value == QLatin1String("0"))
        return false;
    return Default;
}

QString XmlNumber(double Value)
{
    return QString::number(Value, 'g', QLocale::FloatingPointShortest);
}
