#pragma once

#include "platform/SvkException.h"

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <vector>

class EIniFile : public ESvkException
{
    using ESvkException::ESvkException;
};

// A text of sections, keys and values as Windows programs write it. Sections and keys are found whatever
// their letter case; a value is everything behind the first "=", without the blanks around it. What this
// program doesn't know, comments included, keeps its place when the file is written again.
class TIniFile
{
public:
    TIniFile() = default;
    // UTF-8, or Windows-1252 where that makes no sense.
    explicit TIniFile(const QByteArray& Contents);
    // Raises EIniFile when the file can't be read.
    static TIniFile Load(const QString& FileName);

    bool HasSection(const QString& Section) const;
    bool HasKey(const QString& Section, const QString& Key) const;
    QStringList Sections() const;
    QStringList Keys(const QString& Section) const;

    // The value, or Default when the key is missing or its text is no such value.
    QString ReadString(const QString& Section, const QString& Key, const QString& Default = {}) const;
    int ReadInteger(const QString& Section, const QString& Key, int Default = 0) const;
    double ReadFloat(const QString& Section, const QString& Key, double Default = 0) const;
    // Two hexadecimal digits per byte.
    QByteArray ReadBinary(const QString& Section, const QString& Key) const;

    // A line break in a value would start a new key, so it becomes a blank.
    void WriteString(const QString& Section, const QString& Key, const QString& Value);
    void WriteInteger(const QString& Section, const QString& Key, int Value);
    void WriteBinary(const QString& Section, const QString& Key, const QByteArray& Value);

    // UTF-8 with lines that end as on Windows.
    QByteArray Contents() const;
    // The old file stays until the new one is complete; raises EIniFile when that fails.
    void Save(const QString& FileName) const;

private:
    struct TLine
    {
        QString Key; // empty for a comment or a blank line, whose text is the value
        QString Value;
    };
    struct TSection
    {
        QString Name; // only the lines before the first section have none
        std::vector<TLine> Lines;
    };
    const QString* FindValue(const QString& Section, const QString& Key) const;

    std::vector<TSection> FSections;
};
