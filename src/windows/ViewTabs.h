#pragma once

#include <QHash>
#include <QTabBar>

struct TViewTab
{
    QString Title{};      // "Dam (Harbour V1) - Results, Winter, Displacements"
    QString Project{};    // "Dam"
    QString Variant{};    // "Harbour V1", while another project of that name is open
    QString Folder{};     // for the tool tip: another program may have a project of the same name
    QStringList Shared{}; // what the titles of all views of projects with this name contain
};

// The tabs of the views. Where there is too little room, their titles lose first the phase, then what the
// folders of variants have in common, and then what all begin with.
class TViewTabs : public QTabBar
{
public:
    TViewTabs();

    void Clear();
    void Add(const QIcon& Icon, const TViewTab& View);
    // After the last Add.
    void FitTitles();

    // In full.
    QString Title(int Tab) const { return FViews[Tab].Title; }

protected:
    QSize tabSizeHint(int Tab) const override;
    QSize minimumTabSizeHint(int Tab) const override;
    void resizeEvent(QResizeEvent* Event) override;
    void changeEvent(QEvent* Event) override;

private:
    // Shows one text per tab, and returns whether there is room for them.
    bool Fit(const QStringList& Texts);
    void CutWhatVariantsShare(QStringList& Texts) const;

    std::vector<TViewTab> FViews;
    mutable QHash<QString, QSize> FSizes; // by text
};
