/*
 * Keeps settings in an INI file through QSettings, with one mutex around reading, changing and
 * saving values. Changes stay in memory until Sync writes them, either on request or when
 * QSettings asks for it by an event. Before each such write the present file is copied, and if
 * that fails, the file is left as it is. A failure is reported to the handler, which is used up by
 * that.
 */
#include "platform/SettingsStore.h"

#include "platform/SaveFile.h"
#include "platform/UserFolders.h"

#include <QEvent>
#include <QSettings>

#include <atomic>
#include <mutex>

struct TSettingsStore::TData : QSettings
{
    explicit TData(const QString& FileName) : QSettings(FileName, IniFormat)
    {
        if (status() == FormatError) // what could not be read of it stays beside it
            std::ignore = CopyFileTo(FileName, FileName + ".damaged", false);
    }

    // A value may be named after a folder, whose separators are no groups. The file has them as backslashes.
    static QString KeyOf(const QString& Group, const QString& Name)
    {
        // The name "a/b" becomes "a\b" behind the path of its group, since QSettings would take
        // the slash for a further group.
        return GroupPath(Group) + '/' + QString(Name).replace('/', '\\');
    }

    // It asks for this itself, soon after a change.
    bool event(QEvent* Event) override
    {
        if (Event->type() != QEvent::UpdateRequest)
            return QSettings::event(Event);
        // The base class would write at once, without the lock and without the copy that HasRoom
        // makes.
        Sync();
        return true;
    }

    // Takes the mutex itself, so a caller must not hold it.
    void Sync()
    {
        std::unique_lock Guard(Mutex);
        const bool IsPossible = HasRoom();
        if (IsPossible)
            sync();
        // Taking the handler out means that repeated failures are told once, until SetOnFailed
        // gives a new one.
        const auto Tell = IsPossible && status() != AccessError ? nullptr : std::exchange(OnFailed, {});
        // The handler runs without the lock, so it may use the store again, which would otherwise
        // block for ever.
        Guard.unlock();
        if (Tell)
            Tell(fileName());
    }

    // QSettings replaces the file also by what a full disk has taken of it.
    bool HasRoom() const
    {
        // The copy is the test: a drive that can't take it is not trusted with the file either. A
        // file that doesn't exist yet has nothing to lose.
        return !QFile::exists(fileName()) || CopyFileTo(fileName(), fileName() + ".bak", false);
    }

    std::mutex Mutex;
    std::function<void(const QString& Place)> OnFailed;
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
    // The object is given up but stays reachable from here. Its unsaved changes are lost, while
    // the file keeps its last complete state.
    static std::atomic<const TData*> Unsaved; // its end would save
    if (!FData->HasRoom())
        Unsaved = FData.release();
}

void TSettingsStore::Save()
{
    FData->Sync();
}

void TSettingsStore::Refresh()
{
    // The same call as for saving, because QSettings both writes its own changes and takes in
    // those of others when it syncs.
    FData->Sync();
}

void TSettingsStore::SetOnFailed(std::function<void(const QString& Place)> Handler)
{
    const std::lock_guard Guard(FData->Mutex);
    FData->OnFailed = std::move(Handler);
}

QString TSettingsStore::ReadString(const QString& Group, const QString& Name, const QString& Default) const
{
    const std::lock_guard Guard(FData->Mutex);
    return FData->value(TData::KeyOf(Group, Name), Default).toString();
}

void TSettingsStore::WriteString(const QString& Group, const QString& Name, const QString& Value)
{
    const std::lock_guard Guard(FData->Mutex);
    FData->setValue(TData::KeyOf(Group, Name), Value);
}

void TSettingsStore::WriteInteger(const QString& Group, const QString& Name, int Value)
{
    // No lock here: WriteString takes it, and a std::mutex can't be taken twice by one thread.
    WriteString(Group, Name, QString::number(Value));
}

void TSettingsStore::WriteFloat(const QString& Group, const QString& Name, double Value)
{
    // 17 digits bring back exactly the same double: 0.1 is stored as 0.10000000000000001.
    WriteString(Group, Name, QString::number(Value, 'g', 17));
}

QStringList TSettingsStore::ValueNames(const QString& Group) const
{
    const std::lock_guard Guard(FData->Mutex);
    // The current group belongs to the shared object, so it must be left again before the lock is
    // released. Otherwise later keys would land inside it.
    FData->beginGroup(GroupPath(Group));
    QStringList Names = FData->childKeys();
    FData->endGroup();
    // Undoes what KeyOf did to the separators.
    return Names.replaceInStrings("\\", "/");
}

void TSettingsStore::DeleteValue(const QString& Group, const QString& Name)
{
    const std::lock_guard Guard(FData->Mutex);
    FData->remove(TData::KeyOf(Group, Name));
}

void TSettingsStore::DeleteGroup(const QString& Group)
{
    const std::lock_guard Guard(FData->Mutex);
    // QSettings takes an empty key for everything in the current group, which here would be all
    // settings.
    if (!GroupPath(Group).isEmpty())
        FData->remove(GroupPath(Group));
}
