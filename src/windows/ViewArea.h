#pragma once

#include <QPointer>
#include <QWidget>

#include <vector>

class QActionGroup;
class QMdiArea;
class QMenu;
class QTabBar;
class TFrmMDIViewBase;
class TProjectManager;

// The views of all open projects: windows that the user arranges, with a tab each. The tabs follow the titles
// of the views.
class TViewArea : public QWidget
{
    Q_OBJECT
public:
    explicit TViewArea(QWidget* Parent = nullptr);

    // Owns the view from now on; it goes when the user closes its window.
    void AddView(TFrmMDIViewBase* View);
    // At once, so not from one of their own event handlers.
    void DeleteViewsOf(const TProjectManager& Project);
    std::vector<TFrmMDIViewBase*> ViewsOf(const TProjectManager& Project) const;
    TFrmMDIViewBase* ActiveView() const; // null when there is none

    void CloseActiveView();
    void CascadeViews();
    // Horizontal: one above the other.
    void TileViews(Qt::Orientation Lines);
    // At the end of the menu, in place of those it listed before.
    void ListViews(QMenu& Menu);

Q_SIGNALS:
    // A view came, went, or is the active one now.
    void Changed();

private:
    void Update();
    void UpdateViewTabs();
    void ActivateView(int Tab);

    std::vector<QPointer<TFrmMDIViewBase>> FViews; // as the tabs; those of one project side by side
    QTabBar* FViewTabs;
    QMdiArea* FArea;
    QActionGroup* FViewList;
};
