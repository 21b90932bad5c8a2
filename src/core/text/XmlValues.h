#pragma once

#include <QString>

#include <utility>
#include <vector>

class QXmlStreamReader;

// The values of one element of a settings or view file. They are found by name wherever they stand below it,
// whatever the letter case, the first one winning. Numbers come from outside: one that is missing, not finite
// or out of range is answered with the default.
class TXmlValues
{
public:
    // Reads the element in which Reader stands to its end and keeps what the first element Name holds: that
    // element itself, or one below it.
    TXmlValues(QXmlStreamReader& Reader, QStringView Name);

    bool IsEmpty() const { return FValues.empty(); }
    bool Has(QStringView Name) const { return Find(Name) != nullptr; }
    QString Text(QStringView Name, const QString& Default = {}) const;
    double Number(QStringView Name, double Default, double Min = -1e300, double Max = 1e300) const;
    int Integer(QStringView Name, int Default, int Min, int Max) const;
    bool Boolean(QStringView Name, bool Default) const;

    // Names and texts in the order of the file.
    const std::vector<std::pair<QString, QString>>& Values() const { return FValues; }

private:
    const QString* Find(QStringView Name) const;

    std::vector<std::pair<QString, QString>> FValues;
};

// The text that TXmlValues reads back unchanged.
QString XmlNumber(double Value);
