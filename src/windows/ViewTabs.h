#pragma once

#include <QHash>
#include <QTabBar>

// The tabs of the views. Where there is too little room, their titles lose first the phase, then what the
// folders of variants have in common, and then what all begin with.
class TViewTabs : public QTabBar
{
public:
    TViewTabs();

    void Clear();
    // Shared: what the titles of all views of projects with this name contain. The tool tip also has the
    // folder, because another program may have a project of the same name.
    void Add(const QIcon& Icon, const QString& Title, const QString& Folder, const QStringList& Shared);
    // After the last Add.
    void FitTitles();

    // In full.
    QString Title(int Tab) const { return accessibleTabName(Tab); }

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
