/*
 * Keeps settings as values in the registry below HKEY_CURRENT_USER, with a key for each group.
 * Writing and deleting pass their result through TData::Check, which has a failure reported to the
 * handler on the thread of the store. Reading goes the other way: ReadString takes a value of
 * whatever type and TextOf makes text of it, so integers, floats and strings come back as text.
 * What can't be read gives the default and isn't reported.
 */
#include "platform/SettingsStore.h"

#include "platform/windows/WideString.h"

#include <QMetaObject>
#include <QObject>

#include <atomic>
#include <cstring>
#include <mutex>
#include <optional>
#include <vector>

#include <windows.h>

namespace {

// Paths of folders, which name values, have "/" in the program.
QString NameInRegistry(const QString& Name)
{
    return QString(Name).replace('/', '\\');
}

// Numbers are written as their text, as other readers of settings expect them.
std::optional<QString> TextOf(DWORD Type, const std::vector<char>& Bytes)
{
    switch (Type) {
    case REG_SZ:
    case REG_EXPAND_SZ: {
        const auto* Text = reinterpret_cast<const char16_t*>(Bytes.data());
        const qsizetype Length = qsizetype(Bytes.size() / sizeof *Text);
        // The closing null may be missing in what other programs write, so it is cut off only if
        // it is there.
        return QString::fromUtf16(Text, Length > 0 && Text[Length - 1] == 0 ? Length - 1 : Length);
    }
    case REG_DWORD: {
        // Signed, as WriteInteger stores it: the bytes FF FF FF FF give -1.
        std::int32_t Number = 0;
        if (Bytes.size() != sizeof Number)
            return {};
        std::memcpy(&Number, Bytes.data(), sizeof Number);
        return QString::number(Number);
    }
    case REG_BINARY: {
        double Number = 0;
        if (Bytes.size() != sizeof Number)
            return {};
        std::memcpy(&Number, Bytes.data(), sizeof Number);
        // 17 digits are enough to get the same double back; 0.1 becomes 0.10000000000000001.
        return QString::number(Number, 'g', 17);
    }
    default:
        return {};
    }
}

} // namespace

// The registry is in memory and shared by all programs: values are read from it when they are asked for, and
// written at once.
struct TSettingsStore::TData
{
    QString PathOf(const QString& Group) const { return Place + '\\' + GroupPath(Group).replace('/', '\\'); }

    void Write(const QString& Group, const QString& Name, DWORD Type, const void* Value, std::size_t Size)
    {
        Check(RegSetKeyValueW(HKEY_CURRENT_USER, WideString(PathOf(Group)), WideString(NameInRegistry(Name)),
                              Type, Value, DWORD(Size)));
    }

    void Check(LSTATUS Result)
    {
        // Deleting what doesn't exist is no failure.
        const bool HasFailed = Result != ERROR_SUCCESS && Result != ERROR_FILE_NOT_FOUND;
        // Only the step from success to failure is reported: two failures, a success and a failure
        // give two reports. The call is queued since the write may come from another thread.
        if (!IsFailing.exchange(HasFailed) && HasFailed)
            QMetaObject::invokeMethod(
                &Events, [this] { Report(); }, Qt::QueuedConnection);
    }

    void Report()
    {
        // The handler is called without the lock, so that it may call SetOnFailed itself.
        std::unique_lock Guard(Mutex);
        const auto Tell = OnFailed;
        Guard.unlock();
        if (Tell)
            Tell("HKEY_CURRENT_USER\\" + Place);
    }

    explicit TData(const QString& Name) : Place(Name) {}

    const QString Place;
    std::mutex Mutex; // guards the handler
    std::function<void(const QString& Place)> OnFailed;
    std::atomic<bool> IsFailing = false;
    // Declared last and so destroyed first, which drops reports still waiting while the members
    // they use exist.
    QObject Events; // receives what is due on the thread that made the store
};

QString TSettingsStore::PlaceOfUser()
{
    return "Software\\Sorvik";
}

bool TSettingsStore::AreSharedWithOlderVersions()
{
    return true;
}

TSettingsStore::TSettingsStore(const QString& Place) : FData(std::make_unique<TData>(Place)) {}

TSettingsStore::~TSettingsStore() = default;

void TSettingsStore::Save() {}

void TSettingsStore::Refresh() {}

void TSettingsStore::SetOnFailed(std::function<void(const QString& Place)> Handler)
{
    const std::lock_guard Guard(FData->Mutex);
    FData->OnFailed = std::move(Handler);
}

QString TSettingsStore::ReadString(const QString& Group, const QString& Name, const QString& Default) const
{
    const QString Path = FData->PathOf(Group), Value = NameInRegistry(Name);
    DWORD Type = REG_NONE, Size = 256;
    std::vector<char> Bytes;
    LSTATUS Result = ERROR_MORE_DATA;
    // A value of 1000 bytes doesn't fit the first 256; Size then tells what it needs, and the next
    // round fetches it.
    while (Result == ERROR_MORE_DATA) { // another program may just write a longer one
        Bytes.resize(Size);
        Result = RegGetValueW(HKEY_CURRENT_USER, WideString(Path), WideString(Value),
                              RRF_RT_ANY | RRF_NOEXPAND, &Type, Bytes.data(), &Size);
    }
    if (Result != ERROR_SUCCESS)
        return Default;
    Bytes.resize(Size);
    return TextOf(Type, Bytes).value_or(Default);
}

void TSettingsStore::WriteInteger(const QString& Group, const QString& Name, int Value)
{
    FData->Write(Group, Name, REG_DWORD, &Value, sizeof Value);
}

void TSettingsStore::WriteFloat(const QString& Group, const QString& Name, double Value)
{
    FData->Write(Group, Name, REG_BINARY, &Value, sizeof Value);
}

void TSettingsStore::WriteString(const QString& Group, const QString& Name, const QString& Value)
{
    // The size includes the closing null, as REG_SZ demands: "abc" takes 8 bytes.
    FData->Write(Group, Name, REG_SZ, Value.utf16(), (Value.size() + 1) * sizeof(char16_t));
}

QStringList TSettingsStore::ValueNames(const QString& Group) const
{
    HKEY Key = nullptr;
    if (RegOpenKeyExW(HKEY_CURRENT_USER, WideString(FData->PathOf(Group)), 0, KEY_READ, &Key) !=
        ERROR_SUCCESS)
        return {};
    QStringList Names;
    std::vector<wchar_t> Name(16384); // the longest that the registry takes
    for (DWORD Index = 0;; ++Index) {
        // The call replaces Length by that of the name, so it must be set anew each round.
        DWORD Length = DWORD(Name.size());
        if (RegEnumValueW(Key, Index, Name.data(), &Length, nullptr, nullptr, nullptr, nullptr) !=
            ERROR_SUCCESS)
            break;
        Names += QString::fromWCharArray(Name.data(), Length).replace('\\', '/');
    }
    RegCloseKey(Key);
    return Names;
}

void TSettingsStore::DeleteValue(const QString& Group, const QString& Name)
{
    FData->Check(RegDeleteKeyValueW(HKEY_CURRENT_USER, WideString(FData->PathOf(Group)),
                                    WideString(NameInRegistry(Name))));
}

void TSettingsStore::DeleteGroup(const QString& Group)
{
    // An empty group would stand for Place itself, and all settings would go.
    if (!GroupPath(Group).isEmpty())
        FData->Check(RegDeleteTreeW(HKEY_CURRENT_USER, WideString(FData->PathOf(Group))));
}
