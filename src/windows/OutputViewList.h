#pragma once

#include "core/MulticastEvent.h"
#include "windows/MDIViewBase.h"

class TViewArea;

// The views of one project, in the order in which they were added. It follows the project's events, so a step
// change by anybody refreshes every view. The numbers of cross sections are in the project's TOpenCuts.
class TOutputViewList
{
public:
    // The area shows the views and must outlive the list. The views close with the project or with the list.
    TOutputViewList(TOutputProjectManager& ProjectManager, TViewArea& Area);
    ~TOutputViewList();
    Q_DISABLE_COPY_MOVE(TOutputViewList)

    TOutputProjectManager& ProjectManager() const { return FProjectManager; }
    int Count() const { return int(FViews.size()); }
    const std::vector<TFrmMDIViewBase*>& Views() const { return FViews; }
    // Both are null for an index out of range.
    TFrmMDIViewBase* GetViews(int Index) const;
    TVisualizationDataBase* GetVisualisationData(int Index) const;
    // Of the active view, or else of the topmost plot, which may be another project's. Null without a plot.
    const TDisplayManager* GetActiveDisplayManager() const;

    // Takes an initialized view, shows it and makes it the active one.
    TFrmMDIViewBase* AddView(std::unique_ptr<TFrmMDIViewBase> View);
    // False when the view is not in the list. Safe inside the view's own event handlers.
    bool RemoveView(TFrmMDIViewBase* View);
    // False while the project is loading, its views are held or a TKeepViewsOpen exists.
    bool CanClose() const;
    // As RemoveView, but refused unless CanClose. The project closes with its last view, so that one also
    // stays when the user's work cannot be saved.
    bool Close(TFrmMDIViewBase* View);
    bool CloseAllViews();

    void ReInitializeViews();
    void UnitsChanged(const TUnitConverter& OldUnits, const TUnitConverter& NewUnits);
    void PrepareLoadingData();
    // Tells all other views that they are not active.
    void ActiveFromChanged(const TFrmMDIViewBase* Active);

    // A view was added or removed, or the views were refreshed. When no view is left, a handler may destroy
    // the project and this list.
    TMulticastEvent<> OnUpdate;

private:
    enum class TOrder { FirstToLast, LastToFirst };
    // A visited view may close itself or others. When one throws, the rest are still visited; the first
    // exception is rethrown at the end.
    void ForEachView(TOrder Order, const std::function<void(TFrmMDIViewBase&)>& Visit);
    void ReleaseView(TFrmMDIViewBase& View);
    void ReleaseAllViews();

    TOutputProjectManager& FProjectManager;
    TViewArea& FArea;
    std::vector<TFrmMDIViewBase*> FViews; // Qt children of the area
    std::vector<TEventLink> FLinks;
};
