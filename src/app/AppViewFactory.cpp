/*
 * Opens the windows of views, new ones on request and stored ones again, by looking up the kind of
 * view in a table of rows. Both ways lead to InitializeAndAdd, which gives cuts their number,
 * initializes the window and then either hands it to the project's view list or discards it. After
 * a window is added, tables of section forces are tied to plots that show the same. A null result
 * means that no window was opened.
 */
#include "app/AppViewFactory.h"

#include "charts/FormCSCurves.h"
#include "core/text/Translate.h"
#include "crosssections/CrossSection.h"
#include "devtools/DevelopMenus.h"
#include "documents/cuts/CutOfDocument.h"
#include "documents/forces/VisualizationDataSoilStructureForces.h"
#include "project/OpenCuts.h"
#include "project/OutputProjectManager.h"
#include "project/views/StoredView.h"
#include "tables/cuts/TableDataCSStructures.h"
#include "tables/cuts/TableDataCrossSection.h"
#include "tables/cuts/TableDataSoilStructureForces.h"
#include "views/window/FrmVisualization.h"
#include "widgets/MessageBoxes.h"
#include "windows/OutputViewList.h"
#include "windows/ViewArea.h"
#include "windows/ViewHost.h"

#include <QScopeGuard>

TAppViewFactory::TAppViewFactory(TViewHost& Host, std::span<const TViewKindRow> Rows)
    : FHost(Host), FRows(Rows)
{
    for (const TViewKindRow& Row : FRows)
        if (Row.DocumentClass)
            TVisualizationDataManager::Register(Row.Kind, *Row.DocumentClass);
}

const TViewKindRow* TAppViewFactory::RowOf(TViewKind Kind) const
{
    const auto Found = std::ranges::find(FRows, Kind, &TViewKindRow::Kind);
    return Found == FRows.end() ? nullptr : &*Found;
}

const TDisplayManager* TAppViewFactory::ActiveDisplayManager(const TOutputProjectManager& Project) const
{
    return FHost.ViewList(Project).GetActiveDisplayManager();
}

TFrmMDIViewBase* TAppViewFactory::AddView(TOutputProjectManager& Project, const TViewRequest& Request)
{
    const TViewKindRow* Row = RowOf(Request.Kind);
    if (!Row)
        return nullptr;
    auto View = Row->Create(FHost, Project, Request);
    auto* Table = View ? dynamic_cast<TTableDataBase*>(View->VisualizationData()) : nullptr;
    // Table points into the view, so this has to come before View is moved on. It also sets the
    // smoothing before the view is initialized.
    if (const TDisplayManager* Plot = ActiveDisplayManager(Project); Table && Plot)
        Table->SetSmoothed(Plot->IsSmoothed()); // it lists the values of the plot that it is opened from
    return InitializeAndAdd(Row->Kind, std::move(View), TOrigin::New);
}

TFrmMDIViewBase* TAppViewFactory::AddFromStoredView(TOutputProjectManager& Project,
                                                    const TStoredView& StoredView)
{
    const TViewKindRow* Row = RowOf(StoredView.Kind());
    auto Document = Row && Row->Reopen ? StoredView.CreateDocument(Project) : nullptr;
    // An unknown kind, a kind without Reopen and a document that can't be made all end in the
    // message below. A Reopen that returns null gives null without it.
    if (Document)
        return InitializeAndAdd(Row->Kind, Row->Reopen(FHost, std::move(Document)), TOrigin::Stored);
    ShowErrorMessage(TranslateText("Unable to load the view setting"), TranslateText("View settings"));
    return nullptr;
}

namespace {

// A table of a cut has the letter of the cut's plot, and keeps it when that is closed. When the plot moves,
// the table gets another one.
template <typename TTable> void ShareNumber(TFrmMDIViewBase& View)
{
    auto* Table = dynamic_cast<TTable*>(View.VisualizationData());
    if (!Table)
        return;
    const TBaseCrossSection& Cut = Table->CrossSectionData();
    if (auto Number = View.ProjectManager().OpenCuts().TakeCrossSectionNumber(
            Cut.CrossSectionNumber(), Cut.GetCSPoints(), /*IsTable*/ true)) {
        Table->SetCrossSectionNumber(Number->Number());
        // The callback holds bare pointers to the view, its table and the number. Holder is taken
        // before Number is moved into the view, and still points at the same object afterwards.
        Number->OnRenumbered = [&View, Table, Holder = Number.get()] {
            Table->SetCrossSectionNumber(Holder->Number());
            View.ReInitializeDisplay();
        };
        View.SetCutNumber(std::move(Number));
    }
}

// A table of section forces follows its plot: the one used last that shows the same. So the two also find
// each other when they are opened again, in any order.
void JoinTablesWithPlots(const TOutputProjectManager& Project, const TViewArea& Area)
{
    const std::vector<TFrmMDIViewBase*> Views = Area.ViewsTopmostFirst();
    for (const TFrmMDIViewBase* View : Views) {
        auto* Table = dynamic_cast<TTableDataSoilStructureForces*>(View->VisualizationData());
        // This runs over all windows after each addition, so a table that already has its plot is
        // left alone.
        if (!Table || Table->Plot || &View->ProjectManager() != &Project)
            continue;
        for (TFrmMDIViewBase* Window : Views) {
            const auto* Plot =
                dynamic_cast<const TVisualizationDataSoilStructureForces*>(Window->VisualizationData());
            if (!Plot || &Window->ProjectManager() != &Project ||
                !Table->ShowsSame(Plot->VisibilityManager(), Plot->Builder().FCenterLines))
                continue;
            Table->Plot = Window;
            Table->Following = Plot->Builder().OnMinMaxCalculated.AddHandler(
                [Table, Plot] { Table->TakeFrom(Plot->VisibilityManager(), Plot->Builder().FCenterLines); });
            break;
        }
    }
}

} // namespace

TFrmMDIViewBase* TAppViewFactory::InitializeAndAdd(TViewKind Kind, std::unique_ptr<TFrmMDIViewBase> View,
                                                   TOrigin Origin)
{
    if (!View)
        return nullptr;
    // Covers the early return and exceptions. Once View is moved away below, it is null and the
    // guard does nothing.
    const auto DiscardUnlessAdded = qScopeGuard([&] {
        if (View)
            TFrmMDIViewBase::Discard(std::move(View));
    });
    TOutputProjectManager& Project = View->ProjectManager();
    const bool IsCut = Kind == TViewKind::CrossSection || Kind == TViewKind::CSStructures;
    const TBaseCrossSection* Cut = IsCut ? CutOf(View->VisualizationData()) : nullptr;
    if (IsCut) {
        TOpenCuts& Cuts = Project.OpenCuts();
        // Without a cut in the document, a number is reserved instead. If there is no number to be
        // had, the guard discards the window, with no message from here.
        View->SetCutNumber(
            Cut ? Cuts.TakeCrossSectionNumber(Cut->CrossSectionNumber(), Cut->GetCSPoints(), false)
                : Cuts.ReserveCrossSectionNumber());
        if (!View->CutNumber())
            return nullptr;
    }
    // Comes before Initialize, so that a table has its letter when it is first set up. Each call
    // does nothing unless the view holds that type of table.
    ShareNumber<TTableDataCrossSection>(*View);
    ShareNumber<TTableDataCSStructures>(*View);
    View->Initialize();
    if (auto* Plot = qobject_cast<TFrmVisualization*>(View.get()))
        TDevelopMenus::FillMenus(*Plot);
    // What a stored cut meets may exist only in other phases, and results for stored curves come later.
    const bool MayShowLater = (Cut && Cut->Frame()) || qobject_cast<TFormCSCurves*>(View.get());
    // A new view with nothing to show is refused. A stored one stays if it is a cut with a frame
    // or a window of curves.
    if (View->CanShowForm() || (Origin == TOrigin::Stored && MayShowLater)) {
        TFrmMDIViewBase* Added = FHost.ViewList(Project).AddView(std::move(View));
        // Comes after AddView, so that the new window can take part, as a table or as a plot.
        JoinTablesWithPlots(Project, FHost.ViewArea());
        return Added;
    }

    // Discarded here and not by the guard, which would act only after the message. Kinds other
    // than cuts go without a message.
    TFrmMDIViewBase::Discard(std::move(View));
    if (IsCut)
        ShowErrorMessage(Kind == TViewKind::CrossSection
                             ? TranslateText("Cross section does not intersect any soil elements.")
                             : TranslateText("Cross section does not intersect any structures"),
                         TranslateText("Note"));
    return nullptr;
}
