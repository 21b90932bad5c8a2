#pragma once

#include <QString>
#include <QStringList>

#include <optional>
#include <vector>

// Parses the command line into switches ("--KEY" or "--KEY=value", case-insensitive) and names of existing
// files.
class TParametersParser
{
public:
    // The command line of this program.
    static const TParametersParser& GetParser();

    // Parameters without the program's own name.
    explicit TParametersParser(const QStringList& SourceParameters);

    bool HasKey(const QString& Key) const { return GetKeyValue(Key).has_value(); }
    // The value of the first switch of that key, empty when it has none.
    std::optional<QString> GetKeyValue(const QString& Key) const;

    // Return Default if the switch is missing, or its value is empty or of another type.
    QString GetParamValue(const QString& Key, const QString& Default) const;
    bool GetParamBoolValue(const QString& Key, bool Default) const;
    int GetParamIntValue(const QString& Key, int Default) const;
    double GetParamFloatValue(const QString& Key, double Default) const;

    const QStringList& SourceParameters() const { return FSourceParameters; }
    const QStringList& ExistingFileNames() const { return FExistingFileNames; }
    // The first existing file of that extension, empty when none.
    QString GetFileNameByExt(const QString& Ext) const;

private:
    struct TKeyValue
    {
        QString Key, Value;
    };
    QStringList FSourceParameters;
    QStringList FExistingFileNames;
    std::vector<TKeyValue> FKeyValues;
};
