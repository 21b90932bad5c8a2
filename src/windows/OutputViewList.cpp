#include "windows/OutputViewList.h"

#include "project/OutputProjectManager.h"
#include "project/UserFiles.h"
#include "visualization/settings/DisplayManager.h"
#include "windows/ViewArea.h"
#include "windows/storedviews/ViewStorer.h"

TOutputViewList::TOutputViewList(TOutputProjectManager& ProjectManager, TViewArea& Area)
    : FProjectManager(ProjectManager), FArea(Area)
{
    FLinks.push_back(ProjectManager.OnPrepareLoading.AddHandler([this] { PrepareLoadingData(); }));
    // Paint events showed the last frame meanwhile.
    FLinks.push_back(ProjectManager.OnLoadingEnded.AddHandler(
        [this] { ForEachView(TOrder::FirstToLast, [](TFrmMDIViewBase& View) { View.update(); }); }));
    FLinks.push_back(ProjectManager.OnViewsOutdated.AddHandler([this] { ReInitializeViews(); }));
    FLinks.push_back(ProjectManager.OnUnitsChanged.AddHandler(
        [this](const TUnitConverter& Old, const TUnitConverter& New) { UnitsChanged(Old, New); }));
    FLinks.push_back(ProjectManager.OnClosing.AddHandler([this] { ReleaseAllViews(); }));
}

TOutputViewList::~TOutputViewList()
{
    ReleaseAllViews();
}

TFrmMDIViewBase* TOutputViewList::GetViews(int Index) const
{
    return Index >= 0 && Index < Count() ? FViews[Index] : nullptr;
}

TVisualizationDataBase* TOutputViewList::GetVisualisationData(int Index) const
{
    const TFrmMDIViewBase* View = GetViews(Index);
    return View ? View->VisualizationData() : nullptr;
}

const TDisplayManager* TOutputViewList::GetActiveDisplayManager() const
{
    for (const TFrmMDIViewBase* View : FArea.ViewsTopmostFirst()) {
        const TDisplayManager* Display = View->DisplayManager();
        // Each project has its own formulas.
        if (Display &&
            (Display->Quantity() != ctCalcParameter || &View->ProjectManager() == &FProjectManager))
            return Display;
    }
    return nullptr;
}

// --- Adding and removing

TFrmMDIViewBase* TOutputViewList::AddView(std::unique_ptr<TFrmMDIViewBase> View)
{
    Q_ASSERT(View && &View->ProjectManager() == &FProjectManager);
    TFrmMDIViewBase* Added = FViews.emplace_back(View.release());
    Added->FViewList = this;
    FArea.AddView(Added);
    OnUpdate.Notify();
    return Added;
}

bool TOutputViewList::RemoveView(TFrmMDIViewBase* View)
{
    if (std::ranges::find(FViews, View) == FViews.end())
        return false;
    ReleaseView(*View);
    OnUpdate.Notify(); // last: this list may be gone afterwards
    return true;
}

bool TOutputViewList::CanClose() const
{
    return !TKeepViewsOpen::IsHeld() && !FProjectManager.IsLoading() && !FProjectManager.AreViewsHeld();
}

bool TOutputViewList::Close(TFrmMDIViewBase* View)
{
    return CanClose() && TViewStorer::PrepareClosing({View}) &&
           (Count() > 1 || FProjectManager.UserFiles().PrepareClosing()) && RemoveView(View);
}

bool TOutputViewList::CloseAllViews()
{
    if (!CanClose() || !TViewStorer::PrepareClosing(FViews) || !FProjectManager.UserFiles().PrepareClosing())
        return false;
    ReleaseAllViews();
    OnUpdate.Notify();
    return true;
}

void TOutputViewList::ReleaseView(TFrmMDIViewBase& View)
{
    std::erase(FViews, &View);
    FArea.RemoveView(View, [&] { View.Release(); });
}

void TOutputViewList::ReleaseAllViews()
{
    while (!FViews.empty())
        ReleaseView(*FViews.back());
}

// --- Forwarding

void TOutputViewList::ForEachView(TOrder Order, const std::function<void(TFrmMDIViewBase&)>& Visit)
{
    std::vector<QPointer<TFrmMDIViewBase>> Views(FViews.begin(), FViews.end());
    if (Order == TOrder::LastToFirst)
        std::ranges::reverse(Views);
    std::exception_ptr Failure;
    for (TFrmMDIViewBase* View : Views) {
        try {
            if (View && !View->IsClosed())
                Visit(*View);
        } catch (...) {
            if (!Failure)
                Failure = std::current_exception();
        }
    }
    if (Failure)
        std::rethrow_exception(Failure);
}

void TOutputViewList::ReInitializeViews()
{
    try {
        ForEachView(TOrder::LastToFirst, &TFrmMDIViewBase::ReInitializeDisplay);
    } catch (...) {
        OnUpdate.Notify(); // the steps bar must follow all the same
        throw;
    }
    OnUpdate.Notify();
}

void TOutputViewList::UnitsChanged(const TUnitConverter& OldUnits, const TUnitConverter& NewUnits)
{
    ForEachView(TOrder::LastToFirst, [&](TFrmMDIViewBase& View) { View.UnitsChanged(OldUnits, NewUnits); });
}

void TOutputViewList::PrepareLoadingData()
{
    ForEachView(TOrder::FirstToLast, &TFrmMDIViewBase::PrepareLoadingData);
}

void TOutputViewList::ActiveFromChanged(const TFrmMDIViewBase* Active)
{
    ForEachView(TOrder::FirstToLast, [&](TFrmMDIViewBase& View) {
        if (&View != Active)
            View.DeactivateForm();
    });
}
