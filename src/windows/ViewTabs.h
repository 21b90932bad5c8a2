#pragma once

#include <QHash>
#include <QTabBar>

// The tabs of the views. Where there is too little room, the long titles lose first what they all share, such
// as phase and project, so that what tells the views apart can still be read. The project stays if another
// one is open.
class TViewTabs : public QTabBar
{
public:
    TViewTabs();

    void Clear();
    // Title begins with Project.
    void Add(const QIcon& Icon, const QString& Title, const QString& Project);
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
    QStringList PartsOf(int Tab) const;
    void ShowText(int Tab, const QString& Text);

    mutable QHash<QString, QSize> FSizes; // by text
};
