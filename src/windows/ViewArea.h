#pragma once

#include <QTimer>
#include <QWidget>

#include <functional>
#include <vector>

class QActionGroup;
class QMdiArea;
class QMenu;
class TFrmMDIViewBase;
class TOutputProjectManager;
class TViewTabs;

// The views of all open projects: windows that the user arranges, with a tab each. The tabs follow the titles
// of the views.
class TViewArea : public QWidget
{
    Q_OBJECT
public:
    explicit TViewArea(QWidget* Parent = nullptr);

    // For TOutputViewList. The area becomes the view's Qt parent.
    void AddView(TFrmMDIViewBase* View);
    // Deactivates the view, calls Release and closes its window, which the event loop deletes later.
    void RemoveView(TFrmMDIViewBase& View, const std::function<void()>& Release);

    TFrmMDIViewBase* ActiveView() const { return FActiveView; } // null when there is none
    void ActivateView(TFrmMDIViewBase& View);
    std::vector<TFrmMDIViewBase*> ViewsTopmostFirst() const;

    void CascadeViews();
    // Horizontal: one above the other, Vertical: side by side; many of them in several lines.
    void TileViews(Qt::Orientation Lines);
    // At the end of the menu, in place of those it listed before.
    void ListViews(QMenu& Menu);

Q_SIGNALS:
    // Another view, or none, is active now, or the active one offers other actions.
    void ActiveViewChanged();
    // Also after adding or removing a view.
    void TitlesChanged();

protected:
    bool eventFilter(QObject* Object, QEvent* Event) override;

private:
    void Update();
    void UpdateCovered();
    void SetActiveView(TFrmMDIViewBase* View);
    void UpdateViewTabs();
    // The last part of the project's folder; empty unless views of another project of its name are open.
    QString FolderToTellApart(const TOutputProjectManager& Project) const;
    void FitTiles(Qt::Orientation Lines);
    QString TitleOf(const TFrmMDIViewBase& View) const;
    void ActivateTab(int Tab);

    std::vector<TFrmMDIViewBase*> FViews; // as the tabs; those of one project side by side
    TFrmMDIViewBase* FActiveView = nullptr;
    QTimer FTitlesTimer, FPlacesTimer; // so that a change of many views counts once
    TViewTabs* FViewTabs;
    QMdiArea* FArea;
    QActionGroup* FViewList;
};
