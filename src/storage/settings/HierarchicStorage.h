#pragma once

#include "platform/SvkException.h"

#include <QByteArray>
#include <QDateTime>

#include <memory>
#include <optional>
#include <utility>
#include <vector>

class QXmlStreamWriter;

// A settings or object file that cannot be read or written.
class EHierarchicStorage : public ESvkException
{
    using ESvkException::ESvkException;
};

// The same for a file that may be there in a moment: another program has it open.
class EStorageAccess : public EHierarchicStorage
{
    using EHierarchicStorage::EHierarchicStorage;
};

// A node of a stored object: named texts, a value of its own and children in order. A whole tree is an XML
// file with an element for each node, the named texts as its attributes.
//
// Values are read with a default for what is missing or doesn't fit.
class THierarchicStorage
{
public:
    explicit THierarchicStorage(const QString& Name) : FName(Name) {}

    const QString& Name() const { return FName; }

    // Names of named values count without outer blanks, whatever their case.
    QString GetNamedValue(const QString& Name, const QString& Default = {}) const;
    void SetNamedValue(const QString& Name, const QString& Value);

    QString GetValueAsString(const QString& Default = {}) const
    {
        return FValue.isEmpty() ? Default : FValue;
    }
    void SetValueAsString(const QString& Value);
    bool GetValueAsBoolean(bool Default) const;
    void SetValueAsBoolean(bool Value) { SetValueAsString(Value ? "true" : "false"); }
    qint64 GetValueAsInteger(qint64 Default) const;
    void SetValueAsInteger(qint64 Value) { SetValueAsString(QString::number(Value)); }
    int GetValueAsInt32(int Default) const;
    double GetValueAsDouble(double Default) const;
    void SetValueAsDouble(double Value);
    // "2026-03-31T08:05:00.250", to the millisecond.
    QDateTime GetValueAsDateTime(const QDateTime& Default) const;
    void SetValueAsDateTime(const QDateTime& Value);
    // Nothing when the node holds no bytes, or damaged ones.
    std::optional<QByteArray> GetValueAsBlob() const;
    void SetValueAsBlob(const QByteArray& Value);

    THierarchicStorage& AddChild(const QString& Name);
    const std::vector<std::unique_ptr<THierarchicStorage>>& Children() const { return FChildren; }
    // The first of that name, whatever its case; nothing when there is none.
    const THierarchicStorage* GetChildByName(const QString& Name) const;

    // The same names, values and children in the same order.
    bool SameAs(const THierarchicStorage& Other) const;

    // Takes the contents of the element that has this node's name; a node without one takes whatever there
    // is. A file that can't be read throws, and changes nothing.
    void LoadFromFile(const QString& FileName);
    void LoadFromXml(const QByteArray& Xml);
    // Makes the folder when it is missing; the old file stays until the new one is complete.
    void SaveToFile(const QString& FileName) const;
    QByteArray ToXml() const;

    // Whether a tree can be stored in a file of that name, by its last extension. XML is all there is so far.
    static bool KnowsFormatOf(const QString& FileName);
    // Writes a file again in the format of another.
    static void ConvertFromTo(const QString& SourceFile, const QString& TargetFile);

private:
    void WriteElement(QXmlStreamWriter& Writer, const QString& ElementName) const;

    QString FName;
    QString FValue;
    std::vector<std::pair<QString, QString>> FNamedValues;
    std::vector<std::unique_ptr<THierarchicStorage>> FChildren;
};
