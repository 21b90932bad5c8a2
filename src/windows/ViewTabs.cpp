#include "windows/ViewTabs.h"

#include <QRegularExpression>

#include <algorithm>

TViewTabs::TViewTabs()
{
    setExpanding(false);
    setDocumentMode(true);
    setElideMode(Qt::ElideMiddle);
}

void TViewTabs::Clear()
{
    while (count() > 0)
        removeTab(count() - 1);
    FSizes.clear();
}

void TViewTabs::Add(const QIcon& Icon, const QString& Title, const QString& Project)
{
    const int Tab = addTab(Icon, {});
    setTabToolTip(Tab, Title);
    setAccessibleTabName(Tab, Title);
    setTabData(Tab, Project);
    ShowText(Tab, Title);
}

// Project, subject, phase, quantity and so on.
QStringList TViewTabs::PartsOf(int Tab) const
{
    static const QRegularExpression Separator(", | - ");
    const QString Project = tabData(Tab).toString();
    return QStringList{Project} + Title(Tab).mid(Project.size()).split(Separator, Qt::SkipEmptyParts);
}

void TViewTabs::ShowText(int Tab, const QString& Text)
{
    setTabText(Tab, QString(Text).replace('&', "&&"));
}

void TViewTabs::FitTitles()
{
    const int Room = width() / std::max(1, count());
    std::vector<int> Long;
    QStringList Shared;
    for (int Tab = 0; Tab < count(); ++Tab) {
        ShowText(Tab, Title(Tab));
        if (tabSizeHint(Tab).width() <= Room)
            continue;
        const QStringList Parts = PartsOf(Tab);
        if (Long.empty())
            Shared = Parts;
        Shared.removeIf([&](const QString& Part) { return !Parts.contains(Part); });
        Long.push_back(Tab);
    }
    if (Long.size() < 2)
        return;
    const auto IsShared = [&](const QString& Part) { return Shared.contains(Part); };
    // The short titles of another project would not tell whose the long ones are.
    bool HasOtherProject = false;
    for (int Tab = 0; Tab < count(); ++Tab)
        HasOtherProject |= tabData(Tab) != tabData(Long[0]);
    // Then some titles may go on after the quantity: "not smoothed" says nothing alone.
    const bool IsQuantityShared =
        std::ranges::any_of(Long, [&](int Tab) { return std::ranges::all_of(PartsOf(Tab), IsShared); });
    for (const int Tab : Long) {
        const QStringList Parts = PartsOf(Tab);
        const auto LastShared = std::find_if(Parts.rbegin(), Parts.rend(), IsShared);
        QStringList Own;
        for (const QString& Part : Parts)
            if (!IsShared(Part) ||
                (IsQuantityShared && LastShared != Parts.rbegin() && &Part == &*LastShared))
                Own += Part;
        if (Own.isEmpty())
            Own += Parts.last();
        if (HasOtherProject && IsShared(Parts[0]))
            Own.prepend(Parts[0]);
        ShowText(Tab, Own.join(", "));
    }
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
