#include "app/RecentFilesMenu.h"

#include "core/text/Translate.h"
#include "platform/SettingsStore.h"

namespace {

constexpr int MostEntries = 9;
const QString RecentGroup = "Output\\MRU";

} // namespace

TRecentFilesMenu::TRecentFilesMenu(QWidget* Parent) : QMenu(TranslateText("&Reopen"), Parent)
{
    Show(Entries());
}

QStringList TRecentFilesMenu::Entries() const
{
    QStringList Result;
    for (int Index = 0; Index < MostEntries; ++Index)
        Result += TSettingsStore::User().ReadString(RecentGroup, QString::number(Index));
    Result.removeAll({});
    return Result;
}

void TRecentFilesMenu::Add(const QString& Entry)
{
    if (Entry.isEmpty())
        return;
    QStringList Entries = this->Entries();
    Entries.removeAll(Entry);
    Entries.prepend(Entry);
    Entries = Entries.mid(0, MostEntries);
    for (int Index = 0; Index < Entries.size(); ++Index)
        TSettingsStore::User().WriteString(RecentGroup, QString::number(Index), Entries[Index]);
    Show(Entries);
}

void TRecentFilesMenu::Show(const QStringList& Entries)
{
    clear();
    for (int Index = 0; Index < Entries.size(); ++Index) {
        const QString Name = QString(Entries[Index]).replace('&', "&&");
        addAction(QString("&%1 %2").arg(Index + 1).arg(Name), this,
                  [this, Entry = Entries[Index]] { Q_EMIT Chosen(Entry); });
    }
    menuAction()->setEnabled(!Entries.isEmpty());
}
