/*
 * Gives typed access to settings that are stored as text, and lets values that belong together
 * change in one turn. Numbers are parsed from what ReadString returns, and truth values are
 * integers.
 */
#include "platform/SettingsStore.h"

#include "platform/FileLock.h"

TSettingsStore& TSettingsStore::User()
{
    static TSettingsStore Store(PlaceOfUser());
    return Store;
}

void TSettingsStore::Update(const std::function<void()>& Edit)
{
    TGlobalMultiReadExclusiveWriteLock Turn("Sorvik_Settings");
    Turn.AcquireWrite(); // if the others keep it, the user's change still counts
    // Refresh comes before Edit, so that Edit builds on what other programs have saved.
    Refresh();
    Edit();
    Save();
}

QString TSettingsStore::GroupPath(const QString& Group)
{
    QString Path = Group;
    Path.replace('\\', '/');
    while (Path.startsWith('/'))
        Path.remove(0, 1);
    while (Path.endsWith('/'))
        Path.chop(1);
    // Compared after the outer slashes are gone: "\Software\Sorvik\Output\" becomes "Output".
    const QString Common = "Software/Sorvik/";
    return Path.startsWith(Common, Qt::CaseInsensitive) ? Path.mid(Common.size()) : Path;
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
    // Default passes as 0 or 1. A stored 2 counts as true, but the text "true" is no integer and
    // gives Default.
    return ReadInteger(Group, Name, Default) != 0;
}

void TSettingsStore::WriteBool(const QString& Group, const QString& Name, bool Value)
{
    WriteInteger(Group, Name, Value);
}
