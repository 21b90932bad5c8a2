#pragma once

#include <QHash>
#include <QTabBar>

// The tabs of the views. Where there is too little room, their titles lose first the phase, and then what all
// begin with.
class TViewTabs : public QTabBar
{
public:
    TViewTabs();

    void Clear();
    // Shared: what the titles of all views of projects with this name contain.
    void Add(const QIcon& Icon, const QString& Title, const QStringList& Shared);
    // After the last Add.
    void FitTitles();

    // In full.
    QString Title(int Tab) const { return tabToolTip(Tab); }

protected:
    QSize tabSizeHint(int Tab) const override;
    QSize minimumTabSizeHint(int Tab) const override;
    void resizeEvent(QResizeEvent* Event) override;
    void changeEvent(QEvent* Event) override;

private:
    // Shows one text per tab, and returns whether there is room for them.
    bool Fit(const QStringList& Texts);

    mutable QHash<QString, QSize> FSizes; // by text
};
