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

// The file is temporarily unavailable: another program has it open.
class EStorageAccess : public EHierarchicStorage
{
    using EHierarchicStorage::EHierarchicStorage;
};

// A node of a stored object: named values, its own value and ordered children. A tree is stored as XML, with
// an element per node and the named values as attributes.
//
// The getters return the default for a missing or malformed value.
class THierarchicStorage
{
public:
    explicit THierarchicStorage(const QString& Name) : FName(Name) {}

    const QString& Name() const { return FName; }

    // Names are case-insensitive; leading and trailing blanks are ignored.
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
    // Returns nullopt if the node has no data, or it is damaged.
    std::optional<QByteArray> GetValueAsBlob() const;
    void SetValueAsBlob(const QByteArray& Value);

    THierarchicStorage& AddChild(const QString& Name);
    const std::vector<std::unique_ptr<THierarchicStorage>>& Children() const { return FChildren; }
    // The first child of that name (case-insensitive), or null.
    const THierarchicStorage* GetChildByName(const QString& Name) const;

    // The same names, values and children in the same order.
    bool SameAs(const THierarchicStorage& Other) const;

    // Loads the element that has this node's name, or any element if the node has no name. An unreadable file
    // throws and changes nothing.
    void LoadFromFile(const QString& FileName);
    void LoadFromXml(const QByteArray& Xml);
    // Creates the folder if needed and replaces the file atomically.
    void SaveToFile(const QString& FileName) const;
    QByteArray ToXml() const;

    // Whether the file's last extension is that of a supported format. Only XML is supported.
    static bool KnowsFormatOf(const QString& FileName);
    // Converts a file to the format of TargetFile.
    static void ConvertFromTo(const QString& SourceFile, const QString& TargetFile);

private:
    void WriteElement(QXmlStreamWriter& Writer, const QString& ElementName) const;

    QString FName;
    QString FValue;
    std::vector<std::pair<QString, QString>> FNamedValues;
    std::vector<std::unique_ptr<THierarchicStorage>> FChildren;
};
