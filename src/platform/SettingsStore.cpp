#include "platform/SettingsStore.h"

#include "platform/SaveFile.h"

#include <QDir>
#include <QLockFile>
#include <QMap>
#include <QObject>
#include <QSettings>
#include <QStandardPaths>

#include <mutex>
#include <optional>

namespace {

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

using TValues = QMap<QString, QString>;

// --- The file's format is that of QSettings, which reads it. Its writing is our own, because QSettings
// replaces the file also by one that a full disk has cut short.

QByteArray KeyInFile(const QString& Key)
{
    QByteArray Text;
    for (const QChar Char : Key)
        if (const char16_t Code = Char.unicode(); Code == '/')
            Text += '\\';
        else if (Code < 0x80 && (std::isalnum(Code) || Code == '_' || Code == '-' || Code == '.'))
            Text += char(Code);
        else
            Text += QString::asprintf(Code <= 0xFF ? "%%%02X" : "%%U%04X", Code).toLatin1();
    return Text;
}

QByteArray ValueInFile(const QString& Value)
{
    QString Text = Value.startsWith('@') ? '@' + Value : Value; // else it would name a type
    Text.replace('\\', "\\\\").replace('"', "\\\"").replace('\n', "\\n").replace('\r', "\\r");
    Text.replace(QChar(0), "\\0");
    return '"' + Text.toUtf8() + '"';
}

QByteArray FileOf(const TValues& Values)
{
    QByteArray Text;
    QString Section;
    for (auto Value = Values.begin(); Value != Values.end(); ++Value) {
        const qsizetype Slash = Value.key().indexOf('/');
        if (const QString Group = Value.key().left(std::max<qsizetype>(Slash, 0));
            Text.isEmpty() || Group != Section) {
            Section = Group;
            const bool IsReserved = Section.compare("General", Qt::CaseInsensitive) == 0;
            Text += (Text.isEmpty() ? "[" : "\n[") +
                    (Section.isEmpty() ? "General" : (IsReserved ? "%" : "") + KeyInFile(Section)) + "]\n";
        }
        Text += KeyInFile(Value.key().mid(Slash + 1)) + '=' + ValueInFile(Value.value()) + '\n';
    }
    return Text;
}

} // namespace

// Changes are kept until they are written: meanwhile another program may have changed the rest of the file.
struct TSettingsStore::TData
{
    explicit TData(const QString& Name) : FileName(Name) { Read(); }

    bool Read()
    {
        const QSettings File(FileName, QSettings::IniFormat);
        if (File.status() == QSettings::AccessError)
            return false;
        // The next write replaces the file: what could not be read of it stays beside it.
        const bool IsKept =
            File.status() != QSettings::FormatError || CopyFileTo(FileName, FileName + ".damaged", false);
        Values.clear();
        for (const QString& Key : File.allKeys())
            Values[Key] = File.value(Key).toString();
        for (auto Change = Changes.begin(); Change != Changes.end(); ++Change)
            Apply(Change.key(), Change.value());
        return IsKept;
    }

    void Apply(const QString& Key, const std::optional<QString>& Value)
    {
        if (Value)
            Values[Key] = *Value;
        else
            Values.remove(Key);
    }

    void Change(const QString& Key, const std::optional<QString>& Value)
    {
        Changes[Key] = Value;
        Apply(Key, Value);
        // Not at once, because changes seldom come alone.
        if (!std::exchange(IsSavePending, true))
            QMetaObject::invokeMethod(
                &Events, [this] { Save([] {}); }, Qt::QueuedConnection);
    }

    void Save(const std::function<void()>& EditFirst)
    {
        std::unique_lock Guard(Mutex);
        QDir().mkpath(QFileInfo(FileName).path());
        QLockFile Lock(FileName + ".lock");
        const bool IsReady = Lock.tryLock(LockTimeOut) && Read();
        IsSavePending = true; // what EditFirst changes is saved here
        EditFirst();
        IsSavePending = false;
        const bool HasFailed = !Changes.isEmpty() && !(IsReady && Write());
        const bool IsNews = !std::exchange(IsFailureKnown, HasFailed) && HasFailed;
        const auto Report = OnFailed;
        Lock.unlock();
        Guard.unlock();
        if (IsNews && Report)
            Report(FileName);
    }

    bool Write()
    {
        QSaveFile File(FileName);
        if (!File.open(QIODevice::WriteOnly) || !WriteAll(File, FileOf(Values)) || !CommitFile(File))
            return false;
        Changes.clear();
        return true;
    }

    static constexpr int LockTimeOut = 2000; // ms

    std::recursive_mutex Mutex;
    QString FileName;
    TValues Values;                                // with the changes
    QMap<QString, std::optional<QString>> Changes; // without a value for what was deleted
    bool IsSavePending = false;
    bool IsFailureKnown = false;
    std::function<void(const QString& FileName)> OnFailed;
    QObject Events;
};

TSettingsStore& TSettingsStore::User()
{
    static TSettingsStore Store(QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) +
                                "/Sorvik/Output.ini");
    return Store;
}

TSettingsStore::TSettingsStore(const QString& FileName) : FData(std::make_unique<TData>(FileName)) {}

TSettingsStore::~TSettingsStore()
{
    FData->OnFailed = {}; // too late
    Save();
}

void TSettingsStore::Save()
{
    std::unique_lock Guard(FData->Mutex);
    const bool HasChanges = !FData->Changes.isEmpty();
    Guard.unlock();
    if (HasChanges)
        FData->Save([] {});
}

void TSettingsStore::Update(const std::function<void()>& Edit)
{
    FData->Save(Edit);
}

void TSettingsStore::SetOnFailed(std::function<void(const QString& FileName)> Handler)
{
    const std::lock_guard Guard(FData->Mutex);
    FData->OnFailed = std::move(Handler);
}

QString TSettingsStore::ReadString(const QString& Group, const QString& Name, const QString& Default) const
{
    const std::lock_guard Guard(FData->Mutex);
    return FData->Values.value(KeyOf(Group, Name), Default);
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
    if (const auto Old = FData->Values.constFind(KeyOf(Group, Name));
        Old == FData->Values.cend() || *Old != Value)
        FData->Change(KeyOf(Group, Name), Value);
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
    return FData->Values.contains(KeyOf(Group, Name));
}

QStringList TSettingsStore::ValueNames(const QString& Group) const
{
    const std::lock_guard Guard(FData->Mutex);
    const QString Start = KeyOf(Group, {});
    QStringList Names;
    for (auto Value = FData->Values.lowerBound(Start);
         Value != FData->Values.end() && Value.key().startsWith(Start); ++Value)
        if (const QString Key = Value.key().mid(Start.size()); !Key.contains('/'))
            Names += NameOf(Key);
    return Names;
}

void TSettingsStore::DeleteValue(const QString& Group, const QString& Name)
{
    const std::lock_guard Guard(FData->Mutex);
    if (FData->Values.contains(KeyOf(Group, Name)))
        FData->Change(KeyOf(Group, Name), {});
}

void TSettingsStore::DeleteGroup(const QString& Group)
{
    const std::lock_guard Guard(FData->Mutex);
    const QString Start = KeyOf(Group, {});
    for (const QString& Key : FData->Values.keys())
        if (!GroupPath(Group).isEmpty() && Key.startsWith(Start))
            FData->Change(Key, {});
}
