#pragma once

#include "platform/SvkException.h"

#include <QByteArray>
#include <QHash>
#include <QString>
#include <QStringList>

#include <vector>

class EIniFile : public ESvkException
{
    using ESvkException::ESvkException;
};

// A Windows-style INI file. Sections and keys are case-insensitive; a value is the trimmed text after the
// first "=". Unknown entries and comments are preserved when the file is written back.
class TIniFile
{
public:
    TIniFile() = default;
    // Decodes UTF-8, or Windows-1252 if the contents are not valid UTF-8.
    explicit TIniFile(const QByteArray& Contents);
    // Throws EIniFile if the file cannot be read.
    static TIniFile Load(const QString& FileName);

    bool HasSection(const QString& Section) const;
    bool HasKey(const QString& Section, const QString& Key) const;
    QStringList Sections() const;
    QStringList Keys(const QString& Section) const;

    // Return Default if the key is missing or its value cannot be parsed.
    QString ReadString(const QString& Section, const QString& Key, const QString& Default = {}) const;
    int ReadInteger(const QString& Section, const QString& Key, int Default = 0) const;
    double ReadFloat(const QString& Section, const QString& Key, double Default = 0) const;
    // Two hexadecimal digits per byte.
    QByteArray ReadBinary(const QString& Section, const QString& Key) const;

    // A line break in a value would start a new key, so it becomes a blank.
    void WriteString(const QString& Section, const QString& Key, const QString& Value);
    void WriteInteger(const QString& Section, const QString& Key, int Value);
    void WriteBinary(const QString& Section, const QString& Key, const QByteArray& Value);
    void EraseSection(const QString& Section);

    // UTF-8 with CR LF line ends.
    QByteArray Contents() const;
    // Replaces the file atomically. Throws EIniFile on failure.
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
        QHash<QString, int> LineOfKey;
    };
    const TSection* FindSection(const QString& Name) const;
    const QString* FindValue(const QString& Section, const QString& Key) const;
    TSection& AddSection(const QString& Name);
    static void AddLine(TSection& Section, const QString& Key, const QString& Value);

    std::vector<TSection> FSections;
    QHash<QString, int> FSectionOfName; // case-folded, as the keys are; the first one counts
};
