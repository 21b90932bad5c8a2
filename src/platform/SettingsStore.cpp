#include "platform/SettingsStore.h"

#include <QFile>
#include <QSettings>
#include <QStandardPaths>

#include <mutex>

namespace {

// Writes by itself when the event loop is idle, which another thread must not disturb.
class TLockedSettings : public QSettings
{
public:
    TLockedSettings(const QString& FileName, std::recursive_mutex& Mutex)
        : QSettings(FileName, QSettings::IniFormat), FMutex(Mutex)
    {
    }

protected:
    bool event(QEvent* Event) override
    {
        const std::lock_guard Guard(FMutex);
        return QSettings::event(Event);
    }

private:
    std::recursive_mutex& FMutex;
};

QString GroupPath(const QString& Group)
{
    QString Path = Group;
    Path.replace('\\', '/');
    while (Path.startsWith('/'))
        Path.remove(0, 1);
    while (Path.endsWith('/'))
        Path.chop(1);
    const QString Common = "Software/Sorvik/";
    return Path.startsWith(Common, Qt::CaseInsensitive) ? Path.mid(Common.size()) : Path;
}

// A value may be named after a folder, whose separators are no groups. The file has them as backslashes.
QString KeyOf(const QString& Group, const QString& Name)
{
    return GroupPath(Group) + '/' + QString(Name).replace('/', '\\');
}

QString NameOf(QString Key)
{
    return Key.replace('\\', '/');
}

} // namespace

struct TSettingsStore::TData
{
    explicit TData(const QString& FileName) : Settings(FileName, Mutex) {}

    std::recursive_mutex Mutex;
    TLockedSettings Settings;
};

TSettingsStore& TSettingsStore::User()
{
    static TSettingsStore Store(QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) +
                                "/Sorvik/Output.ini");
    return Store;
}

TSettingsStore::TSettingsStore(const QString& FileName) : FData(std::make_unique<TData>(FileName))
{
    // The next write replaces the file: what could not be read of it stays beside it.
    if (FData->Settings.status() == QSettings::FormatError) {
        QFile::remove(FileName + ".damaged");
        QFile::copy(FileName, FileName + ".damaged");
    }
}

TSettingsStore::~TSettingsStore() = default;

QString TSettingsStore::ReadString(const QString& Group, const QString& Name, const QString& Default) const
{
    const std::lock_guard Guard(FData->Mutex);
    return FData->Settings.value(KeyOf(Group, Name), Default).toString();
}

int TSettingsStore::ReadInteger(const QString& Group, const QString& Name, int Default) const
{
    bool Ok = false;
    const int Value = ReadString(Group, Name).toInt(&Ok);
    return Ok ? Value : Default;
}

double TSettingsStore::ReadFloat(const QString& Group, const QString& Name, double Default) const
{
    bool Ok = false;
    const double Value = ReadString(Group, Name).toDouble(&Ok);
    return Ok ? Value : Default;
}

bool TSettingsStore::ReadBool(const QString& Group, const QString& Name, bool Default) const
{
    return ReadInteger(Group, Name, Default) != 0;
}

void TSettingsStore::WriteString(const QString& Group, const QString& Name, const QString& Value)
{
    const std::lock_guard Guard(FData->Mutex);
    FData->Settings.setValue(KeyOf(Group, Name), Value);
}

void TSettingsStore::WriteInteger(const QString& Group, const QString& Name, int Value)
{
    WriteString(Group, Name, QString::number(Value));
}

void TSettingsStore::WriteFloat(const QString& Group, const QString& Name, double Value)
{
    WriteString(Group, Name, QString::number(Value, 'g', 17));
}

void TSettingsStore::WriteBool(const QString& Group, const QString& Name, bool Value)
{
    WriteInteger(Group, Name, Value);
}

bool TSettingsStore::ValueExists(const QString& Group, const QString& Name) const
{
    const std::lock_guard Guard(FData->Mutex);
    return FData->Settings.contains(KeyOf(Group, Name));
}

QStringList TSettingsStore::ValueNames(const QString& Group) const
{
    const std::lock_guard Guard(FData->Mutex);
    FData->Settings.beginGroup(GroupPath(Group));
    QStringList Names = FData->Settings.childKeys();
    FData->Settings.endGroup();
    for (QString& Name : Names)
        Name = NameOf(Name);
    return Names;
}

void TSettingsStore::DeleteValue(const QString& Group, const QString& Name)
{
    const std::lock_guard Guard(FData->Mutex);
    FData->Settings.remove(KeyOf(Group, Name));
}

void TSettingsStore::DeleteGroup(const QString& Group)
{
    const std::lock_guard Guard(FData->Mutex);
    // QSettings takes an empty group for everything.
    if (const QString Path = GroupPath(Group); !Path.isEmpty())
        FData->Settings.remove(Path);
}
