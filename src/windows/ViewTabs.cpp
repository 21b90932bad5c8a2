#include "windows/ViewTabs.h"

#include <QRegularExpression>

#include <algorithm>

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

void TViewTabs::Add(const QIcon& Icon, const QString& Title, const QStringList& Shared)
{
    const int Tab = addTab(Icon, {});
    setTabToolTip(Tab, Title);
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
