/*
 * Shows a tab per view and shortens the titles by stages until they fit the width. The owner calls
 * Clear, then Add for each view, then FitTitles. FViews and the tabs run in step, index by index.
 * Each fit starts from the full titles again, so a wider bar gets longer texts back.
 */
#include "windows/ViewTabs.h"

#include <QDir>
#include <QRegularExpression>

#include <algorithm>
#include <map>
#include <set>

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
    FViews.clear();
    FSizes.clear();
}

void TViewTabs::Add(const QIcon& Icon, const TViewTab& View)
{
    // Comes before addTab, so that FViews never has fewer entries than there are tabs.
    FViews.push_back(View);
    const int Tab = addTab(Icon, {});
    setTabToolTip(Tab, View.Title + '\n' + QDir::toNativeSeparators(View.Folder));
    setAccessibleTabName(Tab, View.Title);
}

bool TViewTabs::Fit(const QStringList& Texts)
{
    int Width = 0;
    for (int Tab = 0; Tab < count(); ++Tab) {
        // QTabBar takes a single & as the mark of a shortcut; doubling it shows the character.
        setTabText(Tab, QString(Texts[Tab]).replace('&', "&&"));
        Width += tabSizeHint(Tab).width();
    }
    return Width <= width();
}

// "Dam (Harbour V1) - " and "Dam (Harbour V2) - " begin with "V1 - " and "V2 - " then, and with
// "Dam (V1) - " beside other projects.
void TViewTabs::CutWhatVariantsShare(QStringList& Texts) const
{
    std::map<QString, std::set<QString>> Projects; // the variants of a name
    for (const TViewTab& View : FViews)
        Projects[View.Project].insert(View.Variant);
    for (int Tab = 0; Tab < count(); ++Tab) {
        const TViewTab& View = FViews[Tab];
        const std::set<QString>& Variants = Projects[View.Project];
        const QString Start = View.Project + " (" + View.Variant + ") - ";
        if (Variants.size() < 2 || !Texts[Tab].startsWith(Start))
            continue;
        const QString &First = *Variants.begin(), &Last = *Variants.rbegin(); // the most different ones
        qsizetype Shared = std::ranges::mismatch(First, Last).in1 - First.begin();
        // Steps back to the start of a word, and never uses up all of First: "Harbour V1" and
        // "Harbour V2" share 9 characters, but 8 are cut, which keeps "V1".
        while (Shared > 0 && (Shared == First.size() || First[Shared - 1].isLetterOrNumber()))
            --Shared;
        const QString Rest = View.Variant.mid(Shared);
        Texts[Tab].replace(0, Start.size(),
                           (Projects.size() == 1 ? Rest : View.Project + " (" + Rest + ')') + " - ");
    }
}

void TViewTabs::FitTitles()
{
    QStringList Texts;
    for (const TViewTab& View : FViews)
        Texts += View.Title;
    if (Fit(Texts) || count() < 2)
        return;
    // With "Winter" shared, "Results, Winter, Displacements" becomes "Results, Displacements".
    // Empty words would take out every ", ".
    for (int Tab = 0; Tab < count(); ++Tab)
        for (const QString& Words : FViews[Tab].Shared)
            if (!Words.isEmpty())
                Texts[Tab].remove(Words + ", ");
    if (Fit(Texts))
        return;
    CutWhatVariantsShare(Texts);
    if (Fit(Texts))
        return;
    static const QRegularExpression FirstPart("^.*?(, | - )");
    // Each round cuts one leading part, until the texts begin differently or the first has no
    // separator left.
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
    // A new entry is an invalid size, which marks a text not measured yet.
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
    // With 600 pixels and 6 tabs, a title 200 wide may shrink to 100, while one of 80 keeps its
    // 80.
    const QSize Least = QTabBar::minimumTabSizeHint(Tab), Full = tabSizeHint(Tab);
    return {std::clamp(width() / count(), Least.width(), std::max(Least.width(), Full.width())),
            Full.height()};
}

void TViewTabs::resizeEvent(QResizeEvent* Event)
{
    QTabBar::resizeEvent(Event);
    FitTitles();
}
