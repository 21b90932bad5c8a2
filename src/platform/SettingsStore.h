#pragma once

#include <QString>
#include <QStringList>

#include <functional>
#include <memory>

// The user's persistent settings (window positions, colours, language), by group and name. A group is a path
// such as "Output\\Render settings", optionally prefixed by "\\Software\\Sorvik\\"; "\" and "/" are
// equivalent. Values are stored as text and can be read as any type that it parses as. What another program
// has changed since is kept. Thread-safe.
class TSettingsStore
{
public:
    // The store of the user who runs the program.
    static TSettingsStore& User();

    // A file; on Windows a key of the registry, below that of the user.
    static QString PlaceOfUser();
    // Whether older versions of the program read and write the same settings.
    static bool AreSharedWithOlderVersions();
    explicit TSettingsStore(const QString& Place);
    ~TSettingsStore();

    // Reads what other programs have changed, calls Edit and saves, while no other program can: for values
    // that depend on each other, such as a list.
    void Update(const std::function<void()>& Edit);
    // Reads what other programs have changed.
    void Refresh();
    // Saves what is not saved yet.
    void Save();
    // Is called when the settings cannot be saved.
    void SetOnFailed(std::function<void(const QString& Place)> Handler);

    // Return Default if the value is missing or of another type.
    int ReadInteger(const QString& Group, const QString& Name, int Default = 0) const;
    double ReadFloat(const QString& Group, const QString& Name, double Default = 0) const;
    bool ReadBool(const QString& Group, const QString& Name, bool Default = false) const;
    QString ReadString(const QString& Group, const QString& Name, const QString& Default = {}) const;

    void WriteInteger(const QString& Group, const QString& Name, int Value);
    void WriteFloat(const QString& Group, const QString& Name, double Value);
    void WriteBool(const QString& Group, const QString& Name, bool Value);
    void WriteString(const QString& Group, const QString& Name, const QString& Value);

    QStringList ValueNames(const QString& Group) const;
    void DeleteValue(const QString& Group, const QString& Name);
    // Deletes a group with its values and the groups below it.
    void DeleteGroup(const QString& Group);

private:
    // Without what is optional, separated by "/".
    static QString GroupPath(const QString& Group);

    struct TData;
    std::unique_ptr<TData> FData;
};
