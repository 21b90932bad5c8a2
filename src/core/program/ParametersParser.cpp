#include "core/program/ParametersParser.h"

#include "core/text/NumberText.h"

#include <QCoreApplication>
#include <QFileInfo>

const TParametersParser& TParametersParser::GetParser()
{
    static const TParametersParser Parser(QCoreApplication::arguments().mid(1));
    return Parser;
}

TParametersParser::TParametersParser(const QStringList& SourceParameters)
    : FSourceParameters(SourceParameters)
{
    for (const QString& Parameter : SourceParameters) {
        if (QFileInfo(Parameter).isFile())
            FExistingFileNames += Parameter;
        if (!Parameter.startsWith("--"))
            continue;
        const QString Switch = Parameter.mid(2);
        // A leading "=" belongs to the key.
        const qsizetype Equals = Switch.indexOf('=');
        if (Equals > 0)
            FKeyValues.push_back({Switch.left(Equals), Switch.mid(Equals + 1)});
        else
            FKeyValues.push_back({Switch, {}});
    }
}

std::optional<QString> TParametersParser::GetKeyValue(const QString& Key) const
{
    for (const TKeyValue& KeyValue : FKeyValues)
        if (KeyValue.Key.compare(Key, Qt::CaseInsensitive) == 0)
            return KeyValue.Value;
    return {};
}

QString TParametersParser::GetParamValue(const QString& Key, const QString& Default) const
{
    const QString Value = GetKeyValue(Key).value_or(QString());
    return Value.isEmpty() ? Default : Value;
}

bool TParametersParser::GetParamBoolValue(const QString& Key, bool Default) const
{
    const QString Value = GetParamValue(Key, {}).trimmed().toLower();
    if (QStringList{"1", "true", "yes", "on", "y", "t"}.contains(Value))
        return true;
    if (QStringList{"0", "false", "no", "off", "n", "f"}.contains(Value))
        return false;
    return Default;
}

int TParametersParser::GetParamIntValue(const QString& Key, int Default) const
{
    TryStrToInt(GetParamValue(Key, {}), Default);
    return Default;
}

double TParametersParser::GetParamFloatValue(const QString& Key, double Default) const
{
    return StrToFloatDefDot(GetParamValue(Key, {}), Default);
}

QString TParametersParser::GetFileNameByExt(const QString& Ext) const
{
    const QString Wanted = Ext.startsWith('.') ? Ext.mid(1) : Ext;
    for (const QString& FileName : FExistingFileNames)
        if (QFileInfo(FileName).suffix().compare(Wanted, Qt::CaseInsensitive) == 0)
            return FileName;
    return {};
}
