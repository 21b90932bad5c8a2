#include "platform/SettingsStore.h"

#include "platform/SaveFile.h"
#include "platform/UserFolders.h"

#include <QDir>
#include <QLockFile>
#include <QMap>
#include <QObject>
#include <QScopedValueRollback>
#include <QSettings>

#include <future>
#include <mutex>
#include <optional>
#include <span>
#include <system_error>
#include <vector>

namespace {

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

// The drive may be slow, so what reads or writes the file never holds the lock of the values. Edits are kept
// until they are written, and done again on what the file holds by then: another program may have changed it.
struct TSettingsStore::TData
{
    using TEdit = std::function<void()>;

    explicit TData(const QString& Name) : FileName(Name) { ReadFile(Values); }

    // A value may be named after a folder, whose separators are no groups. The file has them as backslashes.
    static QString KeyOf(const QString& Group, const QString& Name)
    {
        return GroupPath(Group) + '/' + QString(Name).replace('/', '\\');
    }

    // Returns whether the file may be replaced. One that cannot be opened leaves the values as they are.
    bool ReadFile(TValues& Stored) const
    {
        const QSettings File(FileName, QSettings::IniFormat);
        if (File.status() == QSettings::AccessError)
            return false;
        Stored.clear();
        for (const QString& Key : File.allKeys())
            Stored[Key] = File.value(Key).toString();
        // What could not be read of it stays beside it.
        return File.status() != QSettings::FormatError || CopyFileTo(FileName, FileName + ".damaged", false);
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
        Apply(Key, Value);
        if (!IsRepeating)
            Keep([this, Key, Value] { Apply(Key, Value); });
    }

    void Keep(const TEdit& Edit)
    {
        Edits.push_back(Edit);
        // Not at once, because changes seldom come alone.
        if (!std::exchange(IsSavePending, true))
            QMetaObject::invokeMethod(
                &Events, [this] { SaveInBackground(); }, Qt::QueuedConnection);
    }

    void Repeat(std::span<const TEdit> Kept)
    {
        const QScopedValueRollback Repeating(IsRepeating, true);
        for (const TEdit& Edit : Kept)
            Edit();
    }

    void Renew(const TValues& Stored)
    {
        Values = Stored;
        Repeat(Edits);
    }

    // Returns false when that fails. Without LastEdit, only what is not saved yet is saved.
    [[nodiscard]] bool Save(const TEdit& LastEdit)
    {
        const std::lock_guard Saving(FileMutex);
        std::unique_lock Guard(Mutex);
        IsSavePending = false;
        if (Edits.empty() && !LastEdit)
            return true;
        Guard.unlock();
        QDir().mkpath(QFileInfo(FileName).path());
        QLockFile Lock(FileName + ".lock");
        TValues Stored;
        const bool IsReady = Lock.tryLock(LockTimeOut) && ReadFile(Stored);

        Guard.lock();
        if (IsReady)
            Renew(Stored);
        IsSavePending = true; // what LastEdit changes is saved here
        if (LastEdit)
            LastEdit();
        IsSavePending = false;
        const TValues Edited = Values;
        const auto Count = std::ssize(Edits);
        Guard.unlock();

        if (Count > 0 && !(IsReady && (Edited == Stored || Write(Edited))))
            return false;
        Guard.lock();
        Edits.erase(Edits.begin(), Edits.begin() + Count);
        return true;
    }

    bool Write(const TValues& Edited) const
    {
        QSaveFile File(FileName);
        return File.open(QIODevice::WriteOnly) && WriteAll(File, FileOf(Edited)) && CommitFile(File);
    }

    void SaveInBackground()
    {
        std::unique_lock Guard(Mutex);
        if (!IsSavePending || Saving.valid())
            return; // the end of the other one looks again
        Guard.unlock();
        const auto Run = [this] {
            const bool IsSaved = Save({});
            QMetaObject::invokeMethod(
                &Events,
                [this, IsSaved] {
                    Saving = {};
                    SaveInBackground();
                    Report(IsSaved);
                },
                Qt::QueuedConnection);
        };
        try {
            Saving = std::async(std::launch::async, Run);
        } catch (const std::system_error&) { // no thread to be had
            Run();
        }
    }

    void Report(bool IsSaved)
    {
        std::unique_lock Guard(Mutex);
        const bool IsNews = !std::exchange(IsFailureKnown, !IsSaved) && !IsSaved;
        const auto Tell = OnFailed;
        Guard.unlock();
        if (IsNews && Tell)
            Tell(FileName);
    }

    static constexpr int LockTimeOut = 2000; // ms

    const QString FileName;
    std::mutex FileMutex;       // one at a time saves; locked before the other
    std::recursive_mutex Mutex; // guards what follows
    TValues Values;             // with the edits
    std::vector<TEdit> Edits;
    bool IsRepeating = false; // edits that are kept already
    bool IsSavePending = false;
    bool IsFailureKnown = false;
    std::function<void(const QString& FileName)> OnFailed;

    QObject Events;           // receives what is due on the thread that made the store
    std::future<void> Saving; // of that thread; last, because its end waits for the saving
};

QString TSettingsStore::PlaceOfUser()
{
    return UserFolder() + "/Output.ini";
}

bool TSettingsStore::AreSharedWithOlderVersions()
{
    return false;
}

TSettingsStore::TSettingsStore(const QString& Place) : FData(std::make_unique<TData>(Place)) {}

TSettingsStore::~TSettingsStore()
{
    SetOnFailed({}); // too late
    Save();
}

void TSettingsStore::Save()
{
    FData->Report(FData->Save({}));
}

void TSettingsStore::Refresh()
{
    const std::unique_lock Saving(FData->FileMutex, std::try_to_lock);
    TValues Stored;
    if (!Saving || !FData->ReadFile(Stored))
        return;
    const std::lock_guard Guard(FData->Mutex);
    FData->Renew(Stored);
}

void TSettingsStore::Update(const std::function<void()>& Edit)
{
    FData->Report(FData->Save(Edit));
}

void TSettingsStore::UpdateInBackground(const std::function<void()>& Edit)
{
    const std::lock_guard Guard(FData->Mutex);
    FData->Repeat({&Edit, 1});
    FData->Keep(Edit);
}

void TSettingsStore::SetOnFailed(std::function<void(const QString& FileName)> Handler)
{
    const std::lock_guard Guard(FData->Mutex);
    FData->OnFailed = std::move(Handler);
}

QString TSettingsStore::ReadString(const QString& Group, const QString& Name, const QString& Default) const
{
    const std::lock_guard Guard(FData->Mutex);
    return FData->Values.value(TData::KeyOf(Group, Name), Default);
}

void TSettingsStore::WriteString(const QString& Group, const QString& Name, const QString& Value)
{
    const std::lock_guard Guard(FData->Mutex);
    if (const auto Old = FData->Values.constFind(TData::KeyOf(Group, Name));
        Old == FData->Values.cend() || *Old != Value)
        FData->Change(TData::KeyOf(Group, Name), Value);
}

void TSettingsStore::WriteInteger(const QString& Group, const QString& Name, int Value)
{
    WriteString(Group, Name, QString::number(Value));
}

void TSettingsStore::WriteFloat(const QString& Group, const QString& Name, double Value)
{
    WriteString(Group, Name, QString::number(Value, 'g', 17));
}

QStringList TSettingsStore::ValueNames(const QString& Group) const
{
    const std::lock_guard Guard(FData->Mutex);
    const QString Start = TData::KeyOf(Group, {});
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
    if (FData->Values.contains(TData::KeyOf(Group, Name)))
        FData->Change(TData::KeyOf(Group, Name), {});
}

void TSettingsStore::DeleteGroup(const QString& Group)
{
    const std::lock_guard Guard(FData->Mutex);
    const QString Start = TData::KeyOf(Group, {});
    for (const QString& Key : FData->Values.keys())
        if (!GroupPath(Group).isEmpty() && Key.startsWith(Start))
            FData->Change(Key, {});
}
