#include "app/opening/RecentFilesMenu.h"

#include "core/text/Translate.h"
#include "model/phases/PhaseData.h"
#include "platform/SettingsStore.h"
#include "platform/ShownPath.h"

#include <QDir>

namespace {

constexpr int MaxEntries = 9;

QString GroupOf(int Index)
{
    return "Output\\MRU\\" + QString::number(Index);
}

TPlaceOfStep ReadPlace(const TSettingsStore& Settings, const QString& Group)
{
    TPlaceOfStep Place;
    Place.Phase = Settings.ReadInteger(Group, "Phase", -1); // older entries have only the number of the step
    Place.Position = Settings.ReadInteger(Group, Place.Phase < 0 ? "Step" : "PositionInPhase", -1);
    Place.Time = Settings.ReadFloat(Group, "TimeInPhase");
    Place.IsLast = Settings.ReadBool(Group, "IsLastOfPhase");
    return Place;
}

QString TextOf(const TRecentFile& Entry, const QFontMetrics& Metrics)
{
    constexpr int MaxLetters = 100; // a network drive may have paths as long as the screen is wide
    return QString("%1 (%2 %3)")
        .arg(Metrics.elidedText(ShownPath(Entry.FileName), Qt::ElideMiddle,
                                MaxLetters * Metrics.averageCharWidth()),
             TranslateText("step"), TPhaseDataList::DetermineExtensionFromStepNumber(Entry.Step).mid(1));
}

} // namespace

TRecentFilesMenu::TRecentFilesMenu(QWidget* Parent) : QMenu(TranslateText("Reopen"), Parent)
{
    setObjectName("mruFileList");
    setToolTipsVisible(true);
    ShowEntries();
}

std::vector<TRecentFile> TRecentFilesMenu::Entries()
{
    const TSettingsStore& Settings = TSettingsStore::User();
    std::vector<TRecentFile> Result;
    for (int Index = 0; Index < MaxEntries; ++Index)
        if (const QString FileName = Settings.ReadString(GroupOf(Index), "File"); !FileName.isEmpty())
            Result.push_back({QDir::fromNativeSeparators(FileName),
                              Settings.ReadInteger(GroupOf(Index), "Step", -1),
                              ReadPlace(Settings, GroupOf(Index)),
                              StrToCallType(Settings.ReadString(GroupOf(Index), "CallType"))});
    return Result;
}

void TRecentFilesMenu::Add(const TRecentFile& Entry)
{
    TSettingsStore::User().Update([&] {
        TSettingsStore& Settings = TSettingsStore::User();
        std::vector<TRecentFile> List = Entries();
        std::erase_if(List, [&](const TRecentFile& Other) { return Other.FileName == Entry.FileName; });
        List.insert(List.begin(), Entry);
        for (int Index = int(List.size()); Index < MaxEntries; ++Index)
            Settings.DeleteGroup(GroupOf(Index));
        for (int Index = 0; Index < std::min<int>(List.size(), MaxEntries); ++Index) {
            Settings.WriteString(GroupOf(Index), "File", QDir::toNativeSeparators(List[Index].FileName));
            Settings.WriteInteger(GroupOf(Index), "Step", List[Index].Step);
            Settings.WriteInteger(GroupOf(Index), "Phase", List[Index].Place.Phase);
            Settings.WriteInteger(GroupOf(Index), "PositionInPhase", List[Index].Place.Position);
            Settings.WriteFloat(GroupOf(Index), "TimeInPhase", List[Index].Place.Time);
            Settings.WriteBool(GroupOf(Index), "IsLastOfPhase", List[Index].Place.IsLast);
            Settings.WriteString(GroupOf(Index), "CallType", IdentifierOf(List[Index].CallType));
        }
    });
    ShowEntries();
}

void TRecentFilesMenu::Refresh()
{
    TSettingsStore::User().Refresh();
    ShowEntries();
}

void TRecentFilesMenu::ShowEntries()
{
    // Deleted later: one of them may be running right now.
    for (QAction* Action : actions()) {
        removeAction(Action);
        Action->deleteLater();
    }
    int Number = 0;
    for (const TRecentFile& Entry : Entries())
        addAction(QString("&%1 %2").arg(++Number).arg(TextOf(Entry, fontMetrics()).replace('&', "&&")), this,
                  [this, Entry] { Q_EMIT Chosen(Entry); })
            ->setToolTip(ShownPath(Entry.FileName));
    menuAction()->setEnabled(Number > 0);
}
