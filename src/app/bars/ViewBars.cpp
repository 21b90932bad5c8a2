/*
 * Distributes the actions of the active view over its tool bars. ShowView asks the view for its
 * mouse tools, moves the camera tools among them in front of the view's own commands, and leaves
 * the rest for the bar at the left edge. Without a view these lists are empty, which hides both
 * bars.
 */
#include "app/bars/ViewBars.h"

#include "app/bars/PlotTypeBar.h"
#include "core/text/Translate.h"
#include "windows/MDIViewBase.h"

#include <QMainWindow>

namespace {

// By the names of their actions, in the order of their buttons.
constexpr const char* CameraTools[] = {"tool-zoom-in", "tool-zoom-out", "reset-view", "tool-pan",
                                       "tool-rotate"};

void ShowActions(QToolBar& Bar, const QList<QAction*>& Actions)
{
    // The operator of QList passes a null pointer to memcmp when a list is empty.
    if (!std::ranges::equal(Actions, Bar.actions())) {
        // Rebuilt only when the list differs, so switching between views with the same actions
        // leaves the buttons alone.
        Bar.clear();
        Bar.addActions(Actions);
    }
    Bar.setVisible(!Actions.isEmpty());
}

} // namespace

TViewBars::TViewBars(QMainWindow& MainForm, QToolBar& StepsBar)
    : FCommands(new QToolBar(TranslateText("View"), &MainForm)), FPlotTypes(new TPlotTypeBar(&MainForm)),
      FManipulators(new QToolBar(TranslateText("Tools"), &MainForm))
{
    FCommands->setObjectName("ViewToolBar");
    FManipulators->setObjectName("pnlManipulators");
    for (QToolBar* Bar : std::initializer_list<QToolBar*>{FCommands, &StepsBar, FPlotTypes, FManipulators}) {
        MainForm.addToolBar(Bar == FManipulators ? Qt::LeftToolBarArea : Qt::TopToolBarArea, Bar);
        Bar->setMovable(false);
    }
}

void TViewBars::ShowView(const TFrmMDIViewBase* View)
{
    QList<QAction*> Tools = View ? View->ToolActions() : QList<QAction*>();
    QList<QAction*> Commands;
    for (const char* Name : CameraTools) {
        // The outer loop sets the order of the buttons, whatever order the view uses. A name that
        // the view lacks is skipped, and a found tool leaves Tools, so that it doesn't appear in
        // both bars.
        const auto Found = std::ranges::find(Tools, QString(Name), &QAction::objectName);
        if (Found != Tools.end())
            Commands += Tools.takeAt(Found - Tools.begin());
    }
    if (View)
        Commands += View->ToolBarActions();

    ShowActions(*FCommands, Commands);
    ShowActions(*FManipulators, Tools);
    FPlotTypes->ShowPlotTypes(View ? View->PlotTypeActions() : QList<QAction*>());
}
