#include "windows/ViewTabs.h"

#include <QDir>
#include <QRegularExpression>

#include <algorithm>
#include <map>
#include <set>

namespace {

// "Dam (Harbour V1) - " and "Dam (Harbour V2) - " begin with "V1 - " and "V2 - " then, and with
// "Dam (V1) - " beside other projects.
void CutWhatFoldersShare(QStringList& Texts)
{
    static const QRegularExpression Start(R"(^((?:(?! - )[^(])+) \((.+?)\) - )");
    std::map<QString, std::set<QString>> Projects; // the folders that tell apart those of a name
    for (const QString& Text : Texts)
        if (const auto Match = Start.match(Text); Match.hasMatch())
            Projects[Match.captured(1)].insert(Match.captured(2));
        else
            Projects[Text];
    for (QString& Text : Texts) {
        const auto Match = Start.match(Text);
        const std::set<QString>& Folders = Projects[Match.hasMatch() ? Match.captured(1) : Text];
        if (Folders.size() < 2)
            continue;
        const QString &First = *Folders.begin(), &Last = *Folders.rbegin(); // the most different ones
        qsizetype Shared = std::ranges::mismatch(First, Last).in1 - First.begin();
        while (Shared > 0 && (Shared == First.size() || First[Shared - 1].isLetterOrNumber()))
            --Shared;
        const QString Folder = Match.captured(2).mid(Shared);
        Text.replace(0, Match.capturedLength(),
                     (Projects.size() == 1 ? Folder : Match.captured(1) + " (" + Folder + ')') + " - ");
    }
}

} // namespace

TViewTabs::TViewTabs()
{
    setExpanding(false);
    setDocumentMode(true);
    setElideMode(Qt::ElideRight);
}

void TViewTabs::Clear()
{
    while (count() > 0)
        removeTab(count() - 1);
    FSizes.clear();
}

void TViewTabs::Add(const QIcon& Icon, const QString& Title, const QString& Folder, const QStringList& Shared)
{
    const int Tab = addTab(Icon, {});
    setTabToolTip(Tab, Title + '\n' + QDir::toNativeSeparators(Folder));
    setAccessibleTabName(Tab, Title);
    setTabData(Tab, Shared);
}

bool TViewTabs::Fit(const QStringList& Texts)
{
    int Width = 0;
    for (int Tab = 0; Tab < count(); ++Tab) {
        setTabText(Tab, QString(Texts[Tab]).replace('&', "&&"));
        Width += tabSizeHint(Tab).width();
    }
    return Width <= width();
}

void TViewTabs::FitTitles()
{
    QStringList Texts;
    for (int Tab = 0; Tab < count(); ++Tab)
        Texts += Title(Tab);
    if (Fit(Texts) || count() < 2)
        return;
    for (int Tab = 0; Tab < count(); ++Tab)
        for (const QString& Words : tabData(Tab).toStringList())
            if (!Words.isEmpty())
                Texts[Tab].remove(Words + ", ");
    if (Fit(Texts))
        return;
    CutWhatFoldersShare(Texts);
    if (Fit(Texts))
        return;
    static const QRegularExpression FirstPart("^.*?(, | - )");
    for (;;) {
        const QString Start = FirstPart.match(Texts[0]).captured();
        if (Start.isEmpty() ||
            !std::ranges::all_of(Texts, [&](const QString& Text) { return Text.startsWith(Start); }))
            break;
        for (QString& Text : Texts)
            Text.remove(0, Start.size());
    }
    Fit(Texts);
}

// Qt asks for the sizes of all tabs after each change of one.
QSize TViewTabs::tabSizeHint(int Tab) const
{
    QSize& Size = FSizes[tabText(Tab)];
    if (!Size.isValid())
        Size = QTabBar::tabSizeHint(Tab);
    return Size;
}

void TViewTabs::changeEvent(QEvent* Event)
{
    FSizes.clear();
    QTabBar::changeEvent(Event);
}

// Shortens the long titles first. QTabBar alone would leave nothing but "..." of a short one.
QSize TViewTabs::minimumTabSizeHint(int Tab) const
{
    const QSize Least = QTabBar::minimumTabSizeHint(Tab), Full = tabSizeHint(Tab);
    return {std::clamp(width() / count(), Least.width(), std::max(Least.width(), Full.width())),
            Full.height()};
}

void TViewTabs::resizeEvent(QResizeEvent* Event)
{
    QTabBar::resizeEvent(Event);
    FitTitles();
}
